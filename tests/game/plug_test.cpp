// What the game has shown the player is his, and nothing is his twice, wherever its process is killed. The
// game and its player are the program of tests/plug/; the ledger is kept here.

#include <doctest/doctest.h>

#include <csignal>
#include <future>
#include <random>

#include "support/ledger.h"
#include "support/player.h"
#include "support/server_process.h"

using platform::Value;
using test::Goods;

namespace {

// In milliseconds, as the game's clock is.
constexpr std::int64_t minute = 60'000, day = 24 * 60 * minute;
/// No start comes later in it: see `Ledger::letANightPass`.
constexpr std::int64_t longestDay = 8 * minute;

using Tally = std::map<std::string, int>;

/// One player's folder and ledger, over many starts of his game.
class Career {
public:
    explicit Career(unsigned seed) : chance_(seed) {}

    /// The moments are those of plug/plug.h.
    void playUntilKilled(const std::string& moment, int after = 0, const std::string& deed = {}) {
        // The night comes before the order is written, so the start already carries the new
        // morning.
        if (now_ - morning_ > longestDay) sleep();
        // Each start is 20 seconds later than the last time known, 60'000 / 3 milliseconds, so the
        // clock moves on even if the game was killed at once.
        const Value order = Value::object({{"folder", (disk_ / "player").string()},
                                           {"now", now_ += minute / 3},
                                           {"seed", draw(1'000'000)},
                                           {"moment", moment},
                                           {"after", after},
                                           {"deed", deed}});
        // Written down before the run, so that a failure's message includes the order that led to
        // it.
        story_ += "\n" + toJson(order);
        try {
            const std::string phase = follow(order);
            // The last look has no moment and is not counted. A kill at "shown" during "store"
            // adds to "kills at shown" and "in store"; one in an idle game goes to "kills at
            // idle", whatever moment was asked for.
            if (!moment.empty())
                ++tally["kills at " + (phase == "idle" ? phase : moment)], ++tally["in " + phase];
        } catch (const std::exception& error) {
            throw std::runtime_error(
                error.what() + ("\n…" + story_.substr(story_.size() - std::min(story_.size(), 3000UL))));
        }
    }

    void playUntilKilledAtRandom() {
        // Repeats are weights: "any" is drawn 3 times in 11, "start" once.
        constexpr std::array moments{"start", "any",   "any",   "any",     "shown",  "shown",
                                     "write", "write", "saved", "request", "request"};
        const bool wakes = draw(5) == 0;
        if (wakes) sleep();
        // After a night `after` is -1 or 0, otherwise 0 to 2. `draw` returns a signed int, or the
        // subtraction could not give -1.
        playUntilKilled(moments[static_cast<std::size_t>(draw(moments.size()))],
                        wakes ? draw(2) - 1 : draw(3));
    }

    /// What the last kill has left is seen only by another start.
    void lookOnceMore() { playUntilKilled({}); }

    void sleep() {
        // Both move to the next morning, counted from the former morning and not from the time
        // reached, so days stay exactly 24 hours apart.
        now_ = morning_ += day;
        ledger_.letANightPass();
    }

    Tally tally;

private:
    int draw(std::size_t count) { return static_cast<int>(chance_() % count); }

    /// Answers what the game was doing when it was killed.
    std::string follow(const Value& order) {
        test::Process game({test::buildFolder() / "tests/plugged_game", toJson(order)},
                           {"TMPDIR=" + (disk_ / "").string()});
        std::string phase = "the start";
        // On a busy machine a start can take longer than the patience for a line.
        for (std::string line; !(line = game.readLine()).empty() || !game.hasEnded();) {
            // An empty line only means that none came in time; the loop ends when the game has
            // ended too.
            if (line.empty()) continue;
            const Value report = platform::parseJson(line);
            if (!report.has("holds")) story_ += "\n  " + line.substr(0, 300);
            if (report.isObject()) phase = enter(report);
        }
        // 128 + SIGKILL, which is 137, is how a death by that signal is reported. Any other code
        // means that the game left before its kill.
        if (game.exitCode() != 128 + SIGKILL) throw std::runtime_error("the game has ended by itself");
        // The next start uses the same folder, so the claim on it must be gone first. It may take
        // a moment, hence the waiting.
        if (!test::comesTrue([&] { return !test::isClaimed(disk_ / "player/practice"); }))
            throw std::runtime_error("the server outlives the game");
        return phase;
    }

