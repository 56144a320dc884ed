/*
 * Describes the life of a progress handle: it collects listeners, parents and children, finishes
 * once, tells those who wait, and goes back to its pool. The tests link handles with concat (a
 * parent waits for children) and merge (one handle takes over another's listeners and ties), then
 * finish or drop them. Listeners write into one log, so the order of calls and the data they got
 * are compared as one string.
 */
#include "tarvex/framework/common/progress.h"

#include <doctest/doctest.h>

#include "platform/facade/facade.h"

using namespace tarvex;
using platform::Body;
using platform::Ref;

namespace {

struct Fixture {
    // The facade is shared by the whole process; resetting it before and after keeps listeners of
    // one case out of the next.
    Fixture() { platform::Facade::instance().reset(); }
    ~Fixture() { platform::Facade::instance().reset(); }

    std::string log;
    Progress::ReadyListener note(std::string name) {
        // The name is captured by value, since the callback runs long after this call. An entry
        // reads name(data,user data), and a missing value leaves its side empty.
        return Progress::ReadyListener::unowned([this, name](const Result& result) {
            log +=
                name + "(" + result.data().value().asText() + "," + result.userData().value().asText() + ") ";
        });
    }
};

}  // namespace

TEST_CASE_FIXTURE(
    Fixture, "a handle tells time, merged listeners, its own, parents and notifications, in this order") {
    auto& facade = platform::Facade::instance();
    const auto noteNotification = platform::Callback<const platform::Notification&>::unowned(
        [this](const platform::Notification& notification) { log += notification.name() + " "; });
    facade.addListener("first", noteNotification);
    facade.addListener("second", noteNotification);

    const auto parentA = Progress::get(note("parentA"));
    const auto parentB = Progress::get(note("parentB"));
    // The second argument is the listener's own user data, which comes back to it beside the
    // result.
    const auto progress = Progress::get(note("own"), "mine");
    const auto merged = Progress::get(note("merged"), "theirs");
    const auto plain = Progress::get(note("plain"));
    parentA->concat(progress);
    parentB->concat(progress);
    progress->merge(*merged);
    progress->merge(*plain);
    progress->addProgressVarianceListener(Progress::VarianceListener::unowned([this] { log += "time "; }));
    progress->addCompleteNotification("first");
    progress->addCompleteNotification("second");

    // Merged listeners get this handle's data but keep their own user data, "theirs". Parents are
    // told without the child's data. Parents and notifications go from the last added to the
    // first, hence B before A and second before first.
    progress->finishProcess("data");
    CHECK(log == "time merged(data,theirs) plain(data,) own(data,mine) parentB(,) parentA(,) second first ");
    CHECK(merged->inPool());
}

TEST_CASE_FIXTURE(Fixture, "a finished handle takes nothing any more") {
    const auto progress = Progress::get();
    progress->finishProcess();
    CHECK_THROWS_WITH(progress->finishProcess(), "Progress object already in pool.");
    CHECK_THROWS_WITH(progress->addReadyListener(note("late")), "Progress object already in pool.");
    // Even reading the time is refused, so a handle must not be asked anything once it has
    // finished.
    CHECK_THROWS_WITH(progress->time(), "Progress object already in pool.");
}

TEST_CASE_FIXTURE(Fixture, "a parent shows the weighted mean and ends with its last child") {
    const auto parent = Progress::get(note("parent"));
    const auto light = parent->concat();
    // Light has the default weight 1 and heavy has 3, so half of heavy makes 0.5 * 3 / 4 = 0.375.
    // With light done it is (1 + 1.5) / 4 = 0.625.
    const auto heavy = parent->concat(Progress::get({}, {}, "heavy"), 3);
    heavy->setTime(0.5);
    CHECK(parent->time() == doctest::Approx(0.375));
    light->finishProcess("unnamed");
    CHECK(parent->time() == doctest::Approx(0.625));
    std::size_t results = 0;
    // A parent lists the results of its named children only, so light's is left out. The count is
    // kept outside to prove that this listener ran.
    parent->addReadyListener(Progress::ReadyListener::unowned([&](const Result& result) {
        results = result.resultsList().size();
        CHECK(result.resultsList().at("heavy").value().asText() == "x");
    }));
    heavy->finishProcess("x");
    CHECK(log == "parent(,) ");
    CHECK(results == 1);
}

