/*
 * Gathers pictures under stable handles, packs them into atlases and tells those who wait when the
 * textures can be used. addImage() queues a picture, an upload moves the queue into atlases and
 * relays them to the handles, and activate() then answers the waiting progresses. In a union, the
 * members pass their pictures and handles to it, report through fillComplete() and are activated
 * together by its upload. Erasing empties the handles but keeps them, so the same cycle can run
 * again. SeparateTextures does without the queue and gives a picture its texture at once.
 */
#include "tarvex/framework/render/atlas/content_group.h"

#include <algorithm>
#include <utility>

#include "platform/core/errors.h"
#include "tarvex/framework/common/callers.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/render/content_links.h"
#include "tarvex/framework/render/hbr_vars.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::make;
using platform::Rect;
using platform::Ref;
using platform::Texture;
using platform::ThrowError;

namespace {

// A missing name gives a default value, which is a null reference for the maps here.
template <class Map>
typename Map::mapped_type findIn(const Map& map, std::string_view name) {
    const auto found = map.find(name);
    return found == map.end() ? typename Map::mapped_type() : found->second;
}

}  // namespace

ContentGroup::ContentGroup(std::string name) : name_(std::move(name)) {}

int ContentGroup::usersCount() const {
    int count = 0;
    for (const auto& [name, config] : textures_) count += config->usersCount();
    return count;
}

DynamicAtlas* ContentGroup::getAtlas(int id) const {
    return id >= 0 && id < atlasesCount() ? atlases_[static_cast<std::size_t>(id)].get() : nullptr;
}

Ref<Texture> ContentGroup::getAtlasTexture(int id) const {
    const DynamicAtlas* atlas = getAtlas(id);
    return atlas ? atlas->getTexture(DynamicAtlas::ATLAS_TEXTURE) : nullptr;
}

// The handle is made once per name and updated afterwards, so views that hold it see the next
// picture too. An empty picture is replaced by a shared bitmap of one pixel, with the bounds cut
// to 1 by 1, so the name still gets a place.
Ref<TextureConfig> ContentGroup::addImage(Picture image, const std::string& name,
                                          std::optional<Rect> bounds) {
    if (image.empty()) {
        static const auto nothing = std::make_shared<const platform::Bitmap>(1, 1);
        image.bitmap = nothing;
        if (bounds) bounds->width = bounds->height = 1;
    }
    Ref<TextureConfig> config = findIn(textures_, name);
    if (!config) {
        config = make<TextureConfig>(bounds);
        config->biName = name;
        config->biGroup = this;
        textures_.emplace(name, config);
        ++texturesCount_;
    }
    // In a union the handle is handed over even when the picture is not: claim() may turn the
    // picture down because another member gave one of that name.
    config->biBytesQueueID = image.bytesQueueID;
    if (bounds) config->copyBoundsFrom(*bounds);

    Reg reg{name, std::move(image), bounds};
    if (union_) {
        union_->addConfig(name, config);
        if (union_->claim(name, *this)) union_->registerImage(std::move(reg));
    } else {
        registerImage(std::move(reg));
    }
    return config;
}

// The last picture of a name wins. Registering one name twice before an upload leaves a single
// entry, in its old place in the queue.
void ContentGroup::registerImage(Reg reg) {
    const auto same =
        std::find_if(pending_.begin(), pending_.end(), [&](const Reg& old) { return old.name == reg.name; });
    if (same != pending_.end()) {
        *same = std::move(reg);
    } else {
        pending_.push_back(std::move(reg));
    }
}

// A missing group counts as filled as well, or one failed member would hold up its union for good.
// Outside a union this sets the flags and starts no upload.
void ContentGroup::fillComplete(bool missing) {
    filled_ = true;
    givenUp_ = missing;
    if (union_) union_->checkCompleteness();
}

// The pointer is borrowed from the group's map; null for an unknown name.
TextureConfig* ContentGroup::getConfig(std::string_view name) const { return findIn(textures_, name).get(); }

