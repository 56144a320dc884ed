/*
 * Keeps one login state for the whole game and hands requests on to the platform's social network.
 * Profile, graph and dialog requests go through `networkFor`, which answers with an error by timer
 * where there is no network. Login and logout park their callback in the shared state instead;
 * `setFBConnected` then stores the flag, sends `NEW_STATUS` and releases that callback. It is
 * reached from the handler given to the network in `init`, or from `setLater` when the answer is
 * known without asking.
 */
#include "game/services/fb_connect_manager.h"

#include <utility>

#include "game/proxies.h"
#include "game/services/outside.h"
#include "platform/app/timers.h"
#include "platform/facade/facade.h"
#include "platform/services/services.h"
#include "tarvex/utils/words.h"

namespace game {

namespace {

using platform::SocialNetwork;

constexpr std::string_view readPermissions =
    "public_profile, user_birthday, user_friends, email, user_hometown, user_location";
// The "friends" part spares a request: `InitFBUserDataCommand` takes the first page of friends out
// of this same reply and asks only for the pages after it.
constexpr std::string_view profileFields =
    "locale,devices,gender,email,birthday,last_name,first_name,id,currency,link,"
    "picture.height(160).width(160),"
    "friends.fields(first_name,last_name,picture.height(100).width(100),installed)";

struct Login final : platform::Object {
    bool connected = false;
    platform::Callback<bool> waiting;
};

platform::Ref<Login>& login() {
    static platform::Ref<Login> kept = platform::make<Login>();
    return kept;
}

SocialNetwork* network() { return platform::Services::instance().social.get(); }

/// Null where there is none; the caller then hears of that.
SocialNetwork* networkFor(const FBConnectManager::Reply& callBack) {
    if (!network()) {
        // The lambda holds a copy of `callBack`, because the reference may be dead by the time the
        // timer fires.
        platform::Timers::after(
            0, {login().get(), [callBack] { callBack({.error = "There is no social network."}); }});
    }
    return network();
}

void setLater(bool connected) {
    platform::Timers::after(0, {login().get(), [connected] { FBConnectManager::setFBConnected(connected); }});
}

}  // namespace

void FBConnectManager::init() {
    // A fresh state takes the place of the old one, so a callback still parked there is no longer
    // reached by `setFBConnected`.
    login() = platform::make<Login>();
    // A hosting page has logged its visitor in before the game starts.
    login()->connected = platform::Services::instance().page != nullptr;
    // With a hosting page the flag is set directly, so no `NEW_STATUS` goes out here and the
    // network is not started.
    if (login()->connected || !network()) return;
    network()->start(Outside::setting("socialAppId"),
                     {login().get(), [](SocialNetwork::Login state) {
                          setFBConnected(state == SocialNetwork::Login::loggedIn);
                      }});
}

bool FBConnectManager::isFBConnected() { return login()->connected; }

void FBConnectManager::setFBConnected(bool connected) {
    login()->connected = connected;
    send(NEW_STATUS, connected);
    // The slot is emptied before the callback runs. A callback that asks for another login or
    // logout can therefore park a new one without losing it.
    std::exchange(login()->waiting, nullptr)(connected);
}

void FBConnectManager::loginFacebook(platform::Callback<bool> callBack) {
    login()->waiting = std::move(callBack);
    // `login` takes no callback, so the parked one waits for the next `setFBConnected`. Otherwise
    // the result is known already: true for a network that is authenticated, false for none.
    if (network() && !network()->isAuthenticated()) {
        network()->login(readPermissions);
    } else {
        setLater(network() != nullptr);
    }
}

void FBConnectManager::logoutFacebook(platform::Callback<bool> callBack) {
    login()->waiting = std::move(callBack);
    if (network()) {
        network()->logout();
    } else {
        setLater(false);
    }
}

void FBConnectManager::getMeFacebook(Reply callBack) {
    if (auto* social = networkFor(callBack)) social->ownProfile(profileFields, callBack);
}

void FBConnectManager::customGraphRequest(std::string_view url, Reply callBack, const platform::Value& params,
                                          std::string_view permission) {
    if (auto* social = networkFor(callBack)) social->graph(url, params, permission, callBack);
}

void FBConnectManager::gameRequestFacebook(const std::string& message,
                                           const std::vector<std::string>& targets, Reply callBack) {
    // The targets "12" and "34" become "12,34".
    const std::string recipients = tarvex::join(targets, ",");
    if (auto* social = networkFor(callBack)) social->gameRequestDialog({message, recipients}, callBack);
}

void FBConnectManager::gameInviteFacebook(const std::string& message, Reply callBack) {
    if (auto* social = networkFor(callBack))
        social->gameRequestDialog({.message = message, .filter = "app_non_users"}, callBack);
}

void FBConnectManager::facebookShareDialog(const platform::Value& params, Reply callBack) {
    if (auto* social = networkFor(callBack)) social->shareDialog(params, callBack);
}

}  // namespace game
