#pragma once

#include <cstdint>
#include <optional>

#include "game/dataBase/products/products.h"
#include "game/screens.h"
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

/// Nothing has come, or not yet.
class PurchaseFailMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "PurchaseFailMediator";

    explicit PurchaseFailMediator(screens::NoPurchase why);

    void writeTexts() const;

private:
    void fill() override;

    screens::NoPurchase why_;
};

}  // namespace game
