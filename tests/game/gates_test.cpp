#include <doctest/doctest.h>

#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/messages/messages.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/gates/gate_window.h"
#include "game/views/windows/gates/piece_flight.h"
#include "game/views/windows/gates/puzzle_picture.h"
#include "game/views/windows/messages/messages_window.h"
#include "support/crowd.h"
#include "support/levels.h"

using namespace game;
using platform::Value;

namespace {

void waitAtGate(LocalState& state) {
    state.setLevelScore("level_40", 100'000);
    state.lockedEpisodeAlias = "episode_3";
    state.unlockEpisodeTimeCont = 4 * 3600;
    state.unlockEpisodeTimeStamp = Player::firstDate;
}

void tellGate(Value block) { transferData(Value::object({{"ep_unlock", std::move(block)}})); }

void acceptHelp(Player& player, const std::vector<std::string>& friends) {
    player.state().helpers = friends;
    tellGate(Value::object({{"helpers", toValue(friends)}}));
}

int reachedLevel(Player& player) {
    return player.proxy<ProgressProxy>().world().lastUnlockedLevel()->order();
}

/// From the window of the completed episode to the map of the next.
void passGate(Player& player) {
    CHECK(player.waitFor<Puzzle3Mediator>().episodeAlias() == "episode_3");
    player.tap("btnClose");
    player.waitUntilGone<Puzzle3Mediator>();
    CHECK_FALSE(player.proxy<EpisodesProxy>().isLock());
    CHECK(reachedLevel(player) == 41);
    CHECK(player.state().curentOpenLevelAlias == "level_41");
    player.tap("episode_4");
    player.waitUntil([&] { return player.visible("launcher_41") != nullptr; });
}

void swipePicture(Player& player, double by) {
    player.swipe({325, 580}, {325 + by, 580}, 0.05);
    player.wait(0.5);
}

}  // namespace

TEST_CASE("the win of an episode's last level leads to its gate, which opens for coins") {
    Player player({.level = 40});
    startLevel(player, "level_40");
    winLevel(player);
    const int coins = player.state().coins;
    player.tap("btnContinue");
    player.waitFor<Puzzle2Mediator>();
    player.wait(0.5);
    player.picture("gate-landing");
    player.wait(2);
    player.picture("gate");
    CHECK(player.text("txtDescription") == "3 pieces to the open gate");
    CHECK(player.text("txtTimer").starts_with("03:59:"));
    CHECK(player.visible("blot_23"));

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
    CHECK(player.state().coins == coins - 45);
    passGate(player);
}

TEST_CASE("the gate opens by time, and opens one level only") {
    Player player({.level = 40, .also = waitAtGate});
    player.waitFor<Puzzle2Mediator>();
    SUBCASE("before the player's eyes") { player.sleep(4 * 3600 + 2); }
    SUBCASE("when the local server has been quicker") {
        player.state().validateEpisodeUnlock(Player::firstDate + 5 * 3600'000);
        player.sleep(5 * 3600);
    }
    SUBCASE("while the window is closed") {
        player.tap("btnClose");
        player.waitUntilGone<Puzzle2Mediator>();
        player.sleep(5 * 3600);
        openWindow<Puzzle2Mediator>();
    }
    passGate(player);
    CHECK(player.state().coins == 100);
}

TEST_CASE("each video takes an hour off the wait, also after a restart") {
    Player player({.level = 40, .language = "de", .also = waitAtGate, .online = true});
    player.outside.agrees = true;
    player.waitFor<Puzzle2Mediator>();
    player.picture("gate-de");
    for (const char* left : {"02:59:", "01:59:"}) {
        player.tap("advertising");
        player.waitUntil([&] { return player.text("txtTimer").starts_with(left); });
    }
    CHECK_FALSE(player.visible("advertising"));
    player.restart(2 * 3600);
    CHECK(reachedLevel(player) == 41);
}

TEST_CASE("each friend brings a piece and lowers the price, and three or more open the gate") {
    Player player({.level = 40, .coins = 20, .language = "ru", .also = waitAtGate});
    player.waitFor<Puzzle2Mediator>();
    CHECK(player.text("txtDescription").ends_with("3 фрагмента"));
    acceptHelp(player, {"owl"});
    CHECK(player.text("txtDescription").ends_with("2 фрагмента"));
    CHECK(player.proxy<EpisodesProxy>().price() == 30);
    player.wait(0.5);
    player.picture("gate-ru");
    player.waitUntil([&] { return !player.visible("blot_9"); });

    // Neither the window nor the rule sells what he cannot pay.
    player.facade.send(GameNotifications::UNLOCK_EPISODE, platform::make<EpisodeUnlockVO>("coins"));
    player.tap("btnGet");
    player.waitUntil([&] { return player.windows() == "ShopMediator"; });
    player.tap("btnClose");
    CHECK(player.proxy<EpisodesProxy>().isShut());

    acceptHelp(player, {"owl", "hen"});
    CHECK(player.proxy<EpisodesProxy>().price() == 15);
    acceptHelp(player, {"owl", "hen", "duck", "dove"});
    CHECK(player.waitFor<Puzzle3Mediator>().episodeAlias() == "episode_3");
    CHECK(reachedLevel(player) == 41);
    CHECK(player.state().coins == 20);
}

TEST_CASE("the birds are asked at the gate, and their letters open it") {
    Player player({.level = 40, .also = waitAtGate, .connected = true});
    takeGreetings(player);
    player.waitFor<Puzzle2Mediator>();
    player.tap("btnAsk");
    player.waitFor<AskMediator>();
    player.tap("selectAll");
    player.tap("btnSend");
    player.waitUntilGone<AskMediator>();
    player.wait(1);

    player.restart(10 * 60);
    player.waitFor<MessagesMediator>();
    player.tap("btnAccept");
    passGate(player);
    CHECK(player.proxy<MessagesProxy>().messagesCount() == 0);
}

TEST_CASE("a gate that the map does not know opens once") {
    Player player({.level = 25, .also = [](LocalState& state) {
                       state.setLevelScore("level_25", 100'000);
                       state.lockedEpisodeAlias = "episode_2";
                       state.unlockEpisodeTimeCont = 600;
                   }});
    CHECK(reachedLevel(player) == 26);
    CHECK(player.state().curentOpenLevelAlias == "level_26");
    CHECK_FALSE(player.proxy<EpisodesProxy>().isLock());
}

TEST_CASE("a won piece flies to the lobby, and lands when the picture is looked at") {
    Player player({.level = 16});
    startLevel(player, "level_16");
    winLevel(player);
    player.wait(1);
    player.picture("piece-won");
    CHECK(player.visible("puzzlePart"));
    player.tap("btnContinue");
    player.waitUntil([&] { return player.facade.view.has<PuzzleRelocationMediator>(); });
    openWindow<Puzzle1Mediator>("", true);
    player.wait(0.85);
    player.picture("piece-flight");
    CHECK_FALSE(player.canTap("btnClose"));

    const int position = player.proxy<PuzzleDataProxy>().getPuzzleBy("level", 16)->position;
    const std::string gap = "blot_" + std::to_string(position - 1);
    player.waitUntil([&] { return player.visible(gap) != nullptr; });
    player.waitUntil([&] { return !player.visible(gap); });
    player.wait(0.2);
    player.picture("puzzle");
    CHECK(player.text("txtDescription1") == "9 pieces missing");
    player.tap("btnClose");
    player.waitUntilGone<Puzzle1Mediator>();
}

TEST_CASE("the last piece of the second episode leads to the third") {
    Player player({.level = 25});
    startLevel(player, "level_25");
    winLevel(player);
    CHECK(player.proxy<PuzzleProxy>().vecOpenedPuz.begin()->starts_with("puzzle_2_"));
    player.tap("btnContinue");
    player.waitUntil([&] { return player.facade.view.has<PuzzleRelocationMediator>(); });
    player.waitUntil([&] { return !player.facade.view.has<PuzzleRelocationMediator>(); });
    CHECK(player.proxy<PuzzleProxy>().vecOpenedPuz.empty());
    player.wait(4);
    player.picture("passage");
    player.tap("btnWorld");
    player.tap("episode_3");
    player.waitUntil([&] { return player.visible("launcher_26") != nullptr; });
}

TEST_CASE("the picture's last piece completes the episode") {
    Player player({.level = 60});
    player.waitFor<PlanetMediator>();
    Value won;
    won.edit("progress").edit("world_progress").edit("score").set("level_60", 1000);
    transferData(won);
    openWindow<Puzzle1Mediator>();
    CHECK(player.waitFor<Puzzle3Mediator>().episodeAlias() == "episode_4");
    player.wait(3);
    player.picture("puzzle-last");
    player.tap("btnClose");
    player.waitUntil([&] { return player.windows().empty(); });
}

TEST_CASE("the first episode leads straight on to the map of the second, without a piece") {
    Player player({.level = 10});
    startLevel(player, "level_10");
    winLevel(player);
    CHECK_FALSE(player.visible("puzzlePart"));
    player.tap("btnContinue");
    player.waitUntil([&] { return player.visible("launcher_11") != nullptr; });
    CHECK(reachedLevel(player) == 11);
}
