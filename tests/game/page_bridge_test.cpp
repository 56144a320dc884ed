/*
 * Starts the whole game on a played hosting page and checks what crosses the bridge in both
 * directions. Hosted prepares the page, starts the player and waits for the map; a case then sends
 * a facade command, calls a helper such as sharePost, or asks SocialController directly. The page
 * records the requests in calls and takes its answers from results, so a case sets results first,
 * acts, lets game time pass, and then compares the page's calls with what the server received. The
 * last case goes without a page and registers the social start command itself.
 */
#include <doctest/doctest.h>

#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/viralQuest/viral_quest.h"
#include "game/orlun/integration/social_controller.h"
#include "game/social/reach_friends.h"
#include "game/social/social_bodies.h"
#include "game/social/social_commands.h"
#include "game/social/web/web_start.h"
#include "game/views/map/map_screen.h"
#include "platform/core/utf8.h"
#include "support/played_page.h"

using namespace game;
using platform::make;
using platform::Value;
using tarvex::Progress;
using Names = ConnectorConstants;

namespace {

/// The whole game, started on a page.
struct Hosted {
    using Prepare = std::function<void(PlayedPage&)>;
    // The hook passed to the player holds prepare and this by reference, and prepare lives no
    // longer than the constructor call, so the hook has to run before this constructor returns.
    // Settings for the page belong in prepare, because the map is already up when the body ends.
    explicit Hosted(const Prepare& prepare = [](PlayedPage&) {})
        : player({.online = true, .around = [&](test::Outside&) { prepare(page); }, .plays = false}) {
        player.waitFor<MapMediator>();
        player.play();
    }

    // Turns an operation that answers through a Progress handle into a plain return value, by
    // running the game until the listener has stored the result. The listener is unowned and
    // writes to a local variable, so begin must not keep it for answers after this call.
    Value await(const std::function<void(const platform::Ref<Progress>&)>& begin) {
        // An optional tells "not answered yet" from an answer that is itself empty, such as the
        // reply list for no friends.
        std::optional<Value> result;
        begin(Progress::get(
            Progress::ReadyListener::unowned([&](const tarvex::Result& r) { result = r.data().value(); })));
        player.waitUntil([&] { return result.has_value(); });
        return *result;
    }
    FriendsProxy& friends() { return player.proxy<FriendsProxy>(); }

    // The order of these three members matters: page refers into hosting, and the player's start
    // uses page. Destruction runs the other way, so the player is gone before its page.
    Hosting hosting;
    PlayedPage& page = hosting.page();
    Player player;
};

}  // namespace

TEST_CASE("on every network the page tells the player and his friends, and takes requests and posts") {
    // The loop goes one past QZONE, so its last pass gives the page a number that stands for no
    // known network, and the same expectations must still hold there.
    constexpr int unknown = SocialNetworkTypes::QZONE + 1;
    for (int network = SocialNetworkTypes::VKONTAKTE; network <= unknown; ++network) {
        CAPTURE(network);
        Hosted game([&](PlayedPage& its) { its.basicData.set("snType", network); });
        PlayedPage& page = game.page;
        CHECK(game.player.proxy<PlayerProxy>().firstName() == "Bird 900");
        CHECK(game.player.proxy<PlayerProxy>().birthDate().month == 2);
        CHECK(game.friends().generateFriendsListInApp().size() == 3);
        CHECK(game.friends().generateFriendsListOutApp().size() == 22);
        CHECK(!game.player.logged("hush"));

        // The first call is for the player himself and the other three are for his 25 friends, in
        // batches of 10, 10 and 5. The page must not be flooded, hence the gap of at least 100
        // between two batches.
        const auto batches = page.callsOf(Names::REQUEST_PROFILES);
        REQUIRE(batches.size() == 4);
        CHECK(batches[2].arguments[1]["uids"].size() == 10);
        CHECK(batches[3].arguments[1]["uids"].size() == 5);
        CHECK(batches[3].at - batches[2].at >= 100);

        const FriendList one{game.friends().getFriendByID("2")};
        // The text is cut by characters and not by bytes: of the seven letters and signs in the
        // message, four arrive, which take eight bytes in UTF-8.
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
        // Index 1 is the second screen handed to the page, the one for the post; the notification
        // before it had the first. Two removals show that both were taken back.
        CHECK(page.callsOf("Ozu.connector.addGameScreen").at(1).arguments[0].asText().starts_with("/9j/"));
        CHECK(page.callsOf("Ozu.connector.removeGameScreen").size() == 2);

        auto& bridge = SocialController::instance();
        // Reports a refusal as false. Only ThrowError is caught, so another exception still fails
        // the case.
        const auto allowed = [](const std::function<void()>& operation) {
            try {
                return operation(), true;
            } catch (const platform::ThrowError&) {
                return false;
            }
        };
        // Announced before the first call that may be refused, since a network-specific operation
        // raises this error on the other networks.
        game.player.expectError("is not supported by");
        CHECK(allowed([&] { bridge.VKAddButton(); }) == SNIdentifier::isVK());
        CHECK(allowed([&] { bridge.OKSetStatus({"Hello", ""}); }) == SNIdentifier::isOK());
        CHECK(allowed([&] { bridge.FBStoriesPost({"win", "level", Value::object()}); }) ==
              SNIdentifier::isFB());
        game.player.wait(0.2);
    }
}

