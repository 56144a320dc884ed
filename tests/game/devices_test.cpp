// Several devices of one player agree, whatever gets lost or comes late between them and the server: the
// rules are those of docs/devices.md. A model of them (tests/devices/) tries every order of events. The real
// game and the practice server then play the page's examples, and the ways on which the model fails when it
// lacks a rule, and must have the model's figures at each step.

#include <doctest/doctest.h>

#include <cstdlib>
#include <random>

#include "devices/model.h"
#include "devices/steered_games.h"

using devices::Event;

namespace {

using Way = std::vector<Event>;

struct LeftOut {
    const char* what;
    model::Rules rules;
};
constexpr LeftOut leftOut[]{
    {"a push leaves before it is written down", {.writesDown = false}},
    {"a refused push is forgotten, though its first try may have arrived", {.remembersRefused = false}},
    {"the server takes a push that a newer one has overtaken", {.keepsOrder = false}},
    {"the server takes a push that has left before the last login", {.namesLogin = false}},
    {"the server takes whatever comes", {.refuses = false}},
    {"a login does not tell which push has arrived", {.namesNumbers = false}},
};
constexpr model::World small{.count = 2, .deeds = 2, .troubles = 2};

/// The shortest way to a fault; empty when there is none.
Way wayToFault(const model::World& budget, const model::Rules& rules = {}) {
    model::rules = rules;
    Way way = searchFault(beginning(budget)).way;
    model::rules = {};
    return way;
}

void checkAll(const std::vector<model::World>& budgets) {
    for (const model::World& budget : budgets) {
        const Way way = wayToFault(budget);
        CHECK_MESSAGE(way.empty(), told(beginning(budget), way));
    }
}

/// The model and the real games, side by side.
class Both {
public:
    explicit Both(int count)
        : model_(model::beginning({.count = count, .deeds = most, .troubles = most})), games_(count) {}

    /// What cannot happen now is left out.
    void play(const Way& way) {
        for (const Event event : way) {
            const model::World before = model_;
            if (happen(model_, event)) {
                all_ += event.kind == Event::gain ? 1 : event.kind == Event::spend ? -1 : 0;
                games_.happen(event);
            } else {
                model_ = before;
            }
            CAPTURE(Event::names[static_cast<std::size_t>(event.kind)]);
            CAPTURE(event.who);
            for (int who = 0; who < model_.count; ++who) CHECK(games_.feathersOf(who) == feathersOf(who));
            CHECK(games_.feathersOfServer() == feathersOfServer());
            model_.deeds = model_.troubles = most;
        }
    }
    /// Nothing is under way or untold any more, and the last device has logged in last.
    void rest() {
        for (int who = 0; who < model_.count; ++who) settle(who);
        const int last = model_.count - 1;
        if (model_.server.newest != last) play({{Event::start, last}}), settle(last);
    }
    /// One after the other is started, and nothing gets lost.
    void comeHome() {
        for (int who = 0; who < model_.count; ++who) play({{Event::start, who}}), settle(who);
    }

    int feathersOf(int who) const { return all_ + model_[who].feathers; }
    int feathersOfServer() const { return all_ + model_.server.feathers; }
    /// What he had at first, with all that he has gained and spent.
    int ledger() const { return all_; }
    const model::World& model() const { return model_; }

private:
    void settle(int who) {
        const model::Device& device = model_[who];
        while (!device.waiting.isEmpty() || !device.hasMerged || !device.isTold) {
            if (device.waiting.isEmpty()) play({{device.hasMerged ? Event::push : Event::login, who}});
            play({{Event::arrive, who}, {Event::hear, who}});
        }
    }

