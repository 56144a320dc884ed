#include <doctest/doctest.h>

#include <deque>

#include "game/controller/shop/store_purchase.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/orlun/integration/social_controller.h"
#include "game/social/reach_friends.h"
#include "game/social/social_bodies.h"
#include "game/social/social_commands.h"
#include "game/social/web/web_start.h"
#include "platform/core/clock.h"
#include "platform/services/hosting_page.h"
#include "platform/services/services.h"
#include "support/player.h"
#include "tarvex/framework/common/app_proxy.h"

using namespace game;
using platform::make;
using platform::Value;
using tarvex::Progress;
using Names = ConnectorConstants;

namespace {

/// Plays the web page. The friends are "1", "2" …, of whom the first ones play; it answers a step later.
struct Page final : platform::HostingPage {
    Value call(std::string_view function, const Value::List& arguments) override {
        calls.push_back({std::string(function), arguments, platform::Clock::now()});
        if (function == Names::GET_BASIC_DATA) return basicData;
        if (function == Names::FB_PERMISSIONS) return Value::list({0, 0, 0, 0, 0, 0, 1, 1});
        if (arguments.size() >= 2)
            platform::Timers::after(20,
                                    platform::Callback<>::unowned([this, c = calls.back()] { answer(c); }));
        return {};
    }
    void addCallback(std::string_view name, platform::Callback<const Value&> listener) override {
        callbacks[std::string(name)] = listener;
    }
    void allowOrigins(const std::vector<std::string>&) override {}
    Value startParameters() const override {
        return Value::object({{"auth_key", "hush"}, {"accessToken", "hush"}, {"ad_id", "7"}});
    }
    void leaveFullScreen() override {}

    struct Call {
        std::string function;
        Value::List arguments;
        std::int64_t at;
    };
    std::vector<Call> callsOf(std::string_view function) const {
        std::vector<Call> found;
        std::ranges::copy_if(calls, std::back_inserter(found),
                             [&](const Call& c) { return c.function == function; });
        return found;
    }
    static Value upTo(int count) {
        Value ids = Value::list();
        for (int id = 1; id <= count; ++id) ids.push(id);
        return ids;
    }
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
    void answer(const Call& call) {
        const Value& record = call.arguments[1];
        const auto reply = [&](std::string_view function, std::string_view callback,
                               const Value::List& parts) {
            if (call.function != function) return;
            Value back = Value::list({call.arguments.front()});
            for (const Value& part : parts) back.push(part);
            back.push(call.arguments.back());
            callbacks[std::string(callback)](back);
        };
        Value result = "success";
        if (!results.empty()) result = results.front(), results.pop_front();
        if (result == "error")
            return callbacks["onRequestError"](Value::list({call.function, Value::object({{"code", 9}})}));
        reply(Names::REQUEST_FRIENDS, Names::FRIENDS_RESPONSE, {upTo(friends)});
        reply(Names::REQUEST_APP_FRIENDS, Names::APP_FRIENDS_RESPONSE, {upTo(playing)});
        reply(Names::REQUEST_PROFILES, Names::PROFILE_RESPONSE, {profiles(record)});
        reply(Names::REQUEST_USER_GROUPS, Names::GROUPS_RESPONSE, {Value::list({"club-zovedu"})});
        reply(Names::GET_LIKE_LIST, Names::GET_LIKE_LIST_RESPONSE, {likes});
        reply(Names::INVITE_FRIENDS, Names::FRIENDS_INVITED, {result, record["targets"]});
        reply(Names::SEND_NOTIFICATION, Names::NOTIFICATION_RESPONSE, {result, "none", record["targets"]});
        reply(Names::ACTIVITY_POST, Names::ACTIVITY_POSTED, {result});
        reply(Names::SHOW_PAYMENT, Names::PAYMENT_RESPONSE, {result});
        reply(Names::FB_STORIES_POST, Names::FB_STORIES_RESPONSE, {result});
        reply(Names::OK_STATUS_POST, Names::OK_STATUS_RESPONSE, {result});
        reply(Names::VK_ADD_BUTTON, Names::VK_ADD_BUTTON_RESPONSE, {result});
    }

