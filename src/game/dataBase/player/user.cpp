/*
 * Maps the free text of a player's religion to one of three aliases, or to an empty view when it
 * matches none. The text loses an empty pair of brackets, is put into lower case by lowerCase and
 * is then looked up in one word list after another.
 */
#include "game/dataBase/player/user.h"

#include <climits>
#include <cwchar>
#include <cwctype>
#include <span>

#include "game/lookup.h"

namespace game {

namespace {

// clang-format off
constexpr std::string_view christianWords[] = {
    "christian", "catholic", "католик", "католицизм", "cattolicesimo", "katholicisme", "catholicism",
    "catolicismo", "katolicyzm", "katoliklik", "katolicizmus", "katolicizam", "katholizismus",
    "христианство", "hrišćanstvo", "hristiyanlık", "kereszténység", "christianity", "cristianesimo",
    "cristianismo", "christentum", "krishterimi", "хрысціянства", "християнство", "christendom",
    "протестантизм", "le protestantisme", "protestanlık", "protestantism", "protestantismo",
    "protestantesimo", "protestantyzm", " протестант", "православие", "orthodoxy", "православ'я",
    "ortodoxia", "ortodossia", "inanç sağlamlığı", "orthodoxie", "christianisme",
};
// Entries in all three lists must be in lower case, because the text is lowered before the lookup
// and a capital letter here would never match.
constexpr std::string_view buddhistWords[] = {
    "буддизм", "buddhism", "budizm", "boeddhisme", "будизъм", "budismo", "phật giáo", "buddismo",
    "ubuddha",
};
constexpr std::string_view islamicWords[] = {
    "islam", "мусульманство", "الإسلام", "مسلم", "müslüman", "musulman", "islamismo", "islamiyet",
    "l'islam", "суннит", "суннитизм", "sünnilik", "sünni", "sunnite", "sunnisme", "sunnism",
    "السني", "shiism", "шиит", "шиизм", "المذهب الشيعي", "şiilik", "le chiisme", "ибадит",
    "ibadit", "ибадитизм", "ibaditizm",
};
// clang-format on

/// Of any alphabet. Bytes that are not UTF-8 give an empty text.
std::string lowerCase(std::string_view text) {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    // This switches the locale of the calling thread only. It has to be put back before returning,
    // which is why bad input leaves the loop by break and not by return.
    const locale_t former = uselocale(unicode);
    std::string lower;
    std::mbstate_t state{};
    while (!text.empty()) {
        wchar_t letter = 0;
        const std::size_t length = std::mbrtowc(&letter, text.data(), text.size(), &state);
        // mbrtowc gives 0 for a null character, and for broken or cut-off bytes a value near the
        // top of size_t, which exceeds any text size.
        if (length == 0 || length > text.size()) {
            lower.clear();
            break;
        }
        char bytes[MB_LEN_MAX];
        const auto small = static_cast<wchar_t>(std::towlower(static_cast<wint_t>(letter)));
        // The small letter may take another number of bytes than the capital, so the length comes
        // from wcrtomb, which fills the buffer before append reads it.
        lower.append(bytes, std::wcrtomb(bytes, small, &state));
        text.remove_prefix(length);
    }
    uselocale(former);
    return lower;
}

}  // namespace

std::string_view PlayerReligionsAlias::of(std::string text) {
    constexpr std::string_view noDetails = " ()";
    // For example, "Buddhism ()" becomes "Buddhism", then "buddhism", and gives BUDDHISM.
    if (const auto at = text.find(noDetails); at != std::string::npos) text.erase(at, noDetails.size());
    text = lowerCase(text);
    const auto among = [&](std::span<const std::string_view> words) { return contains(words, text); };
    if (among(islamicWords)) return ISLAM;
    if (among(buddhistWords)) return BUDDHISM;
    if (among(christianWords)) return CHRISTIAN;
    return {};
}

}  // namespace game
