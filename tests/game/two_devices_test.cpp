// One account, two devices: whichever he plays on, nothing is lost, and nothing comes twice.

#include <doctest/doctest.h>

#include <random>

#include "game/dataBase/progress/world.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/requests/level_complete.h"
#include "game/views/map/map_screen.h"
#include "game/views/windows/dailyBonus/daily_bonus_window.h"
#include "support/drawer.h"
#include "support/ledger.h"
#include "support/levels.h"

using namespace game;
using platform::Value;
using test::Goods;

namespace {

/// Wins the open level, and gains or spends some things.
void play(LocalState& state, std::mt19937& chance) {
    // Gives 0 to count - 1. The bare generator yields the same numbers with every standard
    // library, which the standard distributions do not promise, so a seed repeats the same week
    // everywhere.
    const auto draw = [&](unsigned count) { return static_cast<int>(chance() % count); };
    const int stars = 1 + draw(3);
    // About half of the turns win no level, so the devices also meet with unequal goods but equal
    // levels.
    if (draw(2) == 0)
        sendRequest<RequestLevelComplete>(
            {.data = Value::object(
                 {{"alias", state.curentOpenLevelAlias}, {"score", 1000 * stars}, {"sc", stars}})});
    state.feather += draw(5);
    // Capped by what he has, so the stock never falls below zero: a draw of 4 with 2 feathers left
    // takes 2.
    state.feather -= std::min(draw(5), state.feather);
    state.addItem({"Frog_Bubble", 1 + draw(2)});
    // The line above has just added at least one frog, so there is one to take.
    if (draw(2) == 0) state.delOneItem("Frog_Bubble");
    state.fortunaSpins += draw(2);
}

/// What two devices of one player share.
Goods shared(const LocalState& state) {
    // Coins and lives are left out, so a comparison of these goods says nothing about them.
    Goods goods{{"feather", state.feather}, {"fortuna_spins", state.fortunaSpins}};
    for (const LocalState::Item& item : state.items) goods = goods + Goods{{item.alias, item.count}};
    return goods;
}

/// On another telephone he has come to level 9, and bought six frogs.
void playElsewhere(test::Outside& outside) {
    Value told = platform::parseJson(R"({"social_id": "1000", "device": "another", "number": 1, "feather": 33,
        "curentLvl": "level_9", "items": [{"alias": "Frog_Bubble", "count": 6}], "lives": 5})");
    // Level 9 is open there, so levels 1 to 8 need results; each gets three stars.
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
        // Level 1 starts by itself and has to be finished before the merge may show; level 3
        // leaves him on the map, where it may show at once.
        for (const int level : {1, 3}) {
            CAPTURE(it.what);
            CAPTURE(level);
            // The other device's progress is posted before the trouble is set up; the other way
            // round, a network that is down could keep it from the server.
            Player player(
                {.level = level,
                 .connected = true,
                 .around = [&](test::Outside& outside) { playElsewhere(outside), it.trouble(outside); },
                 .errors = {"\nrequest: ", "Server error code \"2\""}});
            // The stock he starts with may hold frogs already, and the merge has to add the six to
            // them.
            const int frogsHere = player.state().stockOf("Frog_Bubble");
            CHECK(player.state().curentOpenLevelAlias == levelAlias(level));
            player.outside.setDown(false);
            // Never in the midst of a level, and the first one begins by itself.
            if (level == 1) {
                // The network is back by now, but a long idle in the level must not let the merge
                // swap the open level under him.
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
            // The win of level 1 here adds to the 33 feathers from the other device and makes 36;
            // the run from level 3 has won nothing and keeps 33.
            CHECK(player.state().feather == 33 + (level == 1 ? 3 : 0));
            // A push sent before the merge would name a lower level, so this shows that the old
            // state was never told to the server.
            for (const Value& push : player.outside.received("mergeProgress"))
                CHECK(push.text("curentLvl") == "level_9");
        }
    }
}

