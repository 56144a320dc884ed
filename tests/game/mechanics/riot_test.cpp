/*
 * Plays stretches of the bubble game and checks what the mechanics announce and count: the riot
 * that doubles points after a row of matches, the cheers for big drops, and the shaking of the
 * grid after a shot. The first two cases send engine events by hand and read the events and
 * counters that the field records; the last one fires a real shot in a room and steps through its
 * frames.
 */
#include <doctest/doctest.h>

#include "game/mechanics/effects.h"
#include "game/mechanics/scoring.h"
#include "support/game_field.h"
#include "support/game_room.h"

using namespace game;
using Events = MechanicsEvents;

TEST_CASE("enough matches in a row start one riot, which doubles the points until a miss ends it") {
    GameField field({.rows = "0 1 2"}, {Events::START_RIOT_OF_COLORS, Events::FINISH_RIOT_OF_COLORS});
    const int hits = mechanicsSettings()["hotPot"].integer("hits");
    const auto match = [&] {
        const auto report = field.game->spawn();
        report->add<tarvex::SimilarDestrComponent>();
        field.game->dispatch(tarvex::EngineEvents::HIT_TARGET, report);
    };
    int points = 0;
    field.game->addListener(Events::SCORE_COLLECTED,
                            tarvex::EventBus::Listener::unowned([&](const tarvex::Entity* record) {
                                points = record->get<ScoreComponent>()->score;
                            }));
    const auto pointsOfABall = [&] {
        field.game->dispatch(tarvex::EngineEvents::BUBBLE_JUMP, field.ball(0, 0));
        return points;
    };
    const int usual = pointsOfABall();
    CHECK(usual > 0);
    const auto& darkness = field.game->graphics()->child("fonRiot");
    // This stops one match short of the threshold; of the four matches that follow, the first
    // starts the riot and the other three must not start another.
    for (int i = 1; i < hits; ++i) match();
    CHECK(field.events["StartRiotOfColors"] == 0);
    for (int i = 0; i < 4; ++i) match();
    CHECK(field.events["StartRiotOfColors"] == 1);
    CHECK(field.counted["color_rampage"] == 1);
    field.run(60);
    CHECK(darkness.alpha() == 1);
    CHECK(pointsOfABall() == 2 * usual);
    field.game->dispatch(tarvex::EngineEvents::MISSED);
    field.run(60);
    CHECK(darkness.alpha() == 0);
    CHECK(pointsOfABall() == usual);
    CHECK(field.events["FinishRiotOfColors"] == 1);
    for (int i = 0; i < hits; ++i) match();
    CHECK(field.events["StartRiotOfColors"] == 2);
}

TEST_CASE("great drops are cheered") {
    std::string column = "0 1 2 3 4 0 1 2 3 4 0\n";
    for (int line = 1; line < 8; ++line) column += line % 2 ? " 1 2 3 4 0\n" : "2 3 4 0 1\n";
    GameField field({.rows = column}, {Events::SHOW_GREAT, Events::SHOW_INCREDIBLE});
    for (int order = 0; order < 6; ++order) field.ball(1, order) ? field.ball(1, order)->destroy() : void();
    field.game->dispatch(tarvex::EngineEvents::CHECK_ANCHOR_CONNECTION, field.grid->owner());
    CHECK(field.events["ShowGreat"] == 1);
    CHECK(field.events["ShowIncredible"] == 1);
    CHECK(field.counted["takeoff_balls"] == 30);
}

TEST_CASE_FIXTURE(GameRoom, "a shot that lands shakes the field, ring by ring, until all is still again") {
    play({"0 1 2 3 4 0 1 2 3 4 0\n 1 2 3 4 0 1 2 3 4 0"});
    const int balls = grid()->itemsCount();
    tap(towards(-1.5));
    // Stops on the very frame the ball joins the grid, so that the first count is taken before the
    // push has spread.
    for (int i = 0; i < 120 && grid()->itemsCount() == balls; ++i) run(1);
    const auto shaken = [&] {
        int count = 0;
        grid()->forEachItem([&](const tarvex::GridItemComponent* item) {
            count += std::abs(item->springX()) + std::abs(item->springY()) > 0.5;
        });
        return count;
    };
    const int first = shaken();
    run(6);
    CHECK(first > 0);
    CHECK(shaken() > first);
    run(200);
    CHECK(shaken() == 0);
}
