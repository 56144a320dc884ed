// From the start window to the result, by touches.

#include <doctest/doctest.h>

#include <algorithm>
#include <fstream>
#include <map>

#include "game/dataBase/bonusLevel/bonus_level.h"
#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/quests/quest.h"
#include "game/game_notifications.h"
#include "game/mechanics/graphics_links.h"
#include "game/views/map/map_screen.h"
#include "game/views/offers/offers_content.h"
#include "game/views/prizes.h"
#include "game/views/widgets/texts.h"
#include "game/views/windows/action/offer_window.h"
#include "game/views/windows/boosters/buy_booster_windows.h"
#include "game/views/windows/level/quit_window.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/level/won_windows.h"
#include "game/views/windows/lives/lives_windows.h"
#include "game/views/windows/shop/shop_window.h"
#include "support/levels.h"
#include "support/locks.h"
#include "support/mishaps.h"
#include "support/scripted_player.h"

using namespace game;
using platform::make;

namespace {

// Follows a level from its start window through play to the result and back to the map, and checks
// what it costs and brings. Player works the windows by touch, helpers such as winLevel and
// runOutOfShots shorten the play, and room looks into the level that is running. Told counts a
// notification from the moment it is made, which shows what happened once or not at all. Buttons
// that pay or start something are often tapped twice, since a hasty second tap must not count
// again.
constexpr RoomInsides room;

}  // namespace

TEST_CASE("a new player wins the first level with real shots, and the map leads him on to the second") {
    Player player({.level = 0});
    player.waitForText("Hold, aim");
    waitForFirstShot(player);
    playToWin(player);
    player.wait(0.6);
    player.picture("level-won");
    CHECK(player.state().curentOpenLevelAlias == "level_2");
    CHECK(player.state().lives == 5);
    // Each star of a first win brings one feather, and a new player had none before.
    CHECK(player.proxy<PlayerProxy>().feathers() == player.state().starsOf("level_1"));

    tapTwice(player, "btnContinue");
    player.waitForText("wake all the others");  // the story begins
    // The story's window stands before the start window, so it has to be closed before level 2 is
    // offered.
    player.tap("btnClose");
    player.waitFor<StartLevelMediator>();
    CHECK(player.text("txtLevel") == "LEVEL 2");
    player.picture("level-start-first");
    tapTwice(player, "btnPlay");
    waitForFirstShot(player);
    CHECK(player.proxy<CurrentLevelProxy>().alias() == "level_2");
}

TEST_CASE("a lost level costs one life, and another try needs one") {
    Player player({.level = 12, .lives = 2});
    startLevel(player, "level_12");
    runOutOfShots(player);
    // Nine tenths of the goal is near enough for the words "So close!" that are checked below.
    room.counters().goalProgress().set(room.counters().goal * 9 / 10);
    player.picture("level-out-of-bubbles");
    // Closing the offer of more shots is what turns the empty cannon into a loss, and takes the
    // first of the two lives.
    tapTwice(player, "btnClose");
    player.waitFor<LevelFailedMediator>();
    player.picture("level-failed");
    CHECK(player.text("txtFailed") == "So close!");
    CHECK(player.state().lives == 1);

    // Made after the first start, so it counts only what the retry sets off.
    const auto starts = make<Told>(GameNotifications::LEVEL_STARTED);
    tapTwice(player, "btnRetry");
    waitForFirstShot(player);
    CHECK(starts->times == 1);

    // The goal without the first star is a loss, too.
    player.facade.send(GameNotifications::LEVEL_COMPLETE, make<LevelCompleteVO>(LevelCompleteType::WIN, 1));
    player.waitFor<LevelFailedMediator>();
    // The score of 1 reaches no star, so the reported win ends in the failure window and takes the
    // last life.
    CHECK(player.visible("failedDesc"));
    CHECK(player.state().lives == 0);
    CHECK(player.state().curentOpenLevelAlias == "level_12");
    // Without a life the retry leads to the offer of lives. No level starts, and the failure
    // window stays beneath so that the player can come back to it.
    player.tap("btnRetry");
    player.waitFor<ExtraLivesMediator>();
    CHECK(starts->times == 1);
    CHECK(player.facade.view.has<LevelFailedMediator>());
}

