/*
 * Plays through the gate that stands after level 40 and the ways to open it: coins, time, videos
 * and friends' help. Most tests start a Player already waiting there, act through the buttons or
 * send data as tellGate does, and then look at the saved state and the level reached.
 * Puzzle2Mediator is the window of the shut gate and Puzzle3Mediator that of the opened one. The
 * later tests disturb this path with double taps, reloads and missing rules, to see that the gate
 * is paid once and stays as it was.
 */
#include <doctest/doctest.h>

#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/messages/messages.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/services/fb_connect_manager.h"
#include "game/views/windows/gates/gate_window.h"
#include "support/crowd.h"
#include "support/gate.h"
#include "support/levels.h"
#include "support/mishaps.h"

using namespace game;
using platform::Value;

namespace {

void tellGate(Value block) { transferData(Value::object({{"ep_unlock", std::move(block)}})); }

// The list is the whole set of helpers, not an addition, so later calls repeat the earlier names.
// It goes into the saved state as well as the message, so that the two agree.
void acceptHelp(Player& player, const std::vector<std::string>& friends) {
    player.state().helpers = friends;
    tellGate(Value::object({{"helpers", toValue(friends)}}));
}

// A positive distance leads back to earlier episodes, a negative one forward to the gate. The wait
// lets the picture settle before it is read.
void swipePicture(Player& player, double by) {
    player.swipe({325, 580}, {325 + by, 580}, 0.05);
    player.wait(0.5);
}

}  // namespace

TEST_CASE("the win of an episode's last level leads to its gate, which opens for coins") {
    Player player({.level = 40});
    startLevel(player, "level_40");
    winLevel(player);
    // Taken after the win, so that coins earned by the level do not blur the price checked below.
    const int coins = player.state().coins;
    player.tap("btnContinue");
    player.waitFor<Puzzle2Mediator>();
    player.wait(0.5);
    player.picture("gate-landing");
    player.wait(2);
    player.picture("gate");
    CHECK(player.text("txtDescription") == "3 more pieces and the gate opens");
    CHECK(player.text("txtTimer").starts_with("03:59:"));
    CHECK(player.visible("blot_23"));

    // Daisy Meadow comes twice because it is the first picture: the third swipe has nowhere to go.
    // Two swipes forward therefore reach the gate again.
    for (const char* name : {"Windmill Hill", "Daisy Meadow", "Daisy Meadow"}) {
        swipePicture(player, 120);
        player.picture(std::string("gate-") + name[0]);
        CHECK(player.text("txtEpisodeName") == name);
        CHECK_FALSE(player.visible("btnGet"));
    }
    swipePicture(player, -120);
    swipePicture(player, -120);
    CHECK(player.text("btnGet") == "OPEN 45");
    player.tap("btnGet");
    player.waitFor<Puzzle3Mediator>();
    player.wait(1.6);
    player.picture("gate-complete");
    // 45 is the full price, without helpers. Each helper takes 15 off it, as a later test shows.
    CHECK(player.state().coins == coins - 45);
    passGate(player);
}

