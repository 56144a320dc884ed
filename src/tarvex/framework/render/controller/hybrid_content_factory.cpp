/*
 * Turns a pre-rasterised file into one sheet texture for its group, or for the whole union the
 * group belongs to. Reading starts at once in build, but the work needs both the file and the turn
 * that HybridTurns hands out; whichever comes second calls fill. From there onFilled either parks
 * the factory until its union is ready or goes on through loadSheet and onSheet to finish, which
 * passes the turn and answers the members. The member that completes a union makes the sheet for
 * the parked ones too. A path that ends or pauses the work must pass the turn, or the queue stands
 * still.
 */
#include "tarvex/framework/render/controller/hybrid_content_factory.h"

#include <algorithm>
#include <utility>

#include "platform/core/errors.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/render/atlas/sheet.h"
#include "tarvex/framework/render/content_links.h"
#include "tarvex/framework/render/conversion/textures_building_proxy.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Facade;
using platform::Ref;

namespace {

TexturesProxy& textures() { return *Facade::instance().model.get<TexturesProxy>(); }
HybridTurns& turns() { return *Facade::instance().model.get<HybridTurns>(); }

}  // namespace

void HybridContentFactory::build(const FactoryVO& request) {
    progress_ = request.progress;
    // The handle for reading hangs below this one; without this line the end of reading would end
    // the request before there is a sheet.
    progress_->setFinishWithChildren(false);
    const auto link = LinkageFormat::format(request.urn);
    groupName_ = link->libraryLink;
    fileLink_ = link->HBRLink;
    ContentGroup* const group =
        textures().getGroup(request.contentGroup.empty() ? groupName_ : request.contentGroup);
    if (group && group->givenUp()) group->erase();  // whoever asks from now on waits for the new attempt
    if (group && group->active()) {
        answer(Ref<TexturesProxy>(&textures()));
    } else {
        Sample::requestContent(fileLink_, {this, &HybridContentFactory::onFile}, progress_->concat());
        // When nobody holds the turn, takeTurn runs inside this call. If the file is still being
        // read, it only sets hasTurn_, and onFile continues later.
        turns().ask(this);
    }
}

void HybridContentFactory::takeTurn() {
    hasTurn_ = true;
    if (!read_.empty()) fill();
}

void HybridContentFactory::onFile(const Result& result) {
    read_ = result.data();
    if (hasTurn_) fill();
}

void HybridContentFactory::fill() {
    // Taken out of read_, so that the body is worked on once; the local keeps it alive meanwhile.
    // A body of another type, such as the reason for a failure, leaves file_ null.
    const platform::Body read = std::exchange(read_, {});
    file_ = read.object<DataHBR>();
    if (file_) {
        auto& builder = *Facade::instance().model.get<TexturesBuildingProxy>();
        for (const std::string& name : file_->fillNames()) {
            // The conversions leave their configs in the group, and loadSheet walks those to find
            // the images to pack, so this loop has to come first.
            builder.startConversion(
                platform::make<RasterToTextureVO>(file_->getRaster(name), groupName_, name));
        }
        onFilled(false);
        return;
    }
    const std::string message = "Не возможно загрузить HBR файл \"" + fileLink_ + "\"";
    ContentGroup& group = textures().retrieveGroup(groupName_);
    // In a union this request ends here with the failure, and the later answer from finish no
    // longer touches it. The group is still marked as filled, so that the union does not wait for
    // a file that will not come.
    if (group.contentUnion()) {
        // The other members go on without it.
        answer(read);
        onFilled(true);
    } else {
        members_ = {this};
        giveUp(message);
        return;
    }
    platform::guarded(groupName_, [&] { throw platform::ThrowError(message); });
}

void HybridContentFactory::onFilled(bool missing) {
    // onSheet comes here a second time when the group joined a union during decoding, and members_
    // then still holds this factory alone.
    members_.clear();
    ContentGroup& group = textures().retrieveGroup(groupName_);
    group.fillComplete(missing);
    ContentUnion* const contentUnion = group.contentUnion();
    union_ = contentUnion;
    if (contentUnion) {
        turns().park(this, *contentUnion);
        // In a union of three, the first two stop here, parked and without the turn. The third
        // finds the groups ready and takes all three, itself included, since it was parked just
        // above. A union that is active already holds nobody back.
        if (!contentUnion->isGroupsReady() && !contentUnion->active()) {
            textures().send(RenderNotifications::GROUP_FILLED, Ref<ContentGroup>(&group));
            turns().pass(*this);
            return;
        }
        members_ = turns().takeParked(*contentUnion);
    } else {
        members_ = {this};
    }
    loadSheet();
}

