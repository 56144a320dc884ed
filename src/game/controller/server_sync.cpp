#include "game/controller/server_sync.h"

#include <algorithm>

#include "game/analytics/attribution.h"
#include "game/callers.h"
#include "game/controller/session.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/pushed_goods.h"
#include "game/httpProtocol/requests/session.h"
#include "game/httpProtocol/state_fields.h"
#include "game/lookup.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/shutdown/shutdown_timer_proxy.h"
#include "game/social/social_start.h"
#include "platform/core/clock.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Notification;
using platform::Value;
using tarvex::BaseNotifications;

namespace {

constexpr int secondsUntilAfterTheLevel = 500;

class MergeTickerCommand final : public platform::Command {
public:
    void execute(const Notification&) override {
        auto& timer = *model().get<MergeTimerProxy>();
        if (!timer.isPoused) --timer.timerCount;
        if (timer.timerCount <= 0) {
            // The end of a level brings a push by itself. A login that is still to come waits for it.
            const bool isLater = screens::levelIsOnScreen() && hasMergedLogin();
            timer.timerCount = isLater ? secondsUntilAfterTheLevel : timer.delay();
            if (!isLater) send(GameNotifications::SEND_OFFLINE_PROGRESS);
        }
        complete();
    }
};

/// What the next snapshot says when the server has taken this one, and nothing happens until then.
Value withoutNews(Value snapshot) {
    snapshot.set("lvlResults", Value::list());
    snapshot.set("moonResults", Value::list());
    snapshot.set("takenMessages", Value::list());
    snapshot.erase("dailyBonus");
    return snapshot;
}

/// The snapshot as a text that stays the same while only time passes: in the place of seconds that run down
/// it has the moment when they end.
std::string essenceOf(Value snapshot, const LocalState& state) {
    for (const char* seconds :
         {"livesRT", "balloonsRT", "unlimitLC", "unlimitBC", "unlockETC", "discontTC", "activeRotations"})
        snapshot.erase(seconds);
    const auto end = [](TimeStamp since, double seconds) {
        return seconds > 0 ? static_cast<double>(since) + seconds * 1000 : 0;
    };
    snapshot.set("ends", Value::list({end(state.unlimitLivesTimeStamp, state.unlimitLivesCount),
                                      end(state.unlimitBalloonsTimeStamp, state.unlimitBalloonsCount),
                                      end(state.unlockEpisodeTimeStamp, state.unlockEpisodeTimeCont),
                                      state.discontTimeStamp}));
    return platform::toJson(snapshot);
}

/// Drops the results that the push has carried. What was won while it was on its way is still to be sent.
template <class Results>
void confirm(Results& unconfirmed, const Results& sent) {
    std::erase_if(unconfirmed, [&](const auto& result) { return contains(sent, result); });
}

void reportSecondSession(std::string_view key = screens::SessionKey::LOST) {
    tarvex::log::warning("2 SESSIONS!!!!! ");
    screens::openSessionLost(key);
}

/// Answers whether the game is too old.
bool askForUpdate(const Value& answer) {
    const bool tooOld = RequestServerTest::namesNewerBuild(answer);
    if (tooOld) screens::openSessionLost(screens::SessionKey::NEWER_BUILD);
    return tooOld;
}

void takePushInterval(const Value& answer) {
    const Value& seconds = answer[RequestServerTest::CHECK_POINT_DELAY];
    if (seconds.isNumber()) proxy<MergeTimerProxy>().setDelay(seconds.asInt());
}

}  // namespace

Value snapshotOf(LocalState& state, const ProgressBuffer& unconfirmed, const std::string& socialId) {
    const TimeStamp now = platform::Clock::epochMs();
    state.catchUp(now);
    Value snapshot = Value::object({{"social_id", socialId},
                                    {"lvlResults", toValue(unconfirmed.levelsProgress)},
                                    {"moonResults", toValue(unconfirmed.moonLevelsProgress)},
                                    {"mobv", "android"}});
    forEachField(state, [&](const auto& field, const auto& value) {
        const Value sent = field.push.empty() ? Value() : toValue(value);
        if (!sent.isAbsent() && sent != false) snapshot.set(field.push, sent);
    });
    if (!state.dailyGift || !state.dailyGift->status) snapshot.erase("dailyBonus");
    snapshot.set("livesRT", state.earth().restoreTime(now));
    snapshot.set("balloonsRT", state.moon().restoreTime(now));
    return snapshot;
}

void MergeTimerProxy::setDelay(int seconds) {
    timerCount = delay_ = std::max(seconds, 0);
    if (delay_ > 0) {
        control().reg<MergeTickerCommand>(BaseNotifications::TICKER_STEP_SECOND);
    } else {
        control().del<MergeTickerCommand>();
    }
}

void MergeTimerProxy::dispose() {
    setDelay(0);
    Proxy::dispose();
}

