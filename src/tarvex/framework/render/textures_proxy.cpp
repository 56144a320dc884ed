/*
 * Keeps the textures and definitions of the pipeline in named groups, in unions of groups, and in
 * a separate store for pictures asked for without a group. Groups come into being when first
 * mentioned, and each mention offers them to the registered unions, so groups and unions may be
 * announced in either order. Activation listeners report a group or union when it becomes active
 * and have drawn copies refreshed. Erasing follows the same division: a group in a union goes only
 * with the others, and a lost context clears everything and yields a list of what to load again.
 */
#include "tarvex/framework/render/textures_proxy.h"

#include "tarvex/framework/render/content_links.h"
#include "tarvex/framework/render/controller/hybrid_content_factory.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/stage_render_mediator.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/string_utility.h"

namespace tarvex {

using platform::make;
using platform::Ref;
using platform::ThrowError;

void TexturesProxy::onRegister() { retrieveGroup(std::string(ContentGroup::COMMON_GROUP)); }

Ref<TextureConfig> TexturesProxy::addBitmap(const Picture& image, const std::string& bitmapKey,
                                            const std::string& groupName,
                                            std::optional<platform::Rect> bounds) {
    if (groupName.empty()) return separate_.addBitmap(image, bitmapKey, bounds);
    return retrieveGroup(groupName).addImage(image, bitmapKey, bounds);
}

Ref<TextureConfig> TexturesProxy::addKeptBitmap(const Picture& image, const std::string& bitmapKey) {
    // The image itself is retained under its key, and a second call replaces it.
    // eraseAllContentGroups uploads it again from here instead of listing it for loading.
    kept_.insert_or_assign(bitmapKey, image);
    return addBitmap(image, bitmapKey);
}

ContentGroup& TexturesProxy::retrieveGroup(const std::string& groupName) {
    Ref<ContentGroup>& group = groups_[groupName];
    if (!group) {
        group = make<ContentGroup>(groupName);
        // Attached only at creation, so mentioning the group again adds no second listener.
        group->waitForActive(Progress::get({this, &TexturesProxy::onFirstActivation}));
    }
    // Runs for known groups too, so tryAddGroup has to cope with a group that does not belong or
    // has been offered before.
    for (const auto& [name, contentUnion] : unions_) contentUnion->tryAddGroup(*group);
    return *group;
}

void TexturesProxy::onFirstActivation(const Result& result) {
    send(RenderNotifications::GROUP_UPDATED, result.data());
    // A group in a union leaves the refresh to the union's own listener, set in registerUnion.
    if (!result.data().object<ContentGroup>()->contentUnion()) refreshTextures();
}

ContentGroup* TexturesProxy::getGroup(std::string_view groupName) const {
    const auto found = groups_.find(groupName);
    return found == groups_.end() ? nullptr : found->second.get();
}

std::vector<Ref<ContentGroup>> TexturesProxy::getGroups() const {
    std::vector<Ref<ContentGroup>> groups;
    for (const auto& [name, group] : groups_) groups.push_back(group);
    return groups;
}

std::vector<Ref<ContentUnion>> TexturesProxy::getUnions() const {
    std::vector<Ref<ContentUnion>> unions;
    for (const auto& [name, contentUnion] : unions_) unions.push_back(contentUnion);
    return unions;
}

ContentUnion& TexturesProxy::registerUnion(const std::string& name, const std::vector<std::string>& groups) {
    if (isUnionExists(name)) throw ThrowError("Union already exists.");
    std::vector<std::string> members;
    // A group belongs to one union at most. If union "a" holds g1, registering "b" with g1 and g2
    // logs an error for g1 and makes "b" from g2 alone.
    for (const std::string& group : groups) {
        const ContentUnion* const other = getUnionFor(group);
        if (!other) {
            members.push_back(group);
            continue;
        }
        log::error(
            StringUtility::format("Нельзя зарегистрировать группу \"{0}\" в объединении \"{1}\". Группа уже "
                                  "зарегестрирована в объединении \"{2}\".",
                                  group, name, other->name()));
    }
    const auto made = make<ContentUnion>(name, members);
    // Takes in the groups that exist already; later ones are offered by retrieveGroup, once the
    // union is in unions_.
    for (const auto& [groupName, group] : groups_) made->tryAddGroup(*group);
    unions_[name] = made;
    // Attached before the upload below, so the listener is in place if that makes the union active
    // at once.
    made->waitForActive(Progress::get({this, [this, name] {
                                           send(RenderNotifications::UNION_COMPLETE, name);
                                           refreshTextures();
                                       }}));
    // Where all is there already, nobody else would upload it.
    if (checkGroupsActivation(members)) made->uploadTextures();
    return *made;
}

ContentUnion* TexturesProxy::getUnion(std::string_view name) const {
    const auto found = unions_.find(name);
    return found == unions_.end() ? nullptr : found->second.get();
}

ContentUnion* TexturesProxy::getUnionFor(std::string_view groupName) const {
    for (const auto& [name, contentUnion] : unions_) {
        // The first match is enough, because registerUnion admits no group that another union
        // holds.
        if (contentUnion->hasGroup(groupName)) return contentUnion.get();
    }
    return nullptr;
}

void TexturesProxy::addUnionActiveListener(std::string_view unionName, const Ref<Progress>& progress) {
    // An unknown name leaves the progress untouched. HBRVars passes the name of a union it has
    // just looked up.
    if (ContentUnion* found = getUnion(unionName)) found->waitForActive(progress);
}

void TexturesProxy::addGroupLoadingProgress(const std::string& groupName, const Ref<Progress>& progress) {
    // Creates the group if need be, so one can listen before the library is first asked for.
    retrieveGroup(groupName).addLoadingProgress(progress);
}

void TexturesProxy::waitForGroupActive(const std::string& groupName, const Ref<Progress>& progress) {
    retrieveGroup(groupName).waitForActive(progress);
}

bool TexturesProxy::checkGroupsActivation(const std::vector<std::string>& names) const {
    // Stops at the first group that is missing or inactive; an empty list passes. The message
    // counts from one: for "a" and an empty name, with "a" active, it names argument 2.
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (names[i].empty()) {
            throw ThrowError("Не правельно задано имя группы в " + std::to_string(i + 1) + " аргументе!");
        }
        const ContentGroup* group = getGroup(names[i]);
        if (!group || !group->active()) return false;
    }
    return true;
}

