/*
 * Answers questions about a level, an episode or a gate from data that ProgressDistributor and
 * LocationProxyBase, as friends, have filled in. A level asks its episode, and the episode its
 * location, through weak pointers that are checked for null. Orders count from 1 and those out of
 * range give null, so the ends of the way need no special case.
 */
#include "game/dataBase/progress/levels.h"

#include "game/dataBase/progress/progress_proxy.h"
#include "game/lookup.h"
#include "tarvex/bbshot/level_definition.h"

namespace game {

LevelData::LevelData(std::string alias, EpisodeData& episode)
    : alias_(std::move(alias)), episode_(&episode) {}
LevelData::~LevelData() = default;

LocationProxyBase* LevelData::locationProxy() const { return episode_ ? episode_->locationProxy() : nullptr; }
bool LevelData::isOnMoon() const { return dynamic_cast<MoonProxy*>(locationProxy()) != nullptr; }
// False for a bonus level, which is not among the levels that firstLevel() and lastLevel() choose
// from.
bool LevelData::isFirst() const { return episode_ && episode_->firstLevel() == this; }
bool LevelData::isLast() const { return episode_ && episode_->lastLevel() == this; }

int LevelData::calculateStars(int score) const {
    // Tested from the highest down: with 100, 200 and 300 for bronze, silver and gold, 250 fails
    // gold and gives 2.
    if (score >= stars_.gold) return 3;
    if (score >= stars_.silver) return 2;
    return score >= stars_.bronze ? 1 : 0;
}

void LevelData::setDesign(tarvex::HexLevelDefinition& design) {
    const tarvex::Level& level = design.level();
    const auto threshold = [&](std::size_t star) {
        // A star missing from the list gets the threshold 0, so a short list is not read past its
        // end.
        return star < level.starlevel.size() ? platform::Value(level.starlevel[star]).asInt() : 0;
    };
    design_ = &design;
    mode_ = level.mode;
    ammo_ = level.shots();
    goal_ = level.gaps;
    colors_ = level.randomColors;
    wheelFriction_ = level.wheelFrictionIndex;
    stars_ = {threshold(0), threshold(1), threshold(2)};
}

const OptionObject* LockData::getOption(std::string_view type, int order) const {
    // Both parts of the key must match: an option stored under order 2 is not found with the
    // default -1.
    return findIn(options_, std::pair(std::string(type), order));
}

EpisodeData::EpisodeData(std::string alias, LocationProxyBase& location)
    : alias_(std::move(alias)), location_(&location) {}

EpisodeData* EpisodeData::prev() const {
    return location_ ? location_->getEpisodeByOrder(order_ - 1) : nullptr;
}
EpisodeData* EpisodeData::next() const {
    return location_ ? location_->getEpisodeByOrder(order_ + 1) : nullptr;
}

LevelData* EpisodeData::getLevelByAlias(std::string_view alias) const { return findIn(byAlias_, alias); }

LevelData* EpisodeData::getLevelByOrder(int order) const {
    // Order 1 is index 0. In an empty episode levelsCount() is 0, so firstLevel() and lastLevel()
    // are both null.
    return order >= 1 && order <= levelsCount() ? levels_[static_cast<std::size_t>(order - 1)].get()
                                                : nullptr;
}

std::vector<LevelData*> EpisodeData::generateLevelsList(const LevelFilter& filter) const {
    std::vector<LevelData*> list;
    for (const auto& level : levels_) {
        if (!filter || filter(*level)) list.push_back(level.get());
    }
    return list;
}

int EpisodeData::starsCount() const {
    int stars = 0;
    for (const auto& level : levels_) stars += level->starsCount();
    return stars;
}

}  // namespace game
