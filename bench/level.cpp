// A level on the screen: how soon it is there, what it costs in memory, and how quiet it is under a window.

#include <ctime>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "bench.h"
#include "game/game_notifications.h"
#include "platform/app/timers.h"
#include "platform/scene/mesh.h"
#include "platform/scene/renderer.h"
#include "support/game_screen.h"

namespace {

/// The game as "./play --level 1" starts it.
struct Level : GameScreen {
    Level() : GameScreen("1", Window::hidden) {
        facade.addListener(
            game::GameNotifications::LEVEL_STARTED,
            platform::Callback<const platform::Notification&>::unowned([this] { isShown = true; }));
    }
    /// As fast as it goes; answers how many pictures that took.
    int play(int steps) {
        int pictures = 0;
        for (int i = 0; i < steps; ++i) {
            application.step();
            if (application.draw()) ++pictures;
        }
        return pictures;
    }
    void playFirstSeconds() {
        while (!isShown) play(1);
        play(300);
    }
    bool isShown = false;
};

const bench::Task start("level start", [] {
    Level level;
    platform::Timers::every(1, platform::Callback<>::unowned([&level] {
                                if (level.isShown) platform::Application::exit();
                            }));
    level.application.run();
    std::filesystem::remove_all(level.folder / "");
    std::_Exit(0);  // only the start counts
});

// ---- Memory ----

/// Where one program leaves what it has measured for the next one.
std::filesystem::path figures() { return std::filesystem::temp_directory_path() / "bench-level"; }

const bench::Task inLevel("memory in a level", [] {
    Level level;
    level.playFirstSeconds();
    std::ofstream(figures()) << bench::megabytesInUse() << ' ' << platform::Texture::gpuMemoryUsed();
});

/// The least that any program would hold that shows them; a software driver's own code is the larger part.
const bench::Task bare("memory of the textures", [] {
    double used = 0, textures = 0;
    std::ifstream(figures()) >> used >> textures;
    constexpr int edge = 512;
    const platform::Application application(platform::Application::Window::hidden);
    const auto renderer = platform::make<platform::Renderer>(nullptr, platform::Rect{0, 0, 650, 1156},
                                                             platform::Renderer::Gpu::current);
    renderer->start();
    for (double made = 0; made < textures; made += edge * edge * 4) {
        const platform::Bitmap sheet(edge, edge);
        renderer->root()->addChild(platform::make<platform::Image>(platform::Texture::fromBitmap(sheet)));
    }
    renderer->draw();
    std::ofstream(figures()) << used - bench::megabytesInUse();
    renderer->dispose();
});

// ---- Quiet ----

const bench::Task still("still window", [] {
    Level level;
    level.playFirstSeconds();
    level.tap(*level.shown("btnExit"));
    level.play(600);
    const std::clock_t before = std::clock();
    constexpr int seconds = 10;
    if (level.play(seconds * 60) > 0) throw std::runtime_error("the still window is drawn again");
    std::ofstream(figures()) << 100.0 * static_cast<double>(std::clock() - before) / CLOCKS_PER_SEC / seconds;
});

double measured(std::initializer_list<const char*> tasks) {
    for (const char* task : tasks) bench::run(task);
    double figure = 0;
    std::ifstream(figures()) >> figure;
    std::filesystem::remove(figures());
    return figure;
}

const bench::Row startRow("start with --level 1 to a playable level", 0.8, "s",
                          [] { return bench::run("level start"); });
const bench::Row memoryRow("memory in a level, without its textures", 45, "MB",
                           [] { return measured({"memory in a level", "memory of the textures"}); });
const bench::Row stillRow("a still window over a paused level, of one core", 0.5, "%",
                          [] { return measured({"still window"}); });

}  // namespace
