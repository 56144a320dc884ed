/*
 * Puts requests straight to a practice server, with no game and no network between, and checks the
 * answers. `Rules` gives a case a folder of its own, a server that accepts the testing requests,
 * and a clock that the case sets by whole days. What a game knows goes in by /api/mergeProgress
 * and comes back by /api/auth, so a typical case pushes, moves the clock or restarts, and logs in
 * again. A restart keeps only what the server has written to the folder.
 */
#include <doctest/doctest.h>

#include <set>

#include "platform/app/codec.h"
#include "platform/core/clock.h"
#include "server/server.h"
#include "support/folder.h"
#include "support/player.h"

using platform::Files;
using platform::parseJson;
using platform::Value;
using practice::Response;

namespace {

// In seconds, and exactly noon in UTC, so a case can add some minutes without reaching another
// day.
constexpr std::int64_t noon = 1'773'144'000, day = 24 * 60 * 60;

/// The rules alone, asked as the game would.
struct Rules {
    Rules() {
        Files::setContentFolder({});
        restart();
    }

    void restart() {
        // `emplace` destroys the old server before it builds the new one, so two never share the
        // folder. The second argument opens the /testing/ requests, which `setDay` needs; the
        // clock is set again because the server is new.
        server.emplace(folder / "practice", true);
        setDay(today);
    }
    // The day may also go backwards; `today` keeps it for the next restart.
    void setDay(int number) {
        today = number;
        post("/testing/clock", Value::object({{"now", noon + today * day}}));
    }
    Value post(const std::string& target, const Value& body = Value::object()) {
        return parseJson(server->respond({target, toJson(body)}).body);
    }
    Value login() { return post("/api/auth", parseJson(R"({"id": "1000", "friends": []})")); }
    Value push(int bonusTaken = 0, int takenOn = 0) {
        Value snapshot =
            parseJson(R"({"social_id": "1000", "curentLvl": "level_12", "feather": 3, "lives": 1})");
        // A day of 0 means no bonus, and the field is left out. The date is in milliseconds, while
        // the server's clock is set in seconds.
        if (bonusTaken) {
            snapshot.set("dailyBonus",
                         Value::object({{"day", bonusTaken}, {"date", (noon + takenOn * day) * 1000}}));
        }
        return post("/api/mergeProgress", snapshot);
    }
    int upload(const std::string& target, const std::string& name, const std::string& keyOf,
               const std::string& log = "log") {
        // The key is the MD5 of `keyOf`, so a case gets a wrong key by giving another text there
        // than the file's name.
        const std::string key = platform::md5(platform::bytesOf(keyOf));
        return server->respond({target, {}, {{"file", log, name}, {"key", key}, {"submit", "submit"}}})
            .status;
    }

    // Declared before the server, so it is destroyed after it and the server never outlives its
    // folder.
    test::Folder folder;
    std::optional<practice::Server> server;
    int today = 0;
};

}  // namespace

TEST_CASE("the login hands back what was pushed, brought up to now, and its key is the same for good") {
    Rules rules;
    const std::string key = rules.login().text("key");
    // Nothing has been pushed yet, so there is no level to hand back.
    CHECK_FALSE(rules.login().has("level"));
    rules.post("/api/mergeProgress",
               parseJson(R"({"social_id": "1000", "curentLvl": "level_3", "lvlResults": [
        {"alias": "level_1", "score": 700, "star": 3}, {"alias": "level_2", "score": 500, "star": 1}]})"));
    // Worse on level_1 than the push before and silent about level_2: the best result of each
    // level must survive, 700 points with 3 stars and 1 star.
    const Value pushed = parseJson(R"({"social_id": "1000", "curentLvl": "level_4", "feather": 3, "lives": 2,
        "livesRT": 600, "unlimitLC": 1500, "balloons": 7, "lockedEA": "episode_1", "unlockETC": 5000,
        "helpers": ["1001"], "curentLvlMoon": "moon_2", "device": "desk", "number": 17, "lvlResults": [
        {"alias": "level_1", "score": 400, "star": 1}, {"alias": "level_3", "score": 900, "star": 2}],
        "moonResults": [{"alias": "moon_1", "score": 80, "star": 1}]})");
    CHECK(rules.post("/api/mergeProgress", pushed).text("key") == key);
    rules.restart();
    // Must follow the restart, which sets the clock back to noon.
    rules.post("/testing/clock", Value::object({{"now", noon + 1000}}));
    const Value answer = rules.login();
    CHECK(answer.text("key") == key);
    // After 1000 seconds, the life due at 600 has come, which makes 3, and 400 seconds of the next
    // wait are gone, which leaves 1400. The unlimited lives fall from 1500 to 500 and the gate
    // from 5000 to 4000. The 7 balloons wait for nothing.
    const Value expected = parseJson(R"({"level": "level_4", "feather": 3, "lives": 3, "life_time": 1400,
        "unlimit_life": 500, "pushes": {"desk": 17},
        "ep_unlock": {"alias": "episode_1", "time_end": 4000, "helpers": ["1001"]},
        "moon": {"level": "moon_2", "level_results": {"moon_1": 80}, "lives": 7, "life_time": 0},
        "level_stars": [{"alias": "level_1", "star": 3}, {"alias": "level_2", "star": 1},
                        {"alias": "level_3", "star": 2}]})");
    // Only the fields named above are compared; the answer may hold more.
    for (const auto& [name, value] : expected.fields()) {
        CAPTURE(name);
        CHECK(toJson(answer[name]) == toJson(value));
    }
    CHECK(answer["level_results"].at(0).integer("score") == 700);
    CHECK_FALSE(answer.has("coins"));  // each device has its own purse

    CHECK(rules.post("/api/serverTest", Value::object({{"key", key}})).flag("status"));
    CHECK(rules.post("/api/serverTest", Value::object({{"key", "another"}})).integer("error") == 3);
}

