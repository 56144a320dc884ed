/*
 * Runs a shot that burns through grid balls and fades out at the end of its flight. On release the
 * flame used for aiming is dropped and a separate trail entity joins the scene; while the shot is
 * a bullet, each update moves the trail's emitter to it. Collisions then decide between burning
 * on, bouncing and goOut, which sets out_; from there the updates fade the ball and destroy it,
 * and its removal takes the trail along.
 */
#include "game/mechanics/balls/fireball.h"

#include "game/mechanics/balls/key_bubble.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/slingshot.h"

namespace game {

using platform::DisplayObject;
using platform::Ref;
using tarvex::BulletComponent;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridItemComponent;
using tarvex::Particle2D;
using tarvex::PhysicsGroups;
using tarvex::TransformComponent;

namespace {

constexpr int fireIndex = SimpleBubbleProcess::INSIDE_INDEX;
constexpr int sameWall = 30;
// Taken off alpha per update: from 1, the ball is gone after about 20 updates.
constexpr double fading = 0.05;

/// Only the emitter goes with the ball: the flames stay where they were lit.
void feedTrail(Entity& trail, Entity& ball) {
    const auto& flames = trail.get<FireballFireComponent>()->particle;
    if (!flames) return;
    const platform::Point place = ball.get<TransformComponent>()->getPoint();
    flames->setEmitterX(place.x);
    flames->setEmitterY(place.y);
    // Started after the emitter has been placed, so that the first flames are lit at the ball.
    if (!flames->isEmitting()) flames->start();
}

}  // namespace

void FireballProcess::start() {
    game()->addListener(MechanicsEvents::FIRE_START, {this, &FireballProcess::onRelease});
    game()->addListener(EngineEvents::BULLET_COLLISION, {this, &FireballProcess::onBulletCollision});
}

bool FireballProcess::checkBubble(Entity* bubble) {
    if (typeOf(bubble) == BubbleType::TURTLE) return true;
    painter()->undress(bubble, GraphicsLinks::FIREBALL);
    return false;
}

FireballComponent* FireballProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<FireballComponent>()) return known;
    auto* fireball = bubble->add<FireballComponent>();
    // It flies through the field, and feels what it touches there.
    auto* physics = bubble->get<tarvex::PhysicsComponent>();
    // With this mask, grid balls would stop or deflect the shot; the sensor copy of its first
    // shape still reports the touch to onBulletCollision.
    physics->removeMask(PhysicsGroups::GRID_ITEMS);
    tarvex::PhysicsShape touch = physics->body()->shapes().front();
    touch.sensor = true;
    physics->addShape(touch);

    Entity* trail = game()->spawn();
    game()->transformer()->mutate(trail);
    trail->add<FireballFireComponent>()->owner = bubble;
    fireball->trail_ = trail;
    painter()->dress(trail, GraphicsLinks::FIRE_TAIL,
                     {this, [](Entity* dressed, DisplayObject* view) {
                          if (auto* its = dressed->get<FireballFireComponent>())
                              its->particle = dynamic_cast<Particle2D*>(view);
                      }});
    wear(bubble, GraphicsLinks::FIREBALL, {}, fireIndex);
    wear(bubble, GraphicsLinks::FIRE_TAIL,
         {this,
          [](Entity* dressed, DisplayObject* view) {
              auto* its = dressed->get<FireballComponent>();
              auto* flame = dynamic_cast<Particle2D*>(view);
              if (!its || !flame) return;
              its->aimParticle_ = flame;
              flame->start();
          }},
         fireIndex - 1);
    handle(fireball, bubble);
    return fireball;
}

void FireballProcess::onRelease(Entity* cannon) {
    Entity* shot = cannon->get<tarvex::CannonComponent>()->target();
    auto* fireball = shot ? shot->get<FireballComponent>() : nullptr;
    if (!fireball) return;
    // Cleared so that updateComponent no longer turns a flame whose view is taken off next.
    fireball->aimParticle_ = nullptr;
    painter()->undress(shot, GraphicsLinks::FIRE_TAIL);
    if (!fireball->trail_) return;
    // The layer has to exist before the trail is added to it by name.
    GraphicsLayer::ensure(*painter(), GraphicsLayer::HOT_POT_FILLER_GROUP);
    painter()->addChild(fireball->trail_.get(), nullptr, GraphicsLayer::HOT_POT_FILLER_GROUP.name);
}

void FireballProcess::updateComponent(Entity* bubble, FireballComponent* fireball) {
    if (fireball->collide_ > 0) --fireball->collide_;
    if (bubble->has<BulletComponent>()) {
        if (fireball->trail_ && !fireball->out_) feedTrail(*fireball->trail_, *bubble);
    } else if (const auto* sling = game()->cannon() ? game()->cannon()->get<SlingshotComponent>() : nullptr;
               sling && fireball->aimParticle_) {
        // The view itself has the angle of the ball, which stays upright.
        fireball->aimParticle_->change([sling](auto& flame) { flame.emitAngle = sling->rotation(); });
    }
    if (!fireball->out_) return;
    auto* views = bubble->get<tarvex::ViewComponent>();
    if (views && views->alpha > fading) {
        views->alpha -= fading;
    } else {
        bubble->destroy();
    }
}

void FireballProcess::onBulletCollision(Entity* bullet) {
    auto* fireball = bullet->get<FireballComponent>();
    if (!fireball || fireball->out_) return;
    const Ref<Entity> member = bullet->get<tarvex::CollisionComponent>()->member.lock();
    if (const auto* wall = member->get<tarvex::WallComponent>()) {
        // collide_ starts at -1, so the first side wall sets it to 30 and the shot flies on. A
        // touch while it counts down, say at 12, sets it back to 30; once 30 updates have passed
        // without one it is 0, and the next wall ends the flight.
        if (wall->type() == tarvex::WallComponent::ROOF || fireball->collide_ == 0)
            return goOut(bullet, fireball);
        fireball->collide_ = sameWall;
        return;
    }
    // A key is not burnt: it ends the flight and stays.
    if (member->has<KeyBubbleComponent>()) return goOut(bullet, fireball);
    if (member->has<GridItemComponent>()) member->destroy();
}

void FireballProcess::goOut(Entity* bubble, FireballComponent* fireball) const {
    // From here on further collisions are turned away, and updateComponent begins the fade.
    fireball->out_ = true;
    bubble->remove<tarvex::PhysicsComponent>();
    if (!fireball->trail_) return;
    // Stops new flames only; the trail entity lives on until the ball is destroyed, so those
    // already lit can burn down.
    if (const auto& particle = fireball->trail_->get<FireballFireComponent>()->particle) particle->stop();
}

void FireballProcess::preRemoveEntityNotification(Entity*, FireballComponent* fireball) {
    if (fireball->trail_) fireball->trail_->destroy();
}

}  // namespace game
