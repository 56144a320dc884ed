#include "game/views/map/feather_flight.h"

#include <algorithm>

#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "game/views/lobby/lobby_gui.h"
#include "platform/core/clock.h"
#include "platform/facade/facade.h"
#include "platform/scene/filter.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/particle.h"

namespace game {

using platform::DisplayObject;
using platform::Facade;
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

constexpr const char* screenName = "FeatherLayer";
constexpr const char* featherLink = "particles/puzzle/texture.png";
constexpr const char* burstLink = "particles/effects/killChick/particle.pex";
constexpr std::string_view targetName = "metaGameIcon";
constexpr double swollen = 2.5;
constexpr double secondsBetween = 0.6;

/// Each of a level's three feathers has a colour and a way of its own.
struct Feather {
    double hue;         // in half turns
    double bendSpread;  // how much of the way up, by lot, it may make before it bends
    double side;        // how far it swings out, as a part of that way
};
constexpr Feather feathers[] = {{-0.3, 0.02, -0.1}, {-0.7, 0.2, 0}, {0.7, 0.2, 0.1}};

DisplayObject& starOf(tarvex::Composition2D& marker, int index) {
    return marker.child("chick" + std::to_string(index + 1));
}
DisplayObject& haloOf(tarvex::Composition2D& marker, int index) {
    return marker.child("chickB" + std::to_string(index + 1));
}

}  // namespace

FeathersReceiveTween::FeathersReceiveTween(tarvex::Progress& loading) {
    const auto request = [&](const char* link, Ref<ViewDefinition> FeathersReceiveTween::*blueprint) {
        const auto keep = [this, blueprint](const Result& result) {
            this->*blueprint = result.data().object<ViewDefinition>();
        };
        tarvex::Render::getView(link, {this, keep}, loading.concat());
    };
    request(burstLink, &FeathersReceiveTween::burst_);
    request(featherLink, &FeathersReceiveTween::feather_);
    layer_->setTouchable(false);
    Facade::instance().send(tarvex::LayersNotifications::OPEN_LAYER,
                            make<tarvex::OpenLayerVO>(layer_, screenName, tarvex::GameLayer::CHICKS));
}

void FeathersReceiveTween::start(tarvex::Composition2D& marker, int prevCount, int newCount) {
    for (int index = 0; index < std::ssize(feathers); ++index) {
        starOf(marker, index).setVisible(index < prevCount);
        haloOf(marker, index).setVisible(false);
        if (index < prevCount || index >= newCount) continue;
        Tween::wait(&marker, 0.0001 + secondsBetween * index)
            ->onComplete({this, [this, view = &marker, index] { swell(*view, index); }});
    }
}

void FeathersReceiveTween::swell(tarvex::Composition2D& marker, int index) {
    DisplayObject* const star = &starOf(marker, index);
    DisplayObject* const halo = &haloOf(marker, index);
    const platform::Callback<> shine{halo, [star, halo] {
                                         halo->setScale(star->scaleX() / 3);
                                         halo->setAlpha((star->scaleX() - 1) / (swollen - 1));
                                     }};
    const auto settled = [this, star, halo, index] {
        halo->setVisible(false);
        release(*star, index);
    };
    const auto settle = [this, star, shine, settled] {
        Tween::to(star, 1, {{"scale", 1}}, ease::elasticOut)->onUpdate(shine)->onComplete({this, settled});
    };
    star->setVisible(true);
    halo->setVisible(true);
    Tween::to(star, 0.3, {{"scale", swollen}}, ease::cubicOut)->onUpdate(shine)->onComplete({this, settle});
    tarvex::Audio::play(Sounds::SOUND_MAP_PUZZLE_ADD, false, tarvex::AudioGroup::SOUND);
}

void FeathersReceiveTween::release(const DisplayObject& star, int index) {
    const Ref<DisplayObject> made = feather_ ? feather_->getNew() : nullptr;
    if (!made) return;
    DisplayObject* const feather = made.get();
    const Feather& kind = feathers[index];
    const auto colour = make<platform::ColorMatrixFilter>();
    colour->adjustSaturation(0.6);
    colour->adjustHue(kind.hue);
    colour->adjustBrightness(0.12);
    const Point from = star.matrixTo(layer_.get())({});
    feather->setPivot({feather->width() / 2, feather->height() / 2});
    feather->setPosition(from);
    feather->setScale(0.2);
    feather->setFilter(colour);
    layer_->addChild(made);

    const auto target = make<StagePointVO>(from);
    Facade::instance().send(GameNotifications::GET_LOBBY_EXEMPLAR_LOCATION, target, targetName);
    const Point to = target->point;
    const double rise = to.y - from.y;
    const Point bend{std::clamp(from.x + kind.side * std::abs(rise), 100.0, 900.0),
                     from.y + rise * (0.1 + Random::unit() * kind.bendSpread)};
    const double turn = bend.x < from.x ? -1 : 1;

    const auto arrive = [this, feather, to] {
        feather->removeFromParent(true);
        burst(to);
    };
    const auto dash = [this, feather, to, turn, arrive] {
        Tween::to(feather, 1 + Random::unit(), {{"x", to.x}, {"y", to.y}, {"rotation", -5 * turn}},
                  ease::cubicIn)
            ->onComplete({this, arrive});
    };
    Tween::to(feather, 2 + Random::unit(),
              {Goal::through("x", {from.x, (from.x + bend.x) / 2, bend.x}),
               Goal::through("y", {from.y, from.y + (bend.y - from.y) * 0.8, bend.y}),
               {"scale", 1},
               {"rotation", 3 * turn}},
              ease::cubicInOut)
        ->onComplete({this, dash});
}

void FeathersReceiveTween::burst(Point place) {
    const auto sparks = burst_ ? burst_->getNew<tarvex::Particle2D>() : nullptr;
    if (!sparks) return;
    sparks->setPosition(place);
    sparks->addEventListener(platform::Event::complete,
                             {sparks.get(), [view = sparks.get()] { view->removeFromParent(true); }});
    layer_->addChild(sparks);
    sparks->start(0.1);
}

void FeathersReceiveTween::dispose() {
    Facade::instance().send(tarvex::LayersNotifications::CLOSE_SCREEN,
                            make<tarvex::CloseLayerWithNameVO>(screenName, true));
    Object::dispose();
}

}  // namespace game
