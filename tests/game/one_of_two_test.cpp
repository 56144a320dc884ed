// A player with two devices: what comes once comes on one of them, and what helps him helps on both.

#include <doctest/doctest.h>

#include "album/steps.h"
#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/requests/meta_game.h"
#include "game/views/windows/events/events_window.h"
#include "support/crowd.h"
#include "support/drawer.h"
#include "support/gate.h"
#include "support/levels.h"

using namespace game;
using platform::Value;

namespace {

// In seconds, as changeDevice and sleep take it; the clock's own values are milliseconds and need
// a further factor of 1000.
constexpr int day = 24 * 60 * 60;

// Posts past the game, with the player's own key but another device's name, and drops the answer,
// so the running game can learn of it only from what the server says later. The key comes with a
// login, so the player must have logged in before.
void askElsewhere(Player& player, const std::string& request, const char* question) {
    Value body = platform::parseJson(question);
    body.set("key", player.proxy<PlayerProxy>().authKey()).set("device", "another");
    player.outside.post("/api/" + request, body);
}

/// Some of his requests will get lost.
Saved losingRequests() {
    Saved saved = album::connected(14);
    saved.errors = {"\nrequest: "};
    return saved;
}

}  // namespace

TEST_CASE("a contest that was played on both devices pays one of them, also when a login gets lost") {
    for (const bool isLost : {false, true}) {
        CAPTURE(isLost);
        Player player(losingRequests());
        push(player);
        Drawer drawer(player);
        EventDataInfo::add("flowers", 500);
        player.wait(1);
        drawer.changeDevice(60);
        CHECK(player.proxy<EventsDataProxy>().userData().botScore == 500);
        drawer.changeDevice(2 * day);
        const int coins = player.state().coins;
        player.waitUntil(
            [&] { return player.sees<MessagesMediator>() || player.sees<EventsFinishWindowMediator>(); });
        if (player.sees<MessagesMediator>()) player.tap("btnClose");
        player.waitFor<EventsFinishWindowMediator>();
        player.tap("btnMC");
        player.waitUntilGone<EventsFinishWindowMediator>();
        CHECK(player.state().coins == coins + 50);

        // Two logins in a row are lost before the server hears them, so this device starts without
        // being told that the prize has been paid.
        if (isLost) player.outside.fault("auth", "dropBefore", 2);
        drawer.changeDevice(60);
        const int coinsHere = player.state().coins;
        // Once the next contest runs here, this device has dealt with the end of the old one; only
        // then does a missing prize prove anything.
        player.waitUntil([&] { return player.proxy<EventsDataProxy>().eventType() == "ribbon"; }, 60);
        CHECK_FALSE(player.proxy<EventsDataProxy>().finishEvent());
        CHECK(player.state().coins == coinsHere);
    }
}

TEST_CASE("a contest pays the device that asks, also when another one has logged in last") {
    Player player({.level = 14, .connected = true});
    push(player);
    EventDataInfo::add("flowers", 500);
    player.wait(1);
    player.outside.post("/api/auth",
                        platform::parseJson(R"({"id": "1000", "friends": [], "device": "another"})"));
    player.sleep(2 * day);
    player.waitUntil([&] { return player.proxy<EventsDataProxy>().result().has_value(); });
    const Value question =
        Value::object({{"key", player.proxy<PlayerProxy>().authKey()}, {"device", "another"}});
    CHECK_FALSE(player.outside.post("/api/eventTimeEnd", question).has("erating_reward"));
}

TEST_CASE("a device that has slept through a contest gets the prize for it, where it is the first to ask") {
    Player player({.level = 14, .connected = true});
    push(player);
    // 2000 * 86,400 = 172,800,000 ms, two days. The clock is set directly and not through
    // player.sleep, so the other device can ask before this one.
    platform::Clock::setEpochMs(platform::Clock::epochMs() + std::int64_t{2000} * day);
    // The order matters: the end of flowers is asked for, then the next contest is fetched, and
    // then points can count for ribbon. After two more days this device is the first to ask for
    // ribbon's end, and is paid for points that it has not made itself.
    askElsewhere(player, "eventTimeEnd", R"({"type": "flowers"})");
    askElsewhere(player, "cacheEventInfo", "{}");
    askElsewhere(player, "gainedRating", R"({"type": "ribbon", "count": 500})");
    player.sleep(2 * day);
    player.waitUntil([&] { return player.proxy<EventsDataProxy>().finishEvent(); });
    CHECK(player.proxy<EventsDataProxy>().eventType() == "ribbon");
}

