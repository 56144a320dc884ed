#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "platform/scene/container.h"

// Inner side of the scene graph: only its own files include this.

namespace platform {

/// Turns fingers and pointer into touch events.
class TouchProcessor {
public:
    explicit TouchProcessor(Stage& stage) : stage_(stage) {}

    void add(int id, TouchPhase phase, Point position);
    void pointerLeft() { add(mouse, TouchPhase::hover, {-1e6, -1e6}); }
    void cancel();
    /// Tells what has come since the last time.
    void deliver();

    /// The mouse, or the finger that points or was the last to do so.
    struct Pointer {
        int id;
        Point position;
        Point start;
        std::int64_t since;
        bool down, dragged;
    };
    const std::optional<Pointer>& pointer() const { return pointer_; }
    bool isSecondTap(int id) const { return secondTap_ && secondTap_->id == id; }
    /// The innermost object under the pointer, or null.
    const DisplayObject* hovered() const { return hovering_.target.get(); }

private:
    static constexpr int mouse = 0;
    struct Input {
        int id;
        TouchPhase phase;
        Point position;
    };
    struct Tap {
        Point position;
        std::int64_t time;
        int count;
    };
    /// The last tap, whoever heard it, and where another one would be meant for it, too.
    struct Tapped {
        int id;
        Weak<DisplayObject> hearer;
        Point position;
        Rect place;
        std::int64_t time;
        bool down;
    };

    void point(const Input& input);
    void remember(const Touch& touch);
    bool isMeantForWhatHasGone(Point position) const;
    void tellRound(const std::vector<Input>& round);
    void aim(Touch& touch) const;
    void letGo(Touch& touch) const;
    int countTap(Point position);

    Stage& stage_;
    std::vector<Input> queue_;
    std::vector<Touch> current_;
    Touch hovering_;  // where the pointer was last
    std::vector<Tap> taps_;
    std::optional<Pointer> pointer_;
    std::optional<Tapped> tapped_;
    std::optional<Input> secondTap_;  // where it began, while it has not dragged
};

}  // namespace platform
