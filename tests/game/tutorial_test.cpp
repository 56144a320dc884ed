/*
 * Plays the game's lessons, comics and map steps through taps, and checks what is on the screen,
 * where the overlay's hole lies and which steps are stored in the save. A case usually starts from
 * a save that lacks the steps in question, brings the game to their moment by a win, a tap or a
 * notification, and lets follow wait for the step and tap the thing in its hole. The order inside
 * a case matters: a step must be on the screen before its hole is read, and storing is often
 * checked both before and after the act that should cause it. Some cases ask the proxies directly
 * and play nothing.
 */
#include <doctest/doctest.h>

#include <fstream>

#include "album/steps.h"
#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/metaGame/meta_game.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/game_notifications.h"
#include "game/screens.h"
#include "game/views/gui/goal_popup.h"
#include "game/views/map/map_screen.h"
#include "game/views/tutorial/comics_screen.h"
#include "game/views/tutorial/lessons.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/windows/gates/gate_window.h"
#include "game/views/windows/gates/puzzle_window.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/level/won_windows.h"
#include "game/views/windows/metaGame/meta_game_window.h"
#include "game/views/windows/shop/shop_window.h"
#include "game/views/windows/tucan/tucan_reward_window.h"
#include "support/game_room.h"
#include "support/levels.h"
#include "support/locks.h"

using namespace game;
using album::lacking;
using platform::Point;
using platform::Value;

namespace {

constexpr RoomInsides room;

// A step stored twice fails this as much as a missing one. The negated form is weaker, as it would
// also hold for a step stored twice.
bool isStored(const Player& player, std::string_view step) {
    return std::ranges::count(player.state().tutorials, step) == 1;
}

// The overlay of an earlier step may still be up, so its mere presence is not enough and the name
// is compared too. The reference belongs to the live overlay: read from it before the next tap,
// which may close it.
TutorialMediator& waitForStep(Player& player, const std::string& step) {
    player.waitUntil([&] {
        const auto* overlay = player.facade.view.get<TutorialMediator>();
        return overlay && overlay->step() == step;
    });
    TutorialMediator& overlay = player.waitFor<TutorialMediator>();
    player.wait(0.4);
    player.picture("story-" + step);
    return overlay;
}

/// The step comes, its hole lies on the thing, and he taps that.
void follow(Player& player, const std::string& step, std::string_view thing) {
    CAPTURE(step);
    // The hole is copied before the tap, while the overlay surely exists. Asking for the middle to
    // lie inside it proves that the overlay points at this very thing: bounds from x 100 with
    // width 60 need a hole that contains x 130.
    const platform::Rect hole = waitForStep(player, step).hole();
    REQUIRE(player.visible(thing));
    const platform::Rect bounds = player.visible(thing)->getBounds(nullptr);
    const Point middle{bounds.x + bounds.width / 2, bounds.y + bounds.height / 2};
    REQUIRE(hole.contains(middle));
    player.tap(middle);
}

/// The first level of the earth that has one of these signs in its grid; 0 when none has.
int firstLevelWith(std::string_view signs) {
    for (int number = 1;; ++number) {
        std::ifstream file(platform::Files::contentFolder() / "../../content/levels" /
                           ("level_" + std::to_string(number) + ".level"));
        // The levels are numbered without a gap, so the first missing file ends the search.
        if (!file) return 0;
        const std::string text(std::istreambuf_iterator<char>(file), {});
        // Any one of the signs is enough. The search starts at the grid line, so that the same
        // letters in the lines above it do not count; in a file without such a line nothing is
        // found.
        if (text.find_first_of(signs, text.find("\ngrid")) != std::string::npos) return number;
    }
}

// Goes past the map by sending the request itself, but still through the start window and its
// button.
void enterLevel(Player& player, int number) {
    player.facade.send(GameNotifications::PREPARE_LEVEL,
                       platform::make<PrepareLevelVO>("level_" + std::to_string(number)));
    player.waitFor<StartLevelMediator>();
    player.tap("btnPlay");
}

}  // namespace

