#include "game/controller/direct_play.h"

#include <algorithm>
#include <vector>

#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/options/local_options_proxy.h"
#include "game/game_notifications.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/game_room.h"
#include "game/sounds/sounds.h"
#include "game/views/widgets/product_icon.h"
#include "game/zovedu_reduzu.h"
#include "platform/app/device.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/sample.h"
#include "tarvex/framework/windows/window_base_mediator.h"
#include "tarvex/utils/components/button_component.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Body;
using platform::Ref;
using platform::Timers;
using tarvex::Audio;
using tarvex::AudioGroup;
using tarvex::ButtonComponent;
using tarvex::Composition2D;
using tarvex::IClip;
using tarvex::LayersNotifications;
using tarvex::LocalDataProxy;
using tarvex::LocalizationProxy;
using tarvex::Progress;
using tarvex::Render;
using tarvex::Result;
using tarvex::StringUtility;
using tarvex::Text2D;
using tarvex::WindowsManager;
using Names = InGameNotifications;

namespace {

constexpr std::string_view reachedLevel = "reachedLevel";  // in the store of the device
constexpr const char* panelsLink = "compositions/windows/interface_ingame.json";
constexpr const char* additionsLink = "compositions/windows/play_panels.json";
constexpr const char* goalLink = "compositions/windows/popup_level_goal.json";
constexpr std::string_view groundScreen = "ground";
constexpr double groundTop = 50;  // the libraries' pictures are meant to be shown there
constexpr int groundsCount = 9;
constexpr int presentedBalls = 5;
constexpr double goalTime = 1800;
constexpr double outOfBallsDelay = 2000;
constexpr int moodFps = 31;

void playSound(std::string_view sound) { Audio::play(sound, false, AudioGroup::SOUND); }

std::string textOf(std::string_view key) {
    return platform::Facade::instance().model.get<LocalizationProxy>()->getText(key);
}

/// "3/8": never more than is wanted.
std::string progressText(const GameRoomProxy& counters) {
    const int reached = std::clamp(counters.goalProgress().current(), 0, counters.goal);
    return std::to_string(reached).append("/").append(std::to_string(counters.goal));
}

int starsOf(const GameRoomProxy& counters) {
    const int score = counters.score().current();
    int stars = 0;
    for (const int goal : {counters.bronzeScoreGoal, counters.silverScoreGoal, counters.goldScoreGoal}) {
        if (score >= goal) ++stars;
    }
    return stars;
}

/// Longer languages fit, and helmets stay on the moon.
void prepare(Composition2D& view) {
    const bool moon = platform::Facade::instance().model.get<CurrentLevelProxy>()->isMoonLevel();
    view.forEachExemplar([moon](platform::DisplayObject& child) {
        if (auto* text = dynamic_cast<Text2D*>(&child)) text->setAutoScale(true);
        if (auto* inner = dynamic_cast<Composition2D*>(&child)) prepare(*inner);
        if (child.name() == "air_mask") child.setVisible(moon);
    });
}

void playStar(Composition2D& star, int number) {
    constexpr std::array sounds{Sounds::SOUND_INGAME_APPBRONZE, Sounds::SOUND_INGAME_APPSILVER,
                                Sounds::SOUND_INGAME_APPGOLD};
    star.setVisible(true);
    star.setLoop(false);
    star.goTo(0);
    star.play();
    playSound(sounds.at(static_cast<std::size_t>(number) - 1));
}

void openScreen(const Ref<platform::DisplayObject>& view, std::string_view name, int layer) {
    platform::Facade::instance().send(LayersNotifications::OPEN_LAYER,
                                      platform::make<tarvex::OpenLayerVO>(view, std::string(name), layer));
}

void closeScreen(std::string_view name) {
    platform::Facade::instance().send(LayersNotifications::CLOSE_SCREEN,
                                      platform::make<tarvex::CloseLayerWithNameVO>(std::string(name), true));
}

// ---- The windows ----

/// Opens and closes with its motion. A button answers once, when the window has gone.
class PlayWindow : public tarvex::WindowBaseMediator {
protected:
    explicit PlayWindow(std::string_view name) : WindowBaseMediator(name) {}

