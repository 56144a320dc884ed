#pragma once

#include <optional>
#include <string>

#include "platform/core/object.h"
#include "platform/scene/texture.h"

namespace tarvex {

class ContentGroup;
class TextureUser;

/// The handle of one texture. It stays the same while the texture behind it comes, goes and comes again, and
/// tells its users each time: so a view never asks for its picture twice.
class TextureConfig final : public platform::Object {
public:
    /// The bounds hold until the first texture comes.
    explicit TextureConfig(std::optional<platform::Rect> bounds = {}) : bounds_(bounds) {}
    ~TextureConfig() override;

    // Written by the group that owns the handle.
    std::string biName;
    platform::Weak<ContentGroup> biGroup;
    /// The picture's number in its pre-rasterised file.
    int biBytesQueueID = -1;

    /// Without arguments: the texture has gone. Without bounds they are the texture's size.
    void build(platform::Ref<platform::Texture> texture = {},
               platform::Ref<platform::TextureAtlas> atlas = {}, std::optional<platform::Rect> bounds = {},
               double quality = 1);

    /// How many views and glyphs follow the texture.
    int usersCount() const { return usersCount_; }

    const std::string& name() const { return biName; }
    /// Empty for a separate picture.
    std::string groupName() const;
    /// Null while it is not on the GPU.
    const platform::Ref<platform::Texture>& texture() const { return texture_; }
    const platform::Ref<platform::TextureAtlas>& atlas() const { return atlas_; }
    /// In points: the texture's top-left corner relative to the item's origin, and the size.
    const std::optional<platform::Rect>& getBounds() const { return bounds_; }
    void copyBoundsFrom(const platform::Rect& bounds) { bounds_ = bounds; }
    /// Pixels of the texture for one point.
    double quality() const { return quality_; }

private:
    friend class TextureUser;
    struct Walk {
        TextureUser* next;
        Walk* outer;
    };

    platform::Ref<platform::Texture> texture_;
    platform::Ref<platform::TextureAtlas> atlas_;
    std::optional<platform::Rect> bounds_;
    double quality_ = 1;
    int usersCount_ = 0;
    TextureUser* firstUser_ = nullptr;  // the users keep the chain true
    Walk* walk_ = nullptr;
};

/// What shows a texture derives from this: it hears of every rebuild of the handle that it follows, for as
/// long as it exists. Costs no memory and no search, since a clip changes its handle at every frame.
class TextureUser {
public:
    TextureUser(const TextureUser&) = delete;
    TextureUser& operator=(const TextureUser&) = delete;

    const platform::Ref<TextureConfig>& config() const { return config_; }

protected:
    TextureUser() = default;
    ~TextureUser() { follow(nullptr); }

    /// Leaves the former handle. Null: follows none.
    void follow(platform::Ref<TextureConfig> config);
    virtual void onTextureBuilt() = 0;

private:
    friend class TextureConfig;
    platform::Ref<TextureConfig> config_;
    TextureUser* next_ = nullptr;
    TextureUser* previous_ = nullptr;
};

}  // namespace tarvex
