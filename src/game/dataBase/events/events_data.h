#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/countdown.h"
#include "game/dataBase/data_proxy.h"
#include "game/dataBase/products/products.h"
#include "game/httpProtocol/event_state.h"
#include "platform/core/date.h"

namespace game {

class EventReporter;

/// A row of the rating list.
struct EventBotVO {
    /// From 1; the player is 0.
    int botId = 0;
    double botScore = 0;
    int botPlace = 0;
    /// Empty for a player without a profile.
    std::string botName;

    bool isPlayer() const { return botId == 0; }
};

/// A section of the progress panel: a prize for so many points.
struct AddonEventVO {
    int count = 0;
    bool taked = false;
    Products reward;
};
struct EventProgressData {
    std::vector<AddonEventVO> sections;
};

struct EventResult {
    static constexpr int MAX_PLACE_TO_REWARD = 50;
    std::string type;
    std::string character;
    int place = 0;
    Products reward;
};

/// The rating event: for some days one kind of deed earns points, and the player's place among the bots at
/// the end earns a prize. How it stands is in the player's state (`EventState`); here are the list, the
/// result, and the event's talk with the game.
///
/// An event stays until its prize is taken, or the server has gone on without one. A newer one waits behind
/// it, or is asked for then.
class EventsDataProxy final : public DataProxy {
public:
    static constexpr std::string_view CACHE_GET_EVENT_INFO = "cacheGetEventInfo";
    /// Without a type it waits for the end of a level. `FORCE` does not; `CHEAT` also adds its body.
    static constexpr std::string_view SEND_EVENT_DATA_PROGRESS = "sendEventDataProgress";
    static constexpr std::string_view FORCE = "force", CHEAT = "cheat";
    static constexpr std::string_view SEND_EVENT_FINISH = "sendEventFinish";
    static constexpr std::string_view SEND_EVENT_UPDATE_BOTS_INFO = "sendEventUpdateBotsInfo";
    /// In the last hour the bots are asked for every ten minutes.
    static constexpr int EVENT_UPDATE_BOTS_INFO_ALL_TIME = 3660;
    static constexpr int EVENT_UPDATE_BOTS_INFO_TRY_TIME = 600;

    /// The analytics service has heard of the event in this session.
    bool sendFirstProgressEvent = false;
    /// Its window has not been open yet.
    bool isFirstShow = true;

    EventsDataProxy();
    ~EventsDataProxy() override;
    void onRegister() override;
    void dispose() override;
    void updateData(const platform::Value& data);

    /// It runs, and the player has come far enough to take part.
    bool isActive() const { return isShown() && activeTime() > 0 && isUnlocked(); }
    bool isUnlocked() const;
    /// Of the result that is to be shown, else of the event. Empty when there is none.
    std::string eventType() const;
    std::string character() const;
    int activeTime() const;
    // The time left, as a dial shows it, and its parts.
    std::string strTime() const { return dialText(activeTime()); }
    std::string hoursTxt() const { return platform::figures(timeParts().allHours()); }
    std::string minutesTxt() const { return platform::figures(timeParts().minutes); }
    std::string secondsTxt() const { return platform::figures(timeParts().seconds); }

    /// Best first; the player is among them.
    const std::vector<EventBotVO>& topVec() const { return top_; }
    const EventBotVO& userData() const;
    /// True once for each place that is better than any at an earlier call.
    bool placeBigger();

    void addProgress(std::string_view typeAlias, int value);
    /// Reports what was counted in a level, or without a server.
    void checkProgress();
    /// Brings the list up to what was counted, and keeps it.
    void showCounted();

    bool addonIsActive() const { return isActive() && panel_; }
    const std::optional<EventProgressData>& eProgressData() const { return panel_; }
    /// The first section that is reached and not taken; null when there is none.
    const AddonEventVO* prizeToTake() const;
    bool showIconNew() const { return prizeToTake() != nullptr; }

    /// The result has come, and its prize is not taken yet.
    bool finishEvent() const { return result_.has_value(); }
    const std::optional<EventResult>& result() const { return result_; }
    /// The event is over, and its result has not come.
    bool canGetReward() const;
    /// The server has been asked for the result, and has named none: the event is not over for it, or has won
    /// nothing. Which of them is so, it tells by the event that it has now.
    void onNoResult();
    /// The event is done with; one that has waited takes its place, or else the next is asked for.
    void clearDatas();

    EventReporter& reporter() const { return *reporter_; }

private:
    void readResult(const platform::Value& block);
    void offerCachedEvent(platform::Value block);
    void offerEvent(const platform::Value& block);
    void takeEvent(const platform::Value& block);
    void showEvent();
    void showPanel();
    /// The login has brought it.
    bool isShown() const { return !top_.empty(); }
    platform::TimeParts timeParts() const { return platform::TimeParts(activeTime()); }
    void tick();

    std::vector<EventBotVO> top_;
    std::optional<EventProgressData> panel_;
    std::optional<EventResult> result_;
    /// The server has answered for this event without a result: it is not asked again until the event runs.
    bool hasNoResult_ = false;
    int oldUserPlace_ = -1;
    int botsInfoCounter_ = 0;
    int secondsAtLastTick_ = 0;
    platform::Value waiting_;
    std::int64_t waitingSinceMs_ = 0;
    platform::Ref<EventReporter> reporter_;
};

}  // namespace game
