/*
 * Builds a field of 500 bubbles in code, fires at it at fixed intervals and times each engine
 * update alone. A Level sets up the whole engine in its constructor, and play must come after
 * that, since it needs the cannon made there. The rows differ in the number of colours, the colour
 * of the shots and whether the field is dropped first; they then take the median or the largest of
 * the step times.
 */
#include <time.h>

#include <algorithm>
#include <vector>

#include "bench.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "tarvex/bbshot/aim_and_shoot.h"

// A full level without a screen: 500 bubbles, a shot every second.

using namespace tarvex;
using platform::Value;

namespace {

// What this thread has worked, in milliseconds: other programs do not count.
double worked() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

struct Level {
    Ref<AimAndShoot> engine = make<AimAndShoot>();
    Entity* cannon = nullptr;

    // One colour in broad stripes: each shot takes a large part of the field with it.
    explicit Level(int colors) {
        const auto former = platform::Log::redirect([](auto...) {});
        // A fixed seed lets the repeated measurements of a row start from the same random numbers.
        platform::Random::seed(1);
        Value graph = Value::list();
        // Lines hold 11 and 10 bubbles in turn, so 500 bubbles fill 47 lines and put 6 in the
        // last. Colours change every 12 lines: with five colours the stripes are 0 to 3, and with
        // one colour all are 0.
        for (int line = 0, left = 500; left > 0; ++line) {
            for (int order = 0; order < 11 - line % 2 && left > 0; ++order, --left) {
                graph.push(
                    Value::object({{"x", order}, {"y", line}, {"type", 1}, {"color", line / 12 % colors}}));
            }
        }
        const Value level = Value::object({{"graph", graph},
                                           {"gaps", 6},
                                           {"mode", "classic"},
                                           {"queue", 100},
                                           {"starlevel", Value::list({1, 2, 3})},
                                           {"randomColors", colors}});
        engine->prepareRoom({0, 0, 650, 1000});
        // The radius of 29 is given here and again to the definition below, so change both
        // together.
        engine->getProcess<BubblesProcess>()->radius = 29;
        engine->getProcess<SimilarColorsProcess>()->setMinimumSimilarBubbles(3);
        engine->gridProcess()->setMaxLineLength(11);
        engine->bulletsProcess()->bulletRadius = 22;
        engine->bulletsProcess()->bulletElasticity = 1;
        const auto definition = make<HexLevelDefinition>("bench", Value::object({{"level", level}}));
        definition->setBubbleRadius(29);
        definition->setBubblesGap(0.5);
        engine->buildLevel(*definition);
        cannon = engine->spawn();
        engine->addCannon(cannon)->start = {325, 900};
        engine->getProcess<AimProcess>()->mutate(cannon)->setStart(325, 900);
        engine->update();
        platform::Log::redirect(former);
    }
    ~Level() { engine->dispose(); }

    // Milliseconds of each step.
    std::vector<double> play(int frames, int color) {
        auto* gun = cannon->get<CannonComponent>();
        std::vector<double> times;
        for (int frame = 0; frame < frames; ++frame) {
            // Sixty steps separate the shots, so 600 steps fire at most ten; a turn without a
            // target is skipped. The shot is prepared before the clock is read, so only the update
            // counts.
            if (frame % 60 == 0 && gun->target()) {
                gun->target()->get<BubbleVarsComponent>()->color = color;
                gun->direction = {0, -1};
                gun->fire = true;
            }
            const double start = worked();
            engine->update();
            times.push_back(worked() - start);
        }
        return times;
    }
};

const bench::Row median("engine: a step of a level with 500 bubbles, median", 0.15, "ms", [] {
    auto times = Level(5).play(600, 4);
    // Only the element at 300 is sure to be in its sorted place afterwards, which is all the
    // median needs.
    std::nth_element(times.begin(), times.begin() + 300, times.end());
    return times[300];
});

const bench::Row popped("engine: the worst step, 500 bubbles pop at once", 1.2, "ms", [] {
    const auto times = Level(1).play(300, 0);
    return *std::max_element(times.begin(), times.end());
});

const bench::Row dropped("engine: the worst step, 500 bubbles fall at once", 1.2, "ms", [] {
    Level level(5);
    // The drop is ordered before play, so its own call is not timed, only the steps that follow
    // from it.
    level.engine->gridProcess()->dropAllBubbles();
    const auto times = level.play(300, 0);
    return *std::max_element(times.begin(), times.end());
});

}  // namespace
