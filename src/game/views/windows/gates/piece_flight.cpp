/*
 * Carries a won piece from its place on the stage to the puzzle button of the lobby. The steps
 * hand over to one another: onRegister puts up a screen and lifts the piece, fly sends it to the
 * button, arrive removes it, and fade waits for the last particles before it closes the screen and
 * deletes the mediator. The trail is loaded alongside, so the later steps also work without one.
 */
#include "game/views/windows/gates/piece_flight.h"

#include <numbers>

#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/sounds/sounds.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/stage.h"
#include "game/views/widgets/picture.h"
#include "game/views/windows/gates/puzzle_window.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/definitions.h"

namespace game {

using platform::make;
using platform::Tween;
using std::numbers::pi;

namespace {

constexpr const char* trailLink = "particles/puzzle/particle.pex";
constexpr double liftHeight = 100, liftSeconds = 0.5, flightSeconds = 0.6;

}  // namespace

void PuzzleRelocationMediator::onRegister() {
    ceremony_ = ceremonies().hold();
    screen_ = make<tarvex::Sprite2D>();
    screen_->setTouchable(false);
    screen_->addChild(piece_);
    showOnStage(screen_, NAME, tarvex::GameLayer::OVER_FRONT);
    const auto keepTrail = [this](const tarvex::Result& result) {
        trail_ = viewFrom<tarvex::Particle2D>(result);
    };
    // Requested while the piece is still rising. A trail that comes after fly has looked for it is
    // not added to the screen, and the piece then flies without one.
    tarvex::Render::getView(trailLink, {this, keepTrail});
    Tween::to(piece_.get(), liftSeconds,
              {{"y", piece_->y() - liftHeight}, {"scale", 1.6}, {"rotation", -0.1 * pi}},
              platform::ease::backOut)
        ->onComplete({this, &PuzzleRelocationMediator::fly});
}

void PuzzleRelocationMediator::fly() {
    const LobbyGUI* const gui = view().get<LobbyGUI>();
    if (!gui) return arrive();  // he has gone into a level, over which the piece must not hang
    if (!gui->ready()) {
        // Asks again a millisecond later, because the button's place is read only from a lobby
        // that is ready.
        platform::Timers::after(1, {this, &PuzzleRelocationMediator::fly});
        return;
    }
    if (trail_) {
        // At index 0 the trail lies behind the piece. Its emitter is moved to the piece before the
        // start, so that no particle appears elsewhere.
        screen_->addChildAt(trail_, 0);
        moveTrail();
        trail_->start();
    }
    const platform::Point button = gui->getPuzzleButtonGlobalPoint();
    // From the tilt of -0.1 pi that the lift left, this makes a little more than two full turns.
    Tween::to(piece_.get(), flightSeconds,
              {{"x", button.x}, {"y", button.y}, {"scale", 0.5}, {"rotation", 4 * pi}},
              platform::ease::quadIn)
        ->onUpdate({this, &PuzzleRelocationMediator::moveTrail})
        ->onComplete({this, &PuzzleRelocationMediator::arrive});
}

void PuzzleRelocationMediator::moveTrail() {
    if (!trail_) return;
    trail_->setEmitterX(piece_->x());
    trail_->setEmitterY(piece_->y());
}

void PuzzleRelocationMediator::arrive() {
    if (trail_) trail_->stop();
    piece_->removeFromParent(true);
    playSound(Sounds::SOUND_MAP_PUZZLE_ADD);
    platform::Timers::every(1, {this, &PuzzleRelocationMediator::fade});
}

void PuzzleRelocationMediator::fade() {
    if (trail_ && trail_->numParticles() > 0) return;
    closeScreen();
    // Where the tutorial shows the way to the planet, the player goes there himself, and no window completes
    // the passage.
    if (reachedLevelOrder() == TutorialProxy::levelOrderOf(TutorialStep::GO_TO_WORLD_MAP))
        completeEpisodePassage(false);
    // Comes last, as it deletes the mediator whose members the lines above still use.
    view().del<PuzzleRelocationMediator>();
}

void PuzzleRelocationMediator::closeScreen() {
    // Both fade and dispose come here; the exchange lets only the first call take the screen off
    // the stage.
    if (std::exchange(screen_, nullptr)) takeOffStage(NAME);
}

void PuzzleRelocationMediator::dispose() {
    closeScreen();
    Mediator::dispose();
}

}  // namespace game
