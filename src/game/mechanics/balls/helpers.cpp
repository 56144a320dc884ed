/*
 * Runs three kinds of balls that go off when a shot lands beside them: one clears its line, one
 * takes its neighbours along and one sends more balls to the cannon. In each process
 * onEntityConnected marks the ball and dresses it, and onCombined looks round the newest cell of
 * the grid for such balls. The blast and the fish then count frames in updateComponent, and their
 * pre-removal hooks cancel a destroy until that count has run out. The mill goes at once and
 * leaves timed lights behind. The atWork flags stay true while such an effect is still running.
 */
#include "game/mechanics/balls/helpers.h"

#include <algorithm>
#include <numbers>

#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::DisplayObject;
using platform::Random;
using platform::Ref;
using platform::Weak;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridComponent;
using tarvex::GridItemComponent;
using tarvex::TransformComponent;

namespace {

// Handed to framesOf along with the clip, which is null while the ball has no view.
constexpr int lightningFrames = 38;
constexpr int killFrames = 24, burstFrames = 42;
constexpr platform::Point cannonPlace{325, 775};
constexpr int firstLight = 1000, nextLight = 300;  // ms

}  // namespace

// ---- The line blast ----

void BlastBubbleProcess::start() {
    game()->addListener(EngineEvents::GRID_COMBINED_BUBBLE, {this, &BlastBubbleProcess::onCombined});
    game()->addListener(EngineEvents::GRID_ITEM_DISCONNECTED, {this, &BlastBubbleProcess::onDisconnected});
}

bool BlastBubbleProcess::checkBubble(Entity* bubble) {
    if (typeOf(bubble) == BubbleType::LINE_BLAST) return true;
    letGo(bubble, {GraphicsLinks::LINE_BLAST});
    return false;
}

BlastBubbleComponent* BlastBubbleProcess::onEntityConnected(Entity* bubble) {
    // Set before the check for a known component, so a ball that is connected again gets it too.
    bubble->get<tarvex::BubbleVarsComponent>()->color = -1;
    if (auto* known = bubble->get<BlastBubbleComponent>()) return known;
    auto* blast = bubble->add<BlastBubbleComponent>();
    // The component must be there before the ball is dressed: this callback looks it up and gives
    // up without it. Until it has run, view_ is null, which is why the other methods test it.
    wear(bubble, GraphicsLinks::LINE_BLAST, {this, [](Entity* dressed, DisplayObject* view) {
                                                 auto* its = dressed->get<BlastBubbleComponent>();
                                                 auto* look = dynamic_cast<Composition2D*>(view);
                                                 if (!its || !look) return;
                                                 its->view_ = look;
                                                 look->play();
                                                 look->child<tarvex::Sequence>("plazma_effect").setFps(24);
                                                 for (const char* name : {"light1", "light2"}) {
                                                     auto& light = look->child<Composition2D>(name);
                                                     // The lights stay hidden and stopped until
                                                     // showLightning needs them.
                                                     light.setVisible(false);
                                                     light.setInnerFPS(21);
                                                     light.stop();
                                                 }
                                             }});
    handle(blast, bubble);
    return blast;
}

void BlastBubbleProcess::onCombined(Entity* entity) {
    auto* grid = entity->get<GridComponent>();
    // Balls that join while the grid is still being built set nothing off.
    if (!game()->gridProcess()->buildingComplete()) return;
    const auto found = besideCell<BlastBubbleComponent>(*grid, grid->getLastAdded());
    if (found.empty()) return;
    play(Sounds::SOUND_BOOSTER_BALLPLAZMA);
    // Only the first one found is set off from here, even if the shot touches two. A second one in
    // the same line still goes off, because destroying it leads to its own deleteLine.
    deleteLine(found.front().get(), grid);
    // Clearing the line may have ended the grid's entity as well, so it is asked again before it
    // is passed on.
    if (entity->living()) game()->dispatch(EngineEvents::REVOKE_MISS, entity);
}

// Cut loose, it goes off where it is.
void BlastBubbleProcess::onDisconnected(Entity* bubble) {
    const auto* blast = bubble->get<BlastBubbleComponent>();
    // One that has gone off already keeps its countdown, and the sound is not played twice.
    if (!blast || blast->burst_) return;
    play(Sounds::SOUND_BOOSTER_BALLPLAZMA);
    deleteLine(bubble, bubble->get<tarvex::GridLinkageComponent>()->grid());
}

