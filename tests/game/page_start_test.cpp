// The whole game on a hosting page: its start, a reload, and what a player does there by touches.

#include <doctest/doctest.h>

#include "game/analytics/analytics_proxy.h"
#include "game/controller/server_sync.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/common/common_configs.h"
#include "game/dataBase/friends/friends.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/screens.h"
#include "game/views/map/map_screen.h"
#include "game/views/windows/inviteFriends/invite_window.h"
#include "game/views/windows/settings/settings_window.h"
#include "game/views/windows/shop/purchase_result_windows.h"
#include "game/views/windows/viralQuest/viral_quest_window.h"
#include "platform/app/device.h"
#include "support/levels.h"
#include "support/moon.h"
#include "support/played_page.h"
#include "support/player.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/debug.h"

using namespace game;
using platform::Value;
using Names = ConnectorConstants;

namespace {

/// The server answers, but only the page knows where.
Saved visitor(int level) {
    return {.level = level, .online = true, .around = [](test::Outside&) {
                // With this parameter empty, the host in the page's configuration is the one
                // source left for the address. The case that blanks the host too therefore sees no
                // login.
                platform::Device::setLaunchParameter("server", "");
            }};
}

/// All friends play, so that no invitation covers the map.
PlayedPage& withPlayingFriends(const Hosting& hosting) {
    // Cuts the friends down to the number who play, from 25 to 3 by default. It has to happen
    // before the Player is made, as the lists are read during the start.
    hosting.page().friends = hosting.page().playing;
    return hosting.page();
}

}  // namespace

TEST_CASE("the variables of a page's address") {
    // The rules, row by row: a plus becomes a space and escapes are decoded; the referrer's x=2
    // stands against an address that has no question mark; a decoded hash is kept and also split
    // into variables of its own; a broken escape such as %2 ends the reading, so y and z are lost
    // but x stays; the referrer serves an address without variables.
    const struct {
        const char *address, *referrer, *variables;
    } cases[] = {
        {"https://a.invalid/?x=1&y=a+b%21", "", R"({"x":"1","y":"a b!"})"},
        {"x=1", "https://b.invalid/?x=2&y=", R"({"x":"2","y":""})"},
        {"/?hash=ad_id%3D7%26z%3D8", "", R"({"hash":"ad_id=7&z=8","ad_id":"7","z":"8"})"},
        {"/?x=1&y=%2&z=3", "/?w=%", R"({"x":"1"})"},
        {"https://a.invalid/", "/?x=1", R"({"x":"1"})"},
    };
    // The comparison is by JSON text, so the order of the variables counts as well.
    for (const auto& each : cases)
        CHECK(toJson(pageVariables(each.address, each.referrer)) == each.variables);
}

TEST_CASE("a page names the server, the network and the player, who is logged in without a tap") {
    for (const std::string network : {"VK", "FB"}) {
        CAPTURE(network);
        const Hosting hosting;
        PlayedPage& page = withPlayingFriends(hosting);
        // Both kinds of traffic mark are in the address at once, so the checks below show which
        // one a network uses: FB takes sm_st1, which is 8, and VK takes ad_id, which is 7. Only FB
        // passes on the lead.
        page.location += "&ad_id=7&sm_st1=8&lead_id=9&ad_ref=wall";
        page.config.set("api", network);
        page.config.set("IRESULT", true);
        page.config.set("pageTrackerKey", "views");
        page.config.set("testers", Value::list({900}));
        Saved saved = visitor(9);
        // Keeps the player from entering the game by himself, so that the login can be examined
        // first; play() follows further down.
        saved.plays = false;
        Player player(saved);
        player.waitFor<MapMediator>();

        // This is the very first login. It already carries the page's player and his three
        // friends, with no tap before it.
        const Value login = player.outside.received("auth").at(0);
        CHECK(login["id"] == "900");
        CHECK(login["friends"].size() == 3);
        CHECK(login["guid"] == "run-1");
        CHECK(login["traffic"] == (network == "FB" ? "8" : "7"));
        CHECK(login.has("lead") == (network == "FB"));
        CHECK(player.proxy<PlayerProxy>().authKey() != PlayerProxy::NO_KEY);
        // The page lists testers as numbers, while the question is asked with text; both must
        // meet.
        CHECK(player.proxy<CommonConfigsProxy>().isTester("900"));
        CHECK(player.proxy<AnalyticsProxy>().service.isInstall);
        CHECK(page.callsOf("trackPageview").at(0).arguments.at(1) == page.config["applicationUrl"]);
        CHECK(player.proxy<tarvex::AppProxy>().getURLVariable("ad_ref") == "wall");
        CHECK(!player.logged("hush"));
        CHECK(!tarvex::Debug::ENABLE);

        player.play();
        player.tap("btnSettings");
        player.waitFor<SettingsWindowMediator>();
        player.picture("page-settings");
        // The page decides who is logged in, so the settings offer no way to disconnect.
        CHECK(!player.visible("btnDisconnect"));
    }
}

