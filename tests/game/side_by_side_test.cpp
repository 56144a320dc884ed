// Three telephones of one player, all open, and one server: what he wins, buys and is given on any is his on
// all, whatever gets lost, is minimised or killed. The devices are the program of tests/plug/device.cpp;
// the ledger is kept here.

#include <doctest/doctest.h>

#include <array>
#include <optional>
#include <random>

#include "support/ledger.h"
#include "support/player.h"
#include "support/server_process.h"

using platform::Value;
using test::Goods;

namespace {

constexpr std::int64_t hour = 3600'000;

/// What they have in common. Coins stay on their device, and lives grow.
Goods sharedOf(const Goods& goods) {
    Value shared = goods.toValue();
    for (const char* own : {"coins", "life", "quarters of an hour of endless lives"}) shared.erase(own);
    return Goods::from(shared);
}

/// What he can have done on each of them before it has heard of the other, and so counts once.
bool isMark(const std::string& good) {
    return good == "open level" || good.find(" of ") != std::string::npos;
}

class Telephone {
public:
    Telephone(std::filesystem::path folder, std::string server, bool isFirst)
        : folder_(std::move(folder)), server_(std::move(server)), isFirst_(isFirst) {}

    /// Takes it into his hands, and starts the game where it does not run.
    void take(std::int64_t now, bool isReached, unsigned seed) {
        booked = {};
        first_.reset();
        Value order = Value::object({{"do", "return"}, {"now", now}, {"isReached", isReached}});
        if (game_) {
            follow(order);
        } else {
            order.set("folder", folder_.string())
                .set("server", server_)
                .set("isFirst", isFirst_)
                .set("seed", seed);
            game_.emplace(
                std::vector<std::string>{test::buildFolder() / "tests/played_device", toJson(order)});
            hear();
        }
    }
    /// False when there is nothing of that kind to do.
    bool perform(const std::string& deed) { return follow(Value::object({{"do", deed}})); }
    void minimise() { follow(Value::object({{"do", "minimise"}})); }
    void kill() { game_.reset(); }

    /// What the game has now, what it has gained since he has taken it, and what the ledger says of that.
    Goods holds, booked;
    Goods gained() const { return holds - *first_; }

private:
    bool follow(const Value& order) {
        game_->tell(toJson(order));
        return hear();
    }

    bool hear() {
        std::string said;
        for (std::string line; !(line = game_->readLine()).empty() || !game_->hasEnded();) {
            const Value report = platform::parseJson(line);
            if (report.has("books")) booked = booked + Goods::from(report["books"]);
            if (report.has("holds")) holds = Goods::from(report["holds"]);
            if (report.has("holds") && !first_) first_ = holds;
            if (report.has("done")) return report.flag("did");
            said += "\n" + line.substr(0, 500);
        }
        throw std::runtime_error("the game has ended:" + said);
    }

    std::filesystem::path folder_;
    std::string server_;
    bool isFirst_;
    std::optional<test::Process> game_;
    std::optional<Goods> first_;
};

/// A life on three telephones, by lot.
class SideBySide {
public:
    explicit SideBySide(unsigned seed) : chance_(seed) {}

    void play(int turns) {
        tell("clock", Value::object({{"now", now_ / 1000}}));
        pick(0, true);
        all_ = sharedOf(phones_[0].holds);
        for (int turn = 0; turn < turns; ++turn) {
            CAPTURE(turn);
            now_ += 8 * hour;
            tell("clock", Value::object({{"now", now_ / 1000}}));
            // The others are new at first, and have to hear of the account before he can play on them.
            const int isNew = turn + 1 < telephones ? turn + 1 : 0;
            const bool isReached = isNew || draw(4) > 0;
            tell("down", Value::object({{"down", !isReached}}));
            if (!isNew) loseSome("auth");
            loseSome("mergeProgress");
            playOn(isNew ? isNew : draw(telephones), isReached);
        }
        compare();
    }

private:
    void pick(int phone, bool isReached) {
        phones_[static_cast<std::size_t>(phone)].take(now_, isReached, static_cast<unsigned>(draw(1000)));
    }

