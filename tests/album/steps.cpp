/*
 * Builds the steps that bring a player to a page, and some of the saved states to start from. A
 * function that returns a Step does nothing yet when called: it copies its arguments into a
 * closure, which acts when it is run with a Player. Larger steps run smaller ones through take(),
 * as play() does with startWindow(). The saved states make their finer changes in a function kept
 * in `also`.
 */
#include "album/steps.h"

#include <algorithm>

#include "game/controller/open_screen_vo.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/views/map/map_screen.h"
#include "game/views/splash_screen.h"
#include "support/levels.h"
#include "support/locks.h"

namespace album {

using namespace game;
using platform::make;

bool isUp(Player& player, std::string_view screen) {
    return std::ranges::any_of(player.facade.view.all(), [&](const auto& mediator) {
        // The exact class counts: a mediator of a derived class does not answer to the name of its
        // base.
        if (mediator->exactClass().name != screen) return false;
        const auto* window = dynamic_cast<tarvex::WindowBaseMediator*>(mediator.get());
        // What is no window is up once its mediator is registered. A window must also have a
        // display on the stage and not be hidden.
        return !window || (window->display() && window->display()->stage() && !window->hidden);
    });
}

Step until(std::string screen) {
    return [=](Player& player) { player.waitUntil([&] { return isUp(player, screen); }); };
}

Step after(double seconds) {
    return [=](Player& player) { player.wait(seconds); };
}

Step told(std::string json) {
    return [=](Player&) { transferData(platform::parseJson(json)); };
}

Step toMap(int episode) {
    return [=](Player& player) {
        player.proxy<ProgressProxy>().world().targetEpisode = EpisodeAlias::of(episode);
        player.facade.send(GameNotifications::OPEN_MAP, make<OpenMapVO>());
        // Gives the splash time to come up, since one that has not come yet would pass for gone.
        player.wait(0.5);
        player.waitUntilGone<SplashScreenMediator>();
    };
}

Step toMoon() {
    return [](Player& player) {
        player.tap("btnMoon");
        until("MoonMediator").take(player);
        player.waitUntilGone<SplashScreenMediator>();
    };
}

Step lookAt(std::string thing) {
    return [=](Player& player) {
        const platform::DisplayObject* view = player.shown(thing);
        if (!view) throw std::runtime_error("the map has no " + thing);
        player.facade.view.get<MapMediator>()->onMetaMove(view->x(), view->y());
    };
}

Step startWindow(std::string level) {
    return [=](Player& player) {
        const bool bonus = level.starts_with("bonus");
        player.facade.send(
            GameNotifications::PREPARE_LEVEL,
            bonus ? make<PrepareLevelVO>(level, PrepareLevelVO::Window::bonus) : make<PrepareLevelVO>(level));
    };
}

Step play(std::string level) {
    return [=](Player& player) {
        startWindow(level).take(player);
        player.tap("btnPlay");
        waitForFirstShot(player);
    };
}

Step win(int stars) {
    return [=](Player& player) { winLevel(player, stars); };
}

Saved lacking(int level, std::vector<std::string> steps) {
    // The list is copied, as the function outlives this call. A step that the state does not hold
    // is passed over.
    return {.level = level, .also = [steps](LocalState& state) {
                for (const std::string& step : steps) std::erase(state.tutorials, step);
            }};
}

void endlessLives(LocalState& state) {
    state.unlimitLivesCount = 3600;
    state.unlimitLivesTimeStamp = Player::firstDate;
}

Saved connected(int level) {
    return {
        .level = level, .also = [](LocalState& state) { state.isFBRewardRecived = true; }, .connected = true};
}

Saved connectedAtGate() {
    Saved saved = connected(40);
    // The capture copies the old function before `also` is replaced, so both changes are made:
    // first the thanks, then the gate.
    saved.also = [thanked = saved.also](LocalState& state) {
        thanked(state);
        waitAtGate(state);
    };
    return saved;
}

}  // namespace album
