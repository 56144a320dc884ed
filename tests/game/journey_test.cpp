// A new player who pays nothing, by touches alone and with real shots.

#include <doctest/doctest.h>

#include "game/dataBase/bonusLevel/bonus_level.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/shop/shop.h"
#include "game/lookup.h"
#include "game/tutorial_steps.h"
#include "game/views/windows/level/lost_windows.h"
#include "game/views/windows/rewards/reward_windows.h"
#include "support/level_check.h"
#include "support/wanderer.h"

using namespace game;
using platform::Value;

namespace {

// Plays the game from its first start to its last reward. Traveller owns the simulated Player and
// the Wanderer that finds the way over the maps, and turns each aim, such as a level, a chest or a
// repair, into rounds of entering and playing until the saved state shows it reached. Those rounds
// run through playUntil, which counts games and puts a night between them after every sixth.
// travelToTheEnd orders the aims so that earlier ones open later ones, then compares the state and
// the windows met with what a whole journey must leave behind.
constexpr int gamesADay = 6;
// Bounds the games for one aim, so a journey that is stuck fails with the name of the aim and does
// not run for ever.
constexpr int mostTries = 25;
constexpr int day = 86'400;

// Its public methods name aims and can be called again: what has been reached already costs no
// further game. The counts of games and days run on across all aims.
class Traveller {
public:
    explicit Traveller(bool connects)
        : player({.level = 0, .online = connects, .dailyBonus = true, .plays = false}) {
        if (connects) {
            // The error is announced before the steps that connect, because an error nobody
            // expects would count against the test.
            player.expectError("request: mergeProgress");
            player.wait(4);
            player.tap("btnConnect");
            player.tap("practiceSheet.btnYes");
        }
        // The first start can lead to either of two buttons, so whichever can be tapped first ends
        // the wait.
        player.waitUntil([&] { return player.canTap("btnPlay") || player.canTap("btnAccept"); });
    }

    void winEarthUpTo(int last) {
        // Begins at the level that is open now, so a later call goes on where the last one
        // stopped, and a target already passed plays nothing.
        for (int number = aliasNumber(player.state().curentOpenLevelAlias); number <= last; ++number) {
            // A number below 1 stands for level 1. If the loop begins at 0 it comes to level 1
            // twice, and the second time the stars are there and no game is played.
            const std::string level = levelAlias(std::max(number, 1));
            playUntil(
                level, [&] { return player.state().starsOf(level) > 0; }, [&] { wanderer.findALevel(); });
        }
    }

    void winMoonUpTo(int last) {
        // Unlike on earth, the sign of a win is an entry in moonResults, and the level is entered
        // by its own alias.
        for (int number = aliasNumber(player.state().curentOpenMoonLevelAlias); number <= last; ++number) {
            const std::string level = moonLevelAlias(number);
            playUntil(
                level, [&] { return player.state().moonResults.contains(level); },
                [&] { wanderer.enter(Wanderer::MOON, level); });
        }
    }

    void payTheCrow() {
        wanderer.visit(Wanderer::MOON, "crows_6");
        player.tap("btnBuy");
        // The moon levels behind the crow count as open when no locked episode is left in the
        // state, so the next aim must not start earlier.
        player.waitUntil([&] { return player.state().lockedMoonEpisode.empty(); });
    }

    /// He plays its levels again while it wants more stars.
    void openMoonChest(int episode) {
        // This question also acts: each time playUntil asks it, the wanderer goes to the chest and
        // tries it, then rests before the state is read.
        const auto opened = [&] {
            const std::string alias = "moon_episode_" + std::to_string(episode);
            wanderer.visit(Wanderer::MOON, alias + ".chest");
            wanderer.comeToRest();
            return contains(player.state().chests, alias);
        };
        // Walks backwards through the five levels of the episode as games go by: for episode 2 and
        // 13 games it is 10 - 3, so level 7.
        playUntil("the chest on the moon", opened,
                  [&] { wanderer.enter(Wanderer::MOON, moonLevelAlias(5 * episode - games % 5)); });
    }

    /// Its stars, and what they open: bonus level, chest and repairs.
    void finish(int number) {
        const std::string episode = EpisodeAlias::of(number);
        // Asks for the proxy anew each time, because playUntil may restart the game between two
        // questions.
        const auto bonus = [&]() -> auto& { return player.proxy<BonusLevelProxy>(); };
        while (!bonus().checkActive(episode)) earnAStar(episode);
        // Comes after the loop that earns stars, since the bonus level can be entered once it is
        // active.
        playUntil(
            "the bonus level of " + episode, [&] { return bonus().checkCompleted(episode); },
            [&] { wanderer.enter(episode, "bonusLevel"); });
        wanderer.visit(episode, "chest");
        // Four repairs belong to each episode and are numbered through: episode 1 has meta_3 to
        // meta_6, episode 4 has meta_15 to meta_18.
        for (int row = 0; row < 4; ++row)
            repair(episode, row, "meta_" + std::to_string(4 * number - 1 + row));
    }

