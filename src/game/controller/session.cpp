/*
 * Logs the player in and joins the server's answer with the state kept on the device.
 * AuthMobileCommand builds one request and takes it to the server or to the local login; both
 * roads meet in onLoggedIn, after which the rules are added and everything goes to the proxies. A
 * server answer first passes through MergeProgressCommand, which works on OfflineProxy and
 * ProgressBuffer and comes back through a callback. LateLoginCommand uses the same request and
 * merge while the game runs, but leaves an answer that changes the world in heardLogin for the
 * next start. BindNewFbidCommand decides whose state OfflineProxy holds.
 */
#include "game/controller/session.h"

#include <algorithm>
#include <cstdio>

#include "game/callers.h"
#include "game/controller/friends/leaderboards.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/friends/friends.h"
#include "game/dataBase/messages/messages.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/auth.h"
#include "game/httpProtocol/requests/messages.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "platform/app/timers.h"
#include "platform/core/clock.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/missing_part.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Notification;
using platform::Value;
using tarvex::log;
using tarvex::Progress;

namespace {

// Months count from 0 in BirthDate, so one is added: year 1990, month 0, day 5 gives "1990-01-05".
std::string dateText(const BirthDate& date) {
    char text[40];
    std::snprintf(text, sizeof text, "%d-%02d-%02d", date.year, date.month + 1, date.day);
    return text;
}

/// By which advertisement a hosting page's player has come.
void addTraffic(Value& request, const PageConfig& page, bool isFB) {
    // An empty value sets nothing, so the request carries only the keys for which the page has
    // named something.
    const auto pass = [&](std::string_view key, const std::string& value) {
        if (!value.empty()) request.set(key, value);
    };
    pass("traffic", page.trafficAdID);
    pass("ad_ref", page.trafficRef);
    if (!isFB) return;
    // The same key as trafficAdID above, and deliberately after it: where both are filled, this
    // one is the "traffic" that goes out.
    pass("traffic", page.trafficSmSt1);
    pass("lead", page.trafficLeadID);
}

// Both the login at the start and the late one are built here. Until the profile has given an id,
// the one saved in the local state stands in; with neither, "uid" goes out as null, not as an
// empty text.
Value loginRequest(const platform::Model& model) {
    const auto& player = *model.get<PlayerProxy>();
    const auto& app = *model.get<tarvex::AppProxy>();
    const std::string& id = player.id().empty() ? OfflineProxy::get().fbId : player.id();
    const std::string revision = app.revision().value_or("");
    Value friends = Value::list();
    for (const auto& one : model.get<FriendsProxy>()->generateFriendsListInApp()) friends.push(one->id());

    Value request = Value::object({{"mobv", "android"},
                                   {"uid", id.empty() ? Value(nullptr) : Value(id)},
                                   {"device", OfflineProxy::get().deviceId},
                                   {"friends", friends},
                                   {"guid", model.get<CommonConfigsProxy>()->sessionGuid()},
                                   {"revision", revision.empty() ? "local" : revision}});
    if (!player.religion().empty()) request.set("re", player.religion());
    if (app.isFB()) request.set("lang", model.get<tarvex::LocalizationProxy>()->language());
    addTraffic(request, model.get<CommonConfigsProxy>()->page(), app.isFB());
    if (player.birthDate().isFull()) request.set("birthday", dateText(player.birthDate()));
    return request;
}

/// Block by block, the login's own values win.
void completeWithRules(Value& clientState, const Value& rules) {
    // Goes one level deep. A login of {"shop": {"a": 1}} and rules of {"shop": {"a": 2, "b": 3}}
    // give {"shop": {"a": 1, "b": 3}}. A block that the login lacks is taken whole, and one that
    // is set but is no object stays as it is.
    for (const auto& [name, block] : rules.fields()) {
        if (!clientState[name].isSet()) {
            clientState.set(name, block);
        } else if (clientState[name].isObject()) {
            for (const auto& [key, value] : block.fields()) {
                if (!clientState[name].has(key)) clientState.edit(name).set(key, value);
            }
        }
    }
}

/// A server that refuses must not keep the player from his game.
bool isLogin(const Value& answer) { return answer.isObject() && !answer.has(HTTPRequestBase::ERROR); }

/// What the screens are built of; all the rest they hear while they are up.
auto worldOf(const LocalState& state) {
    // The tuple holds references, so nothing is copied and the state must outlive it. A field that
    // the screens read only while they are built belongs in this list: left out, a late login
    // would change it under a running screen without starting the game anew.
    return std::tie(state.curentOpenLevelAlias, state.levelResults, state.levelStars,
                    state.lockedEpisodeAlias, state.bonusLevels, state.chests, state.tucans, state.metaQuests,
                    state.globalQuests, state.curentOpenMoonLevelAlias, state.moonResults,
                    state.lockedMoonEpisode);
}

/// Tries the merge on a copy.
bool changesWorld(const Value& login) {
    const OfflineProxy& state = OfflineProxy::get();
    const auto& results = proxy<ProgressBuffer>();
    // Only copies go into the merge: the local state here, and below a new buffer with the
    // unconfirmed results of both worlds. The running game keeps its own, because the answer may
    // still be put aside for a restart and merged then.
    LocalState merged = state;
    const auto unconfirmed = platform::make<ProgressBuffer>();
    unconfirmed->levelsProgress = results.levelsProgress;
    unconfirmed->moonLevelsProgress = results.moonLevelsProgress;
    mergeLogin(login, merged, *unconfirmed, platform::Clock::epochMs());
    return worldOf(merged) != worldOf(state);
}

/// The letters of the running game that the server no longer has: he has taken them on another device. Only
/// the game itself knows the rewards for friends who have come.
Value lettersGone(const Value& letters) {
    // Looks up each letter by its type and then its sender. With letters from 7 and 9 in the game,
    // and only 7 under that type in the answer, the one from 9 is listed. Senders are compared as
    // text, whatever kind of value the server has sent.
    Value gone = Value::list();
    for (const auto& letter : proxy<MessagesProxy>().generateItemsList()) {
        const bool isThere = std::ranges::any_of(letters[letter->type].items(), [&](const Value& sender) {
            return tarvex::toText(sender) == letter->userID;
        });
        if (!isThere && letter->type != SrvAcceptMessageType::ACCEPT_REWARD)
            gone.push(Value::object({{"type", letter->type}, {"friendID", letter->userID}}));
    }
    return gone;
}

/// Where another device has taken over, it keeps the session until he goes on here.
bool isInLobby() { return screens::lobbyIsOnScreen() && !screens::isCovered() && !screens::sessionIsLost(); }

}  // namespace

