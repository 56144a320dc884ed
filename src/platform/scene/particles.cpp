/*
 * Simulates a cloud of particles and hands them to the painter one by one. Each clock step ages
 * the living particles, drops the dead, adds new ones and marks the object as changed if there was
 * or is anything to show. Chance is used only at birth, where start and end values become rates
 * per second; after that, motion is plain arithmetic. Gravity, emitter type and blending are read
 * from the shared settings at every use, so changing them also affects particles already in
 * flight.
 */
#include "platform/scene/particles.h"

#include <algorithm>
#include <cmath>

#include "platform/core/clock.h"
#include "platform/scene/painter.h"

namespace platform {

namespace {

double varied(double value, double variance) { return value + variance * Random::between(-1, 1); }

// Channels vary independently and are not clamped here: 0.9 with a variance of 0.2 can reach 1.1.
Color varied(const Color& c, const Color& v) {
    return {varied(c.red, v.red), varied(c.green, v.green), varied(c.blue, v.blue), varied(c.alpha, v.alpha)};
}

// Must run before a clamp or maximum, since NaN fails every comparison and would pass through
// those.
double number(double value, double otherwise = 0) { return std::isfinite(value) ? value : otherwise; }

/// The alpha is in the colours already, so that the share "source alpha" has been taken.
GpuBlend blendOf(const ParticleSettings& settings) {
    const BlendFactor source = settings.blendFactorSource == BlendFactor::sourceAlpha
                                   ? BlendFactor::one
                                   : settings.blendFactorSource;
    return {static_cast<std::uint16_t>(source), static_cast<std::uint16_t>(settings.blendFactorDestination)};
}

}  // namespace

std::string_view nameOf(BlendFactor factor) {
    switch (factor) {
        case BlendFactor::zero:
            return "zero";
        case BlendFactor::one:
            return "one";
        case BlendFactor::sourceColor:
            return "sourceColor";
        case BlendFactor::oneMinusSourceColor:
            return "oneMinusSourceColor";
        case BlendFactor::sourceAlpha:
            return "sourceAlpha";
        case BlendFactor::oneMinusSourceAlpha:
            return "oneMinusSourceAlpha";
        case BlendFactor::destinationAlpha:
            return "destinationAlpha";
        case BlendFactor::oneMinusDestinationAlpha:
            return "oneMinusDestinationAlpha";
        case BlendFactor::destinationColor:
            return "destinationColor";
        case BlendFactor::oneMinusDestinationColor:
            return "oneMinusDestinationColor";
    }
    return {};
}

ParticleSystem::ParticleSystem(const ParticleSettings& settings, Ref<Texture> texture)
    : texture_(std::move(texture)) {
    ParticleSystem::setSettings(settings);
}

// Only the four fields below are mended; the rest are kept as given. Lowering the capacity removes
// no living particles, it only holds back new ones until enough have died.
void ParticleSystem::setSettings(const ParticleSettings& settings) {
    settings_ = settings;
    settings_.lifespan = std::max(number(settings.lifespan, 1), 0.01);
    settings_.capacity = std::clamp(settings.capacity, 0, maxCapacity);
    settings_.emissionRate = std::clamp(number(settings.emissionRate), 0.0, 1e6);
    settings_.defaultDuration = number(settings.defaultDuration, -1);
}

void ParticleSystem::setTexture(Ref<Texture> texture) {
    texture_ = std::move(texture);
    markChanged();
}

void ParticleSystem::start() { start(settings_.defaultDuration); }

void ParticleSystem::start(double seconds) {
    // Infinity less any finite step stays infinity, so endless emission needs no case of its own.
    timeLeft_ = seconds < 0 ? INFINITY : seconds;
    completeDue_ = true;
}

// Completion stays due even after clearing: the event comes from the next advanceTime with a
// positive step, not from here.
void ParticleSystem::stop(bool clear) {
    timeLeft_ = 0;
    emissionDue_ = 0;
    if (!clear) return;
    particles_.clear();
    markChanged();
}

void ParticleSystem::emit(double age) {
    const ParticleSettings& s = settings_;
    const double life = varied(s.lifespan, s.lifespanVariance);
    // Variance can push a life to zero or below; such a particle is skipped, which also protects
    // the divisions by `life` below.
    if (!(life > 0)) return;
    Particle p{};
    p.lifeLeft = life;
    p.start = emitter_;
    p.position = emitter_ + Point{varied(0, s.emitterXVariance), varied(0, s.emitterYVariance)};
    p.angle = varied(s.emitAngle, s.emitAngleVariance);
    const double speed = varied(s.speed, s.speedVariance);
    p.velocity = {speed * std::cos(p.angle), speed * std::sin(p.angle)};
    p.radialAcceleration = varied(s.radialAcceleration, s.radialAccelerationVariance);
    p.tangentialAcceleration = varied(s.tangentialAcceleration, s.tangentialAccelerationVariance);
    p.radius = varied(s.maxRadius, s.maxRadiusVariance);
    p.radiusSpeed = (varied(s.minRadius, s.minRadiusVariance) - p.radius) / life;
    p.angleSpeed = varied(s.rotatePerSecond, s.rotatePerSecondVariance);
    p.rotation = varied(s.startRotation, s.startRotationVariance);
    p.rotationSpeed = (varied(s.endRotation, s.endRotationVariance) - p.rotation) / life;
    p.size = std::max(varied(s.startSize, s.startSizeVariance), 0.1);
    // Both ends are at least 0.1, so the size between them is too. From 16 to 4 over 2 seconds the
    // rate is -6 a second.
    p.sizeSpeed = (std::max(varied(s.endSize, s.endSizeVariance), 0.1) - p.size) / life;
    p.color = varied(s.startColor, s.startColorVariance);
    const Color end = varied(s.endColor, s.endColorVariance);
    p.colorSpeed = {(end.red - p.color.red) / life, (end.green - p.color.green) / life,
                    (end.blue - p.color.blue) / life, (end.alpha - p.color.alpha) / life};
    // Catches up on the time since birth; a particle whose life is already over by then is not
    // stored.
    move(p, age);
    if (p.lifeLeft > 0) particles_.push_back(p);
}

void ParticleSystem::move(Particle& p, double seconds) const {
    // Motion stops at the end of life, while the life itself loses the whole step: with 0.1 left
    // and a step of 0.25, it moves for 0.1 and ends at -0.15, ready for removal.
    const double t = std::min(seconds, p.lifeLeft);
    p.lifeLeft -= seconds;
    if (settings_.emitterType == 1) {
        p.angle += p.angleSpeed * t;
        p.radius += p.radiusSpeed * t;
        // Computed afresh from the emitter's present place, so circling particles follow it. Angle
        // 0 with radius 10 lies 10 to the left.
        p.position = emitter_ - Point{std::cos(p.angle), std::sin(p.angle)} * p.radius;
    } else {
        const Point away = p.position - p.start;
        const double far = away.length();
        // Closer than 0.01 to its birth emitter position there is no reliable direction, so the
        // radial and tangential pulls are zero for this step.
        const Point out = far > 0.01 ? away / far : Point{};
        p.velocity += Point{settings_.gravityX, settings_.gravityY} * t + out * (p.radialAcceleration * t) +
                      Point{-out.y, out.x} * (p.tangentialAcceleration * t);
        p.position += p.velocity * t;
    }
    p.rotation += p.rotationSpeed * t;
    p.size += p.sizeSpeed * t;
    p.color = {p.color.red + p.colorSpeed.red * t, p.color.green + p.colorSpeed.green * t,
               p.color.blue + p.colorSpeed.blue * t, p.color.alpha + p.colorSpeed.alpha * t};
}

void ParticleSystem::advanceTime(double seconds) {
    if (!(seconds > 0)) return;
    const bool had = !particles_.empty();
    // Runs before emission, because new particles have already been aged by emit and would
    // otherwise move twice.
    for (Particle& particle : particles_) move(particle, seconds);
    std::erase_if(particles_, [](const Particle& particle) { return particle.lifeLeft <= 0; });

    if (timeLeft_ > 0) {
        const double emitting = std::min(seconds, timeLeft_);
        timeLeft_ -= emitting;
        // The fraction carries over: rate 100 and a step of 0.016 make 1.6, so one is born with
        // age 0.006 and 0.6 remains. The cap bounds the loop after a long step. Births that find
        // no room are dropped, not saved up.
        emissionDue_ = std::min(emissionDue_ + settings_.emissionRate * emitting, double(maxCapacity));
        for (; emissionDue_ >= 1; emissionDue_ -= 1) {
            // Spread over the step, so that a slow picture does not show them in clumps.
            if (numParticles() < settings_.capacity) emit((emissionDue_ - 1) / settings_.emissionRate);
        }
    }
    if (had || !particles_.empty()) markChanged();
    if (completeDue_ && timeLeft_ <= 0 && particles_.empty()) {
        // Cleared before the dispatch, so that a listener may call start again and have its own
        // completion reported.
        completeDue_ = false;
        dispatch(Event::complete);
    }
}

Rect ParticleSystem::contentBounds(const Matrix& toSpace, Extent extent) const {
    const Point center = toSpace(emitter_);
    Rect all{center.x, center.y, 0, 0};
    if (extent == Extent::layout) return all;
    for (const Particle& p : particles_) {
        // Half the diagonal of a square is about 0.707 of its side, so 0.75 covers any rotation:
        // size 16 needs 11.3 and gets 12.
        const double reach = p.size * 0.75;  // turned squares reach out
        all = all.united(toSpace.bounds({p.position.x - reach, p.position.y - reach, 2 * reach, 2 * reach}));
    }
    return all;
}

void ParticleSystem::paint(Painter& painter) {
    if (!texture_ || !texture_->usable()) return;
    const GpuBlend blend = blendOf(settings_);
    for (const Particle& p : particles_)
        painter.particle(*texture_, p.position, p.size, p.rotation, p.color, blend);
}

}  // namespace platform