TEST_CASE("the key hangs in the hub of its wheel, also in the next attempt") {
    Player player({.level = 20});
    startLevel(player, "level_17");
    for (const char* attempt : {"first", "second"}) {
        CAPTURE(attempt);
        // Looked up anew in each attempt, because a retry builds the level again and the old grid
        // must not be used.
        auto* hub = room.grid()->wheelPivot();
        const auto* key = hub->get<tarvex::ViewComponent>()->view(GraphicsLinks::KEY);
        REQUIRE(key);
        // Allows less than one unit between the key's picture and the hub, which is room for
        // rounding but not for a key left where it was first drawn.
        CHECK(distance(key->position(), hub->get<tarvex::TransformComponent>()->getPoint()) < 1);
        loseLevel(player);
        player.tap("btnRetry");
        waitForFirstShot(player);
    }
}

TEST_CASE("more shots are paid once, and get dearer") {
    // The 30 coins are measured for two purchases: 12 for the first and 18 for the second leave
    // nothing for a third.
    Player player({.level = 3, .coins = 30});
    startLevel(player, "level_3");
    runOutOfShots(player);
    tapTwice(player, "btnGoOn");
    player.waitUntilGone<OutOfBubblesMediator>();
    // 30 - 12 = 18, so the second tap was not charged.
    CHECK(player.state().coins == 18);
    CHECK(room.game()->ammo() == 5);

    runOutOfShots(player);
    CHECK(player.text("txtPrice") == "18");
    player.picture("level-out-of-bubbles-2");
    player.tap("btnGoOn");
    waitForFirstShot(player);
    CHECK(player.proxy<PlayerProxy>().coins() == 0);
    CHECK(room.game()->ammo() == 6);
    // The dearer offer brings a frog as well, already loaded in the cannon, and so one shot more
    // than the first.
    CHECK(room.cannon()->target()->get<tarvex::BubbleVarsComponent>()->type == BubbleType::FROG);

    runOutOfShots(player);
    player.tap("btnGoOn");
    // With no coins left the same button opens the shop. No shots are given, and the offer stays
    // behind it for when the player returns.
    player.waitFor<ShopMediator>();
    CHECK(room.game()->ammo() == 0);
    CHECK(player.facade.view.has<OutOfBubblesMediator>());
}

TEST_CASE("a video or the pack brings more shots, and the window stays while the pack is paid") {
    Player player({.level = 20, .online = true});
    startLevel(player, "level_20");
    runOutOfShots(player);
    player.picture("level-out-of-bubbles-pack");
    player.tap("panelAd");
    player.waitUntil([] { return room.game()->ammo() == 3; });

    runOutOfShots(player);
    player.tap("offer.btnBuy");
    // Giving up falls between the order and its confirmation. The level must outlast it, or the
    // player would pay for shots in a level that is already lost.
    player.facade.view.get<OutOfBubblesMediator>()->giveUp();
    player.tap("practiceSheet.btnYes");
    player.waitUntil([] { return room.game()->ammo() > 0; });
    // All five lives are still there, so giving up during the payment was not taken as a loss.
    CHECK(player.state().lives == 5);
    CHECK(player.proxy<CurrentLevelProxy>().attemptStep() == 1);
}

TEST_CASE("the feast after a win is short") {
    Player player({.level = 11});
    startLevel(player, "level_11");
    room.game()->throwBubbles(20);
    throwShotsAway(player, 5);
    reachGoal();
    // Either button will do, since the score decides between a win and a failure. The limit of 5
    // is the real check: the feast must be over by then.
    player.waitUntil([&] { return player.canTap("btnContinue") || player.canTap("btnRetry"); }, 5);
}

TEST_CASE("leaving a level costs a life; playing on costs none") {
    Player player({.level = 4});
    startLevel(player, "level_4");
    player.tap("btnExit");
    player.waitFor<LevelQuitMediator>();
    CHECK(player.reads("You will lose a life."));
    player.picture("level-quit");
    // The question must still answer after a long rest, when the game has gone quiet.
    player.wait(10);  // it dozes off
    player.tap("btnPlayOn");
    player.waitUntilGone<LevelQuitMediator>();
    CHECK(player.state().lives == 5);

    player.tap("btnExit");
    tapTwice(player, "btnEndGame");
    player.waitFor<MapMediator>();
    // One life for leaving, although the button was tapped twice.
    CHECK(player.state().lives == 4);
    player.restart();
    // The loss must have been saved before the restart, and the start must not charge it a second
    // time.
    CHECK(player.state().lives == 4);
}

