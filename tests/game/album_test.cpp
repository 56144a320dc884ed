// What a machine can tell of the album's pages. `./test album` reads them in all languages.

#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>

#include "album/page.h"
#include "album/proofreading.h"
#include "game/dataBase/texts/localized.h"
#include "platform/scene/text.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/utils/components/button_component.h"

using namespace album;

namespace {

/// The windows and screens: every final class of views/ that is a mediator, however remotely.
std::set<std::string> screensInTheSources() {
    // Captures the class name, the optional final and the first base without its namespace, so
    // "class A final : public game::B" gives A and B. The search goes line by line, so a head has
    // to stand on one line, from its first column.
    static const std::regex head(R"(^class (\w+)( final)? : public (?:\w+::)?(\w+))");
    // Joins the chain to Mediator for classes with WindowBaseMediator as their base, even when no
    // line under views/ says so.
    std::map<std::string, std::string> bases{{"WindowBaseMediator", "Mediator"}};
    std::set<std::string> screens;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src/game/views")) {
        if (!entry.is_regular_file()) continue;
        std::ifstream file(entry.path());
        std::smatch found;
        for (std::string line; std::getline(file, line);) {
            if (!line.starts_with("class ") || !std::regex_search(line, found, head)) continue;
            // Classes that are not final go into the map as well, for a chain of bases may lead
            // through them.
            bases[found[1]] = found[3];
            if (found[2].matched) screens.insert(found[1]);
        }
    }
    // The climb waits until all files are read, because a base may stand in a file that comes
    // later. It follows a copy of the name up to Mediator, which keeps the screen, or to a name
    // without a known base, which drops it.
    std::erase_if(screens, [&](std::string name) {
        while (name != "Mediator" && bases.contains(name)) name = bases[name];
        return name != "Mediator";
    });
    return screens;
}

}  // namespace

TEST_CASE("every window and screen has a page in the album") {
    std::set<std::string> shown{
        "EscapeKeyMediator",   "FullScreenMediator",   "HurryMediator",
        "MoonControlMediator", "NewsManager",          "OffersContentMediator",
        "SavingWatchMediator", "SessionWatchMediator", "UnitedGroupsMediator"};  // nothing on the stage
    for (const Page& page : pages()) shown.insert(page.shows);
    const std::set<std::string> screens = screensInTheSources();
    // Stops the test when the search found nothing useful; with an empty set the loop below would
    // check nothing and pass.
    REQUIRE(screens.contains("ExtraLivesMediator"));
    for (const std::string& screen : screens)
        CHECK_MESSAGE(shown.contains(screen), screen, " needs a row in one of tests/album/*_pages.cpp");
}

TEST_CASE("the proofreader finds what is wrong with a text") {
    Player player;
    auto& coins = dynamic_cast<platform::TextField&>(*player.visible("txtMoney"));
    REQUIRE(faultsOfTexts(player).empty());
    // Each text replaces the one before it in the same field, so every round must give exactly one
    // fault, its own.
    for (const auto& [text, fault] : {std::pair{"button_play", "a key"},
                                      {"Level {0}", "unfilled"},
                                      {"5 ¥", "lacks the letters ¥"},
                                      {"Far more words than this little field was made for", "has only"}}) {
        coins.setText(text);
        const auto faults = faultsOfTexts(player);
        REQUIRE(faults.size() == 1);
        CHECK_MESSAGE(faults[0].find(fault) != std::string::npos, faults[0]);
    }
    // The long text of the last round is still in the field; without the automatic scaling another
    // fault is told of it.
    coins.setAutoScale(false);
    CHECK(faultsOfTexts(player).at(0).ends_with("does not fit its box"));
}

TEST_CASE("in every language the nouns follow their numbers") {
    Player player;
    for (const std::string& fault : faultsOfNumbers(player)) FAIL_CHECK(fault);

    struct Row {
        std::string_view language;
        // Russian shows why four are asked: 1 and 21 share цветок, 2 takes цветка and 5 takes
        // цветков. The Turkish noun stays the same throughout.
        std::array<std::string_view, 4> after;  // 1, 2, 5 and 21
    };
    for (const Row& row : {Row{"en", {"1 flower", "2 flowers", "5 flowers", "21 flowers"}},
                           {"de", {"1 Blume", "2 Blumen", "5 Blumen", "21 Blumen"}},
                           {"ru", {"1 цветок", "2 цветка", "5 цветков", "21 цветок"}},
                           {"fr", {"1 fleur", "2 fleurs", "5 fleurs", "21 fleurs"}},
                           {"es", {"1 flor", "2 flores", "5 flores", "21 flores"}},
                           {"pt", {"1 flor", "2 flores", "5 flores", "21 flores"}},
                           {"it", {"1 fiore", "2 fiori", "5 fiori", "21 fiori"}},
                           {"tr", {"1 çiçek", "2 çiçek", "5 çiçek", "21 çiçek"}}}) {
        player.proxy<tarvex::LocalizationProxy>().setLanguage(row.language);
        player.wait(1);
        auto expected = row.after.begin();
        for (const int count : {1, 2, 5, 21}) {
            // The space added on both sides of the comparison ends the noun: without it "1 flower"
            // would also be found in "1 flowers".
            const std::string read = game::localized("quest_collect_flowers", {count}) + ' ';
            CHECK_MESSAGE(read.find(std::string(*expected) + ' ') != read.npos, read);
            ++expected;
        }
    }
}

