/*
 * Turns bubbles into shots and follows them until their flight ends. Connecting a bubble changes
 * its shapes and body for flight and listens for contacts; each contact is then sent out as
 * BULLET_COLLISION, with its details in a CollisionComponent that lasts only for that dispatch.
 * Every update destroys shots that are lost or too old and pushes slow or flat ones upwards. When
 * the count of shots in flight falls to zero, BULLETS_OVER goes out.
 */
#include "tarvex/bbshot/bullets.h"

#include <algorithm>
#include <cmath>

#include "platform/core/errors.h"
#include "tarvex/bbshot/aim_and_shoot.h"

namespace tarvex {

// A new grid starts the count anew, whatever was still in flight.
void BulletProcess::setGridController(GridProcess* gridProcess) {
    grid_ = gridProcess;
    bulletsCount_ = 0;
}

BulletComponent* BulletProcess::onEntityConnected(Entity* bubble) {
    auto* physics = bubble->get<PhysicsComponent>();
    // Tested before anything is added, so a refused entity stays unchanged.
    if (!physics) {
        throw platform::ThrowError(
            "Что бы работать в режиме снаряда, сущность должна обладать компонентом PhysicsComponent.");
    }
    auto* bullet = bubble->add<BulletComponent>();
    bullet->physic = physics;
    handle(bullet, bubble);
    // Every shape joins the BULLETS group, sensors included, but only solid circles take the
    // radius and material of a shot.
    physics->forEachShape([this](PhysicsShape& shape) {
        shape.filter.group = PhysicsGroups::BULLETS;
        if (shape.sensor || !shape.isCircle()) return;
        shape.radius = bulletRadius;
        shape.material = {bulletElasticity, bulletFriction};
    });
    physics->body()->setFast(true);
    PhysicsProcess* world = engine()->physicWorld();
    physics->body()->addCallbackType(world->bulletCbType);
    // The room's space is a new one in every level; one listener there serves all its shots.
    world->space()->addBeginListener(world->bulletCbType.get(), nullptr, {this, &BulletProcess::onContact});
    ++bulletsCount_;
    return bullet;
}

void BulletProcess::onContact(const PhysicsContact& contact) {
    // Held weakly, because listeners of the dispatch below may destroy either entity.
    const Weak<Entity> first(PhysicsProcess::entityOf(*contact.first));
    const Weak<Entity> second(PhysicsProcess::entityOf(*contact.second));
    if (!first || !second) return;
    // When two shots touch, the first counts as the bullet and the second as its member.
    const bool isFirst = first->has<BulletComponent>();
    const Weak<Entity> bullet = isFirst ? first : second, member = isFirst ? second : first;
    const auto* component = bullet->get<BulletComponent>();
    // Neither of the two is a shot any more, for example because its flight has ended.
    if (!component) return;
    component->physic->updateTransform();  // listeners find the shot where it hit
    auto* collision = bullet->retrieve<CollisionComponent>();
    // Point and normal are filled in only for a real collision, so for other kinds listeners
    // should not rely on them.
    if (contact.kind == PhysicsContact::Kind::collision) {
        collision->point = contact.point;
        collision->power = contact.normal;
    }
    collision->bullet = bullet;
    collision->member = member;
    collision->type = contact.kind;
    // The test handed over turns true once the shot has lost its CollisionComponent or the other
    // entity is gone, since the report then describes nothing.
    engine()->dispatch(EngineEvents::BULLET_COLLISION, bullet.get(), [&member](const Entity* shot) {
        return !shot->has<CollisionComponent>() || !member || !member->living();
    });
    if (bullet && bullet->living()) bullet->remove<CollisionComponent>();
}

// A shot that has got out of the room, or finds no place to land, would keep the level waiting for ever.
void BulletProcess::updateComponent(Entity* bubble, BulletComponent* bullet) {
    constexpr double around = 200, above = 11000;
    constexpr int longestFlight = 1800;
    const auto* walls = engine()->getProcess<WallsProcess>();
    // For a room of 600 by 900 this spans -200 to 800 across and -11000 to 1100 down.
    const Rect reach{-around, -above, walls->roomWidth() + 2 * around, walls->roomHeight() + above + around};
    // The limit counts updates, not time: the shot is destroyed in its 1801st update. Both cases
    // return at once, as the code below needs a living shot.
    if (!reach.contains(bullet->physic->position()) || ++bullet->framesInFlight_ > longestFlight)
        return bubble->destroy();

    // One that has lost its speed to another, or only goes to and fro between the walls since, finds its way
    // up.
    PhysicsBody* body = bullet->physic->body();
    // Only a body that flies free in a space is corrected; shoot gives it a gravity mass of 0.
    if (!body || !body->space() || body->gravityMass() > 0) return;
    constexpr double slowest = 300, flattest = 0.1;
    Point velocity = body->velocity();
    const double speed = std::max(slowest, velocity.length());
    // The exact comparison works because max hands back the very same value when the shot is fast
    // enough.
    if (speed == velocity.length() && std::abs(velocity.y) >= flattest * speed) return;
    // Below a speed of 1 the direction means little and may be zero, so the shot goes straight up
    // at 300. Otherwise only the length changes: (30, 40) becomes (180, 240).
    velocity = velocity.length() > 1 ? velocity * (speed / velocity.length()) : Point{0, -speed};
    // A flat shot is turned upwards even if it was sinking: (500, 10) has a speed of about 500 and
    // gets a y of about -50.
    if (std::abs(velocity.y) < flattest * speed) velocity.y = -flattest * speed;
    body->setVelocity(velocity);
}

void BulletProcess::onHandlingOver(Entity*, BulletComponent* bullet) {
    // physic is already null if removeEntityNotification came first.
    if (PhysicsBody* body = bullet->physic ? bullet->physic->body() : nullptr) {
        body->setFast(false);
        body->removeCallbackType(engine()->physicWorld()->bulletCbType.get());
    }
    // The count can drop below zero when setGridController has cleared it during a flight, hence
    // the comparison with <=.
    if (--bulletsCount_ <= 0) engine()->dispatch(EngineEvents::BULLETS_OVER);
}

void BulletProcess::removeEntityNotification(Entity*, BulletComponent* bullet) { bullet->physic = nullptr; }

void BulletProcess::killBullets() {
    // Gathered first, because destroying shots would change the set that forEach is walking; weak,
    // because the end of one may take another with it.
    std::vector<Weak<Entity>> shots;
    forEach([&shots](Entity* bubble, BulletComponent*) { shots.emplace_back(bubble); });
    for (const Weak<Entity>& shot : shots) {
        if (shot) shot->destroy();
    }
}

}  // namespace tarvex