void AuthMobileCommand::execute(const Notification& notification) {
    progress_ = &bodyOf<Progress>(notification, "AuthMobileCommand: _progress == null");

    // Both files come with the settings, and are answered at once unless those were damaged.
    const auto files = Progress::get({this, &AuthMobileCommand::chooseRoad});
    // Keeps the group of files open while the requests are being added. An answer that comes at
    // once could otherwise end the group after the first file, and chooseRoad would run before the
    // template was asked for. It is released below, when both are in.
    const auto asking = files->concat();
    const auto takeRules = [](const tarvex::Result& file) {
        Value& rules = OfflineProxy::get().cms;
        // Stored before it is checked: cms is replaced by whatever was loaded, also when that
        // turns out to be no object.
        rules = tarvex::loadedData(file.data());
        if (!rules.isObject()) tarvex::tellOfMissingPart(std::string(RequestConfigsOffline::RULES));
    };
    tarvex::Sample::requestContent(RequestConfigsOffline::RULES, {this, takeRules}, files->concat());
    tarvex::Sample::requestContent(RequestAuthOffline::TEMPLATE, {}, files->concat());
    asking->finishProcess();
}

// The one place where this command fails its handle. When the local login fails too, complete() is
// called with the handle still open, so its end is not told in onHandedOut.
void AuthMobileCommand::dispose() {
    if (progress_) progress_->fail("The login has not ended.");
    Command::dispose();
}

void AuthMobileCommand::chooseRoad() {
    request_ = loginRequest(model());
    log::warning("offlineProxy id = ", OfflineProxy::get().fbId);
    log::warning("playerProxy uid = ", model().get<PlayerProxy>()->id());
    OfflineProxy& state = OfflineProxy::get();
    // From here until the merge, this start counts as not logged in at the server. The local road
    // leaves it so, which lets a late login follow.
    state.hasMergedLogin = false;
    // An answer left by LateLoginCommand comes before any request. Taking it out empties
    // heardLogin, so that it serves one start and the next asks afresh.
    if (const Value heard = std::exchange(state.heardLogin, {}); heard.isSet()) return onServerAnswer(heard);
    if (!canReachFriends()) return loginLocally();
    log::warning("online auth = ", request_);
    sendRequest<RequestServerAuth>({.data = request_,
                                    .server = true,
                                    .onAnswer = {this, &AuthMobileCommand::onServerAnswer},
                                    .onFailure = {this, &AuthMobileCommand::loginLocally}});
}

// The road for no connection, a failed request and a refusing server alike. Its answer needs no
// merge and goes straight to onLoggedIn.
void AuthMobileCommand::loginLocally() {
    log::warning("offline auth = ", request_);
    sendRequest<RequestAuth>({.data = request_,
                              .onAnswer = {this, &AuthMobileCommand::onLoggedIn},
                              .onFailure = {this, &AuthMobileCommand::complete}});
}

void AuthMobileCommand::onServerAnswer(const Value& answer) {
    if (!isLogin(answer)) return loginLocally();
    send(GameNotifications::MERGE_PROGRESS,
         platform::make<MergeProgressVO>(
             answer, platform::Callback<const Value&>{this, &AuthMobileCommand::onMerged}));
}

// Sends the merged answer through RequestAuth's own conversion, which takes JSON text, so that
// onLoggedIn gets the same form from either road.
void AuthMobileCommand::onMerged(const Value& answer) {
    onLoggedIn(platform::make<RequestAuth>()->directResponse(platform::toJson(answer)));
}