TEST_CASE("the boosters that are chosen are paid, and come into the level") {
    Player player({.level = 24});
    const auto stock = [&](std::string_view alias) {
        return player.proxy<BoostersProxy>().getItemByAlias(alias)->count();
    };
    const auto penguins = make<Told>(InGameNotifications::USE_PENGUIN_BOOSTER);
    const auto fairies = make<Told>(InGameNotifications::USE_FAIRY_BOOSTER);
    player.facade.send(GameNotifications::PREPARE_LEVEL, make<PrepareLevelVO>("level_22"));
    player.waitFor<StartLevelMediator>();
    // Two taps on box2 set the tick and take it away again, so box1 alone goes into the level.
    for (const char* box : {"box2", "box2", "box1"}) player.tap(box);
    player.wait(0.5);
    player.picture("level-start");
    const platform::Rect box = player.visible("box3")->getBounds(nullptr);
    // Hovering shows the explanation without ticking the box; a touch that begins there would
    // choose it.
    player.touch(platform::TouchPhase::hover, {box.x + 50, box.y + 50});
    player.wait(1);
    CHECK(player.reads("ice ball"));
    player.picture("level-start-tooltip");
    player.tap("btnPlay");
    waitForFirstShot(player);
    CHECK(penguins->times == 1);
    CHECK(fairies->times == 0);
    // The stock falls for the booster that was used, while the one whose tick was taken away keeps
    // its number.
    CHECK(stock(BoosterAlias::PENGUIN) == 1);
    CHECK(stock(BoosterAlias::FAIRY) == 2);

    // The next try begins without it.
    loseLevel(player);
    player.tap("box2");
    player.tap("btnRetry");
    waitForFirstShot(player);
    // Still one: the penguin chosen for the first try is not carried into the second, where box2
    // alone was ticked.
    CHECK(penguins->times == 1);
    CHECK(fairies->times == 1);
}

TEST_CASE("what is bought before a level is ticked, and stays behind when the player takes the tick away") {
    // With an empty stock a tap on a box has to offer the booster for sale, and 1000 coins keep
    // money from deciding the outcome.
    Player player({.level = 24, .coins = 1000, .also = [](LocalState& state) { state.items.clear(); }});
    // Expects the tick to be there as soon as the purchase window has gone, with no further tap by
    // the player.
    const auto buy = [&](const std::string& box) {
        player.tap(box);
        player.waitFor<BuyBoosterStartLevelMediator>();
        player.tap("panel.btn");
        player.waitUntilGone<BuyBoosterStartLevelMediator>();
        CHECK(player.visible(box + ".tick"));
    };
    const auto prepare = [&] {
        player.facade.send(GameNotifications::PREPARE_LEVEL, make<PrepareLevelVO>("level_22"));
        player.waitFor<StartLevelMediator>();
    };
    const auto stock = [&](std::string_view alias) { return player.state().stockOf(alias); };

    prepare();
    buy("box1");
    // Takes away the tick that the purchase has just set; the booster itself stays in stock.
    player.tap("box1");
    buy("box2");
    CHECK_FALSE(player.visible("box1.tick"));
    player.picture("level-start-bought");
    // Read after both purchases and before the start, so the difference below shows what the level
    // alone took.
    const int penguins = stock(BoosterAlias::PENGUIN), fairies = stock(BoosterAlias::FAIRY);
    player.tap("btnPlay");
    waitForFirstShot(player);
    CHECK(stock(BoosterAlias::PENGUIN) == penguins);
    CHECK(stock(BoosterAlias::FAIRY) == fairies - 1);

    // Bought for another try, which does not come.
    loseLevel(player);
    buy("box3");
    player.tap("btnClose");
    player.waitForText("SPRING BASKET");
    player.tap("btnClose");
    prepare();
    player.wait(1);
    // One tap turns a tick around. The tick being gone afterwards therefore shows that the box
    // came ticked by itself, from the purchase made for the try that never came.
    player.tap("box3");
    CHECK_FALSE(player.visible("box3.tick"));
}

