/*
 * Plays the map through a simulated player: it sets up progress, opens an episode's map, taps and
 * waits, then compares places on the screen, proxies and recorded notifications. The helpers below
 * share one order: the target episode is set before the map is asked for, and nothing is looked up
 * on the map until the splash has gone. Progress that should be celebrated on arrival is
 * transferred before the map opens. Many tests need exact waits, because flights, glides and hints
 * are checked midway as well as at their end.
 */
#include <doctest/doctest.h>

#include <optional>

#include "game/controller/open_screen_vo.h"
#include "game/dataBase/bonusLevel/bonus_level.h"
#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/tucan/tucan.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/requests/chests.h"
#include "game/views/map/map_screen.h"
#include "game/views/splash_screen.h"
#include "game/views/stage.h"
#include "game/views/windows/chests/chest_reward_window.h"
#include "game/views/windows/discount/discount_window.h"
#include "game/views/windows/level/won_windows.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "game/views/windows/tucan/tucan_reward_window.h"
#include "platform/core/pace.h"
#include "support/levels.h"

using namespace game;
using platform::make;
using platform::Notification;
using platform::Point;
using platform::Value;
using tarvex::Progress;
using Names = GameNotifications;

namespace {

/// Writes down the notifications that it listens to; "PrepareLevel" as its level.
struct Diary final : platform::Object {
    // The listeners go to the one global facade, so a diary hears whatever is sent there after its
    // making, whoever sends it.
    explicit Diary(const std::vector<std::string_view>& names) {
        for (const std::string_view name : names)
            platform::Facade::instance().addListener(name, {this, &Diary::note});
    }
    // The value follows the name without a gap and a space closes the entry: a notification
    // "guest" with the value "B" becomes "guestB ". Where the body is a PrepareLevelVO, its level
    // key takes the place of the name, as in "level_13 ".
    void note(const Notification& notification) {
        const auto* level = notification.body<PrepareLevelVO>();
        text += (level ? level->levelKey : notification.name()) + notification.value().asText() + " ";
    }
    std::string text;
};

/// Registers like a window, and tells when it does.
template <int>
struct Guest final : platform::Mediator {
    // The number in the template only makes separate types: Guest<1> and Guest<2> are two windows
    // to the view, while two requests for Guest<2> concern the same one.
    explicit Guest(std::string greeting) : words(std::move(greeting)) {}
    void onRegister() override { send("guest", words); }
    std::string words;
};

WorldProxy& worldOf(Player& player) { return player.proxy<ProgressProxy>().world(); }

// The episode has to be set before the notification, since the notification itself names none. On
// return the splash is gone, so the map can be touched, though a flight on it may still be
// running.
void openMap(Player& player, const std::string& episode) {
    worldOf(player).targetEpisode = episode;
    player.facade.send(Names::OPEN_MAP);
    player.waitUntilGone<SplashScreenMediator>();
}

/// As a won level leaves things: the next one is open, and the hero has yet to get there.
void unlock(const std::string& level) {
    // The alias names the level that is open now, not the one just won: after "level_11" the hero
    // still sits at 10.
    Value state;
    state.edit("progress").edit("world_progress").set("levelAlias", level);
    transferData(state);
}

// The position is in the map's own coordinates, so scrolling does not change it, and two places
// can be compared even when one is off the stage. The map must be visible and the name must belong
// to a child of it.
Point placeOf(Player& player, std::string_view name) {
    return dynamic_cast<tarvex::Composition2D&>(*player.visible("map")).child(name).position();
}

// Scrolls the map towards the named thing, so that it can be tapped or seen; needs a registered
// MapMediator.
void lookAt(Player& player, std::string_view name) {
    const Point place = placeOf(player, name);
    player.facade.view.get<MapMediator>()->onMetaMove(place.x, place.y);
}

}  // namespace

