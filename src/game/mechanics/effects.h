#pragma once

#include <cstdint>
#include <vector>

#include "game/mechanics/game.h"
#include "platform/core/clock.h"
#include "tarvex/framework/render/views/image.h"
#include "tarvex/framework/render/views/particle.h"

namespace game {

/// Milliseconds of play since the level began. They stand still while it pauses, so whatever takes its time
/// in a level counts by them.
inline int playTime(const Game* game) { return static_cast<int>(game->frames() * platform::Clock::stepMs); }

/// A clip that plays once.
class OneTimeAnimationComponent final : public platform::Object {
public:
    int fps = 60;
    platform::Callback<> complete;
    std::uint32_t tint = 0;
    platform::Weak<platform::DisplayObject> view;
    int waiting = 0;  // frames without a view
};

/// Plays clips once at a point of the room, above the field: bursts, explosions, whatever breaks.
class OneTimeAnimationProcess final : public GameProcess<OneTimeAnimationComponent> {
public:
    static constexpr std::uint32_t NO_TINT = 0xFFFFFFFF;

    /// The entity may be moved and scaled by the caller; it ends with the clip.
    tarvex::Entity* add(const tarvex::ViewKey& graphicsKey, double x, double y, int fps = 60,
                        const platform::Callback<>& complete = {}, std::uint32_t tint = NO_TINT);

protected:
    void start() override;
    void updateComponent(tarvex::Entity* entity, OneTimeAnimationComponent* animation) override;

private:
    void onReady(tarvex::Entity* entity, platform::DisplayObject* view);
};

/// A view on its way from one point to another.
class RelocationComponent final : public platform::Object {
public:
    platform::Point from, control, to;
    double rotate = 0;
    int startTime = 0;
    platform::Callback<> onComplete;
};

/// Flies a view along a curve, and tells when it has arrived.
class RelocationProcess final : public GameProcess<RelocationComponent> {
public:
    /// `rotate` is the turn during the flight. Nobody is told of a flight that the end of the level cut off.
    void useEffect(const tarvex::ViewKey& graphics, platform::Point from, platform::Point to,
                   double rotate = 0, const platform::Callback<>& relocationFinish = {});

protected:
    void updateComponent(tarvex::Entity* entity, RelocationComponent* flight) override;
};

/// A particle effect at a point.
class ParticleComponent final : public platform::Object {
public:
    platform::Weak<tarvex::Particle2D> view;
    int startTime = 0;
    int time = -1;  // ms; -1 for no limit
};

class ParticlesProcess final : public GameProcess<ParticleComponent> {
public:
    /// The entity ends after the time and the last particle; without a time it is the caller's to destroy.
    tarvex::Entity* startParticle(std::string_view particle, double x, double y, int time = -1);

protected:
    void updateComponent(tarvex::Entity* entity, ParticleComponent* particle) override;
};

/// A push that a ball hands on to its neighbours.
class WaveComponent final : public platform::Object {
public:
    platform::Point impulse;
    int timeout = 0;  // frames before it goes on
};

/// A shot that lands shakes the balls around it, ring by ring.
class WaveProcess final : public GameProcess<WaveComponent> {
protected:
    void start() override;
    void updateComponent(tarvex::Entity* ball, WaveComponent* wave) override;

private:
    void onLanded(tarvex::Entity* ball);
    WaveComponent* push(tarvex::Entity* ball, platform::Point impulse, int timeout);
};

/// The particles that fly behind a shot booster.
class BoosterTraceComponent final : public platform::Object {
public:
    platform::Weak<tarvex::Particle2D> particle;
    platform::Weak<tarvex::Entity> owner;
};

/// No level starts it.
class BoosterTraceProcess final : public GameProcess<BoosterTraceComponent> {
protected:
    void start() override;
    void updateComponent(tarvex::Entity* trace, BoosterTraceComponent* its) override;

private:
    void onShot(tarvex::Entity* ball);
};

}  // namespace game
