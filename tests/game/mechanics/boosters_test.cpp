/*
 * Adds booster processes to a running game, lets a fixed number of frames pass, and then reads the
 * cannon's queue, the balls on the grid and the state of the sling. In several tests the first
 * stretch of frames ends while the booster is at work and the next one after it is done. An
 * inactive sling marks the one and an active sling the other, so those tests wait for the sling
 * before they add a process. The brush is tested in a GameRoom instead, with a touch on a ball.
 */
#include <doctest/doctest.h>

#include <algorithm>

#include "game/mechanics/boosters.h"
#include "game/mechanics/brush.h"
#include "game/mechanics/fairy.h"
#include "game/mechanics/slingshot.h"
#include "support/game_field.h"
#include "support/game_room.h"

using namespace game;
using tarvex::Entity;

namespace {

tarvex::CannonComponent* cannonOf(const GameField& field) {
    return field.game->cannon()->get<tarvex::CannonComponent>();
}
SlingshotComponent* slingOf(const GameField& field) {
    return field.game->cannon()->get<SlingshotComponent>();
}

/// Lets the sling appear, which it does with its pictures only.
void awaitSling(GameField& field) {
    field.run(2);
    slingOf(field)->activate(AimBreaker::APPEARANCE);
    REQUIRE(slingOf(field)->active());
}

int typeAt(const GameField& field, int place) {
    return cannonOf(field)->getBubbleAt(place)->get<tarvex::BubbleVarsComponent>()->type;
}

// Counts the balls that are no longer plain, and checks on the way that each has one of the four
// types allowed here, so a wrong type fails even when the number is right. Items on negative lines
// are passed over.
int turned(const GameField& field) {
    int count = 0;
    field.grid->forEachItem([&](const tarvex::GridItemComponent* item) {
        if (item->line() < 0) return;
        const int type = item->type();
        CHECK((type == BubbleType::SIMPLE || type == BubbleType::LINE_BLAST ||
               type == BubbleType::FISH_HEDGEHOG || type == BubbleType::MILL));
        // The comparison counts as 0 or 1.
        count += type != BubbleType::SIMPLE;
    });
    return count;
}

// Lines of 11, 10 and 11 plain balls. Equal colours touch at most in pairs, so no group of three
// stands ready at the start.
constexpr std::string_view lines = "0 1 2 0 1 2 0 1 2 0 1\n 1 2 0 1 2 0 1 2 0 1\n2 0 1 2 0 1 2 0 1 2 0";

}  // namespace

TEST_CASE("the penguin's balls join the queue behind the next one, and only then the sling works") {
    GameField field(lines);
    awaitSling(field);
    const Entity* head = cannonOf(field)->target();
    const Entity* next = cannonOf(field)->next();
    // Both numbers are copied before the process is added, because the live ammo changes under it.
    const int ammo = cannonOf(field)->ammo, brought = mechanicsSettings()["penguin"].integer("bubbles");
    field.game->addProcess<PenguinBoosterProcess>();
    field.run(150);
    CHECK_FALSE(slingOf(field)->active());
    // After 150 frames the sling is already held, but no ball has been added yet.
    CHECK(cannonOf(field)->ammo == ammo);
    field.run(300);
    CHECK(cannonOf(field)->ammo == ammo + brought);
    // Pointers are compared, so the same two entities must still be at the front, not just balls
    // that look alike.
    CHECK(cannonOf(field)->target() == head);
    CHECK(cannonOf(field)->next() == next);
    // The places that were filled before still hold plain balls, so whatever was brought stands
    // behind them.
    for (int place = 0; place < ammo; ++place) CHECK(typeAt(field, place) == BubbleType::SIMPLE);
    CHECK_FALSE(field.game->hasProcess<PenguinBoosterProcess>());
    CHECK(slingOf(field)->active());
}

TEST_CASE("the penguin brings no colour that has left the board while he was there") {
    // Colours 0 and 1 have one ball each, so destroying two balls takes both colours off the board
    // and leaves only colour 2.
    GameField field("0 1 2 2 2 2 2 2 2 2 2");
    awaitSling(field);
    field.game->addProcess<PenguinBoosterProcess>();
    field.run(150);
    field.ball(0, 0)->destroy();
    field.ball(0, 1)->destroy();
    field.run(300);
    CHECK(field.game->colors()->count() == 1);
    // The whole queue is looked through, the older balls as well as the brought ones. Each colour
    // must still have a name among the game's colours.
    for (int place = 0; place < cannonOf(field)->ammo; ++place) {
        const int color = cannonOf(field)->getBubbleAt(place)->get<tarvex::BubbleVarsComponent>()->color;
        CHECK_FALSE(field.game->colors()->getColorName(color).empty());
    }
}

TEST_CASE("a level that is left in the midst of boosters leaves nothing of them") {
    GameField field(lines);
    // Each number stops the three processes at a different stage. The first round starts on a
    // fresh field, the later ones on a field that was rebuilt in the same game after a reset.
    for (const int frames : {1, 100, 170, 200}) {
        field.game->addProcess<PenguinBoosterProcess>();
        field.game->addProcess<SurpriseProcess>();
        field.game->addProcess<SwapBubblesBoosterProcess>();
        field.run(frames);
        field.game->reset();
        CHECK(field.game->entitiesCount() == 0);
        field.build({std::string(lines)});
        awaitSling(field);
        // Enough time for something left over from the last round to show itself in the flag, the
        // sling or the ammo.
        field.run(200);
        CHECK_FALSE(cannonOf(field)->swapBubblesBoosterActive);
        CHECK(slingOf(field)->active());
        CHECK(cannonOf(field)->ammo == 20);
    }
}

