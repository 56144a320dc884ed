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

constexpr const char* rulesFile = "offline/cms.json";

/// What grows here is a world of the tests' own, whatever the game has by now: its first three episodes, and
/// the first one on the moon. Others follow these in the game, so nobody adds levels to them.
class World {
public:
    // What is numbered higher is cut away, and the levels that the tests add start right behind,
    // at 41.
    static constexpr int LAST_LEVEL = 40, LAST_MOON_LEVEL = 5;

    World() {
        for (const char* file : {"settings/metaGame.json", "settings/chicks.json"})
            write(file, cut(contentFile(file)));
        // Leaves the end of the last episode open; closeGate() puts a lock there when a test wants
        // one.
        episode(3).erase("locked");
    }

    /// Three levels more in the last episode, and on the moon.
    void growInside() {
        addLevels(episode(3), contentFile("settings/map/episode_3.json"));
        // The text that is found gets replaced, so the line of launcher 40 is repeated behind the
        // new markers; without that the old launcher would be gone from the map.
        copy_.change("layouts/map/episode_3.layout", "launcher_40  layout", markers + "launcher_40  layout");

        Value& moon = rules_.edit("moon_data").edit("locations").edit(0).edit("levels");
        for (const char* level : {"moon_6", "moon_7", "moon_8"}) moon.push(level);
        copy_.change("layouts/moon/moon_episode_1.layout", "moon_5    layout",
                     "moon_8  layout map/launcher  at 1300,440\nmoon_7  layout map/launcher  at 1180,440\n"
                     "moon_6  layout map/launcher  at 1040,460\nmoon_5    layout");
    }

    /// A fourth episode with three levels.
    void addEpisode() {
        // Only three episodes are left after the cut, so this place is one behind the end and the
        // list grows by it.
        episode(4) = Value::object({{"alias", "episode_4"}});
        addLevels(episode(4), {});
        copy_.write("layouts/map/episode_4.layout",
                    "kits kits/episode_4 kits/continent_common\nland  pic shore/land\n"
                    "tucan  layout map/toucan  at 668,404\nchest  layout map/chest  at 628,972\n" +
                        markers);
    }

    /// Closes the way to it. Friends bring the last pieces of the puzzle.
    void closeGate(const char* ways, int piecesOfFriends) {
        // With three pieces left to friends, positions 1 to 21 are laid and 22, 23 and 24 stay
        // open. The positions named in the ways have to be those same ones.
        layPuzzle(episode(3), piecesOfFriends);
        // The options are replaced as a whole, so one world can be closed by one gate after
        // another.
        episode(3).edit("locked").set("options", platform::parseJson(ways));
    }

    /// The compiler's complaints.
    std::string build() const {
        // Until here the changes to the rules live only in memory. Whoever grows the world or
        // closes a gate has to build again before a player sees it.
        write(rulesFile, rules_);
        Value maps = contentFile("settings/map/common.json");
        // A copy, taken before the next line empties the episodes in maps. Only those that the
        // rules know are put back, so the map and the rules name the same episodes.
        const Value all = maps["episodes"];
        maps.set("episodes", Value::object());
        for (const Value& episode : rules_["gameplay_map"]["episodes"].items())
            maps.edit("episodes").set(episode.text("alias"), all[episode.text("alias")]);
        write("settings/map/common.json", maps);
        return copy_.build();
    }
    std::filesystem::path built() const { return copy_.built(); }

private:
    static bool isBehindTheEnd(std::string_view alias) {
        // The first stem that fits decides, so "moon_episode_" has to stand before "moon_", which
        // is the start of it too. The alias "moon_episode_2" is behind the end because 2 > 1;
        // measured as a moon level it would stay, since 2 is not above 5.
        constexpr std::pair<std::string_view, int> ends[]{
            {"level_", LAST_LEVEL}, {"episode_", 3}, {"moon_episode_", 1}, {"moon_", LAST_MOON_LEVEL}};
        for (const auto& [stem, last] : ends) {
            if (alias.starts_with(stem)) return aliasNumber(alias) > last;
        }
        return false;
    }

