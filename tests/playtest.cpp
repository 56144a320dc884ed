// Lets the scripted player play the game's levels, and tells the level designer how they went:
//     build/tests/playtest                    all levels, 20 times each
//     build/tests/playtest 12 moon_3 20-35    these
//     build/tests/playtest 12 --games 100 --tremor 0.01    more often, with a steadier hand
//     build/tests/playtest 12 --shots 80      the number of shots with which it would win 80 % of its games
//     build/tests/playtest 12 --write         also writes the stars (or the shots) into the level's file
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <new>
#include <regex>
#include <thread>

#include "platform/core/log.h"
#include "support/level_check.h"

namespace {

namespace fs = std::filesystem;

constexpr int plenty = 99;  // shots, when the question is how many a level wants

struct Wish {
    std::vector<std::string> levels;
    int games = 20;
    int jobs = static_cast<int>(std::thread::hardware_concurrency());
    int wins = 0;  // in per cent, to find the shots for
    double tremor = LevelCheck::tremor;
    bool write = false;
};

struct Game {
    int score, shots, left;
    bool won, ended;
};

Wish readWish(int count, char** words) {
    Wish wish;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        const auto value = [&] { return i + 1 < count ? std::atof(words[++i]) : 0; };
        if (word == "--games") {
            wish.games = std::max(1, static_cast<int>(value()));
        } else if (word == "--jobs") {
            wish.jobs = std::max(1, static_cast<int>(value()));
        } else if (word == "--shots") {
            wish.wins = static_cast<int>(value());
        } else if (word == "--tremor") {
            wish.tremor = value();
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

Game play(GameRoom& room, const Wish& wish, const std::string& alias, int seed) {
    platform::Value data = LevelCheck::design(alias);
    if (data.isAbsent()) return {};
    if (wish.wins > 0) data.edit("level").set("queue", plenty);
    ScriptedPlayer player(room);
    player.tremor = wish.tremor;
    const auto result = player.play(platform::make<tarvex::HexLevelDefinition>(alias, data),
                                    static_cast<std::uint64_t>(seed), alias);
    return {result.score, result.shots, result.left, result.won(), result.ends == 1};
}

/// All games, level after level. They are spread over processes, since a game has the whole program for
/// itself.
std::vector<Game> playAll(const Wish& wish) {
    const auto games = static_cast<std::size_t>(wish.games);
    const std::size_t total = wish.levels.size() * games;
    using Counter = std::atomic<std::size_t>;
    const std::size_t bytes = sizeof(Counter) + total * sizeof(Game);
    void* shared = mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) throw std::runtime_error("no memory to share");
    auto* next = new (shared) Counter(0);
    Game* results = reinterpret_cast<Game*>(next + 1);
    std::vector<pid_t> workers;
    for (int job = 0; job < wish.jobs; ++job) {
        const pid_t worker = fork();
        if (worker > 0) workers.push_back(worker);
        if (worker != 0) continue;
        {
            GameRoom room;
            for (std::size_t i = (*next)++; i < total; i = (*next)++)
                results[i] = play(room, wish, wish.levels[i / games], static_cast<int>(i % games) + 1);
        }
        std::_Exit(0);
    }
    for (const pid_t worker : workers) waitpid(worker, nullptr, 0);
    const std::vector<Game> all(results, results + total);
    munmap(shared, bytes);
    return all;
}

/// Of a sorted list.
int share(const std::vector<int>& sorted, double part) {
    return sorted.empty()
               ? 0
               : sorted[static_cast<std::size_t>(std::lround(part * static_cast<double>(sorted.size() - 1)))];
}

int rounded(double score) { return static_cast<int>(std::round(score / 50)) * 50; }

/// Bronze comes with every win, gold with the best tenth of them.
std::string starsFor(const std::vector<int>& scores) {
    const int bronze = std::max(50, rounded(scores.front() * 0.8));
    const int gold = std::max(bronze + 100, rounded(share(scores, 0.9)));
    const int silver = std::clamp(rounded(share(scores, 0.5)), bronze + 50, gold - 50);
    return std::to_string(bronze) + " " + std::to_string(silver) + " " + std::to_string(gold);
}

void rewrite(const std::string& alias, const std::string& property, const std::string& value) {
    const fs::path file = platform::Files::contentFolder() / "../../content/levels" / (alias + ".level");
    const auto bytes = platform::Files::read(file);
    if (!bytes) return;
    const std::string text =
        std::regex_replace(std::string(bytes->begin(), bytes->end()), std::regex("\n" + property + " [^\n]*"),
                           "\n" + property + " " + value, std::regex_constants::format_first_only);
    platform::Files::replace(file, {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

void report(const Wish& wish, const std::string& alias, const Game* games) {
    const platform::Value level = LevelCheck::design(alias)["level"];
    if (level.isAbsent()) {
        std::printf("%-10s is not there\n", alias.c_str());
        return;
    }
    std::vector<int> scores, shots, left;
    int stuck = 0;
    for (const Game* game = games; game != games + wish.games; ++game) {
        stuck += !game->ended;
        shots.push_back(game->won ? game->shots : plenty);
        if (!game->won) continue;
        scores.push_back(game->score);
        left.push_back(game->left);
    }
    std::ranges::sort(scores);
    std::ranges::sort(shots);
    std::ranges::sort(left);
    std::string proposal;
    if (wish.wins > 0) {
        // The game that is just won stands before the ones that are to be lost.
        const int won = std::clamp(wish.games * wish.wins / 100, 1, wish.games);
        proposal = std::to_string(shots[static_cast<std::size_t>(won) - 1]);
    } else if (!scores.empty()) {
        proposal = starsFor(scores);
    }
    if (wish.write && !proposal.empty()) rewrite(alias, wish.wins > 0 ? "shots" : "stars", proposal);
    const int wins = static_cast<int>(scores.size()) * 100 / wish.games;
    std::printf("%-10s %-8s %5d %5d%% %9d %5d %5d %7d %7d %7d   %s%s%s\n", alias.c_str(),
                level.text("mode").c_str(), level.integer("queue"), wins, share(shots, 0.5), share(left, 0.5),
                share(left, 0), scores.empty() ? 0 : scores.front(), share(scores, 0.5), share(scores, 1),
                proposal.c_str(), LevelCheck::fair(wins) || wish.wins > 0 ? "" : "  UNFAIR",
                stuck ? "  STUCK" : "");
}

}  // namespace

int main(int count, char** words) {
    platform::Log::redirect([](auto...) {});
    platform::Files::setContentFolder({});
    const Wish wish = readWish(count, words);
    const std::vector<Game> games = playAll(wish);
    std::puts("                                  balls to  balls left   score of the won games");
    std::printf("level      mode     shots   won       win    mid least   least  middle    best   %s\n",
                wish.wins > 0 ? "shots" : "stars");
    for (std::size_t i = 0; i < wish.levels.size(); ++i)
        report(wish, wish.levels[i], games.data() + i * static_cast<std::size_t>(wish.games));
}