TEST_CASE("a new player is shown how to aim, again when he leaves before his first win, and never after it") {
    Player player({.level = 0});
    waitForStep(player, "match_bubbles");
    CHECK(player.reads("Hold, aim"));
    CHECK(room.room()->paused());
    // He has seen the lesson but won nothing, so it must come again after the restart.
    player.restart();
    waitForStep(player, "match_bubbles");
    player.tap(Point{325, 1000});
    player.waitUntilGone<TutorialMediator>();
    CHECK(!room.room()->paused());
    CHECK(!player.sees<PopupStartLevelMediator>());
    winLevel(player, 3);
    // Asked only behind the win, because closing the overlay must not be what ends this lesson for
    // good.
    CHECK(isStored(player, "match_bubbles"));
}

TEST_CASE("the swap is shown at the girl, in the player's language, and done by a tap at her") {
    // The save must be complete before the player is made from it.
    Saved saved = lacking(4, {"use_swapping"});
    saved.language = "ru";
    Player player(saved);
    const auto colorOf = [](const tarvex::Entity* ball) {
        return ball->get<tarvex::BubbleVarsComponent>()->color;
    };
    for (int time = 0; time < 3; ++time) {  // by chance, any two balls might come
        enterLevel(player, 4);
        waitForStep(player, "use_swapping");
        CHECK(colorOf(room.cannon()->target()) != colorOf(room.cannon()->next()));
        // The first two rounds end in a restart, and the third leaves the lesson on the screen for
        // the subcases.
        if (time < 2) player.restart();
    }
    // Read before the tap, since a swap changes both balls. The loop has shown that the two colors
    // differ, so the last check can tell a swap from none: with 2 on target and 5 next, only a
    // swap puts 5 on target.
    const int next = colorOf(room.cannon()->next());
    bool swaps = false;
    SUBCASE("at her") {
        follow(player, "use_swapping", "actor_girl");
        swaps = true;
    }
    SUBCASE("on the card, which only goes on") { player.tap("card.body.wellBack"); }
    player.waitUntilGone<TutorialMediator>();
    CHECK((colorOf(room.cannon()->target()) == next) == swaps);
}

TEST_CASE("the lesson of a shot booster has two pages, and makes the booster free") {
    Player player(lacking(7, {"turtle_booster"}));
    enterLevel(player, 7);
    // The first page only tells, and so has no hole. The button turns to the second page, whose
    // hole lies on the booster, and the room stays paused throughout.
    CHECK(waitForStep(player, "turtle_booster").hole().empty());
    player.tap("card.btnContinue");
    player.wait(2);
    CHECK(player.reads("it is free"));
    CHECK(room.room()->paused());
    follow(player, "turtle_booster", "booster1");
    player.waitUntilGone<TutorialMediator>();
    CHECK(room.room()->unlimBoosterName() == "Turtle_Bubble");
}

TEST_CASE("a step that is unknown, or has no picture, leaves the player free") {
    // The save lacks the second step, so that it is turned down for its missing picture and not
    // because he has already had it.
    Player player(lacking(2, {"first_buy_failend"}));
    for (const char* step : {"juggling", "first_buy_failend"}) {
        player.facade.send(GameNotifications::TRY_SHOW_TUTORIAL, platform::make<TutorialOptions>(step));
        player.wait(1);
        CHECK(!player.facade.view.has<TutorialMediator>());
    }
    CHECK(player.logged("no step \"juggling\""));
    CHECK(player.logged("no picture for the step"));
    CHECK(player.canTap("launcher_2"));
}

TEST_CASE(
    "a lesson that has been prepared is shown when somebody asks, and none that is not due takes its place") {
    // Only "clear_the_top" is due in this save. "use_walls" is prepared later and would win if the
    // last request simply replaced the one before.
    Player player(lacking(2, {"clear_the_top"}));
    const auto prepare = [&](const char* step) {
        player.facade.send(GameNotifications::PREPARE_TUTORIAL, platform::make<TutorialOptions>(step));
    };
    prepare("clear_the_top");
    prepare("use_walls");
    player.expectError("должно быть объектом TutorialOptions");
    // A bare string in place of the options is reported as an error, and must not wipe out what
    // has been prepared.
    player.facade.send(GameNotifications::PREPARE_TUTORIAL, "clear_the_top");
    player.wait(1);
    CHECK(!player.facade.view.has<TutorialMediator>());
    // Sent without options, this asks for whatever lesson has been prepared.
    player.facade.send(GameNotifications::TRY_SHOW_TUTORIAL);
    waitForStep(player, "clear_the_top");
}

