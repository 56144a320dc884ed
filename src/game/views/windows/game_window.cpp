/*
 * Carries a window from the loading of its kits to its disposal. loadContent holds the kits, ready
 * wires the finished layout, starts the opening and calls fill, and onOpened marks its end.
 * closing plays the way back and then lets the base finish. Two flags steer the touches: open_ is
 * set once the opening has played, and leaving_ from the first moment of closing, never to be
 * cleared.
 */
#include "game/views/windows/game_window.h"

#include <algorithm>

#include "game/dataBase/common/ceremony.h"
#include "game/httpProtocol/connection.h"
#include "game/screens.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/living.h"
#include "platform/app/timers.h"
#include "platform/scene/renderer.h"
#include "tarvex/framework/audio/audio.h"

namespace game {

using platform::Callback;
using platform::DisplayObject;
using platform::Event;
using tarvex::Audio;
using tarvex::AudioGroup;
using tarvex::Composition2D;

namespace {

constexpr double deafMs = 400;
constexpr double longestClosing = 0.15;  // seconds: who has decided does not want to wait

/// What is heard when a gift's layout comes to these labels: a chest knocks and rings, a parcel rustles.
constexpr LabelSound giftSounds[]{
    {"knock1", Sounds::SOUND_MAP_CHESTKNOCK}, {"knock2", Sounds::SOUND_MAP_CHESTKNOCK},
    {"knock3", Sounds::SOUND_MAP_CHESTKNOCK}, {"knock4", Sounds::SOUND_MAP_CHESTKNOCK},
    {"opens", Sounds::SOUND_MAP_CHESTOPEN},   {"unpacked", Sounds::SOUND_INGAME_BOOSTERTAKE},
};

// Stands in for windows that name no buttons command of their own: whichever button is pressed,
// the window closes.
class CloseWindowCommand final : public tarvex::ButtonsBaseCommand {
    void pressed(const std::string&) override { closeWindow(); }
};

}  // namespace

GameWindow::GameWindow(std::string_view name, std::string_view priority, Commands its)
    : WindowBaseMediator(name, priority, its.buttons ? its.buttons : &platform::classOf<CloseWindowCommand>(),
                         its.texts),
      hasTextsCommand_(its.texts) {}

void GameWindow::setText(std::string_view path, std::string text) const {
    part<tarvex::Text2D>(path).setText(std::move(text));
}

void GameWindow::setVisible(std::string_view path, bool visible) const {
    part<DisplayObject>(path).setVisible(visible);
}

bool GameWindow::onMoon() const { return screens::isOnMoon(); }

void GameWindow::onTap(DisplayObject& button, const Callback<>& action) { makeButton(button, action); }

// ---- Opening ----

void GameWindow::loadContent(const Callback<>& then) {
    std::vector<std::string> links;
    for (const platform::Value& link : config()["kits"].items()) links.push_back(link.asText());
    kits_.hold(links, then);
}

void GameWindow::ready(Composition2D& layout) {
    // With no texts command to write the words again, the window itself refreshes its keyed texts
    // when the language changes.
    if (!hasTextsCommand_) {
        addNotificationListener(tarvex::TextCommands::LANGUAGE_CHANGED,
                                {this, [this] {
                                     for (const auto& text : getLocalizers()) text->updateText();
                                 }});
    }
    bringToLife(layout);
    showAirMasks(layout, onMoon());
    // A layout may do without "backImg"; then there is no night to touch.
    if (auto* night = layout.getExemplarByName("backImg"))
        night->addEventListener(Event::touched, {this, &GameWindow::onBackdrop});
    playSoundsAlong(layout, giftSounds);
    // It is read before fill runs, so a window has to set ceremonious earlier, as in its
    // constructor. The hold comes before playToEnd, whose callback releases it.
    if (ceremonious) opening_ = ceremonies().hold();
    layout.playToEnd({this, &GameWindow::onOpened});
    fill();
}

void GameWindow::addedToStage() {
    // A finger that was tapping when it came, and has not seen it yet, must neither press a button nor close
    // it.
    display()->setTouchGroup(true);
    // Not simply false: a window that began to close within these 400 ms must stay deaf.
    platform::Timers::after(deafMs, {this, [this] { display()->setTouchGroup(leaving_); }});
    if (!openingSound.empty()) Audio::play(openingSound, false, AudioGroup::WINDOW_OPEN_GROUP);
}

void GameWindow::onOpened() {
    opening_.release();
    open_ = true;
    opened();
}

void GameWindow::onBackdrop(const Event& event) {
    if (leaving_ || backdrop == Backdrop::never) return;
    // With Backdrop::soon a touch counts during the opening too; with whenOpen it waits for open_.
    const bool listens = open_ || backdrop == Backdrop::soon;
    const auto touches = event.touches(part<DisplayObject>("backImg"));
    if (listens && !touches.empty() && touches.front().phase == platform::TouchPhase::began &&
        platform::Renderer::current()->press(touches.front())) {
        backdropTouched();
    }
}

// ---- Closing ----

void GameWindow::closeThen(Callback<> action) {
    if (leaving_) return;
    // Stored before close(), which may run the action at once when there is nothing to play. A
    // second call is turned away above, and its action is dropped.
    beforeLeaving_ = std::move(action);
    close();
}

void GameWindow::closing(const Callback<>& canClose) {
    leaving_ = true;
    opening_.release();
    const auto actAndGo = [this, canClose] {
        // The action or canClose may let go of the last other reference to this window, so one is
        // kept until both are done.
        const platform::Ref<GameWindow> held(this);
        platform::guarded(name(), std::exchange(beforeLeaving_, {}));
        canClose();
    };
    const Callback<> leave{this, actAndGo};
    // A window closed before its layout was built has no parts, so the hook, which may reach for
    // them, is passed over.
    if (display()) platform::guarded(name(), [this] { leaving(); });
    Composition2D* const layout = display();
    // With nothing to be seen there is neither sound nor motion.
    if (!layout || !layout->stage() || !layout->visible()) return leave();

    if (closingSound) playSound(Sounds::SOUND_MAP_WINDOW_CLOSE);
    if (!closingMotion) return leave();
    // No button counts any more, whoever made it, nor for a finger that lies on it already.
    layout->setTouchGroup(true);
    // At frame 60 the rate is 60 / 0.15 = 400 frames a second, so the way back takes 0.15 s. At
    // frame 3 of a layout with 30 fps, 3 / 0.15 = 20 is less than its own rate, and 30 is used.
    playBackwards(*layout, std::max(layout->fps(), layout->currentFrame() / longestClosing), leave);
}

void GameWindow::dispose() {
    opening_.release();
    WindowBaseMediator::dispose();
    // The layout takes its pictures from the kits, so they are let go only after the base class is
    // disposed.
    kits_.release();
}

bool isOnlineOrTell() {
    const bool online = ConnectionObserver::isOnline();
    if (!online) screens::openNoInternet();
    return online;
}

}  // namespace game
