#pragma once

#include "game/httpProtocol/local_state.h"

namespace game {

class ProgressBuffer;

/// Takes the login answer of the game's server into the local state, so that what was reached on either side
/// survives. A key that is absent or has a wrong type changes nothing; only the daily bonus goes with its
/// key. Answers what the local login is to be given.
platform::Value mergeLogin(platform::Value answer, LocalState& state, ProgressBuffer& unconfirmed,
                           TimeStamp now);
/// What the first login of a connected player pays, in coins.
int coinsForConnecting(const LocalState& state);

}  // namespace game
