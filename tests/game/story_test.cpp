/*
 * Plays the story scenes, the small talk and the letters of news as a player meets them, mainly by
 * waiting for texts and windows to appear. A case usually sets the stage in one of two ways: a
 * saved state in which one scene is still unseen, or a proxy filled with a little JSON of its own.
 * The list of tutorials in the saved state decides whether a scene is still to come, and a scene
 * that belongs to it is entered there once it has been seen. The line breaking of the clouds and
 * the conditions of the news are also tested directly. The suite "long" goes through all the
 * scenes in three languages.
 */
#include <doctest/doctest.h>

#include "game/controller/open_screen_vo.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/views/dialogs/dialog_cloud.h"
#include "game/views/dialogs/story_dialog.h"
#include "game/views/map/map_screen.h"
#include "game/views/splash_screen.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/news/news_window.h"
#include "platform/core/pace.h"
#include "support/levels.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"

using namespace game;
using platform::Point;

namespace {

/// He has seen every scene but this one.
Saved before(const std::string& topic, int level) {
    // The topic is captured by copy, because the function is kept in Saved and runs later, when
    // the argument may be gone.
    return {.level = level, .also = [topic](LocalState& state) { std::erase(state.tutorials, topic); }};
}

/// The proxy starts anew, as after a reload, and reads this instead of the game's own data.
template <class Proxy>
Proxy& refill(Player& player, const char* json) {
    // References to the earlier proxy don't hold after this, so callers should take the one that
    // is returned.
    player.facade.model.del<Proxy>();
    player.facade.model.reg<Proxy>();
    player.proxy<Proxy>().updateData(platform::parseJson(json));
    return player.proxy<Proxy>();
}

void switchScreen(Player& player) {
    // Opens the map afresh and leaves three seconds for whatever had been waiting for a change of
    // screen.
    player.facade.send(GameNotifications::OPEN_MAP, platform::make<OpenMapVO>());
    player.wait(3);
}

}  // namespace

TEST_CASE("a scene of the story plays when the hero has landed, and holds the start window back") {
    Player player(before("asleep", 5));
    startLevel(player, "level_5");
    winLevel(player, 3);
    player.tap("btnContinue");
    player.waitForText("to sleep?");
    player.tap(Point{325, 1080});  // only hurries what is being said
    // Time enough for the first line to be finished, but the answer must not come by itself: it
    // takes a second tap.
    player.wait(0.7);
    CHECK(!player.reads("very handsome"));
    player.tap(Point{325, 1080});       // brings the answer
    CHECK(platform::Pace::steps == 1);  // not in a flash
    player.wait(0.3);
    CHECK(player.reads("very handsome"));
    player.tap(Point{325, 1080});  // hurries again
    player.wait(1.5);
    player.picture("story-dialog");
    CHECK(!player.visible("btnPlay"));

    player.wait(20);  // nobody is hurried
    player.tap(Point{325, 1080});
    player.wait(1);
    CHECK(!player.facade.view.has<DialogMediator>());
    // Exactly one entry: the scene has been noted as seen, and not noted twice.
    CHECK(std::ranges::count(player.state().tutorials, "asleep") == 1);
    // The start window that the scene held back is now there, and leads into the level.
    player.tap("btnPlay");
    waitForFirstShot(player);
}

TEST_CASE("a letter of news waits until the hero has landed") {
    Player player(before("news_bonus_level", 11));
    startLevel(player, "level_11");
    winLevel(player);
    player.tap("btnContinue");
    player.waitFor<NewsMediator>();
    // Level 11 has just been won. That 12 is already the active level when the letter shows means
    // that the hero's move came first.
    CHECK(player.proxy<MapProxy>().activeLevel() == 12);
}

TEST_CASE("who closes the game before a scene or in it sees it at the next start, and then no more") {
    Player player(before("asleep", 6));
    player.waitForText("to sleep?");
    // Killed in the middle of the scene, which must not count as having seen it. Closing it with
    // btnClose further down does count, even before its end.
    player.killAndRestart();
    player.waitForText("to sleep?");
    player.tap("btnClose");
    player.waitUntilGone<DialogMediator>();
    player.restart();
    // Absence can only be shown by waiting, so the scene gets three seconds in which it could have
    // come.
    player.wait(3);
    CHECK(!player.facade.view.has<DialogMediator>());
}

