#include <doctest/doctest.h>

#include "game/dataBase/tutorial/tutorial.h"
#include "game/views/dialogs/dialog_cloud.h"
#include "game/views/dialogs/story_dialog.h"
#include "game/views/map/map_screen.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/news/news_window.h"
#include "support/levels.h"

using namespace game;
using platform::Point;

TEST_CASE("a scene of the story plays when the hero has landed, and holds the start window back") {
    Player player({.level = 5, .also = [](LocalState& state) { std::erase(state.tutorials, "asleep"); }});
    startLevel(player, "level_5");
    winLevel(player, 3);
    player.tap("btnContinue");
    player.waitForText("to sleep?");
    player.tap(Point{325, 1080});  // too early
    player.waitForText("very handsome");
    player.wait(1.5);
    player.picture("story-dialog");
    CHECK(!player.visible("btnPlay"));

    SUBCASE("a touch ends it") { player.tap(Point{325, 1080}); }
    SUBCASE("it ends by itself") { player.wait(8); }
    player.wait(1);
    CHECK(!player.facade.view.has<DialogMediator>());
    CHECK(std::ranges::count(player.state().tutorials, "asleep") == 1);
    player.tap("btnPlay");
    waitForFirstShot(player);
}

TEST_CASE("who closes the game before a scene or in it sees it at the next start, and then no more") {
    Player player({.level = 6, .also = [](LocalState& state) { std::erase(state.tutorials, "asleep"); }});
    player.waitForText("to sleep?");
    player.killAndRestart();
    player.waitForText("to sleep?");
    player.waitUntilGone<DialogMediator>();
    player.restart();
    player.wait(3);
    CHECK(!player.facade.view.has<DialogMediator>());
}

TEST_CASE("a scene waits for an open window without taking the input, and plays without its speakers") {
    Player player;
    player.tap("launcher_2");
    player.waitFor<StartLevelMediator>();
    DialogData scene;
    scene.topic = "garden";
    scene.windows = DialogData::WINDOWS_BREAK;
    player.facade.view.reg<DialogMediator>(scene);
    player.wait(1);
    CHECK(!player.reads("flowers are awake"));
    player.tap("btnClose");
    player.waitForText("flowers are awake");
    player.tap("btnClose");
    player.waitUntilGone<DialogMediator>();
    CHECK(CommonProxy::userControlEnable());
}

TEST_CASE("the birds talk on the map, and have something else to say the next time") {
    Player player({.level = 5});
    player.waitForText("grumpy");
    player.waitForText("What is good");
    player.wait(0.4);
    player.picture("story-small-talk");
    player.wait(7);
    CHECK(!player.reads("What is good"));
    player.restart();
    player.waitForText("This tree");
}

TEST_CASE("a cloud breaks its lines between words, and inside a word only when it must") {
    struct Case {
        DialogCloud::Options options;
        const char* text;
        std::vector<std::string> lines;
    };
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
        completed = 0;
        cloud->setText(each.text);
        for (int step = 0; step < 60; ++step) cloud->advanceTime(1.0 / 60);
        CHECK(cloud->lines() == each.lines);
        CHECK(completed == 1);
        cloud->dispose();
    }
}

TEST_CASE("the news come once by themselves, and again by their icon") {
    Player player(
        {.level = 12, .also = [](LocalState& state) { std::erase(state.tutorials, "news_bonus_level"); }});
    player.waitFor<NewsMediator>();
    CHECK(player.reads("Treasure sighted"));
    player.picture("story-news");
    player.tap("btnOk");
    player.restart();
    player.wait(2);
    CHECK(!player.sees<NewsMediator>());
    player.picture("story-news-icon");
    player.tap("news_bonus_level");
    player.waitFor<NewsMediator>();
}

TEST_CASE("broken news are left out, and an item without its picture can still be closed") {
    Player player;
    player.facade.view.del<NewsManager>();
    player.facade.model.del<NewsProxy>();
    player.facade.model.reg<NewsProxy>();
    player.proxy<NewsProxy>().updateData(platform::parseJson(R"({"news": [
        7, null, {"alias": "bare"}, {"alias": "odd", "config": []}, {"config": {"icon": {"position": {}}}},
        {"alias": "poor", "seconds": 9, "config": {"icon": {"position": {}, "commands": [{}, 3]},
            "options": [5, {"mediators": [{"mediatorClass": "a.Juggler"}, {}], "levelState": 1}]}}]})"));
    CHECK(player.proxy<NewsProxy>().newsList().size() == 1);
    CHECK(player.logged("\"bare\" is not whole"));
    CHECK(player.logged("a.Juggler"));
    openWindow<NewsMediator>("poor");
    player.waitFor<NewsMediator>();
    player.tap("btnOk");
    player.waitUntilGone<NewsMediator>();
    CHECK(player.canTap("launcher_2"));
}

TEST_CASE("what a news item waits for counts only in the order that it asks for") {
    const platform::Class& map = platform::classOf<MapMediator>();
    const struct {
        std::string_view relation;
        bool doneWithMapFirst, doneWithMapLast;
    } cases[]{{NewsShowCondition::MEDIATORS_BEFORE_NOTIFIES, true, false},
              {NewsShowCondition::MEDIATORS_AFTER_NOTIFIES, false, true},
              {"doesn't metter", true, true}};
    for (const auto& each : cases) {
        NewsShowCondition first{{"won"}, {&map}, std::string(each.relation), {}, {}, {}}, last = first;
        first.mediatorShowed(map);
        first.notificationSent("won");
        last.notificationSent("won");
        last.mediatorShowed(map);
        CHECK(first.isConditionsDone() == each.doneWithMapFirst);
        CHECK(last.isConditionsDone() == each.doneWithMapLast);
    }
}
