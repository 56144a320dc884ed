#pragma once

#include <string>
#include <string_view>

#include "game/mechanics/counters.h"
#include "game/views/gui/view_gui_unit.h"
#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

class BoosterItem;

/// The panels over a level. While they are registered, a level is on the screen.
class InGameGUI final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "InGameGUI";

    /// The handle ends when they are on the screen.
    explicit InGameGUI(platform::Ref<tarvex::Progress> ready) : ready_(std::move(ready)) {}
    void onRegister() override;
    void dispose() override;

    /// Shows something of the level above the panels.
    platform::Ref<ViewGUIUnit> addGraphics(const std::string& linkage);

private:
    using Notification = platform::Notification;

    void build(const tarvex::Result& result);
    void showLevel();
    void onPlayBegins();
    void onScore(const Count& score);
    void fillBar(int score);
    void onGoal(const Count& progress);
    void onBalls(const Count& balls);

    void placeHelpers();
    void useHelper(BoosterItem& booster);
    void refreshHelpers();
    void setBlocked(bool blocked);

    void showBigText(const Notification& notification);
    void onBigTextOver();
    void onHappyEnemy(const Notification& notification);
    void setMood(std::string_view mood);
    /// The raven has a word for the player.
    void say(const std::string& key);

    GameRoomProxy& counters() const { return *model().get<GameRoomProxy>(); }

    platform::Ref<tarvex::Progress> ready_;
    platform::Ref<tarvex::Sprite2D> screen_ = platform::make<tarvex::Sprite2D>();
    platform::Ref<tarvex::Composition2D> panels_;
    platform::Weak<tarvex::Composition2D> exclamation_;
    int stars_ = 0;
    bool blocked_ = false;
};

}  // namespace game
