// The characters' tasks, from the server to the wallet; and the older day quests.

#include <doctest/doctest.h>

#include "game/controller/open_screen_vo.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/dataBase/quests/day_quests.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/quests/quest_task_alias.h"
#include "game/dataBase/update_data_vo.h"
#include "game/game_notifications.h"
#include "game/views/map/map_screen.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/quests/quest_prize_window.h"
#include "game/views/windows/quests/quests_window.h"
#include "game/views/windows/quests/task_help.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "platform/app/files.h"
#include "platform/core/clock.h"
#include "support/crowd.h"
#include "support/level_check.h"
#include "support/levels.h"

using namespace game;
using platform::parseJson;
using platform::Value;

namespace {

// The request whose answers, losses and number the tests below control and count.
constexpr const char* request = "questsGetInfoCache";
// In seconds, like the timeouts and cooldowns of the tasks.
constexpr int hour = 3600;

/// The toucan's is fresh, the father's has an hour, the mother's is done, and the chicks rest for two hours.
Saved withTasks(std::string language = "en") {
    // The ids 101 to 104 are fixed so that a test can tell from a changed id that a character's
    // task was replaced.
    const auto tasks = [](LocalState& state) {
        state.dailyQuestsArray = parseJson(R"([
            {"id": 101, "cha": "tucan", "cond": "collect_flowers", "cond_op": 4, "progress": 0,
             "reward": [{"type": "coins", "count": 15}]},
            {"id": 102, "cha": "father", "cond": "collect_balls_blue", "cond_op": 300, "progress": 186,
             "timeout": 3600, "reward": [{"type": "item", "alias": "Frog_Bubble", "count": 1}]},
            {"id": 103, "cha": "mother", "cond": "complete_levels_3star", "cond_op": 2, "progress": 2,
             "reward": [{"type": "coins", "count": 7}, {"type": "coins", "count": 1000}]},
            {"id": 104, "cha": "chicks", "cond": "none", "aliasSaved": "ricochet", "cooldown": 7200}])");
    };
    // A test that assigns its own `also` replaces this hook, and then none of the four tasks above
    // is set up, while level, language, server and expected errors stay.
    return {.level = 18,
            .language = std::move(language),
            .also = tasks,
            .online = true,
            .errors = {"\nrequest: ", "Server error code"}};
}

DailyQuestsProxy& quests(Player& player) { return player.proxy<DailyQuestsProxy>(); }
// REQUIRE ends the test if the character has no task, so the reference is always to a real one.
// Callers fetch it again after a restart or an exchange instead of keeping it, since another task
// may stand there by then.
DQTaskVO& taskOf(Player& player, std::string_view character) {
    DQTaskVO* const task = quests(player).getActualTaskByCharacter(character);
    REQUIRE(task);
    return *task;
}

// Needs a screen that shows btnQuest, with no window in front of it.
void openQuests(Player& player) {
    player.tap("btnQuest");
    player.waitFor<QuestsWindowMediator>();
}

/// Until the server's answer is there, or given up.
void claim(Player& player, const std::string& panel, std::string_view character) {
    player.tap(panel + ".btnTake");
    // The tap may lock the controls, so they have to be free again before the state of the request
    // is looked at.
    player.waitUntil([&] { return CommonProxy::userControlEnable(); });
    player.waitUntil([&] { return !quests(player).isAsking(character); }, 40);
}

// Leaves out "progress", so the task starts from nothing, and wraps the single reward in a list,
// which is the form the game reads.
Value taskFor(std::string_view character, int id, const std::string& condition, int goal,
              const Value& reward) {
    return Value::object({{"id", id},
                          {"cha", character},
                          {"cond", condition},
                          {"cond_op", goal},
                          {"reward", Value::list({reward})}});
}

