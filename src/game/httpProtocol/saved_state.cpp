/*
 * Turns the player's state into the flat object that lies on the device, and back. Both directions
 * walk the rows of `stateFields`, and the type of each field picks the `readField` overload that
 * checks its value. Reading does more than copy: it replaces level names that the rules data does
 * not know, settles a level that was left, and then counts the time away. One wrong value is
 * logged and costs its own field, not the whole state. The buffer of level results shares the same
 * object under two keys of its own.
 */
#include "game/httpProtocol/saved_state.h"

#include <algorithm>
#include <cmath>

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/state_fields.h"
#include "platform/core/clock.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;

namespace {

constexpr double largestCount = 1e9;
constexpr double latestDate = 1e14;  // in the year 5138

constexpr std::string_view LEVELS_PROGRESS = "levelsProgressBuffer";
constexpr std::string_view MOON_LEVELS_PROGRESS = "moonLevelsProgressBuffer";

// NaN has to be caught first, because `clamp` would hand it through: its comparisons with NaN are
// all false.
double within(const Value& value, double most) {
    const double number = value.asNumber();
    return std::isnan(number) ? 0 : std::clamp(number, 0.0, most);
}

// The clamp comes before the cast, since casting a double that an int cannot hold is undefined.
// 5e12 becomes 1,000,000,000, and 3.7 becomes 3.
int countOf(const Value& value, double most = largestCount) { return static_cast<int>(within(value, most)); }

/// Takes the entries that have an alias.
template <class Record, class Read>
bool readRecords(const Value& list, std::vector<Record>& records, Read read) {
    // The old records are cleared only once the value is known to be a list, so a wrong value
    // costs nothing. From then on the new list replaces the old one entirely.
    if (!list.isList()) return false;
    records.clear();
    for (const Value& entry : list.items()) {
        const std::string alias = entry.text("alias");
        if (!alias.empty()) records.push_back(read(alias, entry));
    }
    return true;
}

}  // namespace

// The fields that only the file has; those that a server may name too follow at the end.

static bool readField(const Value& value, Value& field) {
    // A null field has no kind to compare with and takes any list or object. Once it holds
    // something, only the same kind will do.
    const bool fits = field.isNull() ? value.isList() || value.isObject() : value.kind() == field.kind();
    if (fits) field = value;
    return fits;
}

static bool readField(const Value& value, std::vector<int>& field) {
    if (!value.isList()) return false;
    field.clear();
    for (const Value& id : value.items()) {
        if (id.isNumber()) field.push_back(id.asInt());
    }
    return true;
}

// The day and the status come from the new value in one step; a date that does not fit leaves the
// field's own default.
static bool readField(const Value& value, std::optional<LocalState::DailyGift>& field) {
    if (value.isObject()) {
        field = {countOf(value["day"]), value.flag("status")};
        readField(value["date"], field->date);
    }
    return value.isObject();
}

static bool readField(const Value& value, std::vector<LocalState::Rotation>& field) {
    return readRecords(value, field, [](const std::string& alias, const Value& entry) {
        // This moment is in seconds, while `latestDate` is in milliseconds.
        const auto end = static_cast<std::int64_t>(within(entry["timeStamp"], latestDate / 1000));
        return LocalState::Rotation{alias, countOf(entry["index"]), end};
    });
}

static bool readField(const Value& value, std::vector<LocalState::VideoViews>& field) {
    return readRecords(value, field, [](const std::string& alias, const Value& entry) {
        return LocalState::VideoViews{alias, countOf(entry["countUse"]), countOf(entry["ticker"]),
                                      entry.flag("isReloading")};
    });
}

/// Lives or balloons. Older files hold one number for a set: of a full one the count, of any other the moment
/// when it will be full.
static LocalState::GrowingSet readSet(const Value& value, TimeStamp toldAt) {
    constexpr int full = LocalState::LIVE_MAX_COUNT;
    constexpr TimeStamp timeOfALife = TimeStamp{LocalState::LIVE_RESTORE_TIME} * 1000;
    // The present form is an object with these keys. The single number of an older file is dealt
    // with below and then replaces what was read here.
    LocalState::GrowingSet set{countOf(value["count"])};
    readField(value["since"], set.since);
    if (TimeStamp until = 0; readField(value["unlimited_until"], until)) set.unlimitedUntil = until;
    if (TimeStamp figure = 0; readField(value, figure)) {
        // Size tells the two meanings apart: a count is far below the milliseconds that one life
        // takes, and a moment counted from 1970 is far above them.
        const bool isCount = figure < timeOfALife;
        if (isCount) return {static_cast<int>(figure)};
        // How long the set still had to grow when the number was written. A moment already past
        // means a full set, and one too far ahead means an empty one.
        const TimeStamp wait = std::clamp<TimeStamp>(figure - toldAt, 0, full * timeOfALife);
        // Rounded up, because a life that has only partly grown is still missing. If a life took
        // 1,000 ms, a wait of 2,500 would give 3,499 / 1,000 = 3 missing lives.
        const TimeStamp missing = (wait + timeOfALife - 1) / timeOfALife;
        // The second value is the moment when the life now growing began. In the same example it
        // is 2,500 - 3,000, so 500 ms before `toldAt`: that life is half grown.
        set = {full - static_cast<int>(missing), toldAt + wait - missing * timeOfALife};
    }
    return set;
}

