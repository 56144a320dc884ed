#pragma once

#include "tarvex/bbshot/aim.h"
#include "tarvex/bbshot/bubble.h"
#include "tarvex/bbshot/bullets.h"
#include "tarvex/bbshot/cannon.h"
#include "tarvex/bbshot/event_bus.h"
#include "tarvex/bbshot/falling.h"
#include "tarvex/bbshot/grid_process.h"
#include "tarvex/bbshot/groups.h"
#include "tarvex/bbshot/matching.h"
#include "tarvex/bbshot/painter.h"
#include "tarvex/bbshot/physics.h"
#include "tarvex/bbshot/transform.h"
#include "tarvex/bbshot/wheel.h"
#include "tarvex/ecengine/core.h"

namespace tarvex {

/// How things move when they are let go: matters of taste, read from the section "motion" of the mechanics
/// settings.
struct MotionSettings {
    double fallWeight = 1;          // the force that pulls a loose bubble, whatever its own mass
    double fallElasticity = 0.3;    // of its bounce on the floor
    Point fallPush{400, 400};       // for one that hangs still: at most to either side, and down
    double fallSpread = 0;          // the share of the push down that is left to chance: a group crumbles
    double wheelPushDivisor = 300;  // a shot pushes the wheel with its speed divided by this

    static MotionSettings read(const Value& section);
};

/// The bubble shooter: the processes that every level runs, the steps that prepare a room and build a level,
/// and the bus on which they all talk. The game derives from it.
class AimAndShoot : public EntityComponentCore, public EventBus {
public:
    static constexpr int painterOrder = 10000;

    /// Without a painter it draws plain circles.
    explicit AimAndShoot(const Ref<BasePainter>& painter = {});

    /// Starts every process anew and builds the walls.
    void prepareRoom(const Rect& roomBox);
    virtual GridComponent* buildLevel(HexLevelDefinition& definition, bool bottomPosition = true);
    CannonComponent* addCannon(Entity* cannon) { return cannonProcess_->mutate(cannon); }
    void reset() override;

    MotionSettings motion;

    PhysicsProcess* physicWorld() const { return physics_; }
    BasePainter* painter() const { return painter_; }
    GridProcess* gridProcess() const { return gridProcess_; }
    BulletProcess* bulletsProcess() const { return bulletsProcess_; }
    BubblesColorsProcess* colors() const { return bubblesColorsProcess_; }
    TransformationProcess* transformer() const { return transformer_; }
    /// From the building of a level to the next reset.
    bool active() const { return active_; }
    bool debug() const { return debug_; }
    void setDebug(bool on);

    /// What the game adds to a level. The process that watches for the end of the ammunition runs from the
    /// building of a level to its reset; none in the engine alone.
    virtual Ref<Process> createBubbleOverGoal() { return nullptr; }
    /// Takes away what else the game has that belongs to one grid.
    virtual void destroyGridGoals() {}
    /// What makes a shot special to those who hear of its match.
    virtual Object* specialBallOf(Entity*) { return nullptr; }

protected:
    CannonsProcess* cannonProcess_;
    BubblesColorsProcess* bubblesColorsProcess_;

private:
    friend class GridProcess;

    BasePainter* painter_;
    PhysicsProcess* physics_;
    BulletProcess* bulletsProcess_;
    GridProcess* gridProcess_;
    TransformationProcess* transformer_;
    Ref<Process> overGoal_;
    bool debug_ = false;
    bool active_ = false;
};

}  // namespace tarvex