// The list is taken out before anyone is answered, so a listener may ask again without disturbing
// the loop; `active_` is set by then, and such a request is answered at once. The last to come is
// answered first.
void ContentGroup::activate() {
    filled_ = false;
    active_ = true;
    for (auto waiting = std::exchange(waiting_, {}); !waiting.empty(); waiting.pop_back())
        endHandle(waiting.back(), Ref<ContentGroup>(this));
}

void ContentGroup::uploadTextures() {
    if (union_) return;
    uploadPending();
    log::infoch("gpu", "Content group uploaded \"", name_, "\".");
    activate();
}

// Offers what is left to one new atlas after another. If ten pictures wait and the first atlas
// takes seven, the second is offered three. The loop ends when nothing is left or rebuildAtlas()
// fails; it relies on a successful rebuild placing at least one picture, or it would not end.
void ContentGroup::uploadPending() {
    uploadedFast_ = false;
    givenUp_ = false;
    std::vector<Reg> waiting = std::exchange(pending_, {});
    while (!waiting.empty()) {
        const auto atlas = make<DynamicAtlas>();
        for (const Reg& reg : waiting) atlas->addBitmap(reg);
        if (!atlas->rebuildAtlas()) break;
        atlases_.push_back(atlas);
        // Pictures that found no place stay for the next atlas.
        std::erase_if(waiting, [&](const Reg& reg) { return atlas->isPlaced(reg.name); });
        atlas->relayContentToGPU(textures_);
    }
    for (const Reg& reg : waiting) {
        log::warningch("gpu", "The picture \"", reg.name, "\" is too large for an atlas; it is left out.");
    }
}

void ContentGroup::uploadTexturesFast(Ref<Texture> sheet, const Places& places) {
    takeReadySheet(std::move(sheet), places);
    activate();
}

// The sheet becomes one atlas, whatever the number of pictures. They are added before the sheet
// and its places are set, and can be moved, since no second atlas will need them.
void ContentGroup::takeReadySheet(Ref<Texture> sheet, const Places& places) {
    uploadedFast_ = true;
    givenUp_ = false;
    const auto atlas = make<DynamicAtlas>();
    atlases_.push_back(atlas);
    for (Reg& reg : std::exchange(pending_, {})) atlas->addBitmap(std::move(reg));
    atlas->setReadyAtlas(std::move(sheet), places);
    atlas->relayContentToGPU(textures_);
}

// Pictures not yet uploaded are dropped, and the group still becomes active: those who wait go on
// and can ask givenUp().
void ContentGroup::giveUp() {
    pending_.clear();
    givenUp_ = true;
    activate();
}

// The handles are emptied before the atlases behind them are disposed. Pictures registered but not
// uploaded stay queued, and so do those who wait.
void ContentGroup::erase() {
    log::infoch("gpu", "Erase content group \"", name_, "\"");
    active_ = filled_ = givenUp_ = false;
    const TextureConfigs configs = textures_;
    for (const auto& [name, config] : configs) config->build();
    for (const auto& atlas : std::exchange(atlases_, {})) atlas->dispose();
}

void ContentGroup::waitForActive(const Ref<Progress>& progress) {
    if (active_) {
        progress->finishProcess(Ref<ContentGroup>(this));
    } else {
        waiting_.push_back(progress);
    }
}

// What waits is the result of concat(), not `progress` itself, so activate() does not end
// `progress` directly with the group.
void ContentGroup::addLoadingProgress(const Ref<Progress>& progress) {
    if (active_) {
        progress->finishProcess(Ref<ContentGroup>(this));
    } else {
        waiting_.push_back(progress->concat());
    }
}

// A later blueprint of a taken name is ignored, and its `urn` is left untouched.
void ContentGroup::addDefinition(const Ref<ViewDefinition>& definition, const std::string& name) {
    if (definitions_.try_emplace(name, definition).second) definition->urn = name;
}

Ref<ViewDefinition> ContentGroup::getDefinition(std::string_view name) const {
    return findIn(definitions_, name);
}

