/*
 * Builds the interface of a level and links its panels to the notifications of the game. build()
 * creates the parts from the loaded layout, blocks the controls and only then starts to listen, as
 * the handlers use those parts. The screen stays hidden until SHOW_CONTENT, and the controls stay
 * blocked until the first introduction ends. After that, notifications drive it: they refresh or
 * unveil boosters, block the controls and play the big texts, whose end is reported back to the
 * level.
 */
#include "game/views/gui/in_game_gui.h"

#include "game/controller/level/start_level.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/game_notifications.h"
#include "game/mechanics/counters.h"
#include "game/mechanics/names.h"
#include "game/screens.h"
#include "game/views/gui/booster_panel.h"
#include "game/views/gui/counter_panels.h"
#include "game/views/gui/out_of_bubbles_offer.h"
#include "game/views/gui/raven.h"
#include "game/views/gui/vine.h"
#include "game/views/mediators.h"
#include "game/views/stage.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/picture.h"
#include "game/views/windows/level/quit_window.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::make;
using platform::Ref;
using platform::Value;
using tarvex::Composition2D;
using tarvex::Render;
using tarvex::Result;
using Names = InGameNotifications;

namespace {

constexpr std::string_view introductionEnds[]{GameNotifications::POPUP_CLOSED,
                                              GameNotifications::TUTORIAL_CLOSED};

/// A clip that shows one other at a time, turned to one of its labels.
Composition2D& shownAt(Composition2D& choice, std::string_view label) {
    // The label has to be set first, since the child at index 0 is the one that belongs to the
    // frame now shown.
    choice.gotoLabel(label);
    return dynamic_cast<Composition2D&>(*choice.getChildAt(0));
}

}  // namespace

InGameGUI::InGameGUI(Ref<tarvex::Progress> ready)
    : ready_(std::move(ready)), screen_(make<tarvex::Sprite2D>()) {}
InGameGUI::~InGameGUI() = default;

// ---- Building ----

void InGameGUI::onRegister() {
    Render::getView("compositions/windows/interface_ingame.json", {this, &InGameGUI::build});
}

void InGameGUI::build(const Result& result) {
    layout_ = viewFrom<Composition2D>(result);
    // If the layout could not be loaded, an empty composition takes its place, so layout_ is not
    // null from here on.
    if (!layout_) layout_ = make<Composition2D>();
    screen_->addChild(layout_);
    screen_->setVisible(false);
    bringToLife(*layout_);
    chooseTouchableParts();
    buildPanels();
    buildRaven();
    layout_->child("textsBig").setVisible(false);
    // Comes after buildPanels(), because it reaches the booster panels, the exit button and the
    // offer.
    setBlocked(true);
    listen();

    showOnStage(screen_, NAME, tarvex::GameLayer::MAIN_3);
    StartLevelCommand::reportReady(StartLevelCommand::IN_GAME_RESOURCES[0]);
    std::exchange(ready_, nullptr)->finishProcess();
}

/// The panels stop a finger; through all else it aims, also at the raven's branch. Buttons see to themselves.
void InGameGUI::chooseTouchableParts() {
    layout_->forEachExemplar([](platform::DisplayObject& part) { part.setTouchable(false); });
    // The "С" of "С2" is Cyrillic.
    for (const char* panel : {"goalsPanel", "С2", "topDesign", "topDesign2", "botDesign2"})
        layout_->child(panel).setTouchable(true);
}

void InGameGUI::buildPanels() {
    score_ = make<ScorePanel>(*layout_, *screen_);
    goals_ = make<GoalsPanel>(layout_->child<Composition2D>("goalsPanel"));
    offer_ = make<OutOfBubblesOffer>(layout_->child<Composition2D>("outOfBubblesPopUp"));
    makeButton(layout_->child("btnExit"), {this, &InGameGUI::askToLeave});
    // The boards are named from "booster1" on, and the list's order decides which booster gets
    // which. The first missing board ends the loop, so further boosters get no button.
    for (const Ref<BoosterItem>& booster : model().get<BoostersProxy>()->generateItemsList()) {
        auto* board =
            layout_->getExemplarByName<Composition2D>("booster" + std::to_string(boosters_.size() + 1));
        if (!board) break;
        boosters_.push_back(make<BoosterPanel>(*board, booster, *screen_));
    }
}

