/*
 * Plays the game against a simulated server and checks what passes between them: logins, pushes of
 * the player's state, lost requests, and sessions that another device takes over. The player's
 * outside member plays the server's part: a test gives it faults or answers before the request
 * they are meant for, and reads from it what has arrived. Time moves on by wait, idle or
 * waitUntil, after which the state, the open windows and the requests are compared. Faults for the
 * first login go into .around, as the login is part of making a connected player. Errors that the
 * log will show are announced beforehand.
 */
#include <doctest/doctest.h>

#include "game/controller/server_sync.h"
#include "game/dataBase/ask.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/maintenance/maintenance.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/login_merge.h"
#include "game/httpProtocol/requests/lives.h"
#include "game/httpProtocol/requests/session.h"
#include "game/screens.h"
#include "game/shutdown/shutdown_timer_proxy.h"
#include "game/views/windows/connection/connection_windows.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/maintenance/maintenance_window.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "support/content_copy.h"
#include "support/levels.h"
#include "support/player.h"

using namespace game;
using platform::Callback;
using platform::parseJson;
using platform::Value;

namespace {

/// Asks, and notes how each question ends: "1 answered, 2 failed, ".
struct Asker : Player {
    using Player::Player;

    // The callbacks hold their own copy of the number, since an answer can come long after this
    // method has returned. They hold the Asker only as a pointer, so it must outlive its
    // questions. The handle is returned so that a test can see whether it has gone back to its
    // pool.
    template <class Request = RequestServerTest>
    platform::Ref<tarvex::Progress> asks() {
        const std::string number = std::to_string(++count);
        const auto handle = tarvex::Progress::get();
        ask<Request>({.server = true,
                      .progress = handle,
                      .onAnswer = Callback<>::unowned([=, this] { heard += number + " answered, "; }),
                      .onFailure = Callback<>::unowned([=, this] { heard += number + " failed, "; })});
        return handle;
    }
    std::size_t calls(std::string_view request) { return outside.received(request).size(); }
    PlayerProxy& profile() const { return proxy<PlayerProxy>(); }
    void push() { facade.send(GameNotifications::SEND_OFFLINE_PROGRESS); }
    /// As the social network does.
    void nameHim() { profile().updateProfile(Value::object({{"uid", state().fbId}})); }

    int count = 0;
    // Grows in the order in which the questions end, not in which they were asked, so one
    // comparison checks both order and outcome.
    std::string heard;
};

}  // namespace

TEST_CASE("without a server the local rules answer at once, and what they do not know fails at once") {
    // The coins are exactly the price of a refill, which must leave 0. Nothing here waits, so both
    // questions have to end before asks() returns.
    Asker player({.lives = 0, .coins = refillCost()});
    CHECK(player.asks<RequestLifeRefill>()->inPool());
    CHECK(player.profile().coins() == 0);
    CHECK(player.asks<RequestServerTest>()->inPool());
    CHECK(player.heard == "1 answered, 2 failed, ");
}

TEST_CASE("requests keep their order, and one that is lost lets the next one go") {
    for (const std::string fault : {"silence", "dropBefore", "errorPage", "garbage", "empty"}) {
        CAPTURE(fault);
        Asker player({.online = true});
        player.wait(1);
        const std::size_t before = player.calls("serverTest");
        player.expectError("request: serverTest");
        // Both tries of the first, and one of the second.
        player.outside.fault("serverTest", fault, 3);
        const auto lost = player.asks();
        player.asks();
        player.asks();
        // Three questions have been asked, but only one request has gone out by now: the second
        // try of the first is still to come, and the other two wait behind it.
        player.wait(2.9);
        CHECK(player.calls("serverTest") == before + 1);
        player.waitUntil([&] { return player.heard.find('3') != std::string::npos; }, 40);
        // The three faults are used up in order: two let the first question fail, the third hits
        // the first try of the second, whose next try is answered. The last meets no fault.
        CHECK(player.heard == "1 failed, 2 answered, 3 answered, ");
        CHECK(lost->inPool());
    }
}

