#include "tarvex/bbshot/aim_and_shoot.h"

#include "platform/core/log.h"
#include "tarvex/bbshot/display_list_painter.h"

namespace tarvex {

AimAndShoot::AimAndShoot(const Ref<BasePainter>& painter) {
    painter_ = addProcess(painter ? painter : Ref<BasePainter>(make<DisplayListPainter>()), painterOrder);
    transformer_ = addProcess<TransformationProcess>();
    addProcess<BubblesProcess>();
    bulletsProcess_ = addProcess<BulletProcess>();
    physics_ = addProcess(make<PhysicsProcess>(1.0 / 60, 0, 1200));
    bubblesColorsProcess_ = addProcess(
        make<BubblesColorsProcess>(std::vector<std::string>{"blue", "red", "pink", "green", "violet"}));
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

AimAndShoot* shooterOf(const Process& process) { return static_cast<AimAndShoot*>(process.core()); }

void AimAndShoot::prepareRoom(const Rect& roomBox) {
    restart();
    getProcess<WallsProcess>()->buildRoom(roomBox);
    physics_->initDebug();
}

GridComponent* AimAndShoot::buildLevel(HexLevelDefinition& definition, bool bottomPosition) {
    GridComponent* grid = gridProcess_->build(spawn(), definition, bottomPosition);
    bulletsProcess_->setGridController(gridProcess_);
    active_ = true;
    return grid;
}

void AimAndShoot::reset() {
    const Ref<EntityComponentCore> self(this);
    dropListeners();
    platform::Log::write(platform::Log::Level::info, "lvlComplete",
                         "Removing BubbleOverGoal process from core");
    if (const Ref<Process> goal = std::exchange(overGoal_, nullptr)) removeProcess(goal->exactClass());
    EntityComponentCore::reset();
    active_ = false;
}

void AimAndShoot::setDebug(bool on) {
    debug_ = on;
    physics_->setDebugging(on);
}

}  // namespace tarvex
