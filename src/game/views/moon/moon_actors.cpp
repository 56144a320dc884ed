#include "game/views/moon/moon_actors.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "game/controller/level/level_vo.h"
#include "game/dataBase/friends/friends.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/views/map/map_friends.h"
#include "game/views/moon/moon_camera.h"
#include "game/views/moon/moon_markers.h"
#include "game/views/moon/moon_screen.h"
#include "game/views/widgets/avatar.h"
#include "game/views/world/friend_frame.h"

namespace game {

using platform::Facade;
using platform::Point;
using platform::Tween;
using tarvex::Composition2D;

namespace {

constexpr double advanceDelaySeconds = 2, focusSeconds = 1;
constexpr double pointsASecond = 130, longestFlightSeconds = 4;
/// Above the last episode.
constexpr double ravenLeavesBy = 200;

MoonMediatorProxy& state() { return *Facade::instance().model.get<MoonMediatorProxy>(); }
MoonProxy& moon() { return Facade::instance().model.get<ProgressProxy>()->moon(); }
MoonControlMediator& camera() { return *Facade::instance().view.get<MoonControlMediator>(); }

double secondsTo(const Traveller& bird, Point target) {
    const Point way = target - bird.view()->position();
    return std::min(std::hypot(way.x, way.y) / pointsASecond, longestFlightSeconds);
}

Point frameOver(Point marker) { return marker - Point{0, state().settings().avatarOffsetY}; }

}  // namespace

MoonActorsController::MoonActorsController(MoonMediator& screen, Composition2D& layer)
    : screen_(&screen), layer_(&layer) {
    const MapSettings& settings = state().settings();
    const auto place = [&layer](const platform::Ref<Composition2D>& actor, const char* name, Point where) {
        actor->setName(name);
        actor->setPosition(where);
        layer.addChild(actor);
    };
    const LevelData* const level = moon().getLevelByAlias(state().heroLevelPosition);
    const MoonLevelMarker* const own = screen.markerOf(level);
    const Point stand = own ? own->position() : Point{};

    placeFriends();
    if (const MoonLevelMarker* next = screen.markerOf(level ? level->next() : nullptr)) {
        raven_ = Traveller(screen.makeView(settings.raven), Traveller::Drawn::left, settings.ravenFPS, true);
        place(raven_.view(), "raven", next->position());
    }
    playerFrame_ = screen.makeView(settings.playerFrame);
    playerFrame_->setTouchable(false);
    showAvatar(*playerFrame_, Facade::instance().model.get<PlayerProxy>()->avatarDef());
    place(playerFrame_, "player", frameOver(stand));
    hero_ = Traveller(screen.makeView(settings.hero), Traveller::Drawn::right, settings.heroFPS, true);
    place(hero_.view(), "hero", stand);
    camera().focus(stand);
}

MoonActorsController::~MoonActorsController() = default;

void MoonActorsController::placeFriends() {
    friends_ = platform::make<MapFriends>(*layer_);
    for (const auto& one : Facade::instance().model.get<FriendsProxy>()->generateFriendsListInApp()) {
        const MoonLevelMarker* const marker = screen_->markerOf(one->currentMoonLevel());
        if (!marker) continue;
        const auto frame = screen_->makeView(state().settings().friendFrame);
        frame->addComponent<AvatarCmp>(*one);
        friends_->add(frame, marker->position());
    }
}

// The advance

void MoonActorsController::refreshPosition() {
    LevelData* const last = moon().lastUnlockedLevel();
    if (goal_ || !last || last->alias() == state().heroLevelPosition) return;
    // Whoever leaves in the middle of it finds the hero there when he comes back.
    state().heroLevelPosition = last->alias();
    MoonLevelMarker* const marker = screen_->markerOf(last);
    if (!marker) return;
    goal_ = last;
    input_.take(*this);
    marker->cover();
    Tween::wait(this, advanceDelaySeconds)->onComplete({this, &MoonActorsController::partClouds});
}

void MoonActorsController::partClouds() {
    if (!screen_->openEpisode(goal_->episode()->order())) return moveRaven();
    // The clouds lie above what he sees from the last level before them.
    camera().focus(screen_->markerOf(goal_.get())->position(), focusSeconds);
    Tween::wait(this, MoonMediator::CLOUDS_SECONDS)->onComplete({this, &MoonActorsController::moveRaven});
}

void MoonActorsController::moveRaven() {
    const Point goal = screen_->markerOf(goal_.get())->position();
    camera().focus(goal, focusSeconds);
    if (!raven_.view()) return moveHero();
    const MoonLevelMarker* const next = screen_->markerOf(goal_->next());
    const Point perch =
        next ? next->position() : Point{goal.x, MoonMediator::topOf(*goal_->episode()) - ravenLeavesBy};
    raven_.flyTo(perch, secondsTo(raven_, perch), {this, &MoonActorsController::moveHero});
}

void MoonActorsController::moveHero() {
    if (raven_.view()) raven_.view()->setScaleX(1);
    MoonLevelMarker& marker = *screen_->markerOf(goal_.get());
    marker.uncover(state().settings().splashFPS);
    const double seconds = secondsTo(hero_, marker.position());
    Traveller::carry(*playerFrame_, frameOver(marker.position()), seconds);
    hero_.flyTo(marker.position(), seconds, {this, &MoonActorsController::finishAdvance});
}

void MoonActorsController::finishAdvance() {
    hero_.view()->setScaleX(1);
    input_.release();
    const auto reached = std::exchange(goal_, nullptr);
    if (reached.get() != moon().lastUnlockedLevel()) return refreshPosition();
    Facade::instance().send(GameNotifications::PREPARE_LEVEL,
                            platform::make<PrepareLevelVO>(reached->alias()));
}

}  // namespace game
