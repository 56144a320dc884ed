// The settings, and what the game has to tell about the world outside.

#include "album/steps.h"
#include "game/dataBase/maintenance/maintenance.h"
#include "game/screens.h"
#include "game/services/advertising_manager.h"
#include "game/views/windows/connection/connection_windows.h"

namespace album {

using namespace game;
using screens::SessionKey;

namespace {

// The step keeps a view, not a copy of the characters. The pages live until the program ends, so
// the text behind it must live as long.
Step sessionEnds(std::string_view why) {
    return [=](Player&) { screens::openSessionLost(why); };
}

// The data go in first, so that the announcement finds the 3600 already in the proxy.
void announceMaintenance(Player& player) {
    player.proxy<TehWorksProxy>().updateData(platform::Value::object({{"shutdown_time", 3600}}));
    screens::announceMaintenance();
}

// Its page waits 2.5 seconds instead of 1.6 before the picture.
void showVideo(Player&) { AdvertisingManager::showRewardedVideo(AdvertisingManager::FORTUNE); }

}  // namespace

// Windows that serve several cases have a page for each: the three SessionUndefinedMediator pages
// differ only in the key handed to sessionEnds, and the two NotSavedMediator pages only in the
// trouble that the second one names. "other-game" pauses between choosing the tab and tapping in
// its first row.
Pages noticePages() {
    return {
        {"settings", "SettingsWindowMediator", {.online = true}, {"btnSettings", "btnSoundOff"}},
        {"settings-languages", "SettingsWindowMediator", connected(5), {"btnSettings", "btnLang.cursor"}},
        {"settings-games", "SettingsWindowMediator", {.online = true}, {"btnSettings", "tabGames"}},
        {"other-game",
         "PracticeSheetMediator",
         {.online = true},
         {"btnSettings", "tabGames", after(0.5), "row_0.playNG"}},
        {"letter", "PracticeSheetMediator", {.online = true}, {"btnSettings", "btnSupport"}},
        {"video", "PracticeSheetMediator", {}, {showVideo}, 2.5},
        {"no-network", "NoInternetMediator", {}, {[](Player&) { screens::openNoInternet(); }}},
        {"not-saved", "NotSavedMediator", {}, {open<NotSavedMediator>()}},
        {"not-read", "NotSavedMediator", {}, {open<NotSavedMediator>(NotSavedMediator::Trouble::reading)}},
        {"session-lost", "SessionUndefinedMediator", {}, {sessionEnds(SessionKey::LOST)}},
        {"shop-closed", "SessionUndefinedMediator", {}, {sessionEnds(SessionKey::NO_BANK_SERVICE)}},
        {"newer-build", "SessionUndefinedMediator", {}, {sessionEnds(SessionKey::NEWER_BUILD)}},
        {"maintenance", "TehWorksMediator", {}, {announceMaintenance}},
    };
}

}  // namespace album
