/*
 * Gathers the links by which the game asks the engine for audio, so that a path stands in one
 * place. A link has three parts: `audio`, a kit, and the name inside that kit. The compiler checks
 * the constants' names but not the links, so a misspelt link shows itself only at run time.
 * Effects go to `playSound`, which plays them once in the SOUND group. Played that way, a music
 * link would run once and outside the MUSIC group, which `InitCommand` sets up as single.
 */
#pragma once

#include <string_view>

namespace game {

/// Every sound of the game, as a link for `tarvex::Audio::play`.
struct Sounds {
    // Music of the map, the planet and the moon.
    static constexpr std::string_view MUSIC_LOBBY = "audio/lobby.kit/music_lobby";
    // The moon's music carries no `music_` in front, neither in the constant nor in the link, so a
    // search for that prefix misses it. It belongs in the MUSIC group all the same.
    static constexpr std::string_view MOON_LOBBY = "audio/lobby.kit/moon_lobby";

    // Music of the levels, by mode.
    static constexpr std::string_view MUSIC_LEVEL_FLOWER = "audio/init.kit/music_level_flower";
    // This mode and the next two come out of `music.kit`, while the flower mode lies in
    // `init.kit`. A step that loads or drops `music.kit` therefore covers three of the four modes.
    static constexpr std::string_view MUSIC_LEVEL_BOSS = "audio/music.kit/music_level_boss";
    static constexpr std::string_view MUSIC_LEVEL_KEY = "audio/music.kit/music_level_key";
    static constexpr std::string_view MUSIC_LEVEL_HOSTAGE = "audio/music.kit/music_level_hostage";

    // The map and the windows.
    static constexpr std::string_view SOUND_MAP_BUTTON_HOVER = "audio/sounds.kit/sound_map_buttonhover";
    // A link cannot be worked out from its constant: this one keeps the underscore between its
    // last two words, while BUTTON_HOVER above becomes `buttonhover` and LEVEL_OPEN below becomes
    // `levelopen`. Copy the link from the kit's own name.
    static constexpr std::string_view SOUND_MAP_CLICK_BUTTON = "audio/sounds.kit/sound_map_click_button";
    static constexpr std::string_view SOUND_MAP_LEVEL_OPEN = "audio/sounds.kit/sound_map_levelopen";
    static constexpr std::string_view SOUND_MAP_CHESTKNOCK = "audio/sounds.kit/sound_map_chestknock";
    static constexpr std::string_view SOUND_MAP_CHESTOPEN = "audio/sounds.kit/sound_map_chestopen";
    // This link is the beginning of the next one: `sound_map_location` and
    // `sound_map_locationopen`. Code that looks links up must compare them whole, since a match by
    // prefix would take the second for the first.
    static constexpr std::string_view SOUND_MAP_LOCATION = "audio/sounds.kit/sound_map_location";
    static constexpr std::string_view SOUND_MAP_LOCATION_OPEN = "audio/sounds.kit/sound_map_locationopen";
    static constexpr std::string_view SOUND_MAP_PLANET_CHANGE = "audio/sounds.kit/sound_map_planetchange";
    static constexpr std::string_view SOUND_MAP_PUZZLE_ADD = "audio/sounds.kit/sound_map_puzzleadd";
    static constexpr std::string_view SOUND_MAP_PUZZLE_COLLECTION =
        "audio/sounds.kit/sound_map_puzzlecollection";
    static constexpr std::string_view SOUND_MAP_WINDOW_CLOSE = "audio/sounds.kit/sound_map_windowclose";
    static constexpr std::string_view SOUND_MAP_WINDOW_OPEN = "audio/sounds.kit/sound_map_windowopen";
    static constexpr std::string_view SOUND_MAP_BLOTSCLEAN = "audio/sounds.kit/sound_map_blotsclean";

