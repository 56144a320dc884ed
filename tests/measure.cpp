// Plays the game's levels with three hands, holds them against content/levels/curve.txt, and prints a row for
// each; then those that lie outside, and what a won level brings for tasks and contests:
//     build/tests/measure                      all levels, 40 games of each hand
//     build/tests/measure 12 moon_3 20-35      these
//     build/tests/measure 12 --games 200 --jobs 2
//     build/tests/measure 12 --needed          how many shots each hand wants
//     build/tests/measure 12 --write           also writes the stars into the level's file
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <regex>

#include "support/level_curve.h"

namespace {

using Game = LevelCheck::Game;
using Games = LevelCheck::Games;
constexpr int plenty = 80;  // shots, when the question is how many a level wants

struct Wish {
    LevelCheck check;
    std::vector<std::string> levels;
    bool needed = false, write = false;
};

Wish readWish(int count, char** words, const LevelCurve& curve) {
    Wish wish;
    wish.check.games = 40;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        const auto value = [&] { return i + 1 < count ? std::max(1, std::atoi(words[++i])) : 1; };
        if (word == "--games") {
            wish.check.games = value();
        } else if (word == "--jobs") {
            wish.check.jobs = value();
        } else if (word == "--needed") {
            wish.needed = true;
            wish.check.shots = plenty;
        } else if (word == "--write") {
            wish.write = true;
        } else {
            std::ranges::copy(LevelCheck::named(word), std::back_inserter(wish.levels));
        }
    }
    if (wish.levels.empty()) wish.levels = curve.levels;
    return wish;
}

