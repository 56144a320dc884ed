/*
 * Builds the boosters from a catalogue file and patches them with each transfer. Both go through
 * BoostersParser, which creates an item the first time its alias appears and changes it in place
 * afterwards. Locks are taken off by comparing each booster's unlock level with the player's
 * progress, once after the file and again after each transfer. New unlocks are queued by the
 * parser and handed to the map by the command that follows the transfer.
 */
#include "game/dataBase/boosters/boosters.h"

#include <algorithm>

#include "game/dataBase/data_file.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;

struct BoostersParser {
    static void parse(BoostersProxy& proxy, const Value& data) {
        for (const auto& [alias, entry] : data["boosters"].fields()) {
            if (!entry.isObject()) continue;
            // Either the file or a transfer may bring an alias first. Known items are kept, so
            // references to them stay valid.
            if (!proxy.getItemByAlias(alias)) proxy.boosters_.add(platform::make<BoosterItem>(alias));
            BoosterItem& booster = *proxy.getItemByAlias(alias);
            for (const auto& [key, value] : entry.fields()) apply(booster, entry, key);
            // The presence of the key is enough; its value is not read.
            if (entry.has("unlock")) proxy.newlyUnlocked_.push_back(&booster);
        }
        // Here "unlock" is the alias of the level that frees the booster, not the mark of a new
        // unlock as above. Items that are no known booster are skipped.
        for (const Value& entry : data["items"]["items"].items()) {
            if (BoosterItem* booster = proxy.getItemByAlias(entry.text("alias"))) {
                readKey(entry, "unlock", booster->unlockLevel_);
            }
        }
    }

    static void apply(BoosterItem& booster, const Value& entry, const std::string& key) {
        if (key == "count") {
            readCount(entry, key, booster.count_);
        } else if (key == "countMinus") {
            // An amount to take off, not a new stock: with 2 in stock and 3 used, the count
            // becomes 0 and not -1.
            if (int used = 0; readCount(entry, key, used))
                booster.count_ = std::max(booster.count_ - used, 0);
        } else if (key == "active") {
            readKey(entry, key, booster.active_);
        } else if (key == "locked") {
            readKey(entry, key, booster.locked_);
        } else if (key == "present") {
            readKey(entry, key, booster.present_);
        } else if (key == "unlock_after_levelcomplite") {
            readKey(entry, key, booster.unlockLevel_);
        } else if (key == "name") {
            readKey(entry, key, booster.name_);
        } else if (key == "description") {
            readKey(entry, key, booster.description_);
        } else if (key == "type") {
            readKey(entry, key, booster.type_);
        } else if (key == "ico") {
            // "ico" is an object with two links, so it is read one level deeper than the other
            // keys.
            readKey(entry[key], "ingame", booster.inGameIcon_);
            readKey(entry[key], "window", booster.windowIcon_);
        } else if (key != "id" && key != "alias" && key != "unlock") {
            tarvex::log::warning("[BoostersParser] Field [" + key +
                                 "] not found or not updated in BoosterItem");
        }
    }
};

struct UpdateBoostersDataCommand final : UpdateCommand<BoostersProxy> {};

class BoostersAfterUpdateCommand final : public platform::Command {
public:
    void execute(const platform::Notification&) override {
        auto& proxy = *model().get<BoostersProxy>();
        // The queue is emptied before the map is looked up, so a booster is announced at most
        // once, and not at all when there is no map.
        const BoosterItems news = std::exchange(proxy.newlyUnlocked_, {});
        if (auto* map = model().get<MapProxy>(); map && !news.empty()) {
            map->initBoosterPresentation(news.front()->alias());  // it has room for one
        }
        // The transfer may have brought a newly passed level.
        proxy.unlockEarned();
        complete();
    }
};

void BoostersProxy::onRegister() {
    onTransfer<UpdateBoostersDataCommand>();
    afterTransfer<BoostersAfterUpdateCommand>();
    requestDataFile("boosters", {this, &BoostersProxy::onCatalogue});
}

/// The login may have been quicker than the file: what the player has earned does not stay locked.
void BoostersProxy::onCatalogue(const tarvex::Result& file) {
    updateData(dataOfFile(file));
    // Overrides any "locked" value read so far, from the file or from an earlier transfer. The
    // list is a copy, but its references lead to the proxy's own items.
    for (const auto& booster : generateItemsList()) booster->locked_ = true;
    unlockEarned();
}

void BoostersProxy::updateData(const Value& data) { BoostersParser::parse(*this, data); }

void BoostersProxy::unlockEarned() {
    const auto* progress = model().get<ProgressProxy>();
    if (!progress) return;
    // Locks are only taken off here, never put on. A booster whose level is unknown or not passed
    // stays locked.
    for (const auto& booster : generateItemsList(&BoosterItem::locked)) {
        const LevelData* level = progress->getLevelByAlias(booster->unlockLevel());
        if (level && level->isPassed()) booster->locked_ = false;
    }
}

bool BoostersProxy::isActive(std::string_view alias) const {
    const BoosterItem* booster = getItemByAlias(alias);
    return booster && booster->active();
}

void BoostersProxy::refreshBoosters() {
    send("DeactivatePandaBooster");
    for (const auto& booster : generateItemsList()) booster->active_ = false;
}

}  // namespace game