TEST_CASE("the comic of the key plays before level 8, once") {
    Player player(lacking(7, {"comics_2"}));
    startLevel(player, "level_7");
    winLevel(player, 3);
    player.tap("btnContinue");
    player.waitFor<TutorialComicsMediator>();
    CHECK(player.proxy<MapProxy>().activeLevel() == 8);  // the cage has opened, and the hero has landed
    player.wait(2);
    // A tap beside the button must neither end the comic nor store it; only "btn" does both.
    player.tap(Point{325, 1050});
    player.wait(5);
    player.picture("story-comic");
    CHECK(!isStored(player, "comics_2"));
    player.tap("btn");
    player.waitUntilGone<TutorialComicsMediator>();
    CHECK(isStored(player, "comics_2"));
    player.waitFor<StartLevelMediator>();
}

TEST_CASE("the map shows its bonus level when the hero has landed on level 9") {
    // The save stands one level short, because it is the landing after the win that brings the
    // step.
    Player player(lacking(8, {"bonusLevel"}));
    startLevel(player, "level_8");
    winLevel(player, 3);
    player.tap("btnContinue");
    follow(player, "bonusLevel", "map.bonusLevel");
    player.waitUntilGone<TutorialMediator>();
    CHECK(isStored(player, "bonusLevel"));
    player.waitFor<StartBonusLevelMediator>();  // his stars have opened it
}

TEST_CASE("the first toucan is pointed out, also to who taps the next level at once, and opens his gift") {
    for (const bool atOnce : {false, true}) {
        CAPTURE(atOnce);
        Player player(lacking(9, {"tucan_in_lobby"}));
        startLevel(player, "level_9");
        winLevel(player, 3);
        player.tap("btnContinue");
        // Control has to be back first, or the early tap on the next level would be lost and both
        // rounds would test the same thing.
        player.waitUntil([&] { return player.sees<MapMediator>() && CommonProxy::userControlEnable(); });
        if (atOnce) player.tap(*player.visible("launcher_10"));
        follow(player, "tucan_in_lobby", "map.tucan");
        player.waitFor<TucanRewardMediator>();
        CHECK(isStored(player, "tucan_in_lobby"));
    }
}

TEST_CASE("behind all lessons of a landing comes the new level's window") {
    // The level he lands on, and the lessons due there. The save starts one level lower and he
    // wins his way in.
    const std::pair<int, std::vector<std::string>> landings[]{
        {9, {"bonusLevel"}},
        {10, {"tucan_in_lobby"}},
        {13, {"btn_quest", "global_quest", "click_quest"}},
        {15, {"meta_game_1", "meta_game_2", "meta_game_3"}}};
    for (const auto& [level, steps] : landings) {
        CAPTURE(level);
        Saved saved = lacking(level - 1, steps);
        saved.online = true;
        Player player(saved);
        startLevel(player, "level_" + std::to_string(level - 1));
        winLevel(player, 3);
        player.tap("btnContinue");
        // He reads each lesson, looks at where it leads, and takes what he is given.
        const auto goOn = [&] {
            for (const char* button : {"card.btnContinue", "btnGet", "btnClose"}) {
                // The first button that can be tapped is taken, at most one in each look, and the
                // lesson's card comes before the windows under it. When there is none, nothing is
                // tapped and the wait looks again.
                if (const auto place = Player::placeToTap(button)) return player.tap(*place);
            }
        };
        player.waitUntil(
            [&] {
                // Asked before tapping, so that goOn cannot press a button of the very window that
                // is awaited.
                if (player.sees<StartLevelMediator>()) return true;
                goOn();
                return false;
            },
            60);
        CHECK(player.proxy<CurrentLevelProxy>().alias() == "level_" + std::to_string(level));
    }
}

