#include "game/views/world/traveller.h"

#include <algorithm>

#include "game/views/widgets/living.h"

namespace game {

using platform::Goal;
using platform::Point;
using platform::Ref;
using platform::Tween;
using tarvex::Composition2D;

namespace {

constexpr double bowHeight = 110;

void pose(Composition2D& bird, std::string_view label) {
    if (bird.hasLabel(label)) bird.gotoLabel(label);
}

}  // namespace

Traveller::Traveller(Ref<Composition2D> view, Drawn drawn, double fps, bool withHelmet)
    : view_(std::move(view)), drawn_(drawn) {
    view_->setTouchable(false);
    view_->setInnerFPS(fps);
    showAirMasks(*view_, withHelmet);
    if (auto* helmet = view_->getExemplarByName("bubble_air")) helmet->setVisible(withHelmet);
}

void Traveller::cheer() { pose(*view_, "cheer"); }

Ref<Tween> Traveller::flyTo(Point target, double seconds, const platform::Callback<>& then) {
    Composition2D* const bird = view_.get();
    const Drawn ahead = target.x > bird->x() ? Drawn::right : Drawn::left;
    bird->setScaleX(ahead == drawn_ ? 1 : -1);
    pose(*bird, "move");
    return carry(*bird, target, seconds)->onComplete({bird, [bird, then] {
                                                          pose(*bird, "idle");
                                                          then();
                                                      }});
}

Ref<Tween> Traveller::carry(platform::DisplayObject& thing, Point target, double seconds) {
    const double summit = std::min(thing.y(), target.y) - bowHeight;
    return Tween::to(&thing, seconds, {{"x", target.x}, Goal::bent("y", thing.y(), summit, target.y)},
                     platform::ease::quadInOut);
}

}  // namespace game
