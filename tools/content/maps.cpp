/*
 * Compares the settings of the maps, continents and moon with the built layouts and the game's
 * rules, and collects a complaint for each thing that does not match. checkMaps starts
 * MapsCheck::run, which goes through the episodes first, then the continents and the moon. The
 * episodes have to come first, because that pass notes which of them lie behind a gate and the
 * continents need to know. A complaint does not stop the run, so one pass can report many.
 * faultOfScript, which judges an element's animation script, can also be called from outside.
 */
#include "content/maps.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

#include "content/data.h"

namespace content {

using platform::Value;

namespace {

constexpr const char* commonFile = "settings/map/common.json";
constexpr const char* continentsFile = "settings/lobby.json";

// Members that a script may set to a number or a flag.
const std::set<std::string, std::less<>> fields{
    "x",     "y",       "pivotX",       "pivotY",    "scaleX",       "scaleY", "scale",
    "alpha", "width",   "height",       "rotation",  "visible",      "color",  "fps",
    "loop",  "playing", "currentFrame", "touchable", "useHandCursor"};
// Methods that a script may call; the value is then a list, which sets a call apart from a plain
// field.
const std::set<std::string, std::less<>> operations{
    "play",        "stop",           "pause",     "reverseFrames",
    "goTo",        "playLabel",      "gotoLabel", "removeFromParent",
    "setInnerFPS", "syncInnerClips", "dispose"};

// Returns the first fault, or an empty string when there is none. {"x": 10} is fine anywhere,
// {"goTo": [5]} only when `atOnce` is true, and {"x": "left"} never, since a text is neither a
// number nor a flag.
std::string faultOfValues(const Value& values, bool atOnce) {
    for (const auto& [member, value] : values.fields()) {
        const bool sound = value.isList() ? atOnce && operations.contains(member)
                                          : fields.contains(member) && (value.isNumber() || value.isFlag());
        if (!sound) return "cannot do this with \"" + member + "\"";
    }
    return {};
}

class MapsCheck : SettingsCheck {
public:
    MapsCheck(const fs::path& source, const fs::path& built, std::vector<std::string>& mistakes)
        : SettingsCheck(source, mistakes), built_(built) {}

    void run() {
        const Value common = settings(commonFile), rules = settings("offline/cms.json");
        needLayouts(commonFile, {common["hero"].text("view"), common["raven"].text("view"),
                                 common["avatars"].text("player"), common["avatars"].text("friend")});
        // Whether the episode before this one has "locked". The gate stands after that episode, so
        // it is the next one that lies behind it: if the first of two is locked, only the second
        // goes into gated_.
        bool gateBefore = false;
        for (const Value& episode : rules["gameplay_map"]["episodes"].items()) {
            const std::string alias = episode.text("alias");
            // Exchanged before the `continue` below can skip the rest, so an episode without a map
            // still passes its gate on to the next.
            if (std::exchange(gateBefore, episode.has("locked"))) gated_.insert(alias);
            const Value& entry = common["episodes"][alias];
            const std::string layout = entry.text("composition"), file = entry.text("config");
            // Both files are read further down, so an episode that lacks either gets this one
            // complaint and no more checks.
            if (!fs::is_regular_file(built_ / layout) || !fs::is_regular_file(source_ / file)) {
                complain(commonFile, alias, "lacks its map or the settings of it");
                continue;
            }
            const Value children = readJson(built_ / layout, built_)["exemplars"];
            checkElements(file, children, episode);
            checkBelongings(alias);
            for (const std::string& name : actorsOf(alias, rules)) {
                if (!children.has(name)) complain(commonFile, alias, "has no \"" + name + "\" on its map");
            }
        }
        // The other direction: the loop above starts from the rules and would not notice an
        // episode that only the settings know.
        for (const auto& [alias, entry] : common["episodes"].fields()) {
            const auto isIt = [&](const Value& episode) { return episode.text("alias") == alias; };
            if (std::ranges::none_of(rules["gameplay_map"]["episodes"].items(), isIt))
                complain(commonFile, alias, "is not in \"gameplay_map\" of offline/cms.json");
        }
        checkContinents();
        checkMoon(rules["moon_data"]);
    }

private:
    // Links are relative to the built folder, so a layout has to be built before this check.
    void needLayouts(const std::string& file, std::initializer_list<std::string> links) {
        for (const std::string& link : links) {
            if (!fs::is_regular_file(built_ / link)) complain(file, link, "is no layout");
        }
    }

