#pragma once

namespace game {

/// Sets of kits that share a sheet of the graphics card, and come and go together.
struct Unions {
    static constexpr const char* GAME_PLAY_UG_INIT = "GamePlayUnitedGroupsInit";
    static constexpr const char* GAME_PLAY_UG = "GamePlayUnitedGroups";
    static constexpr const char* IN_GAME_UI_UG = "InGameUserInterfaceUnitedGroup";
    static constexpr const char* LOBBY_UI_UG = "LobbyInterfaceUnitedGroup";
    static constexpr const char* WINDOWS_IN_GAME_INIT = "WindowsInGameInit";
    static constexpr const char* WINDOWS_IN_GAME = "WindowsInGame";
    static constexpr const char* WINDOWS_IN_LOBBY = "WindowsInLobby";
    static constexpr const char* MAP_TEXTURES_UNION = "MapTexturesUnion";
    static constexpr const char* NEWS_UNION = "NewsUnion";
    static constexpr const char* PLANETS_COMMON_LAYER = "PlanetsCommonLayer";
    static constexpr const char* BANNER = "Banner";
};

/// The kits of the game, and the groups that single pictures are loaded into.
struct Content {
    static constexpr const char* FON_BACKGROUND = "fon_background";

    static constexpr const char* PUZZLE = "kits/puzzle.kit";
    static constexpr const char* EXCLAMATIONS = "kits/exclamations.kit";
    static constexpr const char* IN_GAME = "kits/inGame.kit";
    static constexpr const char* IN_GAME_INIT = "kits/inGame_init.kit";
    static constexpr const char* IN_GAME_KESSUS = "kits/inGame_kessus.kit";
    static constexpr const char* IN_GAME_PENGUIN = "kits/inGamePenguin.kit";
    static constexpr const char* IN_GAME_UI = "kits/inGameUI.kit";
    static constexpr const char* IN_GAME_WINDOWS = "kits/inGameWindows.kit";
    static constexpr const char* OFFER = "kits/offer.kit";
    static constexpr const char* RAVEN_SEQUENCE = "kits/ravenSequence.kit";
    static constexpr const char* TOP_LEVEL = "kits/top_level.kit";
    static constexpr const char* TUTORIAL = "kits/tutorial.kit";
    static constexpr const char* TUTORIAL_INIT = "kits/tutorial_init.kit";
    static constexpr const char* UI_BACK_COMMON = "kits/ui_back_common.kit";
    static constexpr const char* UI_COMMON = "kits/ui_common.kit";
    static constexpr const char* LOBBY_WINDOWS = "kits/lobbyWindows.kit";
    static constexpr const char* WINDOWS_BACK_PANEL = "kits/Windows_back_panel.kit";
    static constexpr const char* WINDOWS_FRONT_PANEL = "kits/Windows_front_panel.kit";
    static constexpr const char* BARREL_AND_BOOSTER_FRAME = "kits/barrelAndBoosterFrame.kit";
    static constexpr const char* CONTINENT_COMMON = "kits/continent_common.kit";
    static constexpr const char* SMALL_HERO = "kits/small_hero.kit";
    static constexpr const char* DIALOGS = "kits/dialogs.kit";
    static constexpr const char* FORTUNE = "kits/fortune.kit";
    static constexpr const char* FROM_IN_GAME = "kits/fromInGame.kit";
    static constexpr const char* FONTS = "kits/font.kit";
    static constexpr const char* COMICS_KIT = "kits/comics_kit.kit";
    static constexpr const char* NO_CONECTION_KIT = "kits/windowNoConnectionKit.kit";
    static constexpr const char* ANIM_TYPE = "kits/animType.kit";
    static constexpr const char* EVENTS = "kits/events.kit";

    static constexpr const char* TOUCAN = "kits/animals/toucanAnim.kit";
    static constexpr const char* HEDGEHOG = "kits/animals/hedgehogAnim.kit";
    static constexpr const char* MOTHER_KESSU = "kits/animals/mamakessuAnim.kit";
    static constexpr const char* CROW = "kits/animals/crowAnim.kit";
    static constexpr const char* CHICKS_ANIM = "kits/animals/chicksAnim.kit";
    static constexpr const char* PANDA = "kits/animals/pandaAnimation.kit";

    static constexpr const char* WEB = "kits/mechanics/web.kit";
    static constexpr const char* CRYSTAL = "kits/mechanics/crystal.kit";
    static constexpr const char* POISON = "kits/mechanics/poison.kit";
    static constexpr const char* BOA = "kits/mechanics/boa.kit";
    static constexpr const char* MOUSE = "kits/mechanics/mouse.kit";
    static constexpr const char* FLASK = "kits/mechanics/flask.kit";
    static constexpr const char* BEE = "kits/mechanics/bee.kit";
    static constexpr const char* CHICKS = "kits/mechanics/chicks.kit";
    static constexpr const char* SHELLS = "kits/mechanics/shells.kit";
    static constexpr const char* HENCHMAN = "kits/mechanics/henchman.kit";
    static constexpr const char* SNOWBALL = "kits/mechanics/snowball.kit";
    static constexpr const char* FIREBALL = "kits/mechanics/fireball.kit";

    static constexpr const char* PLANETS_COMMON = "kits/planets/common.kit";
    static constexpr const char* PLANETS_SPACE = "kits/planets/space.kit";
    static constexpr const char* MOON_COMMON = "kits/moon/common.kit";
    static constexpr const char* MOON_OBJECTS = "kits/moon/moonObjects.kit";
    static constexpr const char* NEWS_MOON = "kits/news/new_moon.kit";
    static constexpr const char* NEWS_BONUS_LEVELS = "kits/news/new_bonus_levels.kit";
    static constexpr const char* NEWS_META_GAME = "kits/news/new_meta_game.kit/poster";
};

}  // namespace game
