/*
 * Carries the time, the end and the result of asynchronous operations from child handles to their
 * parents. A parent points to its children plainly, while a child holds counted references to its
 * parents, so a running child keeps its parents alive; `childGone` and `end` undo these links.
 * Time goes upwards through `setTime` and `recomputeTime`, completion through `tellParents` and
 * `childFinished`. A handle goes from running through finishing to done, and one destroyed before
 * that is noted in a list which `failDropped` works off later.
 */
#include "tarvex/framework/common/progress.h"

#include <algorithm>
#include <utility>

#include "platform/core/errors.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Body;
using platform::Ref;

namespace {

/// Not null, false, 0, NaN or the empty text.
bool countsAsTrue(const Body& body) {
    const platform::Value& value = body.value();
    if (value.isFlag()) return value.asFlag();
    // Only NaN differs from itself, so the second comparison rules it out.
    if (value.isNumber()) return value.asNumber() != 0 && value.asNumber() == value.asNumber();
    if (value.isText()) return !value.asText().empty();
    return !body.empty();
}

struct Dropped {
    Ref<Progress> parent;  // none for a handle that only had listeners
    std::string description;
};
/// Never freed: at the program's end a parent in it would be dropped, and write into the list as it goes.
std::vector<Dropped>& droppedHandles() {
    static auto& handles = *new std::vector<Dropped>;
    return handles;
}

}  // namespace

Progress::Progress(std::string_view description)
    : id_([] {
          static int counter = 0;
          return counter++;
      }()),
      description_(description.empty() ? noDescription : description) {}

Progress::~Progress() {
    platform::Timers::cancel(openCheck_);
    if (state_ == State::done) return;
    // The loss is only noted here: finishing a parent runs listeners, and that waits for
    // `failDropped` instead of happening inside a destructor. A handle with neither parents nor
    // ready listeners leaves no entry.
    if (parents_.empty() && !ready_.empty()) droppedHandles().push_back({{}, description_});
    for (Ref<Progress>& parent : parents_) {
        parent->childGone(id_);
        droppedHandles().push_back({std::move(parent), description_});
    }
}

Ref<Progress> Progress::get(ReadyListener onReady, Body data, std::string_view description) {
    auto progress = platform::make<Progress>(description);
    progress->ready_.add(std::move(onReady));
    progress->userData = std::move(data);
    return progress;
}

void Progress::check() const {
    if (inPool()) throw platform::ThrowError("Progress object already in pool.");
}

void Progress::addReadyListener(const ReadyListener& listener) {
    check();
    ready_.add(listener);
}

void Progress::addProgressVarianceListener(const VarianceListener& listener) {
    check();
    variance_.add(listener);
}

void Progress::addCompleteNotification(std::string_view name, Body body) {
    notifications_.push_back({std::string(name), std::move(body)});
}

void Progress::forceResultData(Body data) {
    check();
    forcedData_ = std::move(data);
}

Ref<Progress> Progress::concat(Ref<Progress> child, double weight) {
    if (!child) child = platform::make<Progress>();
    check();
    child->check();
    // A child that is attached already is returned unchanged; the count stays and the new weight
    // is ignored.
    if (hasChild(child->id_)) return child;
    ++childrenCount_;
    children_.push_back({child->id_, weight, child.get()});
    child->parents_.push_back(this);
    recomputeTime();
    return child;
}

bool Progress::hasChild(int id) const {
    return std::ranges::any_of(children_, [id](const Child& child) { return child.id == id; });
}

void Progress::recomputeTime() {
    double done = 0;
    double total = 0;
    for (const Child& child : children_) {
        // An ended child counts with its full weight. With weights 1 and 3, the first ended and
        // the second at 0.5, the time is (1 + 1.5) / 4 = 0.625.
        done += child.running ? child.running->time_ * child.weight : child.weight;
        total += child.weight;
    }
    if (!children_.empty()) setTime(total == 0 ? 0 : done / total);
}

double Progress::time() const {
    check();
    return time_;
}

void Progress::setTime(double time) {
    check();
    time_ = time;
    // A copy, because a parent's listeners run inside the loop and may attach or end handles,
    // which changes `parents_`.
    const auto parents = parents_;
    for (const Ref<Progress>& parent : parents) {
        if (!parent->inPool()) parent->recomputeTime();
    }
    variance_.walk([time](const VarianceListener& listener) {
        platform::guarded("progress listener", [&] { listener(time); });
    });
}

void Progress::setFinishWithChildren(bool on, platform::Place where) {
    platform::Timers::cancel(std::exchange(openCheck_, 0));
    if (Debug::ENABLE && finishWithChildren_ && !on) warnOfHoldingOpen(where);
    finishWithChildren_ = on;
    // When all children ended while the handle was held open, its time is 1 already and no further
    // child will report, so it has to end here.
    if (time_ == 1 && state_ == State::running) finishProcess();
}

// Only gives notice and ends nothing. The next `setFinishWithChildren`, `end` or the destructor
// cancels the timer.
void Progress::warnOfHoldingOpen(const platform::Place& where) {
    const std::string place = std::string(where.function) + ", " + where.text();
    openCheck_ = platform::Timers::after(
        15000, {this, [place] {
                    log::warning(
                        "Прогресс 15 секунд как не завершил свою работу, возможно из за того что флаг "
                        "finishWithChildren не вернули в состояние true. Место установки false флага: ",
                        place);
                }});
}

