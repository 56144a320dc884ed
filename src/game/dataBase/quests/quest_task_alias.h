/*
 * Gives the names by which deeds and tasks find each other. The game passes one to `Quest::add`,
 * and a day task counts it only when its own name is exactly the same text. The texts also arrive
 * in the data as task aliases, so changing one here alone would stop its tasks from counting,
 * while renaming a constant is harmless to the data. The list isn't complete: the day quests also
 * know "level_plus".
 */
#pragma once

#include <string_view>

namespace game {

/// What a task can ask for.
struct QuestTaskAlias {
    // At the end of a level
    static constexpr std::string_view SAVE_BIRD = "save_bird";
    static constexpr std::string_view COMPLETE_EPISODE = "complete_episode";
    static constexpr std::string_view COMPLETE_PLANET = "complete_planet";
    static constexpr std::string_view FIRST_TRY_WIN = "first_try_win";
    static constexpr std::string_view PASS_LEVELS = "pass_levels";
    // Separate from `PASS_LEVELS`: names are compared whole, so a shared beginning doesn't make
    // one count for the other.
    static constexpr std::string_view PASS_LEVELS_MOON = "pass_levels_moon";
    static constexpr std::string_view COMPLETE_BONUS_LEVEL = "complete_level_bonus";
    static constexpr std::string_view COLLECT_STARS = "earn_stars";
    static constexpr std::string_view COMPLETE_LEVEL_3_STAR = "complete_levels_3star";
    static constexpr std::string_view COLLECT_FEATHER = "collect_feathers";

    // In play
    static constexpr std::string_view CLEAR_BALL_LINE = "clear_ball_line";
    static constexpr std::string_view BEAT_BOSS = "win_boss";
    static constexpr std::string_view RAISE_SCORE = "raise_score";
    static constexpr std::string_view COLOR_RAMPAGE = "color_rampage";
    static constexpr std::string_view COLLECT_FLOWERS = "collect_flowers";
    static constexpr std::string_view TAKEOFF_BALLS = "takeoff_balls";
    // The text differs from the constant's name, and only the text is compared.
    static constexpr std::string_view MATCH_WALL_CALLIDE = "ricochet";
    static constexpr std::string_view COLLECT_RED_BALL = "collect_balls_red";
    static constexpr std::string_view COLLECT_GREEN_BALL = "collect_balls_green";
    static constexpr std::string_view COLLECT_BLUE_BALL = "collect_balls_blue";
    // Breaks the pattern of "collect_balls_red", so these names can't be put together from a
    // colour.
    static constexpr std::string_view COLLECT_VIOLET_BALL = "collect_violet_ball";
    static constexpr std::string_view COLLECT_PINK_BALL = "collect_balls_pink";
    // Includes none of the colours by itself; a deed reported only as "collect_balls_red" doesn't
    // move a day task of this name.
    static constexpr std::string_view COLLECT_ALL_BALL = "collect_all_ball";

    // Special balls that leave the field
    static constexpr std::string_view COLLECT_SHAMAN = "collect_shaman";
    static constexpr std::string_view COLLECT_3EXTRA_BALL = "collect_3extra_ball";
    static constexpr std::string_view COLLECT_FISH_BALL = "collect_fish_ball";
    static constexpr std::string_view COLLECT_PLASMA_BALL = "collect_plasma_ball";
    static constexpr std::string_view FUS_RO_DAH = "collect_dragons";
    static constexpr std::string_view COLLECT_PORTAL = "collect_portal";
    static constexpr std::string_view COLLECT_WOODEN_BALL = "collect_wooden_ball";
    static constexpr std::string_view COLLECT_FEATHER_LOCK = "collect_featherlock";
    static constexpr std::string_view COLLECT_KEYS = "collect_key";

    // Around the levels
    static constexpr std::string_view USE_BOOSTERS = "use_booster";
    static constexpr std::string_view SPENT_COINS = "spent_coin";
    static constexpr std::string_view POST = "share_image";
    static constexpr std::string_view SEND_LIFE = "send_life";
    static constexpr std::string_view ASK_LIFE = "ask_life";
    static constexpr std::string_view INVITE_FRIEND = "invite_friends";
    // On Facebook the day quests complete this one and `JOIN_GROUP` without any count.
    static constexpr std::string_view LIKE = "like";
    static constexpr std::string_view JOIN_GROUP = "join_group";
    static constexpr std::string_view FORTUNA_SPIN = "spin_fortuna";
    static constexpr std::string_view OPEN_CHEST = "open_chest";

    // Not counted: the goal of the first two is the number of a level
    static constexpr std::string_view CERTAIN_LEVEL = "complete_level";
    // The day quests work out a target level only for `CERTAIN_LEVEL`, not for this one.
    static constexpr std::string_view CERTAIN_LEVEL_MOON = "complete_level_moon";
    static constexpr std::string_view HIT_STREAK = "hit_streak";
};

}  // namespace game