TEST_CASE("three steps lead from the quests button to the first task") {
    Saved saved = lacking(13, {"btn_quest", "global_quest", "click_quest"});
    saved.online = true;
    Player player(saved);
    follow(player, "btn_quest", "btnQuest");
    waitForStep(player, "global_quest");
    // The overlay must hold: the next line but one still finds the same step. The first step has
    // been followed by now, yet it is not stored while the chain is unfinished.
    player.tap(Point{325, 60});  // beside it
    CHECK(!isStored(player, "btn_quest"));
    follow(player, "global_quest", "globalQuest");
    SUBCASE("and on to where it can be done") { follow(player, "click_quest", "task_1"); }
    SUBCASE("or leave him with all of them") {
        waitForStep(player, "click_quest");
        player.tap("card.btnContinue");
        player.waitUntilGone<TutorialMediator>();
        player.wait(1);
        CHECK(player.windows() == "QuestsWindowMediator");
    }
    player.waitUntilGone<TutorialMediator>();
    // Runs behind both subcases, so the chain counts as a whole whether he goes to the task or
    // only closes the last card.
    for (const char* step : {"btn_quest", "global_quest", "click_quest"}) CHECK(isStored(player, step));
}

TEST_CASE("the first repair is made together, for nothing, and no other lesson covers it") {
    // The puzzle's lesson is due as well, and points at another button of the same map. It has to
    // wait until the three steps of the repair are over.
    Player player(lacking(17, {"meta_game_1", "meta_game_2", "meta_game_3", "puzzle_in_lobby_gui"}));
    follow(player, "meta_game_1", "metaGameIcon");
    follow(player, "meta_game_2", "row_0.btn");
    follow(player, "meta_game_3", "metaGameIcon");
    follow(player, "puzzle_in_lobby_gui", "btnQuest");
    CHECK(isStored(player, "meta_game_2"));
}

TEST_CASE("who taps the next level while his feathers fly home is shown first what they are for") {
    Player player(lacking(14, {"meta_game_1"}));
    startLevel(player, "level_14");
    winLevel(player);
    player.tap("btnContinue");
    player.waitUntil([&] { return player.sees<MapMediator>() && CommonProxy::userControlEnable(); });
    // The tap asks for the level's window, but the lesson must come before it and still find its
    // icon uncovered.
    player.tap(*player.visible("launcher_15"));
    follow(player, "meta_game_1", "metaGameIcon");
}

TEST_CASE("who begins a level while the first repair is shown gets its lesson afterwards, not in the level") {
    Player player(lacking(15, {"meta_game_2", "meta_game_3"}));
    player.tap("metaGameIcon");
    follow(player, "meta_game_2", "row_0.btn");
    player.waitUntilGone<MetaGameMediator>();
    player.tap("launcher_15");
    player.waitFor<StartLevelMediator>();
    player.wait(2);
    // The third step is due but held back by the open window. No ceremony may stay on meanwhile,
    // and none may follow him into the level.
    CHECK(!ceremonies().on());
    player.tap("btnPlay");
    player.waitUntil([&] { return screens::levelIsOnScreen() && !screens::isCovered(); });
    CHECK(!player.facade.view.has<TutorialMediator>());
    winLevel(player);
    player.tap("btnContinue");
    // Back on the map the step that was held back comes at last, which shows that it was put off
    // and not dropped.
    follow(player, "meta_game_3", "metaGameIcon");
}

TEST_CASE("the first piece of the puzzle is followed from the result to its picture") {
    Player player(lacking(15, {"puzzle_in_level_complete", "puzzle_in_lobby_gui", "show_puzzle_window"}));
    // Three screens in a row: the result window, the map and the quests window. Nobody taps
    // "btnContinue", since the tap on the board leads on.
    startLevel(player, "level_15");
    winLevel(player, 3);
    follow(player, "puzzle_in_level_complete", "puzzleBoard");
    follow(player, "puzzle_in_lobby_gui", "btnQuest");
    follow(player, "show_puzzle_window", "btnPuzzle");
    player.waitFor<Puzzle1Mediator>();
    CHECK(isStored(player, "show_puzzle_window"));
}

