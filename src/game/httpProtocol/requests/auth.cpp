// The login on the wire, and its answer's translation into the client state.

#include "game/httpProtocol/requests/auth.h"

#include <algorithm>
#include <array>

#include "game/httpProtocol/local_state.h"
#include "game/httpProtocol/requests/tutorial.h"
#include "game/httpProtocol/translation.h"
#include "game/lookup.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;

namespace {

template <class Translate>
Value each(const Value& list, Translate translate) {
    Value::List translated;
    for (const Value& entry : list.items()) translated.push_back(translate(entry));
    return translated;
}

Value inDollars(const Value& cost) {
    return Value::object({{"type_currency", "usd"}, {"count", priceOf(cost)}});
}

// The shop's records carry an explicit null where a reward has no alias.
Value aliasOrNull(const Value& reward) {
    return reward.text("alias").empty() ? Value(nullptr) : reward["alias"];
}

// A reward of type "coins" with count 5 and an empty alias becomes an entry of "receive" with
// type_currency "coins", count 5 and item_alias null. An entry without rewards gets null for
// "receive", not an empty list.
Value bankEntry(const Value& entry) {
    const Value receive = each(entry["rewards"], [](const Value& reward) {
        Value goods = pick(reward, {{"type", "type_currency"}, "count", "count_bonus"});
        goods.set("item_alias", aliasOrNull(reward));
        return goods;
    });
    Value item = pick(entry, {"alias", "text", "percent", "sale", "location", "icon"});
    item.set("spent", inDollars(entry["cost"]));
    item.set("oldPrice", priceOf(entry["oldPrice"]));
    item.set("receive", receive.size() > 0 ? receive : Value(nullptr));
    return item;
}

// Builds what is shown of an offer; purchaseOptionOf builds what is bought. Both read the first
// button only, so they must keep to the same one.
Value offerOf(const Value& offer, const Value& rotations) {
    Value result =
        pick(offer, {{"alias_client", "clientAlias"}, "alias", {"seconds", "time_left"}, "events"});
    // The fields of the config are added to those already picked, since result is handed in as the
    // base.
    result = pick(offer["config"], {"back_alias", "animal", "text_title", "text_animal_say", "icon_alias"},
                  result);
    // Must follow the first pick, because a rotation overrides the offer's own time: with 600
    // seconds in the offer and 90 in its rotation, time_left is 90. A rotation may name the offer
    // by its alias or by a name that storeNameOf turns into it. If several match, the last one
    // counts.
    for (const Value& rotation : rotations.items()) {
        if (rotation["offer"] == offer["alias"] || storeNameOf(rotation.text("offer")) == offer.text("alias"))
            result.set("time_left", rotation["seconds"]);
    }

    const Value& button = offer["buttons"].at(0);
    Value bank = pick(button, {"alias", "text"});
    for (const char* key : {"hard", "hard_old", "hard_sale", "soft"}) bank.set(key, priceOf(button[key]));
    bank.set("rewards", each(button["rewards"], [](const Value& reward) {
                 // The alias comes in through the base object, so that it is null where the reward
                 // has none.
                 return pick(reward, {"type", "count"}, Value::object({{"alias", aliasOrNull(reward)}}));
             }));
    result.set("bank", bank);
    return result;
}

Value purchaseOptionOf(const Value& offer) {
    const Value& button = offer["buttons"].at(0);
    const Value receive = each(button["rewards"], [](const Value& reward) {
        return pick(reward, {{"type", "type_currency"}, "count", {"alias", "item_alias"}});
    });
    // The alias joins offer and button: offer "spring" with button "b1" gives "offer;spring;b1".
    // The price is the button's "hard", the same field that offerOf shows.
    return Value::object({{"alias", "offer;" + offer.text("alias") + ";" + button.text("alias")},
                          {"spent", inDollars(button["hard"])},
                          {"receive", receive}});
}

void addShop(const Value& answer, Value& state) {
    // The options begin empty, so a list that the answer lacks is missing from them and not null.
    if (answer.has("bank")) state.edit("bank").set("options", Value::object());
    for (const char* list : {"active", "default"}) {
        if (answer["bank"].has(list)) {
            state.edit("bank").edit("options").set(list, translateBankEntries(answer["bank"][list]));
        }
    }
    // Rotations count only together with offers; without offers in the answer none of these three
    // keys is set. Each offer is translated twice, once for display and once as a purchase option.
    if (answer.has("offers")) {
        const Value& rotations = answer["rotations"];
        state.set("offers",
                  each(answer["offers"], [&](const Value& one) { return offerOf(one, rotations); }));
        state.set("rotationOffers", rotations.isList() ? rotations : Value(nullptr));
        state.edit("bankOffers").set("bankOffersOptions", each(answer["offers"], purchaseOptionOf));
    }
    if (answer.has("discount_bank")) {
        state.set("DiscountData",
                  Value::object({{"discount_bank", answer["discount_bank"]}, {"flag_show", false}}));
    }
}

/// A list of records as an object by their aliases; empty places are skipped.
template <class Translate>
Value byAlias(const Value& records, Translate translate) {
    // When two records share an alias, the later one replaces the earlier.
    Value object = Value::object();
    for (const Value& record : records.items()) {
        if (record["alias"].isText()) object.set(record["alias"].asText(), translate(record));
    }
    return object;
}

void addPlayer(const Value& answer, Value& state) {
    const Value& moon = answer["moon"];
    const Value wallet = pick(answer, {"key", "coins", {"feather", "feathers"}});
    // The chicks come from the moon's block and the rest from the top level; both end in one
    // object.
    state.set("playerData", pick(moon, {{"chick", "chicks"}}, wallet));
    state.set("lives", pick(answer, {"lives", "life_time", "unlimit_life"}));
    // The moon's block uses the same names for its stock as the top level does for lives. They are
    // renamed here, so its "lives" become balloons_count and do not mix with the lives set above.
    state.set("balloons", pick(moon, {{"lives", "balloons_count"},
                                      {"life_time", "balloons_time"},
                                      {"unlimit_life", "balloons_unlimit_time"}}));
    state.set("fortuna", pick(answer, {{"fortuna_spins", "spins"}}));
    state.set("boosters",
              byAlias(answer["items"], [](const Value& item) { return pick(item, {"alias", "count"}); }));
}

void addProgress(const Value& answer, Value& state) {
    Value world = pick(answer, {{"level", "levelAlias"}});
    // The list of records becomes an object by alias: alias "level_3" with score 1200 gives
    // "level_3": 1200. Without the list in the answer there is no "score" at all, rather than an
    // empty one.
    if (answer.has("level_results")) {
        world.set("score", byAlias(answer["level_results"], [](const Value& one) { return one["score"]; }));
    }
    if (answer.has("level_stars")) {
        world.set("level_feathers",
                  byAlias(answer["level_stars"], [](const Value& one) { return one["star"]; }));
    }
    // Unlike the lists above, the moon's results are only renamed; their form stays as the answer
    // has it.
    const Value moon =
        pick(answer["moon"], {{"level", "levelAlias"}, {"level_results", "score"}, {"lock", "lock_data"}});
    state.set("progress", Value::object({{"world_progress", world}, {"moon_progress", moon}}));

    if (answer.has("ep_unlock")) {
        state.set("ep_unlock", translateGate(answer["ep_unlock"]));
    }
    state.set("tutorialSettings", tutorialSettingsOf(answer["tutorials"]));
}

Value dailyReward(const Value& reward) {
    constexpr Renaming types[]{{"item", "booster"},
                               {"unlimit_life", "infinityLife"},
                               {"coins", "soft"},
                               {"fortuna_spins", "fortune"}};
    Value result = pick(reward, {"alias", "count"});
    // Since "type" is not among the picked fields, only a match in this table sets it: "item"
    // becomes "booster", while a type that is not listed leaves the reward without one.
    for (const auto& [from, to] : types) {
        if (reward.text("type") == from) result.set("type", to);
    }
    return result;
}

Value dailyBonus(const Value& daily) {
    const Value days = each(daily["days"], [](const Value& day) {
        return Value::object({{"day", day["day"]}, {"rewards", each(day["rewards"], dailyReward)}});
    });
    return Value::object({{"day", daily["day"]}, {"days", days}});
}

/// The server lists what each friend may not be asked for just now.
Value friendsById(const Value& friends) {
    Value result = Value::object();
    for (const Value& one : friends.items()) {
        // The id is the key of the result, so a friend without one has no place in it.
        if (!one["id"].isSet()) continue;
        // True when the code is not among the friend's penalties. With penalties of just "sl",
        // availableSendLife is false and the other two are true.
        const auto allows = [&](const Value& code) {
            return std::ranges::count(one["penalties"].items(), code) == 0;
        };
        // The key is the id as text, while the "id" inside keeps the type that the server sent.
        result.set(tarvex::toText(one["id"]), Value::object({{"id", one["id"]},
                                                             {"availableSendLife", allows("sl")},
                                                             {"availableAskLife", allows("sa")},
                                                             {"availableHelpEpisode", allows("sh")}}));
    }
    return result;
}

// Flattens the groups, which hold the senders' ids under each kind of message, into one entry for
// each sender: "accept_life" with the ids 7 and 9 gives two entries of that type, with friendID 7
// and friendID 9. A new kind must be added to this table, or its messages are dropped with a
// warning.
Value messageList(const Value& groups) {
    constexpr std::array known{"accept_life",         "accept_life_ask",    "accept_help",
                               "accept_helping",      "accept_reward",      "accept_help_moon",
                               "accept_helping_moon", "accept_balloon_ask", "accept_balloon"};
    Value list = Value::list();
    for (const auto& [type, senders] : groups.fields()) {
        if (!contains(known, type)) {
            tarvex::log::warning("Messages of an unknown kind are left out: ", type);
            continue;
        }
        for (const Value& id : senders.items()) list.push(Value::object({{"type", type}, {"friendID", id}}));
    }
    return list;
}

void addNews(const Value& answer, Value& state) {
    if (answer.has("daily")) state.set("dailyBonus", dailyBonus(answer["daily"]));
    if (answer.has("friends")) state.set("friends", friendsById(answer["friends"]));
    if (answer.has("messages")) state.edit("messagesData").set("list", messageList(answer["messages"]));
    const Value& quests = answer["quests"];
    // False, 0 and an empty text all count as no quests; the key is then not set, so its presence
    // means that there is something to read.
    if (quests.isSet() && quests != false && quests != 0 && quests != "")
        state.set("dQuestUpdateData", quests);
    // Unlike the keys above, this one is set in every case, with null when the answer has no list.
    state.set("news", answer["news"].isList() ? answer["news"] : Value(nullptr));
}

}  // namespace

