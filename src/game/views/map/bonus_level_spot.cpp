/*
 * Decides once, in the constructor, whether an episode's bonus balloon is hidden, counts stars
 * under a hint, or can be tapped. A level that is reached and already active becomes playable at
 * once. One that is reached but not yet active keeps its hint for two seconds, then activate()
 * swaps the hint for the tap and sends UPDATE_TAMERS.
 */
#include "game/views/map/bonus_level_spot.h"

#include "game/dataBase/bonusLevel/bonus_level.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/game_notifications.h"
#include "game/views/mediators.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/texts.h"
#include "game/views/world/gestures.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using tarvex::Composition2D;

namespace {

constexpr double activationDelayMs = 2000;
constexpr double idleFps = 20;

}  // namespace

BonusLevelSpot::BonusLevelSpot(Composition2D& view, std::string episodeAlias, int stars)
    : view_(&view), episodeAlias_(std::move(episodeAlias)) {
    const auto& levels = proxy<BonusLevelProxy>();
    const BonusLevelData* level = levels.getBonusLevel(episodeAlias_);
    const bool offered = level && level->visibility == 1;
    view.setVisible(!levels.checkCompleted(episodeAlias_));
    view.child("stars").setVisible(offered);
    // Leaving here adds neither hint nor tap, so a later writeHint() finds no component and does
    // nothing.
    if (!offered || !view.visible()) return;

    levelAlias_ = level->aliasLvl;
    starsNeed_ = level->starsNeed;
    // Equality is enough: with 20 needed, 20 stars reach it and 19 do not.
    reached_ = stars >= starsNeed_;
    view.child<tarvex::Text2D>("stars.txt").setText(fractionText(stars, starsNeed_));
    view.child("stars.star").setVisible(!reached_);
    if (auto* idle = view.getExemplarByName<tarvex::IClip>("anim_idle")) playAt(*idle, idleFps);
    if (reached_ && levels.checkActive(episodeAlias_)) {
        makePlayable();
        return;
    }
    view.addComponent<HintComponent>();
    writeHint();
    if (reached_) platform::Timers::after(activationDelayMs, {this, &BonusLevelSpot::activate});
}

void BonusLevelSpot::writeHint() {
    // A playable balloon has no hint either, so a change of language passes it by.
    if (auto* hint = view_->getComponent<HintComponent>())
        hint->setText(reached_ ? localized("bonus_level_tooltip_active")
                               : localized("bonus_level_tooltip", {starsNeed_}));
}

void BonusLevelSpot::activate() {
    view_->removeComponent<HintComponent>();
    makePlayable();
    send(BonusLevelNotifications::UPDATE_TAMERS, episodeAlias_);
}

void BonusLevelSpot::makePlayable() {
    view_->child<Composition2D>("glory").gotoLabel("open");
    // Reads levelAlias_ when tapped, so the constructor must have filled it before the player can
    // tap.
    const auto prepare = [this] {
        send(GameNotifications::PREPARE_LEVEL,
             platform::make<PrepareLevelVO>(levelAlias_, PrepareLevelVO::Window::bonus));
    };
    view_->addComponent<TapComponent>(platform::Callback<>{this, prepare});
}

}  // namespace game
