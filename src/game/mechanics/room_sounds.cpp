/*
 * Plays a named sound in a group first set to MODE_IGNORE, and stays silent while the view has no
 * AudioMediator.
 */
#include "game/mechanics/room_sounds.h"

#include "tarvex/framework/audio/audio.h"

namespace game {

void AudioProcess::play(std::string_view soundName, std::string_view group) {
    if (!platform::Facade::instance().view.has<tarvex::AudioMediator>()) return;
    tarvex::Audio::group(group).setMode(tarvex::AudioGroupController::MODE_IGNORE);
    tarvex::Audio::play(soundName, false, group);
}

}  // namespace game
