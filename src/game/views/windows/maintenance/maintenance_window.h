#pragma once

#include <string_view>

#include "game/views/windows/game_window.h"

namespace game {

/// Counts down to the server's maintenance. Opened by `screens::announceMaintenance`.
class TehWorksMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "TehWorksMediator";
    TehWorksMediator();
    /// The player has read it, and is not told again until the server repeats it.
    void dismiss();

private:
    void fill() override;
    void backdropTouched() override { dismiss(); }
    void onSecond();
    void showDial();
};

}  // namespace game
