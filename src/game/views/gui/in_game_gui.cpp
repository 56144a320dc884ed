#include "game/views/gui/in_game_gui.h"

#include <algorithm>
#include <array>

#include "game/controller/level/start_level.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/game_notifications.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/boosters.h"
#include "game/mechanics/game_room.h"
#include "game/screens.h"
#include "game/sounds/sounds.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/reward_row.h"
#include "game/views/windows/level/quit_window.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/utils/components/button_component.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Ref;
using platform::Timers;
using tarvex::Audio;
using tarvex::AudioGroup;
using tarvex::ButtonComponent;
using tarvex::Composition2D;
using tarvex::LayersNotifications;
using tarvex::LocalizationProxy;
using tarvex::Render;
using tarvex::Result;
using tarvex::StringUtility;
using tarvex::Text2D;
using Names = InGameNotifications;

namespace {

constexpr double outOfBallsDelay = 2000;
constexpr double tipSeconds = 3;
constexpr int moodFps = 31;
constexpr int bigTextFps = 40;

void playSound(std::string_view sound) { Audio::play(sound, false, AudioGroup::SOUND); }

void playStar(Composition2D& star, int number) {
    constexpr std::array sounds{Sounds::SOUND_INGAME_APPBRONZE, Sounds::SOUND_INGAME_APPSILVER,
                                Sounds::SOUND_INGAME_APPGOLD};
    star.setVisible(true);
    star.goTo(0);
    star.playToEnd();
    playSound(sounds.at(static_cast<std::size_t>(number) - 1));
}

BoosterItems helpers() {
    return platform::Facade::instance().model.get<BoostersProxy>()->generateItemsList(
        [](const BoosterItem& booster) { return !booster.isChosenBeforeLevel(); });
}

std::string boardOf(std::size_t helper) { return "booster" + std::to_string(helper + 1); }

}  // namespace

// ---- The panels ----

void InGameGUI::onRegister() {
    Render::getView("compositions/windows/interface_ingame.json", {this, &InGameGUI::build});
}

void InGameGUI::build(const Result& result) {
    auto* blueprint = result.data().object<tarvex::ViewDefinition>();
    panels_ = blueprint ? blueprint->getNew<Composition2D>() : platform::make<Composition2D>();
    screen_->addChild(panels_);
    bringToLife(*panels_);
    showAirMasks(*panels_, model().get<CurrentLevelProxy>()->isMoonLevel());
    for (const char* later : {"enemyTooltip", "outOfBubblesPopUp", "raven_lianas.throwingPaints", "textsBig"})
        panels_->child(later).setVisible(false);
    for (const char* shown : {"raven_lianas", "enemyTooltip", "textsBig"})
        panels_->child(shown).setTouchable(false);
    setMood("idle");
    placeHelpers();
    makeButton(panels_->child("btnExit"), {this, [this] {
                                               if (!blocked_ && counters().ballsInCannon().current() > 0)
                                                   openWindow<LevelQuitMediator>();
                                           }});

    GameRoomProxy& counters = this->counters();
    counters.score().addChangeListener({this, &InGameGUI::onScore});
    counters.goalProgress().addChangeListener({this, &InGameGUI::onGoal});
    counters.ballsInCannon().addChangeListener({this, &InGameGUI::onBalls});
    addNotificationListener(GameNotifications::GAME_ROOM_COMPLETE, {this, &InGameGUI::showLevel});
    addNotificationListener(GameNotifications::POPUP_CLOSED, {this, &InGameGUI::refreshHelpers});
    addNotificationListener(GameNotifications::DATA_UPDATED, {this, &InGameGUI::refreshHelpers});
    addNotificationListener(Names::BLOCK_CONTROL, {this, [this] { setBlocked(true); }});
    addNotificationListener(Names::UNBLOCK_CONTROL, {this, [this] { setBlocked(false); }});
    addNotificationListener(Names::SHOW_BIG_TEXT, {this, &InGameGUI::showBigText});
    addNotificationListener(Names::HAPPY_ENEMY, {this, &InGameGUI::onHappyEnemy});
    addNotificationListener(Names::GAME_FAIL, {this, [this] { setMood("happy"); }});
    addNotificationListener(Names::GAME_WIN, {this, [this] { setMood("sorrow"); }});
    addNotificationListener(Names::SHOW_NEW_BOOSTERS, {this, &InGameGUI::onPlayBegins});
    send(LayersNotifications::OPEN_LAYER,
         platform::make<tarvex::OpenLayerVO>(screen_, std::string(NAME), tarvex::GameLayer::MAIN_3));
    StartLevelCommand::reportReady(StartLevelCommand::IN_GAME_RESOURCES[0]);
    std::exchange(ready_, nullptr)->finishProcess();
}

