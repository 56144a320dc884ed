#pragma once

#include <doctest/doctest.h>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/views/moon/moon_screen.h"
#include "game/views/splash_screen.h"
#include "support/locks.h"
#include "support/player.h"

// The test player on his way to the moon, and on it.

template <class Screen>
void arriveOn(Player& player) {
    player.waitFor<Screen>();
    player.waitUntilGone<game::SplashScreenMediator>();
    player.wait(0.5);
}

inline void flyToMoon(Player& player) {
    player.tap("btnMoon");
    arriveOn<game::MoonMediator>(player);
}

/// The advance has ended with the window of this level.
inline void waitForAdvance(Player& player, const std::string& level) {
    player.waitUntil([&] { return player.windows().find("StartLevel") != std::string::npos; });
    CHECK(player.proxy<game::MoonMediatorProxy>().heroLevelPosition == level);
    CHECK(player.visible("hero")->x() == doctest::Approx(player.visible(level)->x()));
    CHECK(game::CommonProxy::userControlEnable());
}
