#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <numbers>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "game/dataBase/gameplay/level_vo.h"
#include "game/game_notifications.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/level_end.h"
#include "game/views/gui/in_game_gui.h"
#include "game/views/windows/level/lost_windows.h"
#include "support/game_room.h"

/// How somebody plays. Whoever leaves it as it is sees everything and never errs.
struct Manner {
    const char* name = "steady";
    double tremor = 0;      // how far the hand may stray from where the eye looks, in radians
    double blind = 0;       // share of the shots that go anywhere
    int bounces = 3;        // how many walls he reckons with
    double foresight = 1;   // how much of what would fall he sees: 0 none, 1 all
    double taste = 0;       // how far his judgement strays
    double thinking = 0;    // seconds before each shot
    double caution = 0.12;  // what each wall takes from a shot's worth; below 0 he seeks them
};

/// Plays levels through the same touches as a person: looks where most balls would go, changes the ball when
/// the other one promises more, and shoots. It reads no texts.
class ScriptedPlayer {
public:
    struct Result {
        std::string end;  // "win", "fail", or empty: the level was stuck
        int ends = 0;     // how many times its end was told
        int score = 0;
        int shots = 0;  // that the player made
        int left = 0;   // balls that were left at the moment of the win
        int bare = 0;   // the score without what they bring
        int frames = 0;
        bool won() const { return end == game::LevelCompleteType::WIN; }
    };

    explicit ScriptedPlayer(GameScreen& screen) : screen_(screen) {
        hear(game::GameNotifications::LEVEL_COMPLETE, [this](const platform::Notification& told) {
            const auto* end = told.body<game::LevelCompleteVO>();
            result_.end = end->iCompleteType;
            result_.score = end->iResultScore;
            if (result_.left == 0) result_.bare = result_.score;
            ++result_.ends;
        });
        hear(game::InGameNotifications::START_FOUNTAIN, [this](auto&) {
            result_.left = room_.game()->ammo();
            result_.bare = room_.counters().score().current();
        });
        hear(game::InGameNotifications::GAME_FAIL, [this](auto&) {
            if (isAsked()) return;
            const bool more = bought_ < purchases;
            answers_.push_back(more ? game::InGameNotifications::SESSION_CONTINUE
                                    : game::InGameNotifications::SESSION_COMPLETE);
            for (int i = 0; more && i < 5; ++i) {
                screen_.facade.send(game::InGameNotifications::ADD_BUBBLE,
                                    platform::make<game::AddBubbleVO>());
            }
            bought_ += more;
        });
        for (const auto text :
             {game::InGameNotifications::SHOW_BIG_TEXT, game::InGameNotifications::HAPPY_ENEMY})
            hear(text,
                 [this](auto&) { answers_.push_back(game::InGameNotifications::EXCLAMATION_COMPLETE); });
    }
    ~ScriptedPlayer() {
        for (const auto& [name, listener] : heard_) screen_.facade.removeListener(name, listener);
    }

    Manner manner;
    /// How often it buys five more balls in a level that it would lose.
    int purchases = 0;
    /// The notifications of the boosters with which it begins each level.
    std::vector<std::string_view> boosters;
    /// The share of its shots that are fireballs and frogs.
    double boosterShots = 0;

    /// Plays the level that runs in the room, to its end, the window that offers more balls, or so many
    /// minutes.
    Result play(int minutes = 20) {
        result_ = {};
        bought_ = 0;
        while (!mayShoot() && result_.ends == 0 && result_.frames < 3600) wait(1);
        for (const std::string_view booster : boosters) screen_.facade.send(booster);
        while (result_.ends == 0 && !isAsked() && result_.frames < minutes * 3600) {
            if (mayShoot()) {
                // Meanwhile a wheel comes to rest, and the raven to his next nest.
                wait(static_cast<int>(manner.thinking * 60));
                if (!mayShoot()) continue;
                if (boosterShots > 0 && platform::Random::unit() < boosterShots) {
                    const int ball =
                        platform::Random::below(2) == 0 ? game::BubbleType::TURTLE : game::BubbleType::FROG;
                    screen_.facade.send(game::InGameNotifications::ADD_BUBBLE,
                                        platform::make<game::AddBubbleVO>(ball, "undefined", false));
                }
                shoot();
                wait(12);
            } else {
                wait(4);
            }
        }
        result_.shots = room_.counters().shots;
        return result_;
    }
    Result play(const platform::Ref<tarvex::HexLevelDefinition>& design, std::uint64_t seed,
                const std::string& alias = "test") {
        platform::Random::seed(seed);
        room_.begin(design, alias);
        return play();
    }

protected:
    using Item = tarvex::GridItemComponent;
    using Listener = platform::Callback<const platform::Notification&>;