    static constexpr int most = 100;
    model::World model_;
    devices::SteeredGames games_;
    int all_ = 10;
};

// ---- The examples of docs/devices.md ----

constexpr int a = 0, b = 1;

Way operator+(Way way, const Way& more) {
    way.insert(way.end(), more.begin(), more.end());
    return way;
}
Way gains(int who, int feathers) { return Way(static_cast<std::size_t>(feathers), {Event::gain, who}); }
Way spends(int who, int feathers) { return Way(static_cast<std::size_t>(feathers), {Event::spend, who}); }
Way leaves(int who) { return {{Event::push, who}}; }
Way isAnswered(int who) { return {{Event::arrive, who}, {Event::hear, who}}; }
Way pushes(int who) { return leaves(who) + isAnswered(who); }
/// After that it pushes by itself.
Way logsIn(int who, Event::Kind how = Event::start) {
    return Way{{how, who}} + isAnswered(who) + isAnswered(who);
}

struct Row {
    const char* what;
    Way way;
    int aHas, bHas, serverHas;
};
const std::vector<std::vector<Row>> examples{
    {
        {"B gains 2 and pushes, but does not hear the answer",
         gains(b, 2) + leaves(b) + Way{{Event::arrive, b}, {Event::loseAnswer, b}}, 10, 12, 12},
        {"B gains 5 more", gains(b, 5), 10, 17, 12},
        {"A logs in", logsIn(a), 12, 17, 12},
        {"A spends 3 and pushes", spends(a, 3) + pushes(a), 9, 17, 9},
        {"B tries its push once more, and is refused", isAnswered(b), 9, 17, 9},
        {"B logs in", logsIn(b, Event::login), 9, 14, 14},
        {"A logs in", logsIn(a), 14, 14, 14},
    },
    {
        {"B gains 2, and its push is held up", gains(b, 2) + leaves(b), 10, 12, 10},
        {"A logs in, gains 5 and pushes", logsIn(a) + gains(a, 5) + pushes(a), 15, 12, 15},
        {"B is started, and logs in", logsIn(b), 15, 17, 17},
        {"Now its old push arrives", {{Event::lateArrives, 0}}, 15, 17, 17},
        {"A logs in", logsIn(a), 17, 17, 17},
    },
};

}  // namespace

TEST_CASE("several devices agree whatever happens, and no rule can be left out") {
    checkAll({small,
              {.count = 2, .deeds = 1, .records = 1, .troubles = 2},
              {.count = 3, .deeds = 1, .troubles = 2}});
    for (const LeftOut& it : leftOut) {
        CAPTURE(it.what);
        CHECK_FALSE(wayToFault(small, it.rules).empty());
    }
}

TEST_CASE("the model and the real games play the examples") {
    for (const std::vector<Row>& example : examples) {
        Both both(2);
        for (const Row& row : example) {
            CAPTURE(row.what);
            both.play(row.way);
            CHECK(both.feathersOf(a) == row.aHas);
            CHECK(both.feathersOf(b) == row.bHas);
            CHECK(both.feathersOfServer() == row.serverHas);
        }
    }
}

TEST_CASE("where the model fails without a rule, the real games have it") {
    Both both(2);
    for (const LeftOut& it : leftOut) {
        CAPTURE(it.what);
        both.play(wayToFault(small, it.rules));
        both.rest();
    }
    both.comeHome();
    CHECK(both.feathersOfServer() == both.ledger());
}

TEST_CASE("what he has gained on one device survives a server that has lost its memory") {
    devices::SteeredGames games(2);
    const auto play = [&](const Way& way) {
        std::ranges::for_each(way, [&](Event event) { games.happen(event); });
    };
    play(gains(a, 5) + pushes(a) + Way{{Event::forget}} + logsIn(a) + logsIn(b));
    CHECK(games.feathersOf(b) == 15);
}

TEST_SUITE("long") {
    TEST_CASE("several devices agree whatever happens, more of it") {
        // DEEPER=1 lets one more thing go wrong. That takes ten times as long, and as much memory.
        const char* const deeper = std::getenv("DEEPER");
        const int more = deeper ? std::atoi(deeper) : 0;
        checkAll({{.count = 2, .deeds = 3, .troubles = 3 + more},
                  {.count = 2, .deeds = 1, .records = 1, .troubles = 3 + more},
                  {.count = 3, .deeds = 2, .troubles = 2 + more}});
    }

    TEST_CASE("the real games follow the model wherever the lot leads") {
        constexpr std::array lots{Event::gain,   Event::spend,  Event::push,        Event::push,
                                  Event::push,   Event::login,  Event::login,       Event::arrive,
                                  Event::arrive, Event::arrive, Event::arrive,      Event::hear,
                                  Event::hear,   Event::hear,   Event::hear,        Event::holdUp,
                                  Event::holdUp, Event::start,  Event::lateArrives, Event::loseAnswer};
        for (unsigned seed = 1; seed <= 10; ++seed) {
            CAPTURE(seed);
            std::mt19937 chance(seed);
            const int count = seed % 2 == 0 ? 3 : 2;
            Both both(count);
            for (int step = 0; step < 200; ++step) {
                const Event event{lots[chance() % lots.size()],
                                  static_cast<int>(chance() % static_cast<unsigned>(count))};
                // A real game logs in when nothing else is under way.
                if (event.kind != Event::login || both.model()[event.who].waiting.isEmpty())
                    both.play({event});
            }
            both.comeHome();
            both.comeHome();
            for (int who = 0; who < count; ++who) CHECK(both.feathersOf(who) == both.ledger());
        }
    }
}
