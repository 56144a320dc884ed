/*
 * Holds the chicks of each episode, with the levels they wait behind, and the moon's pack. The
 * app's config is read at registration and later transfers pass through the same updateData.
 * checkOpenedChick then marks and counts the free chicks.
 */
#include "game/dataBase/chicks/chicks.h"

#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/lookup.h"
#include "tarvex/framework/common/app_proxy.h"

namespace game {

using platform::Value;

namespace {

struct UpdateChicksDataCommand final : UpdateCommand<ChicksProxy> {};

}  // namespace

void ChicksProxy::onRegister() {
    onTransfer<UpdateChicksDataCommand>();
    // AppProxy must be registered earlier, as it is used without a check.
    updateData(model().get<tarvex::AppProxy>()->getTypeConfig("chicks"));
}

void ChicksProxy::updateData(const Value& data) {
    for (const Value& entry : data["chicks"].items()) {
        ChicksData& episode = chicks_.emplace_back();
        episode.aliasEpisode = entry.text("episode_alias");
        for (const Value& chick : entry["after_level"].items())
            episode.levelsList.push_back({chick.integer("level")});
    }
    readCount(data, "delayTime", delayTime_);
    readCount(data["moon_data"]["chicks"], "count", pack_.count);
    readCount(data["moon_data"]["chicks"], "cost", pack_.cost);
}

const ChicksData* ChicksProxy::getByAlias(std::string_view episodeAlias) const {
    return findBy(chicks_, &ChicksData::aliasEpisode, episodeAlias);
}

// The chick's level must be left behind: with orderLevel 5, reaching 5 is not enough, 6 is.
bool ChicksProxy::isFree(const ChickDataLevel& chick) const { return reachedLevelOrder() > chick.orderLevel; }

void ChicksProxy::checkOpenedChick() {
    // Counted afresh, so repeated calls do not add up.
    countSavedChicks_ = 0;
    for (ChicksData& episode : chicks_) {
        for (ChickDataLevel& chick : episode.levelsList) {
            if (!isFree(chick)) continue;
            chick.opened = true;
            ++countSavedChicks_;
        }
    }
    send(GameNotifications::UPDATE_CHICKS_MONEY);
}

}  // namespace game
