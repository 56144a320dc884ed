#pragma once

#include <string_view>

#include "game/dataBase/products/products.h"
#include "game/views/windows/game_window.h"

namespace game {

struct DailyBonusData;

/// The row of daily gifts, each in its nest. However the player leaves, he takes today's.
class DailyBonusMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "DailyBonusMediator";

    DailyBonusMediator();
    /// At the start of the game: when a bonus is offered, and the player has come far enough.
    static void openIfOffered();

    /// He wants to tell his friends.
    bool selectAll() const { return selectAll_; }
    /// `settled` hears when the request has ended, whether or not there was an answer.
    void take(const platform::Callback<>& settled = {});

private:
    void fill() override;
    void toggleTelling();
    void fillNest(int index, const DailyBonusData* day);
    void backdropTouched() override { take(); }

    bool selectAll_ = false;
    bool taken_ = false;
};

}  // namespace game
