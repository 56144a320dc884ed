/*
 * Asks whether to give up a running level, and stops the stage behind it after eight seconds
 * without a touch. fill() shows what leaving would cost and starts the idle timer through wake(),
 * which also runs on touches and on leaving. When the timer runs out, still_ holds a Standstill,
 * and destroying that sets everything going again. The button for ending calls quit(), which
 * reports the exit with the score; the sound switches leave the window open, and other buttons
 * just close it.
 */
#include "game/views/windows/level/quit_window.h"

#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/hearts/lives.h"
#include "game/game_notifications.h"
#include "game/mechanics/counters.h"
#include "game/mechanics/names.h"
#include "game/screens.h"
#include "game/views/gui/goal_popup.h"
#include "game/views/mediators.h"
#include "game/views/widgets/sound_switches.h"
#include "platform/scene/renderer.h"

namespace game {

using platform::Timers;

namespace {

class LevelQuitButtonsCommand final : public WindowButtons<LevelQuitMediator> {
    void pressed(const std::string& button) override {
        if (button == "btnEndGame") return window().quit();
        if (isSoundSwitch(button)) return flipSoundSwitch(*window().display(), button);
        closeWindow();
    }
};

class LevelQuitTextUpdateCommand final : public WindowTexts<LevelQuitMediator> {
    void write(LevelQuitMediator& window) override {
        window.setText("txtDescription",
                       localized(!window.costsLife()            ? "level_quit_window_description_free"
                                 : window.level().isMoonLevel() ? "level_quit_window_description_moon"
                                                                : "level_quit_window_description_earth"));
    }
};

}  // namespace

/// While it is there, everything on the stage stands still, and needs no drawing.
class LevelQuitMediator::Standstill {
public:
    // Without a renderer there is no clock to take clips from, and only the tweens are paused.
    Standstill() {
        if (auto* renderer = platform::Renderer::current()) stop(*renderer->stage(), renderer->clock());
        platform::Tween::pauseAll();
    }
    // A copy would resume the tweens and put the clips back once more when it is destroyed.
    Standstill(const Standstill&) = delete;
    Standstill& operator=(const Standstill&) = delete;
    ~Standstill() {
        platform::Tween::resumeAll();
        auto* renderer = platform::Renderer::current();
        // Clips are held weakly, as the stop must not keep them alive. One that has gone or left
        // the stage meanwhile is not put back on the clock.
        for (const auto& clip : stopped_) {
            const auto* view = dynamic_cast<platform::DisplayObject*>(clip.get());
            if (renderer && view && view->stage()) renderer->clock().add(clip.get());
        }
    }

private:
    void stop(platform::DisplayObject& view, platform::AnimationClock& clock) {
        // Only clips running at this moment are noted, so those that stood still before do not
        // start on waking.
        if (auto* clip = dynamic_cast<platform::Animatable*>(&view); clip && clock.contains(clip)) {
            clock.remove(clip);
            stopped_.emplace_back(clip);
        }
        if (auto* container = dynamic_cast<platform::Container*>(&view)) {
            for (const auto& child : container->children()) stop(*child, clock);
        }
    }

    std::vector<platform::Weak<platform::Animatable>> stopped_;
};

LevelQuitMediator::LevelQuitMediator()
    : LevelWindow(NAME, Priority::PRIORITY_NORMAL,
                  commands<LevelQuitButtonsCommand, LevelQuitTextUpdateCommand>()) {}

// Defined here because unique_ptr needs the complete Standstill to delete it.
LevelQuitMediator::~LevelQuitMediator() = default;

bool LevelQuitMediator::costsLife() {
    const LivesProxy& lives = level().lives();
    // With no lives left there is nothing to take, so leaving counts as free.
    return !level().testMode && !lives.isUnLimit() && lives.count() > 0;
}

void LevelQuitMediator::fill() {
    setVisible("heartIcon", !onMoon());
    setVisible("chickIcon", onMoon());
    for (const char* mood : {"heartIcon.mood", "chickIcon.mood"})
        part(mood).gotoLabel(costsLife() ? "worried" : "glad");
    setVisible("txtChickMinus", costsLife());
    showSoundSwitches(*display());
    addNotificationListener(InGameNotifications::GOAL_REACHED, {this, [this] { close(); }});
    display()->addEventListener(platform::Event::touched, {this, &LevelQuitMediator::wake});
    wake();
}

/// This is the level's pause, too: when the player has walked away, the machine may rest.
void LevelQuitMediator::wake() {
    constexpr double patience = 8000;
    // The old standstill must end before a new timer starts, and the pending timer is cancelled so
    // that only one runs. While the window closes none is started, so nothing freezes the stage
    // after it.
    still_.reset();
    Timers::cancel(dozing_);
    if (!isClosing())
        dozing_ = Timers::after(patience, {this, [this] { still_ = std::make_unique<Standstill>(); }});
}

void LevelQuitMediator::quit() {
    view().del<PopupStartLevelMediator>();
    // Read before GAME_QUIT goes out, so that its listeners cannot change the score reported here.
    const int score = model().get<GameRoomProxy>()->score().current();
    send(InGameNotifications::GAME_QUIT);
    send(GameNotifications::LEVEL_COMPLETE, platform::make<LevelCompleteVO>(LevelCompleteType::EXIT, score));
    close();
}

void LevelQuitMediator::dispose() {
    // Not left to the destructor, so the stage moves again on disposal even if the object lives on
    // a little.
    still_.reset();
    LevelWindow::dispose();
}

bool screens::asksToQuitLevel() { return isUp<LevelQuitMediator>(); }

}  // namespace game
