/*
 * Keeps the current frame and time of an animation and moves them on. While all frames are equally
 * long, starts_ is empty and times come from frameDuration_; the first setFrameDuration fills it
 * with the start of each frame plus the total as a last entry. The other methods keep that extra
 * entry in place.
 */
#include "tarvex/framework/render/views/playhead.h"

#include <algorithm>

#include "platform/core/errors.h"
#include "platform/core/value.h"

namespace tarvex {

using platform::ThrowError;

void Playhead::appendFrame() {
    if (!starts_.empty()) starts_.push_back(starts_.back() + frameDuration_);
    ++totalFrames_;
}

double Playhead::startOf(int frame) const {
    return starts_.empty() ? frame * frameDuration_ : starts_[static_cast<std::size_t>(frame)];
}

bool Playhead::goTo(int frame) {
    if (frame < 0 || frame >= totalFrames_) return false;
    frame_ = frame;
    time_ = startOf(frame);
    return true;
}

Playhead::Step Playhead::advance(double seconds, bool loop, bool stopAtEnd) {
    Step step;
    const double total = totalTime();
    if (!(seconds > 0) || !(total > tiny)) return step;
    // A playhead resting at the end starts over here. The jump counts as a passed frame unless
    // frame 0 is the only place it has been resting.
    if (loop && time_ >= total - tiny) {
        step.passed = frame_ == 0 ? 0 : 1;
        frame_ = 0;
        time_ = 0;
    }
    if (time_ >= total - tiny) return step;

    time_ += seconds;
    // With four frames of 0.25, going 0.3 on from 0.9 reaches 1.2. Looping wraps to 0.2 in frame
    // 0; otherwise time stops at 1 with an overflow of 0.2. Landing exactly on a boundary stays in
    // the earlier frame.
    while (time_ > startOf(frame_ + 1) + tiny) {
        if (frame_ < totalFrames_ - 1) {
            ++frame_;
        } else if (!loop || stopAtEnd) {
            step.overflow = time_ - total;
            time_ = total;
            step.complete = true;
            return step;
        } else {
            time_ -= total;
            frame_ = 0;
        }
        ++step.passed;
    }
    step.complete = atEnd();
    return step;
}

void Playhead::setFps(double fps, bool keepPlace) {
    if (!(fps > 0)) throw ThrowError("Invalid fps: " + platform::numberText(fps));
    // Taken before frameDuration_ changes. From 10 to 20 fps it is 0.5, so a frame set to 0.3
    // seconds becomes 0.15.
    const double ratio = 1 / fps / frameDuration_;
    if (keepPlace) time_ *= ratio;
    frameDuration_ = 1 / fps;
    for (double& start : starts_) start *= ratio;
}

void Playhead::check(int frame) const {
    if (frame < 0 || frame >= totalFrames_) throw ThrowError("Invalid frame id");
}

double Playhead::frameDuration(int frame) const {
    check(frame);
    return lengthOf(frame);
}

void Playhead::setFrameDuration(int frame, double seconds) {
    check(frame);
    const double change = std::max(seconds, 0.0) - lengthOf(frame);
    if (starts_.empty()) {
        starts_.resize(static_cast<std::size_t>(totalFrames_) + 1);
        for (int i = 0; i <= totalFrames_; ++i) starts_[static_cast<std::size_t>(i)] = i * frameDuration_;
    }
    // Later frames move and keep their lengths: starts 0, 0.1, 0.2, 0.3 with frame 1 set to 0.25
    // become 0, 0.1, 0.35, 0.45.
    for (auto i = static_cast<std::size_t>(frame) + 1; i < starts_.size(); ++i) starts_[i] += change;
}

void Playhead::reverse() {
    const double total = totalTime();
    std::reverse(starts_.begin(), starts_.end());
    // Starts 0, 0.1, 0.4 were turned to 0.4, 0.1, 0 and now become 0, 0.3, 0.4.
    for (double& start : starts_) start = total - start;
    time_ = total - time_;
    frame_ = std::max(totalFrames_ - frame_ - 1, 0);
}

}  // namespace tarvex
