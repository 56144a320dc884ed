// Plays the game's levels with three hands, and prints one row a level: how they feel, in figures.
//     build/tests/measure                      all 74 levels, 40 times with each hand
//     build/tests/measure 12 moon_3 20-35      these
//     build/tests/measure 12 --games 100 --jobs 4
//     build/tests/measure 12 --needed          how many shots each hand wants: choose the level's number by
//     that build/tests/measure --lean               with the colours that lean to the field in every level
#include <cstdio>
#include <cstdlib>
#include <map>

#include "game/mechanics/colors_monitor.h"
#include "support/level_check.h"

namespace {

/// How somebody plays.
struct Manner {
    const char* name;
    double tremor;     // radians to either side
    double blind;      // share of the shots that go anywhere
    int bounces;       // how many walls he reckons with
    double foresight;  // how much of what would fall he sees: 0 none, 1 all
    double taste;      // how far his judgement strays: 0 never errs
    bool specials;     // knows what special balls do
    double thinking;   // seconds before each shot
};
constexpr Manner manners[]{{"beginner", 0.04, 0.2, 0, 0, 0.3, true, 2.4},
                           {"average", 0.025, 0.08, 1, 0.5, 0.5, true, 2.0},
                           {"good", 0.012, 0, 1, 1, 0.2, true, 2.2}};
constexpr std::size_t hands = std::size(manners);
constexpr int plenty = 80;  // shots, when the question is how many a level wants

struct Record {
    int shots, left, drought, drop, misses;
    double seconds;
    bool won, ended;
};

class Hand final : public ScriptedPlayer {
public:
    Hand(GameScreen& screen, const Manner& manner) : ScriptedPlayer(screen), its_(manner) {
        hear(game::InGameNotifications::GOAL_REACHED, [this](auto&) { goalAt_ = result_.frames; });
    }

    Record playLevel(const platform::Ref<tarvex::HexLevelDefinition>& design, int seed,
                     const std::string& alias) {
        platform::Random::seed(static_cast<std::uint64_t>(seed));
        room_.begin(design, alias);
        room_.game()->addListener(
            tarvex::EngineEvents::UNCONNECTED_GROUP,
            tarvex::EventBus::Listener::unowned([this](tarvex::Entity* group) {
                if (goalAt_ < 0)
                    drop_ = std::max(drop_, group->get<tarvex::UnconnectedGroupComponent>()->count());
            }));
        const Result result = play();
        const int until = goalAt_ < 0 ? result.frames : goalAt_;
        return {result.shots, result.left,
                drought_,     drop_,
                misses_,      (until - std::max(0, startedAt_)) / 60.0 + result.shots * its_.thinking,
                result.won(), result.ends == 1};
    }

private:
    struct Place {
        tarvex::GridCell cell;
        double from, to;  // the aims that lead there
        int bounces;
    };
    struct Choice {
        double angle = -std::numbers::pi / 2, worth = -1e9;
        bool match = false;
    };

    void shoot() override {
        if (startedAt_ < 0) startedAt_ = result_.frames;
        const std::vector<Place> places = look();
        tarvex::Entity *now = room_.cannon()->target(), *next = room_.cannon()->next();
        noteDrought(places, colorOf(now), colorOf(next));

        Choice choice = choose(places, colorOf(now));
        const Choice other = next ? choose(places, colorOf(next)) : Choice{};
        // The beginner seldom thinks of the other ball, and only when his own is of no use.
        const bool change = next && isPlain(now) &&
                            (its_.foresight > 0 ? other.worth > choice.worth + 0.5
                                                : other.match && !choice.match && chance(0.6));
        if (change) {
            const platform::Rect area = room_.game()->graphics()->child("swapTouchZone").bounds();
            screen_.tap(
                room_.game()->graphics()->localToGlobal({area.x + area.width / 2, area.y + area.height / 2}));
            wait(2);
            choice = other;
        }
        misses_ += !choice.match;
        if (chance(its_.blind)) choice.angle = -std::numbers::pi / 2 + platform::Random::between(-0.9, 0.9);
        screen_.tap(touchFor(choice.angle + platform::Random::between(-its_.tremor, its_.tremor)));
        result_.frames += 3;
    }

    static bool chance(double part) { return platform::Random::unit() < part; }
    static int colorOf(const tarvex::Entity* ball) {
        return ball ? ball->get<tarvex::BubbleVarsComponent>()->color : -1;
    }

