/*
 * Builds the episodes and levels of the earth and the moon from client state, then applies the
 * player's progress to them. The map is built once, while progress is merged into the same objects
 * with every state that brings it. All results go into the proxies, so the distributor itself
 * keeps nothing between calls. The order of steps matters: levels must exist before relations and
 * designs, and the earth's wins must be known before the moon is opened.
 */
#include "game/dataBase/progress/progress_distributor.h"

#include <algorithm>

#include "game/lookup.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::make;
using platform::Value;

void ProgressDistributor::parse(const Value& data) {
    const bool withMap = data["gameplay_map"].isObject();
    // A later state with a map does not rebuild it, so pointers to levels stay good; withMap still
    // makes applyProgress mark the whole way again.
    if (withMap && !root_.isInitialized_) build(data);
    if (data["progress"].isObject()) applyProgress(data["progress"], withMap);
}

// ---- The map ----

void ProgressDistributor::build(const Value& data) {
    // Relations look up levels of both locations, designs need the levels in place, and the
    // planets are sorted by the orders of episodes, so all of these follow the two builders. The
    // flag is set last, once everything stands.
    buildWorld(data["gameplay_map"]["episodes"], data["episode_bonus_levels"]["episodes"]);
    buildMoon(data["moon_data"]["locations"]);
    buildRelations(data["moon_data"]["levels_relations"]);
    world_.fillDesign();
    moon_.fillDesign();
    world_.sortPlanets();
    buildTestLevel();
    root_.isInitialized_ = true;
}

void ProgressDistributor::buildWorld(const Value& episodes, const Value& bonusLevels) {
    for (const Value& entry : episodes.items()) {
        EpisodeData& episode = addEpisode(world_, entry.text("alias"));
        // The planets were read when WorldProxy was registered, so the continent can be looked up
        // here, before they are sorted.
        episode.continent_ = world_.getPlanetByEpisode(episode.alias());
        for (const Value& level : entry["levels"].items()) addLevel(episode, level.text("alias"));
        // Runs after the ordinary levels are added, because addBonusLevel ignores an episode that
        // has none yet.
        for (const Value& bonus : bonusLevels.items()) {
            if (bonus.text("alias") == episode.alias()) addBonusLevel(episode, bonus.text("aliasLvl"));
        }
        if (entry["locked"].isObject()) episode.lock_ = readLock(entry["locked"]["options"]);
    }
}

void ProgressDistributor::buildMoon(const Value& locations) {
    for (const Value& entry : locations.items()) {
        EpisodeData& episode = addEpisode(moon_, entry.text("alias"));
        for (const Value& level : entry["levels"].items()) addLevel(episode, level.asText());
        moon_.treasures_.emplace(episode.alias(), entry["rewards"]);
    }
}

void ProgressDistributor::buildRelations(const Value& relations) {
    for (const Value& entry : relations.items()) {
        RelationData relation{world_.getLevelByAlias(entry.text("earth_level")),
                              moon_.getLevelByAlias(entry.text("moon_level"))};
        // A relation with one end missing is dropped, so the code that walks the relations can use
        // both pointers without a check.
        if (relation.worldLevel && relation.moonLevel) moon_.relations_.push_back(std::move(relation));
    }
    // getRelation and firstUnmetRelation rely on this ascending order to find the nearest and the
    // lowest gate.
    std::ranges::stable_sort(moon_.relations_, {},
                             [](const RelationData& each) { return each.moonLevel->order(); });
}

void ProgressDistributor::buildTestLevel() {
    EpisodeData* first = world_.getEpisodeByOrder(1);
    if (!first) return;
    // It borrows the first earth episode so that its location can be found, but it is not entered
    // in any list: it is reached through the root proxy by alias, and does not count among the
    // levels.
    root_.testLevel_ = make<LevelData>(std::string(ProgressProxy::TEST_LEVEL), *first);
    root_.testLevel_->state_ = LevelState::AVAILABLE;
    root_.testLevel_->order_ = root_.testLevel_->orderInEpisode_ = 1;
}

EpisodeData& ProgressDistributor::addEpisode(LocationProxyBase& location, std::string alias) {
    // A repeated alias continues the episode already there instead of making a second one.
    if (EpisodeData* known = location.getEpisodeByAlias(alias)) return *known;
    EpisodeData& episode = *location.episodes_.emplace_back(make<EpisodeData>(std::move(alias), location));
    // Read after the insertion, so the first episode gets 1, the next one 2.
    episode.order_ = location.episodesCount();
    return episode;
}

void ProgressDistributor::addLevel(EpisodeData& episode, const std::string& alias) {
    if (episode.getLevelByAlias(alias)) return;
    LocationProxyBase& location = *episode.locationProxy();
    const auto level = make<LevelData>(alias, episode);
    // The last level so far must be taken before the new one is pushed, or the level would become
    // its own neighbour. The list is the location's, so the links cross episodes: the first level
    // of episode 2 follows the last of episode 1.
    if (LevelData* before = location.getLevelByOrder(location.levelsCount())) {
        level->prev_ = before;
        before->next_ = level;
    }
    location.levels_.push_back(level);
    episode.levels_.push_back(level);
    episode.byAlias_[alias] = level;
    level->state_ = LevelState::NOT_AVAILABLE;
    // Both counts already include this level. The third level of an episode that follows ten
    // others gets order 13 and orderInEpisode 3.
    level->order_ = location.levelsCount();
    level->orderInEpisode_ = episode.levelsCount();
}

