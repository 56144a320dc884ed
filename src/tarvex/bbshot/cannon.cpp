/*
 * Keeps the cannon's queue filled and fires from its front. Each update drops dead bubbles, trims
 * or refills the queue towards ammo, serves a waiting fire request and sends at most one AMMO
 * event for all of it. New bubbles get their colour from the cannon's sortMethod or at random, and
 * stay out of physics handling until shoot hands them back. Many steps send events whose listeners
 * may destroy a bubble or the cannon, so entities are held weakly across them.
 */
#include "tarvex/bbshot/cannon.h"

#include <algorithm>

#include "platform/core/errors.h"
#include "tarvex/bbshot/aim_and_shoot.h"

namespace tarvex {

void CannonComponent::addBullet(Entity* bullet, int place) {
    if (!bullet->has<InChargerComponent>()) bullet->add<InChargerComponent>();
    const int length = queueLength();
    // A negative place counts from the end, before the insertion: in a queue of 3, -1 gives index
    // 2, just before the last bubble. Values too far out are clamped, so -5 gives 0 and 7 appends.
    const int index = place < 0 ? std::max(0, length + place) : std::min(place, length);
    queue_.insert(queue_.begin() + index, bullet);
    // A waiting bubble's body belongs to no space; shoot puts it back into one.
    if (auto* physics = bullet->get<PhysicsComponent>()) physics->body()->setSpace(nullptr);
    // The added bubble is extra ammunition: 3 queued with 10 in ammo become 4 and 11, and 3 with 3
    // become 4 and 4.
    ammo = queueLength() > ammo ? queueLength() : ammo + 1;
    changed_ = true;
}

Entity* CannonComponent::getBubbleAt(int index) const {
    return index >= 0 && index < queueLength() ? queue_[static_cast<std::size_t>(index)].get() : nullptr;
}

void CannonComponent::switchBubbles() {
    if (queue_.size() >= 2) std::swap(queue_[0], queue_[1]);
}

void CannonComponent::switchThirdBubbles() {
    // Moves the first bubble to third place and leaves the rest alone: a, b, c, d becomes b, c, a,
    // d.
    if (queue_.size() >= 3) std::rotate(queue_.begin(), queue_.begin() + 1, queue_.begin() + 3);
}

// Accepts indices from -length to length - 1, so that -1 is the last bubble, and throws beyond
// them. Afterwards ammo equals the queue's length. The result is null if the bubble at that place
// has died.
Entity* CannonComponent::removeBubbleAt(int bubbleIndex) {
    const int length = queueLength();
    if (bubbleIndex >= length || bubbleIndex < -length) {
        throw platform::ThrowError("Выход за пределы стека при попытке удалить бабл из пушки. Индекс " +
                                   std::to_string(bubbleIndex) + " длинна стека " + std::to_string(length));
    }
    const auto place = queue_.begin() + (bubbleIndex < 0 ? length + bubbleIndex : bubbleIndex);
    Entity* bubble = place->get();
    queue_.erase(place);
    ammo = queueLength();
    return bubble;
}

// Leaves ammo and changed_ alone, unlike addBullet, because it fills places that ammo already
// allows.
void CannonComponent::push(Entity* bubble) {
    if (!bubble->has<InChargerComponent>()) bubble->add<InChargerComponent>();
    queue_.emplace_back(bubble);
}

Entity* CannonComponent::pop() {
    if (queue_.empty()) return nullptr;
    Entity* bubble = removeBubbleAt(-1);
    if (bubble) bubble->remove<InChargerComponent>();
    return bubble;
}

Entity* CannonComponent::shift() {
    if (queue_.empty()) return nullptr;
    Entity* bubble = removeBubbleAt(0);
    if (bubble) bubble->remove<InChargerComponent>();
    return bubble;
}

CannonComponent* CannonsProcess::onEntityConnected(Entity* entity) {
    auto* cannon = entity->retrieve<CannonComponent>();
    cannon->direction = cannon->start = {};
    cannon->ammo = defaultAmmo;
    cannon->fire = cannon->changed_ = false;
    cannon->power = 1000;
    handle(cannon, entity);
    return cannon;
}

void CannonsProcess::updateComponent(Entity* entity, CannonComponent* cannon) {
    // A request made while the process is not working is dropped, not kept for later.
    if (!working()) {
        cannon->fire = false;
        return;
    }
    // A bubble that ended in the queue leaves room for another.
    std::erase_if(cannon->queue_, [](const Weak<Entity>& bubble) { return !bubble; });
    // Listeners called while bubbles are made or fired may remove the cannon, so it is tested
    // again before it is used.
    const Weak<Entity> owner(entity);
    // Cleared before the work starts, so a bubble that a listener adds meanwhile is reported in
    // the next update.
    bool changed = std::exchange(cannon->changed_, false);
    // The lower bound of 0 keeps a negative ammo from popping an empty queue, which would give
    // null.
    if (cannon->queueLength() > std::max(0, cannon->ammo)) {
        cannon->pop()->destroy();
        changed = true;
    }
    while (owner && cannon->queueLength() < cannon->ammo) {
        Entity* bubble = makeBubble(cannon);
        // A listener has destroyed the new bubble. The update ends here, and a waiting fire
        // request stays for the next one.
        if (!bubble) return;
        cannon->push(bubble);
        changed = true;
    }
    // A request without a ball waits for one.
    if (cannon->fire && cannon->ammo > 0) {
        cannon->fire = false;
        // shoot sends FIRE before the bubble becomes a bullet, so listeners of that event find no
        // BulletComponent on it yet.
        if (Entity* shot = shoot(cannon)) engine()->getProcess<BulletProcess>()->mutate(shot);
        changed = true;
    }
    if (changed && owner) engine()->dispatch(EngineEvents::AMMO, entity);
}

Entity* CannonsProcess::makeBubble(CannonComponent* cannon) {
    const Weak<Entity> bubble(engine()->spawn());
    engine()->getProcess<BubblesProcess>()->mutate(bubble.get());
    bubble->add<InChargerComponent>();
    auto* vars = bubble->add<BubbleVarsComponent>();
    if (cannon->sortMethod) {
        // The method sees the bubble that the new one will follow, or null when the queue is
        // empty.
        cannon->sortMethod(cannon->getBubbleAt(cannon->queueLength() - 1), vars);
    } else {
        vars->type = 1;
        // When no colour is left, the draw gives "undefined" and the index becomes -1.
        vars->color = engine()->colors()->getColorIndex(engine()->colors()->getRandomColor());
    }
    engine()->physicWorld()->stopHandling(bubble->get<PhysicsComponent>());
    engine()->dispatch(EngineEvents::ON_BUBBLE_GENERATION, bubble.get());
    // Null if a listener of the event above destroyed the bubble.
    return bubble.get();
}

Entity* CannonsProcess::shoot(CannonComponent* cannon) {
    --cannon->ammo;
    const Weak<Entity> bubble(cannon->shift());
    if (!bubble) return nullptr;
    PhysicsProcess* world = engine()->physicWorld();
    auto* physics = bubble->get<PhysicsComponent>();
    PhysicsBody* body = physics->body();
    if (!body->space()) body->setSpace(world->space());
    // Without gravity the shot flies straight, and only such a body has its speed corrected by
    // BulletProcess.
    body->setGravityMass(0);
    body->setVelocity(cannon->direction * cannon->power);
    world->handle(physics, bubble.get());
    physics->removeMask(PhysicsGroups::AIM_GUIDE);

    // It leaves one step ahead of the start, or as far as the way is free.
    const Point way = body->velocity() * world->deltaTime;
    PhysicsFilter filter = body->shapes().back().filter;
    // The shapes themselves join this group only when the bubble becomes a bullet, so the copy is
    // changed by hand to sweep as a shot would.
    filter.group = PhysicsGroups::BULLETS;
    const auto hit =
        world->space()->sweep(cannon->start, way, engine()->bulletsProcess()->bulletRadius, filter, body);
    physics->setPosition(hit ? hit->centre : cannon->start + way);
    engine()->painter()->immediatelyUpdate(bubble.get());
    engine()->dispatch(EngineEvents::FIRE, bubble.get());
    return bubble.get();
}

void CannonsProcess::remixColorsIn(Entity* cannonEntity, int from, int to) {
    // The reference keeps the component alive while listeners run in the loop.
    const Ref<CannonComponent> cannon = cannonEntity->get<CannonComponent>();
    // A bound beyond the queue does no harm, since getBubbleAt gives null there and the loop goes
    // on.
    if (to == -1) to = cannon->ammo;
    callFireImmediately();
    for (int index = std::max(0, from); index < to; ++index) {
        Entity* bubble = cannon->getBubbleAt(index);
        auto* vars = bubble ? bubble->get<BubbleVarsComponent>() : nullptr;
        // Bubbles without a colour keep that state.
        if (!vars || vars->color < 0) continue;
        if (const int type = vars->type; cannon->sortMethod) {
            // Runs from front to back, so each bubble is chosen after a neighbour that has already
            // been remixed. The method may also write the type, which is put back because only
            // colours are to change.
            cannon->sortMethod(cannon->getBubbleAt(index - 1), vars);
            vars->type = type;
        } else {
            vars->color = engine()->colors()->getColorIndex(engine()->colors()->getRandomColor());
        }
        engine()->dispatch(EngineEvents::ON_BUBBLE_GENERATION, bubble);
    }
}

}  // namespace tarvex