    virtual void fill(Composition2D& window) = 0;
    virtual void pressed(std::string_view button) = 0;
    DirectPlay& play() const { return *platform::Facade::instance().view.get<DirectPlay>(); }
    GameRoomProxy& counters() const { return *platform::Facade::instance().model.get<GameRoomProxy>(); }

    void ready(Composition2D& window) override {
        prepare(window);
        window.forEachExemplar([this](platform::DisplayObject& child) {
            auto* clip = dynamic_cast<Composition2D*>(&child);
            if (!clip) return;
            if (auto* button = clip->getComponent<ButtonComponent>()) {
                button->addDownListener({this, [this, name = child.name()] { onButton(name); }});
            } else {
                clip->play();
            }
        });
        if (auto* title = window.getExemplarByName<Text2D>("txtTitle")) title->setText(play().title());
        fill(window);
        window.setLoop(false);
        window.play();
        Audio::play(Sounds::SOUND_MAP_WINDOW_OPEN, false, AudioGroup::WINDOW_OPEN_GROUP);
    }

    void closing(const platform::Callback<>& canClose) override {
        if (!display()) return canClose();
        Audio::play(Sounds::SOUND_MAP_WINDOW_CLOSE, false, AudioGroup::WINDOW_OPEN_GROUP);
        display()->reverseFrames();
        display()->playToEnd(canClose);
    }

    /// For buttons that leave the window open.
    virtual bool toggled(std::string_view /*button*/) { return false; }

private:
    void onButton(const std::string& name) {
        playSound(Sounds::SOUND_MAP_CLICK_BUTTON);
        if (chosen_ || toggled(name)) return;
        chosen_ = true;
        const Ref<PlayWindow> held(this);
        close(Progress::get({&play(), [held, name] {
                                 if (held->isEnding()) held->pressed(name);  // else another level has begun
                             }}));
    }

    bool chosen_ = false;
};

/// Music, sounds and language; once more, or away.
class LevelMenuMediator final : public PlayWindow {
public:
    static constexpr std::string_view NAME = "LevelMenuMediator";
    LevelMenuMediator() : PlayWindow(NAME) {}

private:
    struct Tongue {
        std::string_view code, name;
    };
    static constexpr std::array<Tongue, 8> tongues{{{tarvex::Language::ENGLISH, "English"},
                                                    {tarvex::Language::GERMAN, "Deutsch"},
                                                    {tarvex::Language::SPANISH, "Español"},
                                                    {tarvex::Language::FRENCH, "Français"},
                                                    {tarvex::Language::ITALIAN, "Italiano"},
                                                    {tarvex::Language::PORTUGUESE, "Português"},
                                                    {tarvex::Language::RUSSIAN, "Русский"},
                                                    {tarvex::Language::TURKISH, "Türkçe"}}};

    void fill(Composition2D& /*window*/) override {
        send(GameNotifications::POPUP_OPENED);
        addNotificationListener(tarvex::TextCommands::LANGUAGE_CHANGED, {this, &LevelMenuMediator::refresh});
        refresh();
    }

    void refresh() {
        auto& options = *model().get<LocalOptionsProxy>();
        const auto& texts = *model().get<LocalizationProxy>();
        const bool music = options.musicVolume() > 0, sound = options.soundVolume() > 0;
        display()->child("btnMusicOn").setVisible(music);
        display()->child("btnMusicOff").setVisible(!music);
        display()->child("btnSoundOn").setVisible(sound);
        display()->child("btnSoundOff").setVisible(!sound);
        display()->child<Text2D>("txtTitle").setText(play().title());
        display()->child<Text2D>("btnLanguage.txt").setText(std::string(tongue(texts.language())->name));
        for (const auto& text : getLocalizers()) text->updateText();
    }

    static const Tongue* tongue(std::string_view code) {
        const auto* found = std::ranges::find(tongues, code, &Tongue::code);
        return found == tongues.end() ? tongues.begin() : found;
    }

    bool toggled(std::string_view button) override {
        auto& options = *model().get<LocalOptionsProxy>();
        if (button.starts_with("btnMusic")) {
            options.setMusicVolume(button == "btnMusicOff" ? 1 : 0);
        } else if (button.starts_with("btnSound")) {
            options.setSoundVolume(button == "btnSoundOff" ? 1 : 0);
        } else if (button == "btnLanguage") {
            auto& texts = *model().get<LocalizationProxy>();
            const Tongue* next = tongue(texts.language()) + 1;
            texts.setLanguage(next == tongues.end() ? tongues.front().code : next->code);
        } else {
            return false;
        }
        refresh();
        return true;
    }

