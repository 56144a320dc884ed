#pragma once

#include <string_view>

#include "game/views/prizes.h"
#include "game/views/windows/game_window.h"

namespace game {

/// The heroes show the treasure of the moon episode that has just been finished. The win has paid it.
class MoonTreasureMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "MoonRewardMediator";

    MoonTreasureMediator();

private:
    void fill() override;
    void leaving() override;

    platform::Ref<Prizes> prizes_;
};

}  // namespace game
