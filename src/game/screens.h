#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "game/dataBase/products/products.h"

// What the floors without a screen (httpProtocol/, dataBase/) may ask of the screens: to open a window, or to
// tell what is up. Each body lies in views/, beside the screen that it is about.

namespace game {
struct DialogData;
}

namespace game::screens {

// No function here opens a second window of its kind.

/// Something needs the network, and there is none.
void openNoInternet();

/// Why the game cannot go on.
struct SessionKey {
    /// The server does not know the session, or another device has taken over.
    static constexpr std::string_view LOST = "";
    static constexpr std::string_view NEWER_BUILD = "go_app_store";
    static constexpr std::string_view NO_BANK_SERVICE = "no_bank_service";
};
void openSessionLost(std::string_view key = SessionKey::LOST);
/// When the server has announced one.
void announceMaintenance();

/// The ways to more lives, or to more balloons.
void openLivesWindow(bool forMoon);

/// Rewards that have been paid: by a quest, by the support service. An empty list shows nothing.
void openRewardList(const Products& rewards);
void openSupportGift(const Products& rewards);

/// A level begins: the map, the planet or the moon goes, with the interface over it.
void closeMetaScreens();
bool levelIsOnScreen();
bool lobbyIsOnScreen();
/// The moon, or one of its levels.
bool isOnMoon();

/// Friends have opened the gate behind this episode: what was about asking them makes way.
void celebrateFriendsHelp(const std::string& episodeAlias);

// Story and news.
/// False when one is on the screen already.
bool openDialog(const DialogData& dialog);
void watchNews();
/// The screens that news may wait for; null for any other name.
const platform::Class* screenNamed(std::string_view name);

// The shop.
void openBank();
/// The time is in milliseconds since 1970.
void openPurchaseSuccess(const Products& goods, std::optional<std::int64_t> purchaseTime = {});
void openPurchaseFail();
/// False when one is open already.
bool openBanner(const std::string& picture, const std::string& link);

}  // namespace game::screens