TEST_CASE("a discount that comes with a replay is told as soon as the map is there") {
    Player player({.level = 22});
    // Level 22 is open, so level 3 is a replay. The discount arrives while it is being played,
    // when there is no map to show the window on.
    startLevel(player, "level_3");
    transferData(platform::parseJson(R"({"DiscountData": {"flag_show": true, "discount_bank": 9000}})"));
    winLevel(player);
    player.tap("btnContinue");
    player.waitFor<DiscountWindowMediator>();
}

TEST_CASE("the map stays behind the stage") {
    struct Move {
        const char* what;
        double aspect;
        Point from, by, to;
    };
    constexpr double phone = 16.0 / 9, tablet = 4.0 / 3;
    // Sideways a move is cut at the edge: -100 + 500 would be 400 and becomes 0. Up and down a
    // move that leaves the band is dropped: -60 + 11 is -49, and the camera stays at -60 instead
    // of going to the nearest edge, while -50 is still accepted. The tablet's range, -405.33 to
    // -144.67, is narrower than the phone's -550 to 0 but has the same middle, -275.
    const Move moves[] = {
        {"within its edges", phone, {-100, -60}, {-30, 10}, {-130, -50}},
        {"to the left edge", phone, {-100, -60}, {500, 0}, {0, -60}},
        {"to the right edge", phone, {-100, -60}, {-500, 0}, {-550, -60}},
        {"a step out of the band is not taken", phone, {-100, -60}, {0, -50}, {-100, -60}},
        {"nor one above it", phone, {-100, -60}, {0, 11}, {-100, -60}},
        {"a tablet's left edge", tablet, {-200, -60}, {500, 0}, {-144.67, -60}},
        {"a tablet's right edge", tablet, {-200, -60}, {-500, 0}, {-405.33, -60}},
    };
    for (const Move& move : moves) {
        INFO(std::string(move.what));
        // The tablet's edges are rounded to two decimals, hence the tolerance.
        CHECK(distance(MapCamera({1200, 1256}, move.aspect).moved(move.from, move.by), move.to) < 0.01);
    }
}

TEST_CASE("the map shows how far the player has come, and opens the levels that he has reached") {
    // Level 13 is open but not won, and the levels before it have two stars each. That is why the
    // stars are checked on marker 12 and the mud on 14.
    Player player({.level = 13, .stars = 2});
    player.waitFor<MapMediator>();
    player.picture("map-13");
    CHECK(player.text("launcher_12") == "12");
    CHECK(player.visible("launcher_12.star2"));
    CHECK(!player.visible("launcher_12.star3"));
    CHECK(!player.visible("launcher_13.mud"));
    CHECK(player.visible("launcher_14.mud"));
    CHECK(distance(placeOf(player, "hero"), placeOf(player, "launcher_13")) < 50);
    CHECK(placeOf(player, "raven") == placeOf(player, "launcher_14"));

    const auto diary = make<Diary>(std::vector{Names::PREPARE_LEVEL});
    // A closed level must not answer; the check of the empty diary further down covers this tap as
    // well as the swipe.
    player.tap(*player.visible("launcher_14"));
    const Point marker = player.visible("launcher_13")->localToGlobal({});
    const double before = player.visible("map")->x();
    double seconds = 0;
    // The swipe starts on an open marker, so at either speed it could be mistaken for a tap on
    // level 13.
    SUBCASE("a quick finger drags the map") { seconds = 0.1; }
    SUBCASE("and so does a slow one") { seconds = 3; }
    player.swipe(marker, marker - Point{150, 0}, seconds);
    // The finger travels 150 to the left; the map has to follow for more than 100 of that, which
    // leaves room for a dead zone at the start.
    CHECK(player.visible("map")->x() < before - 100);
    CHECK(diary->text.empty());
    player.tap("launcher_13");
    CHECK(diary->text == "level_13 ");
}