TEST_CASE("the game notices when its server has gone, and catches up when it is back") {
    Asker player({.online = true});
    CHECK(ConnectionObserver::isOnline());
    int catchUps = 0;
    player.facade.addListener(GameNotifications::CONNECTION_EXISTS, Callback<>::unowned([&] { ++catchUps; }));

    player.expectError("request: ");
    player.outside.setDown(true);
    player.asks();
    player.idle(90);
    CHECK_FALSE(ConnectionObserver::isOnline());

    player.outside.setDown(false);
    // Counted after the server is back, so that the last check proves that one successful test is
    // enough and the game then stops asking. The single catch-up shows the same for its listeners.
    const std::size_t checks = player.calls("serverTest");
    player.idle(45);
    CHECK(ConnectionObserver::isOnline());
    CHECK(catchUps == 1);
    CHECK(player.calls("serverTest") == checks + 1);
}

TEST_CASE("a connected player gets his key, the server's intervals and his reward; no log shows the key") {
    Asker player({.coins = 10, .connected = true});
    player.wait(1);
    // He began with 10 coins, so the login has paid a reward of 30.
    CHECK(player.profile().coins() == 40);
    CHECK(player.proxy<MergeTimerProxy>().delay() == 10);
    CHECK(player.proxy<ShutdownTimerProxy>().TOTAL_COUNT == 86400);
    CHECK(hasMergedLogin());
    // Without a real key the search of the log below would prove nothing. The line about the
    // answer must be there for the same reason: the login is logged, only its key is not.
    REQUIRE(player.profile().authKey() != PlayerProxy::NO_KEY);
    CHECK(player.logged("RESPONSE [auth]"));
    CHECK_FALSE(player.logged(player.profile().authKey()));
}

TEST_CASE("who looks away while the game logs in is logged in once") {
    Asker player({.level = 9,
                  .connected = true,
                  .around = [](test::Outside& its) { its.slowDown(1); },
                  .plays = false});
    player.waitUntil([&] { return player.calls("auth") == 1; });
    // The request has arrived, but the slowed server has not answered yet, so the game goes into
    // the background in the middle of its login.
    player.wait(0.2);
    player.background(1);
    player.play();
    player.wait(3);
    CHECK(player.calls("auth") == 1);
}

TEST_CASE("a login that is due in a level comes after it, also where no interval brings a push") {
    Asker player({.level = 9, .connected = true});
    startLevel(player, "level_9");
    // With a delay of 0 no timed push will come that could turn into the login. Clearing the flag
    // makes a login due, and only the closing of the window after the level is left to bring it.
    player.proxy<MergeTimerProxy>().setDelay(0);
    player.state().hasMergedLogin = false;
    loseLevel(player);
    CHECK_FALSE(hasMergedLogin());
    player.tap("btnClose");
    player.waitUntil([] { return hasMergedLogin(); });
}

TEST_CASE("a login that comes late, as he begins a level, greets him after it") {
    Asker player({.level = 9,
                  .connected = true,
                  .thanks = true,
                  .around = [](test::Outside& outside) { outside.fault("auth", "dropBefore"); },
                  .errors = {"request: auth"}});
    player.facade.send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>("level_9"));
    player.waitFor<StartLevelMediator>();
    player.tap("btnPlay");
    // The first login was dropped, so this push becomes a login, and its answer comes while the
    // level is being set up. The thanks must wait until the level is over and its window closed.
    player.push();
    waitForFirstShot(player);
    CHECK(hasMergedLogin());
    loseLevel(player);
    player.tap("btnClose");
    player.waitFor<GoodJobMediator>();
    CHECK(player.text("txtMoney") == "100");  // the coins fly to the lobby, which counts them then
}

TEST_CASE("a server that is ahead brings the player on") {
    // The answer is ahead of the local level 3. It names no episode, so the game has to work out
    // episode_2 from level_12.
    Asker player({.level = 3, .connected = true, .around = [](test::Outside& outside) {
                      outside.answerWith("auth", parseJson(R"({"level": "level_12", "feather": 33})"));
                  }});
    CHECK(player.profile().feathers() == 33);
    player.killAndRestart();
    CHECK(player.state().curentOpenLevelAlias == "level_12");
    CHECK(player.state().curentWorldEpisode == "episode_2");
}

