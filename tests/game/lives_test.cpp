/*
 * Checks that the two kinds of lives, hearts and balloons, follow the clock whichever way the time
 * passes, and that refills and losses survive a restart. A test builds a Player with a prepared
 * LocalState, lets time go by through idle, sleep, background or restart, and compares what the
 * proxies report with numbers worked out from the clock. The helpers take a moon flag: true picks
 * the balloons, false the hearts.
 */
#include <doctest/doctest.h>

#include "game/controller/buy_lives.h"
#include "game/dataBase/analytics/buy_info.h"
#include "game/dataBase/analytics/track_event.h"
#include "game/dataBase/balloons/balloons.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "support/levels.h"
#include "support/player.h"

using namespace game;
using platform::Clock;

namespace {

constexpr int minute = 60, hour = 60 * minute, day = 24 * hour;
constexpr int period = LocalState::LIVE_RESTORE_TIME;

// Whole seconds since Player::firstDate. Expectations are built on this and not on the spans
// handed in, because the waiting in between takes time too.
int secondsPlayed() { return static_cast<int>((Clock::epochMs() - Player::firstDate) / 1000); }

const LivesProxy& livesOf(const Player& player, bool moon) {
    if (moon) return player.proxy<BalloonsProxy>();
    return player.proxy<HeartsProxy>();
}

LocalState::Stock stockOf(LocalState& state, bool moon) { return moon ? state.moon() : state.earth(); }

// The stock comes in as const and is still written to: its members refer to fields of the
// LocalState, so even the temporary from stockOf changes the state.
void startGrowing(const LocalState::Stock& stock) { stock.timeStamp = Player::firstDate; }

void giveUnlimited(const LocalState::Stock& stock, int seconds) {
    stock.unlimited = seconds;
    stock.unlimitedTimeStamp = Player::firstDate;
}

enum class Growing { hearts, balloons };

/// One kind grows from nothing while the other is without limit for four hours; both must follow the clock.
void checkWhileTimePasses(Growing kind, const std::function<void(Player&, int)>& pass,
                          std::initializer_list<int> spans) {
    const bool moonGrows = kind == Growing::balloons;
    Player player({.lives = 0, .balloons = 0, .also = [&](LocalState& state) {
                       startGrowing(state.earth());
                       startGrowing(state.moon());
                       giveUnlimited(stockOf(state, !moonGrows), 4 * hour);
                   }});
    for (const int span : spans) {
        pass(player, span);
        player.wait(1);
        const int played = secondsPlayed();
        CAPTURE(moonGrows);
        CAPTURE(played);

        const LivesProxy& growing = livesOf(player, moonGrows);
        // After 1 second, 29 minutes, 40 minutes and the waits, about 4144 seconds have gone by:
        // 4144 / 1800 gives 2 lives, and 1800 - 544 leaves 1256 seconds to the next. At five the
        // growth ends and the timeout is 0.
        CHECK(growing.count() == std::min(played / period, 5));
        CHECK(growing.count() == stockOf(player.state(), moonGrows).count);
        CHECK(std::abs(growing.restoreTimeout() - (growing.isFull() ? 0 : period - played % period)) <= 3);

        const LivesProxy& unlimited = livesOf(player, !moonGrows);
        CHECK(std::abs(unlimited.unLimitTime() - std::max(4 * hour - played, 0)) <= 2);
        // This stock began with no lives as well and grew behind its unlimited time. Four hours
        // are eight periods, so it has to be full when that time is over.
        if (!unlimited.isUnLimit()) CHECK(unlimited.count() == 5);
    }
}

void running(Player& player, int seconds) { player.idle(seconds); }
void asleep(Player& player, int seconds) { player.sleep(seconds); }
void inBackground(Player& player, int seconds) { player.background(seconds); }
void closed(Player& player, int seconds) { player.restart(seconds); }

const auto spans = {1, 29 * minute, 40 * minute, 3 * hour, 40 * day};

}  // namespace

TEST_CASE("lives, balloons and unlimited time follow the clock") {
    SUBCASE("while the game runs") {
        checkWhileTimePasses(Growing::hearts, running, {1, 29 * minute, 40 * minute, 3 * hour});
    }
    SUBCASE("while the machine sleeps") { checkWhileTimePasses(Growing::balloons, asleep, spans); }
    SUBCASE("in the background") { checkWhileTimePasses(Growing::hearts, inBackground, spans); }
    SUBCASE("while the game is closed") { checkWhileTimePasses(Growing::balloons, closed, spans); }
}

TEST_SUITE("long") {
    TEST_CASE("both kinds of lives follow the clock for forty days, however they pass") {
        for (const Growing kind : {Growing::hearts, Growing::balloons}) {
            for (const auto pass : {running, asleep, inBackground, closed})
                checkWhileTimePasses(kind, pass, spans);
        }
    }
}

