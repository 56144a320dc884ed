#pragma once

#include "platform/core/value.h"

namespace game {

/// Checks "settings/mechanics.json": a number with which a level would hang or never end is replaced by the
/// nearest one that is sound, with a line in the log. The limits stand in a table in settings.cpp.
platform::Value checkedMechanics(platform::Value config);

}  // namespace game
