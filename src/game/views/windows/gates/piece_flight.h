#pragma once

#include "platform/core/guard.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/render/views/particle.h"

namespace game {

/// Back on the map, the piece that a level has won rises and whirls into the quests' button. Its screen,
/// which has this class's name, closes when the trail has faded.
class PuzzleRelocationMediator final : public platform::Mediator {
public:
    static constexpr std::string_view NAME = "PuzzleRelocationMediator";
    /// The piece stands at its place on the stage.
    explicit PuzzleRelocationMediator(platform::Ref<platform::DisplayObject> puzzle)
        : piece_(std::move(puzzle)) {}

    void onRegister() override;
    void dispose() override;

private:
    void fly();
    void moveTrail();
    void arrive();
    void fade();
    void closeScreen();

    platform::Ref<platform::DisplayObject> piece_;
    platform::Ref<tarvex::Sprite2D> screen_;
    platform::Ref<tarvex::Particle2D> trail_;
    platform::Switch::Guard ceremony_;
};

}  // namespace game
