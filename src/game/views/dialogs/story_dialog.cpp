/*
 * Plays a two-line story scene over the game and then removes itself. Registering loads the kits,
 * then the scene, then the speakers' pictures; `startWhenFree` waits for both the scene and a
 * moment without windows, and is asked again when either may have changed. The first line leads to
 * the second after a pause or a tap; a tap after the second, the button or the time limit closes
 * the dialog. `reading_`, `answered_` and `closing_` keep these competing calls apart, and
 * `dispose` gives back what was taken and reports the end.
 */
#include "game/views/dialogs/story_dialog.h"

#include "game/dataBase/common/ceremony.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/screens.h"
#include "game/sounds/sounds.h"
#include "game/views/mediators.h"
#include "game/views/stage.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/picture.h"
#include "game/views/windows/action/offer_window.h"
#include "platform/scene/renderer.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Timers;
using tarvex::Composition2D;
using tarvex::WindowsCommands;

namespace {

constexpr double pauseBetweenLinesMs = 1000;
constexpr double closingSeconds = 0.15;

void rustle() { playSound(Sounds::SOUND_MAP_WINDOW_OPEN); }

}  // namespace

bool screens::openDialog(const DialogData& dialog) {
    // A second dialog is refused, not queued; the caller learns it from the result.
    if (isUp<DialogMediator>()) return false;
    platform::Facade::instance().view.reg<DialogMediator>(dialog);
    return true;
}

void DialogMediator::onRegister() {
    view().del<OfferWindowMediator>();
    pausesWindows_ = dialog_.windows == DialogData::WINDOWS_BREAK;
    if (pausesWindows_) send(WindowsCommands::PAUSE_WINDOWS);
    // `free_` is true from the start unless the dialog pauses the windows or has to come after
    // them.
    free_ = !pausesWindows_ && dialog_.windows != DialogData::WINDOWS_AFTER;
    addNotificationListener(WindowsCommands::MANAGER_CHANGED, {this, &DialogMediator::startWhenFree});
    // The scene is not there yet, so nothing plays, but a moment without windows is already noted
    // in `free_`, which stays true from then on.
    startWhenFree();
    std::vector<std::string> links = dialog_.kits;
    links.emplace_back("kits/dialogs.kit");
    kits_.hold(links, {this, &DialogMediator::load});
}

void DialogMediator::load() {
    tarvex::Render::getView("compositions/dialogs/story_dialog.json", {this, &DialogMediator::onScene});
}

void DialogMediator::onScene(const tarvex::Result& loaded) {
    scene_ = viewFrom<Composition2D>(loaded);
    if (!scene_) {
        tarvex::log::warning("The dialog \"", dialog_.topic, "\" cannot be shown.");
        return view().del(*this);
    }
    cast(dialog_.leftSpeaker, "actorA");
    cast(dialog_.rightSpeaker, "actorB");
    startWhenFree();
}

/// A speaker whose picture cannot be had stays away; the scene plays all the same.
void DialogMediator::cast(const DialogData::Speaker& speaker, const std::string& placeholder) {
    if (speaker.urn.empty()) return;
    const auto enter = [this, speaker, placeholder](const tarvex::Result& loaded) {
        const auto actor = viewFrom(loaded);
        if (!actor) return;
        actor->setTransformationMatrix(speaker.transform);
        if (auto* clip = dynamic_cast<Composition2D*>(actor.get())) bringToLife(*clip);
        scene_->child<Composition2D>(placeholder).addChild(actor);
    };
    tarvex::Render::getView(speaker.urn, {this, enter});
}

/// A window that comes while the pictures are still loading does not hold it up.
void DialogMediator::startWhenFree() {
    free_ = free_ || !view().get<tarvex::WindowsManager>()->isWindowVisible();
    if (!free_ || !scene_ || playing_) return;
    playing_ = true;
    input_.take(*this);
    bringToLife(*scene_);
    makeButton(scene_->child("btnClose"), {this, &DialogMediator::close});
    writeLines();
    // Listens only from here on, because `writeLines` needs the scene.
    addNotificationListener(tarvex::TextCommands::LANGUAGE_CHANGED, {this, &DialogMediator::writeLines});
    showOnStage(scene_, NAME, tarvex::GameLayer::DIALOGS);

    rustle();
    // Without looping, a label runs to its end, and `complete` can mark the line as said.
    scene_->setLoop(false);
    scene_->addEventListener(platform::Event::complete, {this, &DialogMediator::onLineSaid});
    scene_->child("backImg").addEventListener(platform::Event::touched,
                                              {this, &DialogMediator::onBackTouched});
    scene_->playLabel("first");
    // The limit counts from the start of play; if the dialog is already closing by then, `close`
    // ignores the call.
    if (const auto seconds = model().get<DialogsProxy>()->secondsToEnd())
        Timers::after(1000.0 * *seconds, {this, &DialogMediator::close});
}

void DialogMediator::writeLines() {
    scene_->child<tarvex::Text2D>("txtA.txt").setText(localized("topic_" + dialog_.topic + "_first"));
    scene_->child<tarvex::Text2D>("txtB.txt").setText(localized("topic_" + dialog_.topic + "_second"));
}

void DialogMediator::onLineSaid() {
    if (closing_) return;
    // The hold doubles as the sign that a line is finished: while it is empty, taps on the
    // background are ignored.
    reading_ = wordsToRead().hold();
    if (!answered_) Timers::after(pauseBetweenLinesMs, {this, &DialogMediator::saySecondLine});
}

void DialogMediator::saySecondLine() {
    // Timer and tap can both ask for the answer; the first sets `answered_`, and the other returns
    // here instead of playing the line twice.
    if (closing_ || std::exchange(answered_, true)) return;
    reading_.release();
    rustle();
    scene_->playLabel("second");
}

/// A tap leads on, to the answer and then back to the game. What is just being said has to be said first.
void DialogMediator::onBackTouched(const platform::Event& event) {
    const platform::Touch* const touch = event.touch(scene_->child("backImg"), platform::TouchPhase::began);
    if (!reading_ || !touch || !platform::Renderer::current()->press(*touch)) return;
    answered_ ? close() : saySecondLine();
}

/// A scene that has not begun cannot be skipped.
void DialogMediator::close() {
    if (!playing_ || std::exchange(closing_, true)) return;
    reading_.release();
    if (model().get<TutorialProxy>()->getStepData(dialog_.topic)) TutorialProxy::pass(dialog_.topic);
    // The rewind is to take 0.15 s at most: from frame 90 that needs 90 / 0.15 = 600 frames a
    // second. Near the beginning the scene's own rate is the higher one and is used.
    const double fps = std::max(scene_->fps(), scene_->currentFrame() / closingSeconds);
    playBackwards(*scene_, fps, {this, [this] { view().del(*this); }});
}

void DialogMediator::dispose() {
    input_.release();
    if (std::exchange(playing_, false)) takeOffStage(NAME);
    if (std::exchange(pausesWindows_, false)) send(WindowsCommands::RESUME_WINDOWS);
    scene_.reset();
    kits_.release();
    Mediator::dispose();
    // Sent last, when stage, input and windows are given back, and also for a dialog that never
    // came to play.
    send(GameNotifications::DIALOG_COMPLETE);
}

}  // namespace game
