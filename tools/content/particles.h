#pragma once
#include "content/source.h"

namespace content {

/// The settings of one particle effect, with every parameter that the game wants.
std::string particleXml(const std::vector<Line>& lines);

}  // namespace content