TEST_CASE("after the second episode he is shown the way to the planet") {
    Player player(lacking(25, {"go_to_world_map", "go_to_episode"}));
    startLevel(player, "level_25");
    winLevel(player, 3);
    player.tap("btnContinue");
    int feathers = 0;
    // The callback holds a reference to the local counter, so it is taken off before the case
    // ends. It is kept in a variable because the same one must be given to removeListener.
    const auto count = platform::Callback<>::unowned([&] { ++feathers; });
    player.facade.addListener(GameNotifications::GET_LOBBY_EXEMPLAR_LOCATION, count);
    // Waits for the overlay to exist, not for it to be seen, so the count is taken at the earliest
    // moment of the lesson.
    player.waitUntil([&] { return player.facade.view.has<TutorialMediator>(); });
    CHECK(feathers == 3);  // they have flown before it opens
    player.facade.removeListener(GameNotifications::GET_LOBBY_EXEMPLAR_LOCATION, count);
    follow(player, "go_to_world_map", "btnWorld");
    follow(player, "go_to_episode", "episode_3");
    player.waitFor<MapMediator>();
}

TEST_CASE("the first shots that he buys are cheaper, and only the first") {
    Player player(lacking(5, {"first_buy_failend"}));
    startLevel(player, "level_5");
    runOutOfShots(player);
    CHECK(!player.visible("panelAd"));
    player.tap("btnGoOn");
    player.wait(1);
    CHECK(player.state().coins == 94);
    // This step has no picture and so no overlay to follow; it is the purchase that leads to its
    // being stored.
    CHECK(isStored(player, "first_buy_failend"));
}

TEST_CASE("who closes the game on his way to the planet is still led into the third episode") {
    Player player(lacking(26, {"go_to_world_map", "go_to_episode"}));
    follow(player, "go_to_episode", "episode_3");
    player.waitFor<MapMediator>();
    CHECK(player.proxy<ProgressProxy>().world().targetEpisode == "episode_3");
    CHECK(isStored(player, "go_to_episode"));
    // The first step was never followed here. It must still no longer be due, or it would send him
    // to the planet he has already left.
    CHECK(!TutorialProxy::isDue("go_to_world_map"));
}

TEST_CASE("three steps lead to the moon, and count only together") {
    Player player(lacking(41, {"open_moon_1", "open_moon_2", "open_moon_3"}));
    follow(player, "open_moon_1", "btnMoon.moon");
    follow(player, "open_moon_2", "btnMoon.moon");
    // Two steps of three store nothing, so a chain that breaks off here is not half counted.
    CHECK(!isStored(player, "open_moon_1"));
    follow(player, "open_moon_3", "btnMoon.moon");
    player.waitUntilGone<TutorialMediator>();
    CHECK(isStored(player, "open_moon_1"));
    CHECK(isStored(player, "open_moon_3"));
}

TEST_CASE("who closes the game before the hero has landed still gets the lesson, until he has followed it") {
    for (const auto& [level, step, thing] :
         {std::tuple{10, "tucan_in_lobby", "map.tucan"}, {9, "bonusLevel", "map.bonusLevel"}}) {
        Player player(lacking(level, {step}));
        waitForStep(player, step);
        // The step has been on the screen but has not been followed, so seeing it alone must not
        // store it.
        player.killAndRestart();
        follow(player, step, thing);
        player.waitUntilGone<TutorialMediator>();
        CHECK(isStored(player, step));
    }
}

