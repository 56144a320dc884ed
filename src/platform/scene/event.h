#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/callback.h"
#include "platform/core/geometry.h"

namespace platform {

class DisplayObject;
class EventDispatcher;

enum class TouchPhase { hover, began, moved, stationary, ended };

/// One finger, or the mouse pointer. It belongs to the object on which it began until it ends.
struct Touch {
    int id = 0;
    TouchPhase phase = TouchPhase::hover;
    /// In stage points: now, and at the touch event before this one.
    Point position;
    Point previousPosition;
    /// 2 when it is the second quick tap on one place, and so on.
    int tapCount = 0;
    /// The topmost touchable object under the point where it began.
    Ref<DisplayObject> target;
    /// The target and all that held it then, inner ones first: the touch stays theirs, even if a timeline
    /// takes the picture that was hit off the stage.
    std::shared_ptr<const std::vector<Ref<DisplayObject>>> chain;

    /// Whether it belongs to `view` or to something inside it.
    bool isOn(const DisplayObject& view) const;
    Point location(const DisplayObject& space) const;
    Point previousLocation(const DisplayObject& space) const;
    Point movement(const DisplayObject& space) const { return location(space) - previousLocation(space); }
};

/// What listeners get. One type serves all: only touch events carry touches.
class Event {
public:
    static constexpr std::string_view added = "added";
    static constexpr std::string_view addedToStage = "addedToStage";
    static constexpr std::string_view removedFromStage = "removedFromStage";
    static constexpr std::string_view touched = "touch";
    static constexpr std::string_view complete = "complete";
    /// Once a step, while the object is on the stage.
    static constexpr std::string_view enterFrame = "enterFrame";
    /// Of the `Renderer`: its root was made; the GPU lost and got back its context; the stage or viewport
    /// changed.
    static constexpr std::string_view rootCreated = "rootCreated";
    static constexpr std::string_view contextCreated = "contextCreated";
    static constexpr std::string_view resize = "resize";

    explicit Event(std::string_view name, bool bubbling = false, std::string text = {})
        : type(name), bubbles(bubbling), data(std::move(text)) {}

    const std::string type;
    const bool bubbles;
    const std::string data;

    /// Where the event was sent, and whose listener is being called.
    EventDispatcher* target() const { return target_.get(); }
    EventDispatcher* currentTarget() const { return current_.get(); }

    /// Every finger on the stage, and the pointer.
    const std::vector<Touch>& allTouches() const { return touches_; }
    /// Those on `view` or on something inside it. None: the fingers, or the pointer, have left it.
    std::vector<Touch> touches(const DisplayObject& view) const;
    /// The first of them, or null.
    const Touch* touch(const DisplayObject& view) const;
    const Touch* touch(const DisplayObject& view, TouchPhase phase) const;

private:
    friend class EventDispatcher;
    friend class DisplayObject;
    friend class TouchProcessor;
    std::vector<Touch> touches_;
    mutable Ref<EventDispatcher> target_;
    mutable Ref<EventDispatcher> current_;
    mutable bool stopped_ = false;
};

/// Tells its listeners of events by type. A listener may remove itself or others, or dispose the dispatcher.
/// An error in a listener is logged, and the next one is called.
class EventDispatcher : public Object {
public:
    using Listener = Callback<const Event&>;

    /// The same listener twice counts once.
    virtual void addEventListener(std::string_view type, Listener listener);
    virtual void removeEventListener(std::string_view type, const Listener& listener);
    /// Of one type, or all.
    virtual void removeEventListeners(std::string_view type = {});
    bool hasEventListener(std::string_view type) const;

    void dispatch(const Event& event);
    void dispatch(std::string_view type, bool bubbles = false, std::string data = {}) {
        if (bubbles || hasEventListener(type)) dispatch(Event(type, bubbles, std::move(data)));
    }

    void dispose() override;

protected:
    /// Where a bubbling event goes next.
    virtual EventDispatcher* eventParent() const { return nullptr; }
    /// Calls the listeners of this object alone.
    void tell(const Event& event) const;

private:
    friend class Renderer;
    /// Those that were ever asked for "enterFrame".
    static std::vector<Weak<EventDispatcher>>& frameDispatchers();

    struct Entry {
        std::string type;
        ListenerList<const Event&> list;
    };
    const Entry* find(std::string_view type) const;
    // Most objects have none; the entries are few, so that a walk beats a map.
    std::unique_ptr<std::vector<Entry>> listeners_;
};

}  // namespace platform
