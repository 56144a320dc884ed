#pragma once

#include <string>
#include <string_view>

namespace platform {

/// The letters of a text. Broken bytes give some letter or other, never an error.
std::u32string decodeUtf8(std::string_view text);
std::string encodeUtf8(std::u32string_view letters);

}  // namespace platform
