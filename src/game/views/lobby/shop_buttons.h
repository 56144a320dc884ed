#pragma once

#include "game/views/lobby/lobby_piece.h"

// What the shop shows in the lobby.

namespace game {

class OfferIconController;

/// The offer whose turn it is, and the dynamic one. When no turn is known, the server is asked.
class OfferIcons final : public LobbyPiece {
public:
    explicit OfferIcons(LobbyGUI& gui);
    ~OfferIcons() override;
    void refresh() override;
    void dispose() override;

private:
    void updateSmartOffers();

    platform::Ref<OfferIconController> rotating_;
    platform::Ref<OfferIconController> dynamic_;
};

/// Counts the bank's discount down and leads there. A new discount is announced when the last window closes.
class DiscountBadge final : public LobbyPiece {
public:
    explicit DiscountBadge(LobbyGUI& gui);

private:
    void onTick();
    void shineUnderPointer(const platform::Event& event);
    void announce();
};

}  // namespace game
