#pragma once

#include "content/source.h"
#include "platform/core/value.h"

namespace content {

/// Holds the rules of the local server (offline/cms.json) against what the game takes for granted, and
/// against the settings that tell the same things again. `designs` are the levels by their aliases.
void checkRules(const fs::path& source, const platform::Value& designs, std::vector<std::string>& mistakes);

}  // namespace content
