/*
 * Sets the hero, the raven and the friends beside the screen's level markers, and plays the
 * advance as a chain of callbacks in which each step starts the next. `goal_` is set from the
 * first step to the last and keeps a second advance from starting meanwhile. The saved
 * `heroLevelPosition` changes before anything moves, so it tells where he belongs, not where he is
 * drawn.
 */
#include "game/views/moon/moon_actors.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "game/dataBase/friends/friends.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/views/map/map_friends.h"
#include "game/views/mediators.h"
#include "game/views/moon/moon_camera.h"
#include "game/views/moon/moon_markers.h"
#include "game/views/moon/moon_screen.h"
#include "game/views/tutorial/free_stage.h"

namespace game {

using platform::Point;
using platform::Tween;
using tarvex::Composition2D;

namespace {

constexpr double advanceDelaySeconds = 2, focusSeconds = 1;
constexpr double pointsASecond = 130, longestFlightSeconds = 4;
/// The part of his flight after which the marker is free, and the hero sets out.
constexpr double ravensLead = 0.3;
/// Above the last episode.
constexpr double ravenLeavesBy = 200;

MoonMediatorProxy& state() { return proxy<MoonMediatorProxy>(); }
// Dereferenced untested: the camera must be registered before a MoonActorsController is built, as
// the constructor already focuses it.
MoonControlMediator& camera() { return *mediator<MoonControlMediator>(); }

// Up to 520 points he keeps to 130 a second, so 260 points take 2 seconds; any longer way takes 4,
// and he flies faster. The bird must have a view.
double secondsTo(const Traveller& bird, Point target) {
    const Point way = target - bird.view()->position();
    return std::min(std::hypot(way.x, way.y) / pointsASecond, longestFlightSeconds);
}

}  // namespace

MoonActorsController::MoonActorsController(MoonMediator& screen, Composition2D& layer)
    : screen_(&screen), layer_(&layer) {
    const LevelData* const level = moon().getLevelByAlias(state().heroLevelPosition);
    const MoonLevelMarker* const own = screen.markerOf(level);
    const Point stand = own ? own->position() : Point{};

    // Before the party, whose sights include the friends' faces: sights() reads `friends_`.
    placeFriends();
    const MoonLevelMarker* const next = screen.markerOf(level ? level->next() : nullptr);
    party_ = Party(screen, layer, state().settings(), stand,
                   next ? std::optional(next->position()) : std::nullopt, sights());
    camera().focus(stand);
    // Whatever level he opens, he needs no more leading.
    listen(GameNotifications::PREPARE_LEVEL, {this, [this] { invites_ = false; }});
}

MoonActorsController::~MoonActorsController() = default;

void MoonActorsController::placeFriends() {
    const auto placeOf = [this](const FriendData& one) -> std::optional<Point> {
        const MoonLevelMarker* const marker = screen_->markerOf(one.currentMoonLevel());
        return marker ? std::optional(marker->position()) : std::nullopt;
    };
    friends_ = platform::make<MapFriends>(*screen_, *layer_, state().settings(), screen_->sights(), placeOf);
}

Sights MoonActorsController::sights() const {
    Sights all = screen_->sights();
    std::ranges::copy(friends_->faces(), std::back_inserter(all));
    return all;
}

// ---- The advance ----

void MoonActorsController::refreshPosition() {
    LevelData* const last = moon().lastUnlockedLevel();
    if (goal_ || !last || last->alias() == state().heroLevelPosition) return;
    // Whoever leaves in the middle of it finds the hero there when he comes back.
    state().heroLevelPosition = last->alias();
    MoonLevelMarker* const marker = screen_->markerOf(last);
    // Without a marker there is nothing to play, and the hero's new place is merely saved. Input
    // is taken only after this last way out, since finishAdvance() alone releases it.
    if (!marker) return;
    goal_ = last;
    input_.take(*this);
    marker->cover();
    Tween::wait(this, advanceDelaySeconds)->onComplete({this, &MoonActorsController::partClouds});
}

void MoonActorsController::partClouds() {
    // When openEpisode() answers false, the raven sets out without the wait for the clouds.
    if (!screen_->openEpisode(goal_->episode()->order())) return moveRaven();
    // The clouds lie above what he sees from the last level before them.
    camera().focus(screen_->markerOf(goal_.get())->position(), focusSeconds);
    Tween::wait(this, MoonMediator::CLOUDS_SECONDS)->onComplete({this, &MoonActorsController::moveRaven});
}

void MoonActorsController::moveRaven() {
    const Point goal = screen_->markerOf(goal_.get())->position();
    camera().focus(goal, focusSeconds);
    if (!party_.raven.view()) return moveHero();
    const MoonLevelMarker* const next = screen_->markerOf(goal_->next());
    // After the last marker he leaves upwards, where y grows smaller: with the episode's top at
    // 500 he flies to 300.
    const Point perch =
        next ? next->position() : Point{goal.x, MoonMediator::topOf(*goal_->episode()) - ravenLeavesBy};
    const double seconds = secondsTo(party_.raven, perch);
    party_.raven.flyTo(perch, seconds, {this, [this] { party_.raven.lookAsDrawn(); }});
    // The hero does not wait for him to land: if the raven needs 3 seconds, the hero starts after
    // 0.9.
    Tween::wait(this, seconds * ravensLead)->onComplete({this, &MoonActorsController::moveHero});
}

void MoonActorsController::moveHero() {
    MoonLevelMarker& marker = *screen_->markerOf(goal_.get());
    marker.uncover(state().settings().splashFPS);
    const double seconds = secondsTo(party_.hero, marker.position());
    party_.flyHeroTo(marker.position(), seconds, {this, &MoonActorsController::finishAdvance}, sights());
}

void MoonActorsController::finishAdvance() {
    party_.hero.lookAsDrawn();
    input_.release();
    // Emptied before the check below, because refreshPosition() returns at once while a goal is
    // set. If a further level was unlocked during the flight, the next advance follows directly,
    // and no window is offered for the level just reached.
    const auto reached = std::exchange(goal_, nullptr);
    if (reached.get() != moon().lastUnlockedLevel()) return refreshPosition();
    invites_ = true;
    // The stage may come to rest much later. Any PREPARE_LEVEL sent until then clears `invites_`,
    // and this invitation lapses. The alias is captured because `goal_` is empty by then.
    const auto invite = [this, alias = reached->alias()] {
        if (invites_) send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>(alias));
    };
    whenStageRests({this, invite});
}

}  // namespace game
