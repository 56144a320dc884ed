/*
 * Drives the game by notifications and by taps on its buttons, and checks that a level can be won,
 * lost, left, replaced or reloaded with the game still playable afterwards. The test cases share a
 * fixture that starts in level 1 and hands over only when that level can be played. From there a
 * test sends an event or opens a level, taps its way through the window that answers, and waits
 * until a level with the expected order runs. Two tests compare the numbers of living objects
 * before and after, and two more tap at random from fixed seeds.
 */
#include "game/controller/direct_play.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <array>
#include <fstream>

#include "game/controller/level/level_vo.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/game_notifications.h"
#include "game/mechanics/game_room.h"
#include "support/game_screen.h"
#include "support/level_picture.h"
#include "tarvex/framework/windows/windows_manager.h"

using namespace game;

namespace {

// The constructor returns only once level 1 can be played, so a test body may use room() at once
// without a null test.
struct Level : GameScreen {
    Level() : GameScreen("1") { REQUIRE(running(1)); }

    // Can be null while no room is shown. Code that dereferences it relies on an earlier running()
    // that held.
    GameRoomMediator* room() { return facade.view.get<GameRoomMediator>(); }
    /// The level stands, and the player may shoot.
    bool running(int order) {
        // The null test has to come first, as the later terms dereference the room. The order
        // alone would not do: on a retry it may be the same number as before, so the window must
        // be gone and the pause over too.
        return stepUntil([&] {
            return room() && room()->active() && !room()->paused() && !windows().isWindowExists() &&
                   facade.model.get<CurrentLevelProxy>()->order() == order;
        });
    }
    tarvex::WindowsManager& windows() { return *facade.view.get<tarvex::WindowsManager>(); }
    // Stands in for playing: the result goes out directly, and the room's own balls and points
    // play no part in it.
    void end(std::string_view type, int score) {
        facade.send(GameNotifications::LEVEL_COMPLETE, platform::make<LevelCompleteVO>(type, score));
    }
    /// Waits for a button of a window and taps it, twice as impatient players do.
    void press(std::string_view button) {
        CAPTURE(button);
        // A button can be found and still not be on the stage, so both are awaited before anything
        // is tapped.
        REQUIRE(stepUntil([&] { return shown(button) && shown(button)->stage(); }));
        run(60);
        // The reference keeps the button alive over the first tap, which may close the window that
        // owns it; the stage test below would otherwise read an object that is gone.
        const platform::Ref<platform::DisplayObject> held = shown(button);
        tap(*held);
        if (held->stage()) tap(*held);
    }
};

}  // namespace

TEST_CASE_FIXTURE(Level, "after a level the player goes on, or tries again") {
    // Read while level 1 still stands. Only the first row uses it, and that row is the one that
    // ends level 1.
    const int bronze = room()->proxy().bronzeScoreGoal;
    struct Case {
        std::string_view end;
        int score;
        std::string_view button;
        int next;
    };
    // The rows build on each other, so their order counts: the first leads from 1 to 2, the next
    // three stay at 2 by a retry, and the last goes on to 3. The fourth shows that even a high win
    // may be repeated.
    for (const Case& it : {Case{LevelCompleteType::WIN, bronze, "btnNext", 2},
                           {LevelCompleteType::WIN, 1, "btnRetry", 2},  // too few points
                           {LevelCompleteType::FAIL, 900, "btnRetry", 2},
                           {LevelCompleteType::WIN, 100000, "btnRetry", 2},
                           {LevelCompleteType::WIN, 100000, "btnNext", 3}}) {
        CAPTURE(it.end);
        CAPTURE(it.score);
        end(it.end, it.score);
        press(it.button);
        CHECK(running(it.next));
    }
}

TEST_CASE_FIXTURE(Level, "whoever runs out of balls gets some once, and may give up") {
    const int balls = room()->game()->ammo();
    facade.send(InGameNotifications::GAME_FAIL);
    press("btnMore");
    REQUIRE(running(1));
    CHECK(room()->game()->ammo() == balls + 5);

    int givenUp = 0;
    // Listens from after the first failure on, so it counts what the second one causes. It holds a
    // reference to a local, which must live as long as events can arrive.
    const auto count = platform::Callback<const platform::Notification&>::unowned([&] { ++givenUp; });
    facade.addListener(InGameNotifications::SESSION_COMPLETE, count);
    facade.send(InGameNotifications::GAME_FAIL);
    // No step runs between the notification and this check: the second failure must end the
    // session within send() itself, without offering a window again.
    CHECK(givenUp == 1);
    CHECK_FALSE(windows().isWindowExists());
}

