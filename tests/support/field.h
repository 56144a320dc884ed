/*
 * Builds a level on the engine alone, fires balls into it and gives the outcome as text or as a
 * number. The constructor seeds chance and builds the level; after that time moves through `run`,
 * one fixed step and one update per frame, and `shoot` goes through it too. `picture` shows just
 * the grid, while `hash` also takes in the moving bodies.
 */
#pragma once

#include <cmath>
#include <string>
#include <vector>

#include "platform/core/clock.h"
#include "support/level_picture.h"
#include "tarvex/bbshot/aim_and_shoot.h"

/// A level of the bare engine, without a screen. A shot is an angle: -π/2 is straight up.
struct Field {
    static constexpr double width = 650, height = 1000, radius = 29, gap = 0.5;
    static constexpr int cells = 11;

    platform::Ref<tarvex::AimAndShoot> engine;
    tarvex::Entity* cannon = nullptr;
    tarvex::GridComponent* grid = nullptr;

    // An engine handed in belongs to the field from then on: the destructor disposes of it.
    explicit Field(const LevelPicture& picture, std::uint64_t seed = 1,
                   platform::Ref<tarvex::AimAndShoot> core =
                       platform::make<tarvex::AimAndShoot>(platform::make<tarvex::BasePainter>()))
        : engine(std::move(core)) {
        // Before the build, so that a level which draws on chance comes out the same for the same
        // seed.
        platform::Random::seed(seed);
        build(picture);
    }
    ~Field() { engine->dispose(); }

    void build(const LevelPicture& picture) {
        engine->prepareRoom({0, 0, width, height});
        engine->getProcess<tarvex::BubblesProcess>()->radius = radius;
        engine->getProcess<tarvex::SimilarColorsProcess>()->setMinimumSimilarBubbles(3);
        engine->gridProcess()->setMaxLineLength(cells);
        auto* bullets = engine->bulletsProcess();
        bullets->bulletRadius = 22;
        bullets->bulletElasticity = 1;
        const auto definition = platform::make<tarvex::HexLevelDefinition>("test", picture.level());
        definition->setBubbleRadius(radius);
        definition->setBubblesGap(gap);
        definition->roofYOffset = 20;
        grid = engine->buildLevel(*definition, true);
        cannon = engine->spawn();
        auto* component = engine->addCannon(cannon);
        component->start = {width / 2, height - 100};
        engine->getProcess<tarvex::AimProcess>()->mutate(cannon)->setStart(width / 2, height - 100);
        run(1);
    }

    void run(int frames) {
        for (int i = 0; i < frames; ++i) {
            platform::Clock::advance(platform::Clock::stepMs);
            engine->update();
        }
    }

    /// Shoots a ball of this colour (-1: as it comes) and lets it fly to its end.
    void shoot(double angle, int color = -1) {
        auto* gun = cannon->get<tarvex::CannonComponent>();
        if (color >= 0) gun->target()->get<tarvex::BubbleVarsComponent>()->color = color;
        // The y axis points down: -π/2 gives about (0, -1), away from a cannon that stands at y =
        // 900.
        gun->direction = {std::cos(angle), std::sin(angle)};
        gun->fire = true;
        // The flag is only a wish. Without this frame the loop would find no bullet yet and end at
        // once.
        run(1);
        // The limit ends the wait for a ball that never settles.
        for (int i = 0; i < 3000 && engine->bulletsProcess()->bulletsCount() > 0; ++i) run(1);
    }

    /// The grid as a picture, in the form it was drawn.
    std::string picture() const {
        std::string text;
        for (int line = 0; line < grid->linesCount(); ++line) {
            // Odd lines have one cell less, 10 instead of 11, and start one space further in.
            if (line % 2 != 0) text += " ";
            for (int order = 0; order < cells - line % 2; ++order) {
                const auto* item = grid->getItem(line, order);
                text += item ? (item->color() >= 0 ? std::to_string(item->color()) : "o") : ".";
                text += " ";
            }
            text.back() = '\n';
        }
        return text;
    }

    /// Of everything that lives: where it is, how fast it is, what it is.
    std::uint64_t hash() const {
        std::uint64_t sum = 1469598103934665603ULL;
        // Takes the raw bytes one after another, so the order counts, and so does the smallest
        // difference in a coordinate: even 0.0 and -0.0 give different sums.
        const auto mix = [&sum](const auto& value) {
            const auto* bytes = reinterpret_cast<const unsigned char*>(&value);
            for (std::size_t i = 0; i < sizeof value; ++i) sum = (sum ^ bytes[i]) * 1099511628211ULL;
        };
        for (const auto& body : engine->physicWorld()->space()->bodies()) {
            mix(body->position().x);
            mix(body->position().y);
            mix(body->rotation());
            mix(body->velocity().x);
            mix(body->velocity().y);
            const auto* entity = tarvex::PhysicsProcess::entityOf(*body);
            const auto* vars = entity ? entity->get<tarvex::BubbleVarsComponent>() : nullptr;
            if (vars) mix(vars->color);
        }
        mix(grid->viewOffsetY());
        return sum;
    }
};
