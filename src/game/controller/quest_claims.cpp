/*
 * Claims a finished quest by a request and shows the prize that the answer allows. Both commands
 * send through claim, which also completes the command when the request fails. On an answer they
 * look the quest up by the alias that came back, not by the one they sent. The prize is read from
 * the quest's own rewards; the answer only tells whether it is due.
 */
#include "game/controller/quest_claims.h"

#include "game/callers.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/metaGame/meta_game.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/quests/global_quest.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/requests/meta_game.h"
#include "game/httpProtocol/requests/quests.h"
#include "game/screens.h"
#include "platform/app/timers.h"

namespace game {

using platform::make;
using platform::Notification;
using platform::Value;

namespace {

/// The window of the prize would cover the last repair.
constexpr int feastMs = 2500;

// On success the command is left running, so onAnswer has to see to complete() on each of its
// paths.
template <class Request>
void claim(platform::Command& command, const Notification& notification,
           platform::Callback<const Value&> onAnswer) {
    const platform::Ref<QuestClaimVO> body =
        &bodyOf<QuestClaimVO>(notification, "The body of \"" + notification.name() + "\" must name a quest.");
    ask<Request>({.data = Value::object(
                      {{"key", command.model().get<PlayerProxy>()->authKey()}, {"alias", body->aliase}}),
                  .onAnswer = std::move(onAnswer),
                  .onFailure = {&command, &platform::Command::complete}});
    endHandle(body->progress);
}

}  // namespace

void SendMetaQuestDoneCommand::execute(const Notification& notification) {
    claim<RequestMetaQuestDone>(*this, notification, {this, &SendMetaQuestDoneCommand::onRepaired});
}

void SendMetaQuestDoneCommand::onRepaired(const Value& answer) {
    const MetaGameProxy& repairs = *model().get<MetaGameProxy>();
    const MetaQuestDataVO* const quest =
        repairs.getQuest(answer[MetaGameConstants::META_DATA].at(0).asText());
    // An alias that belongs to no quest ends the command before the effect and the analytics.
    if (!quest) return complete();
    send(GameNotifications::META_QUEST_RESTORE_EFFECT, quest->key());
    // The products are empty because a repair pays nothing out; its cost goes along in the extra
    // data.
    sendAnalytics(TrackEvent::METAGAME,
                  make<RewardAddition>(Products(),
                                       Value::object({{"cost", quest->cost}, {"questAlias", quest->key()}})));
    // The prize needs both: no active quest left in the episode, and rewards named in the answer.
    if (repairs.getEpisodeActiveQuest(quest->episode) || !answer.has(MetaGameConstants::META_REWARDS))
        return complete();

    prize_ = readRewards(quest->rewards);
    sendAnalytics(TrackEvent::METAGAME_REWARD,
                  make<RewardAddition>(prize_, Value::object({{"episode", quest->episode}})));
    // The lock and prize_ belong to this command, so complete() is left to showPrize, which the
    // timer calls after 2500 ms.
    input_.take(*this);
    platform::Timers::after(feastMs, {this, &SendMetaQuestDoneCommand::showPrize});
}

void SendMetaQuestDoneCommand::showPrize() {
    input_.release();
    screens::openRewardList(prize_);
    complete();
}

void SendGlobalQuestDoneCommand::execute(const Notification& notification) {
    claim<RequestGlobalQuestDone>(*this, notification, {this, &SendGlobalQuestDoneCommand::onPaid});
}

void SendGlobalQuestDoneCommand::onPaid(const Value& answer) {
    const GlobalQuestVO* const quest =
        model().get<GlobalQuestProxy>()->getQuest(answer[GlobalQuestConstants::GLOBALQ_DATA].at(0).asText());
    // No effect has to be seen first, so the list opens at once. Without rewards in the answer
    // nothing is shown or reported, and the command just completes.
    if (quest && answer.has(GlobalQuestConstants::GLOB_QUEST_REWARDS)) {
        screens::openRewardList(readRewards(quest->rewards));
        sendAnalytics(TrackEvent::GLOBAL_METAGAME, Value::object({{"planet", quest->alias}}));
    }
    complete();
}

}  // namespace game
