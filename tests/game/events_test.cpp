/*
 * Plays event contests through a simulated player and checks type, score, time left and coins at
 * each turn. Points enter through EventDataInfo::add, and news of the server through transferData
 * or through the simulated outside world, which can also lose answers or be switched off. Time
 * passes by waiting, idling, sleeping or restarting, while the server's clock is set separately,
 * so the two can disagree. The tests follow a contest from its points over its end to the result
 * window, the prize and the next contest, and look above all for prizes and points that are lost
 * or counted twice.
 */
#include <doctest/doctest.h>

#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/update_data_vo.h"
#include "game/views/windows/events/events_window.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/lives/lives_windows.h"
#include "game/views/windows/messages/messages_window.h"
#include "support/levels.h"
#include "support/player.h"

using namespace game;
using platform::parseJson;
using platform::Value;

namespace {

// Times are in seconds. The winning score has to stay above what the rivals reach, since
// takeFirstPrize() insists on place 1.
constexpr int day = 24 * 60 * 60, firstPrize = 50, enoughToWin = 5000;

// Looked up at each use and not kept by the tests, which restart the game in between.
EventsDataProxy& eventsOf(Player& player) { return player.proxy<EventsDataProxy>(); }
int scoreOf(Player& player) { return static_cast<int>(eventsOf(player).userData().botScore); }

/// Lets the answers of the start come.
void settle(Player& player) { player.wait(1); }

// Returns with the messages window closed, if there was one, as it would lie over the buttons that
// the tests tap next.
void comeBack(Player& player, int secondsLater) {
    player.restart(secondsLater);
    settle(player);
    if (!player.sees<MessagesMediator>()) return;
    player.tap("btnClose");  // his friends have written meanwhile
    player.waitUntilGone<MessagesMediator>();
}

// Asks the server itself and bypasses the game's own state, so that a test can compare what the
// two believe.
int scoreAtServer(Player& player) {
    return player.outside.post("/api/cacheEventInfo", Value::object())["erating"].integer("score");
}

// Expects a player whose coins are still those of a default save, because the sum at the end is
// reckoned from there: a prize paid twice would show as 100 more instead of 50.
void takeFirstPrize(Player& player) {
    player.waitFor<EventsFinishWindowMediator>();
    CHECK(player.text("place") == "1");
    player.picture("events-finish");
    CHECK(Prizes::awaited<CoinsProduct>() == firstPrize);  // they fly to the lobby, which counts them then
    player.tap("btnMC");
    player.waitUntilGone<EventsFinishWindowMediator>();
    // Gives the coins time to arrive, and a wrongly repeated result window time to show itself
    // before the next check.
    player.wait(3);
    CHECK_FALSE(player.sees<EventsFinishWindowMediator>());
    CHECK(Prizes::awaited<CoinsProduct>() == 0);
    CHECK(player.proxy<PlayerProxy>().coins() == Saved().coins + firstPrize);
}

// Coins keep the default of Saved, and the checks that compare with Saved().coins depend on that.
Saved participant(bool connected) {
    return {.level = 14,
            .also = [](LocalState& state) { state.isFBRewardRecived = true; },
            .online = true,
            .connected = connected};
}

}  // namespace

