#pragma once

#include <vector>

#include "game/mechanics/balls/base_bubble_process.h"

namespace game {

/// A piece of a snake, around a ball or around nothing (type 30).
class BoaComponent final : public platform::Object {
private:
    friend class BoaProcess;
    std::vector<platform::Weak<tarvex::Entity>> links_;  // the pieces beside it
    bool calculated_ = false;                            // they are known
    bool head_ = false;
    bool destructionParticleEnable_ = true;
    tarvex::Ref<tarvex::Composition2D> headView_;
    int idleTimeTarget_ = 0;
};

/// A snake that keeps balls. Only the one in its mouth matches; with its last head the snake dies and lets go
/// of all. A shot into an empty coil is swallowed.
class BoaProcess final : public BallProcess<BoaComponent> {
public:
    static constexpr std::string_view BOA_MATCH_BLOCKER = "boaMatchBlocker";

    bool checkBubble(tarvex::Entity* bubble) override;

protected:
    void start() override;
    BoaComponent* onEntityConnected(tarvex::Entity* bubble) override;
    void updateComponent(tarvex::Entity* bubble, BoaComponent* piece) override;
    void onHandlingOver(tarvex::Entity* bubble, BoaComponent* piece) override;

private:
    using Pieces = std::vector<platform::Weak<tarvex::Entity>>;

    void dress(tarvex::Entity* bubble, BoaComponent* piece);
    void undress(tarvex::Entity* bubble) const;
    void linkAll();
    static void link(tarvex::Entity* from);
    /// The piece and all that hangs together with it.
    static Pieces partOf(tarvex::Entity* piece);
    static bool hasHead(const Pieces& part);
    void onMatch(tarvex::Entity* match);
    void onContact(const tarvex::PhysicsContact& contact);
    void swallow(tarvex::Entity* coil, tarvex::Entity* shot);
    void die(const Pieces& part);

    const tarvex::Ref<tarvex::CallbackType> emptyType_ = platform::make<tarvex::CallbackType>();
};

}  // namespace game