TEST_CASE("a scene that a window keeps waiting at the start comes when that has gone") {
    Saved saved = before("chicks", 11);
    // These two bring up the window with the coins for connecting, which then stands in the way of
    // the scene.
    saved.connected = saved.thanks = true;
    Player player(saved);
    player.waitForText("30 coins for connecting");
    player.wait(2);
    // The scene has not even been registered while the window is open. That differs from a
    // DialogMediator registered by hand, which is there and waits.
    CHECK(!player.facade.view.has<DialogMediator>());
    player.tap("btnGet");
    player.waitForText("in cages");
}

TEST_CASE("a missed scene is told late, unless the story has moved on") {
    // At level 5 the scene is not due yet, at 10 it can still be made up for, and at 11 it is too
    // late. Levels 5 and 11 have the same outcome for opposite reasons.
    for (const auto& [level, isTold] : {std::pair{5, false}, {10, true}, {11, false}}) {
        CAPTURE(level);
        Player player(before("asleep", level));
        player.wait(2);
        CHECK(player.reads("to sleep?") == isTold);
    }
}

TEST_CASE("broken scenes are left out, and one that is no step of the tutorial plays once in a run") {
    // The picture of "nobody" doesn't exist, and the error about it is expected.
    Player player({.errors = {"nobody"}});
    // Four of the five entries are unusable: a bare number, one without a condition type, one that
    // names a level that doesn't exist, and one with an unknown type. "stray" remains, although
    // its speaker can't be drawn. Nobody taps in this case, so the scene has to end by itself.
    refill<DialogsProxy>(player, R"({"dialog": {"secondsToEnd": 2, "topics": [
        5, {"topic": "untyped", "event": "dawn", "condition": "level_2"},
        {"topic": "lost", "event": "dawn", "conditionType": "beforeLevel", "condition": "level_999"},
        {"topic": "odd", "event": "dawn", "conditionType": "someday", "condition": "level_2"},
        {"topic": "stray", "event": "dawn", "conditionType": "afterLevel", "condition": "level_1",
         "leftSpeaker": {"imageURN": "compositions/dialogs/nobody.json"}}]}})");
    player.facade.send("dawn");
    CHECK(player.logged("\"untyped\""));
    CHECK(player.logged("\"level_999\""));
    player.waitUntil([&] { return player.visible("txtA.bubble"); });
    player.waitUntilGone<DialogMediator>();
    CHECK(CommonProxy::userControlEnable());
    // "stray" is no step of the tutorial, so it isn't saved as seen. That it doesn't answer the
    // second "dawn" is remembered for this run only.
    CHECK(std::ranges::count(player.state().tutorials, "stray") == 0);
    player.facade.send("dawn");
    CHECK(!player.facade.view.has<DialogMediator>());
}

TEST_CASE("the small talk begins anew when its saved place lies outside the list, and there may be none") {
    Player player;
    // The saved place counts from 0 and the aliases from 1, so a saved 1 gives "mini_dialog_2_0".
    // 99 and -1 lie outside the list, and both lead back to the first talk.
    for (const auto& [saved, first] :
         {std::pair{1, "mini_dialog_2_0"}, {99, "mini_dialog_1_0"}, {-1, "mini_dialog_1_0"}}) {
        // Saved before the refill, so that the new proxy finds it when it starts.
        player.proxy<tarvex::LocalDataProxy>().setData(saved, "sharedMiniDialogStep");
        CHECK(refill<DialogsProxy>(player, "{}").getNextMiniDialog().at(0).textAlias == first);
    }
    // A proxy that was never registered has no talks, and has to answer with an empty list instead
    // of reaching into it.
    CHECK(platform::make<DialogsProxy>()->getNextMiniDialog().empty());
}

TEST_CASE("the birds hold their talk while a window is open") {
    Player player({.level = 5});
    player.waitForText("grumpy");
    player.tap("launcher_5");
    // Longer than the birds would need for the next line if nothing held them. After the window is
    // closed they go on with that line and don't begin again.
    player.wait(5);
    CHECK(!player.reads("What is"));
    player.tap("btnClose");
    player.waitForText("What is");
}

