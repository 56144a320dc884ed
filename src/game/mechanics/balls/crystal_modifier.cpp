/*
 * Puts a crystal around a ball and gives the ball a new colour some time after each shot that
 * joins the grid, and once when the level is built. The listeners set a time or a flag;
 * updateBefore turns the time into the flag, each crystal reads it in updateComponent, and
 * updateAfter clears it, so one change reaches them all in the same frame. The crystal then blends
 * its views by itself and now and then shows a glint. When the ball goes, glass pieces fly.
 */
#include "game/mechanics/balls/crystal_modifier.h"

#include <cmath>
#include <numbers>

#include "game/mechanics/balls/pieces.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/brush.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Random;
using platform::Value;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::TransformComponent;

namespace {

constexpr int crystalIndex = SimpleBubbleProcess::INSIDE_INDEX + 1;
constexpr double morphStep = 0.04;  // a change takes 50 frames
constexpr int glassLooks = 6;

// Copies the ball's matrix on every call, which keeps the view on its ball. At an alpha of 0 the
// view is hidden altogether.
void show(platform::DisplayObject* view, const TransformComponent* transform, double alpha) {
    if (!view) return;
    view->setVisible(transform->visible && alpha > 0);
    view->setAlpha(alpha);
    view->setTransformationMatrix(transform->getMatrix());
}

}  // namespace

void CrystalModifierProcess::start() {
    switchTime_ = -1;
    switchEnable_ = false;
    game()->addListener(EngineEvents::BUILDING_COMPLETE, {this, [this] { switchEnable_ = true; }});
    game()->addListener(EngineEvents::GRID_ITEM_CONNECTED,
                        {this, [this](const Entity* bubble) {
                             if (!bubble->has<tarvex::BulletComponent>()) return;
                             // A further shot during the wait sets the time anew, so the two lead
                             // to a single change.
                             switchTime_ = now() + game()->config()["crystal"].integer("switchTimeout");
                         }});
}

bool CrystalModifierProcess::checkBubble(Entity* bubble) {
    if (hasModifier(bubble, BubbleModifier::CRYSTAL)) return true;
    // The reference keeps the component alive after its removal, since its keys are still needed
    // to take off the colour views.
    if (const tarvex::Ref<CrystalModifierComponent> crystal = bubble->get<CrystalModifierComponent>()) {
        bubble->remove<CrystalModifierComponent>();
        for (const std::string_view key :
             {GraphicsLinks::CRYSTAL_NEUTRAL, GraphicsLinks::CRYSTAL_IDLE_BLICK,
              std::string_view(crystal->currentKey_), std::string_view(crystal->nextKey_)}) {
            painter()->undress(bubble, key);
        }
    }
    return false;
}

CrystalModifierComponent* CrystalModifierProcess::onEntityConnected(Entity* bubble) {
    // The ball's plain look goes on every call, even for a known crystal, because the crystal
    // brings a coloured view of its own.
    game()->getProcess<SimpleBubbleProcess>()->undress(bubble);
    if (auto* known = bubble->get<CrystalModifierComponent>()) return known;
    // The component has to be there before any dress call, as the callback stores the view in it
    // and gives up without it.
    auto* crystal = bubble->add<CrystalModifierComponent>();
    crystal->idleTime_ = now() + static_cast<int>(drawn(game()->config()["crystal"]["idle"]["timeout"]));
    crystal->currentKey_ = dressColor(bubble, &CrystalModifierComponent::current_);
    dress(bubble, GraphicsLinks::CRYSTAL_NEUTRAL, &CrystalModifierComponent::neutral_, crystalIndex);
    dress(bubble, GraphicsLinks::CRYSTAL_IDLE_BLICK, &CrystalModifierComponent::blick_, crystalIndex + 1);
    handle(crystal, bubble);
    return crystal;
}

// The crystal shows its views itself, each as strong as the change wants it.
void CrystalModifierProcess::dress(Entity* bubble, std::string_view link, View place, int inside) {
    // The member pointer tells the callback which field gets the view. The key is copied into a
    // string of its own, because dressColor passes in a local one.
    wear(bubble, link,
         {this,
          [place, key = std::string(link)](Entity* dressed, platform::DisplayObject* view) {
              auto* crystal = dressed->get<CrystalModifierComponent>();
              if (!crystal) return;
              crystal->*place = view;
              view->setVisible(false);
              follow(dressed, key, false);
          }},
         inside);
}

// Returns the link as the key for undressing later, or an empty string if the ball has no proper
// colour; then no view is asked for.
std::string CrystalModifierProcess::dressColor(Entity* bubble, View place) {
    const std::string color =
        game()->colors()->getColorName(bubble->get<tarvex::BubbleVarsComponent>()->color);
    if (color.empty() || color == BubbleColor::UNDEFINED) return {};
    const std::string link = std::string(GraphicsLinks::CRYSTAL_COLOR) + color;
    dress(bubble, link, place, crystalIndex);
    return link;
}

