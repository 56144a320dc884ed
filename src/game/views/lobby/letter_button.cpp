/*
 * Counts the readable messages at each refresh, hides the button when there are none, and caps the
 * number.
 */
#include "game/views/lobby/letter_button.h"

#include "game/game_notifications.h"
#include "game/views/mediators.h"
#include "game/views/windows/messages/messages_window.h"

namespace game {

LetterButton::LetterButton(LobbyGUI& gui) : LobbyPiece(gui) {
    onPress("letter", {this, [] { openWindowIfOnline<MessagesMediator>(); }});
    // Rewards for invitations come and go by a transfer alone.
    listen(GameNotifications::DATA_TRANSFER, {this, &LetterButton::refresh});
}

void LetterButton::refresh() {
    constexpr std::size_t most = 99;
    const std::size_t count = proxy<MessagesProxy>().generateReadableList().size();
    show("letter", count > 0);
    // 7 messages show as 7, 250 as 99, so the text keeps to two digits.
    setText("letter.txtNumLetter", std::to_string(std::min(count, most)));
}

}  // namespace game
