/*
 * Gives the level's code constant links to its pictures, animations and particles; it has no logic
 * and no state. A link is either an item in a kit, with "$" between the parts of its inner path, a
 * composition in a .json file, or a particle file in .pex. The constants view string literals, so
 * they live as long as the program and may be kept without a copy. Most are handed on whole, as
 * goals.cpp does with TOP_LINE_FILLER, while the prefixes first need their ending.
 */
#pragma once

#include <string_view>

namespace game {

/// What is seen in a level, as links for the painter and for `tarvex::Render`. Those that end in "_" are
/// completed by their users: with a colour's name, or a number from 1 on.
struct GraphicsLinks {
    // The kit by itself, with no item named. Six links below repeat this path in their own text,
    // among them BLACK_HOLE and PANDA_TINT, so they have to change along with it.
    static constexpr std::string_view GAME_PLAY_KIT = "kits/inGame.kit";

    // Plain balls, the leaves of the aim line, and how balls burst.
    static constexpr std::string_view BUBBLE_PINK =
        "kits/inGame_init.kit/kit$inGame$bubbles$simple$pink$bubble_pink";
    // The colour stands twice in a ball's link, once as a folder and once in the item's name. Blue
    // gives "$blue$bubble_blue", so a link for another colour has to change both places.
    static constexpr std::string_view BUBBLE_VIOLET =
        "kits/inGame_init.kit/kit$inGame$bubbles$simple$violet$bubble_violet";
    static constexpr std::string_view BUBBLE_BLUE =
        "kits/inGame_init.kit/kit$inGame$bubbles$simple$blue$bubble_blue";
    static constexpr std::string_view BUBBLE_RED =
        "kits/inGame_init.kit/kit$inGame$bubbles$simple$red$bubble_red";
    static constexpr std::string_view BUBBLE_ORANGE =
        "kits/inGame_init.kit/kit$inGame$bubbles$simple$orange$bubble_orange";
    static constexpr std::string_view BUBBLE_GREEN =
        "kits/inGame_init.kit/kit$inGame$bubbles$simple$green$bubble_green";
    static constexpr std::string_view TRAVELER_PINK =
        "kits/inGame_init.kit/kit$inGame$aim$pink$gr_aim_leaf_pink";
    static constexpr std::string_view TRAVELER_VIOLET =
        "kits/inGame_init.kit/kit$inGame$aim$violet$gr_aim_leaf_violet";
    static constexpr std::string_view TRAVELER_BLUE =
        "kits/inGame_init.kit/kit$inGame$aim$blue$gr_aim_leaf_blue";
    static constexpr std::string_view TRAVELER_RED =
        "kits/inGame_init.kit/kit$inGame$aim$red$gr_aim_leaf_red";
    static constexpr std::string_view TRAVELER_ORANGE =
        "kits/inGame_init.kit/kit$inGame$aim$orange$gr_aim_leaf_orange";
    static constexpr std::string_view TRAVELER_GREEN =
        "kits/inGame_init.kit/kit$inGame$aim$green$gr_aim_leaf_green";
    // The neutral leaf is filed under white. It has no partner among the plain balls above: there
    // are six colours of balls, but seven leaves.
    static constexpr std::string_view TRAVELER_NEUTRAL =
        "kits/inGame_init.kit/kit$inGame$aim$white$gr_aim_leaf_white";
    // The item is the common burst, although its path leads through a folder named for blue.
    // PANDA_PAINT_COMMON is laid out in the same way.
    static constexpr std::string_view DESTROY_AS_COMMON =
        "kits/inGame_init.kit/kit$inGame$bubbles$_destruction$_burst_blue_sequence$common_burst";
    // The odd one out in this group: it lies in inGame.kit, while the balls, the leaves and the
    // common burst lie in inGame_init.kit.
    static constexpr std::string_view BOOSTERS_EXPLOSION =
        "kits/inGame.kit/kit$inGame$bubbles$specBubbles$lineBlast$effect_boosters";

    // The room.
    static constexpr std::string_view ROOF = "kits/inGame_init.kit/kit$inGame$roof";
    static constexpr std::string_view HOT_POT_FILLER =
        "kits/inGame_init.kit/kit$inGame$effects$hotPot$hotPotFiller";
    // Serves two flowers in goals.cpp: plant() dresses the one that stays in the cell with it, and
    // sendToPanel() requests it for the one that flies. A change here shows in both, and they keep
    // looking alike.
    static constexpr std::string_view TOP_LINE_FILLER = "compositions/inGame/empty_cells/flower_cells.json";

