#pragma once

#include <string>
#include <vector>

#include "platform/tween/tween.h"
#include "tarvex/framework/render/compositions/composition_definition.h"
#include "tarvex/framework/render/views/playhead.h"
#include "tarvex/framework/render/views/view.h"
#include "tarvex/utils/dispatcher.h"

namespace tarvex {

/// A composed scene: screens, windows and most animated things. It owns its children (the exemplars), whether
/// the present frame shows them or not, and moves them along a timeline.
///
///     window->child<Text2D>("panel.txtTitle").setText("…");
///     window->playToEnd({this, &Window::onOpened});     // and to close it:
///     window->reverseFrames();
///     window->playToEnd({this, &Window::onClosed});
///
/// It stands on its first frame until it is told to play. Frames count from 0.
class Composition2D final : public ExtendableViewOf<platform::Container>,
                            public IClip,
                            public platform::Tweenable {
public:
    Composition2D() : ExtendableViewOf("в композицию") {}
    /// Makes the children and shows the first frame.
    void init(const platform::Ref<CompositionDefinition>& blueprint);

    const std::string& urn() const;
    /// What the author wrote about it in the composition that holds it.
    const std::string& description() const { return description_; }

    // Children. A name with dots is a path through compositions: "panel.btnClose.face".
    /// Null when there is none.
    platform::DisplayObject* getExemplarByName(std::string_view name) const;
    template <class View>
    View* getExemplarByName(std::string_view name) const {
        return dynamic_cast<View*>(getExemplarByName(name));
    }
    /// For code that cannot do without the child: if the composition lacks it, the log says so, and the
    /// answer is a stand-in that nobody sees.
    template <class View = platform::DisplayObject>
    View& child(std::string_view name);

    template <class Visitor>
    void forEachExemplar(Visitor&& visit) const {
        for (const platform::Ref<platform::DisplayObject>& view : generateExemplarList()) visit(*view);
    }
    std::vector<platform::Ref<platform::DisplayObject>> generateExemplarList() const;
    int exemplarsCount() const;
    bool hasChild(const platform::DisplayObject* view) const { return slotOf(view) >= 0; }
    /// How the author placed a child on a frame; −1: on the last frame that shows it. Null when it is not
    /// shown.
    const ViewConfig* getOption(std::string_view key, int frame = -1) const;

    /// Children that code adds belong to one frame (the present one, for `addChild`): they leave the stage
    /// with it and come back with it. They keep the place that code gives them. One with a name may be added
    /// to further frames.
    platform::Ref<platform::DisplayObject> addChildToFrame(
        const platform::Ref<platform::DisplayObject>& child, int frame, int layerIndex = -1);
    platform::Ref<platform::DisplayObject> addChildAt(const platform::Ref<platform::DisplayObject>& child,
                                                      int index) override;
    /// Takes the child out for good, also one that the present frame does not show.
    platform::Ref<platform::DisplayObject> removeChild(const platform::Ref<platform::DisplayObject>& child,
                                                       bool dispose = false) override;
    platform::Ref<platform::DisplayObject> removeChildAt(int index, bool dispose = false) override;
    /// `substitute` takes the place of the child on all frames. The child is the caller's from then on.
    platform::Ref<platform::DisplayObject> replace(platform::DisplayObject* child,
                                                   const platform::Ref<platform::DisplayObject>& substitute);

    // Playing.
    void goTo(int frame);
    void play() override;
    /// Plays on, without starting again, and calls `then` once at the end: at once when there are no frames.
    void playToEnd(platform::Callback<> then = {});
    void stop() override { playing_ = false; }
    /// Plays one label: over and over when it loops, else to the label's end, which tells "complete".
    void playLabel(std::string_view label);
    void gotoLabel(std::string_view label);
    bool hasLabel(std::string_view label) const { return blueprint_ && blueprint_->findLabel(label) >= 0; }
    /// Empty when there are no labels.
    const std::string& currentLabel() const;

    int totalFrames() const override { return playhead_.totalFrames(); }
    int currentFrame() const override { return playhead_.frame(); }
    void setCurrentFrame(int frame) override { goTo(frame); }
    bool playing() const override { return playing_; }
    void setPlaying(bool playing) override;
    bool loop() const override { return loop_; }
    void setLoop(bool loop) override { loop_ = loop; }
    double fps() const override { return playhead_.fps(); }
    void setFps(double fps) override { playhead_.setFps(fps, playing_); }
    /// Its own speed and that of the clips inside, also of those that are added later.
    void setInnerFPS(double fps);
    void setFrameDuration(int frame, double seconds) { playhead_.setFrameDuration(frame, seconds); }
    double totalTime() const { return playhead_.totalTime(); }
    bool reversed() const { return reversed_; }
    void reverseFrames() override;
    bool syncFrames() const override { return syncFrames_; }
    void setSyncFrames(bool sync) override { syncFrames_ = sync; }
    /// The clips inside follow the frames of this one, from their first on the frame that first shows them.
    void syncInnerClips(bool sync = true);

    /// Called each time that playing (not a jump) enters the frame, or the first frame of the label.
    using FrameListener = platform::Callback<int, Composition2D&>;
    using LabelListener = platform::Callback<const std::string&, Composition2D&>;
    void addFrameListener(int frame, const FrameListener& listener) {
        frameListeners_.addListener(listener, frame);
    }
    void addFrameListener(std::string_view label, const LabelListener& listener) {
        labelListeners_.addListener(listener, label);
    }
    void removeFrameListener(int frame, const FrameListener& listener) {
        frameListeners_.removeListener(listener, frame);
    }
    void removeFrameListener(std::string_view label, const LabelListener& listener) {
        labelListeners_.removeListener(listener, label);
    }
    // From all frames and labels, or all of one.
    void removeFrameListener(const FrameListener& listener) { frameListeners_.removeListener(listener); }
    void removeFrameListener(const LabelListener& listener) { labelListeners_.removeListener(listener); }
    void removeFrameListener(int frame) { frameListeners_.removeKey(frame); }
    void removeFrameListener(std::string_view label) { labelListeners_.removeKey(label); }

    void advanceTime(double seconds) override;
    void dispose() override;

    std::optional<double> tweenedNumber(std::string_view name) const override {
        return clipNumber(*this, name);
    }
    bool setTweenedNumber(std::string_view name, double value) override {
        return setClipNumber(*this, name, value);
    }

    // For the clips inside, which this composition moves while they are on the stage.
    void connectInnerClip(IClip& clip);
    void disconnectInnerClip(IClip& clip);

protected:
    void onAddedToStage() override { clock_.join(*this, *this); }
    void onRemovedFromStage() override { clock_.leave(*this); }

private:
    struct Slot {
        std::string key;
        platform::Ref<platform::DisplayObject> view;  // null once the child was taken out
        IClip* clip = nullptr;                        // the view, if it is one
        int maskedBy = -1;
        bool isMask = false;
        platform::Ref<platform::DisplayObject> ownMask;  // a copy, where one mask serves several children
        int layerIndex = 0;
        std::vector<int> addedTo;  // the frames, counted in file order, to which code added the child
    };

    int slotOf(const platform::DisplayObject* view) const;
    int slotOf(std::string_view key) const;
    bool showsOn(int slot, int fileFrame) const;
    std::string keyToAdd(const platform::DisplayObject& child, int frame);
    void setView(Slot& slot, const platform::Ref<platform::DisplayObject>& view);
    void forget(int slot);
    /// Frames are kept in file order, whichever way they play.
    int inFile(int frame) const { return reversed_ ? totalFrames() - 1 - frame : frame; }
    int labelAt(int frame) const;
    int requireLabel(std::string_view label) const;
    /// Puts the children of the present frame in place.
    void show();
    void place(const Slot& slot, const ViewConfig& state);
    void wireMask(const Slot& slot, const CompositionFrame& frame);
    void arrange(const std::vector<const Slot*>& shown);
    void playStep(double seconds);
    void announce(int former, int passed);
    void tellComplete();
    void advanceInnerClips(double seconds);
    void dictateFrames();
    platform::DisplayObject& standIn(std::string_view name, const platform::Class& its);

    platform::Ref<CompositionDefinition> blueprint_;
    std::vector<Slot> slots_;  // the blueprint's children first, in its order
    std::vector<std::pair<std::string, platform::Ref<platform::DisplayObject>>> standIns_;
    std::string description_;
    Playhead playhead_;
    ClipClock clock_;
    std::vector<IClip*> innerClips_;  // each clip takes itself off; null during a walk
    int walks_ = 0;
    int addedCounter_ = 0;
    int targetLabel_ = -1;
    bool playing_ = false;
    bool loop_ = true;
    bool reversed_ = false;
    bool syncFrames_ = false;
    bool innerFps_ = false;
    platform::Callback<> atEnd_;
    Dispatcher<int, Composition2D&> frameListeners_;
    Dispatcher<const std::string&, Composition2D&> labelListeners_;
};

template <class View>
View& Composition2D::child(std::string_view name) {
    if (auto* found = getExemplarByName<View>(name)) return *found;
    using Made = std::conditional_t<std::is_abstract_v<View>, Composition2D, View>;
    return dynamic_cast<View&>(standIn(name, platform::classOf<Made>()));
}

}  // namespace tarvex