    // Elements and map must agree by name, and each level of the episode needs exactly one
    // "launcher". A "number" must name a level of the episode too, but does not count as its
    // marker.
    void checkElements(const std::string& file, const Value& children, const Value& episode) {
        std::map<std::string, int> markers;
        // Starts each level at 0, so that one without a launcher is reported as having 0 markers;
        // two launchers for one level give 2.
        for (const Value& level : episode["levels"].items()) markers[level.text("alias")] = 0;
        const Value elements = settings(file);
        for (const auto& [name, options] : elements.fields()) {
            const std::string type = options.text("type"), level = options.text("level");
            if (!children.has(name)) complain(file, name, "is not on the map");
            if (const std::string fault = faultOfScript(options); !fault.empty()) complain(file, name, fault);
            if (type != "launcher" && type != "number") continue;
            if (!markers.contains(level)) {
                complain(file, name, "stands for no level of " + episode.text("alias"));
            } else if (type == "launcher") {
                ++markers[level];
            }
        }
        for (const auto& [level, count] : markers) {
            if (count != 1) complain(file, level, "has " + std::to_string(count) + " markers");
        }
    }

    /// What the game finds by an episode's alias.
    void checkBelongings(const std::string& alias) {
        const auto need = [&](bool there, const std::string& what) {
            if (!there) complain(commonFile, alias, "lacks " + what);
        };
        const std::string ground = "kits/backgrounds/" + alias,
                          puzzle = "bitmaps/puzzles/puzzle_" + alias + ".jpg";
        need(fs::exists(built_ / "hbr" / (ground + ".hbr")), "the ground of its levels: " + ground + ".kit");
        need(fs::exists(built_ / puzzle), "the picture of its puzzle: " + puzzle + " in bitmaps.txt");

        const Value texts = readJson(built_ / "localization/en.json", built_);
        for (const std::string& key : {"map_lvl_" + alias, "puzzle_window_" + alias}) {
            // The key may lie in any group of the texts.
            need(
                std::ranges::any_of(texts.fields(), [&](const auto& group) { return group.second.has(key); }),
                "its name: " + key + " in texts/en.txt");
        }

        // Gathered over all continents; one that lists the episode is enough.
        bool placed = false;
        const Value continents = settings(continentsFile);
        for (const auto& [name, continent] : continents.fields())
            for (const Value& episode : continent["queue"].items()) placed |= episode.asText() == alias;
        need(placed, std::string("a place on a continent: ") + continentsFile);
    }

    // Scripts are checked for each continent, but only one with episodes in its "queue" needs a
    // planet layout with their parts.
    void checkContinents() {
        const std::string file = continentsFile;
        const Value entries = settings(file);
        for (const auto& [name, entry] : entries.fields()) {
            if (const std::string fault = faultOfScript(entry); !fault.empty()) complain(file, name, fault);
            if (entry["queue"].size() == 0) continue;
            const fs::path layout = built_ / "compositions/planets" / name / "planet.json";
            // Without the file an empty Value takes the place of the layout's children, and the
            // loop below still goes through the parts.
            const Value children =
                fs::is_regular_file(layout) ? readJson(layout, built_)["exemplars"] : Value();
            for (const Value& episode : entry["queue"].items()) {
                const std::string& alias = episode.asText();
                // What follows the last underscore: "episode_12" gives "12" and so the parts
                // "b12", "activLoc12" and "numbersLvls_12". Without an underscore rfind returns
                // npos, npos + 1 wraps to 0, and the whole alias is used.
                const std::string number = alias.substr(alias.rfind('_') + 1);
                std::vector<std::string> parts{alias, "b" + number, "activLoc" + number,
                                               "numbersLvls_" + number};
                // Relies on gated_, which the loop over the episodes in run has filled by now.
                if (gated_.contains(alias)) parts.push_back("puzzle_" + number);
                for (const std::string& part : parts) {
                    if (!children.has(part)) complain(file, name, "has no \"" + part + "\" in its layout");
                }
            }
        }
    }

