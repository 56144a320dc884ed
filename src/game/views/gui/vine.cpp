#include "game/views/gui/vine.h"

#include <algorithm>

#include "game/sounds/sounds.h"
#include "game/views/gui/raven.h"
#include "platform/core/clock.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/common/tickers_mediator.h"

namespace game {

using tarvex::Composition2D;

VineTweenMediator::VineTweenMediator(Composition2D& vine, EnemyController& raven) : raven_(&raven) {
    for (const std::string colour : {"blue", "pink", "violet", "yellow", "green"}) {
        paints_.emplace_back(&vine.child<Composition2D>("throwingPaints." + colour));
        paints_.back()->setVisible(false);
    }
    platform::Facade::instance().view.get<tarvex::TickersMediator>()->subscribe(
        {this, &VineTweenMediator::update});
}

void VineTweenMediator::startThrowing() {
    throwing_ = true;
    countdown_ = 0;
    if (raven_) raven_->blockState();
}

void VineTweenMediator::update() {
    constexpr int longestPause = 20;
    if (!throwing_ || countdown_-- >= 0) return;
    const auto idle = std::ranges::find_if(paints_, [](const auto& paint) { return !paint->visible(); });
    if (idle == paints_.end()) return;

    Composition2D* paint = idle->get();
    tarvex::Audio::play(Sounds::SOUND_HIT_COLOR, false, tarvex::AudioGroup::SOUND);
    paint->setVisible(true);
    paint->goTo(0);
    paint->playToEnd({paint, [paint] { paint->setVisible(false); }});
    countdown_ = platform::Random::below(longestPause);
}

}  // namespace game