TEST_CASE("of too many friends, nine in ten places go to those who play") {
    // The list holds 100. With 120 of 150 playing, players get 90 places and 10 are left for the
    // others; with 20 playing, all 20 are taken and the others fill 80.
    for (const auto& [playing, taken] : {std::pair(120, 90u), std::pair(20, 20u)}) {
        Hosted game([&, count = playing](PlayedPage& its) { its.friends = 150, its.playing = count; });
        CHECK(game.friends().generateFriendsListInApp().size() == taken);
        CHECK(game.friends().generateFriendsList().size() == 100);
    }
}

TEST_CASE("requests go to one friend after the other, and end whatever the page says") {
    Hosted game;
    const struct {
        int friends;
        // Answers are used up in order, and an empty queue means success. With "success", "cancel"
        // the second friend is skipped and the third still asked, which makes two replies. With
        // "success", "error" the error ends the round, so the third is not asked and one reply
        // remains. No friends at all must still finish, with no replies.
        std::deque<std::string> results;
        std::size_t replies;
    } cases[] = {{3, {}, 3}, {3, {"success", "cancel"}, 2}, {3, {"success", "error"}, 1}, {0, {}, 0}};
    double sent = 0;
    const auto counter = make<platform::Object>();
    // Adds up the counts reported to the quests, so that a request reported twice, or a cancelled
    // one, changes the sum.
    Quest::iProxy = {counter.get(), [&](std::string_view, double count) { sent += count; }};
    for (const auto& each : cases) {
        FriendList targets;
        for (int id = 1; id <= each.friends; ++id)
            targets.emplace_back(game.friends().getFriendByID(std::to_string(id)));
        game.page.results = each.results;
        const Value replies = game.await([&](const auto& handle) {
            game.player.facade.send(SocialCommands::SEND_NOTIFICATION,
                                    make<SendNotificationVO>("Hi", "send_life", targets, handle));
        });
        CHECK(replies.size() == each.replies);
        // Compares and resets in one step, so the next case starts from zero.
        CHECK(std::exchange(sent, 0) == each.replies);
        // The targets are listed as 1, 2, 3, yet the first reply is for 3: the requests go from
        // the end of the list to its beginning.
        if (each.replies > 0) CHECK(replies.at(0)["recipients"] == Value::list({"3"}));
        CHECK(!game.page.coversTheGame());
    }
}

TEST_CASE("of two lives that are sent quickly, each goes to its own friend") {
    Hosted game;
    // There is no wait between the two, so the second life is sent while the first may still be
    // under way; neither may take over the other's recipient.
    for (const char* id : {"1", "2"}) sendLife({game.friends().getFriendByID(id)});
    game.player.wait(1);
    const auto sent = game.player.outside.received("sendMessage");
    REQUIRE(sent.size() == 2);
    CHECK(sent[0]["friends"] == Value::list({"1"}));
    CHECK(sent[1]["friends"] == Value::list({"2"}));
}

TEST_CASE("a cancelled invitation counts for nothing") {
    for (const bool inDialog : {true, false}) {
        Hosted game;
        // The cancelled attempt comes first in the same game. That shows both that it leaves no
        // trace and that it does not block the successful one after it.
        for (const std::string result : {"cancel", "success"}) {
            game.page.results = {result};
            if (inDialog) inviteByDialog({"5"});
            if (!inDialog) inviteFriend(*game.friends().getFriendByID("5"));
            game.player.wait(0.5);
            const bool counts = result == "success";
            // What the server received adds up over both attempts: 0 after the cancel, 1 after the
            // success.
            CHECK(game.player.outside.received("invite").size() == (counts ? 1 : 0));
            CHECK(game.player.proxy<ViralQuestProxy>().invitationSent == counts);
        }
    }
}

