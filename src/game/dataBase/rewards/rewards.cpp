/*
 * Fills a catalogue of named rewards from two sources: a data file requested at registration, and
 * the login answer. For each entry the parser finds or creates the reward with that alias, then
 * overwrites just the fields the entry names. The two sources can therefore arrive in either
 * order, and the later one wins field by field.
 */
#include "game/dataBase/rewards/rewards.h"

#include "game/dataBase/data_file.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;

struct RewardsParser {
    static void parse(RewardsData& catalogue, const Value& data) {
        // The block may be a list or an object; in an object the key of an entry is ignored and
        // the alias inside it counts.
        for (const Value& entry : data["rewards"].items()) take(catalogue, entry);
        for (const auto& [name, entry] : data["rewards"].fields()) take(catalogue, entry);
    }

    static void take(RewardsData& catalogue, const Value& entry) {
        if (!entry.has("alias")) return;
        const std::string alias = entry.text("alias");
        // The reward has to be in the catalogue before its fields are applied, because the next
        // line dereferences the lookup.
        if (!catalogue.getByAlias(alias)) catalogue.add(platform::make<RewardItem>(alias));
        for (const auto& [key, value] : entry.fields()) apply(*catalogue.getByAlias(alias), entry, key);
    }

    static void apply(RewardItem& reward, const Value& entry, const std::string& key) {
        if (key == "title") {
            readKey(entry, key, reward.title_);
        } else if (key == "text") {
            readKey(entry, key, reward.text_);
        } else if (key == "icon") {
            readKey(entry, key, reward.icon_);
        } else if (key == "type") {
            readKey(entry, key, reward.type_);
        } else if (key == "entities") {
            // The list is replaced whole, not appended to, so reading an entry twice does not
            // double its goods.
            reward.entities_ = readEntities(entry[key]);
        } else if (key != "alias" && key != "comment") {
            tarvex::log::warning(
                "data", "[RewardsParser] Field [" + key + "] not found or not updated in RewardItem");
        }
    }

    static std::vector<BaseEntityRewardItem> readEntities(const Value& list) {
        std::vector<BaseEntityRewardItem> entities;
        for (const Value& entity : list.items()) {
            const std::string type = entity.text("type");
            if (type == EntityRewardType::COINS) {
                // Stored by value as the base struct: the coins type adds no fields, so nothing is
                // cut off. The stored `type` views a constant, not the local string, which ends
                // with this loop step.
                entities.push_back(CoinsEntityRewardItem(entity.integer("count")));
            } else {
                tarvex::log::warning("data",
                                     "[RewardsParser] Type [" + type + "] not found in EntityRewardItem");
            }
        }
        return entities;
    }
};

namespace {

/// In any answer but the login's, "rewards" means what the player has just got.
struct UpdateRewardDataCommand final : UpdateCommand<RewardsProxy> {
    void update(const UpdateDataVO& transfer) override {
        // Other answers stop here, or the player's fresh winnings would be merged into the
        // catalogue.
        if (transfer.type == GameNotifications::AUTH) UpdateCommand::update(transfer);
    }
};

}  // namespace

RewardItem::RewardItem(std::string alias) : alias_(std::move(alias)) {
    if (alias_.empty()) {
        throw platform::ThrowError(
            "Строковый идентификатор \"alias\" для RewardItem не должен быть пустым или равен null");
    }
}

void RewardsProxy::onRegister() {
    onTransfer<UpdateRewardDataCommand>();
    requestDataFile("rewards", {this, [this](const tarvex::Result& file) { updateData(dataOfFile(file)); }});
}

void RewardsProxy::updateData(const Value& data) { RewardsParser::parse(rewards_, data); }

}  // namespace game
