// Lets the scripted player play the game's levels, and tells the level designer how they went:
//     build/tests/playtest                        all levels, 20 times each
//     build/tests/playtest 12 moon_3 20-35        these
//     build/tests/playtest 12 --games 100 --tremor 0.03    with a less steady hand
#include <cstdio>
#include <cstdlib>
#include <map>

#include "platform/core/log.h"
#include "support/scripted_player.h"
#include "tarvex/framework/data/loading/types/data_types.h"

namespace {

struct Wish {
    std::vector<std::string> levels;
    int games = 20;
    double tremor = 0;
};

Wish readWish(int count, char** words) {
    Wish wish;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        const auto value = [&] { return i + 1 < count ? std::atof(words[++i]) : 0; };
        if (word == "--games") {
            wish.games = std::max(1, static_cast<int>(value()));
        } else if (word == "--tremor") {
            wish.tremor = value();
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
    return wish;
}

platform::Value readLevels(GameRoom& room) {
    platform::Value levels;
    tarvex::Sample::requestContent(
        "levels.amf", tarvex::Progress::ReadyListener::unowned(
                          [&](const tarvex::Result& read) { levels = tarvex::loadedData(read.data()); }));
    for (int i = 0; i < 600 && !levels.isSet(); ++i) room.run(1);
    return levels;
}

/// Of a sorted list.
int share(const std::vector<int>& sorted, double part) {
    return sorted.empty() ? 0
                          : sorted[static_cast<std::size_t>(part * static_cast<double>(sorted.size() - 1))];
}

void playLevel(ScriptedPlayer& player, const std::string& alias, const platform::Value& data, int games) {
    const auto design = platform::make<tarvex::HexLevelDefinition>(alias, data);
    std::vector<int> scores, left;
    int wins = 0, stuck = 0;
    for (int game = 1; game <= games; ++game) {
        const auto result = player.play(design, static_cast<std::uint64_t>(game), alias);
        wins += result.won();
        stuck += result.ends != 1;
        if (!result.won()) continue;
        scores.push_back(result.score);
        left.push_back(result.left);
    }
    std::ranges::sort(scores);
    std::ranges::sort(left);
    std::printf("%-10s %-8s %5d %5d%% %9d %5d %7d %7d %7d %7d %s\n", alias.c_str(),
                design->level().mode.c_str(), design->level().shots(), wins * 100 / games, share(left, 0.5),
                share(left, 0), share(scores, 0.1), share(scores, 0.5), share(scores, 0.8), share(scores, 1),
                stuck ? "STUCK" : "");
    std::fflush(stdout);
}

}  // namespace

int main(int count, char** words) {
    const Wish wish = readWish(count, words);
    platform::Log::redirect([](auto...) {});
    GameRoom room;
    ScriptedPlayer player(room);
    player.tremor = wish.tremor;
    const platform::Value levels = readLevels(room);
    std::vector<std::string> chosen = wish.levels;
    if (chosen.empty()) {
        for (const auto& [alias, level] : levels.fields()) chosen.emplace_back(alias);
    }
    std::puts("                                balls left       score of the won games");
    std::puts("level      mode     shots   won    middle least     10%     50%     80%    best");
    for (const std::string& alias : chosen) {
        if (levels[alias].isObject()) {
            playLevel(player, alias, levels[alias], wish.games);
        } else {
            std::printf("%-10s is not there\n", alias.c_str());
        }
    }
}
