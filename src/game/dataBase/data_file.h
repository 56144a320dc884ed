#pragma once

#include <string_view>

#include "tarvex/framework/common/progress.h"

namespace game {

/// Asks for one of the catalogue files that the settings "data" name: "boosters", "rewards", "animations".
void requestDataFile(std::string_view name, const tarvex::Progress::ReadyListener& onReady);
/// What a JSON file holds; absent, with a line in the log, when it did not load.
platform::Value dataOfFile(const tarvex::Result& file);

}  // namespace game
