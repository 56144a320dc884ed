#pragma once

#include <string_view>

#include "game/httpProtocol/event_state.h"
#include "platform/core/callback.h"

namespace game {

/// What the player has done, by the types of the rating events (`EventsDataAliases`). Only the running
/// event's type counts.
struct EventDataInfo {
    static void add(std::string_view type, int value = 1) { iProxy(type, value); }

    /// The proxy listens for as long as it lives.
    static inline platform::Callback<std::string_view, int> iProxy;
};

}  // namespace game
