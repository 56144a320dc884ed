/*
 * Covers the stage with a picture, a tip and a loading bar, and fades them out when the mediator
 * is removed. Registration loads the graphics first, then both compositions, and build() joins
 * them under one root and starts the frame step. That step eases the bar, brings in the words
 * after a delay and ends the owner's handle. The functions in screens are the way in for callers
 * who do not hold the mediator.
 */
#include "game/views/splash_screen.h"

#include <algorithm>
#include <utility>

#include "game/callers.h"
#include "game/dataBase/common/ceremony.h"
#include "game/views/content_names.h"
#include "game/views/mediators.h"
#include "game/views/preloader.h"
#include "game/views/stage.h"
#include "game/views/widgets/clips.h"
#include "game/zovedu_reduzu.h"
#include "platform/core/clock.h"
#include "platform/core/pace.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::make;
using platform::Ref;
using tarvex::Composition2D;
using tarvex::LayersMediator;
using tarvex::Progress;
using tarvex::Render;
using tarvex::Text2D;

namespace {

constexpr const char* backLink = "compositions/ui/splash_screen/backCmp.json";
constexpr const char* tipsLink = "compositions/ui/splash_screen/txtTips.json";
constexpr const char* fadingScreen = "SplashScreenFading";
constexpr int tipsCount = 9;
constexpr double fadeSeconds = 0.25;
constexpr int wordlessMs = 600;  // a short loading is over before anybody could read a tip

// A link that is missing from the results, or has no view definition, gives an empty composition,
// so back_ and tips_ are not null once build() has run.
Ref<Composition2D> instanceOf(const tarvex::Result& result, std::string_view link) {
    const auto found = result.resultsList().find(link);
    auto* blueprint =
        found == result.resultsList().end() ? nullptr : found->second.object<tarvex::ViewDefinition>();
    const Ref<Composition2D> made = blueprint ? blueprint->getNew<Composition2D>() : nullptr;
    return made ? made : make<Composition2D>();
}

}  // namespace

SplashScreenMediator::SplashScreenMediator(Ref<Progress> onScreen) : onScreen_(std::move(onScreen)) {}
SplashScreenMediator::~SplashScreenMediator() = default;

void SplashScreenMediator::onRegister() {
    // isStageFree() answers false while this is held, which keeps back whatever waits for a quiet
    // stage.
    ceremony_ = ceremonies().hold();
    Render::loadContentToGPU(Content::TOP_LEVEL, {this, &SplashScreenMediator::onGraphics});
}

void SplashScreenMediator::onGraphics() {
    const auto both = Progress::get({this, &SplashScreenMediator::build});
    // A view that is ready at once could otherwise end the group while the second has not been
    // added, and build() would run with one result.
    both->setFinishWithChildren(false);
    for (const char* link : {backLink, tipsLink})
        Render::getView(link, {}, both->concat(make<Progress>(link)));
    both->setFinishWithChildren(true);
}

void SplashScreenMediator::build(const tarvex::Result& result) {
    back_ = instanceOf(result, backLink);
    back_->setInnerFPS(30);
    // flyByNight() may come before the picture exists; then it only sets the flag, and the label
    // is shown here.
    if (night_) flyByNight();
    for (const auto& child : back_->children()) {
        if (auto* clip = dynamic_cast<tarvex::IClip*>(child.get())) clip->play();
    }
    tips_ = instanceOf(result, tipsLink);
    tips_->child<Text2D>("txt").setAutoScale(true);
    wordsAt_ = platform::Pace::now() + wordlessMs;
    showWords(false);

    root_ = make<tarvex::Sprite2D>();
    root_->setName("splash");
    root_->addChild(back_);
    root_->addChild(tips_);
    fillTexts();
    // Progress reported during the loading was kept in latest_ and reaches the bar only now.
    onProgress(latest_);
    addNotificationListener(tarvex::TextCommands::LANGUAGE_CHANGED, {this, &SplashScreenMediator::fillTexts});

    // The layer shows one screen at a time, so the fading picture of an earlier splash has to go
    // before this one can stand there.
    view().get<LayersMediator>()->closeWithName(fadingScreen, true);
    showOnStage(root_, NAME, tarvex::GameLayer::FRONT);
    everyFrame({this, &SplashScreenMediator::onFrame});
}

