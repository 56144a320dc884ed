// The state keeps its timers as a stamp and a count, never as running clocks: these rules are all that time
// does to it, whether the game ran, slept or was closed meanwhile.

#include <algorithm>
#include <limits>

#include "game/httpProtocol/local_state.h"

namespace game {

using platform::Value;

namespace {

constexpr int fullStock = LocalState::LIVE_MAX_COUNT;
constexpr int period = LocalState::LIVE_RESTORE_TIME;
static_assert(fullStock == LocalState::BALLOONS_MAX_COUNT && period == LocalState::BALLOONS_RESTORE_TIME);

/// Whole seconds; negative when the device's clock was set back.
int elapsed(TimeStamp since, TimeStamp date) {
    constexpr std::int64_t most = std::numeric_limits<int>::max();
    return static_cast<int>(std::clamp((date - since) / 1000, -most, most));
}

/// Lets a count run down, and answers whether it has ended. The stamp moves by the whole seconds that were
/// taken, so that asking often neither gains nor loses time.
bool runDown(double& count, TimeStamp& stamp, TimeStamp date) {
    const int seconds = elapsed(stamp, date);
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
    if (record.timeStamp > now) return record;
    const auto seconds = [&](int index) {
        return entries.at(static_cast<std::size_t>(index)).integer("seconds");
    };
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
    return {lives,
            livesTimeStamp,
            livesRestoreTime,
            unlimitLivesCount,
            unlimitLivesTimeStamp,
            flagInGameActiveEarth};
}

LocalState::Stock LocalState::moon() {
    return {balloons,
            balloonsTimeStamp,
            balloonsRestoreTime,
            unlimitBalloonsCount,
            unlimitBalloonsTimeStamp,
            flagInGameActiveMoon};
}

void LocalState::Stock::validate(TimeStamp date) const {
    if (timeStamp > 0) {
        const int seconds = elapsed(timeStamp, date);
        const int periods = std::max(seconds / period, 0);
        count = std::max(count, std::min(count + periods, fullStock));
        timeStamp += TimeStamp{periods} * period * 1000;
        restoreTime = period - seconds % period;
        if (count >= fullStock) {
            timeStamp = 0;
            restoreTime = 0;
        }
    }
    validateUnlimited(date);
}

void LocalState::Stock::validateUnlimited(TimeStamp date) const {
    if (unlimitedTimeStamp > 0) runDown(unlimited, unlimitedTimeStamp, date);
}

void LocalState::Stock::charge(TimeStamp date) const {
    validate(date);
    if (unlimited > 0 || count <= 0) return;
    --count;
    if (timeStamp <= 0) timeStamp = date;
    validate(date);
}

void LocalState::validateDiscont(TimeStamp date) {
    if (discontTimeStamp <= 0) return;
    discontTimeCount = static_cast<double>(std::max<TimeStamp>(discontTimeStamp - date, 0)) / 1000;
    if (discontTimeStamp <= date) discontTimeStamp = 0;
}

void LocalState::validateEpisodeUnlock(TimeStamp date) {
    if (unlockEpisodeTimeStamp > 0 && runDown(unlockEpisodeTimeCont, unlockEpisodeTimeStamp, date))
        passGate();
}

void LocalState::validateReroll(TimeStamp date) {
    constexpr double lastSeconds = 3;  // the tasks' own countdown is to end a wait, with all that follows
    const int seconds = elapsed(questsTimeStamp, date);
    if (reroll > 0) reroll = std::max(reroll - seconds, 0.0);
    for (std::size_t i = 0; i < dailyQuestsArray.size(); ++i) {
        for (const char* wait : {"cooldown", "timeout"}) {
            const double before = dailyQuestsArray.at(i).number(wait);
            const double left = before - seconds;
            if (before > 0) dailyQuestsArray.edit(i).set(wait, left < 2 ? lastSeconds : left);
        }
    }
}

void LocalState::validateEvents(TimeStamp date) {
    if (eventTimeStamp > 0) runDown(eventTimeEndCount, eventTimeStamp, date);
}

void LocalState::validateRotations(TimeStamp date) {
    const Value& rules = cms["offers_rotations"];
    if (!rules.flag("is_enabled")) return;
    const std::int64_t now = date / 1000;
    std::vector<Rotation> records;
    activeRotations.clear();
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
        activeRotations.push_back({elapsed(now * 1000, record.timeStamp * 1000),
                                   entries.at(static_cast<std::size_t>(record.index)).text("alias")});
        records.push_back(std::move(record));
    }
    rotationsVo = std::move(records);
}

void LocalState::validateAdv(TimeStamp date) {
    if (lastOnlineTimeStamp <= 0) return;
    const int seconds = std::max(elapsed(std::exchange(lastOnlineTimeStamp, 0), date), 0);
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
