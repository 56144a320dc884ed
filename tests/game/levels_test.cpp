/*
 * Lets simulated players play levels through LevelCheck and checks how the games end, what they
 * score and how often they are won. The answer of play is indexed by level, then by player, then
 * by game, and the levels keep the order of the list handed in. The short cases sample a few
 * levels with few games, while the suite named long goes through the whole list of LevelCurve.
 */
#include <doctest/doctest.h>

#include "support/folder.h"
#include "support/level_curve.h"

namespace {

/// What has to be true of every single game.
void checkGames(const std::string& alias, const std::vector<LevelCheck::Game>& games) {
    const platform::Value level = LevelCheck::design(alias)["level"];
    for (const auto& game : games) {
        CHECK(game.ended);
        // The list starlevel begins with the score for one star, so a won game has to reach that
        // first entry with its bare score.
        if (game.won) CHECK(game.bare >= level["starlevel"].at(0).asNumber());  // also with the last ball
    }
}

}  // namespace

TEST_CASE("a player wins levels of every mode, and a star with each win") {
    platform::Files::setContentFolder({});
    const std::vector<std::string> levels{"level_1", "level_8", "level_11", "level_25"};
    LevelCheck check;
    check.games = 5;
    check.players = {LevelCheck::AVERAGE};
    const auto played = check.play(levels);
    for (std::size_t i = 0; i < levels.size(); ++i) {
        CAPTURE(levels[i]);
        const auto& games = played[i][LevelCheck::AVERAGE];
        checkGames(levels[i], games);
        // With five games 40 cannot be a count, only a percentage, so two wins of five are enough.
        CHECK(LevelCurve::wins(games) >= 40);
    }
}

TEST_CASE("a level that has no place on a map yet can be measured") {
    platform::Files::setContentFolder({});
    const test::Folder folder;
    std::filesystem::copy(platform::Files::contentFolder() / "levels/level_2.json", folder / "mine.json");
    LevelCheck check;
    check.games = 1;
    check.players = {LevelCheck::AVERAGE};
    // The level is named by its path without the ending .json, and lies in the test's own folder.
    CHECK(check.play({folder / "mine"})[0][LevelCheck::AVERAGE][0].ended);
}

TEST_SUITE("long") {
    TEST_CASE("every level ends, 200 times, with all boosters") {
        platform::Files::setContentFolder({});
        const LevelCurve curve;
        LevelCheck check;
        check.games = 200;
        check.players = {LevelCheck::AVERAGE};
        check.boosters = true;
        const auto played = check.play(curve.levels);
        for (std::size_t i = 0; i < played.size(); ++i) {
            const auto& games = played[i][LevelCheck::AVERAGE];
            // Seeds begin at 1, so the game at index 0 is reported with the seed 1.
            for (std::size_t seed = 0; seed < games.size(); ++seed)
                CHECK_MESSAGE(games[seed].ended, curve.levels[i] << " with the seed " << seed + 1);
        }
    }
    TEST_CASE("every level feels as the curve says, and gold is rare") {
        platform::Files::setContentFolder({});
        const LevelCurve curve;
        REQUIRE(!curve.levels.empty());
        LevelCheck check;
        check.games = 40;
        const auto played = check.play(curve.levels);
        for (std::size_t i = 0; i < played.size(); ++i) {
            const std::string& alias = curve.levels[i];
            const LevelCheck::Games& games = played[i];
            CAPTURE(alias);
            for (const auto& hand : games) checkGames(alias, hand);
            CHECK(curve.departures(alias, games, 10) == "");
            // Gold is counted in the won games of the average player alone. Of his 40 games at
            // least one must reach the third starlevel, and on ordinary levels at most 10, since
            // 10 * 4 <= 40.
            const auto won = LevelCurve::won(games[LevelCheck::AVERAGE]);
            const double gold = LevelCheck::design(alias)["level"]["starlevel"].at(2).asNumber();
            const auto golds =
                std::ranges::count_if(won, [&](const auto& game) { return game.score >= gold; });
            CHECK(golds > 0);
            // Bonus levels are won with gold only, and the lessons are short: there are few scores to have.
            if (!LevelCheck::teaches(alias) && !alias.starts_with("bonus")) CHECK(golds * 4 <= check.games);
        }
    }
}
