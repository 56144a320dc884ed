/*
 * Shows a texture through an inner platform image and keeps that image in step with the texture's
 * handle. setTexture binds the handle and refreshes at once; when the handle's texture is built
 * later, onTextureBuilt does the same work again. ImageDefinition::getNew hands out images already
 * bound to its config.
 */
#include "tarvex/framework/render/views/image.h"

#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/utils/pool.h"

namespace tarvex {

using platform::make;
using platform::Ref;

Image2D::Image2D() : ExtendableViewOf("в Image2D"), inner_(make<platform::Image>(nullptr)) {
    addMesh(inner_);
    setReady(false);
}

void Image2D::setTexture(Ref<TextureConfig> config) {
    follow(std::move(config));
    onTextureBuilt();
}

void Image2D::onTextureBuilt() {
    const Ref<platform::Texture> texture = config() ? config()->texture() : nullptr;
    inner_->setTexture(texture);
    if (texture) {
        const platform::Rect bounds = config()->getBounds().value_or(platform::Rect{});
        inner_->readjustSize();
        // At quality 2 a picture has two pixels per unit, so 200 pixels are shown 100 units wide.
        // The bounds are in units already and go in unscaled.
        inner_->setScale(1 / config()->quality());
        inner_->setPosition({bounds.x, bounds.y});
    }
    setReady(texture != nullptr);
}

void Image2D::removeFromParent(bool dispose) {
    if (parent()) {
        ExtendableViewOf::removeFromParent(dispose);
    } else if (dispose) {
        this->dispose();
    }
}

void Image2D::dispose() {
    // Unbound first, so that a texture built later does not reach a disposed image.
    follow(nullptr);
    ExtendableViewOf::dispose();
}

std::optional<double> Image2D::tweenedNumber(std::string_view name) const {
    if (name == "color") return color();
    return {};
}

bool Image2D::setTweenedNumber(std::string_view name, double value) {
    if (name != "color") return false;
    setColor(static_cast<platform::Rgb>(std::clamp(value, 0.0, double(0xFFFFFF))));
    return true;
}

Ref<platform::DisplayObject> ImageDefinition::getNew() {
    const auto image = madeAhead<Image2D>();
    image->setDefinition(this);
    image->setTexture(config_);
    return image;
}

}  // namespace tarvex
