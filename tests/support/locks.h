#pragma once

#include "support/player.h"

// Saved states of a player who cannot go on by himself: at the gate behind the third episode, and at the lock
// on the moon. And of one for whom the first bonus level has opened.

inline void waitAtGate(game::LocalState& state) {
    state.setLevelScore("level_40", 100'000);
    state.lockedEpisodeAlias = "episode_3";
    state.unlockEpisodeTimeCont = 4 * 3600;
    state.unlockEpisodeTimeStamp = Player::firstDate;
}

inline void waitAtMoonLock(game::LocalState& state) {
    state.moonResults["moon_5"] = 100'000;
    state.lockedMoonEpisode = "moon_episode_2";
}

inline void openBonusLevel(game::LocalState& state) { state.bonusLevels = {{"episode_1", 0}}; }
