#pragma once

#include "game/views/preloader.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace game {

/// The start of the game, at the program's start and at each reload: it registers the game's parts, waits for
/// the stage and the levels, shows the preloader, logs the player in and opens the first screen. It runs
/// until the next reload.
class InitCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;

private:
    void onError(const std::string& message, const std::string& stack);
    void onStageReady();
    void onSocialReady();
    void onPlay();
    void chooseLanguage();
    void login();
    void onLoginEnded();
    void startAnew();
    void onLoggedIn();
    void openFirstScreen();

    platform::Weak<PreloaderRenderMediator> preloader_;
    bool loggedIn_ = false;
};

}  // namespace game
