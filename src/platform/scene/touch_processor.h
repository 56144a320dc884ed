#pragma once

#include <cstdint>
#include <limits>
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
    bool press(Point position);
    bool isSecondTap(Point position) const;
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
        std::int64_t time = std::numeric_limits<std::int64_t>::min() / 2;  // never
        bool isFollowedBy(Point next, int withinMs, double within) const;
    };

    void point(const Input& input);
    void tellRound(const std::vector<Input>& round);
    void aim(Touch& touch) const;
    void letGo(Touch& touch) const;
    int countTap(Point position);

    Stage& stage_;
    std::vector<Input> queue_;
    std::vector<Touch> current_;
    Touch hovering_;  // where the pointer was last
    std::optional<Pointer> pointer_;
    Tap tap_;
    int tapCount_ = 0;  // how many quick ones there were on its place
    Tap press_;         // the last that has pressed something
};

}  // namespace platform
