/*
 * Writes numbers and durations for the player's language. The durations wrap their figure in a
 * Filling, whose constructors call back into the number functions here: an int is grouped in
 * thousands, a double gets up to two decimals. The unit then comes from the localized texts.
 */
#include "game/dataBase/texts/amounts.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "game/dataBase/texts/localized.h"
#include "tarvex/framework/data/texts/localization_proxy.h"

namespace game {

namespace {

constexpr int minute = 60, hour = 60 * minute, day = 24 * hour;
constexpr std::string_view firmBlank = "\u00a0";

bool speaks(std::string_view language) {
    // Without a localization proxy no language matches, so decimals get a comma and plurals the
    // two-form rule.
    const auto* texts = platform::Facade::instance().model.get<tarvex::LocalizationProxy>();
    return texts && texts->language() == language;
}

std::string withUnit(const Filling& number, std::string_view unit) {
    return number.text + std::string(firmBlank) + localized("window_daily_bonus_day_" + std::string(unit));
}

std::string written(const char* format, double number) {
    char digits[48];
    std::snprintf(digits, sizeof digits, format, number);
    std::string text = digits;
    if (!speaks(tarvex::Language::ENGLISH)) std::ranges::replace(text, '.', ',');
    return text;
}

}  // namespace

std::string groupedNumber(long long number) {
    std::string text = std::to_string(number);
    const std::size_t first = number < 0 ? 1 : 0;
    // Works from the end, so an inserted blank, two bytes in UTF-8, does not shift the places
    // still to come. 1234567 is split at 4, then at 1; a minus sign is not counted as a digit.
    for (std::size_t at = text.size(); at > first + 3;) text.insert(at -= 3, firmBlank);
    return text;
}

// `%.12g` drops trailing zeros: 2.999 is rounded to 3 and written "3".
std::string decimalNumber(double number) { return written("%.12g", std::round(number * 100) / 100); }

std::string centsNumber(double number) { return written("%.2f", number); }

std::size_t pluralForm(long long count) {
    if (!speaks(tarvex::Language::RUSSIAN)) return count == 1 ? 0 : 1;
    // 11 to 14 go with 5, and so does 111, whereas 21 goes with 1.
    const bool teens = count / 10 % 10 == 1;
    const auto last = count % 10;
    if (teens || last == 0 || last > 4) return 2;
    return last == 1 ? 0 : 1;
}

std::string minutesText(int minutes) {
    // Dividing by 60.0 selects the double Filling: 90 minutes give 1.5 hours.
    return minutes < 60 ? withUnit(minutes, "m") : withUnit(minutes / 60.0, "h");
}

std::string wholeTimeText(int seconds) {
    if (seconds < hour) return withUnit(seconds / minute, "m");
    return seconds < day ? withUnit(seconds / hour, "h") : withUnit(seconds / day, "d");
}

}  // namespace game
