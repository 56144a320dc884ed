#include "game/views/lobby/fortune_button.h"

#include <numbers>

#include "game/dataBase/fortune/fortune.h"
#include "game/httpProtocol/connection.h"
#include "game/screens.h"
#include "game/views/windows/fortune/fortune_window.h"

namespace game {

FortuneButton::FortuneButton(LobbyGUI& gui) : LobbyPiece(gui) {
    if (!data<FortuneProxy>().isEnable()) return;
    show("btnFortune", true);
    onPress("btnFortune", {this, &FortuneButton::open});
    turn();
}

void FortuneButton::turn() {
    auto& wheel = part<platform::DisplayObject>("btnFortune.fortuneWheel");
    platform::Tween::to(&wheel, 20, {{"rotation", wheel.rotation() + 4 * std::numbers::pi}},
                        platform::ease::linear)
        ->onComplete({this, &FortuneButton::turn});
}

void FortuneButton::open() {
    if (!ConnectionObserver::isOnline()) return screens::openNoInternet();
    openWindow<FortuneMediator>();
}

}  // namespace game
