// The running game and the practice server's program, over a real socket.

#include <doctest/doctest.h>

#include "game/dataBase/events/event_counter.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/messages/messages.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/dataBase/quests/quest.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/requests/session.h"
#include "game/screens.h"
#include "game/services/outside.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/gates/gate_window.h"
#include "game/views/windows/quests/quests_window.h"
#include "platform/app/codec.h"
#include "platform/app/url_loader.h"
#include "support/crowd.h"
#include "support/server_process.h"

using namespace game;
using platform::parseJson;
using platform::Value;
namespace fs = std::filesystem;

namespace {

using Around = std::function<void(test::Outside&)>;
constexpr const char* sessionLost = "SessionUndefinedMediator";

/// A connected player at level 12 with 100 coins. Failed requests may write their errors.
Saved onASocket(const Around& around = [](test::Outside&) {}) {
    // useSocket comes before the test's own setup, so what that setup changes, such as a fault or
    // setDown, applies to a connection that is already in place.
    return {.level = 12,
            .connected = true,
            .around = [around](test::Outside& outside) { outside.useSocket(), around(outside); },
            .errors = {"\nrequest: ", "Server error code"}};
}

void push(Player& player) {
    player.state().mergeData.clear();
    // Only sends the notification; a test that needs the server's answer has to wait for it.
    player.facade.send(GameNotifications::SEND_OFFLINE_PROGRESS);
}

int coinsForConnecting(Player& player) {
    return player.state().cms["game_config"]["init"].integer("coinsFb");
}
bool hasKey(Player& player) { return player.proxy<PlayerProxy>().authKey() != PlayerProxy::NO_KEY; }

/// Until the server's answer is there, or given up.
void claimTask(Player& player, const std::string& panel, std::string_view character) {
    player.tap(panel + ".btnTake");
    // Control has to be back before the next tap counts, and the question may need a repetition,
    // so the second wait has a limit of its own.
    player.waitUntil([&] { return CommonProxy::userControlEnable(); });
    player.waitUntil([&] { return !player.proxy<DailyQuestsProxy>().isAsking(character); }, 40);
}

/// What may become of a request that brings something, and whether that comes without asking again.
const struct Trouble {
    // A request without an answer is tried a second time by itself, so one loss is made good and
    // two are not. An error counts as an answer, so a single one is enough, except where a test
    // says otherwise.
    std::string fault;
    int times;
    bool comesAtOnce;
} troubles[] = {
    {"dropBefore", 1, true}, {"dropAfter", 1, true}, {"dropAfter", 2, false}, {"error", 1, false}};

/// Does the toucan's task and takes its reward; answers its id.
int doATask(Player& player) {
    const DQTaskVO* const task = player.proxy<DailyQuestsProxy>().getActualTaskByCharacter("tucan");
    REQUIRE(task);
    const int id = task->id;
    // The goal is added in full, so the task is done whatever progress it had before.
    Quest::add(task->alias, task->goal);
    openWindow<QuestsWindowMediator>();
    player.waitFor<QuestsWindowMediator>();
    claimTask(player, "task_1", "tucan");
    CHECK(task->isPause());
    player.tap("btnClose");
    player.waitUntilGone<QuestsWindowMediator>();
    return id;
}

/// He has won the last level of the second episode, and the birds open the gate.
void passTheGateWithHelp(Player& player) {
    LocalState& state = player.state();
    // The gate is written into the state by hand: the last level won, the third episode locked,
    // four hours to wait from now. The restart makes the game start from that, and REQUIRE stops
    // the test if the gate does not count as locked.
    state.setLevelScore("level_40", 100'000);
    state.lockedEpisodeAlias = "episode_3";
    state.unlockEpisodeTimeCont = 4 * 3600;
    state.unlockEpisodeTimeStamp = platform::Clock::epochMs();
    player.restart();
    REQUIRE(player.proxy<EpisodesProxy>().isLock());
    openWindow<Puzzle2Mediator>();
    player.tap("btnAsk");
    askEverybodyAndComeBack(player);
    player.tap("btnAccept");
    player.waitFor<Puzzle3Mediator>();
    player.tap("btnClose");
    player.waitUntilGone<Puzzle3Mediator>();
    CHECK(player.state().curentOpenLevelAlias == "level_41");
}

/// Sends build checks, and notes how each ends.
struct Checks : platform::Object {
    void send(const std::string& name) {
        // The name is captured by value, since the callbacks run after this call has returned.
        // Both append to one text, so comparing it exactly checks the outcome, the order and that
        // each check has ended once.
        sendRequest<RequestServerTest>({.server = true,
                                        .onAnswer = {this, [this, name] { ends += name + " answered, "; }},
                                        .onFailure = {this, [this, name] { ends += name + " lost, "; }}});
    }
    std::string ends;
};

/// NAME.pem and NAME.key; signed by itself unless an issuer is named.
void certify(const test::Folder& folder, const std::string& name, const std::string& issuer = {},
             const std::string& address = {}) {
    // -x509 makes the certificate and its key in one go, and -nodes leaves the key without a pass
    // phrase, so that the server can read it unattended.
    std::vector<std::string> words{"openssl", "req",
                                   "-x509",   "-newkey",
                                   "ed25519", "-nodes",
                                   "-subj",   "/CN=" + name,
                                   "-out",    folder / (name + ".pem"),
                                   "-keyout", folder / (name + ".key")};
    if (!issuer.empty()) {
        // The address goes into subjectAltName, which a client compares with the host it has
        // dialled.
        words.insert(words.end(), {"-CA", folder / (issuer + ".pem"), "-CAkey", folder / (issuer + ".key"),
                                   "-addext", "subjectAltName=IP:" + address});
    }
    REQUIRE(test::Process(words).exitCode() == 0);
}

}  // namespace

TEST_CASE("a request that fails is tried once more, and then the queue moves on") {
    Player player(onASocket());
    player.wait(1);
    for (const std::string fault : {"dropBefore", "dropAfter", "errorPage", "garbage", "empty"}) {
        CAPTURE(fault);
        const std::size_t before = player.outside.received("serverTest").size();
        // Three faults: the first check uses up two, its try and the repetition; the second loses
        // its first try and is answered at its repetition. That makes 2 + 2 = 4 requests at the
        // server, or more if the game sends checks of its own.
        player.outside.fault("serverTest", fault, 3);
        const auto checks = platform::make<Checks>();
        checks->send("first");
        checks->send("second");
        player.waitUntil([&] { return checks->ends == "first lost, second answered, "; });
        CHECK(player.outside.received("serverTest").size() >= before + 4);
    }
}

TEST_CASE("a lost login takes the local road, and the reward for connecting comes exactly once") {
    // doctest runs the whole case once for each SUBCASE, with loss set differently each time.
    std::string loss;
    SUBCASE("the server has not heard it") { loss = "dropBefore"; }
    SUBCASE("the server has taken it") { loss = "dropAfter"; }
    Player player(onASocket([&](test::Outside& outside) { outside.fault("auth", loss); }));
    // The first login is lost and the game starts without it, so no reward has come yet; the push
    // then brings a login that works.
    CHECK(player.state().coins == 100);
    push(player);
    player.waitUntil([&] { return hasKey(player); });

    player.outside.fault("auth", "dropAfter");
    player.restart();
    push(player);
    player.wait(1);
    player.restart();
    // Five logins: the lost one, its successor after the push, the one whose answer is lost at the
    // restart, its successor, and that of the last restart. The server has heard at least four of
    // them, yet the reward is in the coins once.
    CHECK(player.outside.received("auth").size() == 5);  // those that were lost have come again
    CHECK(player.state().coins == 100 + coinsForConnecting(player));
}

TEST_CASE("while an answer is late the game goes on, and the requests keep their order") {
    Player player(onASocket());
    player.wait(1);
    player.outside.fault("serverTest", "delay", 1, 0.5);
    const auto checks = platform::make<Checks>();
    checks->send("first");
    checks->send("second");
    int stepsMeanwhile = 0;
    CHECK(test::comesTrue([&] {
        player.application.step();
        // Counts the steps that come back while the first answer is held for half a second; if a
        // request blocked the game, there would not be several.
        stepsMeanwhile += checks->ends.empty();
        return checks->ends == "first answered, second answered, ";
    }));
    CHECK(stepsMeanwhile > 1);
}

TEST_SUITE("long") {
    TEST_CASE("a server that says nothing is given ten seconds, twice") {
        Player player(onASocket());
        player.wait(1);
        player.outside.fault("serverTest", "silence", 2);
        const auto checks = platform::make<Checks>();
        const double start = platform::Clock::realMs();
        checks->send("first");
        checks->send("second");
        player.wait(4);
        CHECK(checks->ends == "first lost, second answered, ");
        // Both silences hit the first check: 2 * 10 s = 20,000 ms, with about 15 percent of room.
        // Real time is measured because player.wait counts the game's own seconds, here 4.
        CHECK(platform::Clock::realMs() - start == doctest::Approx(20'000).epsilon(0.15));
    }

    TEST_CASE("thirty days, with the server and without, bring everything in turn and take nothing away") {
        Saved saved = onASocket();
        saved.level = 40;
        saved.dailyBonus = true;
        Player player(saved);
        std::vector<std::string> events;
        std::string bonuses;
        std::set<int> tasks;
        std::ptrdiff_t gifts = 0;
        for (int day = 1; day <= 30; ++day) {
            CAPTURE(day);
            // Days 7, 14, 21 and 28 have no server, which leaves 26 days with one, the number of
            // tasks expected below.
            const bool withServer = day % 7 != 0;
            // Changed just before the restart and compared after it, so a lost push or a late
            // answer must not bring back older numbers.
            ++player.state().feather;
            player.state().addItem({"Frog_Bubble", 1});
            const LocalState before = player.state();
            withServer ? player.outside.useSocket() : player.outside.useNoServer();
            // The first pushes of some days are lost, or their answers.
            if (withServer && day % 3 == 0)
                player.outside.fault("mergeProgress", day % 2 == 0 ? "dropBefore" : "dropAfter", 4);
            player.restart(24 * 60 * 60);

            LocalState& state = player.state();
            CHECK(state.coins >= before.coins);
            CHECK(state.feather == before.feather);
            CHECK(toValue(state.items) == toValue(before.items));
            CHECK(state.curentOpenLevelAlias == before.curentOpenLevelAlias);
            const bool offered = state.dailyGift && !state.dailyGift->status;
            // One character a day: the number of the offered bonus, or a dash. A week gives
            // 123451-: after the fifth day the count begins anew, so the sixth is 1 again, and
            // after the day without a server it starts from 1 once more.
            bonuses += offered ? std::to_string(state.dailyGift->day) : "-";
            if (offered) player.tap("btnTake");
            player.wait(5);
            const auto& contest = player.proxy<EventsDataProxy>();
            CHECK(player.proxy<MessagesProxy>().messagesCount() == (withServer ? 1 : 0));
            // The day's letter and the result of an event come in either order.
            for (int window = 0; window < 2; ++window, player.wait(2)) {
                if (player.visible("outcome")) player.tap("btnMC");
                if (player.canTap("btnAccept")) player.tap("btnAccept");
            }
            // A score of 0 marks a contest that is not noted yet. The 5 points added here keep it
            // from being noted again on the next day.
            if (contest.isActive() && contest.userData().botScore == 0) {
                events.push_back(contest.eventType());
                EventDataInfo::add(contest.eventType(), 5);
            }
            push(player);
            player.wait(1);
            CHECK(state.dailyQuestsArray.size() == 4);
            if (!withServer) continue;
            gifts += std::ranges::count(player.outside.received("acceptMessage"), "accept_life",
                                        [](const Value& body) { return body.text("alias"); });
            tasks.insert(doATask(player));
            if (day == 16) passTheGateWithHelp(player);
        }
        CHECK(tasks.size() == 26);
        CHECK(gifts >= 8);
        CHECK(bonuses == "123451-123451-123451-123451-12");
        CHECK(events.size() >= 8);
        CHECK(std::ranges::adjacent_find(events) == events.end());
    }
}

TEST_CASE("a session that the server does not know is told once, and the reload loses nothing") {
    Player player(onASocket());
    const double coins = player.state().coins;
    for (const std::string wrong :
         {R"({"error": 3})", R"({"status": false})", R"({"status": true, "key": "another"})"}) {
        CAPTURE(wrong);
        push(player);
        player.wait(1);
        // Three ways to be refused: an error, a plain no, and a yes that names another key. Both
        // pushes below get such an answer, and one tap on the reload must be enough to be rid of
        // the window.
        player.outside.fault("mergeProgress", "answer", 2, parseJson(wrong));
        push(player);
        push(player);
        player.wait(2);
        CHECK(player.windows() == doctest::Contains(sessionLost));
        player.tap("btnReload");
        player.play();
        player.wait(1);
        CHECK(player.windows() != doctest::Contains(sessionLost));
        CHECK(player.state().coins == coins);
        CHECK(player.state().curentOpenLevelAlias == "level_12");
        player.idle(600);  // he is not told twice in ten minutes
    }
}

TEST_CASE("a newer build on the server sends the player to the store") {
    Player player(onASocket([](test::Outside& outside) {
        outside.fault("serverTest", "answer", 2, parseJson(R"({"status": true, "build": "9999"})"));
    }));
    player.tap("btnReload");
    player.waitUntil([&] { return player.application.ending(); });
    REQUIRE(player.outside.opened.size() == 1);
    // The server itself is asked for the page that was opened: the host is cut off the address,
    // and the rest must lead to a page that exists.
    CHECK(player.outside.process()
              ->respond({"/" + player.outside.opened[0].substr(Outside::url(Outside::HOST).size())})
              .status == 200);
}

TEST_CASE("a login that brings progress is merged") {
    Player player(onASocket([](test::Outside& outside) {
        // The player starts at level 12, so level_14 can only have come from this answer.
        outside.answerWith("auth",
                           parseJson(R"({"key": "a", "level": "level_14", "lives": 2, "life_time": 600,
                                                 "feather": 9, "items": [{"alias": "Frog_Bubble", "count": 7}]})"));
    }));
    CHECK(player.state().curentOpenLevelAlias == "level_14");
    CHECK(player.state().lives == 2);
    CHECK(player.proxy<PlayerProxy>().feathers() == 9);
}

TEST_CASE("the support's thanks for a log come exactly once, also when their answer is lost") {
    Player player(onASocket());
    const double coins = player.state().coins;
    const auto upload = platform::make<platform::UrlLoader>();
    // Zero bytes, so that an upload that took the file for text and stopped at the first of them
    // would show in the stored size.
    const std::string log(100'000, '\0');
    upload->load({.url = Outside::url(Outside::LOGS, "upload_sup.php"),
                  .form = {{"file", log, "a.gz"}, {"key", platform::md5(platform::bytesOf("a.gz"))}}});
    player.wait(1);
    CHECK(platform::Files::read(player.folder / "player/practice/uploads/1.gz").value().size() == log.size());

    const auto check = [&] {
        platform::make<Checks>()->send("the start's");
        player.facade.send(GameNotifications::CHECK_SUPPORT_REWARD);
        player.wait(4);
    };
    // The last argument, 2, is the code that the log must show. An error pays nothing; later one
    // check is taken by the server but its answer is lost, and that check and the next together
    // bring 5 coins.
    player.outside.fault("supportInfoReward", "error", 1, 2);
    check();
    CHECK(player.logged("Server error code \"2\""));
    CHECK(player.state().coins == coins);
    player.outside.fault("supportInfoReward", "dropAfter");
    check();
    check();
    CHECK(player.state().coins == coins + 5);
}

TEST_CASE("goods that are paid for come exactly once, whatever becomes of the server's answer") {
    Saved shopper = onASocket();
    shopper.connected = false;
    Player player(shopper);
    player.outside.agrees = true;
    const auto buyThirtyCoins = [&] {
        screens::openBank();
        player.tap("lot_1.btnBuy");
        player.wait(4);
    };
    const struct {
        std::string fault;
        int times;
        bool comesAtOnce = true;  // a lost answer has the game look for the server, and ask again
    } cases[] = {{"dropBefore", 1}, {"dropAfter", 1}, {"dropAfter", 2},
                 {"errorPage", 2},  {"garbage", 2},   {"error", 1, false}};
    for (const auto& trouble : cases) {
        CAPTURE(trouble.fault);
        const double coins = player.state().coins;
        player.outside.fault("paymentMobile", trouble.fault, trouble.times, 2);
        buyThirtyCoins();
        CHECK(player.state().coins == coins + (trouble.comesAtOnce ? 30 : 0));
        // Has the game ask again about payments. After an error this brings the 30 coins; in the
        // other cases, where they are already there, it must not bring them a second time.
        player.facade.send(GameNotifications::VALIDATION_PAYMENT_INFO);
        player.wait(1);
        CHECK(player.state().coins == coins + 30);
        for (int open = 2; open > 0 && !player.windows().empty(); --open) {
            player.tap("btnContinue");
            player.wait(1.5);
        }
        REQUIRE(player.windows() == "");
        player.idle(30);  // it looks for the server no more often than that
    }

    // With the session gone, the purchase has to stop before a sheet is shown, so the list is
    // emptied first to tell this attempt from the earlier ones.
    player.outside.sheets.clear();
    player.outside.answerWith("serverTest", parseJson(R"({"status": false})"));
    buyThirtyCoins();
    CHECK(player.windows() == doctest::Contains(sessionLost));
    CHECK(player.outside.sheets.empty());
}

TEST_CASE("a friend's gift comes exactly once, whatever becomes of the server's answer") {
    Saved saved = onASocket();
    saved.lives = 0;
    Player player(saved);
    openWindow<AskMediator>(ConfigWindows::ASK_LIFE);
    askEverybodyAndComeBack(player);
    int lives = 0;
    for (const Trouble& trouble : troubles) {
        CAPTURE(trouble.fault);
        player.outside.fault("acceptMessage", trouble.fault, trouble.times, 2);
        player.tap("row_0.messageBtn");
        player.wait(4);
        // The bool counts as 0 or 1. Where the gift has not come, the letter is still in row_0 and
        // a second tap takes it; the four troubles use up the letters one by one.
        CHECK(player.state().lives == lives + trouble.comesAtOnce);
        if (!trouble.comesAtOnce) player.tap("row_0.messageBtn"), player.wait(2);
        CHECK(player.state().lives == ++lives);
    }
    player.killAndRestart();
    CHECK(player.state().lives == 4);
    CHECK(player.proxy<MessagesProxy>().messagesCount() == 0);
}

TEST_CASE("a task's reward comes exactly once, whatever becomes of the server's answer") {
    Saved saved = onASocket();
    saved.level = 18;
    saved.connected = false;
    saved.also = [](LocalState& state) {
        for (const std::string_view character : DQuestTaskAlias::CHARACTERS) {
            Value task = parseJson(R"({"cond": "ricochet", "cond_op": 2, "progress": 2,
                                       "reward": [{"type": "coins", "count": 7}]})");
            // The size is read before the push, so the ids run from 1.
            task.set("id", state.dailyQuestsArray.size() + 1);
            task.set("cha", character);
            state.dailyQuestsArray.push(task);
        }
    };
    Player player(saved);
    player.tap("btnQuest");
    player.waitFor<QuestsWindowMediator>();
    for (int i = 0; i < 4; ++i) {
        const Trouble& trouble = troubles[i];
        CAPTURE(trouble.fault);
        const std::string panel = "task_" + std::to_string(i + 1);
        // This request is tried again after an error, too.
        player.outside.fault("questsGetInfoCache", trouble.fault, trouble.comesAtOnce ? 1 : 2, 2);
        claimTask(player, panel, DQuestTaskAlias::CHARACTERS[static_cast<std::size_t>(i)]);
        // For the third trouble, i = 2: 100 + 7 * 2 = 114 after the first claim, as nothing new
        // has come, and 121 after the second.
        CHECK(player.state().coins == 100 + 7 * (i + trouble.comesAtOnce));
        if (!trouble.comesAtOnce)
            claimTask(player, panel, DQuestTaskAlias::CHARACTERS[static_cast<std::size_t>(i)]);
        CHECK(player.state().coins == 100 + 7 * (i + 1));
    }
    player.wait(0.1);
    player.killAndRestart();
    CHECK(player.state().coins == 128);
    for (const auto& task : player.proxy<DailyQuestsProxy>().actualTascks()) CHECK(task->isPause());
}

TEST_CASE("the game catches up with a server that comes back, and goes on when it dies") {
    Player player(onASocket([](test::Outside& outside) { outside.setDown(true); }));
    CHECK_FALSE(ConnectionObserver::isOnline());
    push(player);
    player.outside.setDown(false);
    // The game looks for a lost server about every 30 seconds, so 31 idle ones are enough for one
    // look.
    player.idle(31);
    player.wait(1);
    CHECK(ConnectionObserver::isOnline());
    CHECK(hasKey(player));
    CHECK_FALSE(player.outside.received("serverTest").empty());

    player.outside.process()->kill();
    push(player);
    player.idle(40);
    CHECK_FALSE(ConnectionObserver::isOnline());
    CHECK(player.logged("the game goes on offline"));
}

TEST_CASE("a server that is named but silent from the start is told of, and one that is not named is not") {
    for (const bool named : {true, false}) {
        // With no server named, being offline is the normal state and not worth a line in the log.
        Player player(named ? onASocket([](test::Outside& outside) { outside.setDown(true); }) : Saved{});
        CHECK(static_cast<bool>(player.logged("the game goes on offline")) == named);
    }
}

TEST_CASE("the player's progress does not depend on the server's state") {
    Player player(onASocket());
    player.state().feather = 7;
    push(player);
    player.wait(1);
    const double coins = player.state().coins;
    // The server is killed first, then its files are removed, and useSocket starts it with no
    // memory of the player. What the game has saved must win over that empty state.
    player.outside.process()->kill();
    fs::remove_all(player.folder / "player/practice");
    player.outside.useSocket();
    player.restart();
    push(player);
    player.wait(1);
    CHECK(player.windows() != doctest::Contains(sessionLost));
    CHECK(player.state().curentOpenLevelAlias == "level_12");
    CHECK(player.state().feather == 7);
    CHECK(player.state().coins == coins);
}

TEST_CASE("the game speaks TLS, and refuses a wrong certificate") {
    const test::Folder folder;
    // One server is right and two are wrong in one thing each: elsewhere has the known issuer but
    // another address, forged has the right address but an issuer that is not in the list of
    // authorities.
    certify(folder, "authority");
    certify(folder, "stranger");
    certify(folder, "good", "authority", "127.0.0.1");
    certify(folder, "elsewhere", "authority", "10.0.0.1");
    certify(folder, "forged", "stranger", "127.0.0.1");
    // Names the one authority to be accepted. It must be set before a player connects, and is
    // unset at the end so that later tests do not inherit it.
    setenv("SSL_CERT_FILE", (folder / "authority.pem").c_str(), 1);
    for (const std::string name : {"good", "elsewhere", "forged"}) {
        CAPTURE(name);
        Player player(onASocket([&](test::Outside& outside) {
            outside.useSocket(
                {"--certificate", folder / (name + ".pem"), "--private-key", folder / (name + ".key")});
        }));
        CHECK(Outside::url(Outside::HOST).starts_with("https://"));
        CHECK(hasKey(player) == (name == "good"));
        // A refused certificate ends the handshake, so not one request may reach the server.
        CHECK(player.outside.received("").empty() == (name != "good"));
    }
    unsetenv("SSL_CERT_FILE");
}