void TexturesProxy::eraseGroup(std::string_view groupName) {
    // Holds a reference of its own for as long as the erasing lasts. The group stays in groups_
    // afterwards, so later lookups find the same object.
    const Ref<ContentGroup> group = getGroup(groupName);
    if (!group || !group->active()) return;
    if (group->contentUnion()) {
        log::warningch(
            "gpu", "Попытка удалить из GPU группу \"", group->name(),
            "\" что добавленна в объединении. Так низя) Можно только все объединение групп целиком");
        return;
    }
    group->erase();
    refreshTextures();
}

void TexturesProxy::destroyUnion(std::string_view unionName) {
    auto found = unions_.find(unionName);
    if (found == unions_.end()) return;
    // Keeps the union alive past its removal from the map. It is removed first so that nothing
    // called from here on can find it by name, while HybridTurns still gets the whole object
    // before it is disposed of.
    const Ref<ContentUnion> contentUnion = found->second;
    unions_.erase(found);
    if (auto* turns = model().get<HybridTurns>()) turns->unionCleared(*contentUnion);
    contentUnion->dispose();
    refreshTextures();
}

std::vector<TexturesProxy::Source> TexturesProxy::eraseAllContentGroups() {
    std::vector<Source> sources;
    // Walks a copy of the list, so the map may change while groups are erased.
    for (const auto& group : getGroups()) {
        if (!group->active()) continue;
        // A library comes back as one file, while other groups are listed picture by picture. An
        // active library with 40 pictures gives one source; a plain group with two pictures gives
        // two, each with the group's name.
        if (LinkageFormat::isLibrary(group->name())) {
            sources.push_back({group->name(), {}});
        } else {
            for (const auto& [name, config] : group->configs()) sources.push_back({name, group->name()});
        }
        // Unlike eraseGroup, this takes groups in unions as well, since the unions are erased
        // right after. Their registration remains, so returning groups find them again.
        group->erase();
    }
    for (const auto& contentUnion : getUnions()) contentUnion->erase();
    // A copy, because the loop erases from the store it describes.
    const TextureConfigs separate = separate_.configs();
    for (const auto& [name, config] : separate) {
        // A picture without a texture was not on the GPU, so it is not requested again.
        if (!config->texture() || kept_.contains(name)) continue;
        sources.push_back({name, {}});
        separate_.erase(name);
    }
    // Kept pictures return at once from memory, before the caller has loaded anything.
    for (const auto& [name, image] : kept_) addBitmap(image, name);
    return sources;
}

void TexturesProxy::addDefinition(const Ref<ViewDefinition>& definition, const std::string& objectName,
                                  const std::string& groupName) {
    if (groupName.empty()) {
        separate_.addDefinition(definition, objectName);
    } else {
        retrieveGroup(groupName).addDefinition(definition, objectName);
    }
}

Ref<ViewDefinition> TexturesProxy::getDefinition(std::string_view objectName,
                                                 std::string_view groupName) const {
    if (groupName.empty()) return separate_.getDefinition(objectName);
    // Looks without creating: a question about an unknown group must not leave an empty one
    // behind.
    const ContentGroup* group = getGroup(groupName);
    return group ? group->getDefinition(objectName) : nullptr;
}

bool TexturesProxy::isUsable(std::string_view objectName, std::string_view groupName) const {
    // This test comes first because the group is used below without a null check.
    if (!hasDefinition(objectName, groupName)) return false;
    // A group is active again with the first of its pictures that comes back.
    const TextureConfigs& configs = groupName.empty() ? separate_.configs() : getGroup(groupName)->configs();
    const auto config = configs.find(objectName);
    return config != configs.end() && config->second->texture();
}

void TexturesProxy::addDefinitionProgress(const Ref<Progress>& progress, const std::string& itemName,
                                          const std::string& groupName) {
    if (groupName.empty()) {
        separate_.addDefinitionReadyListener(itemName, progress);
    } else {
        // A named group does not wait: it answers with what is there now, which may be null. Only
        // the separate store above listens for a definition still to come.
        progress->finishProcess(getDefinition(itemName, groupName));
    }
}

void TexturesProxy::refreshTextures() const {
    const auto* stage = view().get<StageRenderMediator>();
    // Before the root exists there is nothing to send the event through, and the call does
    // nothing.
    if (stage && stage->root()) stage->root()->dispatch(RenderEvents::REFRESH_TEXTURES);
}

}  // namespace tarvex