void InGameGUI::onPlayBegins() {
    constexpr std::array greetings{"raven_tip2", "raven_tip1", "raven_tip6"};
    const int level = std::max(1, model().get<CurrentLevelProxy>()->order());
    say(greetings.at(static_cast<std::size_t>(level - 1) % greetings.size()));
    send(Names::BOOSTER_SHOW_COMPLETE);
}

void InGameGUI::dispose() {
    send(LayersNotifications::CLOSE_SCREEN,
         platform::make<tarvex::CloseLayerWithNameVO>(std::string(NAME), true));
    Mediator::dispose();
}

void InGameGUI::showLevel() {
    struct Goal {
        std::string_view mode, label;
    };
    constexpr std::array<Goal, 4> goals{
        {{"classic", "clearTop"}, {"wheel", "key"}, {"save", "chicks"}, {"hit", "boss"}}};
    auto& panel = panels_->child<Composition2D>("goalsPanel");
    auto& icon = panel.child<Composition2D>("icon");
    for (const Goal& goal : goals) {
        if (goal.mode == counters().mode) panel.gotoLabel(goal.label);
    }
    icon.goTo(panel.currentFrame());
    counters().goalPanelIconPosition = icon.localToGlobal({0, 0});
    onScore(counters().score());
    onGoal(counters().goalProgress());
    onBalls(counters().ballsInCannon());
}

void InGameGUI::onScore(const Count& score) {
    panels_->child<Text2D>("scoreTxt").setText(StringUtility::formatNumber(std::max(0, score.current())));
    fillBar(score.current());
    const int stars = counters().stars();
    auto& row = panels_->child<Composition2D>("cmpStars");
    if (stars != stars_) row.goTo(stars);
    for (; stars_ < stars; ++stars_) {
        playStar(row.child<Composition2D>("star" + std::to_string(stars_ + 1)), stars_ + 1);
    }
    stars_ = stars;
}

/// Each star has its place in the groove, however far apart the points for them are.
void InGameGUI::fillBar(int score) {
    constexpr std::array ends{32.0, 94.0, 156.0, 188.0};
    constexpr double least = 24;
    const GameRoomProxy& level = counters();
    const std::array<int, 4> goals{level.bronzeScoreGoal, level.silverScoreGoal, level.goldScoreGoal,
                                   level.goldScoreGoal + level.goldScoreGoal / 4};
    double width = 0;
    double from = 0;
    for (std::size_t i = 0; i < goals.size(); ++i) {
        const double part = goals[i] > from ? std::clamp((score - from) / (goals[i] - from), 0.0, 1.0) : 1;
        const double begin = i == 0 ? 0 : ends[i - 1];
        width += part * (ends[i] - begin);
        from = goals[i];
    }
    auto& fill = panels_->child("scoreFill");
    fill.setVisible(score > 0);
    fill.setWidth(std::max(least, width));
}

void InGameGUI::onGoal(const Count&) {
    const int goal = counters().goal;
    panels_->child<Text2D>("goalsPanel.txtGoalProgress")
        .setText(
            StringUtility::format("{0}/{1}", std::clamp(counters().goalProgress().current(), 0, goal), goal));
}

void InGameGUI::onBalls(const Count& balls) {
    if (!blocked_ && balls.first() - balls.current() > 3) {  // and not those of the feast
        if (balls.current() == 10) say("raven_tip3");
        if (balls.current() == 5) say("raven_tip4");
    }
    const int alarm = model().get<CurrentLevelProxy>()->alarmingNumber();
    if (auto* room = view().get<GameRoomMediator>(); room && room->active()) {
        room->game()->dispatch(balls.current() <= alarm ? MechanicsEvents::ALARM_AMMO_START
                                                        : MechanicsEvents::ALARM_AMMO_FINISH);
    }
}

Ref<ViewGUIUnit> InGameGUI::addGraphics(const std::string& linkage) {
    const auto unit = platform::make<ViewGUIUnit>();
    screen_->addChild(unit);
    Render::getView(linkage, {unit.get(), [its = unit.get()](const Result& result) {
                                  auto* picture = result.data().object<tarvex::ViewDefinition>();
                                  if (const auto made = picture ? picture->getNew() : nullptr)
                                      its->addView(made);
                              }});
    return unit;
}

// ---- The helpers ----

void InGameGUI::placeHelpers() {
    const BoosterItems boosters = helpers();
    for (std::size_t i = 0; i < boosters.size(); ++i) {
        auto& board = panels_->child<Composition2D>(boardOf(i));
        if (boosters[i]->locked()) continue;
        model().get<BoostersProxy>()->boosterPresented(*boosters[i]);
        board.goTo(board.totalFrames() - 1);
        showIcon(board.child<Composition2D>("icoBooster"), boosters[i]->product());
        auto& button = board.addComponent<ButtonComponent>();
        button.frameControl = false;
        button.addDownListener({this, [this, i] { useHelper(*helpers().at(i)); }});
    }
    refreshHelpers();
}

