/*
 * Drives particle effects and the animation clock by hand with fixed time steps. The effects are
 * checked by their number of living particles, the clock by the letters that its runners write
 * into a shared diary.
 */
#include <doctest/doctest.h>

#include <functional>
#include <limits>

#include "platform/scene/container.h"
#include "platform/scene/particles.h"

using namespace platform;

namespace {

// 60 a second living half a second would come to 30 at once, so the capacity of 20 is what limits
// a long run.
ParticleSettings steady() {
    ParticleSettings settings;
    settings.emissionRate = 60;
    settings.lifespan = 0.5;
    settings.capacity = 20;
    settings.speed = 0;
    return settings;
}

}  // namespace

TEST_CASE("An effect emits for its time, keeps to its capacity and ends once") {
    const auto effect = make<ParticleSystem>(steady(), Texture::empty(8, 8));
    int ends = 0;
    effect->addEventListener(Event::complete, Callback<const Event&>::unowned([&] { ++ends; }));
    // A quarter of a second at 60 a second gives 15 particles, below the capacity.
    effect->start(0.25);
    int most = 0;
    for (int i = 0; i < 60; ++i) {
        effect->advanceTime(1 / 60.0);
        most = std::max(most, effect->numParticles());
        if (i == 10) CHECK(effect->numParticles() == 11);
        if (i == 20) CHECK(!effect->isEmitting());
    }
    CHECK(most == 15);
    CHECK(effect->numParticles() == 0);
    // The loop runs on long after the last particle is gone, so a repeated event would show.
    CHECK(ends == 1);

    effect->start();
    for (int i = 0; i < 60; ++i) effect->advanceTime(1 / 60.0);
    CHECK(effect->numParticles() == 20);
    effect->stop(true);
    CHECK(effect->numParticles() == 0);
}

TEST_CASE("Particles stay behind a moving emitter, and senseless settings do no harm") {
    const auto effect = make<ParticleSystem>(steady(), Texture::empty(8, 8));
    const auto box = make<Container>();
    box->addChild(effect);
    effect->start();
    effect->advanceTime(0.1);
    effect->setEmitterX(500);
    effect->advanceTime(0.1);
    // The bounds follow the emitter and have no size, although particles from before the move are
    // still alive.
    CHECK(effect->bounds() == Rect{500, 0, 0, 0});

    ParticleSettings wild = steady();
    // NaN and infinity must not let the count pass the maximum or keep advanceTime() from
    // returning.
    wild.lifespan = std::numeric_limits<double>::quiet_NaN();
    wild.emissionRate = std::numeric_limits<double>::infinity();
    wild.capacity = 1 << 30;
    effect->setSettings(wild);
    for (int i = 0; i < 10; ++i) effect->advanceTime(1);
    CHECK(effect->numParticles() <= ParticleSystem::maxCapacity);
}

TEST_CASE("The clock moves what is there, while things come and go") {
    struct Runner : Object, Animatable {
        explicit Runner(std::string& diary, char name) : log(diary), letter(name) {}
        void advanceTime(double) override {
            log += letter;
            if (then) then();
        }
        std::string& log;
        char letter;
        std::function<void()> then;
    };
    AnimationClock clock;
    std::string diary;
    Ref<Runner> a = make<Runner>(diary, 'a'), b = make<Runner>(diary, 'b'), c = make<Runner>(diary, 'c'),
                d = make<Runner>(diary, 'd');
    for (const auto& one : {a, b, c}) clock.add(one.get());
    // Adding a again must not make it run twice.
    clock.add(a.get());
    // Changes the clock during its walk: b is removed before its turn and stays silent, d has to
    // wait for the next round, and a takes itself out after running.
    a->then = [&] {
        clock.remove(b.get());
        clock.add(d.get());
        clock.remove(a.get());
    };
    clock.advanceTime(1);
    CHECK(diary == "ac");
    // The clock doesn't keep its members alive: with its last Ref gone, c drops out and only d
    // writes.
    c.reset();
    clock.advanceTime(1);
    CHECK(diary == "acd");
}