TEST_CASE("a scene waits for an open window without taking the input, and plays without its speakers") {
    Player player;
    player.tap("launcher_2");
    player.waitFor<StartLevelMediator>();
    // Put together by hand and without speakers. The topic alone is enough to find its words.
    DialogData scene;
    scene.topic = "garden";
    scene.windows = DialogData::WINDOWS_BREAK;
    player.facade.view.reg<DialogMediator>(scene);
    player.wait(1);
    CHECK(!player.reads("flowers are awake"));
    // This btnClose belongs to the window, which can be closed because the waiting scene hasn't
    // taken the input. The one two lines below belongs to the scene.
    player.tap("btnClose");
    player.waitForText("flowers are awake");
    player.tap("btnClose");
    player.waitUntilGone<DialogMediator>();
    CHECK(CommonProxy::userControlEnable());
}

TEST_CASE("a window that opens while a scene still loads does not hold it up") {
    Player player;
    DialogData scene;
    scene.topic = "garden";
    scene.windows = DialogData::WINDOWS_AFTER;
    player.facade.view.reg<DialogMediator>(scene);
    // Sent right after the registration, with no step of the game in between, so the window is
    // asked for while the scene is still loading.
    player.facade.send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>("level_2"));
    player.waitForText("flowers are awake");
    // Both are there at once: the scene plays, and the window isn't sent away for it.
    CHECK(player.facade.view.has<StartLevelMediator>());
}

TEST_CASE("the birds talk on the map, and have something else to say the next time") {
    Player player({.level = 5});
    player.waitForText("grumpy");
    player.waitForText("What is");
    player.wait(0.4);
    player.picture("story-small-talk");
    // Small talk goes away by itself, without a tap.
    player.wait(7);
    CHECK(!player.reads("What is"));
    player.restart();
    // The place in the list outlasts the restart, so the next talk is another one.
    player.waitForText("This tree");
}

TEST_CASE("small talk leaves no last word alone, and cuts none") {
    // In English the last two words have to stay together, so that "it?" doesn't get a line of its
    // own. In Turkish the long first word has to stay whole, with its comma.
    for (const auto& [language, line] : {std::pair{"en", "about it?"}, {"tr", "Günaydın,"}}) {
        CAPTURE(language);
        Player player({.level = 5, .language = language});
        player.waitForText(line);
    }
}

TEST_CASE("the hero talks alone only when all is won, and where he stands") {
    // The level, the episode to tap and whether he talks. Only the second case meets both demands:
    // one past the last level means that all is won, and episode_4 is where he stands. The third
    // has won as much but looks at another episode.
    const struct {
        int level;
        const char* map;
        bool talks;
    } cases[]{{10, "", false}, {lastLevel() + 1, "episode_4", true}, {lastLevel() + 1, "episode_3", false}};
    for (const auto& [level, map, talks] : cases) {
        CAPTURE(level);
        CAPTURE(map);
        Player player({.level = level});
        // An empty name means that no episode has to be chosen.
        if (*map) player.tap(map);
        player.waitFor<MapMediator>();
        player.wait(4);
        CHECK(player.reads("garden hums") == talks);
    }
}

TEST_CASE("a cloud breaks its lines between words, and inside a word only when it must") {
    struct Case {
        DialogCloud::Options options;
        const char* text;
        std::vector<std::string> lines;
    };
    // With 400 both words fit on one line, and with 120 the line breaks at the space. A width of 1
    // fits no letter at all, so each letter gets its own line; the Cyrillic ones take two bytes in
    // UTF-8 and must not be split. A height of 75 has room for one line, and the second word is
    // dropped.
    const Case cases[]{
        {{.maxWidth = 400}, "two words", {"two words"}},
        {{.maxWidth = 120}, "two words", {"two", "words"}},
        {{.maxWidth = 1}, "да!", {"д", "а", "!"}},
        {{.maxWidth = 120, .maxHeight = 75}, "two words", {"two"}},
    };
    Player player;
    for (const Case& each : cases) {
        CAPTURE(each.options.maxWidth);
        const auto cloud = platform::make<DialogCloud>(DialogCloud::BLUE, each.options);
        int completed = 0;
        cloud->addEventListener(platform::Event::complete, {cloud.get(), [&] { ++completed; }});
        player.wait(0.2);
        // Whatever the new cloud may have reported while it was being set up doesn't count, only
        // what setText brings about.
        completed = 0;
        cloud->setText(each.text);
        // One second in sixty steps. The steps may go on after the text is complete, and the event
        // must still come only once.
        for (int step = 0; step < 60; ++step) cloud->advanceTime(1.0 / 60);
        CHECK(cloud->lines() == each.lines);
        CHECK(completed == 1);
        // Done while `completed` still exists, since the listener refers to it.
        cloud->dispose();
    }
}