void InGameGUI::useHelper(BoosterItem& booster) {
    auto* room = view().get<GameRoomMediator>();
    if (blocked_ || booster.count() == 0 || !room->active() || room->paused()) return;
    if (booster.alias() == BoosterAlias::PANDA) {
        if (room->game()->hasProcess(platform::classOf<SwapBubblesBoosterProcess>())) return;
        playSound(Sounds::SOUND_BOOSTER_ACTIVEPANDA);
        send(Names::USE_PANDA_BOOSTER);
        send(Names::PANDA_BOOSTER_USED);
    } else {
        playSound(Sounds::SOUND_BOOSTER_CLICKACTIVE);
        const bool back = counters().activeBulletBooster() == booster.alias();
        const int ball = booster.alias() == BoosterAlias::FROG ? BubbleType::FROG : BubbleType::TURTLE;
        if (!counters().activeBulletBooster().empty()) send(Names::REMOVE_BUBBLE);
        if (!back) send(Names::ADD_BUBBLE, platform::make<AddBubbleVO>(ball, "undefined"));
    }
    send(Names::ACTIVATED_BULLET_BOOSTER);
    refreshHelpers();
}

void InGameGUI::refreshHelpers() {
    const BoosterItems boosters = helpers();
    for (std::size_t i = 0; i < boosters.size(); ++i) {
        auto& board = panels_->child<Composition2D>(boardOf(i));
        const int stock = boosters[i]->count();
        const bool loaded = counters().activeBulletBooster() == boosters[i]->alias();
        board.child("used").setVisible(loaded);
        board.child("plus").setVisible(false);
        board.child("count").setVisible(!loaded && stock > 0);
        board.child<Text2D>("count.txtCount").setText(std::to_string(stock));
        board.child("icoBooster").setAlpha(stock > 0 && !blocked_ ? 1 : 0.4);
    }
}

void InGameGUI::setBlocked(bool blocked) {
    blocked_ = blocked;
    refreshHelpers();
}

// ---- The big texts and the raven ----

/// A new text takes the place of one that is still being read; only the last one tells its end.
void InGameGUI::showBigText(const Notification& notification) {
    const std::string name = notification.value().asText();
    auto& texts = panels_->child<Composition2D>("textsBig");
    if (exclamation_) exclamation_->stop();
    if (!texts.hasLabel(name)) return onBigTextOver();
    texts.setVisible(true);
    texts.gotoLabel(name);
    const std::string text = "g" + std::to_string(texts.currentFrame() + 1);
    texts.child<Composition2D>(text).gotoLabel("en");
    auto& moment = texts.child<Composition2D>(text + ".inEnglish");
    moment.child<Text2D>("word").setText(model().get<LocalizationProxy>()->getText("moment_" + name));
    exclamation_ = &moment;
    moment.setFps(bigTextFps);
    moment.goTo(0);
    moment.playToEnd({this, &InGameGUI::onBigTextOver});
    if (name == BigText::GREAT || name == BigText::INCREDIBLE) setMood("sorrow");
}

void InGameGUI::onBigTextOver() {
    panels_->child("textsBig").setVisible(false);
    send(Names::EXCLAMATION_COMPLETE);
}

void InGameGUI::onHappyEnemy(const Notification& notification) {
    setMood("happy");
    if (notification.type() == BigText::NONE) return;
    Timers::after(outOfBallsDelay, {this, [this] { send(Names::SHOW_BIG_TEXT, BigText::OUT_OF_BUBBLES); }});
}

void InGameGUI::say(const std::string& key) {
    auto& bubble = panels_->child<Composition2D>("enemyTooltip");
    bubble.child<Text2D>("txt").setText(model().get<LocalizationProxy>()->getText(key));
    bubble.setVisible(true);
    bubble.setAlpha(0);
    platform::Tween::killAllOf(&bubble);
    platform::Tween::to(&bubble, 0.3, {{"alpha", 1}});
    platform::Tween::to(&bubble, 0.3, {{"alpha", 0}})->delay(tipSeconds);
    setMood("help");
}

/// Every other mood passes.
void InGameGUI::setMood(std::string_view mood) {
    auto& raven = panels_->child<Composition2D>("raven_lianas.raven");
    raven.gotoLabel(mood);
    auto& figure = raven.child<Composition2D>(mood);
    figure.setFps(moodFps);
    figure.setLoop(mood == "idle");
    figure.goTo(0);
    if (mood == "idle") {
        figure.play();
    } else {
        figure.playToEnd({this, [this] { setMood("idle"); }});
    }
}

bool screens::levelIsOnScreen() { return platform::Facade::instance().view.has<InGameGUI>(); }
}  // namespace game