TEST_CASE("the hedgehog brings an ice shot at once and after every few shots") {
    GameField field(lines);
    field.run(2);
    const int recharge = mechanicsSettings()["hedgehog"].integer("recharge");
    field.game->addProcess<HedgehogBoosterProcess>();
    // No frame has run since the process was added, so the ice ball must be in place as soon as
    // addProcess returns.
    CHECK(typeAt(field, 0) == BubbleType::SNOWBALL);
    // Two full periods are played. With a recharge of 3, the ice ball would have to be at the
    // front after shots 3 and 6 and after no other.
    for (int shot = 1; shot <= 2 * recharge; ++shot) {
        cannonOf(field)->direction = {0.6, -0.8};
        cannonOf(field)->fire = true;
        field.run(2);
        CHECK((typeAt(field, 0) == BubbleType::SNOWBALL) == (shot % recharge == 0));
    }
}

TEST_CASE("the fairy turns a few plain balls, and wakes when the field gets shorter") {
    for (const std::string mode : {"classic", "save"}) {
        GameField field({.rows = std::string(lines), .mode = mode});
        awaitSling(field);
        const platform::Value& config = mechanicsSettings()["surprise"]["mode"][mode];
        field.game->addProcess<SurpriseProcess>();
        field.run(1);
        CHECK_FALSE(slingOf(field)->active());
        field.run(300);
        CHECK(turned(field) == config.integer("swapsCount"));
        CHECK(slingOf(field)->active());
    }
}

TEST_CASE("the fairy comes again when the field has got shorter by enough lines") {
    std::string rows;
    for (int line = 0; line < 4; ++line) rows += "0 1 2 0 1 2 0 1 2 0 1\n 1 2 0 1 2 0 1 2 0 1\n";
    GameField field(rows);
    awaitSling(field);
    field.game->addProcess<SurpriseProcess>();
    field.run(300);
    const int step = mechanicsSettings()["surprise"]["mode"]["classic"].integer("lineStep");
    for (int gone = 1; gone <= step + 1; ++gone) {
        REQUIRE(slingOf(field)->active());
        for (int order = 0; order < 11; ++order) {
            const auto* item = field.grid->getItem(8 - gone, order);
            // Odd lines have only ten places, so getItem finds nothing at order 10.
            if (item) field.game->gridProcess()->removeBubbleFromGrid(field.grid, item->owner());
        }
        field.run(2);
    }
    CHECK_FALSE(slingOf(field)->active());
}

TEST_CASE("a ball that is lost under the fairy's light makes room for another surprise") {
    GameField field("0 1 0");
    awaitSling(field);
    field.game->addProcess<SurpriseProcess>();
    field.run(25);  // the room is dark, the first light grows
    // Only the third ball is left, so the surprise has to end up there, wherever the first light
    // fell.
    for (int order = 0; order < 2; ++order) field.ball(0, order)->destroy();
    field.run(600);
    CHECK(slingOf(field)->active());
    CHECK(field.grid->itemsOnLine(0) == 1);
    CHECK(field.ball(0, 2)->get<tarvex::BubbleVarsComponent>()->type != BubbleType::SIMPLE);
}

TEST_CASE("without a plain ball the fairy lets the player go on, and a win sends her away") {
    GameField field("t6 t6 t6");
    awaitSling(field);
    field.game->addProcess<SurpriseProcess>();
    field.run(30);
    CHECK(slingOf(field)->active());
    field.game->startRiotOfColors({});
    // No frame runs in between, so the process must be gone when startRiotOfColors returns.
    CHECK_FALSE(field.game->hasProcess<SurpriseProcess>());
}

TEST_CASE_FIXTURE(GameRoom, "the brush paints every ball like the one it touches") {
    play({"0 0 1 1 0 0 2 2 1 1 2"});
    game()->addProcess<PandaBoosterProcess>();
    run(2);
    // The ball's point is local to the game's graphics, while a tap is given in global
    // coordinates.
    tap(game()->graphics()->localToGlobal(
        grid()->getItem(0, 0)->owner()->get<tarvex::TransformComponent>()->getPoint()));
    CHECK_FALSE(sling()->active());
    CHECK(application.stage().pointerHidden.on());
    run(200);
    CHECK_FALSE(application.stage().pointerHidden.on());
    CHECK(game()->getProcess<tarvex::CannonsProcess>()->working());
    const int color = grid()->getItem(0, 0)->color();
    // The new colour is not fixed by the test; it only has to differ from the old one.
    CHECK(color != 0);
    // Balls 4 and 5 are cut off from the touched one by the two of colour 1, so the paint goes by
    // colour and not by contact.
    for (const int order : {1, 4, 5}) CHECK(grid()->getItem(0, order)->color() == color);
    for (const int order : {2, 3, 8, 9}) CHECK(grid()->getItem(0, order)->color() == 1);
    for (const int order : {6, 7, 10}) CHECK(grid()->getItem(0, order)->color() == 2);
    // Painting may join balls into larger groups, but none of them may burst.
    CHECK(grid()->itemsOnLine(0) == 11);
    CHECK_FALSE(game()->hasProcess<PandaBoosterProcess>());
    CHECK(sling()->active());
}
