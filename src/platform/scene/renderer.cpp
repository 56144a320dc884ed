/*
 * Ties together the painter, the touch processor and the clock of one scene. `touch` converts
 * window pixels to stage points and queues them; `deliverTouches` tells them, `advance` sends the
 * frame event and then moves the clock, and `draw` paints only when a change counter has passed
 * the mark of the last drawing. The counters in `Changes` and the pointer `latest` are static, so
 * renderers share them. Methods that run listeners while they still need the object hold a
 * reference to it.
 */
#include "platform/scene/renderer.h"

#include <algorithm>

#include "platform/scene/painter.h"
#include "platform/scene/touch_processor.h"

namespace platform {

namespace {

Renderer* latest = nullptr;
constexpr double longestStep = 1;

}  // namespace

// A stage side is at least 1 even if the viewport is empty, because `pointer` divides by the stage
// size.
Renderer::Renderer(const RootFactory& rootFactory, const Rect& viewport, Gpu gpu)
    : stage_(make<Stage>(std::max(viewport.width, 1.0), std::max(viewport.height, 1.0))),
      painter_(std::make_unique<Painter>()),
      touches_(std::make_unique<TouchProcessor>(*stage_)),
      viewport_(viewport) {
    if (gpu == Gpu::current) gpu::start();
    // Set before the factory runs, so that views made in it already find `current`. `currentRoot`
    // is still null then, since the root is assigned afterwards.
    latest = this;
    root_ = rootFactory ? rootFactory() : make<Container>();
    stage_->addChild(root_);
}

Renderer::~Renderer() {
    // A newer renderer stays the current one when an older one ends.
    if (latest == this) latest = nullptr;
}

Renderer* Renderer::current() { return latest; }
Container* Renderer::currentRoot() { return latest ? latest->root_.get() : nullptr; }

void Renderer::setViewport(const Rect& viewport) {
    // An empty viewport is ignored and the former one kept, since `toStage` divides by its sides.
    if (viewport.empty() || viewport_ == viewport) return;
    viewport_ = viewport;
    requireRedraw();
    dispatch(Event::resize);
}

void Renderer::setStageSize(double width, double height) { stage_->setSize(width, height); }

void Renderer::setWindowOrigin(int left, int bottom) {
    if (painter_->windowLeft == left && painter_->windowBottom == bottom) return;
    painter_->windowLeft = left;
    painter_->windowBottom = bottom;
    requireRedraw();
}

void Renderer::deliverTouches() {
    const Ref<Renderer> self = this;
    if (running_) touches_->deliver();
}

void Renderer::advance(double seconds) {
    const Ref<Renderer> self = this;
    // Comes before the check of `running_`, so the event is told even while the renderer is
    // stopped. The flag is set first so that a listener calling `advance` does not set it off
    // again.
    if (!rootTold_) {
        rootTold_ = true;
        dispatch(Event::rootCreated);
    }
    if (!running_) return;
    // A pause of 3.5 seconds counts as 1, a negative time as 0.
    seconds = std::clamp(seconds, 0.0, longestStep);
    ++Changes::steps;
    // A copy with weak references: listeners may add, remove or destroy dispatchers during the
    // loop. One that has gone locks to null and fails the test below.
    const std::vector<Weak<EventDispatcher>> framed = frameDispatchers();
    for (const Weak<EventDispatcher>& one : framed) {
        const Ref<EventDispatcher> object = one.lock();
        const auto* display = dynamic_cast<const DisplayObject*>(object.get());
        // Display objects hear the event only while they are on this stage; of the other
        // dispatchers only the renderer itself does.
        if (display ? display->stage() == stage_.get() : object == this) object->dispatch(Event::enterFrame);
    }
    clock_.advanceTime(seconds);
}

bool Renderer::draw() {
    if (!running_) return false;
    const std::uint64_t changed = std::max(stage_->changedAt_, Changes::pictures);
    if (changed <= drawnAt_) return false;
    // A change that is not urgent waits while just one step has passed since the last drawing; at
    // the second step it is drawn.
    if (!Changes::isUrgent(changed) && Changes::steps == 1) return false;
    drawnAt_ = Changes::urgent();
    Changes::steps = 0;
    ++drawings_;
    painter_->drawStage(*stage_, viewport_);
    return true;
}

void Renderer::drawInto(Bitmap& canvas) { painter_->drawStage(*stage_, canvas); }

int Renderer::drawCount() const { return painter_->drawCount(); }
void Renderer::setErrorChecking(bool check) { painter_->errorChecking = check; }

// With a viewport 800 wide at x 100 and a stage 400 wide, pixel 500 gives (500 - 100) * 400 / 800
// = 200. `pointer` does the reverse.
Point Renderer::toStage(Point pixel) const {
    return {(pixel.x - viewport_.x) * stage_->width() / viewport_.width,
            (pixel.y - viewport_.y) * stage_->height() / viewport_.height};
}

void Renderer::touch(int id, TouchPhase phase, Point pixel) { touches_->add(id, phase, toStage(pixel)); }

Point Renderer::pointerOnStage() const {
    const auto& pointer = touches_->pointer();
    return pointer ? pointer->position : Point{stage_->width() / 2, stage_->height() / 4};
}

Point Renderer::pointer() const {
    const Point place = pointerOnStage();
    return {viewport_.x + place.x * viewport_.width / stage_->width(),
            viewport_.y + place.y * viewport_.height / stage_->height()};
}

bool Renderer::isPointing(const Touch& touch) const {
    const auto& pointer = touches_->pointer();
    return pointer && pointer->id == touch.id;
}

bool Renderer::press(const Touch& touch) { return touches_->press(touch.position); }
bool Renderer::isSecondTap(const Touch& touch) const { return touches_->isSecondTap(touch.position); }

void Renderer::pointerLeft() { touches_->pointerLeft(); }

// Delivers at once and without asking `running_`, so the ends of touches are told even when the
// renderer has been stopped.
void Renderer::cancelTouches() {
    const Ref<Renderer> self = this;
    touches_->cancel();
    touches_->deliver();
}

bool Renderer::handCursor() const {
    for (const DisplayObject* object = touches_->hovered(); object; object = object->parent()) {
        if (object->useHandCursor()) return true;
    }
    return false;
}

void Renderer::contextLost() {
    gpu::contextLost();
    Changes::picturesChanged();
}

void Renderer::contextRestored() {
    // Comes before the event, whose listeners may make textures and need the GPU started.
    gpu::start();
    Changes::picturesChanged();
    dispatch(Event::contextCreated);
}

void Renderer::dispose() {
    running_ = false;
    stage_->dispose();
    gpu::freeAll();  // while the context is there: textures may outlive it
    EventDispatcher::dispose();
}

}  // namespace platform
