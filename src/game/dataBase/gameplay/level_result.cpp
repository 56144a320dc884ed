/*
 * Chooses the request that books the end of the current level, and fills in what it says of a win.
 * assumeWin joins the two into a request handed over in advance. All of it reads the current
 * level, which must have been prepared.
 */
#include "game/dataBase/gameplay/level_result.h"

#include <algorithm>

#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/request.h"
#include "game/httpProtocol/requests/level_complete.h"
#include "game/httpProtocol/requests/level_start.h"
#include "game/proxies.h"

namespace game {

using platform::classOf;
using platform::Value;

namespace {

CurrentLevelProxy& current() { return proxy<CurrentLevelProxy>(); }
LevelData& level() { return *current().levelData(); }

}  // namespace

const platform::Class& resultRequest(bool won) {
    // The bonus check comes first, so a bonus level on the moon is booked as a bonus.
    if (current().isBonus())
        return won ? classOf<RequestCompleteBonusLevel>() : classOf<RequestFailBonusLevel>();
    if (current().isMoonLevel())
        return won ? classOf<RequestCompleteMoonLevel>() : classOf<RequestFailMoonLevel>();
    return won ? classOf<RequestLevelComplete>() : classOf<RequestLevelFail>();
}

void addWin(Value& body, int score, int oldStars) {
    const int stars = level().calculateStars(score);
    const EpisodeData* episode = world().getEpisodeByAlias(world().targetEpisode);
    body.set("score", score);
    // Only stars beyond the old ones are added: with 10 in the episode, going from 1 to 3 gives
    // 12, while going from 3 to 2 leaves 10.
    body.set("st", (episode ? episode->starsCount() : 0) + std::max(0, stars - oldStars));
    body.set("sc", stars);
}

void assumeWin(int score) {
    if (current().testMode) return;
    Value body = Value::object({{"key", proxy<PlayerProxy>().authKey()}, {"alias", current().serverAlias()}});
    addWin(body, score, level().starsCount());
    body.set("assumed", true);  // for the support's log
    const std::string rule = platform::make<HTTPRequestVO>(resultRequest(true))->makeAdapter()->name();
    // The closure owns copies of the name and the body, so it does not depend on which level is
    // current when it runs.
    OfflineProxy::get().assume([rule, body] { OfflineProxy::get().request(rule, body, {}); });
}

}  // namespace game
