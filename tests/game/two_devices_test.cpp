// One account, two devices: whichever he plays on, nothing is lost, and nothing comes twice.

#include <doctest/doctest.h>

#include <random>

#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/requests/level_complete.h"
#include "game/httpProtocol/saved_state.h"
#include "game/views/map/map_screen.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/dailyBonus/daily_bonus_window.h"
#include "game/views/windows/events/events_window.h"
#include "game/views/windows/messages/messages_window.h"
#include "support/crowd.h"
#include "support/gate.h"
#include "support/ledger.h"
#include "support/levels.h"
#include "support/player.h"

using namespace game;
using platform::Files;
using platform::Value;
using test::Goods;

namespace {

/// The other device lies in the drawer. Its saved state is all that tells it from this one.
class Drawer {
public:
    explicit Drawer(Player& player) : player_(player) {
        LocalState fresh;
        fresh.cms = player.state().cms;
        fresh.begin(platform::Clock::epochMs());
        fresh.deviceId = "the other device";
        fresh.tutorials = player.state().tutorials;
        fresh.privacyConsentShowed = true;
        file_ = toAmf(SavedState::write(fresh, platform::Clock::epochMs()));
    }

    void changeDevice(std::int64_t secondsLater) {
        player_.application.stage().deactivated.dispatch();
        const auto played = Files::read(Player::stateFile());
        REQUIRE(played);
        Files::replace(Player::stateFile(), file_);
        file_ = *played;
        player_.killAndRestart(secondsLater);
        player_.wait(1);
    }

private:
    Player& player_;
    std::vector<std::uint8_t> file_;
};

void push(Player& player) {
    player.facade.send(GameNotifications::SEND_OFFLINE_PROGRESS);
    player.wait(1);
}

/// Wins the open level, and gains or spends some things.
void play(LocalState& state, std::mt19937& chance) {
    const auto draw = [&](unsigned count) { return static_cast<int>(chance() % count); };
    const int stars = 1 + draw(3);
    if (draw(2) == 0)
        sendRequest<RequestLevelComplete>(
            {.data = Value::object(
                 {{"alias", state.curentOpenLevelAlias}, {"score", 1000 * stars}, {"sc", stars}})});
    state.feather += draw(5);
    state.feather -= std::min(draw(5), state.feather);
    state.addItem({"Frog_Bubble", 1 + draw(2)});
    if (draw(2) == 0) state.delOneItem("Frog_Bubble");
    state.fortunaSpins += draw(2);
}

/// What two devices of one player share.
Goods shared(const LocalState& state) {
    Goods goods{{"feather", state.feather}, {"fortuna_spins", state.fortunaSpins}};
    for (const LocalState::Item& item : state.items) goods = goods + Goods{{item.alias, item.count}};
    return goods;
}

/// On another telephone he has come to level 9, and bought six frogs.
void playElsewhere(test::Outside& outside) {
    Value told = platform::parseJson(R"({"social_id": "1000", "device": "another", "number": 1, "feather": 33,
        "curentLvl": "level_9", "items": [{"alias": "Frog_Bubble", "count": 6}], "lives": 5})");
    for (int level = 1; level < 9; ++level)
        told.edit("lvlResults")
            .push(Value::object({{"alias", levelAlias(level)}, {"score", 9000}, {"star", 3}}));
    outside.post("/api/mergeProgress", told);
}

}  // namespace

TEST_CASE("what another device has reached survives whatever becomes of the login here") {
    struct Case {
        const char* what;
        std::function<void(test::Outside&)> trouble;
    };
    for (const Case& it :
         {Case{"it gets lost", [](test::Outside& outside) { outside.fault("auth", "dropBefore"); }},
          {"its answer gets lost", [](test::Outside& outside) { outside.fault("auth", "dropAfter", 2); }},
          {"it is refused", [](test::Outside& outside) { outside.fault("auth", "error", 2, 2); }},
          {"there is no network", [](test::Outside& outside) { outside.setDown(true); }}}) {
        for (const int level : {1, 3}) {
            CAPTURE(it.what);
            CAPTURE(level);
            Player player(
                {.level = level,
                 .connected = true,
                 .around = [&](test::Outside& outside) { playElsewhere(outside), it.trouble(outside); },
                 .errors = {"\nrequest: ", "Server error code \"2\""}});
            const int frogsHere = player.state().stockOf("Frog_Bubble");
            CHECK(player.state().curentOpenLevelAlias == levelAlias(level));
            player.outside.setDown(false);
            // Never in the midst of a level, and the first one begins by itself.
            if (level == 1) {
                player.idle(120);
                CHECK(player.state().curentOpenLevelAlias == "level_1");
                winLevel(player);
                player.tap("btnContinue");
            }
            player.waitUntil([] { return hasMergedLogin(); }, 60);
            player.waitFor<MapMediator>();
            CHECK(player.state().curentOpenLevelAlias == "level_9");
            CHECK(reachedLevelOrder() == 9);
            CHECK(player.state().stockOf("Frog_Bubble") == 6 + frogsHere);
            CHECK(player.state().feather == 33 + (level == 1 ? 3 : 0));
            for (const Value& push : player.outside.received("mergeProgress"))
                CHECK(push.text("curentLvl") == "level_9");
        }
    }
}

