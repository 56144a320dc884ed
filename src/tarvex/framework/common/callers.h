#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "platform/core/errors.h"
#include "tarvex/framework/common/progress.h"

// What a command takes from its caller, and what it gives back.

namespace tarvex {

/// The body that the command cannot do without; any other is an error of use, with these words.
template <class T>
T& bodyOf(const platform::Notification& notification, std::string_view complaint) {
    if (T* body = notification.body<T>()) return *body;
    throw platform::ThrowError(std::string(complaint));
}

/// Finishes the caller's handle, if he has given one and it has not ended meanwhile.
inline void endHandle(const platform::Ref<Progress>& handle, platform::Body result = {}) {
    if (handle && !handle->inPool()) handle->finishProcess(std::move(result));
}

}  // namespace tarvex
