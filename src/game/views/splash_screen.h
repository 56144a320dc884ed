#pragma once

#include <string_view>

#include "game/screens.h"
#include "platform/core/guard.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {
class Composition2D;
class Sprite2D;
}  // namespace tarvex

namespace game {

/// The sky with a tip that covers the stage while the next screen or a level loads. Its owner registers it,
/// starts the heavy work when the handle ends, and removes it afterwards. While it is registered, windows
/// that open by themselves hold back.
class SplashScreenMediator final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "SplashScreenMediator";

    /// `onScreen` ends on the first frame after the splash has covered the stage.
    explicit SplashScreenMediator(platform::Ref<tarvex::Progress> onScreen = {});
    ~SplashScreenMediator() override;
    void onRegister() override;
    void beforeRemoval() override;
    void dispose() override;

    /// The way leads to the moon. Wherever the moon is left, it is night by itself.
    void flyByNight();
    /// How far the owner's loading is, from 0 to 1: `{splash, &SplashScreenMediator::onProgress}`.
    void onProgress(double fraction);

private:
    void onGraphics();
    void build(const tarvex::Result& result);
    void fillTexts();
    void showWords(bool visible);
    void onFrame();
    void fadeAway();

    platform::Ref<tarvex::Progress> onScreen_;
    platform::Ref<tarvex::Sprite2D> root_;
    platform::Ref<tarvex::Composition2D> back_, tips_;
    platform::Switch::Guard ceremony_;
    std::int64_t wordsAt_ = 0;
    bool night_ = screens::isOnMoon();
    double latest_ = 0;
    double shown_ = 0;  // follows it softly
};

}  // namespace game
