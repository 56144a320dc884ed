/*
 * Plays a row of textures: frames_ holds the pictures and playhead_ the place and time, and both
 * are changed together so that one frame number fits either. While the sequence is on the stage, a
 * clock calls advanceTime, which moves the playhead, shows the new picture, then tells the frame
 * listeners and "complete". Listeners may stop or dispose the sequence, so the loop asks for its
 * state again after each round.
 */
#include "tarvex/framework/render/views/sequence.h"

#include "platform/scene/calm.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/utils/pool.h"

namespace tarvex {

using platform::Event;
using platform::Ref;

void Sequence::addFrame(const Ref<TextureConfig>& config) {
    frames_.push_back(config);
    playhead_.appendFrame();
}

void Sequence::addFrames(const std::vector<Ref<TextureConfig>>& configs) {
    for (const Ref<TextureConfig>& config : configs) addFrame(config);
}

// Clearing autoPlay_ too keeps onAddedToStage from starting it again; setPlaying(false) leaves
// that flag alone.
void Sequence::pause() { playing_ = autoPlay_ = false; }

void Sequence::stop() {
    pause();
    setCurrentFrame(0);
}

void Sequence::reverseFrames() {
    std::reverse(frames_.begin(), frames_.end());
    playhead_.reverse();
}

void Sequence::setCurrentFrame(int frame) {
    if (playhead_.goTo(frame)) setTexture(frames_[static_cast<std::size_t>(frame)]);
}

void Sequence::advanceTime(double seconds) {
    if (!playing_ || syncFrames_) return;
    const Ref<Sequence> self = this;  // a listener may let go of it
    const bool announce = frameListeners_.hasListeners();
    // These seconds are dropped, not made up later. A clip that does not loop goes on, since it
    // must reach its end to clear playing_.
    if (loop_ && isStill() && !announce && !hasEventListener(Event::complete)) return;
    do {
        const int former = playhead_.frame();
        const Playhead::Step step = playhead_.advance(seconds, loop_, hasEventListener(Event::complete));
        const int now = playhead_.frame();
        if (now != former) {
            const platform::Calm calm(fps() <= platform::Calm::fps);
            setTexture(frames_[static_cast<std::size_t>(now)]);
        }
        // With 5 frames, former 3 and 3 passed, this tells 4, skips 0 and tells 1.
        for (int i = 1; announce && i <= step.passed && alive(); ++i) {
            // The start is not entered but begun again.
            if (const int frame = (former + i) % totalFrames()) frameListeners_.dispatch(frame, frame, *this);
        }
        if (step.complete) {
            // Cleared before the event, so that a listener's play() holds.
            if (!loop_) playing_ = false;
            dispatch(Event::complete);
        }
        seconds = step.overflow;
    } while (seconds > 0 && playing_ && loop_ && alive());
}

void Sequence::onAddedToStage() {
    clock_.join(*this, *this);
    if (autoPlay_) play();
}

void Sequence::onRemovedFromStage() { clock_.leave(*this); }

void Sequence::dispose() {
    playing_ = false;
    frameListeners_.clear();
    Image2D::dispose();
}

std::optional<double> Sequence::tweenedNumber(std::string_view name) const {
    const auto number = clipNumber(*this, name);
    return number ? number : Image2D::tweenedNumber(name);
}

bool Sequence::setTweenedNumber(std::string_view name, double value) {
    return setClipNumber(*this, name, value) || Image2D::setTweenedNumber(name, value);
}

Ref<platform::DisplayObject> SequenceDefinition::getNew() {
    const auto sequence = madeAhead<Sequence>();
    sequence->setDefinition(this);
    sequence->addFrames(frames_);
    // The frames must be in by now, or goTo refuses 0 and no picture is set.
    sequence->setCurrentFrame(0);
    return sequence;
}

Ref<TextureConfig> SequenceDefinition::getFrame(int index) const {
    // Counts from 1, unlike the playhead: 1 gives the first frame, 0 gives null.
    return index >= 1 && index <= static_cast<int>(frames_.size())
               ? frames_[static_cast<std::size_t>(index) - 1]
               : nullptr;
}

}  // namespace tarvex
