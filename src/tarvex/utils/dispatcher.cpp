/*
 * Turns a text key into a number key when it spells that number exactly.
 */
#include "tarvex/utils/dispatcher.h"

#include <charconv>

namespace tarvex {

DispatcherKey::DispatcherKey(std::string_view text) : text_(text) {
    std::int64_t number = 0;
    const char* const end = text.data() + text.size();
    const auto [stopped, error] = std::from_chars(text.data(), end, number);
    // "7" becomes a number; "07", "-0" and "7a" stay texts.
    if (error != std::errc() || stopped != end || std::to_string(number) != text) return;
    kind_ = Kind::number;
    number_ = number;
    // Comparison includes text_, so it must be empty to equal a key made from the number.
    text_.clear();
}

}  // namespace tarvex
