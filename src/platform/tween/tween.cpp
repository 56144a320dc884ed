/*
 * Moves numbers of objects step by step towards their goals. `Tween::to` puts a tween on one list
 * shared by all, and `advance` walks that list; `advanceBy` lets the delay pass, has `begin` tie
 * each goal to its number once, and then sets the values that the curve and `Goal::at` give.
 * Killing only marks a tween, and the sweep at the end of `advance` takes it off the list. The
 * list holds a reference, so a caller need not keep what `to` returns.
 */
#include "platform/tween/tween.h"

#include <algorithm>
#include <cmath>

#include "platform/core/errors.h"
#include "platform/scene/calm.h"
#include "platform/scene/display_object.h"

namespace platform {

namespace {

/// What drifts, for two seconds at least and at most half a point a step, looks the same at half the
/// pictures.
constexpr double driftSeconds = 2, driftPoints = 30, driftParts = 0.7;

// `way` is the whole distance, so the limit grows with the time: in 10 seconds `x` may go 300
// points, `alpha` or a scale 7. A goal without a name never counts as drifting.
bool isDrift(std::string_view name, double way, double seconds) {
    const bool inPoints = name == "x" || name == "y" || name == "width" || name == "height";
    return !name.empty() && seconds >= driftSeconds &&
           std::abs(way) <= seconds * (inPoints ? driftPoints : driftParts);
}

struct ViewNumber {
    std::string_view name;
    double (*get)(const DisplayObject&);
    void (*set)(DisplayObject&, double);
};

constexpr ViewNumber viewNumbers[] = {
    {"x", [](const DisplayObject& v) { return v.x(); }, [](DisplayObject& v, double n) { v.setX(n); }},
    {"y", [](const DisplayObject& v) { return v.y(); }, [](DisplayObject& v, double n) { v.setY(n); }},
    {"pivotX", [](const DisplayObject& v) { return v.pivotX(); },
     [](DisplayObject& v, double n) { v.setPivotX(n); }},
    {"pivotY", [](const DisplayObject& v) { return v.pivotY(); },
     [](DisplayObject& v, double n) { v.setPivotY(n); }},
    {"scaleX", [](const DisplayObject& v) { return v.scaleX(); },
     [](DisplayObject& v, double n) { v.setScaleX(n); }},
    {"scaleY", [](const DisplayObject& v) { return v.scaleY(); },
     [](DisplayObject& v, double n) { v.setScaleY(n); }},
    {"scale", [](const DisplayObject& v) { return v.scaleX(); },
     [](DisplayObject& v, double n) { v.setScale(n); }},
    {"rotation", [](const DisplayObject& v) { return v.rotation(); },
     [](DisplayObject& v, double n) { v.setRotation(n); }},
    {"alpha", [](const DisplayObject& v) { return v.alpha(); },
     [](DisplayObject& v, double n) { v.setAlpha(n); }},
    {"width", [](const DisplayObject& v) { return v.width(); },
     [](DisplayObject& v, double n) { v.setWidth(n); }},
    {"height", [](const DisplayObject& v) { return v.height(); },
     [](DisplayObject& v, double n) { v.setHeight(n); }},
    // Shown at once, hidden at the end.
    {"visible", [](const DisplayObject& v) { return v.visible() ? 1.0 : 0.0; },
     [](DisplayObject& v, double n) { v.setVisible(n > 0); }},
    {"touchable", [](const DisplayObject& v) { return v.touchable() ? 1.0 : 0.0; },
     [](DisplayObject& v, double n) { v.setTouchable(n > 0); }},
    {"useHandCursor", [](const DisplayObject& v) { return v.useHandCursor() ? 1.0 : 0.0; },
     [](DisplayObject& v, double n) { v.setUseHandCursor(n > 0); }},
};

// Both functions hold a bare pointer to the target, so they may be called only while something
// keeps it alive, as `advanceBy` does for each step.
struct Number {
    std::function<double()> get;
    std::function<void(double)> set;
};

std::optional<Number> numberOf(Object& target, const std::string& name) {
    auto* const own = dynamic_cast<Tweenable*>(&target);
    // The object's own numbers come first, so it can take over a name that is also in the table.
    if (own && own->tweenedNumber(name)) {
        return Number{[own, name] { return *own->tweenedNumber(name); },
                      [own, name](double value) { own->setTweenedNumber(name, value); }};
    }
    auto* const view = dynamic_cast<DisplayObject*>(&target);
    const auto* const entry = std::ranges::find(viewNumbers, name, &ViewNumber::name);
    if (!view || entry == std::end(viewNumbers)) return {};
    return Number{[view, entry] { return entry->get(*view); },
                  [view, entry](double value) { entry->set(*view, value); }};
}

// Never deleted, so the list is still there for whatever runs while the program ends.
std::vector<Ref<Tween>>& tweens() {
    static auto* const running = new std::vector<Ref<Tween>>;
    return *running;
}

}  // namespace

bool setNumber(Object& target, std::string_view name, double value) {
    const std::optional<Number> number = numberOf(target, std::string(name));
    if (number) number->set(value);
    return number.has_value();
}

// Without a name `begin` looks nothing up and uses these functions as they are.
Goal::Goal(double& number, double to)
    : get_([&number] { return number; }), set_([&number](double value) { number = value; }), values_{to} {}

Goal::Goal(int& number, int to)
    : get_([&number] { return static_cast<double>(number); }),
      set_([&number](double value) { number = static_cast<int>(value); }),
      values_{static_cast<double>(to)} {}

// The first value is taken from the list and not from the target, which therefore jumps there if
// it stands elsewhere.
Goal Goal::through(std::string_view name, std::vector<double> values) {
    Goal goal(name, 0);
    goal.values_ = std::move(values);
    goal.way_ = Way::through;
    return goal;
}

Goal Goal::bent(std::string_view name, double start, double control, double end) {
    Goal goal = through(name, {start, control, end});
    goal.way_ = Way::bent;
    return goal;
}

// `values_` must not be empty; `begin` sees to that. With a curve that swings, `part` may leave
// 0…1, and the straight and the bent way follow it beyond their ends.
double Goal::at(double part) const {
    const double first = values_.front(), last = values_.back();
    if (way_ == Way::straight || values_.size() < 3) return first + (last - first) * part;
    if (way_ == Way::bent) {
        // The control value pulls but is not reached: 0, 10, 0 gives 5 in the middle.
        return (1 - part) * (1 - part) * first + 2 * part * (1 - part) * values_[1] + part * part * last;
    }
    // Each stretch leaves its ends in the direction of the values beside them.
    const auto stretches = static_cast<double>(values_.size() - 1);
    // With four values there are three stretches, so half the way is place 1.5: the middle of the
    // stretch from the second value to the third.
    const double place = std::clamp(part, 0.0, 1.0) * stretches;
    // At the very end the place is a whole number, and without the limit a stretch behind the last
    // value would begin; so it is the last stretch with t = 1.
    const double from = std::min(std::floor(place), stretches - 1);
    const double t = place - from;
    const auto value = [&](double i) {
        // Beyond either end the outermost value is repeated, so the first and last stretches have
        // neighbours too.
        return values_[static_cast<std::size_t>(std::clamp(i, 0.0, stretches))];
    };
    const double a = value(from - 1), b = value(from), c = value(from + 1), d = value(from + 2);
    // Gives `b` at t = 0 and `c` at t = 1, so each value is met exactly. For 0, 0, 10, 10 the
    // middle is 5.
    return b + t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a))) / 2;
}

