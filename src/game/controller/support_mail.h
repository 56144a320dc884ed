#pragma once

namespace game {

/// Begins a letter to the support in the player's mail program, and sends the support's log ahead.
void contactSupport();

}  // namespace game
