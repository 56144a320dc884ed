#pragma once

#include "game/mechanics/game.h"

namespace game {

/// Marks a grid under the debug cursor.
class KillPlace final : public platform::Object {};

/// A tool for debugging: while it runs, a press destroys the ball under the pointer, and nobody shoots.
class CursorKillerProcess final : public GameProcess<KillPlace> {
public:
    static constexpr std::string_view CURSOR_KILLER_DEACTIVATOR = "CursorKillerProcess";

protected:
    void start() override;
    void end() override;
    void importing(tarvex::Entity* grid, platform::Object* component) override;
    void updateComponent(tarvex::Entity* grid, KillPlace* place) override;

private:
    void onPress();

    tarvex::Weak<tarvex::Entity> target_;
};

}  // namespace game
