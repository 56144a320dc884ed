#include "game/dataBase/texts/localized.h"

#include <cmath>
#include <cstdio>

#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

Filling::Filling(double number) {
    char digits[32];
    std::snprintf(digits, sizeof digits, "%.12g", std::round(number * 100) / 100);
    text = digits;
}

std::string localized(std::string_view key, Fillings values) {
    const auto* texts = platform::Facade::instance().model.get<tarvex::LocalizationProxy>();
    if (!texts) return {};
    const std::string& text = texts->getText(key);
    if (text.empty()) tarvex::log::warning("There is no text \"", key, "\".");
    return filled(text, values);
}

std::string filled(std::string text, Fillings values) {
    int index = 0;
    for (const Filling& value : values) {
        const std::string place = '{' + std::to_string(index++) + '}';
        if (const auto at = text.find(place); at != std::string::npos)
            text.replace(at, place.size(), value.text);
    }
    return text;
}

}  // namespace game
