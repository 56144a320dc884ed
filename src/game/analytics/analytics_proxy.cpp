/*
 * Hands the game's analytics events to the attribution service, the analytics service and the
 * hosting page, in this order. SendAnalyticsCommand does the work: it builds a payload from the
 * sender's body, with a table that says which events go through a collector and which page
 * function they call. The other commands load the hub's data, start the service after a transfer,
 * and turn tutorial steps and finished tasks into reports. They share the AnalyticsProxy, whose
 * onRegister binds them to their notifications. The payload has to be built first, because the
 * later steps read what its building has stored.
 */
#include "game/analytics/analytics_proxy.h"

#include <array>

#include "game/analytics/attribution.h"
#include "game/analytics/collectors.h"
#include "game/callers.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/progress/levels.h"
#include "game/dataBase/quests/day_quests.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "platform/services/hosting_page.h"
#include "platform/services/services.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/words.h"

namespace game {

using platform::Body;
using platform::Notification;
using platform::Services;
using platform::ThrowError;
using platform::Value;
using tarvex::log;

namespace {

using Words = GameTrackingData;

AnalyticsProxy& hub() { return proxy<AnalyticsProxy>(); }

// ---- The events with a collected payload: each begins with what its sender has given ----

Value loadPercent(const Body& additions) {
    // A missing percentage is an error and does not count as 0, so a sender has to give a number
    // even when loading has just begun.
    if (additions.empty()) throw ThrowError("ERROR_SESSION_PROGRESS");
    return Value::object({{ServiceTrackingData::LOAD_PERCENT, additions.value().asInt()}});
}

Value purchase(const Body& additions) {
    auto* info = additions.object<BuyInfo>();
    if (!info) {
        throw ThrowError(
            "Для события аналитики \"buy\" должена быть указана информация о покупке "
            "в виде объекта BuyInfo в полеadditions.");
    }
    // The purchase is kept in the hub and not in the returned payload. The service manager's buy()
    // dereferences this pointer when the same event reaches it, and the check above has made sure
    // that it is not null.
    hub().payment.paymentInfo = info;
    return Value::object();
}

Value nothing(const Body&) { return Value::object(); }

// Turns the sender's word into the status that levelFinish() of the service manager compares:
// "win" gives the success status, "fail" and "exit" both give the fail status. Another text raises
// no error but leaves the status unset here; a body that is no text throws.
Value finishStatus(const Body& additions) {
    if (!additions.value().isText()) throw ThrowError("ERROR_SESSION_PROGRESS");
    const std::string& end = additions.value().asText();
    Value payload = Value::object();
    if (end == "win") payload.set(Words::STATUS_FINISH, Words::FINISH_STATUS_SUCCESS);
    if (end == "fail" || end == "exit") payload.set(Words::STATUS_FINISH, Words::FINISH_STATUS_FAIL);
    return payload;
}

// How one event gets its payload. First begin checks the sender's body and makes the object, then
// collect works on that same object, and pageFunction names what is called in the page. For a
// PRELOAD with 40, loadPercent puts 40 under LOAD_PERCENT, CollectorPreload::collect comes next,
// and the page gets sendPreload with the result.
struct Collected {
    std::string_view event;
    Value (*begin)(const Body& additions);
    void (*collect)(AnalyticsProxy& hub, Value& payload);
    std::string_view pageFunction;
};

constexpr std::array collectedEvents{
    Collected{TrackEvent::PRELOAD, loadPercent, CollectorPreload::collect, "sendPreload"},
    Collected{TrackEvent::SESSION, loadPercent, CollectorSession::collect, "sendSession"},
    Collected{TrackEvent::BUY, purchase, CollectorBuy::collect, "sendBuy"},
    Collected{TrackEvent::LEVEL_START, nothing, CollectorLevelStart::collect, "sendLevelStart"},
    Collected{TrackEvent::LEVEL_FINISH, finishStatus, CollectorLevelFinish::collect, "sendLevelComplete"},
};

/// Their text is for the analytics service: a page hears only that they have happened.
constexpr std::array<std::string_view, 3> eventsWithReason{
    TrackEvent::POST_TO_WALL, TrackEvent::SOCIAL_NOTIFICATION, TrackEvent::ADVERTISING};

// Takes one event through all receivers. The steps share event_ and pageFunction_, so event_ has
// to be set before payloadOf looks it up, and payloadOf has to run before tellPage.
class SendAnalyticsCommand final : public platform::Command {
    void execute(const Notification& notification) override {
        const auto& report = bodyOf<SendAnalyticsVO>(
            notification, "Телом оповещения \"SendAnalytics\" должен быть объект SendAnalyticsVO.");
        event_ = report.event;
        const Body payload = payloadOf(report.additions);

        if (event_ == TrackEvent::ADVERTISING) log::warning(event_, ": ", report.additions.value());
        // Attribution gets the sender's own body and not the payload: for LEVEL_FINISH the payload
        // is by now an object, while tellAttribution compares the text "win".
        tellAttribution(report.additions.value());
        // Without the service the event still reaches attribution and the page.
        if (auto& service = hub().iAnalyticsService) tellService(*service, payload);
        const auto* reward = payload.object<RewardAddition>();
        const bool isForService = contains(eventsWithReason, event_);
        // Of a reward the page gets the details only. The received goods stay with the typed
        // object, from which the service manager reads them.
        tellPage(reward ? reward->details : isForService ? Value::object() : payload.value());
        complete();
    }

