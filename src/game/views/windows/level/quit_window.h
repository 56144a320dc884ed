#pragma once

#include <memory>

#include "game/views/windows/level/level_window.h"
#include "platform/app/timers.h"

namespace game {

/// Asks whether the player wants to give the level up, which costs what losing it costs. The level goes on
/// behind it, and closes it when the goal is reached.
class LevelQuitMediator final : public LevelWindow {
public:
    static constexpr std::string_view NAME = "LevelQuitMediator";
    LevelQuitMediator();
    ~LevelQuitMediator() override;

    void quit();
    /// An author's try costs none, nor does one without limit.
    bool costsLife();
    void dispose() override;

private:
    class Standstill;

    void fill() override;
    void leaving() override { wake(); }
    void wake();

    std::unique_ptr<Standstill> still_;
    platform::Timers::Id dozing_ = 0;
};

}  // namespace game
