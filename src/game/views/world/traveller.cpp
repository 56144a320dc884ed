/*
 * Moves the hero and his portrait over a map or the moon, and sets the raven there if it has a
 * place. A Traveller turns a bird and flies it; Party puts them into one layer and flies hero and
 * portrait in equal bows, so that they keep their distance. seatOn() chooses where the hero lands
 * by a marker and kiteOver() on which side the portrait hangs, both by what they would hide of the
 * sights passed in.
 */
#include "game/views/world/traveller.h"

#include <algorithm>

#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/views/mediators.h"
#include "game/views/widgets/avatar.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/living.h"
#include "game/views/world/world_screen.h"

namespace game {

using platform::Goal;
using platform::Point;
using platform::Rect;
using platform::Ref;
using platform::Tween;
using tarvex::Composition2D;

namespace {

// The bow rises above the higher end by as much as the flight is wide, up to 110: by 40 for 40
// sideways, by 110 for 300, by nothing straight up or down. Two things whose starts and targets
// lie equally far apart therefore stay together on the way.
Ref<Tween> flyInBow(platform::DisplayObject& thing, Point target, double seconds) {
    constexpr double highestBow = 110;
    const double bow = std::min(highestBow, std::abs(target.x - thing.x()));
    const double summit = std::min(thing.y(), target.y) - bow;
    return Tween::to(&thing, seconds, {{"x", target.x}, Goal::bent("y", thing.y(), summit, target.y)},
                     platform::ease::quadInOut);
}

// Round the point where the hero stands: he himself, and where the player's portrait can fly on its string,
// by the labels of its layout.
constexpr Rect body{-40, -136, 74, 108}, bodyInHelmet{-46, -136, 92, 108};
struct Kite {
    std::string_view label;
    Rect place;
};
constexpr Kite kites[]{
    {"left", {-85, -161, 58, 58}}, {"right", {27, -161, 58, 58}}, {"above", {-29, -217, 58, 58}}};
/// Where he may sit on a marker: from its middle along the petals to the ground beside it. The last two are
/// for the moon, where the markers leave more room, and his helmet needs it.
constexpr Point seats[]{{0, 0},   {24, 2},   {-24, 2}, {46, 12}, {-46, 12},
                        {64, 34}, {-64, 34}, {84, 34}, {-84, 34}};

/// The raven's, who sits on the next marker.
Rect headOf(const platform::DisplayObject& raven) { return {raven.x() - 40, raven.y() - 120, 76, 60}; }

// At equal cost the first wins, so with nothing to hide the portrait hangs on the left.
const Kite& kiteOver(Point hero, const Sights& sights) {
    return *std::ranges::min_element(kites, {},
                                     [&](const Kite& kite) { return hiddenBy(kite.place, hero, sights); });
}

/// The seat from which he and the portrait hide least.
Point seatOn(Point marker, const Sights& sights, bool withHelmet) {
    // Each seat is judged with the portrait on the side that is best for that seat. `others` lacks
    // the marker itself, which leastHiding() has taken out.
    const auto hidden = [&](Point seat, const Sights& others) {
        const Point hero = marker + seat;
        return hiddenBy(withHelmet ? bodyInHelmet : body, hero, others) +
               hiddenBy(kiteOver(hero, others).place, hero, others);
    };
    const std::span all(seats);
    return marker + leastHiding(withHelmet ? all : all.first(all.size() - 2), marker, sights, hidden);
}

}  // namespace

Traveller::Traveller(Ref<Composition2D> view, Drawn drawn, double fps, bool withHelmet)
    : view_(std::move(view)), drawn_(drawn) {
    // Lets a touch through to the marker under the bird.
    view_->setTouchable(false);
    view_->setInnerFPS(fps);
    showAirMasks(*view_, withHelmet);
    if (auto* helmet = view_->getExemplarByName("bubble_air")) helmet->setVisible(withHelmet);
}

void Traveller::lookAsDrawn() {
    // A party without a raven keeps a Traveller that has no view.
    if (view_) view_->setScaleX(1);
}

void Traveller::cheer() { showLabel(*view_, "cheer"); }

Ref<Tween> Traveller::flyTo(Point target, double seconds, const platform::Callback<>& then) {
    Composition2D* const bird = view_.get();
    const Drawn ahead = target.x > bird->x() ? Drawn::right : Drawn::left;
    // Mirrored when it flies against the way it is drawn: the raven, drawn to the left, gets -1 on
    // a flight to the right. It stays so after landing, until lookAsDrawn().
    bird->setScaleX(ahead == drawn_ ? 1 : -1);
    showLabel(*bird, "move");
    const auto land = [bird, then] {
        // Comes before `then`, so that `then` can choose another label, as hoverAbove() does to
        // keep the wings moving.
        showLabel(*bird, "idle");
        then();
    };
    return flyInBow(*bird, target, seconds)->onComplete({bird, land});
}

Party::Party(const WorldScreen& screen, Composition2D& layer, const MapSettings& settings, Point heroAt,
             std::optional<Point> ravenAt, const Sights& sights)
    : hero(screen.makeView(settings.hero), Traveller::Drawn::right, settings.heroFPS, screen.isMoon()),
      portrait_(screen.makeView(settings.playerFrame)),
      overHero_{0, -settings.avatarOffsetY},
      withHelmet_(screen.isMoon()),
      face_{settings.faceWidth, settings.faceHeight} {
    // The names given here are those by which birdsOver() finds the actors.
    const auto place = [&layer](const Ref<Composition2D>& actor, const char* name, Point where) {
        actor->setName(name);
        actor->setPosition(where);
        layer.addChild(actor);
    };
    if (ravenAt) {
        raven = {screen.makeView(settings.raven), Traveller::Drawn::left, settings.ravenFPS, screen.isMoon()};
        place(raven.view(), "raven", *ravenAt);
    }
    portrait_->setTouchable(false);
    // The network may tell only now what he looks like.
    const auto showFace = [frame = portrait_.get(), face = face_] {
        showAvatar(*frame, proxy<PlayerProxy>().avatarDef(), face);
    };
    listen(GameNotifications::DATA_UPDATED, {portrait_.get(), showFace});
    const Point seat = seatOn(heroAt, sights, withHelmet_);
    place(portrait_, "player", seat + overHero_);
    place(hero.view(), "hero", seat);
    // Must follow the placing of the raven, whose head is measured from where it sits.
    holdPortrait(seat, sights);
}

// May settle on another side than seatOn() reckoned with, since the raven's head counts here as
// well.
void Party::holdPortrait(Point heroAt, const Sights& sights) {
    Sights faces = sights;
    if (raven.view()) faces.push_back(headOf(*raven.view()));
    showLabel(*portrait_, kiteOver(heroAt, faces).label);
    showAvatar(*portrait_, proxy<PlayerProxy>().avatarDef(), face_);
}

void Party::hoverAbove(Point marker, double seconds, const platform::Callback<>& then) {
    constexpr Point overTheRaven{0, -136};
    const Point place = marker + overTheRaven;
    Composition2D* const bird = hero.view().get();
    // The same time as the hero's and the same offset at both ends keep the portrait above him.
    flyInBow(*portrait_, place + overHero_, seconds);
    const auto hover = [bird, then] {
        showLabel(*bird, "move");
        then();
    };
    hero.flyTo(place, seconds, {bird, hover});
}

Ref<Tween> Party::flyHeroTo(Point marker, double seconds, const platform::Callback<>& then,
                            const Sights& sights) {
    const Point seat = seatOn(marker, sights, withHelmet_);
    // Turned before they set off, to the side that suits the seat where they will land.
    holdPortrait(seat, sights);
    flyInBow(*portrait_, seat + overHero_, seconds);
    return hero.flyTo(seat, seconds, then);
}

}  // namespace game
