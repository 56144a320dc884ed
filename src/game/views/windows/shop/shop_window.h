#pragma once

#include "game/views/windows/game_window.h"

namespace game {

/// The bank: packs of coins for money, the smallest first. It serves one purchase, and closes when that has
/// ended.
class ShopMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "ShopMediator";

    ShopMediator();

    void writeTexts() const;
    /// The pack over this button.
    void buy(const tarvex::Composition2D& button);

private:
    void fill() override;
    /// The places of the stall, from the first to the last.
    std::vector<tarvex::Composition2D*> lots() const;
    void leadToViralQuest();

    bool buying_ = false;
};

}  // namespace game
