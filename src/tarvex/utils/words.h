#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tarvex {

/// "1,2,,7" → "1", "2", "7": empty pieces are left out.
std::vector<std::string> split(std::string_view text, char between);
std::string join(const std::vector<std::string>& words, std::string_view between);

// For names and keys: only the letters of ASCII change.
std::string lowerCase(std::string text);
std::string upperCase(std::string text);

}  // namespace tarvex