TEST_CASE("only the device that has logged in last may push, and whoever names none") {
    Rules rules;
    // One body serves both requests: the login reads the id and friends, the push the social_id,
    // level and feathers.
    const auto ask = [&](const std::string& path, const std::string& device, int feathers = 0) {
        Value body = Value::object({{"id", "1000"},
                                    {"friends", Value::list()},
                                    {"social_id", "1000"},
                                    {"curentLvl", "level_2"},
                                    {"feather", feathers}});
        if (!device.empty()) body.set("device", device);
        return rules.post("/api/" + path, body);
    };
    ask("auth", "desk");
    CHECK(ask("mergeProgress", "desk", 1).flag("status"));
    ask("auth", "phone");
    // Which device logged in last must be known from the disk too.
    rules.restart();
    CHECK(ask("mergeProgress", "phone", 2).flag("status"));
    CHECK_FALSE(ask("mergeProgress", "desk", 1).flag("status"));
    // The 2 feathers are the phone's; the 1 that the desk pushed in between was refused and left
    // no trace. This login also makes the desk the last device again.
    CHECK(ask("auth", "desk").integer("feather") == 2);
    CHECK(ask("mergeProgress", "desk", 3).flag("status"));
    CHECK(ask("mergeProgress", "", 4).flag("status"));
}

TEST_CASE("a push that comes after a newer one, or after the next login, changes nothing") {
    Rules rules;
    const auto logIn = [&] {
        return rules.post("/api/auth", parseJson(R"({"id": "1000", "friends": [], "device": "desk"})"));
    };
    const auto push = [&](const Value& login, int number) {
        Value told = parseJson(R"({"social_id": "1000", "curentLvl": "level_2", "device": "desk"})");
        // The push returns the "login" value of the answer it follows, so the server can tell a
        // late push from a fresh one.
        told.set("login", login["login"]).set("number", number).set("feather", number);
        return rules.post("/api/mergeProgress", told);
    };
    const Value first = logIn();
    CHECK(push(first, 2).flag("status"));
    // The same number again is a retry and is accepted; a lower one is not.
    CHECK(push(first, 2).flag("status"));
    CHECK_FALSE(push(first, 1).flag("status"));
    const Value second = logIn();
    // The answer names the device, but the 3 feathers are not taken: the next login still shows 2.
    // That login is the third, so the push after it, which follows the second, is late as well.
    CHECK(push(first, 3).text("device") == "desk");
    CHECK(logIn().integer("feather") == 2);
    CHECK_FALSE(push(second, 4).flag("status"));
    // Numbers are compared only within one login, so 1 is good again after a new one.
    CHECK(push(logIn(), 1).flag("status"));  // its clock was set back
}

TEST_CASE("the login greets on the birthday") {
    Rules rules;  // on the 10th of March
    for (const auto& [born, greets] : {std::pair{"1990-03-10", true}, {"1990-03-11", false}, {"", false}}) {
        CAPTURE(born);
        const Value login = rules.post(
            "/api/auth", Value::object({{"id", "1000"}, {"friends", Value::list()}, {"birthday", born}}));
        CHECK(login.flag("birthday") == greets);
    }
}

