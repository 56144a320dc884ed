#pragma once
#include "content/source.h"
#include "platform/core/value.h"

namespace content {

/// A level drawn as a grid of signs, in the form that the game reads.
platform::Value readLevel(const fs::path& file, const fs::path& source);

}  // namespace content
