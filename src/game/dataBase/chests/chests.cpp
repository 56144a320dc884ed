/*
 * Keeps the chests of the episodes and the aliases of those already taken, both refreshed by
 * transfers.
 */
#include "game/dataBase/chests/chests.h"

#include <algorithm>

#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

struct UpdateChestDataCommand final : UpdateCommand<ChestProxy> {};

ChestData readChest(const Value& entry) {
    return {entry.text("alias"), entry.integer("stars"), entry.integer("visibility"),
            readRewards(entry["rewards"])};
}

}  // namespace

void ChestProxy::onRegister() { onTransfer<UpdateChestDataCommand>(); }

void ChestProxy::updateData(const Value& data) {
    // An answer without this list leaves the chests as they are, while an empty list clears them.
    if (const Value& episodes = data["episode_chests"]["episodes"]; episodes.isList()) {
        chests_.clear();
        for (const Value& entry : episodes.items()) chests_.push_back(readChest(entry));
    }
    // The server's list also replaces the marks set by saveOpenedChestClient.
    if (data["opened_chests"].isList()) opened_ = readTexts(data["opened_chests"]);
}

const ChestData* ChestProxy::getChestByEpisodeAlias(std::string_view aliasEpisode) const {
    return findBy(chests_, &ChestData::aliasEpisode, aliasEpisode);
}

// Looks at all chests of the episode, whereas getChestByEpisodeAlias stops at the first.
bool ChestProxy::checkVisible(std::string_view aliasEpisode) const {
    return std::ranges::any_of(chests_, [&](const ChestData& chest) {
        return chest.aliasEpisode == aliasEpisode && chest.visibility == 1;
    });
}

bool ChestProxy::isOpened(std::string_view aliasEpisode) const { return contains(opened_, aliasEpisode); }

}  // namespace game
