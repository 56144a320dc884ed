#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "tarvex/framework/common/progress.h"
#include "tarvex/framework/render/atlas/dynamic_atlas.h"
#include "tarvex/framework/render/views/definitions.h"

namespace tarvex {

class ContentUnion;

/// A named set of textures that reach the GPU together: a graphics library (then its link is the name), or
/// pictures that a caller gathers under a name of its own. Erasing frees the GPU and keeps the texture
/// handles and the blueprints, so that the group can be filled again and every view shows its picture again.
class ContentGroup : public platform::Object {
public:
    static constexpr std::string_view COMMON_GROUP = "commonGroup";

    explicit ContentGroup(std::string name);

    const std::string& name() const { return name_; }
    /// Whoever waits for the group can go on: its textures are on the GPU, or it was given up.
    bool active() const { return active_; }
    /// Everything that belongs to it is registered; it waits for its upload.
    bool isFilled() const { return filled_; }
    /// Its content could not be had. It is empty, and the next request tries again.
    bool givenUp() const { return givenUp_; }
    /// Its textures came drawn already, on one sheet.
    bool isUploadedFast() const { return uploadedFast_; }
    /// The union that uploads this group, or null.
    ContentUnion* contentUnion() const { return union_; }

    /// How many views and fonts follow its textures.
    int usersCount() const;
    int texturesCount() const { return texturesCount_; }
    int atlasesCount() const { return static_cast<int>(atlases_.size()); }
    /// Null past the last.
    DynamicAtlas* getAtlas(int id = 0) const;
    platform::Ref<platform::Texture> getAtlasTexture(int id = 0) const;

    // Filling.
    /// Registers a picture for the next upload and returns the texture's handle, the same one each time.
    platform::Ref<TextureConfig> addImage(Picture image, const std::string& name,
                                          std::optional<platform::Rect> bounds = {});
    /// Everything is registered, or, when it is `missing`, will never come: a union then goes on without it.
    void fillComplete(bool missing = false);
    TextureConfig* getConfig(std::string_view name) const;
    const TextureConfigs& configs() const { return textures_; }

    // Uploads. A member of a union leaves them to the union.
    /// Packs what was registered since the last upload into new atlases.
    virtual void uploadTextures();
    /// For a sheet that was drawn and uploaded already.
    virtual void uploadTexturesFast(platform::Ref<platform::Texture> sheet, const Places& places);
    /// Releases whoever waits although there is nothing to show.
    virtual void giveUp();
    virtual void erase();

    /// `progress` ends with the group as soon as it is active, at once when it is.
    void waitForActive(const platform::Ref<Progress>& progress);
    /// The same without data, unless the group is active already.
    void addLoadingProgress(const platform::Ref<Progress>& progress);

    /// The first blueprint of a name stays.
    void addDefinition(const platform::Ref<ViewDefinition>& definition, const std::string& name);
    platform::Ref<ViewDefinition> getDefinition(std::string_view name) const;
    bool hasDefinition(std::string_view name) const { return getDefinition(name) != nullptr; }
    std::vector<std::string> getDefinitionsNames() const;

    void dispose() override;

protected:
    friend class ContentUnion;
    void activate();
    void uploadPending();
    void takeReadySheet(platform::Ref<platform::Texture> sheet, const Places& places);

    std::vector<Reg> pending_;
    TextureConfigs textures_;

private:
    void setUnion(ContentUnion& owner);
    void unsetUnion();
    void registerImage(Reg reg);

    const std::string name_;
    bool active_ = false;
    bool filled_ = false;
    bool givenUp_ = false;
    bool uploadedFast_ = false;
    int texturesCount_ = 0;
    ContentUnion* union_ = nullptr;  // the union writes it, and clears it at its end
    std::vector<platform::Ref<DynamicAtlas>> atlases_;
    std::map<std::string, platform::Ref<ViewDefinition>, std::less<>> definitions_;
    std::vector<platform::Ref<Progress>> waiting_;  // for the next activation
};

/// Several groups whose textures share their atlases. The members load one by one; when the last is filled,
/// the union uploads them all.
class ContentUnion final : public ContentGroup {
public:
    ContentUnion(std::string name, const std::vector<std::string>& groups);
    ~ContentUnion() override;

    bool hasGroup(std::string_view groupName) const { return members_.contains(groupName); }
    std::vector<std::string> groupNames() const;
    /// Takes the group when it is a member that has not joined yet.
    void tryAddGroup(ContentGroup& group);
    /// Every member is there and filled.
    bool isGroupsReady() const { return groupsReady_; }

    void uploadTextures() override;
    void uploadTexturesFast(platform::Ref<platform::Texture> sheet, const Places& places) override;
    void giveUp() override;
    void erase() override;
    /// The members leave, erased.
    void dispose() override;

private:
    friend class ContentGroup;
    void checkCompleteness();
    void addConfig(const std::string& name, const platform::Ref<TextureConfig>& config);
    /// Whether this member's picture of the name is the one that is used.
    bool claim(const std::string& name, const ContentGroup& group);
    void activateMembers();

    std::map<std::string, platform::Ref<ContentGroup>, std::less<>> members_;
    std::map<std::string, std::string> fillChecker_;  // texture name → the member that gave its picture
    bool groupsReady_ = false;
};

/// Pictures outside any atlas, one texture each: those that come and go one by one.
class SeparateTextures {
public:
    platform::Ref<TextureConfig> addBitmap(const Picture& image, const std::string& key,
                                           std::optional<platform::Rect> bounds = {});
    /// Replaces an earlier blueprint of the name and answers those who wait for it.
    void addDefinition(const platform::Ref<ViewDefinition>& definition, const std::string& name);
    void addDefinitionReadyListener(const std::string& name, const platform::Ref<Progress>& progress);
    platform::Ref<ViewDefinition> getDefinition(std::string_view name) const;
    const TextureConfigs& configs() const { return textures_; }
    /// Frees the texture; its views wait for the next one.
    void erase(std::string_view name);

private:
    TextureConfigs textures_;
    std::map<std::string, platform::Ref<ViewDefinition>, std::less<>> definitions_;
    std::map<std::string, std::vector<platform::Ref<Progress>>, std::less<>> waiting_;
};

}  // namespace tarvex
