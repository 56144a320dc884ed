/*
 * Checks the components that can be attached to a view: their lifetime, the button's answer to
 * touches, and the tween script as a chain of calls or as data. The views are put on a Scene,
 * through which touches are sent and time is moved on in steps. Time for the button's pause
 * between clicks comes from the platform Clock, which the test advances itself.
 */
#include <doctest/doctest.h>

#include "platform/core/clock.h"
#include "platform/core/errors.h"
#include "support/scene.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/image.h"
#include "tarvex/utils/components/button_component.h"
#include "tarvex/utils/components/tween_component.h"

using namespace tarvex;
using platform::make;
using platform::Ref;
using platform::TouchPhase;

namespace {

/// Three frames, each with a picture of 100 × 100.
Ref<Composition2D> buttonView() {
    const auto config = make<TextureConfig>();
    config->build(platform::Texture::empty(100, 100));
    const auto image = make<ImageDefinition>();
    image->setConfig(config);
    const auto blueprint = make<CompositionDefinition>();
    // The frames are all alike, so the button's state can be told only from currentFrame().
    blueprint->init({{"face", image, {}}}, std::vector<CompositionFrame>(3, {{ViewConfig{}}}));
    return blueprint->getNew<Composition2D>();
}

struct Wobble final : ComponentBase {
    // Renames the view, which shows that init runs within addComponent and already has its view.
    void init() override { view()->setName("wobbling"); }
};

}  // namespace

TEST_CASE("a view carries one component of each class, which ends with it") {
    const auto view = make<Sprite2D>();
    // The reference keeps the component alive past destroy().
    const Ref<Wobble> wobble = &view->addComponent<Wobble>();
    CHECK(view->name() == "wobbling");
    CHECK_THROWS_WITH(view->addComponent<Wobble>(), "Компонент типа Wobble уже добавлен в контейнер.");
    CHECK(view->getComponent<Wobble>() == wobble.get());
    // Removing a component that was never added is allowed.
    view->removeComponent<ButtonComponent>();
    wobble->destroy();
    CHECK(!view->hasComponent<Wobble>());
    view->addComponent<Wobble>();
    // Disposing of the view also ends its components.
    view->dispose();
    CHECK(!view->hasComponent<Wobble>());
}

TEST_CASE("a button") {
    Scene scene;
    const auto view = buttonView();
    int clicks = 0;
    auto& button = view->addComponent<ButtonComponent>();
    button.addDownListener(ButtonComponent::DownListener::unowned([&] { ++clicks; }));
    // Set before the view reaches the stage, to show that being added does not undo it.
    button.setDisable(true);
    scene.add(view);
    CHECK(button.disable());  // the stage does not enable it
    button.setDisable(false);

    const platform::Point on{50, 50}, off{300, 300};
    // The frames follow the state: 0 at rest, 1 under the pointer, 2 while pressed.
    scene.touch(TouchPhase::hover, on, 0);
    CHECK(view->currentFrame() == 1);
    scene.touch(TouchPhase::hover, off, 0);
    CHECK(view->currentFrame() == 0);

    scene.touch(TouchPhase::began, on);
    CHECK(view->currentFrame() == 2);
    scene.touch(TouchPhase::ended, on);
    CHECK(view->currentFrame() == 0);
    CHECK(clicks == 1);

    // Whoever taps twice means it once.
    scene.touch(TouchPhase::began, on);
    scene.touch(TouchPhase::ended, on);
    CHECK(clicks == 1);
    // Moves the clock past the time in which a second tap is ignored, or the checks below would
    // hold for the wrong reason.
    platform::Clock::advance(500);

    scene.touch(TouchPhase::began, on);
    scene.touch(TouchPhase::moved, off);
    // A touch let go outside the button is no click.
    scene.touch(TouchPhase::ended, off);
    CHECK(clicks == 1);

    scene.touch(TouchPhase::began, on, 1);
    scene.touch(TouchPhase::began, on, 2);
    // With two fingers down the click waits for the last one to be lifted, and then counts once.
    scene.touch(TouchPhase::ended, on, 1);
    CHECK(clicks == 1);
    scene.touch(TouchPhase::ended, on, 2);
    CHECK(clicks == 2);

    button.setDisable(true);
    scene.touch(TouchPhase::began, on);
    scene.touch(TouchPhase::ended, on);
    CHECK(clicks == 2);
}

TEST_CASE("a tween script") {
    Scene scene;
    const auto view = make<Image2D>();
    scene.add(view);

    SUBCASE("runs again from its loop start") {
        view->addComponent<TweenComponent>()
            .value("alpha", 0.5)
            .loopStart()
            .to(0.5, {{"alpha", 1}})
            .to(0.5, {{"alpha", 0}})
            .play();
        CHECK(view->alpha() == 0.5);
        scene.steps(31);
        CHECK(view->alpha() > 0.9);
        scene.steps(30);
        CHECK(view->alpha() < 0.1);
        // 31 + 30 steps take the script through one second of tweens; 15 more are about half of
        // the next climb, well above 0.3.
        scene.steps(15);
        CHECK(view->alpha() > 0.3);
    }
    SUBCASE("comes as data, and ends") {
        int told = 0;
        const auto commands =
            platform::parseJson(R"([["value", "x", 5], ["tint", 0.1, 16737792], ["to", 0.1, {"rotation": 1}],
            ["easing", "Linear.easeNone"], ["tag", "there"], ["what"], ["end"], ["value", "x", 9]])");
        // A script given as data starts by itself, without play(). The unknown command "what" is
        // passed over, and "end" stops the script before x could become 9 and takes the component
        // off the view.
        auto& script = view->addComponent<TweenComponent>(commands);
        // Adds 10 where the other listener adds 1, so told == 1 shows both that this one is silent
        // and that the tag was passed once.
        const auto removed = TweenComponent::TagListener::unowned([&] { told += 10; });
        script.addTagListener(removed, "there");
        script.removeAllTagListeners();
        script.addTagListener(removed, "there");
        CHECK(script.addTagListener(TweenComponent::TagListener::unowned([&] { ++told; }), "there"));
        script.removeTagListener(removed, "there");
        // The answer is false for an empty listener on a tag that the script does not have.
        CHECK(!script.addTagListener({}, "nowhere"));
        scene.steps(20);
        CHECK(view->x() == 5);
        CHECK(view->color() == 16737792);
        CHECK(view->rotation() == doctest::Approx(1));
        CHECK(told == 1);
        CHECK(!view->hasComponent<TweenComponent>());
    }
    SUBCASE("that takes no time is an error") {
        // Both commands are instant, so no time would ever pass in the script; play() refuses it,
        // and does so again after another instant command is added.
        auto& script = view->addComponent<TweenComponent>().value("x", 1).value("y", 1);
        CHECK_THROWS_AS(script.play(), platform::ThrowError);
        CHECK_THROWS_AS(script.chain("x").play(), platform::ThrowError);
    }
    SUBCASE("pauses") {
        // The long delay holds the script after the tween, so x can still be read as 100.
        auto& script = view->addComponent<TweenComponent>().to(0.1, {{"x", 100}}).delay(10);
        script.play();
        scene.steps(3);
        // Stopped in the middle of the tween: x keeps its value through ten steps, and play() goes
        // on from there.
        script.pause();
        const double x = view->x();
        scene.steps(10);
        CHECK(view->x() == x);
        script.play();
        scene.steps(10);
        CHECK(view->x() == 100);
    }
}
