#pragma once

#include <string>
#include <string_view>

#include "game/dataBase/data_proxy.h"
#include "game/httpProtocol/local_state.h"

namespace game {

/// What the earth's hearts and the moon's balloons have in common: a set of five that fills up again with
/// time, and a time without limit. How many there are comes with the client state; how long something lasts
/// is read off the stamps of the local state, by which lives grow.
class LivesProxy : public DataProxy {
public:
    static constexpr int FULL_SET = 5;

    int count() const { return count_; }
    bool isFull() const { return count_ >= FULL_SET; }
    /// Seconds until the next one comes back; 0 when none is coming.
    int restoreTimeout() const;
    /// Seconds.
    int unLimitTime() const;
    bool isUnLimit() const { return unLimitTime() > 0; }
    bool canPlay() const { return count_ > 0 || isUnLimit(); }
    /// The time without limit ("48:00:00"), or until one comes back ("29:59"); empty while nothing is
    /// counted.
    const std::string& dial() const { return dial_; }

protected:
    /// How a block of the client state names the three values.
    struct Keys {
        std::string_view parser;  // for the log
        std::string_view count;
        std::string_view restoreTimeout;
        std::string_view unLimitTime;
    };
    void read(const platform::Value& block, const Keys& keys);
    /// In the local state.
    virtual LocalState::Stock stock() const = 0;
    /// The ticker is there for as long as something is counted down, or has grown unseen.
    template <class Ticker>
    void keepTicker() {
        if (restoreTimeout() > 0 || isUnLimit() || stock().count > count_) {
            startTicker<Ticker>(*this);
        } else {
            view().del<Ticker>();
        }
    }

private:
    friend class LivesTicker;

    int count_ = 0;
    std::string dial_;
};

/// Writes the dial every second, and asks for the life that has grown.
class LivesTicker : public platform::Mediator {
public:
    void onRegister() override;

protected:
    LivesTicker(LivesProxy& lives, std::string_view tickNotification)
        : lives_(&lives), tickNotification_(tickNotification) {}
    virtual void askForLife() = 0;

private:
    void onSecond();
    void show(std::string dial);

    platform::Ref<LivesProxy> lives_;
    std::string_view tickNotification_;
};

}  // namespace game
