/*
 * Builds a script of commands and plays it on a view. Commands come from chained calls or from
 * data, and step runs them in order: those that take effect at once follow each other within one
 * call, while a tween or a tint ends the call and its completion calls step again. By then index_
 * already names the following command, and after the last one it goes back to the first. playing_
 * gates step, and target_ holds what the commands act on, the view or a child chosen by chain.
 */
#include "tarvex/utils/components/tween_component.h"

#include <algorithm>

#include "platform/core/errors.h"
#include "platform/scene/mesh.h"
#include "platform/scene/text.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/views/sequence.h"

namespace tarvex {

using platform::DisplayObject;
using platform::Goal;
using platform::Rgb;
using platform::ThrowError;
using platform::Tween;
using platform::Value;

namespace {

struct Method {
    std::string_view name;
    void (*run)(DisplayObject& target, const Value& argument);
};

// The member is a template argument, so each instance is a plain function that fits Method::run.
template <void (IClip::*method)()>
void onClip(DisplayObject& target, const Value&) {
    if (auto* clip = dynamic_cast<IClip*>(&target)) (clip->*method)();
}

// Entries that need a clip or a composition cast the target themselves and do nothing on a view of
// another kind.
constexpr Method methods[] = {
    {"play", &onClip<&IClip::play>},
    {"stop", &onClip<&IClip::stop>},
    {"pause",
     [](DisplayObject& target, const Value&) {
         if (auto* clip = dynamic_cast<IClip*>(&target)) clip->setPlaying(false);
     }},
    {"reverseFrames", &onClip<&IClip::reverseFrames>},
    {"goTo",
     [](DisplayObject& target, const Value& frame) {
         if (auto* clip = dynamic_cast<IClip*>(&target)) clip->setCurrentFrame(frame.asInt());
     }},
    {"playLabel",
     [](DisplayObject& target, const Value& label) {
         if (auto* clip = dynamic_cast<Composition2D*>(&target)) clip->playLabel(label.asText());
     }},
    {"gotoLabel",
     [](DisplayObject& target, const Value& label) {
         if (auto* clip = dynamic_cast<Composition2D*>(&target)) clip->gotoLabel(label.asText());
     }},
    {"setInnerFPS",
     [](DisplayObject& target, const Value& fps) {
         if (auto* clip = dynamic_cast<Composition2D*>(&target)) clip->setInnerFPS(fps.asNumber());
     }},
    {"syncInnerClips",
     [](DisplayObject& target, const Value& sync) {
         // Anything but the flag false means true, the number 0 included.
         if (auto* clip = dynamic_cast<Composition2D*>(&target))
             clip->syncInnerClips(!sync.isFlag() || sync.asFlag());
     }},
    {"removeFromParent",
     [](DisplayObject& target, const Value& dispose) { target.removeFromParent(dispose.asFlag()); }},
    {"dispose", [](DisplayObject& target, const Value&) { target.dispose(); }},
};

// White stands in for a target that is neither a picture nor a text.
Rgb colorOf(const DisplayObject& target) {
    if (const auto* picture = dynamic_cast<const platform::MeshBatch*>(&target)) return picture->color();
    if (const auto* text = dynamic_cast<const platform::TextField*>(&target)) return text->color();
    return 0xFFFFFF;
}

void setColorOf(DisplayObject& target, Rgb color) {
    if (auto* picture = dynamic_cast<platform::MeshBatch*>(&target)) picture->setColor(color);
    if (auto* text = dynamic_cast<platform::TextField*>(&target)) text->setColor(color);
}

std::vector<Goal> goalsOf(const Value& state) {
    std::vector<Goal> goals;
    for (const auto& [name, value] : state.fields()) {
        // Other fields are dropped silently: {"alpha": 1, "label": "x"} gives one goal.
        if (value.isNumber()) goals.emplace_back(name, value.asNumber());
    }
    return goals;
}

}  // namespace

// True means that the name is in the table, even if the target is of a kind on which it does
// nothing.
bool callByName(DisplayObject& target, std::string_view method, const Value& argument) {
    const auto* const found = std::ranges::find(methods, method, &Method::name);
    if (found != std::end(methods)) found->run(target, argument);
    return found != std::end(methods);
}

bool setByName(DisplayObject& target, std::string_view field, const Value& value) {
    const double number = value.isFlag() ? value.asFlag() : value.asNumber();
    if (field != "color") return platform::setNumber(target, field, number);
    // Clamped before the cast, since converting a double outside the type's range is undefined: -5
    // gives 0 and 16777216 gives 0xFFFFFF.
    setColorOf(target, static_cast<Rgb>(std::clamp(number, 0.0, double(0xFFFFFF))));
    return true;
}

// Goes through the same methods as chained calls, so their rules hold for data too: a repeated tag
// throws here, and an easing counts only right after a to or a delay.
TweenComponent::TweenComponent(const Value& commands) {
    for (const Value& entry : commands.items()) {
        const std::string name = entry.at(0).asText();
        const Value& first = entry.at(1);
        const Value& second = entry.at(2);
        if (name == "to") {
            to(first.asNumber(), goalsOf(second));
        } else if (name == "delay") {
            delay(first.asNumber());
        } else if (name == "easing") {
            easing(platform::ease::named(first.asText()));
        } else if (name == "tint") {
            tint(first.asNumber(), static_cast<Rgb>(second.asInt()));
        } else if (name == "chain") {
            chain(first.asText());
        } else if (name == "call") {
            call(first.asText(), second);
        } else if (name == "value") {
            value(first.asText(), second);
        } else if (name == "tag") {
            tag(first.asText());
        } else if (name == "loopStart") {
            loopStart();
        } else if (name == "end") {
            end();
        } else {
            // The entry is skipped and the rest of the script still loads.
            platform::Log::warning("A tween script has an unknown command \"" + name + "\".");
        }
    }
}

TweenComponent& TweenComponent::add(Command command) {
    commands_.push_back(std::move(command));
    return *this;
}

TweenComponent& TweenComponent::to(double seconds, std::vector<Goal> goals) {
    return add({Kind::tween, {}, seconds, std::move(goals)});
}
TweenComponent& TweenComponent::easing(platform::Ease ease) {
    // Easing is no command of its own: it is written into the last one, and ignored if that is not
    // a to or a delay.
    if (!commands_.empty() && commands_.back().kind == Kind::tween) commands_.back().ease = ease;
    return *this;
}
TweenComponent& TweenComponent::tint(double seconds, Rgb color) {
    Command command{Kind::tint, {}, seconds};
    command.color = color;
    return add(std::move(command));
}
TweenComponent& TweenComponent::chain(std::string path) { return add({Kind::chain, std::move(path)}); }
TweenComponent& TweenComponent::call(std::string method, Value argument) {
    Command command{Kind::call, std::move(method)};
    command.argument = std::move(argument);
    return add(std::move(command));
}
TweenComponent& TweenComponent::value(std::string field, Value value) {
    Command command{Kind::value, std::move(field)};
    command.argument = std::move(value);
    return add(std::move(command));
}
TweenComponent& TweenComponent::loopStart() { return add({Kind::loopStart}); }
TweenComponent& TweenComponent::end() { return add({Kind::end}); }

TweenComponent& TweenComponent::tag(std::string name) {
    // Listeners find a tag by name alone, so a second one of that name could not be reached. Names
    // dropped by loopStart are free again.
    if (findTag(name)) throw ThrowError("Нельзя добавлять более одной метки с одинаковыми названиями.");
    return add({Kind::tag, std::move(name)});
}

// The pointer goes into commands_, so it holds only until a command is added or loopStart erases
// some.
TweenComponent::Command* TweenComponent::findTag(std::string_view name) {
    const auto found = std::find_if(commands_.begin(), commands_.end(), [&](const Command& command) {
        return command.kind == Kind::tag && command.name == name;
    });
    return found == commands_.end() ? nullptr : &*found;
}

// Listeners live in the tag's command and go with it: once loopStart has run, a tag before it is
// unknown and the answer is false.
bool TweenComponent::addTagListener(const TagListener& listener, std::string_view tag) {
    Command* const command = findTag(tag);
    if (command) command->listeners.add(listener);
    return command != nullptr;
}

void TweenComponent::removeTagListener(const TagListener& listener, std::string_view tag) {
    if (Command* const command = findTag(tag)) command->listeners.remove(listener);
}

void TweenComponent::removeAllTagListeners() {
    for (Command& command : commands_) command.listeners.clear();
}

// Runs what the script holds at this moment. Attached empty, step has nothing to do, and commands
// added afterwards wait for play.
void TweenComponent::init() {
    target_ = view();
    index_ = 0;
    step();
}

void TweenComponent::play() {
    playing_ = true;
    // A tween still under way is resumed, and step follows when it completes; otherwise the script
    // goes on at index_ right away.
    if (tween_ && tween_->running()) {
        tween_->resume();
    } else {
        step();
    }
}

// With stopTween false the current tween runs to its end, but step then finds playing_ false and
// starts nothing; index_ keeps the place for play.
void TweenComponent::pause(bool stopTween) {
    playing_ = false;
    if (stopTween && tween_) tween_->pause();
}

void TweenComponent::stop(bool stopTween) {
    playing_ = false;
    index_ = 0;
    // A tween left running still finishes. If play comes before that, the first command starts
    // only after it.
    if (!stopTween || !tween_) return;
    tween_->kill();
    tween_.reset();
}

void TweenComponent::step() {
    // A command may dispose of this component, as end does, so the reference keeps it alive until
    // the loop is left.
    const platform::Ref<TweenComponent> self = this;
    for (std::size_t immediate = 0; view() && playing_ && !commands_.empty();) {
        if (tween_) tween_->kill();
        tween_.reset();
        const Command command = commands_[index_];  // a listener may change the script
        const bool waits = run(command);
        // The command may have taken the component off its view, and then the script must not go
        // on.
        if (!view()) return;
        if (command.kind == Kind::loopStart) {
            // Drops everything up to and including the loopStart, so that wrapping to 0 repeats
            // only the rest: of value, loopStart, to, to the last two remain.
            commands_.erase(commands_.begin(), commands_.begin() + static_cast<std::ptrdiff_t>(index_) + 1);
            index_ = 0;
            immediate = 0;
        } else if (++index_ >= commands_.size()) {
            index_ = 0;
        }
        // index_ has moved on by now, so the completion of the tween continues with the next
        // command.
        if (waits) return;
        // Without a command that waits the loop would never end. In a script of two, the third
        // command in a row makes immediate 3, more than 2, and throws. A loopStart in last place
        // leaves no commands and simply ends the loop.
        if (++immediate > commands_.size() && !commands_.empty()) {
            throw ThrowError(
                "В твине должна быть хотя бы одна задача с временным отрезком выполнения или вызов end().");
        }
    }
}

bool TweenComponent::run(const Command& command) {
    // target_ is weak, so this reference holds the target while a command that may remove or
    // dispose of it runs.
    const platform::Ref<DisplayObject> target = target_.lock();
    switch (command.kind) {
        case Kind::tween:
            // Without a target the script still keeps its time.
            tween_ = target ? Tween::to(target.get(), command.seconds, command.goals, command.ease)
                            : Tween::wait(this, command.seconds);
            tween_->onComplete({this, &TweenComponent::step});
            return true;
        case Kind::tint:
            return startTint(command);
        case Kind::chain: {
            auto* composition = view<Composition2D>();
            if (!composition) throw ThrowError("chain() можно использовать только для Composition2D!");
            // The choice stays in force when the script wraps, so the next pass starts on this
            // child unless another chain changes it. Once the child is gone, calls and values are
            // skipped while to and tint keep their time.
            target_ = command.name.empty() ? view() : composition->getExemplarByName(command.name);
            return false;
        }
        case Kind::call:
            if (target && !callByName(*target, command.name, command.argument))
                platform::Log::warning("A tween script calls an unknown method \"" + command.name + "\".");
            return false;
        case Kind::value:
            if (target && !setByName(*target, command.name, command.argument))
                platform::Log::warning("A tween script sets an unknown field \"" + command.name + "\".");
            return false;
        case Kind::tag:
            // Listeners get the view, even when chain has chosen a child.
            command.listeners.dispatch(*view());
            return false;
        case Kind::end:
            dispose();
            return false;
        // easing never gets into the script as a command, and step itself handles loopStart.
        case Kind::easing:
        case Kind::loopStart:
            return false;
    }
    return false;
}

bool TweenComponent::startTint(const Command& command) {
    // Read when the command starts, so the tint begins at the colour the target has then, or at
    // white without a target.
    const Rgb from = target_ ? colorOf(*target_) : 0xFFFFFF;
    const auto part = [](Rgb color, int shift) { return static_cast<int>(color >> shift & 0xFFU); };
    tint_ = {part(from, 16), part(from, 8), part(from, 0)};
    // The tween moves three separate numbers, as moving one packed colour would carry from channel
    // to channel. 0xFF8000 splits into 255, 128 and 0.
    tween_ = Tween::to(this, command.seconds,
                       {Goal(tint_.red, part(command.color, 16)), Goal(tint_.green, part(command.color, 8)),
                        Goal(tint_.blue, part(command.color, 0))});
    tween_->onUpdate({this, &TweenComponent::onTint});
    tween_->onComplete({this, &TweenComponent::step});
    return true;
}

void TweenComponent::onTint() {
    // The target may go during the tint. Packing needs each part within 0 to 255: 255, 128 and 0
    // give 0xFF8000 again.
    if (target_) setColorOf(*target_, static_cast<Rgb>(tint_.red << 16 | tint_.green << 8 | tint_.blue));
}

void TweenComponent::dispose() {
    // Killed first, so that its callbacks do not reach a component that has left its view.
    if (tween_) tween_->kill();
    tween_.reset();
    ComponentBase::dispose();
}

}  // namespace tarvex
