/*
 * Turns a game state, a list of rewards or a stored value into counts by name, and checks the
 * goods a player holds against an account of them. Before a deed, begin() takes the outcomes it
 * may have. Then either book() enters the one that was seen, or compare() finds out from the goods
 * held whether one of them, or none, came about. Both end by clearing the open outcomes, so each
 * deed needs its own begin().
 */
#include "support/ledger.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "game/httpProtocol/local_state.h"

namespace test {

using platform::Value;

namespace {

constexpr const char* endless = "quarters of an hour of endless lives";

}  // namespace

Goods::Goods(std::initializer_list<std::pair<std::string, int>> counts) {
    for (const auto& [name, count] : counts) add(name, count);
}

Goods Goods::heldIn(const game::LocalState& state) {
    Goods goods{{"coins", state.coins},
                {"feather", state.feather},
                {"fortuna_spins", state.fortunaSpins},
                {"life", state.lives},
                {"balloon", state.balloons},
                {endless, static_cast<int>(std::ceil(state.unlimitLivesCount / (15 * 60)))},
                {"open level", game::aliasNumber(state.curentOpenLevelAlias)},
                {"open level of the moon", game::aliasNumber(state.curentOpenMoonLevelAlias)}};
    for (const auto& item : state.items) goods.add(item.alias, item.count);
    for (const auto& level : state.levelStars) goods.add("stars of " + level.alias, level.star);
    for (const auto& level : state.levelResults) goods.add("score of " + level.alias, level.score);
    for (const std::string& episode : state.chests) goods.add("chest of " + episode, 1);
    for (const std::string& level : state.tucans) goods.add("toucan of " + level, 1);
    for (const std::string& ruin : state.metaQuests) goods.add("repair of " + ruin, 1);
    return goods;
}

Goods Goods::promisedBy(const Value& rewards) {
    Goods goods;
    for (const Value& reward : rewards.items()) {
        const std::string type = reward.text("type");
        if (type == "unlimit_life") {
            // Here the count is in minutes, in heldIn() in seconds: 60 here and 3600 there both
            // give 4.
            goods.add(endless, reward.integer("count") / 15);
        } else {
            // An item goes by its alias, as in heldIn(), or the two could not be subtracted.
            goods.add(type == "item" ? reward.text("alias") : type, reward.integer("count"));
        }
    }
    return goods;
}

Goods Goods::from(const Value& value) {
    Goods goods;
    for (const auto& [name, count] : value.fields()) goods.add(name, count.asInt());
    return goods;
}

Value Goods::toValue() const {
    Value value = Value::object();
    for (const auto& [name, count] : counts_) value.set(name, count);
    return value;
}

int Goods::operator[](const std::string& name) const { return counts_.contains(name) ? counts_.at(name) : 0; }

Goods Goods::operator+(const Goods& other) const {
    Goods sum = *this;
    for (const auto& [name, count] : other.counts_) sum.add(name, count);
    return sum;
}

Goods Goods::operator-(const Goods& other) const {
    Goods rest = *this;
    for (const auto& [name, count] : other.counts_) rest.add(name, -count);
    return rest;
}

void Goods::add(const std::string& name, int count) {
    // A count that comes to 0 loses its entry, because the comparison of two Goods would tell a
    // stored 0 from a missing name.
    if ((counts_[name] += count) == 0) counts_.erase(name);
}

void Ledger::begin(std::vector<Goods> outcomes, const std::string& once) {
    if (taken_.contains(once)) throw std::runtime_error("he is offered " + once + " a second time");
    underWay_ = std::move(outcomes);
    once_ = once;
}

void Ledger::book(const Goods& outcome) {
    his_ = his_ + outcome;
    // This must come before begin(), which empties once_.
    if (!once_.empty()) taken_.insert(once_);
    begin({}, {});
}

void Ledger::compare(const Goods& held) {
    // The first call takes over what is held, so its surplus is empty.
    if (!std::exchange(isOpen_, true)) his_ = held;
    const Goods surplus = held - his_;
    const auto isExplainedBy = [&](const Goods& outcome) {
        const Goods rest = surplus - outcome;
        // After a night, whatever is left over in lives counts as explained; all else must match
        // exactly.
        return rest == (livesAreKnown_ ? Goods() : Goods{{"life", rest["life"]}, {endless, rest[endless]}});
    };
    if (!isExplainedBy({})) {
        // An outcome counts only as a whole: if 100 coins are gone but the item promised for them
        // is missing, the item remains as -1 and this throws.
        if (std::ranges::none_of(underWay_, isExplainedBy))
            throw std::runtime_error("his goods differ from the ledger by " + toJson(surplus.toValue()));
        // The surplus is booked, not the outcome, as it may also hold lives that changed
        // overnight.
        book(surplus);
    }
    // Lives that changed without a deed enter the account here.
    his_ = held;
    livesAreKnown_ = true;
    begin({}, {});
}

}  // namespace test
