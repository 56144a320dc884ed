#pragma once

#include <vector>

#include "platform/core/object.h"

namespace platform {

/// What moves with the clock. An interface: the objects behind it derive from `Object` by another way.
class Animatable {
public:
    virtual ~Animatable() = default;
    virtual void advanceTime(double seconds) = 0;
};

/// Moves everything that was added, in that order. Objects may add and remove themselves and others
/// meanwhile: added ones begin with the next step. It holds nobody: with the end of its life an object falls
/// off.
class AnimationClock {
public:
    /// The same object twice counts once.
    void add(Animatable* object);
    void remove(Animatable* object);
    bool contains(const Animatable* object) const;
    void advanceTime(double seconds);

private:
    struct Entry {
        Weak<Animatable> object;
        const Animatable* address = nullptr;  // null when removed
    };
    std::vector<Entry> entries_;
    int walks_ = 0;
};

}  // namespace platform
