#pragma once

#include "game/httpProtocol/local_state.h"
#include "platform/core/callback.h"

namespace game {

class ProgressBuffer;

/// Takes the login answer of the game's server into the local state, so that what was reached on either side
/// survives. A key that is absent or has a wrong type changes nothing; only the daily bonus goes with its
/// key. Answers what the local login is to be given.
platform::Value mergeLogin(platform::Value answer, LocalState& state, ProgressBuffer& unconfirmed,
                           TimeStamp now);
/// Whether this run has merged such an answer. Until then the device knows only its own share of the player,
/// which may be old, or nothing: whoever deletes, pushes, pays or celebrates because of what is missing here
/// asks first. It is false again when another player comes, and when the server says that another device has
/// taken over.
bool hasMergedLogin();
/// Calls back when the server knows this session: at once, or after the login that is still to come.
void whenLoggedIn(const platform::Callback<>& then);
/// What the first login of a connected player pays, in coins.
int coinsForConnecting(const LocalState& state);

}  // namespace game
