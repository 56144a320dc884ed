/*
 * Fills the list of toucans and the list of opened ones from transferred data, and answers lookups
 * in both. Each list is replaced only when its own key holds a list, so a partial transfer leaves
 * the other alone.
 */
#include "game/dataBase/tucan/tucan.h"

#include <algorithm>

#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

struct UpdateTucanDataCommand final : UpdateCommand<TucanProxy> {};

TucanData readTucan(const Value& entry) {
    return {entry.text("episodeAlias"), entry.text("alias"), entry.integer("visibility"),
            readRewards(entry["rewards"])};
}

}  // namespace

void TucanProxy::onRegister() { onTransfer<UpdateTucanDataCommand>(); }

void TucanProxy::updateData(const Value& data) {
    if (const Value& levels = data["tucan"]["levels"]; levels.isList()) {
        tucans_.clear();
        for (const Value& entry : levels.items()) tucans_.push_back(readTucan(entry));
    }
    if (data["tucans"].isList()) opened_ = readTexts(data["tucans"]);
}

// Searches from the back, so of two visible entries for one episode the later wins. The pointer
// leads into tucans_ and is good only until updateData next reads levels.
const TucanData* TucanProxy::tucanOf(std::string_view aliasEpisode) const {
    const auto found = std::find_if(tucans_.rbegin(), tucans_.rend(), [&](const TucanData& tucan) {
        return tucan.aliasEpisode == aliasEpisode && tucan.visibility == 1;
    });
    return found == tucans_.rend() ? nullptr : &*found;
}

bool TucanProxy::isOpened(std::string_view levelAlias) const { return contains(opened_, levelAlias); }

}  // namespace game
