/*
 * Finds bubbles that have lost their hold on the grid and lets free bubbles fall until they are
 * destroyed. A disconnection marks its grid, and the end of the update asks for one check, which
 * floods the links from the anchors, reports what was not reached as a group and then takes it off
 * the grid. The falling process picks up disconnected bubbles that nobody holds, both on the event
 * and by a sweep before each update. It gives their bodies falling physics, watches for the floor,
 * and announces when the last one is done.
 */
#include "tarvex/bbshot/falling.h"

#include <algorithm>
#include <cmath>

#include "platform/core/clock.h"
#include "platform/core/errors.h"
#include "tarvex/bbshot/aim_and_shoot.h"

namespace tarvex {

using platform::Random;

void CheckAnchorConnection::start() {
    shooterOf(*this)->addListener(EngineEvents::CHECK_ANCHOR_CONNECTION,
                                  {this, &CheckAnchorConnection::onCheck});
    shooterOf(*this)->addListener(EngineEvents::GRID_ITEM_DISCONNECTED,
                                  {this, &CheckAnchorConnection::onDisconnected});
}

void CheckAnchorConnection::end() {
    shooterOf(*this)->removeListener(EngineEvents::CHECK_ANCHOR_CONNECTION,
                                     {this, &CheckAnchorConnection::onCheck});
    shooterOf(*this)->removeListener(EngineEvents::GRID_ITEM_DISCONNECTED,
                                     {this, &CheckAnchorConnection::onDisconnected});
}

// Only notes the grid, so many disconnections in one update lead to a single check.
void CheckAnchorConnection::onDisconnected(Entity* bubble) {
    if (const auto* place = bubble->get<GridLinkageComponent>()) loosened_ = place->grid()->owner();
}

void CheckAnchorConnection::updateAfter() {
    // Emptied before the dispatch, so that a disconnection during the check is noted anew and gets
    // a check of its own. The weak reference covers a grid destroyed in the meantime.
    if (const Weak<Entity> grid = std::exchange(loosened_, {}))
        shooterOf(*this)->dispatch(EngineEvents::CHECK_ANCHOR_CONNECTION, grid.get());
}

// One flood from all anchors: what it does not reach hangs from nothing.
void CheckAnchorConnection::onCheck(Entity* entity) {
    AimAndShoot* engine = shooterOf(*this);
    const Ref<GridComponent> grid = entity->get<GridComponent>();
    // A new number marks what this flood reaches, so the marks of earlier floods need no wiping.
    const int stamp = engine->gridProcess()->incrementProcessID();
    std::vector<GridItemComponent*> open;
    grid->forEachItem([&open](GridItemComponent* item) {
        if (item->isAnchor()) open.push_back(item);
    });
    while (!open.empty()) {
        GridItemComponent* item = open.back();
        open.pop_back();
        // An item is pushed once for each neighbour that links to it, and a link may be null; the
        // stamp ends cycles. With anchor A linked to B, B to C, and D only to E, the flood stamps
        // A, B and C, and leaves D and E loose.
        if (!item || item->processId_ == stamp) continue;
        item->processId_ = stamp;
        open.insert(open.end(), item->links_.begin(), item->links_.end());
    }

    // Holds the items by reference, as listeners to the report may destroy their bubbles.
    std::vector<Ref<GridItemComponent>> loose;
    const auto group = make<UnconnectedGroupComponent>();
    grid->forEachItem([&](GridItemComponent* item) {
        // A check that runs around this one has announced the disconnected ones already.
        if (item->processId_ == stamp || item->disconnected_) return;
        item->disconnected_ = true;
        loose.emplace_back(item);
        group->balls_.emplace_back(item->owner());
    });
    if (loose.empty()) return;
    const Weak<Entity> report(engine->spawn());
    report->add(group);
    // Sent while the loose bubbles are still in the grid, so listeners can look at their places. A
    // listener may also destroy the report, hence the test after it.
    engine->dispatch(EngineEvents::UNCONNECTED_GROUP, report.get());
    if (report) report->destroy();
    for (auto item = loose.rbegin(); item != loose.rend(); ++item) {
        Entity* owner = (*item)->owner();
        // The report may have cost a bubble its life or its item the owner.
        if (owner && owner->living()) engine->gridProcess()->removeBubbleFromGrid(grid.get(), owner);
    }
}

void FallBubblesProcess::start() {
    captureMode = true;
    // Whoever wants to hold it has been asked before.
    engine()->addListener(EngineEvents::GRID_ITEM_DISCONNECTED, {this, &FallBubblesProcess::onDisconnected},
                          ListenerPriority::LAST);
}

void FallBubblesProcess::reset() { fallCount_ = 0; }

// One that is being destroyed or has a holder is left alone; if the holder lets go later,
// `updateBefore` finds it.
void FallBubblesProcess::onDisconnected(Entity* bubble) {
    if (captureMode && !bubble->destruction() && !holderOf(bubble)) drop(bubble);
}

// Whoever held a bubble may have let go of it without a word, and even have taken its body.
void FallBubblesProcess::updateBefore() {
    if (!captureMode) return;
    engine()->getProcess<BubblesProcess>()->forEach([this](Entity* bubble, BubbleComponent*) {
        if (!bubble->has<GridItemComponent>() && !holderOf(bubble)) drop(bubble);
    });
}

// Without a body there is nothing to fall, so the bubble goes at once. A body outside any space is
// put back into the physics world before the bubble changes process.
void FallBubblesProcess::drop(Entity* bubble) {
    auto* physics = bubble->get<PhysicsComponent>();
    if (!physics || !physics->body()) return bubble->destroy();
    if (!physics->body()->space()) engine()->physicWorld()->handle(physics, bubble);
    mutate(bubble);
}

BubbleInTheFall* FallBubblesProcess::onEntityConnected(Entity* bubble) {
    auto* transform = bubble->get<TransformComponent>();
    if (!transform) {
        throw platform::ThrowError(
            "По какой то причине, сущность подключаемая к процессу FallBubblesProcess не владеет компонентом "
            "трансформации.");
    }
    // One that falls already keeps its component, and is neither pushed nor counted again.
    if (auto* falling = bubble->get<BubbleInTheFall>()) return falling;
    auto* physics = bubble->get<PhysicsComponent>();
    if (!physics || !physics->body()) return nullptr;
    const MotionSettings& motion = engine()->motion;
    physics->forEachShape([&motion](PhysicsShape& shape) {
        shape.filter.group = PhysicsGroups::FALLING;
        // Falling bubbles pass through the grid, bullets, the aim guide and each other, but must
        // meet walls, or the floor would never be noticed.
        shape.filter.mask &= ~(PhysicsGroups::GRID_ITEMS | PhysicsGroups::BULLETS | PhysicsGroups::AIM_GUIDE |
                               PhysicsGroups::FALLING);
        shape.filter.mask |= PhysicsGroups::WALLS;
        shape.material.elasticity = motion.fallElasticity;
    });
    PhysicsBody* body = physics->body();
    body->setType(PhysicsBody::Type::dynamic);
    body->setGravityMass(motion.fallWeight);
    // Only a body almost at rest gets a push; one in motion keeps its course. The sideways part is
    // random in both directions. With a spread of 0.3 the vertical part is 70 to 100 percent of
    // the setting.
    if (std::abs(body->velocity().x) < 1 && std::abs(body->velocity().y) < 1) {
        const double aside = Random::between(-motion.fallPush.x, motion.fallPush.x);
        physics->impulse(aside, motion.fallPush.y * Random::between(1 - motion.fallSpread, 1));
    }
    auto* fall = bubble->add<BubbleInTheFall>();
    fall->transform = transform;
    handle(fall, bubble);
    ++fallCount_;
    return fall;
}

void FallBubblesProcess::updateComponent(Entity* bubble, BubbleInTheFall* fall) {
    const auto* physics = bubble->get<PhysicsComponent>();
    if (!physics || !physics->body()) {
        // Somebody has taken the body: the bubble stops falling but lives on. `fall` must not be
        // used after this.
        bubble->remove<BubbleInTheFall>();
        return;
    }
    // Whatever gets past the floor would fall for ever.
    constexpr double below = 500;
    // y grows downwards: in a room 1000 high, a bubble is destroyed once it is below 1500.
    if (physics->y() > engine()->getProcess<WallsProcess>()->roomHeight() + below) return bubble->destroy();
    if (!fall->jumping) {
        for (const Ref<PhysicsBody>& other : physics->body()->contacts()) {
            const Entity* touched = PhysicsProcess::entityOf(*other);
            const auto* wall = touched ? touched->get<WallComponent>() : nullptr;
            if (!wall || wall->type() != WallComponent::FLOOR) continue;
            const Weak<Entity> jumper(bubble);
            // Set before the event, so the jump is announced once in a fall.
            fall->jumping = true;
            engine()->dispatch(EngineEvents::BUBBLE_JUMP, bubble);
            // Listeners may destroy the bubble or take its component; either way `fall` is no
            // longer to be touched.
            if (!jumper || !bubble->has(fall)) return;
            // Also needed because listeners may have changed the contacts this loop runs over.
            break;
        }
    }
    if (!fall->jumping) return;
    // One that comes to rest at once does not fall back any more.
    const double speed = physics->velocityY();
    // Counts updates in a row. After the floor, speeds of -300, -100, 0.5 and 40 count 0, 0, 1,
    // and the 40, downwards again, destroys the bubble. One that lies still goes at the third such
    // update.
    fall->framesAtRest_ = std::abs(speed) <= 1 ? fall->framesAtRest_ + 1 : 0;
    if (speed > 1 || fall->framesAtRest_ > 2) bubble->destroy();
}

void FallBubblesProcess::onHandlingOver(Entity*, BubbleInTheFall*) {
    // Counterpart of the increment in `onEntityConnected`; the bubble that brings the count to 0
    // sends the event.
    if (--fallCount_ == 0) engine()->dispatch(EngineEvents::FALLING_BALLS_OVER);
}

void FallBubblesProcess::removeEntityNotification(Entity*, BubbleInTheFall* fall) {
    fall->transform = nullptr;
}

}  // namespace tarvex