    /// Every cell that a shot can reach, with the widest aim to it.
    std::vector<Place> look() const {
        const platform::Value& limits = room_.game()->config()["cannon"];
        constexpr double step = 0.012;
        std::vector<Place> places;
        std::map<std::pair<int, int>, std::size_t> widest;
        for (double angle = limits.number("leftLimit") + step; angle < limits.number("rightLimit");) {
            int bounces = 0;
            const auto cell = reach(angle, bounces);
            double last = angle;
            int same = bounces;
            while (last + step < limits.number("rightLimit")) {
                const auto beside = reach(last + step, same);
                if (beside != cell || same != bounces) break;
                last += step;
            }
            if (cell) {
                const Place place{*cell, angle, last, bounces};
                const auto [known, fresh] = widest.emplace(std::pair(cell->line, cell->order), places.size());
                if (fresh)
                    places.push_back(place);
                else if (Place& former = places[known->second];
                         bounces < former.bounces ||
                         (bounces == former.bounces && last - angle > former.to - former.from))
                    former = place;
            }
            angle = last + step;
        }
        return places;
    }
    std::optional<tarvex::GridCell> reach(double angle, int& bounces) const {
        using tarvex::PhysicsGroups;
        game::Game* game = room_.game();
        constexpr platform::PhysicsFilter shot{
            PhysicsGroups::BULLETS,
            ~(PhysicsGroups::BULLETS | PhysicsGroups::AIM_GUIDE | PhysicsGroups::FALLING)};
        platform::Point at = startOf(angle), way{std::cos(angle), std::sin(angle)};
        for (bounces = 0; bounces <= 3; ++bounces) {
            const auto hit = game->physicWorld()->space()->sweep(at, way * 2500,
                                                                 game->bulletsProcess()->bulletRadius, shot);
            if (!hit) return {};
            at = hit->centre;
            const auto* touched = tarvex::PhysicsProcess::entityOf(*hit->body);
            if (const auto* member = touched ? touched->get<Item>() : nullptr) return freeCell(member, at);
            way = way - hit->normal * (2 * dot(way, hit->normal));
            if (way.y > 0.5) return {};
        }
        return {};
    }

    Choice choose(const std::vector<Place>& places, int color) const {
        Choice best;
        for (const Place& place : places) {
            if (place.bounces > its_.bounces) continue;
            const auto [worth, match] = outcome(place.cell, color);
            double wish = worth;
            // The beginner takes the nearest match.
            if (its_.foresight == 0) wish = match ? 100 + place.cell.line * 5 + worth * 0.1 : worth;
            wish *= 1 - its_.taste * platform::Random::unit();
            // A narrow gap is a risk for an unsteady hand, and a bank shot for everybody.
            const double room = place.to - place.from + 0.012;
            wish *= std::min(1.0, 0.35 + 0.65 * room / (its_.tremor * 2 + 0.01));
            wish *= 1 - 0.12 * place.bounces;
            if (wish > best.worth) best = {(place.from + place.to) / 2, wish, match};
        }
        return best;
    }

    /// What a ball of this colour would bring in this cell, and whether anything goes.
    std::pair<double, bool> outcome(tarvex::GridCell cell, int color) const {
        using game::BubbleType;
        const auto* grid = room_.grid();
        std::set<const Item*> group, gone;
        std::vector<const Item*> open;
        double worth = 0;
        bool match = false;
        std::vector<const Item*> struck;
        for (int side = 0; side < 6; ++side) {
            const Item* beside = grid->neighborOf(cell.line, cell.order, side);
            if (!beside) continue;
            open.push_back(beside);
            const bool raven =
                grid->mode() == tarvex::LevelMode::HIT && beside->owner()->has<tarvex::GroupItemComponent>();
            if (raven && color >= 0 && beside->color() % 100 == color && beside->color() >= 0) {
                worth += 60;
                match = true;
            }
            const int type = beside->type();
            if (its_.specials && (type == BubbleType::FISH_HEDGEHOG || type == BubbleType::LINE_BLAST ||
                                  type == BubbleType::MILL))
                struck.push_back(beside);
        }
        while (!open.empty()) {
            const Item* item = open.back();
            open.pop_back();
            if (!item || item->color() != color || color < 0 || !item->matchable() ||
                !group.insert(item).second)
                continue;
            open.insert(open.end(), item->links().begin(), item->links().end());
        }
        if (group.size() >= 2) gone = group;
        while (!struck.empty()) {
            const Item* item = struck.back();
            struck.pop_back();
            if (!gone.insert(item).second) continue;
            const auto strike = [&](const Item* other) {
                if (!other || other->owner()->has<tarvex::RoofBobbleComponent>()) return;
                const int type = other->type();
                if (type == BubbleType::FISH_HEDGEHOG || type == BubbleType::LINE_BLAST)
                    struck.push_back(other);
                else
                    gone.insert(other);
            };
            if (item->type() == BubbleType::FISH_HEDGEHOG)
                for (const Item* other : item->links()) strike(other);
            if (item->type() == BubbleType::LINE_BLAST) grid->forEachLine(item->line(), strike);
            if (item->type() == BubbleType::MILL) worth += 8;
        }
        if (gone.empty()) return {worth + static_cast<double>(group.size()) * 0.5 - 0.02 * cell.line, match};

        std::set<const Item*> held;
        grid->forEachItem([&](const Item* item) {
            if (item->isAnchor() && !gone.contains(item)) open.push_back(item);
        });
        while (!open.empty()) {
            const Item* item = open.back();
            open.pop_back();
            if (!item || gone.contains(item) || !held.insert(item).second) continue;
            open.insert(open.end(), item->links().begin(), item->links().end());
        }
        grid->forEachItem([&](const Item* item) {
            if (held.contains(item)) return;
            worth += (1 + goalOf(item)) * (gone.contains(item) ? 1 : its_.foresight);
        });
        return {worth, true};
    }

