// The start, the maps, the planet and the moon, with the windows that lead on.

#include "album/steps.h"
#include "game/screens.h"
#include "game/views/windows/gates/puzzle_window.h"
#include "game/views/windows/metaGame/meta_news_window.h"
#include "support/locks.h"

namespace album {

using namespace game;

namespace {

// The row consent pairs this with `.plays = false` and taps btnPlay itself, so the question is
// still open when the page is reached.
void withoutConsent(LocalState& state) { state.privacyConsentShowed = false; }

// Replaces the whole list, so meta_7 is the one quest in it, whatever the state held before.
void millRepaired(LocalState& state) { state.metaQuests = {"meta_7"}; }

/// On all dials of the lobby, and on the badge of the discount.
void longestTimes(LocalState& state) {
    constexpr int day = 24 * 60 * 60;
    // Counted in seconds: 5 * 86,400 = 432,000.
    state.unlimitLivesCount = 5 * day;
    state.unlimitLivesTimeStamp = Player::firstDate;
    // Stamps are in milliseconds, hence the factor 1000. 2 * 86,400 - 60 = 172,740 seconds, so the
    // stamp lies 47 hours and 59 minutes after the first date, a minute short of two full days.
    state.discontTimeStamp = Player::firstDate + (2 * day - 60) * 1000LL;
}

/// A long loading: a short one is over before board and tip come.
void loadForLong(Player& player) {
    screens::cover({});
    // Twenty waits of a tenth make two seconds. The loading is set to 0.7 anew after each wait, so
    // it stands there when the step ends.
    for (int i = 0; i < 20; ++i) {
        player.wait(0.1);
        screens::showLoading(0.7);
    }
}

}  // namespace

// The saved level must fit the way. By episodeOf() in story_pages.cpp, levels 26 to 40 belong to
// episode 3 and later ones to episode 4: so toMap(3) goes with 30, 33 or 40, toMap(4) with 52 or
// 60, and the ways through toMoon() with 41 or more.
Pages worldPages() {
    // For two rows: the gate as it stands, and the window that follows once btnGet is tapped.
    const Saved gate{.level = 40, .also = waitAtGate, .online = true};
    const Saved repairs{.level = 18, .feathers = 8, .also = millRepaired};
    // Where a thing on the map is to be tapped, lookAt() moves the map to it first, as it may lie
    // outside the view.
    return {
        {"start", "PreloaderRenderMediator", {.online = true, .plays = false}, {after(3)}},
        {"consent", "InfoWindowMediator", {.also = withoutConsent, .plays = false}, {after(4), "btnPlay"}},
        {"splash", "SplashScreenMediator", {.level = 30}, {toMap(3), loadForLong}, 0},
        {"splash-moon", "SplashScreenMediator", {.level = 41}, {toMoon(), loadForLong}, 0},
        {"map-1", "MapMediator", {.level = 5}, {after(3)}},
        {"map-2", "MapMediator", {.level = 24, .online = true}},
        {"map-3", "MapMediator", {.level = 33}, {toMap(3)}},
        {"map-4", "LobbyGUI", {.level = 52, .lives = 2, .coins = 12'480, .feathers = 136}, {toMap(4)}},
        {"map-dials", "LobbyGUI", {.level = 24, .also = longestTimes, .online = true}, {after(2)}},
        {"map-hint", "MapMediator", {.level = 8, .stars = 2}, {lookAt("chest"), "chest"}, 0.5},
        {"map-hint-bonus-level",
         "MapMediator",
         {.level = 8, .stars = 2},
         {lookAt("bonusLevel"), "bonusLevel"},
         0.5},
        {"map-hint-cage", "MapMediator", {.level = 6}, {lookAt("chick_1"), "chick_1"}, 0.5},
        {"planet", "PlanetMediator", {.level = 30}},
        {"planet-moon-locked", "PlanetMediator", {.level = 30}, {"btnNext", after(1.5), "btnMoon"}, 0.5},
        {"moon-1", "MoonMediator", {.level = 41}, {toMoon()}},
        {"moon-2", "MoonMediator", {.level = 60, .moonLevel = 8}, {toMoon()}},
        {"moon-crow", "UnlockMoonLevelMediator", {.level = 42, .moonLevel = 4}, {toMoon()}},
        {"moon-lock",
         "UnlockMoonLevelMediator",
         {.level = 46, .moonLevel = 5, .also = waitAtMoonLock},
         {toMoon()}},
        {"moon-treasure",
         "MoonTreasureMediator",
         {.level = 50, .moonLevel = 5},
         {toMoon(), play("moon_5"), win(), "btnContinue"}},
        {"puzzle-piece",
         "PuzzleRelocationMediator",
         {.level = 16},
         {play("level_16"), win(), "btnContinue"},
         0.6},
        {"puzzle", "Puzzle1Mediator", {.level = 22}, {open<Puzzle1Mediator>("", true)}, 3},
        {"gate", "Puzzle2Mediator", gate, {}, 3},
        {"gate-open", "Puzzle3Mediator", gate, {"btnGet"}, 2.6},
        {"repairs", "MetaGameMediator", repairs, {"metaGameIcon"}},
        {"repairs-1", "MetaGameMediator", {.level = 18}, {toMap(1), "metaGameIcon"}},
        {"repairs-3", "MetaGameMediator", {.level = 40}, {toMap(3), "metaGameIcon"}},
        {"repairs-4", "MetaGameMediator", {.level = 60}, {toMap(4), "metaGameIcon"}},
        {"repairs-feathers", "BuyMoreChicksMediator", repairs, {"metaGameIcon", "feathersPanel"}},
        {"repairs-news", "MetaGameNewsMediator", {.level = 18}, {open<MetaGameNewsMediator>()}},
    };
}

}  // namespace album
