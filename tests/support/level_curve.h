#pragma once

#include <fstream>
#include <sstream>

#include "support/level_check.h"

/// What each level should feel like, and whether it does: content/levels/curve.txt.
class LevelCurve {
public:
    struct Aim {
        std::array<int, 3> wins;  // of each hand, in per cent
        int seconds;
    };
    LevelCurve() {
        std::ifstream file(folder() / "curve.txt");
        for (std::string line; std::getline(file, line);) {
            std::istringstream words(line);
            std::string alias;
            Aim aim{};
            if (!(words >> alias) || alias.starts_with("#")) continue;
            words >> aim.wins[0] >> aim.wins[1] >> aim.wins[2] >> aim.seconds;
            levels.push_back(alias);
            aims_[alias] = aim;
        }
    }

    std::vector<std::string> levels;  // in the order of the file

    const Aim* find(const std::string& alias) const {
        const auto found = aims_.find(alias);
        return found == aims_.end() ? nullptr : &found->second;
    }

    /// Where the level departs from its aim, or from what is asked of all levels. Empty: nowhere. `luck`: by
    /// how many points the win rates of so few games may err.
    std::string departures(const std::string& alias, const LevelCheck::Games& games, int luck = 0) const {
        std::string all;
        const auto add = [&](const std::string& what) { all += (all.empty() ? "" : ", ") + what; };
        const auto near = [&](int is, int aim, int most, const std::string& what) {
            if (std::abs(is - aim) > most)
                add(what + " " + std::to_string(is) + ", not " + std::to_string(aim));
        };
        const auto& average = games[LevelCheck::AVERAGE];
        if (const Aim* aim = find(alias)) {
            // The beginner's luck and the good hand's eye scatter more.
            for (const auto hand : {LevelCheck::BEGINNER, LevelCheck::AVERAGE, LevelCheck::GOOD})
                near(wins(games[hand]), aim->wins[hand], luck + (hand == LevelCheck::AVERAGE ? 10 : 20),
                     LevelCheck::hands[hand].name + std::string(" wins"));
            near(middle(average, 0.5, &LevelCheck::Game::seconds), aim->seconds, 10, "seconds");
        }
        if (!LevelCheck::teaches(alias)) {
            const auto wins = won(average);
            if (middle(wins, 0.5, &LevelCheck::Game::shots) < 8) add("too short");
            const auto early =
                std::ranges::count_if(wins, [](const auto& game) { return game.left >= game.shots; });
            if (early * 10 > std::ssize(wins)) add("half of the balls left");
        }
        if (middle(average, 1, &LevelCheck::Game::drought) > 10) add("a colour stays away");
        for (const auto& hand : games)
            if (std::ranges::any_of(hand, [](const auto& game) { return !game.ended; })) add("STUCK");
        return all;
    }

    static int wins(const std::vector<LevelCheck::Game>& games) {
        return static_cast<int>(won(games).size() * 100 / games.size());
    }
    static std::vector<LevelCheck::Game> won(std::vector<LevelCheck::Game> games) {
        std::erase_if(games, [](const LevelCheck::Game& game) { return !game.won; });
        return games;
    }
    /// Such a share of the games has less, the others more.
    template <class T>
    static int middle(const std::vector<LevelCheck::Game>& games, double part, T LevelCheck::Game::* what) {
        if (games.empty()) return 0;
        std::vector<T> values;
        for (const LevelCheck::Game& game : games) values.push_back(game.*what);
        std::ranges::sort(values);
        return static_cast<int>(std::lround(
            values[static_cast<std::size_t>(std::lround(part * static_cast<double>(values.size() - 1)))]));
    }

    /// Where the designer writes.
    static std::filesystem::path folder() {
        return platform::Files::contentFolder() / "../../content/levels";
    }

private:
    std::map<std::string, Aim> aims_;
};
