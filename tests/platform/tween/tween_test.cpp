/*
 * Drives tweens by hand in steps of a sixtieth of a second and looks at the moved values between
 * the steps. Tween::advance moves the running tweens together, without a clock, so a case decides
 * itself how much time passes. Targets are plain numbers held by reference or properties of a view
 * given by name.
 */
#include "platform/tween/tween.h"

#include <doctest/doctest.h>

#include "platform/scene/mesh.h"
#include "support/folder.h"

using namespace platform;

namespace {

struct Target : Object {
    double number = 1;
    int whole = 0;
    int updates = 0;
    int ends = 0;
    Ref<Tween> next;
    void onUpdate() { ++updates; }
    void onEnd() { ++ends; }
    // Called from the end of a tween, it starts another one on the same number while the tweens
    // are being advanced.
    void again() { next = Tween::to(this, 1, {{number, 5.0}}); }
};

void advance(double seconds) {
    // The half rounds to the nearest step, so a product a hair below a whole number does not lose
    // one.
    for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5); ++i) Tween::advance(1.0 / 60);
}

}  // namespace

TEST_CASE("numbers move to their goals, and end exactly there") {
    const Ref<Target> target = make<Target>();
    Tween::to(target.get(), 1, {{target->number, 3.0}, {target->whole, 10}}, ease::linear)
        ->delay(0.5)
        ->onUpdate({target.get(), &Target::onUpdate})
        ->onComplete({target.get(), &Target::onEnd});
    advance(0.25);
    target->number = 2;  // the way begins after the delay
    advance(0.75);
    CHECK(target->number == doctest::Approx(2.5));
    // Half a second of the way is done, which leaves this just short of 5, and whole numbers are
    // cut rather than rounded.
    CHECK(target->whole == 4);  // cut
    CHECK(target->ends == 0);
    advance(0.6);
    CHECK(target->number == 3);
    CHECK(target->ends == 1);
    // One update for each step of the one second on the way: none during the delay, none after the
    // end.
    CHECK(target->updates == 60);
}

TEST_CASE("views move by name") {
    const test::QuietLog quiet;
    const Ref<Quad> view = make<Quad>(10, 10);
    Tween::to(view.get(), 0.5, {{"x", 100}, {"alpha", 0.25}, {"visible", 0}});
    advance(0.25);
    // Halfway from 1 to 0 the view still shows; it is hidden once the value has arrived at 0.
    CHECK(view->visible());
    advance(0.3);
    CHECK(view->x() == 100);
    CHECK(view->alpha() == 0.25);
    CHECK_FALSE(view->visible());
    // An unknown name throws nothing: the tween stops and one error is logged.
    const Ref<Tween> wrong = Tween::to(view.get(), 0.5, {{"colour of the sky", 1}});
    advance(0.1);
    CHECK_FALSE(wrong->running());
    CHECK(quiet.errors == 1);
}

TEST_CASE("curved ways") {
    const Ref<Quad> view = make<Quad>(10, 10);
    SUBCASE("through every value") {
        // The values are spread evenly over the time, so the two in the middle are met at one and
        // two thirds.
        Tween::to(view.get(), 1, {Goal::through("x", {0, 50, 20, 100})}, ease::linear);
        advance(1.0 / 3);
        CHECK(view->x() == doctest::Approx(50));
        advance(1.0 / 3);
        CHECK(view->x() == doctest::Approx(20));
    }
    SUBCASE("bent towards one") {
        // The middle value pulls without being reached: at half time it weighs one half and the
        // ends a quarter each, which gives 50.
        Tween::to(view.get(), 1, {Goal::bent("x", 0, 100, 0)}, ease::linear);
        advance(0.5);
        CHECK(view->x() == doctest::Approx(50));
    }
    advance(1);
    CHECK((view->x() == 100 || view->x() == 0));
}

TEST_CASE("a tween can be stopped by anybody at any time") {
    const Ref<Target> target = make<Target>();
    // From 1 to 61 in sixty steps is one unit a step, so half a second leads to 31.
    const Ref<Tween> tween = Tween::to(target.get(), 1, {{target->number, 61.0}}, ease::linear);
    tween->onComplete({target.get(), &Target::onEnd});
    SUBCASE("paused and resumed") {
        advance(0.5);
        tween->pause();
        advance(1);
        CHECK(target->number == doctest::Approx(31));
        tween->resume();
        advance(0.6);
        CHECK(target->ends == 1);
    }
    SUBCASE("killed, with all others of its target") {
        Tween::killAllOf(target.get());
        advance(2);
        CHECK(target->number == 1);
        CHECK(target->ends == 0);
    }
    SUBCASE("gone with its target") {
        target->dispose();
        advance(2);
        CHECK(target->number == 1);
        CHECK_FALSE(tween->running());
    }
    SUBCASE("restarted from its own end") {
        tween->onComplete({target.get(), &Target::again});
        advance(1.2);
        CHECK(target->next->running());
        // The first tween ends at 61 after sixty steps, and the new one has had the rest of the
        // time to lead back towards 5.
        CHECK(target->number < 61);
        Tween::killAllOf(target.get());
    }
}

TEST_CASE("every curve leads from 0 to 1") {
    for (const char* family :
         {"Linear", "Quad", "Quadratic", "Cubic", "Quart", "Quint", "Expo", "Back", "Bounce", "Elastic"}) {
        for (const char* end : {"easeIn", "easeOut", "easeInOut"}) {
            const Ease curve = ease::named(std::string(family) + "." + end);
            CAPTURE(family);
            CAPTURE(end);
            // Only the ends are fixed for all families, since some, such as Back and Elastic,
            // leave the range between them.
            CHECK(curve(0) == doctest::Approx(0));
            CHECK(curve(1) == doctest::Approx(1));
            if (std::string(end) == "easeInOut") CHECK(curve(0.5) == doctest::Approx(0.5));
        }
    }
    CHECK(ease::named("Linear.easeNone")(0.3) == doctest::Approx(0.3));
    // Cubic easing out is 1 - (1 - t)^3, so at one half 1 - 0.125.
    CHECK(ease::named("Cubic.easeOut")(0.5) == doctest::Approx(0.875));
    CHECK((ease::named("nonsense") == ease::standard));
}
