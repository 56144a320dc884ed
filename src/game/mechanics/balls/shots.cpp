/*
 * Holds three special shots: a fireball that burns through the grid, a snowball that freezes balls
 * around its landing place, and a frog that strikes its six neighbours. Each process accepts its
 * ball by type, dresses it in onEntityConnected() and then works through updates and engine
 * events. The fireball acts on collisions in flight, while the other two wait until they are
 * connected to the grid. Whoever takes balls out calls checkAnchors() afterwards, with a reference
 * to the grid taken beforehand, because the ball that led to it may be gone.
 */
#include "game/mechanics/balls/shots.h"

#include <algorithm>
#include <numbers>

#include "game/mechanics/balls/bees.h"
#include "game/mechanics/balls/black_hole.h"
#include "game/mechanics/balls/boss.h"
#include "game/mechanics/balls/chicks.h"
#include "game/mechanics/balls/feathers_bubble.h"
#include "game/mechanics/balls/flask.h"
#include "game/mechanics/balls/helpers.h"
#include "game/mechanics/balls/key_bubble.h"
#include "game/mechanics/balls/mouse.h"
#include "game/mechanics/balls/poison.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/slingshot.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::DisplayObject;
using platform::Random;
using platform::Ref;
using platform::Weak;
using tarvex::BubbleVarsComponent;
using tarvex::BulletComponent;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridItemComponent;
using tarvex::Particle2D;
using tarvex::PhysicsGroups;
using tarvex::TransformComponent;

namespace {

constexpr int fireIndex = SimpleBubbleProcess::INSIDE_INDEX;
// Updates after a wall hit during which another hit counts as the same touch.
constexpr int sameWall = 30;
// At 0.05 an update, a fully visible ball is gone after about 20 updates.
constexpr double fading = 0.05;

// Bounds the walk in freeze(), which could otherwise go on forever where too few balls can be
// frozen.
constexpr int freezeSteps = 1001;
constexpr int iceFrames = 60;

}  // namespace

// ---- The fireball ----

void FireballProcess::start() {
    game()->addListener(MechanicsEvents::FIRE_START, {this, &FireballProcess::onRelease});
    game()->addListener(EngineEvents::BULLET_COLLISION, {this, &FireballProcess::onBulletCollision});
}

bool FireballProcess::checkBubble(Entity* bubble) {
    if (typeOf(bubble) == BubbleType::TURTLE) return true;
    // A ball that was a fireball and has changed its type loses the look here.
    painter()->undress(bubble, GraphicsLinks::FIREBALL);
    return false;
}

FireballComponent* FireballProcess::onEntityConnected(Entity* bubble) {
    // Without this return a ball that is offered again would get a second sensor and a second
    // trail.
    if (auto* known = bubble->get<FireballComponent>()) return known;
    auto* fireball = bubble->add<FireballComponent>();
    // It flies through the field, and feels what it touches there.
    auto* physics = bubble->get<tarvex::PhysicsComponent>();
    physics->removeMask(PhysicsGroups::GRID_ITEMS);
    // Without the mask the ball no longer bounces off the grid. The sensor copy of its shape still
    // reports touches there, but pushes nothing, and onBulletCollision() acts on such reports.
    tarvex::PhysicsShape touch = physics->body()->shapes().front();
    touch.sensor = true;
    physics->addShape(touch);

    Entity* trail = game()->spawn();
    game()->transformer()->mutate(trail);
    // The component must be on the trail before dress(), because the callback stores the particle
    // in it.
    trail->add<FireballFireComponent>()->owner = bubble;
    fireball->trail_ = trail;
    painter()->dress(trail, GraphicsLinks::FIRE_TAIL,
                     {this, [](Entity* dressed, DisplayObject* view) {
                          if (auto* its = dressed->get<FireballFireComponent>())
                              its->particle = dynamic_cast<Particle2D*>(view);
                      }});
    wear(bubble, GraphicsLinks::FIREBALL, {}, fireIndex);
    // The ball wears the same flame itself while it waits in the cannon, one index below the
    // fireball. onRelease() takes it off, and the separate trail takes over.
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
    // FIRE_START comes for other shots as well, and the cannon may hold none.
    auto* fireball = shot ? shot->get<FireballComponent>() : nullptr;
    if (!fireball) return;
    // Forgotten before the look is taken off, so that updateComponent() does not go on turning it.
    fireball->aimParticle_ = nullptr;
    painter()->undress(shot, GraphicsLinks::FIRE_TAIL);
    if (!fireball->trail_) return;
    GraphicsLayer::ensure(*painter(), GraphicsLayer::HOT_POT_FILLER_GROUP);
    painter()->addChild(fireball->trail_.get(), nullptr, GraphicsLayer::HOT_POT_FILLER_GROUP.name);
}

