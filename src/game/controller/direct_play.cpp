/*
 * Takes the player from a level name to a running level and on to the next one, with the windows
 * that come up on the way. DirectPlay works as a chain of asynchronous steps: begin(), onLevel(),
 * onPictures(), onViews(), onStarted(). Each step loads something and names its follower through
 * step(), which compares turn_ so that answers for an abandoned level are dropped. During play,
 * notifications from the room lead to the offer of more balls or to a result window. The windows
 * share PlayWindow, and once closed they call back into DirectPlay to retry, go on or leave.
 */
#include "game/controller/direct_play.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "game/controller/level/level_vo.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/options/local_options_proxy.h"
#include "game/game_notifications.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/game_room.h"
#include "game/sounds/sounds.h"
#include "game/views/gui/in_game_gui.h"
#include "game/zovedu_reduzu.h"
#include "platform/app/device.h"
#include "platform/scene/renderer.h"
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
constexpr std::string_view groundScreen = "ground";
constexpr double groundTop = 50;  // the libraries' pictures are meant to be shown there
// The backgrounds are numbered from 1 to this count and repeat in a cycle, see onLevel().
constexpr int groundsCount = 9;
constexpr int presentedBalls = 5;

void playSound(std::string_view sound) { Audio::play(sound, false, AudioGroup::SOUND); }

std::string textOf(std::string_view key) {
    return platform::Facade::instance().model.get<LocalizationProxy>()->getText(key);
}

// ---- The windows ----

/// Opens and closes with its motion. A button answers once, when the window has gone.
class PlayWindow : public tarvex::WindowBaseMediator {
public:
    /// It closes without an answer.
    void dismiss() {
        // chosen_ makes later presses ineffective, and dismissed_ silences a button that was
        // already pressed while the closing motion still runs.
        chosen_ = dismissed_ = true;
        close();
    }

protected:
    explicit PlayWindow(std::string_view name) : WindowBaseMediator(name) {}

    // Called by ready() after the common title is set and before the opening motion starts, so a
    // window can replace that title and set up its pictures unseen.
    virtual void fill(Composition2D& window) = 0;
    virtual void pressed(std::string_view button) = 0;
    // The pointer is dereferenced without a test, so DirectPlay has to be registered for as long
    // as one of its windows can call it.
    DirectPlay& play() const { return *platform::Facade::instance().view.get<DirectPlay>(); }
    GameRoomProxy& counters() const { return *platform::Facade::instance().model.get<GameRoomProxy>(); }

    // Wires up the direct children: a child with a button component reports its name to
    // onButton(), any other clip is simply set playing. The names in the composition are therefore
    // the contract with toggled() and pressed().
    void ready(Composition2D& window) override {
        LevelViews::prepare(window);
        window.forEachExemplar([this](platform::DisplayObject& child) {
            auto* clip = dynamic_cast<Composition2D*>(&child);
            if (!clip) return;
            if (auto* button = clip->getComponent<ButtonComponent>()) {
                button->addDownListener({this, [this, name = child.name()] { onButton(name); }});
            } else {
                clip->play();
            }
        });
        // A window without this text is accepted. The title is written before fill(), because
        // MoreBallsMediator and PlayNoteMediator put their own words in the same field.
        if (auto* title = window.getExemplarByName<Text2D>("txtTitle")) title->setText(play().title());
        fill(window);
        // Without this the opening motion would start over instead of resting on its end.
        window.setLoop(false);
        window.play();
        Audio::play(Sounds::SOUND_MAP_WINDOW_OPEN, false, AudioGroup::WINDOW_OPEN_GROUP);
    }

    void closing(const platform::Callback<>& canClose) override {
        // With no picture there is no motion to wait for, so the window may go at once and without
        // a sound.
        if (!display()) return canClose();
        Audio::play(Sounds::SOUND_MAP_WINDOW_CLOSE, false, AudioGroup::WINDOW_OPEN_GROUP);
        // The closing motion is the opening one run backwards. canClose is handed on to its end,
        // which keeps the window there until the motion is over.
        display()->reverseFrames();
        display()->playToEnd(canClose);
    }

