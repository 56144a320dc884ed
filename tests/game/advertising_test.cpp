/*
 * Plays a simulated player through rewarded videos and promotional banners and checks what he is
 * granted, shown and reported. The video cases go through one helper, which starts a video, waits
 * for its outcome and gathers the rewards in a string, so that a single comparison shows which
 * came and in what order. The banner cases feed in JSON lists, by notification or through a
 * simulated hosting page, and read the link of the window that opens. Simulated time drives the
 * limits, so the order and length of the waits are part of each check.
 */
#include "game/dataBase/advertising/advertising.h"
#include "game/game_notifications.h"

#include <doctest/doctest.h>

#include "game/dataBase/analytics/track_event.h"
#include "game/remarketing/remarketing.h"
#include "game/services/advertising_manager.h"
#include "game/views/windows/remarketing/remarketing_window.h"
#include "platform/services/practice/practice_videos.h"
#include "platform/services/services.h"
#include "support/played_page.h"

using namespace game;

namespace {

struct Viewer : Player {
    using Player::Player;

    /// What is granted is noted by its letter.
    void watch(std::string_view placement, char reward, bool toTheEnd = true) {
        // Set before the start, as it decides how this video ends.
        outside.agrees = toTheEnd;
        proxy<AdvertisingProxy>().startShowVideo(
            placement, platform::Callback<>::unowned([this, reward] { granted += reward; }));
        // The callers check the result right after this, so the outcome has to arrive within this
        // wait.
        wait(0.2);
    }
    // Despite its name, countUse holds the views that are left: a completed video lowers it, an
    // aborted or refused one does not.
    int viewsOf(std::string_view alias) { return state().getAdbEventByAlias(alias)->countUse; }

    // Belongs to the test's player and not to the saved state, so it outlasts a restart.
    std::string granted;
};

}  // namespace

TEST_CASE("only a video that was watched to its end grants, and only what it was asked for") {
    Viewer viewer({.online = true});
    viewer.watch(AdvertisingManager::SWITCH_QUEST, 'a', false);
    CHECK(viewer.granted == "");
    viewer.watch(AdvertisingManager::COOLDOWN_QUEST, 'b');
    viewer.facade.send(GameNotifications::ADV_VIDEO_REWARDED);  // a service that says it twice
    CHECK(viewer.granted == "b");

    viewer.outside.useNoServer();
    viewer.killAndRestart();
    viewer.watch(AdvertisingManager::SWITCH_QUEST, 'c');
    viewer.facade.send(GameNotifications::ADV_VIDEO_REWARDED);
    CHECK(viewer.granted == "b");
    CHECK(viewer.windows() == "NoInternetMediator");
    CHECK(viewer.viewsOf(AdvType::SWITCH_QUEST) == 2);
    CHECK(viewer.viewsOf(AdvType::COOLDOWN_QUEST) == 1);
}

TEST_CASE("the views come back, all at once, so long after the first") {
    Viewer viewer({.online = true});
    const int period = viewer.proxy<AdvertisingProxy>().getEventByAlias(AdvType::FORTUNE)->timeReloading;
    viewer.watch(AdvertisingManager::FORTUNE, 'a');
    // The body runs once for each of the two subcases, from a new player each time.
    SUBCASE("while the game is closed") { viewer.restart(period - 60); }
    SUBCASE("while the machine sleeps") { viewer.sleep(period - 60); }
    viewer.watch(AdvertisingManager::FORTUNE, 'b');
    // Counted from the first view this is about 15 s before the period ends (60 - 45); the next 20
    // s lead about 5 s past it. Were the time counted from the second view, nothing would be back
    // yet.
    viewer.idle(45);
    CHECK_FALSE(viewer.state().checkActiveByAlias(AdvType::FORTUNE));
    viewer.idle(20);
    CHECK(viewer.viewsOf(AdvType::FORTUNE) == 2);
}

TEST_CASE("the video service is told whether the player has consented") {
    Viewer viewer({.online = true});
    const auto& service = dynamic_cast<platform::PracticeVideos&>(*platform::Services::instance().videos);
    for (const bool consent : {true, false}) {
        viewer.state().privacyConsentShowed = consent;
        // Aborted on purpose: starting the video is enough to pass the consent on.
        viewer.watch(AdvertisingManager::FORTUNE, 'a', false);
        CHECK(service.hasConsent() == consent);
    }
}

