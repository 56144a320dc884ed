/*
 * Shows how far the player has come on the moon: markers that open a level, a treasure that stays
 * until its episode is won, and crows that bar a way. Each reads the levels' state when it is
 * built. Later changes reach the markers through cover(), uncover() and refreshLevelTouchable(),
 * and the crows through refresh(), which ends in hide() once the way is open.
 */
#include "game/views/moon/moon_markers.h"

#include <utility>

#include "game/dataBase/common/user_control.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/moon/moon_proxy.h"
#include "game/dataBase/moon/moon_unlock.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "game/views/dialogs/story_dialog.h"
#include "game/views/mediators.h"
#include "game/views/windows/moon/unlock_moon_window.h"
#include "game/views/world/level_marker.h"

namespace game {

using platform::TouchPhase;
using platform::Tween;
using tarvex::Composition2D;

namespace {

constexpr double crowFadeSeconds = 2, crowRisesBy = 150;

/// Null for a level that waits for none.
const LevelData* earthLevelBefore(const LevelData& moonLevel) {
    const RelationData* relation = moon().getRelation(moonLevel.alias());
    return relation ? relation->worldLevel.get() : nullptr;
}

// Null counts as available, so a level that waits for none on earth is not held back.
bool isAvailable(const LevelData* level) { return !level || level->state() != LevelState::NOT_AVAILABLE; }

}  // namespace

// ---- A level ----

MoonLevelMarker::MoonLevelMarker(Composition2D& view, LevelData& level) : view_(&view), level_(&level) {
    const bool open = isAvailable(&level) && isAvailable(earthLevelBefore(level));
    dressMarker(view, level, !open);
    view.addEventListener(platform::Event::touched, {this, &MoonLevelMarker::onTouch});
    view.addComponent<TapComponent>(platform::Callback<>{this, &MoonLevelMarker::choose});
    view.setTouchable(open);
}

// In the space of the parent's parent, so that markers of different episodes can be compared. A
// scale of the parent is not reckoned with.
platform::Point MoonLevelMarker::position() const { return view_->parent()->position() + view_->position(); }

void MoonLevelMarker::refreshLevelTouchable() { view_->setTouchable(isAvailable(level_.get())); }

// Changes the looks alone; whether it can be tapped stays as it was until uncover().
void MoonLevelMarker::cover() { dressMarker(*view_, *level_, true); }

void MoonLevelMarker::uncover(double fps) {
    uncoverMarker(*view_, fps, {});
    refreshLevelTouchable();
}

void MoonLevelMarker::onTouch(const platform::Event& event) {
    const platform::Touch* const touch = event.touch(*view_);
    const bool drags = touch && finger_.isDrag(*touch);
    // A slight move leaves the light as it is. A drag, the end of the touch or its absence goes on
    // and puts it out, since only a beginning touch counts as pressed.
    if (touch && touch->phase == TouchPhase::moved && !drags) return;
    const bool pressed = touch && touch->phase == TouchPhase::began && CommonProxy::userControlEnable();
    view_->child("light").setVisible(pressed);
    if (pressed) playSound(Sounds::SOUND_MAP_BUTTON_HOVER);
}

void MoonLevelMarker::choose() {
    if (auto* scene = mediator<DialogMediator>()) scene->close();
    send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>(level_->alias()));
}

// ---- The treasure ----

MoonTreasureController::MoonTreasureController(Composition2D& view, const EpisodeData& episode)
    : view_(&view) {
    view.setVisible(episode.lastLevel() && !episode.lastLevel()->isPassed());
    // Must come before writeHint(), which uses the component untested.
    view.addComponent<HintComponent>();
    writeHint();
}

void MoonTreasureController::writeHint() {
    view_->getComponent<HintComponent>()->setText(localized("reward_on_moon_tooltip"));
}

// ---- The crows ----

/// A way that has opened since he was last here is cleared before his eyes.
LockCrowOnMoon::LockCrowOnMoon(Composition2D& view, LevelData& moonLevel) : view_(&view), level_(&moonLevel) {
    const LevelData* const hero = moon().getLevelByAlias(proxy<MoonMediatorProxy>().heroLevelPosition);
    // Gone from the start only if the hero already stands on this level or beyond. With the way
    // open to level 5 and the hero still on 4, the crows are shown, and refresh() below sends them
    // off. A missing hero level counts as beyond.
    gone_ = letsPass() && (!hero || hero->order() >= moonLevel.order());
    view.setVisible(!gone_);
    view.child("crow_1").setVisible(false);  // it has left as soon as a friend had helped
    refresh();
}

bool LockCrowOnMoon::isReached() const { return level_->prev() && level_->prev()->isPassed(); }

// Concerns only the first level of the episode that the current lock names.
bool LockCrowOnMoon::waitsForHelp() const {
    const auto& locks = proxy<MoonUnlockProxy>();
    return level_->isFirst() && !locks.isSecondTaskComplete() && locks.currentLock() &&
           locks.currentLock()->episodeAlias == level_->episode()->alias();
}

bool LockCrowOnMoon::letsPass() const {
    return isReached() && !waitsForHelp() && moon().conformityByWorld(level_->alias());
}

void LockCrowOnMoon::refresh() {
    if (gone_) return;
    if (letsPass()) return hide();
    // Before the level is reached, this crow stands only at the first of an episode; afterwards,
    // only while help is awaited.
    view_->child("crow_1").setVisible(isReached() ? waitsForHelp() : level_->isFirst());
    if (!isReached()) return;
    const LevelData* const onEarth = earthLevelBefore(*level_);
    // If the level on earth has order 40, this crow stays while the player has reached 39 and goes
    // at 40.
    view_->child("crow_0").setVisible(onEarth && reachedLevelOrder() < onEarth->order());
    // refresh() may run often, but one tap must open one window.
    if (!view_->hasComponent<TapComponent>())
        view_->addComponent<TapComponent>(
            platform::Callback<>{this, [] { openWindow<UnlockMoonLevelMediator>(); }});
}

void LockCrowOnMoon::hide() {
    // Set before the fade begins: a second call cannot lift the crows by another 150, and
    // refresh() no longer touches them.
    if (std::exchange(gone_, true)) return;
    view_->setTouchable(false);
    for (const char* name : {"crow_0", "crow_1"}) {
        auto& crow = view_->child<Composition2D>(name);
        crow.gotoLabel("move");
        Tween::to(&crow, crowFadeSeconds, {{"y", crow.y() - crowRisesBy}}, platform::ease::quadInOut);
    }
    Tween::to(view_.get(), crowFadeSeconds, {{"alpha", 0}}, platform::ease::quadInOut)
        ->onComplete({this, [this] { view_->setVisible(false); }});
}

}  // namespace game
