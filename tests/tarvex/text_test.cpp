/*
 * Fixes by example what the small utilities return: text formatting, splitting, numbers,
 * identifiers, the keyed dispatcher, the object pool and the log listeners. Most checks are single
 * calls with an odd input. The dispatcher, pool and log cases are sequences in which earlier calls
 * set up the later checks, so their order matters.
 */
#include <doctest/doctest.h>

#include <regex>

#include "tarvex/utils/dispatcher.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/pool.h"
#include "tarvex/utils/string_utility.h"
#include "tarvex/utils/words.h"

using namespace tarvex;

TEST_CASE("placeholders are filled one after another, if the first is there") {
    CHECK(StringUtility::format("count{0}.txt", 3) == "count3.txt");
    CHECK(StringUtility::format("{1}-{0}-{0}", "a", 0.5) == "0.5-a-a");
    // Without {0} in the text nothing is filled, not even a placeholder that has an argument.
    CHECK(StringUtility::format("only {1}", "a", "b") == "only {1}");
    // A null is written out as a word, and placeholders beyond the arguments stay as they are.
    CHECK(StringUtility::format("{0} {1} {2}", nullptr) == "null {1} {2}");
    // Filling goes by rising number over the whole text, so the {1} brought in by the first
    // argument is filled in turn. A {0} brought in by the same argument is not, as the next line
    // shows.
    CHECK(StringUtility::format("{0}", "{1}", "second") == "second");
    CHECK(StringUtility::format("{0}", "{0}") == "{0}");
    CHECK(StringUtility::format("{0}") == "{0}");
}

TEST_CASE("a list in one text is split without its empty pieces, and joined with them") {
    CHECK(split(",1,22,,7,", ',') == std::vector<std::string>{"1", "22", "7"});
    CHECK(split("", ',').empty());
    CHECK(join({"", "a", "b"}, ", ") == ", a, b");
}

TEST_CASE("numbers and times as the player reads them") {
    CHECK(StringUtility::formatNumber(1000000) == "1 000 000");
    // Groups of three are counted from the end, and the sign stands apart like a group of its own.
    CHECK(StringUtility::formatNumber(-123) == "- 123");
    // Cut and not rounded: 1999 stays 1K, and 2500000 below gives 2M.
    CHECK(StringUtility::transformMoney(1999) == "1K");
    CHECK(StringUtility::transformMoney(2500000) == "2M");
    // Six characters would end inside "two_three", so the text is cut back to the last whole word.
    CHECK(StringUtility::subString("one two_three", 6) == "one");
    // A repeated name keeps its last value, which ends at the second equals sign: "2=3" gives "2".
    // A name without a sign gives null.
    CHECK(StringUtility::parseParams("a=1&b&a=2=3") == platform::Value::object({{"a", "2"}, {"b", nullptr}}));
}

TEST_CASE("identifiers differ and have their form") {
    const std::string one = GloballyUniqueIdentifier::create();
    CHECK(std::regex_match(one, std::regex("[0-9A-F]{8}(-[0-9A-F]{4}){3}-[0-9A-F]{12}")));
    CHECK(one != GloballyUniqueIdentifier::create());
}

TEST_CASE("a dispatcher files listeners under keys") {
    std::string heard;
    Dispatcher<int, int> dispatcher;
    using Listener = Dispatcher<int, int>::Listener;
    const Listener both =
        Listener::unowned([&](int a, int b) { heard += std::to_string(a) + std::to_string(b); });
    const Listener self = Listener::unowned([&] {
        // Takes itself away in the middle of a dispatch, and under both of its keys. The later
        // dispatch to "default" is therefore silent.
        heard += "s";
        dispatcher.removeListener(self);
    });
    dispatcher.addListener(both, 5);
    // The number 5 and the text "5" are one key, and the same listener is kept there once: "12" is
    // heard a single time.
    dispatcher.addListener(both, "5");
    dispatcher.addListener(self, 5);
    dispatcher.addListener(self);
    dispatcher.dispatch("5", 1, 2);
    dispatcher.dispatch("default", 3, 4);
    CHECK(heard == "12s");
    dispatcher.removeKey(5);
    CHECK_FALSE(dispatcher.hasListeners());
    CHECK_THROWS(dispatcher.removeListener(Listener()));
}

namespace {
struct Bird final : platform::Object, IImmortal {
    void onUse(const std::vector<platform::Body>& arguments) override {
        // Also cleared when there are no arguments, so a bird used again does not keep the name of
        // its former life.
        name = arguments.empty() ? "" : arguments[0].value().asText();
    }
    void onSave() override { ++saved; }
    std::string name;
    int saved = 0;
};
}  // namespace

TEST_CASE("a pool gives out only what nobody holds") {
    Pool pool(&platform::classOf<Bird>());
    auto bird = pool.a("Kessu").get<Bird>();
    CHECK(bird->name == "Kessu");
    const platform::Weak<Bird> formerLife = bird;
    // Putting the bird back ends her old life: weak references from before are empty, although the
    // test still holds her.
    pool.put(bird);
    CHECK(bird->saved == 1);
    CHECK_FALSE(formerLife);
    const auto other = pool.get<Bird>();
    // The first bird is in the pool but still held here, so another one has to be handed out.
    CHECK(other != bird);
    // A bare address does not count as holding; it only lets the test recognise the object after
    // the release.
    const Bird* address = bird.get();
    bird.reset();
    CHECK(pool.get<Bird>().get() == address);

    pool.limit = 0;
    // With no room left the pool does not keep the bird, and onSave() is not called for it.
    pool.put(other);
    CHECK(pool.inPool() == 0);
    CHECK(other->saved == 0);
}

TEST_CASE("log listeners get the level and the parts of each line") {
    std::vector<std::string> heard;
    const auto listener = log::Listener::unowned([&](const std::vector<std::string>* parts) {
        if (parts) heard = *parts;
    });
    log::addLogListener(listener);
    log::addLogListener(listener);
    // The channel is not among the parts; the values that follow are turned into text one by one.
    log::infoch("http", "x", 1, nullptr);
    CHECK(heard == std::vector<std::string>{"INFO:", "x", "1", "null"});
    // The time goes in second place, between level and text, as eight characters. The switch is
    // global and is turned off again at once.
    log::showTime = true;
    log::infoch("http", "x");
    log::showTime = false;
    REQUIRE(heard.size() == 3);
    CHECK(heard[1].size() == 8);
    CHECK(heard[2] == "x");
    // The listener refers to the local vector, so it has to leave the log before the case ends.
    log::removeLogListener(listener);
}
