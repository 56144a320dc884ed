/*
 * Translates the game's events into calls on the platform's analytics service. The main way in is
 * sendAnalytics: it looks the event up in customEvents, where a row gives the reported name and a
 * function that builds the parameters, and otherwise picks a method for social logins, levels or
 * purchases. Levels, balances and days are read from the proxies at the moment of the report, so
 * an event has to be raised while they still hold the state it describes. The purchase of a BUY
 * does not come with the payload but lies in the AnalyticsProxy, where it has to be set
 * beforehand.
 */
#include "game/analytics/analytics_service_manager.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "game/analytics/analytics_proxy.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/dailyBonus/daily_bonus.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/quests/day_quests.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/lookup.h"
#include "game/mechanics/counters.h"
#include "game/proxies.h"
#include "game/services/outside.h"
#include "platform/services/analytics_service.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Body;
using platform::Value;
using Resources = platform::AnalyticsService::Resources;

namespace {

using Words = GameTrackingData;

// Gives 0 when the location has no unlocked level, so callers can report the result without a test
// of their own.
int furthestLevel(const LocationProxyBase& location) {
    const LevelData* level = location.lastUnlockedLevel();
    return level ? level->order() : 0;
}

// ---- The parameters of the events that the service knows only by name ----

const Value& detailsOf(const Body& data) {
    // A reward carries its values in details and other events carry them in the body itself;
    // through this, repair and episodeReward take both forms. The result is a reference, to be
    // read while the body lives.
    const auto* reward = data.object<RewardAddition>();
    return reward ? reward->details : data.value();
}

// Adds a parameter for each received good, with its count as the value; a good without an alias
// goes under its type. A body that is no reward gives the parameters back as they came, so the
// builders call this without asking first.
Value withGoods(Value parameters, const Body& data) {
    if (const auto* reward = data.object<RewardAddition>()) {
        for (const auto& good : reward->received)
            parameters.set(good->alias().empty() ? good->type() : good->alias(), good->count());
    }
    return parameters;
}

Value loading(const Body& data) {
    const int percent = data.value().integer(ServiceTrackingData::LOAD_PERCENT);
    Value parameters = Value::object({{"Loading_Preloader", std::to_string(percent) + '%'}});
    // A loading report can come before the progress is initialized. It then goes out with the
    // percentage alone, such as "40%" for 40.
    if (proxy<ProgressProxy>().isInitialized()) parameters.set("Level", reachedLevelOrder());
    return parameters;
}

Value taskDone(const Body& data) {
    // A body without a task is still reported, with an empty Mission_id. The day is the current
    // one at the time of the report, so on day 3 it reads "day_3".
    const auto* task = data.object<QuestTaskInProgress>();
    return Value::object({{"Mission_id", task ? task->name() : ""},
                          {"day_id", "day_" + std::to_string(proxy<QuestProxy>().currentDay())}});
}

Value dayDone(const Body& data) {
    Value parameters =
        withGoods(Value::object({{"day_id", "day_" + std::to_string(proxy<DailyBonusProxy>().day())}}), data);
    // A size of 1 means that only day_id is there and withGoods has added nothing. The extra entry
    // marks a day that brought no goods.
    if (parameters.size() == 1) parameters.set("nothing", "none");
    return parameters;
}

Value episodeReward(const Body& data) {
    const std::string alias = detailsOf(data).text("episode");
    const EpisodeData* episode = proxy<ProgressProxy>().getEpisodeByAlias(alias);
    // For a known episode this is the furthest level unlocked inside it; for an unknown alias it
    // falls back to the level the player has reached overall.
    const int level = episode ? furthestLevel(*episode->locationProxy()) : reachedLevelOrder();
    return withGoods(Value::object({{"episode_number", alias}, {"user_level", level}}), data);
}

Value bonusLevel(const Body& data) {
    const std::string& alias = data.value().asText();
    return Value::object({{"bonus_level_id", aliasNumber(alias)}, {"user_level", reachedLevelOrder()}});
}

Value viralQuest(const Body&) { return Value::object({{"Quest_complete", 1}}); }

Value repair(const Body& data) {
    return Value::object({{"task_id", detailsOf(data).text("questAlias")},
                          {"task_cost", detailsOf(data).number("cost")},
                          {"feather_balance", proxy<PlayerProxy>().feathers()},
                          {"user_level", reachedLevelOrder()}});
}

Value continentDone(const Body& data) {
    return Value::object(
        {{"planet_number", detailsOf(data).text("planet")}, {"coins_balance", proxy<PlayerProxy>().coins()}});
}

Value contest(const Body& data) {
    const auto& events = proxy<EventsDataProxy>();
    // The final place is used only when the event brings a reward and a result exists. A plain
    // progress report keeps the current place even if a result is already there. The score comes
    // from the user data in both cases.
    const bool isResult = data.object<RewardAddition>() && events.result();
    const Value parameters = withGoods(
        Value::object({{"event_score", events.userData().botScore},
                       {"event_place", isResult ? events.result()->place : events.userData().botPlace},
                       {"event_type", events.eventType()}}),
        data);
    tarvex::log::warning(toJson(parameters));
    return parameters;
}

struct CustomEvent {
    std::string_view event;
    std::string_view reportedAs;
    // Takes the whole body and not just its value, because several builders look for a typed
    // object such as RewardAddition in it.
    Value (*parameters)(const Body& data);
};

// Rows may share a reported name: PRELOAD and SESSION look the same to the service, while METAGAME
// and GLOBAL_METAGAME both go out as "metagame" with different parameters. The table is searched
// first, so a row added here takes its event away from the branches in sendAnalytics.
constexpr std::array customEvents{
    CustomEvent{TrackEvent::PRELOAD, "Preloader_loading", loading},
    CustomEvent{TrackEvent::SESSION, "Preloader_loading", loading},
    CustomEvent{TrackEvent::QUEST_COMPLETE, "Mission_Complete", taskDone},
    CustomEvent{TrackEvent::QUEST_DAY_COMPLETE, "Mission_Day_Complete", dayDone},
    CustomEvent{TrackEvent::CHEST_REWARD, "chest_reward", episodeReward},
    CustomEvent{TrackEvent::TOUCAN_REWARD, "toucan_reward", episodeReward},
    CustomEvent{TrackEvent::METAGAME_REWARD, "metagame_reward", episodeReward},
    CustomEvent{TrackEvent::BONUS_LEVEL_ACTIVATION, "bonus_level_activation", bonusLevel},
    CustomEvent{TrackEvent::VIRAL_QUEST_COMPLETE, "Viral_Quest", viralQuest},
    CustomEvent{TrackEvent::METAGAME, "metagame", repair},
    CustomEvent{TrackEvent::GLOBAL_METAGAME, "metagame", continentDone},
    CustomEvent{TrackEvent::EVENT_DATA_PROGRESS, "trekking_event_data", contest},
};

}  // namespace

