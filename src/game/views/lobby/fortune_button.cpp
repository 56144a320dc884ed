/*
 * Shows the button and starts its endless turning, if the wheel is enabled when the piece is made;
 * otherwise it stays hidden.
 */
#include "game/views/lobby/fortune_button.h"

#include <numbers>

#include "game/dataBase/fortune/fortune.h"
#include "game/proxies.h"
#include "game/views/windows/fortune/fortune_window.h"

namespace game {

FortuneButton::FortuneButton(LobbyGUI& gui) : LobbyPiece(gui) {
    if (!proxy<FortuneProxy>().isEnable()) return;
    show("btnFortune", true);
    onPress("btnFortune", {this, [] { openWindowIfOnline<FortuneMediator>(); }});
    turn();
}

void FortuneButton::turn() {
    auto& wheel = part<platform::DisplayObject>("btnFortune.fortuneWheel");
    // Two whole turns on top of the present angle, so the next tween takes over without a jump.
    platform::Tween::to(&wheel, 20, {{"rotation", wheel.rotation() + 4 * std::numbers::pi}},
                        platform::ease::linear)
        ->scenery()
        ->onComplete({this, &FortuneButton::turn});
}

}  // namespace game