TEST_CASE_FIXTURE(Level, "a late win takes the offer of more balls away") {
    int answers = 0;
    const auto count = platform::Callback<const platform::Notification&>::unowned([&] { ++answers; });
    // One counter serves both answers, since withdrawing the offer must neither end the session
    // nor continue it.
    facade.addListener(InGameNotifications::SESSION_COMPLETE, count);
    facade.addListener(InGameNotifications::SESSION_CONTINUE, count);
    facade.send(InGameNotifications::GAME_FAIL);
    run(60);
    CHECK(windows().isWindowExists());
    facade.send(InGameNotifications::START_FOUNTAIN);
    run(60);
    CHECK_FALSE(windows().isWindowExists());
    CHECK(answers == 0);
}

TEST_CASE_FIXTURE(Level, "every great moment tells its end, once") {
    int ends = 0;
    const auto count = platform::Callback<const platform::Notification&>::unowned([&] { ++ends; });
    facade.addListener(InGameNotifications::EXCLAMATION_COMPLETE, count);
    for (const std::string_view text :
         {BigText::GREAT, BigText::INCREDIBLE, BigText::RIOT_OF_COLORS, BigText::YOU_DID_IT,
          BigText::LEVEL_COMPLETE, BigText::OUT_OF_BUBBLES, std::string_view("unknown")}) {
        CAPTURE(text);
        ends = 0;
        // GREAT is cut short after 10 steps by the text under test. Exactly one end may follow:
        // two would mean that the replaced text reported as well, none that the new one, such as
        // the unknown text, left its listeners waiting.
        facade.send(InGameNotifications::SHOW_BIG_TEXT, BigText::GREAT);
        run(10);
        facade.send(InGameNotifications::SHOW_BIG_TEXT, text);  // takes its place
        run(240);
        CHECK(ends == 1);
    }
}

TEST_CASE_FIXTURE(Level, "a level may be left at any moment, and nothing of it stays") {
    // Leaves at seven different moments. From 20 frames on the level is also won first, so that
    // the leaving falls into its ending. The second openLevel meets a level that has only just
    // been asked for.
    const auto leaveOften = [&] {
        for (const int frames : {0, 1, 2, 5, 20, 60, 120}) {
            facade.send(InGameNotifications::SHOW_BIG_TEXT, BigText::GREAT);
            if (frames > 5) end(LevelCompleteType::WIN, 100000);
            run(frames);
            DirectPlay::openLevel("1");
            DirectPlay::openLevel("1");
        }
        REQUIRE(running(1));
        run(120);
    };
    leaveOften();  // what is loaded once stays
    const auto before = platform::livingObjects();
    leaveOften();
    // A class missing from the first list counts as 0 there, so a new kind of leftover fails as
    // well. With 12 objects before, 11 or 12 pass and 13 fail.
    for (const auto& [name, living] : platform::livingObjects()) {
        const auto same = std::ranges::find(before, name, &platform::LivingCount::name);
        CAPTURE(name);
        CHECK(living <= (same == before.end() ? 0 : same->count));
    }
}

TEST_CASE_FIXTURE(Level, "a level that cannot be read says so, and the game goes on") {
    test::QuietLog log;
    platform::Value twoInOneCell = LevelPicture{"0 0 1"}.level();
    platform::Value& balls = twoInOneCell.edit("level").edit("graph");
    // Enters the first ball a second time: the JSON stays well-formed, but two entries claim one
    // cell, so the failure comes from the content and not from the parsing.
    balls.push(platform::Value(balls.at(0)));
    const auto file = folder / "broken.json";
    // The stream is a temporary and closes at the end of the statement, so the file is complete
    // before the loop opens it.
    std::ofstream(file) << platform::toJson(twoInOneCell);
    for (const std::string& level : {std::string("/nowhere/lost.json"), file.string()}) {
        CAPTURE(level);
        DirectPlay::openLevel(level);
        press("btnNext");
        CHECK(running(1));
    }
    DirectPlay::openLevel("99999");  // beyond the last one
    press("btnNext");
    CHECK(running(1));
}

