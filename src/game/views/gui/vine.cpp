/*
 * Throws paints at random short intervals once startThrowing has been called, and makes the raven
 * cover himself. A visible paint is one in use, so visibility alone tells which is free for the
 * next throw.
 */
#include "game/views/gui/vine.h"

#include <algorithm>

#include "game/sounds/sounds.h"
#include "game/views/gui/raven.h"
#include "game/views/stage.h"
#include "game/views/widgets/clips.h"
#include "platform/core/clock.h"

namespace game {

using tarvex::Composition2D;

VineTweenMediator::VineTweenMediator(Composition2D& vine, EnemyController& raven) : raven_(&raven) {
    for (const std::string colour : {"blue", "pink", "violet", "yellow", "green"}) {
        paints_.emplace_back(&vine.child<Composition2D>("throwingPaints." + colour));
        paints_.back()->setVisible(false);
    }
    everyFrame({this, &VineTweenMediator::update});
}

void VineTweenMediator::startThrowing() {
    throwing_ = true;
    countdown_ = 0;
    if (raven_) raven_->blockState();
}

void VineTweenMediator::update() {
    constexpr int longestPause = 20;
    // A countdown of 0 still skips one frame, so the draw of 0 to 19 below means 1 to 20 skipped
    // frames. If every paint is busy, it stays below zero and each frame tries again.
    if (!throwing_ || countdown_-- >= 0) return;
    const auto idle = std::ranges::find_if(paints_, [](const auto& paint) { return !paint->visible(); });
    if (idle == paints_.end()) return;

    Composition2D* paint = idle->get();
    playSound(Sounds::SOUND_HIT_COLOR);
    paint->setVisible(true);
    replay(*paint, {paint, [paint] { paint->setVisible(false); }});
    countdown_ = platform::Random::below(longestPause);
}

}  // namespace game
