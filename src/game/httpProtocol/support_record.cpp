#include "game/httpProtocol/support_record.h"

#include "game/httpProtocol/local_state.h"
#include "game/httpProtocol/request.h"

namespace game {

using platform::Value;

namespace {

Value snapshotOf(const LocalState& state) {
    return Value::object({
        {"isFBRewardRecived", state.isFBRewardRecived},
        {"coins", state.coins},
        {"firstAuthTimeStamp", state.firstAuthTimeStamp},
        {"curentWorldEpisode", state.curentWorldEpisode},
        {"curentMoonEpisode", state.curentMoonEpisode},
        {"curentOpenLevelAlias", state.curentOpenLevelAlias},
        {"curentOpenMoonLevelAlias", state.curentOpenMoonLevelAlias},
        {"feather", state.feather},
        {"tutorials", toValue(state.tutorials)},
        {"bonusLevels", toValue(state.bonusLevels)},
        {"metaQuests", toValue(state.metaQuests)},
        {"globalQuests", toValue(state.globalQuests)},
        {"tucans", toValue(state.tucans)},
        {"chests", toValue(state.chests)},
        {"lives", state.lives},
        {"balloons", state.balloons},
        {"fortunaSpins", state.fortunaSpins},
        {"lang", state.lang},
        {"discontTimeStamp", state.discontTimeStamp},
        {"livesTimeStamp", state.livesTimeStamp},
        {"balloonsTimeStamp", state.balloonsTimeStamp},
        {"dailyGift", toValue(state.dailyGift)},
        {"unlimitLivesCount", state.unlimitLivesCount},
        {"unlimitBalloonsCount", state.unlimitBalloonsCount},
        {"unlimitLivesTimeStamp", state.unlimitLivesTimeStamp},
        {"unlimitBalloonsTimeStamp", state.unlimitBalloonsTimeStamp},
        {"unlockEpisodeTimeStamp", state.unlockEpisodeTimeStamp},
        {"unlockEpisodeTimeCont", state.unlockEpisodeTimeCont},
        {"lockedMoonEpisode", state.lockedMoonEpisode},
        {"items", toValue(state.items)},
        {"userPaymentGroup", state.userPaymentGroup},
        {"lockedEpisodeAlias", state.lockedEpisodeAlias},
        {"flagInGameActiveEarth", state.flagInGameActiveEarth},
        {"flagInGameActiveMoon", state.flagInGameActiveMoon},
        {"viralQuestDone", state.viralQuestDone},
        {"viralQuestPosted", state.viralQuestPosted},
        {"deviceId", state.deviceId},
        {"fbId", state.fbId},
        {"helpers", toValue(state.helpers)},
    });
}

Value masked(Value data) {
    for (const std::string_view secret : SECRET_FIELDS) {
        if (data.has(secret)) data.set(secret, "***");
    }
    return data;
}

}  // namespace

SupportObjectLog::SupportObjectLog(std::string_view author, Value request, const LocalState* state,
                                   platform::Ref<tarvex::Progress> handle)
    : type(author),
      requestData(masked(std::move(request))),
      offlineData(state ? snapshotOf(*state) : Value::object()),
      progress(std::move(handle)) {}

}  // namespace game