// Destroys the rest of the line at once but leaves the ball itself to updateComponent, which
// removes it when the lightning is over. Destroying the others can lead back here, so the ball is
// held weakly and tested again afterwards.
void BlastBubbleProcess::deleteLine(Entity* entity, GridComponent* gridComponent) {
    const Ref<GridComponent> grid(gridComponent);
    const Weak<Entity> bubble(entity);
    auto* blast = bubble->get<BlastBubbleComponent>();
    if (blast->burst_) return;
    // Set before anything is destroyed. With blasts A and B in one line, A destroys B, B refuses
    // and clears the line in turn, which tries to destroy A; that call ends at the check above
    // instead of going round for ever.
    blast->burst_ = true;
    showLightning(blast, grid.get());
    // This too must come before the line is cleared: with burst_ set and the timeout still 0, the
    // pre-removal hook would take the work for finished and let the ball go.
    blast->timeout_ =
        framesOf(blast->view_ ? &blast->view_->child<Composition2D>("light1") : nullptr, lightningFrames);
    // It hangs in the air until the lightning has gone.
    bubble->remove<tarvex::BubbleInTheFall>();
    bubble->remove<tarvex::PhysicsComponent>();

    // Place and cell are read now because the grid item is removed further down. A ball that has
    // no grid item any more gets its cell from where it is on the screen.
    const platform::Point place = bubble->get<TransformComponent>()->getPoint();
    const auto* item = bubble->get<GridItemComponent>();
    const tarvex::GridCell cell = item ? tarvex::GridCell{item->line(), item->order()}
                                       : game()->gridProcess()->getCell(grid.get(), place.x, place.y);
    // To the right end first, then to the left one.
    std::vector<Weak<Entity>> left, right;
    // The balls are gathered first and destroyed later, so the grid does not change under the
    // walk. The ball itself has the same order as the cell and lands in neither list.
    grid->forEachLine(cell.line, [&](const GridItemComponent* other) {
        if (other->order() > cell.order) right.emplace_back(other->owner());
        if (other->order() < cell.order) left.emplace_back(other->owner());
    });
    // Both lists now run outwards from the ball: at order 3 of a line walked from 0 to 6, the
    // right one is 4, 5, 6 and the left one 2, 1, 0.
    std::ranges::reverse(left);
    for (const auto* side : {&right, &left}) {
        for (const Weak<Entity>& ball : *side) {
            // An earlier destroy may have taken this one along.
            if (ball) ball->destroy();
        }
    }
    if (bubble) {
        // It leaves the grid now, although its picture stays until the countdown ends.
        bubble->remove<GridItemComponent>();
        BaseBubbleProcess::burst(entity, GraphicsLinks::BOOSTERS_EXPLOSION);
    }
    // One check for the whole line, after its last ball has been dealt with.
    checkAnchors(grid.get());
}

void BlastBubbleProcess::showLightning(const BlastBubbleComponent* blast, const GridComponent* grid) const {
    if (!blast->view_) return;
    auto& left = blast->view_->child<Composition2D>("light1");
    auto& right = blast->view_->child<Composition2D>("light2");
    blast->view_->stop();
    for (Composition2D* light : {&left, &right}) {
        light->setVisible(true);
        playOnce(light);
    }
    // Only on a wheel do the lights turn with the grid. They point opposite ways: at an angle of
    // 0.5 the right one gets 0.5 and the left one about -2.64.
    if (!grid->wheelPivot()) return;
    right.setRotation(grid->angle());
    left.setRotation(grid->angle() - std::numbers::pi);
}

bool BlastBubbleProcess::isSomeBlastWorking() {
    return anyOf([](const BlastBubbleComponent* blast) { return blast->burst_; });
}

void BlastBubbleProcess::updateComponent(Entity* bubble, BlastBubbleComponent* blast) {
    // Nothing is counted before the burst. A timeout of 38 ends on the 38th update, and the
    // destroy then passes the hook below because the timeout is no longer above 0.
    if (blast->burst_ && --blast->timeout_ <= 0) bubble->destroy();
}

// Three ways out: a finished blast reports and goes; one without a grid linkage goes with no
// effect; any other stays and is set off. If it has burst already, deleteLine returns at once and
// the countdown simply runs on.
void BlastBubbleProcess::preRemoveEntityNotification(Entity* bubble, BlastBubbleComponent* blast) {
    if (blast->burst_ && blast->timeout_ <= 0) {
        game()->dispatch(MechanicsEvents::BLAST_WORK_COMPLETE);
        return;
    }
    const auto* place = bubble->get<tarvex::GridLinkageComponent>();
    if (!place) return;
    bubble->breakDestroy();
    deleteLine(bubble, place->grid());
}

void BlastBubbleProcess::onHandlingOver(Entity*, BlastBubbleComponent*) { count("collect_plasma_ball"); }

