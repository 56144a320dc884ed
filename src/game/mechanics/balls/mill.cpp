/*
 * Turns a mill that is destroyed in the grid into extra balls for the cannon. A shot that joins
 * beside a mill destroys it, and preRemoveEntityNotification() then queues one light for each
 * extra ball. updateBefore() sends the lights off as they fall due, and addBall() adds a ball when
 * one arrives. pending_ and additionsInFly_ together tell whether the mill's work is still going
 * on.
 */
#include "game/mechanics/balls/mill.h"

#include "game/dataBase/quests/quest_task_alias.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Random;
using platform::Weak;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridComponent;
using tarvex::GridItemComponent;
using tarvex::TransformComponent;

namespace {

constexpr platform::Point cannonPlace{325, 775};
// With three balls the lights leave 1000, 1300 and 1600 ms after the burst.
constexpr int firstLight = 1000, nextLight = 300;  // ms

}  // namespace

void MillProcess::setConfigs(const platform::Value& config) { bubbles_ = config["mill"].integer("bubbles"); }

void MillProcess::start() {
    // Lights left from an earlier game would keep atWork() true and bring balls into the new one.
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
    wear(bubble, GraphicsLinks::MILL, whenWorn<MillComponent>([](Entity*, auto*, Composition2D* view) {
             view->setInnerFPS(31);
             view->play();
         }));
    handle(mill, bubble);
    return mill;
}

void MillProcess::onCombined(Entity* entity) {
    const auto* grid = entity->get<GridComponent>();
    if (!game()->gridProcess()->buildingComplete()) return;
    for (const Weak<Entity>& mill : besideCell<MillComponent>(*grid, grid->getLastAdded())) {
        // Destroying one mill can take the next one in the list with it.
        if (!mill) continue;
        game()->dispatch(EngineEvents::REVOKE_MISS, entity);
        play(Sounds::SOUND_BOOSTER_SUPERBALL);
        mill->destroy();
    }
}

void MillProcess::burst(const Entity* bubble, MillComponent* mill) {
    // The flag is raised by the first call, so a second notification for the same mill queues no
    // further lights.
    if (std::exchange(mill->used_, true)) return;
    BaseBubbleProcess::burst(bubble, GraphicsLinks::BOOSTERS_EXPLOSION);
    BaseBubbleProcess::burst(bubble, GraphicsLinks::MILL_OUT);
    for (int i = 0; i < bubbles_; ++i) {
        pending_.push_back(
            {now() + firstLight + nextLight * i, bubble->get<TransformComponent>()->getPoint()});
    }
}

void MillProcess::updateBefore() {
    // Walks a copy, so that whatever an effect sets off may add to pending_ without upsetting the
    // loop.
    for (const Light& light : std::vector(pending_)) {
        if (light.time > now()) continue;
        // Counted before the light leaves pending_, so there is no moment between the two at which
        // the work seems done.
        ++additionsInFly_;
        game()->getProcess<RelocationProcess>()->useEffect(GraphicsLinks::MILL_LIGHT, light.from, cannonPlace,
                                                           Random::between(-3, 3),
                                                           {this, &MillProcess::addBall});
    }
    std::erase_if(pending_, [this](const Light& light) { return light.time <= now(); });
}

void MillProcess::addBall() {
    --additionsInFly_;
    if (game()->cannon())
        game()->addBubble(BubbleType::SIMPLE, game()->colors()->getRandomColor(), nullptr, -1);
}

void MillProcess::preRemoveEntityNotification(Entity* bubble, MillComponent* mill) {
    // A mill that has left the grid, as a falling one has, carries no grid item and sends nothing.
    if (bubble->has<GridItemComponent>()) burst(bubble, mill);
}

void MillProcess::onHandlingOver(Entity*, MillComponent*) { count(QuestTaskAlias::COLLECT_3EXTRA_BALL); }

}  // namespace game
