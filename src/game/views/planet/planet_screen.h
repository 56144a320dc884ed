#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/views/kits.h"
#include "game/views/world/gestures.h"
#include "game/views/world/screen_switch.h"
#include "game/views/world/world_screen.h"

namespace game {

class PlanetManager;

/// The earth from above: a carousel of continents, of which one is in front. A swipe, or a tap on the one
/// that waits in the sky, turns it. A continent is loaded when it is first needed, and stays.
class PlanetMediator final : public WorldScreen {
public:
    static constexpr std::string_view NAME = "PlanetMediator";

    explicit PlanetMediator(platform::Ref<tarvex::Progress> built = {});
    ~PlanetMediator() override;
    void dispose() override;

    // Nothing happens while it turns, or while the player's input is off.
    void goToNext() { turnBy(1); }
    void goToPrev() { turnBy(-1); }
    void goTo(std::string_view continent);

private:
    /// One turn of the carousel.
    struct Spinner {
        double time = 0;
        platform::Ref<PlanetManager> planetA;  // leaves the front
        platform::Ref<PlanetManager> planetB;  // comes
        int direction = 1;                     // 1: from the right
    };

    void load(tarvex::Progress& loading) override;
    void build() override;
    void opened() override;
    void loadContinent(int number, tarvex::Progress& loading);
    void addSky();
    /// It has been loaded.
    const platform::Ref<PlanetManager>& continent(int number);

    void onTouch(const platform::Event& event);
    void refresh();
    void turnBy(int step);
    void startSpin();
    void updateSpin();
    void endSpin();

    Kits kits_;
    platform::Ref<tarvex::ViewDefinition> sky_;
    platform::Ref<platform::Container> scene_;
    std::vector<platform::Ref<PlanetManager>> continents_;  // by their numbers; null until they are needed
    platform::Ref<PlanetManager> front_;
    /// The number of the continent in front, or of the one that is on its way there.
    int target_ = 1;
    Spinner spinner_;
    bool takesSwipes_ = true;
    bool swiped_ = false;  // by the finger that is on the stage
    FingerWay finger_;
};

/// "OpenLobby". A planet that is on the screen stays as it is.
class OpenPlanetCommand final : public ScreenSwitchCommand {
public:
    OpenPlanetCommand();

private:
    void openScreen(const platform::Ref<tarvex::Progress>& built) override;
};

}  // namespace game