    /// A cell that a shot can reach.
    struct Place {
        tarvex::GridCell cell;
        double from, to;  // the aims that lead there
        int bounces;
    };
    struct Choice {
        double angle = -std::numbers::pi / 2, worth = -1e9;
        bool match = false;
    };

    template <class F>
    void hear(std::string_view name, F&& answer) {
        heard_.emplace_back(name, Listener::unowned(std::forward<F>(answer)));
        screen_.facade.addListener(name, heard_.back().second);
    }
    void wait(int frames) {
        for (int i = 0; i < frames; ++i) {
            screen_.run(1);
            ++result_.frames;
            const auto answers = std::exchange(answers_, {});
            if (screen_.facade.view.has<game::InGameGUI>()) continue;  // the panels answer
            for (const std::string_view answer : answers) screen_.facade.send(answer);
        }
    }

    bool isAsked() const { return screen_.facade.view.has<game::OutOfBubblesMediator>(); }
    bool mayShoot() const {
        game::Game* game = room_.game();
        return room_.room()->active() && game->cannon() && room_.ready() && game->ammo() > 0 &&
               !room_.room()->paused() && game->bulletsProcess()->bulletsCount() == 0 &&
               !game->getProcess<game::SlingshotProcess>()->fountain();
    }

    /// Before each shot: all places that it can reach.
    virtual void consider(const std::vector<Place>&) {}

    void shoot() {
        const std::vector<Place> places = look();
        consider(places);
        tarvex::Entity *now = room_.cannon()->target(), *next = room_.cannon()->next();
        Choice choice = choose(places, colorOf(now));
        const Choice other = next ? choose(places, colorOf(next)) : Choice{};
        // A beginner seldom thinks of the other ball, and only when his own is of no use.
        const bool better = manner.foresight > 0 ? other.worth > choice.worth + 0.5
                                                 : other.match && !choice.match && chance(0.6);
        if (next && isPlain(now) && better) {
            const platform::DisplayObject& basket = room_.game()->graphics()->child("swapTouchZone");
            const platform::Rect area = basket.bounds();
            screen_.tap(
                room_.game()->graphics()->localToGlobal({area.x + area.width / 2, area.y + area.height / 2}));
            wait(2);
            choice = other;
        }
        if (chance(manner.blind)) choice.angle = -std::numbers::pi / 2 + platform::Random::between(-0.9, 0.9);
        screen_.tap(touchFor(choice.angle + platform::Random::between(-manner.tremor, manner.tremor)));
        result_.frames += 3;
    }

    /// Where to touch the stage for this aim: as far out as no other place is in the way.
    platform::Point touchFor(double angle) const {
        auto& room = *room_.game()->graphics();
        const platform::Point pivot = room.child("slingshot").localToGlobal({});
        platform::Point place;
        for (const double away : {420, 300, 220, 160, 120, 90}) {
            place = pivot + platform::Point{std::cos(angle), std::sin(angle)} * away;
            const platform::Point inRoom = room.globalToLocal(place);
            const bool taken = std::ranges::any_of(
                std::array{"swapTouchZone", "notFireZoneTop", "notFireZoneBot"},
                [&](const char* zone) { return room.child(zone).bounds().contains(inRoom); });
            const bool underPanel = !room.contains(platform::Renderer::current()->stage()->hitTest(place));
            if (!taken && !underPanel && place.x > 5 && place.x < 645) break;
        }
        return place;
    }