    // What happens in a level.
    static constexpr std::string_view SOUND_INGAME_STARTLEVEL = "audio/sounds.kit/sound_ingame_startlevel";
    // A link apart from FULL_FAILURELOSE below, which has `full_` in the middle. A search for
    // `failurelose` finds both, a search for `sound_ingame_failurelose` only this one.
    static constexpr std::string_view SOUND_INGAME_FAILURELOSE = "audio/sounds.kit/sound_ingame_failurelose";
    static constexpr std::string_view SOUND_INGAME_FULL_FAILURELOSE =
        "audio/sounds.kit/sound_ingame_full_failurelose";
    static constexpr std::string_view SOUND_INGAME_DONETASK = "audio/sounds.kit/sound_ingame_donetask";
    static constexpr std::string_view SOUND_INGAME_LEVELCOMPLETE =
        "audio/sounds.kit/sound_ingame_levelcomplete";
    static constexpr std::string_view SOUND_INGAME_BOOSTERBUY = "audio/sounds.kit/sound_ingame_boosterbuy";
    static constexpr std::string_view SOUND_INGAME_BOOSTERTAKE = "audio/sounds.kit/sound_ingame_boostertake";
    // Bronze, silver and gold are three separate links, and nothing in their type ranks them. The
    // code that awards them has to match each grade to its constant.
    static constexpr std::string_view SOUND_INGAME_APPBRONZE = "audio/sounds.kit/sound_ingame_appbronze";
    static constexpr std::string_view SOUND_INGAME_APPSILVER = "audio/sounds.kit/sound_ingame_appsilver";
    static constexpr std::string_view SOUND_INGAME_APPGOLD = "audio/sounds.kit/sound_ingame_appgold";
    // A boss level draws on two kits: MUSIC_LEVEL_BOSS comes from `music.kit`, this effect and the
    // two after it from `sounds.kit`. Both have to be at hand for the level to sound complete.
    static constexpr std::string_view SOUND_INGAME_BOSSHIT = "audio/sounds.kit/sound_ingame_bosshit";
    static constexpr std::string_view SOUND_INGAME_BOSSCOLOR = "audio/sounds.kit/sound_ingame_bosscolor";
    static constexpr std::string_view SOUND_INGAME_BOSSKILL = "audio/sounds.kit/sound_ingame_bosskill";
    static constexpr std::string_view SOUND_INGAME_RIOTINCLUSION =
        "audio/sounds.kit/sound_ingame_riotinclusion";
    static constexpr std::string_view SOUND_INGAME_RIOTMODE = "audio/sounds.kit/sound_ingame_riotmode";
    static constexpr std::string_view SOUND_INGAME_TITLEGREAT = "audio/sounds.kit/sound_ingame_titlegreat";
    static constexpr std::string_view SOUND_INGAME_KEYAPP = "audio/sounds.kit/sound_ingame_keyapp";
    static constexpr std::string_view SOUND_INGAME_HOSTAGERELEASE =
        "audio/sounds.kit/sound_ingame_hostagerelease";
    static constexpr std::string_view SOUND_INGAME_APPTITLE = "audio/sounds.kit/sound_ingame_apptitle";
    static constexpr std::string_view SOUND_INGAME_STARLAND = "audio/sounds.kit/sound_ingame_starland";

