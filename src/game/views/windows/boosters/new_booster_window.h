#pragma once

#include <string>
#include <string_view>

#include "game/views/windows/game_window.h"

namespace game {

/// Presents a booster that the player has just earned. Every way out leads to his open level.
class NewBoosterMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "NewBoosterMediator";
    explicit NewBoosterMediator(std::string_view alias);
    const std::string& boosterAlias() const { return boosterAlias_; }
    void leadToLevel();

private:
    void fill() override;
    void backdropTouched() override { leadToLevel(); }

    std::string boosterAlias_;
};

}  // namespace game
