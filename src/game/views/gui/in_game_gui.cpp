#include "game/views/gui/in_game_gui.h"

#include <algorithm>
#include <vector>

#include "game/controller/direct_play.h"
#include "game/controller/use_booster.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/options/local_options_proxy.h"
#include "game/game_notifications.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/game_room.h"
#include "game/screens.h"
#include "game/sounds/sounds.h"
#include "game/views/widgets/product_icon.h"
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

constexpr const char* goalLink = "compositions/windows/popup_level_goal.json";
constexpr double goalTime = 1800;
constexpr double outOfBallsDelay = 2000;
constexpr double tipSeconds = 3;
constexpr int moodFps = 31;

void playSound(std::string_view sound) { Audio::play(sound, false, AudioGroup::SOUND); }

}  // namespace

// ---- What panels and windows share ----

void LevelViews::prepare(Composition2D& view) {
    const bool moon = platform::Facade::instance().model.get<CurrentLevelProxy>()->isMoonLevel();
    view.forEachExemplar([moon](platform::DisplayObject& child) {
        if (auto* text = dynamic_cast<Text2D*>(&child)) text->setAutoScale(true);
        if (auto* inner = dynamic_cast<Composition2D*>(&child)) LevelViews::prepare(*inner);
        if (child.name() == "air_mask") child.setVisible(moon);
    });
}

void LevelViews::playStar(Composition2D& star, int number) {
    constexpr std::array sounds{Sounds::SOUND_INGAME_APPBRONZE, Sounds::SOUND_INGAME_APPSILVER,
                                Sounds::SOUND_INGAME_APPGOLD};
    star.setVisible(true);
    star.setLoop(false);
    star.goTo(0);
    star.play();
    playSound(sounds.at(static_cast<std::size_t>(number) - 1));
}

void LevelViews::open(const Ref<platform::DisplayObject>& view, std::string_view name, int layer) {
    platform::Facade::instance().send(LayersNotifications::OPEN_LAYER,
                                      platform::make<tarvex::OpenLayerVO>(view, std::string(name), layer));
}

void LevelViews::close(std::string_view name) {
    platform::Facade::instance().send(LayersNotifications::CLOSE_SCREEN,
                                      platform::make<tarvex::CloseLayerWithNameVO>(std::string(name), true));
}

// ---- The panels ----

/// One of the six helpers: what its button sends. Balls for the sling have their type.
struct InGameGUI::Helper {
    std::string_view alias;
    std::string_view notification;
    std::string_view sound;
    int ball = 0;
    int fromLevel = 1;
    int stock = 1;
};

const std::array<InGameGUI::Helper, 6> InGameGUI::helpers{{
    {"Panda_bubble", Names::USE_PANDA_BOOSTER, Sounds::SOUND_BOOSTER_ACTIVEPANDA, 0, 1, 1},
    {"Turtle_Bubble", Names::ADD_BUBBLE, Sounds::SOUND_BOOSTER_CLICKACTIVE, BubbleType::TURTLE, 1, 2},
    {"Frog_Bubble", Names::ADD_BUBBLE, Sounds::SOUND_BOOSTER_CLICKACTIVE, BubbleType::FROG, 1, 2},
    {"Hedgehog_Bubble", Names::USE_HEDGEHOG_BOOSTER, Sounds::SOUND_BOOSTER_CLICKACTIVE, 0, 2, 1},
    {"Penguin_bubble", Names::USE_PENGUIN_BOOSTER, Sounds::SOUND_BOOSTER_CLICKACTIVE, 0, 3, 1},
    {"Spirit_Bubble", Names::USE_FAIRY_BOOSTER, Sounds::SOUND_BOOSTER_CLICKACTIVE, 0, 4, 1},
}};

namespace {

std::string boardOf(std::size_t helper) { return "helper" + std::to_string(helper + 1); }

}  // namespace

InGameGUI::InGameGUI(Ref<Composition2D> panels, Ref<Composition2D> additions)
    : panels_(std::move(panels)), additions_(std::move(additions)) {}