TEST_CASE("a login that comes late and changes nothing on the map leaves the player there") {
    Player player({.level = 6, .connected = true, .errors = {"\nrequest: "}});
    player.tap("btnGet");  // the coins for connecting
    push(player);
    player.outside.fault("auth", "dropBefore");
    player.restart(24 * 60 * 60);
    CHECK_FALSE(hasMergedLogin());
    const platform::Weak<MapMediator> map = player.facade.view.get<MapMediator>();
    player.waitUntil([] { return hasMergedLogin(); }, 60);
    player.waitFor<DailyBonusMediator>();
    CHECK(hasSessionKey());
    CHECK(map);
}

TEST_CASE("two devices take turns for a week, and pushes are lost: nothing is lost, and nothing doubled") {
    for (const unsigned seed : {1u, 2u, 3u}) {
        CAPTURE(seed);
        std::mt19937 chance(seed);
        Player player({.level = 3, .feathers = 41, .connected = true, .errors = {"\nrequest: "}});
        push(player);
        Drawer drawer(player);
        Goods all = shared(player.state());
        std::map<std::string, int> stars;
        constexpr std::array losses{"dropBefore", "dropAfter"};
        for (int turn = 0; turn < 21; ++turn) {
            const bool isLost = chance() % 2 == 0;
            if (isLost) player.outside.fault("mergeProgress", losses[chance() % 2], 2);
            const Goods before = shared(player.state());
            play(player.state(), chance);
            all = all + (shared(player.state()) - before);
            for (const LocalState::LevelStars& level : player.state().levelStars)
                stars[level.alias] = std::max(stars[level.alias], level.star);
            push(player);
            player.wait(isLost ? 5 : 0);
            drawer.changeDevice(8 * 60 * 60);
        }
        // Each has told all that it knows, and heard all that the other one knew.
        for (int turn = 0; turn < 3; ++turn) push(player), drawer.changeDevice(60);
        CHECK(toJson(shared(player.state()).toValue()) == toJson(all.toValue()));
        for (const auto& [alias, star] : stars) {
            CAPTURE(alias);
            CHECK(player.state().starsOf(alias) == star);
            CHECK(player.state().levelScore(alias) > 0);
        }
    }
}

TEST_CASE("a contest that was played on both devices pays one of them") {
    constexpr int day = 24 * 60 * 60;
    Player player(
        {.level = 14, .also = [](LocalState& state) { state.isFBRewardRecived = true; }, .connected = true});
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

    drawer.changeDevice(60);
    player.waitUntil([&] { return player.proxy<EventsDataProxy>().eventType() == "ribbon"; });
    CHECK_FALSE(player.proxy<EventsDataProxy>().finishEvent());
}

TEST_CASE("a life that a left level costs is lost beside those that the other device has lost meanwhile") {
    Player player({.level = 12, .connected = true});
    player.tap("btnGet");  // the coins for connecting
    push(player);
    Drawer drawer(player);
    startLevel(player, "level_11");
    drawer.changeDevice(60);
    for (int lost = 0; lost < 3; ++lost) player.state().earth().charge(platform::Clock::epochMs());
    push(player);
    drawer.changeDevice(60);
    CHECK(player.state().lives == 1);
}

TEST_CASE("a friend's gift comes on one of two devices, also when the first one's push gets lost") {
    Player player({.level = 9, .lives = 6, .connected = true, .errors = {"\nrequest: "}});
    takeGreetings(player);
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
    drawer.changeDevice(60);
    CHECK(letters() == 3);
    takeGreetings(player);
    player.waitFor<MessagesMediator>();
    player.tap("btnAccept");
    player.waitUntil([&] { return letters() == 0; });
    CHECK(player.state().lives == 9);
    push(player);
    drawer.changeDevice(60);
    CHECK(letters() == 0);
    CHECK(player.state().lives == 10);
}

TEST_CASE("a contest's points that come after its end do not count for the next") {
    constexpr int day = 24 * 60 * 60;
    Player player({.level = 14,
                   .also = [](LocalState& state) { state.isFBRewardRecived = true; },
                   .connected = true,
                   .errors = {"\nrequest: "}});
    push(player);
    Drawer drawer(player);
    const auto contest = [&] { return player.proxy<EventsDataProxy>().eventType(); };
    REQUIRE(contest() == "flowers");
    player.outside.fault("gainedRating", "dropBefore", 2);
    EventDataInfo::add("flowers", 500);
    player.wait(5);
    drawer.changeDevice(2 * day);
    player.waitUntil([&] { return contest() == "ribbon"; });
    drawer.changeDevice(60);
    player.wait(10);
    CHECK(player.outside.post("/api/cacheEventInfo", Value::object())["erating"].integer("score") == 0);
}

TEST_CASE("a friend's help at a gate counts on both devices, also where a clock was wrong") {
    for (const int later : {60, -2 * 60 * 60}) {
        CAPTURE(later);
        Player player({.level = 40, .also = waitAtGate, .connected = true});
        push(player);
        Drawer drawer(player);
        drawer.changeDevice(60);
        player.state().helpers.push_back("1002");
        push(player);
        drawer.changeDevice(later);
        CHECK(player.state().helpers.size() == 1);
        CHECK(player.proxy<EpisodesProxy>().isLock());
    }
}

TEST_CASE("a gate that the player has seen open on one device is not celebrated on the other") {
    constexpr int gateOpensBySelf = 5 * 60 * 60;
    for (const int later : {60, gateOpensBySelf}) {
        CAPTURE(later);
        Player player({.level = 40, .also = waitAtGate, .connected = true});
        player.tap("btnGet");  // the coins for connecting
        player.waitFor<Puzzle2Mediator>();
        push(player);
        Drawer drawer(player);
        drawer.changeDevice(later);
        player.tap("btnGet");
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
