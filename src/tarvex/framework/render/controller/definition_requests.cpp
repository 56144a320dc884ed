/*
 * Answers requests for views by their urn. CreateDefinitionCommand joins a request to one already
 * running for the same urn and group, or creates a factory for it; the automatic factory picks a
 * special one by the form of the link, by what is already in memory, or by the type of the loaded
 * content. The handle in `progress_` carries the answer back, and its end completes the command.
 * The remaining commands attach listeners, turn an image address into a texture and erase a group.
 */
#include "tarvex/framework/render/controller/definition_requests.h"

#include "platform/core/errors.h"
#include "tarvex/framework/common/active_processing_proxy.h"
#include "tarvex/framework/common/callers.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/common/raster/rasterization_proxy.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/render/compositions/compositions_proxy.h"
#include "tarvex/framework/render/content_links.h"
#include "tarvex/framework/render/controller/composition_factory.h"
#include "tarvex/framework/render/controller/hybrid_content_factory.h"
#include "tarvex/framework/render/controller/library_content_group_factory.h"
#include "tarvex/framework/render/controller/single_image_factory.h"
#include "tarvex/framework/render/conversion/textures_building_proxy.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/string_utility.h"

namespace tarvex {

using platform::classOf;
using platform::Facade;
using platform::Notification;
using platform::Ref;

namespace {

TexturesProxy& textures() { return *Facade::instance().model.get<TexturesProxy>(); }

}  // namespace

void BaseFactory::longTimeReason() const {
    log::warning("Не справился " + std::string(exactClass().name) +
                 ", но определение причины для него пока не реализовали");
}

// Ends the handle even when `data` is empty, so a requester learns that nothing was found.
void BaseFactory::answer(const platform::Body& data) const { endHandle(progress_, data); }

const platform::Class& Factory::AUTO() { return classOf<AutoDetectFactory>(); }
const platform::Class& Factory::SINGLE_IMAGE() { return classOf<SingleImageFactory>(); }
const platform::Class& Factory::COMPOSITION() { return classOf<CompositionFactory>(); }
const platform::Class& Factory::LIBRARY_CONTENT_GROUP() { return classOf<LibraryContentGroupFactory>(); }
const platform::Class& Factory::PARTICLE() { return classOf<ParticleFactory>(); }

// The order goes from cheap to costly: the form of the link, then textures and compositions at
// hand, then content in memory, and loading last.
void AutoDetectFactory::build(const FactoryVO& request) {
    request_ = request;
    progress_ = request.progress;
    if (const auto link = LinkageFormat::format(request.urn)) {
        // The item is tested first: "hbr/kits/inGame.hbr/gun" asks for one item,
        // "hbr/kits/inGame.hbr" for the pre-rasterised library, and "kits/inGame.kit" for the
        // plain one.
        const auto& factory = !link->itemLink.empty()  ? classOf<DefinitionRequestFactory>()
                              : !link->HBRLink.empty() ? classOf<HybridContentFactory>()
                                                       : classOf<LibraryContentGroupFactory>();
        hand(factory, request);
    } else if (textures().isUsable(request.urn, request.contentGroup)) {
        answer(textures().getDefinition(request.urn, request.contentGroup));
    } else if (Facade::instance().model.get<CompositionsProxy>()->hasDefinition(request.urn)) {
        // Even a finished blueprint goes through the factory, which waits until its groups are
        // active.
        hand(Factory::COMPOSITION(), request);
    } else if (const Ref<BaseData> cached =
                   Facade::instance().model.get<ContentProxy>()->getContent(request.urn);
               cached && cached->dataLoadingComplete()) {
        chooseByContent(cached);
    } else {
        Sample::requestContent(request.urn, {this, &AutoDetectFactory::onLoaded});
    }
}

void AutoDetectFactory::hand(const platform::Class& factory, FactoryVO request) {
    // The member keeps the factory at hand while it waits for callbacks, and longTimeReason() asks
    // it for the cause of a delay.
    chosen_ = platform::refCast<BaseFactory>(factory.create());
    chosen_->build(request);
}

void AutoDetectFactory::onLoaded(const Result& result) {
    if (auto* content = result.data().object<BaseData>()) {
        chooseByContent(content);
        return;
    }
    log::warning(StringUtility::format("Не удалось загрузить файл {0}.", request_.urn) + "\nПрогересс \"" +
                 progress_->description() + "\".");
    answer(result.data());
}

void AutoDetectFactory::chooseByContent(const Ref<Object>& content) {
    FactoryVO request = request_;
    // With the content in the request, CompositionFactory builds from it and does not load the
    // file again.
    request.content = content;
    if (platform::refCast<DataIMAGE>(content)) {
        hand(Factory::SINGLE_IMAGE(), request);
    } else if (platform::refCast<DataJSON>(content)) {
        hand(Factory::COMPOSITION(), request);
    } else if (platform::refCast<DataParticle>(content)) {
        hand(Factory::PARTICLE(), request);
    } else {
        log::warning("There is no view of the file " + request_.urn + ".");
        answer({});
    }
}

void AutoDetectFactory::longTimeReason() const {
    if (chosen_) {
        chosen_->longTimeReason();
    } else {
        log::warning("The file \"" + request_.urn + "\" is still being read.");
    }
}

// Expects a link with an item in it, which AutoDetectFactory has checked before choosing this
// factory.
void DefinitionRequestFactory::build(const FactoryVO& request) {
    const auto link = LinkageFormat::format(request.urn);
    progress_ = request.progress;
    group_ = link->libraryLink;
    item_ = link->itemLink;
    // The wait is for the ".kit" group even when the link was a ".hbr" one, as format() turns both
    // into the same library name.
    textures().waitForGroupActive(group_, Progress::get({this, &DefinitionRequestFactory::onGroupActive}));
}

void DefinitionRequestFactory::onGroupActive() {
    const Ref<ViewDefinition> definition = textures().getDefinition(item_, group_);
    if (!definition && Debug::ENABLE) {
        log::warning("В группе \"" + group_ + "\" не оказалось элемента \"" + item_ + "\"");
    }
    answer(definition);
}

void CreateDefinitionCommand::execute(const Notification& notification) {
    const auto& body = bodyOf<CreateDefinitionVO>(
        notification, "CreateDefinition notification body must be CreateDefinitionVO Object.");
    urn_ = body.urn;
    // Completion is tied to this handle before the merge below, so a merged command ends with it
    // too, although it creates no factory.
    const Ref<Progress> progress = body.progress ? body.progress : Progress::get();
    // A parent hears of failures, too.
    Progress::get({this, &CreateDefinitionCommand::complete})->concat(progress);
    // For "kits/inGame.kit" without a group the key is "CreateDefCommand_kits/inGame.kit". The
    // factory is not part of it, so requests that differ just in the factory share one run.
    if (model().get<ActiveProcessingProxy>()->mergeProcessing(progress,
                                                              "CreateDefCommand_" + urn_ + body.group))
        return;
    const platform::Class& factory = body.factory ? *body.factory : Factory::AUTO();
    factory_ = platform::refCast<BaseFactory>(factory.create());
    const bool started =
        platform::guarded("Request of " + urn_, [&] { factory_->build({urn_, progress, body.group, {}}); });
    // If build() failed after it had already answered, the handle may be back in the pool and must
    // not be ended a second time.
    if (!started && !progress->inPool()) progress->fail("The request of \"" + urn_ + "\" could not start.");
}

void CreateDefinitionCommand::checkDispose() {
    log::warning("По какой то причине запрашиваемое определение \"" + urn_ +
                 "\" не может завершить свою компановку.");
    // Null for a merged request, which returned before a factory was created.
    if (factory_) factory_->longTimeReason();
}

void AddDefinitionListenerCommand::execute(const Notification& notification) {
    const auto& body = bodyOf<AddDefinitionListenerVO>(
        notification,
        "Телом оповещения AddDefinitionListenerCommand должен быть объект AddDefinitionListenerVO");
    const std::string& link = body.linkage;
    // Despite its name, this matches the extension anywhere in the link.
    const auto endsIn = [&link](std::string_view extension) { return link.find(extension) != link.npos; };
    if (const auto parsed = LinkageFormat::format(link)) {
        const std::string& group = parsed->libraryLink;
        if (!parsed->itemLink.empty()) {
            if (const auto definition = textures().getDefinition(parsed->itemLink, group)) {
                body.progress->finishProcess(definition);
            } else {
                // A missing item is the one case that sends a request; the other branches answer
                // at once or register a listener.
                send(RenderNotifications::CREATE_DEFINITION, make<CreateDefinitionVO>(link, body.progress));
            }
        } else if (ContentGroup* present = textures().getGroup(group)) {
            body.progress->finishProcess(Ref<ContentGroup>(present));
        } else {
            textures().waitForGroupActive(group, body.progress);
        }
    } else if (endsIn(".json")) {
        model().get<CompositionsProxy>()->addBuildListener(link, body.progress);
    } else if (endsIn(".jpg") || endsIn(".jpeg") || endsIn(".png")) {
        textures().addDefinitionProgress(body.progress, link);
    } else {
        // Other links finish at once without a result, so the caller is not left waiting.
        body.progress->finishProcess();
    }
    complete();
}

void PrepareImageCommand::execute(const Notification& notification) {
    // Kept in a member because both later steps read it: onRaster() takes the group and the
    // address, onTexture() the handle.
    request_ = &bodyOf<PrepareImageVO>(
        notification, "Тело оповещения PrepareImageCommand должно быть объектом PrepareImageVO!");
    send(RenderNotifications::CREATE_RASTER,
         make<CreateRasterVO>(request_->imageURL, Progress::get({this, &PrepareImageCommand::onRaster})));
}

void PrepareImageCommand::onRaster(const Result& result) {
    send(RenderNotifications::RASTER_TO_TEXTURE,
         make<RasterToTextureVO>(result.data().object<IRaster>(), request_->groupName, request_->imageURL,
                                 Progress::get({this, &PrepareImageCommand::onTexture})));
}

void PrepareImageCommand::onTexture(const Result& result) {
    endHandle(request_->progress, result.data());
    // Completes here and not in execute(), since the callbacks are bound to this command until the
    // texture step has answered.
    complete();
}

void CleanGroupCommand::execute(const Notification& notification) {
    const auto& body = bodyOf<ContentControlVO>(
        notification,
        "Тело оповещения RenderNotifications.CLEAN_GROUP должно быть объектом ContentControlVO.");
    // Erased before the handle ends, so a listener is told after the erasure.
    textures().eraseGroup(body.groupName);
    endHandle(body.progress);
    complete();
}

}  // namespace tarvex
