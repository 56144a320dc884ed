#pragma once

#include <string>
#include <string_view>

#include "game/views/windows/game_window.h"

namespace game {

/// What the toucan of an episode has kept. Taking it is the only way out.
class TucanRewardMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "TucanRewardMediator";

    explicit TucanRewardMediator(std::string aliasEpisode);
    const std::string& episodeAlias() const { return episodeAlias_; }

private:
    void fill() override;

    std::string episodeAlias_;
};

}  // namespace game