TEST_CASE("a task is given only to a player who can do it") {
    struct Row {
        const char* kind;
        int level;
        bool given;
    };
    Rules rules;
    const auto isGiven = [&](const Row& row) {
        Value asked = parseJson(R"({"event": "create", "types": {"tucan": "none", "father": "none"}})");
        asked.set("level", "level_" + std::to_string(row.level));
        // One answer need not hold every kind, so a kind counts as withheld only after 100 answers
        // without it. The first sight of it ends the search.
        for (int tries = 0; tries < 100; ++tries) {
            const Value answer = rules.post("/api/questsGetInfoCache", asked);
            for (const Value& task : answer["quests"].items()) {
                REQUIRE(task["reward"].at(0).integer("count") > 0);
                if (task.text("cond") == row.kind) return true;
            }
        }
        return false;
    };
    // Rows of the same kind mark where a rule changes: the violet balls are refused at 33 and
    // given at 34, an episode is refused at 21 and given at 22.
    for (const Row& row : {Row{"collect_violet_ball", 33, false},
                           {"collect_violet_ball", 34, true},
                           {"pass_levels", 22, true},
                           {"pass_levels", 23, false},  // the gate is behind level 25
                           {"pass_levels", 26, true},
                           {"earn_stars", lastLevel(), false},
                           {"complete_episode", 21, false},
                           {"complete_episode", 22, true},
                           {"complete_planet", 24, true},
                           {"complete_planet", 39, false},  // another map of that continent follows
                           {"complete_planet", lastLevel(), true},
                           {"send_life", 30, false}}) {  // he has not logged in
        INFO(row.kind, " at level ", row.level);
        CHECK(isGiven(row) == row.given);
    }
}

TEST_CASE("the reward for an invitation is repeated until a push follows a login that carried it") {
    Rules rules;
    const auto loginWithTheRaven = [&] {
        return rules.post("/api/auth", parseJson(R"({"id": "1000", "friends": ["1005"]})"))["invited"];
    };
    CHECK(loginWithTheRaven().isAbsent());
    rules.post("/api/invite", parseJson(R"({"id": "1000", "users": ["1005", "a stranger"]})"));
    // This push follows a login that carried no reward, so it must not settle the one just earned.
    rules.push();
    // The stranger earns nothing, as he is not among the friends of the login.
    CHECK(loginWithTheRaven().text("users") == "1005");
    rules.restart();
    // No push came since the last login, so the reward is there again, even after the restart. The
    // next push settles it.
    CHECK(loginWithTheRaven().integer("coins") == 5);
    rules.push();
    CHECK(loginWithTheRaven().isAbsent());
}

TEST_CASE("the letter of the day waits for a login that knows the friends") {
    Rules rules;
    rules.login();
    rules.setDay(rules.today + 1);
    // A login without friends gets no letter and does not use up the day's: the next one, on the
    // same day, still brings it.
    CHECK(rules.login()["messages"].size() == 0);
    const Value login = rules.post("/api/auth", parseJson(R"({"id": "1000", "friends": ["1001"]})"));
    CHECK(login["messages"].size() == 1);
}

TEST_CASE("a push that comes once more does not take a bird's next letter for the former one") {
    Rules rules;
    const Value key = rules.login()["key"];
    // A taken letter is named by its kind and sender only, so the bird's next letter has the same
    // name as this one.
    const Value taken = parseJson(R"({"social_id": "1000", "takenMessages": ["accept_life/1001"]})");
    for (const char* request : {"sendMessage", "acceptMessage", "mergeProgress", "sendMessage"}) {
        const bool asks = std::string_view(request) == "sendMessage";
        Value letter = parseJson(R"({"friends": ["1001"]})");
        letter.set("key", key);
        letter.set("alias", asks ? "send_life_ask" : "accept_life");
        // Each asking falls on a new day: the first on day 1, the second on day 2.
        if (asks) rules.setDay(rules.today + 1);
        rules.post(std::string("/api/") + request,
                   std::string_view(request) == "mergeProgress" ? taken : letter);
    }
    // The same push again, now after the second asking. Its answer is due on day 3 and must not be
    // struck off as the letter taken before.
    rules.post("/api/mergeProgress", taken);
    rules.setDay(rules.today + 1);
    CHECK(rules.login()["messages"]["accept_life"].size() == 1);
}

