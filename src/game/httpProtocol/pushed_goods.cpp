#include "game/httpProtocol/pushed_goods.h"

#include <algorithm>

#include "game/lookup.h"

namespace game {

using platform::Value;

namespace {

/// Reached only by a server that takes requests for hours and never answers.
constexpr std::size_t mostPushes = 50;
constexpr TimeStamp timeOfALife = TimeStamp{LocalState::LIVE_RESTORE_TIME} * 1000;

/// What was heard comes from the saved file, which may hold anything.
double figureOf(const Value& good) {
    constexpr double most = 1e15;
    const double figure = good.asNumber();
    return figure > 0 && figure < most ? figure : 0;
}

/// Lives or balloons as a push has told them: so many, and since when the next one grows.
Value setOf(const LocalState::Stock& stock) {
    return Value::object({{"count", stock.count}, {"since", stock.timeStamp}});
}

/// Older files hold one number for a set: of a full one the count, of any other the moment when it will be
/// full.
Value readOldSet(const Value& number, TimeStamp toldAt) {
    const auto figure = static_cast<TimeStamp>(figureOf(number));
    const bool isCount = figure < timeOfALife;
    if (isCount) return Value::object({{"count", figure}, {"since", 0}});
    const TimeStamp wait =
        std::clamp<TimeStamp>(figure - toldAt, 0, LocalState::LIVE_MAX_COUNT * timeOfALife);
    const TimeStamp missing = (wait + timeOfALife - 1) / timeOfALife;
    return Value::object(
        {{"count", LocalState::LIVE_MAX_COUNT - missing}, {"since", toldAt + wait - missing * timeOfALife}});
}

/// By the rules of the player's own.
Value grown(const Value& set, TimeStamp now) {
    int count = static_cast<int>(std::min(figureOf(set["count"]), 1e9));
    auto since = static_cast<TimeStamp>(figureOf(set["since"]));
    double unlimited = 0;
    TimeStamp never = 0;
    bool inLevel = false;
    LocalState::Stock stock{count, since, unlimited, never, inLevel};
    stock.catchUp(now);
    return setOf(stock);
}

/// How long a set has grown: so sets can be added and subtracted.
TimeStamp growthOf(const Value& set, TimeStamp now) {
    const auto since = static_cast<TimeStamp>(set.number("since"));
    return set.integer("count") * timeOfALife + (since > 0 ? now - since : 0);
}

/// What the player can gain or spend on either device. It stays the same while only time passes.
Value goodsOf(LocalState state, TimeStamp now) {
    state.earth().catchUp(now);
    state.moon().catchUp(now);
    Value items = Value::object();
    for (const LocalState::Item& item : state.items) items.set(item.alias, item.count);
    const TimeStamp opens =
        state.unlockEpisodeTimeStamp + static_cast<TimeStamp>(state.unlockEpisodeTimeCont * 1000);
    return Value::object({{"feather", state.feather},
                          {"fortuna_spins", state.fortunaSpins},
                          {"items", items},
                          {"lang", state.lang},
                          {"lives", setOf(state.earth())},
                          {"balloons", setOf(state.moon())},
                          {"repairs", toValue(state.metaQuests)},
                          {"gate", Value::list({state.lockedEpisodeAlias, opens, toValue(state.helpers)})}});
}

Value goodsOfABeginner(const LocalState& state, TimeStamp now) {
    LocalState beginner;
    beginner.cms = state.cms;
    beginner.begin(now);
    return goodsOf(std::move(beginner), now);
}

/// Which push of this device the server took last; 0: none. Absent when it does not say.
Value toldNumber(const Value& login, const LocalState& state) {
    const Value& told = login["pushes"];
    return told.isObject() ? Value(told.number(state.deviceId)) : Value();
}

/// The goods of this device that those in a login answer already contain. Absent when nobody can tell: then
/// all that he has here stays.
Value heardGoods(const Value& login, const LocalState& state, TimeStamp now) {
    const Value number = toldNumber(login, state);
    Value heard;
    if (number.isAbsent() && login["level"] == "level_1") return heard;  // an account that is new there
    if (state.pushes.size() == 0) {
        // One who was connected before the game kept this list has pushed, nobody knows what.
        if (!state.isFBRewardRecived) heard = goodsOfABeginner(state, now);
    } else if (number.isAbsent()) {
        if (state.pushes.size() == 1) heard = state.pushes.at(0)["goods"];
    } else {
        // A later one than any that is known here: this state is an older copy of the one that has pushed.
        const double last = state.pushes.at(state.pushes.size() - 1).number("number");
        if (number.asNumber() > last) heard = goodsOf(state, now);
        for (const Value& push : state.pushes.items()) {
            if (push["number"] == number) heard = push["goods"];
        }
    }
    return heard.isObject() ? heard : Value();
}

/// What the server has, and what was gained or spent here since it heard of it.
int sum(int servers, int here, const Value& heard) {
    constexpr double most = 1e9;
    return static_cast<int>(std::clamp(servers + here - figureOf(heard), 0.0, most));
}

/// Its price, less the feathers that it gives.
int feathersFor(const Value& ruin, LocalState state) {
    state.feather = 0;
    state.credit(ruin["rewards"]);
    return std::max(ruin.integer("feather") - state.feather, 0);
}

/// The feathers for what he has repaired here, and on another device, too, before either had heard of it.
int paidTwice(const Value& login, const LocalState& state, const Value& heard) {
    if (!heard["repairs"].isList()) return 0;  // an older game has noted it
    int feathers = 0;
    for (const std::string& alias : state.metaQuests) {
        if (contains(login["meta"].items(), alias) && !contains(heard["repairs"].items(), alias))
            feathers += feathersFor(findEntry(state.cms["meta"]["metas"], alias), state);
    }
    return feathers;
}

void mergeWallet(const Value& login, const LocalState& server, const Value& heard, LocalState& state) {
    if (login["feather"].isNumber()) {
        const int servers = server.feather + paidTwice(login, state, heard);
        state.feather = sum(servers, state.feather, heard["feather"]);
    }
    if (login["fortuna_spins"].isNumber())
        state.fortunaSpins = sum(server.fortunaSpins, state.fortunaSpins, heard["fortuna_spins"]);
    if (!login["items"].isList()) return;
    std::vector<LocalState::Item> items = server.items;
    for (const LocalState::Item& item : state.items) {
        if (!findBy(items, &LocalState::Item::alias, item.alias)) items.push_back({item.alias, 0});
    }
    for (LocalState::Item& item : items)
        item.count = sum(item.count, state.stockOf(item.alias), heard["items"][item.alias]);
    state.items = std::move(items);
}

/// What both devices have lost or gained since the push counts together.
void mergeSet(LocalState::Stock from, LocalState::Stock to, const Value& heard, TimeStamp now) {
    constexpr TimeStamp onItsWay = 60'000;  // the server lets a set grow from when the push has arrived
    const TimeStamp before = growthOf(heard, now), here = growthOf(setOf(to), now),
                    there = growthOf(setOf(from), now) - before;
    if (here == before) {
        to.count = from.count;
        to.timeStamp = from.timeStamp;
    } else if (std::abs(there) > onItsWay) {
        const TimeStamp growth = std::max<TimeStamp>(here + there, 0);
        to.count = static_cast<int>((growth + onItsWay) / timeOfALife);
        to.timeStamp = now - std::max<TimeStamp>(growth - to.count * timeOfALife, 0);
        to.catchUp(now);
    }
}

/// Friends may have helped at the same gate on each device, and a video shortens its wait on one: all of that
/// counts, whatever the clocks say.
void mergeGate(const LocalState& from, LocalState& to) {
    for (const std::string& helper : from.helpers) {
        if (!contains(to.helpers, helper)) to.helpers.push_back(helper);
    }
    if (from.unlockEpisodeTimeCont > 0 && from.unlockEpisodeTimeCont < to.unlockEpisodeTimeCont) {
        to.unlockEpisodeTimeCont = from.unlockEpisodeTimeCont;
        to.unlockEpisodeTimeStamp = from.unlockEpisodeTimeStamp;
    }
}

void takeGate(const LocalState& from, LocalState& to) {
    to.lockedEpisodeAlias = from.lockedEpisodeAlias;
    to.unlockEpisodeTimeCont = from.unlockEpisodeTimeCont;
    to.unlockEpisodeTimeStamp = from.unlockEpisodeTimeStamp;
    to.helpers = from.helpers;
}

}  // namespace

void growToldSets(LocalState& state, TimeStamp now) {
    for (std::size_t i = 0; i < state.pushes.size(); ++i) {
        const double number = state.pushes.at(i).number("number");
        const TimeStamp toldAt = number > 0 ? static_cast<TimeStamp>(number) : now;
        for (const char* good : {"lives", "balloons"}) {
            const Value& told = state.pushes.at(i)["goods"][good];
            const Value before = told.isNumber() ? readOldSet(told, toldAt) : told;
            const Value set = before.isObject() ? grown(before, now) : before;
            if (set != told) state.pushes.edit(i).edit("goods").set(good, set);
        }
    }
}

TimeStamp notePush(LocalState& state, TimeStamp now) {
    const Value goods = goodsOf(state, now);
    const Value last = state.pushes.size() > 0 ? state.pushes.at(state.pushes.size() - 1) : Value();
    const auto lastNumber = static_cast<TimeStamp>(last.number("number"));
    if (lastNumber > 0 && last["goods"] == goods) return lastNumber;

    const TimeStamp number = std::max(now, lastNumber + 1);
    state.pushes.push(Value::object({{"number", number}, {"goods", goods}}));
    if (state.pushes.size() > mostPushes) state.pushes.eraseAt(1);
    return number;
}

void confirmPush(LocalState& state, TimeStamp number) {
    while (state.pushes.size() > 1 && state.pushes.at(0)["number"] != Value(number)) state.pushes.eraseAt(0);
}

void forgetPush(LocalState& state, TimeStamp number) {
    for (std::size_t i = 0; i < state.pushes.size(); ++i) {
        if (state.pushes.at(i)["number"] == Value(number)) return state.pushes.eraseAt(i);
    }
}

void takeGiven(const Value& told, const LocalState& before, LocalState& state, TimeStamp now) {
    const Value heard = state.pushes.size() > 0 ? state.pushes.at(0)["goods"] : goodsOf(before, now);
    const auto missing = [](const Value& servers, const Value& its, int bought) {
        return std::max(static_cast<int>(figureOf(servers) - figureOf(its)) - bought, 0);
    };
    // Only a gift changes what the pushes say. Where the server has less, something was spent: the next login
    // must still hear of that.
    const auto hasGiven = [](const Value& servers, const Value& its) {
        return figureOf(servers) > figureOf(its);
    };
    Value known = Value::object();
    for (const auto& [good, field] :
         {std::pair{"feather", &LocalState::feather}, {"fortuna_spins", &LocalState::fortunaSpins}}) {
        if (!told[good].isNumber()) continue;
        state.*field += missing(told[good], heard[good], state.*field - before.*field);
        if (hasGiven(told[good], heard[good])) known.set(good, told[good]);
    }
    Value items = heard["items"];
    for (const Value& item : told["items"].items()) {
        const std::string alias = item.text("alias");
        if (alias.empty()) continue;
        const int bought = state.stockOf(alias) - before.stockOf(alias);
        if (const int more = missing(item["count"], items[alias], bought); more > 0)
            state.addItem({alias, more});
        if (!hasGiven(item["count"], items[alias])) continue;
        items.set(alias, item["count"]);
        known.set("items", items);
    }
    // The next login must not count them once more.
    for (std::size_t i = 0; i < state.pushes.size(); ++i) {
        for (const auto& [good, count] : known.fields()) state.pushes.edit(i).edit("goods").set(good, count);
    }
}

void mergeGoods(const Value& login, LocalState server, LocalState& state, TimeStamp now) {
    const Value heard = heardGoods(login, state, now), mine = goodsOf(state, now);
    const auto isUnchanged = [&](std::string_view good) {
        return heard.isSet() && heard[good] == mine[good];
    };
    const auto tellsOfSet = [&](const Value& world, std::string_view good) {
        return world["lives"].isNumber() && heard[good].isObject();
    };
    if (heard.isSet()) mergeWallet(login, server, heard, state);
    if (isUnchanged("lang")) state.lang = server.lang;

    // The world of a server that is behind is not taken.
    const Value& moon = login["moon"];
    const int ahead = aliasNumber(login.text("level")) - aliasNumber(state.curentOpenLevelAlias);
    const int aheadOnMoon = aliasNumber(moon.text("level")) - aliasNumber(state.curentOpenMoonLevelAlias);
    if (ahead >= 0 && tellsOfSet(login, "lives"))
        mergeSet(server.earth(), state.earth(), heard["lives"], now);
    if (aheadOnMoon >= 0 && tellsOfSet(moon, "balloons"))
        mergeSet(server.moon(), state.moon(), heard["balloons"], now);
    const bool isSameGate =
        !state.lockedEpisodeAlias.empty() && server.lockedEpisodeAlias == state.lockedEpisodeAlias;
    if (ahead == 0 && isSameGate) {
        mergeGate(server, state);
    } else if (ahead > 0 || (ahead == 0 && isUnchanged("gate"))) {
        takeGate(server, state);
    }
    // The gate was shut when this device last told of it, and is open now: another one has shown it open.
    const bool isOpenThere = login["ep_unlock"].isObject() && server.lockedEpisodeAlias.empty();
    const bool wasShut = !heard["gate"].at(0).asText().empty();
    if (ahead > 0 || (ahead == 0 && isOpenThere && wasShut)) state.openedGate.clear();

    const Value known = login.has("level") ? goodsOf(server, now) : heard;
    if (known.isSet())
        state.pushes =
            Value::list({Value::object({{"number", toldNumber(login, state).asNumber()}, {"goods", known}})});
}

}  // namespace game
