#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/callback.h"

// What the floors below views/ may ask of the screens: to open a window, or to tell what is up. Each body
// lies in views/ or start/, beside the screen that it is about.

namespace tarvex {
class Progress;
}

namespace game {
class IProduct;
class ViewGUIUnit;
struct DialogData;
using Products = std::vector<platform::Ref<IProduct>>;
}  // namespace game

namespace game::screens {

/// The names of those that a level waits for.
struct ScreenName {
    static constexpr std::string_view LESSON = "TutorialMediator";
    static constexpr std::string_view GOAL = "PopupStartLevelMediator";
};

// No function here opens a second window of its kind.

/// Something needs the network, and there is none.
void openNoInternet();

/// Why the game cannot go on.
struct SessionKey {
    /// The server does not know the session, or has ended it.
    static constexpr std::string_view LOST = "";
    /// Another device has taken over, and the server names it.
    static constexpr std::string_view ELSEWHERE = "elsewhere";
    static constexpr std::string_view NEWER_BUILD = "go_app_store";
    static constexpr std::string_view NO_BANK_SERVICE = "no_bank_service";
};
void openSessionLost(std::string_view key = SessionKey::LOST);
/// That window is up, or waits until he is on a map.
bool sessionIsLost();
/// When the server has announced one.
void announceMaintenance();

/// The ways to more lives, or to more balloons.
void openLivesWindow(bool forMoon);

/// Rewards that have been paid: by a quest, by the support service. An empty list shows nothing.
void openRewardList(const Products& rewards);
void openSupportGift(const Products& rewards);

bool levelIsOnScreen();
bool lobbyIsOnScreen();
/// The moon, or one of its levels.
bool isOnMoon();

// From one screen to another.
/// Calls back when the splash hides the stage; at once where something else hides it already.
void cover(const platform::Callback<>& hidden);
/// Moves the splash's bar, from 0 to 1.
void showLoading(double fraction);
void uncover();
/// The start screen or the splash is up.
bool isCovered();
/// Calls back a moment after the start screen has gone from over the splash; at once where there is none.
void afterStartScreen(const platform::Callback<>& gone);

// The window before a level.
void openLevelStart(bool bonusLevel);
bool levelStartIsOpen();
void closeLevelStart();

// A level.
/// Takes the map, the planet or the moon away, with the interface over it.
void closeMetaScreens();
/// Loads what the current level is drawn from, and shows its ground and its panels. Each part of the work is
/// a child of the handle.
void openLevel(const platform::Ref<tarvex::Progress>& loading);
void closeLevel();
/// Tells the goal before the first shot.
void announceGoal();
/// Shows something of the level on the panels above it; null while there are none.
platform::Ref<ViewGUIUnit> addToPanels(const std::string& linkage);
/// The ground behind the level was dimmed for something, and that is over.
void brightenGround();
void offerMoreShots();
/// The player is being asked whether he gives the level up.
bool asksToQuitLevel();
void openLevelWon();
void openLevelLost(bool notEnoughScore);

/// After a login: letters, thanks, gifts, and whatever else waits for the player.
void greet();

/// Friends have opened the gate behind this episode: what was about asking them makes way.
void celebrateFriendsHelp(const std::string& episodeAlias);

// Story and news.
/// False when one is on the screen already.
bool openDialog(const DialogData& dialog);
void watchNews();

// The shop.
/// What is open, or was last opened, when something is bought; the reports tell by it where that was.
enum class SalesPlace { bank, offer, extraLives, wheel, level, levelStart, lobby, outOfShots };
std::vector<SalesPlace> salesPlaces();
void openBank();
/// The time is in milliseconds since 1970.
void openPurchaseSuccess(const Products& goods, std::optional<std::int64_t> purchaseTime = {});
/// Why nothing has come: the player has thought better of it, the store or the game server has refused, or
/// what he has paid for waits until the server has agreed, or until it can be written down.
enum class NoPurchase { cancelled, refused, checking, notSaved };
void openPurchaseFail(NoPurchase why);
/// False when one is open already.
bool openBanner(const std::string& picture, const std::string& link);

}  // namespace game::screens
