/*
 * Tests the base that the platform stands on: counted objects with weak references and class
 * records, callbacks and listener lists, and the Value type with its JSON and AMF forms. Bell and
 * Tower are the objects whose lives are followed, and a bell's count shows which calls came
 * through. The Value cases go from plain reading to odd numbers and then to damaged input, where a
 * refusal shows as an absent value.
 */
#include <doctest/doctest.h>

#include "platform/core/callback.h"
#include "platform/core/value.h"

using namespace platform;

namespace {

struct IBell {
    virtual ~IBell() = default;
    virtual int rings() const = 0;
};

class Bell : public Object, public IBell {
public:
    int rings() const override { return count; }
    void ring() { ++count; }
    void ringTimes(int times) { count += times; }
    int count = 0;
};

class Tower : public Object {
public:
    Tower() : bell(make<Bell>()), self(this) {}  // an object may be held while it is made
    Ref<Bell> bell;
    Weak<Tower> self;
};

// Counts the bells alive in the whole program, so a bell left over by another test would upset the
// checks.
std::int64_t bells() { return classOf<Bell>().living; }

}  // namespace

TEST_CASE("an object lives as long as it is held, and knows its class") {
    Weak<Bell> seen;
    {
        const Ref<Tower> tower = make<Tower>();
        const Ref<IBell> asInterface = tower->bell;
        seen = tower->bell;
        // The two holders are the tower's own member and asInterface; the weak reference seen
        // doesn't count.
        CHECK(tower->bell->holders() == 2);
        CHECK(&classOf(*tower) == &classOf<Tower>());
        CHECK(classOf<Tower>().name == "Tower");
        CHECK(tower->self.get() == tower.get());
        CHECK(bells() == 1);
    }
    CHECK_FALSE(seen);
    CHECK(bells() == 0);
    CHECK(refCast<Bell>(classOf<Bell>().create())->count == 0);
}

TEST_CASE("a callback belongs to one life of its owner") {
    const Ref<Bell> bell = make<Bell>();
    // A method may take fewer arguments than the callback passes: ring drops both, ringTimes takes
    // the int. One ring and five more make 6.
    const Callback<int, std::string> ring{bell.get(), &Bell::ring};
    const Callback<int, std::string> times{bell.get(), &Bell::ringTimes};
    ring(5, "");
    times(5, "");
    CHECK(bell->count == 6);
    CHECK(ring == Callback<int, std::string>{bell.get(), &Bell::ring});
    CHECK_FALSE(ring == times);

    bell->endLife();
    ring(5, "");
    // A new life doesn't wake callbacks bound in the former one. The old ring stays silent, the
    // count stays 6, and it no longer equals a callback bound now.
    bell->beginLife();
    ring(5, "");
    CHECK(bell->count == 6);
    CHECK_FALSE(ring == Callback<int, std::string>{bell.get(), &Bell::ring});
}

TEST_CASE("a list of listeners may change, and go, while it is walked") {
    const Ref<Bell> first = make<Bell>();
    Ref<Bell> second = make<Bell>();
    // Held by pointer so that a listener can destroy the list in the middle of its own dispatch.
    auto list = std::make_unique<ListenerList<int>>();
    int lateCalls = 0;
    // The first listener frees the owner of the second, adds one more and destroys the list. The
    // walk must then skip the second, leave the added one uncalled and still reach Bell::ring.
    list->add({first.get(), [&] {
                   second = nullptr;
                   list->add({first.get(), [&] { ++lateCalls; }});
                   list = nullptr;
               }});
    list->add({second.get(), [&] { FAIL("its owner has gone"); }});
    list->add({first.get(), &Bell::ring});
    // The same owner and method are taken once only; a second entry would make the count 2.
    CHECK_FALSE(list->add({first.get(), &Bell::ring}));
    list->dispatch(1);
    CHECK(first->count == 1);
    CHECK(lateCalls == 0);
}