// ---- The fish urchin ----

void FishHedgehogProcess::start() {
    game()->addListener(EngineEvents::GRID_COMBINED_BUBBLE, {this, &FishHedgehogProcess::onCombined});
    // A fish that is cut loose bursts as well, but without the sound that onCombined plays.
    game()->addListener(EngineEvents::GRID_ITEM_DISCONNECTED, {this, [this](Entity* bubble) {
                                                                   if (bubble->has<FishHedgehogComponent>())
                                                                       burst(bubble);
                                                               }});
}

bool FishHedgehogProcess::checkBubble(Entity* bubble) {
    if (typeOf(bubble) == BubbleType::FISH_HEDGEHOG) return true;
    letGo(bubble, {GraphicsLinks::FISH_HEDGEHOG});
    return false;
}

FishHedgehogComponent* FishHedgehogProcess::onEntityConnected(Entity* bubble) {
    bubble->get<tarvex::BubbleVarsComponent>()->color = -1;
    if (auto* known = bubble->get<FishHedgehogComponent>()) return known;
    auto* fish = bubble->add<FishHedgehogComponent>();
    wear(bubble, GraphicsLinks::FISH_HEDGEHOG, {this, [](Entity* dressed, DisplayObject* view) {
                                                    auto* its = dressed->get<FishHedgehogComponent>();
                                                    auto* look = dynamic_cast<Composition2D*>(view);
                                                    if (!its || !look) return;
                                                    its->view_ = look;
                                                    look->setInnerFPS(31);
                                                    look->child<Composition2D>("idle").play();
                                                }});
    handle(fish, bubble);
    return fish;
}

void FishHedgehogProcess::onCombined(Entity* entity) {
    const auto* grid = entity->get<GridComponent>();
    if (!game()->gridProcess()->buildingComplete()) return;
    const auto found = besideCell<FishHedgehogComponent>(*grid, grid->getLastAdded());
    if (found.empty()) return;
    game()->dispatch(EngineEvents::REVOKE_MISS, entity);
    burst(found.front().get());
    play(Sounds::SOUND_BOOSTER_FISHURCHIN);
}

// Only starts the two countdowns; updateComponent does the killing. A hit, a fall and a refused
// destroy all come here, and bursting_ keeps later calls from starting the count again. Without
// fall and physics the fish stays where it is meanwhile.
void FishHedgehogProcess::burst(Entity* bubble) {
    auto* fish = bubble->get<FishHedgehogComponent>();
    if (!fish || fish->bursting_) return;
    fish->bursting_ = true;
    bubble->remove<tarvex::BubbleInTheFall>();
    bubble->remove<tarvex::PhysicsComponent>();
    showLabel(fish->view_.get(), "burst");
    Composition2D* animation = fish->view_ ? &fish->view_->child<Composition2D>("burst") : nullptr;
    // Two moments of one clip: the neighbours go at its "killNeighbors" label, the fish at its
    // end. With 24 and 42 frames the fish outlasts its neighbours by 18 updates.
    fish->killTimeout_ = framesOf(animation, killFrames, "killNeighbors");
    fish->timeout_ = framesOf(animation, burstFrames);
    playOnce(animation);
}

void FishHedgehogProcess::updateComponent(Entity* bubble, FishHedgehogComponent* fish) {
    if (!fish->bursting_) return;
    // Compared with exactly 0, so it happens once although the counter goes on below zero.
    if (--fish->killTimeout_ == 0) killNeighbors(bubble);
    if (--fish->timeout_ > 0) return;
    // Must precede the destroy, or the pre-removal hook would cancel it.
    fish->destroyed_ = true;
    BaseBubbleProcess::burst(bubble, GraphicsLinks::BOOSTERS_EXPLOSION);
    const auto* item = bubble->get<GridItemComponent>();
    // Fetched while the ball still has its grid item, since the anchors are checked after it has
    // gone.
    const Ref<GridComponent> grid(item ? item->grid() : nullptr);
    bubble->destroy();
    checkAnchors(grid.get());
}

bool FishHedgehogProcess::atWork() {
    return anyOf([](const FishHedgehogComponent* fish) { return fish->bursting_; });
}

// A fish that is out of the grid has no neighbours to take. A second fish among them refuses to go
// and starts its own burst, so a chain spreads with a delay. When that one reaches back to this
// fish, its countdown is not disturbed.
void FishHedgehogProcess::killNeighbors(const Entity* fish) const {
    const auto* item = fish->get<GridItemComponent>();
    if (!item) return;
    const Ref<GridComponent> grid(item->grid());
    for (const Weak<Entity>& ball : beside<tarvex::BubbleVarsComponent>(item)) {
        if (ball) ball->destroy();
    }
    checkAnchors(grid.get());
}

