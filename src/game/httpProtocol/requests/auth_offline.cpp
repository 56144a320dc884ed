// The local login: the answer that a server would give, made of what the device knows.

#include <cmath>

#include "game/httpProtocol/event_state.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/requests/auth.h"
#include "game/httpProtocol/state_fields.h"
#include "game/httpProtocol/translation.h"
#include "game/lookup.h"
#include "platform/core/clock.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;

namespace {

void setOrErase(Value& object, std::string_view key, bool present, const Value& value) {
    if (present) {
        object.set(key, value);
    } else {
        object.erase(key);
    }
}

/// A login may come long after the state was loaded: at a reload, or when the start screen has waited. And
/// the world may have grown since: a gate may stand elsewhere now, and the moon's last level may lead on.
void catchUp(LocalState& state, TimeStamp now) {
    if (!state.standsAtGate()) state.clearGate();
    state.catchUp(now);
    if (state.moonResults.contains(state.curentOpenMoonLevelAlias))
        state.leadOnMoon(aliasNumber(state.curentOpenMoonLevelAlias));
    state.payForLeftLevel(now);
}

void addStock(const LocalState::Stock& stock, TimeStamp now, Value& to) {
    to.set("lives", stock.count);
    to.set("life_time", stock.restoreTime(now));
    setOrErase(to, "unlimit_life", stock.unlimited > 0, stock.unlimited);
}

/// What the answer tells as the state has it. An empty list is left out.
void addFields(const LocalState& state, Value& answer) {
    forEachField(state, [&](const auto& field, const auto& content) {
        if (field.login.empty()) return;
        const Value value = toValue(content);
        setOrErase(answer, field.login, !value.isList() || value.size() > 0, value);
    });
}

/// Not every gate opens by time: one that does not has no seconds left.
void addGate(LocalState& state, Value& answer) {
    answer.set("ep_unlock", Value::object());
    if (state.lockedEpisodeAlias.empty()) return;
    answer.set("ep_unlock", Value::object({{"time_end", state.unlockEpisodeTimeCont},
                                           {"helpers", toValue(state.helpers)},
                                           {"alias", state.lockedEpisodeAlias}}));
    state.curentWorldEpisode = state.lockedEpisodeAlias;
}

void addMoon(LocalState& state, TimeStamp now, Value& moon) {
    addStock(state.moon(), now, moon);
    setOrErase(moon, "level", !state.curentOpenMoonLevelAlias.empty(), state.curentOpenMoonLevelAlias);
    moon.set("level_results", toValue(state.moonResults));
    if (!state.lockedMoonEpisode.empty())
        moon.set("lock", Value::object({{"alias", state.lockedMoonEpisode}}));
}

void addShop(const LocalState& state, Value& answer, TimeStamp now) {
    const bool discount = state.discontTimeCount > 0;
    setOrErase(answer, "discount_bank", discount, state.discontTimeCount);

    Value& bank = answer.edit("bank");
    const Value usual = state.bankEntries("new");
    const Value active = discount ? state.bankEntries("discount_new") : usual;
    if (active.isSet()) bank.set("active", active);
    setOrErase(bank, "default", discount && usual.isSet(), usual);

    Value offers = Value::list();
    const double second = std::floor(static_cast<double>(now) / 1000);
    for (Value offer : state.cms["offers"]["offers"].items()) {
        const double since = second - offer.number("time_start"), lasts = offer.number("seconds");
        const bool running = since >= 0 && second < offer.number("time_end");
        if (!running || offer.number("disabled") != 0) continue;
        // It comes again and again. The time of each turn runs on while the game is closed.
        if (lasts > 0) offer.set("seconds", lasts - std::fmod(since, lasts));
        offers.push(offer);
    }
    answer.set("offers", offers);
}

/// The server's event where it sent one, else the stored one.
void addEvent(LocalState& state, const Value& given, TimeStamp now, Value& answer) {
    const Value& event = given["erating"];
    if (!event.isObject()) {
        if (!state.event().type().empty()) answer.set("erating", state.event().block(now));
    } else if (event.text("type") != EventsDataAliases::TYPE_SNOWFLAKE) {
        state.event().markTold();
        answer.set("erating", event);
    }
}

/// The server repeats the reward until a push tells it that the login has arrived: each friend is paid for
/// once.
void payInvitations(LocalState& state, const Value& invited, Value& answer) {
    const std::vector<std::string> all = readIds(invited["users"]);
    Value users = Value::list();
    for (const std::string& id : all) {
        if (contains(state.paidInvitations, id)) continue;
        state.paidInvitations.push_back(id);
        users.push(id);
    }
    if (users.size() == 0) return;
    const double coins = std::floor(invited.number("coins") * static_cast<double>(users.size()) /
                                    static_cast<double>(all.size()));
    state.credit(Value::list({Value::object({{"type", "coins"}, {"count", coins}})}));
    answer.set("invited", Value::object({{"coins", coins}, {"users", users}}));
}

void addWhatTheServerGave(LocalState& state, const Value& given, Value& answer) {
    const auto passOn = [&](std::string_view key, Value::Kind kind) {
        if (given[key].kind() == kind) {
            answer.set(key, given[key]);
        } else if (given[key].isSet()) {
            tarvex::log::warning("The login answer has a wrong value at ", key);
        }
        return given[key].kind() == kind;
    };
    answer.erase("daily");
    passOn("daily", Value::Kind::object);
    passOn("mobile_bonus", Value::Kind::flag);
    passOn("key", Value::Kind::text);
    passOn("messages", Value::Kind::object);
    passOn("friends", Value::Kind::list);
    if (!state.viralQuestDone) passOn("viralq", Value::Kind::object);
    if (passOn("lang", Value::Kind::text)) state.lang = given.text("lang");
    passOn("birthday", Value::Kind::flag);
    if (given["religion_reward"].isSet()) answer.set("religion_reward", given["religion_reward"]);
    passOn("shutdown", Value::Kind::number);
    if (given["invited"].isObject()) payInvitations(state, given["invited"], answer);
}

}  // namespace

Value RequestAuthOffline::answer(const Value& given, OfflineProxy& state) {
    const TimeStamp now = platform::Clock::epochMs();
    if (state.firstAuthTimeStamp == 0) state.begin(now);
    catchUp(state, now);

    const auto file = state.model().get<tarvex::ContentProxy>()->getContent<tarvex::DataJSON>(TEMPLATE);
    Value login = file ? file->data : Value();
    addWhatTheServerGave(state, given, login);
    addFields(state, login);
    addStock(state.earth(), now, login);
    addGate(state, login);
    addMoon(state, now, login.edit("moon"));
    addShop(state, login, now);
    addEvent(state, given, now, login);
    return login;
}

Value RequestConfigsOffline::answer(const Value&, OfflineProxy& state) { return state.cms; }

}  // namespace game
