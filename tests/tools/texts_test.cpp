// What a machine can tell of the eight files of texts when it lays them side by side.

#include <doctest/doctest.h>

#include <algorithm>
#include <array>
#include <bitset>
#include <cwctype>
#include <fstream>
#include <map>
#include <numeric>
#include <regex>
#include <set>
#include <string>

#include "content/data.h"
#include "platform/core/utf8.h"

namespace {

// The order is that of the columns in `things`, and an index into one is used for the other.
// English must stay first: it is the measure for the rest, and the search for exchanged texts
// starts at 1.
constexpr std::array languages{"en", "de", "ru", "fr", "es", "pt", "it", "tr"};
using Texts = std::map<std::string, std::string>;

// Answers an empty map when the file cannot be opened. If a key stands there twice, the later text
// wins.
Texts readTexts(const std::string& language) {
    Texts texts;
    std::ifstream file("content/texts/" + language + ".txt");
    const std::regex entry(R"((\w+) = (.*))");
    std::smatch found;
    for (std::string line; std::getline(file, line);) {
        // The whole line must fit the pattern, so blank lines and anything else without "key = "
        // are passed over. A text may itself contain " = ", because the key takes letters, digits
        // and underscores only.
        if (std::regex_match(line, found, entry)) texts[found[1]] = found[2];
    }
    return texts;
}

locale_t unicode() {
    // Made once and kept to the end of the program. Naming the locale makes the result independent
    // of the one the machine is set to, under which Cyrillic letters might not count as letters.
    static const locale_t its = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return its;
}

/// In small letters, each word between single blanks.
std::string wordsOf(const std::string& text, std::string_view language) {
    // The blank at the front lets " moon" match the first word too, and gives back() below
    // something to look at.
    std::u32string words = U" ";
    // A line break is written in the texts as a backslash and an n. Were it not replaced first,
    // the n would stick to the next word: "one\ntwo" would give "ntwo".
    for (char32_t letter : platform::decodeUtf8(std::regex_replace(text, std::regex(R"(\\n)"), " "))) {
        if (language == "tr" && letter == U'I') letter = U'ı';
        if (language == "tr" && letter == U'İ') letter = U'i';
        letter = static_cast<char32_t>(towlower_l(static_cast<wint_t>(letter), unicode()));
        // Whatever is no letter parts words, and a run of it leaves one blank: "Level 5: go"
        // becomes " level go ".
        if (iswalpha_l(static_cast<wint_t>(letter), unicode())) {
            words += letter;
        } else if (words.back() != U' ') {
            words += U' ';
        }
    }
    // The closing blank lets patterns that end in one, such as " key ", match the last word.
    return platform::encodeUtf8(words + U' ');
}

/// "a|b": one of these is in it.
bool names(const std::string& words, std::string_view thing) {
    const std::size_t end = thing.find('|');
    // Tries the part before the first bar, then calls itself with the rest. The blanks belong to
    // the parts: " key | keys " looks for " key " and for " keys ", so "keyboard" is not taken for
    // a key. An empty part would be found in any text, which is why thingsIn leaves out empty
    // entries of the table.
    return words.find(thing.substr(0, end)) != words.npos ||
           (end != thing.npos && names(words, thing.substr(end + 1)));
}

/// What the game fills: "01" of "{1} asks {0}".
std::string placesIn(const std::string& text) {
    // Takes only the brace and the digit, so a place with plural forms such as "{0:star|stars}"
    // counts like a plain "{0}".
    static const std::regex place(R"(\{([0-9]))");
    // The set sorts the places and drops repeats, so a translation may change their order or use
    // one twice.
    std::set<std::string> places;
    for (std::sregex_iterator found(text.begin(), text.end(), place), end; found != end; ++found)
        places.insert((*found)[1]);
    return std::accumulate(places.begin(), places.end(), std::string());
}

enum class Voice { loud, calm, tooShortToTell };

/// Titles and buttons stand in capitals.
Voice voiceOf(const std::string& text) {
    const std::u32string letters = platform::decodeUtf8(text);
    const auto count = [&](auto kind) {
        return std::ranges::count_if(
            letters, [&](char32_t letter) { return kind(static_cast<wint_t>(letter), unicode()) != 0; });
    };
    // With fewer than four letters, as in "OK" or a mere number, the capitals say nothing about
    // the style.
    if (count(iswalpha_l) < 4) return Voice::tooShortToTell;
    // A single small letter makes a text calm.
    return count(iswlower_l) == 0 ? Voice::loud : Voice::calm;
}

/// "stars|star": the forms of one and of many are exchanged. Only where the plural has an s, and no verb
/// follows.
bool beginsWithMany(const std::string& text) {
    // "{0:stars|star}" matches: the first form ends in s, the second does not. "{0:star|stars}"
    // does not match. Blanks are barred from both forms, so "{0:stars shine|star shines}" is
    // passed over.
    static const std::regex exchanged(R"(\{[0-9]:[^|} ]*s\|[^|} ]*[^s|} ]\})");
    return std::regex_search(text, exchanged);
}

/// What texts speak of, in the order of `languages`. Blanks bound a word; what is empty has two meanings
/// there.
constexpr std::array<std::string_view, 8> things[]{
    {"balloon", "ballon", "", " ballon", " globo", " balão| balões", " palloncin",
     " balon | balonl| balona| balonu"},
    {" life | lives ", "leben", " жизн", " vie | vies ", " vida", " vida", " vita | vite ",
     " can | cana | canlar| canın | canla| canı "},
    {"feather", "feder", " перо| перь| пуховы", " plume", " pluma", " pena", " pium", " tüy"},
    {"chest", "truhe", "сундук", " coffre", " cofre", " baú", "forzier", " sandı"},
    {" gate", " tor ", " ворот", " portail", " puerta", " portão", "cancell", " kapı"},
    {" raven", " rabe", "", " corbeau", " cuervo", " corvo", " corvo", " kuzgun"},
    {" crow ", "krähe", "", " corneille", " corneja", " gralha", " cornacchi", " karga"},
    {" owl", " uhu", " филин", " hibou", " búho", " coruja", " gufo", " baykuş"},
    {" moon", " mond", " лун", " lun", " lun", " lua | lunar", " lun", " ay | ayda"},
    {" star | stars ", " stern", " звезд| звёзд", " étoile", " estrella", " estrela", " stell", " yıldız"},
    {" key | keys ", "schlüssel", " ключ", " clé", " llave", " chave", " chiav", " anahtar"},
    {" chick", "küken", " птен", " poussin", " pollit| polluel", " pintinh| filhote", " pulcin", " civciv"},
    {"penguin", "pinguin", " пингвин", " pingouin| manchot", " pingüin", " pinguim", " pinguin", " penguen"},
    {"frog", "frosch|frösch", " лягуш", " grenouille", " rana", " sap", " ranocch", " kurbağa"},
    {"fireball", "feuer", " огнен", " feu ", " fuego", " fogo", " fuoco", " ateş| alev"},
    {"hedgehog", " igel", " ёж| ежи", " hérisson", " erizo", " ouriço", " ricci", " kirpi"},
    {"toucan", " tukan", " тукан", " toucan", " tucán", " tucan", " tucan", " tukan"},
    {"basket", "korb|körb", " корзин", " panier", " cesta", " cesta| cestinha", " cest", " sepet"},
    {"fairy", " fee", " фея | фею | феи | фей ", " fée", " hada", " fada", " fata | fate ", " peri"},
    {"flower", "blume", " цветы| цветок| цветк| цветов| цветоч", " fleur", " flor", " flor", " fior",
     " çiçe"},
    {" level", " level|level ", " уров| бонус", " niveau", " nivel", " fase", " livell", " bölüm| bonuslar"},
    {" friend", "freund", " друз| друга | другу | друг ", " ami", " amig", " amig", " amic",
     " arkadaş| dostlar "},
    {" quest | quests ", "aufgabe", " задани", " mission", " misi", " miss", " mission", " görev"},
    {" five ", " fünf", " пять | пяти ", " cinq ", " cinco ", " cinco ", " cinque ", " beş | beşinde "},
    {" coin", " münz", " монет", " pièce", " moneda", " moeda", " monet", " altın"},
    {"poison", " gift ", " яд | ядом", " poison", " veneno", " veneno", " velen", " zehir"},
    {" web ", " netz ", " паутин", " toile", " telaraña", " teia", " ragnatel", " ağı "},
    {"dragon", "drache", " дракон", " dragon", " drag", " drag", " drag", " ejder"},
    {"crystal", "kristall", " кристалл", " crista", " cristal", " crista", " cristall", " kristal"},
    {" mask", "maske", " маск", " masque", " máscara", " máscara", " mascher", " maske"},
    {" mouse", "maus", " мыш", " souris", " ratón", " rat", " top", " fare"},
    {" snake", " schlange", " зме", " serpent", " serpiente", " cobra ", " serpent", " yılan"},
    {" red ", " rote", " красн", " rouge", " roj", " vermelh", " ross", " kırmızı"},
    {" green ", " grün", " зелен| зелён", " vert", " verde", " verde", " verd", " yeşil"},
    {" blue ", " blau", " син", " bleu", " azul", " azu", " blu ", " mavi"},
    {" violet ", " violett| lila", " фиолет| лилов", " violet", " violet| morad| lila", " rox| violeta",
     " viola", " mor "},
    {" fountain", "", " фонтан", " fontaine", " fuente", " fonte", " fontan", " çeşme| fıskiye"},
    {" bench ", " bank ", " скаме| лавочк", " banc ", " banco ", " banco ", " panchina", " bank "},
    {" swing ", "schaukel", " качел", " balançoire", " columpio", " balanço", " altalena", " salıncak"},
    {" lighthouse", "leuchtturm", " маяк", " phare ", " faro ", " farol ", " faro ", " deniz feneri"},
    {" windmill | mill ", "mühle", " мельни", " moulin", " molino", " moinho", " mulino", " değirmen"},
    {" daisy ", "gänseblümchen", " ромашк", " pâquerette| marguerite", " margarita", " margarida",
     " margherit", " papatya"},
    {" music ", " musik", " музык", " musique", " música", " música", " music", " müzik"},
};

using Things = std::bitset<std::size(things)>;

/// Of the things that the other language has a word for.
Things thingsIn(const std::string& text, std::size_t language, std::size_t other) {
    // The words are searched with the column of the text's own language; `other` only decides
    // which rows count.
    const std::string words = wordsOf(text, languages[language]);
    Things found;
    // A row that is empty in the other language stays unset. Both sides of a comparison are made
    // with the same `other`, so such a row can never tell them apart.
    for (std::size_t i = 0; i < found.size(); ++i)
        found[i] = !things[i][other].empty() && names(words, things[i][language]);
    return found;
}

}  // namespace

