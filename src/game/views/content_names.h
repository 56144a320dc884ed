/*
 * Collects the fixed strings by which code asks for graphics, either a whole set of kits or one
 * kit file. The two structs are plain constants without state, and nothing here checks that a name
 * exists. All of them are `const char*`, so `==` between two compares addresses and not letters;
 * turn one side into a `std::string_view` to compare the text.
 */
#pragma once

namespace game {

/// Sets of kits that share a sheet of the graphics card, and come and go together.
struct Unions {
    // These are bare names without folder or extension, so they cannot stand in where a kit path
    // from `Content` is expected.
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
};

/// The kits that the code asks for by name. A window names its own in its layout.
struct Content {
    static constexpr const char* PUZZLE = "kits/puzzle.kit";
    static constexpr const char* IN_GAME = "kits/inGame.kit";
    static constexpr const char* IN_GAME_INIT = "kits/inGame_init.kit";
    // File names keep their own mix of styles, inGame_kessus beside inGamePenguin, so a path
    // cannot be worked out from its constant.
    static constexpr const char* IN_GAME_KESSUS = "kits/inGame_kessus.kit";
    static constexpr const char* IN_GAME_PENGUIN = "kits/inGamePenguin.kit";
    static constexpr const char* IN_GAME_UI = "kits/inGameUI.kit";
    static constexpr const char* TOP_LEVEL = "kits/top_level.kit";
    static constexpr const char* UI_BACK_COMMON = "kits/ui_back_common.kit";
    static constexpr const char* UI_COMMON = "kits/ui_common.kit";
    // The capital W, here and in the next line, belongs to the file name: on a case-sensitive file
    // system a lower-case spelling names another file.
    static constexpr const char* WINDOWS_BACK_PANEL = "kits/Windows_back_panel.kit";
    static constexpr const char* WINDOWS_FRONT_PANEL = "kits/Windows_front_panel.kit";
    static constexpr const char* CONTINENT_COMMON = "kits/continent_common.kit";
    static constexpr const char* SMALL_HERO = "kits/small_hero.kit";
    static constexpr const char* FONTS = "kits/font.kit";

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

    // This kit and the moon's are both called common.kit and differ only by folder.
    // PLANETS_COMMON_LAYER above is a set, not this file.
    static constexpr const char* PLANETS_COMMON = "kits/planets/common.kit";
    static constexpr const char* PLANETS_SPACE = "kits/planets/space.kit";
    static constexpr const char* MOON_COMMON = "kits/moon/common.kit";
    static constexpr const char* MOON_OBJECTS = "kits/moon/moonObjects.kit";
};

}  // namespace game
