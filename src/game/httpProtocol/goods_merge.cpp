#include "game/httpProtocol/goods_merge.h"

#include <algorithm>

#include "game/httpProtocol/pushed_goods.h"
#include "game/httpProtocol/saved_state.h"
#include "game/lookup.h"

namespace game {

using platform::Value;
using Gate = LocalState::Gate;
using Goods = LocalState::Goods;
using GrowingSet = LocalState::GrowingSet;
using Item = LocalState::Item;

namespace {

int countOf(const std::vector<Item>& items, std::string_view alias) {
    const Item* const item = findBy(items, &Item::alias, alias);
    return item ? item->count : 0;
}

// ---- What the server has ----

void takeSet(const Value& from, GrowingSet& set, TimeStamp now) {
    double unlimited = 0;
    if (!take(from, "unlimit_life", unlimited)) take(from, "unlim", unlimited);  // a payment's, on the moon
    set.unlimitedUntil = unlimited > 0 ? now + static_cast<TimeStamp>(unlimited * 1000) : 0;
    if (!take(from, "lives", set.count)) return;
    if (int seconds = 0; take(from, "life_time", seconds))
        set.growIn(seconds > 0 ? seconds : LocalState::LIVE_RESTORE_TIME, now);
    set.catchUp(now);
}

void takeGate(const Value& from, Gate& gate, TimeStamp now) {
    if (!from.isObject()) return;
    gate = {};
    if (!take(from, "alias", gate.episode)) return;
    take(from, "helpers", gate.helpers);
    if (double seconds = 0; take(from, "time_end", seconds) && seconds > 0)
        gate.opens = now + static_cast<TimeStamp>(seconds * 1000);
}

/// `goods` begins as what it has heard from here: of that it still has whatever the answer does not tell.
Goods serversGoods(const Value& answer, Goods goods, TimeStamp now) {
    take(answer, "feather", goods.feather);
    take(answer, "fortuna_spins", goods.fortunaSpins);
    take(answer, "items", goods.items);
    takeSet(answer, goods.lives, now);
    takeSet(answer["moon"], goods.balloons, now);
    if (LocalState::Aliases repairs; take(answer, "meta", repairs)) goods.repairs = std::move(repairs);
    takeGate(answer["ep_unlock"], goods.gate, now);
    take(answer, "lang", goods.lang);
    return goods;
}

// ---- What it has, and what he has here, less what he had here when it last heard ----

int merged(std::int64_t there, std::int64_t here, std::int64_t heard) {
    constexpr std::int64_t most = 1'000'000'000;
    return static_cast<int>(std::clamp<std::int64_t>(there + here - heard, 0, most));
}

std::vector<Item> merged(std::vector<Item> there, const std::vector<Item>& here,
                         const std::vector<Item>& heard) {
    for (const Item& item : here) {
        if (!findBy(there, &Item::alias, item.alias)) there.push_back({item.alias, 0});
    }
    for (Item& item : there)
        item.count = merged(item.count, countOf(here, item.alias), countOf(heard, item.alias));
    return there;
}

/// The server lets a set grow, and unlimited time run, from when the push has arrived.
constexpr TimeStamp onItsWay = 60'000;

/// Sets are added and subtracted as the time that they have grown.
GrowingSet merged(const GrowingSet& there, const GrowingSet& here, const GrowingSet& heard, TimeStamp now) {
    constexpr TimeStamp timeOfALife = TimeStamp{LocalState::LIVE_RESTORE_TIME} * 1000;
    const auto growth = [now](const GrowingSet& set) {
        return set.count * timeOfALife + (set.since > 0 ? now - set.since : 0);
    };
    if (growth(here) == growth(heard)) return there;
    if (std::abs(growth(there) - growth(heard)) <= onItsWay) return here;

    const TimeStamp sum = std::max<TimeStamp>(growth(there) + growth(here) - growth(heard), 0);
    GrowingSet set{static_cast<int>((sum + onItsWay) / timeOfALife)};
    set.since = now - std::max<TimeStamp>(sum - set.count * timeOfALife, 0);
    set.catchUp(now);
    return set;
}

/// Unlimited time runs down everywhere at once, and cannot be spent. So what the server has more than it has
/// heard from here was gained on another device, and comes on top.
void addUnlimited(GrowingSet& there, const GrowingSet& here, const GrowingSet& heard, LocalState::Stock stock,
                  TimeStamp now) {
    const TimeStamp its = there.unlimitedUntil.value_or(0);
    // Where nobody knows what was heard, or a clock was set back meanwhile, the larger part counts.
    const TimeStamp known = std::min(*here.unlimitedUntil, heard.unlimitedUntil.value_or(its));
    // Where it tells less than he knows it to have, it has answered before a gift, or forgotten. Once it
    // tells all again, that is no news.
    there.unlimitedUntil = std::max(its, known);
    const TimeStamp gained = its - std::max(known, now);
    if (gained <= onItsWay) return;
    if (stock.unlimited <= 0) stock.unlimitedTimeStamp = now;
    stock.unlimited += static_cast<double>(gained) / 1000;
}

// ---- What has rules of its own ----

/// Its price, less the feathers that it gives.
int feathersFor(const Value& ruin, LocalState state) {
    state.feather = 0;
    state.credit(ruin["rewards"]);
    return std::max(ruin.integer("feather") - state.feather, 0);
}

/// The feathers for what he has repaired here, and on another device, too, before either had heard of it.
int paidTwice(const Goods& there, const Goods& heard, const LocalState& state) {
    if (!heard.repairs) return 0;
    int feathers = 0;
    for (const std::string& alias : state.metaQuests) {
        if (contains(*there.repairs, alias) && !contains(*heard.repairs, alias))
            feathers += feathersFor(findEntry(state.cms["meta"]["metas"], alias), state);
    }
    return feathers;
}

void setGate(const Gate& gate, LocalState& state, TimeStamp now) {
    state.lockedEpisodeAlias = gate.episode;
    state.unlockEpisodeTimeCont = gate.opens > 0 ? static_cast<double>(gate.opens - now) / 1000 : 0;
    state.unlockEpisodeTimeStamp = gate.opens > 0 ? now : 0;
    state.helpers = gate.helpers;
}

/// Friends may have helped at the same gate on each device, and a video shortens its wait on one: all of that
/// counts, whatever the clocks say.
Gate withAllHelp(Gate here, const Gate& there) {
    for (const std::string& helper : there.helpers) {
        if (!contains(here.helpers, helper)) here.helpers.push_back(helper);
    }
    if (there.opens > 0) here.opens = std::min(here.opens, there.opens);
    return here;
}

void mergeGate(const Gate& there, const Gate& heard, bool isFurtherThere, LocalState& state, TimeStamp now) {
    const Gate here = goodsOf(state).gate;
    if (!isFurtherThere && !here.episode.empty() && here.episode == there.episode) {
        setGate(withAllHelp(here, there), state, now);
    } else if (isFurtherThere || here == heard) {
        setGate(there, state, now);
    }
    // The gate was shut when this device last told of it, and is open now: another one has shown it open.
    if (there.episode.empty() && !heard.episode.empty()) state.openedGate.clear();
}

/// A server that has lost its memory, or has an old one back, has not heard all that this device has told it.
/// Say it was told 12, and has 10: then 10 count as heard, so that his 12 stay. His lives and the gate stay
/// as they are.
Goods commonGoods(Goods there, const Goods& before) {
    there.feather = std::min(there.feather, before.feather);
    there.fortunaSpins = std::min(there.fortunaSpins, before.fortunaSpins);
    for (Item& item : there.items) item.count = std::min(item.count, countOf(before.items, item.alias));
    return there;
}

}  // namespace

void mergeGoods(const Value& login, LocalState& state, TimeStamp now) {
    const Goods here = goodsOf(state);
    const std::optional<Goods> known = heardGoods(login, state, now);
    Goods there = serversGoods(login, known.value_or(here), now);
    Goods heard = known.value_or(there);  // where nobody can know, all that he has here stays
    if (hasForgotten(login, state)) heard = commonGoods(there, heard);

    // Without the server's feathers the sum lacks what the other device has paid.
    const int back = login["feather"].isSet() ? paidTwice(there, heard, state) : 0;
    state.feather = merged(there.feather + back, here.feather, heard.feather);
    state.fortunaSpins = merged(there.fortunaSpins, here.fortunaSpins, heard.fortunaSpins);
    state.items = merged(there.items, here.items, heard.items);
    if (here.lang == heard.lang) state.lang = there.lang;

    addUnlimited(there.lives, here.lives, heard.lives, state.earth(), now);
    addUnlimited(there.balloons, here.balloons, heard.balloons, state.moon(), now);

    // The world of a server that is behind is not taken, nor are its lives.
    const Value& moon = login["moon"];
    const int ahead = aliasNumber(login.text("level")) - aliasNumber(state.curentOpenLevelAlias);
    const int aheadOnMoon = aliasNumber(moon.text("level")) - aliasNumber(state.curentOpenMoonLevelAlias);
    if (ahead >= 0) state.earth().put(merged(there.lives, here.lives, heard.lives, now));
    if (aheadOnMoon >= 0) state.moon().put(merged(there.balloons, here.balloons, heard.balloons, now));
    if (ahead > 0) state.openedGate.clear();  // he has long passed it
    if (ahead >= 0 && login["ep_unlock"].isObject()) mergeGate(there.gate, heard.gate, ahead > 0, state, now);

    if (known || login.has("level")) settlePushes(state, login, there);
}

void takeGiven(const Value& answer, const Goods& before, LocalState& state, TimeStamp now) {
    const Goods heard = state.pushes.empty() ? before : state.pushes.front().goods;
    const Goods there = serversGoods(answer, heard, now);
    // What it has given is no news to it: the next login must not count that once more. Where it has less
    // than it has heard, something was spent, and that it must still be told.
    for (LocalState::Push& push : state.pushes) {
        for (const auto set : {&Goods::lives, &Goods::balloons}) {
            auto& told = (push.goods.*set).unlimitedUntil;
            if (told) told = std::max(told, (there.*set).unlimitedUntil);
        }
    }
    for (const auto& [its, his] : {std::pair{&Goods::feather, &LocalState::feather},
                                   {&Goods::fortunaSpins, &LocalState::fortunaSpins}}) {
        const int given = there.*its - heard.*its;
        if (given <= 0) continue;
        state.*his += std::max(given - (state.*his - before.*its), 0);
        for (LocalState::Push& push : state.pushes) push.goods.*its = there.*its;
    }
    for (const Item& item : there.items) {
        const int given = item.count - countOf(heard.items, item.alias);
        if (given <= 0) continue;
        const int got = state.stockOf(item.alias) - countOf(before.items, item.alias);
        if (given > got) state.addItem({item.alias, given - got});
        for (LocalState::Push& push : state.pushes) {
            if (Item* const told = findBy(push.goods.items, &Item::alias, item.alias)) {
                told->count = item.count;
            } else {
                push.goods.items.push_back(item);
            }
        }
    }
}

void mergeUnlimited(const Value& answer, std::string_view key, LocalState::Stock stock, TimeStamp now) {
    stock.catchUp(now);
    double seconds = 0;
    if (!take(answer, key, seconds) || seconds <= stock.unlimited) return;
    stock.unlimited = seconds;
    stock.unlimitedTimeStamp = now;
}

}  // namespace game
