/*
 * Takes the prizes and the state of the quest from transferred data. The prizes are read even when
 * the transfer has no quest block. A quest block turns showQuest on, and nothing here turns it off
 * again.
 */
#include "game/dataBase/viralQuest/viral_quest.h"

namespace game {

using platform::Value;

namespace {

struct UpdateViralQuestCommand final : UpdateCommand<ViralQuestProxy> {};

// The mark may come as a flag, which is stored as 1 or 0; any other value is left to readKey.
void readMark(const Value& block, std::string_view key, int& field) {
    if (block[key].isFlag()) {
        field = block.flag(key) ? 1 : 0;
    } else {
        readKey(block, key, field);
    }
}

}  // namespace

void ViralQuestProxy::onRegister() { onTransfer<UpdateViralQuestCommand>(); }

void ViralQuestProxy::updateData(const Value& data) {
    const Value& config = data["game_config"];
    readCount(config["settings"], "invite_reward_coin_per_user", prizeInvited_);
    for (const Value& prize : config["viral_quest"]["rewards"].items()) {
        if (prize["type"] == "coins") readCount(prize, "count", prizeCoins_);
        if (prize["type"] == "unlimit_life") readCount(prize, "count", prizeLife_);
        if (prize["type"] == "item") readCount(prize, "count", prizeBoosterCount_);
    }

    const Value& quest = data["viralq"];
    if (!quest.isObject()) return;
    showQuest = true;
    readCount(quest, "level", level_);
    readMark(quest, "invited", invited_);
    readMark(quest, "posted", posted_);
}

}  // namespace game
