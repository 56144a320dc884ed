/*
 * Lets one ball clear the line of the grid in which it sits. A shot that joins beside it, its
 * being cut loose and its destruction by something else all lead to deleteLine(), which destroys
 * the other balls of the line and leaves this one hanging while the lightning plays.
 * updateComponent() then counts the frames down and destroys it for good. burst_ and timeout_
 * carry this state from one step to the next.
 */
#include "game/mechanics/balls/line_blast.h"

#include <algorithm>
#include <numbers>

#include "game/dataBase/quests/quest_task_alias.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Ref;
using platform::Weak;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridComponent;
using tarvex::GridItemComponent;
using tarvex::TransformComponent;

namespace {

constexpr int lightningFrames = 38;

}  // namespace

void BlastBubbleProcess::start() {
    game()->addListener(EngineEvents::GRID_COMBINED_BUBBLE, {this, &BlastBubbleProcess::onCombined});
    game()->addListener(EngineEvents::GRID_ITEM_DISCONNECTED, {this, &BlastBubbleProcess::onDisconnected});
}

bool BlastBubbleProcess::checkBubble(Entity* bubble) {
    return checkType(bubble, BubbleType::LINE_BLAST, {GraphicsLinks::LINE_BLAST});
}

BlastBubbleComponent* BlastBubbleProcess::onEntityConnected(Entity* bubble) {
    bubble->get<tarvex::BubbleVarsComponent>()->color = -1;
    if (auto* known = bubble->get<BlastBubbleComponent>()) return known;
    auto* blast = bubble->add<BlastBubbleComponent>();
    wear(bubble, GraphicsLinks::LINE_BLAST,
         whenWorn<BlastBubbleComponent>([](Entity*, auto* its, Composition2D* look) {
             its->view_ = look;
             look->play();
             look->child<tarvex::Sequence>("plazma_effect").setFps(24);
             for (const char* name : {"light1", "light2"}) {
                 auto& light = look->child<Composition2D>(name);
                 light.setVisible(false);
                 light.setInnerFPS(21);
                 light.stop();
             }
         }));
    handle(blast, bubble);
    return blast;
}

void BlastBubbleProcess::onCombined(Entity* entity) {
    auto* grid = entity->get<GridComponent>();
    if (!game()->gridProcess()->buildingComplete()) return;
    // Just the first blast ball beside the new one is set off here; another one goes off if it
    // stands in the cleared line.
    const auto found = besideCell<BlastBubbleComponent>(*grid, grid->getLastAdded());
    if (found.empty()) return;
    deleteLine(found.front().get(), grid);
    if (entity->living()) game()->dispatch(EngineEvents::REVOKE_MISS, entity);
}

// Cut loose, it goes off where it is.
void BlastBubbleProcess::onDisconnected(Entity* bubble) {
    const auto* blast = bubble->get<BlastBubbleComponent>();
    if (!blast || blast->burst_) return;
    // The linkage is asked for the grid, as deleteLine() must also cope with a ball that has no
    // grid item any more.
    deleteLine(bubble, bubble->get<tarvex::GridLinkageComponent>()->grid());
}

void BlastBubbleProcess::deleteLine(Entity* entity, GridComponent* gridComponent) {
    const Ref<GridComponent> grid(gridComponent);
    const Weak<Entity> bubble(entity);
    auto* blast = bubble->get<BlastBubbleComponent>();
    if (blast->burst_) return;
    // Two blast balls in one line destroy each other: the second one's deleteLine() comes back to
    // this ball, whose notification cancels the destruction and whose own deleteLine() ends at the
    // check above. Set after the loop, the flag would let them call each other without end.
    blast->burst_ = true;
    play(Sounds::SOUND_BOOSTER_BALLPLAZMA);
    showLightning(blast, grid.get());
    // Must be above zero before the loop, or a blow from a neighbour's blast would pass for the
    // end of the lightning.
    blast->timeout_ =
        framesOf(blast->view_ ? &blast->view_->child<Composition2D>("light1") : nullptr, lightningFrames);
    // It hangs in the air until the lightning has gone.
    bubble->remove<tarvex::PhysicsComponent>();

    const platform::Point place = bubble->get<TransformComponent>()->getPoint();
    const auto* item = bubble->get<GridItemComponent>();
    const tarvex::GridCell cell = item ? tarvex::GridCell{item->line(), item->order()}
                                       : game()->gridProcess()->getCell(grid.get(), place.x, place.y);
    // To the right end first, then to the left one.
    std::vector<Weak<Entity>> left, right;
    // Gathered first and destroyed afterwards, since destroying balls changes the line being
    // walked. The weak references skip a ball that went along with an earlier one.
    grid->forEachLine(cell.line, [&](const GridItemComponent* other) {
        if (other->order() > cell.order) right.emplace_back(other->owner());
        if (other->order() < cell.order) left.emplace_back(other->owner());
    });
    std::ranges::reverse(left);
    for (const auto* side : {&right, &left}) {
        for (const Weak<Entity>& ball : *side) {
            if (ball) ball->destroy();
        }
    }
    if (bubble) {
        bubble->remove<GridItemComponent>();
        BaseBubbleProcess::burst(entity, GraphicsLinks::BOOSTERS_EXPLOSION);
    }
}

void BlastBubbleProcess::showLightning(const BlastBubbleComponent* blast, const GridComponent* grid) const {
    if (!blast->view_) return;
    auto& left = blast->view_->child<Composition2D>("light1");
    auto& right = blast->view_->child<Composition2D>("light2");
    blast->view_->stop();
    for (Composition2D* light : {&left, &right}) {
        light->setVisible(true);
        playOnce(light);
    }
    if (!grid->wheelPivot()) return;
    // light2 points along the grid's angle and light1 half a turn away from it, so both follow a
    // turned wheel.
    right.setRotation(grid->angle());
    left.setRotation(grid->angle() - std::numbers::pi);
}

void BlastBubbleProcess::updateComponent(Entity* bubble, BlastBubbleComponent* blast) {
    if (blast->burst_ && --blast->timeout_ <= 0) bubble->destroy();
}

// Once the lightning has run out, the destruction goes through and is announced. Before that it is
// cancelled and becomes a blast, or nothing more if the blast is already running. Without a grid
// linkage the ball simply goes.
void BlastBubbleProcess::preRemoveEntityNotification(Entity* bubble, BlastBubbleComponent* blast) {
    if (blast->burst_ && blast->timeout_ <= 0) {
        game()->dispatch(MechanicsEvents::BLAST_WORK_COMPLETE);
        return;
    }
    const auto* place = bubble->get<tarvex::GridLinkageComponent>();
    if (!place) return;
    bubble->breakDestroy();
    deleteLine(bubble, place->grid());
}

void BlastBubbleProcess::onHandlingOver(Entity*, BlastBubbleComponent*) {
    count(QuestTaskAlias::COLLECT_PLASMA_BALL);
}

}  // namespace game
