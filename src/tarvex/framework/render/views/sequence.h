#pragma once

#include <vector>

#include "tarvex/framework/render/views/image.h"
#include "tarvex/framework/render/views/playhead.h"
#include "tarvex/utils/dispatcher.h"

namespace tarvex {

/// An animation drawn frame by frame: one picture for each. It starts to play by itself when it comes on the
/// stage, unless it was stopped. Tells "complete" at its end: once when it does not loop, else at every pass.
class Sequence : public Image2D, public IClip {
public:
    void addFrame(const platform::Ref<TextureConfig>& config);
    void addFrames(const std::vector<platform::Ref<TextureConfig>>& configs);

    void play() override { playing_ = true; }
    void pause();
    /// Back to the first frame.
    void stop() override;
    void reverseFrames() override;

    int totalFrames() const override { return playhead_.totalFrames(); }
    int currentFrame() const override { return playhead_.frame(); }
    /// A frame that does not exist is ignored.
    void setCurrentFrame(int frame) override;
    bool playing() const override { return playing_; }
    void setPlaying(bool playing) override { playing_ = playing; }
    double fps() const override { return playhead_.fps(); }
    void setFps(double fps) override { playhead_.setFps(fps, playing_); }
    bool loop() const override { return loop_; }
    void setLoop(bool loop) override { loop_ = loop; }
    bool syncFrames() const override { return syncFrames_; }
    void setSyncFrames(bool sync) override { syncFrames_ = sync; }

    double totalTime() const { return playhead_.totalTime(); }
    double getFrameDuration(int frame) const { return playhead_.frameDuration(frame); }
    void setFrameDuration(int frame, double seconds) { playhead_.setFrameDuration(frame, seconds); }

    /// The listener gets the frame and the sequence, each time that playing enters the frame.
    using FrameListener = platform::Callback<int, Sequence&>;
    void addFrameListener(int frame, const FrameListener& listener) {
        frameListeners_.addListener(listener, frame);
    }
    void removeFrameListener(int frame, const FrameListener& listener) {
        frameListeners_.removeListener(listener, frame);
    }
    void removeFrameListener(const FrameListener& listener) { frameListeners_.removeListener(listener); }
    void removeFrameListener(int frame) { frameListeners_.removeKey(frame); }

    void advanceTime(double seconds) override;
    void dispose() override;

    std::optional<double> tweenedNumber(std::string_view name) const override;
    bool setTweenedNumber(std::string_view name, double value) override;

protected:
    void onAddedToStage() override;
    void onRemovedFromStage() override;

private:
    std::vector<platform::Ref<TextureConfig>> frames_;
    Dispatcher<int, Sequence&> frameListeners_;
    Playhead playhead_;
    ClipClock clock_;
    bool playing_ = false;
    bool autoPlay_ = true;
    bool loop_ = true;
    bool syncFrames_ = false;
};

}  // namespace tarvex
