#pragma once

#include "platform/scene/mesh.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/render/views/texture_config.h"
#include "tarvex/framework/render/views/view.h"

namespace tarvex {

/// One picture. It follows its texture handle: hidden while there is no texture, back as soon as there is
/// one.
class Image2D : public ExtendableViewOf<platform::MeshBatch>, public TextureUser, public platform::Tweenable {
public:
    Image2D();

    /// Null unbinds the image, which then shows nothing.
    void setTexture(platform::Ref<TextureConfig> config);
    platform::Ref<platform::Texture> texture() const { return inner_->texture(); }
    platform::Image& innerImage() { return *inner_; }

    platform::Smoothing smoothing() const { return inner_->smoothing(); }
    void setSmoothing(platform::Smoothing smoothing) { inner_->setSmoothing(smoothing); }

    /// Without a parent, `removeFromParent(true)` still disposes the image.
    void removeFromParent(bool dispose = false) override;
    void dispose() override;

    std::optional<double> tweenedNumber(std::string_view name) const override;
    bool setTweenedNumber(std::string_view name, double value) override;

protected:
    void onTextureBuilt() override;

private:
    const platform::Ref<platform::Image> inner_;
};

}  // namespace tarvex