TEST_CASE("wherever the hero sits, he hides no other marker, no count, and no face") {
    for (const int level : {4, 6, 7, 13, 14, 17, 20, 27, 32, 33, 45, 46, 48, 49, 56}) {
        CAPTURE(level);
        Player player({.level = level});
        // Some of these players do not start on a map; for them the map of the last unlocked level
        // is opened, so that hero and neighbours are there to compare.
        if (!player.sees<MapMediator>())
            openMap(player, worldOf(player).lastUnlockedLevel()->episode()->alias());
        const Point hero = placeOf(player, "hero");
        // The hero's body is taken as 60 wide and 100 high, beginning 130 above his position and
        // ending 30 above it.
        const platform::Rect body{hero.x - 30, hero.y - 130, 60, 100};
        // Gives the covered share of the thing's own area. A marker of 70 by 70 has 4900 units, so
        // the limit of 0.1 lets the hero cover less than 490 of them.
        const auto hidden = [&](const platform::Rect& thing) {
            const platform::Rect common = body.intersection(thing);
            return common.width * common.height / (thing.width * thing.height);
        };
        for (const int neighbour : {level - 1, level + 1}) {
            const Point marker = placeOf(player, "launcher_" + std::to_string(neighbour));
            CHECK(hidden({marker.x - 35, marker.y - 35, 70, 70}) < 0.1);
        }
        const Point chest = placeOf(player, "chest");
        CHECK(hidden({chest.x - 52, chest.y, 110, 28}) < 0.1);

        // From here on the stage's coordinates count, because the portrait also depends on how far
        // the map has been scrolled.
        const Point portrait = player.visible("player.frame")->localToGlobal({});
        CHECK(portrait.x < stageSize.x - 28);
        // Not each map shows these three, and a missing one passes. The number lifts the measured
        // point from the thing's origin to about its middle.
        for (const auto& [name, middle] :
             {std::pair("chick_0", -36), {"chick_1", -36}, {"bonusLevel", -100}}) {
            const auto* const thing = player.visible(name);
            CHECK((!thing || distance(portrait, thing->localToGlobal({0, 1.0 * middle})) > 50));
        }
    }
}

TEST_CASE("no small talk hides the next marker, a caged chick's call or a chest, or is cut by the edge") {
    // Language matters as much as level here, since the length of the words decides the size of
    // the cloud.
    for (const auto& [level, language] :
         {std::pair{5, "de"}, {5, "tr"}, {13, "en"}, {27, "ru"}, {34, "en"}}) {
        CAPTURE(level);
        Player player({.level = level, .language = language});
        if (!player.sees<MapMediator>())
            openMap(player, worldOf(player).lastUnlockedLevel()->episode()->alias());
        for (const char* cloud : {"cloud_1", "cloud_0"}) {
            player.waitUntil([&] { return player.visible(cloud); });
            // The bounds are taken a little after the cloud has appeared, not in its first frame.
            player.wait(0.4);
            const platform::Rect words = player.visible(cloud)->getBounds(nullptr);
            const auto* const marker = player.visible("launcher_" + std::to_string(level));
            CHECK_FALSE(words.contains(marker->localToGlobal({})));
            // One unit of tolerance on either side of the stage.
            CHECK(words.x > -1);
            CHECK(words.right() < stageSize.x + 1);
            const auto* const cage = player.visible("chick_0");
            // Without a cage the call is put off the stage: it starts at -100, is 90 wide and so
            // ends at -10, where no cloud that passed the edge check can meet it.
            const Point call = cage ? cage->localToGlobal({-45, -130}) : Point{-100, 0};
            CHECK_FALSE(words.intersects({call.x, call.y, 90, 40}));
            const Point chest = player.shown("chest")->localToGlobal({-48, -58});
            const auto* const bubble = player.visible(std::string(cloud) + ".frame");  // without its pointer
            CHECK_FALSE(bubble->getBounds(nullptr).intersects({chest.x, chest.y, 96, 86}));
        }
    }
}

