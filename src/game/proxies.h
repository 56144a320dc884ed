#pragma once

#include <string>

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

}  // namespace game
