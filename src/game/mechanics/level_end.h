#pragma once

#include <optional>

#include "game/mechanics/game_room.h"
#include "platform/app/timers.h"
#include "platform/core/guard.h"

namespace game {

/// Decides how a level ends, on behalf of the game room. It hears the goals of the four modes and the end of
/// the ammunition, plays the feast or offers to go on, and sends "LevelComplete" once.
class LevelEnd final : public platform::Object {
public:
    explicit LevelEnd(GameRoomMediator& room) : room_(&room) {}

    enum class State { playing, fail, win, over };  // over: the result is told
    State state() const { return state_; }

    // The room calls these for every level.
    void start();         // before the building: the level is being played
    void listen();        // before the building: to the goals
    void listenToOver();  // after it: to the end of the ammunition
    void resumed();       // the room goes on after a pause
    void reset();         // drops every wait

private:
    using Listener = platform::Callback<const platform::Notification&>;

    // The goals.
    void onTopLineReady();
    void onFlowersArrived();
    void onKey();
    void onChicks();
    void onBoss();
    void beHappy();
    void win();
    void onFeastOver();
    void onGameLeft();

    // Out of balls.
    void onOutOfBalls();
    bool waitsForResume();
    void offerMore();
    void revokeFail();
    void onContinue();
    void onGiveUp();

    void setMood(std::string_view mood) const;
    void block() const;
    /// Writes something across the level, and goes on when it has been read.
    void showText(std::string_view text, const Listener& then);
    void awaitExclamation(const Listener& then);
    void stopWaiting();
    void complete(std::string_view type, std::optional<int> score = {});

    Game& game() const { return *room_->game(); }

    platform::Weak<GameRoomMediator> room_;
    State state_ = State::playing;
    bool goalMet_ = false;  // the heroes are glad: only the feast is to come
    bool overWhilePaused_ = false;
    platform::Timers::Id timer_ = 0;
    Listener exclamation_;
    platform::Switch::Guard ceremony_;  // the feast, the raven's, or the pause before more is offered
};

}  // namespace game
