// Whole games through a player's touches, shot by shot.

#include <doctest/doctest.h>

#include <cmath>
#include <numbers>

#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/quests/quest.h"
#include "support/diary.h"
#include "support/game_room.h"

using namespace game;

namespace {

// Stands in a shot for a colour that is known only once the level is built; ravensColor() supplies
// it.
constexpr int ravens = -2;  // the colour that he wears

/// A touch so many degrees to the right of straight up, with a ball of this colour; and what it brings.
struct Shot {
    // The text must match what the diary says after the shot, word for word; an empty one means
    // that nothing was noted.
    int aim, color;
    const char* brings;
};

// The end is the type of completion and the score, as in "win 960".
struct Recording {
    const char* name;
    LevelPicture level;
    std::vector<Shot> shots;
    const char* end;  // and the points, those of the feast included
};

/// Who reads the great texts at once.
struct Room : GameRoom {
    Room() {
        // Quests are reported through this static proxy. The flag stays set until it is read, so a
        // bounce is not lost among the frames that follow.
        Quest::iProxy = {room(), [this](std::string_view quest) {
                             offTheWall = offTheWall || quest == QuestTaskAlias::MATCH_WALL_CALLIDE;
                         }};
        for (const auto text : {InGameNotifications::SHOW_BIG_TEXT, InGameNotifications::HAPPY_ENEMY})
            facade.addListener(text, platform::Callback<>::unowned([this] { reading = true; }));
        facade.addListener(GameNotifications::LEVEL_COMPLETE,
                           platform::Callback<const platform::Notification&>::unowned(
                               [this](const platform::Notification& told) {
                                   const auto* result = told.body<LevelCompleteVO>();
                                   end = std::string(result->iCompleteType) + " " +
                                         std::to_string(result->iResultScore);
                               }));
    }
    // Runs frame by frame so that a text is answered in the same frame in which it is shown.
    // Several texts in one frame get a single answer.
    void wait(int frames) {
        for (int i = 0; i < frames; ++i) {
            run(1);
            if (std::exchange(reading, false)) facade.send(InGameNotifications::EXCLAMATION_COMPLETE);
        }
    }
    // The raven's colour is found on the grid as a number from 100 up, so 102 means that he wears
    // colour 2. The result is -1 if no item has such a number.
    int ravensColor() const {
        int color = -1;
        grid()->forEachItem([&](const tarvex::GridItemComponent* item) {
            if (item->color() >= 100) color = item->color() - 100;
        });
        return color;
    }
    // Whole degrees, rounded, so that tiny differences in the angle do not show in the texts.
    int degrees() const { return static_cast<int>(std::lround(grid()->angle() * 180 / std::numbers::pi)); }

    bool reading = false;
    bool offTheWall = false;
    std::string end;
};

}  // namespace

