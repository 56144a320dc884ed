#pragma once

#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <new>
#include <stdexcept>
#include <thread>

#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/quests/quest.h"
#include "game/httpProtocol/local_state.h"
#include "game/mechanics/colors_monitor.h"
#include "platform/app/files.h"
#include "platform/core/log.h"
#include "support/last_words.h"
#include "support/scripted_player.h"

/// Lets three hands play the game's levels, each game from the same start.
class LevelCheck {
public:
    /// A level is judged by the average hand; the two others tell for whom it is too hard or too easy.
    enum Hand { BEGINNER, AVERAGE, GOOD };
    static constexpr std::array<Manner, 3> hands{{{"beginner", 0.04, 0.2, 0, 0, 0.3, 2.4},
                                                  {"average", 0.025, 0.08, 1, 0.5, 0.5, 2.0},
                                                  {"good", 0.012, 0, 1, 1, 0.2, 2.2}}};

    /// What tasks and contests ask for, and games bring.
    static constexpr std::array<std::string_view, 25> deeds{"collect_flowers",
                                                            "collect_all_ball",
                                                            "collect_balls_red",
                                                            "collect_balls_blue",
                                                            "collect_balls_pink",
                                                            "collect_balls_green",
                                                            "collect_violet_ball",
                                                            "takeoff_balls",
                                                            "ricochet",
                                                            "color_rampage",
                                                            "raise_score",

                                                            "collect_featherlock",
                                                            "collect_key",
                                                            "collect_portal",
                                                            "collect_wooden_ball",
                                                            "win_boss",
                                                            "collect_dragons",
                                                            "collect_shaman",
                                                            "clear_ball_line",
                                                            "collect_plasma_ball",
                                                            "collect_fish_ball",
                                                            "collect_3extra_ball",
                                                            "supplies",
                                                            "rainbow",
                                                            "shaman"};

    struct Game {
        int score, bare;  // with and without what the balls bring that are left
        int shots, left;
        int locks;    // colour groups that hold on to the roof or the hub: no level takes fewer shots
        int fallen;   // the most balls that fell at once
        int last;     // balls that still hung before the last shot: a win brings them down
        int drought;  // for how many shots the colour stayed away that would have brought most
        double seconds;
        bool won, ended;
        std::array<int, deeds.size()> done;
    };

    using Games = std::array<std::vector<Game>, 3>;  // by hand

    int games = 20;  // of each level and hand; their numbers are the seeds
    std::vector<Hand> players{BEGINNER, AVERAGE, GOOD};
    int jobs = static_cast<int>(std::thread::hardware_concurrency());
    int shots = 0;          // instead of the level's own
    bool boosters = false;  // all that there are, whatever they cost

    /// The first five, the first wheel and the first cages are there to be won.
    static bool teaches(const std::string& alias) {
        const int number = game::aliasNumber(alias);
        return alias.starts_with("level_") && (number <= 5 || number == 8 || number == 11);
    }

    /// A level of the game's content; absent when there is none.
    static platform::Value design(const std::string& alias) {
        const auto bytes =
            platform::Files::read(platform::Files::contentFolder() / "levels" / (alias + ".json"));
        if (!bytes) return {};
        return platform::parseJson({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
    }

    /// What a word of a command line means: "12" is level_12, "20-22" three of them, all else a name.
    static std::vector<std::string> named(const std::string& word) {
        if (word.find_first_not_of("0123456789-") != word.npos) return {word};
        const std::size_t dash = word.find('-');
        const int last = std::atoi(word.c_str() + (dash == word.npos ? 0 : dash + 1));
        std::vector<std::string> levels;
        for (int number = std::atoi(word.c_str()); number <= last; ++number)
            levels.push_back("level_" + std::to_string(number));
        return levels;
    }

    /// The games of every level. Each is played in a fork of a room that has loaded the level's pictures, and
    /// in which nothing else has happened yet: so its seed alone decides how it goes.
    std::vector<Games> play(const std::vector<std::string>& levels) const {
        const auto each = static_cast<std::size_t>(games), rows = levels.size() * players.size();
        constexpr std::size_t most = 20;  // games in one go
        const std::size_t goes = (each + most - 1) / most;
        using Counter = std::atomic<std::size_t>;
        const std::size_t bytes = sizeof(Counter) + rows * each * sizeof(Game);
        void* shared = mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        if (shared == MAP_FAILED) throw std::runtime_error("no memory to share");
        auto* next = new (shared) Counter(0);
        auto* results = reinterpret_cast<Game*>(next + 1);
        const auto inProcess = [](const auto& work) {
            const pid_t process = fork();
            if (process == 0) {
                prctl(PR_SET_PDEATHSIG, SIGKILL);  // whoever stops the measure stops its games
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
                for (std::size_t go = (*next)++; go < rows * goes; go = (*next)++) {
                    const std::size_t row = go / goes, first = go % goes * most;
                    const std::string& level = levels[row / players.size()];
                    const Hand hand = players[row % players.size()];
                    const auto playAll = [&] {
                        warm(room, level);
                        for (std::size_t i = first; i < std::min(each, first + most); ++i) {
                            const auto play = [&] {
                                results[row * each + i] = playOne(room, level, hand, static_cast<int>(i) + 1);
                            };
                            waitpid(inProcess(play), nullptr, 0);
                        }
                    };
                    waitpid(inProcess(playAll), nullptr, 0);
                }
            }));
        }
        for (const pid_t worker : workers) waitpid(worker, nullptr, 0);
        std::vector<Games> all(levels.size());
        for (std::size_t row = 0; row < rows; ++row)
            all[row / players.size()][players[row % players.size()]].assign(results + row * each,
                                                                            results + (row + 1) * each);
        munmap(shared, bytes);
        return all;
    }

private:
    /// Notes how the game feels while it plays.
    class Watched final : public ScriptedPlayer {
    public:
        explicit Watched(GameScreen& screen) : ScriptedPlayer(screen) {
            hear(game::InGameNotifications::GOAL_REACHED, [this](auto&) { goalAt_ = result_.frames; });
            const auto count = [this](std::string_view deed, double value) {
                const auto found = std::ranges::find(deeds, deed);
                if (found != deeds.end())
                    done_[static_cast<std::size_t>(found - deeds.begin())] += static_cast<int>(value);
            };
            game::Quest::iProxy = game::Quest::Counter::unowned(
                [count](std::string_view deed, double value, bool) { count(deed, value); });
            game::EventDataInfo::iProxy = platform::Callback<std::string_view, int>::unowned(
                [count](std::string_view deed, int value) { count(deed, value); });
        }