    // A body that has no row in the table and whose value is no object comes back unchanged, which
    // lets tellService and the service manager still find typed additions in it, such as
    // LoadingAddition. In the other cases the result is a new body around a plain value.
    Body payloadOf(const Body& additions) {
        const Collected* const collected = findBy(collectedEvents, &Collected::event, event_);
        if (!collected && !additions.value().isObject()) return additions;

        Value payload = collected ? collected->begin(additions) : additions.value();
        if (collected) {
            collected->collect(hub(), payload);
            pageFunction_ = collected->pageFunction;
        }
        // Erased after collect, so that keys which a collector may have added go too. Done
        // earlier, they could reach the service and the page.
        for (const char* personal : {ServiceTrackingData::HARDWARE_ID, SocialTrackingData::EMAIL,
                                     SocialTrackingData::FB_TOKEN_FOR_BUISNESS}) {
            payload.erase(personal);
        }
        return payload;
    }

    void tellAttribution(const Value& additions) const {
        if (event_ == TrackEvent::REAL_BUY) {
            AttributionManager::trackInAppPurchase(additions);
            // The exchange sets the flag and returns its old value, so only the first real
            // purchase goes past this line. The flag is saved before FIRST_BUY is sent, which
            // keeps a restart from sending it again.
            if (std::exchange(OfflineProxy::get().isFirstBuyMade, true)) return;
            OfflineProxy::get().save();
            AttributionManager::trackEvent(AttributionManager::FIRST_BUY,
                                           toJson(Value::object({{"price", additions["price"]}})));
        } else if (event_ == TrackEvent::LEVEL_FINISH && additions.asText() == "win") {
            // The order and the state are read at the moment the event is heard, so a change to
            // the level's state before the event also changes this answer.
            const CurrentLevelProxy& level = *model().get<CurrentLevelProxy>();
            if (level.order() == 2 && level.levelData()->state() == LevelState::AVAILABLE)
                AttributionManager::levelAchieved();
        }
    }

    // At most one branch makes a report of its own, and then sendAnalytics gets the event in each
    // case. It passes over names it does not know, so an advertisement is not reported twice.
    void tellService(AnalyticsServiceManager& service, const Body& payload) const {
        if (event_ == TrackEvent::POST_TO_WALL || event_ == TrackEvent::SOCIAL_NOTIFICATION) {
            service.socialNetworkPost(payload.value().asText());
        } else if (event_ == TrackEvent::ADVERTISING) {
            service.advParams(payload.value().asText());
        } else if (const auto* gate = payload.object<EpisodeUnlockAddition>()) {
            service.episodeUnlock(gate->episodeAlias, gate->unlockType);
        } else if (const auto* loading = payload.object<LoadingAddition>()) {
            service.loadingInfo(*loading);
        }
        service.sendAnalytics(payload, event_);
    }