void FireballProcess::updateComponent(Entity* bubble, FireballComponent* fireball) {
    if (fireball->collide_ > 0) --fireball->collide_;
    if (bubble->has<BulletComponent>()) {
        if (fireball->trail_) {
            // The trail is moved first and lit afterwards, so that it does not begin to burn at
            // its old place.
            fireball->trail_->get<TransformComponent>()->setPoint(
                bubble->get<TransformComponent>()->getPoint());
            const auto& particle = fireball->trail_->get<FireballFireComponent>()->particle;
            // goOut() stops the particle; without the test of out_ the next update would light it
            // again.
            if (particle && !fireball->out_ && !particle->isEmitting()) particle->start();
        }
    } else if (const auto* sling = game()->cannon() ? game()->cannon()->get<SlingshotComponent>() : nullptr;
               sling && fireball->aimParticle_) {
        fireball->aimParticle_->setRotation(sling->rotation() + std::numbers::pi / 2);
    }
    if (!fireball->out_) return;
    auto* views = bubble->get<tarvex::ViewComponent>();
    // Only a ball that is out fades. One without views has nothing to fade and goes at once.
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
        // While collide_ is above 0 a side wall merely sets it back to 30. Once it has run down to
        // 0, the next wall ends the flight. The roof ends it in either case.
        if (wall->type() == tarvex::WallComponent::ROOF || fireball->collide_ == 0)
            return goOut(bullet, fireball);
        fireball->collide_ = sameWall;
        return;
    }
    // A key bubble stops the fireball and stays whole, unlike the other balls of the grid.
    if (member->has<KeyBubbleComponent>()) return goOut(bullet, fireball);
    if (const auto* item = member->get<GridItemComponent>()) {
        // Taken before destroy(), since the item belongs to the ball that is about to go.
        const Ref<tarvex::GridComponent> grid(item->grid());
        member->destroy();
        checkAnchors(grid.get());
    }
}

void FireballProcess::goOut(Entity* bubble, FireballComponent* fireball) const {
    fireball->out_ = true;
    // Without physics the ball neither moves on nor touches anything while updateComponent() fades
    // it.
    bubble->remove<tarvex::PhysicsComponent>();
    if (!fireball->trail_) return;
    if (const auto& particle = fireball->trail_->get<FireballFireComponent>()->particle) particle->stop();
}

void FireballProcess::preRemoveEntityNotification(Entity*, FireballComponent* fireball) {
    // The trail is an entity of its own and would outlive its ball.
    if (fireball->trail_) fireball->trail_->destroy();
}

// ---- The ice shot ----

void SnowballProcess::setConfigs(const platform::Value& config) {
    const platform::Value& section = config["hedgehog"];
    angularVelocity_ = section.number("angularVelocity");
    // At least 1, because a timer of 0 means that the snowball has not landed, and it would never
    // go off.
    explosionTimeout_ = std::max(1, section.integer("explosionTimeout"));
    victimTimeout_ = section.integer("victimTimeout");
    maxVictims_ = section.integer("maxVictims");
}

void SnowballProcess::start() {
    landed_ = false;
    game()->addListener(EngineEvents::GRID_ITEM_CONNECTED, {this, [this](Entity* bubble) {
                                                                auto* snowball =
                                                                    bubble->get<SnowballComponent>();
                                                                if (!snowball) return;
                                                                // A timer above 0 is what marks a snowball as
                                                                // landed; updateComponent() counts it down from
                                                                // here.
                                                                snowball->timer = explosionTimeout_;
                                                                landed_ = true;
                                                            }});
}

