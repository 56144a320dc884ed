#pragma once

#include "game/views/lobby/lobby_piece.h"
#include "platform/app/timers.h"

namespace game {

class IProduct;

/// The way of the prizes: each leaps out of its place, and swings in a curve to where the lobby keeps such
/// things. There it is counted in. For the helpers a satchel comes down.
class PrizeFlight final : public LobbyPiece {
public:
    explicit PrizeFlight(LobbyGUI& gui);
    void dispose() override;

private:
    void welcome();
    void start(const platform::Notification& taken);
    tarvex::Composition2D& homeOf(const IProduct& good) const;
    tarvex::Composition2D& counter(std::string_view path) const;
    void showCounters(double seconds, bool withSatchel);
    void hideCounters();
    void endCounting();
    void count();

    platform::Ref<tarvex::Sprite2D> sky_ = platform::make<tarvex::Sprite2D>();
    /// Those of the lobby once more, over the windows.
    platform::Ref<tarvex::Composition2D> counters_;
    platform::Timers::Id countersStay_ = 0;
};

}  // namespace game