void InGameGUI::buildRaven() {
    auto& vine = layout_->child<Composition2D>("raven_lianas");
    showAirMasks(vine, model().get<CurrentLevelProxy>()->isMoonLevel());
    auto& speech = layout_->child<Composition2D>("enemyTooltip");
    raven_ = make<EnemyController>(vine.child<Composition2D>("raven"), speech);
    // The vine is given the raven by reference, so the raven has to be made first.
    vine_ = make<VineTweenMediator>(vine, *raven_);
}

void InGameGUI::listen() {
    addNotificationListener(GameNotifications::GAME_ROOM_COMPLETE, {this, &InGameGUI::showLevel});
    addNotificationListener(Names::SHOW_CONTENT, {this, &InGameGUI::showAll});
    // The goal banner sends POPUP_CLOSED from its dispose(), which makes its removal one of the
    // two ways to free the controls.
    for (const auto name : introductionEnds)
        addNotificationListener(name, {this, &InGameGUI::onIntroductionOver});
    addNotificationListener(Names::BLOCK_CONTROL, {this, [this] { setBlocked(true); }});
    addNotificationListener(Names::UNBLOCK_CONTROL, {this, [this] { setBlocked(false); }});
    addNotificationListener(Names::SESSION_CONTINUE, {offer_.get(), &OutOfBubblesOffer::close});

    addNotificationListener(Names::SHOW_NEW_BOOSTERS, {this, &InGameGUI::showNewBoosters});
    for (const auto name :
         {GameNotifications::DATA_UPDATED, Names::ACTIVATED_BULLET_BOOSTER, Names::PANDA_BOOSTER_USED})
        addNotificationListener(name, {this, &InGameGUI::refreshBoosters});

    addNotificationListener(Names::SHOW_BIG_TEXT, {this, &InGameGUI::showBigText});
    addNotificationListener(Names::HAPPY_ENEMY, {this, &InGameGUI::onHappyEnemy});
    // The "out of bubbles" text is sent with a delay by onHappyEnemy(); reaching the goal in the
    // meantime calls it off.
    addNotificationListener(Names::GOAL_REACHED, {this, [this] { platform::Timers::cancel(gloatingOver_); }});
    addNotificationListener(Names::START_FOUNTAIN, {raven_.get(), &EnemyController::blockTips});
    addNotificationListener(Names::GAME_WIN, {raven_.get(), &EnemyController::playSorrow});
}

void InGameGUI::dispose() {
    // The list is emptied before the panels are disposed of, so a refresh that came during the
    // loop would find none of them.
    for (const auto& booster : std::exchange(boosters_, {})) booster->dispose();
    for (platform::Object* part : std::initializer_list<platform::Object*>{
             score_.get(), goals_.get(), offer_.get(), vine_.get(), raven_.get()}) {
        // The parts are null if the mediator is removed before the layout has arrived.
        if (part) part->dispose();
    }
    takeOffStage(NAME);
    Mediator::dispose();
}

Ref<ViewGUIUnit> InGameGUI::addGraphics(const std::string& linkage) {
    const auto unit = make<ViewGUIUnit>();
    screen_->addChild(unit);
    const auto fill = [its = unit.get()](const Result& result) {
        if (const auto picture = viewFrom(result)) its->addView(picture);
    };
    // The unit is returned empty at once and gets its picture when the view has loaded; if that
    // fails it stays empty.
    Render::getView(linkage, {unit.get(), fill});
    return unit;
}

// ---- The course of a level ----

