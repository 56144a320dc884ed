#pragma once

#include <doctest/doctest.h>

#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/views/windows/gates/gate_window.h"
#include "support/locks.h"

// The test player at the gate behind the third episode.

/// From the window of the completed episode to the map of the next.
inline void passGate(Player& player) {
    CHECK(player.waitFor<game::Puzzle3Mediator>().episodeAlias() == "episode_3");
    player.tap("btnClose");
    player.waitUntilGone<game::Puzzle3Mediator>();
    CHECK_FALSE(player.proxy<game::EpisodesProxy>().isLock());
    CHECK(game::reachedLevelOrder() == 41);
    CHECK(player.state().curentOpenLevelAlias == "level_41");
    player.tap("episode_4");
    player.waitUntil([&] { return player.visible("launcher_41") != nullptr; });
}
