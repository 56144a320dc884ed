#pragma once

#include <cstdint>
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

    void tellRound(const std::vector<Input>& round);
    void aim(Touch& touch) const;
    void letGo(Touch& touch) const;
    int countTap(Point position);

    Stage& stage_;
    std::vector<Input> queue_;
    std::vector<Touch> current_;
    Touch hovering_;  // where the pointer was last
    std::vector<Tap> taps_;
};

}  // namespace platform
