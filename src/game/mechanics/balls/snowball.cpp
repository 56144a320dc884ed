/*
 * Runs the ice shot from its flight to the fall of the balls it froze. Connecting to the grid
 * starts a countdown; at its end a walk from neighbour to neighbour picks the victims and the
 * snowball is destroyed. A frozen ball then has a countdown of its own, after which it gives up
 * its cell and falls. One process handles both shot and victims and tells them apart by their
 * component. landed_ is rebuilt in every frame, so that atWork() holds between landing and frost.
 */
#include "game/mechanics/balls/snowball.h"

#include <algorithm>

#include "game/mechanics/balls/bees.h"
#include "game/mechanics/balls/boss.h"
#include "game/mechanics/balls/chicks.h"
#include "game/mechanics/balls/fish_urchin.h"
#include "game/mechanics/balls/key_bubble.h"
#include "game/mechanics/balls/line_blast.h"
#include "game/mechanics/balls/mill.h"
#include "game/mechanics/balls/mouse.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::DisplayObject;
using platform::Random;
using platform::Weak;
using tarvex::BubbleVarsComponent;
using tarvex::BulletComponent;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridItemComponent;
using tarvex::Particle2D;
using tarvex::TransformComponent;

namespace {

// Bounds the walk in freeze(), which also spends a step when it is turned back or meets a victim
// again. Without it, a snowball with fewer free balls around it than maxVictims_ would loop
// forever.
constexpr int freezeSteps = 1001;
constexpr int iceFrames = 45;  // as in its layout

// The walk cannot pass these balls either: freeze() stays in its cell when it meets one, so they
// stand like walls in the way of the frost.
bool neverFreezes(const Entity* ball) {
    return ball->has<SnowballComponent>() || ball->has<tarvex::RoofBobbleComponent>() ||
           ball->has<tarvex::GroupItemComponent>() || ball->has<BossBubbleComponent>() ||
           ball->has<ChickComponent>() || ball->has<KeyBubbleComponent>() ||
           ball->has<BlastBubbleComponent>() || ball->has<BeeQueenComponent>() ||
           ball->has<MouseBallComponent>() || ball->has<MillComponent>();
}

}  // namespace

void SnowballProcess::setConfigs(const platform::Value& config) {
    const platform::Value& section = config["hedgehog"];
    angularVelocity_ = section.number("angularVelocity");
    // At least 1, because updateComponent() reads a timer of 0 as not yet landed: the snowball
    // would lie in the grid and never freeze anything.
    explosionTimeout_ = std::max(1, section.integer("explosionTimeout"));
    victimTimeout_ = section.integer("victimTimeout");
    maxVictims_ = section.integer("maxVictims");
}

// drop() leaves the component on the ball, so its presence alone does not mean that the ball is
// still in the ice.
bool SnowballProcess::isFrozen(const Entity* ball) {
    const auto* ice = ball->get<SnowballVictimComponent>();
    return ice && !ice->dropped;
}

void SnowballProcess::start() {
    landed_ = false;
    game()->addListener(EngineEvents::GRID_ITEM_CONNECTED, {this, [this](Entity* bubble) {
                                                                auto* snowball =
                                                                    bubble->get<SnowballComponent>();
                                                                if (!snowball) return;
                                                                snowball->timer = explosionTimeout_;
                                                                landed_ = true;
                                                            }});
}

bool SnowballProcess::checkBubble(Entity* bubble) { return typeOf(bubble) == BubbleType::SNOWBALL; }

tarvex::Object* SnowballProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<SnowballComponent>()) return known;
    auto* snowball = bubble->add<SnowballComponent>();
    const auto looping = [](double fps) {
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
    // Only two component types are given to handle() here, so what is no victim can be cast to a
    // snowball below without a check.
    if (auto* ice = dynamic_cast<SnowballVictimComponent*>(component)) {
        if (--ice->timeout <= 0) drop(bubble, ice);
        return;
    }
    auto* snowball = static_cast<SnowballComponent*>(component);
    auto* transform = bubble->get<TransformComponent>();
    if (snowball->timer <= 0) {
        if (bubble->has<BulletComponent>()) transform->setAngle(transform->angle() + angularVelocity_);
        return;
    }
    // updateBefore() has cleared the flag in this frame; a snowball that still counts sets it
    // again.
    landed_ = true;
    transform->setAngle(0);
    // With a timer of 3, two updates return here and the third one freezes.
    if (--snowball->timer > 0) return;
    // The walk starts from the snowball's own cell, so the snowball may go only afterwards.
    freeze(bubble);
    bubble->destroy();
}

