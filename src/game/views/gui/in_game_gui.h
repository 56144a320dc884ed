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

/// What the panels and the windows of a level have in common.
struct LevelViews {
    /// Longer languages fit, and helmets stay on the moon.
    static void prepare(tarvex::Composition2D& view);
    /// A star leaps into its socket, with its sound.
    static void playStar(tarvex::Composition2D& star, int number);
    static void open(const platform::Ref<platform::DisplayObject>& screen, std::string_view name, int layer);
    static void close(std::string_view name);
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
    void onPlayBegins();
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
    /// The raven has a word for the player.
    void say(const std::string& key);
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
