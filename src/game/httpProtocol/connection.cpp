/*
 * Finds out whether the game's server answers by loading its address, keeps the result and sends
 * it to the rest of the game. A probe makes up to two tries; a failed one plans the next by
 * itself, while after a good one networkChanged has to ask for it. The state lives in the one
 * observer that init registers; before that the game counts as offline and nobody is made to wait.
 */
#include "game/httpProtocol/connection.h"

#include <algorithm>

#include "game/callers.h"
#include "game/services/fb_connect_manager.h"
#include "game/services/outside.h"
#include "platform/app/url_loader.h"
#include "platform/core/clock.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Clock;
using platform::Timers;

namespace {

constexpr int triesOfAProbe = 2;
constexpr double secondsForATry = 5;
constexpr double betweenProbesMs = 30'000;
constexpr double startWaitsMs = 1000;

ConnectionObserver* observer() { return platform::Facade::instance().model.get<ConnectionObserver>(); }

/// Of the log only errors reach the terminal, and this is none.
void tellThePlayer(std::string_view line) {
    tarvex::log::warning(line);
    platform::Log::toTerminal(platform::Log::Level::warning, {}, line);
}

}  // namespace

ConnectionObserver::ConnectionObserver() : loader_(platform::make<platform::UrlLoader>()) {
    loader_->complete.add({this, &ConnectionObserver::onAnswer});
}

ConnectionObserver::~ConnectionObserver() = default;

void ConnectionObserver::dispose() {
    loader_->dispose();
    Proxy::dispose();
}

void ConnectionObserver::init() {
    platform::Facade::instance().model.reg<ConnectionObserver>();
    observer()->probe();
}

bool ConnectionObserver::isOnline() { return observer() && observer()->online_; }

void ConnectionObserver::waitForFirstProbe(const platform::Ref<tarvex::Progress>& progress) {
    ConnectionObserver* const self = observer();
    if (!self || self->hasResult_) return progress->finishProcess();
    self->waiting_.push_back(progress);
    // The timer releases everybody who waits by then, so one who came later may wait less than a
    // second.
    Timers::after(startWaitsMs, {self, &ConnectionObserver::releaseWaiting});
}

void ConnectionObserver::networkChanged() {
    if (observer()) observer()->probeSoon();
}

void ConnectionObserver::probeSoon() {
    if (nextProbe_ != 0 || loader_->loading() || Outside::url(Outside::HOST).empty()) return;
    // Probes start at least 30 seconds apart: 12 seconds after the last start this waits 18,000
    // ms, and after 40 seconds the negative rest becomes 0.
    const double wait = betweenProbesMs - static_cast<double>(Clock::now() - probedAtMs_);
    nextProbe_ = Timers::after(std::max(wait, 0.0), {this, &ConnectionObserver::probe});
}

void ConnectionObserver::probe() {
    // Must be cleared, or probeSoon would take this timer as still pending and never plan another.
    nextProbe_ = 0;
    tries_ = 0;
    probedAtMs_ = Clock::now();
    ask();
}

void ConnectionObserver::ask() {
    const std::string server = Outside::url(Outside::HOST);
    // Leaves tries_ at 0, by which report knows that nothing was asked.
    if (server.empty()) return report(false);
    ++tries_;
    loader_->load({.url = server, .timeLimit = secondsForATry});
}

void ConnectionObserver::onAnswer(const platform::UrlAnswer& answer) {
    const bool reached = answer && answer.status / 100 == 2;
    // The first failure only leads to a second try; a status such as 204 counts as reached, 301
    // does not.
    if (!reached && tries_ < triesOfAProbe) return ask();
    report(reached);
}

void ConnectionObserver::report(bool online) {
    // Worked out before the fields change. A first probe that fails is told, and so is the loss of
    // a connection; further failures while offline are not, nor is a missing server.
    const bool wasExpected = online_ || (!hasResult_ && tries_ > 0);
    if (wasExpected && !online) tellThePlayer("The server does not answer: the game goes on offline.");
    online_ = online;
    hasResult_ = true;
    tarvex::log::warning(tries_ == 1 ? "g" : "s", " INTERNET CONNECTION STATUS IS ", online);
    send(tarvex::BaseNotifications::CHECK_CONNECTION_RESULT,
         online ? tarvex::ConnectionResult::EXISTS : tarvex::ConnectionResult::LOST);
    if (!online) probeSoon();
    releaseWaiting();
}

void ConnectionObserver::releaseWaiting() {
    // The list is emptied first, so a later call, by timer or result, ends no handle twice.
    for (const auto& progress : std::exchange(waiting_, {})) endHandle(progress);
}

bool canReachFriends() { return FBConnectManager::isFBConnected() && ConnectionObserver::isOnline(); }

}  // namespace game
