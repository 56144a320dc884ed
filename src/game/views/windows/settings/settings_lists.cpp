/*
 * Runs two lists of buttons: one folds between the labels "close" and "open" to offer languages,
 * the other fills a row for each of a fixed set of games. The constructors only build the rows and
 * hook up the taps. The localized texts come from refresh() and switchLanguage(), which the owner
 * has to call after construction and again when the language changes.
 */
#include "game/views/windows/settings/settings_lists.h"

#include <array>

#include "game/dataBase/common/user_control.h"
#include "game/proxies.h"
#include "game/services/outside.h"
#include "game/views/widgets/list_view.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/texts.h"
#include "platform/services/other_apps.h"
#include "platform/services/services.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/utils/log.h"

namespace game {

using tarvex::Composition2D;
using tarvex::Text2D;

namespace {

// Each code serves as a child name under "open." and as the value for setLanguage(), and the
// current one ends a localization key. A new language needs all three.
constexpr std::array languages{"ru", "en", "de", "es", "fr", "it", "pt", "tr"};

/// The setting "ALIAS_appId" names each in the store.
constexpr std::array<std::string_view, 4> otherGames{"teavio", "marbleway", "dinerloop", "stewcraft"};
constexpr double rowPitch = 150, iconWidth = 220, iconHeight = 110;

tarvex::LocalizationProxy& texts() { return proxy<tarvex::LocalizationProxy>(); }

}  // namespace

// ---- Languages ----

ChangeLanguageButton::ChangeLanguageButton(Composition2D& view) : view_(&view) {
    // The handles seen in one state lead to the other: those under "close" unfold the list, those
    // under "open" fold it.
    for (const std::string handle : {"btn", "cursor"}) {
        makeButton(view.child("close." + handle), {this, [this] { show("open"); }});
        makeButton(view.child("open." + handle), {this, [this] { show("close"); }});
    }
    for (const std::string language : languages)
        makeButton(view.child("open." + language), {this, [this, language] { choose(language); }});
}

ChangeLanguageButton::~ChangeLanguageButton() = default;

void ChangeLanguageButton::refresh() {
    const std::string name = localized("window_settings_lang_" + texts().language());
    view_->child<Text2D>("close.btnTxt.txt").setText(name);
    view_->child<Text2D>("open.btnTxt.txt").setText(name);
    for (const std::string language : languages)
        view_->child("open." + language + ".chosen").setVisible(language == texts().language());
}

void ChangeLanguageButton::show(std::string_view state) {
    if (CommonProxy::userControlEnable()) view_->gotoLabel(state);
}

void ChangeLanguageButton::choose(std::string_view language) {
    // While the player has no control, a tap neither changes the language nor folds the list.
    if (!CommonProxy::userControlEnable()) return;
    if (language != texts().language()) texts().setLanguage(language);
    show("close");
}

// ---- Games ----

ScrollGamesList::ScrollGamesList(Composition2D& list, Composition2D& row) : list_(&list) {
    list.addComponent<ListView>(row, rowPitch).show(otherGames.size(), {this, &ScrollGamesList::fillRow});
}

ScrollGamesList::~ScrollGamesList() = default;

// The index picks both the game and its picture, so reordering otherGames means renaming the
// pictures: index 2 is "dinerloop" and loads game_2.jpg.
void ScrollGamesList::fillRow(Composition2D& row, int index) {
    const std::string id =
        Outside::setting(std::string(otherGames.at(static_cast<std::size_t>(index))) + "_appId");
    makeButton(row.child("playNG"), {this, [this, id] { play(id); }});

    loadPicture(row.child<Composition2D>("container"),
                "bitmaps/gamesIcons/game_" + std::to_string(index) + ".jpg", iconWidth, iconHeight);
}

void ScrollGamesList::switchLanguage() {
    const ListView& rows = *list_->getComponent<ListView>();
    // The walk ends at the first index without a row, so no count is needed here.
    for (int index = 0; auto* row = rows.row(index); ++index)
        row->child<Text2D>("playNG.txt").setText(localized("window_remarketing_btn_play"));
}

void ScrollGamesList::play(const std::string& applicationId) {
    const auto& apps = platform::Services::instance().otherApps;
    if (!apps) return;
    // Holds its own copy of the id, because the parameter is only a reference. The reason it
    // receives goes to the log, and the store page opens instead of the game.
    const auto openStore = [applicationId](const std::string& why) {
        tarvex::log::info("unable to run app: ", why);
        Outside::open(Outside::STORE_PAGES, applicationId);
    };
    apps->startApp(applicationId, {this, openStore});
}

}  // namespace game
