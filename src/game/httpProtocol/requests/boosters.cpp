/*
 * Turns a used booster into a change of the client's stock, and answers the same request from the
 * local items. An answer without a "count", as the offline rule gives for an item that is not
 * held, changes nothing.
 */
#include "game/httpProtocol/requests/boosters.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/lookup.h"

namespace game {

using platform::Value;

Value RequestUse::response(const Value& answer) {
    Value state = Value::object();
    // The alias that was sent comes first; the answer's "used_item" only stands in for it.
    const std::string alias = requestData().text("alias", answer.text("used_item"));
    if (alias.empty() || !answer.has("count")) return state;
    state.edit("boosters")
        .set(alias, Value::object({{"alias", alias}, {"count", answer["count"]}, {"active", true}}));
    return state;
}

Value RequestUseOffline::answer(const Value& data, OfflineProxy& state) {
    const std::string alias = data.text("alias");
    const LocalState::Item* const held = findBy(state.items, &LocalState::Item::alias, alias);
    if (!held) return Value::object();
    state.delOneItem(alias);
    return Value::object({{"used_item", alias}, {"count", held->count}});
}

}  // namespace game