Value translateBankEntries(const Value& entries) { return each(entries, bankEntry); }

Value RequestAuth::packing(const Value& data) const {
    Value body = pick(data, {{"uid", "id"}, "friends", "guid", "revision"});
    // The body names a revision even when the sender has none.
    if (body.text("revision").empty()) body.set("revision", "local");
    // Adds the remaining fields to the body built above, under the names that the sender used.
    return pick(data, {"mobv", "device", "lang", "traffic", "lead", "ad_ref", "birthday", "re"}, body);
}

Value RequestAuth::response(const Value& answer) {
    // An error passes untranslated, so that errorCodeOf can still read its code.
    if (answer.has(ERROR)) return answer;
    // A pair gives the server's name first and the client's second; a single name is the same on
    // both sides.
    Value state = pick(answer, {
                                   "mobile_bonus",
                                   "questReroll",
                                   "IsInstall",
                                   "InstallDate",
                                   "invited",
                                   "viralq",
                                   "opened_chests",
                                   "tucans",
                                   "birthday",
                                   "religion_reward",
                                   {"eplv", "available_bonus_levels"},
                                   {"shutdown", "shutdown_time"},
                                   {"meta", "meta_data"},
                                   {"globq", "global_quest_data"},
                                   {"erating", "EventsData"},
                                   {"snowflake", "ProgressSnowflakeData"},
                                   {"erating_reward", "EventRatingReward"},
                               });
    // A day whose end nobody has told is over.
    state.set("timeToMidnight", answer.has("dayEnd") ? answer["dayEnd"] : Value(nullptr));
    // These four write different keys of the state, so none relies on the order. A new key should
    // belong to just one of them, or the later call would overwrite the earlier.
    addPlayer(answer, state);
    addProgress(answer, state);
    addShop(answer, state);
    addNews(answer, state);
    return state;
}

}  // namespace game