    void checkMoon(const Value& rules) {
        const std::string common = "settings/moon/common.json";
        // The references point into `moon`, which therefore has to live as long as they are used.
        const Value moon = settings(common), &entries = moon["episodes"], &avatars = moon["avatars"];
        needLayouts(common, {moon.text("cloudsURN"), moon.text("heroURN"), moon.text("ravenURN"),
                             avatars.text("playerAvatarURN"), avatars.text("friendAvatarURN")});
        // The levels named by the elements of all locations. The relations can be checked only
        // after the last location, as a level's crow may stand in another one.
        std::set<std::string> crows;
        for (const Value& episode : rules["locations"].items()) {
            const std::string alias = episode.text("alias");
            const std::string layout = entries[alias].text("composition"),
                              file = entries[alias].text("config");
            if (!fs::is_regular_file(built_ / layout) || !fs::is_regular_file(source_ / file)) {
                complain(common, alias, "lacks its picture or the settings of it");
                // A location skipped here adds no crows, so levels whose crow stands in it are
                // complained about below as well.
                continue;
            }
            const Value children = readJson(built_ / layout, built_)["exemplars"], elements = settings(file);
            for (const Value& level : episode["levels"].items()) {
                if (!children.has(level.asText())) complain(common, alias, "has no marker " + level.asText());
            }
            for (const auto& [name, options] : elements.fields()) {
                if (!children.has(name)) complain(file, name, "is not on the moon");
                if (const std::string fault = faultOfScript(options); !fault.empty())
                    complain(file, name, fault);
                crows.insert(options.text("level"));
            }
        }
        for (const Value& relation : rules["levels_relations"].items()) {
            const std::string level = relation.text("moon_level");
            // "moon_1" is the one level that needs no crow.
            if (level != "moon_1" && !crows.contains(level)) complain(common, level, "has no crow before it");
        }
    }

    // The names that a map must have for its episode: two fixed ones, and the rest from the rules
    // for bonus levels, the repairs and the chicks.
    std::vector<std::string> actorsOf(const std::string& episode, const Value& rules) const {
        std::vector<std::string> names{"chest", "tucan"};
        for (const Value& bonus : rules["episode_bonus_levels"]["episodes"].items())
            if (bonus.text("alias") == episode) names.push_back("bonusLevel");
        const Value repairs = settings("settings/metaGame.json"), chicks = settings("settings/chicks.json");
        for (const Value& task : repairs["episodes"][episode]["quests"].items())
            names.push_back("meta_" + std::to_string(task.asInt()));
        for (const Value& brood : chicks["chicks"].items()) {
            if (brood.text("episode_alias") != episode) continue;
            // Only the number of entries in "after_level" matters, not what they say: three of
            // them ask for chick_0, chick_1 and chick_2.
            for (std::size_t i = 0; i < brood["after_level"].size(); ++i)
                names.push_back("chick_" + std::to_string(i));
        }
        return names;
    }

    const fs::path built_;
    std::set<std::string> gated_;  // the episodes behind a gate
};

}  // namespace

// Returns the first fault, or an empty string for a sound script. "start" applies at once and may
// call operations; a command may do so only when it has no duration. One command at least must
// take time, so an empty list of "commands" is a fault while a script without that member is not.
std::string faultOfScript(const Value& script) {
    if (std::string fault = faultOfValues(script["start"], true); !fault.empty()) return fault;
    bool takesTime = !script.has("commands");
    for (const Value& pack : script["commands"].items()) {
        // Either one number or a list of two. A list counts as timed when its sum is above 0, so
        // [0, 2] is timed and [0, 0] is not.
        const Value& duration = pack["duration"];
        const bool timed =
            duration.asNumber() > 0 || duration.at(0).asNumber() + duration.at(1).asNumber() > 0;
        if (std::string fault = faultOfValues(pack["to"], !timed); !fault.empty()) return fault;
        // A call of "play" counts as taking time even without a duration.
        takesTime |= timed || pack["to"].has("play");
    }
    return takesTime ? "" : "has commands of which none takes time";
}

void checkMaps(const fs::path& source, const fs::path& built, std::vector<std::string>& mistakes) {
    // Content without the common map settings has no maps to check and passes without a complaint.
    if (fs::exists(source / commonFile)) MapsCheck(source, built, mistakes).run();
}

}  // namespace content
