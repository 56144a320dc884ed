/*
 * Restarts the running game in two stages: the command first keeps its progress handle and
 * registers itself with the preloader, and the preloader's callback then silences the music,
 * clears the registrations and sends the start-up notification.
 */
#include "game/start/reload_game.h"

#include "game/callers.h"
#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "game/start/registrations.h"
#include "game/zovedu_reduzu.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/base_notifications.h"

namespace game {

void ReloadGameCommand::execute(const platform::Notification& notification) {
    progress_ = notification.body<tarvex::Progress>();
    ZoveduReduzu::addPreloader({this, &ReloadGameCommand::restart});
}

void ReloadGameCommand::restart() {
    for (const std::string_view music :
         {Sounds::MUSIC_LOBBY, Sounds::MUSIC_LEVEL_FLOWER, Sounds::MUSIC_LEVEL_BOSS, Sounds::MUSIC_LEVEL_KEY,
          Sounds::MUSIC_LEVEL_HOSTAGE, Sounds::MOON_LOBBY}) {
        tarvex::Audio::stop(music);
    }
    control().endRunning();
    send(GameNotifications::RESET_GAME_ROOM);
    // This comes before the start-up is announced, because `fill` leaves alone whatever is still
    // registered.
    Registrations::clearForReload();
    send(tarvex::BaseNotifications::STARTUP_COMPLETE);
    endHandle(progress_);
    complete();
}

}  // namespace game