TEST_CASE("a booster that a win has brought is presented before the next level, and comes along") {
    Player player({.level = 13});
    startLevel(player, "level_13");
    winLevel(player);
    player.tap("btnContinue");
    auto& window = player.waitFor<StartLevelMediator>();
    player.wait(1);
    player.tap("box1");
    // Must hold before front() is called, which is undefined on an empty list.
    REQUIRE(window.activatedItems().size() == 1);
    CHECK(window.activatedItems().front()->alias() == BoosterAlias::PENGUIN);
    CHECK(player.visible("box1.tick"));
}

TEST_CASE("a locked booster says before a level when it opens, and stays behind") {
    Player player({.level = 16});
    player.facade.send(GameNotifications::PREPARE_LEVEL, make<PrepareLevelVO>("level_16"));
    auto& window = player.waitFor<StartLevelMediator>();
    const platform::Point box = Player::placeToTap("box2").value();
    // A small slip of 3 by 2 points must still count as a tap, or the box would seem dead under a
    // real finger.
    player.swipe(box, box + platform::Point{3, 2}, 0.1);  // no finger holds quite still
    player.wait(0.5);
    CHECK(player.reads("after level 17"));
    player.tap("box3");
    player.waitForText("after level 22");
    player.wait(0.5);
    // The second explanation takes the place of the first; the two must not stand there together.
    CHECK_FALSE(player.reads("after level 17"));
    player.picture("level-start-locked");
    const platform::Point first = Player::placeToTap("box1").value();
    player.swipe(first, first - platform::Point{0, 250});  // who slides off it has only read
    // Covers both cases: a locked box cannot be chosen at all, and the open box1 was left by
    // sliding, which is no tap.
    CHECK(window.activatedItems().empty());
}

TEST_CASE("a bonus level needs three stars, and pays once it has them") {
    Player player({.level = 10, .also = openBonusLevel});
    startBonusLevel(player);
    waitForFirstShot(player);
    throwShotsAway(player, 1);
    // Lowers the second star's goal so far that the score surely reaches it, while the third stays
    // out of reach. Two stars would pass an ordinary level, but not this one.
    player.proxy<GameRoomProxy>().silverScoreGoal = 1;  // two are his
    reachGoal();
    player.waitFor<LevelFailedMediator>();
    player.picture("level-bonus-failed");
    CHECK(player.state().lives == 4);

    player.tap("btnRetry");
    waitForFirstShot(player);
    winLevel(player);
    player.picture("level-bonus-won");
    tapTwice(player, "btnContinue");
    player.waitFor<MapMediator>();
    // The player begins with 100 coins, and the prize of 20 is booked at once, before the coins
    // have flown.
    CHECK(player.proxy<PlayerProxy>().coins() == 120);
    CHECK(Prizes::awaited<CoinsProduct>() == 20);  // they fly to the lobby, which counts them then
    player.waitUntil([] { return Prizes::awaited<CoinsProduct>() == 0; });
    CHECK(player.proxy<BonusLevelProxy>().checkCompleted("episode_1"));

    // It is not open any more.
    startBonusLevel(player);
    player.wait(2);
    // A finished bonus level cannot be entered again, so the attempt leaves the player on the map.
    CHECK(player.sees<MapMediator>());
    // A start that is refused must not leave the mark of a running level in the state.
    CHECK_FALSE(player.state().flagInGameActiveEarth);
}

TEST_CASE("in a bonus level more shots are paid once; leaving costs one life, and it stays open") {
    Player player({.level = 10, .also = openBonusLevel});
    startBonusLevel(player);
    waitForFirstShot(player);
    runOutOfShots(player);
    player.picture("level-bonus-out-of-bubbles");
    tapTwice(player, "btnGoOn");
    player.waitUntilGone<OutOfBubblesMediator>();
    // 100 - 12 = 88, so the price was taken once for two taps.
    CHECK(player.state().coins == 88);
    CHECK(room.game()->ammo() == 5);

    player.tap("btnExit");
    tapTwice(player, "btnEndGame");
    player.waitFor<MapMediator>();
    CHECK(player.state().lives == 4);
    player.restart();
    CHECK(player.state().lives == 4);
    // Leaving costs the life but does not use up the bonus level, and that has to outlast the
    // restart as well.
    CHECK(player.proxy<BonusLevelProxy>().checkActive("episode_1"));
}

