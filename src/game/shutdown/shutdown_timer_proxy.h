#pragma once

#include "platform/facade/facade.h"

namespace game {

/// Ends the game when it has been in the background for long.
class ShutdownTimerProxy final : public platform::Proxy {
public:
    /// Seconds; the server may set another number. A window that is minimised for lunch, or for the night, is
    /// to be there afterwards.
    int TOTAL_COUNT = 24 * 60 * 60;
    int counter = 0;

    void appDiactivated();
    void appActivated();
    void dispose() override;
};

}  // namespace game
