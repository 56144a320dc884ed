/*
 * Keeps the player at the terms until btnAccept is pressed. That press records the consent,
 * reports it and closes the window, while any other button is handled as a legal link and leaves
 * the window open.
 */
#include "game/views/windows/settings/consent_window.h"

#include "game/analytics/attribution.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/services/outside.h"

namespace game {

namespace {

class InfoWindowButtonsCommand final : public WindowButtons<InfoWindowMediator> {
    void pressed(const std::string& button) override {
        if (button != "btnAccept") return followLegalLink(button);
        OfflineProxy::get().privacyConsentShowed = true;
        // Comes after the flag is set, so that what is saved includes it.
        OfflineProxy::get().save();
        AttributionManager::sendPrivacyRequest();
        closeWindow();
    }
};

}  // namespace

InfoWindowMediator::InfoWindowMediator()
    : GameWindow(NAME, Priority::PRIORITY_HIGHEST, commands<InfoWindowButtonsCommand>()) {
    backdrop = Backdrop::never;
    closingMotion = false;
}

void followLegalLink(std::string_view link) {
    if (isOnlineOrTell()) Outside::open(link == "url1" ? Outside::TERMS_PAGE : Outside::PRIVACY_PAGE);
}

}  // namespace game
