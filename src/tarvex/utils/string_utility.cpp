#include "tarvex/utils/string_utility.h"

#include <sys/utsname.h>

#include <cctype>
#include <cstdio>
#include <ctime>
#include <limits>

#include "platform/app/codec.h"
#include "platform/core/clock.h"

namespace tarvex {

namespace {

std::string machine() {
    utsname names{};
    uname(&names);
    return std::string(names.sysname) + names.release + names.version + names.machine;
}

constexpr std::string_view blanks = " \t\r\n\f\v";

}  // namespace

std::string toText(std::string_view text) { return std::string(text); }

std::string toText(const platform::Value& value) {
    if (value.isText()) return value.asText();
    if (value.isNumber()) return platform::numberText(value.asNumber());
    return value.isSet() ? platform::toJson(value) : "null";
}

std::string StringUtility::fill(std::string_view pattern, const std::vector<std::string>& arguments) {
    std::string text(pattern);
    if (text.find("{0}") == std::string::npos) return text;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string placeholder = "{" + std::to_string(i) + "}";
        for (auto at = text.find(placeholder); at != std::string::npos;
             at = text.find(placeholder, at + arguments[i].size())) {
            text.replace(at, placeholder.size(), arguments[i]);
        }
    }
    return text;
}

std::string StringUtility::trim(std::string_view text) {
    const auto first = text.find_first_not_of(blanks);
    if (first == std::string_view::npos) return {};
    return std::string(text.substr(first, text.find_last_not_of(blanks) - first + 1));
}

std::string GloballyUniqueIdentifier::create() {
    static double counter = 0;
    const std::string seed = toText(platform::Clock::epochMs()) + machine() +
                             toText(platform::Random::unit() * std::numeric_limits<double>::max()) +
                             toText(counter);
    counter += 1;
    std::string digits = platform::sha1(platform::bytesOf(seed));
    for (char& digit : digits) digit = static_cast<char>(std::toupper(static_cast<unsigned char>(digit)));
    return digits.substr(0, 8) + "-" + digits.substr(8, 4) + "-" + digits.substr(12, 4) + "-" +
           digits.substr(16, 4) + "-" + digits.substr(20, 12);
}

}  // namespace tarvex
