#pragma once

#include "game/httpProtocol/local_state.h"

// Two devices may play on one account, and a push or its answer may be lost. So that nothing is lost or
// doubled, the device remembers with which goods each push went out. What it has gained or spent since the
// last one that arrived comes on top of what the server has.

namespace game {

/// The number of the push that is about to leave: the former one's again if he has the same goods. To be
/// saved before it leaves.
TimeStamp notePush(LocalState& state, TimeStamp now);
/// The server has taken it: what went before is no longer in doubt.
void confirmPush(LocalState& state, TimeStamp number);
/// The server has refused it, and no other has left with this number.
void forgetPush(LocalState& state, TimeStamp number);
/// Lives that a push has told grow on like the player's own, also while his clock is wrong: so the two differ
/// by what he has gained and lost alone.
void growToldSets(LocalState& state, TimeStamp now);

/// Between two logins the server has told what he has. What it has given since the last push comes on top of
/// what he has here; of that the state has already got what it holds more than `before`.
void takeGiven(const platform::Value& told, const LocalState& before, LocalState& state, TimeStamp now);

/// Merges the goods of a login answer into the state; `server` is the state with all of them taken over. From
/// then on no push is in doubt.
void mergeGoods(const platform::Value& login, LocalState server, LocalState& state, TimeStamp now);

}  // namespace game
