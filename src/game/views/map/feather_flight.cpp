/*
 * Plays the arrival of a level's new feathers on a layer of its own above the map. start() gives
 * each new feather a staggered wait, after which it passes through swell(), release(), fly() and
 * dash() to the icon, where burst() throws sparks. onTheWay_ counts those not yet arrived, and the
 * last one lets go of the ceremony guard. That guard is also the sign that feathers may still set
 * out, so hurryHome() gives it up first and then shortens the flights under way.
 */
#include "game/views/map/feather_flight.h"

#include <algorithm>

#include "game/dataBase/common/ceremony.h"
#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/mediators.h"
#include "game/views/stage.h"
#include "platform/core/clock.h"
#include "platform/scene/filter.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/particle.h"

namespace game {

using platform::DisplayObject;
using platform::Goal;
using platform::make;
using platform::Point;
using platform::Random;
using platform::Ref;
using platform::Tween;
using tarvex::Result;
using tarvex::ViewDefinition;
namespace ease = platform::ease;

namespace {

constexpr const char* FEATHER = "particles/puzzle/texture.png";
constexpr const char* CHICK_DESTROY_PARTICLE = "particles/effects/killChick/particle.pex";
constexpr std::string_view META_GAME_ICON = "metaGameIcon";
constexpr const char* screenName = "FeatherLayer";
constexpr int FEATHERS_LAYER = tarvex::GameLayer::CHICKS;
constexpr double swollen = 2.5;
constexpr double secondsBetween = 0.6;

// The feathers on a marker, and the halos behind them.
constexpr const char* CHICK_STAR_1 = "chick1";
constexpr const char* CHICK_STAR_2 = "chick2";
constexpr const char* CHICK_STAR_3 = "chick3";
constexpr const char* CHICK_STAR_BACK_1 = "chickB1";
constexpr const char* CHICK_STAR_BACK_2 = "chickB2";
constexpr const char* CHICK_STAR_BACK_3 = "chickB3";

/// Each of a level's three feathers has a colour and a way of its own.
struct Feather {
    const char *star, *halo;
    double hue;         // in half turns
    double bendSpread;  // how much of the way up, by lot, it may make before it bends
    double side;        // how far it swings out, as a part of that way
};
// The index of a row is the index of the feather throughout: it picks the marker's star and halo,
// the colour and the path.
constexpr Feather feathers[] = {{CHICK_STAR_1, CHICK_STAR_BACK_1, -0.3, 0.02, -0.1},
                                {CHICK_STAR_2, CHICK_STAR_BACK_2, -0.7, 0.2, 0},
                                {CHICK_STAR_3, CHICK_STAR_BACK_3, 0.7, 0.2, 0.1}};

// The filter is made anew for each feather. A hue of -0.3 half turns is a shift of -54 degrees.
Ref<platform::ColorMatrixFilter> colourOf(const Feather& kind) {
    const auto colour = make<platform::ColorMatrixFilter>();
    colour->adjustSaturation(0.6);
    colour->adjustHue(kind.hue);
    colour->adjustBrightness(0.12);
    return colour;
}

DisplayObject& starOf(tarvex::Composition2D& marker, int index) { return marker.child(feathers[index].star); }
DisplayObject& haloOf(tarvex::Composition2D& marker, int index) { return marker.child(feathers[index].halo); }

// Asks where the icon is, with the place itself as the starting value. The answer is read straight
// after send(), so the listener has to write it into the object during that call.
Point homeFrom(Point place) {
    const auto target = make<StagePointVO>(place);
    send(GameNotifications::GET_LOBBY_EXEMPLAR_LOCATION, target, META_GAME_ICON);
    return target->point;
}

}  // namespace

FeathersReceiveTween::FeathersReceiveTween(tarvex::Progress& loading) {
    // Both pictures arrive through a callback and stay null until then. release() and burst()
    // check for that.
    const auto request = [&](const char* link, Ref<ViewDefinition> FeathersReceiveTween::* blueprint) {
        const auto keep = [this, blueprint](const Result& result) {
            this->*blueprint = result.data().object<ViewDefinition>();
        };
        tarvex::Render::getView(link, {this, keep}, loading.concat());
    };
    request(CHICK_DESTROY_PARTICLE, &FeathersReceiveTween::burst_);
    request(FEATHER, &FeathersReceiveTween::feather_);
    // The layer lies over the map, so it must let touches through.
    layer_->setTouchable(false);
    showOnStage(layer_, screenName, FEATHERS_LAYER);
}

void FeathersReceiveTween::start(tarvex::Composition2D& marker, int prevCount, int newCount) {
    for (int index = 0; index < std::ssize(feathers); ++index) {
        starOf(marker, index).setVisible(index < prevCount);
        haloOf(marker, index).setVisible(false);
        // Going from 1 feather to 3, index 0 is shown at once, while 1 and 2 start after about 0.6
        // and 1.2 seconds and onTheWay_ becomes 2.
        if (index < prevCount || index >= newCount) continue;
        ++onTheWay_;
        Tween::wait(&marker, 0.0001 + secondsBetween * index)
            ->onComplete({this, [this, view = &marker, index] { swell(*view, index); }});
    }
    ceremony_ = ceremonies().hold();
}

void FeathersReceiveTween::hurryHome() {
    constexpr double seconds = 0.25;
    if (!ceremony_) return;
    // Released before the loop: a feather still swelling on the marker then finishes there, and
    // release() counts it as arrived without a flight.
    ceremony_.release();
    for (DisplayObject* const feather : inTheAir_) {
        // Ending the old tween also drops its completion, which would otherwise start a second
        // dash or count the feather twice.
        Tween::killAllOf(feather);
        dash(feather, homeFrom(feather->position()), seconds, 0);
    }
}

void FeathersReceiveTween::swell(tarvex::Composition2D& marker, int index) {
    DisplayObject* const star = &starOf(marker, index);
    DisplayObject* const halo = &haloOf(marker, index);
    // Ties the halo to the star's scale: at 1 it is a third in size and clear, at 2.5 it is about
    // 0.83 and opaque.
    const auto shine = [star, halo] {
        halo->setScale(star->scaleX() / 3);
        halo->setAlpha((star->scaleX() - 1) / (swollen - 1));
    };
    const auto settled = [this, star, halo, index] {
        halo->setVisible(false);
        release(*star, index);
    };
    // The steps are captured by value, because the tweens call them long after swell() has
    // returned.
    const auto settle = [this, star, halo, shine, settled] {
        Tween::to(star, 1, {{"scale", 1}}, ease::elasticOut)
            ->onUpdate({halo, shine})
            ->onComplete({this, settled});
    };
    star->setVisible(true);
    halo->setVisible(true);
    Tween::to(star, 0.3, {{"scale", swollen}}, ease::cubicOut)
        ->onUpdate({halo, shine})
        ->onComplete({this, settle});
    playSound(Sounds::SOUND_MAP_PUZZLE_ADD);
}

void FeathersReceiveTween::release(const DisplayObject& star, int index) {
    const Ref<DisplayObject> made = feather_ ? feather_->getNew() : nullptr;
    // A feather that cannot fly still has to be counted, or the ceremony would wait for it for
    // good.
    if (!made || !ceremony_) return arrived();
    DisplayObject* const feather = made.get();
    // With the pivot in the middle, it grows and turns about its centre, and its position is that
    // of the centre.
    feather->setPivot({feather->width() / 2, feather->height() / 2});
    // Carries the star's origin from the marker's space into the layer's, where the flight is
    // reckoned.
    feather->setPosition(star.matrixTo(layer_.get())({}));
    feather->setScale(0.2);
    feather->setFilter(colourOf(feathers[index]));
    layer_->addChild(made);
    // A bare pointer; the layer keeps the feather alive, so it must leave this list before it
    // leaves the layer.
    inTheAir_.push_back(feather);
    fly(feather, index);
}

/// It floats up to a bend in its way, and dashes on from there.
void FeathersReceiveTween::fly(DisplayObject* feather, int index) {
    const Feather& kind = feathers[index];
    const Point from = feather->position(), to = homeFrom(from);
    const double rise = to.y - from.y;
    // For the first feather at (500, 600) with the icon at y 100, the rise is -500, so the bend
    // lies at x 450 and y between 550 and 540. The clamp keeps the swing between x 100 and 900.
    const Point bend{std::clamp(from.x + kind.side * std::abs(rise), 100.0, 900.0),
                     from.y + rise * (0.1 + Random::unit() * kind.bendSpread)};
    // Turns towards the side of the bend, and the other way during the dash: with -1 it goes to
    // -3, then to 5.
    const double turn = bend.x < from.x ? -1 : 1;

    const auto dashOn = [this, feather, to, turn] { dash(feather, to, 1 + Random::unit(), -5 * turn); };
    // Halfway to the side it has already made four fifths of the rise, which bows the path.
    Tween::to(feather, 2 + Random::unit(),
              {Goal::through("x", {from.x, (from.x + bend.x) / 2, bend.x}),
               Goal::through("y", {from.y, from.y + (bend.y - from.y) * 0.8, bend.y}),
               {"scale", 1},
               {"rotation", 3 * turn}},
              ease::cubicInOut)
        ->onComplete({this, dashOn});
}

void FeathersReceiveTween::dash(DisplayObject* feather, Point to, double seconds, double rotation) {
    const auto arrive = [this, feather, to] {
        // Comes first, so that hurryHome() cannot meet a feather that has been taken away.
        std::erase(inTheAir_, feather);
        feather->removeFromParent(true);
        burst(to);
        arrived();
    };
    Tween::to(feather, seconds, {{"x", to.x}, {"y", to.y}, {"rotation", rotation}}, ease::cubicIn)
        ->onComplete({this, arrive});
}

void FeathersReceiveTween::burst(Point place) {
    const auto sparks = burst_ ? burst_->getNew<tarvex::Particle2D>() : nullptr;
    // Without the sparks the feather has still arrived, as dash() counts it after this call.
    if (!sparks) return;
    sparks->setPosition(place);
    sparks->addEventListener(platform::Event::complete,
                             {sparks.get(), [view = sparks.get()] { view->removeFromParent(true); }});
    layer_->addChild(sparks);
    sparks->start(0.1);
}

void FeathersReceiveTween::arrived() {
    // Feathers that never left the marker are counted here too.
    if (--onTheWay_ == 0) ceremony_.release();
}

void FeathersReceiveTween::dispose() {
    // Ended midway, some feathers never arrive, so the guard is let go here.
    ceremony_.release();
    takeOffStage(screenName);
    Object::dispose();
}

}  // namespace game