TEST_CASE_FIXTURE(Level, "leaving leads to the start screen, and Play back to the level reached") {
    end(LevelCompleteType::WIN, 100000);
    press("btnNext");
    REQUIRE(running(2));
    tap(*shown("btnMenu"));
    press("btnLeave");
    press("btnPlay");
    CHECK(running(2));
}

TEST_CASE_FIXTURE(Level, "a reload in the midst of a level ends it, and leaves what was there before") {
    // The same delay precedes both reloads. With 0 the second follows the first without a step
    // between, so it hits a reload that has had no time to run.
    const auto reloadAfter = [&](int frames) {
        tap({325, 400});  // a ball flies
        run(frames);
        facade.send(GameNotifications::RELOAD_GAME);
        run(frames);
        facade.send(GameNotifications::RELOAD_GAME);
        press("btnPlay");
        REQUIRE(running(1));
        run(120);
    };
    // The first pass sets the measure: what one reload leaves loaded is allowed, and three further
    // passes must not add to it.
    reloadAfter(0);
    const auto before = platform::livingObjects();
    for (const int frames : {1, 7, 90}) reloadAfter(frames);
    for (const auto& [name, living] : platform::livingObjects()) {
        if (name == "tarvex::Entity") continue;  // used ones wait for the next level
        const auto same = std::ranges::find(before, name, &platform::LivingCount::name);
        CAPTURE(name);
        CHECK(living <= (same == before.end() ? 0 : same->count));
    }
}

namespace {

/// Taps wildly, most often on buttons, and shoots in between.
void play(GameScreen& screen, int taps) {
    constexpr std::array buttons{"btnMenu",  "btnSound", "btnSilence", "btnLanguage", "btnPlayOn",
                                 "btnRetry", "btnClose", "btnLeave",   "btnNext",     "btnMore",
                                 "btnPlay",  "helper1",  "helper2",    "helper3",     "helper4",
                                 "helper5",  "helper6",  "btnMusicOn", "btnMusicOff"};
    using platform::Random;
    for (int i = 0; i < taps; ++i) {
        // About one tap in eight waits up to 299 steps, long enough for windows to come and go;
        // the others follow within 19.
        screen.run(Random::below(Random::below(8) == 0 ? 300 : 20));
        const auto* button =
            screen.shown(buttons.at(static_cast<std::size_t>(Random::below(buttons.size()))));
        // A button that is not on the stage just now turns into a tap at a random point, which may
        // shoot a ball.
        if (button && button->stage()) {
            screen.tap(*button);
        } else {
            screen.tap(platform::Point{Random::between(0, 650), Random::between(130, 1000)});
        }
        auto* room = screen.facade.view.get<GameRoomMediator>();
        // Once in about 60 taps the level is ended outright, won or lost with equal chance,
        // because random shots would seldom get that far.
        if (room && room->active() && Random::below(60) == 0) {
            const bool won = Random::below(2) == 0;
            screen.facade.send(GameNotifications::LEVEL_COMPLETE,
                               platform::make<LevelCompleteVO>(
                                   won ? LevelCompleteType::WIN : LevelCompleteType::FAIL, 100000));
        }
    }
}

}  // namespace

TEST_CASE_FIXTURE(Level, "no order of taps stops the game") {
    for (int seed = 1; seed <= 3; ++seed) {
        CAPTURE(seed);
        // The seed makes a run repeatable, and the captured number tells which one failed.
        platform::Random::seed(static_cast<std::uint64_t>(seed));
        play(*this, 150);
        DirectPlay::openLevel("1");
        CHECK(running(1));
    }
}

TEST_SUITE("long") {
    TEST_CASE_FIXTURE(Level, "no order of thousands of taps stops the game") {
        for (int seed = 100; seed < 300; ++seed) {
            CAPTURE(seed);
            platform::Random::seed(static_cast<std::uint64_t>(seed));
            play(*this, 200);
            DirectPlay::openLevel("1");
            // The 200 runs share one game, each going on from where the last one stopped, so a
            // failure here ends the test instead of spoiling the later seeds.
            REQUIRE(running(1));
        }
    }
}