    /// For how many shots has the colour stayed away that would bring most now?
    void noteDrought(const std::vector<Place>& places, int now, int next) {
        int wanted = -1;
        double most = 3;
        for (const std::string& name : room_.game()->colors()->getMixedColors()) {
            const int color = room_.game()->colors()->getColorIndex(name);
            away_[color] = color == now || color == next ? 0 : away_[color] + 1;
            for (const Place& place : places) {
                if (place.bounces > its_.bounces) continue;
                const auto [worth, match] = outcome(place.cell, color);
                if (!match || worth <= most) continue;
                most = worth;
                wanted = color;
            }
        }
        if (wanted >= 0) drought_ = std::max(drought_, away_[wanted]);
    }

    const Manner& its_;
    std::map<int, int> away_;
    int startedAt_ = -1, goalAt_ = -1, drought_ = 0, drop_ = 0, misses_ = 0;
};

struct Wish {
    int games = 40, jobs = 4;
    bool lean = false, needed = false;
    std::vector<std::string> levels;
};

Wish readWish(int count, char** words) {
    Wish wish;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        const auto value = [&] { return i + 1 < count ? std::max(1, std::atoi(words[++i])) : 1; };
        if (word == "--games") {
            wish.games = value();
        } else if (word == "--jobs") {
            wish.jobs = value();
        } else if (word == "--lean") {
            wish.lean = true;
        } else if (word == "--needed") {
            wish.needed = true;
        } else if (word.find_first_not_of("0123456789-") == word.npos) {
            const std::size_t dash = word.find('-');
            const int last = std::atoi(word.c_str() + (dash == word.npos ? 0 : dash + 1));
            for (int number = std::atoi(word.c_str()); number <= last; ++number)
                wish.levels.push_back("level_" + std::to_string(number));
        } else {
            wish.levels.push_back(word);
        }
    }
    if (!wish.levels.empty()) return wish;
    for (const char* kind : {"level_", "moon_", "bonus_level_"}) {
        for (int number = 1; LevelCheck::design(kind + std::to_string(number)).isSet(); ++number)
            wish.levels.push_back(kind + std::to_string(number));
    }
    return wish;
}

Record playOne(GameRoom& room, const std::string& alias, const Manner& manner, int seed, const Wish& wish) {
    platform::Value data = LevelCheck::design(alias);
    if (data.isAbsent()) return {};
    if (wish.needed) data.edit("level").set("queue", plenty);
    // The colours as the game's rules give them: those of the first levels lean to the field.
    if (wish.lean || alias == "level_1" || alias == "level_2")
        room.facade.model.get<game::GameScenarioProxy>()->scenario = {{50, {45, 30, 25}},
                                                                      {100, {60, 25, 15}}};
    return Hand(room, manner).playLevel(platform::make<tarvex::HexLevelDefinition>(alias, data), seed, alias);
}

