#pragma once

#include "game/views/windows/game_window.h"

namespace game {

/// Sells the pack of feathers for coins.
class BuyMoreChicksMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "BuyMoreChicksMediator";
    BuyMoreChicksMediator();

    void buy();

private:
    void fill() override;
    void onBought(const platform::Value& answer);
};

}  // namespace game
