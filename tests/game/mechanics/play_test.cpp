/*
 * Draws levels from a seed, lets a scripted player finish them in one GameRoom and checks that
 * each comes to exactly one end and leaves no entity behind. The level, the boosters and the
 * purchases all draw from the same global random sequence, which RandomLevel seeds, so a seed and
 * a mode name a game that can be repeated. After the levels of a mode, some are played again while
 * living objects are counted, to find what keeps growing. A separate test checks that the player's
 * forecast of where a shot lands is right.
 */
#include <doctest/doctest.h>

#include <array>
#include <set>

#include "support/game_field.h"
#include "support/last_words.h"
#include "support/living.h"
#include "support/scripted_player.h"
#include "tarvex/framework/render/render.h"

using Names = game::InGameNotifications;
using platform::Random;

namespace {

constexpr int cells = 11;
constexpr std::array modes{"classic", "wheel", "save", "hit"};

/// Levels as a hurried designer would draw them: patches of colour, with what the mode needs among them.
class RandomLevel {
public:
    // Seeding comes first, and every later draw depends on the ones before it, so adding or moving
    // a draw changes the levels of all seeds. This gives 2 to 5 colours, 10 to 39 shots and 5 to
    // 16 lines.
    RandomLevel(std::uint64_t seed, const std::string& mode) {
        Random::seed(seed);
        picture_.mode = mode;
        picture_.colors = 2 + Random::below(4);
        picture_.shots = 10 + Random::below(30);
        lines_ = 5 + Random::below(12);
        if (mode == "wheel") {
            drawWheel();
        } else {
            drawField();
        }
        for (int line = 0; line < lines_; ++line) {
            for (int order = 0; order < lengthOf(line); ++order) {
                // Only filled cells are in the map; the rest are written as dots so that the balls
                // after them keep their places.
                const auto cell = cells_.find({line, order});
                picture_.rows += (cell == cells_.end() ? "." : cell->second) + " ";
            }
            picture_.rows += "\n";
        }
    }
    platform::Value level() const { return picture_.level(); }
    const std::string& rows() const { return picture_.rows; }

private:
    using Cell = std::pair<int, int>;

    // Even lines have 11 places and odd ones 10.
    static int lengthOf(int line) { return cells - line % 2; }
    // The six neighbours, clockwise from the upper left. Odd lines lie half a ball to the right,
    // so 1:2 touches 0:2 and 0:3 above, while 2:2 touches 1:1 and 1:2. Cells off the field are
    // included, so callers have to test them with inside(). drawField relies on places 3 and 4
    // being the two below.
    static std::array<Cell, 6> around(Cell cell) {
        const auto [line, order] = cell;
        const int shift = line % 2;
        return {{{line - 1, order - 1 + shift},
                 {line - 1, order + shift},
                 {line, order + 1},
                 {line + 1, order + shift},
                 {line + 1, order - 1 + shift},
                 {line, order - 1}}};
    }
    bool inside(Cell cell) const {
        return cell.first >= 0 && cell.first < lines_ && cell.second >= 0 &&
               cell.second < lengthOf(cell.first);
    }
    // Two times out of three the last colour is repeated, and this makes the patches as the cells
    // are filled in order.
    std::string color() {
        if (Random::below(3) == 0) last_ = std::to_string(Random::below(picture_.colors));
        return last_;
    }