std::vector<std::string> ContentGroup::getDefinitionsNames() const {
    std::vector<std::string> names;
    for (const auto& [name, definition] : definitions_) names.push_back(name);
    return names;
}

// Those who still wait are failed, as no activation will reach them. In a union, erase() is the
// union's own version.
void ContentGroup::dispose() {
    erase();
    pending_.clear();
    for (const auto& [name, definition] : std::exchange(definitions_, {})) definition->dispose();
    for (const auto& progress : std::exchange(waiting_, {}))
        progress->fail("The content \"" + name_ + "\" was cleared before it was there.");
    Object::dispose();
}

// Whatever was registered before joining moves over, and the group's own queue is left empty. A
// picture whose name another member has claimed is dropped here, but its handle goes along and
// will show the other one.
void ContentGroup::setUnion(ContentUnion& owner) {
    union_ = &owner;
    for (const auto& [name, config] : textures_) owner.addConfig(name, config);
    for (Reg& reg : std::exchange(pending_, {})) {
        if (owner.claim(reg.name, *this)) owner.registerImage(std::move(reg));
    }
}

// Its textures may lie in the union's atlases, so it cannot count as active once it leaves.
void ContentGroup::unsetUnion() {
    union_ = nullptr;
    active_ = false;
}

// The slots are made empty, and their names are the fixed list of members; tryAddGroup() fills
// them. A name given twice makes one slot.
ContentUnion::ContentUnion(std::string name, const std::vector<std::string>& groups)
    : ContentGroup(std::move(name)) {
    for (const std::string& group : groups) {
        if (HBRVars::ENABLE && !LinkageFormat::isLibrary(group)) {
            throw ThrowError(
                "При использовании гибридных файлов добускаются лишь объединения между группами!");
        }
        members_[group];
    }
}

// Members hold a plain pointer to the union, which would dangle if a group outlived it.
ContentUnion::~ContentUnion() {
    for (const auto& [name, group] : members_) {
        if (group && group->union_ == this) group->union_ = nullptr;
    }
}

std::vector<std::string> ContentUnion::groupNames() const {
    std::vector<std::string> names;
    for (const auto& [name, group] : members_) names.push_back(name);
    return names;
}

// Ignores a group that is not on the list, whose slot is taken, or that is in a union already.
void ContentUnion::tryAddGroup(ContentGroup& group) {
    const auto slot = members_.find(group.name());
    if (slot == members_.end() || slot->second || group.union_) return;
    group.setUnion(*this);
    slot->second = &group;
}

// One name may have several handles, but the same handle is not entered twice. If groups A and B
// both bring "star", the map holds two entries for it.
void ContentUnion::addConfig(const std::string& name, const Ref<TextureConfig>& config) {
    const auto [first, last] = textures_.equal_range(name);
    const auto isSame = [&](const TextureConfigs::value_type& entry) { return entry.second == config; };
    if (std::none_of(first, last, isSame)) textures_.emplace(name, config);
}

// Two members may bring the same texture. The picture of the first is used, and both handles show it.
bool ContentUnion::claim(const std::string& name, const ContentGroup& group) {
    // try_emplace() keeps the first claim: if A claimed "star", B gets false, while A may register
    // it again and gets true.
    const std::string& source = fillChecker_.try_emplace(name, group.name()).first->second;
    if (source == group.name()) return true;
    if (Debug::ENABLE) {
        log::warningch("gpu", "Дублируется контент \"", name, "\" из разных источников: \"", source,
                       "\" и \"", group.name(), "\". В работу взят контент из группы \"", source, "\"");
    }
    return false;
}

// A member that was on the GPU before it joined keeps its own atlas and is as good as filled.
void ContentUnion::checkCompleteness() {
    // Once the union is active the flag stays as it is. Before that, a single slot without a group
    // is enough to make it false. Nothing is uploaded here; the result is read through
    // isGroupsReady().
    if (active()) return;
    groupsReady_ = std::all_of(members_.begin(), members_.end(), [](const auto& member) {
        return member.second && (member.second->isFilled() || member.second->active());
    });
}

