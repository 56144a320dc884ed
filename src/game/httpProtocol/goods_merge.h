#pragma once

#include "game/httpProtocol/local_state.h"

// The player's goods on this device, when the server tells what he has: docs/devices.md has the rule.

namespace game {

/// Merges the goods of a login answer into the state.
void mergeGoods(const platform::Value& login, LocalState& state, TimeStamp now);

/// For a payment on a hosting page, whose answer tells what he has there. What the server has given since the
/// last push comes on top of what he has here; of that the state has already got what it holds more than
/// `before`.
void takeGiven(const platform::Value& answer, const LocalState::Goods& before, LocalState& state,
               TimeStamp now);
/// Time without limit: the server's seconds count where they are more than what is left here.
void mergeUnlimited(const platform::Value& answer, std::string_view key, LocalState::Stock stock,
                    TimeStamp now);

}  // namespace game