static bool readField(const Value& value, std::vector<LocalState::Push>& field) {
    if (!value.isList()) return false;
    field.clear();
    for (const Value& entry : value.items()) {
        const Value &goods = entry["goods"], &gate = goods["gate"];
        // A snapshot without goods is left out, and the others are still read.
        if (!goods.isObject()) continue;
        LocalState::Push push;
        readField(entry["number"], push.number);
        // The number of a push also serves as the moment it was made, from which the sets of older
        // files are reckoned. Without one, the present has to do.
        const TimeStamp toldAt = push.number > 0 ? push.number : platform::Clock::epochMs();
        LocalState::Goods& its = push.goods;
        readField(goods["feather"], its.feather);
        readField(goods["fortuna_spins"], its.fortunaSpins);
        // Here the boosters are an object of alias and count, not a list of records as in the
        // state itself.
        for (const auto& [alias, count] : goods["items"].fields())
            its.items.push_back({alias, countOf(count)});
        its.lives = readSet(goods["lives"], toldAt);
        its.balloons = readSet(goods["balloons"], toldAt);
        if (LocalState::Aliases repairs; readField(goods["repairs"], repairs)) its.repairs = repairs;
        // The gate is a list whose places have fixed meanings: the episode, then the opening, then
        // the helpers.
        readField(gate.at(0), its.gate.episode);
        readField(gate.at(1), its.gate.opens);
        readField(gate.at(2), its.gate.helpers);
        readField(goods["lang"], its.lang);
        field.push_back(std::move(push));
    }
    return true;
}

namespace {

void readResults(const Value& list, ProgressBuffer::Results& results) {
    readRecords(list, results, [](const std::string& alias, const Value& entry) {
        return ProgressBuffer::Result{alias, countOf(entry["score"]),
                                      countOf(entry["star"], LocalState::ALL_STARS)};
    });
}

/// The number of the known level that is nearest to this one, or else to the results.
int nearestLevel(std::string_view alias, std::size_t won, int count) {
    // The number in the alias comes first; without one, it is the level after those won. With 100
    // levels, number 140 gives 100, and 37 results without a number give 38. The count must be at
    // least 1, or `clamp` would get a range turned upside down; both callers check that.
    const int number = aliasNumber(alias);
    return std::clamp(number > 0 ? number : static_cast<int>(won) + 1, 1, count);
}

// Levels come before episodes, because an unknown episode is looked up from the open level, which
// must be a known one by then. When the rules data has no levels there is nothing to compare with,
// and the names stay as they are.
void repairLevels(LocalState& state) {
    const int inWorld = state.worldLevelCount();
    if (inWorld > 0 && !state.getWorldEpisodeData(state.curentOpenLevelAlias).isSet()) {
        tarvex::log::warning("The saved state names an unknown level: ", state.curentOpenLevelAlias);
        state.openLevel(nearestLevel(state.curentOpenLevelAlias, state.levelResults.size(), inWorld));
    }
    if (!findEntry(state.cms["gameplay_map"]["episodes"], state.curentWorldEpisode).isSet() && inWorld > 0) {
        state.curentWorldEpisode = state.getWorldEpisodeData(state.curentOpenLevelAlias).text("alias");
    }

    const int onMoon = state.moonLevelCount();
    if (onMoon > 0 && !state.getMoonEpisodeData(state.curentOpenMoonLevelAlias).isSet()) {
        tarvex::log::warning("The saved state names an unknown level: ", state.curentOpenMoonLevelAlias);
        state.openMoonLevel(nearestLevel(state.curentOpenMoonLevelAlias, state.moonResults.size(), onMoon));
    }
    if (!findEntry(state.cms["moon_data"]["locations"], state.curentMoonEpisode).isSet() && onMoon > 0) {
        state.curentMoonEpisode = state.getMoonEpisodeData(state.curentOpenMoonLevelAlias).text("alias");
    }
}

}  // namespace