TEST_CASE("a hint hides neither what it explains nor the hero") {
    Player player({.level = 6, .stars = 1, .language = "de"});
    player.waitFor<MapMediator>();
    int hints = 0;
    // Each rectangle is the thing's body relative to its own origin, to be moved to the stage's
    // coordinates below.
    for (const auto& [thing, body] : {std::pair{"chest", platform::Rect{-48, -58, 96, 86}},
                                      {"chick_1", {-30, -76, 60, 78}},
                                      {"bonusLevel", {-46, -140, 92, 168}}}) {
        INFO(std::string(thing));
        lookAt(player, thing);
        player.tap(thing);
        player.wait(0.5);
        player.picture(std::string("hint-") + thing);
        // Tooltips are numbered as they appear, so the first tap makes tooltip_1 and the third
        // tooltip_3; the counter has to grow by one with each tap.
        const platform::Rect words =
            player.visible("tooltip_" + std::to_string(++hints) + ".bubble")->getBounds(nullptr);
        const Point place = player.visible(std::string("map.") + thing)->localToGlobal({body.x, body.y});
        // placeOf answers in map coordinates, so the map's own position is added to compare the
        // hero with a tooltip on the stage.
        const Point hero = placeOf(player, "hero") + player.visible("map")->position() - Point{30, 125};
        CHECK_FALSE(words.intersects({place.x, place.y, body.width, body.height}));
        CHECK_FALSE(words.intersects({hero.x, hero.y, 60, 100}));
        // Lets this hint go before the next thing is looked up and tapped.
        player.wait(2);
    }
}

TEST_CASE("a hint at the edge of the map is not cut") {
    Player player({.level = 13, .stars = 1});
    openMap(player, "episode_2");
    lookAt(player, "bonusLevel");
    player.tap("bonusLevel");
    player.wait(0.5);
    CHECK(player.visible("tooltip_1.bubble")->getBounds(nullptr).x >= 0);
}

TEST_CASE("after the lesson of the bonus level the map glides back to the hero") {
    Player player({.level = 10});
    openMap(player, "episode_1");
    lookAt(player, "bonusLevel");
    // A reference, so that each later x() reads where the map is at that moment.
    const platform::DisplayObject& map = *player.visible("map");
    const double there = map.x();
    lookAt(player, "hero");
    const double home = map.x();
    // If both places gave nearly the same scroll, a glide between them could not be told from
    // standing still.
    REQUIRE(std::abs(home - there) > 100);

    lookAt(player, "bonusLevel");
    player.facade.send(Names::UPDATE_POS_MOVE_TUTORIAL);
    player.wait(0.3);
    // The product is negative only strictly between the two ends. With there at -400 and home at
    // -100, a map at -250 gives 150 times -150; one that has not started or has already jumped
    // home gives 0.
    CHECK((map.x() - there) * (map.x() - home) < 0);
    player.wait(0.5);
    CHECK(map.x() == doctest::Approx(home));
    // The glide counts as a ceremony, and it has to sign off when it ends.
    CHECK_FALSE(ceremonies().on());
}

TEST_CASE("on each map the toucan calls who looks at him") {
    // Level 25 looks at two maps, so the toucan is also met on a map that the player has already
    // left behind.
    for (const auto& [level, episode] : {std::pair{25, 1}, {25, 2}, {40, 3}, {55, 4}}) {
        CAPTURE(episode);
        Player player({.level = level});
        openMap(player, "episode_" + std::to_string(episode));
        lookAt(player, "tucan");
        player.waitUntil([&] { return player.visible("tucan.textPanel"); });
        player.wait(1);
        player.picture("toucan-" + std::to_string(episode));
        const platform::Rect words = player.visible("tucan.textPanel")->getBounds(nullptr);
        // Markers of other episodes are not found and are skipped, so one range of numbers serves
        // the four maps.
        for (int order = 1; order <= 60; ++order) {
            const auto* marker = player.visible("launcher_" + std::to_string(order));
            CHECK_FALSE((marker && words.contains(marker->localToGlobal({}))));
        }
    }
}

TEST_CASE("a toucan whose gift was taken on another device is gone, and back when it was not") {
    Player player({.level = 10});
    openMap(player, "episode_1");
    const std::string level = player.proxy<TucanProxy>().tucanOf("episode_1")->levelNeed;
    for (const bool taken : {true, false}) {
        // The list is the whole truth about taken gifts: with the level in it the toucan goes, and
        // an empty list brings him back. The taken case has to come first, or there would be no
        // return to see.
        transferData(Value::object({{"tucans", taken ? Value::list({level}) : Value::list()}}));
        CHECK((player.visible("tucan") == nullptr) == taken);
    }
}