AnalyticsServiceManager::AnalyticsServiceManager(std::shared_ptr<platform::AnalyticsService> service)
    : service_(std::move(service)) {
    // The parameter has been moved from by now, so only service_ may be used, and it must not be
    // null. The user id and the log level are set before the start, so that they hold from the
    // beginning; level 0 agrees with the initial logEnable_.
    service_->setUserId(OfflineProxy::get().deviceId);
    service_->setLogLevel(0);
    service_->start(Outside::setting("analyticsAppKey"), Outside::setting("analyticsSecretKey"));
}

void AnalyticsServiceManager::sendAnalytics(const Body& collectedData, std::string_view event) {
    // The test covers this method only. Reports with a method of their own, such as tutorialDone
    // and advParams, do not pass through here.
    if (proxy<CurrentLevelProxy>().testMode) return;
    tarvex::log::warning("sendAnalytics ", event);

    const Value& data = collectedData.value();
    // An event that matches neither the table nor a branch below is dropped without an error,
    // which lets the caller pass on whatever it hears.
    if (const CustomEvent* custom = findBy(customEvents, &CustomEvent::event, event)) {
        service_->customEvent(custom->reportedAs, custom->parameters(collectedData));
    } else if (event.starts_with("viralQuestTask")) {
        // The event's own name becomes the parameter: "viralQuestTask2" is reported as
        // "Viral_Quest" with {"viralQuestTask2": 1}, under the same name as the completed quest.
        service_->customEvent("Viral_Quest", Value::object({{std::string(event), 1}}));
    } else if (event == TrackEvent::SOCIAL_NETWORK_CONNECT) {
        connectToSocialNetwork();
    } else if (event == TrackEvent::LEVEL_START) {
        levelStart();
    } else if (event == TrackEvent::OUT_OF_BUBBLES) {
        customLevelEvent(event);
    } else if (event == TrackEvent::LEVEL_FINISH) {
        levelFinish(data);
    } else if (event == TrackEvent::REAL_BUY) {
        service_->realPayment(data.text("orderId"), data.number("price"), data.text("itemId"), DEFAULT_REAL);
    } else if (event == TrackEvent::BUY) {
        // The pointer was set by purchase() in the proxy's file while the payload of this same
        // event was being built. Whoever sends BUY here by another way has to set it first.
        buy(*proxy<AnalyticsProxy>().payment.paymentInfo);
    }
}

