#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/dataBase/data_proxy.h"
#include "game/mechanics/game.h"

namespace game {

/// Keeps the server's wish for the colours of the next level, until that begins.
class GameScenarioProxy final : public DataProxy {
public:
    static constexpr std::string_view GAME_SCENARIO = "gameScenario";

    void onRegister() override;
    /// Takes rows of `rate`, `s1`, `s2`, `s3`; those that make no sense are left out.
    void updateData(const platform::Value& data);

    ColorScenario scenario;
};

/// Watches the colours on the board: one that has gone from it is not handed to the player any more, and the
/// balls that he cannot see yet follow the server's wish.
class ColorsMonitorProcess final : public tarvex::Process {
protected:
    void start() override;

private:
    using Colors = std::vector<std::string>;

    void onCounted(tarvex::Entity* grid);
    bool gone(const tarvex::GridComponent& grid, const std::string& color) const;
    void takeOut(const std::string& color);
    void applyScenario(const tarvex::GridComponent& grid);
    int draw(double spent);
    Colors groupOf(std::size_t kind) const;
    void recolor(tarvex::Entity* ball, int color) const;

    std::map<std::string, int, std::less<>> seen_;  // the visible colours when the wish was last followed
    int lastDrawn_ = -2;
    int sameDrawn_ = 0;  // in a row
};

}  // namespace game
