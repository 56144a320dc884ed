/*
 * Plays the game as a person would, by looking, tapping, swiping and waiting. walk is the heart:
 * at each step it notes what has come into sight, clears what stands in the way, and only if
 * nothing does takes the caller's own step, until the caller's condition holds. findALevel, enter,
 * visit, goTo and comeToRest differ in that condition, in that step and in whether offers to start
 * a level are taken. inSight_ and met carry what was seen from one walk to the next.
 */
#include "support/wanderer.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/views/gui/in_game_gui.h"
#include "game/views/map/map_screen.h"
#include "game/views/moon/moon_screen.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/preloader.h"
#include "game/views/splash_screen.h"
#include "game/views/tutorial/comics_screen.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/windows/level/start_windows.h"
#include "support/drawn.h"
#include "support/game_room.h"
#include "tarvex/utils/components/button_component.h"

using namespace game;
using platform::DisplayObject;
using platform::Point;
using platform::Random;

namespace {

constexpr RoomInsides room;
constexpr int mostSteps = 300;
constexpr int hour = 3600;

using Visit = std::function<void(DisplayObject&)>;

void forEachTouchable(const Visit& visit, DisplayObject& view) {
    if (!view.visible() || !view.touchable()) return;
    visit(view);
    if (const auto* container = dynamic_cast<platform::Container*>(&view)) {
        for (const auto& child : container->children()) forEachTouchable(visit, *child);
    }
}

void forEachTouchable(const Visit& visit) {
    if (auto* renderer = platform::Renderer::current()) forEachTouchable(visit, *renderer->stage());
}

}  // namespace

bool tapFirstOf(Player& player, std::initializer_list<std::string_view> names) {
    // The order of names is the order of preference; one without a place to tap is passed over.
    for (const std::string_view name : names) {
        if (const auto place = Player::placeToTap(name)) return player.tap(*place), true;
    }
    return false;
}

void requireSaneCounts(const LocalState& state) {
    const auto require = [](int count, const std::string& what) {
        if (count < 0) throw std::runtime_error("he has " + std::to_string(count) + " " + what);
    };
    require(state.coins, "coins");
    require(state.feather, "feathers");
    require(state.fortunaSpins, "spins");
    require(state.lives, "lives");
    require(state.balloons, "balloons");
    for (const LocalState::Item& booster : state.items) require(booster.count, booster.alias);
}

std::vector<Button> buttonsInReach() {
    std::vector<Button> buttons;
    forEachTouchable([&](DisplayObject& view) {
        auto* button = dynamic_cast<tarvex::Composition2D*>(&view);
        if (!button || !button->hasComponent<tarvex::ButtonComponent>()) return;
        if (const auto place = Player::placeToTap(view)) buttons.push_back({pathOf(&view), *place});
    });
    return buttons;
}

bool Wanderer::mayShoot() const {
    const auto* level = player_.facade.model.get<CurrentLevelProxy>();
    return level && level->completeEnable && player_.sees<InGameGUI>() && player_.windows().empty() &&
           room.room() && room.room()->active() && room.ready() && !room.room()->paused() &&
           !player_.visible("practiceSheet");
}

void Wanderer::findALevel() {
    walk(
        Offers::take, [this] { return mayShoot(); },
        [this] {
            // Read anew at each step, as a restart in clearTheWay may have come between.
            const LocalState& state = player_.state();
            const std::string episode = state.getWorldEpisodeData(state.curentOpenLevelAlias).text("alias");
            if (!isAt(episode)) return headFor(episode);
            reachFor("launcher_" + std::to_string(aliasNumber(state.curentOpenLevelAlias)));
        });
}

void Wanderer::enter(std::string_view episode, const std::string& marker) {
    // Offers are declined on the way and taken only after arrival, or he could end up in a level
    // of another episode.
    goTo(episode);
    walk(
        Offers::take, [this] { return mayShoot(); },
        [&] {
            if (!isAt(episode)) return headFor(episode);
            reachFor(marker);
        });
}

void Wanderer::visit(std::string_view episode, const std::string& thing) {
    bool tapped = false;
    goTo(episode);
    walk(
        Offers::decline, [&] { return tapped; },
        [&] {
            if (!isAt(episode)) return headFor(episode);
            tapped = reachFor(thing);
        });
    player_.wait(1);
    // walk stops at the tap without another look, so what the tap opened is noted here.
    look();
}

void Wanderer::goTo(std::string_view episode) {
    int calm = 0;  // a window may yet be on its way
    walk(
        Offers::decline, [&] { return calm == 3; },
        [&] {
            // Three quiet steps at the episode are wanted; being elsewhere starts the count again,
            // while a step spent on a window leaves it as it is.
            if (isAt(episode)) return void(++calm);
            calm = 0;
            headFor(episode);
        });
}

void Wanderer::comeToRest() {
    bool bare = false;
    // Inside a level clearTheWay never leaves the step to the caller, so bare alone could not end
    // the walk there; mayShoot does.
    walk(
        Offers::decline, [&] { return bare || mayShoot(); },
        [&] { bare = !player_.sees<SplashScreenMediator>(); });
}

