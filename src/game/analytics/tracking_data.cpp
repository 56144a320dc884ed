/*
 * Copies the server's three tags for each ware from a client state into dsMetricsFields, under the
 * keys by which the purchase report looks them up. A later write to a key replaces the earlier
 * one, so the order of reading decides whose tags stay.
 */
#include "game/analytics/tracking_data.h"

#include "game/dataBase/data_proxy.h"

namespace game {

using platform::Value;

void PaymentTrackingData::readTags(const Value& state) {
    const auto take = [this](std::string_view key, const Value& ware) {
        // A ware that the state lacks leaves the tags already held under its key as they are.
        if (!ware.isObject()) return;
        for (const char* tag : {TAG_PLACE, TAG_CURRENCY, TAG_TYPE})
            dsMetricsFields.edit(key).set(tag, ware.text(tag));
    };

    take(GameTrackingData::LIFE, state["game_config"]["lives"]);
    take(GameTrackingData::BALLOON, state["game_config"]["balloon"]);

    // Backwards: of a booster that is on sale twice, the first entry of the level's own shop counts.
    if (state.has("shop_items_ingame")) {
        for (const char* shop : {"shop_items_startlevel", "shop_items_ingame"}) {
            const Value::List& items = state[shop]["items"].items();
            for (auto item = items.rbegin(); item != items.rend(); ++item)
                take(item->text("item_alias"), *item);
        }
    }

    for (const Value& mode : state["level_failend"]["modes"].items()) {
        for (const Value& attempt : mode["attempts"].items()) take(attempt.text("alias"), attempt["object"]);
    }

    for (const Value& episode : state["gameplay_map"]["episodes"].items()) {
        for (const Value& option : episode["locked"]["options"].items()) {
            if (option.text("type") == "coins") take(episode.text("alias"), option["object"]);
        }
    }

    if (const Value& wheel = state["fortuna"]; wheel.has(TAG_PLACE)) {
        take("fortune", wheel);
        Value types = Value::object();
        for (const Value& slot : wheel["slots"].items()) {
            if (std::string number; readKey(slot, "num", number)) types.set(number, slot.text(TAG_TYPE));
        }
        // take has just stored a plain text as the type. It gives way to an object keyed by slot
        // number, so this must come after that call.
        dsMetricsFields.edit("fortune").set(TAG_TYPE, types);
    }
}

}  // namespace game