TEST_CASE("an event runs from start to prize over an offline day, and the next one follows") {
    for (const bool connected : {false, true}) {
        CAPTURE(connected);
        Player player(participant(connected));
        settle(player);
        REQUIRE(eventsOf(player).eventType() == "flowers");
        EventDataInfo::add("flowers", 4);
        // Points for a type that is not running are dropped: these 3 appear neither in the
        // flowers' sum nor in the ribbon contest later, which starts at 0.
        EventDataInfo::add("ribbon", 3);
        player.wait(1);

        player.outside.useNoServer();
        comeBack(player, day);
        // One of the two days is left. The tolerance of a thousandth, about 86 seconds, covers the
        // short waits.
        CHECK(eventsOf(player).activeTime() == doctest::Approx(day).epsilon(0.001));
        EventDataInfo::add("flowers", enoughToWin);
        // Only a tenth of a second lies between the points and the kill, so they must be saved
        // almost at once and not on an orderly exit.
        player.wait(0.1);
        player.killAndRestart(day);
        player.wait(3);
        EventDataInfo::add("flowers", 3);  // too late
        // 4 + 5000 = 5004: the points from before the offline time and those added during it
        // count, the 3 after the end do not.
        CHECK(scoreOf(player) == enoughToWin + 4);
        // The contest is over but no server can tell the result, so the event is hidden until the
        // connection returns.
        CHECK_FALSE(player.visible("btnEvents"));

        player.outside.useServer();
        comeBack(player, 60);
        takeFirstPrize(player);

        CHECK(eventsOf(player).eventType() == "ribbon");  // a contest every day
        CHECK(eventsOf(player).activeTime() == doctest::Approx(2 * day).epsilon(0.001));
        CHECK(scoreOf(player) == 0);
        CHECK(player.visible("btnEvents"));
    }
}

TEST_CASE("the points of a level are reported after it, in one piece") {
    Player player(participant(true));
    settle(player);
    startLevel(player, "level_2");
    playToWin(player);
    // Still in the window after the level: nothing may have been sent yet. Leaving it triggers the
    // report, and one request must carry the whole sum.
    CHECK(player.outside.received("gainedRating").empty());
    player.tap("btnContinue");
    player.waitUntil([&] { return scoreAtServer(player) > 0; });
    CHECK(player.outside.received("gainedRating").size() == 1);
    CHECK(scoreOf(player) == scoreAtServer(player));
    player.wait(2);
    player.picture("events-lobby");
    player.tap("btnEvents");
    player.tap("tabRating");
    player.picture("events-connected");
}

TEST_CASE("who plays once a day has a contest each day, and each prize once, whatever his clock does") {
    for (const bool connected : {false, true}) {
        CAPTURE(connected);
        Player player(participant(connected));
        settle(player);
        int prizes = 0;
        for (int number = 0; number < 10; ++number) {
            CAPTURE(number);
            // The server's day is set outright, from a date in milliseconds turned into seconds,
            // so earlier waits do not add up. It has to precede the restart, which already asks
            // the server.
            player.outside.post("/testing/clock",
                                Value::object({{"now", Player::firstDate / 1000 + number * day}}));
            if (number > 0) comeBack(player, day);
            // A contest lasts two days, so it is found finished on the visits 2, 4, 6 and 8. The
            // new one must be active before points are added, or they would be lost.
            if (!eventsOf(player).isActive()) {
                player.waitFor<EventsFinishWindowMediator>();
                ++prizes;
                player.tap("btnMC");
                player.waitUntil([&] { return eventsOf(player).isActive(); });
            }
            EventDataInfo::add(eventsOf(player).eventType(), enoughToWin);
            player.wait(1);
            // On the visits 1, 4 and 7 the device's clock leaps five days ahead and back again
            // while the server's stays. The leap must neither end a contest nor bring a prize.
            if (number % 3 != 1) continue;
            player.sleep(5 * day);
            player.wait(2);
            player.sleep(-5 * day);
        }
        // Ten visits, numbered 0 to 9, give four finished contests and so 4 * 50 = 200 coins.
        CHECK(prizes == 4);
        CHECK(player.state().coins == Saved().coins + prizes * firstPrize);
    }
}

