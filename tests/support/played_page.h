/*
 * Stands in for the web page around the game. It notes the calls the game makes, answers questions
 * about its configuration at once, and answers "Ozu." requests 20 ms later through the callbacks
 * that the game has registered. A test shapes the answers through fields such as `friends`,
 * `likes` and `results`, and afterwards reads `calls` to see what was asked. Hosting puts the page
 * into the global services, where it must be before the Player starts the game.
 */
#pragma once

#include <algorithm>
#include <deque>
#include <map>
#include <ranges>

#include "game/orlun/integration/connectors.h"
#include "platform/app/timers.h"
#include "platform/core/clock.h"
#include "platform/services/hosting_page.h"
#include "platform/services/services.h"
#include "support/player.h"

/// Plays the web page. The friends are "1", "2" …, of whom the first ones play; it answers a step later.
struct PlayedPage final : platform::HostingPage {
    using Value = platform::Value;
    using Names = game::ConnectorConstants;

    // Each call is noted first, with its time, so those that get no answer can be checked too.
    Value call(std::string_view function, const Value::List& arguments) override {
        calls.push_back({std::string(function), arguments, platform::Clock::now()});
        // The configuration goes out as JSON text, the basic data below as a value.
        if (function == "config") return toJson(config);
        if (function == Names::GET_BASIC_DATA) return basicData;
        if (function == Names::FB_PERMISSIONS) return Value::list({0, 0, 0, 0, 0, 0, 1, 1});
        // Two arguments are the least that answer can work with, as it reads the second as the
        // record. The call is copied into the timer, because `calls` may grow and move its
        // elements before the 20 ms are over.
        if (function.starts_with("Ozu.") && arguments.size() >= 2)
            platform::Timers::after(20,
                                    platform::Callback<>::unowned([this, c = calls.back()] { answer(c); }));
        return {};
    }
    void addCallback(std::string_view name, platform::Callback<const Value&> listener) override {
        // A second listener under the same name replaces the first.
        callbacks[std::string(name)] = listener;
    }
    void allowOrigins(const std::vector<std::string>&) override {}
    Value startParameters() const override {
        return Value::object({{"auth_key", "hush"}, {"accessToken", "hush"}});
    }
    std::string address() const override { return location; }
    std::string referrer() const override { return {}; }
    void leaveFullScreen() override { isFullScreen = false; }

    struct Call {
        std::string function;
        Value::List arguments;
        // The game's time at the call, from which a test can tell the pause between two requests.
        std::int64_t at;
    };
    // Gives copies, oldest first, which stay valid when the game makes further calls.
    std::vector<Call> callsOf(std::string_view function) const {
        std::vector<Call> found;
        std::ranges::copy_if(calls, std::back_inserter(found),
                             [&](const Call& c) { return c.function == function; });
        return found;
    }
    /// Whether it shows a picture in the place of the game.
    bool coversTheGame() const {
        // Screens are counted, not just noticed: after two calls to add and one to remove, the
        // game is still covered.
        return callsOf("Ozu.connector.addGameScreen").size() >
               callsOf("Ozu.connector.removeGameScreen").size();
    }
    /// The record of the last call that came as script text: `sendBuy({…})`.
    Value lastScript(const std::string& function) const {
        // Searched from the end, so that the latest script wins.
        for (const Call& one : calls | std::views::reverse) {
            if (!one.function.starts_with(function + '(')) continue;
            // For `sendBuy({"id":1})` the record starts at 8, after the name and the bracket, and
            // 17 - 8 - 1 = 8 characters are taken, which leaves out the closing bracket. The
            // script must therefore end with that bracket.
            const std::size_t start = function.size() + 1;
            return platform::parseJson(one.function.substr(start, one.function.size() - start - 1));
        }
        return {};
    }

