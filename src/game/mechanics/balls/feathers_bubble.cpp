/*
 * Hides a randomly coloured ball under a cover that blocks matching, and takes the cover off when
 * a shot lands or a match is hit beside it. Opening runs in two passes through openFeathers: the
 * first changes the type to SIMPLE and offers the ball again, the second, reached through
 * checkBubble, bursts the cover and removes the component.
 */
#include "game/mechanics/balls/feathers_bubble.h"

#include "game/dataBase/quests/quest_task_alias.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridItemComponent;

void FeathersBubbleProcess::start() {
    // Before the match of the shot is looked for: an opened ball may be part of it.
    game()->addListener(EngineEvents::BUBBLE_JOIN_TO_GRID,
                        {this,
                         [this](Entity* shot) {
                             // Balls that join while the grid is still being built open nothing,
                             // or a level could start with its feathers already gone.
                             if (game()->gridProcess()->buildingComplete()) openBeside(shot);
                         }},
                        tarvex::ListenerPriority::ONE_OF_THE_FIRST);
    game()->addListener(
        EngineEvents::HIT_TARGET,
        {this, [this](Entity* match) {
             for (const Entity* ball : match->get<tarvex::SimilarDestrComponent>()->getBalls())
                 openBeside(ball);
         }});
    blockWhileWorn(FEATHER_MATCH_BLOCKER);
}

bool FeathersBubbleProcess::checkBubble(Entity* bubble) {
    if (typeOf(bubble) == BubbleType::FEATHERS) return true;
    // Reached for balls of other types too; one without the component passes through untouched.
    openFeathers(bubble);
    return false;
}

FeathersBubbleComponent* FeathersBubbleProcess::onEntityConnected(Entity* bubble) {
    const auto* palette = game()->colors();
    // Drawn before the lookup below, so a ball that is connected again has its colour drawn anew
    // even if it already has its component.
    bubble->get<tarvex::BubbleVarsComponent>()->color = palette->getColorIndex(palette->getRandomColor());
    if (auto* known = bubble->get<FeathersBubbleComponent>()) return known;
    auto* feathers = bubble->add<FeathersBubbleComponent>();
    if (auto* item = bubble->get<GridItemComponent>()) item->blockMatch(FEATHER_MATCH_BLOCKER);
    wear(bubble, GraphicsLinks::FEATHERS, {}, SimpleBubbleProcess::INSIDE_INDEX + 1);
    handle(feathers, bubble);
    return feathers;
}

void FeathersBubbleProcess::openBeside(const Entity* bubble) {
    for (const auto& feathers : beside<FeathersBubbleComponent>(bubble->get<GridItemComponent>())) {
        if (feathers) openFeathers(feathers.get());
    }
}

void FeathersBubbleProcess::openFeathers(Entity* bubble) {
    if (!bubble->has<FeathersBubbleComponent>()) return;
    if (bubble->has<GridItemComponent>() && typeOf(bubble) == BubbleType::FEATHERS) {
        // The offer comes back here, with a ball that is plain.
        bubble->get<tarvex::BubbleVarsComponent>()->type = BubbleType::SIMPLE;
        // The type must be SIMPLE by now: with FEATHERS, checkBubble would accept the ball again
        // and the cover would stay.
        offer(bubble);
        return play(Sounds::SOUND_BOOSTER_CLEANHACKLE);
    }
    burst(bubble, GraphicsLinks::FEATHERS);
    bubble->remove<FeathersBubbleComponent>();
}

void FeathersBubbleProcess::onHandlingOver(Entity* bubble, FeathersBubbleComponent*) {
    if (auto* item = bubble->get<GridItemComponent>()) item->unblockMatch(FEATHER_MATCH_BLOCKER);
    painter()->undress(bubble, GraphicsLinks::FEATHERS);
    count(QuestTaskAlias::COLLECT_FEATHER_LOCK);
}

}  // namespace game
