// The world grows while players live in it: nobody may be left behind.

#include <doctest/doctest.h>

#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/update_data_vo.h"
#include "game/httpProtocol/requests/level_complete.h"
#include "game/views/windows/gates/gate_window.h"
#include "support/content_copy.h"
#include "support/levels.h"
#include "support/moon.h"

using namespace game;
using platform::Value;

namespace {

constexpr const char* rules = "offline/cms.json";
/// The end of the last episode: the pieces of its puzzle that lie there from the start.
constexpr const char* lastPieces = R"({"position": 18, "alias": "puzzle_4_18"},
                    {"position": 10, "alias": "puzzle_4_10"},
                    {"position": 17, "alias": "puzzle_4_17"},
                    {"position": 24, "alias": "puzzle_4_24"}
                ]
            })";

/// Levels, the markers of a map, and what these stand for: the same few signs for each number.
std::string lines(int from, int to, const std::string& pattern) {
    std::string all;
    for (int number = from; number <= to; ++number) {
        for (const char sign : pattern) all += sign == '#' ? std::to_string(number) : std::string(1, sign);
    }
    return all;
}

void copyLevel(const test::ContentCopy& copy, const std::string& stem, int from, int to) {
    for (int number = from; number <= to; ++number)
        copy.write("levels/" + stem + std::to_string(number) + ".level",
                   copy.read("levels/" + stem + "5.level"));
}

