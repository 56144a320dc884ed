/*
 * Lets a dragon that loses its cell fly to another free one instead of falling. The listener for
 * lost cells stores the grid in grid_, and this field decides what updateComponent does: without
 * it the dragon sits and moves a little at times, with it the dragon picks a target, steers there
 * and lands. Landing clears both grid_ and target_ and puts the bubble back into the grid. A win
 * destroys all dragons at their next update.
 */
#include "game/mechanics/balls/dragon.h"

#include <cmath>

#include "game/dataBase/quests/quest_task_alias.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Point;
using platform::Random;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridComponent;
using tarvex::PhysicsComponent;
using tarvex::TransformComponent;

namespace {

constexpr int idlePause = 300;
// How much the speed changes per frame on either axis; a larger value makes the turns sharper.
constexpr double steering = 0.2;
constexpr int longestFlight = 20 * 60;

}  // namespace

void DragonBlockerProcess::start() {
    killDragons_ = false;
    game()->addListener(EngineEvents::START_WIN, {this, [this] { killDragons_ = true; }});
    game()->addListener(MechanicsEvents::COLOR_REMOVED,
                        {this, [this] {
                             forEach([this](Entity* bubble, const DragonBlockerComponent* dragon) {
                                 // Applies to dragons in the air, which have no cell in the grid
                                 // while the colour vanishes.
                                 if (dragon->grid_) game()->renewColor(bubble);
                             });
                         }});
    game()->addListener(EngineEvents::GRID_ITEM_DISCONNECTED,
                        {this, [](Entity* bubble) {
                             auto* dragon = bubble->get<DragonBlockerComponent>();
                             // breakFly holds back one flight only: the exchange uses it up, and
                             // the next lost cell sends the dragon off.
                             if (!dragon || std::exchange(dragon->breakFly, false)) return;
                             dragon->grid_ = bubble->get<tarvex::GridLinkageComponent>()->grid();
                         }});
}

bool DragonBlockerProcess::checkBubble(Entity* bubble) {
    if (hasModifier(bubble, BubbleModifier::DRAGON)) return true;
    letGo(bubble, {GraphicsLinks::DRAGON_BACK, GraphicsLinks::DRAGON_FRONT});
    return false;
}

DragonBlockerComponent* DragonBlockerProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<DragonBlockerComponent>()) return known;
    auto* dragon = bubble->add<DragonBlockerComponent>();
    // A random first pause keeps the dragons from moving in step.
    dragon->timeout_ = Random::below(idlePause);
    using Its = DragonBlockerComponent;
    wear(bubble, GraphicsLinks::DRAGON_BACK,
         whenWorn<Its>([](Entity*, Its* its, Composition2D* view) { its->backView_ = view; }));
    wear(bubble, GraphicsLinks::DRAGON_FRONT,
         whenWorn<Its>([](Entity*, Its* its, Composition2D* view) { its->frontView_ = view; }),
         SimpleBubbleProcess::INSIDE_INDEX + RELATIVE_INDEX);
    handle(dragon, bubble);
    return dragon;
}

void DragonBlockerProcess::show(const DragonBlockerComponent* dragon, std::string_view label) const {
    showLabel(dragon->backView_.get(), label);
    showLabel(dragon->frontView_.get(), label);
    if (label != "fly" || !dragon->backView_) return;
    auto& wings = dragon->backView_->child<Composition2D>("wingSweep");
    wings.setFps(31);
    wings.play();
}

void DragonBlockerProcess::updateComponent(Entity* bubble, DragonBlockerComponent* dragon) {
    if (killDragons_) return bubble->destroy();
    if (bubble->has<tarvex::GridItemComponent>()) dragon->grid_ = nullptr;  // something else has put it back
    if (!dragon->grid_) return sit(dragon);
    // takeOff is tried again in any frame without a target, so a dragon whose target was dropped
    // in flight chooses anew. When it returns false the bubble is destroyed, and fly must not run.
    if (dragon->target_ || takeOff(bubble, dragon)) fly(bubble, dragon);
}

