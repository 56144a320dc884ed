/*
 * Turns the XML of an effect into particle settings and runs the effects made from them.
 * ParticleDefinition reads the XML once, in its constructor, and getNew makes each Particle2D from
 * the settings and the texture handle. From then on the renderer's clock drives the effect while
 * it is on the stage, and the handle supplies its texture until dispose lets go of both the handle
 * and the particle system.
 */
#include "tarvex/framework/render/views/particle.h"

#include <charconv>
#include <numbers>

#include "platform/core/errors.h"
#include "platform/core/value.h"
#include "platform/scene/renderer.h"
#include "tarvex/framework/render/views/definitions.h"

namespace tarvex {

using platform::ParticleSettings;
using platform::Ref;

namespace {

/// Reads the numbers of an effect and remembers which of them are missing.
class Reader {
public:
    explicit Reader(const platform::XmlElement& config) : config_(config) {}
    ~Reader() {
        // One warning names all that was missing. It comes also when an unknown blend factor ends
        // the reading early, because unwinding destroys the reader.
        if (!missing_.empty()) platform::Log::warning("A particle effect lacks" + missing_ + ".");
    }

    std::optional<double> find(std::string_view element, std::string_view attribute = "value") const {
        const platform::XmlElement* found = config_.child(element);
        const std::string_view text = found ? found->attribute(attribute) : std::string_view();
        double number = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        // The whole text has to be a finite number. An absent element leaves an empty text, which
        // from_chars rejects; "12px" leaves characters over, " 5" fails because from_chars skips
        // no spaces, and "inf" parses but is not finite.
        if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number)) return {};
        return number;
    }
    double number(std::string_view element, std::string_view attribute = "value") {
        const auto found = find(element, attribute);
        // A colour asks for four attributes of one element. If "startColor" is absent, red adds
        // the name and the other three find it at the end of the list, so it is named once.
        if (!found && !missing_.ends_with(element)) missing_ += " " + std::string(element);
        return found.value_or(0);
    }
    /// Effects are written by several tools, which differ in some names.
    double either(std::string_view element, std::string_view other) {
        // The first name is tried silently. Only when both are absent does a name go into the
        // warning, and then it is the second.
        const auto found = find(element);
        return found ? *found : number(other);
    }
    double angle(std::string_view element) { return number(element) * std::numbers::pi / 180; }
    platform::Color color(std::string_view element) {
        return {number(element, "red"), number(element, "green"), number(element, "blue"),
                number(element, "alpha")};
    }
    // Clamped before the cast, since converting a double beyond the range of int is undefined.
    // Fractions are cut off: 2.9 becomes 2.
    int integer(std::string_view element) { return static_cast<int>(std::clamp(number(element), -1e9, 1e9)); }
    platform::BlendFactor blendFactor(std::string_view element) {
        const auto factor = static_cast<platform::BlendFactor>(integer(element));
        if (platform::nameOf(factor).empty()) {
            throw platform::ThrowError("unsupported blending function: " +
                                       std::to_string(static_cast<int>(factor)));
        }
        return factor;
    }

private:
    const platform::XmlElement& config_;
    std::string missing_;
};

}  // namespace

ParticleSettings readParticleSettings(const platform::XmlElement& config) {
    Reader read(config);
    ParticleSettings s;
    s.emitterXVariance = read.number("sourcePositionVariance", "x");
    s.emitterYVariance = read.number("sourcePositionVariance", "y");
    s.gravityX = read.number("gravity", "x");
    s.gravityY = read.number("gravity", "y");
    s.emitterType = read.integer("emitterType");
    // The lower limit also covers a missing lifespan, which reads as 0 and would make the division
    // for emissionRate below fail.
    s.lifespan = std::max(0.01, read.either("particleLifeSpan", "particleLifespan"));
    s.lifespanVariance = read.either("particleLifespanVariance", "particleLifeSpanVariance");
    s.startSize = read.number("startParticleSize");
    s.startSizeVariance = read.number("startParticleSizeVariance");
    s.endSize = read.number("finishParticleSize");
    s.endSizeVariance = read.either("FinishParticleSizeVariance", "finishParticleSizeVariance");
    s.emitAngle = read.angle("angle");
    s.emitAngleVariance = read.angle("angleVariance");
    s.startRotation = read.angle("rotationStart");
    s.startRotationVariance = read.angle("rotationStartVariance");
    s.endRotation = read.angle("rotationEnd");
    s.endRotationVariance = read.angle("rotationEndVariance");
    s.speed = read.number("speed");
    s.speedVariance = read.number("speedVariance");
    s.radialAcceleration = read.number("radialAcceleration");
    s.radialAccelerationVariance = read.number("radialAccelVariance");
    s.tangentialAcceleration = read.number("tangentialAcceleration");
    s.tangentialAccelerationVariance = read.number("tangentialAccelVariance");
    s.maxRadius = read.number("maxRadius");
    s.maxRadiusVariance = read.number("maxRadiusVariance");
    s.minRadius = read.number("minRadius");
    // Unlike the other values, this one may be absent without a warning.
    s.minRadiusVariance = read.find("minRadiusVariance").value_or(0);
    s.rotatePerSecond = read.angle("rotatePerSecond");
    s.rotatePerSecondVariance = read.angle("rotatePerSecondVariance");
    s.startColor = read.color("startColor");
    s.startColorVariance = read.color("startColorVariance");
    s.endColor = read.color("finishColor");
    s.endColorVariance = read.color("finishColorVariance");
    s.blendFactorSource = read.blendFactor("blendFuncSource");
    s.blendFactorDestination = read.blendFactor("blendFuncDestination");
    s.defaultDuration = read.number("duration");
    s.capacity = std::clamp(read.integer("maxParticles"), 0, platform::ParticleSystem::maxCapacity);
    // Needs the limited capacity and lifespan from above. 500 particles that live 2 seconds give
    // 250 a second, which keeps the system about full.
    s.emissionRate = s.capacity / s.lifespan;
    return s;
}

Particle2D::Particle2D(const ParticleSettings& settings, const Ref<TextureConfig>& texture)
    : ViewOf(settings, texture ? texture->texture() : nullptr) {
    // The base has taken the texture that exists now; following the handle brings in one that is
    // built later, through onTextureBuilt.
    follow(texture);
}

void Particle2D::setTransformationMatrix(const platform::Matrix& matrix) {
    setEmitterX(matrix.tx);
    setEmitterY(matrix.ty);
}

void Particle2D::onAddedToStage() {
    // Without a current renderer there is no clock to join, and the effect is not advanced by one.
    if (auto* renderer = platform::Renderer::current()) renderer->clock().add(this);
}

void Particle2D::onRemovedFromStage() {
    if (auto* renderer = platform::Renderer::current()) renderer->clock().remove(this);
}

void Particle2D::dispose() {
    // Let go before the system is disposed, so that a texture built later is not set on it.
    follow(nullptr);
    stop(true);
    ViewOf::dispose();
}

// A null config leaves the default settings. The XML is not kept, so changing it afterwards has no
// effect.
ParticleDefinition::ParticleDefinition(std::shared_ptr<const platform::XmlElement> config,
                                       Ref<TextureConfig> texture)
    : settings_(config ? readParticleSettings(*config) : ParticleSettings{}), config_(std::move(texture)) {}

Ref<platform::DisplayObject> ParticleDefinition::getNew() {
    const auto effect = platform::make<Particle2D>(settings_, config_);
    effect->setDefinition(this);
    return effect;
}

}  // namespace tarvex
