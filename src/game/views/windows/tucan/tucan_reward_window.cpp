/*
 * Shows the reward kept for an episode and takes it on the press of any button. The press asks the
 * server for the reward, sends the prizes flying and closes the window without waiting for the
 * answer. Once the answer comes, announce() marks the toucan as opened, reports the totals and
 * notifies the rest of the game.
 */
#include "game/views/windows/tucan/tucan_reward_window.h"

#include "game/analytics/reward_totals.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/tucan/tucan.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/requests/gifts.h"
#include "game/views/mediators.h"
#include "game/views/prizes.h"
#include "game/views/widgets/reward_row.h"

namespace game {

using platform::Value;

namespace {

void announce(const std::string& episode, const std::string& level, const Value& answer) {
    // Stored before the notifications go out, so that whoever reacts to them already finds the new
    // state.
    proxy<TucanProxy>().saveOpenedTucansClient(level);
    sendAnalytics(TrackEvent::TOUCAN_REWARD,
                  platform::make<RewardAddition>(totalsOf(answer), Value::object({{"episode", episode}})));
    send(EventNotifications::TUCAN_REWARD_RECEIVED);
    send(GameNotifications::TUCAN_REWARD_GOT);
    send(GameNotifications::DATA_UPDATED);
}

class TucanRewardButtonsCommand final : public WindowButtons<TucanRewardMediator> {
    void pressed(const std::string&) override {
        const std::string episode = window().episodeAlias();
        auto* const tucans = model().get<TucanProxy>();
        // For an unknown episode or a toucan already opened, the press only closes the window.
        // Nothing is asked for twice once the mark is stored.
        if (const TucanData* tucan = tucans->tucanOf(episode); tucan && !tucans->isOpened(tucan->levelNeed)) {
            const auto prizes = platform::make<Prizes>(tucan->rewardProductList);
            // The answer is tied to the proxy and not to the window, which closes right after
            // this. For the same reason the episode and the level are copied into the callback.
            ask<RequestTucanRewardGet>(
                {.data = Value::object({{RequestTucanRewardGet::ALIAS, tucan->levelNeed}}),
                 .onAnswer = {tucans, [episode, level = tucan->levelNeed](const Value& answer) {
                                  announce(episode, level, answer);
                              }}});
            // Must come before closeWindow(), because it takes the rewards out of the window's
            // container.
            prizes->flyFrom(takeRewards(window().part("container")));
        }
        closeWindow();
    }
};

}  // namespace

TucanRewardMediator::TucanRewardMediator(std::string aliasEpisode)
    : GameWindow(NAME, Priority::PRIORITY_NORMAL, commands<TucanRewardButtonsCommand>()),
      episodeAlias_(std::move(aliasEpisode)) {
    backdrop = Backdrop::never;
    openingSound = {};
}

void TucanRewardMediator::fill() {
    const TucanData* const tucan = model().get<TucanProxy>()->tucanOf(episodeAlias_);
    // An episode without a toucan shows an empty row.
    showRewards(part("container"), tucan ? tucan->rewardProductList : Products());
}

}  // namespace game
