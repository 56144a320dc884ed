/*
 * Keeps the seconds left together with the moment up to which they are counted, so that a tick can
 * tell a usual step from a long gap.
 */
#include "game/dataBase/countdown.h"

#include <algorithm>

#include "platform/core/clock.h"
#include "platform/core/date.h"

namespace game {

using platform::figures;

void Countdown::set(int seconds) {
    seconds_ = std::max(seconds, 0);
    countedUntilMs_ = platform::Clock::epochMs();
}

void Countdown::tick() {
    const std::int64_t now = platform::Clock::epochMs();
    // At least 1: a tick after 990 ms takes one second, a tick after 5300 ms takes 5.
    const std::int64_t passed = std::max<std::int64_t>((now - countedUntilMs_) / 1000, 1);
    seconds_ -= static_cast<int>(std::min<std::int64_t>(passed, seconds_));
    countedUntilMs_ = std::min(countedUntilMs_ + passed * 1000, now + 1000);  // the clock may be set back
}

std::int64_t epochSeconds() { return platform::Clock::epochMs() / 1000; }

std::string dialText(int seconds) {
    const platform::TimeParts left(std::max(seconds, 0));
    return figures(left.allHours()) + ':' + figures(left.minutes) + ':' + figures(left.seconds);
}

}  // namespace game