    void pressed(std::string_view button) override {
        platform::Facade::instance().send(GameNotifications::POPUP_CLOSED);
        if (button == "btnRetry") play().retry();
        if (button == "btnLeave") play().leave();
    }
};

class LevelWonMediator final : public PlayWindow {
public:
    static constexpr std::string_view NAME = "LevelWonMediator";
    explicit LevelWonMediator(int stars, int score) : PlayWindow(NAME), stars_(stars), score_(score) {}

private:
    static constexpr double firstStar = 500, betweenStars = 350;  // milliseconds
    static constexpr double countingTime = 1.5;

    void fill(Composition2D& window) override {
        platform::Tween::to(this, countingTime, {platform::Goal(counted_, score_)})
            ->onUpdate(
                {this, [this] {
                     display()->child<Text2D>("txtPoints").setText(StringUtility::formatNumber(counted_));
                 }});
        for (int i = 1; i <= 3; ++i) {
            auto& star = window.child<Composition2D>("star" + std::to_string(i));
            star.setVisible(false);
            if (i <= stars_) {
                Timers::after(firstStar + betweenStars * i, {&star, [&star, i] { playStar(star, i); }});
            }
        }
    }

    void pressed(std::string_view button) override {
        if (button == "btnRetry") {
            play().retry();
        } else {
            play().next();
        }
    }

    int stars_;
    int score_;
    int counted_ = 0;
};

class LevelLostMediator final : public PlayWindow {
public:
    static constexpr std::string_view NAME = "LevelLostMediator";
    explicit LevelLostMediator(bool goalReached) : PlayWindow(NAME), goalReached_(goalReached) {}

private:
    void fill(Composition2D& window) override {
        auto& missing = window.child<Composition2D>("missing");
        missing.stop();
        missing.setVisible(!goalReached_);
        window.child("points").setVisible(goalReached_);
        if (!goalReached_) {
            missing.child<Composition2D>("icon").gotoLabel(counters().mode);
            const int reached = std::clamp(counters().goalProgress().current(), 0, counters().goal);
            missing.child<Text2D>("count").setText(std::to_string(counters().goal - reached));
        }
        playSound(Sounds::SOUND_INGAME_FAILURELOSE);
    }

    void pressed(std::string_view button) override {
        if (button == "btnLeave") {
            play().leave();
        } else {
            play().retry();
        }
    }

    bool goalReached_;
};

/// Offers a few more balls; who declines has lost.
class MoreBallsMediator final : public PlayWindow {
public:
    static constexpr std::string_view NAME = "MoreBallsMediator";
    MoreBallsMediator() : PlayWindow(NAME) {}

private:
    void fill(Composition2D& window) override {
        window.child<Text2D>("txtTitle")
            .setText(StringUtility::format(textOf("window_out_of_bubbles_description"), ""));
        window.child<Text2D>("txtCount").setText("+" + std::to_string(presentedBalls));
    }

    void pressed(std::string_view button) override {
        auto& facade = platform::Facade::instance();
        if (button == "btnMore") {
            for (int i = 0; i < presentedBalls; ++i) {
                facade.send(Names::ADD_BUBBLE,
                            platform::make<AddBubbleVO>(BubbleType::SIMPLE_RANDOM, "", false));
            }
            facade.send(Names::SESSION_CONTINUE);
        } else {
            facade.send(Names::SESSION_COMPLETE);
        }
    }
};

/// A word to the player, and the way on.
class PlayNoteMediator final : public PlayWindow {
public:
    static constexpr std::string_view NAME = "PlayNoteMediator";
    PlayNoteMediator(std::string_view title, std::string_view text)
        : PlayWindow(NAME), title_(title), text_(text) {}

private:
    void fill(Composition2D& window) override {
        if (!title_.empty()) window.child<Text2D>("txtTitle").setText(textOf(title_));
        window.child<Text2D>("txtNote").setText(textOf(text_));
    }
    void pressed(std::string_view /*button*/) override { play().next(); }