    // Grows the wheel ring by ring around a hub in the middle line. A cell joins the next ring
    // only when it is new to the set of all cells, so each step adds just the outer edge: two
    // rings make 1 + 6 + 12 = 19 cells.
    void drawWheel() {
        lines_ = 15;
        const Cell hub{7, 4 + Random::below(2)};
        std::set<Cell> ring{hub}, all{hub};
        for (int distance = 0, size = 2 + Random::below(3); distance < size; ++distance) {
            std::set<Cell> next;
            for (const Cell& cell : ring) {
                for (const Cell& beside : around(cell)) {
                    if (inside(beside) && all.insert(beside).second) next.insert(beside);
                }
            }
            ring = next;
        }
        for (const Cell& cell : all) cells_[cell] = cell == hub ? "*" : color();
    }
    /// Special balls here and there, never in the top line.
    void sprinkle() {
        constexpr std::array specials{"t6",  "t9",  "t10", "t14", "t19", "t21c1", "t23", "t26c0",
                                      "t15", "t17", "t18", "+1",  "+2",  "+3",    "+4",  "+5"};
        picture_.attributes =
            platform::Value::object({{"bombTimer", 1 + Random::below(6)}, {"direction", 1.0}});
        for (auto& [cell, ball] : cells_) {
            if (cell.first == 0 || Random::below(12) != 0) continue;
            const std::string special = specials[static_cast<std::size_t>(Random::below(specials.size()))];
            // A special with a plus is laid on the ball, so "0" becomes "0+3"; the others replace
            // it.
            ball = special[0] == '+' ? ball + special : special;
        }
    }
    void drawField() {
        for (int line = 0; line < lines_; ++line) {
            for (int order = 0; order < lengthOf(line); ++order) {
                // The two top lines are full; further down about one place in eight stays empty.
                if (line < 2 || Random::below(8) != 0) cells_[{line, order}] = color();
            }
        }
        // Has to come before the groups are placed, or a special could overwrite a part of one.
        if (Random::below(2) == 0) sprinkle();
        if (picture_.mode == "classic") return;
        int groups = 0;
        std::set<Cell> taken;
        // At least six attempts are made, and up to sixty as long as no group has found room.
        for (int attempt = 0; attempt < 60 && (attempt < 6 || groups == 0); ++attempt) {
            const Cell first{2 + Random::below(lines_ - 3), 1 + Random::below(cells - 3)};
            const auto beside = around(first);
            std::set<Cell> group{first};
            const int size =
                picture_.mode == "hit" ? 6 : std::array{0, 2, 6}[static_cast<std::size_t>(Random::below(3))];
            // Size 0 is a single cell, size 2 adds the two cells below to make a triangle, and
            // size 6 adds the full ring. The mode "hit" always takes the ring.
            for (int i = 0; i < size; ++i)
                group.insert(beside[static_cast<std::size_t>(size == 2 ? 3 + i : i)]);
            // A group must lie wholly on the field and touch no earlier one, so groups always have
            // a gap between them.
            if (!std::ranges::all_of(group, [&](const Cell& cell) {
                    return inside(cell) && !taken.contains(cell) &&
                           std::ranges::none_of(around(cell),
                                                [&](const Cell& near) { return taken.contains(near); });
                })) {
                continue;
            }
            for (const Cell& cell : group) cells_[cell] = size == 0 ? "t0" : "t3";
            taken.insert(group.begin(), group.end());
            ++groups;
        }
    }

