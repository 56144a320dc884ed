/*
 * Keeps an object's placement in two forms, as a matrix and as scales, rotation and slant, and
 * reports changes to whatever shows the object. Setters write one form and flag the other as due,
 * to be worked out when next read; both must not be due at once, since each is made from the
 * other. `markPlaced` tells the container, and `markChanged` climbs from there, stamping
 * `changedAt_` on the way. Filter, mask and stillness live in an `Effects` made on first need.
 * Filters and masks point back at their users without owning them, so a change has to update both
 * sides.
 */
#include "platform/scene/display_object.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/core/errors.h"
#include "platform/scene/calm.h"
#include "platform/scene/container.h"
#include "platform/scene/filter.h"
#include "platform/scene/painter.h"

namespace platform {

namespace {

double withinHalfTurn(double angle) {
    constexpr double pi = std::numbers::pi;
    if (angle > -pi && angle <= pi) return angle;
    // Written with `!` so that NaN ends here, too. The limit also keeps the cast below in range.
    if (!(std::abs(angle) < 1e9)) return 0;
    // Rounds to the nearest full turn, as the cast cuts towards 0. An angle of 4 gives 0.64 + 0.5,
    // so 1 turn, and reads back as about -2.28.
    const auto turns = static_cast<std::int64_t>(angle * (1 / (2 * pi)) + (angle > 0 ? 0.5 : -0.5));
    return angle - 2 * pi * static_cast<double>(turns);
}

/// Where the x axis points after a turn by an angle within half a turn. Exact to a thousandth of a pixel, in
/// half the time of `std::sin` and `std::cos`: thousands of objects may turn at each drawing.
Point direction(double angle) {
    constexpr double pi = std::numbers::pi;
    // About the nearer end of the axis, where few terms are enough.
    const bool back = std::abs(angle) > pi / 2;
    // An angle of 3 becomes x = -0.1416 with sign -1: the cosine 0.99 turns into -0.99, and the
    // sine comes out as 0.1411.
    const double x = back ? angle - std::copysign(pi, angle) : angle, sign = back ? -1 : 1;
    const double xx = x * x;
    const double cosine =
        1 + xx * (-1. / 2 + xx * (1. / 24 + xx * (-1. / 720 + xx * (1. / 40320 + xx * (-1. / 3628800)))));
    // This is the series of sin(x) / x; the missing factor x comes in with the result.
    const double sine =
        1 + xx * (-1. / 6 + xx * (1. / 120 + xx * (-1. / 5040 + xx * (1. / 362880 + xx * (-1. / 39916800)))));
    return {sign * cosine, sign * x * sine};
}

}  // namespace

DisplayObject::DisplayObject() = default;

DisplayObject::~DisplayObject() {
    // The filter and the mask may live on, and would keep a pointer to this object.
    if (effects_ && effects_->filter) std::erase(effects_->filter->users_, this);
    if (effects_ && effects_->mask) effects_->mask->setMaskFor(nullptr);
}

void DisplayObject::setPosition(Point position) {
    if (x_ == position.x && y_ == position.y) return;
    x_ = position.x;
    y_ = position.y;
    if (matrixDue_) return markPlaced();
    // Without a pivot the position is the matrix's shift, so nothing else has to be worked out
    // again.
    if (pivot_ == Point{}) {
        matrix_.tx = x_;
        matrix_.ty = y_;
        return markPlaced();
    }
    placeChanged();
}

void DisplayObject::setPivot(Point pivot) {
    // Brings the parts up to date before the matrix is flagged as due. Otherwise `workOutMatrix`
    // would build it from stale ones.
    parts();
    pivot_ = pivot;
    placeChanged();
}

void DisplayObject::setScaleX(double scale) {
    if (parts().scaleX == scale) return;
    parts_.scaleX = scale;
    placeChanged();
}

void DisplayObject::setScaleY(double scale) {
    if (parts().scaleY == scale) return;
    parts_.scaleY = scale;
    placeChanged();
}

void DisplayObject::setRotation(double angle) {
    angle = withinHalfTurn(angle);
    if (parts().rotation == angle) return;
    parts_.rotation = angle;
    placeChanged();
}

void DisplayObject::workOutMatrix() const {
    matrixDue_ = false;
    const Parts p = parts_;
    if (p.rotation == 0 && p.slant == 0) {
        matrix_ = {p.scaleX, 0, 0, p.scaleY, 0, 0};
    } else {
        const auto [cosine, sine] = direction(p.rotation);
        // The slant turns the y axis further than the x axis. The sum may pass half a turn, which
        // `direction` does not take.
        const double leanCosine = p.slant == 0 ? cosine : std::cos(p.rotation + p.slant);
        const double leanSine = p.slant == 0 ? sine : std::sin(p.rotation + p.slant);
        matrix_ = {p.scaleX * cosine, p.scaleX * sine, -p.scaleY * leanSine, p.scaleY * leanCosine, 0, 0};
    }
    // Shifts the matrix so that the pivot lands on the position. With scale 2, pivot 10 and x 100,
    // tx is 80, and point 10 goes to 20 + 80 = 100.
    matrix_.tx = x_ - matrix_.a * pivot_.x - matrix_.c * pivot_.y;
    matrix_.ty = y_ - matrix_.b * pivot_.x - matrix_.d * pivot_.y;
}

void DisplayObject::setTransformationMatrix(const Matrix& matrix) {
    // With a pivot even an equal matrix has to go on, because position and pivot are rewritten
    // below.
    if (!matrixDue_ && matrix_ == matrix && pivot_ == Point{}) return;
    matrix_ = matrix;
    matrixDue_ = false;
    partsDue_ = true;
    x_ = matrix.tx;
    y_ = matrix.ty;
    pivot_ = {};
    markPlaced();
}

void DisplayObject::workOutParts() const {
    partsDue_ = false;
    const Matrix& m = matrix_;
    // Signs stay in the scales here: a = -1 and d = 1 read back as scaleX -1 without rotation, not
    // as half a turn.
    if (m.b == 0 && m.c == 0) {
        parts_ = {m.a, m.d, 0, 0};
        return;
    }
    parts_.scaleX = std::hypot(m.a, m.b);
    parts_.scaleY = std::hypot(m.c, m.d);
    // An x axis squeezed to nothing has no direction, so the y axis gives the angle.
    parts_.rotation = parts_.scaleX > 0 ? std::atan2(m.b, m.a) : std::atan2(-m.c, m.d);
    parts_.slant = parts_.scaleY > 0 ? withinHalfTurn(std::atan2(-m.c, m.d) - parts_.rotation) : 0;
    // For a = 0, b = 1, c = 1, d = 0 the rotation is a quarter turn and the slant half a turn;
    // that becomes scaleY -1 and slant 0.
    if (std::abs(parts_.slant) > std::numbers::pi / 2) {  // a mirrored object rather than one that leans over
        parts_.scaleY = -parts_.scaleY;
        parts_.slant = withinHalfTurn(parts_.slant + std::numbers::pi);
    }
}

double DisplayObject::width() const { return bounds().width; }
double DisplayObject::height() const { return bounds().height; }

void DisplayObject::setWidth(double width) {
    const double now = bounds().width;
    // One that was squeezed to nothing has to be measured anew.
    if (now == 0 && scaleX() == 0) setScaleX(1);
    const double full = now == 0 ? bounds().width : now;
    // At scale 2 and width 50, asking for 100 gives scale 4. Content without any width keeps its
    // scale.
    if (full != 0) setScaleX(scaleX() * width / full);
}

void DisplayObject::setHeight(double height) {
    const double now = bounds().height;
    if (now == 0 && scaleY() == 0) setScaleY(1);
    const double full = now == 0 ? bounds().height : now;
    if (full != 0) setScaleY(scaleY() * height / full);
}

void DisplayObject::setAlpha(double alpha) {
    if (alpha_ == alpha) return;
    alpha_ = alpha;
    markPlaced();
}

void DisplayObject::setVisible(bool visible) {
    if (visible_ == visible) return;
    // `markPlaced` says nothing for a hidden object, so it counts as visible during the call.
    // Hiding and showing are both reported that way.
    visible_ = true;
    markPlaced();
    visible_ = visible;
}

void DisplayObject::setReady(bool ready) {
    if (ready_ == ready) return;
    ready_ = true;
    markPlaced();
    ready_ = ready;
}

void DisplayObject::setBlendMode(BlendMode mode) {
    blendMode_ = mode;
    markPlaced();
}

DisplayObject::Effects& DisplayObject::effects() {
    if (!effects_) effects_ = std::make_unique<Effects>();
    return *effects_;
}

void DisplayObject::effectsChanged() {
    // Frees the `Effects`, so a reference got from `effects()` must not be used after this call.
    if (!effects_->filter && !effects_->mask && !effects_->still) effects_.reset();
    markPlaced();
}

const Ref<Filter>& DisplayObject::filter() const {
    // Gives the returned reference something to refer to when there are no effects.
    static const Ref<Filter> none;
    return effects_ ? effects_->filter : none;
}

void DisplayObject::setFilter(Ref<Filter> filter) {
    if (!effects_ && !filter) return;
    Effects& all = effects();
    // The old filter forgets this object before the new one notes it, so setting the same filter
    // again leaves one entry.
    if (all.filter) std::erase(all.filter->users_, this);
    all.filter = std::move(filter);
    if (all.filter) all.filter->users_.push_back(this);
    effectsChanged();
}

const Ref<DisplayObject>& DisplayObject::mask() const {
    static const Ref<DisplayObject> none;
    return effects_ ? effects_->mask : none;
}

void DisplayObject::setMask(Ref<DisplayObject> mask, MaskSpace space) {
    if (!effects_ && !mask) return;
    // A mask is drawn in the course of drawing this object, so one that contains it would lead
    // round in a circle.
    if (mask && isWithin(*mask)) throw ThrowError("An object cannot mask itself or what is inside it.");
    Effects& all = effects();
    if (all.mask == mask && all.maskSpace == space) return;
    if (all.mask) {
        // Released first and marked after: it is an ordinary object again, and its own container
        // has to draw it.
        all.mask->setMaskFor(nullptr);
        all.mask->markPlaced();
    }
    if (mask) {
        // An object masks one at a time, so the former owner gives it up.
        if (DisplayObject* former = mask->maskFor_) former->setMask(nullptr);
        // Here the mark comes before `setMaskFor`, while it still reaches the container that the
        // mask now vanishes from.
        mask->markPlaced();
        mask->setMaskFor(this);
    }
    all.mask = std::move(mask);
    all.maskSpace = space;
    all.maskPicture = {};
    effectsChanged();
}

bool DisplayObject::isWithin(const DisplayObject& other) const {
    // Follows both the parent and the masked object, since a mask is drawn through the latter. The
    // checks in `setMask` and `addChildAt` rely on both paths.
    return this == &other || (parent_ && parent_->isWithin(other)) || (maskFor_ && maskFor_->isWithin(other));
}

bool DisplayObject::maskInverted() const { return effects_ && effects_->maskInverted; }

void DisplayObject::setMaskInverted(bool inverted) {
    // Does not go through `effectsChanged`, which would drop the flag if no mask is set yet.
    effects().maskInverted = inverted;
    markPlaced();
}

void DisplayObject::setStill(bool still) {
    if (still == (effects_ && effects_->still)) return;
    effects().still = still;
    effectsChanged();
}

bool DisplayObject::isStill() const {
    return (effects_ && effects_->still) || (parent_ && parent_->isStill());
}

DisplayObject* DisplayObject::root() {
    DisplayObject* top = this;
    while (top->parent_) top = top->parent_;
    return top;
}

void DisplayObject::removeFromParent(bool dispose) {
    if (!parent_) return;
    // The parent's list may hold the last reference to this object, and listeners may let go of
    // the parent; both have to last until the call returns.
    const Ref<DisplayObject> self = this;
    const Ref<Container> parent = parent_;
    parent->removeChild(self, dispose);
}

Rect DisplayObject::bounds() const { return contentBounds(transformationMatrix(), Extent::layout); }

Rect DisplayObject::getBounds(const DisplayObject* space) const {
    return contentBounds(matrixTo(space), Extent::layout);
}

Matrix DisplayObject::matrixTo(const DisplayObject* space) const {
    Matrix toTop;
    const DisplayObject* object = this;
    // The topmost object's own matrix is left out, as the result is in its coordinates. A `space`
    // met on the way up ends the walk early.
    for (; object->parent_; object = object->parent_) {
        if (object == space) return toTop;
        toTop = toTop.then(object->transformationMatrix());
    }
    if (object == space || !space) return toTop;
    // Up to the top, then down into `space`: 110 at the top, with `space` shifted by 30, gives 80.
    // Both have to be in the same tree.
    return toTop.then(space->matrixTo(nullptr).inverse());
}

DisplayObject* DisplayObject::hitTest(Point local) {
    return contentBounds(Matrix{}, Extent::layout).contains(local) ? this : nullptr;
}

EventDispatcher* DisplayObject::eventParent() const { return parent_; }

void DisplayObject::markChanged() {
    const std::uint64_t change = Calm::reigns() ? Changes::now : Changes::urgent();
    // Whoever is marked has marked all that shows it, as far as there was anything to see.
    for (DisplayObject* object = this; object && object->changedAt_ < change; object = object->shownBy_) {
        object->changedAt_ = change;
        // A mask is seen through the masked object, so the news goes on from there instead of to
        // its own container.
        if (object->isMask_) return object->maskFor_->markPlaced();
        // What is hidden notes the change for itself but troubles nobody above; `setVisible` and
        // `setReady` report it when it shows again.
        if (!object->visible_ || !object->ready_) return;
    }
}

// Leaves this object's own `changedAt_` alone, as its inside is the same; only what shows it is
// marked.
void DisplayObject::markPlaced() {
    if (isMask_) {
        maskFor_->markPlaced();
    } else if (shownBy_ && visible_ && ready_) {
        shownBy_->markChanged();
    }
}

void DisplayObject::dispose() {
    // Listeners go last, so they still hear of the removal from the stage.
    removeFromParent();
    setFilter(nullptr);
    setMask(nullptr);
    EventDispatcher::dispose();
}

}  // namespace platform
