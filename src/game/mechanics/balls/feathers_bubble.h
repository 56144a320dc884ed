#pragma once

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

class FeathersBubbleComponent final : public platform::Object {};

/// A ball of unknown colour, wrapped in feathers. A shot or a match beside it opens it; until then nothing
/// matches it.
class FeathersBubbleProcess final : public BallProcess<FeathersBubbleComponent> {
public:
    static constexpr std::string_view FEATHER_MATCH_BLOCKER = "FeatherMatchBlocker";

    bool checkBubble(tarvex::Entity* bubble) override;
    /// It becomes a plain ball, if it is still in the grid and nothing else by now.
    void openFeathers(tarvex::Entity* feathers);

protected:
    void start() override;
    FeathersBubbleComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void onHandlingOver(tarvex::Entity* bubble, FeathersBubbleComponent* feathers) override;

private:
    void openBeside(const tarvex::Entity* bubble);
};

}  // namespace game
