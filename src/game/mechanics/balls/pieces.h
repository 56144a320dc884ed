#pragma once

#include "game/mechanics/effects.h"

namespace game {

/// Something broken off that flies through the room, bounces and fades.
class PieceComponent final : public platform::Object {
public:
    std::string_view look;   // of all that it broke off with
    std::string_view clink;  // its sound against a wall; none when empty
    int birthTime = 0, lifeTime = 0, outTime = 0;
};

/// The pieces of broken things. Their numbers stand in sections "pieces" of the settings.
class PiecesProcess final : public GameProcess<PieceComponent> {
public:
    /// Breaks glass. `look` is completed by a number from 1 to `looks`.
    void scatter(const platform::Value& pieces, platform::Point place, std::string_view look, int looks,
                 std::string_view clink = {});
    /// One piece of this shape, whose friction, elasticity and time come from the settings.
    tarvex::PhysicsComponent* fling(const platform::Value& pieces, platform::Point place,
                                    tarvex::PhysicsShape shape, std::string_view look,
                                    std::string_view clink = {});

protected:
    void start() override;
    void updateComponent(tarvex::Entity* entity, PieceComponent* piece) override;

private:
    void onContact(const tarvex::PhysicsContact& contact);

    const tarvex::Ref<tarvex::CallbackType> type_ = platform::make<tarvex::CallbackType>();
    int clinks_ = 0;  // that are heard
};

}  // namespace game
