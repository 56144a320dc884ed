/*
 * Keeps the player's progress and looks up the rules that it depends on. Lookups search the loose
 * data in `cms` and return references into it, or an unset value when nothing fits, so callers
 * test with `isSet`. The open level and its episode are stored side by side, for the world and for
 * the moon, and are moved together by `openLevel` and `openMoonLevel`; the gate and lock methods
 * go through these. The `toValue` functions at the end turn the records into loose data.
 */
#include "game/httpProtocol/local_state.h"

#include <algorithm>
#include <charconv>

#include "game/lookup.h"
#include "platform/core/clock.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;
using tarvex::log;

namespace {

// Lookups return references, so "not found" needs an object that outlives the call.
const Value absent;

int countLevels(const Value& episodes) {
    std::size_t count = 0;
    for (const Value& episode : episodes.items()) count += episode["levels"].size();
    return static_cast<int>(count);
}

/// The place of the world's episode that holds the level; behind the last when none does.
std::size_t placeOfEpisode(const Value& episodes, std::string_view level) {
    const auto found = std::ranges::find_if(
        episodes.items(), [&](const Value& episode) { return findEntry(episode["levels"], level).isSet(); });
    return static_cast<std::size_t>(found - episodes.items().begin());
}

}  // namespace

// Reads the digits behind the last underscore: "level_12" gives 12, and so does a plain "12",
// because `rfind` finding nothing wraps to 0 when 1 is added. No digits, a negative number or one
// too large for an int give 0, which callers can take as "no level", since levels count from 1.
int aliasNumber(std::string_view alias) {
    alias.remove_prefix(alias.rfind('_') + 1);
    int number = 0;
    std::from_chars(alias.data(), alias.data() + alias.size(), number);
    return std::max(number, 0);
}

std::string levelAlias(int number) { return "level_" + std::to_string(number); }

std::string moonLevelAlias(int number) { return "moon_" + std::to_string(number); }

std::string storeNameOf(std::string_view rotatedOffer) { return "zq_" + std::string(rotatedOffer); }

// The first match wins. Entries whose `key` is not a text are passed over before `asText` is
// asked. The result points into `list` and must not be used after that has gone or changed.
const Value& findEntry(const Value& list, std::string_view text, std::string_view key) {
    for (const Value& entry : list.items()) {
        if (entry[key].isText() && entry[key].asText() == text) return entry;
    }
    return absent;
}

// Needs `cms` in place, since the starting level, lives and coins come from it; without them the
// level is "level_1" and the lives are LIVE_MAX_COUNT. Fields that are not named here keep their
// values.
void LocalState::begin(TimeStamp now) {
    const Value& init = cms["game_config"]["init"];
    firstAuthTimeStamp = now;
    curentOpenLevelAlias = init.text("level", "level_1");
    lives = balloons = init.integer("lives", LIVE_MAX_COUNT);
    coins = init.integer("coins");
    tutorials.clear();
    feather = 0;
    fortunaSpins = 1;
    curentWorldEpisode = "episode_1";
    curentMoonEpisode = "moon_episode_1";
    flagInGameActiveEarth = false;
}

void LocalState::clearData() {
    // A field survives only if it is copied here, so a new one that belongs to the device and not
    // to the player must be added to this list.
    LocalState empty;
    empty.cms = cms;
    empty.deviceId = deviceId;
    empty.attributionValidated = attributionValidated;
    empty.creditedOrders = creditedOrders;  // an order is paid out once on a device, whoever plays
    empty.ignorRebootStatus = ignorRebootStatus;
    empty.activeRotations = activeRotations;
    empty.moonStars = moonStars;
    empty.offlineEventData = Value::object();
    empty.offlineEventReward = Value::list();
    *this = std::move(empty);
}

// ---- The rules data ----

const Value& LocalState::getWorldEpisodeData(std::string_view aliasLevel) const {
    // For a level that no episode holds, the place is one behind the last, and the result is what
    // `at` gives there; `passGate` relies on that being unset.
    const Value& episodes = cms["gameplay_map"]["episodes"];
    return episodes.at(placeOfEpisode(episodes, aliasLevel));
}

