/*
 * Sends the chosen unlock type with the player's key, and on success marks the second task as done
 * before it spreads the server's new state.
 */
#include "game/controller/unlock_moon.h"

#include "game/callers.h"
#include "game/dataBase/moon/moon_unlock.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/httpProtocol/requests/moon.h"

namespace game {

void UnlockMoonEpisodeCommand::execute(const platform::Notification& notification) {
    const auto& unlock = bodyOf<MoonUnlockVO>(
        notification, "Телом оповещения UnlockMoonEpisodeCommand должен быть объект MoonUnlockVO.");
    // Kept in the command, because the answer comes after `execute` has returned.
    progress_ = unlock.progress;
    sendRequest<RequestMoonUnlock>({.data = RequestMoonUnlock::prepareRequestData(
                                        model().get<PlayerProxy>()->authKey(), unlock.unlockType),
                                    .onAnswer = {this, &UnlockMoonEpisodeCommand::onAnswer},
                                    .onFailure = {this, &UnlockMoonEpisodeCommand::finish}});
}

void UnlockMoonEpisodeCommand::onAnswer(const platform::Value& state) {
    // Before the transfer: the crows look at it when they hear of the new data.
    model().get<MoonUnlockProxy>()->secondTaskComplete_ = true;
    transferData(state, RequestMoonUnlock::NAME);
    finish();
}

// Both outcomes end here, and the handle gets no result. A waiting caller therefore learns only
// that the attempt is over; whether it succeeded shows in `secondTaskComplete_`, which a failure
// leaves untouched.
void UnlockMoonEpisodeCommand::finish() {
    endHandle(progress_);
    complete();
}

}  // namespace game
