/*
 * Starts the whole game in a fresh private folder and drives it frame by frame from the outside.
 * The protected constructor prepares seed, content and folder, `start` makes the game, and the
 * destructor calls `stop`, which resets the facade that all tests in the program share. `run`
 * carries the frames; taps and waiting go through it, and a derived class may look on in
 * `afterStep`.
 */
#pragma once

#include <cstdlib>

#include "game/zovedu_reduzu.h"
#include "platform/app/application.h"
#include "platform/app/background.h"
#include "platform/app/device.h"
#include "platform/app/files.h"
#include "platform/core/clock.h"
#include "platform/facade/facade.h"
#include "platform/scene/renderer.h"
#include "support/folder.h"
#include "tarvex/framework/sample.h"

/// The whole game with its own content, as a player starts it, but without a window: the machine
/// under the `Player` of player.h, and under tests that look inside a level.
struct GameScreen {
    using Window = platform::Application::Window;

    /// On its start screen, or in this level.
    explicit GameScreen(const std::string& level = {}, Window window = Window::none) : GameScreen(window) {
        // Before `start`, since the game is made there; the destructor clears it for the next
        // test.
        platform::Device::setLaunchParameter("level", level);
        start();
    }
    // May throw, so that a failure while stopping reaches the test instead of ending the program.
    virtual ~GameScreen() noexcept(false) {
        stop();
        platform::Device::setLaunchParameter("level", "");
    }

    template <class Condition>
    bool stepUntil(Condition&& condition, int seconds = 20) {
        // 60 frames to a second: 20 seconds are up to 1200 frames, fewer if the condition holds
        // sooner.
        for (int i = 0; i < seconds * 60; ++i) {
            if (condition()) return true;
            run(1);
        }
        return condition();
    }
    void run(int frames) {
        for (int i = 0; i < frames; ++i) {
            application.step();
            // Before the hook, so that it sees the results of background work in the same frame.
            platform::Background::finish();
            afterStep();
        }
    }
    // Depth first, and hidden views count too.
    platform::DisplayObject* find(platform::DisplayObject* within, std::string_view name) {
        if (within->name() == name) return within;
        const auto* container = dynamic_cast<platform::Container*>(within);
        if (!container) return nullptr;
        for (const auto& child : container->children()) {
            if (auto* found = find(child.get(), name)) return found;
        }
        return nullptr;
    }
    platform::DisplayObject* shown(std::string_view name) {
        auto* renderer = platform::Renderer::current();
        auto* found = renderer ? find(renderer->stage(), name) : nullptr;
        return found && found->visible() ? found : nullptr;
    }
    void touch(platform::TouchPhase phase, platform::Point onStage, int finger = 1) {
        point(phase, onStage, finger);
        run(1);
    }
    /// A touch that the game has yet to see: several may come between two frames.
    void point(platform::TouchPhase phase, platform::Point onStage, int finger = 1) {
        auto* renderer = platform::Renderer::current();
        const platform::Rect& view = renderer->viewport();
        // From stage to viewport: with a stage 640 wide and a viewport of 320, x = 100 becomes 50.
        renderer->touch(finger, phase,
                        {onStage.x * view.width / renderer->stageWidth(),
                         onStage.y * view.height / renderer->stageHeight()});
    }
    void tap(platform::Point onStage) {
        touch(platform::TouchPhase::began, onStage);
        run(1);
        touch(platform::TouchPhase::ended, onStage);
    }
    void tap(const platform::DisplayObject& view) {
        const platform::Rect place = view.getBounds(nullptr);
        tap({place.x + place.width / 2, place.y + place.height / 2});
    }

    // Declared before `application`, so the folder outlives it and is removed after it.
    test::Folder folder;
    platform::Facade& facade = platform::Facade::instance();
    platform::Application application;
    platform::Ref<game::ZoveduReduzu> started;

protected:
    /// Everything is ready for `start`.
    explicit GameScreen(Window window) : application(window) {
        const char* const luck = std::getenv("SEED");
        // The same luck each time unless SEED names another number; text that is no number gives
        // 0.
        platform::Random::seed(luck ? std::strtoull(luck, nullptr, 10) : 1);
        platform::Files::setContentFolder({});
        platform::Files::setPrivateFolder(folder / "player");
    }
    void start() { started = platform::make<game::ZoveduReduzu>(&application.stage()); }
    void stop() {
        facade.reset();
        tarvex::Sample::forgetStart();
    }
    virtual void afterStep() {}
};