void InGameGUI::onRegister() {
    screen_->addChild(panels_);
    screen_->addChild(additions_);
    LevelViews::prepare(*panels_);
    for (const char* later : {"enemyTooltip", "outOfBubblesPopUp", "btnExit", "booster1", "booster2",
                              "booster3", "raven_lianas.throwingPaints", "textsBig"}) {
        panels_->child(later).setVisible(false);
    }
    for (const char* shown : {"raven_lianas", "enemyTooltip", "textsBig"})
        panels_->child(shown).setTouchable(false);
    setMood("idle");
    placeHelpers();

    const auto button = [this](const char* name, auto&& pressed) {
        additions_->child<Composition2D>(name).addComponent<ButtonComponent>().addDownListener(
            {this, pressed});
    };
    button("btnMenu", [this] {
        playSound(Sounds::SOUND_MAP_CLICK_BUTTON);
        if (auto* play = view().get<DirectPlay>()) play->openMenu();
    });
    button("btnSound", [this] { switchSound(false); });
    button("btnSilence", [this] { switchSound(true); });

    GameRoomProxy& counters = this->counters();
    counters.score().addChangeListener({this, &InGameGUI::onScore});
    counters.goalProgress().addChangeListener({this, &InGameGUI::onGoal});
    counters.ballsInCannon().addChangeListener({this, &InGameGUI::onBalls});
    addNotificationListener(GameNotifications::GAME_ROOM_COMPLETE, {this, &InGameGUI::showLevel});
    addNotificationListener(GameNotifications::POPUP_CLOSED, {this, &InGameGUI::refreshHelpers});
    addNotificationListener(GameNotifications::USE_BOOSTER, {this, &InGameGUI::onHelperUsed});
    addNotificationListener(Names::BLOCK_CONTROL, {this, [this] { setBlocked(true); }});
    addNotificationListener(Names::UNBLOCK_CONTROL, {this, [this] { setBlocked(false); }});
    addNotificationListener(Names::SHOW_BIG_TEXT, {this, &InGameGUI::showBigText});
    addNotificationListener(Names::HAPPY_ENEMY, {this, &InGameGUI::onHappyEnemy});
    addNotificationListener(Names::GAME_FAIL, {this, [this] { setMood("happy"); }});
    addNotificationListener(Names::GAME_WIN, {this, [this] { setMood("sorrow"); }});
    addNotificationListener(Names::SHOW_NEW_BOOSTERS, {this, &InGameGUI::onPlayBegins});
    LevelViews::open(screen_, NAME, tarvex::GameLayer::MAIN_3);
}

void InGameGUI::onPlayBegins() {
    constexpr std::array greetings{"raven_tip2", "raven_tip1", "raven_tip6"};
    const int level = std::max(1, model().get<CurrentLevelProxy>()->order());
    say(greetings.at(static_cast<std::size_t>(level - 1) % greetings.size()));
    send(Names::BOOSTER_SHOW_COMPLETE);
}