void AnalyticsServiceManager::setLogEnable(bool enable) {
    logEnable_ = enable;
    service_->setLogLevel(enable ? 1 : 0);
}

void AnalyticsServiceManager::socialNetworkPost(std::string_view reason) { service_->socialPost(reason); }

void AnalyticsServiceManager::tutorialDone(int step) { service_->tutorialStep(step); }

void AnalyticsServiceManager::loadingInfo(const LoadingAddition& info) {
    service_->customEvent("screen_loading",
                          Value::object({{"screen_type", info.type}, {"seconds", info.time}}));
}

void AnalyticsServiceManager::episodeUnlock(std::string_view episodeAlias, std::string_view unlockMethod) {
    const EpisodeData* episode = world().getEpisodeByAlias(episodeAlias);
    // Three methods are renamed, so "coins" becomes "unlock_for_money"; another one goes out as it
    // came. An alias without an episode is reported with the number 0.
    const std::string_view method = unlockMethod == "friend"  ? "unlock_for_friends"
                                    : unlockMethod == "time"  ? "unlock_for_time"
                                    : unlockMethod == "coins" ? "unlock_for_money"
                                                              : unlockMethod;
    service_->customEvent("Location_unlock", Value::object({{"location_id", episode ? episode->order() : 0},
                                                            {"unlock_method", method}}));
}

void AnalyticsServiceManager::advParams(std::string_view advType) {
    tarvex::log::warning("advertising ", advType);
    service_->customEvent(
        "advertising", Value::object({{"advertising_event", advType}, {"user_level", reachedLevelOrder()}}));
}

void AnalyticsServiceManager::connectToSocialNetwork() {
    const PlayerProxy& player = proxy<PlayerProxy>();
    service_->socialConnect();
    // The gender is 1 for "male" and 2 for anything else, an empty text included. The age goes
    // through Value to become a number.
    service_->userProfile({.name = player.firstName() + ' ' + player.lastName(),
                           .photo = player.avatar(),
                           .gender = player.sex() == "male" ? 1 : 2,
                           .age = Value(player.age()).asInt()});
}

void AnalyticsServiceManager::buy(const BuyInfo& purchase) {
    const BuyInfoItem paid = purchase.generateCurrencyInfo();
    // Purchases for real money are reported by realPayment on REAL_BUY. Going on here would count
    // them a second time, as a purchase with game currency.
    if (paid.type == PaymentTrackingData::REAL) return;
    std::string name = purchase.getAddition(BuyInfo::PRODUCT_PACK_NAME).asText();
    // A purchase without a pack name is known by its transaction id, and the chosen text fills
    // both of the first two arguments below.
    if (name.empty()) name = purchase.getAddition(BuyInfo::TRANSACTION_ID).asText();
    // The price is cut to a whole number and raised to at least 1, so a price of 0 is reported as
    // 1 and 25 stays 25. Its key joins type and alias with a slash.
    service_->inAppPurchase(name, name, purchase.getAddition(BuyInfo::PRODUCT_PACK_AMOUNT).asInt(1),
                            {{paid.type + '/' + paid.alias, std::max(static_cast<int>(paid.amount), 1)}});
}

// ---- Levels ----

void AnalyticsServiceManager::levelStart() {
    const LevelData* level = proxy<CurrentLevelProxy>().levelData();
    // A level without a predecessor reports an empty alias for it; without a current level nothing
    // is reported.
    if (level) service_->progressionStart(level->alias(), level->prev() ? level->prev()->alias() : "", 1);
}