void DragonBlockerProcess::sit(DragonBlockerComponent* dragon) const {
    if (--dragon->timeout_ > 0) return;
    dragon->timeout_ = Random::below(idlePause);
    if (!dragon->frontView_) return;
    playOnce(dragon->frontView_->getExemplarByName<Composition2D>("wingRepose"));
    playOnce(dragon->frontView_->getExemplarByName<Composition2D>("head"));
}

// Where next to nothing is left to land on, the dragon gives up.
bool DragonBlockerProcess::takeOff(Entity* bubble, DragonBlockerComponent* dragon) {
    playAlone(Sounds::SOUND_BOOSTER_DRAGON, "Dragon");
    // An empty target stands both for a grid of fewer than two lines and for no free cell in
    // sight.
    dragon->target_ = dragon->grid_->linesCount() < 2 ? std::nullopt : freeCellInSight(*dragon->grid_);
    if (!dragon->target_) {
        bubble->destroy();
        return false;
    }
    dragon->velocity_ = {Random::between(-5, 5), Random::between(1, 10)};
    // The field that counts the idle pause now limits the flight.
    dragon->timeout_ = longestFlight;
    show(dragon, "fly");
    // The physics world lets go of the bubble so that velocity_ alone moves it; land hands it
    // back.
    if (auto* physics = bubble->get<PhysicsComponent>()) game()->physicWorld()->stopHandling(physics);
    return true;
}

void DragonBlockerProcess::fly(Entity* bubble, DragonBlockerComponent* dragon) {
    const GridComponent& grid = *dragon->grid_;
    const tarvex::GridCell cell = *dragon->target_;
    // The cell is checked again in every frame, as another bubble may have taken it or its
    // neighbours may have burst, which would leave nothing to hang on to.
    if (grid.existItem(cell.line, cell.order) || !grid.isNeighborsExists(cell.line, cell.order)) {
        dragon->target_.reset();
        return;
    }
    // Worked out anew each frame, because the grid can shift while the dragon is under way.
    const Point target =
        game()->gridProcess()->getPosition(&grid, cell.line, cell.order) + Point{0, grid.viewOffsetY()};
    auto* transform = bubble->get<TransformComponent>();
    transform->setPoint(transform->getPoint() + dragon->velocity_);
    const Point way = target - transform->getPoint();
    // The speed aimed at is a tenth of the way left, so the dragon slows down as it nears. At 100
    // points it is 10 a frame; a dragon that does 5 goes up to 5.2 and curves in rather than
    // turning at once.
    const Point wanted = way / 10;
    dragon->velocity_.x += wanted.x > dragon->velocity_.x ? steering : -steering;
    dragon->velocity_.y += wanted.y > dragon->velocity_.y ? steering : -steering;
    // The time limit ends a flight that keeps circling its cell: the dragon then joins the grid
    // there from wherever it is.
    if (way.length() < 2 || --dragon->timeout_ <= 0) land(bubble, dragon);
}

void DragonBlockerProcess::land(Entity* bubble, DragonBlockerComponent* dragon) {
    // Both fields are emptied first and their values kept here, so the dragon already counts as
    // sitting when the grid takes it in at the end.
    const platform::Ref<GridComponent> grid = std::exchange(dragon->grid_, nullptr);
    const tarvex::GridCell cell = *std::exchange(dragon->target_, std::nullopt);
    if (auto* physics = bubble->get<PhysicsComponent>()) game()->physicWorld()->handle(physics, bubble);
    bubble->get<TransformComponent>()->setScale(1, 1);
    show(dragon, "idle");
    game()->gridProcess()->addBubbleToGrid(bubble, grid.get(), cell.line, cell.order);
}

void DragonBlockerProcess::onHandlingOver(Entity*, DragonBlockerComponent*) {
    count(QuestTaskAlias::FUS_RO_DAH);
}

}  // namespace game
