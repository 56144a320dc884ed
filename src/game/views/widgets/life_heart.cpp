/*
 * Sends one friend a life, or opens the window about the missing connection when friends cannot be
 * reached.
 */
#include "game/views/widgets/life_heart.h"

#include "game/httpProtocol/connection.h"
#include "game/screens.h"
#include "game/social/reach_friends.h"
#include "game/sounds/sounds.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

void giveLife(FriendData& one, tarvex::Composition2D& frame, std::string_view heart) {
    if (!canReachFriends()) return screens::openNoInternet();
    platform::DisplayObject& button = frame.child(heart);
    // Blocked until the answer comes, so that a second tap cannot send another life; `onSent`
    // unblocks it even when nobody was reached.
    button.setTouchable(false);
    const auto onSent = [&frame, &button](const std::vector<std::string>& reached) {
        button.setTouchable(true);
        if (reached.empty()) return;
        frame.child<tarvex::Composition2D>("farewell").playToEnd();
        playSound(Sounds::SOUND_INGAME_BOOSTERTAKE);
    };
    sendLife({&one}, {&frame, onSent});
}

}  // namespace game