    Value basicData = platform::parseJson(R"({"snType": 1, "viewerId": 900, "friendsCount": 100,
        "inviteMessageLength": 5, "inviteTargetsCount": 2, "notificationMessageLength": 5, "notificationTargetsCount": 0,
        "profileRequestsCount": 10, "profileRequestsDelay": 100, "wallPostGraphicsLinks": {"postIcon_daily": "sun.png"}})");
    int friends = 25, playing = 3;
    Value likes = Value::list({"id900"});
    std::deque<std::string> results;  // of the next calls; then "success"
    std::vector<Call> calls;
    std::map<std::string, platform::Callback<const Value&>> callbacks;
};

struct Hosted {
    ~Hosted() { platform::Services::instance().page.reset(); }

    void start(bool withPage = true) {
        if (withPage) platform::Services::instance().page = page;
        player.facade.control.reg<InitSocialAPICommand>(SocialCommands::INIT_SOCIAL_API);
        await([&](const auto& handle) {
            player.facade.send(SocialCommands::INIT_SOCIAL_API, make<InitSocialApiVO>(handle));
        });
    }
    Value await(const std::function<void(const platform::Ref<Progress>&)>& begin) {
        std::optional<Value> result;
        begin(Progress::get(
            Progress::ReadyListener::unowned([&](const tarvex::Result& r) { result = r.data().value(); })));
        player.waitUntil([&] { return result.has_value(); });
        return *result;
    }
    /// The game's own platform is set once, so it takes other settings to change it.
    void becomeAppOf(std::string_view network) {
        const std::string content = player.proxy<tarvex::AppProxy>().storageURL();
        player.facade.model.del<tarvex::AppProxy>();
        const auto app = player.facade.model.reg<tarvex::AppProxy>();
        app->setDirectoryLocation(content);
        app->setConfig(platform::parseJson(R"({"configs": {"requests": "settings/requests.json"}})"), {});
        app->setPlatform(network);
        player.wait(0.2);
    }
    FriendsProxy& friends() { return player.proxy<FriendsProxy>(); }

    std::shared_ptr<Page> page = std::make_shared<Page>();
    Player player;
};

}  // namespace

TEST_CASE("on every network the page tells the player and his friends, and takes requests and posts") {
    for (int network = SocialNetworkTypes::VKONTAKTE; network <= SocialNetworkTypes::QZONE; ++network) {
        CAPTURE(network);
        Hosted game;
        Page& page = *game.page;
        page.basicData.set("snType", network);
        game.start();
        CHECK(game.player.proxy<PlayerProxy>().firstName() == "Bird 900");
        CHECK(game.player.proxy<PlayerProxy>().birthDate().month == 2);
        CHECK(game.friends().generateFriendsListInApp().size() == 3);
        CHECK(game.friends().generateFriendsListOutApp().size() == 22);
        CHECK(!game.player.logged("hush"));

        const auto batches = page.callsOf(Names::REQUEST_PROFILES);
        REQUIRE(batches.size() == 4);
        CHECK(batches[2].arguments[1]["uids"].size() == 10);
        CHECK(batches[3].arguments[1]["uids"].size() == 5);
        CHECK(batches[3].at - batches[2].at >= 100);

        const FriendList one{game.friends().getFriendByID("2")};
        const Value replies = game.await([&](const auto& handle) {
            game.player.facade.send(SocialCommands::SEND_NOTIFICATION,
                                    make<SendNotificationVO>("Привет!", "send_life", one, handle));
        });
        CHECK(replies.at(0)["recipients"] == Value::list({"2"}));
        CHECK(page.callsOf(Names::SEND_NOTIFICATION).at(0).arguments[1].text("message") == "Прив");

        sharePost("A fine day", PostReason::DAILY_BONUS, "postIcon_daily");
        game.player.wait(0.2);
        CHECK(page.callsOf(Names::ACTIVITY_POST).at(0).arguments[1].text("url") == "sun.png");
        CHECK(game.player.logged("Feed succeeded"));
        CHECK(page.callsOf("Ozu.connector.addGameScreen").at(1).arguments[0].asText().starts_with("/9j/"));
        CHECK(page.callsOf("Ozu.connector.removeGameScreen").size() == 2);

        auto& bridge = SocialController::instance();
        const auto allowed = [](const std::function<void()>& operation) {
            try {
                return operation(), true;
            } catch (const platform::ThrowError&) {
                return false;
            }
        };
        game.player.expectError("is not supported by");
        CHECK(allowed([&] { bridge.VKAddButton(); }) == SNIdentifier::isVK());
        CHECK(allowed([&] { bridge.OKSetStatus({"Hello", ""}); }) == SNIdentifier::isOK());
        CHECK(allowed([&] {
                  bridge.FBStoriesPost({"win", "level", Value::object()});
              }) == SNIdentifier::isFB());
        game.player.wait(0.2);
    }
}