    std::string title_;
    std::string text_;
};

/// The libraries that a level needs. What this level alone needs comes last.
std::vector<std::string> kitsOf(const tarvex::HexLevelDefinition& design) {
    std::vector<std::string> kits{"kits/inGame_init.kit",        "kits/inGame.kit",
                                  "kits/inGame_kessus.kit",      "kits/mechanics/snowball.kit",
                                  "kits/mechanics/fireball.kit", "kits/inGamePenguin.kit"};
    const auto& config = design.getConfig();
    const auto add = [&kits](bool needed, const char* kit) {
        if (needed) kits.push_back(std::string("kits/mechanics/") + kit + ".kit");
    };
    add(config.checkTypeExistence({19}), "poison");
    add(config.checkTypeExistence({21}), "mouse");
    add(config.checkTypeExistence({26}), "flask");
    add(config.checkTypeExistence({23}), "bee");
    add(config.checkModifierExistence({"4", "5"}), "boa");
    add(config.checkModifierExistence({"3"}), "web");
    add(config.checkModifierExistence({"2"}), "crystal");
    const std::string& mode = design.level().mode;
    add(mode == "save", "chicks");
    add(mode == "hit", "henchman");
    add(mode != "classic", "shells");
    return kits;
}

const std::vector<std::string>& panelKits() {
    static const std::vector<std::string> kits{"kits/inGameUI.kit", "kits/ui_common.kit",
                                               "kits/ui_back_common.kit", "kits/Windows_front_panel.kit"};
    return kits;
}

const std::vector<std::string>& windowKits() {
    static const std::vector<std::string> kits{"kits/Windows_back_panel.kit", "kits/animType.kit"};
    return kits;
}

/// Libraries that are loaded together the first time share their textures.
void load(const std::vector<std::string>& kits, const std::string& unionName, Progress& all) {
    if (!Render::isUnionExists(unionName)) Render::registerUnion(unionName, kits, {}, all.concat());
    for (const std::string& kit : kits) {
        if (!Render::isGroupActive(kit)) Render::loadContentToGPU(kit, {}, all.concat());
    }
}

}  // namespace

// ---- The flow ----

bool DirectPlay::wanted() { return !platform::Device::launchParameter("level").empty(); }

void DirectPlay::open(const Ref<Progress>& shown) {
    const platform::Value& reached =
        platform::Facade::instance().model.get<LocalDataProxy>()->getData(reachedLevel);
    openLevel(wanted() ? platform::Device::launchParameter("level")
                       : std::to_string(std::max(1, static_cast<int>(reached.asNumber()))),
              shown);
}

void DirectPlay::openLevel(const std::string& level, const Ref<Progress>& shown) {
    auto& view = platform::Facade::instance().view;
    auto* play = view.get<DirectPlay>();
    if (!play) play = &view.reg<DirectPlay>();
    play->begin(std::string(level), shown);
}

void DirectPlay::onRegister() {
    addNotificationListener(Names::GAME_FAIL, {this, &DirectPlay::onBallsSpent});
    addNotificationListener(GameNotifications::LEVEL_COMPLETE, {this, &DirectPlay::onComplete});
}

void DirectPlay::dispose() {
    ++turn_;
    clear();
    shown();
    Mediator::dispose();
}

int DirectPlay::number() const {
    const bool isNumber = !level_.empty() && level_.find_first_not_of("0123456789") == std::string::npos;
    return isNumber && level_.size() < 6 ? std::stoi(level_) : 0;
}

std::string DirectPlay::title() const {
    return StringUtility::format(textOf("start_level_title"), number() > 0 ? level_ : "");
}

void DirectPlay::next() { openLevel(std::to_string(number() + 1)); }

void DirectPlay::leave() {
    platform::Device::setLaunchParameter("level", "");
    send(GameNotifications::RELOAD_GAME);
}

Progress::ReadyListener DirectPlay::step(void (DirectPlay::*then)(const Result&)) {
    return {this, [this, then, turn = turn_](const Result& result) {
                if (turn == turn_) (this->*then)(result);
            }};
}

void DirectPlay::begin(const std::string& level, const Ref<Progress>& progress) {
    ++turn_;
    clear();
    shown();
    shown_ = progress;
    level_ = level;
    presentGiven_ = false;
    tarvex::Sample::requestContent(number() > 0 ? "levels.amf" : "file://" + level_,
                                   step(&DirectPlay::onLevel));
}