TEST_CASE("the prize for another device's points comes, too, when the game ends before it is seen") {
    for (const bool isLost : {false, true}) {
        CAPTURE(isLost);
        Player player(losingRequests());
        push(player);
        askElsewhere(player, "gainedRating", R"({"type": "flowers", "count": 500})");
        // The server takes both the question and its repetition, and both answers are lost; the
        // kill follows before the prize could be shown. It has to come from a later start.
        if (isLost) player.outside.fault("eventTimeEnd", "dropAfter", 2);
        player.sleep(2 * day);
        if (isLost) player.wait(5), player.killAndRestart(60);
        // The prize is looked at but not collected, so the second start must offer it again.
        for (int start = 0; start < 2; ++start) {
            player.waitUntil([&] { return player.proxy<EventsDataProxy>().finishEvent(); });
            CHECK(player.proxy<EventsDataProxy>().eventType() == "flowers");
            player.killAndRestart(60);
        }
    }
}

TEST_CASE("a life that a left level costs is lost beside those that the other device has lost meanwhile") {
    Player player({.level = 12, .connected = true});
    push(player);
    Drawer drawer(player);
    startLevel(player, "level_11");
    drawer.changeDevice(60);
    for (int lost = 0; lost < 3; ++lost) player.state().earth().charge(platform::Clock::epochMs());
    push(player);
    drawer.changeDevice(60);
    // Three lives charged on one device and one for the left level make four losses. If one
    // device's count replaced the other's instead of adding to it, more than 1 life would remain.
    CHECK(player.state().lives == 1);
}

TEST_CASE("a friend's gift comes on one of two devices, also when the first one's push gets lost") {
    Player player({.level = 9, .lives = 6, .connected = true, .errors = {"\nrequest: "}});
    openWindow<AskMediator>(ConfigWindows::ASK_LIFE);
    player.waitFor<AskMediator>();
    askEverybodyAndComeBack(player);
    const auto letters = [&] { return player.proxy<MessagesProxy>().messagesCount(); };
    REQUIRE(letters() == 4);
    push(player);
    Drawer drawer(player);
    player.tap("row_0.messageBtn");
    player.waitUntil([&] { return letters() == 3; });
    CHECK(player.state().lives == 7);
    // Nothing is pushed after the first gift is taken, so the other device starts from the 6 lives
    // that were pushed before. Its three letters make 6 + 3 = 9 there, and back on the first
    // device 7 + 3 = 10: gains are added up, and neither total overwrites the other.
    drawer.changeDevice(60);
    CHECK(letters() == 3);
    player.waitFor<MessagesMediator>();
    player.tap("btnAccept");
    player.waitUntil([&] { return letters() == 0; });
    CHECK(player.state().lives == 9);
    push(player);
    drawer.changeDevice(60);
    CHECK(letters() == 0);
    CHECK(player.state().lives == 10);
}

TEST_CASE("a friend's gift that was taken on the other device is gone here with the next login") {
    Player player({.level = 9, .connected = true});
    openWindow<AskMediator>(ConfigWindows::ASK_LIFE);
    player.waitFor<AskMediator>();
    askEverybodyAndComeBack(player);
    const auto letters = [&] { return player.proxy<MessagesProxy>().messagesCount(); };
    REQUIRE(letters() == 4);
    player.tap("btnClose");
    const std::string giver = player.proxy<MessagesProxy>().generateItemsList().front()->userID;
    player.outside.post("/api/acceptMessage", Value::object({{"key", player.proxy<PlayerProxy>().authKey()},
                                                             {"alias", "accept_life"},
                                                             {"friends", Value::list({giver})},
                                                             {"device", "another"}}));
    const auto logIn = [&] {
        // Cleared so that the wait below ends with the merge of this login and not with an earlier
        // one.
        player.state().hasMergedLogin = false;
        push(player);
        player.waitUntil([] { return hasMergedLogin(); });
        player.wait(1);
    };
    // Two logins that bring no list of letters: one leaves the field out, the other has a text in
    // it. Neither may be read as an empty mailbox, so all 4 letters stay.
    for (const Value& post : {Value(), Value("none")}) {
        Value login = Value::object({{"login", player.state().login}});
        if (post.isSet()) login.set("messages", post);
        player.outside.answerWith("auth", login);
        logIn();
        CHECK(letters() == 4);
    }
    logIn();
    CHECK(letters() == 3);
}