    /// For buttons that leave the window open.
    virtual bool toggled(std::string_view /*button*/) { return false; }

private:
    // Decides between a switch and an answer. toggled() is asked first, and if it takes the button
    // the window stays open and further presses count. Otherwise chosen_ is set and the window
    // closes, with pressed() following at the end of the closing.
    void onButton(const std::string& name) {
        playSound(Sounds::SOUND_MAP_CLICK_BUTTON);
        // chosen_ is tested before toggled(), so switches no longer react either once the window
        // is on its way out.
        if (chosen_ || toggled(name)) return;
        chosen_ = true;
        // The listener holds this reference because it reads the window's flags and calls
        // pressed() after the window has been closed.
        const Ref<PlayWindow> held(this);
        close(Progress::get({&play(), [held, name] {
                                 // Else it was dismissed, or another level has begun.
                                 if (held->isEnding() && !held->dismissed_) held->pressed(name);
                             }}));
    }

    bool chosen_ = false;
    bool dismissed_ = false;
};

/// While it is there, the pictures under a window stand still, and need no drawing.
class Standstill {
public:
    // Takes the running clips off the clock and pauses the tweens. The destructor undoes both, so
    // the lifetime of this object is the length of the pause.
    explicit Standstill(const platform::DisplayObject& window) {
        auto* renderer = platform::Renderer::current();
        if (renderer) stop(*renderer->stage(), window, renderer->clock());
        platform::Tween::pauseAll();
    }
    Standstill(const Standstill&) = delete;
    Standstill& operator=(const Standstill&) = delete;
    ~Standstill() {
        platform::Tween::resumeAll();
        auto* renderer = platform::Renderer::current();
        // A clip may have been destroyed or taken off the stage in the meantime. The weak
        // reference and the test of stage() leave such clips out, so that nothing unseen is put
        // back on the clock.
        for (const auto& clip : stopped_) {
            const auto* view = dynamic_cast<platform::DisplayObject*>(clip.get());
            if (renderer && view && view->stage()) renderer->clock().add(clip.get());
        }
    }

private:
    // Walks the tree from the stage downwards and notes each clip it removes from the clock. Clips
    // that were not running are not noted, and so are not started by the destructor.
    void stop(platform::DisplayObject& view, const platform::DisplayObject& window,
              platform::AnimationClock& clock) {
        // Returning here spares the window and everything inside it, as the walk does not go down
        // to its children.
        if (&view == &window) return;
        if (auto* clip = dynamic_cast<platform::Animatable*>(&view); clip && clock.contains(clip)) {
            clock.remove(clip);
            stopped_.emplace_back(clip);
        }
        if (auto* container = dynamic_cast<platform::Container*>(&view)) {
            for (const auto& child : container->children()) stop(*child, window, clock);
        }
    }

    std::vector<platform::Weak<platform::Animatable>> stopped_;
};

/// Music, sounds and language; once more, or away.
class LevelMenuMediator final : public PlayWindow {
public:
    static constexpr std::string_view NAME = "LevelMenuMediator";
    LevelMenuMediator() : PlayWindow(NAME) {}

private:
    // The language button steps through them in this order.
    static constexpr std::array languages{tarvex::Language::ENGLISH, tarvex::Language::GERMAN,
                                          tarvex::Language::SPANISH, tarvex::Language::FRENCH,
                                          tarvex::Language::ITALIAN, tarvex::Language::PORTUGUESE,
                                          tarvex::Language::RUSSIAN, tarvex::Language::TURKISH};

    void fill(Composition2D& window) override {
        send(GameNotifications::POPUP_OPENED);
        // Must come before ready() sets the window playing. From here until closing() the level
        // behind the menu is paused.
        still_.emplace(window);
        addNotificationListener(tarvex::TextCommands::LANGUAGE_CHANGED, {this, &LevelMenuMediator::refresh});
        refresh();
    }