// Until the countdown has ended, a destroy from outside is cancelled and becomes a burst.
void FishHedgehogProcess::preRemoveEntityNotification(Entity* bubble, FishHedgehogComponent* fish) {
    if (fish->destroyed_) return;
    bubble->breakDestroy();
    burst(bubble);
}

void FishHedgehogProcess::onHandlingOver(Entity*, FishHedgehogComponent*) { count("collect_fish_ball"); }

// ---- The mill ----

void MillProcess::setConfigs(const platform::Value& config) { bubbles_ = config["mill"].integer("bubbles"); }

void MillProcess::start() {
    // Lights left over from an earlier run would keep isRelocationInProcess true.
    pending_.clear();
    additionsInFly_ = 0;
    game()->addListener(EngineEvents::GRID_COMBINED_BUBBLE, {this, &MillProcess::onCombined});
}

bool MillProcess::checkBubble(Entity* bubble) {
    if (typeOf(bubble) == BubbleType::MILL) return true;
    painter()->undress(bubble, GraphicsLinks::MILL);
    return false;
}

MillComponent* MillProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<MillComponent>()) return known;
    auto* mill = bubble->add<MillComponent>();
    // No view is kept, as the mill goes at once and nothing plays on it later.
    wear(bubble, GraphicsLinks::MILL, {this, [](Entity*, DisplayObject* view) {
                                           auto* look = dynamic_cast<Composition2D*>(view);
                                           if (!look) return;
                                           look->setInnerFPS(31);
                                           look->play();
                                       }});
    handle(mill, bubble);
    return mill;
}

void MillProcess::onCombined(Entity* entity) {
    const Ref<GridComponent> grid(entity->get<GridComponent>());
    if (!game()->gridProcess()->buildingComplete()) return;
    const auto mills = besideCell<MillComponent>(*grid, grid->getLastAdded());
    // Unlike the two above, all mills beside the shot go off, each with its own dispatch. The
    // destroy reaches burst through preRemoveEntityNotification.
    for (const Weak<Entity>& mill : mills) {
        if (!mill) continue;
        game()->dispatch(EngineEvents::REVOKE_MISS, entity);
        play(Sounds::SOUND_BOOSTER_SUPERBALL);
        mill->destroy();
    }
    if (!mills.empty()) checkAnchors(grid.get());
}

// Runs while the mill is being removed, so each light takes a copy of the place with it. The flag
// keeps one mill from paying out twice.
void MillProcess::burst(const Entity* bubble, MillComponent* mill) {
    if (std::exchange(mill->used_, true)) return;
    BaseBubbleProcess::burst(bubble, GraphicsLinks::BOOSTERS_EXPLOSION);
    BaseBubbleProcess::burst(bubble, GraphicsLinks::MILL_OUT);
    for (int i = 0; i < bubbles_; ++i) {
        // With three balls and a clock at 5000, the lights leave at 6000, 6300 and 6600.
        pending_.push_back(
            {now() + firstLight + nextLight * i, bubble->get<TransformComponent>()->getPoint()});
    }
}

void MillProcess::updateBefore() {
    // Walks over a copy, so lights added to pending_ meanwhile could not upset the loop.
    for (const Light& light : std::vector(pending_)) {
        if (light.time > now()) continue;
        // Counted before the light leaves pending_ below, so isRelocationInProcess never turns
        // false between the two.
        ++additionsInFly_;
        game()->getProcess<RelocationProcess>()->useEffect(GraphicsLinks::MILL_LIGHT, light.from, cannonPlace,
                                                           Random::between(-3, 3),
                                                           {this, &MillProcess::addBall});
    }
    std::erase_if(pending_, [this](const Light& light) { return light.time <= now(); });
}

void MillProcess::addBall() {
    // Counted down even when there is no cannon to receive the ball; otherwise the process would
    // stay at work for ever.
    --additionsInFly_;
    if (game()->cannon())
        game()->addBubble(BubbleType::SIMPLE, game()->colors()->getRandomColor(), nullptr, -1);
}

void MillProcess::preRemoveEntityNotification(Entity* bubble, MillComponent* mill) {
    // The grid item tells a mill still in its place from a falling one. The destroy itself is not
    // cancelled here.
    if (bubble->has<GridItemComponent>()) burst(bubble, mill);
}

void MillProcess::onHandlingOver(Entity*, MillComponent*) { count("collect_3extra_ball"); }

}  // namespace game