TEST_CASE("every special ball and booster is explained in the level of the earth that brings it") {
    // The signs are those of the grid, and several of them mean any one: "137" stands for the
    // first level that has a 1, a 3 or a 7.
    const std::pair<const char*, const char*> balls[]{
        {"K", "get_the_key"},      {"W", "wooden_blocker"},
        {"137", "save_chicks"},    {"M", "mill_spec_bubble"},
        {"F", "feathers_blocker"}, {"L", "line_blast_spec_bubble"},
        {"H", "portal_blocker"},   {"U", "hedgehog_fish_spec_bubble"},
        {"^", "dragon_blocker"},   {"*", "crystal_blocker"},
        {"S", "shaman_blocker"},   {"%", "web_blocker"},
        {"P", "poison_blocker"},   {"RQ", "rat_blocker"},
        {"@&0", "boa_blocker"},    {"B", "bee_blocker"},
        {"Z", "flask_blocker"}};
    const std::map<std::string, std::string> boosters{
        {"Panda_bubble", "panda_booster"},   {"Turtle_Bubble", "turtle_booster"},
        {"Frog_Bubble", "use_frog_booster"}, {"Penguin_bubble", "penguin_booster"},
        {"Spirit_Bubble", "fairy_booster"},  {"Hedgehog_Bubble", "use_hedgehog_booster"}};
    // No level is played; the proxy is asked which lesson it would show at the start of each.
    Player player;
    const auto lessonIn = [&](int level) {
        return player.proxy<TutorialProxy>().onLevelStartTutorial("level_" + std::to_string(level));
    };
    for (const auto& [signs, step] : balls) CHECK(lessonIn(firstLevelWith(signs)) == step);
    // The lesson belongs to the level behind the one that unlocks the booster: an unlock at
    // level_6 is explained in level 7. The map's at throws for an alias it does not have, so a new
    // booster in the rules fails here until it gets an entry.
    for (const Value& booster : player.state().cms["items"]["items"].items())
        CHECK(lessonIn(aliasNumber(booster.text("unlock")) + 1) == boosters.at(booster.text("alias")));
}

TEST_CASE("who waits at the gate behind the moon's level is shown the moon when he has seen the gate") {
    for (const std::string gate : {"shut", "too dear", "paid", "paid with new coins", "opened overnight"}) {
        CAPTURE(gate);
        const bool opens = gate != "shut" && gate != "too dear";
        Saved saved = lacking(40, {"open_moon_1", "open_moon_2", "open_moon_3"});
        // Only "paid" can afford the gate at once. "too dear" and "paid with new coins" both start
        // with nothing, and part ways in the shop.
        saved.coins = gate == "paid" ? 100 : 0;
        saved.online = true;
        // The assignment replaces the function that lacking has put there, so a copy is kept
        // inside the new one and runs first. Without it the changes made by lacking would be lost.
        saved.also = [lacks = saved.also](LocalState& state) {
            lacks(state);
            waitAtGate(state);
        };
        Player player(saved);
        player.outside.agrees = true;
        player.waitFor<Puzzle2Mediator>();
        CHECK_FALSE(player.facade.view.has<TutorialMediator>());
        if (gate == "opened overnight") {
            // The five hours go by while the game is closed, and nobody pays.
            player.restart(5 * 3600);
        } else if (gate != "shut") {
            // The same button pays when he has the coins and otherwise leads to the shop.
            player.tap("btnGet");
        }
        if (gate == "too dear") player.waitFor<ShopMediator>();
        if (gate == "paid with new coins") {
            // After buying coins he has to come back to the gate through the episode and press its
            // button a second time.
            player.tap("lot_3.btnBuy");
            player.tap("btnContinue");
            player.tap("episode_4");
            player.tap("btnGet");
        }
        if (opens) player.waitFor<Puzzle3Mediator>();
        player.tap("btnClose");
        player.waitUntil([&] { return player.facade.view.has<TutorialMediator>(); });
        // The gate's picture must be gone in exactly the three cases where it opens, and still be
        // there in the other two. The moon's lesson follows in all five.
        CHECK(!player.visible("puzzle_4.gate") == opens);  // it has opened before his eyes
        follow(player, "open_moon_1", "btnMoon.moon");
    }
}

TEST_CASE("a window with a step inside cannot be tapped away before the step has come") {
    for (const auto& [step, door] : {std::pair{"global_quest", "btnQuest"},
                                     {"click_quest", "btnQuest"},
                                     {"show_puzzle_window", "btnQuest"},
                                     {"meta_game_2", "metaGameIcon"}}) {
        CAPTURE(step);
        Saved saved = lacking(16, {step});
        saved.online = true;
        Player player(saved);
        player.tap(door);
        // Each look taps the cross if it can be tapped, as an impatient player would, until the
        // overlay exists. A window that gave way would take the step's target with it, and the
        // hole would then be missing.
        player.waitUntil([&] {
            if (const auto cross = Player::placeToTap("btnClose")) player.tap(*cross);
            return player.facade.view.has<TutorialMediator>();
        });
        CHECK(!waitForStep(player, step).hole().empty());
    }
}

