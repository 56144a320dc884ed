/*
 * Keeps the colours handed to the player in step with the board. Each finished colour count first
 * lets the scenario recolour one hidden ball, and then removes from the mix the colours that are
 * neither on the board nor in flight. A scenario maps the percentage of ammunition spent to three
 * chances; draw() picks a row and a group, and groupOf() turns the group into colour names. seen_
 * holds the counts last acted upon, and groupOf() relies on it being up to date.
 */
#include "game/mechanics/colors_monitor.h"

#include <algorithm>
#include <cmath>

#include "game/mechanics/slingshot.h"
#include "platform/core/clock.h"

namespace game {

using platform::Random;
using tarvex::BubbleVarsComponent;
using tarvex::CannonComponent;
using tarvex::Entity;
using tarvex::GridComponent;

namespace {

constexpr int noColor = -1;
constexpr int longestRun = 5;  // equal colours that the wish may give one after the other

}  // namespace

struct UpdateGameScenarioCommand final : UpdateCommand<GameScenarioProxy> {};

void GameScenarioProxy::onRegister() { onTransfer<UpdateGameScenarioCommand>(); }

void GameScenarioProxy::updateData(const platform::Value& data) {
    const platform::Value& rows = data[GAME_SCENARIO];
    // Data without a list leaves the former scenario in place, while a list, even an empty one,
    // replaces it whole.
    if (!rows.isList()) return;
    scenario.clear();
    for (const platform::Value& row : rows.items()) {
        const std::array chances{row.number("s1"), row.number("s2"), row.number("s3")};
        // The rate becomes a key of an ordered map, which a NaN would upset. Of two rows with the
        // same rate the later one stays.
        const bool sound = row["rate"].isNumber() && std::isfinite(row.number("rate")) &&
                           std::ranges::all_of(chances, [](double each) { return each >= 0; });
        if (sound) scenario[row.number("rate")] = chances;
    }
}

void ColorsMonitorProcess::start() {
    seen_.clear();
    // This equals neither a colour index nor noColor, so the first draw begins a new run.
    lastDrawn_ = -2;
    sameDrawn_ = 0;
    gameOf(*this)->addListener(tarvex::EngineEvents::COLORS_COLLECTION_COMPLETE,
                               {this, &ColorsMonitorProcess::onCounted});
}

void ColorsMonitorProcess::onCounted(Entity* entity) {
    Game* game = gameOf(*this);
    if (!game->cannon() || game->colors()->count() <= 1) return;
    // The feast after a win keeps its colours, though the board gets empty.
    if (!game->control()) return;
    const tarvex::Ref<GridComponent> grid = entity->get<GridComponent>();
    if (!game->scenario.empty()) applyScenario(*grid);
    for (const std::string& color : game->colors()->getMixedColors()) {
        // The last colour stays, whatever is left on the board.
        if (game->colors()->count() <= 1) return;
        if (gone(*grid, color)) takeOut(color);
    }
}

// None on the board is not enough: a ball of that colour still in flight may land and bring it
// back.
bool ColorsMonitorProcess::gone(const GridComponent& grid, const std::string& color) const {
    Game* game = gameOf(*this);
    if (grid.getColorCount(color) != 0) return false;
    const int index = game->colors()->getColorIndex(color);
    bool flies = false;
    game->bulletsProcess()->forEach([&](Entity* ball, tarvex::BulletComponent*) {
        const auto* vars = ball->get<BubbleVarsComponent>();
        flies = flies || (vars && vars->color == index);
    });
    return !flies;
}

void ColorsMonitorProcess::takeOut(const std::string& color) {
    Game* game = gameOf(*this);
    const int index = game->colors()->getColorIndex(color);
    const tarvex::Weak<Entity> cannon(game->cannon());
    // The colour leaves the mix first, so the random picks below cannot bring it back.
    game->colors()->removeColorFromMixed(color);
    const auto* queue = cannon->get<CannonComponent>();
    for (Entity* ball : {queue->target(), queue->next()}) {
        if (ball && ball->get<BubbleVarsComponent>()->color == index) {
            recolor(ball, game->colors()->getColorIndex(game->colors()->getRandomColor()));
        }
    }
    game->getProcess<tarvex::CannonsProcess>()->remixColorsIn(cannon.get(), 2);
    game->getProcess<SlingshotProcess>()->chargeTargetIn(cannon.get());
    game->dispatch(MechanicsEvents::COLOR_REMOVED);
}

void ColorsMonitorProcess::recolor(Entity* ball, int color) const {
    ball->get<BubbleVarsComponent>()->color = color;
    gameOf(*this)->dispatch(tarvex::EngineEvents::ON_BUBBLE_GENERATION, ball);
}

// ---- The server's wish ----

void ColorsMonitorProcess::applyScenario(const GridComponent& grid) {
    // If red 5 and blue 3 were seen last time and are found again, nothing is drawn; red 4 would
    // go on.
    if (std::ranges::all_of(grid.visibleColorsData(), [this](const auto& color) {
            const auto former = seen_.find(color.first);
            return former != seen_.end() && former->second == color.second;
        })) {
        return;
    }
    // Stored before draw(), which groups colours by these counts. It also stays when no ball can
    // be recoloured below, so the same board is not tried twice.
    seen_ = grid.visibleColorsData();
    Game* game = gameOf(*this);
    const auto* cannon = game->cannon()->get<CannonComponent>();
    // Places count from 0: normally two balls are in the player's sight, and three while he may
    // swap three.
    Entity* hidden = cannon->getBubbleAt(cannon->swapBubblesBoosterActive ? 3 : 2);
    if (!hidden || hidden->get<BubbleVarsComponent>()->color < 0) return;
    const int given = game->getProcess<tarvex::CannonsProcess>()->defaultAmmo;
    // With 40 balls given and 30 left, 25 percent are spent. Extra balls can push this below zero,
    // which simply selects the first row.
    int color = given > 0 ? draw(100 - 100.0 * cannon->ammo / given) : noColor;
    if (color == noColor) color = game->colors()->getColorIndex(game->colors()->getRandomColor());
    if (color != hidden->get<BubbleVarsComponent>()->color) recolor(hidden, color);
}

int ColorsMonitorProcess::draw(double spent) {
    const Game* game = gameOf(*this);
    // Takes the first rate not below the share spent: of rows 20, 50 and 100, a share of 25 gets
    // row 50. Beyond the last row the caller falls back on a random colour.
    const auto row = game->scenario.lower_bound(spent);
    if (row == game->scenario.end()) return noColor;
    const double lot = Random::between(0, 100);
    std::size_t kind = 0;
    double sum = 0;
    for (std::size_t i = 0; i < row->second.size(); ++i) {
        // Chances add up until they reach the lot: with 60, 30, 10 and a lot of 75 the sums are 60
        // and 90, so kind 1 wins. If they never reach it, kind 0 stays.
        sum += row->second[i];
        if (sum >= lot) {
            kind = i;
            break;
        }
    }
    const Colors group = groupOf(kind);
    int color = group.empty()
                    ? noColor
                    : game->colors()->getColorIndex(
                          group[static_cast<std::size_t>(Random::below(static_cast<int>(group.size())))]);
    if (color == lastDrawn_) {
        // The sixth equal draw in a row becomes noColor, so the caller picks at random and the run
        // starts afresh.
        if (++sameDrawn_ > longestRun) color = noColor;
    }
    if (color != lastDrawn_) {
        lastDrawn_ = color;
        sameDrawn_ = 1;
    }
    return color;
}

/// The colours that the board shows most (0), middling (1) or least (2).
ColorsMonitorProcess::Colors ColorsMonitorProcess::groupOf(std::size_t kind) const {
    Colors names;
    int highest = 0, lowest = 1'000'000;
    for (const std::string& color : gameOf(*this)->colors()->getMixedColors()) {
        // A mixed colour that is not visible counts as 0 and so lowers the bottom limit, though
        // only names in seen_ can be returned.
        const auto found = seen_.find(color);
        const int count = found == seen_.end() ? 0 : found->second;
        highest = std::max(highest, count);
        lowest = std::min(lowest, count);
    }
    for (const auto& [color, count] : seen_) {
        if (color == "undefined" || color == "null") continue;
        const bool wanted = kind == 0   ? count == highest
                            : kind == 2 ? count == lowest
                                        : count > lowest && count < highest;
        if (wanted) names.push_back(color);
    }
    // With counts 9 and 2 nothing lies between, so middling falls back on the most shown. Other
    // empty groups stay empty and lead to noColor.
    return names.empty() && kind == 1 ? groupOf(0) : names;
}

}  // namespace game
