// How long the player has to wait for a level, counted in steps of the game.

#include <doctest/doctest.h>

#include "game/controller/level/buy_out_bubbles.h"
#include "game/game_notifications.h"
#include "game/views/dialogs/story_dialog.h"
#include "game/views/tutorial/tutorial_window.h"
#include "platform/core/pace.h"
#include "support/levels.h"
#include "support/scripted_player.h"
#include "tarvex/framework/common/tickers_mediator.h"

using namespace game;
using platform::make;

namespace {

constexpr RoomInsides room;
constexpr int stepsPerSecond = 60;

/// Runs from the last shot that has struck the field. When the goal is met, it leaves five balls.
struct Stopwatch : platform::Object {
    explicit Stopwatch(Player& player) {
        player.facade.view.get<tarvex::TickersMediator>()->subscribe({this, [this] { ++steps; }});
        room.game()->addListener(tarvex::EngineEvents::BUBBLE_JOIN_TO_GRID,
                                 {this,
                                  [this] {
                                      if (!won) steps = 0;
                                  }},
                                 tarvex::ListenerPriority::FIRST);
        room.game()->addListener(MechanicsEvents::REVOKE_FAIL, {this, [this, &player] {
                                                                    if (!std::exchange(won, true))
                                                                        throwShotsAway(player, 5);
                                                                }});
        // A mill in the winning match brings three more.
        player.facade.addListener(InGameNotifications::START_FOUNTAIN,
                                  {this, [&player](auto&) { throwShotsAway(player, 5); }});
    }
    int steps = 0;
    bool won = false;
};

/// Taps one place three times a second, where a button of most windows lies, and counts the sixtieths of a
/// second that pass in front of the screen.
struct Impatient : Stopwatch {
    explicit Impatient(Player& player) : Stopwatch(player) {
        const auto step = [this, &player] {
            waited = steps <= 1 ? 0 : waited + 1.0 / platform::Pace::steps;
            if (!won || waited < nextTap) return;
            nextTap += stepsPerSecond / 3.0;
            for (const auto phase : {platform::TouchPhase::began, platform::TouchPhase::ended})
                player.point(phase, {325, 826});
        };
        player.application.stage().frame.add({this, step});
    }
    double waited = 0, nextTap = 0;
};

int stepsFromPopToButton(const std::string& alias) {
    Player player({.level = 60, .moonLevel = 10});
    startLevel(player, alias);
    addShots(60);
    const auto watch = make<Stopwatch>(player);
    const ScriptedPlayer::Result game = ScriptedPlayer(player).play();
    REQUIRE(game.won());
    CHECK(game.left == 5);
    player.waitUntil([&] { return player.canTap("btnContinue"); });
    return watch->steps;
}

}  // namespace

TEST_CASE("with five balls left, a button comes within six seconds of the winning pop") {
    // Classic twice, for the flowers fly by chance; then wheel, save and hit.
    for (const std::string alias : {"level_1", "level_12", "level_8", "level_11", "level_25", "moon_4"}) {
        CAPTURE(alias);
        CHECK(stepsFromPopToButton(alias) <= 6 * stepsPerSecond);
    }
}

TEST_CASE("who taps along may soon shoot again, also where a scene of the story and a lesson come together") {
    Player player({.level = 5, .also = [](LocalState& state) {
                       for (const char* unseen : {"asleep", "limited_shoots"})
                           std::erase(state.tutorials, unseen);
                   }});
    startLevel(player, "level_5");
    addShots(60);
    const auto watch = make<Impatient>(player);
    REQUIRE(ScriptedPlayer(player).play().won());
    player.waitUntil([&] { return player.facade.view.has<DialogMediator>(); });
    player.waitUntil([&] { return player.facade.view.has<TutorialMediator>(); });
    player.waitUntilGone<TutorialMediator>();
    MESSAGE("seconds: ", watch->waited / stepsPerSecond);
    CHECK(watch->waited <= 6.5 * stepsPerSecond);
}

TEST_CASE("the first ball lies in the sling a second after the level is shown") {
    Player player({.level = 2});
    player.facade.send(GameNotifications::PREPARE_LEVEL, make<PrepareLevelVO>("level_2"));
    player.tap("btnPlay");
    player.waitUntil([&] { return player.visible("slingshot"); });
    player.run(stepsPerSecond);
    CHECK(room.sling()->ballHolder()->numChildren() == 1);
}

TEST_SUITE("long") {
    TEST_CASE("no level keeps its winner waiting") {
        for (int number = 1; number <= 60; ++number) {
            CAPTURE(number);
            CHECK(stepsFromPopToButton(levelAlias(number)) <= 6 * stepsPerSecond);
        }
    }
}
