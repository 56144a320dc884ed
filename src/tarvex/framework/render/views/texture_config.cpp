/*
 * Keeps the users of a texture handle in a chain that runs through the users themselves, and calls
 * them at each rebuild. A user may change its handle or start another build inside that call, so
 * running walks are known to the handle and follow() corrects them.
 */
#include "tarvex/framework/render/views/texture_config.h"

#include "platform/core/errors.h"
#include "tarvex/framework/render/atlas/content_group.h"

namespace tarvex {

using platform::Rect;
using platform::Ref;

TextureConfig::~TextureConfig() = default;

void TextureConfig::build(Ref<platform::Texture> texture, Ref<platform::TextureAtlas> atlas,
                          std::optional<Rect> bounds, double quality) {
    texture_ = std::move(texture);
    atlas_ = std::move(atlas);
    quality_ = quality > 0 ? quality : 1;
    if (texture_) {
        bounds_ = bounds.value_or(Rect{0, 0, texture_->width(), texture_->height()});
    } else {
        bounds_ = Rect{};
    }

    // Holds the handle in case a user lets go of the last reference during the walk.
    const Ref<TextureConfig> self = this;
    Walk walk{firstUser_, walk_};
    walk_ = &walk;
    while (TextureUser* user = walk.next) {
        // Read before the call, because the user may leave the chain in it.
        walk.next = user->next_;
        platform::guarded("a new texture", [&] { user->onTextureBuilt(); });
    }
    walk_ = walk.outer;
}

std::string TextureConfig::groupName() const {
    const ContentGroup* group = biGroup.get();
    return group ? group->name() : std::string();
}

void TextureUser::follow(Ref<TextureConfig> config) {
    if (config == config_) return;
    if (config_) {
        // Walks can be nested; one that was about to visit this user goes on to its successor.
        for (auto* walk = config_->walk_; walk; walk = walk->outer) {
            if (walk->next == this) walk->next = next_;
        }
        (previous_ ? previous_->next_ : config_->firstUser_) = next_;
        if (next_) next_->previous_ = previous_;
        --config_->usersCount_;
    }
    // May destroy the former handle, so the unlinking comes first.
    config_ = std::move(config);
    previous_ = next_ = nullptr;
    if (!config_) return;
    // In front, where a walk that is under way does not come by any more.
    next_ = config_->firstUser_;
    if (next_) next_->previous_ = this;
    config_->firstUser_ = this;
    ++config_->usersCount_;
}

}  // namespace tarvex