/// Its booster is free in the level that teaches it, and scores nothing.
bool hasFreeBooster(const std::string& alias) {
    const auto bytes = platform::Files::read(platform::Files::contentFolder() / "offline/cms.json");
    if (!bytes) return false;
    const platform::Value rules =
        platform::parseJson({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
    return std::ranges::any_of(rules["tutorial"]["steps"].items(), [&](const platform::Value& step) {
        return step.text("alias").ends_with("_booster") && step["event"].text("level") == alias;
    });
}

/// A win below bronze counts as lost, so even one with the last ball and without a combo must reach it. Two
/// of three wins of the average hand bring silver, the best fifth gold; lessons are kinder. A bonus level is
/// only won with gold: whoever reaches its end with a ball left has it, also a beginner.
std::string starsFor(const std::string& alias, const Games& games) {
    const bool bonus = alias.starts_with("bonus"), lesson = LevelCheck::teaches(alias);
    std::vector<Game> all;
    for (const auto& hand : games) all.insert(all.end(), hand.begin(), hand.end());
    auto ended = bonus ? all : games[LevelCheck::AVERAGE];
    // With its former gold, a bonus game may have been lost at its very end.
    std::erase_if(ended, [&](const Game& game) { return bonus ? game.left == 0 : !game.won; });
    if (ended.empty()) return {};
    const auto score = [&](double part, int step = 50) {
        return LevelCurve::middle(ended, part, &Game::score) / step * step;
    };
    // Many games may end with the same score, which then lies below gold, unless it is the best of all.
    const int rare = std::min(score(0.8, 10) + 10, score(1, 10));
    const int gold = std::max(150, bonus ? score(0.02) : lesson ? score(0.5) : rare);
    const int barest = LevelCurve::middle(LevelCurve::won(all), 0, &Game::bare);
    const int bronze =
        hasFreeBooster(alias) ? 50 : std::clamp(static_cast<int>(barest * 0.4) / 50 * 50, 50, gold - 100);
    const int between = std::min(score(bonus ? 0 : lesson ? 0.1 : 0.33), gold * 3 / 4 / 50 * 50);
    const int silver = std::clamp(between, bronze + 50, gold - 50);
    return std::to_string(bronze) + " " + std::to_string(silver) + " " + std::to_string(gold);
}

std::string textOf(const std::string& alias) {
    const auto bytes = platform::Files::read(LevelCurve::folder() / (alias + ".level"));
    return bytes ? std::string(bytes->begin(), bytes->end()) : std::string();
}

void writeStars(const std::string& alias, const std::string& stars) {
    const std::string text = textOf(alias);
    if (text.empty() || stars.empty()) return;
    const std::string fresh = std::regex_replace(text, std::regex("\nstars [^\n]*"), "\nstars " + stars,
                                                 std::regex_constants::format_first_only);
    platform::Files::replace(LevelCurve::folder() / (alias + ".level"),
                             {reinterpret_cast<const std::uint8_t*>(fresh.data()), fresh.size()});
}

void reportNeeded(const std::string& alias, const Games& games) {
    std::printf("%-13s", alias.c_str());
    for (const auto& hand : games) {
        std::vector<int> needed;
        // What the mills gave is not asked of the level.
        for (const Game& game : hand)
            needed.push_back(game.won ? std::min(game.shots, plenty - game.left) : plenty);
        std::ranges::sort(needed);
        for (const int wins : {10, 50, 65, 85, 95}) {
            const std::size_t place = (needed.size() * static_cast<std::size_t>(wins) + 99) / 100;
            std::printf("%4d", needed[std::max<std::size_t>(place, 1) - 1]);
        }
        std::printf("   ");
    }
    std::puts("");
    std::fflush(stdout);
}

void report(const std::string& alias, const Games& games, const LevelCurve& curve) {
    const platform::Value level = LevelCheck::design(alias)["level"];
    const auto& average = games[LevelCheck::AVERAGE];
    const auto won = LevelCurve::won(average);
    std::printf(
        "%-13s %-7s %4d %4d  %4d %3d %3d  %4d  %4d %3d %3d  %4d  %4d %3d  %4d %4d  ", alias.c_str(),
        level.text("mode").c_str(), LevelCurve::middle(average, 0.5, &Game::locks), level.integer("queue"),
        LevelCurve::wins(games[LevelCheck::BEGINNER]), LevelCurve::wins(average),
        LevelCurve::wins(games[LevelCheck::GOOD]), LevelCurve::middle(won, 0.5, &Game::shots),
        LevelCurve::middle(won, 0.1, &Game::left), LevelCurve::middle(won, 0.5, &Game::left),
        LevelCurve::middle(won, 0.9, &Game::left), LevelCurve::middle(average, 0.5, &Game::seconds),
        LevelCurve::middle(average, 0.5, &Game::drought), LevelCurve::middle(average, 1, &Game::drought),
        LevelCurve::middle(average, 0.5, &Game::fallen), LevelCurve::middle(won, 0.5, &Game::last));
    const std::string text = textOf(alias);
    std::printf("%s\n", text.starts_with("# ") ? text.substr(2, text.find('\n') - 2).c_str() : "");
    const LevelCurve::Aim* aim = curve.find(alias);
    if (aim)
        std::printf("%-13s %-7s           %4d %3d %3d                      %4d                        ", "",
                    "  aim", aim->wins[0], aim->wins[1], aim->wins[2], aim->seconds);
    const std::string departures = curve.departures(alias, games);
    const char* within = aim ? "lies within" : "has no line in the curve yet";
    std::printf("%s\n", departures.empty() ? within : ("DEPARTS: " + departures).c_str());
    std::fflush(stdout);
}

void reportOutside(const std::vector<std::string>& levels, const std::vector<Games>& games,
                   const LevelCurve& curve) {
    std::string outside;
    for (std::size_t i = 0; i < levels.size(); ++i)
        if (!curve.departures(levels[i], games[i]).empty()) outside += " " + levels[i];
    std::printf("\noutside the curve:%s\n", outside.c_str());
}

/// The goals in content/settings/practice_tasks.json and practice_events.json go by this.
void reportDeeds(const std::vector<std::string>& levels, const std::vector<Games>& games) {
    std::puts("\na game that the average hand wins brings, in the levels that have it");
    for (std::size_t deed = 0; deed < LevelCheck::deeds.size(); ++deed) {
        double sum = 0;
        int won = 0;
        std::string where;
        for (std::size_t i = 0; i < levels.size(); ++i) {
            double here = 0;
            const auto wins = LevelCurve::won(games[i][LevelCheck::AVERAGE]);
            for (const Game& game : wins) here += game.done[deed];
            if (here == 0) continue;
            sum += here;
            won += static_cast<int>(wins.size());
            where += " " + levels[i].substr(levels[i].starts_with("level_") ? 6 : 0);
        }
        if (won == 0) continue;
        std::printf("%-20s %8.1f  %s\n", std::string(LevelCheck::deeds[deed]).c_str(), sum / won,
                    where.c_str());
    }
}

void printHead(const Wish& wish) {
    if (wish.needed) {
        std::puts(
            "with so many shots the hand wins that share of its games; twice the 10 % leave half of the "
            "balls");
        std::puts("                 beginner               average                good");
        std::puts("level         10% 50% 65% 85% 95%    10% 50% 65% 85% 95%    10% 50% 65% 85% 95%");
    } else {
        std::puts("                      locks       won, per cent  the average hand");
        std::puts(
            "                           shots  begin aver     shots  left when won  sec-  away    most last");
        std::puts(
            "level         mode               ner  age good  used  10% mid 90%  onds  mid max fallen fall  "
            "idea");
    }
}

void tell(const Wish& wish, const std::string& alias, const Games& games, const LevelCurve& curve) {
    if (LevelCheck::design(alias).isAbsent()) {
        std::printf("%-13s is not there\n", alias.c_str());
    } else if (wish.needed) {
        reportNeeded(alias, games);
    } else {
        report(alias, games, curve);
        if (wish.write) writeStars(alias, starsFor(alias, games));
    }
}

}  // namespace

int main(int count, char** words) {
    platform::Files::setContentFolder({});
    const LevelCurve curve;
    const Wish wish = readWish(count, words, curve);
    printHead(wish);
    std::vector<Games> all;
    constexpr std::size_t few = 8;  // levels at a time: one sees how it goes on
    while (all.size() < wish.levels.size()) {
        const auto first = wish.levels.begin() + std::ssize(all);
        const std::vector<std::string> next(
            first, first + static_cast<long>(std::min(few, wish.levels.size() - all.size())));
        for (const Games& games : wish.check.play(next)) {
            tell(wish, wish.levels[all.size()], games, curve);
            all.push_back(games);
        }
    }
    if (!wish.needed) {
        reportOutside(wish.levels, all, curve);
        reportDeeds(wish.levels, all);
    }
}
