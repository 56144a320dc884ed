#pragma once

#include <string_view>
#include <utility>

#include "game/proxies.h"

// How a view that is no mediator reaches the others: it has no `view()`, `send` or listeners of its own.

namespace game {

/// Null while none is registered.
template <class Mediator>
Mediator* mediator() {
    return platform::Facade::instance().view.get<Mediator>();
}

/// Whether a screen or window is registered: it may still be loading, or waiting for its turn.
template <class Mediator>
bool isUp() {
    return mediator<Mediator>() != nullptr;
}

/// The listener goes with its owner.
inline void listen(std::string_view name, platform::Callback<const platform::Notification&> listener) {
    platform::Facade::instance().addListener(name, std::move(listener));
}

}  // namespace game