TEST_CASE("a login that comes late and changes nothing on the map leaves the player there") {
    Player player({.level = 6, .connected = true, .errors = {"\nrequest: "}});
    // The server now knows this very state, so the late login has nothing new to bring to the map.
    push(player);
    player.outside.fault("auth", "dropBefore");
    player.restart(24 * 60 * 60);
    // The map must be taken before the merge. Taken after it, a map that had been rebuilt would
    // pass the last check as well.
    CHECK_FALSE(hasMergedLogin());
    // A weak reference does not keep the screen alive, so it turns empty if the login replaces the
    // map.
    const platform::Weak<MapMediator> map = player.facade.view.get<MapMediator>();
    player.waitUntil([] { return hasMergedLogin(); }, 60);
    player.waitFor<DailyBonusMediator>();
    CHECK(hasSessionKey());
    CHECK(map);
}

TEST_CASE("what he gains on one device survives a long journey of the other without the network") {
    Player player({.level = 9, .feathers = 10, .connected = true, .errors = {"\nrequest: "}});
    push(player);
    // The server takes the push but its answer is lost, so the device cannot know that the feather
    // has arrived. Sending it again must not count it twice.
    player.outside.fault("mergeProgress", "dropAfter", 2);
    player.state().feather += 1;
    push(player);
    player.wait(5);
    player.outside.setDown(true);
    player.idle(90);
    // Every one of these pushes fails with the network down, so the 60 feathers have to be kept
    // here until it returns.
    for (int deed = 0; deed < 60; ++deed) player.state().feather += 1, push(player);
    player.outside.setDown(false);
    Drawer drawer(player);
    drawer.changeDevice(60);
    // Gained on the other device, so the last change has to join these 100 with what the first one
    // gained: 10 + 1 + 60 + 100 = 171.
    player.state().feather += 100;
    push(player);
    drawer.changeDevice(60);
    CHECK(player.state().feather == 10 + 1 + 60 + 100);
}

TEST_CASE("two devices take turns for a week, and pushes are lost: nothing is lost, and nothing doubled") {
    for (const unsigned seed : {1u, 2u, 3u}) {
        CAPTURE(seed);
        std::mt19937 chance(seed);
        Player player({.level = 3, .feathers = 41, .connected = true, .errors = {"\nrequest: "}});
        push(player);
        Drawer drawer(player);
        // The expected stock is kept apart from the devices: it starts with what both share and
        // grows only by what each turn does.
        Goods all = shared(player.state());
        std::map<std::string, int> stars;
        constexpr std::array losses{"dropBefore", "dropAfter"};
        // 21 turns of 8 hours make 168 hours, which is the week.
        for (int turn = 0; turn < 21; ++turn) {
            const bool isLost = chance() % 2 == 0;
            if (isLost) player.outside.fault("mergeProgress", losses[chance() % 2], 2);
            // Taken right before play and compared right after it, so goods that a merge loses or
            // doubles never slip into the expected sum.
            const Goods before = shared(player.state());
            play(player.state(), chance);
            all = all + (shared(player.state()) - before);
            // The device in hand may not have heard of the best result yet, so the highest star
            // seen so far is kept.
            for (const LocalState::LevelStars& level : player.state().levelStars)
                stars[level.alias] = std::max(stars[level.alias], level.star);
            push(player);
            // After a push that is not lost the devices change with no wait at all, which is the
            // harder case for the merge.
            player.wait(isLost ? 5 : 0);
            drawer.changeDevice(8 * 60 * 60);
        }
        // Each has told all that it knows, and heard all that the other one knew.
        for (int turn = 0; turn < 3; ++turn) push(player), drawer.changeDevice(60);
        CHECK(toJson(shared(player.state()).toValue()) == toJson(all.toValue()));
        for (const auto& [alias, star] : stars) {
            CAPTURE(alias);
            // Stars must match the best ones exactly, while of the score it is only asked that it
            // has come along.
            CHECK(player.state().starsOf(alias) == star);
            CHECK(player.state().levelScore(alias) > 0);
        }
    }
}
