// The state keeps its timers as a stamp and a count, never as running clocks: these rules are all that time
// does to it, whether the game ran, slept or was closed meanwhile.

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "game/httpProtocol/event_state.h"
#include "game/lookup.h"
#include "game/tutorial_steps.h"

namespace game {

using platform::Value;

namespace {

constexpr int fullStock = LocalState::LIVE_MAX_COUNT;
constexpr int period = LocalState::LIVE_RESTORE_TIME;
static_assert(fullStock == LocalState::BALLOONS_MAX_COUNT && period == LocalState::BALLOONS_RESTORE_TIME);

/// A stamp in the future counts as now, and so does none.
TimeStamp mended(TimeStamp stamp, TimeStamp now) { return stamp > 0 && stamp <= now ? stamp : now; }

/// Whole seconds.
int elapsed(TimeStamp since, TimeStamp now) {
    constexpr std::int64_t most = std::numeric_limits<int>::max();
    return static_cast<int>(std::min((now - mended(since, now)) / 1000, most));
}

/// Lets a count run down, and answers whether it has ended. The stamp moves by the whole seconds that were
/// taken, so that asking often neither gains nor loses time.
bool runDown(double& count, TimeStamp& stamp, TimeStamp now) {
    stamp = mended(stamp, now);
    const int seconds = elapsed(stamp, now);
    if (seconds >= count) {
        count = 0;
        stamp = 0;
        return true;
    }
    count -= seconds;
    stamp += TimeStamp{seconds} * 1000;
    return false;
}

bool canRotate(const Value& entries) {
    return entries.isList() && entries.size() >= 2 &&
           std::ranges::all_of(entries.items(), [](const Value& one) { return one.integer("seconds") > 0; });
}

/// Where a rotation stands now. Its first entry is shown only once.
LocalState::Rotation rotated(LocalState::Rotation record, const Value& entries, std::int64_t now) {
    const auto seconds = [&](int index) {
        return entries.at(static_cast<std::size_t>(index)).integer("seconds");
    };
    record.timeStamp = std::min(record.timeStamp, now + seconds(record.index));
    if (record.timeStamp > now) return record;
    const int count = static_cast<int>(entries.size());
    std::int64_t round = 0;
    for (int index = 1; index < count; ++index) round += seconds(index);
    for (std::int64_t overdue = (now - record.timeStamp) % round; overdue >= 0;
         overdue -= seconds(record.index)) {
        record.index = record.index + 1 < count ? record.index + 1 : 1;
    }
    record.timeStamp = now + seconds(record.index);
    return record;
}

}  // namespace

LocalState::Stock LocalState::earth() {
    return {lives, livesTimeStamp, unlimitLivesCount, unlimitLivesTimeStamp, flagInGameActiveEarth};
}

LocalState::Stock LocalState::moon() {
    return {balloons, balloonsTimeStamp, unlimitBalloonsCount, unlimitBalloonsTimeStamp,
            flagInGameActiveMoon};
}

void LocalState::GrowingSet::catchUp(TimeStamp now) {
    if (count < fullStock) {
        since = mended(since, now);
        const int periods = elapsed(since, now) / period;
        since += TimeStamp{periods} * period * 1000;
        count = std::min(count + periods, fullStock);
    }
    if (count >= fullStock) since = 0;
}

void LocalState::GrowingSet::growIn(int seconds, TimeStamp now) {
    since = now - TimeStamp{period - std::clamp(seconds, 1, period)} * 1000;
}

void LocalState::Stock::catchUp(TimeStamp now) {
    const bool endsNow = unlimited > 0 && runDown(unlimited, unlimitedTimeStamp, now);
    GrowingSet set{endsNow && count < fullStock ? count + 1 : count, timeStamp};
    set.catchUp(now);
    put(set);
}

int LocalState::Stock::restoreTime(TimeStamp now) const {
    return count < fullStock ? period - elapsed(timeStamp, now) % period : 0;
}

int LocalState::Stock::unlimitedTime(TimeStamp now) const {
    return static_cast<int>(std::max(std::ceil(unlimited) - elapsed(unlimitedTimeStamp, now), 0.0));
}

void LocalState::Stock::charge(TimeStamp now) {
    catchUp(now);
    if (unlimited <= 0 && count > 0) --count;
    catchUp(now);
}

void LocalState::catchUp(TimeStamp now) {
    earth().catchUp(now);
    moon().catchUp(now);
    // What the pushes have told grows on like his own, also while his clock is wrong: so the two differ by
    // what he has gained and lost alone.
    for (Push& push : pushes) {
        push.goods.lives.catchUp(now);
        push.goods.balloons.catchUp(now);
    }
    catchUpDiscount(now);
    const bool gateWaits = unlockEpisodeTimeCont > 0 || unlockEpisodeTimeStamp > 0;
    if (gateWaits && runDown(unlockEpisodeTimeCont, unlockEpisodeTimeStamp, now)) passGate();
    event().catchUp(now);
}

void LocalState::payForLeftLevel(TimeStamp then) {
    for (Stock stock : {moon(), earth()}) {
        // The first level waits behind the terms: who has not accepted them has played none.
        if (std::exchange(stock.inLevel, false) && privacyConsentShowed) stock.charge(then);
    }
}

void EventState::catchUp(TimeStamp now) {
    if (state_.eventEnable && state_.eventTimeStamp > 0)
        runDown(state_.eventTimeEndCount, state_.eventTimeStamp, now);
}

int EventState::seconds(TimeStamp now) const {
    return static_cast<int>(
        std::max(std::ceil(state_.eventTimeEndCount) - elapsed(state_.eventTimeStamp, now), 0.0));
}

void LocalState::catchUpDiscount(TimeStamp now) {
    if (discontTimeStamp <= 0) return;
    discontTimeCount = static_cast<double>(std::max<TimeStamp>(discontTimeStamp - now, 0)) / 1000;
    if (discontTimeStamp <= now) discontTimeStamp = 0;
}

void LocalState::countTasksAway(TimeStamp now) {
    constexpr double lastSeconds = 3;  // the tasks' own countdown is to end a wait, with all that follows
    const int seconds = elapsed(questsTimeStamp, now);
    if (reroll > 0) reroll = std::max(reroll - seconds, 0.0);
    // The time of the first ones begins when the player has been shown them.
    if (!contains(tutorials, TutorialStep::BTN_QUEST)) return;
    for (std::size_t i = 0; i < dailyQuestsArray.size(); ++i) {
        for (const char* wait : {"cooldown", "timeout"}) {
            const double before = dailyQuestsArray.at(i).number(wait);
            const double left = before - seconds;
            if (before > 0) dailyQuestsArray.edit(i).set(wait, left < 2 ? lastSeconds : left);
        }
    }
}

void LocalState::turnOffers(TimeStamp time) {
    const Value& rules = cms["offers_rotations"];
    if (!rules.flag("is_enabled")) return;
    const std::int64_t now = time / 1000;
    std::vector<Rotation> records;
    activeRotations = Value::list();
    for (const Value& rule : rules["offers"].items()) {
        const Value& entries = rule["rotation"];
        const bool his =
            rule.number("group_min") <= userPaymentGroup && userPaymentGroup < rule.number("group_max");
        if (!his || !canRotate(entries)) continue;

        Rotation record{rule.text("alias"), 0, now + entries.at(0).integer("seconds")};
        const auto former = std::ranges::find(rotationsVo, record.alias, &Rotation::alias);
        if (former != rotationsVo.end() && static_cast<std::size_t>(former->index) < entries.size()) {
            record = rotated(*former, entries, now);
        }
        activeRotations.push(
            Value::object({{"seconds", record.timeStamp - now},
                           {"offer", entries.at(static_cast<std::size_t>(record.index))["alias"]}}));
        records.push_back(std::move(record));
    }
    rotationsVo = std::move(records);
}

void LocalState::countVideosAway(TimeStamp now) {
    if (lastOnlineTimeStamp <= 0) return;
    const int seconds = elapsed(std::exchange(lastOnlineTimeStamp, 0), now);
    for (VideoViews& views : advOfflineArray) {
        const Value& rule = placement(views.alias);
        if (!views.isReloading || !rule.isSet()) continue;
        if (views.ticker <= seconds) {
            views = {.alias = views.alias, .countUse = rule.integer("count")};
        } else {
            views.ticker -= seconds;
        }
    }
}

}  // namespace game
