#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/callback.h"
#include "tarvex/bbshot/events.h"
#include "tarvex/ecengine/entity.h"

namespace tarvex {

using platform::Callback;

/// On which the processes of a level and the game talk to each other: events by name, an entity as the only
/// payload. Unlike other listeners, one that is removed during a dispatch may still be called until the
/// outermost dispatch ends.
class EventBus {
public:
    using Listener = Callback<Entity*>;
    using Breaker = std::function<bool(Entity*)>;

    /// Calls the listeners group by group. It ends as soon as the entity is dead or the breaker answers true.
    void dispatch(std::string_view eventName, Entity* entity = nullptr, const Breaker& breaker = {});
    /// A listener may stand in several groups of an event, once in each.
    void addListener(std::string_view eventName, const Listener& listener,
                     std::string_view priority = ListenerPriority::NORMAL);
    void removeListener(std::string_view eventName, const Listener& listener);
    bool hasListener(std::string_view eventName) const;
    /// Drops every listener of every event; a dispatch that runs calls nobody else.
    void dropListeners();

private:
    // The five groups in the order of a dispatch, and one for unknown names, which is never called.
    struct Event {
        std::array<std::vector<Listener>, 6> groups;
        bool dropped = false;
    };
    struct Postponed {
        std::string eventName;
        Listener listener;
    };

    static void call(const Event& event, std::string_view eventName, Entity* entity, const Breaker& breaker);
    void finish();

    std::map<std::string, std::shared_ptr<Event>, std::less<>> events_;
    std::vector<Postponed> postpones_;
    int dispatching_ = 0;
};

}  // namespace tarvex
