#pragma once

#include "game/views/windows/game_window.h"

namespace game {

/// The three day quests, done, and the prize of the day.
class QuestPrizeWindowMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "QuestPrizeWindowMediator";
    QuestPrizeWindowMediator();

private:
    void fill() override;
};

}  // namespace game