TEST_CASE("a first win counts for the quests and the events; a replay counts only its new stars") {
    using Counts = std::map<std::string, int>;
    // Stands in for both receivers. Quest and event counts add up in one map, and the third
    // argument of quest() is ignored.
    struct Counter : platform::Object {
        void quest(std::string_view key, double value, bool) { event(key, static_cast<int>(value)); }
        void event(std::string_view key, int value) { counts[std::string(key)] += value; }
        Counts counts;
    };
    Player player({.level = 3});
    const auto counter = make<Counter>();
    Quest::iProxy = {counter.get(), &Counter::quest};
    EventDataInfo::iProxy = {counter.get(), &Counter::event};
    startLevel(player, "level_3");
    winLevel(player, 1);
    player.tap("btnContinue");
    player.waitFor<StartLevelMediator>();
    player.tap("btnClose");
    // Winning leads on to the next level's start window, which has to be gone before level 3 is
    // started again.
    player.waitUntilGone<StartLevelMediator>();
    startLevel(player, "level_3");
    winLevel(player, 3);
    // The first win brings 1 star and the replay 3, of which 2 are new, so earn_stars is 1 + 2 = 3
    // while pass_levels stays 1. A key that was never sent reads as 0.
    for (const auto& [key, count] : Counts{{"first_try_win", 1},
                                           {"pass_levels", 1},
                                           {"workout", 1},
                                           {"earn_stars", 3},
                                           {"ribbon", 3},
                                           {"complete_levels_3star", 1},
                                           {"complete_episode", 0}}) {
        CAPTURE(key);
        CHECK(counter->counts[key] == count);
    }
}

TEST_CASE("whoever reaches the end of a map has it counted, whether a gate stands there or not") {
    // Level 25 closes an episode and a planet, level 40 an episode alone, so the second count
    // differs.
    for (const auto& [level, continents] : {std::pair{25, 1}, {40, 0}}) {
        CAPTURE(level);
        Player player({.level = level});
        std::map<std::string, int, std::less<>> counts;
        Quest::iProxy = Quest::Counter::unowned(
            [&](std::string_view key, double value) { counts[std::string(key)] += static_cast<int>(value); });
        startLevel(player, levelAlias(level));
        winLevel(player);
        CHECK(counts["complete_episode"] == 1);
        CHECK(counts["complete_planet"] == continents);
    }
}

TEST_CASE("a moon level is played for balloons") {
    // No lives at all, and the level still starts: the moon takes balloons instead.
    Player player({.level = 45, .moonLevel = 2, .lives = 0});
    const auto toMoon = make<Told>(GameNotifications::OPEN_MOON);
    startLevel(player, "moon_2");
    loseLevel(player);
    player.picture("level-failed-moon");
    // The lost try has cost one balloon, and the lives play no part.
    CHECK(player.state().balloons == 4);
    player.tap("btnRetry");
    waitForFirstShot(player);
    winLevel(player, 1);
    player.picture("level-won-moon");
    CHECK(player.visible("stars.star1"));
    // A win with one star must show that star and not the second.
    CHECK_FALSE(player.visible("stars.star2"));
    tapTwice(player, "btnContinue");
    player.waitUntilGone<LevelCompleteMediator>();
    // Two taps on the button must open the moon once.
    CHECK(toMoon->times == 1);
    CHECK(player.proxy<ProgressProxy>().moon().lastUnlockedLevel()->alias() == "moon_3");
}

