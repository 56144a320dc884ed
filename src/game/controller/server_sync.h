#pragma once

#include "game/httpProtocol/offline_proxy.h"
#include "tarvex/framework/common/progress.h"

// The game plays against the local state, and keeps its server informed.

namespace game {

/// What the server is told: the player's whole state. A flag goes out only when it is set, the daily gift
/// only when it was taken.
platform::Value snapshotOf(LocalState& state, const ProgressBuffer& unconfirmed, const std::string& socialId);

/// Counts down to the next push of the local state.
class MergeTimerProxy final : public platform::Proxy {
public:
    void dispose() override;

    /// Seconds between two pushes; 0 until the server has named them: no countdown runs.
    int delay() const { return delay_; }
    /// Begins the countdown anew.
    void setDelay(int seconds);

    int timerCount = 0;
    bool isPoused = false;  // in the background

private:
    int delay_ = 0;
};

/// On "sendOfflineProgress": pushes the whole local state, unless the server has it already. Before a login
/// has been merged, it logs in instead. A handle as the body ends with the answer, and fails when there is
/// none.
class SendOfflineDataCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
    void dispose() override;

private:
    void onAnswer(const platform::Value& answer);
    void takeKey(const std::string& key);

    platform::Ref<tarvex::Progress> progress_;
    TimeStamp number_ = 0;
    bool hasNewNumber_ = false;
    bool isTaken_ = false;
    std::string whenConfirmed_;
    ProgressBuffer::Results sentLevels_;
    ProgressBuffer::Results sentMoonLevels_;
    LocalState::Aliases sentMessages_;
    bool sentDailyBonus_ = false;
};

/// On "ConnectionLost": when the connection is back, catches up with the server. Intervals that the game has
/// already stay as they are.
class ConnectionLostCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void checkBuild();
    void onBuildAnswer(const platform::Value& answer);
    void pushForAKey();
};

/// At the start, when online: the server says which build is the newest, and sets the game's intervals.
class BuildCheckCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onAnswer(const platform::Value& answer);
};

}  // namespace game