TEST_CASE("a toucan flies off with his own gift, and not with that of another map's") {
    Player player({.level = 27});
    openMap(player, "episode_2");
    // The foreign gift must come first: once his own has been taken, the toucan is gone and could
    // no longer show that he stays.
    for (const auto& [episode, leaves] : {std::pair{"episode_1", false}, {"episode_2", true}}) {
        openWindow<TucanRewardMediator>(episode);
        player.tap("btnGet");
        player.wait(20);
        CHECK((player.visible("tucan") == nullptr) == leaves);
    }
}

TEST_CASE("the dozing toucan's answer can be read wherever he stands on the stage") {
    for (const auto& [level, episode, before] :
         {std::tuple{3, "episode_1", "launcher_9"}, {27, "episode_3", "launcher_39"}}) {
        CAPTURE(level);
        Player player({.level = level});
        openMap(player, episode);
        lookAt(player, "tucan");
        player.tap("tucan");
        player.wait(0.5);
        player.picture("toucan-dozes-" + std::to_string(level));
        const platform::Rect words = player.visible("tucan.textPanel")->getBounds(nullptr);
        CHECK(words.x >= 0);
        const auto* const repairs = player.visible("metaGameIcon");
        // The repairs' icon may be absent at a low level; then there is nothing to cover.
        CHECK_FALSE((repairs && words.intersects(repairs->getBounds(nullptr))));
        const platform::Container& map = *player.visible("tucan")->parent();
        // The toucan has to come later among the map's children than the marker beside him.
        CHECK(map.getChildIndex(player.visible("tucan")) > map.getChildIndex(player.shown(before)));
    }
}

TEST_CASE("after a win the raven gives way, the hero flies on, and the new level is offered") {
    Player player({.level = 10});
    const auto diary = make<Diary>(std::vector{
        EventNotifications::RAVEN_FLY_START, EventNotifications::RAVEN_FLY_FINISH,
        EventNotifications::KESSU_FLY_START, EventNotifications::KESSU_FLY_FINISH, Names::PREPARE_LEVEL});
    const std::string flights =
        "ravenFlyStartEvent ravenFlyFinishEvent kessuFlyStartEvent kessuFlyFinishEvent ";
    // The state moves on before the map opens. The map then finds the hero at 10 and level 11
    // open, which is what sets off the flights.
    unlock("level_11");

    SUBCASE("on the map that has it") {
        openMap(player, "episode_2");
        CHECK(player.visible("launcher_11.mud"));
        CHECK(!CommonProxy::userControlEnable());
        // Control is off during the flights, so this tap must be lost. Were it taken, the diary
        // would hold "level_11 " before the flights had ended.
        player.tap(*player.visible("launcher_11"));
        player.wait(1);
        CHECK(placeOf(player, "hero").x > 80);  // he does not leave the player alone with the raven
        CHECK(placeOf(player, "raven").x < 100);
        player.picture("map-advance");
        // Together with the second above, the whole ceremony has to be over within 3.95 seconds.
        player.wait(2.95);
        CHECK(CommonProxy::userControlEnable());
        CHECK(player.visible("hero.idle"));
        // The level is offered once, and only after the hero's landing.
        CHECK(diary->text == flights + "level_11 ");
        CHECK(player.proxy<MapProxy>().activeLevel() == 11);
        CHECK(!player.visible("launcher_11.mud"));
        CHECK(distance(placeOf(player, "hero"), placeOf(player, "launcher_11")) < 0.01);
        CHECK(distance(placeOf(player, "raven"), placeOf(player, "launcher_12")) < 0.01);
    }
    // The hero leaves from level 10 on this map, but marker 11 is on the next. The four flight
    // events still come, while the active level stays 10 and nothing is offered.
    SUBCASE("on another map he does not arrive") {
        openMap(player, "episode_1");
        player.waitUntil(CommonProxy::userControlEnable);
        CHECK(diary->text == flights);
        CHECK(player.proxy<MapProxy>().activeLevel() == 10);
    }
    SUBCASE("on a map that he neither leaves nor reaches nobody flies") {
        openMap(player, "episode_3");
        CHECK(CommonProxy::userControlEnable());
        CHECK(diary->text.empty());
    }
}

