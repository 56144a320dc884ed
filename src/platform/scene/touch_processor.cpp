#include "platform/scene/touch_processor.h"

#include <algorithm>

#include "platform/core/pace.h"

namespace platform {

namespace {

constexpr double longestTapWay = 25;  // a finger that goes further drags
constexpr int restingMs = 2000;

/// Not where the mouse "hovers" when it has left the window.
bool isInside(Point position) { return position.x > -1e5; }

}  // namespace

void TouchProcessor::add(int id, TouchPhase phase, Point position) {
    // Several moves between two steps are one.
    if (phase == TouchPhase::moved || phase == TouchPhase::hover) {
        const auto last =
            std::find_if(queue_.rbegin(), queue_.rend(), [&](const Input& input) { return input.id == id; });
        if (last != queue_.rend() && last->phase == phase) {
            last->position = position;
            return;
        }
    }
    queue_.push_back({id, phase, position});
}

void TouchProcessor::cancel() {
    queue_.clear();
    for (const Touch& touch : current_) {
        if (touch.phase != TouchPhase::hover) queue_.push_back({touch.id, TouchPhase::ended, touch.position});
    }
}

void TouchProcessor::deliver() {
    // A pointer at rest must not hold what has gone.
    letGo(hovering_);
    for (Touch& touch : current_) {
        if (touch.phase == TouchPhase::hover) letGo(touch);
    }
    // A tap within one step is still told as two events: each finger takes part in a round once.
    while (!queue_.empty()) {
        std::vector<Input> round, later;
        for (const Input& input : queue_) {
            const bool taken = std::any_of(round.begin(), round.end(),
                                           [&](const Input& other) { return other.id == input.id; });
            (taken ? later : round).push_back(input);
        }
        queue_ = std::move(later);
        tellRound(round);
    }
}

void TouchProcessor::letGo(Touch& touch) const {
    const auto absent = [this](const Ref<DisplayObject>& object) { return object->stage() != &stage_; };
    if (!touch.chain || std::none_of(touch.chain->begin(), touch.chain->end(), absent)) return;
    auto rest = std::make_shared<std::vector<Ref<DisplayObject>>>(*touch.chain);
    std::erase_if(*rest, absent);
    touch.target = rest->empty() ? nullptr : rest->front();
    touch.chain = std::move(rest);
}

void TouchProcessor::aim(Touch& touch) const {
    auto chain = std::make_shared<std::vector<Ref<DisplayObject>>>();
    for (DisplayObject* object = isInside(touch.position) ? stage_.hitTest(touch.position) : nullptr; object;
         object = object->parent()) {
        chain->emplace_back(object);
    }
    touch.target = chain->empty() ? nullptr : chain->front();
    touch.chain = std::move(chain);
}

bool TouchProcessor::Tap::isFollowedBy(Point next, int withinMs, double within) const {
    return Pace::now() - time < withinMs && distance(position, next) < within;
}

int TouchProcessor::countTap(Point position) {
    constexpr int doubleTapMs = 300;
    tapCount_ = tap_.isFollowedBy(position, doubleTapMs, longestTapWay) ? tapCount_ + 1 : 1;
    tap_ = {position, Pace::now()};
    return tapCount_;
}

bool TouchProcessor::press(Point position) {
    constexpr int togetherMs = 450;  // from release to release, at the pace of a child's finger
    constexpr double fingerWidth = 50;
    if (press_.isFollowedBy(position, togetherMs, fingerWidth)) return false;
    press_ = {position, Pace::now()};
    return true;
}

/// A shot cannot be taken back. So this reaches further than `press`: a window takes a moment to close, and
/// the second tap may come from the other thumb. Who drags has aimed.
bool TouchProcessor::isSecondTap(Point position) const {
    constexpr int togetherMs = 750;
    constexpr double thumb = 120;
    return !(pointer_ && pointer_->dragged) && press_.isFollowedBy(position, togetherMs, thumb);
}

void TouchProcessor::point(const Input& input) {
    if (!isInside(input.position)) return;
    const std::int64_t now = Pace::now();
    const bool free = !pointer_ || !pointer_->down;
    const bool rests = !free && !pointer_->dragged && now - pointer_->since > restingMs;
    const bool comes = input.phase == TouchPhase::began;
    if ((comes && (free || rests)) || (input.phase == TouchPhase::hover && free))
        pointer_ = {input.id, input.position, input.position, now, comes, false};
    if (!pointer_ || pointer_->id != input.id) return;
    pointer_->position = input.position;
    if (distance(pointer_->start, input.position) > longestTapWay) pointer_->dragged = true;
    if (input.phase == TouchPhase::ended) pointer_->down = false;
}

void TouchProcessor::tellRound(const std::vector<Input>& round) {
    for (Touch& touch : current_) {
        touch.previousPosition = touch.position;
        if (touch.phase != TouchPhase::hover) touch.phase = TouchPhase::stationary;
    }
    // Whom the event reaches, inner objects first; one that two touches share hears it once.
    std::vector<Ref<DisplayObject>> told;
    const auto tell = [&](const Touch& touch) {
        if (!touch.chain) return;
        for (const Ref<DisplayObject>& object : *touch.chain) {
            if (std::find(told.begin(), told.end(), object) == told.end()) told.push_back(object);
        }
    };
    for (const Input& input : round) {
        auto touch =
            std::find_if(current_.begin(), current_.end(), [&](const Touch& t) { return t.id == input.id; });
        const bool down = touch != current_.end() && touch->phase != TouchPhase::hover;
        TouchPhase phase = input.phase;
        if (phase == TouchPhase::began && down) continue;
        if (phase == TouchPhase::hover && down) phase = TouchPhase::moved;
        if ((phase == TouchPhase::moved || phase == TouchPhase::ended) && !down) continue;
        if (touch == current_.end()) {
            Touch made;
            made.id = input.id;
            made.position = input.position;
            touch = current_.insert(current_.end(), made);
        }
        point({input.id, phase, input.position});
        if (phase == TouchPhase::began) touch->tapCount = countTap(input.position);
        touch->previousPosition = touch->position;
        touch->position = input.position;
        touch->phase = phase;
        if (phase == TouchPhase::began || phase == TouchPhase::hover) {
            if (input.id == mouse) tell(hovering_);  // what the pointer has left hears of it
            aim(*touch);
        }
        if (input.id == mouse) hovering_ = *touch;
        tell(*touch);
    }
    if (told.empty()) return;

    // The stage and other outer objects come after all inner ones, whichever touch led to them.
    const auto depth = [](const DisplayObject* object) {
        int steps = 0;
        for (; object; object = object->parent()) ++steps;
        return steps;
    };
    std::stable_sort(told.begin(), told.end(),
                     [&](const auto& a, const auto& b) { return depth(a.get()) > depth(b.get()); });

    Event event(Event::touched);
    event.touches_ = current_;
    for (const Ref<DisplayObject>& object : told) {
        if (object->stage() != &stage_) continue;
        const Touch* touch = event.touch(*object);
        event.target_ = touch ? touch->target.get() : object.get();
        object->tell(event);
        if (event.stopped_) break;
    }
    std::erase_if(current_, [](const Touch& touch) {
        return touch.phase == TouchPhase::ended || (touch.phase == TouchPhase::hover && !touch.target);
    });
    if (hovering_.phase == TouchPhase::hover && !hovering_.target) hovering_ = {};
}

}  // namespace platform
