#pragma once

#include "platform/scene/particles.h"
#include "tarvex/framework/render/views/texture_config.h"
#include "tarvex/framework/render/views/view.h"

namespace tarvex {

/// A particle effect. It moves while it is on the stage; `start()` and `stop()` switch it, and "complete"
/// tells that the last particle of a short one has gone.
///
///     effect->change([](platform::ParticleSettings& s) { s.speedVariance /= 2; });
class Particle2D : public ViewOf<platform::ParticleSystem>, public TextureUser {
public:
    Particle2D(const platform::ParticleSettings& settings, const platform::Ref<TextureConfig>& texture);

    template <class Change>
    void change(Change&& change) {
        platform::ParticleSettings settings = this->settings();
        change(settings);
        setSettings(settings);
    }

    /// Moves the emitter, not the particles that fly already; turns and scales nothing.
    void setMatrix(const platform::Matrix& matrix) override { setTransformationMatrix(matrix); }
    void setTransformationMatrix(const platform::Matrix& matrix) override;

    void dispose() override;

protected:
    void onAddedToStage() override;
    void onRemovedFromStage() override;

private:
    void onTextureBuilt() override { setTexture(config() ? config()->texture() : nullptr); }
};

}  // namespace tarvex
