/*
 * Colourless balls are recognised by type or look, dressed once and then handled until they leave
 * or turn plain. Leaving gives a sound and a burst, while handing over counts towards the quest.
 */
#include "game/mechanics/balls/wooden_bubble.h"

#include "game/dataBase/quests/quest_task_alias.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using tarvex::Entity;

bool WoodenBubbleProcess::checkBubble(Entity* bubble) {
    return checkType(bubble, BubbleType::WOODEN, {GraphicsLinks::WOODEN_BUBBLE});
}

WoodenBubbleComponent* WoodenBubbleProcess::onEntityConnected(Entity* bubble) {
    // This comes before the early return, so a ball that connects again loses its colour too,
    // while its look and handling are set up only once.
    bubble->get<tarvex::BubbleVarsComponent>()->color = -1;
    if (auto* known = bubble->get<WoodenBubbleComponent>()) return known;
    auto* wood = bubble->add<WoodenBubbleComponent>();
    wear(bubble, GraphicsLinks::WOODEN_BUBBLE);
    handle(wood, bubble);
    return wood;
}

// Other ball types may turn it into a plain ball without offering it anew.
void WoodenBubbleProcess::updateComponent(Entity* bubble, WoodenBubbleComponent*) {
    if (typeOf(bubble) == BubbleType::SIMPLE) bubble->remove<WoodenBubbleComponent>();
}

void WoodenBubbleProcess::preRemoveEntityNotification(Entity* bubble, WoodenBubbleComponent*) {
    play(Sounds::SOUND_CLEANCOCOS);
    burst(bubble, GraphicsLinks::WOODEN_BUBBLE);
}

void WoodenBubbleProcess::onHandlingOver(Entity*, WoodenBubbleComponent*) {
    count(QuestTaskAlias::COLLECT_WOODEN_BALL);
}

}  // namespace game