TEST_CASE("the new level is offered when the prize that was in the way has arrived") {
    Player player({.level = 10});
    unlock("level_11");
    openMap(player, "episode_2");
    openWindow<GoodJobMediator>("kits/ui_back_common.kit/kit$lobby$trophy", "", "",
                                make<Prizes>(Products{make<CoinsProduct>(10)}));
    // The flights end behind the open window, and control returns although the prize has not been
    // collected.
    player.waitUntil(CommonProxy::userControlEnable);
    // Empty until the level is offered, so that "not yet" differs from "offered with no ceremony
    // running".
    std::optional<bool> flies;
    // The state is read inside the notification itself; a look after the wait could miss a
    // ceremony that ended a moment too late.
    const auto look = platform::Callback<>::unowned([&] { flies = ceremonies().on(); });
    player.facade.addListener(Names::PREPARE_LEVEL, look);
    player.tap("btnGet");
    player.waitUntil([&] { return flies.has_value(); });
    CHECK_FALSE(*flies);
}

TEST_CASE("the last level's feathers wait until the trophy has been seen") {
    Player player({.level = 60});
    openMap(player, "episode_4");
    platform::View& view = player.facade.view;
    // The first map is removed before the feathers are announced, otherwise it could use up the
    // request that the next map is meant to find.
    view.del<MapMediator>();
    auto& won = player.proxy<MapProxy>().featherTweenInfo();
    player.proxy<MapProxy>().initFeathersReceiveTween("level_60", 0, 3);
    // The map may stand before the lobby and its windows are loaded.
    view.reg<SplashScreenMediator>(Progress::get());
    view.reg<MapMediator>();
    player.wait(1);
    // The request stays actual while the splash is up, even though the map has already stood for a
    // second.
    CHECK(won.requestIsActual);
    view.del<SplashScreenMediator>();

    player.facade.send(Names::OPEN_MAP,
                       make<OpenMapVO>(nullptr, WindowRequests{OpenWinRequest::of<GameEndMediator>()}));
    player.waitFor<GameEndMediator>();
    player.wait(1);
    // With the splash gone the trophy's window is now what holds the feathers back; removing it is
    // what lets them start.
    CHECK(won.requestIsActual);
    view.del<GameEndMediator>();
    player.waitUntil([&] { return !won.requestIsActual; });
}

TEST_CASE("new feathers fly from their marker to the lobby") {
    Player player({.level = 15});  // the repairs have begun
    std::vector<std::string> asked;
    const auto lobby = platform::Callback<const Notification&>::unowned(
        [&](const Notification& question) { asked.push_back(question.type()); });
    player.facade.addListener(Names::GET_LOBBY_EXEMPLAR_LOCATION, lobby);
    auto& map = player.proxy<MapProxy>();
    // The level goes from one feather to three, so two of them have to fly.
    map.initFeathersReceiveTween("level_3", 1, 3);
    openMap(player, "episode_2");
    // Level 3 has no marker on this map, so the request is kept for the map that has one.
    CHECK(map.featherTweenInfo().requestIsActual);

    openMap(player, "episode_1");
    CHECK(!map.featherTweenInfo().requestIsActual);
    // The feather won earlier is in place from the start; the new ones appear when their flight is
    // done.
    CHECK(player.visible("launcher_3.chick1"));
    CHECK(!player.visible("launcher_3.chick2"));
    player.wait(4.4);
    player.picture("map-feathers");
    CHECK(player.visible("launcher_3.chick3"));
    // The lobby is asked for its place once for each flying feather: 3 - 1 = 2 questions.
    CHECK(asked == std::vector<std::string>(2, "metaGameIcon"));
    CHECK(ceremonies().on());
    // They are there before a window that opens.
    openWindow<HappyBirthdayMediator>();
    // The ceremony was still on just before; a window that opens cuts it short instead of waiting
    // for it.
    player.wait(0.4);
    CHECK_FALSE(ceremonies().on());
    player.wait(5);
}