void ProgressDistributor::addBonusLevel(EpisodeData& episode, const std::string& alias) {
    if (episode.levels_.empty()) return;
    // Entered in byAlias_ alone: lookups by alias find it, while its order stays 0 and it has no
    // neighbours and no part in counts or star sums.
    const auto level = make<LevelData>(alias, episode);
    level->isBonus_ = true;
    episode.byAlias_[alias] = level;
}

LockData ProgressDistributor::readLock(const Value& options) {
    LockData lock;
    for (const Value& entry : options.items()) {
        const Value& object = entry["object"];
        // Order 0 is stored as -1, the default that getOption searches for; 2 stays 2.
        const int order = object.integer("order") == 0 ? -1 : object.integer("order");
        lock.options_[{entry.text("type"), order}] = {object.text("alias"), order, object.integer("cost"),
                                                      object.integer("interval")};
    }
    return lock;
}

// ---- The player's way ----

/// The earth comes first: what is passed there decides how far the moon opens.
void ProgressDistributor::applyProgress(const Value& progress, bool withMap) {
    // Permission is granted here and not taken back by a later state without the flag.
    if (progress.flag("permission")) root_.permissionToStart_ = true;

    const Value& inWorld = progress["world_progress"];
    moveInWorld(inWorld);
    if (withMap) markWay(world_);
    takeScores(world_, inWorld["score"]);
    takeFeathers(inWorld["level_feathers"]);

    const Value& onMoon = progress["moon_progress"];
    takeScores(moon_, onMoon["score"]);
    moveOnMoon(onMoon);
    if (withMap) markWay(moon_);
    catchUpOnMoon();

    takeFriends(progress["friends"]);
    lockEpisodes(world_);
    lockEpisodes(moon_);
}

void ProgressDistributor::moveInWorld(const Value& progress) {
    world_.setLastUnlockedLevelByOrder(progress.integer("level"));
    LevelData* level = world_.getLevelByAlias(progress.text("levelAlias"));
    // The alias, when it names an ordinary level, overrides the order set above. A bonus level has
    // order 0, and opening it would lose the player's place.
    if (level && !level->isBonus()) open(*level);
}

void ProgressDistributor::moveOnMoon(const Value& progress) {
    LevelData* level = moon_.getLevelByAlias(progress.text("levelAlias"));
    if (!level) return;
    // Keeps the level the server named, even if less is opened below, so that catchUpOnMoon can
    // open it later.
    moon_.serverLevel_ = level;
    // If the server names level 10 but the gate at level 7 is unmet, level 6 is opened. When the
    // gate is the first level, there is none before it and that level itself is opened.
    if (const RelationData* unmet = moon_.firstUnmetRelation(level->order())) {
        LevelData* before = unmet->moonLevel->prev();
        level = before ? before : unmet->moonLevel.get();
    }
    open(*level);
}

/// The level that had to wait for the earth opens with the win that it waited for.
void ProgressDistributor::catchUpOnMoon() {
    LevelData* reached = moon_.serverLevelData();
    // getRelation gives the relation of this level or the nearest one before it. This runs with
    // every progress state, so a win on earth is enough to open the level.
    const RelationData* relation = reached ? moon_.getRelation(reached->alias()) : nullptr;
    if (relation && relation->worldLevel->isPassed()) open(*reached);
}

/// Makes it the last unlocked level. One that was won stays won.
void ProgressDistributor::open(LevelData& level) {
    level.locationProxy()->lastLevelOrder_ = level.order();
    if (!level.isPassed()) level.state_ = LevelState::AVAILABLE;
}

void ProgressDistributor::markWay(LocationProxyBase& location) {
    LevelData* last = location.lastUnlockedLevel();
    if (!last) return;
    open(*last);
    // With 5 as the last level, 1 to 4 become passed even without a score; 5 stays available
    // unless it was won.
    for (LevelData* level = last->prev(); level; level = level->prev()) level->state_ = LevelState::PASSED;
}

void ProgressDistributor::takeScores(LocationProxyBase& location, const Value& scores) {
    for (const auto& [alias, score] : scores.fields()) {
        LevelData* level = location.getLevelByAlias(alias);
        if (int points = 0; level && readCount(scores, alias, points)) {
            // The best result is kept: a known 500 is not lowered by 300. A score also marks the
            // level as passed, which is how a bonus level gets its state.
            level->reachedScore_ = std::max(level->reachedScore_, points);
            level->state_ = LevelState::PASSED;
        }
    }
}

void ProgressDistributor::takeFeathers(const Value& feathers) {
    for (const auto& [alias, count] : feathers.fields()) {
        // Feathers are looked up on the earth alone and, unlike scores, do not change the state.
        LevelData* level = world_.getLevelByAlias(alias);
        if (int won = 0; level && readCount(feathers, alias, won))
            level->reachedFeathers_ = std::max(level->reachedFeathers_, won);
    }
}

void ProgressDistributor::takeFriends(const Value& friends) {
    for (const auto& [alias, ids] : friends.fields()) {
        LevelData* level = root_.getLevelByAlias(alias);
        if (!level) continue;
        for (const Value& entry : ids.items()) {
            const std::string id = tarvex::toText(entry);
            // The lists live on between states, so a friend sent again must not be added twice.
            if (!contains(level->friends_, id)) level->friends_.push_back(id);
            level->episode()->isFriendsDefined_ = true;
        }
    }
}

void ProgressDistributor::lockEpisodes(LocationProxyBase& location) {
    // With no current episode the earlier order is kept. If it is 2, episodes 1 and 2 are open and
    // 3 onwards are locked.
    if (const EpisodeData* current = location.currentEpisode()) location.lastEpisodeOrder_ = current->order();
    for (const auto& episode : location.episodes_)
        episode->setLocked(episode->order() > location.lastEpisodeOrder_);
}

}  // namespace game