void ContentUnion::uploadTextures() {
    uploadPending();
    activateMembers();
}

void ContentUnion::uploadTexturesFast(Ref<Texture> sheet, const Places& places) {
    takeReadySheet(std::move(sheet), places);
    activateMembers();
}

// Whoever waits for a member may clear the union as soon as it is told.
void ContentUnion::activateMembers() {
    // Keeps the union alive while listeners run, even if they drop the last other reference to it.
    const Ref<ContentUnion> self = this;
    // The claims hold for one filling; at the next one another member may be the first to give a
    // name.
    fillChecker_.clear();
    log::infoch("gpu", "Union uploaded \"", name(), "\".");
    const auto members = members_;
    for (const auto& [name, group] : members) {
        // An earlier listener may have disposed the union, and then the remaining members have
        // left it and must not be activated.
        if (group && group->union_ == this) group->activate();
    }
    if (alive()) activate();
}

// Goes the same way as activateMembers(), with the same guards, but members and union drop their
// queued pictures and are marked as given up.
void ContentUnion::giveUp() {
    const Ref<ContentUnion> self = this;
    fillChecker_.clear();
    const auto members = members_;
    for (const auto& [name, group] : members) {
        if (group && group->union_ == this) group->giveUp();
    }
    if (alive()) ContentGroup::giveUp();
}

void ContentUnion::erase() {
    groupsReady_ = false;
    ContentGroup::erase();
}

// The slots are emptied first, so the union no longer holds its members while they leave. They are
// erased, not disposed, and can be filled again on their own or join another union.
void ContentUnion::dispose() {
    const auto members = members_;
    for (auto& [name, group] : members_) group.reset();
    for (const auto& [name, group] : members) {
        if (!group) continue;
        group->unsetUnion();
        group->erase();
    }
    ContentGroup::dispose();
}

// A known key keeps its handle: the former texture is disposed and the handle built anew around
// the next one. A picture without a bitmap leaves it without a texture.
Ref<TextureConfig> SeparateTextures::addBitmap(const Picture& image, const std::string& key,
                                               std::optional<Rect> bounds) {
    Ref<TextureConfig> config = findIn(textures_, key);
    if (!config) {
        config = make<TextureConfig>(bounds);
        config->biName = key;
        textures_.emplace(key, config);
    }
    if (const Ref<Texture> former = config->texture()) former->dispose();
    config->build(image.bitmap ? Texture::fromBitmap(*image.bitmap) : nullptr, nullptr, bounds);
    return config;
}

void SeparateTextures::addDefinition(const Ref<ViewDefinition>& definition, const std::string& name) {
    definition->urn = name;
    definitions_[name] = definition;
    // The blueprint is stored before this, and the list is taken out of the map, so a listener
    // that asks again is answered at once. As in activate(), the last to come is answered first.
    auto waiting = waiting_.extract(name);
    if (waiting.empty()) return;
    for (auto progress = waiting.mapped().rbegin(); progress != waiting.mapped().rend(); ++progress)
        endHandle(*progress, definition);
}

void SeparateTextures::addDefinitionReadyListener(const std::string& name, const Ref<Progress>& progress) {
    if (const Ref<ViewDefinition> definition = getDefinition(name)) {
        progress->finishProcess(definition);
    } else {
        waiting_[name].push_back(progress);
    }
}

Ref<ViewDefinition> SeparateTextures::getDefinition(std::string_view name) const {
    return findIn(definitions_, name);
}

void SeparateTextures::erase(std::string_view name) {
    const Ref<TextureConfig> config = findIn(textures_, name);
    if (!config) return;
    // Fetched before build() empties the handle, or there would be nothing left to dispose. The
    // handle itself stays in the map for the next addBitmap().
    const Ref<Texture> texture = config->texture();
    config->build();
    if (texture) texture->dispose();
}

}  // namespace tarvex
