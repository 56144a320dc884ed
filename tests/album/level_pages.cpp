// A level, from its start window to its result.

#include "album/steps.h"
#include "game/mechanics/names.h"
#include "support/levels.h"
#include "support/locks.h"

namespace album {

namespace {

// throwShotsAway wants a number as well, while a step is given only the player, so the 4 is bound
// here.
void keepFourShots(Player& player) { throwShotsAway(player, 4); }

// Sends the message for the big text directly, so the page does not depend on how well a level is
// played. Its picture is taken after 0.5 seconds instead of the usual 1.6.
void startRiot(Player& player) {
    player.facade.send(game::InGameNotifications::SHOW_BIG_TEXT, game::BigText::RIOT_OF_COLORS);
}

}  // namespace

// The steps that act inside a level, such as runOutOfShots, loseLevel or win, stand after play,
// which brings the level up. The saved level may be ahead of the one played: "level-few-shots" is
// saved at 50 and plays level_48.
Pages levelPages() {
    // Both bonus pages go to bonus_level_1, which is why they share the "also" that opens it.
    const Saved bonus{.level = 10, .also = openBonusLevel};
    // The 2 goes with "moon_2" in both pages that use this; change them together.
    const Saved moon{.level = 45, .moonLevel = 2};
    // The two pages of the game's end ask for the last level instead of naming it, so they follow
    // when levels are added.
    return {
        {"level-start-first", "StartLevelMediator", {}, {"launcher_2"}},
        {"level-start",
         "StartLevelMediator",
         {.level = 24, .online = true},
         {startWindow("level_22"), "box1"}},
        {"level-start-bonus", "StartBonusLevelMediator", bonus, {startWindow("bonus_level_1")}},
        {"level-goal", "PopupStartLevelMediator", {.level = 11}, {startWindow("level_11"), "btnPlay"}, 1},
        {"level-flowers", "GameRoomMediator", {.level = 3}, {play("level_3")}},
        {"level-key", "InGameGUI", {.level = 17}, {play("level_17")}},
        {"level-raven", "FonMediator", {.level = 25}, {play("level_25")}},
        {"level-moon", "GameRoomMediator", moon, {play("moon_2")}},
        {"level-few-shots", "InGameGUI", {.level = 50}, {play("level_48"), keepFourShots}},
        {"level-riot", "InGameGUI", {.level = 13}, {play("level_12"), startRiot}, 0.5},
        {"level-quit", "LevelQuitMediator", {.level = 4}, {play("level_4"), "btnExit"}},
        {"level-no-shots", "OutOfBubblesMediator", {.level = 12}, {play("level_12"), runOutOfShots}},
        {"level-no-shots-pack",
         "OutOfBubblesMediator",
         {.level = 20, .online = true},
         {play("level_20"), runOutOfShots}},
        {"level-lost", "LevelFailedMediator", {.level = 14}, {play("level_14"), loseLevel}},
        {"level-lost-moon", "LevelFailedMediator", moon, {play("moon_2"), loseLevel}},
        {"level-won", "LevelCompleteMediator", {.level = 4}, {play("level_4"), win(2)}},
        {"level-won-piece", "LevelCompleteMediator", {.level = 17}, {play("level_17"), win()}},
        {"level-won-bonus", "BonusLevelCompleteMediator", bonus, {play("bonus_level_1"), win()}},
        {"game-end",
         "GameEndMediator",
         {.level = lastLevel()},
         {play(game::levelAlias(lastLevel())), win(), "btnContinue"}},
        {"game-end-online",
         "GameEndMediator",
         {.level = lastLevel(), .online = true},
         {play(game::levelAlias(lastLevel())), win(), "btnContinue"}},
    };
}

}  // namespace album
