#pragma once

#include "platform/facade/facade.h"

namespace game {

/// Ends the game when it has been in the background for long.
class ShutdownTimerProxy final : public platform::Proxy {
public:
    /// Seconds; the server may set another number.
    int TOTAL_COUNT = 300;
    int counter = 0;

    void appDiactivated();
    void appActivated();
    void dispose() override;
};

}  // namespace game