// Reads the same settings file the content folder holds, so a kind of task added there is covered
// by the long tests without a change here.
Value practiceTasks() {
    const auto bytes =
        platform::Files::read(platform::Files::contentFolder() / "settings/practice_tasks.json");
    return parseJson({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
}

/// How much he has of what a reward gives; time in minutes, as the reward counts it.
int holdingOf(const LocalState& state, const Value& reward) {
    const std::string type = reward.text("type");
    if (type == "item") return findEntry(toValue(state.items), reward.text("alias")).integer("count");
    // Seconds are rounded up to whole minutes, so a little time running off does not look like a
    // missing reward: 899 seconds give (899 + 59) / 60 = 15, the same as 900.
    if (type == "unlimit_life") return static_cast<int>((state.unlimitLivesCount + 59) / 60);
    if (type == "fortuna_spins") return state.fortunaSpins;
    // Whatever is not named above is taken for coins, so a new type of reward needs a branch of
    // its own before checkPaysOnce can be used with it.
    return type == "feather" ? state.feather : state.coins;
}

/// From the lobby. Neither a request that is sent twice nor a new start pays again.
void checkPaysOnce(Player& player, const std::string& panel, std::string_view character) {
    // Stops here if the task was not finished, which is also how playTask fails when its levels
    // did not suffice.
    REQUIRE(taskOf(player, character).isCompleted());
    const Value reward = taskOf(player, character).rewards.at(0);
    // Worked out before the claim, as the task is on pause afterwards. With 100 coins and a reward
    // of 8, 108 is expected after the claim and again after the restart. Only the first reward of
    // the list is counted.
    const int expected = holdingOf(player.state(), reward) + reward.integer("count");
    openQuests(player);
    // Has to be set before the claim, so that it strikes the request which the claim sends.
    player.outside.fault(request, "dropAfter");
    claim(player, panel, character);
    CHECK(holdingOf(player.state(), reward) == expected);
    player.restart();
    // The holding now comes from what was saved, so a claim that was kept as still open, or a
    // payment that was not kept, shows up here.
    CHECK(holdingOf(player.state(), reward) == expected);
    CHECK(taskOf(player, character).isPause());
}

/// A player who has just become able to get this kind of task gets it, and plays whatever level its card
/// leads him to.
void playTask(const Value& kind, const Value& goal) {
    constexpr int firstLevelWithTasks = 13, lastOfContinent = 25;
    // A bound for the loop below, so a task that never finishes fails the test instead of playing
    // on for ever.
    constexpr int levelsOfADay = 10;
    const std::string condition = kind.text("cond");
    CAPTURE(condition);
    Manner manner;
    if (condition == "ricochet") manner.caution = -1;  // he does what he is asked for
    Saved saved = withTasks();
    // A kind with "within" starts so that just that many levels of the continent are left: within
    // 3 gives 25 + 1 - 3 = 23, leaving 23, 24 and 25. Other kinds start at their own "from", but
    // not before 13: a "from" of 5 becomes 13, and one of 20 stays 20.
    saved.level = kind.has("within") ? lastOfContinent + 1 - kind.integer("within")
                                     : std::max(kind.integer("from"), firstLevelWithTasks);
    // The hook captures the condition and the goal by reference, which holds because the player is
    // built from it inside this same function.
    saved.also = [&](LocalState& state) {
        state.dailyQuestsArray = Value::list(
            {taskFor("tucan", 1, condition, goal.asInt(), parseJson(R"({"type": "coins", "count": 8})"))});
    };
    Player player(saved);
    // Sends the notification only if the map is not up yet, so it can be called after any start
    // without opening the map a second time.
    const auto goToMap = [&] {
        if (!player.sees<MapMediator>())
            player.facade.send(GameNotifications::OPEN_MAP, platform::make<OpenMapVO>());
    };
    int played = 0;
    // The map is opened once before the first check and again after each restart. The loop ends
    // when the task is done or ten levels have been played.
    for (goToMap(); !taskOf(player, "tucan").isCompleted() && played < levelsOfADay; ++played) {
        openQuests(player);
        player.tap("task_1.touchZone");
        player.tap("btnPlay");
        waitForFirstShot(player);
        playToWin(player, manner);
        // A new start after each win makes the progress pass through the saved state before the
        // next level adds to it.
        player.restart();
        goToMap();
    }
    checkPaysOnce(player, "task_1", "tucan");
}

}  // namespace

TEST_CASE("the server gives each character a task of his own, and the device keeps them") {
    Player player({.level = 13, .online = true});
    player.waitUntil([&] { return player.visible("btnQuest.icon_new"); });
    std::set<std::string> kinds;
    // A set drops repeated aliases, so a size of four proves that the four characters were given
    // different tasks.
    for (const auto& task : quests(player).actualTascks()) kinds.insert(task->alias);
    CHECK(kinds.size() == 4);
    const int id = taskOf(player, "mother").id;
    player.killAndRestart(60);
    CHECK(taskOf(player, "mother").id == id);
    // Counts over both runs: one request in all means that after the restart the tasks came from
    // the device and not from a second answer.
    CHECK(player.outside.received(request).size() == 1);
}

TEST_CASE("a task leads to its level, real shots finish it, and it pays once") {
    Player player(withTasks());
    openQuests(player);
    player.picture("quests-window");
    // The father's saved progress against his goal; the loader has to show both numbers and not a
    // percentage.
    CHECK(player.text("task_2.loader") == "186/300");
    CHECK(player.visible("task_1.labelNew"));
    player.tap("task_1.touchZone");
    player.waitFor<StartLevelMediator>();
    player.tap("btnClose");
    player.waitUntilGone<StartLevelMediator>();
    // The start window was only looked at and closed. Another level is played instead, since
    // flowers count towards the task wherever they are collected.
    startLevel(player, "level_2");
    playToWin(player);
    // Killed without an orderly end, so the four flowers must have been saved by the win itself.
    player.killAndRestart();

    openQuests(player);
    player.outside.fault(request, "dropAfter");
    claim(player, "task_1", "tucan");
    // The 100 coins he began with and the toucan's 15. The same sum after the next start shows
    // that the lost answer did not lead to a second payment.
    CHECK(player.state().coins == 115);
    CHECK(player.visible("task_1.txtTimerNext"));
    // The claim has only this moment to reach the saved state before the game is killed.
    player.wait(0.1);
    player.killAndRestart();
    CHECK(player.state().coins == 115);
    // The pause that follows a claim is eight hours; the tolerance of one percent leaves room for
    // nearly five minutes of play.
    CHECK(taskOf(player, "tucan").cooldown.seconds() == doctest::Approx(8 * hour).epsilon(0.01));
}

TEST_CASE("an error pays nothing and leaves the task to be claimed") {
    Player player(withTasks("de"));
    openQuests(player);
    player.picture("quests-window-de");
    // The claim is answered with an error, so the coins must stay at 100 and the card must remain
    // claimable for the tap that follows.
    player.outside.fault(request, "answer", 2, parseJson(R"({"error": 20})"));
    claim(player, "task_3", "mother");
    CHECK(player.state().coins == 100);

    player.outside.answerWith(request, Value::object());  // a yes that names no pause
    player.tap("task_3.touchZone");                       // the whole card claims, and leads nowhere
    player.wait(1.6);
    player.picture("quests-flight");
    // Tapped by its place on the screen and not by its name, so the touch arrives there even while
    // the button does not accept it.
    player.tap(player.visible("btnClose")->localToGlobal({}));  // not while it flies
    player.wait(4);
    CHECK(player.sees<QuestsWindowMediator>());
    // The mother's task lists 7 and 1000 coins, and only the first entry is paid: 100 + 7 = 107.
    CHECK(player.state().coins == 107);
    // As the answer set no pause, a new task has taken the place of 103 at once.
    CHECK(taskOf(player, "mother").id != 103);
}

TEST_CASE("exchanges, pauses and videos hold over a restart and a day away") {
    Player player(withTasks("ru"));
    player.outside.agrees = true;
    openQuests(player);
    // Holds back the first answer, so the second exchange button is tapped while the first
    // exchange is still under way.
    player.outside.fault(request, "delay", 1, 1);
    for (const char* button : {"task_1.remove_quest", "task_2.remove_quest"}) player.tap(button);
    player.waitUntil([&] { return taskOf(player, "tucan").id != 101; });
    CHECK(taskOf(player, "tucan").alias != "collect_flowers");
    player.tap("task_4.cooldown_quest_ad");
    // The chicks' rest was 7200 seconds, and the video takes at least 1800 off.
    player.waitUntil([&] { return taskOf(player, "chicks").cooldown.seconds() <= 5400; });
    player.picture("quests-window-ru");

    player.restart(600);
    // The next free exchange is due four hours after the last one, and the 600 seconds during
    // which the game was closed count: 14400 - 600 = 13800.
    CHECK(quests(player).reroll() == doctest::Approx(4 * hour - 600).epsilon(0.005));
    // 5400 were left after the video, less the 600 away.
    CHECK(taskOf(player, "chicks").cooldown.seconds() == doctest::Approx(4800).epsilon(0.01));
    // 3600 - 600. That the father's old time runs on also shows that the second tap did not
    // exchange his task.
    CHECK(taskOf(player, "father").timer.seconds() == doctest::Approx(3000).epsilon(0.01));
    openQuests(player);
    // The free button stays hidden while the wait runs, so the next exchange has to go through the
    // video.
    CHECK_FALSE(player.visible("task_1.remove_quest"));
    const int exchanged = taskOf(player, "tucan").id;
    player.tap("task_1.skip_quest_ad");
    player.waitUntil([&] { return taskOf(player, "tucan").id != exchanged; });
    CHECK(quests(player).reroll() <= 4 * hour - 600);  // the wait for the free one runs on

    player.restart(24 * hour);
    player.wait(5);
    CHECK(quests(player).reroll() == 0);
    // His hour ran out during the day away, so the server has given him another task.
    CHECK(taskOf(player, "father").id != 102);
    CHECK_FALSE(taskOf(player, "chicks").isPause());
    // A finished task that was not claimed does not run out, however long he is away.
    CHECK(taskOf(player, "mother").isCompleted());
}

TEST_CASE("what runs out without a server is reported when he is back, and his silence is no reason to nag") {
    Saved saved = withTasks();
    saved.online = false;
    Player player(saved);
    player.sleep(3 * hour);
    // Three hours are more than the father's one, but offline there is nobody to give a new task,
    // so the old one stays and is only marked.
    CHECK(taskOf(player, "father").needToChange);
    // The chicks' two hours of rest are over and nothing has followed, so they have no task at
    // all. taskOf would end the test here, hence the direct call.
    CHECK_FALSE(quests(player).getActualTaskByCharacter("chicks"));

    player.outside.useServer();
    player.restart();
    // The empty answers name no new tasks, which is the silence that must not set off a stream of
    // requests.
    player.outside.fault(request, "answer", 2, Value::object());
    player.wait(10);
    // The whole ten seconds may bring no more than two requests.
    CHECK(player.outside.received(request).size() == 2);
    // After a longer pause the game has to ask again by itself, and this time it gets the tasks
    // checked below.
    player.idle(30);
    openQuests(player);
    CHECK(taskOf(player, "father").id != 102);
    CHECK_FALSE(taskOf(player, "chicks").isPause());
}

TEST_CASE("tasks beside the levels lead to the friends, to the wheel and to a bonus level") {
    Saved saved = withTasks();
    saved.connected = true;
    saved.also = [](LocalState& state) {
        for (const auto& [character, condition] : {std::pair{"tucan", "send_life"},
                                                   {"father", "spin_fortuna"},
                                                   {"mother", "complete_level_bonus"},
                                                   {"chicks", "ask_life"}}) {
            // The id is taken from the growing length of the list, so the four tasks get different
            // ones.
            state.dailyQuestsArray.push(
                Value::object({{"id", state.dailyQuestsArray.size() + 1},
                               {"cha", character},
                               {"cond", condition},
                               {"cond_op", 3},
                               {"reward", parseJson(R"([{"type": "life", "count": 1}])")}}));
        }
    };
    Player player(saved);
    player.outside.agrees = true;
    const auto follow = [&](const std::string& panel, std::string_view window) {
        openQuests(player);
        player.tap(panel + ".touchZone");
        // Compares with the full list of open windows, so the quests window must have closed and
        // the expected one must stand alone.
        player.waitUntil([&] { return player.windows() == window; });
        player.tap("btnClose");
        // The next openQuests needs a free lobby, so the window has to be gone and not merely
        // closing.
        player.waitUntil([&] { return player.windows().empty(); });
    };
    follow("task_2", "FortuneMediator");
    follow("task_4", "AskMediator");
    follow("task_3", "StartBonusLevelMediator");

    // This card opens nothing that has to be closed: with the outside agreeing, one tap on it
    // sends the lives and makes the reward claimable.
    openQuests(player);
    player.tap("task_1.touchZone");
    player.waitUntil([&] { return player.visible("task_1.btnTake"); });
}

TEST_CASE("whoever has logged out since he got a task for friends is asked to connect") {
    // Connected is left unset here, so both tasks need friends whom the player cannot reach.
    Saved saved = withTasks();
    saved.also = [](LocalState& state) {
        const Value reward = parseJson(R"({"type": "coins", "count": 8})");
        state.dailyQuestsArray = Value::list(
            {taskFor("tucan", 1, "share_image", 1, reward), taskFor("father", 2, "send_life", 2, reward)});
    };
    Player player(saved);
    openQuests(player);
    for (const char* task : {"task_1.touchZone", "task_2.touchZone"}) {
        player.tap(task);
        player.waitForText("Play with the birds.");
        player.tap("practiceSheet.btnNo");
        // The sheet needs a moment to go before the next card can be tapped.
        player.wait(1);
    }
}

TEST_CASE("whoever is to send lives, and has no friend who plays, may invite one") {
    Saved saved = withTasks();
    saved.connected = true;
    saved.also = [](LocalState& state) {
        state.isFBRewardRecived = true;
        state.dailyQuestsArray =
            Value::list({taskFor("tucan", 1, "send_life", 2, parseJson(R"({"type": "coins", "count": 8})"))});
    };
    Player player(saved);
    // The empty setup adds nobody to the crowd, which is what brings up the window's part for
    // players without friends.
    Crowd::join(player, [](Crowd&) {});
    openQuests(player);
    player.tap("task_1.touchZone");
    player.tap("nobody.btnInvite");
}

TEST_CASE("a bonus level whose map he has not seen since he earned it can be played from its task") {
    Saved saved = withTasks();
    saved.also = [](LocalState& state) {
        state.dailyQuestsArray = Value::list(
            {taskFor("tucan", 1, "complete_level_bonus", 1, parseJson(R"({"type": "coins", "count": 8})"))});
    };
    Player player(saved);
    openQuests(player);
    player.tap("task_1.touchZone");
    // The way goes from the quests window straight to the level, and the map is never opened in
    // this test, so the level must be playable without it. Reaching the first shot is the proof.
    player.tap("btnPlay");
    waitForFirstShot(player);
}

TEST_CASE("what is spent and shared finishes its tasks, and each pays once") {
    Saved saved = withTasks();
    saved.connected = true;
    saved.also = [](LocalState& state) {
        state.isFBRewardRecived = true;
        // Without free spins the roll further down has to be paid for, and that is what the
        // "spent_coin" task counts.
        state.fortunaSpins = 0;
        const Value reward = parseJson(R"({"type": "feather", "count": 3})");
        state.dailyQuestsArray = Value::list(
            {taskFor("tucan", 1, "share_image", 1, reward), taskFor("father", 2, "spent_coin", 10, reward)});
    };
    Player player(saved);
    player.outside.agrees = true;
    openQuests(player);
    player.tap("task_1.touchZone");
    player.waitUntil([&] { return taskOf(player, "tucan").isCompleted(); });
    // Brings him back to the lobby, from where checkPaysOnce starts.
    player.restart();
    checkPaysOnce(player, "task_1", "tucan");

    for (auto& views : player.state().advOfflineArray) views.countUse = 0;
    Value& slots = player.state().cms.edit("fortuna").edit("slots");
    // With a single slot left the result of the roll is certain.
    slots = Value::list({slots.at(2)});  // it gives the price back
    player.tap("btnFortune");
    player.tap("btnRoll");
    player.tap("btnGet");
    // The price was taken and won back, so the sum is where it began. The task must still finish,
    // because it counts what is spent and not how the sum changes.
    CHECK(player.state().coins == 100);
    player.tap("btnClose");
    player.restart();
    checkPaysOnce(player, "task_2", "father");
}

TEST_CASE("helpers, spins and letters finish their tasks, and each pays its own kind of reward once") {
    Saved saved = withTasks();
    saved.level = 24;
    saved.connected = true;
    saved.also = [](LocalState& state) {
        // Just enough for the father's task, so no spin has to be bought.
        state.fortunaSpins = 2;
        state.dailyQuestsArray = Value::list(
            {taskFor("tucan", 1, "use_booster", 2, parseJson(R"({"type": "unlimit_life", "count": 15})")),
             taskFor("father", 2, "spin_fortuna", 2, parseJson(R"({"type": "feather", "count": 3})")),
             taskFor("mother", 3, "ask_life", 3, parseJson(R"({"type": "fortuna_spins", "count": 1})")),
             taskFor("chicks", 4, "send_life", 3,
                     parseJson(R"({"type": "item", "alias": "Frog_Bubble", "count": 1})"))});
    };
    Player player(saved);
    player.outside.agrees = true;
    // Unlike the helper of the same name above, this one leaves the opened window up, since the
    // test goes on inside it.
    const auto follow = [&](const std::string& panel) {
        openQuests(player);
        player.tap(panel + ".touchZone");
    };

    follow("task_2");
    for (int spins = 1; spins <= 2; ++spins) {
        player.tap("btnRoll");
        // The prize cannot be taken while the wheel turns, so the tap waits until the button
        // accepts it.
        player.waitUntil([&] { return player.canTap("btnGet"); });
        player.tap("btnGet");
        CHECK(taskOf(player, "father").progress() == spins);
    }
    player.restart();
    checkPaysOnce(player, "task_2", "father");

    follow("task_3");
    player.tap("selectAll");
    player.tap("btnSend");
    // Waits for the window as well as for the task, because checkPaysOnce needs the lobby free.
    player.waitUntil([&] { return taskOf(player, "mother").isCompleted() && player.windows().empty(); });
    // Asking for lives and sending them are separate conditions; one must not move the other.
    CHECK(taskOf(player, "chicks").progress() == 0);
    checkPaysOnce(player, "task_3", "mother");

    follow("task_4");
    player.waitUntil([&] { return player.visible("task_4.btnTake"); });
    player.restart();
    checkPaysOnce(player, "task_4", "chicks");

    // One helper is taken along, and one is called in the level.
    follow("task_1");
    player.waitFor<StartLevelMediator>();
    player.tap("box1");
    player.tap("btnPlay");
    waitForFirstShot(player);
    // The helper from the start window is counted by the time the level can be played; the one
    // called next brings the two that are asked for.
    CHECK(taskOf(player, "tucan").progress() == 1);
    player.tap("booster3");
    player.wait(1);
    winLevel(player);
    player.restart();
    checkPaysOnce(player, "task_1", "tucan");
}

TEST_CASE("what counts while the result of a level is up is kept") {
    Saved saved = withTasks();
    saved.also = [](LocalState& state) {
        state.dailyQuestsArray =
            Value::list({taskFor("tucan", 1, "send_life", 9, parseJson(R"({"type": "coins", "count": 1})"))});
    };
    Player player(saved);
    startLevel(player, "level_2");
    // One is counted during the level and two more after it is won: 1 + 2 = 3 has to survive the
    // kill, so closing the level may neither drop the later ones nor write older progress over
    // them.
    Quest::add("send_life", 1);
    winLevel(player);
    Quest::add("send_life", 2);
    player.wait(0.1);
    player.killAndRestart();
    CHECK(taskOf(player, "tucan").progress() == 3);
}

TEST_CASE("the first tasks' time begins when they are switched on") {
    Saved saved = withTasks();
    // One below the first level with tasks, so the tasks are there but not yet switched on.
    saved.level = 12;
    Player player(saved);
    player.idle(hour / 2);
    player.sleep(8 * hour);
    const int left = taskOf(player, "father").timer.seconds();
    // Half an hour of play and eight of absence have not touched the father's hour. The check is
    // exact, because a clock that is not running cannot be a second off.
    CHECK(left == hour);
    startLevel(player, "level_12");
    winLevel(player);
    player.tap("btnContinue");
    // Winning level 12 makes him reach 13, and that switches the tasks on.
    player.waitUntil([&] { return quests(player).isActive(); });
    player.wait(5);
    // The full hour is still there, less the few seconds since the switch.
    CHECK(taskOf(player, "father").timer.seconds() == doctest::Approx(hour).epsilon(0.01));
}

TEST_CASE("a task may ask for whatever is counted") {
    Player player(withTasks());
    openQuests(player);
    constexpr std::string_view conditions[]{QuestTaskAlias::SPENT_COINS,
                                            QuestTaskAlias::CLEAR_BALL_LINE,
                                            QuestTaskAlias::COLLECT_PLASMA_BALL,
                                            QuestTaskAlias::COLLECT_FISH_BALL,
                                            QuestTaskAlias::COLLECT_3EXTRA_BALL,
                                            QuestTaskAlias::COLLECT_FEATHER,
                                            QuestTaskAlias::POST,
                                            QuestTaskAlias::COMPLETE_EPISODE,
                                            QuestTaskAlias::COMPLETE_PLANET};
    // Raised once a round, so the nine conditions get the ids 201 to 209.
    int id = 200;
    for (const std::string_view condition : conditions) {
        CAPTURE(condition);
        // Uses the id before it is raised, so the characters take turns from the first: 200 % 4 is
        // 0, 201 % 4 is 1, and after four rounds a new task replaces the character's earlier one.
        const std::string_view character = DQuestTaskAlias::CHARACTERS[static_cast<std::size_t>(id % 4)];
        transferData(Value::object(
            {{"dQuestUpdateData", Value::list({taskFor(character, ++id, std::string(condition), 5,
                                                       parseJson(R"({"type": "coins", "count": 1})"))})}}));
        // The task must have arrived while the quests window was open.
        CHECK(taskOf(player, character).id == id);
        Quest::add(condition, 2);
        CHECK(taskOf(player, character).progress() == 2);
        // A picture is taken whenever four new cards are there, at 204 and 208, and once more at
        // 209 for the last condition.
        if (id % 4 == 0 || condition == std::end(conditions)[-1]) {
            player.wait(1);
            player.picture("quests-more-" + std::to_string(id));
        }
    }
}

TEST_CASE("the moon has the characters' tasks, and no great quest") {
    Saved saved = withTasks();
    saved.level = 45;
    Player player(saved);
    player.facade.send(GameNotifications::OPEN_MOON, platform::make<OpenMoonVO>());
    openQuests(player);
    player.picture("quests-moon");
    CHECK(player.visible("task_1"));
    CHECK(player.text("globalQuest.title") == "THE MOON");
    player.tap("btnPuzzle");
    // The puzzle window must be the only one left, so the quests window has to make way for it on
    // the moon too.
    player.waitUntil([&] { return player.windows() == "Puzzle1Mediator"; });
}

TEST_CASE("tasks that make no sense are skipped, and the others count what is theirs") {
    Player player({.level = 18});
    // The bare 7 is no task, the raven is no known character, "juggle" no known condition and
    // "gems" no known reward. Only the mother's and the chicks' tasks remain, and the bad entries
    // before them must not stop the reading.
    transferData(parseJson(R"({"dQuestUpdateData": [7,
        {"id": 1, "cha": "raven", "cond": "ricochet", "cond_op": 5, "reward": [{"type": "coins", "count": 1}]},
        {"id": 2, "cha": "tucan", "cond": "juggle", "cond_op": 5, "reward": [{"type": "coins", "count": 1}]},
        {"id": 3, "cha": "father", "cond": "ricochet", "cond_op": 5, "reward": [{"type": "gems", "count": 1}]},
        {"id": 4, "cha": "mother", "cond": "ricochet", "cond_op": 5, "reward": [{"type": "coins", "count": 1}]},
        {"id": 5, "cha": "chicks", "cond": "complete_level", "cond_op": 17,
         "reward": [{"type": "discount_bank", "count": 60}]}]})"));
    CHECK(quests(player).actualTascks().size() == 2);
    CHECK(player.logged("This task makes no sense"));
    // The amounts are added one after another: 2.7 counts as 2, a negative amount and zero change
    // nothing, and a huge one stops at the goal of 5 instead of overflowing.
    for (const auto& [added, progress] : {std::pair{2.7, 2}, {-2.0, 2}, {0.0, 2}, {1e12, 5}}) {
        Quest::add("ricochet", added);
        CHECK(taskOf(player, "mother").progress() == progress);
    }
    // The chicks' goal of 17 lies behind a player who stands at 18, so closing one level is enough
    // to finish it.
    quests(player).closeLevel();
    CHECK(taskOf(player, "chicks").isCompleted());
    // The reward gives 60 minutes, and the prize counts them in seconds.
    CHECK(taskOf(player, "chicks").prize()->count() == hour);
    transferData(parseJson(R"({"dQuestUpdateData": []})"));
    // An empty update must not wipe the tasks: the mother's is still saved with its full progress.
    CHECK(player.state().dailyQuestsArray.at(0).integer("progress") == 5);

    // Of the four names one is left: level_30 lies ahead of a player at 18, "nonsense" is no
    // level, and level_5 drops out although he has passed it.
    CHECK(levelsWithinReach({"level_5", "level_14", "level_30", "nonsense"},
                            player.proxy<ProgressProxy>().world()) == std::vector<std::string>{"level_14"});
}

