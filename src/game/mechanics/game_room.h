#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>

#include "game/mechanics/counters.h"
#include "game/mechanics/game.h"
#include "game/mechanics/painter.h"
#include "tarvex/framework/common/progress.h"

namespace game {

class LevelEnd;

/// Marks a shot booster that was taken from the player's stock: it is paid for when it is shot.
class FromInventoryComponent final : public platform::Object {};

/// The game room: it stands between the level's engine and the rest of the game. It starts each level, keeps
/// the counters, passes boosters in and great moments out, and clears up. How a level is won or lost stands
/// in level_end.h.
class GameRoomMediator final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "GameRoomMediator";  // also of the screen
    static constexpr std::string_view CONFIG_NAME = "mechanics";

    GameRoomMediator();
    ~GameRoomMediator() override;

    void onRegister() override;
    void dispose() override;

    /// Builds the level of `CurrentLevelProxy`, whose graphics are loaded. The handle ends when it stands.
    void startLevel(const tarvex::Ref<tarvex::Progress>& progress = {});
    /// Ends the level, whatever its state.
    void resetRoom();

    /// Only the player's shots wait; the level goes on living. Nothing resumes it before it has been shown.
    void pause();
    void resume();
    bool paused() const { return paused_; }
    /// From the building of a level to its reset.
    bool active() const { return active_; }

    Game* game() const { return game_.get(); }
    GameRoomProxy& proxy() const { return *proxy_; }
    /// A shot booster that costs nothing in this level, because its tutorial shows it.
    bool unlimBoosterFlag() const { return !unlimBooster_.empty(); }
    const std::string& unlimBoosterName() const { return unlimBooster_; }
    /// The debug cursor goes.
    void updateDebugEnabling();

private:
    using Notification = platform::Notification;
    using Entity = tarvex::Entity;

    /// Now, or when the engine has done what it is at: what begins or ends a level may be asked for in the
    /// midst of it.
    void betweenFrames(std::function<void()> step);
    void takeSteps();
    void onFrame();
    void begin();
    void onComposition(const tarvex::Result& result);
    void build(const tarvex::Ref<tarvex::Composition2D>& composition);
    void showComposition(const tarvex::Ref<tarvex::Composition2D>& composition);
    void readLevel(const tarvex::Level& level);
    void listenToEngine();
    void onPreviewComplete();
    bool startLesson();
    void onAddViewToGUI(Entity* owner);
    void clear();

    void onAddBubble(const Notification& notification);
    void onRemoveBubble();
    void onFire(Entity* ball);
    void onAmmo();
    void charge(std::string_view alias);
    void onTopLine(Entity* grid);
    void onGoal(Entity* owner);

    tarvex::Ref<Game> game_;
    tarvex::Ref<RederoDederud> painter_;
    tarvex::Ref<GameRoomProxy> proxy_;
    tarvex::Ref<LevelEnd> end_;
    tarvex::Ref<tarvex::Progress> starting_;  // of the level whose room is on its way
    std::string unlimBooster_;
    std::deque<std::function<void()>> steps_;  // that wait for the engine
    bool busy_ = false;                        // the engine runs a frame, or builds a level
    bool paused_ = false;
    bool active_ = false;
    bool building_ = false;
    bool previewOver_ = false;
};

}  // namespace game