TEST_CASE("a login that is refused or lost takes the local road, and comes again in the place of a push") {
    constexpr int userNotFound = 3;
    for (const auto& [fault, code] : {std::pair{"error", 2}, {"error", userNotFound}, {"garbage", 0}}) {
        CAPTURE(fault);
        CAPTURE(code);
        // Two faults, because a lost request is tried a second time before it counts as failed.
        // The code matters only to the "error" fault.
        Asker player({.coins = 77,
                      .connected = true,
                      .around = [&](test::Outside& outside) { outside.fault("auth", fault, 2, code); },
                      .errors = {"Server error code \"", "request: auth"}});
        CHECK(player.logged("offline auth = "));
        CHECK_FALSE(hasMergedLogin());
        CHECK(player.profile().coins() == 77);
        // There is no merged login yet, so the push sends a login first. It succeeds now that the
        // faults are spent, and he gets a key without being shown a window.
        player.nameHim();
        player.push();
        player.waitUntil([&] { return player.profile().authKey() != PlayerProxy::NO_KEY; });
        CHECK_FALSE(player.sees<SessionUndefinedMediator>());
    }
}

TEST_CASE("a push confirms only what it has carried, and nothing is pushed twice") {
    Asker player({.connected = true});
    player.nameHim();
    player.wait(1);
    auto& unconfirmed = player.proxy<ProgressBuffer>().levelsProgress;
    unconfirmed = {{"level_1", 500, 1}};
    // The answer is held back so that level_2 is won while the push is on its way: it is added
    // after 1 second, and after 2.5 seconds it alone must be left. Clearing the whole buffer on an
    // answer would lose it.
    player.outside.fault("mergeProgress", "delay", 1, 2);
    player.push();
    player.wait(1);
    unconfirmed.push_back({"level_2", 700, 2});
    player.wait(1.5);
    CHECK(unconfirmed == ProgressBuffer::Results{{"level_2", 700, 2}});
    CHECK(player.outside.received("mergeProgress").back()["lvlResults"].size() == 1);

    for (int i = 0; i < 2; ++i) player.push(), player.wait(0.5);
    CHECK(unconfirmed.empty());
    const std::size_t pushes = player.calls("mergeProgress");
    // The buffer is empty and the state has not changed since the last push, so this one must send
    // nothing.
    player.push();
    player.wait(0.5);
    CHECK(player.calls("mergeProgress") == pushes);
}