TEST_CASE("the proofreader finds a button that is silent, or has no states") {
    Player player;
    REQUIRE(faultsOfButtons(player).empty());
    auto& model = dynamic_cast<tarvex::Composition2D&>(*player.visible("btnSettings"));
    // A second button from the definition of the settings button, still without a ButtonComponent.
    // Adding that component later removes the first fault and brings out the next.
    const auto made = model.definition()->getNew<tarvex::Composition2D>();
    tarvex::Composition2D& button = *made;
    button.setName("btnBare");
    button.setPosition({325, 500});
    platform::Renderer::current()->stage()->addChild(made);
    CHECK(faultsOfButtons(player).at(0).ends_with("does not answer the pointer"));
    button.addComponent<tarvex::ButtonComponent>();
    CHECK(faultsOfButtons(player).at(0).ends_with("is silent"));
}

TEST_CASE("every window and screen has legible texts, and buttons with three states and a sound") {
    // Its first page in one language keeps this short; these four have the longest words.
    constexpr std::array wordy{"de", "ru", "fr", "pt"};
    const auto proofread = [&](const Page& page) {
        // The length of the page's name picks the language, so a failure repeats in the same one:
        // "bank" has 4 letters and gives index 0, de; "wheel" has 5 and gives ru.
        const std::string language = wordy[page.name.size() % wordy.size()];
        const auto player = turnTo(page, language);
        for (const std::string& fault : faultsOfTexts(*player)) FAIL_CHECK(language, ": ", fault);
        for (const std::string& fault : faultsOfButtons(*player)) FAIL_CHECK(fault);
    };
    std::set<std::string> read;
    for (const Page& page : pages()) {
        // insert tells whether the class is new, so of several pages that show one class just the
        // first in pages() is read.
        if (!read.insert(page.shows).second) continue;
        CAPTURE(page.name);
        CHECK_NOTHROW(proofread(page));
    }
}

TEST_CASE("nothing is bought, no friend asked and no video closed with the tap that led there") {
    const auto placeOn = [](const std::string& pageName, const std::string& thing) {
        // Each call opens the page in a player of its own, and the bounds leave as a value because
        // that player ends with the call.
        const auto player = turnTo(*std::ranges::find(pages(), pageName, &Page::name), "en");
        const auto* const view = player->visible(thing);
        REQUIRE_MESSAGE(view, pageName, " shows no ", thing);
        return view->getBounds(nullptr);
    };
    // A row is a tap that leads from one page to the next: what is tapped on the first, and what
    // must not lie under the same finger on the second.
    const struct {
        std::string page, tapped, next, sells;
    } ways[] = {
        {"level-lost", "btnRetry", "offer-1", "btnBuy"},
        {"level-won", "btnContinue", "offer-1", "btnBuy"},
        {"level-lost", "box3", "stall-booster", "panel.btn"},
        {"wheel", "btnRoll", "bank", "lot_2.btnBuy"},
        {"scene-garden", "onward", "level-start", "btn_fb_connect"},
        {"level-no-shots", "panelAd", "video", "practiceSheet.btnClose"},
        {"level-won", "btnContinue", "moon-lock", "panels.panel_2.btnAsk"},
        {"moon-treasure", "btnTake", "moon-lock", "panels.panel_2.btnAsk"},
    };
    for (const auto& way : ways) {
        CAPTURE(way.page);
        constexpr double finger = 64;
        const platform::Rect button = placeOn(way.page, way.tapped);
        // A square of 64 about the middle of the button: one at x 100 and 200 wide gives 168 to
        // 232. A button narrower than the finger gives a square that juts out on both sides.
        const platform::Rect touched{button.x + (button.width - finger) / 2,
                                     button.y + (button.height - finger) / 2, finger, finger};
        CHECK_FALSE(touched.intersects(placeOn(way.next, way.sells)));
    }
}
