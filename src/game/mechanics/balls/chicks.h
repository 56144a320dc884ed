#pragma once

#include <vector>

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// The goal of a level in which chicks are to be saved.
class ChicksGoalComponent final : public platform::Object {
public:
    int count() const { return count_; }
    int released() const { return static_cast<int>(released_.size()); }

private:
    friend class ChicksProcess;
    int count_ = 0;
    std::vector<std::int32_t> released_;  // each chick once
};

/// A chick, from its cage to its parents.
class ChickComponent final : public platform::Object, public tarvex::BubbleHolder {
public:
    enum class Mode { idle, fall, run };
    bool holds() const override { return mode_ != Mode::idle; }

private:
    friend class ChicksProcess;
    tarvex::Ref<tarvex::Composition2D> view_, idle_, move_, fly_;
    Mode mode_ = Mode::idle;
    double speed_ = 0;     // points a frame
    int idleTimeout_ = 0;  // frames to the next look about
    platform::Point finish_;
};

/// Keeps the goal, lets caged chicks look about, and leads the free ones home.
class ChicksProcess final : public GameProcess<ChickComponent> {
public:
    /// Gives a chick that counts already its look.
    void dress(tarvex::Entity* chick, tarvex::Composition2D* view);
    /// Sets a chick free.
    void moveToParents(tarvex::Entity* chick);
    /// Where free chicks come down, in the room.
    void setChicksLine(const platform::Rect& zone) { zone_ = zone; }

protected:
    void start() override;
    ChickComponent* onEntityConnected(tarvex::Entity* chick) override;
    void updateComponent(tarvex::Entity* entity, ChickComponent* chick) override;
    void preRemoveEntityNotification(tarvex::Entity* entity, ChickComponent* chick) override;

private:
    void look(ChickComponent* chick) const;
    void fall(tarvex::Entity* entity, ChickComponent* chick) const;
    void run(tarvex::Entity* entity, ChickComponent* chick) const;

    platform::Weak<tarvex::Entity> goal_;
    platform::Rect zone_;
    int idleMin_ = 0, idleMax_ = 0;
};

/// A cage, on the entity of its group.
class HostageComponent final : public platform::Object {
public:
    platform::Weak<tarvex::Entity> anchor;  // the cell that the cage lies on; none once it is open
    platform::Weak<tarvex::Entity> group;
    bool breakFly = false;  // a cage of one stays shut when its cell leaves the grid

private:
    friend class HostageBubbleProcess;
    int dying_ = -1;  // frames left of the shrinking
    tarvex::Ref<tarvex::Sequence> hotspot_;
    int hotspotTimeout_ = 0;
    bool sandScoreEnable_ = true;  // it has yet to be scored
};

/// Chicks in cages of one, three or seven cells. A cage that loses one cell bursts as a whole.
class HostageBubbleProcess final : public BallProcess<HostageComponent> {
protected:
    void start() override;
    void updateComponent(tarvex::Entity* entity, HostageComponent* cage) override;

private:
    void onGroup(tarvex::Entity* group);
    void onDisconnected(tarvex::Entity* cell);
    void release(tarvex::Entity* group, HostageComponent* cage);
};

}  // namespace game
