/*
 * Applies a decoration's "start" values at once and then hands its "commands" to a looping script
 * object. That object keeps its place in the list and goes on when a tween completes, a clip ends
 * or the element comes back to the stage; each of these signals leads to the same run(). Starting
 * a pack first clears what the last one left behind, so a script waits for one thing at a time. An
 * exception ends the script it came from, while the manager holds all scripts until it is disposed
 * of.
 */
#include "game/views/world/tween_manager.h"

#include <algorithm>

#include "platform/core/clock.h"
#include "platform/core/errors.h"
#include "tarvex/utils/components/tween_component.h"

namespace game {

using platform::DisplayObject;
using platform::Event;
using platform::Ref;
using platform::ThrowError;
using platform::Tween;
using platform::Value;

namespace {

constexpr std::string_view scriptOfElement = "the script of a decoration";

void fieldInterpreter(DisplayObject& target, const std::string& member, const Value& value) {
    // A list hands its first item to the member as the argument; whatever follows in the list is
    // not looked at.
    const bool known = value.isList() ? tarvex::callByName(target, member, value.at(0))
                                      : tarvex::setByName(target, member, value);
    if (!known) throw ThrowError("\"" + target.name() + "\" has no \"" + member + "\" for its script.");
}

/// One that stands at its end would only say so again when it is told to play. False: it has nothing to play.
bool rewind(DisplayObject& target) {
    auto* const clip = dynamic_cast<tarvex::IClip*>(&target);
    if (!clip || clip->totalFrames() < 2) return false;
    // Frames count from zero: in a clip of 10 frames the last is 9, and 9 + 1 == 10 sends it back
    // to 0.
    if (clip->currentFrame() + 1 == clip->totalFrames()) clip->setCurrentFrame(0);
    return true;
}

double durationOf(const Value& pack) {
    const Value& duration = pack["duration"];
    if (!duration.isList()) return duration.asNumber();
    // The bounds may stand in either order, and the first is the fallback for a missing second.
    // With [40, 60] a new number between the two is drawn each time the pack comes round.
    const double one = duration.at(0).asNumber(), other = duration.at(1).asNumber(one);
    return platform::Random::between(std::min(one, other), std::max(one, other));
}

}  // namespace

/// The endless loop of one element.
class TweenManager::TweenInfo final : public platform::Object {
public:
    TweenInfo(DisplayObject& target, Value packs) : target_(&target), packs_(std::move(packs)) {
        target.addEventListener(Event::addedToStage, {this, &TweenInfo::run});
        target.addEventListener(Event::removedFromStage, {this, &TweenInfo::interrupt});
    }

    void run() {
        // Off the stage nothing starts; the addedToStage listener calls again when the element
        // arrives.
        if (!target_ || !target_->stage()) return;
        if (!platform::guarded(scriptOfElement, [this] { startNextPack(); })) dispose();
    }

    void dispose() override {
        if (target_) Tween::killAllOf(target_.get());
        Object::dispose();
    }

private:
    void startNextPack() {
        interrupt();
        // Packs that take no time are applied in the same call until one does. With a tween and
        // then a jump, the end of the tween applies the jump and starts the tween again. One full
        // round without such a pack throws instead of looping for ever, and so does an empty list.
        for (std::size_t tried = 0; tried < packs_.size(); ++tried) {
            const Value pack = packs_.at(next_);
            // Moved on before the pack runs, so a pack that is interrupted is not taken up again:
            // the next run() begins with the one after it.
            next_ = (next_ + 1) % packs_.size();
            if (readInstructionsPack(pack) || !target_) return;
        }
        throw ThrowError("В твинах объекта \"" + target_->name() +
                         "\" должен быть установлен хотя бы один временной промежуток \"duration\", иначе "
                         "провоцируется циклическая установка свойств.");
    }

    /// Whether the pack takes its time.
    bool readInstructionsPack(const Value& pack) {
        // The strong reference keeps the element alive while its own members are called below.
        const Ref<DisplayObject> target = target_.lock();
        const Value& to = pack["to"];
        if (const double seconds = durationOf(pack); seconds > 0) {
            std::vector<platform::Goal> goals;
            for (const auto& [name, value] : to.fields())
                goals.emplace_back(name, value.isFlag() ? value.asFlag() : value.asNumber());
            tween_ = Tween::to(target.get(), seconds, goals, platform::ease::named(pack.text("ease")));
            tween_->scenery()->onComplete({this, &TweenInfo::run});
            return true;
        }
        const bool plays = to.has("play") && rewind(*target);
        // Listens before the fields are applied, because "play" is called among them. Where
        // rewind() found nothing to play, the pack counts as taking no time and the next follows
        // at once.
        if (plays) target->addEventListener(Event::complete, {this, &TweenInfo::run});
        for (const auto& [name, value] : to.fields()) fieldInterpreter(*target, name, value);
        return plays;
    }

    /// The element keeps what it has reached; the loop goes on with the next pack when it is back.
    void interrupt() {
        if (tween_) tween_->kill();
        tween_.reset();
        // Without this, a clip that ends later would push the loop on during another pack.
        if (target_) target_->removeEventListener(Event::complete, {this, &TweenInfo::run});
    }

    platform::Weak<DisplayObject> target_;
    Value packs_;
    std::size_t next_ = 0;
    Ref<Tween> tween_;
};

TweenManager::TweenManager() = default;
TweenManager::~TweenManager() = default;

void TweenManager::applyConfig(DisplayObject& target, const Value& tweenConfig) {
    const bool started = platform::guarded(scriptOfElement, [&] {
        for (const auto& [name, value] : tweenConfig["start"].fields()) fieldInterpreter(target, name, value);
    });
    // Commands do not run on an element whose start values could not all be set.
    if (!started || !tweenConfig.has("commands")) return;
    const auto script = platform::make<TweenInfo>(target, tweenConfig["commands"]);
    scripts_.push_back(script);
    script->run();
}

void TweenManager::dispose() {
    // The list is emptied before the scripts are disposed of, so a second call finds none of them.
    for (const auto& script : std::exchange(scripts_, {})) script->dispose();
    Object::dispose();
}

}  // namespace game