TEST_CASE("the day quests wake up when a server sends them, and their window claims the prize") {
    Player player({.level = 18, .connected = true});
    // Empty answers to the progress reports leave in place the quests that the test hands over
    // itself.
    player.outside.fault("api/dailyquest", "answer", 10, Value::object());
    player.outside.answerWith("api/dailyquestdone",
                              parseJson(R"({"done": true, "rewards": {"coins": 130}})"));
    transferData(parseJson(R"({"static": {
        "ricochet": {"description": "quest_ricochet", "difficult": "easy"},
        "save_bird": {"description": "none", "descriptionMOB": "quest_save_bird", "difficult": "hard"}}})"));
    transferData(parseJson(R"({"dynamic": {"num": 2,
        "tasksList": [{"alias": "ricochet", "goal": 5, "progress": 3}, {"alias": "save_bird", "goal": 8}],
        "rewards": [{"day": 2, "rewards": [{"type": "soft", "count": 10}, {"type": "soft", "count": 30}]}]}})"));
    QuestProxy& day = player.proxy<QuestProxy>();
    CHECK(day.timeLeft() <= 0);  // the login has named no end of the day
    // Ignored, as the next lines show: 3 + 2 reaches the goal of 5, while a counted -1 would have
    // left it at 4.
    Quest::add("ricochet", -1);
    Quest::add("ricochet", 2);
    CHECK(day.completeTasksCount() == 1);

    openWindow<QuestPrizeWindowMediator>();
    player.waitFor<QuestPrizeWindowMediator>();
    auto& shown = player.proxy<QuestWindowProxy>();
    player.facade.send(QuestsNotifications::QUESTS_UPDATED);
    // The easy quest has moved and is animated; the hard one has not and must stay still.
    CHECK(shown.isTweenUsed("easy"));
    CHECK_FALSE(shown.isTweenUsed("hard"));
    CHECK_FALSE(shown.takedReward);
    player.picture("quests-day-prize");
    // The server is sent the new total and not the amount that was added.
    CHECK(player.outside.received("api/dailyquest").back().integer("progress") == 5);
    // The description proper is "none", so the text comes from descriptionMOB, with the goal of 8
    // put into it.
    CHECK(player.text("taskHard") == "Free 8 chicks");
    // The second day's list holds 10 and 30, and the box shows the 30.
    CHECK(player.text("prizeBox") == "x30");
    player.tap("btnGet");
    CHECK(shown.takedReward);
    // The day counts as done when the answer to the claim says so, which takes a moment longer
    // than the mark on the window.
    player.waitUntil([&] { return day.dayDone(); });
}

