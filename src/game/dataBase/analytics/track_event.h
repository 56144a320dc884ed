#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "game/dataBase/products/products.h"
#include "platform/facade/notification.h"

namespace game {

/// What the game reports of the player, and what each event carries.
struct TrackEvent {
    static constexpr std::string_view PRELOAD = "preload";   // the load percent
    static constexpr std::string_view SESSION = "session";   // 100
    static constexpr std::string_view BUY = "buy";           // a BuyInfo
    static constexpr std::string_view REAL_BUY = "realBuy";  // {itemId, orderId, price}
    static constexpr std::string_view LEVEL_START = "level_start";
    static constexpr std::string_view LEVEL_FINISH = "level_finish";  // "win", "fail" or "exit"
    static constexpr std::string_view OUT_OF_BUBBLES = "out_of_bubbles";
    static constexpr std::string_view LIFE_FINISH = "life_finish";
    static constexpr std::string_view LOADING_EVENT = "loadingEvent";    // a LoadingAddition
    static constexpr std::string_view EPISODE_UNLOCK = "episodeUnlock";  // an EpisodeUnlockAddition
    static constexpr std::string_view BONUS_LEVEL_ACTIVATION =
        "bonus_level_activated";                                    // the episode's alias
    static constexpr std::string_view ADVERTISING = "advertising";  // the video's placement

    static constexpr std::string_view POST_TO_WALL = "postToWall";                 // the reason
    static constexpr std::string_view SOCIAL_NOTIFICATION = "socialNotification";  // the reason
    static constexpr std::string_view SOCIAL_NETWORK_CONNECT = "socialNetworkConnect";
    static constexpr std::string_view VIRAL_QUEST_TASK_1_COMPLETE = "viralQuestTask1Complete";
    static constexpr std::string_view VIRAL_QUEST_TASK_2_COMPLETE = "viralQuestTask2Complete";
    static constexpr std::string_view VIRAL_QUEST_TASK_3_COMPLETE = "viralQuestTask3Complete";
    static constexpr std::string_view VIRAL_QUEST_TASK_4_COMPLETE = "viralQuestTask4Complete";
    static constexpr std::string_view VIRAL_QUEST_COMPLETE = "viralQuestComplete";

    static constexpr std::string_view QUEST_COMPLETE = "questComplete";  // the task
    static constexpr std::string_view GLOBAL_METAGAME = "main_quest ";   // {planet}; the blank is in the name

    // These carry a RewardAddition, with the details named.
    static constexpr std::string_view QUEST_DAY_COMPLETE = "quest";
    static constexpr std::string_view CHEST_REWARD = "chest_reward";                // {episode}
    static constexpr std::string_view TOUCAN_REWARD = "toucan_reward";              // {episode}
    static constexpr std::string_view METAGAME = "metagame";                        // {cost, questAlias}
    static constexpr std::string_view METAGAME_REWARD = "metagame_reward";          // {episode}
    static constexpr std::string_view EVENT_DATA_PROGRESS = "event_data_progress";  // only at the event's end
};

/// Reports one event: `sendAnalytics(TrackEvent::LEVEL_FINISH, "win")`.
void sendAnalytics(std::string_view event, platform::Body additions = {});

/// The body of "SendAnalytics".
struct SendAnalyticsVO final : platform::Object {
    explicit SendAnalyticsVO(std::string_view name, platform::Body carried = {})
        : event(name), additions(std::move(carried)) {}

    const std::string event;
    const platform::Body additions;
};

struct LoadingAddition final : platform::Object {
    static constexpr std::string_view FIRST_LOAD = "firstLoad", INGAME_LOAD = "ingameLoad";

    LoadingAddition(std::string_view kind, int seconds) : type(kind), time(seconds) {}

    const std::string type;
    const int time;
};

struct EpisodeUnlockAddition final : platform::Object {
    /// The method is "friend", "coins", "time" or "removed".
    EpisodeUnlockAddition(std::string_view method, std::string_view episode)
        : unlockType(method), episodeAlias(episode) {}

    const std::string unlockType;
    const std::string episodeAlias;
};

struct RewardAddition final : platform::Object {
    explicit RewardAddition(Products goods, platform::Value more = {})
        : received(std::move(goods)), details(std::move(more)) {}

    const Products received;
    const platform::Value details;
};

}  // namespace game