    // Boosters and special balls.
    static constexpr std::string_view SOUND_BOOSTER_CLICKACTIVE =
        "audio/sounds.kit/sound_booster_clickactive";
    // For the panda the action stands before the animal, here and in ACTIVEPANDA, so the two do
    // not sort or search together under the animal's name as the rat's or the bee's do.
    static constexpr std::string_view SOUND_BOOSTER_HOVERPANDA = "audio/sounds.kit/sound_booster_hoverpanda";
    static constexpr std::string_view SOUND_BOOSTER_ACTIVEPANDA =
        "audio/sounds.kit/sound_booster_activepanda";
    static constexpr std::string_view SOUND_BOOSTER_HEDGEHOG = "audio/sounds.kit/sound_booster_hedgehog";
    static constexpr std::string_view SOUND_BOOSTER_FROG = "audio/sounds.kit/sound_booster_frog";
    static constexpr std::string_view SOUND_BOOSTER_SHOT = "audio/sounds.kit/sound_booster_shot";
    static constexpr std::string_view SOUND_BOOSTER_PENGUIN = "audio/sounds.kit/sound_booster_penguin";
    static constexpr std::string_view SOUND_BOOSTER_SPIRIT = "audio/sounds.kit/sound_booster_spirit";
    static constexpr std::string_view SOUND_BOOSTER_TURTLES = "audio/sounds.kit/sound_booster_turtles";
    // The constant is spelt with a Z, the link with an `s`. The link is what the engine gets, so
    // its spelling has to stay as it is in the kit; search for uses by the constant and for the
    // asset by `ballplasma`.
    static constexpr std::string_view SOUND_BOOSTER_BALLPLAZMA = "audio/sounds.kit/sound_booster_ballplasma";
    static constexpr std::string_view SOUND_BOOSTER_FISHURCHIN = "audio/sounds.kit/sound_booster_fishurchin";
    static constexpr std::string_view SOUND_BOOSTER_SUPERBALL = "audio/sounds.kit/sound_booster_superball";
    static constexpr std::string_view SOUND_BOOSTER_SHAMANMASK1 =
        "audio/sounds.kit/sound_booster_shamanmaskeye1";
    // The links of the three masks have `eye` before the number, which the constants leave out:
    // SHAMANMASK2 stands for `shamanmaskeye2`.
    static constexpr std::string_view SOUND_BOOSTER_SHAMANMASK2 =
        "audio/sounds.kit/sound_booster_shamanmaskeye2";
    static constexpr std::string_view SOUND_BOOSTER_SHAMANMASK3 =
        "audio/sounds.kit/sound_booster_shamanmaskeye3";
    static constexpr std::string_view SOUND_BOOSTER_CLEANHACKLE =
        "audio/sounds.kit/sound_booster_cleanhackle";
    static constexpr std::string_view SOUND_BOOSTER_DRAGON = "audio/sounds.kit/sound_booster_dragon";
    static constexpr std::string_view SOUND_BOOSTER_TAKEPORTAL = "audio/sounds.kit/sound_booster_takeportal";
    static constexpr std::string_view SOUND_BOOSTER_DESTRUCTIONPORTAL =
        "audio/sounds.kit/sound_booster_destructionportal";
    static constexpr std::string_view SOUND_BOOSTER_POISON_INFECTION =
        "audio/sounds.kit/sound_booster_poison_infection";
    static constexpr std::string_view SOUND_BOOSTER_POISON_DELETE =
        "audio/sounds.kit/sound_booster_poison_delete";
    static constexpr std::string_view SOUND_BOOSTER_WEB_INFECTION =
        "audio/sounds.kit/sound_booster_web_infection";
    static constexpr std::string_view SOUND_BOOSTER_WEB_DELETE = "audio/sounds.kit/sound_booster_web_delete";
    static constexpr std::string_view SOUND_BOOSTER_CRYSTAL_HIT =
        "audio/sounds.kit/sound_booster_crystal_hit";
    static constexpr std::string_view SOUND_BOOSTER_CRYSTAL_FALL1 =
        "audio/sounds.kit/sound_booster_crystal_fall1";
    static constexpr std::string_view SOUND_BOOSTER_CRYSTAL_FALL2 =
        "audio/sounds.kit/sound_booster_crystal_fall1";
    // TRUE and FALSE are parts of the names, not values. Both constants are links, and a string
    // view does not convert to a condition, so the caller chooses between them by a test of its
    // own.
    static constexpr std::string_view SOUND_BOOSTER_BEE_TRUE = "audio/sounds.kit/sound_booster_bee_true";
    static constexpr std::string_view SOUND_BOOSTER_BEE_FALSE = "audio/sounds.kit/sound_booster_bee_false";
    static constexpr std::string_view SOUND_BOOSTER_BEE_FLY = "audio/sounds.kit/sound_booster_bee_fly";
    static constexpr std::string_view SOUND_BOOSTER_BEE_SWARM = "audio/sounds.kit/sound_booster_bee_swarm";
    static constexpr std::string_view SOUND_BOOSTER_FLASK_EXPLOSION =
        "audio/sounds.kit/sound_booster_flask_explosion";
    static constexpr std::string_view SOUND_BOOSTER_FLASK_GLASS =
        "audio/sounds.kit/sound_booster_flask_glass";
    static constexpr std::string_view SOUND_BOOSTER_RAT_AROUND = "audio/sounds.kit/sound_booster_rat_around";
    static constexpr std::string_view SOUND_BOOSTER_RAT_TRANSFORM =
        "audio/sounds.kit/sound_booster_rat_transform";
    // The link is shortened to `boa_expl`, unlike the flask's, which spells out `explosion`.
    // Lengthening it here alone would ask for another asset.
    static constexpr std::string_view SOUND_BOOSTER_BOA_EXPLOSION = "audio/sounds.kit/sound_booster_boa_expl";
    static constexpr std::string_view SOUND_BOOSTER_BOA_HIT = "audio/sounds.kit/sound_booster_boa_hit";

