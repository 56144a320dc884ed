#pragma once

#include "game/views/windows/game_window.h"

namespace game {

/// Tells that a discount has begun, and leads to the bank.
class DiscountWindowMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "DiscountWindowMediator";

    DiscountWindowMediator();

    /// For the screens, whenever no window is open: the player is told once of each discount. Answers
    /// whether that is now.
    static bool openIfDue();

private:
    void fill() override;
};

}  // namespace game
