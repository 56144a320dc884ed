#pragma once

#include <string_view>

#include "tarvex/framework/layers/layers_mediator.h"

// The stage on which all screens and windows stand.

namespace game {

/// In points, whatever the device.
constexpr platform::Point stageSize{650, 1156}, stageMiddle{325, 578};
/// The height of the device's screen by its width.
double screenAspect();

/// `layer` is a `tarvex::GameLayer`. It shows one screen at a time; others wait for their turn.
void showOnStage(const platform::Ref<platform::DisplayObject>& screen, std::string_view name, int layer);
/// Ends the screen of this name, and tells those who wait for that.
void takeOffStage(std::string_view name);

/// Is any window in front, hidden, or waiting for its turn?
bool anyWindow();

/// Calls `step` in every frame, until it is stopped or its owner's life ends.
void everyFrame(const platform::Callback<>& step);
void stopEveryFrame(const platform::Callback<>& step);

}  // namespace game