    static bool isPlain(const tarvex::Entity* ball) {
        return ball->get<tarvex::BubbleVarsComponent>()->type == game::BubbleType::SIMPLE;
    }

    static bool chance(double part) { return part > 0 && platform::Random::unit() < part; }
    static int colorOf(const tarvex::Entity* ball) {
        return ball ? ball->get<tarvex::BubbleVarsComponent>()->color : -1;
    }

    /// Every cell that a shot can reach, each with its widest aim: its middle is the safest way there.
    std::vector<Place> look() const {
        const platform::Value& limits = room_.game()->config()["cannon"];
        constexpr double step = 0.012;
        std::vector<Place> places;
        std::map<std::pair<int, int>, std::size_t> widest;
        for (double angle = limits.number("leftLimit") + step; angle < limits.number("rightLimit");) {
            int bounces = 0;
            const auto cell = landing(angle, bounces);
            double last = angle;
            for (int same = bounces; last + step < limits.number("rightLimit"); last += step) {
                if (landing(last + step, same) != cell || same != bounces) break;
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

    /// The cell to which a shot flies, and how many walls it touches on its way.
    std::optional<tarvex::GridCell> landing(double angle, int& bounces) const {
        using tarvex::PhysicsGroups;
        game::Game* game = room_.game();
        constexpr platform::PhysicsFilter shot{
            PhysicsGroups::BULLETS,
            ~(PhysicsGroups::BULLETS | PhysicsGroups::AIM_GUIDE | PhysicsGroups::FALLING)};
        const double radius = game->bulletsProcess()->bulletRadius;
        platform::Point at = startOf(angle), way{std::cos(angle), std::sin(angle)};
        for (bounces = 0; bounces <= 3; ++bounces) {
            const auto hit = game->physicWorld()->space()->sweep(at, way * 2500, radius, shot);
            if (!hit) return {};
            at = hit->centre;
            const auto* touched = tarvex::PhysicsProcess::entityOf(*hit->body);
            if (const auto* member = touched ? touched->get<Item>() : nullptr) return freeCell(member, at);
            way = way - hit->normal * (2 * dot(way, hit->normal));
            if (way.y > 0.5) return {};
        }
        return {};
    }
    platform::Point startOf(double angle) const {
        const auto* sling = room_.sling();
        const auto& rope = room_.game()->graphics()->child<tarvex::Composition2D>("slingshot").child("rope");
        const platform::Point pivot = rope.matrixTo(room_.game()->graphics())({});
        const platform::Point arm = platform::Point{sling->sourceX(), sling->sourceY()} - pivot;
        const double turn = angle - sling->rotation(), c = std::cos(turn), s = std::sin(turn);
        return pivot + platform::Point{arm.x * c - arm.y * s, arm.x * s + arm.y * c};
    }
    /// The free neighbour of a touched ball that lies nearest.
    std::optional<tarvex::GridCell> freeCell(const Item* member, platform::Point at) const {
        const auto* grid = room_.grid();
        std::optional<tarvex::GridCell> nearest;
        double least = 1e9;
        for (int side = 0; side < 6; ++side) {
            const tarvex::GridCell cell = grid->neighborPositionOf(member->line(), member->order(), side);
            if (!grid->isValidPosition(cell.line, cell.order) || grid->existItem(cell.line, cell.order))
                continue;
            const platform::Point centre =
                room_.game()->gridProcess()->getPosition(grid, cell.line, cell.order) +
                platform::Point{0, grid->viewOffsetY()};
            const double away = distance(centre, at);
            if (away < least) {
                least = away;
                nearest = cell;
            }
        }
        return nearest;
    }

    Choice choose(const std::vector<Place>& places, int color) const {
        Choice best;
        for (const Place& place : places) {
            if (place.bounces > manner.bounces) continue;
            const auto [worth, match] = worthOf(place.cell, color);
            double wish = worth;
            // Who sees nothing fall takes the nearest match.
            if (manner.foresight == 0) wish = match ? 100 + place.cell.line * 5 + worth * 0.1 : worth;
            if (manner.taste > 0) wish *= 1 - manner.taste * platform::Random::unit();
            // A narrow gap is a risk for an unsteady hand, and a bank shot for nearly everybody.
            const double room = place.to - place.from + 0.012;
            wish *= std::min(1.0, 0.35 + 0.65 * room / (manner.tremor * 2 + 0.01));
            wish *= 1 - manner.caution * place.bounces;
            if (wish > best.worth) best = {(place.from + place.to) / 2, wish, match};
        }
        return best;
    }

    /// What a ball of this colour would bring in this cell: balls that burst and fall, and above all those
    /// that the level asks for. And whether anything would burst at all.
    std::pair<double, bool> worthOf(tarvex::GridCell cell, int color) const {
        const auto* grid = room_.grid();
        std::set<const Item*> group;
        std::vector<const Item*> open, struck;
        double worth = 0;
        bool match = false;
        for (int side = 0; side < 6; ++side) {
            const Item* beside = grid->neighborOf(cell.line, cell.order, side);
            if (!beside) continue;
            open.push_back(beside);
            if (isStruck(beside)) struck.push_back(beside);
            // The raven's bubble bears his colour, and bursts by one ball beside it.
            const bool raven =
                grid->mode() == tarvex::LevelMode::HIT && beside->owner()->has<tarvex::GroupItemComponent>();
            if (raven && color >= 0 && beside->color() >= 0 && beside->color() % 100 == color) {
                worth += 60;
                match = true;
            }
        }
        while (!open.empty()) {
            const Item* item = open.back();
            open.pop_back();
            if (!item || item->color() != color || color < 0 || !item->matchable() ||
                !group.insert(item).second)
                continue;
            open.insert(open.end(), item->links().begin(), item->links().end());
        }
        std::set<const Item*> gone;
        if (group.size() >= 2) gone = group;
        worth += strike(struck, gone);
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
            worth += (1 + goalOf(item)) * (gone.contains(item) ? 1 : manner.foresight);
        });
        return {worth, true};
    }

    /// Does any shot beside it set it off, or wake it so that it leaves?
    static bool isStruck(const Item* item) {
        using game::BubbleType;
        return item->type() == BubbleType::FISH_HEDGEHOG || item->type() == BubbleType::LINE_BLAST ||
               item->type() == BubbleType::MILL || item->type() == BubbleType::BEE;
    }
    /// Adds to `gone` what these balls take with them when they are set off; answers what they give.
    double strike(std::vector<const Item*> struck, std::set<const Item*>& gone) const {
        using game::BubbleType;
        double gift = 0;
        while (!struck.empty()) {
            const Item* item = struck.back();
            struck.pop_back();
            if (!gone.insert(item).second) continue;
            const auto take = [&](const Item* other) {
                if (!other || other->owner()->has<tarvex::RoofBobbleComponent>()) return;
                if (isStruck(other) && other->type() != BubbleType::MILL)
                    struck.push_back(other);
                else
                    gone.insert(other);
            };
            if (item->type() == BubbleType::FISH_HEDGEHOG)
                for (const Item* other : item->links()) take(other);
            if (item->type() == BubbleType::LINE_BLAST) room_.grid()->forEachLine(item->line(), take);
            if (item->type() == BubbleType::MILL) gift += 8;
        }
        return gift;
    }
    /// How much the level's goal wants this ball to go.
    double goalOf(const Item* item) const {
        const std::string& mode = room_.grid()->mode();
        if (mode == tarvex::LevelMode::CLASSIC) return item->line() == 0 ? 4 : 0;
        if (mode == tarvex::LevelMode::SAVE) return item->owner()->has<tarvex::GroupItemComponent>() ? 6 : 0;
        if (mode == tarvex::LevelMode::WHEEL) {
            const auto* hub = room_.grid()->wheelPivot() ? room_.grid()->wheelPivot()->get<Item>() : nullptr;
            return hub && hub->isNeighbor(item->line(), item->order()) ? 5 : 0;
        }
        return 0;
    }

    GameScreen& screen_;
    RoomInsides room_;
    Result result_;
    int bought_ = 0;
    std::vector<std::string_view> answers_;
    std::vector<std::pair<std::string_view, Listener>> heard_;
};
