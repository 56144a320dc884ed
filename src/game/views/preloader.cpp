/*
 * Runs the start screen: an animated comic with its buttons, then a loading bar that takes the
 * screen away when full. The graphics, the composition and the screen follow one another through
 * callbacks. The comic stops at its first step for the player's choice, which a connected player
 * skips, and goOn() moves it to the loading step and calls the waiting callback. setPercent()
 * feeds the bar and, at 1, finishes the progress and removes the mediator, unless a timed fill has
 * yet to run. comic_ may be null, in which case the game goes on without a screen.
 */
#include "game/views/preloader.h"

#include <string>
#include <utility>

#include "game/httpProtocol/connection.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/views/full_screen.h"
#include "game/views/widgets/living.h"
#include "game/zovedu_reduzu.h"
#include "platform/core/clock.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/framework/render/views/text.h"
#include "tarvex/utils/log.h"

namespace game {

using tarvex::Composition2D;
using tarvex::LocalizationProxy;
using tarvex::Render;
using tarvex::Text2D;

namespace {

constexpr const char* graphics = "kits/comics_kit.kit";
constexpr const char* composition = "compositions/comics/comics_vertical.json";
constexpr std::string_view buttonsStep = "step_1";
constexpr std::string_view loadingStep = "step_2";
constexpr double fps = 30;
constexpr int tipsCount = 9;
constexpr int secondsPerTip = 3;
constexpr int loopsCount = 6;        // "anim_1" and on: what keeps moving while the comic waits
constexpr double msPerPercent = 30;  // of a bar that has nothing to wait for

// Cuts off and does not round: 0.999 reads as 99%.
std::string percentText(double time) { return std::to_string(static_cast<int>(time * 100)) + "%"; }

}  // namespace

void PreloaderRenderMediator::onRegister() {
    if (auto* layers = view().get<tarvex::LayersMediator>()) layers->setNormalSize();
    // A desktop's window may be three times as wide as the stage.
    const bool drawn = view().get<tarvex::RootStageMediator>()->stage().gpu();
    if (drawn && !view().has<FullScreenMediator>()) view().reg<FullScreenMediator>();
    // The kit comes first, because onComic() asks whether it has been given up and must not ask
    // before this load has ended.
    Render::loadContentToGPU(graphics, {this, &PreloaderRenderMediator::onGraphics});
}

void PreloaderRenderMediator::onGraphics() {
    Render::getView(composition, {this, &PreloaderRenderMediator::onComic});
}

void PreloaderRenderMediator::onComic(const tarvex::Result& result) {
    auto* const blueprint = result.data().object<tarvex::ViewDefinition>();
    const tarvex::ContentGroup* const kit = model().get<tarvex::TexturesProxy>()->getGroup(graphics);
    // Without its pictures there would be nothing to tap.
    if (blueprint && !(kit && kit->givenUp())) comic_ = blueprint->getNew<Composition2D>();
    ZoveduReduzu::removeBar();
    if (comic_) {
        buildScreen();
    } else {
        tarvex::log::errorWithoutStackTrace("There is no start screen: the game begins without it.");
        goOn();
    }
}

void PreloaderRenderMediator::buildScreen() {
    comic_->setLoop(false);
    comic_->setFps(fps);
    // Added before play() below, so that the comic cannot pass the step unheard.
    comic_->addFrameListener(buttonsStep, {this, &PreloaderRenderMediator::onFirstStep});
    const bool russian = model().get<LocalizationProxy>()->language() == tarvex::Language::RUSSIAN;
    comic_->child<Composition2D>("logo").gotoLabel(russian ? "ru" : "en");
    for (int i = 1; i <= loopsCount; ++i) {
        auto* clip = comic_->getExemplarByName<tarvex::IClip>("anim_" + std::to_string(i));
        // A clip that the composition lacks is passed over.
        if (!clip) continue;
        clip->setLoop(true);
        clip->setFps(fps);
        clip->play();
    }
    // setPercent() may have been called before the comic arrived, so the text starts from shown_
    // and not from 0.
    comic_->child<Text2D>("loader.percents").setText(percentText(shown_));
    comic_->child("loader.progress").setScaleX(0.01);
    for (const std::string_view name : {"btnPlay", "btnConnect"})
        comic_->child(name).setVisible(!FBConnectManager::isFBConnected());
    refillTexts();
    comic_->play();

    container_ = platform::make<tarvex::Sprite2D>();
    container_->addChild(comic_);
    send(tarvex::LayersNotifications::OPEN_LAYER,
         platform::make<tarvex::OpenLayerVO>(container_, std::string(NAME), tarvex::GameLayer::PRELOADER));
    // onSecond() and refillTexts() use comic_ without a check in what they call; that holds
    // because these listeners are added only when there is a comic.
    addNotificationListener(tarvex::BaseNotifications::TICKER_STEP_SECOND,
                            {this, &PreloaderRenderMediator::onSecond});
    addNotificationListener(tarvex::TextCommands::LANGUAGE_CHANGED,
                            {this, &PreloaderRenderMediator::refillTexts});
}

void PreloaderRenderMediator::onFirstStep() {
    comic_->removeFrameListener(buttonsStep, {this, &PreloaderRenderMediator::onFirstStep});
    comic_->stop();
    if (FBConnectManager::isFBConnected()) return goOn();  // he has nothing to choose
    prepareButton("btnPlay", {this, &PreloaderRenderMediator::goOn});
    prepareButton("btnConnect", {this, &PreloaderRenderMediator::connect});
}

void PreloaderRenderMediator::connect() {
    // Offline, the buttons stay as they are and the player can still choose to play.
    if (!ConnectionObserver::isOnline()) return screens::openNoInternet();
    FBConnectManager::loginFacebook({this, [this](bool connected) {
                                         // The answer may come after the player has pressed play;
                                         // goesOn_ keeps it from starting the game a second time.
                                         // A login that fails leaves the screen waiting.
                                         if (connected && !goesOn_) goOn();
                                     }});
}

void PreloaderRenderMediator::prepareButton(std::string_view name, const platform::Callback<>& onPush) {
    auto& button = comic_->child<Composition2D>(name);
    // buildScreen() may have hidden the button because of a connection that is gone by now.
    button.setVisible(true);
    makeButton(button, onPush);
}

void PreloaderRenderMediator::refillTexts() {
    const auto& texts = *model().get<LocalizationProxy>();
    comic_->child<Text2D>("btnPlay.txt").setText(texts.getText("button_play"));
    comic_->child<Text2D>("btnConnect.txt").setText(texts.getText("button_fb_connect"));
}

void PreloaderRenderMediator::goOn() {
    if (comic_) {
        comic_->gotoLabel(loadingStep);
        for (const std::string_view name : {"btnPlay", "btnConnect", "btnPanel"})
            comic_->child(name).setVisible(false);
    }
    // Set before the call, so that a callback handed over from now on runs at once in
    // setOnPlayBtnPush().
    goesOn_ = true;
    // The callback is taken out before it is called, so a later goOn() does not find it again.
    std::exchange(onPlayBtnPush_, nullptr)();
}

void PreloaderRenderMediator::setOnPlayBtnPush(const platform::Callback<>& callback) {
    // The way may already be open before the callback is handed over, for instance when there is
    // no comic.
    if (goesOn_) {
        callback();
    } else {
        onPlayBtnPush_ = callback;
    }
}

void PreloaderRenderMediator::setPercent(double time) {
    // A jump from 0 straight to 1 means there was nothing to wait for, so the bar is filled by a
    // timer instead. That timer is started by onSecond(), which listens only when there is a
    // comic; without one the fill must not be armed, or the screen would not finish.
    if (shown_ == 0 && time == 1) {
        fillArmed_ = comic_ != nullptr;
    } else if (shown_ != 1 && comic_) {
        comic_->child<Text2D>("loader.percents").setText(percentText(shown_));
        comic_->child("loader.progress").setScaleX(shown_);
    }
    shown_ = time;
    // Goes on to the end only when the bar is full, the mediator is registered, no fill is pending
    // and the progress is not yet back in its pool.
    if (shown_ < 1 || !facade() || fillArmed_ || progress_->inPool()) return;
    const platform::Ref<PreloaderRenderMediator> held(this);  // the view lets go of it
    progress_->finishProcess();
    view().del(*this);
    send(tarvex::LayersNotifications::CLOSE_SCREEN,
         platform::make<tarvex::CloseLayerWithNameVO>(std::string(NAME)));
}

void PreloaderRenderMediator::onSecond() {
    if (++seconds_ % secondsPerTip == 0) showTip();
    if (!fillArmed_) return;
    // This runs again each second while the fill lasts, so the old timer goes first and two never
    // count at once. fillCount_ carries on where it was.
    platform::Timers::cancel(fillTimer_);
    fillTimer_ = platform::Timers::every(msPerPercent, {this, &PreloaderRenderMediator::fill});
}

void PreloaderRenderMediator::showTip() {
    // Draws until the tip differs from the last one, so tipsCount must stay above 1 or the loop
    // would not end.
    int tip = lastTip_;
    while (tip == lastTip_) tip = platform::Random::below(tipsCount);
    lastTip_ = tip;
    const auto& texts = *model().get<LocalizationProxy>();
    auto& field = comic_->child<Text2D>("textHelp.txt");
    field.setAutoScale(true);
    field.setText(texts.getText("preloader_text_help_" + std::to_string(tip)));
}

void PreloaderRenderMediator::fill() {
    // The 100th tick sets 1 but fillArmed_ still holds the end back. The 101st, about 3 seconds
    // after the start, disarms it and calls setPercent(1) again, which now closes the screen.
    if (++fillCount_ <= 100) {
        setPercent(fillCount_ / 100.0);
        return;
    }
    fillArmed_ = false;
    platform::Timers::cancel(fillTimer_);
    setPercent(1);
}

void PreloaderRenderMediator::dispose() {
    // A fill that is still running would otherwise call setPercent() on a screen that has been
    // taken down.
    platform::Timers::cancel(fillTimer_);
    Render::clearContent(graphics);
    if (container_) container_->removeChildren(0, -1, true);
    comic_.reset();
    container_.reset();
    onPlayBtnPush_ = nullptr;
    // A screen taken down before its bar was full still finishes its progress here; one that
    // setPercent() has already returned to the pool is left alone.
    if (!progress_->inPool()) progress_->finishProcess();
    Mediator::dispose();
}

}  // namespace game