TEST_CASE("a reload on a page knows the same people without asking again") {
    const Hosting hosting;
    Player player(visitor(9));
    // Drops the requests of the first start, so that whatever is found at the end was asked by the
    // reload.
    hosting.page().calls.clear();
    player.facade.send(GameNotifications::RELOAD_GAME);
    player.play();
    // One login from the start and one from the reload: the server is asked again, but the names
    // and the 25 friends come from what the game kept.
    CHECK(player.outside.received("auth").size() == 2);
    CHECK(player.proxy<PlayerProxy>().firstName() == "Bird 900");
    CHECK(player.proxy<FriendsProxy>().generateFriendsList().size() == 25);
    CHECK(hosting.page().callsOf(Names::REQUEST_PROFILES).empty());
}

TEST_CASE("the game starts with what a page has told before it refused or fell silent") {
    // It is asked for the player, the friends, those who play, and then for three batches of profiles.
    const struct {
        // The number of answers before the fault decides what it hits. At 0 the player's own
        // profile is lost and the friends are complete. At 1 or 2 the list of friends or of those
        // who play is missing, and without both there are no friends. At 4 the first batch of
        // profiles has come and the second fails, so all 25 are there but only partly told.
        std::size_t goodAnswers, friends;
        FriendsTold told;
    } cases[] = {{0, 25, FriendsTold::all},
                 {1, 0, FriendsTold::nothing},
                 {2, 0, FriendsTold::nothing},
                 {4, 25, FriendsTold::some}};
    for (const std::string fault : {"error", "silence"}) {
        for (const auto& each : cases) {
            CAPTURE(fault);
            CAPTURE(each.goodAnswers);
            const Hosting hosting;
            // The answers after the fault succeed again, because the queue is empty by then.
            hosting.page().results.assign(each.goodAnswers, "success");
            hosting.page().results.push_back(fault);
            Player player(visitor(9));
            player.waitFor<MapMediator>();
            // An error is noticed at once, while silence costs more than 15 seconds of game time
            // before the start goes on.
            CHECK((platform::Clock::epochMs() - Player::firstDate > 15'000) == (fault == "silence"));
            // The id is there even when the profile request fails, so the login does not depend on
            // that answer.
            CHECK(player.outside.received("auth").at(0)["id"] == "900");
            CHECK(player.proxy<FriendsProxy>().generateFriendsList().size() == each.friends);
            CHECK(player.proxy<FriendsProxy>().told == each.told);
        }
    }
}

TEST_CASE("a page that tells late who the player is has him named in the running game") {
    const Hosting hosting;
    PlayedPage& page = withPlayingFriends(hosting);
    // Only the first request, the one for the player himself, stays unanswered; the friends come
    // as usual.
    page.results = {"silence"};
    Player player(visitor(9));
    player.waitFor<MapMediator>();
    CHECK(player.proxy<PlayerProxy>().firstName().empty());
    // Answers the recorded first call after the game has given up waiting for it. The name must be
    // taken over in place, with the map still on screen.
    page.answer(page.callsOf(Names::REQUEST_PROFILES).front());
    player.wait(1);
    CHECK(player.proxy<PlayerProxy>().firstName() == "Bird 900");
    CHECK(player.sees<MapMediator>());
}

TEST_CASE("friends whom a page names late are told to the server, too") {
    for (const bool inLevel : {false, true}) {
        CAPTURE(inLevel);
        const Hosting hosting;
        PlayedPage& page = withPlayingFriends(hosting);
        // The profile is answered and the request for friends is not, so the first login goes out
        // with an empty list, as checked below.
        page.results = {"success", "silence"};
        Saved saved = visitor(9);
        saved.also = [](LocalState& state) {
            state.isFBRewardRecived = true;
            state.dailyGift = {1, true, Player::firstDate};
        };
        Player player(saved);
        player.waitFor<MapMediator>();
        CHECK(player.outside.received("auth").back()["friends"].size() == 0);
        if (inLevel) startLevel(player, "level_9");
        player.proxy<MergeTimerProxy>().setDelay(0);  // not every server names one
        page.answer(page.callsOf(Names::REQUEST_FRIENDS).front());
        player.wait(1);
        // Between the late answer and the end of the level the bank must still sell. Losing and
        // closing then lead out of the level, after which the new login is looked for.
        if (inLevel) {
            screens::openBank();
            player.tap("lot_1.btnBuy");
            player.waitFor<PurchaseSuccessMediator>();  // what he pays for does not wait for the lobby
            player.tap("btnContinue");
            loseLevel(player);
            player.tap("btnClose");
        }
        // The friends reach the server by a further login, so the last one is examined and not the
        // first.
        player.waitUntil([&] { return player.outside.received("auth").back()["friends"].size() == 3; }, 5);
    }
}

TEST_CASE("of more friends than the page can name in time, only those with a name are taken") {
    const Hosting hosting;
    // At ten to a batch, 1700 friends need 170 requests, and with a gap of at least 100 the last
    // would leave 16900 after the first. The start does not wait that long, so some friends have
    // no name yet.
    hosting.page().friends = 1700, hosting.page().playing = 1000;
    Player player(visitor(9));
    player.waitFor<MapMediator>();
    const FriendsInfoProxy& lists = player.proxy<FriendsInfoProxy>();
    CHECK(lists.generateVectorFriendsAll().size() == 100);
    // At least 90, and not exactly, because players may also fill places for which no other named
    // friend is left.
    CHECK(lists.generateVectorFriendsInApp().size() >= 90);
    for (const FriendInfoVO& one : lists.generateVectorFriendsAll()) CHECK(!one.nameF.empty());
}

TEST_CASE("who visits the page after another gets a game of his own") {
    const Hosting hosting;
    // The saved game is at level 9 in both rounds. If it belongs to 900, who is on the page, it is
    // kept; if it belongs to 800, the visitor begins at level_1 and the save is then his.
    for (const auto& [formerVisitor, level] : {std::pair{"900", "level_9"}, {"800", "level_1"}}) {
        Saved saved = visitor(9);
        saved.also = [its = std::string(formerVisitor)](LocalState& state) { state.fbId = its; };
        Player player(saved);
        CHECK(player.state().curentOpenLevelAlias == level);
        CHECK(player.state().fbId == "900");
    }
}

TEST_CASE("a page that names no server is an error, and the game goes on without one") {
    const Hosting hosting;
    hosting.page().config.set("host", "");
    Saved saved = visitor(9);
    // The expected error must match the logged text exactly, in Russian as the game writes it.
    saved.errors = {"Значение \"host\" не определено."};
    Player player(saved);
    CHECK(player.logged(saved.errors[0]));
    CHECK(player.sees<MapMediator>());
    CHECK(player.outside.received("auth").empty());
}

TEST_CASE("coins are paid for through the page alone") {
    const Hosting hosting;
    PlayedPage& page = withPlayingFriends(hosting);
    Player player(visitor(9));
    // Waits for the price before tapping, since the lots are filled only when the page has named
    // it.
    const auto buy = [&] {
        player.tap("btnAddMoney");
        player.waitForText("2,99 гол.");
        player.tap("lot_1.btnBuy");
    };

    // Neither answer brings coins, but both end in a window that can be closed, and the page gives
    // the screen back.
    for (const char* answer : {"pending", "failed"}) {
        page.results = {answer};
        buy();
        player.tap("btnContinue");
        CHECK(!page.coversTheGame());
    }
    // It has thought better of the first.
    const Value payment = page.callsOf(Names::SHOW_PAYMENT)[0].arguments[0];
    // Replays the callback for the first payment, the pending one, with its own order data. It
    // must lead to a purchase without a new request, which is why three payments are counted at
    // the end: pending, failed and the last success.
    page.callbacks["onPaymentResponse"](Value::list({payment, "success", Value::object()}));
    player.waitFor<PurchaseSuccessMediator>();
    player.tap("btnContinue");
    player.waitUntilGone<PurchaseSuccessMediator>();
    buy();
    player.waitFor<PurchaseSuccessMediator>();
    CHECK(!page.coversTheGame());
    CHECK(!page.isFullScreen);
    CHECK(page.callsOf(Names::SHOW_PAYMENT).size() == 3);
    // The device's own store must not have been asked for any of this.
    CHECK(player.outside.sheets.empty());
}

TEST_CASE("a network hears what was bought for money, and in which window") {
    const Hosting hosting;
    PlayedPage& page = withPlayingFriends(hosting);
    page.config.set("api", "FB");
    Player player(visitor(45));
    // Buys once and describes the report as "place: currency type", for instance "sale: beginner
    // pack1".
    const auto reportOf = [&](const char* opens, const char* button) {
        player.tap(opens);
        player.tap(button);
        player.waitFor<PurchaseSuccessMediator>();
        player.tap("btnContinue");
        player.waitUntilGone<PurchaseSuccessMediator>();
        Value report;
        // Runs through all events without stopping at the first match, so the latest purchase
        // wins; earlier calls of this helper have left theirs in the same list.
        for (const auto& call : page.callsOf("FB.AppEvents.logEvent")) {
            if (call.arguments[0] == TrackEvent::BUY) report = call.arguments[2];
        }
        const Value& bought = report["PurchaseDetails"]["received"].at(0);
        return report.text("TagPlace") + ": " + bought.text("currency") + ' ' + bought.text("type");
    };
    CHECK(reportOf("btnAddLife", "btnBuySale24") == "lobby: life infinityLife");
    CHECK(reportOf("offerIcon", "btnBuy") == "sale: beginner pack1");
    flyToMoon(player);
    // Bought on the moon, the report has an empty place, and the currency tells where it came
    // from.
    CHECK(reportOf("btnAddLife", "btnBuySale2") == ": moon_life infinityLife");
}

TEST_CASE("on a page the viral quest asks whether he is in the game's group") {
    const Hosting hosting;
    PlayedPage& page = hosting.page();
    // He starts in a group that is not the game's, so that merely being in some group cannot
    // fulfil the task.
    page.groups = Value::list({"club-crows"});
    // One of the five does not play, which is what brings up the invitation window the case starts
    // with.
    page.firstFriend = 1001, page.friends = 5, page.playing = 4;  // the birds, whom the server knows
    Player player(visitor(16));
    player.waitFor<InviteFriendMediator>();
    player.tap("btnSend");
    player.waitUntil([&] { return player.outside.received("invite").size() == 1; });
    const auto openQuest = [&] {
        player.tap("btnAddMoney");
        player.tap("btnViralQuest");
        player.waitFor<ViralQuestMediator>();
    };
    int firstTaskReported = 0;
    player.facade.addListener(
        GameNotifications::SEND_ANALYTICS,
        platform::Callback<const platform::Notification&>::unowned([&](const auto& sent) {
            const auto* report = sent.template body<SendAnalyticsVO>();
            // Adds a bool, so the sum is the number of reports. It must be exactly one, even
            // though the invitation was sent before the quest was opened.
            firstTaskReported += report->event == TrackEvent::VIRAL_QUEST_TASK_1_COMPLETE;
        }));

    openQuest();
    player.wait(1);
    CHECK(firstTaskReported == 1);
    // The address of the community page is built from this parameter at the tap, so it is set just
    // for that moment and then emptied again.
    platform::Device::setLaunchParameter("server", "http://practice.invalid");
    player.tap("btn_2");
    platform::Device::setLaunchParameter("server", "");
    CHECK(player.outside.opened.back() == "http://practice.invalid/pages/community/zovedu");
    player.tap("btn_3");
    player.waitUntil([&] { return player.state().viralQuestPosted; });
    player.picture("page-viral-quest");
    // Opening the group's page is not enough. The task stays undone, and its button usable, until
    // the page lists him as a member.
    CHECK(!player.visible("task_2.check"));
    CHECK(player.canTap("btn_2"));
    player.tap("btnClose");
    player.waitUntilGone<ViralQuestMediator>();

    // He joins while the window is closed; opening it again asks the page anew and finds the
    // group.
    page.groups.push("club-zovedu");
    openQuest();
    CHECK(player.visible("task_2.check"));
    CHECK(!player.visible("btn_2"));

    // The finished tasks must survive a restart, and the prize of 50 coins is still to be had
    // after it.
    player.restart();
    player.waitFor<InviteFriendMediator>();
    player.tap("btnClose");
    openQuest();
    const int coins = player.state().coins;
    player.tap("btnTakePrize");
    player.waitUntil([&] { return player.state().coins == coins + 50; });
}