TEST_CASE("the most urgent banner of a moment comes, within its levels, its rest and its number of shows") {
    Player player({.level = 20});
    const auto comesAt = [&](std::string_view moment) {
        player.facade.send(GameNotifications::OPEN_REMARKETING_WINDOW, moment);
        const auto* window = player.facade.view.get<RemarketingMediator>();
        // The link is copied before the window is removed, and an empty one means that no window
        // came. Removing it lets the next call start without a window.
        const std::string link = window ? window->linkNewGame : "";
        player.facade.view.del<RemarketingMediator>();
        return link;
    };
    CHECK(comesAt(RemarketingProxy::EVENT_WIN) == "");

    player.facade.send(GameNotifications::GET_REMARKETING_DATA_COMMAND, platform::parseJson(R"([
        {"e": "1",   "m": 1,                      "img": "bitmaps/offer/luck.png", "link": "https://a.invalid"},
        {"e": "2",   "m": 9, "p": 3,              "img": "bitmaps/offer/luck.png", "link": "lesser"},
        {"e": "0,2", "m": 2, "p": 5, "d": 60,     "img": "bitmaps/offer/luck.png", "link": "urgent"},
        {"e": "3",   "m": 9, "ls": 10, "le": 20,  "img": "bitmaps/offer/luck.png", "link": "for him"},
        {"e": "4",   "m": 9, "ls": 20, "le": 30,  "img": "bitmaps/offer/luck.png", "link": "for later"}])"));
    CHECK(player.waitFor<RemarketingMediator>().part("container").exemplarsCount() == 1);
    player.picture("banner");
    player.tap("btnPlay");
    player.waitUntilGone<RemarketingMediator>();
    CHECK(player.outside.opened == std::vector<std::string>{"https://a.invalid"});

    CHECK(comesAt(RemarketingProxy::EVENT_FAIL) == "for him");
    // Level 20 is the upper bound of "for him", which comes, and the lower bound of "for later",
    // which does not.
    CHECK(comesAt(RemarketingProxy::EVENT_LIFE_END) == "");
    // The waits add up: at 59 s the rest of 60 s still holds, at 62 s the banner comes again, and
    // 70 s later its two shows are used up. "lesser" is expected at none of these calls.
    for (const auto& [seconds, link] : {std::pair{0, "urgent"}, {59, ""}, {3, "urgent"}, {70, ""}}) {
        player.idle(seconds);
        CHECK(comesAt(RemarketingProxy::EVENT_WIN) == link);
    }
}

TEST_CASE("a hosting page that hears that the game is ready hands in its banners, and the first is shown") {
    // Declared before the player, so the page is there when he starts and is still there when he
    // is destroyed.
    const Hosting hosting;
    hosting.page().friends = 0;  // no invitation covers the map
    Player player({.level = 20});
    player.facade.send(GameNotifications::SEND_REMARKETING_READY_COMMAND);
    REQUIRE(hosting.page().callsOf("gameIsReadForBanners").size() == 1);
    // Here the list of banners is itself wrapped in a list, unlike the body of the notification in
    // the test above.
    hosting.page().callbacks["callBackRemarketing"](platform::parseJson(
        R"([[{"e": "1", "m": 1, "img": "bitmaps/offer/luck.png", "link": "https://a.invalid"}]])"));
    CHECK(player.waitFor<RemarketingMediator>().linkNewGame == "https://a.invalid");
}

TEST_CASE("a video is reported when its reward has been given, and a refused spin is not") {
    Viewer viewer({.level = 11, .online = true});
    viewer.facade.addListener(
        GameNotifications::SEND_ANALYTICS,
        platform::Callback<const platform::Notification&>::unowned([&](const platform::Notification& sent) {
            // Reports go into the same string as the rewards, so "a!b" proves the order too:
            // reward a, its report, then reward b without one.
            if (sent.body<SendAnalyticsVO>()->event == TrackEvent::ADVERTISING) viewer.granted += '!';
        }));
    viewer.watch(AdvertisingManager::SWITCH_QUEST, 'a');
    viewer.watch(AdvertisingManager::FORTUNE, 'b');  // no wheel has turned
    CHECK(viewer.granted == "a!b");
}
