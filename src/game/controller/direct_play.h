#pragma once

#include <array>
#include <string>
#include <string_view>

#include "game/mechanics/counters.h"
#include "game/views/gui/view_gui_unit.h"
#include "platform/app/timers.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// The way into the levels and through them while there is no map: the Play button opens the level last
/// reached, and each finished one offers the next. It shows the ground, the panels and the few windows that
/// this takes.
class DirectPlay final : public platform::Mediator {
public:
    /// Whether the game was started with a level of its own.
    static bool wanted();
    /// Opens the first screen of the game; the handle ends when it is there.
    static void open(const platform::Ref<tarvex::Progress>& shown);
    /// By its number, or the file that holds it.
    static void openLevel(const std::string& level, const platform::Ref<tarvex::Progress>& shown = {});

    // What the player may want at any moment.
    void retry() { openLevel(level_); }
    void next();
    void leave();

    /// The level, as titles name it.
    std::string title() const;

    void onRegister() override;
    void dispose() override;

private:
    using Result = tarvex::Result;

    void begin(const std::string& level, const platform::Ref<tarvex::Progress>& shown);
    /// A listener that falls silent when another level is opened.
    tarvex::Progress::ReadyListener step(void (DirectPlay::*then)(const Result&));
    void onLevel(const Result& result);
    void onPictures(const Result& result);
    void onViews(const Result& result);
    void showGround(const Result& result);
    void onStarted(const Result& result);
    void shown();
    /// Says why there is no such level.
    void refuse(std::string_view textKey);
    void clear();

    void onBallsSpent();
    void onComplete(const platform::Notification& notification);
    int number() const;

    std::string level_;
    std::string ground_;  // the library of the picture behind the level
    platform::Ref<tarvex::Progress> shown_;
    int turn_ = 0;
    bool presentGiven_ = false;  // more balls, once in a level
};

/// The panels over a level. While they are registered, a level is on the screen.
class InGameGUI final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "InGameGUI";

    InGameGUI(platform::Ref<tarvex::Composition2D> panels, platform::Ref<tarvex::Composition2D> additions);
    void onRegister() override;
    void dispose() override;

    /// Shows something of the level above the panels.
    platform::Ref<ViewGUIUnit> addGraphics(const std::string& linkage);

private:
    struct Helper;
    using Notification = platform::Notification;
    static const std::array<Helper, 6> helpers;

    void showLevel();
    void onScore(const Count& score);
    void fillBar(int score);
    void onGoal(const Count& progress);
    void onBalls(const Count& balls);

    void placeHelpers();
    void useHelper(std::size_t index);
    void onHelperUsed(const Notification& notification);
    void refreshHelpers();
    void setBlocked(bool blocked);

    void showBigText(const Notification& notification);
    void onBigTextOver();
    void onHappyEnemy(const Notification& notification);
    void setMood(std::string_view mood);
    void switchSound(bool on);

    GameRoomProxy& counters() const { return *model().get<GameRoomProxy>(); }

    platform::Ref<tarvex::Sprite2D> screen_ = platform::make<tarvex::Sprite2D>();
    platform::Ref<tarvex::Composition2D> panels_;
    platform::Ref<tarvex::Composition2D> additions_;
    platform::Weak<tarvex::Composition2D> exclamation_;
    platform::Timers::Id timer_ = 0;
    std::array<int, 6> stock_{};
    int stars_ = 0;
    bool blocked_ = false;
};

/// Tells the goal before the first shot. A tap shortens it.
class PopupStartLevelMediator final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "PopupStartLevelMediator";
    void onRegister() override;
    void dispose() override;

private:
    void onView(const tarvex::Result& result);
    void close();
    void end();

    platform::Ref<tarvex::Composition2D> banner_;
    platform::Timers::Id timer_ = 0;
    bool closing_ = false;
};

}  // namespace game
