#pragma once

#include "game/dataBase/boosters/boosters.h"
#include "game/views/windows/level/level_window.h"

namespace game {

class BoosterBoardCmp;

/// A window in which the player chooses what to take into the level: its layout has `boosterBoxes` and
/// `tooltips`. A new booster is presented when the window has opened, and comes along.
class BoosterWindow : public LevelWindow {
public:
    /// In the order in which they were chosen.
    const BoosterItems& activatedItems() const { return chosen_; }

protected:
    using LevelWindow::LevelWindow;
    void fill() override;
    void opened() override;
    /// Starts the level with what is chosen.
    void startLevel();

    // How the boxes answer.
    bool choosesOnPress = false;
    /// A new booster that has just been presented comes along.
    bool keepsPresented = false;
    bool obeysUserControl = false;

private:
    friend class BoosterBoardCmp;
    void updateBoosters();
    bool isChosen(const BoosterItem* booster) const;
    void setChosen(BoosterItem* booster, bool chosen);

    BoosterItems chosen_;
    std::vector<platform::Weak<BoosterBoardCmp>> boxes_;
};

}  // namespace game
