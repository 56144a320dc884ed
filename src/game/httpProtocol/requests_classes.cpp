/*
 * Finds the rule that can answer a request on the device when no server does. The request's name
 * is looked up in one table, which gives the description of a class derived from
 * `OfflineRequestBase`, not an object; creating the rule is left to the caller. Requests that need
 * no local effect share a single rule whose answer is an empty object. A name without a row gives
 * null, so adding a rule means adding a row.
 */
#include "game/httpProtocol/requests_classes.h"

#include <map>

#include "game/httpProtocol/request.h"
#include "game/httpProtocol/requests/auth.h"
#include "game/httpProtocol/requests/boosters.h"
#include "game/httpProtocol/requests/chests.h"
#include "game/httpProtocol/requests/events.h"
#include "game/httpProtocol/requests/friends.h"
#include "game/httpProtocol/requests/gates.h"
#include "game/httpProtocol/requests/gifts.h"
#include "game/httpProtocol/requests/language.h"
#include "game/httpProtocol/requests/level_complete.h"
#include "game/httpProtocol/requests/level_start.h"
#include "game/httpProtocol/requests/lives.h"
#include "game/httpProtocol/requests/meta_game.h"
#include "game/httpProtocol/requests/moon.h"
#include "game/httpProtocol/requests/more_shots.h"
#include "game/httpProtocol/requests/quests.h"
#include "game/httpProtocol/requests/shop.h"
#include "game/httpProtocol/requests/tutorial.h"

namespace game {

namespace {

/// For requests that change nothing on the device, and whose senders can do without an answer.
class RequestEmptyOffline final : public OfflineRequestBase {
public:
    RequestEmptyOffline() : OfflineRequestBase(Trace::nothing) {}

private:
    // Neither the request's data nor the proxy is looked at. The answer has no "error" and no
    // "rewards", so `SrvReward::readRewards` would take nothing from it.
    platform::Value answer(const platform::Value&, OfflineProxy&) override {
        return platform::Value::object();
    }
};

// Makes one row of the table from a rule's type and a request's name. The name is kept as a view,
// so its characters must live as long as the table, which is until the program ends.
template <class Rule>
std::pair<std::string_view, const platform::Class*> row(std::string_view request) {
    // The table holds plain descriptions, which all have the same type, so a wrong class would go
    // unnoticed there. This stops the build instead.
    static_assert(std::is_base_of_v<OfflineRequestBase, Rule>);
    return {request, &platform::classOf<Rule>()};
}

}  // namespace

// Names are compared by their whole text, with upper and lower case kept apart.
const platform::Class* RequestsClasses::ruleOf(std::string_view request) {
    // Built on the first call and constant from then on. The map orders its keys by text, not by
    // address, so a name put together at run time is found too. A rule may stand in several rows,
    // as `RequestTutorialStepOffline` does, but a name may not: of two rows with one name the map
    // keeps the first and drops the other without a word.
    static const std::map<std::string_view, const platform::Class*> CLASSES{
        // The session
        row<RequestAuthOffline>(RequestAuth::NAME),
        row<RequestConfigsOffline>(RequestConfigs::NAME),

        // Lives, balloons and boosters
        row<RequestLifeRegOffline>(RequestLifeReg::NAME),
        row<RequestLifeRefillOffline>(RequestLifeRefill::NAME),
        row<RequestBalloonRegOffline>(RequestBalloonReg::NAME),
        row<RequestBalloonRefillOffline>(RequestBalloonRefill::NAME),
        row<RequestUseOffline>(RequestUse::NAME),

        // Levels
        row<RequestStartLevelOffline>(RequestStartLevel::NAME),
        row<RequestMoonLevelStartOffline>(RequestStartMoonLevel::NAME),
        row<RequestStartBonusLevelOffline>(RequestStartBonusLevel::NAME),
        row<RequestLevelFailOffline>(RequestLevelFail::NAME),
        row<RequestMoonLevelFailOffline>(RequestFailMoonLevel::NAME),
        row<RequestFailBonusLevelOffline>(RequestFailBonusLevel::NAME),
        row<RequestLevelCompleteOffline>(RequestLevelComplete::NAME),
        row<RequestCompleteMoonLevelOffline>(RequestCompleteMoonLevel::NAME),
        row<RequestCompleteBonusOffline>(RequestCompleteBonusLevel::NAME),
        row<RequestBuyOutBubblesOffline>(RequestBuyOutBubbles::NAME),

        // The map, the moon and the gates
        row<RequestMoonUnlockOffline>(RequestMoonUnlock::NAME),
        row<RequestChestRewarGetOffline>(RequestChestRewardGet::NAME),
        row<RequestEpisodeUnlockOffline>(RequestEpisodeUnlock::NAME),

        // The shop
        row<RequestBuyInStartLevelOffline>(RequestBuyInStartLevel::NAME),
        row<RequestBuyInGameOffline>(RequestBuyInGame::NAME),

        // Quests
        row<RequestGlobalQuestDoneOffline>(RequestGlobalQuestDone::NAME),
        row<RequestMetaQuestDoneOffline>(RequestMetaQuestDone::NAME),
        row<RequestBuyFeathersMoneyOffline>(RequestBuyFeathersMoney::NAME),

        // Friends
        row<RequestViralQuestDoneOffline>(RequestViralQuestDone::NAME),

        // Gifts and events
        row<RequestDailyOffline>(RequestDailyBonus::NAME),
        row<RequestFortuneOffline>(RequestFortune::NAME),
        row<RequestTucanRewardGetOffline>(RequestTucanRewardGet::NAME),
        row<RequestTakeSnowflakeOffline>(RequestEventTakeSnowflake::NAME),
        row<RequestTakeRatingRewardOffline>(RequestEventTakeRatingReward::NAME),

        // The tutorial and the settings
        row<RequestSendLanguageOffline>(RequestSendLanguage::NAME),
        row<RequestTutorialStepOffline>(RequestSaveTutorialStep::NAME),
        row<RequestTutorialStepOffline>(RequestSaveManyTutorialsSteps::NAME),

        // Nothing to do without a server
        row<RequestEmptyOffline>("moonchest"),
        row<RequestEmptyOffline>(RequestMoonLeaderBoard::NAME),
        row<RequestEmptyOffline>(RequestEpisodeLeaderBoard::NAME),
        row<RequestEmptyOffline>(RequestInvite::NAME),
        row<RequestEmptyOffline>(RequestSendQuestProgress::NAME),
        row<RequestEmptyOffline>(RequestDailyQuestDone::NAME),
        row<RequestEmptyOffline>(RequestViralPostDone::NAME),
        row<RequestEmptyOffline>(RequestStatus::NAME),
    };
    const auto found = CLASSES.find(request);
    return found == CLASSES.end() ? nullptr : found->second;
}

}  // namespace game