// Only the file gets the moments set below; the state itself stays unchanged.
Value SavedState::write(const LocalState& state, TimeStamp now) {
    Value file = Value::object();
    forEachField(state, [&](const auto& field, const auto& value) {
        if (!field.file.empty()) file.set(field.file, toValue(value));
    });
    // Tasks and videos count down while the game runs, so their time away begins now. Videos that have not
    // caught up yet keep what they are owed.
    file.set("questsTimeStamp", now);
    if (state.lastOnlineTimeStamp == 0) file.set("lastOnlineTimeStamp", now);
    return file;
}

// Adds to an object that already holds the state. The two keys must stay different from the file
// names in `stateFields`, or one would overwrite the other.
void SavedState::write(const ProgressBuffer& buffer, Value& file) {
    file.set(LEVELS_PROGRESS, toValue(buffer.levelsProgress));
    file.set(MOON_LEVELS_PROGRESS, toValue(buffer.moonLevelsProgress));
}

void SavedState::read(const Value& file, LocalState& state, TimeStamp now) {
    // What belongs to the device is there also before anybody plays on it.
    readField(file["deviceId"], state.deviceId);
    readField(file["installValidation"], state.attributionValidated);
    readField(file["creditedOrders"], state.creditedOrders);
    // This is the file's name for `firstAuthTimeStamp`. Without it the rest of the file is ignored
    // and the state keeps the values it came with.
    if (file.number("authTimeStamp") >= 1) {
        forEachField(state, [&](const auto& field, auto& value) {
            // `readField` is false for a missing value too; only one that is there but does not
            // fit is worth a warning.
            if (!field.file.empty() && !readField(file[field.file], value) && file[field.file].isSet())
                tarvex::log::warning("The saved state has a wrong value at ", field.file);
        });
        repairLevels(state);
        // `questsTimeStamp` is when the file was written, so the level is settled as of that
        // moment, before the time away is counted. If the clock has been put back since, the
        // moment would lie ahead, and `min` brings it to now.
        if (state.questsTimeStamp > 0) state.payForLeftLevel(std::min(state.questsTimeStamp, now));
        state.catchUp(now);
        state.countTasksAway(now);
    }
    // Runs for a new device as well, after any time away has been counted.
    state.turnOffers(now);
}

void SavedState::read(const Value& file, ProgressBuffer& buffer) {
    readResults(file[LEVELS_PROGRESS], buffer.levelsProgress);
    readResults(file[MOON_LEVELS_PROGRESS], buffer.moonLevelsProgress);
}

bool readField(const Value& value, bool& field) {
    field = value.asFlag(field);
    return value.isFlag();
}

bool readField(const Value& value, int& field) {
    if (value.isNumber()) field = countOf(value);
    return value.isNumber();
}

bool readField(const Value& value, double& field) {
    if (value.isNumber()) field = within(value, largestCount);
    return value.isNumber();
}

bool readField(const Value& value, TimeStamp& field) {
    if (value.isNumber()) field = static_cast<TimeStamp>(within(value, latestDate));
    return value.isNumber();
}

bool readField(const Value& value, std::string& field) {
    if (value.isText()) field = value.asText();
    return value.isText();
}

// The number 123 and the text "123" end as the same alias; entries of other kinds are left out.
bool readField(const Value& value, LocalState::Aliases& field) {
    if (!value.isList()) return false;
    field.clear();
    for (const Value& alias : value.items()) {
        if (alias.isText() || alias.isNumber()) field.push_back(tarvex::toText(alias));  // ids come as both
    }
    return true;
}

bool readField(const Value& value, std::vector<LocalState::Item>& field) {
    return readRecords(value, field, [](const std::string& alias, const Value& entry) {
        return LocalState::Item{alias, countOf(entry["count"])};
    });
}

// Unlike lists that go through `readRecords`, this one keeps entries without an alias, so its
// length and order stay those of the value.
bool readField(const Value& value, std::vector<LocalState::LevelScore>& field) {
    if (!value.isList()) return false;
    field.clear();
    for (const Value& entry : value.items()) field.push_back({entry.text("alias"), countOf(entry["score"])});
    return true;
}

bool readField(const Value& value, std::vector<LocalState::LevelStars>& field) {
    return readRecords(value, field, [](const std::string& alias, const Value& entry) {
        return LocalState::LevelStars{alias, countOf(entry["star"], LocalState::ALL_STARS)};
    });
}

// `done` is held to 0 or 1.
bool readField(const Value& value, std::vector<LocalState::BonusLevel>& field) {
    return readRecords(value, field, [](const std::string& alias, const Value& entry) {
        return LocalState::BonusLevel{alias, countOf(entry["done"], 1)};
    });
}

bool readField(const Value& value, std::map<std::string, int, std::less<>>& field) {
    if (!value.isObject()) return false;
    field.clear();
    for (const auto& [alias, score] : value.fields()) field[alias] = countOf(score);
    return true;
}

}  // namespace game
