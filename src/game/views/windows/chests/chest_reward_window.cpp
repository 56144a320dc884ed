/*
 * Shows the rewards of an episode's chest and hands them over when btnGet is pressed. That press
 * marks the chest as opened on the client, asks the server for the reward, counts the quest task,
 * and lets the prizes fly before the window closes. The rewards are looked up by episode alias on
 * each call and not stored in the window.
 */
#include "game/views/windows/chests/chest_reward_window.h"

#include "game/analytics/reward_totals.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/chests/chests.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/quests/quest.h"
#include "game/httpProtocol/requests/chests.h"
#include "game/views/prizes.h"
#include "game/views/widgets/reward_row.h"

namespace game {

using platform::make;
using platform::Value;

namespace {

class ChestRewardButtonsCommand final : public WindowButtons<ChestRewardMediator> {
    void pressed(const std::string& button) override {
        if (button != "btnGet") return;
        // A copy, which report captures by value: the answer may come when this window is long
        // gone.
        const std::string episode = window().episodeAlias();
        auto* const chests = model().get<ChestProxy>();
        const auto report = [episode](const Value& answer) {
            sendAnalytics(TrackEvent::CHEST_REWARD,
                          make<RewardAddition>(totalsOf(answer), Value::object({{"episode", episode}})));
        };
        // The prizes are made from the rewards as they stand before the chest is marked as opened.
        const auto prizes = make<Prizes>(window().rewards());
        chests->saveOpenedChestClient(episode);
        ask<RequestChestRewardGet>(
            {.data = Value::object({{"key", model().get<PlayerProxy>()->authKey()}, {"alias", episode}}),
             .onAnswer = {chests, report}});
        Quest::add(QuestTaskAlias::OPEN_CHEST);
        // The flight starts from the rewards in the container, so they are taken out of it before
        // the window closes.
        prizes->flyFrom(takeRewards(window().part("container")));
        closeWindow();
    }
};

}  // namespace

ChestRewardMediator::ChestRewardMediator(std::string aliasEpisode)
    : GameWindow(NAME, Priority::PRIORITY_NORMAL, commands<ChestRewardButtonsCommand>()),
      episodeAlias_(std::move(aliasEpisode)) {
    backdrop = Backdrop::never;
    ceremonious = true;
    openingSound = {};
}

void ChestRewardMediator::fill() { showRewards(part("container"), rewards()); }

Products ChestRewardMediator::rewards() const {
    const ChestData* const chest = model().get<ChestProxy>()->getChestByEpisodeAlias(episodeAlias_);
    // An unknown chest gives an empty list, which callers need not tell apart from a chest without
    // rewards.
    return chest ? chest->rewardProductList : Products();
}

}  // namespace game
