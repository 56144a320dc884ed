/*
 * Plays random levels to check two promises: a ball joins the cell to which the aim line leads,
 * and equal seeds give equal games. The first is checked by following the line through the physics
 * space with cellOfLine, shooting at the same angle, and comparing that cell with the one
 * announced on BUBBLE_JOIN_TO_GRID. The second compares hashes of the field after playThrough. All
 * randomness comes from seeds, so a failing round can be repeated.
 */
#include <doctest/doctest.h>

#include "support/field.h"

using namespace tarvex;
using platform::Random;

namespace {

LevelPicture randomLevel() {
    LevelPicture level;
    const int lines = 3 + Random::below(9);
    const double density = Random::between(0.35, 1);
    for (int line = 0; line < lines; ++line) {
        for (int order = 0; order < Field::cells - line % 2; ++order) {
            level.rows +=
                line == 0 || Random::unit() < density ? std::to_string(Random::below(5)) + " " : ". ";
        }
        level.rows += "\n";
    }
    return level;
}

// Follows the aim line past its visible end, and answers the cell to which it leads.
std::optional<GridCell> cellOfLine(const Field& field, double angle) {
    // Sweeping a circle as wide as the bullet makes the path touch what the ball itself would
    // touch, not what a thin ray would.
    const double radius = field.engine->bulletsProcess()->bulletRadius;
    const PhysicsSpace& space = *field.engine->physicWorld()->space();
    Point from{Field::width / 2, Field::height - 100}, way = Point{std::cos(angle), std::sin(angle)} * 20000;
    for (int leg = 0; leg < 200; ++leg) {
        const auto hit = space.sweep(from, way, radius, AimProcess::filter);
        // Without a hit there is no cell to expect, and landShots passes over the angle.
        if (!hit) return {};
        const Entity* touched = PhysicsProcess::entityOf(*hit->body);
        if (const auto* item = touched->get<GridItemComponent>()) {
            // The free cell next to the touched ball whose centre is nearest.
            std::optional<GridCell> nearest;
            double best = 1e9;
            for (int i = 0; i < 6; ++i) {
                const GridCell cell = field.grid->neighborPositionOf(item->line(), item->order(), i);
                if (!field.grid->isValidPosition(cell.line, cell.order) ||
                    field.grid->existItem(cell.line, cell.order))
                    continue;
                // The sweep answers in the coordinates of the space, so the grid's own centre is
                // shifted by its view offset before the two are compared.
                const Point centre =
                    field.grid->cellCentre(cell.line, cell.order) + Point{0, field.grid->viewOffsetY()};
                if (distance(centre, hit->centre) < best) {
                    best = distance(centre, hit->centre);
                    nearest = cell;
                }
            }
            return nearest;
        }
        from = hit->centre;
        // Mirrors the way at a wall: (-3, -4) at the normal (1, 0) becomes (3, -4). The length is
        // kept, so each leg is long enough to cross the field.
        way -= hit->normal * (2 * dot(way, hit->normal));
    }
    return {};
}

void landShots(int shots) {
    int landed = 0, elsewhere = 0;
    // The total is looked at only between fields, so up to nine shots more than asked may be made.
    // Angles without a cell are not counted.
    for (int round = 0; landed + elsewhere < shots; ++round) {
        Random::seed(static_cast<std::uint64_t>(round));
        Field field(randomLevel(), static_cast<std::uint64_t>(round));
        std::optional<GridCell> joined;
        field.engine->addListener(EngineEvents::BUBBLE_JOIN_TO_GRID,
                                  Callback<Entity*>::unowned([&](Entity* ball) {
                                      const auto* item = ball->get<GridItemComponent>();
                                      joined = GridCell{item->line(), item->order()};
                                  }));
        for (int i = 0; i < 10; ++i) {
            field.run(300);  // until the field is at rest
            // Negative angles point up, as y grows downwards.
            const double angle = Random::between(-3.0, -0.14);
            const auto cell = cellOfLine(field, angle);
            if (!cell) continue;
            // Without the reset a ball that joins nothing would be judged by the cell of the shot
            // before. Left empty, it counts as elsewhere.
            joined.reset();
            field.shoot(angle);
            ++(joined == cell ? landed : elsewhere);
        }
    }
    CAPTURE(landed);
    // Whole division: 300 shots allow no miss, 10000 allow ten.
    CHECK(elsewhere <= shots / 1000);
}

// A game of 3,000 frames: what the field comes to.
std::uint64_t playThrough(std::uint64_t seed) {
    // Seeded before the level is drawn, because the level and the angles both come from this
    // generator.
    Random::seed(seed);
    Field field(randomLevel(), seed);
    for (int frame = 0; frame < 3000; ++frame) {
        if (frame % 60 == 0) {
            auto* cannon = field.cannon->get<CannonComponent>();
            const double angle = Random::between(-2.9, -0.24);
            cannon->direction = {std::cos(angle), std::sin(angle)};
            // Fire asked of an empty cannon would wait for the next ball, so it is asked for only
            // with ammo left.
            cannon->fire = cannon->ammo > 0;
        }
        field.run(1);
    }
    return field.hash();
}

}  // namespace

TEST_CASE("the same level, seed and shots give the same field") {
    for (const std::uint64_t seed : {1, 2, 3}) CHECK(playThrough(seed) == playThrough(seed));
    // Guards against a hash that does not depend on the field.
    CHECK(playThrough(1) != playThrough(2));
}

TEST_CASE("a shot lands where the line points") { landShots(300); }

TEST_SUITE("long") {
    TEST_CASE("ten thousand shots land where the line points") { landShots(10000); }

    // The same in every build; the numbers change when the rules do.
    TEST_CASE("a field comes to the same in release and debug builds") {
        CHECK(playThrough(1) == 15895296731254640250ULL);
        CHECK(playThrough(2) == 3288192262578672760ULL);
    }
}
