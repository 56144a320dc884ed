/*
 * Carries parts of a server answer into the client state, mostly through pick, which takes the
 * keys that are present and can rename them. The translators of coins, lives, balloons and open
 * levels write into the state they are given, while translateGate and readGains return a value for
 * the caller to place.
 */
#include "game/httpProtocol/translation.h"

#include "game/httpProtocol/rewards.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/words.h"

namespace game {

using platform::Value;

Value pick(const Value& source, std::initializer_list<Renaming> keys, Value into) {
    for (const auto& [from, to] : keys) {
        if (source.has(from)) into.set(to, source[from]);
    }
    return into;
}

void translateCoins(const Value& answer, Value& state) {
    if (answer.has("coins")) state.edit("playerData").set("coins", answer["coins"]);
}

void translateLives(const Value& answer, Value& state) {
    // The block is replaced as a whole, not merged. A "life_time" that comes without "lives" is
    // left out.
    if (answer.has("lives")) state.set("lives", pick(answer, {"lives", "life_time"}));
}

void translateBalloons(const Value& answer, Value& state) {
    const Value& moon = answer["moon"];
    if (moon.has("lives"))
        state.set("balloons", pick(moon, {{"lives", "balloons_count"}, {"life_time", "balloons_time"}}));
    // Has to follow the line above: that one replaces the whole "balloons" block and would drop a
    // "balloons_unlimit_time" written before it.
    if (moon.has("unlim")) state.edit("balloons").set("balloons_unlimit_time", moon["unlim"]);
}

Value translateGate(const Value& gate) { return pick(gate, {"time_end", "alias", "helpers"}); }

void translateOpenLevel(const Value& alias, Value& state) {
    if (!alias.isAbsent()) state.edit("progress").edit("world_progress").set("levelAlias", alias);
}

void translateOpenMoonLevel(const Value& alias, Value& state) {
    if (!alias.isAbsent()) state.edit("progress").edit("moon_progress").set("levelAlias", alias);
}

std::vector<std::string> readIds(const Value& ids) {
    if (!ids.isList()) return tarvex::split(ids.asText(), ',');
    std::vector<std::string> list;
    for (const Value& id : ids.items()) list.push_back(tarvex::toText(id));
    return list;
}

Value readGains(const Value& answer) {
    Value state = SrvReward::readRewards(answer);
    if (answer.has("shutdown")) state.set("shutdown_time", answer["shutdown"]);
    return state;
}

}  // namespace game
