#pragma once
#include "content/build.h"

// Looks at content without the game.
namespace content {

/// `words`: what to show, then options; see main.cpp.
int preview(const Places& places, const std::vector<std::string>& words);

/// Texts that do not fit their boxes, in any language.
std::vector<std::string> findCutTexts(const Places& places);

}  // namespace content
