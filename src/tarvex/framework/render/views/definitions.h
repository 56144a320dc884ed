#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "platform/app/xml.h"
#include "platform/core/value.h"
#include "platform/scene/particles.h"
#include "platform/scene/text.h"
#include "tarvex/framework/common/raster/rasters.h"
#include "tarvex/framework/render/views/texture_config.h"
#include "tarvex/framework/render/views/view_definition.h"

namespace tarvex {

/// One picture.
class ImageDefinition final : public ViewDefinition {
public:
    void setConfig(platform::Ref<TextureConfig> config) { config_ = std::move(config); }
    const platform::Ref<TextureConfig>& config() const { return config_; }
    bool isComplete() const { return config_ && config_->texture(); }

    using ViewDefinition::getNew;
    platform::Ref<platform::DisplayObject> getNew() override;

private:
    platform::Ref<TextureConfig> config_;
};

/// One picture for each frame.
class SequenceDefinition final : public ViewDefinition {
public:
    void addFrame(platform::Ref<TextureConfig> config) { frames_.push_back(std::move(config)); }
    /// Counts from 1; null outside the list.
    platform::Ref<TextureConfig> getFrame(int index) const;
    const std::vector<platform::Ref<TextureConfig>>& getFrames() const { return frames_; }

    using ViewDefinition::getNew;
    platform::Ref<platform::DisplayObject> getNew() override;

private:
    std::vector<platform::Ref<TextureConfig>> frames_;
};

/// A panel that grows without its corners and edges growing thicker.
class NineSliceDefinition final : public ViewDefinition {
public:
    /// `slice` is one of "topLeft", "topRight", "botRight", "botLeft", "top", "right", "bottom", "left",
    /// "fill".
    void setConfig(const platform::Ref<TextureConfig>& config, std::string_view slice);
    void setEdges(double leftWidth, double topHeight, double rightWidth, double bottomHeight);
    /// The item's top-left corner relative to its registration point.
    void setScaleOffsets(double offsetX, double offsetY) { shape_.offset = {offsetX, offsetY}; }
    /// The part that stretches, relative to the item's top-left corner.
    void setScale9Grid(const platform::Rect& grid) { shape_.grid = grid; }

    struct Shape {
        double left = 0, top = 0, right = 0, bottom = 0;
        platform::Point offset;
        platform::Rect grid;
        std::array<platform::Ref<TextureConfig>, sliceCount> parts;
    };
    const Shape& shape() const { return shape_; }

    using ViewDefinition::getNew;
    platform::Ref<platform::DisplayObject> getNew() override;

private:
    Shape shape_;
};

/// Reads a particle effect. What is missing or no number counts as 0 and is logged; an unknown blend factor
/// is an error.
platform::ParticleSettings readParticleSettings(const platform::XmlElement& config);

/// A particle effect.
class ParticleDefinition final : public ViewDefinition {
public:
    ParticleDefinition(std::shared_ptr<const platform::XmlElement> config,
                       platform::Ref<TextureConfig> texture);
    const platform::ParticleSettings& settings() const { return settings_; }
    const platform::Ref<TextureConfig>& config() const { return config_; }

    using ViewDefinition::getNew;
    platform::Ref<platform::DisplayObject> getNew() override;

private:
    platform::ParticleSettings settings_;
    platform::Ref<TextureConfig> config_;
};

/// A text of a composition.
class TextFieldDefinition final : public ViewDefinition {
public:
    /// Reads a text exemplar of a composition file.
    void setConfig(const platform::Value& exemplar);
    const std::string& fontName() const { return format_.font; }

    using ViewDefinition::getNew;
    platform::Ref<platform::DisplayObject> getNew() override;

private:
    std::string text_;
    std::string textURN_;
    double width_ = 0;
    double height_ = 0;
    bool border_ = false;
    platform::TextFormat format_;
};

}  // namespace tarvex
