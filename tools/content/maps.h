#pragma once

#include "content/source.h"
#include "platform/core/value.h"

namespace content {

/// Holds the episodes' maps against their settings and against the rules: every level has its one marker,
/// every chick and repair its place, every episode its ground, puzzle and name, and every script can run. The
/// same for the continents and their places, and for the moon with its crows. `built` has the compiled
/// content.
void checkMaps(const fs::path& source, const fs::path& built, std::vector<std::string>& mistakes);

/// What is wrong with the "start" and "commands" of a decoration; empty when nothing is.
std::string faultOfScript(const platform::Value& script);

}  // namespace content
