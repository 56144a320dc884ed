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
    requires(std::is_arithmetic_v<T> && !std::same_as<T, bool>)
std::string toText(T number) {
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
    /// 1000000 → "1 000 000". Works on characters: a sign counts as one.
    static std::string formatNumber(double number);
    /// 1500 → "1K", 2500000 → "2M".
    static std::string transformMoney(std::int32_t value);
    /// At most `length` characters, cut before the last blank or "_" when it stands before that place.
    static std::string subString(std::string_view text, std::size_t length);
    /// Seconds → "MM:SS", minutes without bound.
    static std::string convertSeconds(std::int32_t value);
    /// Seconds → "HH:MM:SS", or "MM:SS" below an hour; whole days are dropped.
    static std::string msToTime(double seconds);
    /// Seconds → "HH:MM", or "MM:SS" below an hour; whole days are dropped.
    static std::string secondToStr(double seconds);
    /// "a=1&b=2" → an object of texts; a piece without "=" gives a null.
    static platform::Value parseParams(std::string_view text) { return splitParams(text, "&", "="); }
    static platform::Value parseParamsDouble(std::string_view text) { return splitParams(text, "&&", "=="); }
    /// Local day, month counted from 0, and year, two digits each.
    static std::string normalizeDateToString(std::int64_t epochMs);

private:
    static platform::Value splitParams(std::string_view text, std::string_view between,
                                       std::string_view equals);
};

class GloballyUniqueIdentifier {
public:
    /// 36 characters, such as "0A1B2C3D-…": for runs of the game, prepared levels, purchases and requests.
    static std::string create();
};

}  // namespace tarvex