TEST_CASE("a text has the same places and capitals in every language, and its forms in their order") {
    const Texts english = readTexts("en");
    // Makes sure that the file was found and understood before it serves as the measure.
    REQUIRE(english.size() > 500);
    for (const std::string language : languages) {
        CAPTURE(language);
        // beginsWithMany knows a plural by its s, so it can say something only about these four
        // languages.
        const bool pluralHasS = language == "en" || language == "fr" || language == "es" || language == "pt";
        for (const auto& [key, text] : readTexts(language)) {
            CAPTURE(key);
            CAPTURE(text);
            // Must hold before at() below, which would throw.
            REQUIRE(english.contains(key));
            const std::string& original = english.at(key);
            CHECK(placesIn(text) == placesIn(original));
            const Voice voice = voiceOf(text), originalVoice = voiceOf(original);
            // Compared only when both texts are long enough to judge; the lengths differ between
            // languages.
            if (voice != Voice::tooShortToTell && originalVoice != Voice::tooShortToTell)
                CHECK((voice == Voice::loud) == (originalVoice == Voice::loud));
            CHECK_FALSE((pluralHasS && beginsWithMany(text)));
        }
    }
}

TEST_CASE("the letter about all the stars counts them as the levels do") {
    int stars = 0;
    const platform::Value rules = content::readJson("content/offline/cms.json", "content");
    for (const platform::Value& episode : rules["gameplay_map"]["episodes"].items())
        stars += 3 * static_cast<int>(episode["levels"].size());
    for (const std::string language : languages) {
        CAPTURE(language);
        // The blanks keep 75 from being found in 175 or 750. If the key is missing, the text is
        // empty and the check fails.
        CHECK(readTexts(language)["news_stars_description"].find(" " + std::to_string(stars) + " ") !=
              std::string::npos);
    }
}