void DirectPlay::clear() {
    if (auto* windows = view().get<WindowsManager>()) {
        windows->removeWindow<LevelMenuMediator>();
        windows->removeWindow<LevelWonMediator>();
        windows->removeWindow<LevelLostMediator>();
        windows->removeWindow<MoreBallsMediator>();
        windows->removeWindow<PlayNoteMediator>();
    }
    view().del<PopupStartLevelMediator>();
    view().del<InGameGUI>();
    if (auto* room = view().get<GameRoomMediator>()) room->resetRoom();
}

void DirectPlay::onLevel(const Result& result) {
    const platform::Value& data = tarvex::loadedData(result.data());
    const std::string alias = number() > 0 ? "level_" + level_ : "test";
    if (number() > 1 && data.has("level_1") && !data.has(alias)) {
        level_ = "0";
        return refuse("window_game_end_planet_description");
    }
    Ref<tarvex::HexLevelDefinition> design;
    const bool sound = platform::guarded("the level " + alias, [&] {
        design = platform::make<tarvex::HexLevelDefinition>(alias, number() > 0 ? data[alias] : data);
    });
    if (!sound) return refuse("level_unreadable");
    model().get<CurrentLevelProxy>()->prepareNewLevel(alias, design);

    if (!ground_.empty()) Render::clearContent(ground_);
    ground_ =
        "kits/backgrounds/episode_" + std::to_string(std::max(0, number() - 1) % groundsCount + 1) + ".kit";
    const auto loaded = Progress::get(step(&DirectPlay::onPictures));
    loaded->setFinishWithChildren(false);
    load(kitsOf(*design), "GamePlayUnitedGroups", *loaded);
    load(panelKits(), "InGameUserInterfaceUnitedGroup", *loaded);
    Render::loadContentToGPU(ground_, {}, loaded->concat());
    if (shown_) shown_->setTime(0.3);
    loaded->setFinishWithChildren(true);
}

void DirectPlay::onPictures(const Result&) {
    if (shown_) shown_->setTime(0.8);
    const auto views = Progress::get(step(&DirectPlay::onViews));
    views->setFinishWithChildren(false);
    for (const std::string& link :
         {ground_ + "/background", std::string(panelsLink), std::string(additionsLink)}) {
        Render::getView(link, {}, views->concat(Progress::get({}, {}, link)));
    }
    views->setFinishWithChildren(true);
}

void DirectPlay::onViews(const Result& result) {
    showGround(result);
    const auto composition = [&result](const char* link) {
        const auto found = result.resultsList().find(link);
        auto* blueprint =
            found == result.resultsList().end() ? nullptr : found->second.object<tarvex::ViewDefinition>();
        const Ref<Composition2D> made = blueprint ? blueprint->getNew<Composition2D>() : Ref<Composition2D>();
        return made ? made : platform::make<Composition2D>();
    };
    if (!view().has<GameRoomMediator>()) view().reg<GameRoomMediator>();
    view().reg<InGameGUI>(composition(panelsLink), composition(additionsLink));
    view().get<GameRoomMediator>()->startLevel(Progress::get(step(&DirectPlay::onStarted)));
}

void DirectPlay::showGround(const Result& result) {
    const auto found = result.resultsList().find(ground_ + "/background");
    if (found == result.resultsList().end()) return;
    auto* picture = found->second.object<tarvex::ViewDefinition>();
    const Ref<platform::DisplayObject> ground = picture ? picture->getNew() : nullptr;
    if (!ground) return;
    ground->setY(groundTop);
    closeScreen(groundScreen);
    openScreen(ground, groundScreen, tarvex::GameLayer::MAIN_1);
}

void DirectPlay::onStarted(const Result&) {
    send(Names::SHOW_CONTENT);
    send(GameNotifications::LEVEL_STARTED);
    send(EventNotifications::IN_GAME_START);
    shown();
    // The windows come later than the first shot.
    const auto loaded = Progress::get();
    loaded->setFinishWithChildren(false);
    load(windowKits(), "WindowsInGame", *loaded);
    loaded->setFinishWithChildren(true);
}

