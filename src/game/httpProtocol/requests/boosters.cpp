#include "game/httpProtocol/requests/boosters.h"

#include <algorithm>

#include "game/httpProtocol/offline_proxy.h"

namespace game {

using platform::Value;

Value RequestUse::packing(const Value& data) const {
    return Value::object({{"key", sessionKey()}, {"alias", data["alias"]}});
}

Value RequestUse::response(const Value& answer) {
    Value state = Value::object();
    const std::string alias = requestData().text("alias", answer.text("used_item"));
    if (alias.empty() || !answer.has("count")) return state;
    state.edit("boosters")
        .set(alias, Value::object({{"alias", alias}, {"count", answer["count"]}, {"active", true}}));
    return state;
}

Value RequestUseOffline::answer(const Value& data, OfflineProxy& state) {
    const std::string alias = data.text("alias");
    const auto held = std::ranges::find(state.items, alias, &LocalState::Item::alias);
    if (held == state.items.end()) return Value::object();
    state.delOneItem(alias);
    return Value::object({{"used_item", alias}, {"count", held->count}});
}

}  // namespace game