    /// Taps one thing after the other, and looks at what comes.
    void lookInto(std::string_view episode, std::initializer_list<const char*> way) {
        wanderer.goTo(episode);
        // The order matters, as a later button may lie in the window that an earlier one opened.
        for (const char* button : way) {
            player.tap(button);
            player.wait(1);
            wanderer.look();
        }
    }

    /// On every other day the server misses what he has done last, or he its answers.
    void sleepOverIt() {
        // Days count from 1, so day 1 ends without trouble, day 2 with dropAfter, day 4 with
        // dropBefore, day 6 with dropAfter again. Without a key there is no account to merge, and
        // no fault is set.
        if (player.proxy<PlayerProxy>().authKey() != PlayerProxy::NO_KEY && days % 2 == 0)
            player.outside.fault("mergeProgress", days % 4 == 0 ? "dropBefore" : "dropAfter", 4);
        player.restart(day);
        ++days;
    }

    Player player;
    // Declared after the player because it is built from it; members are built in the order of
    // their declaration.
    Wanderer wanderer{player};
    int games = 0;
    int days = 1;

private:
    void playUntil(const std::string& what, const std::function<bool()>& won,
                   const std::function<void()>& enter) {
        CAPTURE(what);
        // Asks before the first game, so an aim already reached costs nothing. The tries count for
        // this aim alone, while the games go on counting.
        for (int tries = 0; !won(); ++tries) {
            REQUIRE(tries < mostTries);
            // The night falls before the seventh game, not right after the sixth, and not at all
            // if no further game is needed. The first part keeps the very first game from starting
            // with a night.
            if (games > 0 && games % gamesADay == 0) {
                wanderer.comeToRest();  // he wants to see what he has won
                sleepOverIt();
            }
            enter();
            playTheLevel();
        }
    }

    /// He pays for more shots only the first time, when it is cheap.
    void playTheLevel() {
        ++games;
        ScriptedPlayer hand(player);
        hand.manner = LevelCheck::hands[LevelCheck::AVERAGE];  // who loses now and then
        // No end counted means that the shots ran out and the level still waits for an answer.
        // Once the first purchase of this kind is made, the same moment is left as a loss.
        if (hand.play().ends == 0 && ShopProxy::isFirstBuyFailend()) {
            player.waitFor<OutOfBubblesMediator>();
            player.tap("btnGoOn");
            player.waitUntilGone<OutOfBubblesMediator>();
            hand.play();
        }
        // The result needs time to appear and be saved before playUntil asks again whether the aim
        // is reached.
        player.wait(3);
    }

    /// In one of the episode's levels that still has some to give.
    void earnAStar(const std::string& episode) {
        std::vector<std::string> poor;
        for (int number = 1; number <= player.state().worldLevelCount(); ++number) {
            const std::string level = levelAlias(number);
            if (player.state().getWorldEpisodeData(level).text("alias") == episode &&
                player.state().starsOf(level) < 3)
                poor.push_back("launcher_" + std::to_string(number));
        }
        // An episode with three stars everywhere cannot give one more, and the remainder by the
        // size of an empty list below would be undefined.
        REQUIRE_FALSE(poor.empty());
        const int feathers = player.state().feather;
        // One more feather than before is proof of a new star. The level changes with each game:
        // with 4 poor levels, game 10 takes the third and game 11 the fourth, so one hard level
        // does not block the aim.
        playUntil(
            "a star in " + episode, [&] { return player.state().feather > feathers; },
            [&] { wanderer.enter(episode, poor[static_cast<std::size_t>(games) % poor.size()]); });
    }

