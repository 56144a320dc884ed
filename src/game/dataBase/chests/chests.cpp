#include "game/dataBase/chests/chests.h"

#include <algorithm>

namespace game {

using platform::Value;

namespace {

struct UpdateChestDataCommand final : UpdateCommand<ChestProxy> {
    std::string wrongBodyMessage() const override {
        return "Тело оповещения UpdateChestDataCommand должно быть объектом UpdateDataVO.";
    }
};

ChestData readChest(const Value& entry) {
    return {entry.text("alias"), entry.integer("stars"), entry.integer("visibility"),
            readRewards(entry["rewards"])};
}

}  // namespace

void ChestProxy::onRegister() { onTransfer<UpdateChestDataCommand>(); }

void ChestProxy::updateData(const Value& data) {
    if (const Value& episodes = data["episode_chests"]["episodes"]; episodes.isList()) {
        chests_.clear();
        for (const Value& entry : episodes.items()) chests_.push_back(readChest(entry));
    }
    if (const Value& opened = data["opened_chests"]; opened.isList()) {
        opened_.clear();
        for (const Value& alias : opened.items()) opened_.push_back(alias.asText());
    }
}

const ChestData* ChestProxy::getChestByEpisodeAlias(std::string_view aliasEpisode) const {
    const auto found = std::ranges::find(chests_, aliasEpisode, &ChestData::aliasEpisode);
    return found == chests_.end() ? nullptr : &*found;
}

bool ChestProxy::checkVisible(std::string_view aliasEpisode) const {
    return std::ranges::any_of(chests_, [&](const ChestData& chest) {
        return chest.aliasEpisode == aliasEpisode && chest.visibility == 1;
    });
}

bool ChestProxy::isOpened(std::string_view aliasEpisode) const {
    return std::ranges::find(opened_, aliasEpisode) != opened_.end();
}

}  // namespace game
