#pragma once

#include <cstdint>
#include <optional>

#include "game/dataBase/products/products.h"
#include "game/views/windows/game_window.h"

namespace game {

/// What was paid for has come. It may come days later, so the window says when it was bought.
class PurchaseSuccessMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "PurchaseSuccessMediator";

    /// The time is in milliseconds since 1970.
    PurchaseSuccessMediator(Products goods, std::optional<std::int64_t> purchaseTime);

    void writeTexts() const;

private:
    Products goods_;
    std::optional<std::int64_t> purchaseTime_;
};

/// The player has thought better of it, or the store or the game server has refused.
class PurchaseFailMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "PurchaseFailMediator";

    PurchaseFailMediator();
};

}  // namespace game