    // Brings the whole menu in line with the options and the language. It runs on opening, after
    // each switch and on LANGUAGE_CHANGED, so it reads everything afresh and may be repeated
    // freely.
    void refresh() {
        auto& options = *model().get<LocalOptionsProxy>();
        const auto& texts = *model().get<LocalizationProxy>();
        const bool music = options.musicVolume() > 0, sound = options.soundVolume() > 0;
        // Of each pair one button is visible, and it shows the present state: at volume 0 the
        // player sees btnMusicOff, and any volume above 0 shows btnMusicOn.
        display()->child("btnMusicOn").setVisible(music);
        display()->child("btnMusicOff").setVisible(!music);
        display()->child("btnSoundOn").setVisible(sound);
        display()->child("btnSoundOff").setVisible(!sound);
        display()->child<Text2D>("txtTitle").setText(play().title());
        display()
            ->child<Text2D>("btnLanguage.txt")
            .setText(textOf("window_settings_lang_" + texts.language()));
        for (const auto& text : getLocalizers()) text->updateText();
    }

    bool toggled(std::string_view button) override {
        auto& options = *model().get<LocalOptionsProxy>();
        if (button.starts_with("btnMusic")) {
            // Pressing the button of the present state reverses it: btnMusicOff sets the volume to
            // 1 and btnMusicOn sets it to 0. A volume in between is not kept, so after off and on
            // it is 1.
            options.setMusicVolume(button == "btnMusicOff" ? 1 : 0);
        } else if (button.starts_with("btnSound")) {
            options.setSoundVolume(button == "btnSoundOff" ? 1 : 0);
        } else if (button == "btnLanguage") {
            auto& texts = *model().get<LocalizationProxy>();
            // A language that is not in the list gives end(), and the comparison below treats that
            // like the last entry. So GERMAN leads to SPANISH, while TURKISH and an unknown
            // language both lead to ENGLISH.
            const auto* present = std::ranges::find(languages, texts.language());
            texts.setLanguage(present >= languages.end() - 1 ? languages.front() : *(present + 1));
        } else {
            return false;
        }
        refresh();
        return true;
    }

    void closing(const platform::Callback<>& canClose) override {
        // The level moves again as soon as the menu starts to leave, while the closing motion is
        // still to be played.
        still_.reset();
        PlayWindow::closing(canClose);
    }

    // A button that is neither btnRetry nor btnLeave just closes the menu, and the level goes on.
    void pressed(std::string_view button) override {
        platform::Facade::instance().send(GameNotifications::POPUP_CLOSED);
        if (button == "btnRetry") play().retry();
        if (button == "btnLeave") play().leave();
    }

    std::optional<Standstill> still_;
};

// Shows a won level: the score counts up while the earned stars appear one after another. btnRetry
// repeats the level, and any other button goes to the next.
class LevelWonMediator final : public PlayWindow {
public:
    static constexpr std::string_view NAME = "LevelWonMediator";
    explicit LevelWonMediator(int stars, int score) : PlayWindow(NAME), stars_(stars), score_(score) {}

private:
    // Star i comes at firstStar + betweenStars * i, which is 850, 1200 and 1550 for the three
    // stars.
    static constexpr double firstStar = 500, betweenStars = 350;  // milliseconds
    static constexpr double countingTime = 1.5;