    void playOn(int number, bool isReached) {
        static const std::vector<std::string> local{"win",     "win",   "loss",   "refill",
                                                    "booster", "chest", "toucan", "repair"},
            all{"win", "win", "booster", "store", "gift", "gift", "repair", "wheel", "chest"};
        const auto& deeds = isReached ? all : local;
        pick(number, isReached);
        Telephone& phone = phones_[static_cast<std::size_t>(number)];
        for (int i = 0; i < 3; ++i) {
            const std::string& deed = deeds[static_cast<std::size_t>(draw(static_cast<int>(deeds.size())))];
            CAPTURE(deed);
            if (draw(2) == 0) loseSome("mergeProgress");
            phone.perform(deed);
        }
        enter(phone);
        draw(2) == 0 ? phone.minimise() : phone.kill();
    }

    /// Into the ledger.
    void enter(const Telephone& phone) {
        const Goods gained = sharedOf(phone.gained());
        CHECK(toJson(gained.toValue()) == toJson(sharedOf(phone.booked).toValue()));
        all_ = all_ + gained;
    }

    /// Once each has told all that it knows, all hold what the ledger says.
    void compare() {
        tell("down", Value::object({{"down", false}}));
        for (int visit = 0; visit < 2 * telephones; ++visit) {
            now_ += hour;
            tell("clock", Value::object({{"now", now_ / 1000}}));
            pick(visit % telephones, true);
            enter(phones_[static_cast<std::size_t>(visit % telephones)]);
        }
        takeBackSecondPrices();
        const Value held = sharedOf(phones_[0].holds).toValue(), all = all_.toValue();
        for (const auto& [good, number] : all.fields()) {
            CAPTURE(good);
            if (!isMark(good)) CHECK(held.integer(good) == number.asInt());
        }
        for (const Telephone& phone : phones_) CHECK(toJson(sharedOf(phone.holds).toValue()) == toJson(held));
    }

    /// Whatever he has repaired on each of them costs its feathers once, and gives feathers once.
    void takeBackSecondPrices() {
        const Value ruins = contentFile("offline/cms.json")["meta"]["metas"];
        for (const Value& ruin : ruins.items()) {
            const int given = Goods::promisedBy(ruin["rewards"])["feather"];
            for (int times = all_["repair of " + ruin.text("alias")]; times > 1; --times)
                all_ = all_ + Goods{{"feather", ruin.integer("feather") - given}};
        }
    }

    void loseSome(const char* request) {
        if (draw(2) == 0) return;
        const bool isPush = std::string_view(request) == "mergeProgress";
        const char* const faults[]{"dropBefore", "dropAfter", "holdUp"};
        tell("fault",
             Value::object(
                 {{"request", request}, {"fault", faults[draw(isPush ? 3 : 2)]}, {"times", 1 + draw(3)}}));
    }
    void tell(const std::string& what, const Value& body) {
        server_.respond({"/testing/" + what, toJson(body)});
    }
    int draw(int count) { return static_cast<int>(chance_() % static_cast<unsigned>(count)); }

    static constexpr int telephones = 3;
    test::Folder disk_;
    test::ServerProcess server_{disk_ / "server"};
    std::array<Telephone, telephones> phones_{Telephone{disk_ / "first", server_.address, true},
                                              Telephone{disk_ / "second", server_.address, false},
                                              Telephone{disk_ / "third", server_.address, false}};
    std::mt19937 chance_;
    std::int64_t now_ = Player::firstDate;
    Goods all_;
};

}  // namespace

TEST_CASE("three telephones that are all open agree with the ledger") { SideBySide(1).play(6); }

TEST_SUITE("long") {
    TEST_CASE("three telephones that are all open for a week agree with the ledger") {
        // One alone: SEED=17.
        const char* const one = std::getenv("SEED");
        const unsigned first = one ? static_cast<unsigned>(std::atoi(one)) : 10;
        for (unsigned seed = first; seed < (one ? first + 1 : 22); ++seed) {
            CAPTURE(seed);
            SideBySide(seed).play(21);
        }
    }
}
