#pragma once

#include "game/views/world/screen_switch.h"

namespace game {

/// "OpenMap". The map is built anew each time, also when the player is on it already.
class OpenMapCommand final : public ScreenSwitchCommand {
public:
    OpenMapCommand();

private:
    void onSplashRegistered() override;
    void openScreen(const platform::Ref<tarvex::Progress>& built) override;
    void onArrival() override;
};

}  // namespace game