bool SnowballProcess::checkBubble(Entity* bubble) { return typeOf(bubble) == BubbleType::SNOWBALL; }

tarvex::Object* SnowballProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<SnowballComponent>()) return known;
    auto* snowball = bubble->add<SnowballComponent>();
    const auto looping = [](double fps) {
        // fps is captured by value, because the inner function is used after looping() has
        // returned.
        return [fps](Entity*, DisplayObject* view) {
            auto* clip = dynamic_cast<tarvex::IClip*>(view);
            if (!clip) return;
            clip->setFps(fps);
            clip->play();
        };
    };
    wear(bubble, GraphicsLinks::SNOWBALL_IDLE, {this, looping(8)});
    wear(bubble, GraphicsLinks::BOOSTER_EFFECT, {this, looping(90)}, SimpleBubbleProcess::INSIDE_INDEX + 1);
    wear(bubble, GraphicsLinks::SNOWBALL_IDLE_PEX,
         {this, [](Entity*, DisplayObject* view) {
              auto* flakes = dynamic_cast<Particle2D*>(view);
              if (!flakes) return;
              flakes->change([](auto& its) { its.speedVariance /= 2; });
              flakes->start();
          }});
    handle(snowball, bubble);
    return snowball;
}

void SnowballProcess::updateComponent(Entity* bubble, tarvex::Object* component) {
    // This process handles two kinds of component, the snowball and the ice on its victims, and
    // tells them apart here.
    if (auto* ice = dynamic_cast<SnowballVictimComponent*>(component)) {
        if (--ice->timeout <= 0) drop(bubble, ice);
        return;
    }
    auto* snowball = static_cast<SnowballComponent*>(component);
    auto* transform = bubble->get<TransformComponent>();
    if (snowball->timer <= 0) {
        // It spins in flight, but not while it waits in the cannon.
        if (bubble->has<BulletComponent>()) transform->setAngle(transform->angle() + angularVelocity_);
        return;
    }
    landed_ = true;
    transform->setAngle(0);
    if (--snowball->timer > 0) return;
    // freeze() starts from the snowball's own cell, so it must run before destroy(). The linkage
    // is held to reach the grid afterwards.
    freeze(bubble);
    const Ref<tarvex::GridLinkageComponent> place(bubble->get<tarvex::GridLinkageComponent>());
    bubble->destroy();
    if (place) checkAnchors(place->grid());
}

namespace {

// The walk in freeze() neither freezes these balls nor steps onto them, so they also stand in the
// way of the frost.
bool neverFreezes(const Entity* ball) {
    return ball->has<SnowballComponent>() || ball->has<tarvex::RoofBobbleComponent>() ||
           ball->has<tarvex::GroupItemComponent>() || ball->has<BossBubbleComponent>() ||
           ball->has<ChickComponent>() || ball->has<KeyBubbleComponent>() ||
           ball->has<BlastBubbleComponent>() || ball->has<BeeQueenComponent>() ||
           ball->has<MouseBallComponent>() || ball->has<MillComponent>();
}

}  // namespace

