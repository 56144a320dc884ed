/*
 * Builds a field from a level, puts bubbles into cells and takes them out, turns shots that touch
 * the field into items, and moves everything each frame. Placing and removing keep the map, the
 * mutual links and the line count in step before they announce the change. A landing runs from the
 * collision through join to the search for matches, the anchor check and the miss, in that order.
 * Listeners may destroy bubbles or end the level at nearly every dispatch, so entities are held
 * weakly and looked at again afterwards. The item process zeroes the colour counts, updates and
 * counts the items, then announces the totals.
 */
#include "tarvex/bbshot/grid_process.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>

#include "platform/core/errors.h"
#include "platform/core/log.h"
#include "tarvex/bbshot/aim_and_shoot.h"

namespace tarvex {

using platform::Log;
using platform::ThrowError;

namespace {

constexpr std::string_view logChannel = "lvlComplete";
constexpr int keyType = 104;  // the hub of a wheel
// buildGrid sets this once, since followPlace leaves the offset of a wheel alone.
constexpr double wheelViewOffset = -50;

std::string takenCell(int line, int order) {
    return "Позиция line=" + std::to_string(line) + " order=" + std::to_string(order) +
           " на игровом поле уже занята! ";
}

}  // namespace

void GridProcess::start() {
    engine()->addListener(EngineEvents::BULLET_COLLISION, {this, &GridProcess::onBulletCollision});
    // Being last, this listener destroys the matched balls only after the others have seen them
    // whole.
    engine()->addListener(EngineEvents::HIT_TARGET, {this, &GridProcess::onHitTarget},
                          ListenerPriority::LAST);
    engine()->addListener(EngineEvents::REVOKE_MISS, {this, &GridProcess::onRevokeMiss});
}

void GridProcess::reset() {
    Log::write(Log::Level::info, logChannel, "Reseting BubbleOverGoal process");
    engine()->destroyGridGoals();
    // The references keep each process alive while it is being destroyed. buildGrid adds both
    // anew, the wheel only for a wheel level.
    const Ref<Process> passing[] = {engine()->getProcess<WheelGridProcess>(),
                                    engine()->getProcess<CheckAnchorConnection>()};
    for (const Ref<Process>& process : passing) {
        if (process) process->destroy();
    }
    // Otherwise getPosition and getCell could still turn to the wheel of the level that has ended.
    wheel_ = nullptr;
    dropState_ = 0;
}

// ---- Building ----

// A level that cannot be built is refused before anything of it stands.
void GridProcess::checkBuildable(const Level& level) {
    constexpr std::string_view modes[] = {LevelMode::CLASSIC, LevelMode::WHEEL, LevelMode::SAVE,
                                          LevelMode::HIT};
    if (std::find(std::begin(modes), std::end(modes), level.mode) == std::end(modes)) {
        throw ThrowError("Level mode " + level.mode + " not supported.");
    }
    BubblesColorsProcess::checkCount(level.randomColors);
    std::set<std::pair<int, int>> taken;
    for (const TeskItemConfig& item : level.graph) {
        // Items on negative lines are not placed by buildGrid, so they may repeat. For the others
        // emplace returns false on the second item at the same line and order, and the level is
        // refused.
        if (item.y < 0 || taken.emplace(item.y, item.x).second) continue;
        throw LevelRefused(
            takenCell(item.y, item.x),
            "two balls share a place, line=" + std::to_string(item.y) + " order=" + std::to_string(item.x));
    }
}

// Checks the level first, then attaches the grid to its owner and fills it, and announces it last.
// Gives null when the owner or the grid is gone by then; an exception empties the engine and goes
// on to the caller.
GridComponent* GridProcess::build(Entity* owner, const HexLevelDefinition& definition, bool bottomPosition) {
    // Keeps this process alive to the end of the method, even if a listener removes it from the
    // engine.
    const Ref<GridProcess> self(this);
    const Weak<Entity> place(owner);
    AimAndShoot* shooter = engine();
    try {
        const Level& level = definition.level();
        buildingComplete_ = false;
        dropState_ = 0;
        checkBuildable(level);
        shooter->colors()->mix(level.randomColors);
        if (!place) return nullptr;
        // A level without groups leaves those set before in force.
        if (level.groups.isSet()) groups_ = level.groups;
        shooter->getProcess<CannonsProcess>()->defaultAmmo = level.shots();
        Log::write(Log::Level::info, logChannel, "BubbleOverGoal process initialisation");
        // The assignment is meant: the goal is stored in any case, but only one that exists
        // becomes a process.
        if ((shooter->overGoal_ = shooter->createBubbleOverGoal())) shooter->addProcess(shooter->overGoal_);

        const auto grid = make<GridComponent>(owner);
        grid->bubbleRadius_ = bubbleRadius_ = definition.bubbleRadius();
        grid->bubblesGap_ = bubbleGup_ = definition.bubblesGap();
        grid->lineDistance_ = definition.lineDistance();
        grid->roofYOffset_ = definition.roofYOffset;
        grid->visibleLines_ = visibleLines_;
        grid->maxLineLength_ = maxLineLength_;
        grid->mode_ = mode_ = level.mode;
        owner->add(grid);
        buildGrid(grid.get(), level);
        // A listener that heard of a placed bubble may have destroyed the owner; then nothing is
        // handled or announced.
        if (grid->owner()) {
            handle(grid.get(), owner);
            // Puts the grid at its target at once; otherwise it would glide there from its present
            // offset over the next frames.
            if (bottomPosition) followPlace(grid.get(), true);
            // Set before the dispatch, so that listeners already find the building finished.
            buildingComplete_ = true;
            shooter->dispatch(EngineEvents::BUILDING_COMPLETE, owner);
        }
        return grid->owner() ? grid.get() : nullptr;  // a listener may have ended the level
    } catch (...) {
        // Half a level is worse than none: the next one finds the engine empty.
        shooter->reset();
        throw;
    }
}

void GridProcess::buildGrid(GridComponent* grid, const Level& level) {
    engine()->addProcess<CheckAnchorConnection>();
    for (const std::string& name : engine()->colors()->getMixedColors()) {
        // Until the first counting each mixed colour reads as present once, so it is neither
        // unknown nor used up.
        grid->colorsData_[name] = grid->visibleColorsData_[name] = 1;
    }
    const bool wheel = level.mode == LevelMode::WHEEL;
    if (wheel) {
        auto* process = engine()->addProcess<WheelGridProcess>();
        process->setAngularFriction((level.wheelFrictionIndex + 2) / 100);
        process->handle(grid, grid->owner());
        // Must be set before the items are placed: addBubbleToGrid adds it to their position and
        // makePivot stores it in the hub.
        grid->viewOffsetY_ = wheelViewOffset;
    }
    for (const TeskItemConfig& item : level.graph) {
        if (item.y >= 0) placeGraphItem(grid, item, level.graphPivot == GridCell{item.y, item.x});
        // Every placement dispatches events, so the owner is looked at again before the next item.
        if (!grid->owner()) return;
    }
    // A wheel is held by its pivot and gets no roof.
    if (!wheel) buildRoof(grid);
}

void GridProcess::placeGraphItem(GridComponent* grid, const TeskItemConfig& config, bool pivot) {
    const Weak<Entity> bubble = engine()->spawn();
    engine()->getProcess<BubblesProcess>()->mutate(bubble.get());
    // The variables come before the placement, because the item binds to those that the bubble has
    // when its owner is set.
    bubble->add<BubbleVarsComponent>(config.color, config.type, config.modifiers)->attributes =
        config.attributes;
    addBubbleToGrid(bubble.get(), grid, config.y, config.x);
    if (bubble) engine()->dispatch(EngineEvents::ON_BUBBLE_GENERATION, bubble.get());
    if (bubble && GroupsProcess::checkType(config.type))
        engine()->getProcess<GroupsProcess>()->mutate(bubble.get());
    // The hub is made last, from an item that already has its cell, its links and its plain
    // coordinates.
    if (bubble && pivot) makePivot(grid, bubble.get());
}

void GridProcess::makePivot(GridComponent* grid, Entity* bubble) {
    auto* item = bubble->get<GridItemComponent>();
    auto* physics = bubble->get<PhysicsComponent>();
    // Whatever is linked to the hub by a chain of neighbours now counts as held.
    item->setAnchorFlag(true);
    item->setType(keyType);
    // The placement made the body kinematic, which does not answer to forces. As a dynamic one it
    // can be set turning by a hit, while the pin below holds its centre.
    physics->body()->setType(PhysicsBody::Type::dynamic);
    physics->removeMask(PhysicsGroups::GRID_ITEMS);
    physics->addMask(PhysicsGroups::BULLETS);
    // The hub alone stores its place with the view offset: a cell centre at 300 with an offset of
    // -50 becomes 250. GridItemProcess leaves the offset out for it, or it would be added twice.
    item->coordinateY += grid->viewOffsetY_;
    physics->setPosition({item->coordinateX, item->coordinateY});
    physics->body()->pin({item->coordinateX, item->coordinateY});
    // From here on every cell counts as valid for this grid.
    grid->wheelPivot_ = bubble;
    // The bubble was announced once already by placeGraphItem; this time listeners find it as an
    // anchor with its new type.
    engine()->dispatch(EngineEvents::ON_BUBBLE_GENERATION, bubble);
    // Items placed after this get their position from the wheel process, those before it from the
    // plain cell centre.
    wheel_ = engine()->getProcess<WheelGridProcess>();
}

// A row of bubbles that nobody sees: shots stick to it and the field hangs from it.
void GridProcess::buildRoof(GridComponent* grid) {
    for (int order = -1; order < maxLineLength_ && grid->owner(); ++order) {
        Entity* bubble = engine()->spawn();
        engine()->getProcess<BubblesProcess>()->mutate(bubble);
        bubble->add<RoofBobbleComponent>();
        bubble->add<BubbleVarsComponent>(-1, 1);
        addBubbleToGrid(bubble, grid, -1, order, true);
    }
    if (Entity* roof = engine()->getProcess<WallsProcess>()->roof()) {
        // The wall no longer stops shots, so they reach the roof bubbles, to which they can stick.
        roof->get<PhysicsComponent>()->removeMask(PhysicsGroups::BULLETS | PhysicsGroups::GRID_ITEMS);
    }
}

// ---- Placing and taking out ----

Ref<GridItemComponent> GridProcess::addBubbleToGrid(Entity* bubble, GridComponent* grid, int line, int order,
                                                    bool anchor) {
    // Refused before anything changes: the bubble keeps its former place, and the error lists its
    // components.
    if (grid->existItem(line, order)) {
        std::string error = takenCell(line, order) + "Не удалось корректно добавить сущность с компонентами:";
        bubble->forEach(
            [&error](const Object* component) { error += "\n" + std::string(component->exactClass().name); });
        throw ThrowError(error);
    }
    const Ref<GridComponent> holder(grid);
    if (const auto* former = bubble->get<GridItemComponent>(); former && former->grid()) {
        // A bubble that changes its cell leaves the old one quietly; listeners hear only of the
        // new connection.
        removeBubbleFromGrid(former->grid(), bubble, false);
    }
    const Ref<GridItemComponent> item = engine()->getProcess<GridItemProcess>()->mutate(bubble);
    item->grid_ = holder;
    item->line_ = line;
    item->order_ = order;
    item->anchor_ = anchor;
    const Point centre = getPosition(grid, line, order);
    item->coordinateX = centre.x;
    item->coordinateY = centre.y;
    if (auto* physics = bubble->get<PhysicsComponent>()) {
        const double radius = engine()->getProcess<BubblesProcess>()->radius;
        physics->forEachShape([radius](PhysicsShape& shape) {
            // The shapes join the group of grid items and, beside what they met before, now meet
            // the aim guide and bullets.
            shape.filter.group = PhysicsGroups::GRID_ITEMS;
            shape.filter.mask |= PhysicsGroups::AIM_GUIDE | PhysicsGroups::BULLETS;
            if (shape.isCircle()) shape.radius = radius;
        });
        PhysicsBody* body = physics->body();
        // A kinematic body ignores gravity and pushes but keeps its velocity, so a shot would
        // drift on if both velocities were not set to zero.
        body->setType(PhysicsBody::Type::kinematic);
        body->setVelocity({});
        body->setAngularVelocity(0);
        // Contacts must no longer treat the bubble as a shot, but as a bubble that a shot can hit.
        body->removeCallbackType(engine()->physicWorld()->bulletCbType.get());
        body->addCallbackType(engine()->physicWorld()->bubblesCbType);
    }
    // Done before any event, so that listeners find the bubble in the map and among its
    // neighbours.
    link(grid, item.get());
    bubble->remove<GridLinkageComponent>();
    bubble->add<GridLinkageComponent>(holder);
    if (auto* transform = bubble->get<TransformComponent>()) {
        transform->setPoint({item->coordinateX, item->coordinateY + grid->viewOffsetY_});
    }
    const Weak<Entity> owner(grid->owner());
    // The condition tells whether a listener has meanwhile taken the bubble out of the grid again.
    engine()->dispatch(EngineEvents::GRID_ITEM_CONNECTED, bubble,
                       [](const Entity* placed) { return !placed->has<GridItemComponent>(); });
    if (owner) engine()->dispatch(EngineEvents::GRID_MODIFIED, owner.get());
    return item;
}

// Ties the item to its neighbours from both sides; the cell must be free. A new item at {2, 3}
// that finds {1, 2} at TOP_LEFT (0) becomes that neighbour's link (0 + 3) % 6 = 3, BOTTOM_RIGHT.
void GridProcess::link(GridComponent* grid, GridItemComponent* item) {
    for (int i = Neighbors::FIRST; i <= Neighbors::LAST; ++i) {
        if (GridItemComponent* neighbor = grid->neighborOf(item->line_, item->order_, i)) {
            item->links_[static_cast<std::size_t>(i)] = neighbor;
            neighbor->links_[static_cast<std::size_t>(Neighbors::opposite(i))] = item;
        }
    }
    grid->map_.put(item, item->line_, item->order_);
    grid->setLastAdded({item->line_, item->order_});
    // A roof item gives -1 + 1 = 0 and so never adds a line.
    grid->linesCount_ = std::max(grid->linesCount_, item->line_ + 1);
    grid->refreshOffset();
}

void GridProcess::unlink(GridComponent* grid, GridItemComponent* item) {
    for (int i = Neighbors::FIRST; i <= Neighbors::LAST; ++i) {
        // A reference to the slot itself, so that the last line of the loop clears it. Links are
        // bare pointers: one left on either side would outlive its item.
        GridItemComponent*& neighbor = item->links_[static_cast<std::size_t>(i)];
        if (!neighbor) continue;
        neighbor->links_[static_cast<std::size_t>(Neighbors::opposite(i))] = nullptr;
        neighbor = nullptr;
    }
    grid->map_.remove(item->line_, item->order_);
    while (grid->linesCount_ > 0 && !grid->map_.exist(grid->linesCount_ - 1)) --grid->linesCount_;
    grid->setLastRemoved({item->line_, item->order_});
    grid->refreshOffset();
}

void GridProcess::removeBubbleFromGrid(GridComponent* grid, Entity* bubble, bool publicize) {
    // The reference keeps the item alive after it has come off the bubble, since its flag is
    // written at the end.
    const Ref<GridItemComponent> item = bubble->get<GridItemComponent>();
    // Taking the component off calls GridItemProcess::onHandlingOver, which comes back here; the
    // flag ends that second call at once.
    if (!item || item->removingNow_) return;
    const Ref<GridComponent> holder(grid);
    const Weak<Entity> left(bubble), owner(grid->owner());
    item->removingNow_ = true;
    unlink(grid, item.get());
    bubble->remove<GridItemComponent>();
    if (publicize) {
        // The bubble is already out of the map and without its item when listeners hear of it. It
        // is announced before the grid.
        if (left) engine()->dispatch(EngineEvents::GRID_ITEM_DISCONNECTED, bubble);
        if (owner) engine()->dispatch(EngineEvents::GRID_MODIFIED, owner.get());
    }
    item->removingNow_ = false;
}

// ---- Shots ----

// The free cell on the side from which the shot came, or the first one around that which will do.
std::optional<GridCell> GridProcess::cellForShot(const GridComponent* grid, const GridItemComponent* member,
                                                 double angle) {
    // The angle points from the shot to the member, and y grows downwards. Within 30 degrees of
    // the horizontal the shot lands beside the member, otherwise above or below it. At -60 degrees
    // the cosine is 0.5 and the sine negative: it comes from the lower left and takes BOTTOM_LEFT.
    const double cosine = std::cos(angle), sine = std::sin(angle);
    const double flat = std::cos(std::numbers::pi / 6);
    int side = Neighbors::TOP_LEFT;
    if (cosine < -flat) {
        side = Neighbors::RIGHT;
    } else if (cosine < 0) {
        side = sine < 0 ? Neighbors::BOTTOM_RIGHT : Neighbors::TOP_RIGHT;
    } else if (cosine > flat) {
        side = Neighbors::LEFT;
    } else if (sine < 0) {
        side = Neighbors::BOTTOM_LEFT;
    }
    // A cell needs a neighbour as well, or the shot would hang in the air.
    const auto accepted = [grid](GridCell cell) {
        return grid->isValidPosition(cell.line, cell.order) && !grid->existItem(cell.line, cell.order) &&
               grid->isNeighborsExists(cell.line, cell.order);
    };
    const GridCell first = grid->neighborPositionOf(member->line_, member->order_, side);
    if (accepted(first)) return first;
    // Goes around the wanted cell, not around the member, so the shot may settle beside another
    // bubble than the one it touched.
    for (int i = Neighbors::FIRST; i <= Neighbors::LAST; ++i) {
        const GridCell cell = grid->neighborPositionOf(first.line, first.order, i);
        if (accepted(cell)) return cell;
    }
    return {};
}

// Returns false when the shot was not placed, and true once it was, even if a later event ends the
// level.
bool GridProcess::join(const Ref<CollisionComponent>& collision) {
    const Weak<Entity> member = collision->member, bullet = collision->bullet;
    const Ref<GridItemComponent> touched = member ? member->get<GridItemComponent>() : nullptr;
    if (!touched) return false;
    const Ref<GridComponent> grid(touched->grid());
    const Weak<Entity> owner(grid->owner());
    AimAndShoot* shooter = engine();

    // The record travels on an entity of its own, which ends with the placement.
    struct Report {
        explicit Report(Entity* spawned) : entity(spawned) {}
        // Runs on each way out of the block, the early returns included, and skips an entity that
        // a listener has already ended.
        ~Report() {
            if (entity) entity->destroy();
        }
        Weak<Entity> entity;
    };
    {
        const Report report(shooter->spawn());
        collision->grid = grid;
        report.entity->add(collision);
        shooter->dispatch(EngineEvents::GRID_COLLIDE_START, report.entity.get());
        // Listeners may forbid the connection through the record, or destroy the shot, the bubble
        // it touched or the grid. A member that has left the grid has no owner in its item any
        // more.
        if (collision->breakConnection || !bullet || !member || !owner || !touched->owner()) return false;

        const auto* place = member->get<TransformComponent>();
        // Subtracting the turn of the grid brings the direction into the frame in which cells are
        // reckoned: a shot at 0.5 radians on a wheel turned by 0.5 counts as 0 and lands on the
        // LEFT side.
        const double angle =
            bullet->get<TransformComponent>()->angleTo(place->x(), place->y()) - grid->angle_;
        const auto cell = cellForShot(grid.get(), touched.get(), angle);
        if (!cell) return false;
        addBubbleToGrid(bullet.get(), grid.get(), cell->line, cell->order);
        // The new cell is written down before GRID_COLLIDE_END, whose listeners can read it from
        // the record.
        collision->newItemLine = cell->line;
        collision->newItemOrder = cell->order;
        if (report.entity) shooter->dispatch(EngineEvents::GRID_COLLIDE_END, report.entity.get());
    }

    // Any of these may end the level.
    if (owner) shooter->dispatch(EngineEvents::GRID_COMBINED_BUBBLE, owner.get());
    if (bullet) shooter->dispatch(EngineEvents::BUBBLE_JOIN_TO_GRID, bullet.get());
    // A listener may have taken the shot out of the grid again; then there is nothing to match.
    if (bullet && bullet->has<GridItemComponent>()) {
        shooter->dispatch(EngineEvents::FIND_SIMILAR_COLORS, bullet.get());
    }
    // Comes after the search for matches, so that bubbles which lost their hold through the match
    // are looked at within the same landing.
    if (owner) shooter->dispatch(EngineEvents::CHECK_ANCHOR_CONNECTION, owner.get());
    if (owner) concludeShot(grid.get());
    return true;
}

void GridProcess::concludeShot(GridComponent* grid) {
    // Only a 1 is reported; 0 and 2 pass in silence. The state is back at 0 before listeners run,
    // ready for the next shot.
    if (std::exchange(grid->missed_, 0) == 1) engine()->dispatch(EngineEvents::MISSED);
}

void GridProcess::onBulletCollision(Entity* bullet) {
    const Ref<CollisionComponent> collision = bullet->get<CollisionComponent>();
    // Sensor and other contacts do not make a shot stick.
    if (!collision || collision->type != PhysicsContact::Kind::collision) return;
    const Weak<Entity> shot(bullet);
    // The shot stays a bullet until it has been placed and all events of the landing are through.
    // If join fails, it remains one and flies on.
    if (join(collision) && shot) shot->remove<BulletComponent>();
}

void GridProcess::onHitTarget(Entity* match) {
    const std::vector<Entity*> balls = match->get<SimilarDestrComponent>()->getBalls();
    // The end of one may end others, or the level, and the next one begins with the same entities.
    for (const Weak<Entity>& ball : std::vector<Weak<Entity>>(balls.begin(), balls.end())) {
        if (ball) ball->destroy();
    }
}

void GridProcess::onRevokeMiss(Entity* grid) {
    if (auto* component = grid ? grid->get<GridComponent>() : nullptr) component->missed_ = 2;
}

// ---- Every frame ----

void GridProcess::updateBefore() {
    // State 2 waits for the start of a frame and 1 holds for the updates of that frame, after
    // which updateAfter returns to 0. So every grid gets the drop exactly once, whenever it was
    // asked for.
    if (dropState_ == 2) dropState_ = 1;
}

void GridProcess::updateAfter() {
    if (dropState_ == 1) dropState_ = 0;
}

void GridProcess::updateComponent(Entity* entity, GridComponent* grid) {
    followPlace(grid, false);
    if (dropState_ == 1) {
        // When all the items left are on the roof line, there is nothing that could drop.
        if (grid->itemsCount() == grid->itemsOnLine(-1)) {
            engine()->dispatch(EngineEvents::NOTHING_TO_DROP, entity);
        } else {
            grid->forEachItem([this, grid](GridItemComponent* item) {
                Entity* bubble = item->owner();
                // The roof stays in place. Bubbles that leave during the loop are passed over by
                // forEachItem.
                if (bubble && !bubble->has<RoofBobbleComponent>()) removeBubbleFromGrid(grid, bubble);
            });
        }
    }
    if (!grid->wheelPivot_) {
        grid->wheelPivot_ = nullptr;
    } else if (const auto* physics = grid->wheelPivot_->get<PhysicsComponent>(); physics && physics->body()) {
        // The physics turns the hub; join reads the angle from here to find the side that was hit.
        grid->angle_ = physics->body()->rotation();
    }
}

double GridProcess::getMinimumVisibleHeight(const GridComponent* grid) const {
    return visibleLines_ * grid->lineDistance() + grid->roofOffset();
}

// A grid taller than the screen is lifted until its end shows; a short one hangs from the roof.
void GridProcess::followPlace(GridComponent* grid, bool fast) const {
    if (grid->mode_ == LevelMode::WHEEL) return;
    const double visible = getMinimumVisibleHeight(grid), height = grid->height();
    // With 9 visible lines of 36 and a roof offset of 10 the visible height is 334. Twelve lines
    // at radius 20 are 10 + 432 = 442 high and are lifted to -108; five lines are 190 high and
    // stay at 10.
    const double target = (height > visible ? visible - height : grid->roofYOffset_) + grid->y;
    if (fast) {
        grid->viewOffsetY_ = target;
        return;
    }
    const double way = target - grid->viewOffsetY_;
    // Covers a part of the way each frame, so the grid slows down as it arrives. With a softPower
    // of 5 a way of 40 gives a step of 8, a way of 4 a step of 0.2. The lower bound of 1 prevents
    // a division by zero and a step beyond the target.
    grid->viewOffsetY_ += way / (grid->softPower > way ? 20 : std::max(grid->softPower, 1.0));
}

void GridProcess::callEveryGrid(std::string_view callType) {
    // callEvery takes no argument, so the purpose travels to call in this member. It is emptied
    // afterwards, so these calls must not be nested.
    callPurpose_ = callType;
    callEvery();
    callPurpose_ = {};
}

void GridProcess::call(Entity* entity, GridComponent* grid) {
    if (callPurpose_ == CLEAR_COLORS_COUNTER) {
        grid->refreshColorsCount();
        grid->refreshVisibleColorsCount();
    } else if (callPurpose_ == COMPLETE_COUNTING) {
        engine()->dispatch(EngineEvents::COLORS_COLLECTION_COMPLETE, entity);
    }
}

Point GridProcess::getPosition(const GridComponent* grid, int line, int order) const {
    // Needs both the wheel process and a living pivot. While a wheel is being built, the pivot
    // itself is therefore placed by its plain centre.
    return wheel_ && grid->wheelPivot_ ? wheel_->calculatePosition(grid, line, order)
                                       : grid->cellCentre(line, order);
}

GridCell GridProcess::getCell(const GridComponent* grid, double x, double y) const {
    return wheel_ && grid->wheelPivot_ ? wheel_->calculateCell(grid, x, y) : grid->cellUnder(x, y);
}

// ---- The bubbles of the grid ----

void GridItemProcess::start() {
    engine()->addListener(EngineEvents::BUILDING_COMPLETE, {this, &GridItemProcess::onBuildingComplete});
}

void GridItemProcess::onBuildingComplete() {
    const auto* walls = engine()->getProcess<WallsProcess>();
    // Without a wall the limit keeps its former value.
    if (walls->leftWall()) leftLimit_ = walls->leftWall()->get<PhysicsComponent>()->x();
    if (walls->rightWall()) rightLimit_ = walls->rightWall()->get<PhysicsComponent>()->x();
}

GridItemComponent* GridItemProcess::onEntityConnected(Entity* bubble) {
    auto* item = bubble->retrieve<GridItemComponent>();
    item->setOwner(bubble);
    if (const auto* transform = bubble->get<TransformComponent>()) {
        // The present scale is taken as the scale at rest, so a bubble that is squashed when it
        // connects would stay so.
        item->iScaleX = transform->scaleX();
        item->iScaleY = transform->scaleY();
    }
    // Clears what an earlier stay in a grid may have left behind, before the item is handled each
    // frame.
    item->disconnected_ = false;
    item->pulling(0, 0);
    item->impulse(0, 0);
    item->springEnable = item->springScalable = true;
    handle(item, bubble);
    return item;
}

void GridItemProcess::onHandlingOver(Entity* bubble, GridItemComponent* item) {
    // The grid lets go first, while the item still knows its owner; if a removal is already under
    // way, the call returns at once.
    if (item->grid()) engine()->gridProcess()->removeBubbleFromGrid(item->grid(), bubble);
    item->setOwner(nullptr);
}

void GridItemProcess::updateBefore() {
    // Has to come before the updates, since each item adds itself to the counts again.
    engine()->gridProcess()->callEveryGrid(GridProcess::CLEAR_COLORS_COUNTER);
}
void GridItemProcess::updateAfter() {
    // All items have been counted by now, so listeners get whole totals.
    engine()->gridProcess()->callEveryGrid(GridProcess::COMPLETE_COUNTING);
}

void GridItemProcess::updateComponent(Entity* bubble, GridItemComponent* item) {
    const Ref<GridComponent> grid(item->grid());
    auto* transform = bubble->get<TransformComponent>();
    if (!grid || !transform) return;
    if (bubble->has<ViewComponent>()) transform->visible = transform->y() > -100;
    const bool turning = grid->wheelPivot() != nullptr;
    // Only a turning field can carry bubbles past the side walls; there they are destroyed and no
    // longer counted.
    if (turning && (item->coordinateX < leftLimit_ || item->coordinateX > rightLimit_))
        return bubble->destroy();
    // Tracking stays off while scale and point are set, and the listeners are then called once for
    // both.
    transform->tracking = false;
    bool changed = false;
    Point target{item->coordinateX, item->coordinateY};
    // The hub of a wheel has its place stored as it is drawn.
    if (grid->wheelPivot() != bubble || grid->mode() != LevelMode::WHEEL) target.y += grid->viewOffsetY();
    if (item->springEnable) {
        Point& spring = item->spring_;
        // Each frame a tenth of the displacement pulls back and a tenth of the speed is lost. A
        // kick of 10 gives a speed of 9 and a displacement of 9, then a speed of (9 - 0.9) * 0.9 =
        // 7.29 and a displacement of 16.29.
        item->springVel_ = (item->springVel_ - spring / 10) * 0.9;
        if (item->springScalable) {
            // A displacement of 20 along an axis shrinks the bubble to 80 percent of its scale at
            // rest on that axis.
            const double x = item->iScaleX * (1 - std::abs(spring.x) / 100);
            const double y = item->iScaleY * (1 - std::abs(spring.y) / 100);
            if (std::abs(transform->scaleX() - x) > 0.01 || std::abs(transform->scaleY() - y) > 0.01) {
                transform->setScale(x, y);
                changed = true;
            }
        }
        spring += item->springVel_;
        target += spring;
    }
    // Measured against where the bubble really stands, so slow movement adds up until it passes
    // the threshold and is not lost.
    if (std::abs(transform->x() - target.x) > 0.1 || std::abs(transform->y() - target.y) > 0.1) {
        transform->setPoint(target);
        changed = true;
    }
    transform->tracking = true;
    if (changed) transform->callChangeListeners();
    count(item);
}

void GridItemProcess::count(GridItemComponent* item) const {
    const std::string name = engine()->colors()->getColorName(item->color());
    // An item whose colour has no name is left out of both counts.
    if (name.empty()) return;
    GridComponent* grid = item->grid();
    ++grid->colorsData_[name];
    // With 12 lines, 9 of them visible, lines from 3 on count. Six neighbours, roof items
    // included, enclose a bubble so that no shot can reach it.
    if (item->line() >= grid->visibleSpace_.top() && item->neighborsCount() < 6 && item->matchable()) {
        ++grid->visibleColorsData_[name];
    }
}

}  // namespace tarvex