TEST_CASE("a switch opens its windows, last first, and waits for its turn behind another") {
    Player player;
    const auto diary =
        make<Diary>(std::initializer_list<std::string_view>{"guest", Names::OPEN_REMARKETING_WINDOW});
    // Makes an arrival callback for a switch. It checks that the splash has gone by the time it is
    // called, then adds its words to the diary without a space of its own.
    const auto arrival = [&](const char* words) {
        return Progress::get({diary.get(), [&, words] {
                                  CHECK(!player.facade.view.has<SplashScreenMediator>());
                                  diary->text += words;
                              }});
    };
    // The last request opens first. The two for Guest<2> yield one window, with the words of the
    // later: "B" is noted and "twice" is not.
    const WindowRequests windows{OpenWinRequest::of<Guest<1>>(std::string("A")),
                                 OpenWinRequest::of<Guest<2>>(std::string("twice")),
                                 OpenWinRequest::of<Guest<2>>(std::string("B"))};
    player.facade.send(Names::OPEN_MAP, make<OpenMapVO>(arrival("first "), windows, "2"));
    CHECK(!player.facade.view.has<MapMediator>());
    CHECK(player.visible("splash"));
    player.picture("splash");
    // Sent while the first switch is still under way, so it must neither replace nor overtake it.
    player.facade.send(Names::OPEN_MAP, make<OpenMapVO>(arrival("second")));
    player.wait(2);
    // Windows come first, then the offer with its "2" from the first request, then the first
    // arrival, and only then the second switch.
    CHECK(diary->text == "guestB guestA OpenRemarketingWindow2 first second");
    CHECK(player.canTap("launcher_2"));
}

TEST_CASE("an episode without a map does not leave the player behind the splash") {
    Player player;
    // The error has to be expected before the map is asked for, as it is raised on the way.
    player.expectError("There is no map of");
    // openMap waits until the splash has gone, so a splash that stays would already fail here.
    openMap(player, "episode_9");
    CHECK(player.logged("There is no map of"));
    openMap(player, "episode_1");
    CHECK(player.visible("hero"));
}

TEST_CASE("a player who was left on the threshold of an open episode starts inside it") {
    // Level 40 gets a score although the player is set up as standing on it. That makes 41 the
    // last unlocked level, and the start has to move both the target episode and the open level on
    // to it.
    Player player({.level = 40, .also = [](LocalState& state) { state.setLevelScore("level_40", 50000); }});
    CHECK(worldOf(player).lastUnlockedLevel()->alias() == "level_41");
    CHECK(worldOf(player).targetEpisode == "episode_4");
    CHECK(player.state().curentOpenLevelAlias == "level_41");
}

TEST_CASE("a chest tells how many stars it wants") {
    Player player({.level = 8, .stars = 2});
    lookAt(player, "chest");
    // Seven levels are won with two stars each, which makes 14, one short of the 15 wanted.
    CHECK(player.text("chest") == "14/15");
    player.tap("chest");
    player.wait(0.3);
    player.picture("map-chest-hint");
    CHECK(player.reads("15 stars open the chest"));
    player.wait(2);
    CHECK(!player.reads("15 stars open the chest"));
    CHECK(!player.sees<ChestRewardMediator>());
}