    void repair(const std::string& episode, int row, const std::string& thing) {
        const auto repaired = [&] { return contains(player.state().metaQuests, thing); };
        if (repaired()) return;
        // The price comes from the game's own data. Each call of earnAStar returns with at least
        // one feather more, so the loop below comes to an end.
        const int price = findEntry(player.state().cms["meta"]["metas"], thing).integer("feather");
        while (player.state().feather < price) earnAStar(episode);
        lookInto(episode, {"metaGameIcon"});
        player.tap("row_" + std::to_string(row) + ".btn");
        player.waitUntil(repaired);
        player.wait(4);
    }
};

// clang-format off
constexpr const char* seenByEverybody[] = {
    "InfoWindowMediator", "MapMediator", "PlanetMediator", "MoonMediator", "TutorialComicsMediator", "NewsMediator",
    "StartLevelMediator", "LevelCompleteMediator", "OutOfBubblesMediator", "LevelFailedMediator",
    "StartBonusLevelMediator", "BonusLevelCompleteMediator", "GameEndMediator", "TucanRewardMediator",
    "ChestRewardMediator", "QuestsWindowMediator", "MetaGameMediator", "GameRewardMediator", "OfferWindowMediator",
    "DiscountWindowMediator", "Puzzle1Mediator", "Puzzle2Mediator", "Puzzle3Mediator", "MoonTreasureMediator",
    "UnlockMoonLevelMediator"};
// These are checked both ways: each must be met with a connection, and none of them without one.
constexpr const char* seenWhenConnected[] = {
    "GoodJobMediator", "DailyBonusMediator", "MessagesMediator", "FortuneMediator", "EventsWindowMediator",
    "EventsFinishWindowMediator", "ViralQuestMediator"};
// clang-format on

void checkTheTutorial(Traveller& traveller, bool connected) {
    const LocalState& state = traveller.player.state();
    int scenes = 0;
    for (const Value& step : state.cms["tutorial"]["steps"].items()) {
        const std::string alias = step.text("alias"), type = step["event"].text("type");
        CAPTURE(alias);
        // The step click_quest is expected of connected players alone; offline it must be neither
        // shown nor recorded.
        const bool due = connected || alias != "click_quest";
        const bool overlay = (type == "startLevel" || type == "enterLobbyGUI" || type == "receivePuzzle") &&
                             !alias.starts_with("news_");
        // Who goes to the planet by himself, while his feathers still fly home, is not shown the way.
        const bool foundOut = alias == TutorialStep::GO_TO_WORLD_MAP && traveller.wanderer.met[alias] == 0;
        // The count must match exactly, so a lesson shown twice fails as well as one left out.
        // Steps without an overlay must have been met zero times under their alias.
        if (!foundOut) CHECK(traveller.wanderer.met[alias] == (due && overlay ? 1 : 0));
        // Holds even for a step the player found out by himself: it is recorded once, though it
        // was never shown.
        CHECK(std::ranges::count(state.tutorials, alias) == (due ? 1 : 0));
        scenes += type == "dialog";
    }
    CHECK(traveller.wanderer.met["DialogMediator"] == scenes);
}

void travelToTheEnd(bool connected) {
    Traveller traveller(connected);
    Wanderer& wanderer = traveller.wanderer;
    // Fetches the state at each use, because nights restart the game in between.
    const auto state = [&]() -> const LocalState& { return traveller.player.state(); };

    traveller.winEarthUpTo(13);
    if (connected) {
        traveller.sleepOverIt();
        traveller.lookInto("episode_2", {"btnAddMoney", "btnViralQuest"});
        traveller.lookInto("episode_2", {"btnEvents"});
        traveller.lookInto("episode_2", {"btnFortune", "btnRoll"});
        traveller.player.waitFor<GoodJobMediator>();
    }
    traveller.winEarthUpTo(39);
    traveller.finish(1);
    traveller.finish(2);
    traveller.lookInto("episode_2", {"btnQuest", "btn_accept"});

    traveller.winEarthUpTo(40);
    traveller.winMoonUpTo(3);
    traveller.sleepOverIt();  // the gate takes its time
    traveller.winEarthUpTo(50);
    traveller.winMoonUpTo(5);
    traveller.payTheCrow();
    traveller.winEarthUpTo(60);
    const Value toucans = state().cms["tucan"]["levels"];
    for (const Value& toucan : toucans.items()) {
        // Some toucans may have been visited on the way already; a second visit would find no
        // gift.
        if (!contains(state().tucans, toucan.text("alias")))
            wanderer.visit(toucan.text("episodeAlias"), "tucan");
    }
    traveller.finish(3);
    traveller.finish(4);
    // Both chests ask for stars from levels 1 to 10 of the moon, so these are won first.
    traveller.winMoonUpTo(10);
    traveller.openMoonChest(1);
    traveller.openMoonChest(2);
    wanderer.goTo("episode_1");

    CHECK(state().tucans.size() == 4);
    // Four come from the episodes that finish() has completed, two from the moon.
    CHECK(state().chests.size() == 6);
    // Four episodes with four repairs each.
    CHECK(state().metaQuests.size() == 16);
    CHECK(state().globalQuests == LocalState::Aliases{"meadow"});
    CHECK(state().allRealPaymentsCount == 0);
    CHECK(wanderer.met["GameEndMediator"] >= 2);
    for (const std::string window : seenByEverybody) CHECK_MESSAGE(wanderer.met[window] > 0, window);
    // Compares the two answers, so a window that needs a connection but turns up offline fails
    // too.
    for (const std::string window : seenWhenConnected)
        CHECK_MESSAGE((wanderer.met[window] > 0) == connected, window);
    checkTheTutorial(traveller, connected);
    MESSAGE(traveller.games, " games in ", traveller.days, " days; ", state().coins, " coins are left");
}

}  // namespace

TEST_CASE("a new player finds his way through the first levels") {
    for (const bool connected : {false, true}) {
        CAPTURE(connected);
        Traveller traveller(connected);
        traveller.winEarthUpTo(3);
        // One sighting each: a lesson that comes back in a later level would raise the count to 2.
        for (const std::string seen : {"InfoWindowMediator", "match_bubbles", "DialogMediator", "use_walls"})
            CHECK_MESSAGE(traveller.wanderer.met[seen] == 1, seen);
        for (const std::string kept : {"match_bubbles", "garden", "clear_the_top", "use_walls"})
            CHECK_MESSAGE(std::ranges::count(traveller.player.state().tutorials, kept) == 1, kept);
    }
}

// A suite of its own lets doctest run or leave out these long journeys by name.
TEST_SUITE("long") {
    TEST_CASE("a new player travels to the end of the game without a network") { travelToTheEnd(false); }
    TEST_CASE("a new player travels to the end of the game with his friends") { travelToTheEnd(true); }
}
