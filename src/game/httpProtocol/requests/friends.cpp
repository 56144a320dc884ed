/*
 * Builds the requests about friends and turns their answers into client state. The leader board
 * comes as a list of players with their results and leaves as two indexes, one by player and one
 * by level. The prize of the viral quest is read as rewards, or paid from the configuration by the
 * offline rule.
 */
#include "game/httpProtocol/requests/friends.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/rewards.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Value;

Value RequestInvite::prepareRequestData(std::string_view id, const std::vector<std::string>& users) {
    return Value::object({{"id", id}, {"users", toValue(users)}});
}

Value RequestEpisodeLeaderBoard::prepareRequestData(std::string_view episodeAlias, int stars) {
    return Value::object({{"alias", episodeAlias}, {"stars", stars}});
}

Value RequestEpisodeLeaderBoard::response(const Value& answer) {
    // Both indexes grow in one pass. If player 7 has 300 points on level "12", `friends` gets "7"
    // with {"levelAlias": "12", "levelScore": 300}, and `idsByLevel` gets "7" in the list under
    // "12".
    Value friends = Value::object();
    Value idsByLevel = Value::object();
    for (const Value& one : answer["leaderboard"].items()) {
        if (!one["id"].isSet()) continue;
        // Ids serve as object keys here, so they are turned into text whatever type they came in.
        const std::string id = tarvex::toText(one["id"]);
        Value progress = Value::list();
        for (const Value& result : one["results"].items()) {
            const std::string level = result.text("alias");
            idsByLevel.edit(level).push(id);
            progress.push(Value::object({{"levelAlias", level}, {"levelScore", result.integer("score")}}));
        }
        // A player without results appears in neither index.
        if (progress.size() > 0) friends.set(id, Value::object({{"progress", progress}}));
    }
    Value state =
        Value::object({{"progress", Value::object({{"friends", idsByLevel}})}, {"friends", friends}});
    if (answer.has("bonus_lv")) state.set("bonus_lv", answer["bonus_lv"]);
    return state;
}

Value RequestViralQuestDone::response(const Value& answer) { return SrvReward::readRewards(answer); }

Value RequestViralQuestDoneOffline::answer(const Value&, OfflineProxy& state) {
    Value paid = Value::object();
    state.payPrize(state.cms["game_config"]["viral_quest"], paid);
    return paid;
}

Value RequestViralPostDone::response(const Value& answer) {
    if (!answer.has("posted")) return Value::object();
    return Value::object({{"viralq", Value::object({{"posted", answer["posted"]}})}});
}

}  // namespace game