    std::string enter(const Value& report) {
        // The game's time is taken over from each report, so the next start cannot fall before
        // something the ledger has already seen.
        now_ = static_cast<std::int64_t>(report.number("now"));
        if (report.has("begins")) {
            std::vector<Goods> outcomes;
            for (const Value& outcome : report["outcomes"].items()) outcomes.push_back(Goods::from(outcome));
            ledger_.begin(std::move(outcomes), report.text("once"));
            ++tally["deeds"];
            return deed_ = report.text("begins");
        }
        // A booking does not name its deed, so the phase is the one remembered from the last
        // "begins".
        if (report.has("books")) return ledger_.book(Goods::from(report["books"])), deed_;
        if (report.has("holds")) return ledger_.compare(Goods::from(report["holds"])), "a pause";
        return "idle";
    }

    test::Folder disk_;
    test::Ledger ledger_;
    std::mt19937 chance_;
    std::int64_t morning_ = Player::firstDate, now_ = morning_;
    std::string deed_;
    std::string story_;  // for the message of a failure
};

// One career for each seed, so killAtRandom(100, 20, 25) plays seeds 100 to 119 with 25 kills
// each. A career that throws is reported and ends there, but the others go on and its tally still
// counts.
Tally killAtRandom(unsigned firstSeed, unsigned careers, int killsEach) {
    Tally tally;
    for (unsigned seed = firstSeed; seed < firstSeed + careers; ++seed) {
        Career career(seed);
        try {
            for (int i = 0; i < killsEach; ++i) career.playUntilKilledAtRandom();
            career.lookOnceMore();
        } catch (const std::exception& error) {
            FAIL_CHECK("career " << seed << ": " << std::string(error.what()));
        }
        for (const auto& [what, count] : career.tally) tally[what] += count;
    }
    return tally;
}

}  // namespace

TEST_CASE("a game that is killed as it shows a result, a purchase or a reward has kept it") {
    Career career(1);
    for (const char* deed : {"win", "refill", "store", "repair", "task"})
        career.playUntilKilled("shown", 0, deed);
    career.lookOnceMore();
    // Five here means that no kill fell into an idle game, which would have been counted
    // elsewhere.
    CHECK(career.tally["kills at shown"] == 5);
}

TEST_CASE("a game that is killed in the middle of a write or a request has all of a purchase or none") {
    Career career(2);
    for (const char* moment : {"write", "request", "saved"}) career.playUntilKilled(moment, 0, "store");
    career.lookOnceMore();
    CHECK(career.tally["in store"] == 3);
}

TEST_CASE("a game that is killed a few times at random agrees with the ledger") {
    // Without a single deed begun, agreement with the ledger would prove nothing.
    CHECK(killAtRandom(3, 1, 5)["deeds"] > 0);
}

TEST_SUITE("long") {
    TEST_CASE("a game that is killed a thousand times at random agrees with the ledger") {
        // The two halves use seeds 200 to 219 and 100 to 119, so no career is played twice: 2 * 20
        // * 25 makes the thousand kills.
        auto other = std::async(std::launch::async, killAtRandom, 200, 20, 25);
        Tally tally = killAtRandom(100, 20, 25);
        for (const auto& [what, count] : other.get()) tally[what] += count;
        std::string figures;
        for (const auto& [what, count] : tally) figures += "\n  " + what + ": " + std::to_string(count);
        MESSAGE(figures);
        // Fewer than a tenth of the kills may hit an idle game, or the run would say little about
        // interrupted deeds.
        CHECK(tally["kills at idle"] < 100);
    }
}