TEST_CASE("a push that is lost is repeated, and tells what is left of unlimited time") {
    Asker player({.also = [](LocalState& state) { state.unlimitLivesCount = 3600; },
                  .connected = true,
                  .errors = {"request: mergeProgress"}});
    player.nameHim();
    player.wait(1);
    player.state().addItem({"Frog_Bubble", 6});
    player.outside.fault("mergeProgress", "dropBefore", 2);
    player.push();
    player.wait(5);
    // Looks at the last push at the time of each call, so it is the repeated push that is checked
    // below, not the lost one.
    const auto frogs = [&] {
        return findEntry(player.outside.received("mergeProgress").back()["items"], "Frog_Bubble")
            .integer("count");
    };
    const std::size_t pushes = player.calls("mergeProgress");
    player.idle(1200);
    // Exactly one more in 1200 seconds: the repeat is accepted, and after it there is nothing new
    // to tell.
    CHECK(player.calls("mergeProgress") == pushes + 1);
    CHECK(frogs() >= 6);
    // A push goes out only when something has changed, so the feather gives the next one a reason.
    ++player.state().feather;
    platform::Clock::setEpochMs(platform::Clock::epochMs() + 600'000);  // no tick has counted them
    player.push();
    player.wait(1);
    // Of 3600 seconds, 1200 have been played and 600 have passed only on the clock, which leaves
    // 1800. The tolerance of about 18 seconds takes in the short waits before.
    const double left = player.outside.received("mergeProgress").back().number("unlimitLC");
    CHECK(left == doctest::Approx(3600 - 1200 - 600).epsilon(0.01));
}

TEST_CASE("what a login says of the birthday and of maintenance opens their windows") {
    Asker player({.connected = true, .around = [](test::Outside& outside) {
                      outside.answerWith("auth", parseJson(R"({"birthday": true, "shutdown": 600,
                                                               "religion_reward": 5, "mobile_bonus": false})"));
                  }});
    // One answer asks for both windows. The birthday is waited for and closed first, and then
    // maintenance must stand alone.
    player.waitFor<HappyBirthdayMediator>();
    player.tap("btnOk");
    player.waitFor<TehWorksMediator>();
    CHECK(player.windows() == "TehWorksMediator");  // no thanks for coins that were not paid
    CHECK(player.profile().isReligionHolidayToday());
}

TEST_CASE("the birthday that stands in the practice settings is celebrated") {
    const test::ContentCopy copy;
    const platform::Path file = copy.built() / "settings/practice.json";
    // The date is changed in a copy of the content, and before the player is made, as he is given
    // that copy when he starts.
    Value settings = parseJson(platform::textOf(*platform::Files::read(file)));
    settings.edit("player").set("birthday", "03/10/1990");
    platform::Files::replace(file, platform::bytesOf(toJson(settings)));
    Player player({.connected = true, .content = copy.built()});
    player.waitFor<HappyBirthdayMediator>();
}

TEST_CASE("the state is pushed at the server's interval, but not in the background and not in a level") {
    Asker player(
        {.level = 3, .also = [](LocalState& state) { state.isFBRewardRecived = true; }, .connected = true});
    player.nameHim();
    // Gives the feathers a number that no earlier push has carried, waits, and looks for that
    // number in the pushes. An older push can therefore not pass for a new one, and there is
    // always a change to tell.
    const auto isPushedWithin = [&](const auto& waiting) {
        const int changed = ++player.state().feather;
        waiting();
        const auto pushes = player.outside.received("mergeProgress");
        return std::ranges::count(pushes, changed,
                                  [](const Value& push) { return push.integer("feather"); }) > 0;
    };
    // The server's interval is 10 seconds, so 12 hold one push, and the 30 seconds used below
    // would hold several.
    CHECK(isPushedWithin([&] { player.idle(12); }));

    player.application.stage().deactivated.dispatch();
    CHECK_FALSE(isPushedWithin([&] { player.idle(30); }));
    // The change is made while the game is still in the background. Coming back must push it
    // within half a second, without waiting for the interval.
    CHECK(isPushedWithin([&] { player.application.stage().activated.dispatch(), player.wait(0.5); }));
    CHECK(isPushedWithin([&] { player.idle(12); }));

    startLevel(player, "level_3");
    CHECK_FALSE(isPushedWithin([&] { player.idle(30); }));
    winLevel(player, 2);
    player.wait(1);
    CHECK(player.outside.received("mergeProgress").back()["lvlResults"].at(0).text("alias") == "level_3");
}

TEST_CASE("a session that the server does not accept ends in a reload, with the progress intact") {
    // Three ways to say that the session is over: an error code, a status of false, and a key that
    // is not his.
    for (const std::string answer :
         {R"({"error": 3})", R"({"status": false})", R"({"status": true, "key": "other"})"}) {
        CAPTURE(answer);
        Asker player({.level = 5, .connected = true});
        player.expectError("Server error code \"3\"");
        player.nameHim();
        player.wait(1);
        player.state().feather = 9;
        player.outside.answerWith("mergeProgress", parseJson(answer));
        player.push();
        CHECK(player.waitFor<SessionUndefinedMediator>().key() == screens::SessionKey::LOST);
        // Counted before a wait that is longer than the push interval, so a login that the game
        // made on its own behind the window would show as one too many.
        const std::size_t logins = player.calls("auth");
        player.wait(15);  // until he goes on here, the other device keeps the session
        player.tap("btnReload");
        player.play();
        CHECK(player.calls("auth") == logins + 1);
        CHECK_FALSE(player.sees<SessionUndefinedMediator>());
        CHECK(player.profile().feathers() == 9);
    }
}

TEST_CASE("a server that ends every session does not keep the player from his game") {
    for (const std::string request : {"mergeProgress", "leaderBoard"}) {
        CAPTURE(request);
        // The 100 faults outlast the test, so the session is ended again after the reload as well.
        // He is told once; after that no window may open and the level must stay within reach.
        Player player({.level = 5,
                       .connected = true,
                       .around = [&](test::Outside& outside) { outside.fault(request, "error", 100, 3); },
                       .errors = {"Server error code \"3\""}});
        player.waitFor<SessionUndefinedMediator>();
        player.tap("btnReload");
        player.play();
        player.idle(60);
        CHECK(player.windows().empty());
        CHECK(player.canTap("launcher_5"));
    }
}

TEST_CASE("what a refused push has told comes on top of what another device has bought") {
    // Not every server names its logins, and says which push it knows.
    Value login = parseJson(R"({"level": "level_9"})");
    Asker player({.level = 9,
                  .also = [](LocalState& state) { state.isFBRewardRecived = true; },
                  .connected = true,
                  .around = [&](test::Outside& outside) { outside.answerWith("auth", login); }});
    // This accepted push sets the mark from which later gains are measured. The two frogs come
    // after it and are told only by the push that is refused.
    player.push();
    player.wait(1);
    player.state().addItem({"Frog_Bubble", 2});
    player.outside.answerWith("mergeProgress", parseJson(R"({"status": false})"));
    player.push();
    player.waitFor<SessionUndefinedMediator>();
    login.set("items", parseJson(R"([{"alias": "Frog_Bubble", "count": 6}])"));
    player.outside.answerWith("auth", login.set("key", player.profile().authKey()));
    player.tap("btnReload");
    player.play();
    // The server knows of 6 from the other device, and 2 were gained here since the last accepted
    // push. Taking only one side would give 6 or 2.
    CHECK(player.state().stockOf("Frog_Bubble") == 8);
}

TEST_CASE("what was bought since a push stays when its first try has arrived and the second is refused") {
    Asker player({.level = 9, .connected = true, .errors = {"\nrequest: "}});
    player.push();
    player.wait(1);
    const int feathers = player.state().feather += 2;
    // The push reaches the server and only the answer is lost, so the server has the 2 feathers
    // while the game does not know it. The 10 come before the second try, and the other device's
    // login makes that try fail.
    player.outside.fault("mergeProgress", "dropAfter");
    player.push();
    player.wait(1);
    player.state().feather += 10;
    player.outside.post("/api/auth", parseJson(R"({"id": "1000", "friends": [], "device": "another"})"));
    player.waitFor<SessionUndefinedMediator>();
    player.tap("btnReload");
    player.play();
    // The server's number already holds the first 2, so only the 10 may be added. A sum of 12
    // would count the 2 twice.
    CHECK(player.state().feather == feathers + 10);
}

TEST_CASE("each time that another device takes over it keeps the session until he goes on here") {
    Asker player({.level = 9, .connected = true});
    // The second round shows that a reload leaves the game ready to lose its session again, and to
    // say so again.
    for (int times = 0; times < 2; ++times) {
        player.push();
        player.wait(1);
        player.outside.post("/api/auth", parseJson(R"({"id": "1000", "friends": [], "device": "another"})"));
        ++player.state().feather;
        player.waitFor<SessionUndefinedMediator>();
        player.tap("btnReload");
        player.play();
    }
}

TEST_CASE("whoever has won all levels logs in again without a word when another device has taken over") {
    Asker player({.level = lastLevel() + 1, .connected = true});
    // The results go through the buffer so that the push tells the server of them; the restart
    // then finds a player who has won everything.
    for (const auto& won : player.state().levelResults)
        player.proxy<ProgressBuffer>().levelsProgress.push_back({won.alias, won.score, 3});
    player.push();
    player.wait(1);
    player.restart();
    REQUIRE(player.state().ignorRebootStatus);
    // The last push serves as a pattern for the other device's. It needs the name of that device's
    // own login, and its 7 feathers with the 2 gained here must make 9.
    Value told = player.outside.received("mergeProgress").back();
    const Value login =
        player.outside.post("/api/auth", parseJson(R"({"id": "1000", "friends": [], "device": "another"})"));
    told.set("device", "another").set("login", login["login"]).set("feather", 7);
    player.outside.post("/api/mergeProgress", told);

    player.state().feather += 2;
    player.push();
    player.waitUntil([&] { return player.profile().feathers() == 9; }, 30);
    CHECK(player.windows().empty());
    CHECK(player.outside.received("mergeProgress").back().integer("feather") == 9);
}

TEST_CASE("a login of this device that reaches the server late is put right without a word") {
    Asker player({.level = 9, .connected = true});
    player.push();
    player.wait(1);
    // The server takes this for a new login of the same device, which puts the game's present
    // session out of date.
    player.outside.post(
        "/api/auth",
        Value::object({{"id", "1000"}, {"friends", Value::list()}, {"device", player.state().deviceId}}));
    player.state().feather += 2;
    player.push();
    // The flag is still set from the first login, so its fall must be seen before its return is
    // waited for. The second wait alone would end at once.
    player.waitUntil([] { return !hasMergedLogin(); });
    player.waitUntil([] { return hasMergedLogin(); }, 30);
    player.wait(1);
    CHECK(player.windows() != doctest::Contains("SessionUndefined"));
    CHECK(
        player.outside.post("/api/auth", parseJson(R"({"id": "1000", "friends": []})")).integer("feather") ==
        player.state().feather);
}

TEST_CASE("a server with a newer build asks for an update") {
    Asker player({.online = true, .around = [](test::Outside& outside) {
                      outside.answerWith("serverTest", parseJson(R"({"build": "31", "checkpointDelay": 5})"));
                  }});
    CHECK(player.waitFor<SessionUndefinedMediator>().key() == screens::SessionKey::NEWER_BUILD);
    // The interval of 5 in the same answer is not taken over: a game that has to be updated starts
    // no pushes.
    CHECK(player.proxy<MergeTimerProxy>().delay() == 0);
}

TEST_CASE("a newer build that only a push hears of asks for the update, too") {
    Asker player({.level = 5, .connected = true});
    player.nameHim();
    player.wait(1);
    player.state().feather = 9;
    // The push itself is accepted, so the window can only come from the build.
    player.outside.answerWith("mergeProgress", parseJson(R"({"status": true, "build": "31"})"));
    player.push();
    CHECK(player.waitFor<SessionUndefinedMediator>().key() == screens::SessionKey::NEWER_BUILD);
}

TEST_CASE("two reloads in one moment leave one session") {
    // The gaps let the second reload fall into different stages of the first. If both logged in
    // for themselves, one would end the other's session and the window would show it.
    for (const double between : {0.0, 0.05, 0.1, 0.5}) {
        CAPTURE(between);
        Player player({.level = 5, .connected = true});
        player.facade.send(GameNotifications::RELOAD_GAME);
        player.wait(between);
        player.facade.send(GameNotifications::RELOAD_GAME);
        player.play();
        player.wait(8);
        CHECK(player.windows() != doctest::Contains("SessionUndefined"));
    }
}

TEST_CASE("the time until maintenance is written in hours without bound") {
    // Below zero it stays at zero, 3661 seconds are one hour, one minute and one second, and
    // 360'000 are 100 hours, neither wrapped at 24 nor cut to two digits.
    for (const auto& [seconds, text] :
         {std::pair{-5, "00:00:00"}, {3661, "01:01:01"}, {360'000, "100:00:00"}}) {
        CHECK(TehWorksProxy::formatTime(seconds) == text);
    }
}
