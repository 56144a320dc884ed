/*
 * Looks up a text by key and fills its numbered places, such as "{0}" or "{1:a frog|# frogs}".
 * `localized` fetches the text and passes it to `filled`, which copies it piece by piece and
 * leaves the choice among plural forms to `formOf`.
 */
#include "game/dataBase/texts/localized.h"

#include <algorithm>

#include "game/dataBase/texts/amounts.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

namespace {

/// Of "a frog|# frogs". Words that are no number take the last form.
std::string formOf(std::string_view forms, const Filling& value) {
    // In English 5 drops one form and gives "5 frogs". Without a count the loop runs until no bar
    // is left, and a text with too few forms also ends at its last.
    for (std::size_t next = value.count ? pluralForm(*value.count) : forms.size(); next > 0; --next) {
        const std::size_t end = forms.find('|');
        if (end == forms.npos) break;
        forms.remove_prefix(end + 1);
    }
    std::string form(forms.substr(0, forms.find('|')));
    if (const std::size_t number = form.find('#'); number != form.npos) form.replace(number, 1, value.text);
    return form;
}

}  // namespace

// Sets no count, so a fractional number takes the last form.
Filling::Filling(double number) : text(decimalNumber(number)) {}
Filling::Filling(int number) : text(groupedNumber(number)), count(number) {}

std::string localized(std::string_view key, Fillings values) {
    const auto* texts = platform::Facade::instance().model.get<tarvex::LocalizationProxy>();
    if (!texts) return {};
    const std::string& text = texts->getText(key);
    if (text.empty()) tarvex::log::warning("There is no text \"", key, "\".");
    return filled(text, values);
}

std::string filled(std::string_view text, Fillings values) {
    std::string result;
    while (true) {
        const std::size_t place = text.find('{'), end = text.find('}', place);
        // Reached when no brace opens or the last one is not closed; the rest is copied unchanged.
        if (end == text.npos) return result += text;
        const std::string_view inside = text.substr(place + 1, end - place - 1);
        // The index is a single digit. A character below "0" wraps to a huge value and, like empty
        // braces, counts as out of range.
        const std::size_t index = inside.empty() ? values.size() : static_cast<std::size_t>(inside[0] - '0');
        result += text.substr(0, place);
        if (index >= values.size()) {
            result += text.substr(place, end + 1 - place);  // it may be filled later
        } else {
            const Filling& value = values.begin()[index];
            // Skips the digit and the separator after it.
            result += inside.size() > 1 ? formOf(inside.substr(2), value) : value.text;
        }
        // Moving past the place means that braces inside an inserted value are not filled in turn.
        text.remove_prefix(end + 1);
    }
}

}  // namespace game
