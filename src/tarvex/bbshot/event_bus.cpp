/*
 * Keeps listeners by event name and, within an event, by priority group, and calls them in that
 * order. While any dispatch runs, removals are queued, because erasing would shift the places the
 * loops count through; the outermost dispatch carries them out at its end. Additions go in at once
 * but lie beyond the length a running group loop has noted. Dropping all listeners marks the
 * records as well as clearing the map, which stops the dispatches still holding them.
 */
#include "tarvex/bbshot/event_bus.h"

#include <algorithm>

#include "platform/core/errors.h"

namespace tarvex {

namespace {

constexpr std::array queueKeys{ListenerPriority::FIRST, ListenerPriority::ONE_OF_THE_FIRST,
                               ListenerPriority::NORMAL, ListenerPriority::ONE_OF_THE_LAST,
                               ListenerPriority::LAST};

}  // namespace

void EventBus::addListener(std::string_view eventName, const Listener& listener, std::string_view priority) {
    const std::string_view wanted = priority.empty() ? ListenerPriority::NORMAL : priority;
    // An unknown name is not found and gives 5, the sixth group, which `call` never reaches;
    // NORMAL gives 2.
    const auto place = std::find(queueKeys.begin(), queueKeys.end(), wanted) - queueKeys.begin();
    auto event = events_.find(eventName);
    if (event == events_.end()) event = events_.emplace(eventName, std::make_shared<Event>()).first;
    auto& group = event->second->groups[static_cast<std::size_t>(place)];
    if (std::find(group.begin(), group.end(), listener) == group.end()) group.push_back(listener);
}

void EventBus::removeListener(std::string_view eventName, const Listener& listener) {
    const auto event = events_.find(eventName);
    if (event == events_.end()) return;
    if (dispatching_ > 0) {
        postpones_.push_back({std::string(eventName), listener});
        return;
    }
    bool empty = true;
    for (auto& group : event->second->groups) {
        // Takes the listener out of all groups, and empty listeners along with it.
        std::erase_if(group, [&listener](const Listener& held) { return !held || held == listener; });
        empty = empty && group.empty();
    }
    if (empty) events_.erase(event);
}

bool EventBus::hasListener(std::string_view eventName) const {
    const auto event = events_.find(eventName);
    if (event == events_.end()) return false;
    return std::any_of(event->second->groups.begin(), event->second->groups.end(), [](const auto& group) {
        return std::any_of(group.begin(), group.end(),
                           [](const Listener& held) { return static_cast<bool>(held); });
    });
}

void EventBus::dropListeners() {
    // A running dispatch shares the record and sees the mark. Listeners added afterwards get a new
    // record without it.
    for (const auto& [name, event] : events_) event->dropped = true;
    events_.clear();
    postpones_.clear();  // they would take away what the next level adds
}

void EventBus::dispatch(std::string_view eventName, Entity* entity, const Breaker& breaker) {
    const auto found = events_.find(eventName);
    if (found == events_.end()) return;
    // This copy keeps the record alive if a listener clears the map.
    const std::shared_ptr<Event> event = found->second;
    ++dispatching_;
    call(*event, eventName, entity, breaker);
    --dispatching_;
    // After a nested dispatch the counter is still above 0, and the removals go on waiting.
    finish();
}

void EventBus::call(const Event& event, std::string_view eventName, Entity* entity, const Breaker& breaker) {
    const Weak<Entity> payload(entity);
    for (std::size_t group = 0; group < queueKeys.size(); ++group) {
        // What is added meanwhile waits for the next dispatch.
        for (std::size_t i = 0, count = event.groups[group].size(); i < count && !event.dropped; ++i) {
            // A listener may have destroyed the entity, so the weak reference is asked before the
            // pointer is used.
            if (entity && (!payload || !entity->living())) return;
            // A copy, since the listener may add another to this group and so move the vector's
            // contents.
            const Listener listener = event.groups[group][i];
            bool broken = false;
            platform::guarded(eventName, [&] {
                broken = breaker && breaker(entity);
                if (!broken) listener(entity);
            });
            if (broken) break;
        }
    }
}

// Carries out the removals that waited for the outermost dispatch, the last request first.
void EventBus::finish() {
    while (dispatching_ == 0 && !postpones_.empty()) {
        // Taken off the queue first; with no dispatch running, `removeListener` erases at once
        // instead of queueing it again.
        const Postponed request = std::move(postpones_.back());
        postpones_.pop_back();
        removeListener(request.eventName, request.listener);
    }
}

}  // namespace tarvex
