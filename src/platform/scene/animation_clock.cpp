/*
 * Passes time to registered objects in the order they were added. Entries are blanked on removal
 * and erased only by an add outside any walk, so indices hold while callbacks change the list.
 */
#include "platform/scene/animation_clock.h"

#include <algorithm>

#include "platform/core/errors.h"

namespace platform {

void AnimationClock::add(Animatable* object) {
    if (!object || contains(object)) return;
    if (walks_ == 0) std::erase_if(entries_, [](const Entry& entry) { return !entry.object; });
    entries_.push_back({Weak<Animatable>(object), object});
}

void AnimationClock::remove(Animatable* object) {
    for (Entry& entry : entries_) {
        if (entry.address == object) entry = {};
    }
}

// The address alone could match a new object placed where a dead one was.
bool AnimationClock::contains(const Animatable* object) const {
    return std::any_of(entries_.begin(), entries_.end(),
                       [&](const Entry& entry) { return entry.address == object && entry.object; });
}

void AnimationClock::advanceTime(double seconds) {
    ++walks_;
    // The count is fixed beforehand, so objects added meanwhile wait.
    for (std::size_t i = 0, count = entries_.size(); i < count; ++i) {
        if (const Ref<Animatable> object = entries_[i].object.lock()) {
            guarded("animation", [&] { object->advanceTime(seconds); });
        }
    }
    --walks_;
}

}  // namespace platform
