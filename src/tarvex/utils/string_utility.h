#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/core/value.h"

namespace tarvex {

/// The usual text form of a value: numbers in their shortest decimal form, null as "null", data as JSON.
std::string toText(const platform::Value& value);
std::string toText(std::string_view text);
inline std::string toText(const char* text) { return text; }
inline std::string toText(const std::string& text) { return text; }
inline std::string toText(std::nullptr_t) { return "null"; }
inline std::string toText(bool flag) { return flag ? "true" : "false"; }
template <class T>
requires(std::is_arithmetic_v<T> && !std::same_as<T, bool>) std::string toText(T number) {
    return platform::numberText(static_cast<double>(number));
}

class StringUtility {
public:
    /// Fills "{0}", "{1}" … one after another. A pattern without "{0}" comes back as it is.
    template <class... Args>
    static std::string format(std::string_view pattern, const Args&... args) {
        return fill(pattern, {toText(args)...});
    }
    static std::string fill(std::string_view pattern, const std::vector<std::string>& arguments);

    static std::string trim(std::string_view text);
};

class GloballyUniqueIdentifier {
public:
    /// 36 characters, such as "0A1B2C3D-…": for runs of the game, prepared levels, purchases and requests.
    static std::string create();
};

}  // namespace tarvex