    /// Leaves out every entry that belongs to a level or an episode behind the end.
    static Value cut(const Value& whole) {
        // Looks at the entry itself and at its direct fields, so both "level_41" and an object
        // with the alias "level_41" go as a whole. What lies deeper is judged when cut() gets
        // there.
        const auto isLeftOut = [](const Value& entry) {
            return isBehindTheEnd(entry.asText()) ||
                   std::ranges::any_of(entry.fields(), [](const auto& field) {
                       return isBehindTheEnd(field.second.asText());
                   });
        };
        // Starts with an empty list or object of the same kind and copies over what stays, so
        // nothing is removed from a container while it is being walked. A plain value is taken as
        // it is.
        Value part = whole.isList() ? Value::list() : whole.isObject() ? Value::object() : whole;
        for (const Value& item : whole.items()) {
            if (!isLeftOut(item)) part.push(cut(item));
        }
        for (const auto& [name, field] : whole.fields()) {
            // A field goes by its own name too, as an object may use the aliases for keys.
            if (!isBehindTheEnd(name) && !isLeftOut(field)) part.set(name, cut(field));
        }
        return part;
    }

    void write(const char* file, const Value& value) const { copy_.write(file, platform::toJson(value, 2)); }

    /// Of the earth, counted from 1.
    Value& episode(std::size_t number) {
        return rules_.edit("gameplay_map").edit("episodes").edit(number - 1);
    }

    // Each of the levels 41 to 43 needs an entry in the rules and a launcher in the settings of
    // the map. The launchers' names must match those in markers, where the numbers are written out
    // by hand.
    void addLevels(Value& episode, Value map) {
        for (int number = LAST_LEVEL + 1; number <= LAST_LEVEL + 3; ++number) {
            const std::string level = levelAlias(number);
            episode.edit("levels").push(Value::object({{"alias", level}}));
            map.set("launcher_" + std::to_string(number),
                    Value::object({{"type", "launcher"}, {"level", level}}));
        }
        // Has to come after the levels are added, because the first pieces are handed out to the
        // levels that the episode has by then.
        layPuzzle(episode, 0);
        write(("settings/map/" + episode.text("alias") + ".json").c_str(), map);
    }

    /// Each level brings a piece; the others lie there from the start, but for those that friends bring.
    static void layPuzzle(Value& episode, int piecesOfFriends) {
        // Emptied first, so that a puzzle can be laid again for another gate without doubling its
        // pieces.
        episode.set("puzzle_static", Value::list());
        for (int position = 1; position <= 24 - piecesOfFriends; ++position) {
            const Value piece = Value::object(
                {{"position", position}, {"alias", episode.text("alias") + "_" + std::to_string(position)}});
            const auto index = static_cast<std::size_t>(position - 1);
            // Position 1 belongs to the first level. An episode with three levels keeps positions
            // 1 to 3 with them, and 4 to 24 lie there from the start if friends bring none.
            if (index < episode["levels"].size()) {
                episode.edit("levels").edit(index).set("puzzle", piece);
            } else {
                episode.edit("puzzle_static").push(piece);
            }
        }
    }

    const std::string markers =
        "launcher_43  layout map/launcher  at 560,560\nlauncher_42  layout map/launcher  at 440,570\n"
        "launcher_41  layout map/launcher  at 330,580\n";
    const test::ContentCopy copy_;
    // Cut before the constructor's body runs; all later changes gather here until build() writes
    // them.
    Value rules_ = cut(contentFile(rulesFile));
};

// A kind of gate with the player's way through it. The ways are the JSON for the options of the
// lock, and piecesOfFriends has to equal the number of friends' entries in them.
struct Gate {
    const char *kind, *ways;
    int piecesOfFriends;
    std::function<void(Player&)> open;
};

// The sleep of 605 is a little longer than the interval of 600, so the gate has opened by itself
// when the player wakes.
const Gate gates[]{{"time", R"([{"type": "time", "object": {"interval": 600}}])", 0,
                    [](Player& player) { player.sleep(605); }},
                   {"coins", R"([{"type": "coins", "object": {"cost": 40}}])", 0,
                    [](Player& player) {
                        // A gate offers only its own way: here there is nobody to ask, and at the
                        // friends' gate below nothing to buy.
                        CHECK_FALSE(player.visible("btnAsk"));
                        player.tap("btnGet");
                    }},
                   {"friends",
                    R"([{"type": "friend", "object": {"position": 22, "alias": "episode_3_22", "order": 1}},
        {"type": "friend", "object": {"position": 23, "alias": "episode_3_23", "order": 2}},
        {"type": "friend", "object": {"position": 24, "alias": "episode_3_24", "order": 3}}])",
                    3, [](Player& player) {
                        CHECK_FALSE(player.visible("btnGet"));
                        const Value friends = Value::list({"owl", "hen", "duck"});
                        // The same three helpers go into the saved state and into the data that is
                        // handed over, one for each piece still open.
                        player.state().helpers = {"owl", "hen", "duck"};
                        transferData(Value::object({{"ep_unlock", Value::object({{"helpers", friends}})}}));
                    }}};

