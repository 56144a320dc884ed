#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/core/value.h"
#include "platform/facade/facade.h"

namespace game {

/// A number of the running level that tells its listeners each time it is set, also to the same value.
class Count final : public platform::Object {
public:
    using Listener = platform::Callback<const Count&>;

    /// The value with which the level began, and the present one. -1 between levels.
    int first() const { return first_; }
    int current() const { return current_; }

    void addChangeListener(const Listener& listener) { listeners_.add(listener); }
    void removeChangeListener(const Listener& listener) { listeners_.remove(listener); }

    // For the game room.
    void set(int value);
    void refresh();

private:
    int first_ = 0;
    int current_ = 0;
    bool fresh_ = true;
    platform::ListenerList<const Count&> listeners_;
};

/// The state of the running level. The game room writes it; panels, windows, quests and offers read it.
class GameRoomProxy final : public platform::Proxy {
public:
    static constexpr std::string_view NAME = "GameProxy";

    // Each of these may be listened to.
    Count& ballsInCannon() const { return *ballsInCannon_; }
    Count& ballsOnTopLine() const { return *ballsOnTopLine_; }
    Count& hostagesCount() const { return *hostagesCount_; }
    Count& score() const { return *score_; }
    Count& goalProgress() const { return *goalProgress_; }

    /// A level is being played, from its start until the room is reset.
    bool isActive() const { return active; }
    /// "Turtle_Bubble" or "Frog_Bubble" while such a ball from the player's stock waits in the cannon; else
    /// empty. One that came with bought shots is paid for, and does not count.
    const std::string& activeBulletBooster() const { return bulletBooster; }

    std::string mode{NO_MODE};  // "classic", "wheel", "save" or "hit"
    int goal = 0;               // of `goalProgress`
    int shots = 0;              // without those of the final fountain
    int bronzeScoreGoal = 0;
    int silverScoreGoal = 0;
    int goldScoreGoal = 0;
    /// How many stars the score has brought so far.
    int stars() const;

    /// How a view hands a value to the level, which finds it among the settings of the mechanics:
    /// `game()->config()[SPEC_VALUES][name]`.
    void writeToConfig(std::string_view name, const platform::Value& value) const;
    static constexpr std::string_view SPEC_VALUES = "SpecialValues";
    static constexpr std::string_view GOAL_PANEL_ICON_POSITION = "GoalPanelIconPosition";

    // For the game room.
    void addConfig(std::shared_ptr<platform::Value> config);
    bool active = false;
    std::string bulletBooster;
    /// At the end of a level. Listeners stay.
    void refresh();

private:
    static constexpr std::string_view NO_MODE = "indefined";

    std::shared_ptr<platform::Value> config_;
    const platform::Ref<Count> ballsInCannon_ = platform::make<Count>();
    const platform::Ref<Count> ballsOnTopLine_ = platform::make<Count>();
    const platform::Ref<Count> hostagesCount_ = platform::make<Count>();
    const platform::Ref<Count> score_ = platform::make<Count>();
    const platform::Ref<Count> goalProgress_ = platform::make<Count>();
};

}  // namespace game