/// Each game in a fork of a room in which nothing has happened yet: its seed alone decides how it goes.
std::vector<Record> play(const Wish& wish) {
    const std::size_t each = hands * static_cast<std::size_t>(wish.games), total = wish.levels.size() * each;
    using Counter = std::atomic<std::size_t>;
    void* shared = mmap(nullptr, sizeof(Counter) + total * sizeof(Record), PROT_READ | PROT_WRITE,
                        MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) throw std::runtime_error("no memory to share");
    auto* next = new (shared) Counter(0);
    auto* records = reinterpret_cast<Record*>(next + 1);
    const auto inProcess = [](const auto& work) {
        const pid_t process = fork();
        if (process == 0) {
            work();
            std::_Exit(0);
        }
        return process;
    };
    std::vector<pid_t> workers;
    for (int job = 0; job < wish.jobs; ++job) {
        workers.push_back(inProcess([&] {
            platform::Log::redirect([](auto...) {});
            GameRoom room;
            for (std::size_t i = (*next)++; i < total; i = (*next)++) {
                const Manner& manner = manners[i % each / static_cast<std::size_t>(wish.games)];
                const int seed = static_cast<int>(i % static_cast<std::size_t>(wish.games)) + 1;
                waitpid(
                    inProcess([&] { records[i] = playOne(room, wish.levels[i / each], manner, seed, wish); }),
                    nullptr, 0);
            }
        }));
    }
    for (const pid_t worker : workers) waitpid(worker, nullptr, 0);
    return {records, records + total};
}

template <class Of>
double share(const std::vector<Record>& games, double part, Of&& of, bool wonOnly = false) {
    std::vector<double> values;
    for (const Record& game : games)
        if (game.won || !wonOnly) values.push_back(of(game));
    if (values.empty()) return 0;
    std::ranges::sort(values);
    return values[static_cast<std::size_t>(std::lround(part * static_cast<double>(values.size() - 1)))];
}

}  // namespace

int main(int count, char** words) {
    platform::Files::setContentFolder({});
    const Wish wish = readWish(count, words);
    const std::vector<Record> records = play(wish);
    if (wish.needed) {
        std::puts("with so many shots the hand wins that share of its games");
        std::puts("               beginner        average         good");
        std::puts("level         20% 50% 80%    20% 50% 80%    20% 50% 80%");
        for (std::size_t i = 0; i < wish.levels.size(); ++i) {
            std::printf("%-13s", wish.levels[i].c_str());
            for (std::size_t hand = 0; hand < hands; ++hand) {
                const auto first = records.begin() + static_cast<long>(i * hands + hand) * wish.games;
                const std::vector<Record> games(first, first + wish.games);
                // What the mills gave is not asked of the level.
                const auto used = [](const Record& game) {
                    return game.won ? std::min(game.shots, plenty - game.left) : plenty;
                };
                std::printf("%4.0f%4.0f%4.0f   ", share(games, 0.2, used), share(games, 0.5, used),
                            share(games, 0.8, used));
            }
            std::puts("");
        }
        return 0;
    }
    std::puts(
        "                          won, per cent   the average hand                                          "
        "shots");
    std::puts(
        "                          begin aver good shots   left when won   seconds   wanted colour   most   "
        "without");
    std::puts(
        "level         mode    shots  ner age      used   low mid  high    of play   away mid worst fallen a "
        "match");
    for (std::size_t i = 0; i < wish.levels.size(); ++i) {
        const platform::Value level = LevelCheck::design(wish.levels[i])["level"];
        if (level.isAbsent()) {
            std::printf("%-13s is not there\n", wish.levels[i].c_str());
            continue;
        }
        std::array<std::vector<Record>, hands> by;
        std::array<int, hands> won{};
        bool stuck = false;
        for (std::size_t hand = 0; hand < hands; ++hand) {
            const auto first = records.begin() + static_cast<long>((i * hands + hand)) * wish.games;
            by[hand].assign(first, first + wish.games);
            for (const Record& game : by[hand]) {
                won[hand] += game.won;
                stuck |= !game.ended;
            }
            won[hand] = won[hand] * 100 / wish.games;
        }
        const auto& games = by[1];
        const auto left = [](const Record& game) { return game.left; };
        const auto used = [](const Record& game) { return game.shots; };
        const auto time = [](const Record& game) { return game.seconds; };
        const auto drought = [](const Record& game) { return game.drought; };
        const auto drop = [](const Record& game) { return game.drop; };
        const auto misses = [](const Record& game) { return game.misses * 100.0 / std::max(1, game.shots); };
        std::printf(
            "%-13s %-8s %4d  %4d %4d %4d  %4.0f  %4.0f %3.0f %4.0f  %8.0f   %8.0f %5.0f %5.0f  %5.0f%%%s\n",
            wish.levels[i].c_str(), level.text("mode").c_str(), level.integer("queue"), won[0], won[1],
            won[2], share(games, 0.5, used, true), share(games, 0.25, left, true),
            share(games, 0.5, left, true), share(games, 0.75, left, true), share(games, 0.5, time),
            share(games, 0.5, drought), share(games, 1, drought), share(games, 0.5, drop),
            share(games, 0.5, misses), stuck ? "  STUCK" : "");
        std::fflush(stdout);
    }
}
