#include "game/views/world/traveller.h"

#include <algorithm>

#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/proxies.h"
#include "game/views/widgets/avatar.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/living.h"
#include "game/views/world/world_screen.h"

namespace game {

using platform::Goal;
using platform::Point;
using platform::Ref;
using platform::Tween;
using tarvex::Composition2D;

namespace {

Ref<Tween> flyInBow(platform::DisplayObject& thing, Point target, double seconds) {
    constexpr double bowHeight = 110;
    const double summit = std::min(thing.y(), target.y) - bowHeight;
    return Tween::to(&thing, seconds, {{"x", target.x}, Goal::bent("y", thing.y(), summit, target.y)},
                     platform::ease::quadInOut);
}

}  // namespace

Traveller::Traveller(Ref<Composition2D> view, Drawn drawn, double fps, bool withHelmet)
    : view_(std::move(view)), drawn_(drawn) {
    view_->setTouchable(false);
    view_->setInnerFPS(fps);
    showAirMasks(*view_, withHelmet);
    if (auto* helmet = view_->getExemplarByName("bubble_air")) helmet->setVisible(withHelmet);
}

void Traveller::lookAsDrawn() {
    if (view_) view_->setScaleX(1);
}

void Traveller::cheer() { showLabel(*view_, "cheer"); }

Ref<Tween> Traveller::flyTo(Point target, double seconds, const platform::Callback<>& then) {
    Composition2D* const bird = view_.get();
    const Drawn ahead = target.x > bird->x() ? Drawn::right : Drawn::left;
    bird->setScaleX(ahead == drawn_ ? 1 : -1);
    showLabel(*bird, "move");
    const auto land = [bird, then] {
        showLabel(*bird, "idle");
        then();
    };
    return flyInBow(*bird, target, seconds)->onComplete({bird, land});
}

Party::Party(const WorldScreen& screen, Composition2D& layer, const MapSettings& settings, Point heroAt,
             std::optional<Point> ravenAt)
    : hero(screen.makeView(settings.hero), Traveller::Drawn::right, settings.heroFPS, screen.isMoon()),
      portrait_(screen.makeView(settings.playerFrame)),
      overHero_{0, -settings.avatarOffsetY} {
    const auto place = [&layer](const Ref<Composition2D>& actor, const char* name, Point where) {
        actor->setName(name);
        actor->setPosition(where);
        layer.addChild(actor);
    };
    if (ravenAt) {
        raven = {screen.makeView(settings.raven), Traveller::Drawn::left, settings.ravenFPS, screen.isMoon()};
        place(raven.view(), "raven", *ravenAt);
    }
    showAvatar(*portrait_, proxy<PlayerProxy>().avatarDef());
    portrait_->setTouchable(false);
    place(portrait_, "player", heroAt + overHero_);
    place(hero.view(), "hero", heroAt);
}

Ref<Tween> Party::flyHeroTo(Point target, double seconds, const platform::Callback<>& then) {
    flyInBow(*portrait_, target + overHero_, seconds);
    return hero.flyTo(target, seconds, then);
}

}  // namespace game
