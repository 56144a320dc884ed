// Whatever the player does at a step, a scene or the news, he gets on, and misses nothing by it.

#include <doctest/doctest.h>

#include <map>

#include "game/dataBase/tutorial/tutorial.h"
#include "game/views/tutorial/comics_screen.h"
#include "game/views/tutorial/tutorial_window.h"
#include "game/views/windows/news/news_window.h"
#include "support/levels.h"
#include "support/wanderer.h"

using namespace game;
using platform::Point;
using platform::Value;

namespace {

/// For each thing that is shown, the level that is open when it comes.
using Moments = std::map<std::string, int>;

Moments readMoments() {
    const Value rules = Player().state().cms;
    Moments moments;
    for (const Value& step : rules["tutorial"]["steps"].items())
        moments[step.text("alias")] = aliasNumber(step["event"].text("level"));
    for (const Value& scene : rules["dialog"]["topics"].items())
        moments[scene.text("topic")] = aliasNumber(scene.text("condition"));
    for (const char* behindItsLevel : {"btn_quest", "click_quest", "meta_game_1", "meta_game_2",
                                       "meta_game_3", "open_moon_1", "open_moon_2", "open_moon_3"})
        ++moments.at(behindItsLevel);
    for (const char* neverShown : {"first_buy_failend", "finishLevel_10"}) moments.erase(neverShown);
    return moments;
}

/// The step or the news on the screen; "comics_2" for the comic, "scene" for any scene.
std::string whatIsShown(Player& player) {
    if (player.sees<TutorialComicsMediator>()) return "comics_2";
    if (player.visible("txtA.txt")) return "scene";
    if (player.sees<NewsMediator>()) return player.facade.view.get<NewsMediator>()->newsData().alias;
    const auto* const overlay = player.facade.view.get<TutorialMediator>();
    return player.sees<TutorialMediator>() && !overlay->isClosing() ? overlay->step() : "";
}

/// Where he goes on: the next level, and when all are won the planet.
std::string wayOn(const LocalState& state) {
    const std::string& open = state.curentOpenLevelAlias;
    return state.levelScore(open) > 0 ? "btnWorld" : "launcher_" + std::to_string(aliasNumber(open));
}

/// He does what he is told and wins what he starts, until the step is on the screen. He prefers `door` to
/// the next level.
void playUntil(Player& player, const std::string& step, const std::string& door = "no door") {
    const bool isScene = player.proxy<TutorialProxy>().getStepData(step)->type == TutorialType::TYPE_DIALOG;
    const auto hasCome = [&] { return whatIsShown(player) == (isScene ? "scene" : step); };
    for (int taps = 0; !player.stepUntil(hasCome, 4); ++taps) {
        CAPTURE(player.windows());
        REQUIRE(taps < 20);
        const LocalState& state = player.state();
        if (Wanderer(player).mayShoot()) {
            winLevel(player);
        } else if (!tapFirstOf(player, {"card.btnContinue", "btnContinue", "btnPlay", "btnGet", "btnClose",
                                        "btnReload", "btnNo", "btn", door, wayOn(state)})) {
            tapFirstOf(player,
                       {state.getWorldEpisodeData(state.curentOpenLevelAlias).text("alias"), "goal.txt"});
        }
    }
    player.wait(0.5);
}

/// Until he may shoot. The comic is no window, and ends only by its button.
void getOn(Player& player) {
    if (TutorialProxy::isDue("comics_2")) {
        playUntil(player, "comics_2");
        player.wait(6);
        player.tap("btn");
    }
    Wanderer(player).findALevel();
}

/// A step inside a window comes again when he opens that window.
std::string doorTo(const std::string& step) {
    if (step == "meta_game_2") return "metaGameIcon";
    return step == "click_quest" || step == "show_puzzle_window" ? "btnQuest" : "no door";
}

/// He has had all that comes before this level, and stands one level short of it.
Saved approaching(int level, const Moments& moments) {
    constexpr int behindTheGate = 41;
    return {.level = level == behindTheGate ? level : level - 1,
            .also =
                [level, &moments](LocalState& state) {
                    std::erase_if(state.tutorials, [&](const std::string& step) {
                        return moments.contains(step) && moments.at(step) >= level;
                    });
                },
            .online = true};
}

void closeTheGameAt(const std::string& step, const Moments& moments) {
    CAPTURE(step);
    Player player(approaching(moments.at(step), moments));
    playUntil(player, step);
    player.killAndRestart();
    // A letter of news opens once by itself, and the game now starts on the planet.
    if (!step.starts_with("news_") && step != "go_to_world_map") playUntil(player, step, doorTo(step));
    getOn(player);
}

}  // namespace

TEST_CASE("who closes the game at a lesson, a comic or a scene gets it again, and gets on") {
    const Moments moments = readMoments();
    for (const char* step : {"wooden_blocker", "meta_game_2", "comics_2", "chicks"})
        closeTheGameAt(step, moments);
}

TEST_SUITE("long") {
    TEST_CASE("so does who closes it at any other step") {
        const Moments moments = readMoments();
        for (const auto& [step, level] : moments) closeTheGameAt(step, moments);
    }

    TEST_CASE("who taps all over the screen at a step gets on") {
        const Moments moments = readMoments();
        for (const auto& [step, level] : moments) {
            CAPTURE(step);
            Player player(approaching(level, moments));
            playUntil(player, step);
            for (const double y : {40, 300, 580, 860, 1110}) {
                for (const double x : {50, 325, 600}) {
                    player.tap(Point{x, y});
                    player.wait(0.15);
                }
            }
            getOn(player);
        }
    }

    TEST_CASE(
        "a hasty player who closes the game after every win, and comes back the next day, misses nothing") {
        constexpr int day = 24 * 3600, lastLevel = 60;
        const Moments moments = readMoments();
        Player player({.level = 0, .connected = true, .dailyBonus = true});
        for (int open = 0; open < lastLevel;) {
            getOn(player);
            open = aliasNumber(player.state().curentOpenLevelAlias);
            winLevel(player);
            player.wait(1.5);
            if (tapFirstOf(player, {"card.btnContinue"})) player.wait(0.2);
            player.restart(day);
        }
        getOn(player);
        for (const auto& [step, level] : moments) {
            CAPTURE(step);
            CHECK(std::ranges::count(player.state().tutorials, step) == 1);
        }
    }
}
