#pragma once

#include "game/controller/open_screen_vo.h"

namespace game {

class LobbyGUI;

/// The way to the map, the planet or the moon. Behind the splash it clears away the level and the other
/// screens, loads what the new one needs and builds it and the interface over it; then it takes the splash
/// away and ends the sender's handle. The sender's windows wait until the hero has landed and all prizes are
/// home. A switch that finds a splash waits for its turn.
///
/// Each screen has a small command of its own on top of this one.
class ScreenSwitchCommand : public platform::Command {
public:
    void execute(const platform::Notification& notification) final;
    void dispose() override;

protected:
    /// What the lobby's interface is told on arrival.
    using Mode = void (LobbyGUI::*)();
    ScreenSwitchCommand(const platform::Class& screen, const platform::Class& body, Mode mode);

    /// The splash has been registered, and is not drawn yet.
    virtual void onSplashRegistered() {}
    /// Registers the screen with this handle. Not called while the screen is still there.
    virtual void openScreen(const platform::Ref<tarvex::Progress>& built) = 0;
    /// The screen stands: the place for windows of its own.
    virtual void onArrival() {}

private:
    void takeTurn();
    void load();
    void passOnProgress(double time);
    void arrive();

    const platform::Class& screen_;
    const platform::Class& bodyClass_;
    Mode mode_;
    platform::Ref<tarvex::Progress> progress_;
    WindowRequests windows_;
    std::string bannerEvent_;
};

}  // namespace game