TEST_CASE("the news come once by themselves, and again by their icon until the game is closed") {
    Player player(
        {.level = 12, .also = [](LocalState& state) { std::erase(state.tutorials, "news_bonus_level"); }});
    // Nothing has been tapped yet: the unread letter opens by itself. Later it is reached by its
    // icon, which carries the alias of the item as its name.
    player.waitFor<NewsMediator>();
    CHECK(player.reads("Treasure sighted"));
    player.picture("story-news");
    player.tap("btnOk");
    player.waitUntilGone<NewsMediator>();
    player.picture("story-news-icon");
    player.tap("news_bonus_level");
    player.waitFor<NewsMediator>();
    player.tap("btnOk");
    player.restart();
    player.wait(2);
    // After the restart both the letter and its icon are gone, because the letter has been read.
    CHECK(!player.sees<NewsMediator>());
    CHECK(!player.visible("news_bonus_level"));
}

TEST_CASE("an unread letter hangs on the planet, too, where a start may end") {
    Player player(
        {.level = 30, .also = [](LocalState& state) { std::erase(state.tutorials, "news_bonus_level"); }});
    player.wait(2);
    player.picture("planet-letter");
    player.tap("news_bonus_level");
    player.waitFor<NewsMediator>();
}

TEST_CASE("broken news are left out, and an item without its picture can still be closed") {
    Player player;
    // The manager goes before its proxy is exchanged, so that it can't act on a list that is about
    // to vanish.
    player.facade.view.del<NewsManager>();
    // The number, the null, the item without a config, the one whose config is a list and the one
    // without an alias are left out. "poor" stays, although its commands and options contain
    // rubbish: damage further down doesn't cost the whole item.
    refill<NewsProxy>(player, R"({"news": [
        7, null, {"alias": "bare"}, {"alias": "odd", "config": []}, {"config": {"icon": {"position": {}}}},
        {"alias": "poor", "seconds": 9, "config": {"icon": {"position": {}, "commands": [{}, 3]},
            "options": [5, {"mediators": [{"mediatorClass": "a.Juggler"}, {}], "levelState": 1}]}}]})");
    CHECK(player.proxy<NewsProxy>().fillNewsList().size() == 1);
    CHECK(player.logged("\"bare\" is not whole"));
    openWindow<NewsMediator>("poor");
    player.waitFor<NewsMediator>();
    player.tap("btnOk");
    player.waitUntilGone<NewsMediator>();
    // The launcher can be tapped again, so the closed letter has given the input back.
    CHECK(player.canTap("launcher_2"));
}

TEST_CASE(
    "a news item comes once however many of its conditions are met, and waits for the one that is open") {
    Player player;
    player.facade.view.del<NewsManager>();
    // "byHand" has no options and comes only when it is opened. "second" and "first" have two
    // empty options each, which are met at once, and must still come once. Their priorities go
    // against their order in the list, and "over" has no seconds left.
    refill<NewsProxy>(player, R"({"news": [
        {"alias": "byHand", "seconds": 9, "config": {"icon": {"position": {}}}},
        {"alias": "second", "seconds": 9, "config": {"priority": 2, "icon": {"position": {}}, "options": [{}, {}]}},
        {"alias": "first", "seconds": 9, "config": {"priority": 1, "icon": {"position": {}}, "options": [{}, {}]}},
        {"alias": "over", "seconds": 0, "config": {"icon": {"position": {}}, "options": [{}]}}]})");
    openWindow<NewsMediator>("byHand");
    // Tells the news that the splash screen has gone, which lets them begin. "byHand" is open at
    // that moment, so the others have to wait for it.
    player.facade.send(platform::View::DELETED, platform::make<SplashScreenMediator>());
    for (const char* alias : {"byHand", "first", "second"}) {
        CAPTURE(alias);
        CHECK(player.waitFor<NewsMediator>().newsData().alias == alias);
        player.tap("btnOk");
        player.wait(1);
    }
    // One more chance for a letter to come. A repeat for the second option, or "over", would show
    // up now.
    switchScreen(player);
    CHECK(!player.facade.view.has<NewsMediator>());
}