TEST_CASE("day quests that come with the login aim at a level, and count only beyond their start level") {
    // One login: the start level and the goal go in, the level aimed at and the ricochets counted
    // come out.
    struct Row {
        const char* start;
        int goal, aimedAt, counted;
    };
    Player player({.level = 18, .connected = true});
    player.outside.fault("api/dailyquest", "answer", 10, Value::object());
    // At level 18 a goal of 3 takes in 18, 19 and 20, so it aims at 20, while a goal of 50 goes
    // beyond the game and stops at the last level. He is past a start at level_17, so both
    // ricochets count; with a start at level_18 he is not, and none does.
    for (const Row& row : {Row{"level_17", 3, 20, 2}, {"level_18", 50, lastLevel(), 0}}) {
        CAPTURE(row.start);
        // A newly registered proxy keeps the first row's quests out of the second.
        player.facade.model.del<QuestProxy>();
        player.facade.model.reg<QuestProxy>();
        transferData(parseJson(R"({"static": {"complete_level": {"difficult": "easy"},
            "level_plus": {"difficult": "normal"}, "ricochet": {"difficult": "hard"}}})"));
        Value login = parseJson(R"({"dynamic": {"tasksList": [{"alias": "complete_level"},
            {"alias": "level_plus", "goal": 2, "progress": 7}, {"alias": "ricochet", "goal": 5}]}})");
        login.edit("dynamic").edit("tasksList").edit(0).set("goal", row.goal);
        login.edit("game_config").edit("settings").set("dailyqStart", row.start);
        // An absolute time in seconds, 100 from now. After the wait of three seconds below, 97
        // must be left.
        login.set("timeToMidnight", platform::Clock::epochMs() / 1000 + 100);
        transferData(login);
        Quest::add("ricochet", 2);
        player.wait(3);

        QuestProxy& day = player.proxy<QuestProxy>();
        CHECK(player.outside.received("api/dailyquest").size() > 0);
        CHECK(day.getQuestByDifficult("easy")->progress == row.aimedAt);
        CHECK(day.getQuestByDifficult("easy")->isLastLevel == (row.aimedAt == lastLevel()));
        CHECK(day.getQuestByDifficult("hard")->progress == row.counted);
        // Progress alone does not make these quests done: the easy one holds the level aimed at,
        // and "level_plus" comes with 7 against a goal of 2.
        CHECK(day.completeTasksCount() == 0);
        CHECK(day.timeLeft() == 97);
    }
}