TEST_CASE("of too many friends, nine in ten places go to those who play") {
    for (const auto& [playing, taken] : {std::pair(120, 90u), std::pair(20, 20u)}) {
        Hosted game;
        game.page->friends = 150;
        game.page->playing = playing;
        game.start();
        CHECK(game.friends().generateFriendsListInApp().size() == taken);
        CHECK(game.friends().generateFriendsList().size() == 100);
    }
}

TEST_CASE("requests go to one friend after the other, and end whatever the page says") {
    Hosted game;
    game.start();
    const struct {
        int friends;
        std::deque<std::string> results;
        std::size_t replies;
    } cases[] = {{3, {}, 3}, {3, {"success", "cancel"}, 2}, {3, {"success", "error"}, 1}, {0, {}, 0}};
    for (const auto& each : cases) {
        FriendList targets;
        for (int id = 1; id <= each.friends; ++id)
            targets.emplace_back(game.friends().getFriendByID(std::to_string(id)));
        game.page->results = each.results;
        const Value replies = game.await([&](const auto& handle) {
            game.player.facade.send(SocialCommands::SEND_NOTIFICATION,
                                    make<SendNotificationVO>("Hi", "send_life", targets, handle));
        });
        CHECK(replies.size() == each.replies);
        if (each.replies > 0) CHECK(replies.at(0)["recipients"] == Value::list({"3"}));
        CHECK(game.page->callsOf("Ozu.connector.removeGameScreen").size() ==
              game.page->callsOf("Ozu.connector.addGameScreen").size());
    }
}

TEST_CASE("the page is asked only for what is not known, and invites only who does not play") {
    Hosted game;
    game.start();
    Page& page = *game.page;
    auto& bridge = SocialController::instance();
    page.calls.clear();
    SocialIds heard;
    const auto hear = SocialController::Reply::unowned([&](const SocialEvent& reply) {
        heard = reply.ids;
        for (const auto& profile : reply.profiles) heard.push_back(profile->text(SocialProfile::FIRST_NAME));
    });
    bridge.requestProfiles({"2"}, SocialProfile::FIRST_NAME, hear);
    CHECK(heard == SocialIds{"Bird 2"});
    bridge.requestInvitableFriends(hear);
    CHECK(heard.size() == 22);
    CHECK(page.calls.empty());

    bridge.requestProfiles({"77"}, SocialProfile::LAST_NAME);
    bridge.requestProfiles({"77"}, SocialProfile::FIRST_NAME | SocialProfile::LAST_NAME, hear);
    game.player.wait(0.5);
    REQUIRE(page.calls.size() == 1);
    CHECK(page.calls[0].arguments[1]["fields"] == Value::list({"firstName", "lastName"}));
    CHECK(heard == SocialIds{"Bird 77"});

    inviteByDialog({"1", "4", "5", "6"});
    game.player.wait(0.2);
    const Value invitation = page.callsOf(Names::INVITE_FRIENDS).at(0).arguments[1];
    CHECK(invitation["targets"] == Value::list({"4", "5"}));
    CHECK(invitation.text("message").size() == 5);
}