TEST_CASE("the first piece is shown at the next win that brings one, and then no more") {
    Player player(lacking(17, {"puzzle_in_level_complete"}));
    // Level 12 lies far behind him, and winning it again shows no lesson although the step is due.
    // It has to stay due for level 17.
    startLevel(player, "level_12");
    winLevel(player, 3);
    player.wait(2);
    CHECK(!player.facade.view.has<TutorialMediator>());
    player.restart();
    startLevel(player, "level_17");
    winLevel(player, 3);
    follow(player, "puzzle_in_level_complete", "puzzleBoard");
    CHECK(isStored(player, "puzzle_in_level_complete"));
}

TEST_CASE("the first repair is made even when its window has gone from under the step") {
    Player player(lacking(15, {"meta_game_2", "meta_game_3"}));
    player.tap("metaGameIcon");
    waitForStep(player, "meta_game_2");
    // Takes the window away while the step still points into it, so the repair cannot rely on the
    // window's button. The card's own button has to get it done.
    player.facade.view.del<MetaGameMediator>();
    player.tap("card.btnContinue");
    follow(player, "meta_game_3", "metaGameIcon");
    CHECK(player.proxy<MetaGameProxy>().getQuest(TUTORIAL_META_ALIAS)->isComplited);
}

TEST_CASE("a step that is closed while an overlay loads takes nothing from it") {
    for (const char* closed : {"use_walls", "clear_the_top"}) {
        Player player(lacking(2, {"clear_the_top", "use_walls"}));
        player.facade.send(GameNotifications::TRY_SHOW_TUTORIAL,
                           platform::make<TutorialOptions>("clear_the_top"));
        // Makes sure that the overlay is still on its way, or the next line would close a step
        // that is already shown.
        REQUIRE(!player.sees<TutorialMediator>());
        // One round passes another step and one the very step that is loading. In both the text
        // must still arrive and the card must close as usual.
        TutorialProxy::pass(closed);
        player.waitForText("top line");
        player.tap("card.btnContinue");
        player.waitUntilGone<TutorialMediator>();
    }
}

TEST_CASE("the picture of a lesson waits with its shot until the card can be read") {
    Player player(lacking(9, {"wooden_blocker"}));
    enterLevel(player, 9);
    waitForStep(player, "wooden_blocker");
    // waitForStep has let 0.4 seconds go by, so a picture that had started before the card could
    // be read might already be past its aim.
    CHECK(player.visible("picture.aim3"));
    player.waitUntil([&] { return !player.visible("picture.shot"); }, 3);
    player.waitUntil([&] { return player.visible("picture.aim3"); }, 3);
}

TEST_SUITE("long") {
    TEST_CASE("every lesson of a level comes at its start, with its words, and lets the player begin") {
        // The list is a copy, so it outlives the player it was asked from, and each lesson then
        // gets a player of its own.
        const auto steps = Player().proxy<TutorialProxy>().getTutorsByType(TutorialType::TYPE_START_LEVEL);
        for (const TutorialStepData& step : steps) {
            CAPTURE(step.alias);
            const int level = aliasNumber(step.levelAlias);
            // The lesson of level 1 comes to a new player and has its own case at the top.
            if (level == 1) continue;
            Player player(lacking(level, {step.alias}));
            enterLevel(player, level);
            const Lesson& lesson = lessonOf(step.alias);
            // No hole is right in two cases: the lesson has no target, or it has two pages and
            // this is the first. The booster's lesson above is one of the second kind.
            CHECK(waitForStep(player, step.alias).hole().empty() ==
                  (lesson.target.empty() || lesson.twoPages));
            // This prefix on the card would mean that a key stands there in place of the words.
            CHECK(player.text("card.body.txt") != doctest::Contains("tutorial_"));
            waitForFirstShot(player);
        }
    }
}