TEST_CASE("lost answers lose neither points nor prize, and count nothing twice") {
    // Whether or not the server has counted the points when the connection breaks, the game sees
    // only a failure. Repeating the report must come out right in both cases.
    for (const std::string fault : {"dropBefore", "dropAfter"}) {
        CAPTURE(fault);
        Player player(participant(true));
        settle(player);
        player.expectError("The connection was closed");
        player.outside.fault("gainedRating", fault, 2);
        EventDataInfo::add("flowers", 7);
        player.wait(30);
        EventDataInfo::add("flowers", 1);
        player.wait(2);
        // 7 + 1 = 8. Points lost with the broken request would give 1, points counted twice 15.
        CHECK(scoreAtServer(player) == 8);
        EventDataInfo::add("flowers", 1);
        EventDataInfo::add("flowers", enoughToWin);
        player.wait(2);
        // 8 + 1 + 5000 = 5009, with two additions in direct succession.
        CHECK(scoreAtServer(player) == enoughToWin + 9);

        player.outside.fault("eventTimeEnd", fault, 2);
        player.sleep(2 * day);
        player.wait(30);
        CHECK_FALSE(eventsOf(player).finishEvent());
        // Nobody has tapped a result window so far, so the prize must outlast the restart as well.
        comeBack(player, 60);
        takeFirstPrize(player);
        CHECK(eventsOf(player).eventType() == "ribbon");
    }
}

TEST_CASE("a dial that ends a second before the server's reports no point twice") {
    for (const Value& score : {Value(), Value(0)}) {  // what a server says of whom it does not know
        CAPTURE(score.isSet());
        Player player(participant(true));
        settle(player);
        EventDataInfo::add("flowers", 7);
        player.wait(1);
        // Starts from a real answer and changes two things: one second is still to run, and the
        // score is missing or 0. By the device's clock the same contest has already ended.
        Value running = player.outside.post("/api/cacheEventInfo", Value::object());
        running.edit("erating").set("end", 1).erase("score");
        if (score.isSet()) running.edit("erating").set("score", score);
        player.outside.answerWith("eventTimeEnd", Value::object());
        player.outside.answerWith("cacheEventInfo", running);
        player.sleep(2 * day);
        player.waitFor<EventsFinishWindowMediator>();
        // The first question about the end gets an empty answer, and the contest is said to run on
        // for a second; then the game has to ask again.
        CHECK(player.outside.received("eventTimeEnd").size() == 2);
        // The server's answer does not mention the 7 points, but they were reported before and
        // must not be sent again as if they were news.
        CHECK(player.outside.received("gainedRating").size() == 1);
    }
}

TEST_CASE("two contests of one type in a row pay a prize each, and the first one's only once") {
    // The result names a type and no start, so it reads the same for both contests. The game must
    // tell by itself whether it has already paid.
    const Value result = parseJson(R"({"EventRatingReward": {"type": "ribbon", "place": 12,
                                                             "reward": [{"type": "coins", "count": 5}]}})");
    // Or the first one's result is all that this device hears of it.
    for (const bool wasSeen : {true, false}) {
        CAPTURE(wasSeen);
        Player player({.level = 14});
        for (const int start : {1000, 2000}) {
            CAPTURE(start);
            // Without wasSeen the first round skips the contest, and its result arrives for an
            // event this device never had. The second round always has its contest.
            if (start > 1000 || wasSeen) {
                Value contest = parseJson(R"({"type": "ribbon", "cha": "father", "end": 500, "score": 5})");
                transferData(Value::object({{"EventsData", contest.set("start", start)}}));
                // This is the result of the first contest, arriving while the second one runs: no
                // window may open for it.
                if (start > 1000) transferData(result);  // the server repeats it
                player.wait(1);
                CHECK(player.windows().empty());
                // 600 seconds are more than the 500 that the contest had left, so it is over and
                // its prize is due.
                player.sleep(600);
                CHECK(eventsOf(player).canGetReward());
            }
            transferData(result);
            player.waitFor<EventsFinishWindowMediator>();
            player.tap("btnMC");
            player.waitUntilGone<EventsFinishWindowMediator>();
            player.restart();
        }
        // Two rounds at 5 coins each. The repeated result would make it 15 if it were paid, and a
        // second contest taken for the first would leave 5.
        CHECK(player.state().coins == Saved().coins + 10);
    }
}