void AnalyticsServiceManager::levelFinish(const Value& data) {
    const LevelData* level = proxy<CurrentLevelProxy>().levelData();
    if (!level) return;

    Value selected = Value::object({{"level_number", level->alias()}});
    Resources all;
    // Returns the entries of one list and, on the side, writes them into selected and all, which
    // gather the entries of the three lists. An entry without a currency is skipped.
    const auto resourcesOf = [&](const Value& entries) {
        Resources these;
        for (const Value& entry : entries.items()) {
            std::string name = entry.text(Words::CURRENCY);
            const std::string type = entry.text(Words::TYPE);
            if (name.empty()) continue;
            // With the currency "a" and the type "b" the name becomes "a/b"; if the type is the
            // word for coins it becomes "a/gold". When both are equal the name stays as it is.
            if (type != name) name += '/' + (type == Words::COINS ? "gold" : type);
            // The "Item_select" event gets the amount as it is, while the resource maps get at
            // least 1: an amount of 0 shows as 0 there and as 1 in progressionEnd and levelUp.
            selected.set(name, entry.integer(Words::AMOUNT));
            all[name] = these[name] = std::max(entry.integer(Words::AMOUNT), 1);
        }
        return these;
    };
    // Called only for what it adds to selected and all. The three calls write into the same two
    // objects, so their order decides whose amount stands when a name occurs in more than one
    // list.
    resourcesOf(data[Words::USER_CURRENCY]);
    const Resources earned = resourcesOf(data[Words::ENTITY][Words::RECEIVED]);
    const Resources spent = resourcesOf(data[Words::ENTITY][Words::SPENT]);

    // Only the success status counts as won; the fail status and a missing one are both a loss.
    const bool won = data.text(Words::STATUS_FINISH) == Words::FINISH_STATUS_SUCCESS;
    // A lost level reports no earnings, although the received entries are already in selected and
    // all. What was spent is reported either way.
    service_->progressionEnd(level->alias(), won, won ? earned : Resources(), spent);
    if (level->next()) service_->levelUp(level->next()->order(), all);
    service_->customEvent("Item_select", selected);
    customLevelEvent(TrackEvent::LEVEL_FINISH, won);
}

// The level's mode decides the reported name and the goal's word. With OUT_OF_BUBBLES the value of
// isWin plays no part, because the event's name is tested first.
void AnalyticsServiceManager::customLevelEvent(std::string_view eventName, bool isWin) {
    struct Mode {
        std::string_view name, reportedAs, goal;
    };
    // An empty goal, as with "wheel", means that addGoal adds nothing for this mode.
    constexpr std::array modes{Mode{"classic", "LevelType_1", "cells_earned"},
                               Mode{"save", "LevelType_2", "nestling_save"}, Mode{"wheel", "LevelType_3", ""},
                               Mode{"hit", "LevelType_4", "boss_hit"}};
    const auto& level = proxy<CurrentLevelProxy>();
    // The room may be absent, so it is asked for as a pointer and tested, unlike the level proxy
    // above.
    const auto* room = platform::Facade::instance().model.get<GameRoomProxy>();
    if (!room || !level.definition()) return;
    // A mode that is not in the table is not reported at all, so a new mode needs a row.
    const Mode* const mode = findBy(modes, &Mode::name, level.mode());
    if (!mode) return;

    Value parameters;
    // The goal's word and the ending make the key: in "classic" with a progress of 12, running out
    // of bubbles gives "cells_earned_continue" 12 and a loss gives "cells_earned_fail" 12. A win
    // reports points and shots instead.
    const auto addGoal = [&](const char* ending) {
        if (!mode->goal.empty())
            parameters.set(std::string(mode->goal) + ending, room->goalProgress().current());
    };
    if (eventName == TrackEvent::OUT_OF_BUBBLES) {
        addGoal("_continue");
    } else if (isWin) {
        parameters.set("points_earned_success", room->score().current());
        parameters.set("shots_success", room->shots);
    } else {
        addGoal("_fail");
        parameters.set("shots_fail", room->shots);
    }
    parameters.set("LevelType_id", level.alias());
    service_->customEvent(mode->reportedAs, parameters);
}

}  // namespace game