        Game playLevel(const platform::Ref<tarvex::HexLevelDefinition>& design, int seed,
                       const std::string& alias) {
            platform::Random::seed(static_cast<std::uint64_t>(seed));
            room_.begin(design, alias);
            room_.game()->addListener(
                tarvex::EngineEvents::UNCONNECTED_GROUP,
                tarvex::EventBus::Listener::unowned([this](tarvex::Entity* group) {
                    if (goalAt_ < 0)
                        fallen_ = std::max(fallen_, group->get<tarvex::UnconnectedGroupComponent>()->count());
                }));
            const Result result = play();
            const int until = goalAt_ < 0 ? result.frames : goalAt_;
            const double seconds = (until - std::max(0, startedAt_)) / 60.0 + manner.thinking;
            return {result.score, result.bare, result.shots, result.left,  locks_,           fallen_,
                    hanging_,     drought_,    seconds,      result.won(), result.ends == 1, done_};
        }

    private:
        void consider(const std::vector<Place>& places) override {
            hanging_ = 0;
            room_.grid()->forEachItem([this](const Item* item) { hanging_ += !item->isAnchor(); });
            if (startedAt_ < 0) {
                startedAt_ = result_.frames;
                locks_ = countLocks();
            }
            int wanted = -1;
            double most = 3;
            const int now = colorOf(room_.cannon()->target()), next = colorOf(room_.cannon()->next());
            for (const std::string& name : room_.game()->colors()->getMixedColors()) {
                const int color = room_.game()->colors()->getColorIndex(name);
                away_[color] = color == now || color == next ? 0 : away_[color] + 1;
                for (const Place& place : places) {
                    if (place.bounces > manner.bounces) continue;
                    const auto [worth, match] = worthOf(place.cell, color);
                    if (!match || worth <= most) continue;
                    most = worth;
                    wanted = color;
                }
            }
            if (wanted >= 0) drought_ = std::max(drought_, away_[wanted]);
        }

        int countLocks() const {
            const std::string& mode = room_.grid()->mode();
            if (mode != tarvex::LevelMode::CLASSIC && mode != tarvex::LevelMode::WHEEL) return 0;
            int locks = 0;
            std::set<const Item*> seen;
            room_.grid()->forEachItem([&](const Item* item) {
                if (item->color() < 0 || goalOf(item) == 0 || seen.contains(item)) return;
                ++locks;
                std::vector<const Item*> open{item};
                while (!open.empty()) {
                    const Item* member = open.back();
                    open.pop_back();
                    if (!member || member->color() != item->color() || !seen.insert(member).second) continue;
                    open.insert(open.end(), member->links().begin(), member->links().end());
                }
            });
            return locks;
        }

        std::map<int, int> away_;
        std::array<int, deeds.size()> done_{};
        int startedAt_ = -1, goalAt_ = -1, drought_ = 0, fallen_ = 0, hanging_ = 0, locks_ = 0;
    };

    /// A level that has no place on a map yet is played as the game's own trial does.
    static std::string placeOf(const std::string& alias) {
        const auto* progress = platform::Facade::instance().model.get<game::ProgressProxy>();
        return progress->getLevelByAlias(alias) ? alias : std::string(game::ProgressProxy::TEST_LEVEL);
    }

    static void warm(GameRoom& room, const std::string& alias) {
        const platform::Value data = design(alias);
        if (data.isAbsent()) return;
        room.begin(platform::make<tarvex::HexLevelDefinition>(alias, data), placeOf(alias));
        for (int i = 0; i < 1200 && !room.ready(); ++i) room.run(1);
        room.room()->resetRoom();
    }

    Game playOne(GameRoom& room, const std::string& alias, Hand hand, int seed) const {
        platform::Value data = design(alias);
        if (data.isAbsent()) return {};
        if (shots > 0) data.edit("level").set("queue", shots);
        // The colours of the first lean to the field, by the rules of the local server.
        if (alias == "level_1")
            room.facade.model.get<game::GameScenarioProxy>()->scenario = {{50, {45, 30, 25}},
                                                                          {100, {60, 25, 15}}};
        Watched player(room);
        player.manner = hands[hand];
        if (boosters) {
            using Names = game::InGameNotifications;
            player.boosters = {Names::USE_PENGUIN_BOOSTER, Names::USE_FAIRY_BOOSTER,
                               Names::USE_HEDGEHOG_BOOSTER, Names::USE_PANDA_BOOSTER};
            player.boosterShots = 0.2;
            player.purchases = 1;
        }
        LastWords::set("It was playing " + alias + " with the seed " + std::to_string(seed) + ".");
        return player.playLevel(platform::make<tarvex::HexLevelDefinition>(alias, data), seed,
                                placeOf(alias));
    }
};
