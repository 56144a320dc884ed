/*
 * Puts the shooter together from its processes and takes it through the life of a level. The
 * constructor adds the processes and keeps plain pointers to those that others ask for. After
 * that, prepareRoom restarts them and builds the walls, buildLevel fills the grid and marks the
 * game active, and reset drops listeners and the goal process before the core's own reset.
 */
#include "tarvex/bbshot/aim_and_shoot.h"

#include "platform/core/log.h"
#include "tarvex/bbshot/display_list_painter.h"

namespace tarvex {

// Each key is checked by itself, so one bad value does not spoil the others. A fallElasticity of
// 0.95 is taken, while 1 logs a warning and leaves 0.3. NaN fails both comparisons and also falls
// back to the default.
MotionSettings MotionSettings::read(const Value& section) {
    const auto number = [&section](std::string_view key, double otherwise, double low, double high) {
        const double value = section.number(key, otherwise);
        if (value >= low && value <= high) return value;
        platform::Log::warning("mechanics, motion." + std::string(key) + ": " + platform::numberText(value) +
                               " is out of range");
        return otherwise;
    };
    MotionSettings motion;
    motion.fallWeight = number("fallWeight", motion.fallWeight, 0.1, 100);
    motion.fallElasticity = number("fallElasticity", motion.fallElasticity, 0, 0.95);
    motion.fallPush.x = number("fallPushSideways", motion.fallPush.x, 0, 10000);
    motion.fallPush.y = number("fallPushDown", motion.fallPush.y, 0, 10000);
    motion.fallSpread = number("fallSpread", motion.fallSpread, 0, 1);
    motion.wheelPushDivisor = number("wheelPushDivisor", motion.wheelPushDivisor, 1, 100000);
    return motion;
}

AimAndShoot::AimAndShoot(const Ref<BasePainter>& painter) {
    painter_ = addProcess(painter ? painter : Ref<BasePainter>(make<DisplayListPainter>()), painterOrder);
    transformer_ = addProcess<TransformationProcess>();
    addProcess<BubblesProcess>();
    bulletsProcess_ = addProcess<BulletProcess>();
    physics_ = addProcess(make<PhysicsProcess>(1.0 / 60, 0, 1200));
    // The palette process keeps its own strings, so the views in COLORS are copied into a vector
    // first.
    bubblesColorsProcess_ = addProcess(make<BubblesColorsProcess>(
        std::vector<std::string>(BubblesColorsProcess::COLORS.begin(), BubblesColorsProcess::COLORS.end())));
    cannonProcess_ = addProcess<CannonsProcess>();
    addProcess<WallsProcess>();
    gridProcess_ = addProcess<GridProcess>();
    addProcess<GridItemProcess>();
    addProcess<AimProcess>();
    addProcess<FallBubblesProcess>();
    addProcess<SimilarColorsProcess>();
    addProcess<GroupsProcess>();
    addProcess<GroupItemsProcess>();
}

// The cast is unchecked: the process must already belong to a core, and that core must be an
// AimAndShoot.
AimAndShoot* shooterOf(const Process& process) { return static_cast<AimAndShoot*>(process.core()); }

void AimAndShoot::prepareRoom(const Rect& roomBox) {
    restart();
    getProcess<WallsProcess>()->buildRoom(roomBox);
    physics_->initDebug();
}

GridComponent* AimAndShoot::buildLevel(HexLevelDefinition& definition, bool bottomPosition) {
    GridComponent* grid = gridProcess_->build(spawn(), definition, bottomPosition);
    // Without a grid neither the bullet count nor active_ is touched.
    if (!grid) return nullptr;
    bulletsProcess_->setGridController(gridProcess_);
    active_ = true;
    return grid;
}

void AimAndShoot::reset() {
    // Holds a reference to the core until the method ends, so that dropping listeners or the goal
    // cannot release the last one halfway.
    const Ref<EntityComponentCore> self(this);
    dropListeners();
    platform::Log::write(platform::Log::Level::info, "lvlComplete",
                         "Removing BubbleOverGoal process from core");
    // overGoal_ is emptied before the removal, so code that runs during it finds no goal, while
    // the local reference keeps the process alive.
    if (const Ref<Process> goal = std::exchange(overGoal_, nullptr)) removeProcess(goal->exactClass());
    EntityComponentCore::reset();
    active_ = false;
}

void AimAndShoot::setDebug(bool on) {
    debug_ = on;
    physics_->setDebugging(on);
}

}  // namespace tarvex
