// Everything that the player sees run out.

#include <doctest/doctest.h>

#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/discount/discount.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/views/windows/discount/discount_window.h"
#include "support/player.h"

using namespace game;
using platform::Clock;
using platform::parseJson;

namespace {

constexpr int hour = 60 * 60, day = 24 * hour;

// Can be null for a character without a task. The dial for the chicks' rest reads that as 0, while
// the dial for the father's task counts on finding one.
DQTaskVO* taskOf(Player& player, std::string_view character) {
    return player.proxy<DailyQuestsProxy>().getActualTaskByCharacter(character);
}

// The place of a dial in dials[] fixes its end through endOf(), so startAll() has to start it
// under the same index. A new dial in the middle moves the ends of those after it.
struct Dial {
    const char* name;
    int (*left)(Player&);
};

/// They run out one after the other, in this order.
constexpr Dial dials[]{
    {"endless lives", [](Player& player) { return player.proxy<HeartsProxy>().unLimitTime(); }},
    {"endless balloons", [](Player& player) { return player.proxy<BalloonsProxy>().unLimitTime(); }},
    {"the discount", [](Player& player) { return player.proxy<DiscountProxy>().activeTime(); }},
    {"the event", [](Player& player) { return player.proxy<EventsDataProxy>().activeTime(); }},
    {"a task's time", [](Player& player) { return taskOf(player, "father")->timer.seconds(); }},
    {"a task's rest",
     [](Player& player) {
         const DQTaskVO* task = taskOf(player, "chicks");
         return task ? task->cooldown.seconds() : 0;
     }},
    {"the next exchange", [](Player& player) { return player.proxy<DailyQuestsProxy>().reroll(); }},
    {"the next videos",
     [](Player& player) {
         const auto& videos = *player.state().getAdbEventByAlias("fortune");
         // A positive countUse means that the wait is over, whatever the ticker says. Until then
         // the dial reads at least 10.
         return videos.countUse > 0 ? 0 : std::max(videos.ticker, 10);
     }},
};
constexpr int first = hour, between = 60;
// Seconds after the start: dial 0 ends at 3600, dial 3 at 3600 + 3 * 60 = 3780 and dial 7 at 4020.
constexpr int endOf(std::size_t dial) { return first + static_cast<int>(dial) * between; }

void startAll(LocalState& state) {
    // Lives, balloons and the event are kept as a length in seconds beside the millisecond at
    // which it began.
    state.unlimitLivesCount = endOf(0), state.unlimitLivesTimeStamp = Player::firstDate;
    state.unlimitBalloonsCount = endOf(1), state.unlimitBalloonsTimeStamp = Player::firstDate;
    // The discount is kept as the moment of its end, in milliseconds, so its 3720 seconds are
    // multiplied by 1000 and added to the start.
    state.discontTimeStamp = Player::firstDate + endOf(2) * 1000;
    state.eventEnable = true;
    state.offlineEventData = parseJson(R"({"type": "flowers", "cha": "father", "score": 0})");
    state.eventTimeEndCount = endOf(3), state.eventTimeStamp = Player::firstDate;
    // The mother's task has reached its cond_op of 2 already, and its timeout of 3600 passes
    // during the test: it is there to show that a completed task outlasts its time.
    state.dailyQuestsArray = parseJson(R"([
        {"id": 1, "cha": "father", "cond": "ricochet", "cond_op": 300, "reward": [{"type": "coins", "count": 1}]},
        {"id": 2, "cha": "chicks", "cond": "none", "aliasSaved": "ricochet"},
        {"id": 3, "cha": "mother", "cond": "ricochet", "cond_op": 2, "progress": 2, "timeout": 3600,
         "reward": [{"type": "coins", "count": 1}]}])");
    // The computed ends cannot stand in the raw text, so they are set after parsing. Indexes 0 and
    // 1 are the father's and the chicks' tasks.
    state.dailyQuestsArray.edit(0).set("timeout", endOf(4));
    state.dailyQuestsArray.edit(1).set("cooldown", endOf(5));
    state.reroll = endOf(6);
    state.advOfflineArray = {{"fortune", 0, endOf(7), true}};
}