TEST_CASE("groups, reposts and payments are told by the page") {
    Hosted game;
    game.start();
    auto& facade = game.player.facade;
    const auto check = [&](std::string_view name) {
        return game.await([&](const auto& handle) { facade.send(name, handle); });
    };
    game.page->results = {"error"};
    CHECK(check(SocialCommands::PLAYER_GROUPS_INFO) == false);
    CHECK(check(SocialCommands::PLAYER_GROUPS_INFO) == true);
    CHECK(check(SocialCommands::GET_REPOST_LIST) == true);

    facade.control.del<MobilePaymentCommand>();
    for (const auto& [result, type] : {std::pair("success", PaymentResult::SUCCEEDED),
                                       {"cancel", PaymentResult::CANCELED},
                                       {"error", PaymentResult::CANCELED}}) {
        game.page->results = {result};
        std::string told;
        facade.send(PaymentParams::SEND_PAYMENT,
                    make<PaymentParams>("coins", 1, "", "", 1,
                                        PaymentParams::Outcome::unowned([&](const platform::Body& event) {
                                            told = event.value().text("type");
                                        })));
        game.player.wait(0.2);
        CHECK(told == type);
    }
}

TEST_CASE("each network has its own way with likes, posts and invitations") {
    const struct {
        std::string_view network;
        const char *like, *askedBy;
        bool liked, linksPost;
        std::size_t invited;
    } cases[] = {{"VK", "id900", "pageUrl", true, false, 60},
                 {"OK", "id900", "like_id", false, false, 60},
                 {"FB", "club-zovedu", nullptr, true, true, 50}};
    for (const auto& each : cases) {
        CAPTURE(each.network);
        Hosted game;
        Page& page = *game.page;
        page.basicData.set("inviteTargetsCount", 0);
        page.likes = Value::list({each.like});
        game.start();
        game.becomeAppOf(each.network);

        CHECK(game.await([&](const auto& handle) {
            game.player.facade.send(SocialCommands::GET_LIKE_LIST, handle);
        }) == each.liked);
        const Value asked = page.callsOf(Names::GET_LIKE_LIST).at(0).arguments[1];
        CHECK((each.askedBy ? asked.has(each.askedBy) : asked.size() == 0));

        sharePost("A fine day", PostReason::DAILY_BONUS, "postIcon_daily");
        game.player.wait(0.2);
        CHECK(page.callsOf(Names::ACTIVITY_POST).at(0).arguments[2].has("htmlLink") == each.linksPost);

        SocialIds strangers;
        for (int id = 100; id < 160; ++id) strangers.push_back(std::to_string(id));
        inviteByDialog(strangers);
        game.player.wait(0.2);
        CHECK(page.callsOf(Names::INVITE_FRIENDS).at(0).arguments[1]["targets"].size() == each.invited);
    }
}

TEST_CASE("of those who are looked up later, only who plays becomes a friend") {
    Hosted game;
    game.page->friends = 2;
    game.start();
    REQUIRE(!game.friends().getFriendByID("3"));
    game.await([&](const auto& handle) {
        game.player.facade.send(ApiCommands::GET_ONE_FRIEND_INFO,
                                make<AddFriendVO>(SocialIds{"3", "77"}, handle));
    });
    CHECK(game.friends().getFriendByID("3"));
    CHECK(!game.friends().getFriendByID("77"));
}

TEST_CASE("without a page the stub brings ten friends, and F1 shows the bridge's log") {
    Hosted game;
    game.start(false);
    CHECK(game.friends().generateFriendsList().size() == 10);
    CHECK(game.player.proxy<PlayerProxy>().age() == doctest::Approx(30).epsilon(0.01));
    game.player.application.stage().keyDown.dispatch({112});
    CHECK(game.player.reads("Social network: Vkontakte"));
    game.player.picture("page-log");

    SocialIds reached{"no answer"};
    SocialController::instance().inviteFriend(
        {"Come", {}},
        SocialController::Reply::unowned([&](const SocialEvent& reply) { reached = reply.ids; }));
    game.player.wait(1);
    CHECK(reached.empty());
}
