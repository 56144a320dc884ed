#include "game/httpProtocol/pushed_goods.h"

#include <algorithm>
#include <cmath>

#include "game/httpProtocol/saved_state.h"
#include "game/lookup.h"

namespace game {

using platform::Value;
using Goods = LocalState::Goods;
using Push = LocalState::Push;

namespace {

/// Reached only by a server that takes requests for hours and never answers.
constexpr std::size_t mostPushes = 50;

/// What one who has only begun has on every device.
Goods goodsOfABeginner(const LocalState& state, TimeStamp now) {
    LocalState beginner;
    beginner.cms = state.cms;
    beginner.begin(now);
    beginner.catchUp(now);
    return goodsOf(beginner);
}

/// Which push of this device the server took last; 0: none. Nothing when it does not say.
std::optional<TimeStamp> toldNumber(const Value& login, const LocalState& state) {
    const Value& numbers = login["pushes"];
    if (!numbers.isObject()) return {};
    TimeStamp number = 0;
    readField(numbers[state.deviceId], number);
    return number;
}

}  // namespace

Goods goodsOf(const LocalState& state) {
    const auto end = [](TimeStamp since, double seconds) { return since + std::llround(seconds * 1000); };
    return {.feather = state.feather,
            .fortunaSpins = state.fortunaSpins,
            .items = state.items,
            .lives = {state.lives, state.livesTimeStamp,
                      end(state.unlimitLivesTimeStamp, state.unlimitLivesCount)},
            .balloons = {state.balloons, state.balloonsTimeStamp,
                         end(state.unlimitBalloonsTimeStamp, state.unlimitBalloonsCount)},
            .repairs = state.metaQuests,
            .gate = {state.lockedEpisodeAlias, end(state.unlockEpisodeTimeStamp, state.unlockEpisodeTimeCont),
                     state.helpers},
            .lang = state.lang};
}

TimeStamp notePush(LocalState& state, TimeStamp now) {
    const Push last = state.pushes.empty() ? Push() : state.pushes.back();
    const Goods goods = goodsOf(state);
    if (last.number > 0 && last.goods == goods) return last.number;

    const TimeStamp number = std::max(now, last.number + 1);
    state.pushes.push_back({number, goods});
    if (state.pushes.size() > mostPushes) state.pushes.erase(state.pushes.begin() + 1);
    return number;
}

void confirmPush(LocalState& state, TimeStamp number) {
    const auto taken = std::ranges::find(state.pushes, number, &Push::number);
    if (taken != state.pushes.end()) state.pushes.erase(state.pushes.begin(), taken);
}

void forgetPush(LocalState& state, TimeStamp number) {
    std::erase_if(state.pushes, [&](const Push& push) { return push.number == number; });
}

bool hasForgotten(const Value& login, const LocalState& state) {
    const std::optional<TimeStamp> number = toldNumber(login, state);
    return number && !state.pushes.empty() && *number < state.pushes.front().number && login.has("level");
}

std::optional<Goods> heardGoods(const Value& login, const LocalState& state, TimeStamp now) {
    const std::vector<Push>& pushes = state.pushes;
    const std::optional<TimeStamp> number = toldNumber(login, state);
    if (!number && login["level"] == "level_1") return {};  // an account that is new there
    if (pushes.empty()) {
        // One who was connected before the game kept this list has pushed, nobody knows what.
        if (state.isFBRewardRecived) return {};
        return goodsOfABeginner(state, now);
    }
    if (!number) {
        if (pushes.size() > 1) return {};
        return pushes.front().goods;
    }
    // A later one than any that is known here: this state is an older copy of the one that has pushed.
    if (*number > pushes.back().number) return goodsOf(state);
    if (hasForgotten(login, state)) return pushes.front().goods;
    const Push* const taken = findBy(pushes, &Push::number, *number);
    return taken ? std::optional(taken->goods) : std::nullopt;
}

void settlePushes(LocalState& state, const Value& login, const Goods& servers) {
    state.pushes = {{toldNumber(login, state).value_or(0), servers}};
}

}  // namespace game