TEST_CASE("what was repaired on both devices, before they heard of each other, is paid for once") {
    Player player({.level = 9, .feathers = 20, .connected = true, .errors = {"\nrequest: "}});
    push(player);
    Drawer drawer(player);
    for (int device = 0; device < 2; ++device) drawer.changeDevice(60), push(player);
    const Value ruin = findEntry(player.state().cms["meta"]["metas"], "meta_6");  // it gives 5 feathers
    const auto repair = [&] {
        platform::make<RequestMetaQuestDoneOffline>()->loadData(Value::object({{"alias", ruin["alias"]}}));
    };
    // With the next four pushes lost, neither device can hear of the other's repair before it
    // makes its own.
    player.outside.fault("mergeProgress", "dropBefore", 4);
    repair();
    drawer.changeDevice(60);
    repair();
    push(player);
    for (int turn = 0; turn < 3; ++turn) {
        player.wait(10);
        // Counted twice, the repair would give 20 - 2 * cost + 10. The turns go back and forth to
        // show that both devices agree and stay there.
        CHECK(player.state().feather == 20 - ruin.integer("feather") + 5);
        drawer.changeDevice(60);
        push(player);
    }
}

TEST_CASE("a contest's points that come after its end do not count for the next") {
    Player player(losingRequests());
    push(player);
    Drawer drawer(player);
    const auto contest = [&] { return player.proxy<EventsDataProxy>().eventType(); };
    REQUIRE(contest() == "flowers");
    // The points and their repetition are lost, so the first device still holds them unsent when
    // it is put away.
    player.outside.fault("gainedRating", "dropBefore", 2);
    EventDataInfo::add("flowers", 500);
    player.wait(5);
    drawer.changeDevice(2 * day);
    player.waitUntil([&] { return contest() == "ribbon"; });
    drawer.changeDevice(60);
    player.wait(10);
    // The server is asked directly: the late flowers points have had ten seconds to arrive and
    // must not have been booked for ribbon.
    CHECK(player.outside.post("/api/cacheEventInfo", Value::object())["erating"].integer("score") == 0);
}

TEST_CASE("a friend's help and a video at a gate count on both devices, also where a clock was wrong") {
    for (const int later : {60, -2 * 60 * 60}) {
        CAPTURE(later);
        Player player({.level = 40, .also = waitAtGate, .connected = true});
        push(player);
        Drawer drawer(player);
        drawer.changeDevice(60);
        player.state().helpers.push_back("1002");
        player.proxy<EpisodesProxy>().shortenWait(3600);
        push(player);
        drawer.changeDevice(later);
        CHECK(player.state().helpers.size() == 1);
        // An hour has been taken off the wait, and a clock that is two hours behind must not give
        // it back. The gate stays shut, as one helper and one hour are not enough to open it.
        CHECK(player.state().unlockEpisodeTimeCont <= 3 * 3600);
        CHECK(player.proxy<EpisodesProxy>().isLock());
    }
}

TEST_CASE("a gate that the player has seen open on one device is not celebrated on the other") {
    constexpr int gateOpensBySelf = 5 * 60 * 60;
    for (const int later : {60, gateOpensBySelf}) {
        CAPTURE(later);
        Player player({.level = 40, .also = waitAtGate, .connected = true});
        player.waitFor<Puzzle2Mediator>();
        push(player);
        Drawer drawer(player);
        drawer.changeDevice(later);
        // Five hours outlast the wait, so in that round the gate has opened meanwhile and its
        // window is not waited for.
        if (later != gateOpensBySelf) {
            player.waitFor<Puzzle2Mediator>();
            player.tap("btnGet");
        }
        passGate(player);
        push(player);
        drawer.changeDevice(60);
        player.wait(5);
        CHECK(reachedLevelOrder() == 41);
        CHECK_FALSE(player.sees<Puzzle3Mediator>());
        CHECK_FALSE(player.proxy<EpisodesProxy>().isLock());
    }
}