// The frost creeps from ball to ball, as it happens to go.
void SnowballProcess::freeze(const Entity* snowball) {
    const GridItemComponent* cell = snowball->get<GridItemComponent>();
    std::vector<Weak<Entity>> victims;
    // Steps that freeze nothing count too. If maxVictims_ is 5 and just 3 balls can be reached,
    // the walk uses up its 1001 steps and leaves it at 3.
    for (int step = 0; cell && step < freezeSteps && static_cast<int>(victims.size()) < maxVictims_; ++step) {
        const GridItemComponent* next = cell->getNeighbor();
        Entity* ball = next ? next->owner() : nullptr;
        if (!ball || neverFreezes(ball)) continue;
        cell = next;
        // In the place of a ball that a mouse carries stands another one.
        const auto* fake = ball->get<FakeNeighborComponent>();
        if (fake && fake->original()) ball = fake->original();
        // Asked again, because `ball` may now be the original behind the fake. The walk may also
        // come back to a ball, which must not get its ice twice.
        if (neverFreezes(ball) || ball->has<SnowballVictimComponent>()) continue;
        playAlone(Sounds::SOUND_BOOSTER_HEDGEHOG);
        victims.emplace_back(ball);
        if (ball->has<FishHedgehogComponent>()) continue;  // it bursts instead
        auto* vars = ball->get<BubbleVarsComponent>();
        vars->modifiers.clear();
        vars->attributes = {};
        // The ball loses its type at once but is not offered yet; drop() does that when the ice
        // has run down.
        vars->type = BubbleType::UNDEFINED;
        handle(ball->add<SnowballVictimComponent>(), ball);
    }
    // The victims are treated after the walk, so that a bursting ball cannot change the grid under
    // it. The references are weak because one burst may take other victims along.
    for (const Weak<Entity>& victim : victims) {
        if (victim && victim->has<FishHedgehogComponent>()) {
            victim->destroy();
        } else if (victim && victim->has<SnowballVictimComponent>()) {
            frost(victim.get());
        }
    }
}

void SnowballProcess::frost(Entity* victim) {
    // Set before the look is there, so that the ball drops even if the look does not come. With
    // victimTimeout_ at 40 this gives 60; a look of 80 frames then raises it to 80.
    victim->get<SnowballVictimComponent>()->timeout = std::max(victimTimeout_, iceFrames);
    wear(victim, GraphicsLinks::SNOWBALL_VICTIM,
         {this,
          [this](Entity* dressed, DisplayObject* view) {
              auto* ice = dressed->get<SnowballVictimComponent>();
              auto* look = dynamic_cast<Composition2D*>(view);
              if (!ice || !look) return;
              playOnce(look, 20);
              ice->timeout = std::max(victimTimeout_, framesOf(look, iceFrames));
              dressed->get<TransformComponent>()->setScale(1, 1);
          }},
         SimpleBubbleProcess::INSIDE_INDEX + 1);
    burst(victim, GraphicsLinks::BOOSTERS_EXPLOSION);
}

void SnowballProcess::drop(Entity* victim, SnowballVictimComponent* ice) {
    const Ref<GridItemComponent> item(victim->get<GridItemComponent>());
    if (!item) {
        // Out of the grid and not falling, the ball has nowhere to go and is destroyed. One that
        // is falling already is looked at again 10 updates later.
        if (!victim->has<tarvex::BubbleInTheFall>()) return victim->destroy();
        ice->timeout = 10;
        return;
    }
    const Ref<tarvex::GridComponent> grid(item->grid());
    // Removing the grid item may end the ball itself, so it is checked before further use.
    const Weak<Entity> ball(victim);
    victim->remove<GridItemComponent>();
    if (!ball) return;
    game()->getProcess<tarvex::FallBubblesProcess>()->mutate(victim);
    if (auto* physics = victim->get<tarvex::PhysicsComponent>())
        physics->impulse(Random::between(-100, 100), 0);
    auto* vars = victim->get<BubbleVarsComponent>();
    vars->modifiers.clear();
    vars->attributes = {};
    vars->type = BubbleType::UNDEFINED;
    offer(victim);
    // Comes last, when the ball has left its cell and no longer holds up its neighbours.
    checkAnchors(grid.get());
}

void SnowballProcess::onHandlingOver(Entity* bubble, tarvex::Object*) {
    // Both looks are taken off, since the call may concern a snowball or a victim.
    painter()->undress(bubble, GraphicsLinks::SNOWBALL_IDLE);
    painter()->undress(bubble, GraphicsLinks::SNOWBALL_VICTIM);
}

// ---- The frog ----

void FrogBusterProcess::setConfigs(const platform::Value& config) {
    angle_ = config["frog"]["transform"].number("angle");
}

void FrogBusterProcess::start() {
    game()->addListener(EngineEvents::GRID_ITEM_CONNECTED, {this, &FrogBusterProcess::onConnected});
}