// Packs one rectangle for each distinct image and starts the decoding. If "a" and "b" come from
// one file and have the same twin, "a" gets the rectangle, "b" goes into sharing, and after
// packing "b" receives a copy of the place of "a".
void HybridContentFactory::loadSheet() {
    std::map<std::string, SheetLoader::Entry> pictures;
    std::map<std::pair<const HbrContent*, std::size_t>, std::string> drawn;  // by the name that has the place
    std::map<std::string, std::string> sharing;  // name → the name that has the place
    RectanglePacker packer(maxSheetEdge, maxSheetEdge);
    for (const auto& member : members_) {
        if (!member->file_) continue;
        const auto& content = member->file_->content();
        for (const auto& [name, config] : textures().retrieveGroup(member->groupName_).configs()) {
            const auto image = static_cast<std::size_t>(config->biBytesQueueID);
            // The index may be negative or past the end of the file's images; such a texture gets
            // no place on the sheet.
            if (config->biBytesQueueID < 0 || image >= content->images.size()) continue;
            // Where two files bring a texture of the same name, the first one is used.
            if (!pictures.try_emplace(name, SheetLoader::Entry{content, image, {}}).second) continue;
            const auto [place, isNew] = drawn.try_emplace({content.get(), content->images[image].twin}, name);
            if (!isNew) {
                sharing[name] = place->second;
                continue;
            }
            // The margin counts on both sides, and an empty picture still takes one pixel: a width
            // of 0 becomes 1 + 2 * sheetMargin.
            const auto edge = [](int size) { return std::max(size, 1) + 2 * sheetMargin; };
            packer.insertRectangle(edge(content->images[image].width), edge(content->images[image].height),
                                   name);
        }
    }
    packer.optimalPack(minSheetEdge, minSheetEdge);
    if (!packer.allPlaced()) {
        giveUp(union_ ? "Объединение \"" + union_->name() + "\" не помещается в один атлас!"
                      : "Группа \"" + groupName_ + "\" не помещается в один атлас!");
        return;
    }
    places_ = packer.places();
    std::vector<SheetLoader::Entry> entries;
    for (const auto& [name, place] : places_) {
        entries.push_back(pictures.at(name));
        entries.back().place = place;
    }
    // Added only after the entries are built, or a shared image would be decoded once for each
    // name.
    for (const auto& [name, other] : sharing) places_[name] = places_.at(other);
    loader_ = platform::make<SheetLoader>();
    loader_->load(packer.packedWidth(), packer.packedHeight(), std::move(entries),
                  {this, &HybridContentFactory::onSheet});
}

void HybridContentFactory::onSheet(Ref<platform::Texture>& sheet) {
    loader_.reset();
    ContentGroup& group = textures().retrieveGroup(groupName_);
    if (group.contentUnion() != union_.get()) {  // it has joined a union meanwhile
        // The sheet just made is dropped, as it holds this group's pictures alone. The factory is
        // parked like other members and its pictures go into the union's sheet.
        onFilled(false);
        return;
    }
    ContentGroup& target = union_ ? *union_ : group;
    target.uploadTexturesFast(sheet, places_);
    textures().send(RenderNotifications::GROUP_FILLED, Ref<ContentGroup>(&group));
    if (Debug::ENABLE) {
        log::infoch("gpu", "Группа \"", groupName_, "\" загружена с HBR и активирована.");
    }
    finish(Ref<TexturesProxy>(&textures()));
}

void HybridContentFactory::finish(const platform::Body& data) {
    // Keeps the factory alive after members_ and current_ have let go of it. Emptying members_
    // also breaks the circle of a factory that holds itself.
    const Ref<HybridContentFactory> self = this;
    const auto members = std::exchange(members_, {});
    turns().pass(*this);
    for (const auto& member : members) {
        member->file_.reset();
        member->answer(data);
    }
}

void HybridContentFactory::giveUp(const std::string& message) {
    // Looked up and held before finish, whose answers run the code of others. The members get the
    // message first, and then the target itself is given up.
    const Ref<ContentGroup> target = union_ ? union_.get() : &textures().retrieveGroup(groupName_);
    finish(message);
    target->giveUp();
    platform::guarded(groupName_, [&] { throw platform::ThrowError(message); });
}

void HybridContentFactory::abandon() {
    if (loader_) loader_->dispose();
    file_.reset();
    // A handle that is back in the pool has ended already and must not be failed again.
    if (!progress_->inPool()) progress_->fail("The union of \"" + groupName_ + "\" was cleared.");
}

void HybridContentFactory::longTimeReason() const {
    log::warning("The file \"" + fileLink_ + "\" " +
                 (!file_    ? "is not read yet."
                  : loader_ ? "is being decoded."
                            : "waits for the rest of its union."));
}

void HybridTurns::ask(const Ref<HybridContentFactory>& factory) {
    if (current_) {
        waiting_.push_back(factory);
        return;
    }
    // Set before takeTurn, which can run right through to pass in the same call; pass ignores a
    // factory that is not current_.
    current_ = factory;
    factory->takeTurn();
}

void HybridTurns::pass(const HybridContentFactory& factory) {
    if (current_ != &factory) return;
    // Emptied before ask, which would otherwise put the next factory back into the queue. The
    // caller has to hold its factory elsewhere, as this may be the last reference.
    current_.reset();
    if (waiting_.empty()) return;
    const Ref<HybridContentFactory> next = waiting_.front();
    waiting_.pop_front();
    ask(next);
}

void HybridTurns::park(const Ref<HybridContentFactory>& factory, const ContentUnion& contentUnion) {
    parked_[contentUnion.name()].push_back(factory);
}

std::vector<Ref<HybridContentFactory>> HybridTurns::takeParked(const ContentUnion& contentUnion) {
    // Extracting removes the entry as well, so no factory is taken twice; a union with nobody
    // parked gives an empty list.
    const auto parked = parked_.extract(contentUnion.name());
    return parked.empty() ? std::vector<Ref<HybridContentFactory>>() : parked.mapped();
}

void HybridTurns::dispose() {
    Proxy::dispose();
    if (current_) current_->members_.clear();  // it is one of them itself until its sheet is there
}

void HybridTurns::unionCleared(const ContentUnion& contentUnion) {
    // Gathers the parked factories and those the current one works for. The turn is passed before
    // the handles fail, so that code called by a failing handle finds the lists already settled.
    auto abandoned = takeParked(contentUnion);
    const Ref<HybridContentFactory> current = current_;
    if (current && current->union_ == &contentUnion) {
        const auto members = std::exchange(current->members_, {});
        abandoned.insert(abandoned.end(), members.begin(), members.end());
        pass(*current);
    }
    for (const auto& factory : abandoned) factory->abandon();
}

}  // namespace tarvex