TEST_CASE_FIXTURE(Fixture, "a handle that is held open ends when it is let go") {
    const auto parent = Progress::get(note("parent"));
    parent->setFinishWithChildren(false);
    // The only child is done, but the parent is held open and must not end yet; letting it go two
    // lines below ends it at once.
    parent->concat()->finishProcess();
    CHECK(log.empty());
    parent->setFinishWithChildren(true);
    CHECK(log == "parent(,) ");

    log.clear();
    const auto forgetful = Progress::get(note("forgetful"));
    forgetful->setFinishWithChildren(false);
    // The returned handle is gone by the end of the line. failDropped() settles such children, and
    // then the parent is free to end.
    forgetful->concat();  // nobody holds the child
    Progress::failDropped();
    forgetful->setFinishWithChildren(true);
    CHECK(log == "forgetful(,) ");

    const auto childless = Progress::get(note("childless"));
    childless->setFinishWithChildren(false);
    // Letting go ends a handle only if it has had children; this one goes on waiting for its own
    // finishProcess().
    childless->setFinishWithChildren(true);
    CHECK_FALSE(childless->inPool());
}

TEST_CASE_FIXTURE(Fixture, "forced data wins unless it counts as false") {
    // The second and third values count as false, so the data given at the finish is used instead.
    for (const auto& [forced, expected] :
         {std::pair<Body, std::string>{"forced", "forced"}, {"", "given"}, {0, "given"}}) {
        log.clear();
        const auto progress = Progress::get(note("ready"));
        progress->forceResultData(forced);
        progress->finishProcess("given");
        CHECK(log == "ready(" + expected + ",) ");
    }
}

TEST_CASE_FIXTURE(Fixture, "merging keeps the parents and children waiting for the one that stays") {
    const auto parent = Progress::get(note("parent"));
    const auto stays = parent->concat();
    const auto goes = parent->concat();
    const auto child = goes->concat();
    // Without this the end of the child taken over would finish the handle by itself, and the
    // check on the empty log would not hold.
    stays->setFinishWithChildren(false);
    // The parent waited for both handles and now waits for one. The child of the merged handle
    // counts for the one that stays.
    stays->merge(*goes);
    child->finishProcess();
    CHECK(log.empty());
    stays->finishProcess();
    CHECK(log == "parent(,) ");
}

TEST_CASE_FIXTURE(Fixture, "where no answer comes, parents go on and listeners stay silent") {
    const auto parent = Progress::get(note("parent"));
    const auto failing = parent->concat(Progress::get(note("failing")));
    auto dropped = parent->concat(Progress::get(note("dropped")));
    // The failed handle returns to its pool, but its own listener is not called: there is no
    // result to give it.
    failing->fail("no connection");
    CHECK(failing->inPool());
    // Giving up the last reference tells nobody yet. The parent moves on only when failDropped()
    // is called.
    dropped.reset();
    CHECK(log.empty());
    Progress::failDropped();
    CHECK(log == "parent(,) ");
}

TEST_CASE_FIXTURE(Fixture, "an error in a listener does not keep the others waiting") {
    const auto progress = Progress::get(
        Progress::ReadyListener::unowned([] { throw platform::ThrowError("a listener's fault"); }));
    progress->addReadyListener(note("next"));
    // The listener's exception does not come out here: the next listener is served and the handle
    // still returns to its pool.
    progress->finishProcess();
    CHECK(log == "next(,) ");
    CHECK(progress->inPool());
}
