// The screens between the levels: how soon they are there, and what a frame of them costs.

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <stdexcept>

#include "bench.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/game_notifications.h"
#include "game/views/map/map_screen.h"
#include "game/views/moon/moon_camera.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/preloader.h"
#include "game/views/splash_screen.h"
#include "platform/app/background.h"
#include "platform/core/clock.h"
#include "support/levels.h"
#include "support/player.h"

namespace {

using platform::Clock;
using Names = game::GameNotifications;

/// A player whose game is drawn.
struct Watcher : Player {
    // The comma expression sets the variable before the base class is constructed, which a
    // statement in the body would be too late for. The body removes it again, so only the
    // construction of Player sees it.
    explicit Watcher(const Saved& saved) : Player((setenv("PICTURES", "1", 1), saved)) {
        unsetenv("PICTURES");
    }

    /// How long he waits, at the game's own pace: files are read beside the steps, and answers come between
    /// them.
    template <class Condition>
    double secondsUntil(Condition&& there) {
        const double start = Clock::realMs();
        double next = start;
        while (!there()) {
            application.step();
            application.draw();
            // The next frame is due one step after the last, or at once when the last ran late.
            // Lost time is not caught up by a burst of short frames.
            next = std::max(next + Clock::stepMs, Clock::realMs());
            // A rest may end early, so the remaining time is worked out again until none is left.
            for (double left; (left = next - Clock::realMs()) > 0;) platform::Background::rest(left);
            // After 20 seconds the exception ends the measurement and the report shows the row as
            // failed, instead of waiting for ever.
            if (next - start > 20'000) throw std::runtime_error("the screen does not come");
        }
        return (Clock::realMs() - start) / 1000;
    }
    bool isCovered() {
        return facade.view.has<game::PreloaderRenderMediator>() ||
               facade.view.has<game::SplashScreenMediator>();
    }
    double secondsUntilUncovered() {
        return secondsUntil([this] { return !isCovered(); });
    }
    /// Both answer how long it took.
    double goTo(std::string_view screenSwitch) {
        // The wait relies on the cover being up when send returns. With no cover yet, the
        // condition would hold at once and the answer would be nearly 0.
        facade.send(screenSwitch);
        return secondsUntilUncovered();
    }
    double goToMap(const char* episode) {
        // The episode must be set before the switch is sent, as the notification itself carries
        // none.
        proxy<game::ProgressProxy>().world().targetEpisode = episode;
        return goTo(Names::OPEN_MAP);
    }
};

double secondsFromPlay(int level) {
    Watcher player({.level = level, .plays = false});
    // These four seconds pass before the tap and are not part of the answer.
    player.wait(4);
    player.tap("btnPlay");
    return player.secondsUntilUncovered();
}

/// With the rasteriser discarded; `move` is called before each step.
template <class Move>
double millisecondsOfFrame(Watcher& player, Move&& move) {
    constexpr int frames = 300;
    glEnable(GL_RASTERIZER_DISCARD);
    // The loop does not pace itself, and the processor time of this thread is what counts,
    // including that of `move`. The answer is the mean of 300 frames, so a single slow one hardly
    // shows.
    const double before = bench::cpuSeconds();
    for (int frame = 0; frame < frames; ++frame) {
        move(frame);
        player.application.step();
        player.application.draw();
    }
    return (bench::cpuSeconds() - before) * 1000 / frames;
}

// ---- Starting ----

const bench::Row startOnMap("from Play to a map that takes touches", 0.15, "s",
                            [] { return secondsFromPlay(20); });
const bench::Row startOnPlanet("from Play to a planet that takes touches", 0.18, "s",
                               [] { return secondsFromPlay(60); });

// ---- Switching ----

const bench::Row mapToMap("from one map to the next", 0.2, "s", [] {
    // The first trip only brings the player to the starting map; the second one is the answer.
    Watcher player({.level = 60});
    player.goToMap("episode_4");
    return player.goToMap("episode_3");
});

const bench::Row planetToMap("from the planet to a map", 0.2, "s",
                             [] { return Watcher({.level = 60}).goToMap("episode_4"); });

const bench::Row mapToPlanet("from a map to the planet", 0.2, "s", [] {
    Watcher player({.level = 60});
    player.goToMap("episode_4");
    return player.goTo(Names::OPEN_PLANET);
});

const bench::Row planetToMoon("from the planet to the moon", 0.25, "s",
                              [] { return Watcher({.level = 60, .moonLevel = 6}).goTo(Names::OPEN_MOON); });

const bench::Row levelToMap("from a level to its map", 0.2, "s", [] {
    Watcher player({.level = 60});
    startLevel(player, "level_59");
    // The level is drawn once before it is left, so the work of its first picture is not charged
    // to the way back.
    player.application.draw();
    return player.goToMap("episode_4");
});

const bench::Row mapToLevel("from a map to a level", 0.2, "s", [] {
    Watcher player({.level = 60});
    player.goToMap("episode_4");
    player.facade.send(Names::PREPARE_LEVEL, platform::make<game::PrepareLevelVO>("level_59"));
    player.tap("btnPlay");
    // Right after the tap nothing covers the screen yet, so waiting only for the uncovered state
    // would end at once. This wait is not counted; the time runs from the cover's appearance to
    // its end.
    player.secondsUntil([&] { return player.isCovered(); });  // the window closes first
    return player.secondsUntilUncovered();
});

const bench::Row tapToWindow("from a tap to the first frame of its window", 0.07, "s", [] {
    Watcher player({.level = 60});
    player.wait(1);
    player.application.draw();
    const double start = Clock::realMs();
    const std::int64_t firstStep = Clock::now();
    player.tap(*player.visible("btnAddMoney"));
    // A tap can move the game's clock on faster than real time passes. The larger of the two spans
    // counts: 50 ms of game time done in 5 ms of real time is taken as 50. It is then turned into
    // seconds to match the wait that is added.
    const double tapping = std::max(Clock::realMs() - start, static_cast<double>(Clock::now() - firstStep));
    return tapping / 1000 + player.secondsUntil([&] { return !player.windows().empty(); });
});

// ---- Scrolling ----

const bench::Row scrolling("a step and a drawing of the fullest map, scrolled", 0.6, "ms", [] {
    Watcher player({.level = 60});
    player.goToMap("episode_4");
    auto& map = player.waitFor<game::MapMediator>();
    // The value swings between -8 and 8 about once in 75 frames, so the 300 frames hold some four
    // swings and the map keeps moving.
    return millisecondsOfFrame(player, [&](int frame) { map.updateMapPos(8 * std::sin(frame / 12.0), 0); });
});

const bench::Row spinning("a step and a drawing of the planet, turning", 0.6, "ms", [] {
    Watcher player({.level = 60});
    auto& planet = player.waitFor<game::PlanetMediator>();
    // One turn and two seconds before the measurement keep the first move out of it. Asking again
    // in each frame then keeps the planet from coming to rest.
    planet.goToNext();
    player.wait(2);
    return millisecondsOfFrame(player, [&](int) { planet.goToNext(); });
});

const bench::Row roaming("a step and a drawing of the moon, scrolled under its clouds", 0.6, "ms", [] {
    Watcher player({.level = 60, .moonLevel = 5});
    player.goTo(Names::OPEN_MOON);
    auto& camera = *player.facade.view.get<game::MoonControlMediator>();
    // The focus runs between 320 and 1080 and needs about 251 frames for a full swing, so 300
    // frames cover the whole range.
    return millisecondsOfFrame(player,
                               [&](int frame) { camera.focus({700 + 380 * std::sin(frame / 40.0), 0}); });
});

// ---- Memory ----

void goRound(Watcher& player) {
    player.tap("btnNext");
    player.wait(1.5);
    for (const char* button : {"btnAddMoney", "btnAddLife"}) {
        player.tap(button);
        player.wait(1);
        player.application.draw();
        player.tap("btnClose");
        player.wait(1.5);
    }
    player.goToMap("episode_4");
    startLevel(player, "level_59");
    player.application.draw();
    player.goTo(Names::OPEN_MOON);
    player.goTo(Names::OPEN_PLANET);
}

const bench::Row memory("memory after 20 rounds through the screens", 1.05, "×", [] {
    Watcher player({.level = 60});
    double afterSecond = 0;
    for (int round = 1; round <= 20; ++round) {
        goRound(player);
        // The first two rounds fill whatever is loaded once and kept; growth is counted only from
        // there. With 100 MB after round two, the budget of 1.05 allows 105 after round twenty.
        if (round == 2) afterSecond = bench::megabytesInUse();
    }
    return bench::megabytesInUse() / afterSecond;
});

}  // namespace