    void fill(Composition2D& window) override {
        // The tween moves counted_ from 0 to the score, and the text is rewritten at each update.
        // counted_ has to be a member, since the tween goes on writing to it after fill() has
        // returned.
        platform::Tween::to(this, countingTime, {platform::Goal(counted_, score_)})
            ->onUpdate(
                {this, [this] {
                     display()->child<Text2D>("txtPoints").setText(StringUtility::formatNumber(counted_));
                 }});
        // All three are hidden first, and a timer is set just for the earned ones. With two stars
        // the third stays hidden.
        for (int i = 1; i <= 3; ++i) {
            auto& star = window.child<Composition2D>("star" + std::to_string(i));
            star.setVisible(false);
            if (i <= stars_) {
                Timers::after(firstStar + betweenStars * i,
                              {&star, [&star, i] { LevelViews::playStar(star, i); }});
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

// Shows a lost level in one of two forms. With the goal missed it tells how much was missing, and
// with the goal reached but too few points it shows the "points" picture instead.
class LevelLostMediator final : public PlayWindow {
public:
    static constexpr std::string_view NAME = "LevelLostMediator";
    explicit LevelLostMediator(bool goalReached) : PlayWindow(NAME), goalReached_(goalReached) {}

private:
    void fill(Composition2D& window) override {
        auto& missing = window.child<Composition2D>("missing");
        // The clip was set playing by ready(). It is stopped here so that it does not run away
        // from the frame chosen below, whose label is the mode of the level.
        missing.stop();
        missing.setVisible(!goalReached_);
        window.child("points").setVisible(goalReached_);
        if (!goalReached_) {
            missing.child<Composition2D>("icon").gotoLabel(counters().mode);
            // The clamp keeps the remainder between 0 and the goal: with a goal of 6 and a
            // progress of 4 the text is "2", with a progress of 8 it is "0". std::clamp requires
            // that the goal is not negative.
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
            // The balls are sent one by one, each with its own object, and before
            // SESSION_CONTINUE, so that the session does not go on with an empty supply.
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
        // With an empty key the title that ready() has written stays, which names the level.
        // refuse() uses this for an unreadable one.
        if (!title_.empty()) window.child<Text2D>("txtTitle").setText(textOf(title_));
        window.child<Text2D>("txtNote").setText(textOf(text_));
    }
    // Leads to the level after the refused one, or to level 1 when level_ is no number or was set
    // to "0" at the end of the levels.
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
    // Each name is passed once, so no library appears twice. The conditions are independent: a
    // level of the mode "save" gets both "chicks" and "shells".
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
    static const std::vector<std::string> kits{"kits/inGameUI.kit"};
    return kits;
}

const std::vector<std::string>& windowKits() {
    static const std::vector<std::string> kits{"kits/animType.kit"};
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

// A level given at the start goes before the stored one. A stored 7 opens "7", and a stored 0 is
// raised to "1".
void DirectPlay::open(const Ref<Progress>& shown) {
    const platform::Value& reached =
        platform::Facade::instance().model.get<LocalDataProxy>()->getData(reachedLevel);
    openLevel(wanted() ? platform::Device::launchParameter("level")
                       : std::to_string(std::max(1, static_cast<int>(reached.asNumber()))),
              shown);
}

// Registers the mediator at the first call and reuses it afterwards, so the turn counter and the
// list of loaded backgrounds last from level to level.
void DirectPlay::openLevel(const std::string& level, const Ref<Progress>& shown) {
    auto& view = platform::Facade::instance().view;
    auto* play = view.get<DirectPlay>();
    if (!play) play = view.reg<DirectPlay>().get();
    // retry() passes level_ itself, so a copy is made to keep the argument apart from the member
    // that begin() overwrites.
    play->begin(std::string(level), shown);
}

void DirectPlay::onRegister() {
    addNotificationListener(Names::GAME_FAIL, {this, &DirectPlay::onBallsSpent});
    addNotificationListener(Names::START_FOUNTAIN, {this, &DirectPlay::onWin});
    addNotificationListener(GameNotifications::LEVEL_COMPLETE, {this, &DirectPlay::onComplete});
}

/// A late effect of the last shot may win while more balls are offered.
void DirectPlay::onWin() {
    // A dismissed offer sends neither SESSION_CONTINUE nor SESSION_COMPLETE, which leaves the end
    // of the level to the win.
    if (auto* offer = view().get<MoreBallsMediator>()) offer->dismiss();
}

void DirectPlay::dispose() {
    // Loads still under way find another turn and do nothing. shown() then ends a handle that
    // somebody may still be waiting for.
    ++turn_;
    clear();
    shown();
    Mediator::dispose();
}

// Gives 0 for everything that is to be read from a file. Up to five digits count as a number, so
// std::stoi cannot overflow: "99999" is a level, while "123456" gives 0.
int DirectPlay::number() const {
    const bool isNumber = !level_.empty() && level_.find_first_not_of("0123456789") == std::string::npos;
    return isNumber && level_.size() < 6 ? std::stoi(level_) : 0;
}

std::string DirectPlay::title() const {
    return StringUtility::format(textOf("start_level_title"), number() > 0 ? level_ : "");
}

void DirectPlay::next() { openLevel(std::to_string(number() + 1)); }

void DirectPlay::openMenu() {
    if (!view().has<LevelMenuMediator>()) view().reg<LevelMenuMediator>();
}

// The launch parameter is emptied first, because open() would otherwise prefer it to the level
// reached.
void DirectPlay::leave() {
    platform::Device::setLaunchParameter("level", "");
    send(GameNotifications::RELOAD_GAME);
}

// The turn is copied when the listener is made and compared when it is called. If a request was
// made in turn 3 and a retry has raised turn_ to 4, its late answer is ignored.
Progress::ReadyListener DirectPlay::step(void (DirectPlay::*then)(const Result&)) {
    return {this, [this, then, turn = turn_](const Result& result) {
                if (turn == turn_) (this->*then)(result);
            }};
}

void DirectPlay::begin(const std::string& level, const Ref<Progress>& progress) {
    // Raised before anything is torn down, so that no step of the former level can run on what
    // clear() removes.
    ++turn_;
    clear();
    // A handle left from an interrupted opening is ended before the new one takes its place, or
    // its owner would go on waiting.
    if (shown_) shown();
    shown_ = progress;
    level_ = level;
    presentGiven_ = false;
    if (number() > 0) {
        tarvex::Sample::requestContent("levels.amf", step(&DirectPlay::onLevel));
        return;
    }
    // Its author may have changed the file, and calls it what he likes.
    const std::string file = "file://" + level_;
    tarvex::Sample::clearContent(file);
    tarvex::Sample::requestContent(file, step(&DirectPlay::onLevel), {},
                                   &platform::classOf<tarvex::DataJSON>());
}

// Removes the windows and panels of the former level. The room mediator is just reset, as
// onViews() uses it again, and the background stays until showGround() replaces it.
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
    // level_1 serves as proof that the list itself has arrived, so a missing higher number means
    // that the levels are finished. Setting "0" makes the title go without a number and lets
    // next() start again at level 1.
    if (number() > 1 && data.has("level_1") && !data.has(alias)) {
        level_ = "0";
        return refuse("window_game_end_planet_description");
    }
    Ref<tarvex::HexLevelDefinition> design;
    // A failure while the definition is built ends in a note to the player instead of leaving this
    // function.
    const bool sound = platform::guarded("the level " + alias, [&] {
        design = platform::make<tarvex::HexLevelDefinition>(alias, number() > 0 ? data[alias] : data);
    });
    if (!sound) return refuse("level_unreadable");
    model().get<CurrentLevelProxy>()->prepareNewLevel(alias, design);

    // Levels 1 to 9 take the backgrounds 1 to 9 and level 10 takes 1 again. A level from a file
    // has number 0, which the maximum turns into background 1.
    ground_ =
        "kits/backgrounds/episode_" + std::to_string(std::max(0, number() - 1) % groundsCount + 1) + ".kit";
    const auto loaded = Progress::get(step(&DirectPlay::onPictures));
    // Held back while children are added. Otherwise a child that finishes at once could end the
    // whole before the other loads have joined it.
    loaded->setFinishWithChildren(false);
    load(kitsOf(*design), "GamePlayUnitedGroups", *loaded);
    load(panelKits(), "InGameUserInterfaceUnitedGroup", *loaded);
    Render::loadContentToGPU(ground_, {}, loaded->concat());
    grounds_.insert(ground_);
    if (shown_) shown_->setTime(0.3);
    loaded->setFinishWithChildren(true);
}

void DirectPlay::onPictures(const Result&) {
    if (shown_) shown_->setTime(0.8);
    const auto views = Progress::get(step(&DirectPlay::onViews));
    views->setFinishWithChildren(false);
    for (const std::string& link :
         {ground_ + "/background", std::string(panelsLink), std::string(additionsLink)}) {
        // Each request carries its link as a name, under which onViews() finds the result again.
        Render::getView(link, {}, views->concat(Progress::get({}, {}, link)));
    }
    views->setFinishWithChildren(true);
}

void DirectPlay::onViews(const Result& result) {
    showGround(result);
    // Falls back to an empty composition when the blueprint is missing or yields nothing, so the
    // panels receive two objects in any case.
    const auto composition = [&result](const char* link) {
        const auto found = result.resultsList().find(link);
        auto* blueprint =
            found == result.resultsList().end() ? nullptr : found->second.object<tarvex::ViewDefinition>();
        const Ref<Composition2D> made = blueprint ? blueprint->getNew<Composition2D>() : Ref<Composition2D>();
        return made ? made : platform::make<Composition2D>();
    };
    if (!view().has<GameRoomMediator>()) view().reg<GameRoomMediator>();
    view().reg<InGameGUI>(composition(panelsLink), composition(additionsLink));
    // The panels are registered before the room starts the level, so they are there when it does.
    view().get<GameRoomMediator>()->startLevel(Progress::get(step(&DirectPlay::onStarted)));
}

// If the new picture cannot be made, the function returns before touching the screen, and the
// former background and its library remain.
void DirectPlay::showGround(const Result& result) {
    const auto found = result.resultsList().find(ground_ + "/background");
    if (found == result.resultsList().end()) return;
    auto* picture = found->second.object<tarvex::ViewDefinition>();
    const Ref<platform::DisplayObject> ground = picture ? picture->getNew() : nullptr;
    if (!ground) return;
    ground->setY(groundTop);
    LevelViews::close(groundScreen);
    LevelViews::open(ground, groundScreen, tarvex::GameLayer::MAIN_1);
    // The libraries are released after the old picture has been closed. The set can hold several
    // former ones, when levels were changed before their background showed, and it is reduced to
    // the present one.
    for (const std::string& former : std::exchange(grounds_, {ground_})) {
        if (former != ground_) Render::clearContent(former);
    }
}

void DirectPlay::onStarted(const Result&) {
    // A room that is not active after the start has not taken the level, so the panels are removed
    // again and the player gets the note.
    if (!view().get<GameRoomMediator>()->active()) {
        view().del<InGameGUI>();
        return refuse("level_unreadable");
    }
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
    // shown_ is emptied before the handle is finished, so a listener that opens another level at
    // that moment meets no old handle. One that is already back in the pool is left alone.
    const Ref<Progress> progress = std::exchange(shown_, nullptr);
    if (progress && !progress->inPool()) progress->finishProcess();
}

void DirectPlay::refuse(std::string_view textKey) {
    // Any other key is taken to mean the end of the levels and brings the title for it.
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
    // The first time the balls run out the offer is made, the second time the session ends.
    // begin() resets the flag, so a retry has its offer again.
    if (std::exchange(presentGiven_, true)) {
        send(Names::SESSION_COMPLETE);
    } else {
        view().reg<MoreBallsMediator>();
    }
}

void DirectPlay::onComplete(const platform::Notification& notification) {
    const auto* end = notification.body<LevelCompleteVO>();
    const auto* counters = model().get<GameRoomProxy>();
    // A notification without a body, or one that comes when no level is active, opens no window.
    if (!end || !counters || !counters->isActive()) return;
    Audio::stop(Sounds::SOUND_INGAME_RIOTMODE);
    send(Names::DEACTIVATE_PANDA);
    if (end->iProgress) end->iProgress->finishProcess();

    const bool goalReached = end->iCompleteType == LevelCompleteType::WIN;
    if (end->iCompleteType == LevelCompleteType::EXIT) {
        // Leaving by choice counts neither as won nor as lost, so nothing is stored and no window
        // appears.
        leave();
    } else if (goalReached && end->iResultScore >= counters->bronzeScoreGoal) {
        auto& store = *model().get<LocalDataProxy>();
        // Progress is stored when the level is at least the one reached: with 7 stored, winning
        // level 7 stores 8, and winning level 3 again changes nothing.
        if (number() >= store.getData(reachedLevel).asNumber()) {
            store.setData(number() + 1, reachedLevel);
            send(tarvex::BaseNotifications::FLUSH_LOCAL_DATA);
        }
        view().reg<LevelWonMediator>(counters->stars(), end->iResultScore);
    } else {
        // Also reached with the goal met but the score below the bronze mark, and the flag tells
        // the window which of the two it was.
        view().reg<LevelLostMediator>(goalReached);
    }
}

}  // namespace game
