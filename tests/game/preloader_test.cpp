#include "game/controller/preloader.h"

#include <doctest/doctest.h>

#include "game/game_notifications.h"
#include "game/zovedu_reduzu.h"
#include "platform/app/application.h"
#include "platform/app/background.h"
#include "platform/app/files.h"
#include "platform/scene/renderer.h"
#include "support/folder.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/components/button_component.h"

using namespace game;

namespace {

/// The game with its own content, as a player starts it, but without a window.
struct Fixture {
    Fixture() {
        platform::Files::setContentFolder({});
        platform::Files::setPrivateFolder(folder / "player");
        game = platform::make<ZoveduReduzu>(&application.stage());
    }
    ~Fixture() {
        facade.reset();
        tarvex::Sample::forgetStart();
    }

    template <class Condition>
    bool stepUntil(Condition&& condition, int seconds = 20) {
        for (int i = 0; i < seconds * 60; ++i) {
            if (condition()) return true;
            application.step();
            platform::Background::finish();
        }
        return false;
    }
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
    void tap(platform::DisplayObject& view) {
        const platform::Rect place = view.getBounds(nullptr);
        const platform::Point middle{place.x + place.width / 2, place.y + place.height / 2};
        auto& renderer = *platform::Renderer::current();
        renderer.touch(1, platform::TouchPhase::began, middle);
        application.step();
        renderer.touch(1, platform::TouchPhase::ended, middle);
        application.step();
    }

    test::Folder folder;
    platform::Facade& facade = platform::Facade::instance();
    platform::Application application{platform::Application::Window::none};
    platform::Ref<ZoveduReduzu> game;
};

}  // namespace

TEST_CASE_FIXTURE(Fixture, "the player sees the comic, taps Play, and the bar runs to the end") {
    int sessions = 0;
    const auto count = platform::Callback<const platform::Notification&>::unowned([&] { ++sessions; });
    facade.addListener(EventNotifications::SESSION_START, count);

    REQUIRE(stepUntil([&] {
        auto* play = dynamic_cast<tarvex::Composition2D*>(shown("btnPlay"));
        return play && play->hasComponent<tarvex::ButtonComponent>();
    }));
    const auto closed = facade.view.get<PreloaderRenderMediator>()->progress();
    tap(*shown("btnPlay"));
    CHECK_FALSE(shown("btnPlay"));
    CHECK(stepUntil([&] { return sessions == 1; }));
    CHECK(stepUntil([&] { return closed->inPool(); }, 6));
    CHECK_FALSE(facade.view.has<PreloaderRenderMediator>());
    CHECK_FALSE(shown("loader"));
}