/// By the rules alone, without a screen.
template <class Request = RequestLevelComplete>
void win(const std::string& alias) {
    // The type of the request tells the earth from the moon; without one it is a level of the
    // earth.
    sendRequest<Request>({.data = Value::object({{"alias", alias}, {"score", 50'000}, {"sc", 3}})});
}

// Begins at the level that is open now, so one that was just played is not won twice: after level
// 41 and with 43 as the last, it wins 42 and 43. The restart lets the screens be built from the
// new progress, since these wins pass them by.
void winUpTo(Player& player, int last) {
    for (int number = aliasNumber(player.state().curentOpenLevelAlias); number <= last; ++number)
        win("level_" + std::to_string(number));
    player.restart();
}

/// The last levels that there were, and all before them.
void hasFinished(LocalState& state) {
    // A player saved at level 40 has it open but not won; only a score makes it finished.
    state.setLevelScore("level_40", 50'000);
    state.moonResults["moon_5"] = 50'000;
}

}  // namespace

TEST_CASE("levels that are added behind the last one open for everybody") {
    World world;
    world.growInside();
    CHECK(world.build() == "");

    // One player who had finished everything, one who stands before the last levels, and one near
    // the start. All of them must arrive at the same place.
    const Saved players[]{{.level = 40, .moonLevel = 5, .also = hasFinished, .content = world.built()},
                          {.level = 40, .moonLevel = 5, .content = world.built()},
                          {.level = 2, .content = world.built()}};
    for (const Saved& saved : players) {
        CAPTURE(saved.level);
        Player player(saved);
        if (saved.also) {
            // Nothing is won here: the added moon level has to be open as soon as the saved state
            // is loaded.
            CHECK(player.state().curentOpenMoonLevelAlias == "moon_6");
        } else {
            winUpTo(player, 40);
            for (int number = aliasNumber(player.state().curentOpenMoonLevelAlias); number <= 5; ++number)
                win<RequestCompleteMoonLevel>("moon_" + std::to_string(number));
        }
        CHECK(reachedLevelOrder() == 41);
        CHECK(player.text("numbersLvls_4").starts_with("Coming soon"));
        player.tap("episode_3");
        player.tap("launcher_41");
        startLevel(player, "level_41");
        winLevel(player);
        winUpTo(player, 43);
        CHECK(player.state().levelScore("level_43") > 0);

        flyToMoon(player);
        player.tap("moon_6");
        startLevel(player, "moon_6");
        winLevel(player);
        CHECK(player.state().curentOpenMoonLevelAlias == "moon_7");
    }
}

TEST_CASE("an added episode is reached through a gate of each kind, also after a restart") {
    World world;
    world.addEpisode();
    for (const Gate& gate : gates) {
        CAPTURE(gate.kind);
        world.closeGate(gate.ways, gate.piecesOfFriends);
        CHECK(world.build() == "");

        Player player({.level = 40, .content = world.built()});
        startLevel(player, "level_40");
        winLevel(player);
        // Restarts before the gate has been dealt with, so its window has to come back from the
        // saved state alone.
        player.restart();
        player.waitFor<Puzzle2Mediator>();
        player.wait(1);
        player.picture(std::string("growth-gate-") + gate.kind);
        gate.open(player);
        CHECK(player.waitFor<Puzzle3Mediator>().episodeAlias() == "episode_3");
        player.tap("btnClose");
        player.tap("episode_4");
        player.tap("launcher_41");
        startLevel(player, "level_41");
        winLevel(player);
        winUpTo(player, 43);
        CHECK(player.state().levelScore("level_43") > 0);
    }

    // The gate closes with a win: whoever had finished before it was there walks on.
    Player player({.level = 40, .also = hasFinished, .content = world.built()});
    // The world still has the last gate of the loop, the one for friends, but no window is
    // answered here before the next episode is tapped.
    player.wait(8);
    player.picture("growth-awake");
    player.tap("episode_4");
    player.tap("launcher_41");
}

TEST_CASE("a gate behind the first episode brings the player to the planet, also after a restart") {
    const test::ContentCopy copy;
    // The text that is sought spans a line break, so it has to match the file's own layout; the
    // lock goes in between the alias and the levels.
    copy.change(rulesFile, R"("alias": "episode_1",
                "levels")",
                R"("alias": "episode_1", "locked": {"options": [{"type": "coins", "object": {"cost": 40}}]},
                "levels")");
    const std::string hero = "    activLoc2 ", planet = "layouts/planets/meadow/planet.layout";
    // The planet gets a place for the gate's puzzle. The line that was found is written again
    // behind it, as it would otherwise be lost.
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
