/*
 * Reads a graphics library, has its items drawn as rasters, turns those into textures and uploads
 * the group. The path runs from build through onLibrary and registerRasters to finish, with link_
 * naming both the kept rasters and the texture group. Later requests enter further along: at
 * registerRasters when the rasters are kept, or at finish when the group is on the GPU. The
 * request's handle ends only through answer, so the steps in between hang child handles below it
 * that cannot end it.
 */
#include "tarvex/framework/render/controller/library_content_group_factory.h"

#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/common/raster/bitmaps_proxy.h"
#include "tarvex/framework/common/raster/rasterization_proxy.h"
#include "tarvex/framework/common/raster/vector_item.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/render/content_links.h"
#include "tarvex/framework/render/conversion/textures_building_proxy.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Facade;
using platform::make;
using platform::Ref;

namespace {

TexturesProxy& textures() { return *Facade::instance().model.get<TexturesProxy>(); }
BitmapsProxy& bitmaps() { return *Facade::instance().model.get<BitmapsProxy>(); }

}  // namespace

void LibraryContentGroupFactory::build(const FactoryVO& request) {
    progress_ = request.progress;
    progress_->setFinishWithChildren(false);
    const auto link = LinkageFormat::format(request.urn);
    // A urn that does not parse as a link serves as the library's name as it stands.
    link_ = link ? link->libraryLink : request.urn;

    ContentGroup* const group =
        textures().getGroup(request.contentGroup.empty() ? link_ : request.contentGroup);
    if (group && group->givenUp()) group->erase();  // whoever asks from now on waits for the new attempt
    // Inside a union, being active is not enough: the group must also be filled, or its own
    // pictures may be absent from the union's texture.
    if (group && group->active() && (!group->contentUnion() || group->isFilled())) {
        finish();
    } else if (bitmaps().getGroup(link_)) {
        registerRasters();
    } else {
        Sample::requestContent(link_, {this, &LibraryContentGroupFactory::onLibrary}, progress_->concat());
    }
}

void LibraryContentGroupFactory::onLibrary(const Result& result) {
    auto* const library = result.data().object<DataLibrary>();
    if (!library) {
        log::warning("Не удалось загрузить файл ", link_, ".");
        ContentGroup& group = textures().retrieveGroup(link_);
        answer(result.data());
        // Whoever waits for its items goes on without them.
        if (group.contentUnion()) {
            // Counted as filled though missing, so that the union can go on. If this was the last
            // group it waited for, nobody else would start the upload.
            group.fillComplete(true);
            if (group.contentUnion()->isGroupsReady()) group.contentUnion()->uploadTextures();
        } else {
            group.giveUp();
        }
        return;
    }
    // Registered even for a library without items, because registerRasters uses the group without
    // a null check.
    bitmaps().registerGroup(link_);
    const auto all = progress_->concat(Progress::get({this, &LibraryContentGroupFactory::registerRasters}));
    // Held open while items are added: with three items, the first could be drawn at once and end
    // the handle before the other two are attached.
    all->setFinishWithChildren(false);
    const auto names = library->getAllNames();
    for (const std::string& name : names) {
        Facade::instance().send(RenderNotifications::CREATE_RASTER,
                                make<CreateRasterVO>(library->getExemplar(name), all->concat(), name, link_));
    }
    if (names.empty()) {
        // Without children nothing else would end the handle, and registerRasters would not run.
        all->finishProcess();
    } else {
        all->setFinishWithChildren(true);
    }
}

void LibraryContentGroupFactory::registerRasters() {
    BitmapsGroup& rasters = *bitmaps().getGroup(link_);
    for (const std::string& name : rasters.getBitmapsKeysList()) {
        Facade::instance().send(RenderNotifications::RASTER_TO_TEXTURE,
                                make<RasterToTextureVO>(rasters.getRaster(name), link_, name));
    }

    ContentGroup& group = textures().retrieveGroup(link_);
    // A group that is active through its union but not yet filled comes in here too, as its
    // pictures have still to reach the union.
    if (!group.active() || (group.contentUnion() && !group.isFilled())) {
        group.fillComplete();
        ContentUnion* const contentUnion = group.contentUnion();
        if (contentUnion && contentUnion->isGroupsReady()) contentUnion->uploadTextures();
        Facade::instance().send(RenderNotifications::GROUP_FILLED, Ref<ContentGroup>(&group));
    }
    if (!group.active()) {
        group.uploadTextures();
        // The upload need not make the group active, for instance while its union waits for
        // others, so the state is read again before it is announced. The answer comes through
        // waitForActive in either case.
        if (group.active())
            Facade::instance().send(RenderNotifications::GROUP_READY, Ref<ContentGroup>(&group));
    }
    group.waitForActive(Progress::get({this, &LibraryContentGroupFactory::finish}));
}

void LibraryContentGroupFactory::finish() {
    if (Debug::ENABLE)
        log::infoch("gpu", "Группа \"", link_, "\" загружена с графической библиотеки и активирована.");
    answer(Ref<TexturesProxy>(&textures()));
}

void LibraryContentGroupFactory::longTimeReason() const {
    // onLibrary registers the raster group as soon as the library is read, so its presence tells
    // the two stages apart.
    log::warning("The library \"", link_, "\" ",
                 bitmaps().getGroup(link_) ? "is being drawn." : "is not read yet.");
}

}  // namespace tarvex