Tween::Tween(Object* target, double seconds, std::vector<Goal> goals, Ease curve)
    : target_(target), goals_(std::move(goals)), ease_(curve), seconds_(seconds) {}

Ref<Tween> Tween::to(Object* target, double seconds, std::vector<Goal> goals, Ease curve) {
    const Ref<Tween> tween = make<Tween>(target, seconds, std::move(goals), curve);
    tweens().push_back(tween);
    return tween;
}

Ref<Tween> Tween::to(Object* target, double seconds, std::initializer_list<Goal> goals, Ease curve) {
    return to(target, seconds, std::vector<Goal>(goals), curve);
}

Ref<Tween> Tween::ease(Ease curve) {
    ease_ = curve;
    return this;
}

Ref<Tween> Tween::delay(double seconds) {
    // Replaces the time that has run, so a second call does not add to the first.
    elapsed_ = -seconds;
    return this;
}

Ref<Tween> Tween::onUpdate(Callback<> f) {
    onUpdate_ = std::move(f);
    return this;
}

Ref<Tween> Tween::onComplete(Callback<> f) {
    onComplete_ = std::move(f);
    return this;
}

Ref<Tween> Tween::scenery() {
    scenery_ = true;
    return this;
}

// The list stays as it is, because this may be called from a callback while `advance` walks it.
void Tween::kill() { running_ = false; }

