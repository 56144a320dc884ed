#pragma once

#include "game/controller/open_screen_vo.h"
#include "game/views/windows/level/level_window.h"
#include "platform/core/guard.h"

namespace game {

/// What both windows after a win have: petals, and a word of the hero.
class WonWindow : public LevelWindow {
public:
    /// The key of his word; it is drawn by lot.
    const std::string& saying() const { return saying_; }

protected:
    WonWindow(std::string_view name, Commands its);
    void fill() override;

private:
    std::string saying_;
};

/// A level is won: its stars and its score. However it is closed, it leads back to the map or the moon.
class LevelCompleteMediator final : public WonWindow {
public:
    static constexpr std::string_view NAME = "LevelCompleteMediator";
    LevelCompleteMediator();

    /// A window for the screen that comes next.
    void addPostWindow(OpenWinRequest request) { postWindows_.push_back(std::move(request)); }
    void goOn();
    void writeScore() const { setText("result.txtProgress", groupedNumber(counted_)); }

private:
    void fill() override;
    void opened() override;
    void backdropTouched() override { goOn(); }
    void showGoal() const;
    void dropStars();
    void showPiece();
    void queuePuzzleWindows();
    bool leadsToGate() const;
    void switchScreen();

    WindowRequests postWindows_;
    platform::Ref<platform::DisplayObject> piece_;
    int counted_ = 0;
    platform::Switch::Guard counting_;
};

/// A bonus level is won: what it has paid.
class BonusLevelCompleteMediator final : public WonWindow {
public:
    static constexpr std::string_view NAME = "BonusLevelCompleteMediator";
    BonusLevelCompleteMediator();
    void goOn();

private:
    void fill() override;
    void backdropTouched() override { goOn(); }
};

/// Follows the last level of the earth, or of the moon.
class GameEndMediator final : public LevelWindow {
public:
    static constexpr std::string_view NAME = "GameEndMediator";
    GameEndMediator();

    /// Whoever has nothing left to play is invited to find his friends, if he can.
    const bool asksToConnect;
};

}  // namespace game
