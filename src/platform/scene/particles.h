#pragma once

#include <string_view>
#include <vector>

#include "platform/scene/animation_clock.h"
#include "platform/scene/color.h"
#include "platform/scene/display_object.h"
#include "platform/scene/texture.h"

namespace platform {

/// How much of the new and of the old colour a particle leaves. The numbers are those of effect files.
enum class BlendFactor : int {
    zero = 0,
    one = 1,
    sourceColor = 768,
    oneMinusSourceColor = 769,
    sourceAlpha = 770,
    oneMinusSourceAlpha = 771,
    destinationAlpha = 772,
    oneMinusDestinationAlpha = 773,
    destinationColor = 774,
    oneMinusDestinationColor = 775,
};
/// "sourceAlpha" and so on; empty for a number that is none of them.
std::string_view nameOf(BlendFactor factor);

/// What a particle effect is made of. Lengths in points, times in seconds, angles in radians; a variance is
/// the most that chance adds or takes away.
struct ParticleSettings {
    double emitterXVariance = 0, emitterYVariance = 0;
    double gravityX = 0, gravityY = 0;
    /// 0: particles fly off and fall. 1: they circle about the emitter.
    int emitterType = 0;
    double lifespan = 1, lifespanVariance = 0;
    double startSize = 16, startSizeVariance = 0, endSize = 16, endSizeVariance = 0;
    double emitAngle = 0, emitAngleVariance = 0;
    double startRotation = 0, startRotationVariance = 0, endRotation = 0, endRotationVariance = 0;
    // Type 0.
    double speed = 100, speedVariance = 0;
    double radialAcceleration = 0, radialAccelerationVariance = 0;
    double tangentialAcceleration = 0, tangentialAccelerationVariance = 0;
    // Type 1: from the larger radius to the smaller one.
    double maxRadius = 0, maxRadiusVariance = 0, minRadius = 0, minRadiusVariance = 0;
    double rotatePerSecond = 0, rotatePerSecondVariance = 0;

    Color startColor, startColorVariance{0, 0, 0, 0}, endColor, endColorVariance{0, 0, 0, 0};
    BlendFactor blendFactorSource = BlendFactor::one;
    BlendFactor blendFactorDestination = BlendFactor::oneMinusSourceAlpha;
    /// Negative: without end.
    double defaultDuration = -1;
    int capacity = 100;
    /// Particles a second.
    double emissionRate = 100;
};

/// A cloud of small pictures. Only the clock moves it; particles that were emitted stay where they are when
/// the emitter moves.
class ParticleSystem : public DisplayObject, public Animatable {
public:
    static constexpr int maxCapacity = 8192;

    ParticleSystem(const ParticleSettings& settings, Ref<Texture> texture);

    const ParticleSettings& settings() const { return settings_; }
    /// Numbers that are none, and a capacity or lifespan out of range, are mended.
    virtual void setSettings(const ParticleSettings& settings);

    const Ref<Texture>& texture() const { return texture_; }
    void setTexture(Ref<Texture> texture);

    /// The place of the emitter in the object's own coordinates.
    double emitterX() const { return emitter_.x; }
    double emitterY() const { return emitter_.y; }
    void setEmitterX(double x) { emitter_.x = x; }
    void setEmitterY(double y) { emitter_.y = y; }

    /// For `defaultDuration` when no time is given; negative means without end.
    void start();
    void start(double seconds);
    /// Living particles finish, unless they are to be cleared.
    void stop(bool clear = false);
    bool isEmitting() const { return timeLeft_ != 0; }
    int numParticles() const { return static_cast<int>(particles_.size()); }

    /// Tells "complete" when the emission is over and the last particle has gone.
    void advanceTime(double seconds) override;

    DisplayObject* hitTest(Point) override { return nullptr; }

protected:
    Rect contentBounds(const Matrix& toSpace, Extent extent) const override;
    void paint(Painter& painter) override;

private:
    struct Particle {
        Point position, start, velocity;
        double radialAcceleration, tangentialAcceleration;
        double angle, angleSpeed, radius, radiusSpeed;
        double rotation, rotationSpeed, size, sizeSpeed;
        Color color, colorSpeed;
        double lifeLeft;
    };
    void emit(double age);
    void move(Particle& particle, double seconds) const;

    ParticleSettings settings_;
    Ref<Texture> texture_;
    std::vector<Particle> particles_;
    Point emitter_;
    double timeLeft_ = 0;
    double emissionDue_ = 0;  // in particles
    bool completeDue_ = false;
};

}  // namespace platform