TEST_CASE("a clock that leaps ahead takes no contest away, and pays no former prize again") {
    for (const bool connected : {false, true}) {
        CAPTURE(connected);
        Player player(participant(connected));
        // Sets only the server's clock. The device's moves through sleep() and restarts, so a test
        // that wants both on the same day has to move both.
        const auto setServersDay = [&](int number) {
            player.outside.post("/testing/clock",
                                Value::object({{"now", Player::firstDate / 1000 + number * day}}));
        };
        const auto leapAhead = [&](const std::string& contest) {
            EventDataInfo::add(contest, enoughToWin);
            player.wait(1);
            const double coins = player.state().coins;
            // Three days reach beyond the two of a contest, so by the device's clock it is over.
            // Once the clock is back, contest, points and coins must be as before, with no window
            // left open.
            player.sleep(3 * day);
            player.wait(5);
            player.sleep(-3 * day);
            player.wait(5);
            CHECK(player.windows().empty());
            CHECK(player.state().coins == coins);
            CHECK(eventsOf(player).eventType() == contest);
            CHECK(scoreOf(player) == enoughToWin);
            CHECK(eventsOf(player).isActive());
        };
        setServersDay(0);
        settle(player);
        leapAhead("flowers");
        setServersDay(2);
        comeBack(player, 2 * day);
        takeFirstPrize(player);
        leapAhead("ribbon");  // the server still has the prize of the flowers at hand
    }
}

TEST_CASE("the window explains first, lists everybody, and makes way for the result") {
    Player player(participant(false));
    comeBack(player, day);
    player.tap("btnEvents");
    player.waitFor<EventsWindowMediator>();
    CHECK(player.reads("Wake the most flowers."));
    player.picture("events-info");
    player.tap("tabRating");
    player.wait(1);
    // The rows count from 0, so row_10 is the eleventh: without points the player stands behind
    // ten rivals.
    CHECK(player.text("row_10").starts_with("11 You 0"));
    player.tap("btnMC");
    player.waitFor<StartLevelMediator>();
    CHECK(player.reads("LEVEL 14"));
    player.tap("btnClose");
    player.waitUntilGone<StartLevelMediator>();

    EventDataInfo::add("flowers", 33);
    player.tap("btnEvents");
    player.waitFor<EventsWindowMediator>();
    player.wait(1);
    player.picture("events-rating");
    // The row lies outside the visible part of the list until three swipes of 380 each have
    // brought it up.
    CHECK_FALSE(player.canTap("row_10"));
    for (int i = 0; i < 3; ++i) player.swipe({300, 900}, {300, 520});
    player.wait(1);
    CHECK(player.canTap("row_10"));

    // About a day is left here, so the sleep stops a minute or so before the last hour, and idling
    // 610 seconds leads into it.
    player.sleep(day - 3660);
    player.idle(610);
    CHECK(player.outside.received("cacheEventInfo").size() == 3);
    EventDataInfo::add("flowers", enoughToWin);
    // Of the 3660 seconds about 3050 are left after the idling, so the contest ends during this
    // sleep. The events window is still open and must give way to the result.
    player.sleep(3600);
    takeFirstPrize(player);
}

TEST_CASE("a report that was under way when the game was killed counts once") {
    Player player(participant(true));
    settle(player);
    player.expectError("The connection was closed");
    player.outside.fault("gainedRating", "dropAfter", 2);
    EventDataInfo::add("flowers", 7);
    // Short enough that the report has been sent but its failure has not been dealt with when the
    // game is killed.
    player.wait(0.2);
    player.outside.fault("auth", "dropBefore");  // or the login would tell the sum
    player.killAndRestart();
    // The login fails at first, so the next points wait until a key has been received.
    player.waitUntil([&] { return player.proxy<PlayerProxy>().authKey() != PlayerProxy::NO_KEY; }, 60);
    EventDataInfo::add("flowers", 1);
    player.wait(5);
    // 7 + 1 = 8: the report repeated after the restart must not count the 7 again, which would
    // give 15.
    CHECK(scoreAtServer(player) == 8);
}

