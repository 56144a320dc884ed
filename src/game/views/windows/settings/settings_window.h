#pragma once

#include "game/views/windows/game_window.h"

namespace game {

class ChangeLanguageButton;
class ScrollGamesList;

/// The bird house: music, sounds and language, the social network, and the ways to the game's makers. Its
/// second tab shows their other games.
class SettingsWindowMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "SettingsWindowMediator";
    SettingsWindowMediator();
    ~SettingsWindowMediator() override;

    void pressed(const std::string& button);
    void writeTexts();
    void dispose() override;

private:
    void fill() override;
    void showTab(bool games) const;
    void writeToSupport();

    platform::Ref<ChangeLanguageButton> languages_;
    platform::Ref<ScrollGamesList> games_;
};

}  // namespace game