bool Wanderer::look() {
    bool newWindow = false;
    std::vector<platform::Weak<platform::Mediator>> now;
    for (const auto& mediator : player_.facade.view.all()) {
        const auto* window = dynamic_cast<const tarvex::WindowBaseMediator*>(mediator.get());
        // A window off the stage is left out of now as well, so it still counts as new when it is
        // shown.
        if (window && !(window->display() && window->display()->stage())) continue;
        now.emplace_back(mediator.get());
        if (std::ranges::any_of(inSight_, [&](const auto& seen) { return seen.get() == mediator.get(); }))
            continue;
        newWindow |= window != nullptr;
        const auto* lesson = dynamic_cast<const TutorialMediator*>(mediator.get());
        // Counts arrivals, not steps in sight: what leaves and comes back counts again. Lessons go
        // by their step, others by class name.
        ++met[lesson ? lesson->step() : std::string(mediator->exactClass().name)];
    }
    inSight_ = std::move(now);
    return newWindow;
}

void Wanderer::walk(Offers offers, const std::function<bool()>& arrived,
                    const std::function<void()>& onward) {
    for (int step = 0; !arrived(); ++step) {
        if (step == mostSteps) player_.waitUntil(arrived, 1);
        if (!look() && !clearTheWay(offers, step)) onward();  // he reads a window before he answers it
        player_.wait(0.7);
    }
}

/// False when nothing is in it.
bool Wanderer::clearTheWay(Offers offers, int step) {
    if (player_.application.ending()) return player_.killAndRestart(), true;
    if (tapFirstOf(player_, {"practiceSheet.btnNo", "practiceSheet.btnOnly", "practiceSheet.btnClose"}))
        return true;
    // True even when btnPlay is not there yet, so that he waits for the preloader instead of
    // heading on.
    if (player_.sees<PreloaderRenderMediator>() && player_.windows().empty())
        return tapFirstOf(player_, {"btnPlay"}), true;
    if (player_.sees<TutorialComicsMediator>() && tapFirstOf(player_, {"btn"})) return true;

    const bool outsideALevel = !player_.sees<InGameGUI>();
    // Without lives or balloons, or at a locked episode, only time helps, so at steps 18, 37, 56
    // and so on the restart below is given five hours, 18000 s.
    const bool mustWait = player_.state().lives == 0 || player_.state().balloons == 0 ||
                          !player_.state().lockedEpisodeAlias.empty();
    // Prime, like the seven below: else a round of windows could fall into step with it, and never end.
    if (mustWait && outsideALevel && step % 19 == 18) return player_.restart(5 * hour), true;

    // A declined offer goes on to the windows below, where btnPlay is not among the answers.
    const bool offered = player_.sees<StartLevelMediator>() || player_.sees<StartBonusLevelMediator>();
    if (offered && offers == Offers::take && tapFirstOf(player_, {"btnPlay"})) return true;
    if (!player_.windows().empty()) {
        // At steps 6, 13, 20 and so on btnClose goes first; at others it comes only after the
        // buttons that accept.
        const bool fedUp = step % 7 == 6;  // what he asks for may be refused for ever
        if (fedUp && tapFirstOf(player_, {"btnClose"})) return true;
        if (!tapFirstOf(player_, {"btnContinue", "btnGet", "btnTake", "btnAccept", "btnClose", "btnOk"}))
            tapAnything();
        return true;
    }
    // The only false, and so the one way on to the caller's step; it never comes inside a level.
    if (CommonProxy::userControlEnable() && outsideALevel) return false;
    player_.tap(Point{325, 400});  // a story, or the level's goal
    return true;
}

bool Wanderer::isAt(std::string_view episode) const {
    if (player_.sees<SplashScreenMediator>()) return false;
    if (episode == MOON) return player_.sees<MoonMediator>();
    return player_.sees<MapMediator>() && player_.proxy<ProgressProxy>().world().targetEpisode == episode;
}

void Wanderer::headFor(std::string_view episode) {
    // From elsewhere btnWorld comes first. On the planet the episode's own button is preferred;
    // while it is out of reach btnNext is tapped, and the next step tries again.
    if (!player_.sees<PlanetMediator>()) {
        tapFirstOf(player_, {"btnWorld"});
    } else {
        tapFirstOf(player_, {episode == MOON ? "btnMoon" : episode, "btnNext"});
    }
}

/// True when he has tapped it; else he has scrolled towards the nearest of that name.
bool Wanderer::reachFor(const std::string& thing) {
    if (tapFirstOf(player_, {thing})) return true;
    constexpr Point middle{325, 560};
    std::vector<Point> ways;
    forEachTouchable([&](const DisplayObject& view) {
        if (Player::hasPath(view, thing)) ways.push_back(middle - view.localToGlobal({}));
    });
    // std::ranges::min must not be given an empty range.
    if (ways.empty()) return false;
    const Point way = std::ranges::min(ways, {}, [](Point one) { return std::hypot(one.x, one.y); });
    // A view at (325, 1360) lies 800 below the middle: way is (0, -800), cut to -300, so the swipe
    // runs from y 560 to 260, and the next step goes on from there.
    player_.swipe(middle, middle + Point{std::clamp(way.x, -200.0, 200.0), std::clamp(way.y, -300.0, 300.0)});
    return false;
}

void Wanderer::tapAnything() {
    const std::vector<Button> buttons = buttonsInReach();
    // With no button in reach a random place gets the tap; this also keeps Random::below from
    // being asked with 0.
    if (buttons.empty()) return player_.tap(Point{Random::between(50, 600), Random::between(100, 1050)});
    player_.tap(buttons[static_cast<std::size_t>(Random::below(static_cast<int>(buttons.size())))].place);
}
