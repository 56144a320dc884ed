#pragma once

#include "platform/facade/facade.h"

namespace game {

/// The game leaves the screen.
class AppDeactivationCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

/// The game is on the screen again.
class AppActivationCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

/// The window has another size: the stage fills it.
class OnSceneResizeCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace game
