/*
 * Checks when the game's notifications are due and what they say. The rule for the night is tested
 * on its own through calculateTime; the rest sends a player to the background and reads the plan
 * back from device.json. Times are counted from two o'clock on a clock that the test sets.
 */
#include <doctest/doctest.h>

#include <ctime>

#include "game/notifications/planing_notif_command.h"
#include "support/player.h"

using namespace game;
using platform::Value;

namespace {

constexpr int hour = 60 * 60, day = 24 * hour;

/// By the local clock.
std::int64_t dateAt(int hours, int minutes) {
    // The -1 leaves it to mktime whether summer time applies. The result turns from seconds into
    // milliseconds, as the game's clock expects.
    std::tm local{};
    local.tm_year = 126, local.tm_mon = 0, local.tm_mday = 13;
    local.tm_hour = hours, local.tm_min = minutes, local.tm_isdst = -1;
    return std::int64_t{std::mktime(&local)} * 1000;
}

Value planned(Player& player) {
    return platform::parseJson(player.outside.file("device.json"))["notifications"];
}

}  // namespace

TEST_CASE("no notification fires at night") {
    // Delays pass unchanged from 10:00 to 19:59. Otherwise whole hours are added until the hour is
    // at least ten: 23:10 plus 11 gives 10:10, and 9:59 plus 1 gives 10:59.
    const struct {
        int hours, minutes, addedHours;
    } cases[] = {{10, 0, 0}, {19, 59, 0}, {20, 0, 14}, {23, 10, 11}, {0, 0, 10}, {9, 59, 1}};
    for (const auto& at : cases) {
        CAPTURE(at.hours);
        CHECK(PlaningNotifCommand::calculateTime(day, dateAt(at.hours, at.minutes)) ==
              day + at.addedHours * hour);
    }
}

TEST_CASE("each time in the background plans the notifications anew, and a start cancels them") {
    Player player({.lives = 2, .also = [](LocalState& state) {
                       platform::Clock::setEpochMs(dateAt(14, 0));
                       state.livesTimeStamp = dateAt(14, 0);
                   }});
    player.idle(1200);
    player.background(1);
    const auto secondsAfterTwo = [&](const char* id) {
        return planned(player)[id].number("at") - static_cast<double>(dateAt(14, 0) / 1000);
    };
    CHECK(planned(player).size() == 4);
    // Three of five lives are missing at 1800 seconds each, counted from livesTimeStamp and not
    // from the moment of leaving. The weekly one does count from leaving, hence the extra 1200.
    CHECK(std::abs(secondsAfterTwo("8000") - 3 * 1800) <= 2);
    CHECK(std::abs(secondsAfterTwo("7000") - 7 * day - 1200) <= 30);
    const auto says = [&](const char* id, const std::string& words) {
        CHECK(planned(player)[id].text("title") + " / " + planned(player)[id].text("message") == words);
    };
    says("1000", "The garden misses you / The flowers ask where you are.");
    says("3000", "The raven is laughing / Come and show him!");
    says("7000", "A whole week! / The chicks have learnt to hop. Have a look!");
    says("8000", "All lives are back / Five tries are waiting.");

    player.idle(2 * hour);
    player.state().lockedEpisodeAlias = "episode_2";
    player.state().unlockEpisodeTimeCont = hour;
    player.state().unlockEpisodeTimeStamp = platform::Clock::epochMs();
    player.background(1);
    // By now 1200 + 7200 seconds have passed, more than the 5400 that the lives needed, so that
    // notification is not planned again.
    CHECK_FALSE(planned(player).has("8000"));
    CHECK(std::abs(secondsAfterTwo("9000") - 3 * hour - 1200) <= 30);
    says("9000", "The gate is open / New levels behind it!");

    player.restart();
    CHECK(planned(player).size() == 0);
}
