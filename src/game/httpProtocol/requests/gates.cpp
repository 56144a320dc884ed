#include "game/httpProtocol/requests/gates.h"

#include <algorithm>

#include "game/httpProtocol/offline_proxy.h"

namespace game {

using platform::Value;
using Type = EpisodeUnlockType;

Value RequestEpisodeUnlock::prepareRequestData(std::string_view authKey, std::string_view unlockType) {
    constexpr std::string_view known[]{Type::UNLOCK_BY_FRIEND, Type::UNLOCK_BY_COINS, Type::UNLOCK_BY_TIME,
                                       Type::UNLOCK_BY_UNLOCK};
    const bool isKnown = std::ranges::find(known, unlockType) != std::end(known);
    return Value::object({{"key", authKey}, {"type", isKnown ? Value(unlockType) : Value(nullptr)}});
}

Value RequestEpisodeUnlock::packing(const Value& data) const {
    return Value::object({{"key", data["key"]}, {"type", data["type"]}});
}

Value RequestEpisodeUnlock::response(const Value& answer) {
    using Gate = SrvEpisodeUnlock;
    if (errorCodeOf(answer) == ServerErrorCode::NO_MONEY) return ServerErrorType::NO_MONEY;

    Value state = Value::object();
    if (answer.has("level")) {
        state.edit("progress").edit("world_progress").set("levelAlias", answer["level"]);
        // Not empty: the gate counts as there until the player has seen it open.
        state.edit(Gate::BLOCK).set(Gate::TIME_END, 0);
    }
    for (const std::string_view key : {Gate::TIME_END, Gate::ALIAS, Gate::HELPERS}) {
        if (answer[Gate::BLOCK].has(key)) state.edit(Gate::BLOCK).set(key, answer[Gate::BLOCK][key]);
    }
    if (requestData().text("type") == Type::UNLOCK_BY_UNLOCK) state.set(Gate::BLOCK, Value::object());
    if (answer.has("coins")) state.edit("playerData").set("coins", answer["coins"]);
    return state;
}

namespace {

/// The open level is the last one before a gate that the state still holds shut.
bool standsAtGate(const LocalState& state) {
    return !state.lockedEpisodeAlias.empty() &&
           state.getWorldEpisodeData(state.curentOpenLevelAlias).text("alias") == state.lockedEpisodeAlias;
}

}  // namespace

int RequestEpisodeUnlockOffline::price(const LocalState& state) {
    if (!standsAtGate(state)) return 0;
    const auto helpers = static_cast<int>(state.helpers.size());
    const bool reduced = helpers == 1 || helpers == 2;
    int sum = 0;
    for (const Value& option :
         state.getWorldEpisodeData(state.curentOpenLevelAlias)["locked"]["options"].items()) {
        const bool applies =
            reduced ? option.text("type") == "friend" && option["object"].integer("order") == helpers
                    : option.text("type") == "coins";
        if (applies) sum += std::max(option["object"].integer("cost"), 0);
    }
    return sum;
}

Value RequestEpisodeUnlockOffline::answer(const Value& data, OfflineProxy& state) {
    Value answer = Value::object();
    if (data.text("type") == Type::UNLOCK_BY_COINS) {
        if (!state.takeCoins(price(state))) return errorAnswer(ServerErrorCode::NO_MONEY);
        answer.set("coins", state.coins);
    }
    if (standsAtGate(state)) {
        state.passGate();
    } else {
        state.clearGate();
    }
    answer.set("level", state.curentOpenLevelAlias);
    answer.set(SrvEpisodeUnlock::BLOCK, Value::object());
    return answer;
}

}  // namespace game