void Tween::dispose() {
    kill();
    Object::dispose();
}

void Tween::killAllOf(const Object* target) {
    for (const Ref<Tween>& tween : tweens()) {
        if (tween->target_ == target) tween->kill();
    }
}

void Tween::pauseAll() {
    for (const Ref<Tween>& tween : tweens()) tween->pause();
}
// Also wakes those that were paused one by one.
void Tween::resumeAll() {
    for (const Ref<Tween>& tween : tweens()) tween->resume();
}

void Tween::advance(double seconds) {
    // Those that are started meanwhile begin with the next step.
    const std::size_t count = tweens().size();
    // Goes by index, since a callback may start tweens and so move the vector's storage. A
    // callback must not call `advance` itself: its sweep would shorten the list under `count`.
    for (std::size_t i = 0; i < count; ++i) {
        // A reference of its own, not one into the vector, for the same reason.
        const Ref<Tween> tween = tweens()[i];
        if (!tween->running_ || tween->paused_) continue;
        // One that fails is stopped, so that it does not fail again at each step.
        if (!guarded("tween", [&] { tween->advanceBy(seconds); })) tween->kill();
    }
    std::erase_if(tweens(), [](const Ref<Tween>& tween) { return !tween->running_; });
}

// Runs once, when the delay is over. An unknown name throws, which ends the tween through
// `advance`.
void Tween::begin(Object& target) {
    begun_ = true;
    for (Goal& goal : goals_) {
        if (!goal.name_.empty()) {
            std::optional<Number> number = numberOf(target, goal.name_);
            if (!number) {
                throw std::runtime_error("nothing of " + std::string(target.exactClass().name) +
                                         " is called " + goal.name_);
            }
            goal.get_ = std::move(number->get);
            goal.set_ = std::move(number->set);
        }
        // Needs `get_`, so it comes after the lookup. With `x` at 40 and a goal of 100, {100}
        // becomes {40, 100}.
        if (goal.way_ == Goal::Way::straight) goal.values_.insert(goal.values_.begin(), goal.get_());
    }
    // Only `through` with an empty list leaves such a goal; `front` and `back` below rely on its
    // absence.
    std::erase_if(goals_, [](const Goal& goal) { return goal.values_.empty(); });
}

void Tween::advanceBy(double seconds) {
    // Holds the target for the whole step, even if a callback lets go of it.
    const Ref<Object> target = target_.lock();
    if (!target) return kill();
    const auto* const view = scenery_ ? dynamic_cast<const DisplayObject*>(target.get()) : nullptr;
    // Comes before the time is added, so a resting tween later goes on where it was, delay
    // included.
    if (view && view->isStill()) return;
    elapsed_ += seconds;
    if (elapsed_ < 0) return;
    if (!begun_) begin(*target);

    // With a length of 0 it is complete in its first step, and the division is never reached. What
    // the step leaves over from the delay counts: 0.5 of delay and steps of 0.2 begin at 0.1.
    const bool complete = elapsed_ >= seconds_;
    const double part = complete ? 1 : ease_(elapsed_ / seconds_);
    {
        // One goal that is no drift is enough to make the step an ordinary one. The block ends
        // before `onUpdate_`, so that what the callback changes is not covered.
        const Calm calm(std::ranges::all_of(goals_, [this](const Goal& goal) {
            return isDrift(goal.name_, goal.values_.back() - goal.values_.front(), seconds_);
        }));
        // At the end the last value itself is set, free of rounding and whatever the curve gives
        // at 1.
        for (const Goal& goal : goals_) goal.set_(complete ? goal.values_.back() : goal.at(part));
    }
    onUpdate_();
    // `onUpdate_` may have killed it, and then it does not complete.
    if (!complete || !running_) return;
    // Before the callback, so that `running()` already answers false in there.
    running_ = false;
    onComplete_();
}

}  // namespace platform