    // Goals.
    static constexpr std::string_view HOSTAGE_1 = "compositions/inGame/groups/bubble_idle_1.json";
    // The numbers 1, 3 and 7 are no unbroken run, so these links are written out whole and cannot
    // be reached by counting up from a prefix.
    static constexpr std::string_view HOSTAGE_3 = "compositions/inGame/groups/bubble_idle_3.json";
    static constexpr std::string_view HOSTAGE_7 = "compositions/inGame/groups/bubble_idle_7.json";
    // A kit item, unlike the idle compositions above. It names the 7 alone; there is no such link
    // here for 1 or 3.
    static constexpr std::string_view HOSTAGE_EXPLOSION =
        "kits/mechanics/shells.kit/kit$inGame$hostages$hostage_explose$hostage_7_tiles_exlpose";
    static constexpr std::string_view CHICK_1 = "compositions/inGame/actors/chicks/chick_1.json";
    static constexpr std::string_view CHICK_2 = "compositions/inGame/actors/chicks/chick_2.json";
    static constexpr std::string_view CHICK_3 = "compositions/inGame/actors/chicks/chick_3.json";
    static constexpr std::string_view KEY = "compositions/inGame/key/key.json";
    static constexpr std::string_view CROW = "compositions/inGame/actors/crow.json";
    static constexpr std::string_view BOSS_BUBBLE = "compositions/inGame/boss/raven_bubble.json";
    // The four icons share one folder of inGameUI.kit and differ in their last part alone. Links
    // are plain text, so the spelling of the folders has to stay as it is in the kit.
    static constexpr std::string_view ICON_CLASSIC =
        "kits/inGameUI.kit/kit$ui$intefaces$panels$_bar_panel$_parts$cell_goal_icon";
    static constexpr std::string_view ICON_HIT =
        "kits/inGameUI.kit/kit$ui$intefaces$panels$_bar_panel$_parts$boss_goal_icon";
    static constexpr std::string_view ICON_SAVE =
        "kits/inGameUI.kit/kit$ui$intefaces$panels$_bar_panel$_parts$chicks_goal_icon";
    static constexpr std::string_view ICON_WHEEL =
        "kits/inGameUI.kit/kit$ui$intefaces$panels$_bar_panel$_parts$key_goal_icon";

    // Special balls and what lies on balls.
    static constexpr std::string_view WOODEN_BUBBLE = "compositions/inGame/blocker/_wood_ball/wood_ball.json";
    static constexpr std::string_view FEATHERS =
        "compositions/inGame/blocker/_feather_ball/feather_ball.json";
    static constexpr std::string_view BLACK_HOLE =
        "kits/inGame.kit/kit$inGame$bubbles$blockers$blackHole$BlackHole";
    static constexpr std::string_view SHAMAN =
        "compositions/inGame/_blockers/_shamans_mask/shamans_mask.json";
    static constexpr std::string_view DRAGON_BACK = "compositions/inGame/blocker/dragon/dragon_back.json";
    static constexpr std::string_view DRAGON_FRONT = "compositions/inGame/blocker/dragon/dragon_front.json";
    static constexpr std::string_view WEB = "kits/mechanics/web.kit/kit$mechanics$web$web";
    static constexpr std::string_view POISON = "compositions/inGame/blocker/poison_ball/poisonAll.json";
    static constexpr std::string_view POISON_SMOKE =
        "kits/mechanics/poison.kit/kit$mechanics$poison$poison_ivy_effect";
    // The head is a composition and the body an item of boa.kit, so showing the whole boa takes
    // both sources.
    static constexpr std::string_view BOA_HEAD = "compositions/inGame/blocker/boa/idle.json";
    static constexpr std::string_view BOA_BODY = "kits/mechanics/boa.kit/kit$mechanics$boa$body";
    static constexpr std::string_view MOUSE = "compositions/inGame/blocker/mouse_ball/mouse_move.json";
    static constexpr std::string_view MOUSE_WHEEL = "compositions/inGame/blocker/mouse_ball/wheel.json";
    static constexpr std::string_view FLASK = "compositions/inGame/blocker/flask_ball/flask_ball.json";
    static constexpr std::string_view FLASK_LINE = "compositions/inGame/blocker/flask_ball/flask_line.json";
    // No link by itself: with the ending "1" it becomes "glass_1". A string_view cannot grow, so
    // the user builds the full link in a string of its own.
    static constexpr std::string_view FLASK_GLASS =
        "kits/mechanics/flask.kit/kit$mechanics$flask$parts$glass_";
    // The same text as CRYSTAL_COLOR with "neutral" added, but written out whole for use without
    // joining. If the crystals move within their kit, both have to follow.
    static constexpr std::string_view CRYSTAL_NEUTRAL =
        "kits/mechanics/crystal.kit/kit$mechanics$crystal$crystal_neutral";
    static constexpr std::string_view CRYSTAL_COLOR =
        "kits/mechanics/crystal.kit/kit$mechanics$crystal$crystal_";
    // Also a prefix, with the same last part as FLASK_GLASS but in another kit, so one cannot
    // stand in for the other.
    static constexpr std::string_view CRYSTAL_GLASS =
        "kits/mechanics/crystal.kit/kit$mechanics$crystal$glass_";
    // Complete as it stands, unlike the two prefixes before it.
    static constexpr std::string_view CRYSTAL_IDLE_BLICK =
        "kits/mechanics/crystal.kit/kit$mechanics$crystal$blick";
    static constexpr std::string_view LINE_BLAST = "compositions/inGame/special_balls/plasma_ball.json";
    static constexpr std::string_view FISH_HEDGEHOG =
        "compositions/inGame/special_balls/_dzen_ball/dzen_fish.json";
    static constexpr std::string_view MILL = "compositions/inGame/special_balls/_mill/bubble_mill_idle.json";
    // The 3 belongs to the file's name and starts no series; nothing is to be added to this link.
    static constexpr std::string_view MILL_OUT = "compositions/inGame/special_balls/_mill/3_big.json";
    static constexpr std::string_view MILL_LIGHT = "compositions/inGame/special_balls/_mill/mill_bright.json";
    static constexpr std::string_view BEE_QUEEN = "compositions/inGame/special_balls/bee/bee_queen.json";
    static constexpr std::string_view BEE = "compositions/inGame/special_balls/bee/bee.json";

