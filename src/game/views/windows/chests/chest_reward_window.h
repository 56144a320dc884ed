#pragma once

#include <string>
#include <string_view>

#include "game/dataBase/products/products.h"
#include "game/views/windows/game_window.h"

namespace game {

/// What an episode's open chest holds. Taking it is the only way out.
class ChestRewardMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "ChestRewardMediator";

    explicit ChestRewardMediator(std::string aliasEpisode);
    const std::string& episodeAlias() const { return episodeAlias_; }
    Products rewards() const;

private:
    void fill() override;

    std::string episodeAlias_;
};

}  // namespace game