void DirectPlay::shown() {
    ZoveduReduzu::removeBar();
    const Ref<Progress> progress = std::exchange(shown_, nullptr);
    if (progress && !progress->inPool()) progress->finishProcess();
}

void DirectPlay::refuse(std::string_view textKey) {
    const bool end = textKey != "level_unreadable";
    const auto loaded = Progress::get();
    loaded->setFinishWithChildren(false);
    load(panelKits(), "InGameUserInterfaceUnitedGroup", *loaded);
    load(windowKits(), "WindowsInGame", *loaded);
    loaded->setFinishWithChildren(true);
    view().reg<PlayNoteMediator>(end ? "window_game_end_title" : "", textKey);
    shown();
}

void DirectPlay::onBallsSpent() {
    if (std::exchange(presentGiven_, true)) {
        send(Names::SESSION_COMPLETE);
    } else {
        view().reg<MoreBallsMediator>();
    }
}

void DirectPlay::onComplete(const platform::Notification& notification) {
    const auto* end = notification.body<LevelCompleteVO>();
    const auto* counters = model().get<GameRoomProxy>();
    if (!end || !counters || !counters->isActive()) return;
    Audio::stop(Sounds::SOUND_INGAME_RIOTMODE);
    send(Names::DEACTIVATE_PANDA);
    if (end->iProgress) end->iProgress->finishProcess();

    const bool goalReached = end->iCompleteType == LevelCompleteType::WIN;
    if (end->iCompleteType == LevelCompleteType::EXIT) {
        leave();
    } else if (goalReached && end->iResultScore >= counters->bronzeScoreGoal) {
        auto& store = *model().get<LocalDataProxy>();
        if (number() >= store.getData(reachedLevel).asNumber()) {
            store.setData(number() + 1, reachedLevel);
            send(tarvex::BaseNotifications::FLUSH_LOCAL_DATA);
        }
        view().reg<LevelWonMediator>(starsOf(*counters), end->iResultScore);
    } else {
        view().reg<LevelLostMediator>(goalReached);
    }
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
    prepare(*panels_);
    for (const char* later : {"enemyTooltip", "outOfBubblesPopUp", "btnExit", "booster1", "booster2",
                              "booster3", "raven_lianas.throwingPaints", "textsBig"}) {
        panels_->child(later).setVisible(false);
    }
    for (const char* shown : {"raven_lianas", "textsBig"}) panels_->child(shown).setTouchable(false);
    setMood("idle");
    placeHelpers();

    const auto button = [this](const char* name, auto&& pressed) {
        additions_->child<Composition2D>(name).addComponent<ButtonComponent>().addDownListener(
            {this, pressed});
    };
    button("btnMenu", [this] {
        playSound(Sounds::SOUND_MAP_CLICK_BUTTON);
        if (!view().has<LevelMenuMediator>()) view().reg<LevelMenuMediator>();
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
    addNotificationListener(Names::SHOW_NEW_BOOSTERS, {this, [this] { send(Names::BOOSTER_SHOW_COMPLETE); }});
    openScreen(screen_, NAME, tarvex::GameLayer::MAIN_3);
}

void InGameGUI::dispose() {
    closeScreen(NAME);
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
    const int stars = score.current() > 0 ? starsOf(counters()) : 0;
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
    panels_->child<Text2D>("goalsPanel.txtGoalProgress").setText(progressText(counters()));
}

void InGameGUI::onBalls(const Count& balls) {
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
    for (std::size_t i = 0; i < helpers.size(); ++i) {
        if (helpers[i].alias == notification.value().asText()) stock_[i] = std::max(0, stock_[i] - 1);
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
    moment.child<Text2D>("word").setText(textOf("moment_" + name));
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
    prepare(*banner_);
    banner_->child<Text2D>("goal.txt").setText(textOf("goal_" + model().get<GameRoomProxy>()->mode));
    banner_->setLoop(false);
    banner_->play();
    banner_->addEventListener(platform::Event::touched,
                              {this, [this](const platform::Event& event) {
                                   if (event.touch(*banner_, platform::TouchPhase::ended)) close();
                               }});
    openScreen(banner_, NAME, tarvex::GameLayer::MAIN_4);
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
    if (banner_) closeScreen(NAME);
    Mediator::dispose();
}

}  // namespace game