    // Boosters.
    static constexpr std::string_view FIREBALL = "compositions/inGame/boosters/fireball/fireball.json";
    static constexpr std::string_view FROG = "compositions/inGame/boosters/spiral/spiral_bubble.json";
    // This is the composition of the idle snowball. Its particles have a link of their own,
    // SNOWBALL_IDLE_PEX, and the two differ in kind, so they cannot be swapped.
    static constexpr std::string_view SNOWBALL_IDLE =
        "compositions/inGame/boosters/booster_ice/booster_ice_idle.json";
    static constexpr std::string_view SNOWBALL_VICTIM =
        "compositions/inGame/boosters/booster_ice/booster_ice_victim.json";
    static constexpr std::string_view PENGUIN = "compositions/inGame/boosters/penguin/penguin.json";
    static constexpr std::string_view BOOSTER_EFFECT =
        "compositions/inGame/boosters/booster_effect/booster_effect.json";
    static constexpr std::string_view SURPRISE_RAY =
        "kits/inGame.kit/kit$inGame$bubbles$boosters$surprise$ray";
    static constexpr std::string_view PANDA_BRUSH =
        "kits/inGame.kit/kit$inGame$busters$brash$_brush_paint_sequence$bust_brush_paint";
    // Lies in inGame_init.kit, while PANDA_TINT lies in inGame.kit, although their inner paths are
    // the same up to the last part. One shared base for both would lose the difference between the
    // kits.
    static constexpr std::string_view PANDA_LIGHT =
        "kits/inGame_init.kit/kit$inGame$_busters$_brash$paint_booster_shine$shine";
    static constexpr std::string_view PANDA_TINT =
        "kits/inGame.kit/kit$inGame$_busters$_brash$paint_booster_shine$tint";
    // The folders "busters" and "brash" have no leading underscore here or in PANDA_BRUSH, but
    // they do in PANDA_LIGHT and PANDA_TINT. These are different paths, so the parts must not be
    // made uniform.
    static constexpr std::string_view PANDA_PAINT_COMMON =
        "kits/inGame.kit/kit$inGame$busters$brash$_paint_blue_sequence$common_paint";

    // Particles.
    static constexpr std::string_view CONFETTI = "particles/effects/confetti/particle.pex";
    // The particle files are all called particle.pex, so the folder alone tells them apart:
    // "trace" here, "snowball" and "fireball" below.
    static constexpr std::string_view BOOSTER_TRACE = "particles/bubbles/trace/particle.pex";
    static constexpr std::string_view SNOWBALL_IDLE_PEX = "particles/bubbles/snowball/particle.pex";
    static constexpr std::string_view FIRE_TAIL = "particles/bubbles/fireball/particle.pex";
};

}  // namespace game
