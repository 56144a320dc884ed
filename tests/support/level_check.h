#pragma once

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <new>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "game/httpProtocol/local_state.h"
#include "platform/app/files.h"
#include "platform/core/log.h"
#include "support/scripted_player.h"

/// Lets the scripted player try levels, with the hand of a beginner. It should win most of its games, but not
/// all; only those that teach are there to be won: the first five, the first wheel and the first cages.
class LevelCheck {
public:
    static bool teaches(const std::string& alias) {
        const int number = game::aliasNumber(alias);
        return alias.starts_with("level_") && (number <= 5 || number == 8 || number == 11);
    }
    static bool fair(const std::string& alias, int winsInPerCent) {
        return teaches(alias) ? winsInPerCent >= 95 : winsInPerCent >= 50 && winsInPerCent <= 95;
    }

    struct Game {
        int score, bare, shots, left;
        bool won, ended;
    };

    int games = 20;  // of each level; their numbers are the seeds
    int jobs = static_cast<int>(std::thread::hardware_concurrency());
    int shots = 0;  // instead of the level's own
    double tremor = 0.03;

    /// A level of the game's content; absent when there is none.
    static platform::Value design(const std::string& alias) {
        const auto bytes =
            platform::Files::read(platform::Files::contentFolder() / "levels" / (alias + ".json"));
        if (!bytes) return {};
        return platform::parseJson({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
    }

    /// The games of every level. Each is played in a fork of a room in which nothing has happened yet: so its
    /// seed alone decides how it goes.
    std::vector<std::vector<Game>> play(const std::vector<std::string>& levels) const {
        const auto each = static_cast<std::size_t>(games);
        const std::size_t total = levels.size() * each;
        using Counter = std::atomic<std::size_t>;
        const std::size_t bytes = sizeof(Counter) + total * sizeof(Game);
        void* shared = mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        if (shared == MAP_FAILED) throw std::runtime_error("no memory to share");
        auto* next = new (shared) Counter(0);
        auto* results = reinterpret_cast<Game*>(next + 1);
        const auto inProcess = [](const auto& work) {
            const pid_t process = fork();
            if (process == 0) {
                work();
                std::_Exit(0);
            }
            return process;
        };
        std::vector<pid_t> workers;
        for (int job = 0; job < jobs; ++job) {
            workers.push_back(inProcess([&] {
                platform::Log::redirect([](auto...) {});
                GameRoom room;
                for (std::size_t i = (*next)++; i < total; i = (*next)++) {
                    const int seed = static_cast<int>(i % each) + 1;
                    waitpid(inProcess([&] { results[i] = playOne(room, levels[i / each], seed); }), nullptr,
                            0);
                }
            }));
        }
        for (const pid_t worker : workers) waitpid(worker, nullptr, 0);
        std::vector<std::vector<Game>> all;
        for (std::size_t i = 0; i < total; i += each) all.emplace_back(results + i, results + i + each);
        munmap(shared, bytes);
        return all;
    }

private:
    Game playOne(GameRoom& room, const std::string& alias, int seed) const {
        platform::Value data = design(alias);
        if (data.isAbsent()) return {};
        if (shots > 0) data.edit("level").set("queue", shots);
        ScriptedPlayer player(room);
        player.tremor = tremor;
        const auto result = player.play(platform::make<tarvex::HexLevelDefinition>(alias, data),
                                        static_cast<std::uint64_t>(seed), alias);
        return {result.score, result.bare, result.shots, result.left, result.won(), result.ends == 1};
    }
};