void SendOfflineDataCommand::execute(const Notification& notification) {
    progress_ = notification.body<tarvex::Progress>();
    const auto& player = *model().get<PlayerProxy>();
    OfflineProxy& state = OfflineProxy::get();
    // A new player has nothing yet that the server should know. Without the rules data the state is not true.
    if (player.id().empty() || state.firstAuthTimeStamp == 0 || !state.cms.isObject()) return complete();
    if (!state.hasMergedLogin) {
        // The server would take the little that this device knows for all that he has.
        control().run(platform::classOf<LateLoginCommand>(), {GameNotifications::AUTH, {}, {}});
        return complete();
    }
    if (!ConnectionObserver::isOnline()) return complete();  // what cannot leave is never in doubt

    const auto& unconfirmed = *model().get<ProgressBuffer>();
    Value snapshot = snapshotOf(state, unconfirmed, player.id());
    std::string text = essenceOf(snapshot, state);
    if (text == state.mergeData && hasSessionKey()) return complete();

    state.mergeData = std::move(text);
    whenConfirmed_ = essenceOf(withoutNews(snapshot), state);
    const TimeStamp last = state.pushes.empty() ? 0 : state.pushes.back().number;
    number_ = notePush(state, platform::Clock::epochMs());
    hasNewNumber_ = number_ != last;
    snapshot.set("device", state.deviceId);
    snapshot.set("number", number_);
    state.saveNow();  // or a push that arrives while the game is killed would be unknown to its next start
    sentLevels_ = unconfirmed.levelsProgress;
    sentMoonLevels_ = unconfirmed.moonLevelsProgress;
    sentMessages_ = state.takenMessages;
    sentDailyBonus_ = snapshot.has("dailyBonus");
    sendRequest<RequestMergeProgress>({.data = snapshot,
                                       .server = true,
                                       .onAnswer = {this, &SendOfflineDataCommand::onAnswer},
                                       .onFailure = {this, &SendOfflineDataCommand::complete}});
}

void SendOfflineDataCommand::dispose() {
    // A push that was lost or refused is repeated at the next opportunity.
    auto* const state = model().get<OfflineProxy>();
    if (state && number_ > 0 && !isTaken_) state->mergeData.clear();
    if (progress_) progress_->fail("Nothing was pushed.");
    Command::dispose();
}

void SendOfflineDataCommand::onAnswer(const Value& answer) {
    OfflineProxy& state = OfflineProxy::get();
    const Value& accepted = answer[RequestServerTest::STATUS];
    isTaken_ = accepted == true;
    if (isTaken_) {
        confirmPush(state, number_);
        if (!state.mergeData.empty()) state.mergeData = whenConfirmed_;
        auto& unconfirmed = *model().get<ProgressBuffer>();
        confirm(unconfirmed.levelsProgress, sentLevels_);
        confirm(unconfirmed.moonLevelsProgress, sentMoonLevels_);
        confirm(state.takenMessages, sentMessages_);
        // A taken bonus is remembered only until the server knows of it.
        if (sentDailyBonus_ && state.dailyGift && state.dailyGift->status) state.dailyGift.reset();
        state.save();
    } else if (accepted == false) {
        // An earlier try may have arrived. A server that names logins tells so at the next one.
        if (hasNewNumber_ && !state.login.isSet()) forgetPush(state, number_);
        state.hasMergedLogin = false;
        state.save();
        if (!state.ignorRebootStatus) {
            using Key = screens::SessionKey;
            const Value& device = answer["device"];
            // A login of this device that came late has done it: the next one puts that right.
            if (device != state.deviceId) reportSecondSession(device.isText() ? Key::ELSEWHERE : Key::LOST);
            return complete();
        }
    }
    takePushInterval(answer);
    askForUpdate(answer);
    if (answer["key"].isText()) takeKey(answer.text("key"));
    endHandle(progress_, answer);
    complete();
}

void SendOfflineDataCommand::takeKey(const std::string& key) {
    auto& player = *model().get<PlayerProxy>();
    player.setAuthKey(key);
    if (player.authKey() != key) reportSecondSession();
}

void ConnectionLostCommand::execute(const Notification& notification) {
    if (notification.value().asText() != tarvex::ConnectionResult::EXISTS) return complete();
    // One who has started without the network is connected, but not known yet.
    if (model().get<PlayerProxy>()->id().empty()) {
        startSocialNetwork({this, &ConnectionLostCommand::checkBuild});
    } else {
        checkBuild();
    }
    if (screens::lobbyIsOnScreen() || screens::levelIsOnScreen()) AttributionManager::sendPrivacyRequest();
    send(GameNotifications::ATTRIBUTION_VALIDATION);
    send(GameNotifications::CONNECTION_EXISTS);
}

void ConnectionLostCommand::checkBuild() {
    sendRequest<RequestServerTest>({.server = true,
                                    .onAnswer = {this, &ConnectionLostCommand::onBuildAnswer},
                                    .onFailure = {this, &ConnectionLostCommand::complete}});
    pushForAKey();
}

void ConnectionLostCommand::onBuildAnswer(const Value& answer) {
    askForUpdate(answer);
    if (model().get<MergeTimerProxy>()->delay() == 0 && FBConnectManager::isFBConnected())
        takePushInterval(answer);
    pushForAKey();
    complete();
}

/// Without a key the session has yet to log in at the server; or the login has brought none, and a push does.
void ConnectionLostCommand::pushForAKey() {
    if (!hasSessionKey()) send(GameNotifications::SEND_OFFLINE_PROGRESS);
}

void BuildCheckCommand::execute(const Notification&) {
    sendRequest<RequestServerTest>({.server = true,
                                    .onAnswer = {this, &BuildCheckCommand::onAnswer},
                                    .onFailure = {this, &BuildCheckCommand::complete}});
}

void BuildCheckCommand::onAnswer(const Value& answer) {
    if (!askForUpdate(answer)) {
        takePushInterval(answer);
        const int seconds = answer.integer(RequestServerTest::SHUTDOWN_DELAY);
        if (seconds > 0) model().get<ShutdownTimerProxy>()->TOTAL_COUNT = seconds;
    }
    complete();
}

}  // namespace game
