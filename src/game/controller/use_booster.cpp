/*
 * Counts a used booster for the quests and asks the server to take it, leaving the caller's
 * progress handle to that request.
 */
#include "game/controller/use_booster.h"

#include "game/dataBase/ask.h"
#include "game/dataBase/quests/quest.h"
#include "game/httpProtocol/requests/boosters.h"

namespace game {

void UseBoosterCommand::execute(const platform::Notification& notification) {
    const auto* use = notification.body<UseBoosterVO>();
    if (!use || !use->boosterItem) {
        throw platform::ThrowError("Телом оповещения \"useBooster\" должен быть объект BoosterItem.");
    }
    // Counted before the server has answered, but after the check, so a wrong body adds nothing.
    Quest::add(QuestTaskAlias::USE_BOOSTERS);
    ask(platform::classOf<RequestUse>(), "shopBuyInStartLevel",
        {.data = platform::Value::object({{"alias", use->boosterItem->alias()}}), .progress = use->progress});
    complete();
}

}  // namespace game
