#pragma once

#include "game/views/windows/level/booster_boxes.h"

// "PrepareLevel" opens them. Play closes the window, and then starts the level.

namespace game {

/// Before a level: its goal, the best result, and boosters to take along.
class StartLevelMediator final : public BoosterWindow {
public:
    static constexpr std::string_view NAME = "StartLevelMediator";
    StartLevelMediator();
    void play() { closeThen({this, &StartLevelMediator::startLevel}); }

private:
    void fill() override;
    void backdropTouched() override;
};

/// Before a bonus level: what it pays, and boosters to take along.
class StartBonusLevelMediator final : public BoosterWindow {
public:
    static constexpr std::string_view NAME = "StartBonusLevelMediator";
    StartBonusLevelMediator();
    void play() { closeThen({this, &StartBonusLevelMediator::startLevel}); }

private:
    void fill() override;
};

}  // namespace game