// The frost creeps from ball to ball, as it happens to go.
void SnowballProcess::freeze(const Entity* snowball) {
    const GridItemComponent* cell = snowball->get<GridItemComponent>();
    std::vector<Weak<Entity>> victims;
    for (int step = 0; cell && step < freezeSteps && static_cast<int>(victims.size()) < maxVictims_; ++step) {
        const GridItemComponent* next = cell->getNeighbor();
        Entity* ball = next ? next->owner() : nullptr;
        if (!ball || neverFreezes(ball)) continue;
        // Moves on even if the ball proves below to be a victim already, so the chain can cross
        // balls that are frozen.
        cell = next;
        // In the place of a ball that a mouse carries stands another one.
        const auto* fake = ball->get<FakeNeighborComponent>();
        if (fake && fake->original()) ball = fake->original();
        // The original is tested anew, as the check above saw only the ball in its place. The list
        // is searched as well, because a fish in it carries no SnowballVictimComponent.
        if (neverFreezes(ball) || ball->has<SnowballVictimComponent>() ||
            std::find(victims.begin(), victims.end(), ball) != victims.end())
            continue;
        playAlone(Sounds::SOUND_BOOSTER_HEDGEHOG);
        victims.emplace_back(ball);
        if (ball->has<FishHedgehogComponent>()) continue;  // it bursts instead
        auto* vars = ball->get<BubbleVarsComponent>();
        vars->modifiers.clear();
        vars->attributes = {};
        vars->type = BubbleType::UNDEFINED;
        handle(ball->add<SnowballVictimComponent>(), ball);
    }
    // Fish are destroyed only after the walk, so that the grid does not change under it. One
    // destruction may take a later victim along, hence the weak references.
    for (const Weak<Entity>& victim : victims) {
        if (victim && victim->has<FishHedgehogComponent>()) {
            victim->destroy();
        } else if (victim && victim->has<SnowballVictimComponent>()) {
            frost(victim.get());
        }
    }
}

void SnowballProcess::frost(Entity* victim) {
    // Set before the movie is there, since a timeout of 0 would let the next update drop the ball.
    // With victimTimeout_ at 30 this is max(30, 45) = 45; once the ball is dressed, the movie's
    // own length takes the place of the 45.
    victim->get<SnowballVictimComponent>()->timeout = std::max(victimTimeout_, iceFrames);
    wear(victim, GraphicsLinks::SNOWBALL_VICTIM,
         whenWorn<SnowballVictimComponent>([this](Entity* dressed, auto* ice, Composition2D* look) {
             playOnce(look, 20);
             ice->timeout = std::max(victimTimeout_, framesOf(look, iceFrames));
             dressed->get<TransformComponent>()->setScale(1, 1);
         }),
         SimpleBubbleProcess::INSIDE_INDEX + 1);
    burst(victim, GraphicsLinks::BOOSTERS_EXPLOSION);
}

void SnowballProcess::drop(Entity* victim, SnowballVictimComponent* ice) {
    if (!victim->has<GridItemComponent>()) {
        ice->timeout = 10;  // it falls, or its holder will put it back
        return;
    }
    const Weak<Entity> ball(victim);
    // Marked before the cell is given up, so that whatever reacts to the removal no longer sees a
    // frozen ball.
    ice->dropped = true;
    victim->remove<GridItemComponent>();
    if (!ball) return;
    game()->getProcess<tarvex::FallBubblesProcess>()->mutate(victim);
    if (auto* physics = victim->get<tarvex::PhysicsComponent>())
        physics->impulse(Random::between(-100, 100), 0);
    auto* vars = victim->get<BubbleVarsComponent>();
    // Cleared a second time, since the ball may have been changed while it lay in the ice.
    vars->modifiers.clear();
    vars->attributes = {};
    vars->type = BubbleType::UNDEFINED;
    offer(victim);
}

// Serves snowballs and victims alike, so it takes off both looks without asking which one is worn.
void SnowballProcess::onHandlingOver(Entity* bubble, tarvex::Object*) {
    painter()->undress(bubble, GraphicsLinks::SNOWBALL_IDLE);
    painter()->undress(bubble, GraphicsLinks::SNOWBALL_VICTIM);
}

}  // namespace game
