#pragma once

#include <functional>
#include <memory>

#include "platform/scene/animation_clock.h"
#include "platform/scene/bitmap.h"
#include "platform/scene/container.h"

namespace platform {

class Painter;
class TouchProcessor;

/// The main object of the scene graph: it owns the stage, moves its clock, hands it the touches and draws it.
/// Without a GPU context everything works but the pixels.
///
/// The application calls `deliverTouches` and `advance` once a step and `draw` once a picture, with the
/// context current.
class Renderer : public EventDispatcher {
public:
    enum class Gpu { none, current };
    using RootFactory = std::function<Ref<Container>()>;

    /// `viewport`: the drawing surface in pixels. The root is made in the constructor and told of by the
    /// event "rootCreated" in the first `advance`, so that listeners can be added before.
    Renderer(const RootFactory& rootFactory, const Rect& viewport, Gpu gpu = Gpu::none);
    ~Renderer() override;

    Container* root() const { return root_.get(); }
    Stage* stage() const { return stage_.get(); }
    AnimationClock& clock() { return clock_; }
    /// The root of the renderer made last, for views that have none of their own. Null before the first.
    static Container* currentRoot();
    static Renderer* current();

    /// The stage fills the viewport, each axis scaled by itself.
    const Rect& viewport() const { return viewport_; }
    void setViewport(const Rect& viewport);
    /// Where the lower left corner of the viewport lies in the window, in pixels from the window's own.
    void setWindowOrigin(int left, int bottom);
    double stageWidth() const { return stage_->width(); }
    double stageHeight() const { return stage_->height(); }
    void setStageSize(double width, double height);

    /// Until `start` the clock stands, and nothing is drawn. Time that passes while it is stopped never
    /// reaches the clock.
    void start() { running_ = true; }
    void stop() { running_ = false; }
    bool running() const { return running_; }

    /// Tells the touches that have come since the last time.
    void deliverTouches();
    /// "enterFrame", then the clock. At most a second at a time.
    void advance(double seconds);
    /// Draws the stage if anything on it has changed since the last time, and says whether it did: the window
    /// then has to show the new picture.
    bool draw();
    void requireRedraw() { stage_->requireRedraw(); }

    /// Draws the whole stage into `canvas`, scaled to its size, at any time.
    void drawInto(Bitmap& canvas);

    /// Draw calls of the last drawing, and how many drawings there were.
    int drawCount() const;
    int drawings() const { return drawings_; }
    /// Checks the GPU for errors after each drawing and logs them.
    void setErrorChecking(bool check);

    /// Input, in pixels of the window. They are told by the next `deliverTouches`. The mouse has id 0, and
    /// moves as a hover while no button is down; fingers have other ids.
    void touch(int id, TouchPhase phase, Point pixel);
    /// The pointer has left the window.
    void pointerLeft();
    /// Ends all touches where they are, as when the window goes to the background.
    void cancelTouches();
    /// The last place of the mouse, or of the finger that points, in pixels and in stage points. Before the
    /// first: the middle of the upper half, so that whatever follows it looks up.
    Point pointer() const;
    Point pointerOnStage() const;
    /// Of several fingers the first one points, until it is lifted; others only tap. One that has just lain
    /// there for two seconds holds the device, and gives way to the next.
    bool isPointing(const Touch& touch) const;
    /// Children tap twice and mean it once. The second tap would switch a switch back, or press what has come
    /// in the place of a button that the first one has closed. So whatever a tap presses asks this first, and
    /// does nothing when the answer is false.
    bool press(const Touch& touch);
    /// Whether a tap comes so soon after a press, and so near, that it was meant for the same thing. It is no
    /// shot into the field that a closed window has left free.
    bool isSecondTap(const Touch& touch) const;
    /// Whether the pointer is over something that wants the hand cursor.
    bool handCursor() const;

    /// The GPU has dropped everything: textures are empty until they are uploaded again. With the new context
    /// "contextCreated" is told, after which the game fetches its pictures anew.
    void contextLost();
    void contextRestored();

    /// Ends the scene and gives back the GPU's memory; the context may go afterwards.
    void dispose() override;

private:
    Point toStage(Point pixel) const;

    Ref<Stage> stage_;
    Ref<Container> root_;
    AnimationClock clock_;
    std::unique_ptr<Painter> painter_;
    std::unique_ptr<TouchProcessor> touches_;
    Rect viewport_;
    std::uint64_t drawnAt_ = 0;
    int drawings_ = 0;
    bool running_ = false;
    bool rootTold_ = false;
};

}  // namespace platform
