#pragma once

#include <string>

#include "game/views/windows/game_window.h"

namespace game {

/// The poster of another game, and the way there.
class RemarketingMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "RemarketingMediator";

    RemarketingMediator(std::string img, std::string link);

    const std::string linkNewGame;

private:
    void fill() override;
    void onPicture(const tarvex::Result& result);

    std::string picture_;
};

}  // namespace game