// Which text stands under a key is easily exchanged, and few of us read all eight languages.
TEST_CASE("no text stands where another one belongs") {
    // `named` holds the things this text speaks of, `wanted` those of the English text under the
    // same key. Both leave out what language i has no clear word for.
    struct Entry {
        std::string key, text;
        Things named, wanted;
    };
    const Texts english = readTexts("en");
    for (std::size_t i = 1; i < languages.size(); ++i) {
        std::vector<Entry> entries;
        for (const auto& [key, text] : readTexts(languages[i]))
            entries.push_back({key, text, thingsIn(text, i, i), thingsIn(english.at(key), 0, i)});
        // Counts the things that are named but not wanted, or wanted but not named, if `text`
        // stood at `place`.
        const auto faults = [](const Entry& text, const Entry& place) {
            return (text.named ^ place.wanted).count();
        };
        for (const Entry& one : entries) {
            if (one.named == one.wanted) continue;  // else it may only say the same in other words
            for (const Entry& other : entries) {
                // The same text under two keys is suspicious only because `one` already differs
                // from its English.
                const bool isCopy = &one != &other && one.text == other.text;
                // Would both texts fit better if they changed places? If one names an owl where a
                // frog is wanted, and the other the reverse, they have 2 + 2 faults as they stand
                // and 0 when exchanged. An entry compared with itself gives equal sums, so it is
                // never accused.
                const bool isExchanged =
                    faults(one, other) + faults(other, one) < faults(one, one) + faults(other, other);
                CHECK_MESSAGE(!(isCopy || isExchanged), languages[i], ": ", one.key, " and ", other.key);
            }
        }
    }
}