TEST_CASE("the page is asked only for what is not known, and invites only who does not play") {
    Hosted game;
    PlayedPage& page = game.page;
    auto& bridge = SocialController::instance();
    // Forgets the requests of the start, so that the check for an empty list below speaks only of
    // what this case asks.
    page.calls.clear();
    SocialIds heard;
    // Flattens a reply into one list, ids first and then first names, so that a single comparison
    // covers both kinds of answer. It replaces what was heard before.
    const auto hear = SocialController::Reply::unowned([&](const SocialEvent& reply) {
        heard = reply.ids;
        for (const auto& profile : reply.profiles) heard.push_back(profile->text(SocialProfile::FIRST_NAME));
    });
    // There is no wait before the check: what is already known is answered within the call itself,
    // without the page.
    bridge.requestProfiles({"2"}, SocialProfile::FIRST_NAME, hear);
    CHECK(heard == SocialIds{"Bird 2"});
    bridge.requestInvitableFriends(hear);
    CHECK(heard.size() == 22);
    CHECK(page.calls.empty());

    // Two quick requests for the same stranger must become one call that asks for the union of
    // their fields, even though the first has no listener and wants the last name alone.
    bridge.requestProfiles({"77"}, SocialProfile::LAST_NAME);
    bridge.requestProfiles({"77"}, SocialProfile::FIRST_NAME | SocialProfile::LAST_NAME, hear);
    game.player.wait(0.5);
    REQUIRE(page.calls.size() == 1);
    CHECK(page.calls[0].arguments[1]["fields"] == Value::list({"firstName", "lastName"}));
    CHECK(heard == SocialIds{"Bird 77"});

    // Friend 1 already plays and is dropped. Of 4, 5 and 6, the first two fill the places there
    // are.
    inviteByDialog({"1", "4", "5", "6"});
    game.player.wait(0.2);
    const Value invitation = page.callsOf(Names::INVITE_FRIENDS).at(0).arguments[1];
    CHECK(invitation["targets"] == Value::list({"4", "5"}));
    CHECK(platform::decodeUtf8(invitation.text("message")).size() == 5);
}

TEST_CASE("groups, reposts and payments are told by the page") {
    Hosted game;
    auto& facade = game.player.facade;
    const auto check = [&](std::string_view name) {
        return game.await([&](const auto& handle) { facade.send(name, handle); });
    };
    // Two bad answers for three checks: the error and the silence both count as "not in the
    // group", and the third check meets an empty queue and succeeds. The silent one still ends, or
    // await would not return.
    game.page.results = {"error", "silence"};
    CHECK(check(SocialCommands::PLAYER_GROUPS_INFO) == false);
    CHECK(check(SocialCommands::PLAYER_GROUPS_INFO) == false);
    CHECK(check(SocialCommands::PLAYER_GROUPS_INFO) == true);
    CHECK(check(SocialCommands::GET_REPOST_LIST) == true);

    // Only "success" counts as paid. The other three answers all reach the caller as a
    // cancellation, so he has one kind of failure to handle.
    for (const auto& [result, type] : {std::pair("success", PaymentResult::SUCCEEDED),
                                       {"cancel", PaymentResult::CANCELED},
                                       {"failed", PaymentResult::CANCELED},
                                       {"error", PaymentResult::CANCELED}}) {
        game.page.results = {result};
        std::string told;
        facade.send(PaymentParams::SEND_PAYMENT,
                    make<PaymentParams>("coins", 1, "", "", 1,
                                        PaymentParams::Outcome::unowned([&](const platform::Body& event) {
                                            told = event.value().text("type");
                                        })));
        game.player.wait(0.2);
        CHECK(told == type);
    }
    CHECK(game.player.outside.sheets.empty());  // the store has not heard of it
}

TEST_CASE("a post ends and gives the screen back, whatever the page says") {
    Hosted game;
    std::string told;
    // The types are appended and not assigned, so an event sent twice for one post would show up
    // as a doubled text.
    game.player.facade.addListener(
        SocialCommands::POST_TO_WALL_COMPLETE,
        platform::Callback<const platform::Notification&>::unowned(
            [&](const platform::Notification& sent) { told += sent.value().text("type"); }));
    double posts = 0;
    const auto counter = make<platform::Object>();
    Quest::iProxy = {counter.get(), [&](std::string_view, double count) { posts += count; }};
    for (const std::string result : {"success", "cancel", "error", "failed", ""}) {
        CAPTURE(result);
        game.page.results = {result};
        sharePost("A fine day", PostReason::DAILY_BONUS);
        // Checked before any time passes: the page has the screen as soon as the post is shared.
        CHECK(game.page.coversTheGame());
        game.player.wait(0.2);
        CHECK(!game.page.coversTheGame());
        CHECK(std::exchange(told, {}) ==
              (result == "success" ? SocialEvent::WALL_POST_SUCCEEDED : SocialEvent::WALL_POST_CANCELED));
    }
    // Of the five answers one was a success, and only that one may count for the quests.
    CHECK(posts == 1);

    // Both posts are shared at once and must be answered one after the other, each with its own
    // result; a mix-up would change the order of the joined text.
    game.page.results = {"cancel", "success"};
    for (int i = 0; i < 2; ++i) sharePost("A fine day", PostReason::DAILY_BONUS);
    game.player.wait(0.2);
    CHECK(told ==
          std::string(SocialEvent::WALL_POST_CANCELED) + std::string(SocialEvent::WALL_POST_SUCCEEDED));
}

