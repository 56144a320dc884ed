/*
 * Answers two questions from the mediators in the facade's view: whether the player is on the
 * moon, and which places of sale are open. Nothing is stored between calls, so an answer holds
 * only for the moment of asking. Without a world screen `isOnMoon` falls back on the current
 * level; `salesPlaces` has no fallback and may return an empty list.
 */
#include "game/dataBase/gameplay/current_level.h"
#include "game/mechanics/game_room.h"
#include "game/screens.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/mediators.h"
#include "game/views/windows/action/offer_window.h"
#include "game/views/windows/fortune/fortune_window.h"
#include "game/views/windows/level/lost_windows.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/lives/lives_windows.h"
#include "game/views/windows/shop/shop_window.h"
#include "game/views/world/world_screen.h"

namespace game {

/// Between two screens the player is still where his last level was.
bool screens::isOnMoon() {
    const auto& facade = platform::Facade::instance();
    bool anyScreen = false;  // the lobby's interface is one, too, and stays over all of them
    // A moon screen settles it at once, while an earth screen is only noted, since a moon screen
    // may still follow in the list.
    for (const auto& mediator : facade.view.all()) {
        const auto* screen = dynamic_cast<const WorldScreen*>(mediator.get());
        if (screen && screen->isMoon()) return true;
        anyScreen = anyScreen || screen;
    }
    if (anyScreen) return false;
    const auto* level = facade.model.get<CurrentLevelProxy>();
    return level && level->isMoonLevel();
}

std::vector<screens::SalesPlace> screens::salesPlaces() {
    // The room stays registered between the levels.
    const auto* const room = platform::Facade::instance().view.get<GameRoomMediator>();
    // The result keeps the order of this table, not that of opening, and can hold several: the
    // shop over an active room gives bank, then level.
    const std::pair<bool, SalesPlace> places[]{
        {isUp<ShopMediator>(), SalesPlace::bank},
        {isUp<OfferWindowMediator>(), SalesPlace::offer},
        {isUp<ExtraLivesMediator>(), SalesPlace::extraLives},
        {isUp<FortuneMediator>(), SalesPlace::wheel},
        {room && room->active(), SalesPlace::level},
        {isUp<StartLevelMediator>(), SalesPlace::levelStart},
        {isUp<LobbyGUI>(), SalesPlace::lobby},
        {isUp<OutOfBubblesMediator>(), SalesPlace::outOfShots},
    };
    std::vector<SalesPlace> open;
    for (const auto& [isOpen, place] : places) {
        if (isOpen) open.push_back(place);
    }
    return open;
}

}  // namespace game
