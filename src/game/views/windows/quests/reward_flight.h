#pragma once

#include "platform/core/callback.h"
#include "platform/core/geometry.h"

namespace tarvex {
class Composition2D;
}

namespace game {

class DQTaskVO;

/// A task's reward leaves its place on the stage, shows itself, and whirls off to where such things are kept.
/// `sky` is an empty clip over the whole window.
void flyReward(tarvex::Composition2D& sky, const DQTaskVO& task, platform::Point from,
               const platform::Callback<>& then);

}  // namespace game