TEST_CASE("a task for violet bubbles leads to levels that have them, and pays once") {
    const Value kind = findEntry(practiceTasks()["kinds"], "collect_violet_ball", "cond");
    // Takes the first goal of the kind, which keeps one full run of playTask in the ordinary
    // tests; the long suite takes the last goals.
    playTask(kind, kind["goals"].at(0));
}

TEST_SUITE("long") {
    TEST_CASE(
        "every task for the levels is done in a day's play from when it is first given, and pays once") {
        const Value kinds = practiceTasks()["kinds"];
        // These have their test above.
        const std::set<std::string> besideLevels{"use_booster", "spin_fortuna", "ask_life",
                                                 "send_life",   "spent_coin",   "share_image"};
        for (const Value& kind : kinds.items()) {
            // The kinds named above are not finished by playing levels, so playTask would use up
            // its ten levels on them and fail.
            if (!besideLevels.contains(kind.text("cond"))) playTask(kind, kind["goals"].items().back());
        }
    }

    TEST_CASE("every level to which a task leads holds what it asks for") {
        Player player({.level = 60});
        // Maps a condition to the levels its card may lead to.
        const Value levelsByTask = player.state().cms["quest_levels"];
        for (const auto& [condition, levels] : levelsByTask.fields()) {
            for (const Value& level : levels.items()) {
                INFO(condition, " in ", level.asText());
                double counted = 0;
                // Stands in for the game's own counter and sums just the condition in question. It
                // is set anew for each level because the lambda refers to that round's `counted`.
                Quest::iProxy = Quest::Counter::unowned([&](std::string_view key, double value) {
                    if (key == condition) counted += value;
                });
                startLevel(player, level.asText());
                playToWin(player, LevelCheck::hands[LevelCheck::AVERAGE]);  // who waits for the owl
                player.restart();
                // One is enough: the check is that the level holds the thing at all, not that it
                // fulfils a whole task.
                CHECK(counted > 0);
            }
        }
    }
}