void InGameGUI::showLevel() {
    GameRoomProxy& counters = *model().get<GameRoomProxy>();
    score_->follow(counters);
    goals_->follow(counters);
    const platform::Point icon = goals_->iconGlobalPosition();
    // The icon's place on the stage is written to the level's configuration after follow(), which
    // has turned the panel to the frame of its mode.
    counters.writeToConfig(GameRoomProxy::GOAL_PANEL_ICON_POSITION,
                           Value::object({{"x", icon.x}, {"y", icon.y}}));
}

void InGameGUI::showAll() {
    screen_->setVisible(true);
    offer_->refreshListeners();
    raven_->onEnemyReady();
}

/// Only the first counts: a tutorial that closes later must not wake a level that has ended.
void InGameGUI::onIntroductionOver() {
    for (const auto name : introductionEnds)
        removeNotificationListener(name, {this, &InGameGUI::onIntroductionOver});
    setBlocked(false);
}

void InGameGUI::setBlocked(bool blocked) {
    for (const auto& booster : boosters_) blocked ? booster->deactivate() : booster->activate();
    layout_->child("btnExit").setTouchable(!blocked);
    // Blocking also closes the offer, but unblocking does not open it again.
    if (blocked) offer_->close();
}

void InGameGUI::askToLeave() {
    // With no shot left, the exit button does nothing.
    if (model().get<GameRoomProxy>()->ballsInCannon().current() > 0) openWindow<LevelQuitMediator>();
}

void InGameGUI::refreshBoosters() {
    for (const auto& booster : boosters_) booster->updateInfo();
}

void InGameGUI::showNewBoosters() {
    bool any = false;
    // The |= calls unveilIfNew() on every panel, also after one has returned true; the panels with
    // nothing to unveil use the call to refresh themselves.
    for (const auto& booster : boosters_) any |= booster->unveilIfNew();
    // A panel that unveils sends this itself when its clip has ended. With none to do so, it has
    // to be sent here, or whoever waits for it would get no answer.
    if (!any) send(Names::BOOSTER_SHOW_COMPLETE);
}

// ---- The big texts ----

/// A new text takes the place of one that is still being read; only the last one tells its end.
void InGameGUI::showBigText(const Notification& notification) {
    constexpr int fps = 40;
    auto* texts = layout_->getExemplarByName<Composition2D>("textsBig");
    const std::string name = notification.value().asText();
    if (name.empty()) return;
    // The earlier text is stopped so that its end does not hide the new one or report completion
    // too soon.
    if (exclamation_) exclamation_->stop();
    if (!texts || !texts->hasLabel(name)) return onBigTextOver();  // the level waits for it
    if (name == BigText::YOU_DID_IT) vine_->startThrowing();
    if (name == BigText::LEVEL_COMPLETE) vine_->throwingComplete();

    const bool russian = model().get<tarvex::LocalizationProxy>()->language() == "ru";
    // Two choices lie inside each other: the outer clip is turned to the text's name, and the clip
    // it shows to the language. Any language but Russian gets the English one.
    Composition2D& moment = shownAt(shownAt(*texts, name), russian ? "ru" : "en");
    exclamation_ = &moment;
    texts->setVisible(true);
    moment.child<tarvex::Text2D>("word").setText(localized("moment_" + name));
    playOnce(moment, fps, {this, &InGameGUI::onBigTextOver});
}

void InGameGUI::onBigTextOver() {
    if (auto* texts = layout_->getExemplarByName("textsBig")) texts->setVisible(false);
    send(Names::EXCLAMATION_COMPLETE);
}

void InGameGUI::onHappyEnemy(const Notification& notification) {
    constexpr double gloating = 500;
    raven_->playHappy();
    if (notification.type() == BigText::DONT_SHOW_EXCLAMATION) return;
    // The timer is kept so that GOAL_REACHED can cancel it within the 500 ms.
    gloatingOver_ = platform::Timers::after(
        gloating, {this, [this] { send(Names::SHOW_BIG_TEXT, BigText::OUT_OF_BUBBLES); }});
}

}  // namespace game
