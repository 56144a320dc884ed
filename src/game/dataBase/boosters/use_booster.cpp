/*
 * Spends a used booster on the server, and separately notes used or taken boosters in the record
 * of the attempt. Both commands accept a UseBoosterVO; the second also accepts a StartLevelVO.
 */
#include "game/dataBase/boosters/use_booster.h"

#include "game/dataBase/ask.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/quests/quest.h"
#include "game/httpProtocol/requests/boosters.h"
#include "game/httpProtocol/requests/shop.h"

namespace game {

void UseBoosterCommand::execute(const platform::Notification& notification) {
    const auto* use = notification.body<UseBoosterVO>();
    if (!use || !use->boosterItem) {
        throw platform::ThrowError("Телом оповещения \"useBooster\" должен быть объект BoosterItem.");
    }
    // The request is RequestUse, but its answer is transferred under the name of
    // RequestBuyInStartLevel, so the short template form of `ask` does not fit.
    ask(platform::classOf<RequestUse>(), RequestBuyInStartLevel::NAME,
        {.data = platform::Value::object({{"alias", use->boosterItem->alias()}}),
         .progress = use->progress,
         .onAnswer = {this, &UseBoosterCommand::onUsed},
         .onFailure = {this, &UseBoosterCommand::complete}});
}

void UseBoosterCommand::onUsed(const platform::Value& answer) {
    // The quest counts the use only if the answer carries "boosters"; any other answer just ends
    // the command.
    if (answer.has("boosters")) Quest::add(QuestTaskAlias::USE_BOOSTERS);
    complete();
}

void UseBoosterInfoCommand::execute(const platform::Notification& notification) {
    InGameSessionInfo* info = model().get<CurrentLevelProxy>()->info();
    const auto* used = notification.body<UseBoosterVO>();
    const auto* start = notification.body<StartLevelVO>();
    // Without a record of an attempt nothing is entered.
    if (info && used) info->spent(used->boosterItem->alias());
    if (info && start) {
        for (const auto& booster : start->generateItemsList()) info->spent(booster->alias());
    }
    complete();
}

}  // namespace game
