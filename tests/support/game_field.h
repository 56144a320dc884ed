/*
 * Runs levels of the real game mechanics without a screen and lets a test put balls where it wants
 * them. A `GameField` seeds chance, resets the game and builds the level; `run` then moves clock
 * and game together. `shoot` puts a ball straight beside a cell and joins it through `land`, with
 * no flight, while `shootUp` fires the cannon and waits for the ball. What came of it is read from
 * `picture`, `events` and `counted`.
 */
#pragma once

#include <doctest/doctest.h>

#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "game/dataBase/quests/quest.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/settings.h"
#include "platform/app/files.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "platform/core/value.h"
#include "support/level_picture.h"

/// The settings of the mechanics as players get them.
inline const platform::Value& mechanicsSettings() {
    // Read and checked once, at the first call; all later levels share this value.
    static const platform::Value settings = [] {
        platform::Files::setContentFolder({});
        const auto bytes =
            platform::Files::read(platform::Files::contentFolder() / "settings/mechanics.json").value();
        return game::checkedMechanics(
            platform::parseJson({reinterpret_cast<const char*>(bytes.data()), bytes.size()}));
    }();
    return settings;
}

/// Lets a new ball touch one beside this cell, and join the grid there.
inline tarvex::Entity* land(game::Game& game, tarvex::GridComponent* grid, tarvex::GridCell cell, int color,
                            int type = 1) {
    using namespace tarvex;
    // Takes the first of the six sides with a ball on it. A cell without neighbours fails the test
    // here, since there would be nothing to join to.
    const GridItemComponent* touched = nullptr;
    for (int side = 0; side < 6 && !touched; ++side) touched = grid->neighborOf(cell.line, cell.order, side);
    REQUIRE(touched);
    Entity* shot = game.spawn();
    game.getProcess<BubblesProcess>()->mutate(shot);
    shot->add<BubbleVarsComponent>(color, type);
    game.bubbleSettings(shot);
    // The grid's coordinates serve only for the step between the two cells, which is then added to
    // where the touched ball is now. With the cell at (130, 100), the neighbour at (100, 50) and
    // its ball at (100, 80), the shot goes to (130, 130).
    const platform::Point way = game.gridProcess()->getPosition(grid, cell.line, cell.order) -
                                platform::Point{touched->coordinateX, touched->coordinateY};
    shot->get<TransformComponent>()->setPoint(touched->owner()->get<TransformComponent>()->getPoint() + way);
    game.bulletsProcess()->mutate(shot);
    const auto collision = make<CollisionComponent>();
    collision->bullet = shot;
    collision->member = touched->owner();
    // The shot may be gone after the join. A weak reference notices it, and the caller gets null.
    const platform::Weak<Entity> flying(shot);
    if (game.gridProcess()->join(collision) && flying) shot->remove<BulletComponent>();
    return flying.get();
}

/// A whole level of the game without a screen.
struct GameField {
    using Picture = LevelPicture;

    platform::Ref<game::Game> game;
    tarvex::GridComponent* grid = nullptr;
    std::map<std::string, int> events;   // how often each has come that a test listens to
    std::map<std::string, int> counted;  // what the quests have been told

    explicit GameField(const Picture& picture, const std::vector<std::string_view>& heard = {},
                       std::uint64_t seed = 1)
        : game(platform::make<game::Game>(platform::make<tarvex::BasePainter>(), mechanicsSettings())) {
        platform::Random::seed(seed);
        game->reset();  // as the room does before each level, also the first
        build(picture, heard);
    }
    explicit GameField(std::string_view rows) : GameField(Picture{std::string(rows)}) {}
    ~GameField() { game->dispose(); }

    void build(const Picture& picture, const std::vector<std::string_view>& heard = {}) {
        const auto definition = platform::make<tarvex::HexLevelDefinition>("test", picture.level());
        definition->setBubbleRadius(mechanicsSettings()["bubble"].number("radius"));
        definition->setBubblesGap(mechanicsSettings()["bubble"].number("gap"));
        // The room has none of its views, and says so.
        const auto former = platform::Log::redirect([](auto...) {});
        game->setGraphics(platform::make<tarvex::Composition2D>());
        game->prepareRoom({0, 0, 638, 929});
        game->applyConfigurations();
        // Before the level is built, so that events of the building count too.
        for (const std::string_view name : heard) listen(name);
        grid = game->buildLevel(*definition);
        platform::Log::redirect(former);
        counted.clear();
        // One proxy serves the whole program, so the field that was built last hears the quests.
        game::Quest::iDQProxy = {game.get(), [this](std::string_view key, double value) {
                                     counted[std::string(key)] += static_cast<int>(value);
                                 }};
        run(1);
    }
    void listen(std::string_view name) {
        // Keeps its own copy of the name, because the caller's text may be gone when the event
        // comes.
        game->addListener(name, tarvex::EventBus::Listener::unowned(
                                    [this, name = std::string(name)](tarvex::Entity*) { ++events[name]; }));
    }

    void run(int frames) {
        for (int i = 0; i < frames; ++i) {
            platform::Clock::advance(platform::Clock::stepMs);
            game->update();
        }
    }

    tarvex::Entity* ball(int line, int order) const {
        const auto* item = grid->getItem(line, order);
        return item ? item->owner() : nullptr;
    }
    tarvex::Entity* shoot(int line, int order, int color, int type = 1) {
        return land(*game, grid, {line, order}, color, type);
    }

    /// Shoots a ball through the room: from below this place of the top line, straight up.
    void shootUp(int order, int color, int type = 1) {
        game->addBubble(type);
        auto* gun = game->cannon()->get<tarvex::CannonComponent>();
        gun->target()->get<tarvex::BubbleVarsComponent>()->color = color;
        gun->start = {game->gridProcess()->getPosition(grid, 0, order).x, 800};
        gun->direction = {0, -1};
        gun->power = 1000;
        gun->fire = true;
        // Fires now, so that the loop finds the bullet instead of ending on an empty room.
        game->getProcess<tarvex::CannonsProcess>()->callFireImmediately();
        for (int i = 0; i < 600 && game->bulletsProcess()->bulletsCount() > 0; ++i) run(1);
    }

    /// The grid as a picture, in the form it was drawn.
    std::string picture() const {
        std::string text;
        for (int line = 0; line < grid->linesCount(); ++line) {
            text += line % 2 != 0 ? " " : "";
            for (int order = 0; order < grid->maxLineLength() - line % 2; ++order) {
                text += cellText(grid->getItem(line, order)) + " ";
            }
            while (text.ends_with(". ")) text.resize(text.size() - 2);
            // Empty cells at the end are dropped with their spaces: "1 . 2 . . " becomes "1 . 2",
            // and a line with no balls becomes an empty one.
            if (text.ends_with(' ')) text.pop_back();
            text += '\n';
        }
        return text;
    }
    static std::string cellText(const tarvex::GridItemComponent* item) {
        if (!item) return ".";
        // Type 1 is left unsaid: colour 3 gives "3". Type 5 with colour 2 and a modifier "ice"
        // gives "t5c2+ice"; with colour -1 and no modifier just "t5". Type 1 with colour -1 still
        // gives "-1", so that no cell is blank.
        std::string cell = item->type() == 1 ? "" : "t" + std::to_string(item->type());
        if (item->color() >= 0 || cell.empty())
            cell += (cell.empty() ? "" : "c") + std::to_string(item->color());
        for (const std::string& modifier : *item->modifiers()) cell += "+" + modifier;
        return cell;
    }
};