TEST_CASE("an unknown type is not shown, and a result without a prize shows the place") {
    Player player({.level = 14});
    transferData(parseJson(R"({"EventsData": {"type": "juggling", "end": 500}})"));
    CHECK(player.logged("unknown type \"juggling\""));
    player.wait(2);
    CHECK_FALSE(player.visible("btnEvents"));
    CHECK(player.windows().empty());
    // A result without a type is no result and opens nothing. With a type and a place but an empty
    // reward, the window does come.
    transferData(parseJson(R"({"EventRatingReward": {}})"));
    player.wait(1);
    CHECK(player.windows().empty());
    transferData(parseJson(R"({"EventRatingReward": {"type": "ribbon", "place": 12, "reward": []}})"));
    player.waitFor<EventsFinishWindowMediator>();
    CHECK(player.text("outcome.standing") == "Place 12");
}

TEST_CASE("the event that waits behind a prize lasts no longer for it") {
    Player player({.level = 14});
    // The open window holds the result back, so the new event has to wait behind both.
    player.tap("btnAddLife");
    player.waitFor<ExtraLivesMediator>();
    transferData(parseJson(R"({"EventRatingReward": {"type": "ribbon", "cha": "father", "place": 12,
                                                     "reward": [{"type": "coins", "count": 5}]}})"));
    transferData(parseJson(R"({"EventsData": {"type": "flowers", "cha": "father", "end": 7200}})"));
    player.idle(3600);
    REQUIRE(eventsOf(player).eventType() == "ribbon");
    player.tap("btnClose");
    player.waitFor<EventsFinishWindowMediator>();
    player.waitUntil([&] { return eventsOf(player).eventType() == "flowers"; });
    // Its 7200 seconds run from the moment it arrived: after 3600 of waiting, 3600 are left and
    // not the full time.
    CHECK(std::abs(eventsOf(player).activeTime() - 3600) < 10);
}

TEST_CASE("a progress panel offers the first prize that is reached and not taken, and pays it once") {
    Player player({.level = 14});
    // With 20 points the sections at 10 and 20 are reached and the one at 45 is not. The first is
    // already collected, so 20 is the one to offer.
    transferData(parseJson(R"({
        "EventsData": {"type": "snowflake", "cha": "special", "end": 500, "score": 20},
        "ProgressSnowflakeData": {"collected": [10], "template": {"sections": [
            {"count": 10, "rewards": [{"type": "coins", "count": 5}]},
            {"count": 20, "rewards": [{"type": "unlimit_life", "count": 30}]},
            {"count": 45, "rewards": [{"type": "coins", "count": 25}]}]}}})"));
    CHECK(eventsOf(player).prizeToTake()->count == 20);
    player.tap("btnEvents");
    player.tap("tabProgress");
    player.picture("events-progress");
    CHECK(player.text("panelCount.count") == "25");
    CHECK_FALSE(player.visible("part_4"));
    player.tap("btnTakePrize");
    player.waitUntil([&] { return !player.visible("btnTakePrize"); });
    // The 30 of the section is booked as 1800, sixty times as much: minutes there, seconds here.
    CHECK(player.state().unlimitLivesCount == 1800);
    player.restart();
    // After a restart the panel is still there but announces nothing new, so the taken prize was
    // saved.
    CHECK(eventsOf(player).addonIsActive());
    CHECK_FALSE(eventsOf(player).showIconNew());

    transferData(parseJson(R"({"UpdateEventsData": 45})"));  // his other device has played on
    CHECK(scoreOf(player) == 45);
    CHECK(eventsOf(player).showIconNew());
    // A contest of another type arrives without progress data, and the former panel must not stay
    // with it.
    transferData(parseJson(R"({"EventsData": {"type": "flowers", "cha": "father", "end": 500}})"));
    CHECK_FALSE(eventsOf(player).addonIsActive());
}

