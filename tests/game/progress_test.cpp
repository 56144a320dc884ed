/*
 * Checks how a map, a saved way and later transfers turn into the state of levels on the earth and
 * the moon. The fixture lays down the lobby and the level designs and adds the proxy; login then
 * brings the map with a first progress, and transfer sends changes on top of it. wayOf writes a
 * location as a string of letters, so that one comparison covers the whole location.
 */
#include "game/dataBase/progress/progress_proxy.h"
#include "support/client_state.h"
#include "support/level_picture.h"

using namespace game;

namespace {

/// Episodes of 3, 0, 2 and 4 levels on two continents, and a moon of 2 and 3 whose levels 2 and 4 wait for
/// the earth's 3 and 6.
struct SmallWorld : ClientState {
    SmallWorld() {
        const Value design = LevelPicture{.rows = "0 1", .shots = 17}.level();
        // level_2 gets a design that cannot be used, and level_4 to level_9 get none. The queue of
        // "far" also names episode_9, which the map lacks.
        settle(Value::object({
            {"lobby", json(R"({"far": {"queue": ["episode_4", "episode_9", "episode_3"]},
                               "near": {"queue": ["episode_1", "episode_2"]}})")},
            {"levelDesign", Value::object({{"level_1", design},
                                           {"level_2", json(R"({"level": 5})")},
                                           {"level_3", design},
                                           {"bonus_level_1", design},
                                           {"moon_1", design}})},
        }));
        progress = &add<ProgressProxy>();
    }

    static void login(std::string_view way) {
        Value state = json(R"({
            "gameplay_map": {"episodes": [
                {"alias": "episode_1", "levels": [{"alias": "level_1"}, {"alias": "level_2"}, {"alias": "level_3"}]},
                {"alias": "episode_2", "levels": []},
                {"alias": "episode_3", "levels": [{"alias": "level_4"}, {"alias": "level_5"}], "locked": {"options": [
                    {"type": "coins", "object": {"cost": 500}}, {"type": "friend", "object": {"order": 2, "cost": 15}}]}},
                {"alias": "episode_4", "levels": [{"alias": "level_6"}, {"alias": "level_7"}, {"alias": "level_8"},
                                                  {"alias": "level_9"}]}]},
            "episode_bonus_levels": {"episodes": [{"alias": "episode_1", "aliasLvl": "bonus_level_1"}]},
            "moon_data": {
                "locations": [
                    {"alias": "moon_episode_1", "levels": ["moon_1", "moon_2"], "rewards": [
                        {"type": "coins", "count": 100}, {"type": "feathers", "count": 1}, {"type": "life", "count": 2}]},
                    {"alias": "moon_episode_2", "levels": ["moon_3", "moon_4", "moon_5"]}],
                "levels_relations": [{"earth_level": "level_6", "moon_level": "moon_4"},
                                     {"earth_level": "level_3", "moon_level": "moon_2"},
                                     {"earth_level": "level_77", "moon_level": "moon_1"}]}})");
        // Only the progress differs from login to login; the map is the same each time.
        transferData(state.set("progress", json(way)), "auth");
    }

    /// A letter a level: passed, available, or a dot.
    static std::string wayOf(const LocationProxyBase& location) {
        std::string way;
        for (const LevelData* level : location.fillLevelsList()) {
            way += level->state() == LevelState::NOT_AVAILABLE ? '.' : level->state().front();
        }
        return way;
    }
    // Dereferences without a check, so the alias must be one the proxy knows. To ask for a missing
    // level, call getLevelByAlias.
    LevelData& level(std::string_view alias) const { return *progress->getLevelByAlias(alias); }

    ProgressProxy* progress;
};

}  // namespace

TEST_CASE_FIXTURE(SmallWorld, "levels are numbered through their location, and bonus levels stand aside") {
    transfer("{}");
    CHECK(!progress->isInitialized());
    // Null only while there is no map: after login the same alias gives a level in the first
    // episode.
    CHECK(progress->getLevelByAlias("test") == nullptr);
    CHECK(progress->world().targetEpisode.empty());

    login("{}");
    login("{}");  // a second map builds nothing twice
    const WorldProxy& world = progress->world();
    // Nine levels on the earth and five on the moon; the bonus level is not counted.
    CHECK(progress->levelsCount() == 14);
    // The empty episode_2 takes up no number: 1 to 3 lie in episode_1, so 5 is the second and last
    // level of episode_3.
    CHECK(world.getLevelByOrder(5) == world.getEpisodeByOrder(3)->lastLevel());
    CHECK(world.getLevelByOrder(10) == nullptr);
    CHECK(level("level_3").next() == &level("level_4"));
    CHECK(level("level_4").isFirst());
    CHECK(level("level_7").orderInLocation() == 2);
    CHECK(level("moon_1").prev() == nullptr);
    CHECK(level("moon_3").order() == 3);
    CHECK(level("moon_3").isOnMoon());
    CHECK(level("bonus_level_1").order() == 0);
    CHECK(level("bonus_level_1").episode()->levelsCount() == 3);
    CHECK(level("test").episode() == world.getEpisodeByOrder(1));
}

