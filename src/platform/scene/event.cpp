/*
 * Looks up touches by object and carries events from a dispatcher up through its parents.
 * dispatch() fixes the way first and then lets tell() call the listeners of one object after
 * another. The listeners lie in a small list of entries by type, which is made with the first one
 * added. Dispatchers with "enterFrame" listeners are also entered in one list shared by all.
 */
#include "platform/scene/event.h"

#include <algorithm>

#include "platform/core/errors.h"
#include "platform/scene/display_object.h"

namespace platform {

bool Touch::isOn(const DisplayObject& view) const {
    // Without a chain the touch is on nothing. Otherwise objects are compared by address.
    if (!chain) return false;
    return std::any_of(chain->begin(), chain->end(), [&](const auto& object) { return object == &view; });
}

Point Touch::location(const DisplayObject& space) const { return space.globalToLocal(position); }
Point Touch::previousLocation(const DisplayObject& space) const {
    return space.globalToLocal(previousPosition);
}

std::vector<Touch> Event::touches(const DisplayObject& view) const {
    std::vector<Touch> found;
    std::copy_if(touches_.begin(), touches_.end(), std::back_inserter(found),
                 [&](const Touch& touch) { return touch.isOn(view); });
    return found;
}

// The pointer leads into touches_, so it must not outlive the event.
const Touch* Event::touch(const DisplayObject& view) const {
    for (const Touch& touch : touches_) {
        if (touch.isOn(view)) return &touch;
    }
    return nullptr;
}

const Touch* Event::touch(const DisplayObject& view, TouchPhase phase) const {
    for (const Touch& touch : touches_) {
        if (touch.phase == phase && touch.isOn(view)) return &touch;
    }
    return nullptr;
}

// The result points into the vector, so adding a listener of a new type may leave it dangling.
const EventDispatcher::Entry* EventDispatcher::find(std::string_view type) const {
    if (!listeners_) return nullptr;
    for (const Entry& entry : *listeners_) {
        if (entry.type == type) return &entry;
    }
    return nullptr;
}

std::vector<Weak<EventDispatcher>>& EventDispatcher::frameDispatchers() {
    static auto* all = new std::vector<Weak<EventDispatcher>>;
    return *all;
}

void EventDispatcher::addEventListener(std::string_view type, Listener listener) {
    if (type == Event::enterFrame && !hasEventListener(type)) {
        // Drops dead objects and any former entry of this one, so that adding, removing and adding
        // again leaves it in the list once.
        std::erase_if(frameDispatchers(), [&](const auto& object) { return !object || object == this; });
        frameDispatchers().emplace_back(this);
    }
    if (!listeners_) listeners_ = std::make_unique<std::vector<Entry>>();
    auto* entry = const_cast<Entry*>(find(type));
    if (!entry) entry = &listeners_->emplace_back(Entry{std::string(type), {}});
    entry->list.add(std::move(listener));
}

void EventDispatcher::removeEventListener(std::string_view type, const Listener& listener) {
    if (auto* entry = const_cast<Entry*>(find(type))) entry->list.remove(listener);
}

void EventDispatcher::removeEventListeners(std::string_view type) {
    if (!listeners_) return;
    for (Entry& entry : *listeners_) {
        // Lists are emptied but entries stay, so find() may still return one; hasEventListener()
        // therefore checks the list too.
        if (type.empty() || entry.type == type) entry.list.clear();
    }
}

bool EventDispatcher::hasEventListener(std::string_view type) const {
    const Entry* entry = find(type);
    return entry && !entry->list.empty();
}

void EventDispatcher::dispatch(const Event& event) {
    event.target_ = this;
    event.stopped_ = false;
    // The way up as it is now: listeners may take the tree apart.
    std::vector<Ref<EventDispatcher>> way{this};
    if (event.bubbles) {
        for (EventDispatcher* up = eventParent(); up; up = up->eventParent()) way.emplace_back(up);
    }
    for (const Ref<EventDispatcher>& object : way) {
        object->tell(event);
        // Checked between objects only: the other listeners of the object that stopped the event
        // are still called.
        if (event.stopped_) break;
    }
}

void EventDispatcher::tell(const Event& event) const {
    const Entry* entry = find(event.type);
    if (!entry) return;
    event.current_ = const_cast<EventDispatcher*>(this);
    const ListenerList<const Event&> list = entry->list;  // the entries may move or go meanwhile
    list.walk([&](const Listener& listener) { guarded(event.type, [&] { listener(event); }); });
}

void EventDispatcher::dispose() {
    // Goes first, so no listener is left when the base class disposes.
    removeEventListeners();
    Object::dispose();
}

}  // namespace platform