/// How an hour may pass.
struct Way {
    const char* name;
    void (*pass)(Player&, int seconds);
    // Seconds by which one call of pass() turns the clock back. The test adds them up to know how
    // much time has really passed.
    std::int64_t setBack = 0;
};
const Way ways[]{
    {"running", [](Player& player, int seconds) { player.idle(seconds); }},
    {"asleep", [](Player& player, int seconds) { player.sleep(seconds); }},
    {"in the background", [](Player& player, int seconds) { player.background(seconds); }},
    {"closed", [](Player& player, int seconds) { player.restart(seconds); }},
    {"running after the clock was set back",
     [](Player& player, int seconds) { player.sleep(-day), player.idle(seconds); }, day},
};

}  // namespace

TEST_CASE("each dial runs out at its time, and no other with it, however the time passes") {
    for (const Way& way : ways) {
        CAPTURE(way.name);
        Player player({.level = 24, .also = startAll});
        std::int64_t setBack = 0;
        // Seconds that the player has lived through since the start. A clock that was set back a
        // day reads 86400 too few, and setBack makes up for them.
        const auto now = [&] {
            return static_cast<int>((Clock::epochMs() - Player::firstDate) / 1000 + setBack);
        };
        // One round more than there are dials: in round 0 none has run out yet, in round 8 all
        // eight have.
        for (std::size_t ended = 0; ended <= std::size(dials); ++ended) {
            // Stops halfway between two ends: first at 3600 - 30 = 3570 seconds, then 60 seconds
            // later in each round, so that exactly `ended` dials are over.
            way.pass(player, endOf(ended) - between / 2 - now());
            setBack += way.setBack;
            for (std::size_t i = 0; i < std::size(dials); ++i) {
                CAPTURE(dials[i].name);
                CAPTURE(now());
                // The 20 seconds of tolerance allow for time that the game itself takes. They stay
                // below the 30 seconds to the nearest end, so a dial that stops together with its
                // neighbour is still caught.
                CHECK(std::abs(dials[i].left(player) - std::max(endOf(i) - now(), 0)) <= between / 3);
            }
        }
        // With the wish to show the window set, a refusal can no longer come from that flag being
        // off.
        player.proxy<DiscountProxy>().needToShow = true;
        CHECK_FALSE(DiscountWindowMediator::openIfDue());  // it is over
        CHECK(taskOf(player, "mother")->isCompleted());    // what is done waits for the player
        CHECK_FALSE(taskOf(player, "mother")->needToChange);
    }
}

TEST_CASE("tasks and events begin with the same level") {
    for (const int level : {12, 13}) {
        CAPTURE(level);
        Player player({.level = level});
        CHECK(player.proxy<DailyQuestsProxy>().isActive() == (level == 13));
        CHECK(player.proxy<EventsDataProxy>().isUnlocked() == (level == 13));
    }
}

TEST_CASE("a countdown takes a second a tick, and makes up for the ticks that a sleep has cost") {
    struct Tick {
        int seconds;  // by the clock, since the last one
        int left;
    };
    Clock::setEpochMs(Player::firstDate);
    Countdown countdown;
    countdown.set(1000);
    int tick = 0;
    // Each figure is the lower of two: one less than before, or the starting figure less the
    // clock's seconds. The third tick takes one though the clock stands still; the fourth finds 4
    // seconds gone and gives 1000 - 4 = 996. When the clock jumps back, the reckoning begins anew
    // from 966, so 31 seconds later 935 are left. It stops at 0.
    for (const Tick& it : {Tick{1, 999},
                           {1, 998},
                           {0, 997},
                           {2, 996},
                           {30, 966},
                           {-5000, 965},
                           {1, 964},
                           {30, 935},
                           {5000, 0},
                           {1, 0}}) {
        CAPTURE(++tick);
        Clock::setEpochMs(Clock::epochMs() + it.seconds * 1000);
        countdown.tick();
        CHECK(countdown.seconds() == it.left);
    }
    Clock::setEpochMs(-1);
}