    // Both friend lists start at `firstFriend`, so those who play are the first of all the
    // friends: with 3 of 25 they are 1, 2 and 3.
    Value upTo(int count) const {
        Value ids = Value::list();
        for (int i = 0; i < count; ++i) ids.push(firstFriend + i);
        return ids;
    }
    // Fills in the fields that were asked for and leaves the others out. Fields without a rule
    // here come as empty text; friend 2 is called "Bird 2".
    static Value profiles(const Value& asked) {
        Value all = Value::list();
        for (const Value& uid : asked["uids"].items()) {
            Value profile = Value::object({{"uid", uid}});
            for (const Value& field : asked["fields"].items()) profile.set(field.asText(), "");
            if (profile.has("firstName")) profile.set("firstName", "Bird " + uid.asText());
            if (profile.has("birthDate"))
                profile.set("birthDate", Value::object({{"day", "5"}, {"month", "3"}, {"year", "1990"}}));
            all.push(profile);
        }
        return all;
    }
    // Settles the outcome first, then offers the call to a row of replies, of which only those for
    // its function send anything.
    void answer(const Call& call) {
        const Value& record = call.arguments[1];
        const auto reply = [&](std::string_view function, std::string_view callback,
                               const Value::List& parts) {
            if (call.function != function) return;
            // The first and the last argument of the request go back around the parts: a request
            // (a, record, z) that succeeds is answered with (a, "success", z).
            Value back = Value::list({call.arguments.front()});
            for (const Value& part : parts) back.push(part);
            back.push(call.arguments.back());
            callbacks[std::string(callback)](back);
        };
        Value result = "success";
        // One entry is used up by each call that gets here, whatever its function, so the queue
        // has to follow the order of the game's requests.
        if (!results.empty()) result = results.front(), results.pop_front();
        if (result == "silence") return;
        // An error goes to the common error callback with the function's name, and the callback of
        // the request itself hears nothing.
        if (result == "error")
            return callbacks["onRequestError"](Value::list({call.function, Value::object({{"code", 9}})}));
        // The parts of all these rows are built for each call, the profiles too; the comparison
        // inside `reply` picks the one to send.
        reply(Names::REQUEST_FRIENDS, Names::FRIENDS_RESPONSE, {upTo(friends)});
        reply(Names::REQUEST_APP_FRIENDS, Names::APP_FRIENDS_RESPONSE, {upTo(playing)});
        reply(Names::REQUEST_PROFILES, Names::PROFILE_RESPONSE, {profiles(record)});
        reply(Names::REQUEST_USER_GROUPS, Names::GROUPS_RESPONSE, {groups});
        reply(Names::GET_LIKE_LIST, Names::GET_LIKE_LIST_RESPONSE, {likes});
        // The targets are repeated from the request, so the game hears that all whom it named were
        // reached.
        reply(Names::INVITE_FRIENDS, Names::FRIENDS_INVITED, {result, record["targets"]});
        reply(Names::SEND_NOTIFICATION, Names::NOTIFICATION_RESPONSE, {result, "none", record["targets"]});
        reply(Names::ACTIVITY_POST, Names::ACTIVITY_POSTED, {result});
        reply(Names::SHOW_PAYMENT, Names::PAYMENT_RESPONSE, {result});
        reply(Names::FB_STORIES_POST, Names::FB_STORIES_RESPONSE, {result});
        reply(Names::OK_STATUS_POST, Names::OK_STATUS_RESPONSE, {result});
        reply(Names::VK_ADD_BUTTON, Names::VK_ADD_BUTTON_RESPONSE, {result});
    }

    // Turned into text only when the game asks, so a test can change it before the start.
    Value config = platform::parseJson(R"({"api": "VK", "host": "http://practice.invalid/", "revision": 12,
        "applicationUrl": "https://network.invalid/app77", "apiID": 77, "appGroup": "zovedu", "GUID": "run-1"})");
    std::string location = "https://network.invalid/app77?auth_key=hush";
    Value basicData = platform::parseJson(R"({"snType": 1, "viewerId": 900, "friendsCount": 100,
        "inviteMessageLength": 5, "inviteTargetsCount": 2, "notificationMessageLength": 5, "notificationTargetsCount": 0,
        "profileRequestsCount": 10, "profileRequestsDelay": 100, "wallPostGraphicsLinks": {"postIcon_daily": "sun.png"}})");
    bool isFullScreen = true;
    // `playing` counts from the same first friend and should not exceed `friends`, or players
    // would appear who are no friends.
    int firstFriend = 1, friends = 25, playing = 3;
    Value likes = Value::list({"id900"});
    Value groups = Value::list({"club-zovedu"});
    /// Of the next calls; then "success". "error" refuses a call, and "silence" leaves it unanswered.
    std::deque<std::string> results;
    std::vector<Call> calls;
    std::map<std::string, platform::Callback<const Value&>> callbacks;
};

/// A page that hosts whatever game runs while this lives. It stands before the `Player` of a test.
struct Hosting {
    // Replaces any page that is there, and the destructor leaves none, so two of these must not
    // overlap.
    Hosting() { platform::Services::instance().page = std::make_shared<PlayedPage>(); }
    // A copy would take the page away at its end while the first still needs it.
    Hosting(const Hosting&) = delete;
    Hosting& operator=(const Hosting&) = delete;
    ~Hosting() { platform::Services::instance().page.reset(); }

    // The cast holds only as long as no other kind of page is put into the services.
    PlayedPage& page() const { return static_cast<PlayedPage&>(*platform::Services::instance().page); }
};
