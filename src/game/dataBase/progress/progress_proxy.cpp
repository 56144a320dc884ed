/*
 * Holds the player's map and answers lookups by alias, order or filter. A shared base serves the
 * earth and the moon; the earth adds planets, and the moon adds treasures and the relations that
 * tie its levels to wins on earth. ProgressProxy registers both, passes each update to a
 * ProgressDistributor and joins their answers. Planets are read from settings at registration,
 * before the first map arrives, and get their final order once episodes exist. Lists hand out
 * plain pointers to objects that the proxies own.
 */
#include "game/dataBase/progress/progress_proxy.h"

#include <algorithm>
#include <limits>

#include "game/dataBase/progress/progress_distributor.h"
#include "game/lookup.h"
#include "tarvex/bbshot/level_definition.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Ref;
using platform::Value;

namespace {

struct UpdateProgressDataCommand final : UpdateCommand<ProgressProxy> {};

/// Until the player goes somewhere, the maps show where he has come to.
class AfterUpdateProgressProxy final : public platform::Command {
public:
    void execute(const platform::Notification&) override {
        const auto& progress = *model().get<ProgressProxy>();
        aim(progress.world());
        aim(progress.moon());
        complete();
    }

private:
    static void aim(LocationProxyBase& location) {
        const EpisodeData* last = location.lastUnlockedEpisode();
        // An aim already set is left alone, so later updates do not pull the map away from the
        // place the player chose.
        if (last && location.targetEpisode.empty()) location.targetEpisode = last->alias();
    }
};

const Value& settings(std::string_view name) {
    // Returned by reference when the app proxy is absent, so it must outlive the call.
    static const Value none;
    const auto* app = platform::Facade::instance().model.get<tarvex::AppProxy>();
    return app ? app->getTypeConfig(name) : none;
}

/// "bonus_level_12" → "bonus_level_[N]".
std::string blankOf(std::string alias) {
    constexpr std::string_view digits = "0123456789";
    const std::size_t first = alias.find_first_of(digits);
    // When the digits end the text, find_first_not_of gives npos; the length is then huge and
    // replace cuts it to the end, so "moon_3" becomes "moon_[N]". A text without digits is
    // returned unchanged.
    if (first != std::string::npos)
        alias.replace(first, alias.find_first_not_of(digits, first) - first, "[N]");
    return alias;
}

template <class T>
T* atOrder(const std::vector<Ref<T>>& queue, int order) {
    // Order 1 is index 0; 0, negative orders and those past the end give null.
    return order >= 1 && order <= std::ssize(queue) ? queue[static_cast<std::size_t>(order - 1)].get()
                                                    : nullptr;
}

template <class T>
std::vector<T*> filtered(const std::vector<Ref<T>>& queue, const std::function<bool(const T&)>& filter) {
    std::vector<T*> list;
    for (const Ref<T>& each : queue) {
        if (!filter || filter(*each)) list.push_back(each.get());
    }
    return list;
}

template <class T>
std::vector<T> joined(std::vector<T> first, const std::vector<T>& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

/// An episode that does not exist yet comes after all others.
int placeOf(const EpisodeData* episode) {
    // The largest int puts missing episodes last in both sorts that use this as their key.
    return episode ? episode->order() : std::numeric_limits<int>::max();
}

}  // namespace

// ---- A location ----

EpisodeData* LocationProxyBase::getEpisodeByAlias(std::string_view alias) const {
    return findBy(episodes_, &EpisodeData::alias, alias);
}

EpisodeData* LocationProxyBase::getEpisodeByOrder(int order) const { return atOrder(episodes_, order); }

std::vector<EpisodeData*> LocationProxyBase::fillEpisodesList(const EpisodeFilter& filter) const {
    return filtered(episodes_, filter);
}

LevelData* LocationProxyBase::getLevelByAlias(std::string_view alias) const {
    // Asks the episodes rather than levels_, because bonus levels are known to their episode
    // alone.
    for (const auto& episode : episodes_) {
        if (LevelData* level = episode->getLevelByAlias(alias)) return level;
    }
    return nullptr;
}

LevelData* LocationProxyBase::getLevelByOrder(int order) const { return atOrder(levels_, order); }

std::vector<LevelData*> LocationProxyBase::fillLevelsList(const LevelFilter& filter) const {
    return filtered(levels_, filter);
}

EpisodeData* LocationProxyBase::currentEpisode() const {
    // Follows the last unlocked level, not lastEpisodeOrder_; lockEpisodes uses it to bring that
    // order up to date.
    const LevelData* level = lastUnlockedLevel();
    return level ? level->episode() : nullptr;
}

void LocationProxyBase::setLastUnlockedLevelByOrder(int order) {
    // An order with no level behind it is ignored, so a state that brings 0 does not reset the
    // player's place.
    if (getLevelByOrder(order)) lastLevelOrder_ = order;
}

void LocationProxyBase::setLastUnlockedEpisodeByOreder(int order) {
    if (getEpisodeByOrder(order)) lastEpisodeOrder_ = order;
}

/// A design that does not read costs its own level only, not the login.
void LocationProxyBase::fillDesign() {
    const std::vector<std::string_view> blanks = levelBlanks();
    for (const Value::Field& entry : settings("levelDesign").fields()) {
        const std::string& alias = entry.first;
        // The settings hold designs for both locations. Skipping the other's aliases first keeps
        // the warning below to levels that match this location's patterns.
        if (!contains(blanks, blankOf(alias))) continue;
        if (!entry.second.isSet()) {
            tarvex::log::warning("Для записи дизайна нет информации об уровне \"", alias, "\"");
        } else if (LevelData* level = getLevelByAlias(alias)) {
            platform::guarded("the design of " + alias, [&] {
                // The Ref made here is a temporary that ends with this statement; the level stores
                // a Ref of its own in setDesign and so keeps the design alive.
                level->setDesign(*platform::make<tarvex::HexLevelDefinition>(alias, entry.second));
            });
        }
    }
}

// ---- The earth ----

void WorldProxy::onRegister() {
    for (const auto& [alias, record] : settings("lobby").fields()) {
        Planet planet{alias, readTexts(record["queue"])};
        // Planets without episodes are dropped, because sortPlanets takes the front() of the list,
        // which must not be empty.
        if (!planet.episodes.empty()) planets_.push_back(std::move(planet));
    }
}

void WorldProxy::sortPlanets() {
    // A planet stands where its first listed episode stands. If those have the orders 4, 1 and
    // none, the second planet comes first and the third last; planets with no known episode keep
    // their order from the settings.
    std::ranges::stable_sort(planets_, {}, [this](const Planet& planet) {
        return placeOf(getEpisodeByAlias(planet.episodes.front()));
    });
}

std::string WorldProxy::getPlanetByEpisode(std::string_view episodeAlias) const {
    for (const Planet& planet : planets_) {
        if (contains(planet.episodes, episodeAlias)) return planet.alias;
    }
    return {};
}

std::vector<EpisodeData*> WorldProxy::fillEpisodesOnPlanet(std::string_view planetAlias) const {
    std::vector<EpisodeData*> list;
    const auto planet = std::ranges::find(planets_, planetAlias, &Planet::alias);
    if (planet == planets_.end()) return list;
    // An episode that is listed but not built goes in as null, so callers must check the entries.
    // The sort puts the nulls at the end.
    for (const std::string& alias : planet->episodes) list.push_back(getEpisodeByAlias(alias));
    std::ranges::sort(list, {}, placeOf);
    return list;
}

int WorldProxy::getPlanetIDByAlias(std::string_view planetAlias) const {
    const auto planet = std::ranges::find(planets_, planetAlias, &Planet::alias);
    // The id is the position plus one, 0 for an unknown alias. Since sortPlanets moves planets, an
    // id taken before it may name another one afterwards.
    return planet == planets_.end() ? 0 : static_cast<int>(planet - planets_.begin()) + 1;
}

std::string WorldProxy::getPlanetAliasByID(int id) const {
    return id >= 1 && id <= planetsCount() ? planets_[static_cast<std::size_t>(id - 1)].alias : std::string();
}

std::string WorldProxy::lastUnlockedContinent() const {
    const EpisodeData* episode = currentEpisode();
    return episode ? episode->continent() : std::string();
}

// ---- The moon ----

MoonEpisodeTreasure::MoonEpisodeTreasure(const Value& rewards)
    : products_(
          readRewards(rewards, {"coins", "item", "unlimit_life", "fortuna_spins", "life", "moon_chick"})) {
    for (Ref<IProduct>& product : products_) {
        // The written count and alias are discarded; the new product has the default count 0.
        if (product->is<FullLifeProduct>()) product = platform::make<FullLifeProduct>();  // always a full set
    }
}

const MoonEpisodeTreasure* MoonProxy::getTreasureByEpisode(std::string_view episodeAlias) const {
    return findIn(treasures_, episodeAlias);
}

int MoonProxy::orderOf(std::string_view moonLevelAlias) const {
    if (const LevelData* level = getLevelByAlias(moonLevelAlias)) return level->order();
    // An unknown alias throws instead of giving null, and so do conformityByWorld and getRelation,
    // which call this first.
    throw platform::ThrowError("В списке лунных уровней нет уровня с названием \"" +
                               std::string(moonLevelAlias) + "\"");
}

const RelationData* MoonProxy::firstUnmetRelation(int order) const {
    for (const RelationData& relation : relations_) {
        // The relations are sorted by moon level, so this finds the lowest unmet gate. With gates
        // at 5 and 9, order 7 is checked against 5 alone.
        if (relation.moonLevel->order() <= order && !relation.worldLevel->isPassed()) return &relation;
    }
    return nullptr;
}

bool MoonProxy::conformityByWorld(std::string_view moonLevelAlias) const {
    return firstUnmetRelation(orderOf(moonLevelAlias)) == nullptr;
}

const RelationData* MoonProxy::getRelation(std::string_view moonLevelAlias) const {
    const int order = orderOf(moonLevelAlias);
    const RelationData* nearest = nullptr;
    for (const RelationData& relation : relations_) {
        if (relation.moonLevel->order() == order) return &relation;
        // Each smaller order replaces the one before, which ends at the nearest because the list
        // ascends. With relations at 5 and 9, order 7 gives 5, order 9 gives 9 and order 3 gives
        // null.
        if (relation.moonLevel->order() < order) nearest = &relation;
    }
    return nearest;
}

// ---- Both ----

void ProgressProxy::onRegister() {
    // Both must exist before the first update, since the distributor takes references to them when
    // it is constructed.
    world_ = model().reg<WorldProxy>();
    moon_ = model().reg<MoonProxy>();
    onTransfer<UpdateProgressDataCommand>();
    afterTransfer<AfterUpdateProgressProxy>();
}

void ProgressProxy::dispose() {
    // The checks cover a proxy disposed of before its registration created the two.
    if (world_) model().del(*world_);
    if (moon_) model().del(*moon_);
    DataProxy::dispose();
}

// A new distributor for each update is enough, because it holds just references and writes its
// results into the proxies.
void ProgressProxy::updateData(const Value& data) { ProgressDistributor(*this).parse(data); }

LevelData* ProgressProxy::getLevelByAlias(std::string_view alias) const {
    if (LevelData* level = world_->getLevelByAlias(alias)) return level;
    if (LevelData* level = moon_->getLevelByAlias(alias)) return level;
    // The test level is in neither location's lists, so it needs this case of its own; before the
    // map is built it is null.
    return alias == TEST_LEVEL ? testLevel_.get() : nullptr;
}

EpisodeData* ProgressProxy::getEpisodeByAlias(std::string_view alias) const {
    EpisodeData* episode = world_->getEpisodeByAlias(alias);
    return episode ? episode : moon_->getEpisodeByAlias(alias);
}

std::vector<LevelData*> ProgressProxy::fillLevelsList(const LevelFilter& filter) const {
    // The earth's levels come first. Orders start again at 1 on the moon, so a position in this
    // list is not a level's order().
    return joined(world_->fillLevelsList(filter), moon_->fillLevelsList(filter));
}

std::vector<EpisodeData*> ProgressProxy::fillEpisodesList(const EpisodeFilter& filter) const {
    return joined(world_->fillEpisodesList(filter), moon_->fillEpisodesList(filter));
}

}  // namespace game
