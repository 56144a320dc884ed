/*
 * Gives compile-time names to the text identifiers of tutorial steps, so that a mistyped constant
 * fails to compile, where a mistyped string would merely match nothing. The struct holds no state:
 * its constants are views of string literals, which stay valid for the whole run and can be copied
 * and compared without allocating.
 */
#pragma once

#include <string_view>

namespace game {

/// The steps of the tutorial that code asks for by name. Which steps there are is a matter of the rules
/// (offline/cms.json).
struct TutorialStep {
    using Alias = const std::string_view;
    static constexpr Alias MATCH_BUBBLES = "match_bubbles";
    static constexpr Alias CLEAR_THE_TOP = "clear_the_top";
    static constexpr Alias USE_SWAPPING = "use_swapping";
    static constexpr Alias LIMITED_SHOOTS = "limited_shoots";
    static constexpr Alias PANDA_BOOSTER = "panda_booster";
    static constexpr Alias TURTLE_BOOSTER = "turtle_booster";
    static constexpr Alias USE_FROG_BOOSTER = "use_frog_booster";
    static constexpr Alias POISON_BLOCKER = "poison_blocker";
    static constexpr Alias FIRST_BUY_FAILEND = "first_buy_failend";
    // The text cannot be derived from the constant's name: lower-casing would give
    // finish_level_10, which is a different identifier. BONUS_LEVEL below is another such case, so
    // copy these values exactly.
    static constexpr Alias FINISH_LEVEL_10 = "finishLevel_10";
    static constexpr Alias TUCAN_IN_LOBBY = "tucan_in_lobby";
    static constexpr Alias BONUS_LEVEL = "bonusLevel";
    static constexpr Alias BTN_QUEST = "btn_quest";
    static constexpr Alias GLOBAL_QUEST = "global_quest";
    static constexpr Alias CLICK_QUEST = "click_quest";
    static constexpr Alias META_GAME_1 = "meta_game_1";
    static constexpr Alias META_GAME_2 = "meta_game_2";
    static constexpr Alias META_GAME_3 = "meta_game_3";
    static constexpr Alias PUZZLE_IN_LEVEL_COMPLETE = "puzzle_in_level_complete";
    static constexpr Alias PUZZLE_IN_LOBBY_GUI = "puzzle_in_lobby_gui";
    static constexpr Alias SHOW_PUZZLE_WINDOW = "show_puzzle_window";
    static constexpr Alias GO_TO_WORLD_MAP = "go_to_world_map";
    static constexpr Alias GO_TO_EPISODE = "go_to_episode";
    static constexpr Alias OPEN_MOON_1 = "open_moon_1";
    static constexpr Alias OPEN_MOON_2 = "open_moon_2";
    static constexpr Alias OPEN_MOON_3 = "open_moon_3";
};

}  // namespace game