// The login waits in mainAnswer_ while the rules are fetched, since the proxies are to get both as
// one value.
void AuthMobileCommand::onLoggedIn(const Value& clientState) {
    mainAnswer_ = clientState;
    sendRequest<RequestConfigs>({.onAnswer = {this, &AuthMobileCommand::handOut}});
}

void AuthMobileCommand::handOut(const Value& rules) {
    completeWithRules(mainAnswer_, rules);
    transferData(mainAnswer_, RequestAuth::NAME, {this, &AuthMobileCommand::onHandedOut});
}

void AuthMobileCommand::onHandedOut() {
    send(GameNotifications::DATA_UPDATED);
    endHandle(progress_);
    complete();
}

void LateLoginCommand::execute(const Notification&) {
    // One late login at a time: a second one ends at once while the first still waits or asks. The
    // reference is weak, so it empties with the first command and needs no reset.
    if (running_) return complete();
    running_ = this;
    askInLobby();
}

// Runs anew every 1000 ms until the lobby is free, and checks the connection and the merge flag on
// each round, so the wait ends as soon as the login has become needless or impossible.
void LateLoginCommand::askInLobby() {
    constexpr double momentMs = 1000;
    if (!canReachFriends() || hasMergedLogin()) return complete();  // the start may have logged in meanwhile
    if (!isInLobby()) {
        platform::Timers::after(momentMs, {this, &LateLoginCommand::askInLobby});
        return;
    }
    // Noted before the request goes out, as onHandedOut greets the player only if there was no
    // session key at this moment.
    isFirst_ = !hasSessionKey();
    sendRequest<RequestServerAuth>({.data = loginRequest(model()),
                                    .server = true,
                                    .onAnswer = {this, &LateLoginCommand::onServerAnswer},
                                    .onFailure = {this, &LateLoginCommand::complete}});
}

void LateLoginCommand::onServerAnswer(const Value& answer) {
    if (!isLogin(answer)) return complete();
    if (!isInLobby()) return askInLobby();  // a level has begun meanwhile: once more after it
    if (changesWorld(answer)) {
        // Must be in place before the reload is sent: the new start finds it in chooseRoad and
        // does the real merge there.
        OfflineProxy::get().heardLogin = answer;
        send(GameNotifications::RELOAD_GAME);
        return complete();
    }
    send(GameNotifications::MERGE_PROGRESS,
         platform::make<MergeProgressVO>(
             answer, platform::Callback<const Value&>{this, &LateLoginCommand::onMerged}));
}

void LateLoginCommand::onMerged(const Value& answer) {
    Value clientState = platform::make<RequestAuth>()->directResponse(platform::toJson(answer));
    // Only an answer that lists messages can tell which letters are gone. Without the list nothing
    // is removed.
    if (answer["messages"].isObject())
        clientState.edit("messagesData").set("remove", lettersGone(answer["messages"]));
    transferData(clientState, RequestAuth::NAME, {this, &LateLoginCommand::onHandedOut});
}

void LateLoginCommand::onHandedOut() {
    send(GameNotifications::DATA_UPDATED);
    if (isFirst_) screens::greet();
    askForFriendsResults();
    complete();
}

void MergeProgressCommand::execute(const Notification& notification) {
    if (const auto* merge = notification.body<MergeProgressVO>()) {
        OfflineProxy& state = OfflineProxy::get();
        const Value given =
            mergeLogin(merge->data, state, *model().get<ProgressBuffer>(), platform::Clock::epochMs());
        // Set before the push is sent, because SendOfflineDataCommand logs in instead of pushing
        // as long as no login has been merged.
        state.hasMergedLogin = true;
        send(GameNotifications::SEND_OFFLINE_PROGRESS);
        // The final login is made from what the merge has returned, not from the server's raw
        // answer, and goes to the callback of whoever sent the notification.
        platform::make<RequestAuthOffline>()->loadData(given, {}, merge->callBack);
    }
    complete();
}

// An empty id or the one already saved changes nothing. With no saved id the state stays and
// merely gets its owner; with "5" saved and "8" arriving, everything local is cleared first and
// then saved under "8".
void BindNewFbidCommand::execute(const Notification&) {
    OfflineProxy& state = OfflineProxy::get();
    const std::string& id = model().get<PlayerProxy>()->id();
    if (!id.empty() && id != state.fbId) {
        if (!state.fbId.empty()) {
            send(tarvex::BaseNotifications::CLEAR_LOCAL_DATA);
            state.clearData();
            model().get<ProgressBuffer>()->clearBuffer();
            // The profile came late, and the screen shows the former player's world.
            const auto reload = [] { game::send(GameNotifications::RELOAD_GAME); };
            // The delay of 0 puts the reload after this method, when the new id has been stored.
            // It is skipped while no level is unlocked.
            if (world().lastUnlockedLevel()) platform::Timers::after(0, {&state, reload});
        }
        // Written after the clearing, so that the new id stands whatever clearData has emptied.
        state.fbId = id;
        state.save();
    }
    complete();
}

}  // namespace game
