/*
 * Runs holes that take in shots, with two component types under one process: one on the hole, one
 * on a shot that has been caught. A grid collision makes swallow() pull the shot out of the
 * physics and hang a victim component on it; from then on updateComponent() sends holes to turn()
 * and caught shots to spiral(). The two meet in the hole's counters: hunger falls at the touch,
 * victims falls when the spiral ends, and the hole bursts once both have run out.
 */
#include "game/mechanics/balls/black_hole.h"

#include <algorithm>
#include <cmath>

#include "game/dataBase/quests/quest_task_alias.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using tarvex::Entity;
using tarvex::TransformComponent;

namespace {

constexpr double turnStep = 0.07;
constexpr int spiralFrames = 100;

}  // namespace

void BlackHoleBubbleProcess::setConfigs(const platform::Value& config) {
    // At least 1, because a hole that began with 0 would meet the bursting condition in turn()
    // before it had caught a shot.
    startHunger = std::max(1, config["blackHole"].integer("hunger", 1));
}

void BlackHoleBubbleProcess::start() {
    game()->addListener(tarvex::EngineEvents::GRID_COLLIDE_START, {this, &BlackHoleBubbleProcess::swallow});
}

bool BlackHoleBubbleProcess::checkBubble(Entity* bubble) {
    if (typeOf(bubble) == BubbleType::BLACK_HOLE) return true;
    if (bubble->has<BlackHoleBubbleComponent>()) {
        bubble->remove<BlackHoleBubbleComponent>();
        painter()->undress(bubble, GraphicsLinks::BLACK_HOLE);
    }
    return false;
}

tarvex::Object* BlackHoleBubbleProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<BlackHoleBubbleComponent>()) return known;
    auto* hole = bubble->add<BlackHoleBubbleComponent>(startHunger);
    wear(bubble, GraphicsLinks::BLACK_HOLE, {this, [](Entity* dressed, platform::DisplayObject* view) {
                                                 if (auto* its = dressed->get<BlackHoleBubbleComponent>())
                                                     its->view = dynamic_cast<tarvex::Image2D*>(view);
                                             }});
    handle(hole, bubble);
    return hole;
}

void BlackHoleBubbleProcess::swallow(Entity* entity) {
    auto* collision = entity->get<tarvex::CollisionComponent>();
    const platform::Ref<Entity> member = collision->member.lock(), shot = collision->bullet.lock();
    auto* hole = member ? member->get<BlackHoleBubbleComponent>() : nullptr;
    if (!hole || !shot) return;
    // Set before the test for a known victim, so a further contact of a shot already caught is
    // broken off too, without being counted twice.
    collision->breakConnection = true;
    if (shot->has<BlackHoleVictimComponent>()) return;
    const auto* from = shot->get<TransformComponent>();
    auto* victim = shot->add<BlackHoleVictimComponent>();
    victim->hole = member;
    const platform::Point way = from->getPoint() - member->get<TransformComponent>()->getPoint();
    victim->startAngle = std::atan2(way.y, way.x);
    victim->startDistance = way.length();
    shot->remove<tarvex::PhysicsComponent>();
    handle(victim, shot.get());
    play(Sounds::SOUND_BOOSTER_TAKEPORTAL);
    --hole->hunger;
    ++hole->victims;
}

void BlackHoleBubbleProcess::updateComponent(Entity* entity, tarvex::Object* component) {
    if (auto* hole = dynamic_cast<BlackHoleBubbleComponent*>(component)) return turn(entity, hole);
    spiral(entity, static_cast<BlackHoleVictimComponent*>(component));
}

void BlackHoleBubbleProcess::turn(Entity* entity, BlackHoleBubbleComponent* hole) {
    auto* transform = entity->get<TransformComponent>();
    // Its body need not know: one that is turned every frame never comes to the ground.
    transform->tracking = false;
    transform->setAngle(transform->angle() - turnStep);
    if (hole->hunger == 1) {  // the last bite
        // The pulse swings between 0 and 1 with twice the angle, one beat in about 45 updates (pi
        // / 0.07). At 0 the scale is 1 and the tint white; at 1 the scale is 1.2 and pale is 127,
        // which gives 0xFF7F7F.
        const double pulse = (std::cos(2 * transform->angle()) + 1) / 2;
        transform->setScale(1 + 0.2 * pulse, 1 + 0.2 * pulse);
        const auto pale = static_cast<platform::Rgb>(255 * (1 - pulse / 2));
        if (hole->view) hole->view->innerImage().setColor(0xFF0000 | pale << 8 | pale);
    }
    transform->tracking = true;
    if (!entity->has<tarvex::GridItemComponent>() || hole->hunger > 0 || hole->victims > 0) return;
    burst(entity, GraphicsLinks::BOOSTERS_EXPLOSION);
    play(Sounds::SOUND_BOOSTER_DESTRUCTIONPORTAL);
    entity->destroy();
}

void BlackHoleBubbleProcess::spiral(Entity* shot, BlackHoleVictimComponent* victim) {
    const platform::Ref<Entity> hole = victim->hole.lock();
    auto* its = hole ? hole->get<BlackHoleBubbleComponent>() : nullptr;
    // A victim whose hole has gone has no centre to circle and goes at once.
    if (!its) return shot->destroy();
    // After 50 updates the shot has turned 5 radians, is at a third of its first distance and half
    // its size; at 100 its scale is 0, so its removal is not seen.
    const double t = ++victim->time, angle = victim->startAngle - t / 10;
    auto* transform = shot->get<TransformComponent>();
    transform->setPoint(hole->get<TransformComponent>()->getPoint() +
                        platform::Point{std::cos(angle), std::sin(angle)} *
                            (victim->startDistance / (1 + t / 25)));
    transform->setScale(1 - t / spiralFrames, 1 - t / spiralFrames);
    if (victim->time < spiralFrames) return;
    --its->victims;
    shot->destroy();
}

void BlackHoleBubbleProcess::onHandlingOver(Entity*, tarvex::Object*) {
    count(QuestTaskAlias::COLLECT_PORTAL);
}

}  // namespace game
