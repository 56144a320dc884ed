#include "game/views/widgets/texts.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "game/proxies.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

namespace {

constexpr int minute = 60, hour = 60 * minute, day = 24 * hour;
constexpr std::string_view firmBlank = "\u00a0";

std::string withUnit(const Filling& number, std::string_view unit) {
    return number.text + std::string(firmBlank) + localized("window_daily_bonus_day_" + std::string(unit));
}

}  // namespace

void fillIn(tarvex::Text2D& field, Fillings values) { field.setText(filled(field.text(), values)); }

std::string groupedNumber(long long number) {
    std::string text = std::to_string(number);
    const std::size_t first = number < 0 ? 1 : 0;
    for (std::size_t at = text.size(); at > first + 3;) text.insert(at -= 3, firmBlank);
    return text;
}

std::string fractionText(int part, int whole) { return std::to_string(part) + '/' + std::to_string(whole); }

Plural pluralOf(int count) {
    if (proxy<tarvex::LocalizationProxy>().language() != tarvex::Language::RUSSIAN)
        return count == 1 ? Plural::one : Plural::many;
    const bool teens = count / 10 % 10 == 1;
    const int last = count % 10;
    if (teens || last == 0 || last > 4) return Plural::many;
    return last == 1 ? Plural::one : Plural::few;
}

std::string countdownText(double seconds) {
    const int left = seconds > 0 ? static_cast<int>(std::min(std::ceil(seconds), 999.0 * day)) : 0;
    if (left >= 2 * day)
        return withUnit(left / day, "d") + std::string(firmBlank) + withUnit(left % day / hour, "h");
    char text[32];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d", left / hour, left % hour / minute, left % minute);
    return left < hour ? text + 3 : text;
}

std::string minutesText(int minutes) {
    return minutes < 60 ? withUnit(minutes, "m") : withUnit(minutes / 60.0, "h");
}

std::string secondsText(int seconds) {
    if (seconds < hour) return withUnit(seconds / minute, "m");
    return seconds < day ? withUnit(seconds / hour, "h") : withUnit(seconds / day, "d");
}

}  // namespace game