TEST_CASE("a chest with its stars pays once, and is gone") {
    // Five won levels with three stars each make exactly the 15 that the chest wants.
    Player player({.level = 6, .stars = 3, .coins = 100});
    lookAt(player, "chest");
    player.tap("chest");
    player.waitUntil([&] { return player.sees<ChestRewardMediator>(); });
    // A tap elsewhere during the trembling speeds the game up: more than one step is then taken at
    // a time.
    player.tap(Point{325, 300});
    CHECK(platform::Pace::steps > 1);  // he need not wait while it trembles
    player.waitFor<ChestRewardMediator>();
    player.picture("chest-reward");
    CHECK(player.text("container").starts_with("x15 30"));
    player.tap("btnGet");
    player.waitUntilGone<ChestRewardMediator>();
    // The 100 coins from the start and the 15 from the chest.
    CHECK(player.proxy<PlayerProxy>().coins() == 115);
    CHECK(player.state().unlimitLivesCount > 1700);
    CHECK(!player.visible("chest"));

    // Asking again for the same episode brings an empty answer, so the prize cannot be paid twice.
    CHECK(make<RequestChestRewarGetOffline>()->loadData(Value::object({{"alias", "episode_1"}})).size() == 0);
    // The restart shows that the taken chest and the coins were stored and not just removed from
    // the view.
    player.restart();
    lookAt(player, "chest");
    CHECK(!player.visible("chest"));
    CHECK(player.state().coins == 115);
}

TEST_CASE("the bonus level opens with its stars") {
    int level = 0;
    // Five won levels give 15 stars, six give 18, and 18 is the price: the two cases lie on either
    // side of the limit.
    SUBCASE("too few") { level = 6; }
    SUBCASE("enough") { level = 7; }
    Player player({.level = level, .stars = 3});
    const auto diary = make<Diary>(std::vector{Names::PREPARE_LEVEL});
    lookAt(player, "bonusLevel");
    player.wait(2.5);
    player.tap("bonusLevel");
    player.wait(0.3);
    const bool open = level == 7;
    CHECK(player.proxy<BonusLevelProxy>().checkActive("episode_1") == open);
    CHECK(diary->text == (open ? "bonus_level_1 " : ""));
    CHECK(player.reads("Collect 18 stars") == !open);
    // The rest is about entering the open level again after a restart.
    if (!open) return;
    player.restart();
    lookAt(player, "bonusLevel");
    player.tap("bonusLevel");
    player.waitForText("BONUS LEVEL");
}

TEST_CASE("what the server opens waits for its moment on the map, and only once") {
    Player player({.level = 10});
    const auto tell = [](const char* news) { transferData(platform::parseJson(news)); };
    auto& map = player.proxy<MapProxy>();
    // The news comes before there is a map; the proxy keeps it until one opens and forgets it once
    // it has been presented.
    tell(R"({"boosters": {"Frog_Bubble": {"unlock": true}}})");
    CHECK(map.presentBooster() == "Frog_Bubble");
    openMap(player, "episode_1");
    CHECK(map.presentBooster().empty());

    auto& bonus = player.proxy<BonusLevelProxy>();
    // The same news twice must count as one: after a single update of the tamers nothing may be
    // left to show.
    for (int time = 0; time < 2; ++time) tell(R"({"bonus_lv": {"alias": "episode_2"}})");
    CHECK(bonus.checkOpened("episode_2"));
    player.facade.send(BonusLevelNotifications::UPDATE_TAMERS, "episode_2");
    CHECK_FALSE(bonus.checkOpened("episode_2"));
}

TEST_CASE("no marker takes the touch that is meant for its neighbour") {
    // Each pair is the first level to check on a map and the last one that is open for this
    // player.
    for (const auto& [first, open] : {std::pair(1, 9), {11, 22}, {26, 36}, {41, 57}}) {
        Player player({.level = open});
        // For the two later ranges the episode has to be chosen by a tap before its markers can be
        // found.
        if (first > 25) player.tap(first > 40 ? "episode_4" : "episode_3");
        player.wait(4);
        for (int level = first; level <= open; ++level) {
            const std::string name = "launcher_" + std::to_string(level);
            const platform::DisplayObject* const marker = player.shown(name);
            // The touch lands on the marker's own position, in its parent's coordinates. It may
            // hit a part inside a marker, so the loop climbs to the nearest ancestor that is named
            // as one.
            const platform::DisplayObject* hit = marker->parent()->hitTest(marker->position());
            while (hit && !hit->name().starts_with("launcher_")) hit = hit->parent();
            // A touch that reaches no marker gives an empty name and fails as well.
            CHECK((hit ? hit->name() : "") == name);
        }
    }
}