void CrystalModifierProcess::updateBefore() {
    // Without a pending shot the flag is left alone, so the one set at the end of building lasts
    // until the crystals have seen it.
    if (switchTime_ != -1) switchEnable_ = now() > switchTime_;
}

void CrystalModifierProcess::updateAfter() {
    if (std::exchange(switchEnable_, false)) switchTime_ = -1;
}

void CrystalModifierProcess::updateComponent(Entity* bubble, CrystalModifierComponent* crystal) {
    // A crystal in the middle of a change sits this one out. The check for more than one colour is
    // what lets the loop in switchColor end.
    if (switchEnable_ && !crystal->switching_ && game()->colors()->count() > 1) switchColor(bubble, crystal);
    morph(bubble, crystal);
    glint(bubble->get<TransformComponent>(), crystal);
}

void CrystalModifierProcess::switchColor(Entity* bubble, CrystalModifierComponent* crystal) {
    auto* vars = bubble->get<tarvex::BubbleVarsComponent>();
    const auto* palette = game()->colors();
    const int former = vars->color;
    do {
        // The ball has its new colour from this moment, though the old one can be seen until the
        // middle of the change.
        vars->color = palette->getColorIndex(palette->getRandomColor());
    } while (vars->color == former);
    crystal->switching_ = true;
    crystal->morph_ = -1;
    crystal->nextKey_ = dressColor(bubble, &CrystalModifierComponent::next_);
}

// The old colour fades into a neutral crystal, and that into the new one.
void CrystalModifierProcess::morph(Entity* bubble, CrystalModifierComponent* crystal) {
    const auto* transform = bubble->get<TransformComponent>();
    if (crystal->switching_) {
        crystal->morph_ = std::min(1.0, crystal->morph_ + morphStep);
        // From -1, steps of 0.04 reach 0 after about 25 frames. There only the neutral crystal
        // shows, so the colour views can be swapped without a jump.
        if (crystal->morph_ >= 0 && crystal->next_) {
            if (!crystal->currentKey_.empty()) painter()->undress(bubble, crystal->currentKey_);
            crystal->current_ = std::exchange(crystal->next_, nullptr);
            crystal->currentKey_ = std::exchange(crystal->nextKey_, {});
        }
        crystal->switching_ = crystal->morph_ < 1;
    }
    // At -0.6 the old colour has an alpha of 0.6 and the neutral view 0.4; at 0.2 the new colour
    // has 0.2 and the neutral view 0.8. At rest morph_ is 1, which leaves the colour alone.
    show(crystal->neutral_.get(), transform, 1 - std::abs(crystal->morph_));
    show(crystal->current_.get(), transform, std::abs(crystal->morph_));
}

void CrystalModifierProcess::glint(const TransformComponent* transform,
                                   CrystalModifierComponent* crystal) const {
    if (!crystal->blick_ ||
        (crystal->blickTime_ == 0 && (crystal->switching_ || now() <= crystal->idleTime_)))
        return;
    const Value& idle = game()->config()["crystal"]["idle"];
    platform::DisplayObject& view = *crystal->blick_;
    if (crystal->blickTime_ == 0) {
        crystal->blickTime_ = now();
        crystal->blickScale_ = 0.7 + Random::unit() * 0.6;
        // The place is drawn once, at the start of a glint, and stays put until it ends.
        view.setPosition(transform->getPoint() +
                         platform::Point{drawn(idle["offset"]["x"]), drawn(idle["offset"]["y"])});
    }
    const double part = (now() - crystal->blickTime_) / std::max(1.0, idle.number("time"));
    // Runs from 1 down to 0 at half time and back to 1. At a quarter of the time it is 0.5, which
    // gives half the alpha and 0.35 off the scale. As blickScale_ is at least 0.7, the scale does
    // not fall below 0.
    const double waning = std::abs(2 * part - 1);
    // A colour change cuts a running glint short, and the next one then waits for a new timeout.
    view.setVisible(part < 1 && !crystal->switching_);
    if (!view.visible()) {
        crystal->blickTime_ = 0;
        crystal->idleTime_ = now() + static_cast<int>(drawn(idle["timeout"]));
        return;
    }
    view.setRotation(2 * std::numbers::pi * part);
    view.setScaleX(crystal->blickScale_ - 0.7 * waning);
    view.setScaleY(crystal->blickScale_ - 0.7 * waning);
    view.setAlpha(1 - waning);
}

void CrystalModifierProcess::onHandlingOver(Entity* bubble, CrystalModifierComponent*) {
    // Neither a reset nor the panda booster makes the crystal shatter.
    if (game()->isResetProcessing() || bubble->has<PandaBoosterComponent>()) return;
    playAlone(Sounds::SOUND_BOOSTER_CRYSTAL_HIT);
    game()->getProcess<PiecesProcess>()->scatter(
        game()->config()["crystal"]["pieces"], bubble->get<TransformComponent>()->getPoint(),
        GraphicsLinks::CRYSTAL_GLASS, glassLooks, Sounds::SOUND_BOOSTER_CRYSTAL_FALL1);
    burst(bubble, GraphicsLinks::BOOSTERS_EXPLOSION);
}

}  // namespace game