// The game counts its helpers itself, so no run of it shows whether the server can count.
TEST_CASE("the third helper at a gate brings the next level, and there is never a fourth") {
    Rules rules;
    Value letter = parseJson(R"({"alias": "send_help_me", "friends": ["1001", "1002", "1003", "1004"]})");
    letter.set("key", rules.login()["key"]);
    rules.post("/api/mergeProgress", parseJson(R"({"social_id": "1000", "curentLvl": "level_25",
                                                   "lockedEA": "episode_2", "unlockETC": 600, "helpers": []})"));
    rules.post("/api/sendMessage", letter);
    letter.set("alias", "accept_help");
    const struct {
        const char *bird, *level;
        // The second 1001 is accepted but not counted twice. The third bird opens the gate and
        // brings level_26, so 1004 finds nothing to help with: no helpers and no "accepted".
        std::size_t helpers;
    } answers[] = {
        {"1001", "", 1}, {"1001", "", 1}, {"1002", "", 2}, {"1003", "level_26", 3}, {"1004", "", 0}};
    for (const auto& expected : answers) {
        CAPTURE(expected.bird);
        letter.set("friends", Value::list({expected.bird}));
        const Value answer = rules.post("/api/acceptMessage", letter);
        CHECK(answer["ep_unlock"]["helpers"].size() == expected.helpers);
        CHECK(answer.text("level") == expected.level);
        CHECK(answer.has("accepted") == (expected.helpers > 0));
    }
}

TEST_CASE("a friend keeps his distance, never goes back, and stops at the end of the map") {
    Rules rules;
    const Value key = rules.post("/api/auth", parseJson(R"({"id": "1000", "friends": ["1001"]})"))["key"];
    // The friend is 5 levels ahead: 12 makes 17, and falling back to level_3 leaves him there. The
    // last number is the largest 32-bit int, where adding 5 would overflow; he must stop at the
    // last level.
    const std::pair<const char*, int> rows[]{
        {"level_12", 17}, {"level_3", 17}, {"level_2147483647", lastLevel()}};
    for (const auto& [player, father] : rows) {
        rules.post("/api/mergeProgress", Value::object({{"social_id", "1000"}, {"curentLvl", player}}));
        const Value board =
            rules.post("/api/leaderBoard", Value::object({{"key", key}, {"alias", "episode_1"}}));
        REQUIRE(board["leaderboard"].size() == 1);
        CHECK(board["leaderboard"].at(0)["results"].items().back().text("alias") == game::levelAlias(father));
    }
}

TEST_CASE("an event is of a kind that the player can feed") {
    Rules rules;
    rules.push();  // at level 12, and he meets the first shaman at 25
    std::set<std::string> kinds;
    for (int round = 1; round <= 10; ++round) {
        kinds.insert(rules.post("/api/cacheEventInfo")["erating"].text("type"));
        // Two days are the length of an event, so each round begins when the last event is over.
        // The reward is asked for with a score of 0 before the next event is read.
        rules.setDay(2 * round);
        rules.post("/api/cacheEventReward", Value::object({{"score", 0}}));
    }
    // Enough different kinds must turn up, or the absence of the shaman would say little.
    CHECK(kinds.size() == 7);
    CHECK_FALSE(kinds.contains("shaman"));
}

TEST_CASE("daily bonuses follow one another, and begin again after the last or a missed day") {
    Rules rules;
    const struct {
        int day, offered;
        // An offer of 0 means that today's bonus is already taken. Day 6 is offered 2 but not
        // taken, so day 7 starts again at 1; day 9 has no visit, so day 10 does too.
        bool takes;
    } visits[] = {{0, 1, false}, {0, 1, true}, {0, 0, false}, {1, 2, true}, {2, 3, true}, {3, 4, true},
                  {4, 5, true},  {5, 1, true}, {6, 2, false}, {7, 1, true}, {8, 2, true}, {10, 1, true}};
    int taken = 0, takenOn = 0;
    for (const auto& visit : visits) {
        CAPTURE(visit.day);
        rules.setDay(visit.day);
        // The bonus named here still has its old date, so it must not count as taken today.
        rules.push(taken, takenOn);  // a game that was left running names the former bonus still
        CHECK(rules.login()["daily"].integer("day") == visit.offered);
        taken = visit.takes ? visit.offered : 0;
        takenOn = visit.day;
        // The bonus of day 3 reaches the server only with the first push of day 4. Its date still
        // shows day 3, so the row goes on with 5.
        if (visit.day != 3) rules.push(taken, takenOn);  // once it hears of it only on the next day
    }
}

TEST_CASE("a clock that ran ahead for a day holds up neither the event nor the daily bonus") {
    Rules rules;
    const auto secondsLeft = [&] { return rules.post("/api/cacheEventInfo")["erating"].number("end"); };
    rules.setDay(400);
    CHECK(secondsLeft() == 2 * day);
    // The bonus is taken with a date 400 days ahead, as a game with the same wrong clock would do.
    rules.push(rules.login()["daily"].integer("day"), 400);
    rules.setDay(0);
    // The event must not keep 402 days to run when the clock is right again; it gets a full two
    // days. The bonus counts as today's, so none is offered now and the second follows tomorrow.
    CHECK(secondsLeft() == 2 * day);
    CHECK_FALSE(rules.login().has("daily"));
    rules.setDay(1);
    CHECK(secondsLeft() == day);
    CHECK(rules.login()["daily"].integer("day") == 2);
}

