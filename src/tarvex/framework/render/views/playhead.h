#pragma once

#include <vector>

namespace tarvex {

/// The place in a row of frames, each of which lasts a time of its own. Frames count from 0, times are
/// seconds.
class Playhead {
public:
    Playhead() = default;
    explicit Playhead(int totalFrames) : totalFrames_(totalFrames) {}
    void appendFrame();

    int totalFrames() const { return totalFrames_; }
    int frame() const { return frame_; }
    double time() const { return time_; }
    double totalTime() const { return startOf(totalFrames_); }
    bool atEnd() const {
        return totalFrames_ > 0 && frame_ == totalFrames_ - 1 && time_ >= totalTime() - tiny;
    }

    /// To the start of a frame; false outside the frames.
    bool goTo(int frame);

    struct Step {
        int passed = 0;         // frames entered, wraps included
        bool complete = false;  // the end was reached
        double overflow = 0;    // time left over after the end
    };
    /// `stopAtEnd`: hands out the time beyond the end instead of going on from the start.
    Step advance(double seconds, bool loop, bool stopAtEnd);

    double fps() const { return 1 / frameDuration_; }
    /// The frames keep their shares of the time. A value not above 0 is an error. `keepPlace` stretches the
    /// time that has passed, too.
    void setFps(double fps, bool keepPlace);
    double frameDuration(int frame) const;
    void setFrameDuration(int frame, double seconds);
    /// Turns the order round; the place stays at the same picture.
    void reverse();

private:
    static constexpr double tiny = 1e-9;  // sums of steps miss the borders of frames by less
    double startOf(int frame) const;
    double lengthOf(int frame) const { return startOf(frame + 1) - startOf(frame); }
    void check(int frame) const;

    int totalFrames_ = 0;
    int frame_ = 0;
    double time_ = 0;
    double frameDuration_ = 1.0 / 60;
    std::vector<double> starts_;  // of each frame, and the end; empty while all last the same
};

}  // namespace tarvex
