#include <algorithm>

#include "platform/services/practice/practice_store.h"
#include "server/feature.h"

namespace practice {

namespace {

bool isOnSale(const Call& call, const std::string& item) {
    return std::ranges::any_of(call.rules()["bank_mobile"]["entries"].items(),
                               [&](const Value& entry) { return entry.text("storeId") == item; });
}

/// Each order is taken once. The token comes first: "already received" makes the game credit it.
Value paymentMobile(Call& call) {
    const platform::PurchaseRecord sold{call.body.text("store_id"), call.body.text("order_id"),
                                        call.body.text("token")};
    if (!isOnSale(call, sold.itemId) ||
        sold.purchaseToken != platform::PracticeStore::tokenOf(sold.itemId, sold.orderId))
        return refusal(Error::noTemplate);
    if (call.kept()["orders"].has(sold.identity())) return refusal(Error::alreadyReceived);
    call.kept().edit("orders").set(sold.identity(), sold.itemId);
    return Value::object();
}

/// The game knows the goods of a page's payment, and there is never anything else.
Value myStatus(Call&) { return Value::object(); }

struct Turn {
    std::string offer;
    std::int64_t begin = 0, end = 0;
};

/// The offers of a rotation have followed each other since 1970.
Turn turnAt(const Value& rotation, std::int64_t now) {
    const auto lengthOf = [](const Value& entry) { return std::max(entry.integer("seconds"), 1); };
    std::int64_t round = 0;
    for (const Value& entry : rotation.items()) round += lengthOf(entry);
    Turn turn{.offer = {}, .end = now - now % round};
    for (const Value& entry : rotation.items()) {
        turn = {entry.text("alias"), turn.end, turn.end + lengthOf(entry)};
        if (now < turn.end) break;
    }
    if (turn.offer.starts_with("zq_")) turn.offer.erase(0, 3);
    return turn;
}

/// Needs no memory: the game brings along when it has last bought an offer, and that turn is then over for
/// it.
Value smartOffersInfo(Call& call) {
    constexpr std::int64_t day = 86400;
    const Value& rules = call.rules()["offers_rotations"];
    const double spent = call.body.number("payments");
    Value pool = call.body["logic"]["Pool"];
    const double boughtAt = pool.flag("isFail", true) ? -1 : pool.number("lifetime");

    Value rotations = Value::list();
    std::int64_t askAgain = call.now + day;
    for (const Value& group : rules["offers"].items()) {
        if (!rules.flag("is_enabled") || group["rotation"].items().empty()) continue;
        if (spent < group.number("group_min") || spent >= group.number("group_max")) continue;
        const Turn turn = turnAt(group["rotation"], call.now);
        const bool bought = boughtAt >= static_cast<double>(turn.begin);
        askAgain = rotations.size() == 0 ? turn.end : std::min(askAgain, turn.end);
        rotations.push(Value::object({{"offer", turn.offer}, {"seconds", bought ? 0 : turn.end - call.now}}));
    }
    pool.set("cooldown", askAgain);
    return Value::object({{"rotations", rotations}, {"logic", Value::object({{"Pool", pool}})}});
}

}  // namespace

/// Checks what the practice store has sold, and lets the offers take turns.
Feature shop() {
    constexpr auto text = Value::Kind::text;
    return {.name = "shop",
            .requests = {
                {"paymentMobile", paymentMobile, {{"store_id", text}, {"order_id", text}, {"token", text}}},
                {"myStatus", myStatus},
                {"smartOffersInfo", smartOffersInfo}}};
}

}  // namespace practice