    GameField::Picture picture_;
    std::map<Cell, std::string> cells_;
    std::string last_ = "0";
    int lines_ = 0;
};

/// Plays so many random levels of each mode: every one has to come to one end, and to leave nothing.
void playRandomLevels(int count) {
    GameRoom room;
    // The kits are loaded beforehand, so that one arriving in the middle of a game is less likely
    // to be counted as growth.
    for (const std::string kit :
         {"inGamePenguin", "mechanics/bee", "mechanics/boa", "mechanics/chicks", "mechanics/crystal",
          "mechanics/flask", "mechanics/henchman", "mechanics/mouse", "mechanics/poison", "mechanics/shells",
          "mechanics/web"}) {
        const std::string link = "kits/" + kit + ".kit";
        tarvex::Render::loadContentToGPU(link);
        room.stepUntil([&] { return tarvex::Render::isGroupActive(link); }, 80);
    }
    room.run(60);
    ScriptedPlayer player(room);
    for (const std::string mode : modes) {
        CAPTURE(mode);
        int wins = 0, frames = 0;
        const auto play = [&](int seed) {
            // Set before anything is drawn, so it names the right level even if the game breaks
            // off.
            LastWords::set("It was playing a level of the mode " + mode + " with the seed " +
                           std::to_string(seed) + ".");
            const RandomLevel level(static_cast<std::uint64_t>(seed), mode);
            const auto design = platform::make<tarvex::HexLevelDefinition>("test", level.level());
            player.boosters.clear();
            // Drawn after the level has been built, and so from its seed; each booster comes along
            // one time in four.
            for (const auto booster : {Names::USE_PENGUIN_BOOSTER, Names::USE_FAIRY_BOOSTER,
                                       Names::USE_HEDGEHOG_BOOSTER, Names::USE_PANDA_BOOSTER}) {
                if (Random::below(4) == 0) player.boosters.push_back(booster);
            }
            player.purchases = Random::below(2);
            const auto result = player.play(design, static_cast<std::uint64_t>(seed));
            CAPTURE(seed);
            CAPTURE(level.rows());
            room.run(120);
            CHECK(result.ends == 1);
            wins += result.won();
            frames += result.frames;
            // The entities are counted only after the room has been reset and has had time to
            // clear away.
            room.room()->resetRoom();
            room.run(60);
            CHECK(room.game()->entitiesCount() == 0);
        };
        for (int seed = 1; seed <= count; ++seed) play(seed);
        MESSAGE(mode << ": " << wins << " of " << count << " won, " << frames / count << " frames a level");
        // What is lost grows with every round. What is kept for later may grow once more, when a kit came
        // late.
        room.run(600);  // the last sounds fade
        std::string grown = "not played yet";
        // The same seeds are played in up to three rounds, and one round without growth is enough.
        // A cache that fills once passes in the next round, but a steady loss shows in all three.
        for (int round = 0; round < 3 && !grown.empty(); ++round) {
            // One for every sound heard, and for every look seen so far.
            const test::Living before{"tarvex::AudioGroupController", "tarvex::CompositionDefinition",
                                      "tarvex::DataJSON"};
            for (int seed = 1; seed <= std::min(count, 20); ++seed) play(seed);
            room.run(600);
            grown = before.grown();
        }
        CHECK(grown == "");
    }
}

struct Marksman : ScriptedPlayer {
    using ScriptedPlayer::ScriptedPlayer;
    // The place with the widest range of angles, where a shot through the middle has the most room
    // for error. There has to be at least one place in sight.
    Place widest() const {
        return std::ranges::max(look(), {}, [](const Place& place) { return place.to - place.from; });
    }
};

}  // namespace

TEST_CASE("the scripted player knows where its shots land, on a wheel and under a long field too") {
    GameRoom room;
    // Ropes: beside their last ball are free places on all sides.
    std::string field = "0 1 2 1 2 1 2 1 2 1 2\n";
    for (int line = 1; line < 14; ++line) field += line % 2 == 0 ? ". . . . . 1\n" : ". . . . . 2\n";
    const std::string wheel = ".\n.\n.\n.\n.\n.\n. . . . . * 0\n. . . . . 1\n. . . . . 2\n";
    for (const LevelPicture& level : {LevelPicture{field}, LevelPicture{wheel, "wheel"}}) {
        CAPTURE(level.mode);
        room.play(level);
        room.run(120);  // the field comes into sight
        const auto place = Marksman(room).widest();
        // The ropes are of colours 1 and 2, so a ball of colour 0 finds no group to burst and
        // stays where it lands.
        room.shoot((place.from + place.to) / 2, 0);
        CHECK(room.grid()->existItem(place.cell.line, place.cell.order));
    }
}

TEST_CASE("random levels of every mode are played to one end") { playRandomLevels(4); }

// A suite of its own, so that the long run can be chosen or left out by name.
TEST_SUITE("long") {
    TEST_CASE("hundreds of random levels are played to one end") { playRandomLevels(200); }
}