void InGameGUI::dispose() {
    LevelViews::close(NAME);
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
        LevelViews::playStar(row.child<Composition2D>("star" + std::to_string(stars_ + 1)), stars_ + 1);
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
    additions_->child<Text2D>("shots.txt").setText(std::to_string(std::max(0, balls.current())));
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

/// Each of the first levels brings a new one. They stand in the middle of the lower panel.
void InGameGUI::placeHelpers() {
    constexpr double middle = 325, width = 484, widest = 110, top = 1098;
    const int level = std::max(1, model().get<CurrentLevelProxy>()->order());
    std::vector<std::size_t> known;
    for (std::size_t i = 0; i < helpers.size(); ++i) {
        additions_->child(boardOf(i)).setVisible(false);
        if (helpers[i].fromLevel <= level) known.push_back(i);
    }
    const double step = std::min(widest, width / static_cast<double>(known.size()));
    double x = middle - step * static_cast<double>(known.size() - 1) / 2;
    for (const std::size_t i : known) {
        stock_[i] = helpers[i].stock;
        auto& board = additions_->child<Composition2D>(boardOf(i));
        board.setPosition({x, top});
        board.setScale(std::min(1.0, step / 96));
        board.setVisible(true);
        board.goTo(board.totalFrames() - 1);
        board.child("plus").setVisible(false);
        ProductIcon::getIcon(platform::make<ItemProduct>(1, std::string(helpers[i].alias)),
                             Ref<platform::Container>(&board.child<Composition2D>("icoBooster")));
        auto& button = board.addComponent<ButtonComponent>();
        button.frameControl = false;
        button.addDownListener({this, [this, i] { useHelper(i); }});
        x += step;
    }
    refreshHelpers();
}

void InGameGUI::useHelper(std::size_t index) {
    const Helper& helper = helpers[index];
    auto* room = view().get<GameRoomMediator>();
    if (blocked_ || stock_[index] == 0 || !room || !room->active() || room->paused()) return;
    playSound(helper.sound);
    if (helper.ball != 0) {
        const bool back = counters().activeBulletBooster() == helper.alias;
        if (!counters().activeBulletBooster().empty()) send(Names::REMOVE_BUBBLE);
        if (!back) send(Names::ADD_BUBBLE, platform::make<AddBubbleVO>(helper.ball, "undefined"));
    } else {
        send(helper.notification);
        if (helper.notification == Names::USE_PANDA_BOOSTER) {
            send(Names::PANDA_BOOSTER_USED);
        } else {
            --stock_[index];
        }
    }
    send(Names::ACTIVATED_BULLET_BOOSTER);
    refreshHelpers();
}

void InGameGUI::onHelperUsed(const Notification& notification) {
    const std::string& alias = notification.body<UseBoosterVO>()->boosterItem->alias();
    for (std::size_t i = 0; i < helpers.size(); ++i) {
        if (helpers[i].alias == alias) stock_[i] = std::max(0, stock_[i] - 1);
    }
    refreshHelpers();
}

void InGameGUI::refreshHelpers() {
    for (std::size_t i = 0; i < helpers.size(); ++i) {
        auto& board = additions_->child<Composition2D>(boardOf(i));
        const bool loaded = counters().activeBulletBooster() == helpers[i].alias;
        board.child("used").setVisible(loaded);
        board.child("count").setVisible(!loaded && stock_[i] > 0);
        board.child<Text2D>("count.txtCount").setText(std::to_string(stock_[i]));
        board.child("icoBooster").setAlpha(stock_[i] > 0 && !blocked_ ? 1 : 0.4);
    }
    const bool heard = model().get<LocalOptionsProxy>()->soundVolume() > 0;
    additions_->child("btnSound").setVisible(heard);
    additions_->child("btnSilence").setVisible(!heard);
}

void InGameGUI::setBlocked(bool blocked) {
    blocked_ = blocked;
    refreshHelpers();
}

void InGameGUI::switchSound(bool on) {
    auto& options = *model().get<LocalOptionsProxy>();
    options.setMusicVolume(on ? 1 : 0);
    options.setSoundVolume(on ? 1 : 0);
    refreshHelpers();
    playSound(Sounds::SOUND_MAP_CLICK_BUTTON);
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
    moment.setLoop(false);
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

// ---- The goal ----

void PopupStartLevelMediator::onRegister() {
    send(GameNotifications::POPUP_OPENED);
    playSound(Sounds::SOUND_INGAME_STARTLEVEL);
    Render::getView(goalLink, {this, &PopupStartLevelMediator::onView});
}

void PopupStartLevelMediator::onView(const Result& result) {
    auto* blueprint = result.data().object<tarvex::ViewDefinition>();
    if (blueprint) banner_ = blueprint->getNew<Composition2D>();
    if (!banner_) return end();
    LevelViews::prepare(*banner_);
    banner_->child<Text2D>("goal.txt")
        .setText(model().get<LocalizationProxy>()->getText("goal_" + model().get<GameRoomProxy>()->mode));
    banner_->setLoop(false);
    banner_->play();
    banner_->addEventListener(platform::Event::touched,
                              {this, [this](const platform::Event& event) {
                                   if (event.touch(*banner_, platform::TouchPhase::ended)) close();
                               }});
    LevelViews::open(banner_, NAME, tarvex::GameLayer::MAIN_4);
    timer_ = Timers::after(goalTime, {this, &PopupStartLevelMediator::close});
}

void PopupStartLevelMediator::close() {
    if (std::exchange(closing_, true)) return;
    banner_->reverseFrames();
    banner_->playToEnd({this, &PopupStartLevelMediator::end});
}

void PopupStartLevelMediator::end() {
    const Ref<PopupStartLevelMediator> held(this);
    auto& facade = *this->facade();
    facade.view.del(*this);
    facade.send(GameNotifications::POPUP_CLOSED);
    facade.send(Names::SHOW_NEW_BOOSTERS);
}

void PopupStartLevelMediator::dispose() {
    Timers::cancel(timer_);
    if (banner_) LevelViews::close(NAME);
    Mediator::dispose();
}

bool screens::levelIsOnScreen() { return platform::Facade::instance().view.has<InGameGUI>(); }

}  // namespace game