TEST_CASE("an event whose prize was taken never pays again") {
    Player player({.level = 14, .also = [](LocalState& state) { state.gotEventReward = "ribbon"; }});
    for (const std::string type : {"ribbon", "flowers"}) {
        CAPTURE(type);
        // With an end of 0 the contest is over on arrival and its prize would be due. The saved
        // name of the last paid type blocks the ribbon and leaves the flowers alone.
        transferData(
            Value::object({{"EventsData", Value::object({{"type", type}, {"end", 0}, {"score", 5}})}}));
        CHECK(eventsOf(player).canGetReward() == (type == "flowers"));
    }
}

TEST_CASE("points that the server has not heard of stay with their contest, and come on top of its own") {
    struct News {
        int start, score, then;
    };
    // The device holds 7 unreported points for the contest that began at 1000. News with the same
    // start adds them to the server's score, 100 + 7 = 107, and an older start leaves them as they
    // are. A later start means a new contest, to which they do not belong.
    for (const auto& [start, score, then] : {News{900, 0, 7}, {1000, 0, 7}, {1000, 100, 107}, {2000, 0, 0}}) {
        CAPTURE(start);
        CAPTURE(score);
        Player player({.level = 14});
        Value contest = parseJson(R"({"type": "flowers", "cha": "father", "end": 500, "start": 1000})");
        transferData(Value::object({{"EventsData", contest}}));
        EventDataInfo::add("flowers", 7);
        transferData(Value::object({{"EventsData", contest.set("start", start).set("score", score)}}));
        CHECK(scoreOf(player) == then);
    }
}

TEST_CASE("a rival is passed only with more points than he has") {
    Player player({.level = 14});
    transferData(parseJson(R"({"EventsData": {"type": "ribbon", "cha": "father", "end": 500, "score": 7,
                                              "top": [{"i": 1, "s": 3}, {"i": 2, "s": 7}]}})"));
    CHECK(player.state().event().getTopUserById(2).integer("s") == 7);
    CHECK(player.state().event().getTopUserById(3).isAbsent());
    // Equal points leave the rival ahead: at 7 to 7 the player is second, and with 8 he is first.
    CHECK(eventsOf(player).userData().botPlace == 2);
    EventDataInfo::add("ribbon", 1);
    CHECK(eventsOf(player).userData().botPlace == 1);
}

TEST_CASE("in the last hour the player sees how his rivals get on") {
    for (const bool connected : {false, true}) {
        CAPTURE(connected);
        Player player(participant(connected));
        settle(player);
        // Leaves 3500 seconds of the two days, so the last hour has already begun.
        comeBack(player, 2 * day - 3500);
        const auto points = [&] {
            double sum = 0;
            // The player gains nothing in this test, so a higher sum can only come from rivals.
            for (const EventBotVO& row : eventsOf(player).topVec()) sum += row.botScore;
            return sum;
        };
        const double before = points();
        player.idle(500);
        // The list does not move with each second: it is unchanged after 500 seconds and renewed
        // by the time 700 have passed.
        CHECK(points() == before);
        player.idle(200);
        CHECK(points() > before);
    }
}

TEST_CASE("place 50 is the last that wins a prize") {
    Player player({.level = 14, .language = "de"});
    struct Result {
        int place;
        const char *type, *reward;
    };
    // The second result has another type, so that it cannot pass for a repetition of the first.
    for (const auto& [place, type, reward] :
         {Result{50, "ribbon", R"([{"type": "coins", "count": 5}])"}, {51, "flowers", "[]"}}) {
        CAPTURE(place);
        const Value result = Value::object(
            {{"type", type}, {"cha", "father"}, {"place", place}, {"reward", parseJson(reward)}});
        transferData(Value::object({{"EventRatingReward", result}}));
        player.waitFor<EventsFinishWindowMediator>();
        player.picture("events-place-" + std::to_string(place));
        CHECK(player.text("place") == std::to_string(place));
        CHECK((player.visible("prize") != nullptr) == (place == 50));
        player.tap("btnMC");
        player.waitUntilGone<EventsFinishWindowMediator>();
        // Holds in both passes: place 50 brings 5 coins, and place 51 adds none to them.
        CHECK(player.state().coins == Saved().coins + 5);
    }
}
