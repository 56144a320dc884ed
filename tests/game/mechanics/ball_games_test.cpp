// Short games about one ball each, shot by shot: what it does again is as much a rule as what it does once.

#include <doctest/doctest.h>

#include "support/diary.h"
#include "support/game_field.h"

using namespace game;

namespace {

// Short names for the two types that are shot without a colour in the stories, which give them -1
// instead.
constexpr int ice = BubbleType::SNOWBALL, frog = BubbleType::FROG;

/// A ball of this colour lands in this cell.
struct Shot {
    // Line and order count from 0, and the diary writes them the same way: a shot at {1, 4, 1} is
    // told as "lands 1:4".
    int line, order, color, type = BubbleType::SIMPLE;
};

// One row of the table: a field, the shots played on it in order, and what has to come of them.
struct Story {
    const char* name;
    LevelPicture level;
    std::vector<Shot> shots;
    // One part for each shot, divided by " | ", so a rule that acts a shot too early or too late
    // shows up in the wrong part.
    const char* told;   // what each shot brings
    // A nullptr skips the comparison. The mask's story needs that, because the colours of the
    // balls that it adds are not fixed.
    const char* after;  // the field in the end; none where it is a matter of luck
};

// Builds the single attribute that a story's special ball needs, such as a bombTimer of 3.
platform::Value with(const char* attribute, const platform::Value& value) {
    return platform::Value::object({{attribute, value}});
}

}  // namespace

