/*
 * Sends server answers as JSON text into the game's proxies through the ClientState fixture and
 * checks what the proxies then hold. A case adds the proxies it needs, calls `transfer`, and reads
 * the same objects again after the next answer, so the checks show what a later answer may
 * overwrite and what it must leave alone. Cases about a catalogue hand it over with `settle`
 * before adding the proxy that uses it.
 */
#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/rewards/rewards.h"
#include "game/httpProtocol/offline_proxy.h"
#include "support/client_state.h"

using namespace game;

TEST_CASE_FIXTURE(ClientState, "the wallet takes what makes sense and keeps the rest") {
    const auto& player = add<PlayerProxy>();
    transfer(R"({"playerData": {"coins": 100.9, "feathers": 3}, "birthday": true})");
    for (const char* state :
         {R"({"playerData": {"coins": "many"}})", R"({"playerData": {"coins": 1e300}})",
          R"({"playerData": {"coins": null}})", R"({"playerData": 5, "birthday": false})"}) {
        CAPTURE(state);
        transfer(state);
        CHECK(player.coins() == 100);
        CHECK(player.isBirthdayToday());
    }
    // A bad field does not spoil its neighbours: the coins are a list here, yet the feathers
    // beside them go from 3 to 4.
    transfer(R"({"playerData": {"coins": [], "feathers": 4}})");
    CHECK(player.feathers() == 4);
}

TEST_CASE_FIXTURE(ClientState, "a push gives the session key only once, a login always") {
    auto& player = add<PlayerProxy>();
    player.setAuthKey("first");
    // While a key is held, a second call changes nothing; only the answer below, which comes in by
    // `transfer`, replaces it.
    player.setAuthKey("second");
    CHECK(player.authKey() == "first");
    transfer(R"({"playerData": {"key": "third"}})");
    CHECK(player.authKey() == "third");
}

TEST_CASE_FIXTURE(ClientState, "of two keys for the analysts the first stays") {
    add<tarvex::AppProxy>();
    const auto& configs = add<CommonConfigsProxy>();
    for (const char* key : {"first", "second"})
        transfer(std::string(R"({"playerData": {"analyticsServiceKey": ")") + key + "\"}}");
    // Unlike the session key, this one is not replaced by a later `transfer`.
    CHECK(configs.analyticsServiceKey() == "first");
}

TEST_CASE("a profile's religion is known in any case and alphabet") {
    // An empty result means no religion was recognised. The last row starts with a known word, but
    // the byte ff cannot occur in UTF-8, so the whole text is refused.
    const std::pair<const char*, std::string_view> cases[] = {
        {"Православие ()", "christian"},
        {"MÜSLÜMAN", "islam"},
        {"Phật giáo", "buddhism"},
        {"протестант", ""},
        {"birds", ""},
        {"islam\xff", ""},
    };
    for (const auto& [words, religion] : cases)
        CHECK_MESSAGE(PlayerReligionsAlias::of(words) == religion, words);
}

TEST_CASE_FIXTURE(ClientState, "a proxy's commands go with it") {
    add<ProgressProxy>();
    facade.model.del<ProgressProxy>();
    CHECK(!facade.control.has("DataTransfer"));
    CHECK(!facade.control.has("DataUpdated"));
    CHECK(!facade.model.has<MoonProxy>());
}

TEST_CASE_FIXTURE(ClientState, "a full set of lives or balloons waits for nothing") {
    auto& state = add<OfflineProxy>();
    const auto& hearts = add<HeartsProxy>();
    const auto& balloons = add<BalloonsProxy>();
    transfer(R"({"lives": {"lives": 2, "life_time": 600}, "balloons": {"balloons_count": 2}})");
    // This answer has no life_time, and the wait must then be LIVE_RESTORE_TIME. A balloon count
    // of -1 is refused, so the 2 from before stay.
    transfer(R"({"lives": {"lives": 3, "regen": 5}, "balloons": {"balloons_count": -1}})");
    CHECK(hearts.heartsCount() == 3);
    CHECK(hearts.restoreHeartTimeout() == LocalState::LIVE_RESTORE_TIME);
    CHECK(balloons.count() == 2);

    state.lives = 5, state.balloons = 6;
    CHECK(hearts.restoreHeartTimeout() == 0);
    CHECK(balloons.restoreBalloonTimeout() == 0);
}

TEST_CASE_FIXTURE(ClientState,
                  "a booster opens with its level, also when the login is quicker than the catalogue") {
    settle(json(R"({"data": {"boosters": "file"}, "file": {"boosters": {
        "Frog_Bubble": {"unlock_after_levelcomplite": "level_1"},
        "Panda_bubble": {"unlock_after_levelcomplite": "level_1", "type": "shop_boosters_ingame"}}}})"));
    add<ProgressProxy>();
    transfer(R"({"gameplay_map": {"episodes": [{"levels": [{"alias": "level_1"}, {"alias": "level_2"}]}]},
                 "progress": {"world_progress": {"levelAlias": "level_2"}}})");
    // Added only after the progress has arrived, so it must work out from a level already passed
    // that the frog is open.
    auto& boosters = add<BoostersProxy>();
    CHECK(!boosters.getItemByAlias(BoosterAlias::FROG)->locked());

    transfer(R"({"boosters": {"Spirit_Bubble": {"count": 2, "active": true}},
                 "items": {"items": [{"alias": "Spirit_Bubble", "unlock": "level_2"}]}})");
    // The reference is kept over the next answers, so they must change this item in place and not
    // put a new one there.
    const BoosterItem& fairy = *boosters.getItemByAlias(BoosterAlias::FAIRY);
    CHECK(fairy.locked());
    transfer(R"({"progress": {"world_progress": {"score": {"level_2": 1}}}})");
    CHECK(!fairy.locked());

    // Taking 3 from 2 stops at 0. The booster was sent as active, and `refreshBoosters` has to
    // switch it off once none is left.
    transfer(R"({"boosters": {"Spirit_Bubble": {"countMinus": 3}}})");
    CHECK(fairy.count() == 0);
    boosters.refreshBoosters();
    CHECK(!fairy.active());
}

TEST_CASE_FIXTURE(ClientState, "only a login adds to the catalogue of rewards") {
    // Two entries here are incomplete: the booster has no count and the last reward no alias.
    // Neither may reach the list.
    settle(json(R"({"data": {"rewards": "file"}, "file": {"rewards": [
        {"alias": "gift", "title": "old", "entities": [{"type": "coins", "count": 50}, {"type": "booster"}]},
        {"title": "nameless"}]}})"));
    const auto& rewards = add<RewardsProxy>();
    transfer(R"({"rewards": [{"alias": "other"}]})", "lifeReg");
    // The new title replaces the old one, while the 50 coins, which this answer does not mention,
    // stay.
    transfer(R"({"rewards": [{"alias": "gift", "title": "new"}]})", "auth");
    const auto all = rewards.generateItemsList();
    REQUIRE(all.size() == 1);
    CHECK(all[0]->title() == "new");
    REQUIRE(all[0]->entities().size() == 1);
    CHECK(all[0]->entities()[0].count == 50);
}
