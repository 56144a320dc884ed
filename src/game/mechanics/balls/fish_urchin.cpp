/*
 * Turns the destruction of a fish into a delayed burst. A ball landing beside it, being cut loose
 * from the grid, or a destroy call all lead to burst, which starts two countdowns; updateComponent
 * runs them, destroying the neighbours at the end of the first and the fish itself at the end of
 * the second. A neighbouring fish that is destroyed this way bursts in its turn, so bursts can
 * spread.
 */
#include "game/mechanics/balls/fish_urchin.h"

#include "game/dataBase/quests/quest_task_alias.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Weak;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridComponent;
using tarvex::GridItemComponent;

namespace {

constexpr int killFrames = 24, burstFrames = 42;

}  // namespace

void FishHedgehogProcess::start() {
    game()->addListener(EngineEvents::GRID_COMBINED_BUBBLE, {this, &FishHedgehogProcess::onCombined});
    game()->addListener(EngineEvents::GRID_ITEM_DISCONNECTED, {this, [this](Entity* bubble) {
                                                                   if (bubble->has<FishHedgehogComponent>())
                                                                       burst(bubble);
                                                               }});
}

bool FishHedgehogProcess::checkBubble(Entity* bubble) {
    return checkType(bubble, BubbleType::FISH_HEDGEHOG, {GraphicsLinks::FISH_HEDGEHOG});
}

FishHedgehogComponent* FishHedgehogProcess::onEntityConnected(Entity* bubble) {
    // No colour: a frog that lands beside it starts no colour search, since its strike asks for 0
    // or more.
    bubble->get<tarvex::BubbleVarsComponent>()->color = -1;
    if (auto* known = bubble->get<FishHedgehogComponent>()) return known;
    auto* fish = bubble->add<FishHedgehogComponent>();
    wear(bubble, GraphicsLinks::FISH_HEDGEHOG,
         whenWorn<FishHedgehogComponent>([](Entity*, auto* its, Composition2D* look) {
             its->view_ = look;
             look->setInnerFPS(31);
             look->child<Composition2D>("idle").play();
         }));
    handle(fish, bubble);
    return fish;
}

void FishHedgehogProcess::onCombined(Entity* entity) {
    const auto* grid = entity->get<GridComponent>();
    if (!game()->gridProcess()->buildingComplete()) return;
    const auto found = besideCell<FishHedgehogComponent>(*grid, grid->getLastAdded());
    if (found.empty()) return;
    game()->dispatch(EngineEvents::REVOKE_MISS, entity);
    // Just the first fish found goes off here; another one beside the same cell may follow when a
    // burst reaches it.
    burst(found.front().get());
    play(Sounds::SOUND_BOOSTER_FISHURCHIN);
}

void FishHedgehogProcess::burst(Entity* bubble) {
    auto* fish = bubble->get<FishHedgehogComponent>();
    if (!fish || fish->bursting_) return;
    fish->bursting_ = true;
    bubble->remove<tarvex::PhysicsComponent>();
    showLabel(fish->view_.get(), "burst");
    Composition2D* animation = fish->view_ ? &fish->view_->child<Composition2D>("burst") : nullptr;
    fish->killTimeout_ = framesOf(animation, killFrames, "killNeighbors");
    fish->timeout_ = framesOf(animation, burstFrames);
    playOnce(animation);
}

void FishHedgehogProcess::updateComponent(Entity* bubble, FishHedgehogComponent* fish) {
    if (!fish->bursting_) return;
    // Equals 0 on a single update and then runs on below it, so the neighbours are hit once. With
    // counts of 24 and 42 they go on the 24th update and the fish on the 42nd.
    if (--fish->killTimeout_ == 0) killNeighbors(bubble);
    if (--fish->timeout_ > 0) return;
    // Must come before destroy, or preRemoveEntityNotification would call the destruction off
    // again.
    fish->destroyed_ = true;
    BaseBubbleProcess::burst(bubble, GraphicsLinks::BOOSTERS_EXPLOSION);
    bubble->destroy();
}

void FishHedgehogProcess::killNeighbors(const Entity* fish) const {
    for (const Weak<Entity>& ball : beside<tarvex::BubbleVarsComponent>(fish->get<GridItemComponent>())) {
        if (ball) ball->destroy();
    }
}

void FishHedgehogProcess::preRemoveEntityNotification(Entity* bubble, FishHedgehogComponent* fish) {
    if (fish->destroyed_) return;
    // The first destruction is called off, and the fish stays until its own countdown destroys it.
    bubble->breakDestroy();
    burst(bubble);
}

void FishHedgehogProcess::onHandlingOver(Entity*, FishHedgehogComponent*) {
    count(QuestTaskAlias::COLLECT_FISH_BALL);
}

}  // namespace game
