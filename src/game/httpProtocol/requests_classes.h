#pragma once

#include <string_view>

#include "platform/core/class.h"

namespace game {

/// Which local rule answers which request.
struct RequestsClasses {
    /// A class derived from `OfflineRequestBase`; null when only a server can answer.
    static const platform::Class* ruleOf(std::string_view request);
};

}  // namespace game
