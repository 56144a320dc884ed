// Paying: what goes into the player's wallet and out of it, and how the game hears of it.

#include "game/httpProtocol/rewards.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <optional>

#include "game/httpProtocol/local_state.h"
#include "game/httpProtocol/requests/auth.h"
#include "game/httpProtocol/translation.h"
#include "game/lookup.h"
#include "platform/core/clock.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Value;
using tarvex::log;

namespace {

// The most that one entry of a reward list may grant; `hasSaneCount` refuses anything above it.
constexpr int largestReward = 1'000'000;
// The most that a running total may reach. It fits an int, which ends at 2,147,483,647.
constexpr int largestTotal = 1'000'000'000;

// What a reward does, apart from how its type is spelt: "infinityLife" and `RWRD_UNLIMIT_LIFE`
// both lead to `lifeTime`.
enum class Goods { coins, feathers, spins, item, items, life, lifeTime, balloon, balloonTime, discount };

// A type that matches no row gives nullopt, which `isPayable` turns into a refusal.
std::optional<Goods> goodsOf(const Value& reward) {
    constexpr std::pair<std::string_view, Goods> types[]{
        {LocalState::RWRD_COINS, Goods::coins},
        {LocalState::RWRD_FEATHER, Goods::feathers},
        {LocalState::RWRD_FEATHERS, Goods::feathers},
        {LocalState::RWRD_FORTUNA_SPINS, Goods::spins},
        {"fortune", Goods::spins},
        {LocalState::RWRD_ITEM, Goods::item},
        {LocalState::RWRD_ITEMS, Goods::items},
        {LocalState::RWRD_LIFE, Goods::life},
        {LocalState::RWRD_UNLIMIT_LIFE, Goods::lifeTime},
        {"infinityLife", Goods::lifeTime},
        {LocalState::RWRD_BALLOON, Goods::balloon},
        {LocalState::RWRD_UNLIMIT_BALLOON, Goods::balloonTime},
        {"infinityBalloons", Goods::balloonTime},
        {LocalState::RWRD_DISCOUNT, Goods::discount},
    };
    for (const auto& [type, goods] : types) {
        if (reward[SrvItem::TYPE].asText() == type) return goods;
    }
    return std::nullopt;
}

// The count is read as a double so that a fraction still shows: 2.5 fails the comparison with its
// floor. Zero, negative numbers and NaN already fail the first comparison.
bool hasSaneCount(const Value& entry) {
    const double count = entry.number(SrvItem::COUNT);
    return count >= 1 && count <= largestReward && count == std::floor(count);
}

bool isBooster(const Value& entry) { return hasSaneCount(entry) && !entry.text(SrvItem::ALIAS).empty(); }

// Changes the total in place and returns it, so that a caller can report it at once. The sum is
// formed in 64 bits and then clamped: 999,999,990 and 20 give 1,000,000,000, and a negative count
// stops at 0.
int add(int& total, int count) {
    return total = static_cast<int>(std::clamp<std::int64_t>(std::int64_t{total} + count, 0, largestTotal));
}

int addLives(LocalState::Stock stock, int count, TimeStamp now) {
    // The time up to now is settled on the old count, before the new lives change it.
    stock.catchUp(now);
    add(stock.count, count);
    stock.catchUp(now);  // nothing grows beyond a full set
    return stock.count;
}

/// Time that has run out unnoticed must not eat the new.
double addUnlimited(LocalState::Stock stock, int minutes, TimeStamp now) {
    stock.catchUp(now);
    // The start is set anew only when no unlimited time is left; otherwise the minutes extend what
    // is running. With 600 seconds left, 30 minutes make 600 + 1,800 = 2,400.
    if (stock.unlimited <= 0) stock.unlimitedTimeStamp = now;
    stock.unlimited += minutes * 60.0;
    return std::trunc(stock.unlimited);
}

double addDiscount(LocalState& state, int minutes, TimeStamp now) {
    // The state keeps the end of the discount in milliseconds. A running discount is extended from
    // its end, a lapsed one starts from now: with 10 minutes left, 30 more put the end 40 minutes
    // ahead.
    state.discontTimeStamp = std::max(state.discontTimeStamp, now) + TimeStamp{minutes} * 60'000;
    // Has to come before the next line, which reports `discontTimeCount`; nothing here sets that
    // count directly.
    state.catchUp(now);
    return std::trunc(state.discontTimeCount);
}

// Gives back all the player's boosters, not just the new ones, because `readRewards` builds the
// client's whole block from this list.
Value addBoosters(LocalState& state, const Value::List& boosters) {
    for (const Value& one : boosters) state.addItem({one.text(SrvItem::ALIAS), one.integer(SrvItem::COUNT)});
    return toValue(state.items);
}

// Takes only entries that `isPayable` has accepted, since it uses the result of `goodsOf`
// unchecked. Each case changes the state and then writes the new total, so of two entries of one
// kind the later total stands.
void creditOne(LocalState& state, const Value& reward, Value& totals) {
    const TimeStamp now = platform::Clock::epochMs();
    const int count = reward.integer(SrvItem::COUNT);
    switch (*goodsOf(reward)) {
        case Goods::coins:
            totals.set(SrvReward::COINS, add(state.coins, count));
            break;
        case Goods::feathers:
            totals.set(SrvReward::FEATHERS, add(state.feather, count));
            break;
        case Goods::spins:
            totals.set(SrvReward::FORTUNA_SPINS, add(state.fortunaSpins, count));
            break;
        case Goods::item:
            totals.set(SrvReward::ITEMS, addBoosters(state, {reward}));
            break;
        case Goods::items:
            totals.set(SrvReward::ITEMS, addBoosters(state, reward["items"].items()));
            break;
        case Goods::life:
            totals.set(SrvReward::LIFE, addLives(state.earth(), count, now));
            break;
        case Goods::lifeTime:
            totals.set(SrvReward::UNLIMIT_LIFE, addUnlimited(state.earth(), count, now));
            break;
        case Goods::balloon:
            totals.edit(SrvReward::MOON).set(SrvReward::BALLOONS_LIVES, addLives(state.moon(), count, now));
            break;
        // The key for balloon time is the same text as the one for unlimited lives,
        // "unlimit_life"; the nested block keeps the two apart.
        case Goods::balloonTime:
            totals.edit(SrvReward::MOON)
                .set(SrvReward::BALLOONS_UNLIMIT_TIME, addUnlimited(state.moon(), count, now));
            break;
        case Goods::discount:
            totals.set(SrvReward::DISCOUNT_BANK, addDiscount(state, count, now));
            if (const Value packs = state.bankEntries("discount_new"); packs.isList())
                totals.set(SrvReward::BANK, packs);
            break;
    }
}

}  // namespace