const Value& LocalState::getNextWorldEpisodeData(std::string_view aliasLevel) const {
    const Value& episodes = cms["gameplay_map"]["episodes"];
    // With three episodes, a level of the second one has place 1 and gives the entry at 2; a level
    // of the third asks for 3, behind the end.
    return episodes.at(placeOfEpisode(episodes, aliasLevel) + 1);
}

const Value& LocalState::getMoonEpisodeData(std::string_view aliasLevel) const {
    for (const Value& episode : cms["moon_data"]["locations"].items()) {
        // Levels on the moon are plain texts, while those of the world are entries with an alias,
        // so `findEntry` does not serve here.
        for (const Value& level : episode["levels"].items()) {
            if (level.asText() == aliasLevel) return episode;
        }
    }
    return absent;
}

int LocalState::worldLevelCount() const { return countLevels(cms["gameplay_map"]["episodes"]); }

int LocalState::moonLevelCount() const { return countLevels(cms["moon_data"]["locations"]); }

void LocalState::openLevel(int number) {
    // The alias comes first, as the episode is looked up by it. Whether the level exists is not
    // checked here; `passGate` asks before it calls.
    curentOpenLevelAlias = levelAlias(number);
    curentWorldEpisode = getWorldEpisodeData(curentOpenLevelAlias).text("alias");
}

void LocalState::openMoonLevel(int number) {
    curentOpenMoonLevelAlias = moonLevelAlias(number);
    curentMoonEpisode = getMoonEpisodeData(curentOpenMoonLevelAlias).text("alias");
}

// `won` is the number of the level just won. After 10 the candidate is "moon_11": if its episode
// has a lock and is not the current one, only the episode's alias is noted and the open level
// stays. Otherwise the level opens and any noted lock is cleared. Past the last level nothing
// changes.
void LocalState::leadOnMoon(int won) {
    const Value& episode = getMoonEpisodeData(moonLevelAlias(won + 1));
    if (!episode.isSet()) return;
    const std::string alias = episode.text("alias");
    const bool shut = episode.has("lock") && alias != curentMoonEpisode;
    lockedMoonEpisode = shut ? alias : "";
    if (!shut) openMoonLevel(won + 1);
}

void LocalState::passMoonLock() {
    lockedMoonEpisode.clear();
    // Opening the level makes its episode the current one, so `leadOnMoon` no longer takes it for
    // shut. The limit keeps the player on the last level: with 30 levels, 30 leads to 30 and not
    // to 31.
    openMoonLevel(std::min(aliasNumber(curentOpenMoonLevelAlias) + 1, moonLevelCount()));
}

Value LocalState::bankEntries(std::string_view category) const {
    for (const Value& group : cms["bank"]["groups"].items()) {
        // Both ends belong to the range: 5 to 10 holds 5 and 10. Where ranges touch, the first
        // group of the category wins.
        const bool his =
            group.number("spent_min") <= userPaymentGroup && userPaymentGroup <= group.number("spent_max");
        if (!his || group.text("category") != category) continue;
        // A copy, so that adding the group's entries leaves the rules alone. The entries common to
        // all groups come first. Without a fitting group the caller gets an unset value, not the
        // common entries.
        Value entries = cms["bank"]["entries"].items();
        for (const Value& entry : group["entries"].items()) entries.push(entry);
        return entries;
    }
    return {};
}

// ---- Results in the world ----

int LocalState::levelScore(std::string_view alias) const {
    const LevelScore* const result = findBy(levelResults, &LevelScore::alias, alias);
    return result ? result->score : 0;
}

int LocalState::starsOf(std::string_view alias) const {
    const LevelStars* const stars = findBy(levelStars, &LevelStars::alias, alias);
    return stars ? stars->star : 0;
}

