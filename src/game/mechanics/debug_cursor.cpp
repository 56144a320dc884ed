/*
 * Follows the ball under the pointer on each update of a marked grid and destroys it on a mouse
 * press. From start() to end() the cannon's slingshot is held back under the process's own key,
 * and end() must release that same key. The target is held weakly, so a ball that vanishes between
 * update and press is skipped.
 */
#include "game/mechanics/debug_cursor.h"

#include "game/mechanics/slingshot.h"

namespace game {

using tarvex::Entity;

void CursorKillerProcess::start() {
    game()->gridProcess()->exportTo(this);
    game()->painter()->addTouchListener({this, &CursorKillerProcess::onPress},
                                        tarvex::BasePainter::MOUSE_DOWN);
    if (Entity* cannon = game()->cannon()) {
        cannon->get<SlingshotComponent>()->deactivate(CURSOR_KILLER_DEACTIVATOR);
    }
}

void CursorKillerProcess::end() {
    if (game()->isResetProcessing()) return;
    game()->painter()->removeTouchListener({this, &CursorKillerProcess::onPress});
    if (Entity* cannon = game()->cannon()) {
        cannon->get<SlingshotComponent>()->activate(CURSOR_KILLER_DEACTIVATOR);
    }
}

void CursorKillerProcess::importing(Entity* grid, platform::Object*) {
    handle(grid->retrieve<KillPlace>(), grid);
}

void CursorKillerProcess::updateComponent(Entity* entity, KillPlace*) {
    const auto* grid = entity->get<tarvex::GridComponent>();
    const auto* painter = game()->painter();
    const tarvex::GridCell cell = game()->gridProcess()->getCell(grid, painter->mouseX(), painter->mouseY());
    // An empty cell clears the target, so a press there destroys nothing.
    const auto* item = grid->getItem(cell.line, cell.order);
    target_ = item ? item->owner() : nullptr;
}

void CursorKillerProcess::onPress() {
    if (target_) target_->destroy();
}

}  // namespace game