// Text may use a comma or a dot for the decimals: "4,99" gives 4.99. What cannot be read to its
// end gives NaN, such as "4.99 USD", or "1,234.56", which has two dots once its comma is replaced.
double priceOf(const Value& price) {
    constexpr double none = std::numeric_limits<double>::quiet_NaN();
    if (!price.isText()) return price.asNumber(none);
    std::string text = price.asText();
    if (const std::size_t comma = text.find(','); comma != std::string::npos) text[comma] = '.';
    double number = 0;
    const char* const end = text.data() + text.size();
    // `from_chars` knows only the dot, whatever the locale, hence the replacement above.
    return std::from_chars(text.data(), end, number).ptr == end ? number : none;
}

// A price that `priceOf` could not read leaves the total as it was. Rounding to hundredths keeps
// binary fractions from piling up over many sums.
double addMoney(double total, double price) {
    return std::isfinite(price) ? std::round((total + price) * 100) / 100 : total;
}

const Value& LocalState::storeEntry(std::string_view storeId) const {
    return findEntry(cms["bank_mobile"]["entries"], storeId, "storeId");
}

// The list of orders is part of the saved state, so a purchase from an earlier run is recognised
// too.
bool LocalState::isCredited(std::string_view orderId) const { return contains(creditedOrders, orderId); }

// A bundle is paid whole or not at all: one bad booster refuses it. Its own count is not looked
// at, and an empty list passes.
bool isPayable(const Value& reward) {
    const std::optional<Goods> goods = goodsOf(reward);
    if (goods == Goods::items) return std::ranges::all_of(reward["items"].items(), isBooster);
    if (goods == Goods::item) return isBooster(reward);
    return goods && hasSaneCount(reward);
}