TEST_CASE("stories of special balls") {
    // In rows and pictures a dot is an empty cell and a bare number is a colour. "3×10" in the
    // telling means three balls at ten points each. The flask shows how to read a story: its timer
    // is 3 and four shots are made, but the second is ice and does not count, so the flask goes
    // with the fourth. The black hole swallows its first two shots, which therefore tell
    // "nothing"; two shots then land elsewhere, and the third one into it removes it.
    const Story stories[]{
        {"a mask laughs at every third shot",
         {.rows = "t14 1 0 1 0 1 0 1 0 1 0", .colors = 1},
         {{1, 0, 1}, {1, 2, 2}, {1, 4, 1}, {1, 6, 1}, {1, 8, 2}, {2, 8, 1}, {2, 9, 2}},
         "lands 1:0 | lands 1:2 | lands 1:4, 4 more come | lands 1:6 | lands 1:8 | lands 2:8, 4 more come | "
         "lands 2:9",
         nullptr},
        {"a flask counts shots, but no ice",
         {.rows = "0 1 2 3 0 1 2 3 0 1 2\n t26", .attributes = with("bombTimer", 3)},
         {{1, 4, 1}, {1, 9, -1, ice}, {1, 1, 2}, {2, 1, 3}},
         "lands 1:4 | lands 1:9, 10 more go, 9×40 | lands 1:1 | lands 2:1, 1 more go",
         "0 1 2\n . t10\n. 3\n"},
        {"poison infects shot after shot, until four burst",
         {.rows = "0 1 2 3 0 1 2 3\n 1 t19 2 0"},
         {{2, 2, 1}, {1, 6, 1}, {2, 1, 2}, {2, 3, 3}, {1, 5, 3}},
         "lands 2:2 | lands 1:6 | lands 2:1 | lands 2:3, 4 more go | lands 1:5",
         "0 1 2 3 0 1 2 3\n 1 . 2 0 . 3 1\n"},
        {"a mouse turns its neighbours after each shot",
         {.rows = "0 1 2 3 0 1 2 3\n 1 2 t21 0 1\n0 1 2 3 0", .attributes = with("direction", "1.0")},
         {{1, 7, 1}, {1, 6, 2}},
         "lands 1:7 | lands 1:6",
         "0 1 2 2 0 1 2 3\n 1 3 t21 2 1 . 2 1\n0 1 0 3 0\n"},
        {"another one turns them the other way",
         {.rows = "0 1 2 3 0 1 2 3\n 1 2 t21 0 1\n0 1 2 3 0", .attributes = with("direction", "0.0")},
         {{1, 7, 1}, {1, 6, 2}},
         "lands 1:7 | lands 1:6",
         "0 1 0 3 0 1 2 3\n 1 3 t21 2 1 . 2 1\n0 1 2 2 0\n"},
        {"a web creeps on after each miss, and no match far away tears it",
         {.rows = "0+3 1 2 3 4 0 1 2 0 0"},
         {{1, 5, 3}, {1, 6, 4}, {1, 8, 0}, {1, 7, 1}},
         "lands 1:5 | lands 1:6 | lands 1:8, 3 burst, 3×10 | lands 1:7",
         "0+3 1+3 2+3 3+3 4+3 0 1 2\n . . . . . 3 4 1\n"},
        {"a match beside one web keeps the others still",
         {.rows = "0 0 1+3 2 3 1 4+3 2 3"},
         {{1, 0, 0}},
         "lands 1:0, 3 burst, 3×10",
         ". . 1 2 3 1 4+3 2 3\n"},
        {"a black hole takes three shots, whatever comes between",
         {.rows = "0 1 t10 3 0 0"},
         {{1, 2, 1}, {1, 2, 3}, {1, 4, 0}, {1, 1, 2}, {1, 2, 0}},
         "nothing | nothing | lands 1:4, 3 burst, 3×10 | lands 1:1 | 1 more go",
         "0 1 . 3\n . 2\n"},
        {"each mill sends three shots",
         {.rows = "0 1 t18 3 t18 0"},
         {{1, 1, 1}, {1, 3, 3}, {1, 4, 0}},
         "lands 1:1, 3 more shots, 1 more go | lands 1:3, 3 more shots, 1 more go | lands 1:4",
         "0 1 . 3 . 0\n . 1 . 3 0\n"},
        {"crystals change after each shot, and match like others",
         {.rows = "0+2 1 0 1 0+2 1", .colors = 2},
         {{1, 0, 1}, {1, 2, 0}, {1, 3, 0}, {1, 4, 1}},
         "lands 1:0, 3 burst, 3×10 | lands 1:2 | lands 1:3, 4 burst, 4×10 | lands 1:4",
         ". . . 1 . 1\n . . . . 1\n"},
        {"feathers open beside a shot and beside a match",
         {.rows = "t9 1 1 t9 2 t9 1", .colors = 1},
         {{1, 1, 1}, {1, 5, 2}, {1, 3, 0}},
         "lands 1:1, 3 burst, 3×10 | lands 1:5 | lands 1:3",
         "0 . . 0 2 0 1\n . . . 0 . 2\n"},
        {"a snake lives as long as its head",
         {.rows = "0+4 t30+5 1+5 1 0 0\n . . t30+5 1"},
         {{2, 4, 1}, {1, 4, 0}, {1, 0, 0}, {2, 0, 0}},
         "lands 2:4, 3 burst, 3×10 | lands 1:4, 3 burst, 3×15 | lands 1:0 | lands 2:0, 3 burst, 2 more go, "
         "3×10",
         ". . 1\n"},
        {"the frog opens, bursts and clears what it touches",
         {.rows = "0 0 1 1 2 t19 t26 t9\n 0 1 t6 2 2", .colors = 1},
         {{2, 1, -1, frog}, {2, 3, -1, frog}, {1, 5, -1, frog}, {1, 7, -1, frog}},
         "3 burst, 3 burst, 6×10 | 3 burst, 1 falls, 3×10 1×40 | 2 more go | nothing",
         ". . . . . . . 0\n"},
        {"each line blast clears its line",
         {.rows = "0 1 t15 3 0 1\n 1 0 t15 2 0\n0 . . . 0"},
         {{2, 3, 4}, {1, 2, 3}},
         "lands 2:3, 3 fall, 5 more go, 3×20 | lands 1:2, 1 falls, 6 more go, 1×20",
         ""},
    };
    for (const Story& story : stories) {
        // Each story gets a field and a diary of its own, so nothing is carried over from one to
        // the next.
        GameField field(story.level);
        Diary diary(*field.game);
        std::string told;
        for (const Shot& shot : story.shots) {
            // Taken before the shot, because the gain is measured as a difference.
            const int shots = field.game->ammo();
            // The ball is put straight into its cell and costs no ammunition, so a plain shot
            // leaves the count unchanged.
            field.shoot(shot.line, shot.order, shot.color, shot.type);
            // Long enough for bursts, falls and whatever they set off to finish, so that their
            // effects are told with this shot and not with the next.
            field.run(400);
            // Only a change is noted. A mill that gives three shots makes the difference 3 and
            // adds "3 more shots" to this shot's part.
            if (const int more = field.game->ammo() - shots) diary.note(std::to_string(more) + " more shots");
            // Read once after each shot, which is what keeps the parts separate.
            const std::string brings = diary.read();
            // A silent shot still gets its part, the word "nothing", so the number of parts stays
            // equal to the number of shots.
            told += (told.empty() ? "" : " | ") + (brings.empty() ? "nothing" : brings);
        }
        // The stories share one loop, so a failure has to say which of them it belongs to.
        CAPTURE(story.name);
        CHECK(told == story.told);
        if (story.after) CHECK(field.picture() == story.after);
    }
}
