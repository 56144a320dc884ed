#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/facade/facade.h"
#include "tarvex/framework/render/atlas/content_group.h"

namespace tarvex {

/// Everything that the game has on the GPU: groups of textures, unions of groups, and separate textures; and
/// the blueprints of their items. Where a group name may be left out, the separate textures are meant.
class TexturesProxy final : public platform::Proxy {
public:
    void onRegister() override;

    /// The texture's handle, the same one each time. The group is made when there is none.
    platform::Ref<TextureConfig> addBitmap(const Picture& image, const std::string& bitmapKey,
                                           const std::string& groupName = {},
                                           std::optional<platform::Rect> bounds = {});

    /// A separate texture that no file holds. Its picture is kept, for when the GPU loses everything.
    platform::Ref<TextureConfig> addKeptBitmap(const Picture& image, const std::string& bitmapKey);

    ContentGroup& retrieveGroup(const std::string& groupName);
    bool hasGroup(std::string_view groupName) const { return getGroup(groupName) != nullptr; }
    /// Null when there is none.
    ContentGroup* getGroup(std::string_view groupName) const;
    std::vector<platform::Ref<ContentGroup>> getGroups() const;
    std::vector<platform::Ref<ContentUnion>> getUnions() const;

    /// Declares that these groups share their atlases. Loads nothing. A taken name is an error. A group that
    /// another union has stays there, and this one does without it.
    ContentUnion& registerUnion(const std::string& name, const std::vector<std::string>& groups);
    bool isUnionExists(std::string_view name) const { return getUnion(name) != nullptr; }
    ContentUnion* getUnion(std::string_view name) const;
    /// The union that lists the group, or null.
    ContentUnion* getUnionFor(std::string_view groupName) const;

    // These end a handle when the group or union is active, at once when it is. They load nothing.
    void addUnionActiveListener(std::string_view unionName, const platform::Ref<Progress>& progress);
    void addGroupLoadingProgress(const std::string& groupName, const platform::Ref<Progress>& progress);
    void waitForGroupActive(const std::string& groupName, const platform::Ref<Progress>& progress);
    /// Whether all of them exist and are active. An empty name is an error.
    bool checkGroupsActivation(const std::vector<std::string>& names) const;

    /// Takes a group off the GPU. A member of a union stays: unions go as a whole.
    void eraseGroup(std::string_view groupName);
    void destroyUnion(std::string_view unionName);

    /// A content link, and the group that its picture goes into (empty for separate textures).
    struct Source {
        std::string link;
        std::string group;
    };
    /// Takes everything off the GPU and tells from where it comes back. Kept bitmaps are back at once.
    std::vector<Source> eraseAllContentGroups();

    void addDefinition(const platform::Ref<ViewDefinition>& definition, const std::string& objectName,
                       const std::string& groupName = {});
    platform::Ref<ViewDefinition> getDefinition(std::string_view objectName,
                                                std::string_view groupName = {}) const;
    bool hasDefinition(std::string_view objectName, std::string_view groupName = {}) const {
        return getDefinition(objectName, groupName) != nullptr;
    }
    /// Whether views of the blueprint have a picture to show.
    bool isUsable(std::string_view objectName, std::string_view groupName = {}) const;
    /// Ends with the blueprint as soon as there is one among the separate textures.
    void addDefinitionProgress(const platform::Ref<Progress>& progress, const std::string& itemName,
                               const std::string& groupName = {});

private:
    void onFirstActivation(const Result& result);
    void refreshTextures() const;

    std::map<std::string, platform::Ref<ContentGroup>, std::less<>> groups_;
    std::map<std::string, platform::Ref<ContentUnion>, std::less<>> unions_;
    SeparateTextures separate_;
    std::map<std::string, Picture> kept_;
};

}  // namespace tarvex
