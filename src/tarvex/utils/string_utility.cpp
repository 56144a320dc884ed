/*
 * Turns values, numbers, durations and dates into short display texts, fills and cuts strings,
 * splits parameter lists and makes unique identifiers. The functions are independent of each
 * other; only the identifier maker keeps state between calls, a counter.
 */
#include "tarvex/utils/string_utility.h"

#include <cctype>
#include <cmath>
#include <ctime>
#include <limits>

#include "platform/app/codec.h"
#include "platform/app/device.h"
#include "platform/core/clock.h"
#include "platform/core/date.h"

namespace tarvex {

using platform::figures;

namespace {

constexpr std::string_view blanks = " \t\r\n\f\v";

}  // namespace

std::string toText(std::string_view text) { return std::string(text); }

// Text comes out bare, without the quotes JSON would add; objects and other set values that are
// neither text nor number become JSON.
std::string toText(const platform::Value& value) {
    if (value.isText()) return value.asText();
    if (value.isNumber()) return platform::numberText(value.asNumber());
    return value.isSet() ? platform::toJson(value) : "null";
}

// Replaces each "{i}" with argument i: "{0} of {1}" with "3" and "10" gives "3 of 10". A pattern
// without "{0}" is returned untouched, even if it has "{1}".
std::string StringUtility::fill(std::string_view pattern, const std::vector<std::string>& arguments) {
    std::string text(pattern);
    if (text.find("{0}") == std::string::npos) return text;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string placeholder = "{" + std::to_string(i) + "}";
        // The search resumes behind the inserted text, so an argument that itself contains its
        // placeholder cannot keep the loop going forever.
        for (auto at = text.find(placeholder); at != std::string::npos;
             at = text.find(placeholder, at + arguments[i].size())) {
            text.replace(at, placeholder.size(), arguments[i]);
        }
    }
    return text;
}

std::string StringUtility::trim(std::string_view text) {
    const auto first = text.find_first_not_of(blanks);
    // Text of blanks alone ends here; past this point a last non-blank is sure to exist.
    if (first == std::string_view::npos) return {};
    return std::string(text.substr(first, text.find_last_not_of(blanks) - first + 1));
}

std::string StringUtility::formatNumber(double number) {
    std::string text = platform::numberText(number);
    // Works from the right, so an insertion does not shift the places still to come: "1234567"
    // becomes "1234 567", then "1 234 567".
    for (std::size_t at = text.size(); at > 3;) text.insert(at -= 3, " ");
    return text;
}

// Integer division drops the remainder rather than rounding: 1999 gives "1K" and 999999 gives
// "999K". Negative values are written in full.
std::string StringUtility::transformMoney(std::int32_t value) {
    if (value >= 1000000) return std::to_string(value / 1000000) + "M";
    if (value >= 1000) return std::to_string(value / 1000) + "K";
    return std::to_string(value);
}

// Prefers to cut at a space, then at an underscore, and drops that mark: "one two three" with
// length 9 gives "one two". Failing both, it cuts at exactly `length` bytes.
std::string StringUtility::subString(std::string_view text, std::size_t length) {
    if (text.size() <= length) return std::string(text);
    for (const char mark : {' ', '_'}) {
        const auto at = text.rfind(mark);
        if (at != std::string_view::npos && at < length) return std::string(text.substr(0, at));
    }
    return std::string(text.substr(0, length));
}

// Minutes are not carried into hours: 3725 is split into 62 and 5.
std::string StringUtility::convertSeconds(std::int32_t value) {
    return figures(value / 60) + ":" + figures(value % 60);
}

std::string StringUtility::msToTime(double seconds) {
    // Written as a negation so that NaN is caught along with zero and negative values.
    if (!(seconds > 0)) return "00:00:00";
    // Rounded up, so a countdown with 0.2 seconds left still shows one second rather than zero.
    const platform::TimeParts time(static_cast<std::int64_t>(std::ceil(seconds)));
    const std::string rest = figures(time.minutes) + ":" + figures(time.seconds);
    return time.hours > 0 ? figures(time.hours) + ":" + rest : rest;
}

// Fractions are dropped here. From one hour on the text holds hours and minutes, below that
// minutes and seconds, so both forms have two fields.
std::string StringUtility::secondToStr(double seconds) {
    if (!(seconds > 0)) return "00:00";
    const platform::TimeParts time(static_cast<std::int64_t>(seconds));
    if (time.hours > 0) return figures(time.hours) + ":" + figures(time.minutes);
    return figures(time.minutes) + ":" + figures(time.seconds);
}

// With "&" and "=", the text "a=1&b&c=2=3" gives a as "1", b as null and c as "2": what follows a
// second equals sign is dropped. Empty text still yields one entry, with an empty name and null.
platform::Value StringUtility::splitParams(std::string_view text, std::string_view between,
                                           std::string_view equals) {
    platform::Value params = platform::Value::object();
    while (true) {
        const auto end = text.find(between);
        const std::string_view piece = text.substr(0, end);
        const auto sign = piece.find(equals);
        if (sign == std::string_view::npos) {
            params.set(piece, nullptr);
        } else {
            const std::string_view rest = piece.substr(sign + equals.size());
            params.set(piece.substr(0, sign), rest.substr(0, rest.find(equals)));
        }
        if (end == std::string_view::npos) return params;
        text.remove_prefix(end + between.size());
    }
}

std::string StringUtility::normalizeDateToString(std::int64_t epochMs) {
    const std::time_t seconds = static_cast<std::time_t>(epochMs / 1000);
    std::tm local{};
    localtime_r(&seconds, &local);
    // `tm_year` counts from 1900, so 2024 is held as 124 and the remainder gives 24.
    return figures(local.tm_mday) + figures(local.tm_mon) + figures(local.tm_year % 100);
}

// Hashes the time, the device description, a random number and a counter, then lays out the first
// 32 digits in groups of 8, 4, 4, 4 and 12. The counter makes seeds differ even within the same
// millisecond.
std::string GloballyUniqueIdentifier::create() {
    static double counter = 0;
    const std::string seed = toText(platform::Clock::epochMs()) + platform::Device::description() +
                             toText(platform::Random::unit() * std::numeric_limits<double>::max()) +
                             toText(counter);
    counter += 1;
    std::string digits = platform::sha1(platform::bytesOf(seed));
    for (char& digit : digits) digit = static_cast<char>(std::toupper(static_cast<unsigned char>(digit)));
    return digits.substr(0, 8) + "-" + digits.substr(8, 4) + "-" + digits.substr(12, 4) + "-" +
           digits.substr(16, 4) + "-" + digits.substr(20, 12);
}

}  // namespace tarvex
