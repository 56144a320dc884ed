// The screens between the levels: how soon they are there, and what a frame of them costs.

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <stdexcept>

#include "bench.h"
#include "game/controller/preloader.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/views/map/map_screen.h"
#include "game/views/splash_screen.h"
#include "platform/core/clock.h"
#include "support/player.h"

namespace {

using platform::Clock;

/// A player whose game is drawn.
struct Watcher : Player {
    explicit Watcher(const Saved& saved) : Player((setenv("PICTURES", "1", 1), saved)) {
        unsetenv("PICTURES");
    }

    /// How long he waits: a step takes its sixtieth of a second, or as long as its work and picture do.
    template <class Condition>
    double secondsUntil(Condition&& there) {
        double ms = 0;
        while (!there()) {
            const double start = Clock::realMs();
            run(1);
            application.draw();
            ms += std::max(Clock::realMs() - start, Clock::stepMs);
            if (ms > 20'000) throw std::runtime_error("the screen does not come");
        }
        return ms / 1000;
    }
    bool isCovered() {
        return facade.view.has<game::PreloaderRenderMediator>() ||
               facade.view.has<game::SplashScreenMediator>();
    }
    void askForMap(const char* episode) {
        proxy<game::ProgressProxy>().world().targetEpisode = episode;
        facade.send(game::GameNotifications::OPEN_MAP);
    }
};

const bench::Row start("from Play to a map that takes touches", 1.5, "s", [] {
    Watcher player({.level = 20, .plays = false});
    player.wait(4);
    player.tap("btnPlay");
    return player.secondsUntil([&] { return !player.isCovered(); });
});

const bench::Row change("from one map to the next", 0.5, "s", [] {
    Watcher player({.level = 60});
    player.askForMap("episode_3");
    return player.secondsUntil([&] { return !player.isCovered(); });
});

const bench::Row scrolling("a step and a drawing of the fullest map, scrolled", 2, "ms", [] {
    constexpr int frames = 300;
    Watcher player({.level = 60});
    player.askForMap("episode_4");
    player.secondsUntil([&] { return !player.isCovered(); });
    auto& map = player.waitFor<game::MapMediator>();
    glEnable(GL_RASTERIZER_DISCARD);
    const double before = bench::cpuSeconds();
    for (int frame = 0; frame < frames; ++frame) {
        map.updateMapPos(8 * std::sin(frame / 12.0), 0);
        player.application.step();
        player.application.draw();
    }
    return (bench::cpuSeconds() - before) * 1000 / frames;
});

}  // namespace
