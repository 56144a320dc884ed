#include <doctest/doctest.h>

#include "support/level_check.h"

namespace {

struct Tried {
    int number;
    int wins = 0, golds = 0;  // in per cent of the games
};

/// Plays levels, and holds what has to be true of every single game.
std::vector<Tried> tryLevels(const std::vector<int>& numbers, int games) {
    platform::Files::setContentFolder({});
    LevelCheck check;
    check.games = games;
    std::vector<std::string> levels;
    for (const int number : numbers) levels.push_back("level_" + std::to_string(number));
    const auto results = check.play(levels);
    std::vector<Tried> all;
    for (std::size_t i = 0; i < levels.size(); ++i) {
        CAPTURE(levels[i]);
        const platform::Value level = LevelCheck::design(levels[i])["level"];
        REQUIRE(level.isSet());
        Tried tried{numbers[i]};
        for (const auto& game : results[i]) {
            CHECK(game.ended);
            if (!game.won) continue;
            CHECK(game.bare >= level["starlevel"].at(0).asNumber());  // also with the last ball
            tried.wins += 100 / games;
            if (game.score >= level["starlevel"].at(2).asNumber()) tried.golds += 100 / games;
        }
        all.push_back(tried);
    }
    return all;
}

}  // namespace

TEST_CASE("a player wins levels of every mode, and a star with each win") {
    for (const Tried& level : tryLevels({1, 8, 11, 25}, 5)) {
        CAPTURE(level.number);
        CHECK(level.wins >= 40);
    }
}

TEST_SUITE("long") {
    TEST_CASE("every level is fair: won often, but not always, and gold is rare") {
        std::vector<int> numbers(60);
        std::ranges::generate(numbers, [number = 0]() mutable { return ++number; });
        for (const Tried& level : tryLevels(numbers, 20)) {
            CAPTURE(level.number);
            const std::string alias = "level_" + std::to_string(level.number);
            CHECK_MESSAGE(LevelCheck::fair(alias, level.wins), level.wins << " % won");
            CHECK(level.golds > 0);
            // The early levels are short: there are few scores to have.
            if (!LevelCheck::teaches(alias)) CHECK(level.golds <= (level.number > 12 ? 25 : 60));
        }
    }
}
