#pragma once

#include "game/dataBase/friends/friends.h"
#include "game/views/windows/game_window.h"

namespace game {

/// Five nests for friends who do not play yet, and what the player gets for each who comes.
class InviteFriendMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "InviteFriendMediator";
    InviteFriendMediator();

    /// Closes, and opens the network's own dialog.
    void sendInviteForAll();

private:
    void fill() override;
    void fillSlot(tarvex::Composition2D& slot, FriendData* one);
    bool networkChooses() const;
};

}  // namespace game