TEST_CASE("the gate opens by time, and opens one level only") {
    Player player({.level = 40, .also = waitAtGate});
    player.waitFor<Puzzle2Mediator>();
    SUBCASE("before the player's eyes") {
        // The wait is four hours, 14400 seconds. After 14370 the gate must still be shut, and the
        // last 30 open it.
        player.sleep(4 * 3600 - 30);
        CHECK(reachedLevelOrder() == 40);
        player.sleep(30);
    }
    SUBCASE("when the local server has been quicker") {
        // Only the saved state moves five hours ahead here, in milliseconds; the player's clock
        // follows in the next line, in seconds. The gate must not open a second level when the
        // clock catches up.
        player.state().catchUp(Player::firstDate + 5 * 3600'000);
        player.sleep(5 * 3600);
    }
    SUBCASE("when the clock is set back meanwhile") {
        // After the step back by a day, four hours are enough. If the wait still hung on the old
        // clock, 28 hours would be needed.
        player.sleep(-24 * 3600);
        player.sleep(4 * 3600 + 5);
    }
    SUBCASE("while the window is closed") {
        player.tap("btnClose");
        player.waitUntilGone<Puzzle2Mediator>();
        player.sleep(5 * 3600);
    }
    SUBCASE("while he looks at the other continent") {
        player.tap("btnClose");
        player.waitUntilGone<Puzzle2Mediator>();
        player.tap("btnNext");
        player.wait(2);
        player.sleep(5 * 3600);
    }
    SUBCASE("while the game is closed, and it is closed again before he has seen it") {
        // The second restart comes while the window of the opened gate is still up, before anybody
        // has closed it.
        player.restart(5 * 3600);
        player.waitFor<Puzzle3Mediator>();
        player.restart();
    }
    passGate(player);
    // Waiting is free: the 100 coins of the start are untouched.
    CHECK(player.state().coins == 100);
}

TEST_CASE("each video takes an hour off the wait, also after a restart") {
    Player player({.level = 40, .language = "de", .also = waitAtGate, .online = true});
    player.outside.agrees = true;
    player.waitFor<Puzzle2Mediator>();
    player.picture("gate-de");
    swipePicture(player, 120);
    CHECK(player.canTap("advertising"));
    swipePicture(player, -120);
    // Four hours less one per video: just under three are left after the first and just under two
    // after the second. Then the button goes away.
    for (const char* left : {"02:59:", "01:59:"}) {
        player.tap("advertising");
        player.waitUntil([&] { return player.text("txtTimer").starts_with(left); });
    }
    CHECK_FALSE(player.visible("advertising"));
    // Two hours are enough only if both videos were remembered; without them the gate would have
    // two more to wait.
    player.restart(2 * 3600);
    CHECK(reachedLevelOrder() == 41);
}

TEST_CASE("each friend brings a piece and lowers the price, and three or more open the gate") {
    Player player({.level = 40, .coins = 20, .language = "ru", .also = waitAtGate});
    player.waitFor<Puzzle2Mediator>();
    CHECK(player.text("txtDescription").ends_with("3 кусочка"));
    acceptHelp(player, {"owl"});
    CHECK(player.text("txtDescription").ends_with("2 кусочка"));
    CHECK(player.proxy<EpisodesProxy>().price() == 30);
    player.wait(0.5);
    player.picture("gate-ru");
    // The helper's piece is uncovered with a delay, so the test waits for the blot to vanish
    // instead of checking at once.
    player.waitUntil([&] { return !player.visible("blot_9"); });

    // Neither the window nor the rule sells what he cannot pay.
    player.facade.send(GameNotifications::UNLOCK_EPISODE, platform::make<EpisodeUnlockVO>("coins"));
    // With one helper the price is 45 - 15 = 30, more than the 20 coins he has, so the button
    // leads to the shop and the gate stays shut.
    player.tap("btnGet");
    player.waitUntil([&] { return player.windows() == "ShopMediator"; });
    player.tap("btnClose");
    CHECK(player.proxy<EpisodesProxy>().isShut());

    acceptHelp(player, {"owl", "hen"});
    CHECK(player.proxy<EpisodesProxy>().price() == 15);
    // Four helpers at 15 each would bring the price below zero, to -15. The gate opens by itself
    // from three on, and the 20 coins stay.
    acceptHelp(player, {"owl", "hen", "duck", "dove"});
    CHECK(player.waitFor<Puzzle3Mediator>().episodeAlias() == "episode_3");
    CHECK(reachedLevelOrder() == 41);
    CHECK(player.state().coins == 20);
}

TEST_CASE("the birds are asked at the gate, and their letters open it") {
    Player player({.level = 40, .also = waitAtGate, .connected = true});
    player.waitFor<Puzzle2Mediator>();
    player.tap("btnAsk");
    askEverybodyAndComeBack(player);
    player.tap("btnAccept");
    passGate(player);
    CHECK(player.proxy<MessagesProxy>().messagesCount() == 0);
}

TEST_CASE("a start without the rules changes nothing that is saved, here or at the server") {
    Player player({.level = 40, .also = waitAtGate, .connected = true, .errors = {""}});
    player.waitFor<Puzzle2Mediator>();
    // The whole file is kept, so that the comparison below notices any change in it, not just one
    // in the gate.
    const auto saved = platform::Files::read(Player::stateFile());
    {
        // The damaged content lives in this block only and is gone before the restart that must
        // find the gate again.
        const DamagedContent content({"offline/cms.json", "", ""});
        content.forPlayerAt(40).around(player.outside);
        player.killAndRestart();
        CHECK(player.state().lockedEpisodeAlias.empty());
        // The alias in memory is empty by now. A save on leaving the game would carry that loss
        // into the file.
        player.application.stage().deactivated.dispatch();
        CHECK(platform::Files::read(Player::stateFile()) == saved);
    }
    player.killAndRestart();
    player.waitFor<Puzzle2Mediator>();
    CHECK(player.proxy<EpisodesProxy>().isLock());
}

TEST_CASE("a gate that the map does not know opens once") {
    // Level 25 is won, but the state still names a locked episode with time left. The level after
    // it must open without any waiting and the lock must go.
    Player player({.level = 25, .also = [](LocalState& state) {
                       state.setLevelScore("level_25", 100'000);
                       state.lockedEpisodeAlias = "episode_2";
                       state.unlockEpisodeTimeCont = 600;
                   }});
    CHECK(reachedLevelOrder() == 26);
    CHECK(player.state().curentOpenLevelAlias == "level_26");
    CHECK_FALSE(player.proxy<EpisodesProxy>().isLock());
}

TEST_CASE("help that comes when no gate stands any more celebrates nothing") {
    Player player({.level = 30});
    tellGate(Value::object({{"helpers", Value::list({"owl"})}}));
    // Gives a window time to appear; checking at once would prove nothing.
    player.wait(3);
    CHECK_FALSE(player.proxy<EpisodesProxy>().isLock());
    CHECK(player.windows().empty());
}

TEST_CASE("double taps pay the gate once, ask for one video, and lead to one episode") {
    // At 0.0 the second tap follows at once; at 0.4 it lands in the middle of whatever the first
    // has started.
    for (const double between : {0.0, 0.4}) {
        CAPTURE(between);
        Player player({.level = 40, .also = waitAtGate, .online = true});
        player.waitFor<Puzzle2Mediator>();
        tapTwice(player, "advertising", between);
        player.wait(20);
        CHECK(player.outside.sheets.size() == 1);
        // One hour off, not two, although the button was tapped twice.
        CHECK(player.text("txtTimer").starts_with("02:59:"));
        tapTwice(player, "btnGet", between);
        player.waitFor<Puzzle3Mediator>();
        tapTwice(player, "btnClose", between);
        player.waitUntilGone<Puzzle3Mediator>();
        // 100 - 45 = 55; paying twice would leave 10.
        CHECK(player.state().coins == 55);
        CHECK(player.state().curentOpenLevelAlias == "level_41");
        player.tap("episode_4");
        player.waitUntil([&] { return player.visible("launcher_41") != nullptr; });
    }
}

TEST_CASE("sharing the finished picture leads on to the next episode") {
    // A connected player gets the share sheet directly. The other ends up connected first, and for
    // both the way to level 41 must then be open.
    for (const bool connected : {true, false}) {
        CAPTURE(connected);
        Player player({.level = 40, .also = waitAtGate, .online = true, .connected = connected});
        player.outside.agrees = true;
        player.waitFor<Puzzle2Mediator>();
        player.tap("btnGet");
        player.tap("btnFullscreen");
        player.waitUntilGone<Puzzle3Mediator>();
        if (connected) {
            CHECK(player.outside.sheets.back().kind == platform::PracticeSheet::Kind::share);
        } else {
            player.play();
            CHECK(FBConnectManager::isFBConnected());
        }
        CHECK_FALSE(player.proxy<EpisodesProxy>().isLock());
        player.tap("episode_4");
        player.waitUntil([&] { return player.visible("launcher_41") != nullptr; });
    }
}

TEST_CASE("a reload at any moment after the gate is paid keeps it open") {
    // The three moments fall at different stages after the tap. In each case the reloaded game
    // must show one payment, 100 - 45 = 55, and bring up the opened gate once more.
    for (const double seconds : {0.1, 0.8, 3.0}) {
        CAPTURE(seconds);
        Player player({.level = 40, .also = waitAtGate});
        player.tap("btnGet");
        player.wait(seconds);
        reloadGame(player);
        CHECK(player.state().coins == 55);
        player.waitFor<Puzzle3Mediator>();
        player.tap("btnClose");
        player.waitUntilGone<Puzzle3Mediator>();
        player.tap("episode_4");
        player.waitUntil([&] { return player.visible("launcher_41") != nullptr; });
    }
}