TEST_CASE_FIXTURE(Room, "recorded games") {
    const Recording games[]{
        {"five matches in a row begin a riot; the feast pays as usual all the same",
         {.rows = "0 0 1 1 2 2 3 3 4 4", .shots = 8, .gaps = 11},
         {{-18, 0, "lands 1:0, 3 burst, goal 3 of 11, 3×10"},
          {-11, 1, "lands 1:2, 3 burst, goal 5 of 11, 3×15"},
          {-2, 2, "lands 1:4, 3 burst, goal 7 of 11, 3×20"},
          {6, 3, "lands 1:6, 3 burst, goal 9 of 11, 3×25"},
          {14, 4, "lands 1:8, a riot begins, 3 burst, goal 11 of 11, 3×20 3×30 1×100 1×200 1×300"}},
         "win 960"},
        {"the next level begins anew, and a miss ends its riot",
         {.rows = "1 1 0 0 2 2 3 3 4 4 0\n . . . . . . . . . 0", .shots = 8, .gaps = 11},
         {{-18, 1, "lands 1:0, 3 burst, goal 2 of 11, 3×10"},
          {-11, 0, "lands 1:2, 3 burst, goal 4 of 11, 3×15"},
          {-2, 2, "lands 1:4, 3 burst, goal 6 of 11, 3×20"},
          {6, 3, "lands 1:6, 3 burst, goal 8 of 11, 3×25"},
          {14, 4, "lands 1:8, a riot begins, 3 burst, goal 10 of 11, 3×30"},
          {-18, 0, "lands 0:0, goal 9 of 11"},
          {20, 0, "lands 2:9, 3 burst, goal 10 of 11, 3×10"},
          {0, 0, "lands 0:5, goal 9 of 11"}},
         "fail 330"},
        {"only a match that comes off the wall is one",
         {.rows = "0 0 . . . . . . . 1 1", .shots = 2, .gaps = 11},
         {{-47, 1, "lands 1:8, 3 burst, off the wall, goal 9 of 11, 3×10"},
          {-18, 0, "lands 1:0, 3 burst, goal 11 of 11, 3×15"}},
         "win 75"},
        {"a shot that a snake swallows ends the row",
         {.rows = "0 0 2 2 t30+4 3 3 . 1 1", .shots = 3, .gaps = 11},
         {{-18, 0, "lands 1:0, 3 burst, goal 4 of 11, 3×10"},
          {-3, 4, ""},
          {11, 1, "lands 1:7, 3 burst, goal 6 of 11, 3×10"}},
         "fail 60"},
        {"a wheel turns away from where it is hit",
         {.rows = R"(
            . . . . . . . . . . .
             . . . . . . . . . .
            . . . . . . . . . . .
             . . . 0 0 1 1 . . .
            . . . 2 0 1 1 2 . . .
             . . 2 2 * 0 0 . . .
            . . . 1 1 0 0 1 . . .
             . . . 1 1 2 2 . . .)",
          .mode = "wheel",
          .shots = 6},
         {{-5, 1, "lands 8:4, 5 burst, turns 3°, 5×10"},
          {6, 2, "lands 8:6, 3 burst, turns -18°, 3×15"},
          {-3, 0, "lands 6:4, 5 burst, 1 falls, turns -2°, 6×20"},
          {4, 1, "lands 5:5, 5 burst, 1 falls, turns -12°, 1×20 5×25"},
          {-6, 0, "lands 6:3, turns 7°"},
          {20, 3, ""}},  // past the wheel, and lost
         "fail 360"},
        {"two cages, and two matches in a row after a miss",
         {.rows = "0 0 1 1 2 2 1 1 0 0 1\n . . . . t0 . . . t0", .mode = "save", .shots = 5},
         {{-18, 3, "lands 1:0"},
          {2, 2, "lands 1:5, 3 burst, 1 falls, goal 1 of 2, 3×10 1×500"},
          {10, 0, "lands 1:7, 3 burst, 1 falls, goal 2 of 2, 8 more go, 3×15 10×20 1×100 1×200 1×500"}},
         "win 1575"},
        {"the raven",
         {.rows = ". t3 t3 . . . 1\n t3 t3 t3 . . 1 1\n. t3 t3 . . . 2 2", .mode = "hit", .shots = 3},
         {{-14, ravens, "lands 3:2, 1 falls, goal 1 of 1, 12 more go, 8×20 1×100 1×200 1×400"}},
         "win 860"},
    };
    // All games are played in one room, one after the other, so each also shows that the one
    // before has left nothing that changes its score.
    for (const Recording& one : games) {
        CAPTURE(one.name);
        play(one.level, "level_6");  // the first with riots
        // The field settles before the diary is opened, so nothing from the start of the level
        // gets into the first shot's text. The end of the game before is wiped as well.
        wait(200);
        end.clear();
        Diary diary(*game());
        // The goal need not begin at zero: in the first game one place of the top line is empty
        // from the start, and the first match, which opens two more, makes it 3.
        int turned = 0, reached = counters().goalProgress().current();
        for (const Shot& shot : one.shots) {
            // Turns degrees from straight up into radians from the x axis: an aim of -18 becomes
            // -108 degrees, a little to the left of up.
            shoot((shot.aim - 90) * std::numbers::pi / 180,
                  shot.color == ravens ? ravensColor() : shot.color);
            wait(150);
            // The notes are added in a fixed order, the wall, the turn and then the goal, and the
            // expected texts depend on it.
            if (std::exchange(offTheWall, false)) diary.note("off the wall");
            // The turn since the last shot, not since the start; the exchange stores the new angle
            // for the next round.
            const int turn = degrees() - std::exchange(turned, degrees());
            if (turn != 0) diary.note("turns " + std::to_string(turn) + "°");
            const int progress = counters().goalProgress().current();
            // The goal is noted only when it has changed, whether up or down.
            if (std::exchange(reached, progress) != progress)
                diary.note("goal " + std::to_string(progress) + " of " + std::to_string(counters().goal));
            CAPTURE(shot.aim);
            CHECK(diary.read() == shot.brings);
        }
        // Gives the level up to sixty rounds of 60 frames to finish. A level whose goal is reached
        // still ends as a win; the notice closes one that has run out of shots, which would
        // otherwise wait for the player's answer.
        for (int second = 0; second < 60 && end.empty(); ++second) {
            wait(60);
            facade.send(InGameNotifications::SESSION_COMPLETE);  // no more shots for him
        }
        // Compared last, so the score includes what the feast pays after the final shot.
        CHECK(end == one.end);
    }
}