TEST_CASE("the last level is followed by the end of the game, which asks only whoever can connect to do so") {
    struct Case {
        std::string name;
        bool online, connected, asks;
    };
    for (const auto& [name, online, connected, asks] : {Case{"offline", false, false, false},
                                                        {"unconnected", true, false, true},
                                                        {"connected", true, true, false}}) {
        CAPTURE(name);
        Player player({.level = lastLevel(), .online = online, .connected = connected});
        OffersContentMediator::get().countWin();
        startLevel(player, levelAlias(lastLevel()));
        winLevel(player);
        // Asks twenty fresh windows, so that a phrase which comes up only now and then would still
        // be caught. After the last level there is no next one to promise.
        for (int i = 0; i < 20; ++i)
            CHECK(localized(make<LevelCompleteMediator>()->saying()) != "On to the next one!");
        player.tap("btnContinue");
        player.waitFor<GameEndMediator>();
        CHECK(player.reads("All levels are done"));
        // Compares the two answers: the request must appear for the player who is online but not
        // connected, and be absent for the other two.
        CHECK(player.reads("Connect and find") == asks);
        player.picture("level-game-end-" + name);
        player.tap("btnReload");
        player.waitFor<OfferWindowMediator>();
        // The offer comes first. The invitation to connect must wait until it is closed, and then
        // comes to the same player as before.
        CHECK_FALSE(player.reads("Play with the birds."));
        player.tap("btnClose");
        player.wait(1);
        CHECK(player.reads("Play with the birds.") == asks);
    }
}

TEST_CASE("an author's level leaves the player's progress and lives alone") {
    Player player({.level = 3, .lives = 0});
    // The parameter is set before the reload, because the game looks for it while it starts.
    const auto tryOut = [&](const std::string& level) {
        platform::Device::setLaunchParameter("level", level);
        player.facade.send(GameNotifications::RELOAD_GAME);
        player.play();
    };
    const auto file = player.folder / "mine.json";
    std::ofstream(file) << platform::toJson(LevelPicture{"0 0 1"}.level());
    // Three ways to name a level: one the player has reached, one far beyond his progress, and a
    // file. Both a win and a loss are tried.
    for (const auto& [level, end] : {std::pair<std::string, std::string_view>{"3", LevelCompleteType::WIN},
                                     {"40", LevelCompleteType::FAIL},
                                     {file.string(), LevelCompleteType::WIN}}) {
        CAPTURE(level);
        tryOut(level);
        waitForFirstShot(player);
        // Set while the level runs, so a life taken or given at its end would show against the 2.
        player.state().lives = 2;
        // So high a score would pass the level and be recorded in ordinary play, which makes the
        // zero below mean something.
        player.facade.send(GameNotifications::LEVEL_COMPLETE, make<LevelCompleteVO>(end, 100000));
        player.waitFor<MapMediator>();
        CHECK(player.state().lives == 2);
        CHECK(player.state().levelScore("level_3") == 0);
        CHECK_FALSE(player.proxy<ProgressProxy>().getLevelByAlias("level_3")->isPassed());
    }
    // A file that is not there is reported as an error, and the player still arrives on the map.
    player.expectError("There is no level");
    tryOut("/nowhere/lost.json");
    player.waitFor<MapMediator>();
}

TEST_CASE("every great moment tells its end, once") {
    Player player({.level = 0});
    waitForFirstShot(player);
    for (const std::string_view text :
         {BigText::GREAT, BigText::INCREDIBLE, BigText::RIOT_OF_COLORS, BigText::YOU_DID_IT,
          BigText::LEVEL_COMPLETE, BigText::OUT_OF_BUBBLES, std::string_view("unknown")}) {
        CAPTURE(text);
        // Made anew for each text, so an end told late by the round before would have to fall into
        // this one and raise its count.
        const auto ends = make<Told>(InGameNotifications::EXCLAMATION_COMPLETE);
        player.facade.send(InGameNotifications::SHOW_BIG_TEXT, BigText::GREAT);
        player.run(10);
        player.facade.send(InGameNotifications::SHOW_BIG_TEXT, text);  // takes its place
        // Long enough for both texts to run out. One end for two texts shows that the replaced one
        // does not tell its own, and even an unknown text must tell one, or whoever waits for it
        // would wait for ever.
        player.run(240);
        CHECK(ends->times == 1);
    }
}

TEST_CASE("the lesson of a level that was lost does not come again at the next start") {
    // Takes the lesson out of the record, so that level 3 has to teach it during this test.
    Player player({.level = 3, .also = [](LocalState& state) { std::erase(state.tutorials, "use_walls"); }});
    startLevel(player, "level_3");
    loseLevel(player);
    player.killAndRestart();
    // Exactly one entry: the lesson was saved although the level was lost and the process was
    // killed, and the new start did not add it again.
    CHECK(std::ranges::count(player.state().tutorials, "use_walls") == 1);
}
