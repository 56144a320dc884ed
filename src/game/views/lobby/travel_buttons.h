#pragma once

#include "game/views/lobby/lobby_piece.h"

// The lobby's buttons that lead to another screen, or move it.

namespace game {

/// The words that "Navigation" carries.
struct LobbyNavigation {
    // For the planet.
    static constexpr std::string_view GO_TO_NEXT_CONTINENT = "GoToNextContinent";
    static constexpr std::string_view GO_TO_PREVIOUS_CONTINENT = "GoToPreviousContinent";
    // For the moon.
    static constexpr std::string_view SCROLL_MOON_UP = "ScrollMoonUp";
    static constexpr std::string_view SCROLL_MOON_DOWN = "ScrollMoonDown";
    // For the moon's buttons.
    static constexpr std::string_view DISABLE_MOON_UP = "DisableMoonUp";
    static constexpr std::string_view ENABLE_MOON_UP = "EnableMoonUp";
    static constexpr std::string_view DISABLE_MOON_DOWN = "DisableMoonDown";
    static constexpr std::string_view ENABLE_MOON_DOWN = "EnableMoonDown";
};

/// To the planet: from the moon, and from the map once the player has come to know it.
class WorldButton final : public LobbyPiece {
public:
    explicit WorldButton(LobbyGUI& gui);
    void enter() override;

private:
    void leave();
};

/// The moon in the planet's sky. Locked, it tells when it opens. "onMoonLight" makes it glow.
class MoonButton final : public LobbyPiece {
public:
    explicit MoonButton(LobbyGUI& gui);
    void enter() override;
    void refresh() override;

private:
    void open();
    void leave();
    void startGlow();
    void stopGlow();

    bool open_ = false;
};

/// Up and down the moon, an episode at a time. "Navigation" switches them.
class MoonScrollButtons final : public LobbyPiece {
public:
    explicit MoonScrollButtons(LobbyGUI& gui);
    void enter() override;

private:
    void obey(const platform::Notification& navigation);
    void allowUp(bool allowed);
    void scroll(std::string_view word);

    bool upAllowed_ = true;
};

}  // namespace game
