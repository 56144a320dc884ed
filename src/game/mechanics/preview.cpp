/*
 * Lays a row of roof tiles over the finished grid and, in long levels, scrolls the grid from its
 * top down to the playing position. Both processes begin at BUILDING_COMPLETE and share the
 * GridComponent: the preview drives its y and softPower, while the roof takes its height from
 * viewOffsetY. The preview also shifts the room's exemplars along with the grid, so it keeps their
 * resting places in moved_ and restores them at the end. PREVIEW_COMPLETE is dispatched whether or
 * not a scroll takes place.
 */
#include "game/mechanics/preview.h"

#include <algorithm>

#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "platform/core/clock.h"

namespace game {

using platform::DisplayObject;
using tarvex::Entity;
using tarvex::GridComponent;

namespace {

constexpr double roofAbove = 10;  // points above the grid's top
constexpr double firstTileX = 10;
constexpr double slowWay = 200;  // at both ends of the scroll
constexpr double slowest = 0.1;  // of the full speed
constexpr double playSoftPower = 20;
constexpr double skippedY = -100;

}  // namespace

// ---- The roof ----

void RoofProcess::start() {
    GraphicsLayer::ensure(*game()->painter(), GraphicsLayer::ONE_TIME_ANIMATIONS);
    game()->addListener(tarvex::EngineEvents::BUILDING_COMPLETE, {this, &RoofProcess::onBuilt});
}

void RoofProcess::onBuilt(Entity* grid) {
    Entity* entity = game()->spawn();
    auto* roof = entity->add<RoofComponent>();
    roof->grid = grid->get<GridComponent>();
    game()->transformer()->mutate(entity);
    handle(roof, entity);
    layTile(entity);
}

// The answer comes through onTile, which calls layTile again while the row is too short. Tiles are
// laid one after another because the x of the next depends on the measured width of those before.
void RoofProcess::layTile(Entity* entity) {
    game()->painter()->dress(entity, GraphicsLinks::ROOF, {this, &RoofProcess::onTile});
    game()->painter()->addChild(entity, nullptr, GraphicsLayer::ONE_TIME_ANIMATIONS.name);
}

void RoofProcess::onTile(Entity* entity, DisplayObject* view) {
    auto* roof = entity->get<RoofComponent>();
    auto* views = entity->get<tarvex::ViewComponent>();
    view->setX(roof->nodeIndex == 0 ? firstTileX : roof->width);
    view->setVisible(true);
    const platform::Rect own = view->getBounds(view);
    roof->width += view->width() + own.x;
    const std::string link(GraphicsLinks::ROOF);
    views->setAutoTransform(link, false);
    // The tile trades the shared link for one with its index, which frees the link for the next
    // tile of this same entity.
    views->rename(link, link + std::to_string(roof->nodeIndex++));
    const auto* grid = game()->gridProcess();
    // With a bubbleRadius of 20 and a maxLineLength of 11, tiles follow until 440 points are
    // covered. A view without width ends the row, which might otherwise go on without end.
    if (view->width() > 0 && roof->width < 2 * grid->bubbleRadius() * grid->maxLineLength()) layTile(entity);
}

void RoofProcess::updateComponent(Entity* entity, RoofComponent* roof) {
    auto* views = entity->get<tarvex::ViewComponent>();
    if (!views) return;
    for (const auto& tile : views->views()) {
        if (tile.view) tile.view->setY(roof->grid->viewOffsetY() - roofAbove);
    }
}

void RoofProcess::preRemoveEntityNotification(Entity* entity, RoofComponent*) {
    if (!game()->isResetProcessing()) entity->breakDestroy();
}

// ---- The preview ----

void PreviewProcess::start() {
    const platform::Value& config = game()->config()["preview"];
    startTimeout_ = config.integer("startTimeout");
    scrollSpeed_ = config.number("scrollSpeed");
    notifyPosition_ = config.number("notifyPosition");
    ignore_ = config.number("ignore");
    game()->addListener(tarvex::EngineEvents::BUILDING_COMPLETE, {this, &PreviewProcess::onBuilt});
}

void PreviewProcess::onBuilt(Entity* entity) {
    auto* grid = entity->get<GridComponent>();
    // A height of 1500, a minimum visible height of 600 and a roofOffset of 50 give a way of 950
    // points.
    const double way =
        grid->height() - game()->gridProcess()->getMinimumVisibleHeight(grid) + grid->roofOffset();
    if (grid->mode() == tarvex::LevelMode::WHEEL || way < ignore_ || way <= 0) {
        game()->dispatch(MechanicsEvents::PREVIEW_COMPLETE);
        return;
    }
    grid->y = way;
    auto* preview = entity->retrieve<PreviewComponent>();
    preview->startY = way;
    preview->skipped = false;
    moved_.clear();
    // Resting places are noted before the first shift. The two borders are left out and so stand
    // still during the scroll.
    game()->graphics()->forEachExemplar([this](DisplayObject& view) {
        if (view.name() != "leftBorder" && view.name() != "rightBorder") moved_.push_back({&view, view.y()});
    });
    startTime_ = platform::Clock::now();
    handle(preview, entity);
    game()->painter()->addTouchListener({preview, &PreviewComponent::skipPreview},
                                        tarvex::BasePainter::MOUSE_DOWN);
}

void PreviewProcess::updateComponent(Entity* entity, PreviewComponent* preview) {
    auto* grid = entity->get<GridComponent>();
    for (const ViewMove& moved : moved_) moved.view->setY(grid->y + moved.y);
    // Until the timeout is over the grid stays at startY. A touch in that time is remembered in
    // skipped but takes effect only afterwards.
    if (platform::Clock::now() < startTime_ + startTimeout_) return;
    const double gone = preview->startY - grid->y;
    if (preview->skipped) {
        // This lies below notifyPosition_, unless that is configured under -100, so finish runs in
        // this same call.
        grid->y = skippedY;
    } else {
        // The speed grows over the first 200 points and falls over the last 200. With 50 points
        // gone, near is 0.25 and the step 0.325 of scrollSpeed_. Without the floor of slowest, the
        // grid would not leave startY, where gone is 0.
        const double near = std::clamp(std::min(gone, grid->y) / slowWay, 0.0, 1.0);
        grid->y -= scrollSpeed_ * (slowest + near * (1 - slowest));
    }
    grid->softPower = std::max(1.0, grid->y / grid->height() * playSoftPower);
    if (grid->y <= notifyPosition_) finish(entity, preview);
}

// The listener goes while the preview it points to is still on the entity. The event goes last,
// when grid and views are back in place.
void PreviewProcess::finish(Entity* entity, PreviewComponent* preview) {
    game()->painter()->removeTouchListener({preview, &PreviewComponent::skipPreview});
    auto* grid = entity->get<GridComponent>();
    grid->softPower = playSoftPower;
    grid->y = 0;
    for (const ViewMove& moved : moved_) moved.view->setY(moved.y);
    moved_.clear();
    entity->remove<PreviewComponent>();
    game()->dispatch(MechanicsEvents::PREVIEW_COMPLETE);
}

}  // namespace game
