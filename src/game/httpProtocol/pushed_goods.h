#pragma once

#include "game/httpProtocol/local_state.h"

// The pushes that this device remembers, each with the goods that he had here when it left. What has changed
// since the last one that arrived is all that the server has yet to hear; docs/devices.md tells the whole.

namespace game {

LocalState::Goods goodsOf(const LocalState& state);

/// The number of the push that is about to leave: the former one's again if he has the same goods. To be
/// saved before it leaves.
TimeStamp notePush(LocalState& state, TimeStamp now);
/// The server has taken it: what went before is no longer in doubt.
void confirmPush(LocalState& state, TimeStamp number);
/// The server has refused it, and no other has left with this number.
void forgetPush(LocalState& state, TimeStamp number);

/// The server has lost its memory, or has an older one back: it knows nothing of a push that had arrived.
bool hasForgotten(const platform::Value& login, const LocalState& state);
/// What he had here when the push left that the server has taken last, as its login answer tells. Nothing
/// where nobody can know.
std::optional<LocalState::Goods> heardGoods(const platform::Value& login, const LocalState& state,
                                            TimeStamp now);
/// At this login the server had these goods: no push is in doubt any more.
void settlePushes(LocalState& state, const platform::Value& login, const LocalState::Goods& servers);

}  // namespace game
