/*
 * Plays stage frames by hand and checks which ticker subscribers are called, in what order and
 * from which frame on. The fixture puts a stage and the mediator into the process-wide facade;
 * frame() dispatches one frame and returns the letters of the subscribers it reached. The last
 * case moves the platform's timers instead of the stage.
 */
#include <doctest/doctest.h>

#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/common/tickers_mediator.h"

using namespace tarvex;

namespace {

struct Fixture {
    Fixture() {
        // The facade outlives each case, so what an earlier one registered must go first.
        facade.reset();
        facade.view.reg<RootStageMediator>(stage);
        facade.view.reg<TickersMediator>();
    }
    ~Fixture() { facade.reset(); }

    TickersMediator& tickers() { return *facade.view.get<TickersMediator>(); }
    platform::Callback<> subscriber(char name, std::function<void()> also = {}) {
        return platform::Callback<>::unowned([this, name, also] {
            // The letter is noted before the extra work, so a subscriber that throws still shows
            // up.
            called += name;
            if (also) also();
        });
    }
    std::string frame() {
        called.clear();
        stage->frame.dispatch();
        return called;
    }

    platform::Facade& facade = platform::Facade::instance();
    platform::Ref<platform::NativeStage> stage = platform::make<platform::NativeStage>();
    std::string called;
};

}  // namespace

TEST_CASE_FIXTURE(Fixture, "subscribers begin and end with the frame") {
    const auto a = subscriber('a');
    const auto b = subscriber('b');
    const auto c = subscriber('c');
    tickers().subscribe(a);
    tickers().subscribe(a);
    // A new subscription is first called on the second frame after it, and a repeated one counts
    // once.
    CHECK(frame() == "");
    CHECK(frame() == "a");
    tickers().subscribe(b);
    tickers().subscribe(c);
    CHECK(frame() == "a");
    // Newcomers join behind those already there, the latest first: b then c gives "acb".
    CHECK(frame() == "acb");
    tickers().unsubscribe(c);
    tickers().unsubscribe(c);
    CHECK(frame() == "ab");
    tickers().subscribe(c);
    tickers().unsubscribe(c);
    frame();
    CHECK(frame() == "ab");
}

TEST_CASE_FIXTURE(Fixture, "a subscriber may end another, or come back itself, within the frame") {
    const auto victim = subscriber('v');
    // Declared before it is assigned, because its own body names it.
    platform::Callback<> killer;
    killer = subscriber('k', [&] {
        tickers().unsubscribe(victim);
        tickers().unsubscribe(killer);
        tickers().subscribe(killer);
    });
    const auto faulty = subscriber('f', [] { throw std::runtime_error("a subscriber's fault"); });
    tickers().subscribe(faulty);
    tickers().subscribe(victim);
    tickers().subscribe(killer);
    frame();
    // The newcomers stand as k, v, f. k removes v before its turn, and f's exception must not
    // escape the frame. Having left and come back, k is last on the next frame.
    CHECK(frame() == "kf");
    CHECK(frame() == "fk");
}

TEST_CASE_FIXTURE(Fixture, "a second is told after a thousand milliseconds, in the background too") {
    int seconds = 0;
    const auto count = platform::Callback<const platform::Notification&>::unowned([&] { ++seconds; });
    facade.addListener(BaseNotifications::TICKER_STEP_SECOND, count);
    // 25 steps make 2500 ms: the first second is full at i = 9 with the flag false, the next at i
    // = 19 with it true.
    for (int i = 0; i < 25; ++i) platform::Timers::advance(100, i > 12);
    CHECK(seconds == 2);
}