void SplashScreenMediator::fillTexts() {
    const auto* texts = model().get<tarvex::LocalizationProxy>();
    if (!texts) return;
    tips_->child<Text2D>("txt").setText(
        texts->getText("preloader_text_help_" + std::to_string(platform::Random::below(tipsCount))));
    back_->child<Text2D>("txtLoading").setText(texts->getText("splashScreen_loading"));
}

void SplashScreenMediator::flyByNight() {
    night_ = true;
    if (back_) showLabel(*back_, "night");
}

void SplashScreenMediator::showWords(bool visible) {
    for (const char* name : {"panel", "txtLoading", "bar"}) back_->child(name).setVisible(visible);
    tips_->setVisible(visible);
}

void SplashScreenMediator::onFrame() {
    if (!tips_->visible() && platform::Pace::now() >= wordsAt_) showWords(true);
    onProgress(latest_);
    // The exchange leaves null behind, so the owner's handle is ended on the first frame only.
    endHandle(std::exchange(onScreen_, nullptr));
}

// Each call closes a twentieth of the gap, and onFrame() repeats it with the last fraction. From 0
// towards 0.5 the bar's value goes to 0.025, then to about 0.049; below 0.04 it is drawn as 0.04.
// A fraction of 1 fills it at once.
void SplashScreenMediator::onProgress(double fraction) {
    constexpr double framesToFollow = 20, shortestBar = 0.04;
    latest_ = fraction;
    shown_ = fraction >= 1 ? 1 : shown_ + (fraction - shown_) / framesToFollow;
    if (back_) back_->child("bar.fill").setScaleX(std::max(shown_, shortestBar));
}

void SplashScreenMediator::beforeRemoval() {
    // The layer under the mediator's own name is closed first, because fadeAway() opens the same
    // root again under another name. Without a root nothing was built, and there is nothing to
    // fade.
    send(tarvex::LayersNotifications::CLOSE_SCREEN, make<tarvex::CloseLayerWithNameVO>(std::string(NAME)));
    if (root_) fadeAway();
    send(tarvex::BaseNotifications::FLUSH_LOCAL_DATA);
}

/// The picture outlives the mediator by a moment, and lets touches through to the new screen.
void SplashScreenMediator::fadeAway() {
    auto* const layers = view().get<LayersMediator>();
    root_->setName("fadingSplash");
    root_->setTouchable(false);
    layers->open(root_, fadingScreen, tarvex::GameLayer::FRONT);
    // It captures the layers and not the mediator, which is gone before the tween ends.
    const auto remove = [layers] { layers->closeWithName(fadingScreen, true); };
    platform::Tween::to(root_.get(), fadeSeconds, {{"alpha", 0}})->onComplete({layers, remove});
}

// The kit is small and stays on the graphics card: the next splash has to be there within the frame in which
// the old screen goes.
void SplashScreenMediator::dispose() {
    // A handle is left here only if the splash goes before its first frame. Failing it tells the
    // owner, who would otherwise wait on.
    if (const Ref<Progress> onScreen = std::exchange(onScreen_, nullptr))
        onScreen->fail("the splash went before it was seen");
    root_.reset();
    back_.reset();
    tips_.reset();
    Mediator::dispose();
}

// When something covers the stage already, the callback runs before this returns and no second
// splash is registered.
void screens::cover(const platform::Callback<>& hidden) {
    if (isCovered() || ZoveduReduzu::isCovered()) return hidden();
    platform::Facade::instance().view.reg<SplashScreenMediator>(Progress::get(hidden));
}

void screens::showLoading(double fraction) {
    if (auto* splash = mediator<SplashScreenMediator>()) splash->onProgress(fraction);
}

void screens::uncover() { platform::Facade::instance().view.del<SplashScreenMediator>(); }

bool screens::isCovered() { return isUp<SplashScreenMediator>() || isUp<PreloaderRenderMediator>(); }

// The wait is needed only while the preloader still runs over a registered splash; otherwise the
// callback runs at once. After the preloader's end it comes 200 ms later.
void screens::afterStartScreen(const platform::Callback<>& gone) {
    constexpr double pause = 200;
    auto* start = mediator<PreloaderRenderMediator>();
    if (!start || !isUp<SplashScreenMediator>() || start->progress()->inPool()) return gone();
    start->progress()->addReadyListener(
        platform::Callback<>::unowned([gone] { platform::Timers::after(pause, gone); }));
}

}  // namespace game
