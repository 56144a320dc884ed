#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "platform/core/errors.h"
#include "platform/facade/facade.h"

namespace game {

/// A proxy, for code that is no command, proxy or mediator and so has no `model()`:
/// `proxy<PlayerProxy>().coins()`. One that is not registered is an error. Do not keep it over a wait: a
/// reload makes most of them anew.
template <class Proxy>
Proxy& proxy() {
    if (Proxy* found = platform::Facade::instance().model.get<Proxy>()) return *found;
    throw platform::ThrowError(std::string(platform::classOf<Proxy>().name) + " is not registered.");
}

/// A notification, for the same code.
inline void send(std::string_view name, platform::Body body = {}, std::string_view type = {}) {
    platform::Facade::instance().send(name, std::move(body), type);
}

}  // namespace game