/// Three levels more in the last episode, and on the moon.
void growInside(const test::ContentCopy& copy) {
    copyLevel(copy, "level_", 61, 63);
    copy.change(rules, R"("alias": "puzzle_4_11"}})", R"("alias": "puzzle_4_11"}},
        {"alias": "level_61", "puzzle": {"position": 18, "alias": "puzzle_4_18"}},
        {"alias": "level_62", "puzzle": {"position": 10, "alias": "puzzle_4_10"}},
        {"alias": "level_63", "puzzle": {"position": 17, "alias": "puzzle_4_17"}})");
    copy.change(rules, lastPieces, R"({"position": 24, "alias": "puzzle_4_24"}]})");
    copy.change("layouts/map/episode_4.layout", "launcher_60  layout",
                "launcher_63  layout map/launcher  at 560,330\nlauncher_62  layout map/launcher  at 670,390\n"
                "launcher_61  layout map/launcher  at 700,480\nlauncher_60  layout");
    copy.change(
        "settings/map/episode_4.json", R"("number_60")",
        lines(61, 63, R"("launcher_#": {"type": "launcher", "level": "level_#"},)") + R"("number_60")");

    copyLevel(copy, "moon_", 11, 13);
    copy.change(rules, R"("moon_9", "moon_10"])", R"("moon_9", "moon_10", "moon_11", "moon_12", "moon_13"])");
    copy.change("layouts/moon/moon_episode_2.layout", "moon_10   layout",
                "moon_13  layout map/launcher  at 1300,440\nmoon_12  layout map/launcher  at 1180,440\n"
                "moon_11  layout map/launcher  at 1040,460\nmoon_10   layout");
}

/// A fifth episode, as docs/episodes.md tells, behind a gate with these ways through it.
void addEpisode(const test::ContentCopy& copy) {
    copyLevel(copy, "level_", 61, 63);
    copy.change(rules, lastPieces,
                std::string(lastPieces) + R"(,
        {"alias": "episode_5", "levels": [
            {"alias": "level_61", "puzzle": {"position": 1, "alias": "puzzle_5_1"}},
            {"alias": "level_62", "puzzle": {"position": 2, "alias": "puzzle_5_2"}},
            {"alias": "level_63", "puzzle": {"position": 3, "alias": "puzzle_5_3"}}],
         "puzzle_static": [{"position": 4, "alias": "puzzle_5_4"})" +
                    lines(5, 24, R"(, {"position": #, "alias": "puzzle_5_#"})") + "]}");
    copy.write("kits/episode_5.kit", copy.read("kits/episode_4.kit"));
    copy.write("kits/backgrounds/episode_5.kit", copy.read("kits/backgrounds/episode_4.kit"));
    copy.write(
        "layouts/map/episode_5.layout",
        "kits kits/episode_5 kits/continent_common\nland  pic shore/land\n"
        "tucan  layout map/toucan  at 668,404\nchest  layout map/chest  at 628,972\n"
        "launcher_63  layout map/launcher  at 368,1070\nlauncher_62  layout map/launcher  at 264,1072\n"
        "launcher_61  layout map/launcher  at 160,1058\n");
    copy.write("settings/map/episode_5.json",
               "{" + lines(61, 62, R"("launcher_#": {"type": "launcher", "level": "level_#"},)") +
                   R"("launcher_63": {"type": "launcher", "level": "level_63"}})");
    copy.change("settings/map/common.json", R"("config": "settings/map/episode_4.json"})",
                R"("config": "settings/map/episode_4.json"},
        "episode_5": {"composition": "compositions/map/episode_5.json", "config": "settings/map/episode_5.json"})");
    copy.write("bitmaps.txt",
               copy.read("bitmaps.txt") +
                   "\nbitmaps/puzzles/puzzle_episode_5.jpg = puzzles/lily-pond.svg  jpeg 95\n");
    for (const std::string name : {"map_lvl_episode_4", "puzzle_window_episode_4"}) {
        const std::string known = name + " = Lantern Shore\n";
        copy.change("texts/en.txt", known,
                    known + name.substr(0, name.size() - 1) + "5 = Whispering Grove\n");
    }
    copy.change("layouts/planets/lagoon/planet.layout", "puzzle_4   placeGate  at 180,4",
                "puzzle_4   placeGate  at 180,4\n    puzzle_5   placeGate  at -54,192");
}

constexpr const char* threePieces = R"(, {"position": 10, "alias": "puzzle_4_10"},
    {"position": 17, "alias": "puzzle_4_17"}, {"position": 24, "alias": "puzzle_4_24"})";

struct Gate {
    const char *kind, *pieces, *options;
    std::function<void(Player&)> open;
};

const Gate gates[]{{"time", threePieces, R"({"type": "time", "object": {"interval": 600}})",
                    [](Player& player) { player.sleep(605); }},
                   {"coins", threePieces, R"({"type": "coins", "object": {"cost": 40}})",
                    [](Player& player) {
                        CHECK_FALSE(player.visible("btnAsk"));
                        player.tap("btnGet");
                    }},
                   {"friends", "",
                    R"({"type": "friend", "object": {"position": 10, "alias": "puzzle_4_10", "order": 1}},
        {"type": "friend", "object": {"position": 17, "alias": "puzzle_4_17", "order": 2}},
        {"type": "friend", "object": {"position": 24, "alias": "puzzle_4_24", "order": 3}})",
                    [](Player& player) {
                        CHECK_FALSE(player.visible("btnGet"));
                        const Value friends = Value::list({"owl", "hen", "duck"});
                        player.state().helpers = {"owl", "hen", "duck"};
                        transferData(Value::object({{"ep_unlock", Value::object({{"helpers", friends}})}}));
                    }}};

/// By the rules alone, without a screen.
template <class Request = RequestLevelComplete>
void win(const std::string& alias) {
    sendRequest<Request>({.data = Value::object({{"alias", alias}, {"score", 50'000}, {"sc", 3}})});
}

void winUpTo(Player& player, int last) {
    for (int number = aliasNumber(player.state().curentOpenLevelAlias); number <= last; ++number)
        win("level_" + std::to_string(number));
    player.restart();
}

/// The last level that was, and all before it.
void hasFinished(LocalState& state) {
    state.setLevelScore("level_60", 50'000);
    state.moonResults["moon_10"] = 50'000;
}

}  // namespace

TEST_CASE("levels that are added behind the last one open for everybody") {
    const test::ContentCopy copy;
    growInside(copy);
    CHECK(copy.build() == "");

    const Saved players[]{{.level = 60, .moonLevel = 10, .also = hasFinished, .content = copy.built()},
                          {.level = 60, .moonLevel = 10, .content = copy.built()},
                          {.level = 2, .content = copy.built()}};
    for (const Saved& saved : players) {
        CAPTURE(saved.level);
        Player player(saved);
        if (saved.also) {
            CHECK(player.state().curentOpenMoonLevelAlias == "moon_11");
        } else {
            winUpTo(player, 60);
            for (int number = aliasNumber(player.state().curentOpenMoonLevelAlias); number <= 10; ++number) {
                win<RequestCompleteMoonLevel>("moon_" + std::to_string(number));
                if (!player.state().lockedMoonEpisode.empty()) player.state().passMoonLock();
            }
        }
        CHECK(reachedLevelOrder() == 61);
        player.tap("episode_4");
        player.tap("launcher_61");
        startLevel(player, "level_61");
        winLevel(player);
        winUpTo(player, 63);
        CHECK(player.state().levelScore("level_63") > 0);

        flyToMoon(player);
        player.tap("moon_11");
        startLevel(player, "moon_11");
        winLevel(player);
        CHECK(player.state().curentOpenMoonLevelAlias == "moon_12");
    }
}

TEST_CASE("an added episode is reached through a gate of each kind, also after a restart") {
    const test::ContentCopy copy;
    addEpisode(copy);
    const std::string free = copy.read(rules);
    for (const Gate& gate : gates) {
        CAPTURE(gate.kind);
        copy.write(rules, free);
        copy.change(rules, lastPieces,
                    R"({"position": 18, "alias": "puzzle_4_18"})" + std::string(gate.pieces) +
                        R"(], "locked": {"options": [)" + gate.options + "]}}");
        CHECK(copy.build() == "");

        Player player({.level = 60, .content = copy.built()});
        startLevel(player, "level_60");
        winLevel(player);
        player.restart();
        player.waitFor<Puzzle2Mediator>();
        player.wait(1);
        player.picture(std::string("growth-gate-") + gate.kind);
        gate.open(player);
        CHECK(player.waitFor<Puzzle3Mediator>().episodeAlias() == "episode_4");
        player.tap("btnClose");
        player.tap("episode_5");
        player.tap("launcher_61");
        startLevel(player, "level_61");
        winLevel(player);
        winUpTo(player, 63);
        CHECK(player.state().levelScore("level_63") > 0);
    }

    // The gate closes with a win: whoever had finished before it was there walks on.
    Player player({.level = 60, .also = hasFinished, .content = copy.built()});
    player.wait(8);
    player.picture("growth-awake");
    player.tap("episode_5");
    player.tap("launcher_61");
}

TEST_CASE("a gate behind the first episode brings the player to the planet, also after a restart") {
    const test::ContentCopy copy;
    copy.change(rules, R"("alias": "episode_1",
                "levels")",
                R"("alias": "episode_1", "locked": {"options": [{"type": "coins", "object": {"cost": 40}}]},
                "levels")");
    const std::string hero = "    activLoc2 ", planet = "layouts/planets/meadow/planet.layout";
    copy.change(planet, hero, "    puzzle_2  placeGate  at 0,0\n" + hero);
    CHECK(copy.build() == "");

    Player player({.level = 10, .content = copy.built()});
    startLevel(player, "level_10");
    winLevel(player);
    player.restart();
    player.waitFor<Puzzle2Mediator>();
    player.tap("btnGet");
    player.waitFor<Puzzle3Mediator>();
    player.tap("btnClose");
    player.tap("episode_2");
    player.tap("launcher_11");
    CHECK(reachedLevelOrder() == 11);
}