void Progress::finishProcess(Body resultData) {
    // Stricter than `check`: a handle that is just finishing is refused too, so a listener cannot
    // finish it a second time.
    if (state_ != State::running) throw platform::ThrowError("Progress object already in pool.");
    // Keeps the handle alive to the end of the method, for a listener may let go of the last
    // outside reference.
    const Ref<Progress> self(this);
    // The state changes before the time does. `setTime` runs listeners, and a
    // `setFinishWithChildren` called from one of them would otherwise see time 1 on a running
    // handle and finish it again.
    state_ = State::finishing;
    finishWithChildren_ = true;
    setTime(1);

    Result result;
    // Forced data wins only when it counts as true; a forced 0 or empty text gives way to
    // `resultData`.
    result.data_ = countsAsTrue(forcedData_) ? std::move(forcedData_) : std::move(resultData);
    result.resultsList_ = std::move(resultsList_);
    const auto tell = [&result](const ReadyListener& listener) {
        platform::guarded("answer", [&] { listener(result); });
    };
    // Merged listeners are called first, each with the user data of the handle it was added to.
    for (const auto merged = std::move(merged_); const Merged& one : merged) {
        result.userData_ = one.userData;
        tell(one.listener);
    }
    result.userData_ = userData;
    ready_.walk(tell);

    tellParents(result.data_);
    // Taken from the back, so the notification added last is sent first.
    while (!notifications_.empty()) {
        const Notification last = std::move(notifications_.back());
        notifications_.pop_back();
        platform::Facade::instance().send(last.name, last.body);
    }
    end();
}

void Progress::tellParents(const platform::Body& data) {
    while (!parents_.empty()) {
        const Ref<Progress> parent = std::move(parents_.back());
        parents_.pop_back();
        // The parent drops its pointer before it counts the child, since the child may be freed
        // while the parent still runs.
        parent->childGone(id_);
        parent->childFinished(description_, data);
    }
}

// Goes the way of `finishProcess` without ready listeners and notifications. Variance listeners
// still hear a time of 1, and parents get an empty body, so they count the child but record no
// result.
void Progress::fail(std::string_view reason) {
    if (state_ != State::running) return;
    const Ref<Progress> self(this);
    state_ = State::finishing;
    log::warning(description_, ": ", reason);
    setTime(1);
    tellParents({});
    end();
}

void Progress::failDropped() {
    // The list is swapped for an empty one, because a parent that ends here may drop further
    // handles; those wait for the next call.
    for (const auto handles = std::exchange(droppedHandles(), {}); const Dropped& one : handles) {
        log::warning("Nobody is left to finish a handle: ", one.description);
        if (!one.parent || one.parent->inPool()) continue;
        // The destructor has only cleared the pointer, so the parent's time is brought up to date
        // before the child is counted.
        one.parent->recomputeTime();
        one.parent->childFinished(one.description, {});
    }
}

void Progress::childFinished(const std::string& description, const Body& data) {
    if (state_ != State::running) return;
    --childrenCount_;
    // Of two children with the same description, the one that ends later replaces the other's
    // data.
    if (!data.empty() && description != noDescription) resultsList_.insert_or_assign(description, data);
    if (finishWithChildren_ && childrenCount_ <= 0) finishProcess();
}

void Progress::childGone(int id) {
    for (Child& child : children_) {
        if (child.id == id) child.running = nullptr;
    }
}

void Progress::merge(Progress& other) {
    other.ready_.walk([&](const ReadyListener& listener) { merged_.push_back({listener, other.userData}); });
    while (!other.merged_.empty()) {
        merged_.push_back(std::move(other.merged_.back()));
        other.merged_.pop_back();
    }
    // A parent that has both handles loses the other's entry and one from its count: with two
    // children merged into one, the count goes from 2 to 1. Any other parent gets this handle in
    // the old place, with the old weight.
    for (const Ref<Progress>& parent : std::exchange(other.parents_, {})) {
        if (parent->hasChild(id_)) {
            --parent->childrenCount_;
            std::erase_if(parent->children_, [&](const Child& child) { return child.id == other.id_; });
            continue;
        }
        for (Child& child : parent->children_) {
            if (child.id == other.id_) child = {id_, child.weight, this};
        }
        parents_.push_back(parent);
    }
    // The children are moved over before `other.end()`, which would detach the running ones.
    for (const Child& child : std::exchange(other.children_, {})) {
        if (child.running)
            std::ranges::replace(child.running->parents_, Ref<Progress>(&other), Ref<Progress>(this));
        children_.push_back(child);
    }
    childrenCount_ += std::exchange(other.childrenCount_, 0);
    other.end();
}

/// Children that still run go on and no longer report here.
void Progress::end() {
    platform::Timers::cancel(std::exchange(openCheck_, 0));
    for (const Child& child : std::exchange(children_, {})) {
        if (child.running) std::erase(child.running->parents_, this);
    }
    state_ = State::done;
    ready_.clear();
    variance_.clear();
    merged_.clear();
    notifications_.clear();
    resultsList_.clear();
    userData = {};
    forcedData_ = {};
    description_ = noDescription;
    time_ = 0;
    childrenCount_ = 0;
    finishWithChildren_ = true;
}

}  // namespace tarvex
