#pragma once

#include <initializer_list>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/facade/facade.h"

namespace game {

struct UpdateDataVO;

/// Calls back on each "TickerStepSecond" for as long as it is registered. The facade keeps one mediator of a
/// class, so each feature derives its own.
class SecondTicker : public platform::Mediator {
public:
    explicit SecondTicker(platform::Callback<> tick) : tick_(std::move(tick)) {}
    void onRegister() override;

private:
    platform::Callback<> tick_;
};

/// A proxy that takes its own keys from every client state. A feature needs no more than this:
///
///     struct UpdateChestDataCommand final : UpdateCommand<ChestProxy> {};
///     void ChestProxy::onRegister() { onTransfer<UpdateChestDataCommand>(); }
///     void ChestProxy::updateData(const Value& data) { readKey(data["chest"], "stars", stars_); }
///
/// The commands run in the order in which their proxies were registered, and go with them.
class DataProxy : public platform::Proxy {
public:
    void dispose() override;

protected:
    /// Registers the command on "DataTransfer".
    template <class Command>
    void onTransfer() {
        listenToTransfer(platform::classOf<Command>());
    }
    /// Registers the command on "DataUpdated": for what follows from several proxies.
    template <class Command>
    void afterTransfer() {
        listenToUpdate(platform::classOf<Command>());
    }
    template <class Command>
    void on(std::string_view notification) {
        listen(notification, platform::classOf<Command>());
    }

    /// `startTicker<DiscountTicker>({this, &DiscountProxy::tick})`, unless it runs. It goes with the proxy at
    /// the latest.
    template <class Ticker, class Argument = platform::Callback<>>
    void startTicker(Argument&& argument) {
        if (view().has<Ticker>()) return;
        tickers_.insert(&platform::classOf<Ticker>());
        view().reg<Ticker>(std::forward<Argument>(argument));
    }

private:
    void listen(std::string_view notification, const platform::Class& command);
    void listenToTransfer(const platform::Class& command);
    void listenToUpdate(const platform::Class& command);

    std::vector<const platform::Class*> commands_;
    std::set<const platform::Class*> tickers_;
};

/// A reader of "DataTransfer": checks the body, calls `update`, and ends.
class UpdateDataCommand : public platform::Command {
public:
    void execute(const platform::Notification& notification) final;

protected:
    virtual void update(const UpdateDataVO& transfer) = 0;
    /// What is raised when the body is something else.
    virtual std::string wrongBodyMessage() const;
    static const platform::Value& dataOf(const UpdateDataVO& transfer);
};

/// The usual reader: hands the client state to its proxy's `updateData`.
template <class Proxy>
class UpdateCommand : public UpdateDataCommand {
protected:
    void update(const UpdateDataVO& transfer) override {
        if (auto* proxy = model().template get<Proxy>()) proxy->updateData(dataOf(transfer));
    }
};

/// Takes one key of a block into a field, and tells whether it did. An absent or null key leaves the field
/// alone; so does a value of the wrong type or beyond the field's range, with a line in the log.
bool readKey(const platform::Value& block, std::string_view key, int& field);
bool readKey(const platform::Value& block, std::string_view key, double& field);
/// Also takes the numbers 0 and 1.
bool readKey(const platform::Value& block, std::string_view key, bool& field);
/// Also takes a number: ids come both ways.
bool readKey(const platform::Value& block, std::string_view key, std::string& field);
/// The same for an amount, which is never negative.
bool readCount(const platform::Value& block, std::string_view key, int& field);
/// A line in the log for each key of a block that its reader does not know.
void reportUnknownKeys(const platform::Value& block, std::string_view parser,
                       std::initializer_list<std::string_view> known);
/// The entries of a list of names; one that is no text gives an empty one.
std::vector<std::string> readTexts(const platform::Value& list);

}  // namespace game