// Entries stand alone: a bad one is logged and skipped, and the rest are still paid. The result
// holds new totals, not what was added: 500 coins and a reward of 50 give 550.
Value LocalState::credit(const Value& rewards) {
    Value totals = Value::object();
    for (const Value& reward : rewards.items()) {
        if (isPayable(reward)) {
            creditOne(*this, reward, totals);
        } else {
            log::warning("This reward cannot be paid: ", reward);
        }
    }
    return totals;
}

void LocalState::payPrize(const Value& entry, Value& answer) {
    const Value& rewards = entry[SrvReward::REWARDS];
    if (rewards.size() > 0) answer.set(SrvReward::REWARDS, credit(rewards));
}

bool LocalState::takeCoins(int price) {
    // A negative price would add coins, so it is refused like one that is too high, and the coins
    // stay untouched.
    if (price < 0 || price > coins) return false;
    coins -= price;
    return true;
}

int LocalState::stockOf(std::string_view itemAlias) const {
    const Item* const held = findBy(items, &Item::alias, itemAlias);
    return held ? held->count : 0;
}

void LocalState::addItem(const Item& item) {
    auto held = std::ranges::find(items, item.alias, &Item::alias);
    // A new booster starts at zero so that both cases go through the same clamped `add`. `insert`
    // returns the new place, as the old iterator may no longer be valid.
    if (held == items.end()) held = items.insert(held, {item.alias, 0});
    add(held->count, item.count);
}

// The row stays when its count reaches 0. An alias without a row is passed over silently, while a
// row at 0 is logged.
void LocalState::delOneItem(std::string_view itemAlias) {
    Item* const held = findBy(items, &Item::alias, itemAlias);
    if (!held) return;
    if (held->count > 0) {
        --held->count;
    } else {
        log::warning("Нет бустеров ", itemAlias, " = ", held->count);
    }
}

// The blocks are built apart and handed over at the end. Each replaces the client's block of that
// name, and blocks that the answer does not touch stay as they were.
void SrvReward::readRewards(const Value& answer, Value& clientData) {
    const Value& rewards = answer[REWARDS];
    struct Total {
        const Value& value;
        std::string_view block;
        std::string_view field;
    };
    // The order counts for coins: when they stand both beside the rewards and inside them, the
    // inner total is written last and wins.
    const Total totals[]{
        {answer[COINS], "playerData", "coins"},
        {rewards[COINS], "playerData", "coins"},
        {rewards[FEATHERS], "playerData", "feathers"},
        {rewards[MOON_CHICK], "playerData", "chicks"},
        {rewards[LIFE], "lives", "lives"},
        {rewards[UNLIMIT_LIFE], "lives", "unlimit_life"},
        {rewards[FORTUNA_SPINS], "fortuna", "spins"},
        {rewards[DISCOUNT_BANK], "DiscountData", "discount_bank"},
        {rewards[MOON][BALLOONS_LIVES], "balloons", "balloons_count"},
        {rewards[MOON][BALLOONS_UNLIMIT_TIME], "balloons", "balloons_unlimit_time"},
    };
    Value blocks;
    for (const Total& total : totals) {
        if (!total.value.isAbsent()) blocks.edit(total.block).set(total.field, total.value);
    }
    if (blocks.has("DiscountData")) blocks.edit("DiscountData").set("flag_show", false);
    if (const Value& packs = rewards[BANK]; packs.isList())
        blocks.edit("bank").edit("options").set("active", translateBankEntries(packs));
    // An empty list still makes the block, so a player without boosters gets an empty one instead
    // of keeping the old.
    if (rewards.has(ITEMS)) blocks.set("boosters", Value::object());
    for (const Value& item : rewards[ITEMS].items())
        blocks.edit("boosters").set(item.text(SrvItem::ALIAS), pick(item, {SrvItem::ALIAS, SrvItem::COUNT}));
    for (const auto& [name, block] : blocks.fields()) clientData.set(name, block);
}

Value SrvReward::readRewards(const Value& answer) {
    Value clientData = Value::object();
    readRewards(answer, clientData);
    return clientData;
}

}  // namespace game