    void tellPage(Value payload) const {
        // This comes before the checks below, so Facebook also hears of events without a page
        // function and of purchases for real money. An unset payload goes out as an empty object.
        if (model().get<tarvex::AppProxy>()->isFB())
            FBAnalytics::sendFacebookAnalitics(event_, {}, payload.isSet() ? payload : Value::object());

        const auto page = Services::instance().page;
        // The page knows of its own payments.
        const bool forMoney = payload[PaymentTrackingData::PURCHASE_DETAILS][Words::SPENT].text(
                                  Words::CURRENCY) == PaymentTrackingData::REAL;
        // Three cases end here: there is no page, the event has no row in collectedEvents, or real
        // money was spent. For an event such as QUEST_COMPLETE this is the usual way out.
        if (!page || pageFunction_.empty() || forMoney) {
            return log::warningch(tarvex::LogChannel::ANALYTICS,
                                  "[SendAnalyticsCommand]: не удалось связаться со страницей.");
        }
        // The service manager's levelFinish reads the received and spent entries from this part.
        // The page does without it, and tellService has already run.
        payload.erase(Words::ENTITY);
        const std::string text = toJson(payload);
        page->call(std::string(pageFunction_) + '(' + text + ')', {});
        log::infoch(tarvex::LogChannel::ANALYTICS, "Отправка аналитики.\nСобытие: \"", event_, "\"\n", text);
    }

    std::string event_;
    // Points into the constant table, so it needs no copy; it stays empty for an event without a
    // row.
    std::string_view pageFunction_;
};

// ---- What else the hub hears ----

struct UpdateAnalyticsCommand final : UpdateCommand<AnalyticsProxy> {
    std::string wrongBodyMessage() const override {
        return "В теле оповещения ожидался объект UpdateDataVO.";
    }
};

/// The service is started when the device's id is known.
class AfterUpdateAnalyticsCommand final : public platform::Command {
    void execute(const Notification&) override {
        const auto& service = Services::instance().analytics;
        // Building the manager starts the service, and this command can run after more than one
        // transfer. The test for an empty optional keeps the service from being started again.
        if (service && !hub().iAnalyticsService) hub().iAnalyticsService.emplace(service);
        complete();
    }
};

class TutorialTrackCommand final : public platform::Command {
    void execute(const Notification& opened) override {
        if (auto& service = hub().iAnalyticsService) {
            for (const Value& alias : opened.value().items()) report(*service, alias.asText());
        }
        complete();
    }

    // The step with order 1 sends -1 and then 1; FINISH_LEVEL_10 sends its own order and then -2.
    // An alias without step data sends nothing.
    void report(AnalyticsServiceManager& service, std::string_view alias) const {
        constexpr int begun = -1, finished = -2;
        const TutorialStepData* step = model().get<TutorialProxy>()->getStepData(alias);
        if (!step) return;
        if (step->order == 1) service.tutorialDone(begun);
        service.tutorialDone(step->order);
        if (alias == TutorialStep::FINISH_LEVEL_10) service.tutorialDone(finished);
    }
};

class QuestCompleteTrackCommand final : public platform::Command {
    void execute(const Notification& task) override {
        // The task goes on unchanged, because taskDone in the service manager takes the name from
        // the QuestTaskInProgress in this body.
        sendAnalytics(TrackEvent::QUEST_COMPLETE, task.body());
        complete();
    }
};

}  // namespace

// The service data is filled in before the commands are bound, so that the first event finds it
// complete.
void AnalyticsProxy::onRegister() {
    const auto& app = *model().get<tarvex::AppProxy>();
    service.guid = model().get<CommonConfigsProxy>()->sessionGuid();
    service.version = PROTOCOL_VERSION;
    service.application = {app.localAppName(), app.revision().value_or("")};
    service.platform = tarvex::lowerCase(app.platform());
    const PageConfig& page = model().get<CommonConfigsProxy>()->page();
    service.isInstall = page.serverInstallResult;
    service.installDate = page.serverInstallData;
    if (!page.pageTrackerKey.empty()) pageViews_.emplace(page.pageTrackerKey, app.applicationURL());

    on<SendAnalyticsCommand>(GameNotifications::SEND_ANALYTICS);
    onTransfer<UpdateAnalyticsCommand>();
    afterTransfer<AfterUpdateAnalyticsCommand>();
    on<TutorialTrackCommand>(GameNotifications::TUTORIAL_OPENED);
    on<QuestCompleteTrackCommand>(QuestsNotifications::TASK_COMPLETE);
}

void AnalyticsProxy::updateData(const Value& data) {
    payment.readTags(data);
    readKey(data, ServiceTrackingData::INSTALL_DATE, social.installDate);
    // The presence of the key is enough, whatever its value, and nothing here sets the flag back.
    if (data.has(ServiceTrackingData::IS_INSTALL)) service.canSandInstallValue = true;
    // The switch can only reach a service that exists, and a transfer without this section leaves
    // logging as it was.
    if (const Value& switches = data["game_config"]["analytic"]; iAnalyticsService && switches.isSet())
        iAnalyticsService->setLogEnable(switches.flag("AnalyticsService_Log"));
}

}  // namespace game
