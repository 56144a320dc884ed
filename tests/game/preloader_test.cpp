/*
 * Drives the start screen as a player would: waits until the Play button can be tapped, taps it,
 * and follows the progress bar until the preloader and its mediator are gone.
 */
#include "game/views/preloader.h"

#include <doctest/doctest.h>

#include "game/game_notifications.h"
#include "support/game_screen.h"
#include "tarvex/utils/components/button_component.h"

using namespace game;

TEST_CASE_FIXTURE(GameScreen, "the player sees the comic, taps Play, and the bar runs to the end") {
    int sessions = 0;
    const auto count = platform::Callback<const platform::Notification&>::unowned([&] { ++sessions; });
    facade.addListener(EventNotifications::SESSION_START, count);

    REQUIRE(stepUntil([&] {
        auto* play = dynamic_cast<tarvex::Composition2D*>(shown("btnPlay"));
        return play && play->hasComponent<tarvex::ButtonComponent>();
    }));
    // Taken before the tap, because the mediator it is reached through is gone by the end.
    const auto closed = facade.view.get<PreloaderRenderMediator>()->progress();
    tap(*shown("btnPlay"));
    CHECK_FALSE(shown("btnPlay"));
    CHECK(stepUntil([&] { return sessions == 1; }));
    CHECK(stepUntil([&] { return closed->inPool(); }, 6));
    CHECK_FALSE(facade.view.has<PreloaderRenderMediator>());
    CHECK_FALSE(shown("loader"));
}
