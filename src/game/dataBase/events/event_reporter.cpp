/*
 * Reports the rating event's points to the server and asks for the result at the end. report()
 * sends one request; onReported() takes the answer, reports what has been counted since, and lets
 * a waiting finish() go on to askForResult() once no report is under way. The score and the doubt
 * about the last report live in the saved state of OfflineProxy, so they outlast a run. The
 * commands at the end turn notifications into these calls.
 */
#include "game/dataBase/events/event_reporter.h"

#include <utility>

#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/events/events_data.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/events.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"

namespace game {

using platform::Notification;
using platform::Value;

namespace {

/// After a login without the server, the first push brings the key. The points stay due until then.
bool serverKeepsScore() { return canReachFriends() && hasSessionKey(); }

void setInDoubt(bool inDoubt) {
    OfflineProxy::get().event().setInDoubt(inDoubt);
    OfflineProxy::get().saveNow();
}

EventReporter& reporter() { return proxy<EventsDataProxy>().reporter(); }

}  // namespace

void EventReporter::fetchEvent() {
    if (ConnectionObserver::isOnline()) ask<RequestEventInfoCache>({.server = true});
}

void EventReporter::refreshBots() {
    if (serverKeepsScore()) return ask<RequestEventShowBotRating>({.server = true});
    fetchEvent();
}

void EventReporter::report(int morePoints) {
    if (events_->eventType().empty()) return;
    EventState event = OfflineProxy::get().event();
    event.count(morePoints);
    events_->showCounted();
    // With a report under way, new points are only counted; onReported() sends them when the
    // answer is in.
    if (reporting_ || !serverKeepsScore() || events_->addonIsActive() || event.unreported() == 0) return;

    reporting_ = true;
    // While a former report is in doubt, this one carries 0 points and leaves reportedUpTo_ at 0,
    // so after the answer a score above 0 makes onReported() call report() again. Without doubt, a
    // score of 120 is noted, and only a higher one, say 125, brings another report.
    const int points = event.isInDoubt() ? 0 : event.unreported();
    reportedUpTo_ = points > 0 ? event.score() : 0;
    // Saved before the request leaves: if the run ends without an answer, the next one still knows
    // that the points may have arrived.
    setInDoubt(true);
    using Request = RequestEventGainedRating;
    ask<Request>({.data = Value::object({{Request::COUNT, points}, {Request::TYPE, event.type()}}),
                  .server = true,
                  .onAnswer = {this, &EventReporter::onReported},
                  .onFailure = {this, &EventReporter::onReportLost}});
}

void EventReporter::onReported(const Value& answer) {
    // Such an answer confirms nothing, so the doubt stays set.
    if (!answer.has("UpdateEventsData")) return onReportLost();
    reporting_ = false;
    setInDoubt(false);
    sendAnalytics(TrackEvent::EVENT_DATA_PROGRESS);
    if (OfflineProxy::get().event().score() > reportedUpTo_) report();
    if (!reporting_ && std::exchange(finishWaits_, false)) askForResult();
}

/// A result that waited is asked for at the next start.
void EventReporter::onReportLost() { reporting_ = finishWaits_ = false; }

void EventReporter::finish() {
    // The server has the points of all his devices, and pays one of them: it must know who asks.
    if (canReachFriends() && !hasSessionKey()) return whenLoggedIn({this, &EventReporter::finish});
    report();
    // If report() has sent something, onReported() asks for the result later, after the last
    // points.
    finishWaits_ = reporting_;
    if (!finishWaits_) askForResult();
}

void EventReporter::askForResult() {
    if (!ConnectionObserver::isOnline()) return;
    Question question{.server = true, .onAnswer = {this, &EventReporter::onResult}};
    if (serverKeepsScore()) return ask<RequestEventTimeEnd>(question);
    // Here the server does not keep the score, so it goes along with the question.
    question.data = Value::object({{RequestEventRewardCache::SCORE, OfflineProxy::get().event().score()}});
    ask<RequestEventRewardCache>(question);
}

void EventReporter::onResult(const Value& answer) {
    const auto& result = events_->result();
    sendAnalytics(TrackEvent::EVENT_DATA_PROGRESS,
                  platform::make<RewardAddition>(result ? result->reward : Products()));
    if (!answer.has(HTTPRequestBase::ERROR) && !events_->finishEvent()) events_->onNoResult();
}

void SendEventDataProgressCommand::execute(const Notification& notification) {
    if (notification.type() == EventsDataProxy::CHEAT) return reporter().report(notification.value().asInt());
    if (notification.type() == EventsDataProxy::FORCE || !screens::levelIsOnScreen()) reporter().report();
}

void SendEventFinishCommand::execute(const Notification&) { reporter().finish(); }
void CacheGetEventInfoCommand::execute(const Notification&) {
    // A connected player gets it with his login.
    if (!FBConnectManager::isFBConnected()) reporter().fetchEvent();
}
void SendEventUpdateBotsCommand::execute(const Notification&) { reporter().refreshBots(); }

}  // namespace game