// The place in the list is the level's number less one. "level_5" put into an empty list makes it
// five long, fills index 4 and leaves four records with an empty alias. The upper limit keeps a
// wild number from claiming memory for it. The new score replaces the old one even when it is
// lower.
void LocalState::setLevelScore(std::string_view alias, int score) {
    constexpr std::size_t mostLevels = 100'000;
    const auto number = static_cast<std::size_t>(aliasNumber(alias));
    if (number == 0 || number > mostLevels) return;
    if (levelResults.size() < number) levelResults.resize(number);
    levelResults[number - 1] = {std::string(alias), score};
}

// Unlike the scores, stars are kept in the order of their first coming, without gaps. A lower
// number replaces a higher one, so a caller that wants the best must compare first.
void LocalState::setStars(std::string_view alias, int star) {
    const auto found = std::ranges::find(levelStars, alias, &LevelStars::alias);
    if (found == levelStars.end()) {
        levelStars.push_back({std::string(alias), star});
    } else {
        found->star = star;
    }
}

bool LocalState::standsAtGate() const {
    const Value& episode = getWorldEpisodeData(curentOpenLevelAlias);
    // The test for the last level comes after the one for the locked episode: by then the episode
    // is known to hold the open level, so its list has at least one entry and the index cannot run
    // below zero.
    const Value& levels = episode["levels"];
    return !lockedEpisodeAlias.empty() && episode.text("alias") == lockedEpisodeAlias &&
           levels.at(levels.size() - 1).text("alias") == curentOpenLevelAlias;
}

void LocalState::passGate() {
    // Must come before `clearGate`, which empties the alias. On the last level of the world the
    // gate is cleared all the same, but the open level stays.
    openedGate = lockedEpisodeAlias;
    clearGate();
    const int next = aliasNumber(curentOpenLevelAlias) + 1;
    if (getWorldEpisodeData(levelAlias(next)).isSet()) openLevel(next);
}

// These four describe one gate and are only meaningful together. `openedGate` is left alone, as
// `passGate` has just set it.
void LocalState::clearGate() {
    lockedEpisodeAlias.clear();
    unlockEpisodeTimeCont = 0;
    unlockEpisodeTimeStamp = 0;
    helpers.clear();
}

// ---- Daily tasks and the event ----

void LocalState::questSetProgress(std::string_view character, int count) {
    // There is no stop at the first match: every task with this character gets the count, which
    // replaces the old progress and is not added to it.
    for (std::size_t i = 0; i < dailyQuestsArray.size(); ++i) {
        if (dailyQuestsArray.at(i).text("cha") == character) dailyQuestsArray.edit(i).set("progress", count);
    }
}

void LocalState::questSetCooldownById(int id, double count) {
    for (std::size_t i = 0; i < dailyQuestsArray.size(); ++i) {
        if (dailyQuestsArray.at(i)["id"] == Value(id)) dailyQuestsArray.edit(i).set("cooldown", count);
    }
}

Value LocalState::getRewardsDQ(int idTask, Value data) {
    for (const Value& task : dailyQuestsArray.items()) {
        // Only the first reward of a task counts. A task without one is skipped, and if no other
        // fits, `data` goes back unchanged and nothing is credited.
        const Value& reward = task["reward"].at(0);
        if (task["id"] != Value(idTask) || !reward.isSet()) continue;
        data.set("rewards", credit(Value::list({reward})));
        break;
    }
    return data;
}

// ---- Rewarded videos ----

const Value& LocalState::placement(std::string_view alias) const {
    return findEntry(cms["game_config"]["advertisingData"]["events"], alias);
}

// The pointer leads into a vector, so it must not be kept across `actualizationAdvData`, which may
// add entries and move them.
LocalState::VideoViews* LocalState::getAdbEventByAlias(std::string_view alias) {
    return findBy(advOfflineArray, &VideoViews::alias, alias);
}

bool LocalState::checkActiveByAlias(std::string_view alias) const {
    const VideoViews* const views = findBy(advOfflineArray, &VideoViews::alias, alias);
    return views && views->countUse > 0;
}

