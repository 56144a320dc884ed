#pragma once

#include <string_view>

namespace tarvex {
class Composition2D;
}

namespace game {

class FriendData;

/// What a tap on a friend's heart does: he is sent a life. Once it has gone, the frame's "farewell" plays; a
/// cancelled one changes nothing. The heart shows for as long as his permissions allow one.
void giveLife(FriendData& one, tarvex::Composition2D& frame, std::string_view heart);

}  // namespace game