    // Plain balls.
    static constexpr std::string_view SOUND_BALL_SHOT = "audio/sounds.kit/sound_ball_shot";
    static constexpr std::string_view SOUND_BALL_STICK = "audio/sounds.kit/sound_ball_stick";
    static constexpr std::string_view SOUND_BALL_MATCH = "audio/sounds.kit/sound_ball_match";
    // Four variants of one event, each with a link of its own. No array or count goes with them,
    // so code that varies the sound has to name each constant, and a fifth variant must be added
    // there as well as here.
    static constexpr std::string_view SOUND_BALL_FALL1 = "audio/sounds.kit/sound_ball_fall1";
    static constexpr std::string_view SOUND_BALL_FALL2 = "audio/sounds.kit/sound_ball_fall2";
    static constexpr std::string_view SOUND_BALL_FALL3 = "audio/sounds.kit/sound_ball_fall3";
    static constexpr std::string_view SOUND_BALL_FALL4 = "audio/sounds.kit/sound_ball_fall4";
    static constexpr std::string_view SOUND_BALL_DEVOUR1 = "audio/sounds.kit/sound_ball_devour1";
    static constexpr std::string_view SOUND_BALL_DEVOUR2 = "audio/sounds.kit/sound_ball_devour3";
    static constexpr std::string_view SOUND_BALL_DEVOUR3 = "audio/sounds.kit/sound_ball_devour3";
    static constexpr std::string_view SOUND_BALL_DEVOUR4 = "audio/sounds.kit/sound_ball_devour4";
    static constexpr std::string_view SOUND_BALL_RELOADING = "audio/sounds.kit/sound_ball_reloading";
    static constexpr std::string_view SOUND_BALL_BOUNCEWALL = "audio/sounds.kit/sound_ball_bouncewall";
    // This link and the next have no `ball_` in their names, though they stand among the plain
    // balls. A filter on `sound_ball_` would leave them out.
    static constexpr std::string_view SOUND_CLEANCOCOS = "audio/sounds.kit/sound_cleancocos";
    // Static constexpr members are inline by themselves, so a new one needs no definition in a
    // .cpp. The view points to a literal that lives as long as the program, so a caller may keep
    // it without copying the text.
    static constexpr std::string_view SOUND_HIT_COLOR = "audio/sounds.kit/sound_hit_color";
};

/// Once, among the sounds that the player can switch off.
void playSound(std::string_view link);

}  // namespace game