void LocalState::reduceAdvData(std::string_view alias) {
    VideoViews* const views = getAdbEventByAlias(alias);
    if (!views) return;
    if (views->countUse > 0) {
        --views->countUse;
        // A wait that is already running is not started again. With 3 views and a time of 600, the
        // first view leaves 2 and sets the ticker to 600; a second one soon after leaves 1 and
        // lets the ticker be.
        if (views->ticker == 0) {
            views->isReloading = true;
            views->ticker = placement(alias).integer("time");
        }
    }
    log::logch(tarvex::LogChannel::ADVERTISING, " ticker ", alias, " : ", views->ticker);
}

void LocalState::actualizationAdvData() {
    for (const Value& event : cms["game_config"]["advertisingData"]["events"].items()) {
        // Only placements not yet known are added with their full count, so views already used
        // stay used. They are added before the waits are counted, so that the list is complete by
        // then.
        if (!getAdbEventByAlias(event.text("alias")))
            advOfflineArray.push_back({.alias = event.text("alias"), .countUse = event.integer("count")});
    }
    countVideosAway(platform::Clock::epochMs());
}

// ---- The records as loose data ----

Value toValue(const LocalState::Item& item) {
    return Value::object({{"alias", item.alias}, {"count", item.count}});
}

Value toValue(const LocalState::LevelScore& result) {
    // An empty alias marks a gap left by `setLevelScore`. Writing null instead of leaving it out
    // keeps each later score at its level's number less one.
    if (result.alias.empty()) return nullptr;
    return Value::object({{"alias", result.alias}, {"score", result.score}});
}

Value toValue(const LocalState::LevelStars& stars) {
    return Value::object({{"alias", stars.alias}, {"star", stars.star}});
}

Value toValue(const LocalState::BonusLevel& level) {
    return Value::object({{"alias", level.alias}, {"done", level.done}});
}

Value toValue(const LocalState::Rotation& rotation) {
    return Value::object(
        {{"alias", rotation.alias}, {"index", rotation.index}, {"timeStamp", rotation.timeStamp}});
}

Value toValue(const LocalState::VideoViews& views) {
    return Value::object({{"alias", views.alias},
                          {"countUse", views.countUse},
                          {"ticker", views.ticker},
                          {"isReloading", views.isReloading}});
}

Value toValue(const std::optional<LocalState::DailyGift>& gift) {
    if (!gift) return nullptr;
    Value value = Value::object({{"day", gift->day}, {"status", gift->status}});
    if (gift->date > 0) value.set("date", gift->date);
    return value;
}

static Value toValue(const LocalState::GrowingSet& set) {
    Value value = Value::object({{"count", set.count}, {"since", set.since}});
    // Left out when it is not known, which differs from 0: that says there is no unlimited time.
    if (set.unlimitedUntil) value.set("unlimited_until", *set.unlimitedUntil);
    return value;
}

Value toValue(const LocalState::Push& push) {
    const LocalState::Goods& its = push.goods;
    // Items become an object from alias to count, so of two with the same alias the later one
    // stays. The gate is a list read by position: episode, opening time, helpers.
    Value items = Value::object();
    for (const LocalState::Item& item : its.items) items.set(item.alias, item.count);
    Value goods =
        Value::object({{"feather", its.feather},
                       {"fortuna_spins", its.fortunaSpins},
                       {"items", items},
                       {"lang", its.lang},
                       {"lives", toValue(its.lives)},
                       {"balloons", toValue(its.balloons)},
                       {"gate", Value::list({its.gate.episode, its.gate.opens, toValue(its.gate.helpers)})}});
    // Without this key nobody knows which repairs the server had heard of, and the merge then
    // gives back no feathers for repairs paid twice.
    if (its.repairs) goods.set("repairs", toValue(*its.repairs));
    return Value::object({{"number", push.number}, {"goods", goods}});
}

Value toValue(const std::map<std::string, int, std::less<>>& scores) {
    Value object = Value::object();
    for (const auto& [alias, score] : scores) object.set(alias, score);
    return object;
}

}  // namespace game
