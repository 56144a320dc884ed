/*
 * Plays a link through the engine, once, among the switchable sounds.
 */
#include "game/sounds/sounds.h"

#include "tarvex/framework/audio/audio.h"

namespace game {

void playSound(std::string_view link) { tarvex::Audio::play(link, false, tarvex::AudioGroup::SOUND); }

}  // namespace game
