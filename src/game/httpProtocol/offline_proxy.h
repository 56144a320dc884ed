#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "game/httpProtocol/local_state.h"
#include "platform/app/timers.h"
#include "platform/facade/facade.h"

namespace tarvex {
class Progress;
}

namespace game {

/// The local server: the player's state, read from the device at the start and kept for the whole run, also
/// over reloads.
class OfflineProxy final : public platform::Proxy, public LocalState {
public:
    static OfflineProxy& get();

    void onRegister() override;
    void dispose() override;

    /// Runs the local rule of this request; the handle ends with its answer, or fails when there is no rule.
    void request(std::string_view name, const platform::Value& data,
                 const platform::Ref<tarvex::Progress>& progress);

    /// Whoever changes something that a player would miss says so; local rules need not. The state is written
    /// within a step, once for all changes until then.
    void save();
    /// Before the program ends, or before something is given up for it. False when the disk has refused.
    bool saveNow();
    /// Until an empty one takes its place, this deed stands in the saved file as if it had been done: for
    /// what is won already, should the game never come back to finish it.
    void assume(std::function<void()> deed) { assumed_ = std::move(deed); }

private:
    bool write();

    std::function<void()> assumed_;
    platform::Timers::Id saving_ = 0;
};

/// The results of levels that the game's server has not confirmed yet.
class ProgressBuffer final : public platform::Proxy {
public:
    struct Result {
        std::string alias;
        int score = 0;
        int star = 0;
        bool operator==(const Result&) const = default;
    };
    using Results = std::vector<Result>;

    Results levelsProgress;
    Results moonLevelsProgress;

    /// A level stands once in its list, with its best: without a server nothing is ever confirmed.
    static void add(Results& results, const Result& result);
    void clearBuffer();
};

platform::Value toValue(const ProgressBuffer::Result& result);

}  // namespace game
