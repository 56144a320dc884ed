#pragma once

#include "game/httpProtocol/local_state.h"

// Two devices may play on one account, and a push or its answer may be lost. So that nothing is lost or
// doubled, the device remembers with which goods each push went out. What it has gained or spent since the
// last one that arrived comes on top of what the server has.

namespace game {

/// What the player can gain or spend on either device. It stays the same while only time passes.
platform::Value goodsOf(LocalState state, TimeStamp now);

/// The number of the push that is about to leave: the former one's again if he has the same goods. To be
/// saved before it leaves.
TimeStamp notePush(LocalState& state, TimeStamp now);
/// The server has taken it: what went before is no longer in doubt.
void confirmPush(LocalState& state, TimeStamp number);

/// The goods of this device that those in a login answer already contain. Absent when nobody can tell: then
/// all that he has here stays.
platform::Value heardGoods(const platform::Value& login, const LocalState& state, TimeStamp now);
/// After a login the server's goods are what it knows, and no push is in doubt any more.
void noteHeard(const platform::Value& login, const platform::Value& heard, const LocalState& server,
               LocalState& state, TimeStamp now);

}  // namespace game