bool FrogBusterProcess::checkBubble(Entity* bubble) {
    if (typeOf(bubble) == BubbleType::FROG) return true;
    letGo(bubble, {GraphicsLinks::FROG});
    return false;
}

FrogBusterComponent* FrogBusterProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<FrogBusterComponent>()) return known;
    auto* frog = bubble->add<FrogBusterComponent>();
    // The same angle_ is the first tilt and, in updateComponent(), the turn for each update in
    // flight.
    bubble->get<TransformComponent>()->setAngle(angle_);
    wear(bubble, GraphicsLinks::FROG,
         {this, [](Entity*, DisplayObject* view) {
              auto* look = dynamic_cast<Composition2D*>(view);
              auto* spin = look ? look->getExemplarByName("spiral_bubble_sequence") : nullptr;
              auto* clip = dynamic_cast<tarvex::IClip*>(spin);
              if (!clip) return;
              clip->setFps(14);
              clip->play();
          }});
    handle(frog, bubble);
    return frog;
}

void FrogBusterProcess::updateComponent(Entity* bubble, FrogBusterComponent*) {
    auto* transform = bubble->get<TransformComponent>();
    if (bubble->has<BulletComponent>()) transform->setAngle(transform->angle() + angle_);
}

void FrogBusterProcess::onConnected(Entity* frog) {
    if (!frog->has<FrogBusterComponent>()) return;
    const GridItemComponent* place = frog->get<GridItemComponent>();
    const Ref<tarvex::GridComponent> grid(place->grid());
    const Weak<Entity> jumper(frog);
    auto* rule = frog->retrieve<tarvex::SimilarColorsVO>();
    // One ball of the colour is enough for a match that starts from the frog. The frog itself is
    // exempt, so that it lives through the strikes in all its directions.
    rule->minimumItems = 1;
    rule->addInvulnerable(frog);

    std::vector<Weak<Entity>> feathered;
    // A strike may remove the frog or take it out of the grid, and `place` goes with it. Both are
    // tested before each direction, the weak reference first.
    for (int direction = 0; direction < 6 && jumper && frog->has<GridItemComponent>(); ++direction) {
        const GridItemComponent* link = place->getNeighbor(direction);
        if (!link || !link->owner()) continue;
        if (link->type() == BubbleType::FEATHERS) {
            // Feathered balls wait until the other neighbours have been struck, and one that is
            // gone by then is skipped.
            feathered.emplace_back(link->owner());
        } else {
            strike(frog, link->owner());
        }
    }
    for (auto ball = feathered.rbegin(); ball != feathered.rend(); ++ball) {
        if (*ball) game()->getProcess<FeathersBubbleProcess>()->openFeathers(ball->get());
    }
    play(Sounds::SOUND_BALL_SHOT);
    if (jumper) frog->destroy();
    checkAnchors(grid.get());
}

void FrogBusterProcess::strike(Entity* frog, Entity* neighbor) {
    auto* vars = neighbor->get<BubbleVarsComponent>();
    // The first case that fits is the only one. A red ball under a web loses the web and stays;
    // its colour is not matched.
    if (vars->isModifiersExists({BubbleModifier::WEB}) > 0) {
        vars->removeModifier(BubbleModifier::WEB);
        offer(neighbor);
    } else if (neighbor->has<PoisonBallComponent>()) {
        // With a minimum of 1 even a single poison ball bursts.
        game()->getProcess<PoisonBallProcess>()->matchPoisons(neighbor, 1);
    } else if (neighbor->has<FlaskBallComponent>()) {
        game()->getProcess<FlaskBallProcess>()->matchFlask(neighbor);
    } else if (vars->type == BubbleType::BEE) {
        game()->getProcess<BeeQueenProcess>()->activateQueen(neighbor);
    } else if (vars->color >= 0) {
        // The search starts from the frog, so it takes the neighbour's colour first. Beside a red
        // and a blue ball it is red for one search and blue for the other. A neighbour with colour
        // -1 that fits no case above is left alone.
        frog->get<BubbleVarsComponent>()->color = vars->color;
        game()->dispatch(EngineEvents::FIND_SIMILAR_COLORS, frog);
    }
}

}  // namespace game