TEST_CASE("uploads are kept under the server's own names, and the first to the support is thanked for") {
    Rules rules;
    const auto gifts = [&] {
        // Asking without this request first counts as a retry and repeats the former answer, as is
        // checked further down.
        rules.post("/api/serverTest");
        return rules.post("/support/inforeward?device=1").size();
    };
    CHECK(rules.upload("/logs/upload_sup.php", "a.gz", "b.gz") == 400);
    for (int i = 0; i < 25; ++i)
        CHECK(rules.upload("/logs/upload.php", "../../out.gz", "../../out.gz") == 200);
    using Walk = std::filesystem::directory_iterator;
    const auto kept = [&] { return std::distance(Walk(rules.folder / "practice/uploads"), Walk()); };
    CHECK(kept() == 20);
    // The name given would lead two folders up from practice/uploads, which is here.
    CHECK_FALSE(std::filesystem::exists(rules.folder / "out.gz"));
    CHECK(gifts() == 0);

    rules.upload("/logs/upload_sup.php", "a.gz", "a.gz");
    CHECK(gifts() == 1);
    CHECK(rules.post("/support/inforeward?device=1").size() == 1);  // a retry
    rules.upload("/logs/upload_sup.php", "b.gz", "b.gz");
    // Another file for the support earns no second gift.
    CHECK(gifts() == 0);

    // 12 MiB. Two of the three remain and the small files are gone, so the uploads are limited by
    // their size as well as by their number.
    const std::string large(12 << 20, 'a');
    for (int i = 0; i < 3; ++i) rules.upload("/logs/upload.php", "large.gz", "large.gz", large);
    CHECK(kept() == 2);
}

TEST_CASE("the memory of what was pushed does not grow for ever") {
    Rules rules;
    for (int i = 0; i < 100; ++i) {
        Value push = parseJson(R"({"social_id": "1000", "curentLvl": "level_2", "number": 1})");
        push.set("device", "device " + std::to_string(i));
        // The names run from 0 to 9999, none of them a level's, so 10,000 results from 100 devices
        // are offered.
        for (int j = 0; j < 100; ++j)
            push.edit("lvlResults")
                .push(Value::object({{"alias", std::to_string(i * 100 + j)}, {"score", 1}}));
        rules.post("/api/mergeProgress", push);
    }
    CHECK(std::filesystem::file_size(rules.folder / "practice/state.json") < 30'000);
    // Old devices may be forgotten to stay under the limit, but not the newest.
    CHECK(rules.login()["pushes"].has("device 99"));
}

TEST_CASE("no fault can be asked of a server that is not for testing") {
    const test::Folder folder;
    // The second argument is left out, and the testing target is then unknown.
    CHECK(practice::Server(folder / "practice").respond({"/testing/down", R"({"down": true})"}).status ==
          404);
}

TEST_CASE("a server whose state is damaged starts afresh") {
    const test::QuietLog log;
    for (const std::string damage :
         {"", "{\"key\": \"a", "[]",
          R"({"key": "a", "owed": 1, "told": [], "features": {"dailyBonus": "x"}})"}) {
        CAPTURE(damage);
        Rules rules;
        // `Rules` has already started a server here, so the file is replaced under it and only the
        // restart reads the damage.
        Files::replace(rules.folder / "practice/state.json", platform::bytesOf(damage));
        rules.restart();
        CHECK(rules.login()["daily"].integer("day") == 1);
        // Starting afresh also means that saving works again: the bonus taken here is remembered
        // by the next login.
        CHECK(rules.push(1).flag("status"));
        CHECK_FALSE(rules.login().has("daily"));
    }
}

TEST_CASE("what cannot be saved is not taken") {
    const test::QuietLog log;
    Rules rules;
    rules.login();
    // A folder stands where the server writes the new state before it takes the old one's place,
    // so every save fails until it is removed.
    std::filesystem::create_directory(rules.folder / "practice/state.json.new");
    CHECK_FALSE(rules.push(1).flag("status"));
    std::filesystem::remove(rules.folder / "practice/state.json.new");
    // The refused push must not linger in memory either: the first bonus is still on offer, though
    // the push had named it as taken.
    CHECK(rules.login()["daily"].integer("day") == 1);
}
