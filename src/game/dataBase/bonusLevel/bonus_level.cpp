/*
 * Keeps three lists keyed by episode alias: the levels that exist, those that are active and those
 * reported as opened. Transfers fill them through updateData. UPDATE_TAMERS makes the mediator
 * move an episode from opened to active, store that offline and report it. The check methods only
 * look into these lists and change nothing.
 */
#include "game/dataBase/bonusLevel/bonus_level.h"

#include <algorithm>

#include "game/dataBase/analytics/track_event.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

struct UpdateBonusLevelDataCommand final : UpdateCommand<BonusLevelProxy> {};

// Serves both kinds of entry, since each has an episodeAlias. A const list gives a const pointer;
// updateData passes a mutable one so that it can change the entry found.
template <class List>
auto* ofEpisode(List& list, std::string_view alias) {
    return findBy(list, &List::value_type::episodeAlias, alias);
}

}  // namespace

class BonusLevelActivationMediator final : public platform::Mediator {
public:
    void onRegister() override {
        addNotificationListener(BonusLevelNotifications::UPDATE_TAMERS,
                                {this, &BonusLevelActivationMediator::activate});
    }

private:
    void activate(const platform::Notification& notification) {
        const std::string& episode = notification.value().asText();
        auto& bonus = *model().get<BonusLevelProxy>();
        // A repeated notification stops here, so an episode gets neither a second active entry nor
        // a second analytics event.
        if (episode.empty() || bonus.getActiveBonusLevel(episode)) return;
        // done starts at 0, so checkActive holds for the episode from here on.
        bonus.active_.push_back({episode});
        bonus.clearOpenedLevel(episode);
        OfflineProxy::get().bonusLevels.push_back({episode});
        OfflineProxy::get().save();
        sendAnalytics(TrackEvent::BONUS_LEVEL_ACTIVATION, episode);
    }
};

void BonusLevelProxy::onRegister() {
    onTransfer<UpdateBonusLevelDataCommand>();
    // One mediator is enough; a second would answer the same notification again.
    if (!view().has<BonusLevelActivationMediator>()) view().reg<BonusLevelActivationMediator>();
}

// The mediator dereferences the proxy without a null check, so it has to go before the proxy does.
void BonusLevelProxy::dispose() {
    view().del<BonusLevelActivationMediator>();
    DataProxy::dispose();
}

void BonusLevelProxy::updateData(const Value& data) {
    for (const Value& entry : data["episode_bonus_levels"]["episodes"].items()) {
        levels_.push_back({entry.text("alias"), entry.text("aliasLvl"), entry.integer("stars"),
                           entry.integer("visibility"), readRewards(entry["rewards"])});
    }
    for (const Value& entry : data["available_bonus_levels"].items())
        active_.push_back({entry.text("alias"), entry.integer("done")});
    // An opened level is one object with an alias, not a list. It stays in opened_ until
    // clearOpenedLevel removes it.
    if (const Value& opened = data["bonus_lv"]; opened.isObject()) opened_.push_back({opened.text("alias")});
    // Read after the active levels, so that a win finds its level even when both come in the same
    // answer. A win for an episode that is not active is dropped.
    if (const Value& won = data["complete_bonus_level"]; won.isObject()) {
        if (auto* level = ofEpisode(active_, won.text("alias"))) level->done = won.integer("done");
    }
}

const BonusLevelData* BonusLevelProxy::getBonusLevel(std::string_view episodeAlias) const {
    return ofEpisode(levels_, episodeAlias);
}

const BonusLevelData* BonusLevelProxy::getBonusLevelByAlias(std::string_view aliasBL) const {
    return findBy(levels_, &BonusLevelData::aliasLvl, aliasBL);
}

bool BonusLevelProxy::checkVisible(std::string_view episodeAlias) const {
    const BonusLevelData* level = getBonusLevel(episodeAlias);
    return level && level->visibility == 1;
}

const BonusLevelActiveData* BonusLevelProxy::getActiveBonusLevel(std::string_view episodeAlias) const {
    return ofEpisode(active_, episodeAlias);
}

// Without an active entry both this and checkCompleted are false; done 0 makes this one true, done
// 1 the other.
bool BonusLevelProxy::checkActive(std::string_view episodeAlias) const {
    const BonusLevelActiveData* level = getActiveBonusLevel(episodeAlias);
    return level && level->done == 0;
}

bool BonusLevelProxy::checkCompleted(std::string_view episodeAlias) const {
    const BonusLevelActiveData* level = getActiveBonusLevel(episodeAlias);
    return level && level->done == 1;
}

const BonusLevelActiveData* BonusLevelProxy::getOpenedBonusLevel(std::string_view episodeAlias) const {
    return ofEpisode(opened_, episodeAlias);
}

// Removes every entry of the episode, and does nothing when there is none.
void BonusLevelProxy::clearOpenedLevel(std::string_view episodeAlias) {
    std::erase_if(opened_, [episodeAlias](const auto& level) { return level.episodeAlias == episodeAlias; });
}

}  // namespace game
