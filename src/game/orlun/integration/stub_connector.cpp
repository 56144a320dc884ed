/*
 * Plays the part of the hosting page with made-up data. The constructor invents the friends, their
 * profiles, the viewer, the groups and the likes once, so repeated requests see the same people
 * for as long as the connector lives. A call looks up its function in a table of canned answers
 * and sends the matching one through `onCallback` after a delay, in the argument order of a page's
 * reply. Dialogs succeed every time, so the cancelled and failed paths are not exercised here.
 */
#include <algorithm>
#include <ctime>

#include "game/orlun/integration/connectors.h"
#include "platform/app/timers.h"
#include "platform/core/clock.h"

namespace game {

using platform::Random;
using platform::Value;
using Names = ConnectorConstants;

namespace {

constexpr double answerDelayMs = 800;
constexpr int friendsCount = 10;
// Outside the friends' ids, which run from "0" to "9", so the viewer is not among the friends.
constexpr const char* viewerId = "100";

// The parts are texts under the keys that `SocialProfile::readBirthDate` looks up, with the month
// counted from 1.
Value dateOf(int day, int month, int year) {
    return Value::object(
        {{"day", std::to_string(day)}, {"month", std::to_string(month)}, {"year", std::to_string(year)}});
}

Value madeUpProfile(const std::string& uid, double onlineChance, const Value& birthDate) {
    const std::string home = "https://birds.invalid/" + uid;
    const auto photo = [&](const char* size) {
        return home + "/" + size + std::to_string(Random::below(1000)) + ".png";
    };
    return Value::object({{"uid", uid},
                          {"firstName", "Bird " + uid},
                          {"lastName", "of the Garden"},
                          {"urlProfile", home},
                          {"photoSmall", photo("small")},
                          {"photoMedium", photo("medium")},
                          {"photoBig", photo("big")},
                          {"online", Random::unit() < onlineChance ? "online" : "offline"},
                          {"gender", Random::unit() < 0.5 ? SocialGender::MALE : SocialGender::FEMALE},
                          {"city", "Daisy Meadow"},
                          {"country", "The Garden"},
                          {"religion", "none"},
                          {"birthDate", birthDate}});
}

Value madeUpIds(int count) {
    Value ids = Value::list();
    // The numbers are drawn independently, so an id can turn up twice.
    for (int i = 0; i < count; ++i) ids.push(std::to_string(Random::below(1'000'001)));
    return ids;
}

}  // namespace

StubConnector::StubConnector() : groups_(madeUpIds(15)), likes_(madeUpIds(10)) {
    // The clock counts milliseconds, while `localtime_r` wants seconds.
    const std::time_t now = platform::Clock::epochMs() / 1000;
    std::tm today{};
    localtime_r(&now, &today);
    const int year = today.tm_year + 1900;
    for (int i = 0; i < friendsCount; ++i) {
        const std::string uid = std::to_string(i);
        friends_.push(uid);
        // About three in ten friends are players, and the set differs from one connector to the
        // next.
        if (Random::unit() < 0.3) appFriends_.push(uid);
        // Stopping at day 28 keeps the date valid in each month, February included.
        const int day = 1 + Random::below(28), month = 1 + Random::below(12);
        profiles_.push(madeUpProfile(uid, 0.2, dateOf(day, month, year - 11 - Random::below(59))));
    }
    // The viewer turns 30 today, so whatever the game does on a birthday can be seen at once.
    // `tm_mon` counts from 0, hence the 1 added.
    profiles_.push(madeUpProfile(viewerId, 0.5, dateOf(today.tm_mday, today.tm_mon + 1, year - 30)));

    basicData.locale = Languages::RU;
    basicData.SNType = SocialNetworkTypes::VKONTAKTE;
    basicData.viewerID = viewerId;
    basicData.INVITE_MESSAGE_LENGTH = basicData.NOTIFICATION_MESSAGE_LENGTH = basicData.POST_MESSAGE_LENGTH =
        120;
    basicData.INVITE_TARGETS_COUNT = basicData.NOTIFICATION_TARGETS_COUNT = basicData.PROFILE_REQUESTS_COUNT =
        10;
    basicData.PROFILE_REQUESTS_DELAY = 50;
    basicData.referrerData.customData = Value::list();
}

Value StubConnector::profilesOf(const Value& uids) const {
    Value found = Value::list();
    for (const Value& profile : profiles_.items()) {
        // The walk goes over the stub's own profiles, not over the ids. An unknown id is therefore
        // left out without an error, a repeated one brings a single profile, and the order is that
        // of `profiles_`.
        if (std::ranges::count(uids.items(), profile["uid"]) > 0) found.push(profile);
    }
    return found;
}

Value StubConnector::call(std::string_view function, const Value::List& arguments) {
    // Answered in the return value, before the arguments are looked at. The eight entries are just
    // enough for `FBPermissions`, and the 1 at index 7 grants `PUBLIC_PROFILE` alone.
    if (function == Names::FB_PERMISSIONS) return Value::list({0, 0, 0, 0, 0, 0, 0, 1});

    // The arguments are the request's number, then the record of the request, and the caller's own
    // object at the end.
    const Value& record = arguments.at(1);
    const Value yes = Names::SUCCESS;
    // One empty text stands for no recipient.
    const Value reached = record["targets"] == Value::list({""}) ? Value::list() : record["targets"];
    const struct {
        std::string_view function, callback;
        Value::List answer;
    } replies[] = {
        {Names::REQUEST_FRIENDS, Names::FRIENDS_RESPONSE, {friends_}},
        {Names::REQUEST_APP_FRIENDS, Names::APP_FRIENDS_RESPONSE, {appFriends_}},
        {Names::REQUEST_PROFILES, Names::PROFILE_RESPONSE, {profilesOf(record["uids"])}},
        {Names::REQUEST_USER_GROUPS, Names::GROUPS_RESPONSE, {groups_}},
        {Names::GET_LIKE_LIST, Names::GET_LIKE_LIST_RESPONSE, {likes_}},
        {Names::INVITE_FRIENDS, Names::FRIENDS_INVITED, {yes, reached}},
        {Names::SEND_NOTIFICATION,
         Names::NOTIFICATION_RESPONSE,
         {yes, SocialEvent::FAIL_REASON_NONE, reached}},
        {Names::ACTIVITY_POST, Names::ACTIVITY_POSTED, {yes}},
        {Names::SHOW_PAYMENT, Names::PAYMENT_RESPONSE, {yes}},
        {Names::FB_STORIES_POST, Names::FB_STORIES_RESPONSE, {yes}},
        {Names::OK_STATUS_POST, Names::OK_STATUS_RESPONSE, {yes}},
        {Names::VK_ADD_BUTTON, Names::VK_ADD_BUTTON_RESPONSE, {yes}},
    };
    // The whole table has been built by now, `profilesOf` included, whichever function was called.
    // A function without a row gets no reply, so its request stays pending.
    for (const auto& reply : replies) {
        if (reply.function != function) continue;
        // The request's number comes back first, the caller's own object last.
        Value back = Value::list({arguments.front()});
        // Inviting "3" under request number 7 gives back 7, the success mark, the list with "3"
        // and the caller's object.
        for (const Value& part : reply.answer) back.push(part);
        back.push(arguments.back());
        // The reply comes after `call` has returned, so the caller must be ready for it later.
        // `name` and `back` are captured by value because the table and the list are gone by then.
        platform::Timers::after(answerDelayMs,
                                {this, [this, name = reply.callback, back] { onCallback(name, back); }});
    }
    return {};
}

}  // namespace game