TEST_CASE("each network has its own way with likes, posts and invitations") {
    const struct {
        std::string_view network;
        // An askedBy of nullptr means that the request for likes goes out with no arguments at
        // all.
        const char *like, *askedBy;
        bool liked, linksPost;
        std::size_t invited, reported;
    } cases[] = {{"VK", "id900", "pageUrl", true, false, 60, 22},
                 {"OK", "id900", "like_id", false, false, 60, 22},
                 {"FB", "club-zovedu", nullptr, true, true, 50, 50}};
    for (const auto& each : cases) {
        CAPTURE(each.network);
        Hosted game([&](PlayedPage& its) {
            its.config.set("api", each.network);
            // With zero the page sets no limit, and the network's own one applies: all 60
            // strangers pass on VK and OK, while FB stops at 50.
            its.basicData.set("inviteTargetsCount", 0);
            its.likes = Value::list({each.like});
        });
        PlayedPage& page = game.page;

        CHECK(game.await([&](const auto& handle) {
            game.player.facade.send(SocialCommands::GET_LIKE_LIST, handle);
        }) == each.liked);
        const Value asked = page.callsOf(Names::GET_LIKE_LIST).at(0).arguments[1];
        CHECK((each.askedBy ? asked.has(each.askedBy) : asked.size() == 0));

        sharePost("A fine day", PostReason::DAILY_BONUS, "postIcon_daily");
        game.player.wait(0.2);
        CHECK(page.callsOf(Names::ACTIVITY_POST).at(0).arguments[2].has("htmlLink") == each.linksPost);

        SocialIds strangers;
        // The ids 100 to 159 make 60, enough to go beyond the limit of 50.
        for (int id = 100; id < 160; ++id) strangers.push_back(std::to_string(id));
        inviteByDialog(strangers);
        game.player.wait(0.2);
        CHECK(page.callsOf(Names::INVITE_FRIENDS).at(0).arguments[1]["targets"].size() == each.invited);
        CHECK(game.player.outside.received("invite").at(0)["users"].size() == each.reported);
    }
}

TEST_CASE("of those who are looked up later, only who plays becomes a friend") {
    // With two friends at the start, 3 is unknown until he is looked up. He plays and is added; 77
    // does not and stays out, though the page can name him.
    Hosted game([](PlayedPage& its) { its.friends = 2; });
    REQUIRE(!game.friends().getFriendByID("3"));
    game.await([&](const auto& handle) {
        game.player.facade.send(ApiCommands::GET_ONE_FRIEND_INFO,
                                make<AddFriendVO>(SocialIds{"3", "77"}, handle));
    });
    CHECK(game.friends().getFriendByID("3"));
    CHECK(!game.friends().getFriendByID("77"));
}

TEST_CASE("without a page the stub brings ten friends, and F1 shows the bridge's log") {
    Player player;
    // Without a page the command is not yet in place, so the case registers it before sending it.
    player.facade.control.reg<InitSocialAPICommand>(SocialCommands::INIT_SOCIAL_API);
    player.facade.send(SocialCommands::INIT_SOCIAL_API, make<InitSocialApiVO>(Progress::get()));
    player.wait(5);
    CHECK(player.proxy<FriendsProxy>().generateFriendsList().size() == 10);
    // The tolerance is relative, about 0.3 of a year here, so the test does not hang on the exact
    // day.
    CHECK(player.proxy<PlayerProxy>().age() == doctest::Approx(30).epsilon(0.01));
    player.application.stage().keyDown.dispatch({112});
    CHECK(player.reads("Social network: Vkontakte"));
    player.picture("page-log");

    // Starts with a filler, because an empty list is the expected answer and would otherwise look
    // the same as no answer.
    SocialIds reached{"no answer"};
    SocialController::instance().inviteFriend(
        {"Come", {}},
        SocialController::Reply::unowned([&](const SocialEvent& reply) { reached = reply.ids; }));
    player.wait(1);
    CHECK(reached.empty());
}