TEST_CASE_FIXTURE(SmallWorld, "continents, gates and treasures come with the map") {
    login("{}");
    const WorldProxy& world = progress->world();
    // The lobby data names "far" first, yet "near", which holds the first episodes, has ID 1.
    CHECK(world.getPlanetAliasByID(1) == "near");
    CHECK(world.getPlanetIDByAlias("far") == 2);
    // The queue has episode_4 before episode_3, but the list follows the order of the world. It
    // ends with a null entry, which callers must expect.
    CHECK(world.fillEpisodesOnPlanet("far") ==
          std::vector<EpisodeData*>{world.getEpisodeByOrder(3), world.getEpisodeByOrder(4), nullptr});

    const LockData& gate = *world.getEpisodeByAlias("episode_3")->lock();
    CHECK(gate.getOption("coins")->cost == 500);
    CHECK(gate.getOption("friend", 2)->cost == 15);
    // This option was given with order 2, and is not found without it.
    CHECK(gate.getOption("friend") == nullptr);

    const Products treasure = progress->moon().getTreasureByEpisode("moon_episode_1")->fillProductsList();
    // Three rewards go in and two products come out, so places in this list are not places in the
    // map's data.
    REQUIRE(treasure.size() == 2);
    CHECK(treasure[0]->count() == 100);
    CHECK(treasure[1]->is<FullLifeProduct>());
}

TEST_CASE_FIXTURE(SmallWorld, "a broken design costs only its own level") {
    login("{}");
    CHECK(level("level_2").design() == nullptr);
    for (const char* alias : {"level_1", "level_3", "bonus_level_1", "moon_1"})
        CHECK(level(alias).ammo() == 17);
    // 99 is one short of the first star and 299 one short of the third. The limit for the second
    // star is only pinned between 101 and 299.
    for (const auto& [score, stars] : {std::pair{99, 0}, {100, 1}, {299, 2}, {300, 3}}) {
        CHECK(level("level_3").calculateStars(score) == stars);
    }
}

TEST_CASE_FIXTURE(SmallWorld, "wins open the way, and the best results never fall") {
    const WorldProxy& world = progress->world();
    login(R"({"world_progress": {"levelAlias": "level_5", "score": {"level_1": 250}}})");
    // levelAlias names the furthest open level. Those before it count as passed even without a
    // score, as level_2 to level_4 do here; level_5 has no score yet and is only available.
    CHECK(wayOf(world) == "ppppa....");
    CHECK(world.getEpisodeByOrder(4)->locked());
    CHECK(world.targetEpisode == "episode_3");

    // The score of 10 for level_1 is below the saved 250 and must not replace it. The friends hold
    // a number and a repeated name: the number becomes text, the repetition is dropped.
    transfer(
        R"({"progress": {"world_progress": {"levelAlias": "level_6", "score": {"level_5": 1200, "level_1": 10},
                                                 "level_feathers": {"level_5": 2}},
                              "friends": {"level_1": ["ann", 7, "ann"], "level_4": []}}})");
    CHECK(wayOf(world) == "pppppa...");
    CHECK(!world.getEpisodeByOrder(4)->locked());
    CHECK(world.lastUnlockedContinent() == "far");
    CHECK(world.targetEpisode == "episode_3");
    CHECK(level("level_1").reachedScore() == 250);
    CHECK(level("level_5").reachedFeathers() == 2);
    CHECK(level("level_1").friends() == std::vector<std::string>{"ann", "7"});
    CHECK(!level("level_4").episode()->isFriendsDefined());
}

TEST_CASE_FIXTURE(SmallWorld, "nonsense leaves the player where he is") {
    login(R"({"world_progress": {"levelAlias": "level_5", "score": {"level_5": 100}}})");
    // The transfers run one after another in the same world, so damage done by one would also show
    // in the next. level_5 already has a score and reads as passed, while level_6 stays shut,
    // since no valid levelAlias has reached it.
    for (const char* way : {R"({"levelAlias": "level_99"})", R"({"levelAlias": "bonus_level_1"})",
                            R"({"levelAlias": "level_5"})", R"({"level": 1e300})", R"({"level": 40})",
                            R"({"score": {"level_8": "much", "level_9": -1}})", "[1]",
                            R"({"level_feathers": {"level_5": 1e300}})"}) {
        CAPTURE(way);
        transfer(R"({"progress": {"world_progress": )" + std::string(way) + "}}");
        CHECK(wayOf(progress->world()) == "ppppp....");
        CHECK(progress->world().lastUnlockedLevel() == &level("level_5"));
        CHECK(level("level_5").reachedFeathers() == 0);
    }
}

TEST_CASE_FIXTURE(SmallWorld, "the moon opens only as far as the earth allows") {
    const MoonProxy& moon = progress->moon();
    login(R"({"world_progress": {"levelAlias": "level_6"}, "moon_progress": {"levelAlias": "moon_4",
              "score": {"moon_3": 500}}})");
    // The save claims moon_4, but that waits for level_6, which is open and not yet passed. The
    // way is therefore cut back to moon_3.
    CHECK(wayOf(moon) == "ppp..");
    CHECK(moon.lastUnlockedLevel() == &level("moon_3"));
    CHECK(moon.conformityByWorld("moon_3"));
    // moon_5 has no relation of its own; it is held back by the one of moon_4 before it.
    CHECK(!moon.conformityByWorld("moon_5"));
    // The relation of moon_1 names level_77, which is not on the map, so it counts as none.
    CHECK(moon.getRelation("moon_1") == nullptr);
    // A level without its own relation takes the nearest earlier one, here that of moon_2.
    CHECK(moon.getRelation("moon_3")->worldLevel == &level("level_3"));
    CHECK_THROWS(moon.getRelation("level_1"));

    // No moon progress is sent: passing level_6 on the earth is enough to open moon_4.
    transfer(R"({"progress": {"world_progress": {"levelAlias": "level_7", "score": {"level_6": 100}}}})");
    CHECK(wayOf(moon) == "pppa.");
    CHECK(moon.lastUnlockedLevel() == &level("moon_4"));
}