TEST_CASE("a letter of news that falls due with a level comes after it") {
    Player player({.level = 5});
    player.facade.view.del<NewsManager>();
    // The condition is met the moment the level starts, yet the letter must not open over the
    // level. It comes after the level is won and its window closed.
    refill<NewsProxy>(player, R"({"news": [{"alias": "new", "seconds": 9, "config": {"icon": {"position": {}},
        "options": [{"notifications": [{"notification": "LevelStarted"}]}]}}]})");
    startLevel(player, "level_4");
    player.wait(2);
    CHECK(!player.facade.view.has<NewsMediator>());
    winLevel(player);
    player.tap("btnClose");
    player.waitFor<NewsMediator>();
}

TEST_CASE("a letter of news does not wait for a screen that the game does not have") {
    Player player;
    player.facade.view.del<NewsManager>();
    refill<NewsProxy>(player, R"({"news": [{"alias": "new", "seconds": 9, "config": {"icon": {"position": {}},
        "options": [{"mediators": [{"mediatorClass": "a.Juggler"}, {"mediatorClass": "a::FortuneMediator"}]}]}}]})");
    // Of "a::FortuneMediator" only the part after the colons is kept. "a.Juggler" is no screen of
    // the game, so it is logged and dropped; kept, it would be a condition that nothing could
    // fulfil.
    CHECK(player.proxy<NewsProxy>().fillNewsList()[0].conditions[0].mediators ==
          std::vector<std::string>{"FortuneMediator"});
    CHECK(player.logged("\"a.Juggler\""));
}

TEST_CASE("what a news item waits for counts only in the order that it asks for") {
    // The relation, then whether the condition is done when the map came before the notification,
    // and when it came after. The third relation is neither of the two named ones, and there
    // either order will do.
    const struct {
        std::string_view relation;
        bool doneWithMapFirst, doneWithMapLast;
    } cases[]{{NewsShowCondition::MEDIATORS_BEFORE_NOTIFIES, true, false},
              {NewsShowCondition::MEDIATORS_AFTER_NOTIFIES, false, true},
              {"doesn't metter", true, true}};
    for (const auto& each : cases) {
        // Both begin alike and get the same two events, so only the order of the calls can make
        // them differ.
        NewsShowCondition first{{"won"}, {"MapMediator"}, std::string(each.relation), {}, {}, {}},
            last = first;
        first.mediatorShowed("MapMediator");
        first.notificationSent("won");
        last.notificationSent("won");
        last.mediatorShowed("MapMediator");
        CHECK(first.isConditionsDone() == each.doneWithMapFirst);
        CHECK(last.isConditionsDone() == each.doneWithMapLast);
    }
}

TEST_SUITE("long") {
    TEST_CASE("every scene has both its speakers and both its lines") {
        // Taken by value, because the temporary player is gone at the end of this statement.
        const platform::Value topics = Player().state().cms["dialog"]["topics"];
        for (const platform::Value& scene : topics.items()) {
            const std::string topic = scene.text("topic");
            CAPTURE(topic);
            // The number of the level named in the condition becomes the player's level, so that
            // the scene falls due at the start.
            Saved saved = before(topic, aliasNumber(scene.text("condition")));
            for (const char* language : {"en", "de", "ru"}) {
                saved.language = language;
                Player player(saved);
                // A start may end on the planet, and the scene plays only on the map, so he first
                // goes into his current episode.
                if (!player.sees<MapMediator>()) player.tap(player.state().curentWorldEpisode);
                // The second speaker's words come last, so by then both speakers should be there.
                player.waitUntil([&] { return player.visible("txtB.txt"); });
                player.wait(1.2);
                player.picture("story-scene-" + topic + "-" + language);
                CHECK(player.visible("actorA.band"));
                CHECK(player.visible("actorB.band"));
                // A text with "topic_" in it would be the key of a line, shown in place of its
                // words in that language.
                CHECK(!player.reads("topic_"));
            }
        }
    }
}