TEST_CASE("a value reads with defaults and copies by meaning") {
    // The key "a" comes twice: the later value, 40, wins, but it keeps the first one's place in
    // the written JSON.
    Value value = parseJson(R"({"a": 1.5, "b": [true, null, "x"], "a": 40, "c": {"d": -3}})");
    CHECK(value.number("a") == 40);
    CHECK(value["b"].size() == 3);
    CHECK(value["b"].at(1).isNull());
    // Null is a value that is there, while an index past the end gives an absent one.
    CHECK(value["b"].at(9).isAbsent());
    CHECK(value["c"].integer("d") == -3);
    CHECK(value.text("a", "none") == "none");

    const Value copy = value;
    // Editing the nested object must leave the earlier copy at -3, even if the two share storage
    // inside.
    value.edit("c").set("d", 7);
    CHECK(copy["c"].integer("d") == -3);
    CHECK(toJson(value) == R"({"a":40,"b":[true,null,"x"],"c":{"d":7}})");
    CHECK(parseAmf(toAmf(value)) == value);

    Value large = Value::object();
    for (int i = 0; i < 100; ++i) large.set(std::to_string(i), i);
    // Erasing from the middle must not lose the keys behind it, so "99" is looked up afterwards.
    large.erase("50");
    CHECK(large.integer("99") == 99);
    CHECK_FALSE(large.has("50"));
    CHECK(parseAmf(toAmf(large)) == large);
}

TEST_CASE("numbers in JSON are read as they are written, also the odd ones") {
    struct Row {
        std::string text;
        Value value;  // absent: refused
    };
    const std::string zeros(400, '0');
    // 9007199254740993 is 2^53 + 1, which a double can't hold, so it rounds to the even neighbour.
    // Too small a number becomes 0, too large a one is refused. The size is judged with the
    // exponent applied: a 5 in the 401st decimal place times 10^401 is 5.
    for (const auto& [text, value] : std::initializer_list<Row>{{"-2147483648", -2147483648.0},
                                                                {"9007199254740993", 9007199254740992.0},
                                                                {"0.1e1", 1},
                                                                {"1e-400", 0},
                                                                {"0." + zeros + "1", 0},
                                                                {"0." + zeros + "5e401", 5},
                                                                {"1e400", {}},
                                                                {"123456789e305", {}},
                                                                {"1" + zeros, {}},
                                                                {"01", {}},
                                                                {"1.", {}}}) {
        CAPTURE(text);
        CHECK(parseJson(text) == value);
    }
}

TEST_CASE("damaged data are refused") {
    std::string error;
    CHECK(parseJson("{\"a\": ", &error).isAbsent());
    CHECK_FALSE(error.empty());
    // A reader that called itself for each bracket without a limit could run out of stack here.
    CHECK(parseJson(std::string(100000, '[')).isAbsent());
    // Half of a surrogate pair is no character, whether it is the first half, the second, or part
    // of a key.
    for (const char* halfCharacter : {R"("\ud83d")", R"("\ude00")", R"({"\ude00": 1})"})
        CHECK(parseJson(halfCharacter).isAbsent());

    const auto whole =
        toAmf(Value::object({{"list", Value::list({1, 2.5, "text"})}, {"large", 1e9}, {"minus", -5}}));
    // Cuts the data at each length from 0 to one byte short; no beginning may pass for a whole.
    for (std::size_t length = 0; length < whole.size(); ++length) {
        CHECK(parseAmf(std::span(whole).first(length)).isAbsent());
    }
    CHECK(parseAmf(std::vector<std::uint8_t>{0x09, 0xFF, 0xFF, 0xFF, 0xFF}).isAbsent());

    // Each list holds the one before it twice.
    constexpr std::uint8_t lists = 40, list = 0x09, noNames = 0x01;
    // A count is shifted left by one, with the low bit saying that the list follows here. The
    // outer list announces 41 items: one empty list and the 40 added below.
    std::vector<std::uint8_t> doubling{list, (lists + 1) << 1 | 1, noNames, list, 0 << 1 | 1, noNames};
    for (std::uint8_t former = 1; former <= lists; ++former) {
        // With the low bit clear the number refers to an earlier list. The outer one is 0 and the
        // empty one 1, so step 1 holds the empty list twice. After 40 steps these 286 bytes stand
        // for 2^40 empty lists, too many to unfold.
        const std::uint8_t reference = static_cast<std::uint8_t>(former << 1);
        doubling.insert(doubling.end(), {list, 2 << 1 | 1, noNames, list, reference, list, reference});
    }
    CHECK(parseAmf(doubling).isAbsent());
}
