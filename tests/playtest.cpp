// Lets the scripted player play the game's levels, and tells the level designer how they went:
//     build/tests/playtest                    all levels, 20 times each
//     build/tests/playtest 12 moon_3 20-35    these
//     build/tests/playtest 12 --games 100 --tremor 0.01    more often, with a steadier hand
//     build/tests/playtest 12 --shots 80      the number of shots with which it would win 80 % of its games
//     build/tests/playtest 12 --write         also writes the stars (or the shots) into the level's file
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <regex>

#include "support/level_check.h"

namespace {

constexpr int plenty = 99;  // shots, when the question is how many a level wants

struct Wish {
    LevelCheck check;
    std::vector<std::string> levels;
    int wins = 0;  // in per cent, to find the shots for
    bool write = false;
};

Wish readWish(int count, char** words) {
    Wish wish;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        const auto value = [&] { return i + 1 < count ? std::atof(words[++i]) : 0; };
        if (word == "--games") {
            wish.check.games = std::max(1, static_cast<int>(value()));
        } else if (word == "--jobs") {
            wish.check.jobs = std::max(1, static_cast<int>(value()));
        } else if (word == "--tremor") {
            wish.check.tremor = value();
        } else if (word == "--shots") {
            wish.wins = static_cast<int>(value());
            wish.check.shots = plenty;
        } else if (word == "--write") {
            wish.write = true;
        } else if (word.find_first_not_of("0123456789-") == word.npos) {
            const int first = std::atoi(word.c_str());
            const std::size_t dash = word.find('-');
            const int last = dash == word.npos ? first : std::atoi(word.c_str() + dash + 1);
            for (int number = first; number <= last; ++number)
                wish.levels.push_back("level_" + std::to_string(number));
        } else {
            wish.levels.push_back(word);
        }
    }
    if (!wish.levels.empty()) return wish;
    for (int number = 1; LevelCheck::design("level_" + std::to_string(number)).isSet(); ++number)
        wish.levels.push_back("level_" + std::to_string(number));
    return wish;
}

/// Of a sorted list.
int share(const std::vector<int>& sorted, double part) {
    if (sorted.empty()) return 0;
    return sorted[static_cast<std::size_t>(std::lround(part * static_cast<double>(sorted.size() - 1)))];
}

/// A win below bronze counts as lost, so even one with the last ball and without a combo must reach it. Gold
/// comes with the best tenth of the wins, or with the best score that can be had. A bonus level is only won
/// with gold: most get it there.
std::string starsFor(const std::vector<int>& scores, int barest, bool bonus) {
    const auto round = [](double score) { return static_cast<int>(score / 50) * 50; };
    const std::size_t best = std::max<std::size_t>(1, scores.size() * (bonus ? 7 : 1) / 10);
    const int gold = std::max(150, round(scores[scores.size() - best]));
    const int bronze = std::clamp(round(barest * 0.4), 50, gold - 100);
    const int silver = std::clamp(round(share(scores, bonus ? 0.15 : 0.5)), bronze + 50, gold - 50);
    return std::to_string(bronze) + " " + std::to_string(silver) + " " + std::to_string(gold);
}

/// With so many shots the player wins so many of its games.
std::string shotsFor(const std::vector<int>& sorted, int wins) {
    const std::size_t won = sorted.size() * static_cast<std::size_t>(wins) / 100;
    return std::to_string(sorted[std::clamp<std::size_t>(won, 1, sorted.size()) - 1]);
}

void rewrite(const std::string& alias, const std::string& property, const std::string& value) {
    const auto file = platform::Files::contentFolder() / "../../content/levels" / (alias + ".level");
    const auto bytes = platform::Files::read(file);
    if (!bytes) return;
    const std::string text =
        std::regex_replace(std::string(bytes->begin(), bytes->end()), std::regex("\n" + property + " [^\n]*"),
                           "\n" + property + " " + value, std::regex_constants::format_first_only);
    platform::Files::replace(file, {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

void report(const Wish& wish, const std::string& alias, const std::vector<LevelCheck::Game>& games) {
    const platform::Value level = LevelCheck::design(alias)["level"];
    if (level.isAbsent()) {
        std::printf("%-10s is not there\n", alias.c_str());
        return;
    }
    std::vector<int> scores, shots, left;
    int barest = std::numeric_limits<int>::max();
    bool stuck = false;
    for (const auto& game : games) {
        stuck |= !game.ended;
        shots.push_back(game.won ? game.shots : plenty);
        if (!game.won) continue;
        scores.push_back(game.score);
        barest = std::min(barest, game.bare);
        left.push_back(game.left);
    }
    std::ranges::sort(scores);
    std::ranges::sort(shots);
    std::ranges::sort(left);
    const int wins = static_cast<int>(scores.size() * 100 / games.size());
    const std::string found = wish.wins > 0    ? shotsFor(shots, wish.wins)
                              : scores.empty() ? ""
                                               : starsFor(scores, barest, alias.starts_with("bonus"));
    if (wish.write && !found.empty()) rewrite(alias, wish.wins > 0 ? "shots" : "stars", found);
    std::printf("%-10s %-8s %5d %5d%% %5d %7d %5d %7d %7d %7d   %s%s%s\n", alias.c_str(),
                level.text("mode").c_str(), level.integer("queue"), wins, share(shots, 0.5), share(left, 0.5),
                share(left, 0), share(scores, 0), share(scores, 0.5), share(scores, 1), found.c_str(),
                LevelCheck::fair(alias, wins) || wish.wins > 0 ? "" : "  UNFAIR", stuck ? "  STUCK" : "");
}

}  // namespace

int main(int count, char** words) {
    platform::Files::setContentFolder({});
    const Wish wish = readWish(count, words);
    const auto games = wish.check.play(wish.levels);
    std::puts("                              needed  balls left    score of the won games");
    std::printf("level      mode     shots   won shots  middle least   least  middle    best   %s\n",
                wish.wins > 0 ? "shots" : "stars");
    for (std::size_t i = 0; i < wish.levels.size(); ++i) report(wish, wish.levels[i], games[i]);
}