TEST_CASE("unlimited time that was played away is not taken a second time") {
    Player player({.also = [](LocalState& state) { giveUnlimited(state.earth(), hour); }});
    player.idle(20 * minute);
    player.restart();
    // After 20 minutes some 40 are left. Were the reduced time saved with its old time stamp, the
    // restart would take the 20 minutes off again.
    CHECK(std::abs(player.proxy<HeartsProxy>().infinityTime() - (hour - secondsPlayed())) <= 2);
}

TEST_CASE("a clock that is set back does not hold up the next life") {
    Player player({.lives = 2, .also = [](LocalState& state) { startGrowing(state.earth()); }});
    player.sleep(-day);
    // The negative sleep leaves the stamp of the growing life a day ahead of the clock. One period
    // later the third life must be there all the same, with a fresh countdown to the fourth.
    player.idle(period);
    CHECK(player.proxy<HeartsProxy>().heartsCount() == 3);
    CHECK(player.proxy<HeartsProxy>().restoreHeartTimeout() > period - minute);
}

TEST_CASE("the dial shows what is counted, and stops with a full set") {
    Player player({.lives = 4, .also = [](LocalState& state) {
                       startGrowing(state.earth());
                       giveUnlimited(state.moon(), 101 * hour);
                   }});
    const auto& hearts = player.proxy<HeartsProxy>();
    const auto& balloons = player.proxy<BalloonsProxy>();
    int ticks = 0;
    player.facade.addListener(GameNotifications::HEART_TICK, platform::Callback<>::unowned([&] { ++ticks; }));

    player.idle(hearts.restoreHeartTimeout() - 65);
    CHECK(hearts.dial() == "01:05");
    player.idle(65);
    CHECK(hearts.heartsCount() == 5);
    CHECK(hearts.dial().empty());
    // The exchange sets the count back to 0, so the last check of this test sees new ticks only.
    // The set is full from here on, so there must be none.
    CHECK(std::exchange(ticks, 0) > period - minute);

    // About half an hour of the 101 is gone by now, so this waits for roughly the other half.
    // Hours are not folded into days: 100 stays 100.
    player.idle(balloons.unLimitTime() - 100 * hour);
    CHECK(balloons.dial() == "100:00:00");
    CHECK(ticks == 0);
}

TEST_CASE("a refill is paid, reported and kept; without the coins nothing happens") {
    for (const bool moon : {false, true}) {
        CAPTURE(moon);
        Player player({.lives = 1, .balloons = 1, .coins = 20});
        const int price = player.state().cms["game_config"][moon ? "balloon" : "lives"].integer("buyCost");
        std::vector<double> reported;
        player.facade.addListener(GameNotifications::SEND_ANALYTICS,
                                  platform::Callback<const platform::Notification&>::unowned(
                                      [&](const platform::Notification& event) {
                                          const auto* purchase =
                                              event.body<SendAnalyticsVO>()->additions.object<BuyInfo>();
                                          // Other analytics events arrive here too. They carry no
                                          // BuyInfo and are skipped.
                                          if (purchase)
                                              reported.push_back(purchase->generateCurrencyInfo().amount);
                                      }));

        for (int attempt = 0; attempt < 2; ++attempt) {
            const auto done = tarvex::Progress::get();
            if (moon) {
                player.facade.send(GameNotifications::BUY_BALLOONS, platform::make<BuyBalloonVO>("", done));
            } else {
                player.facade.send(GameNotifications::BUY_LIFE, platform::make<BuyLifeVO>("", done));
            }
            // The second round finds a full set and just 20 - price coins. It must neither take
            // nor report anything, yet its Progress has to return to the pool like the first.
            CHECK(done->inPool());
            CHECK(livesOf(player, moon).count() == 5);
            CHECK(livesOf(player, moon).restoreTimeout() == 0);
            CHECK(player.proxy<PlayerProxy>().coins() == 20 - price);
        }
        CHECK(reported == std::vector{static_cast<double>(price)});
        // Or the next life that he loses would come back early.
        CHECK((moon ? player.state().moon() : player.state().earth()).timeStamp == 0);

        player.wait(0.1);
        // The game is killed a tenth of a second after the purchase, so the refill must have been
        // saved by then.
        player.killAndRestart();
        CHECK(livesOf(player, moon).count() == 5);
        CHECK(livesOf(player, !moon).count() == 1);
        CHECK(player.proxy<PlayerProxy>().coins() == 20 - price);
    }
}

TEST_CASE("a life lost by ending the game in a level grows back from that moment on") {
    for (const auto& [minutes, lives, untilNext] : {std::tuple{10, 4, 20 * 60}, {45, 5, 0}}) {
        CAPTURE(minutes);
        Player player({.level = 12});
        startLevel(player, "level_11");
        // Ending the game in the level costs one life of five, and its half hour starts there.
        // After 10 minutes 20 are left, after 45 the set is full. A stamp set at the next start
        // would leave 30 minutes in the first row.
        player.restart(minutes * 60);
        CHECK(livesOf(player, false).count() == lives);
        CHECK(std::abs(livesOf(player, false).restoreTimeout() - untilNext) < 60);
    }
}
