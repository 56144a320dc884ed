/*
 * Brings up the drawn stage in steps and then passes on the window's life. Registration sets up
 * the proxies, the native stage leads to the renderer, and the renderer's root event opens the way
 * for content: commands first, then the ready flag, then everyone who waited. Later window events
 * start or stop the renderer and are sent on as notifications. After a lost GPU context the
 * mediator empties the TexturesProxy and asks Render for the same content again. The commands at
 * the end let other parts request the mediator or the restoration by notification.
 */
#include "tarvex/framework/render/stage_render_mediator.h"

#include "platform/console/console.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/callers.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/render/compositions/compositions_proxy.h"
#include "tarvex/framework/render/controller/definition_requests.h"
#include "tarvex/framework/render/controller/hybrid_content_factory.h"
#include "tarvex/framework/render/conversion/textures_building_proxy.h"
#include "tarvex/framework/render/debug_rooms.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::make;
using platform::Ref;
using platform::Renderer;

StageRenderMediator::StageRenderMediator(Ref<Progress> progress) : progress_(std::move(progress)) {}

void StageRenderMediator::onRegister() {
    // Registered ahead of the root, unlike the content commands, because its answer can wait for
    // the root.
    control().reg<RequestRendererCommand>(RenderNotifications::REQUEST_RENDERER);
    model().reg<TexturesProxy>();
    model().reg<CompositionsProxy>();
    model().reg<TexturesBuildingProxy>();
    model().reg<HybridTurns>();
    if (auto* content = model().get<ContentProxy>()) content->addDataType<DataHBR>();
    view().callWith<RootStageMediator>({this, [this](RootStageMediator& holder) {
                                            nativeStage_ = &holder.stage();
                                            createRenderer();
                                        }});
}

void StageRenderMediator::createRenderer() {
    const platform::Rect viewport{0, 0, double(nativeStage_->fullScreenWidth()),
                                  double(nativeStage_->fullScreenHeight())};
    // The root is stored from inside the renderer's own call, so root_ stays null until the
    // renderer asks for it.
    renderer_ = make<Renderer>([this]() -> Ref<platform::Container> { return root_ = make<RenderRoot>(); },
                               viewport, nativeStage_->gpu() ? Renderer::Gpu::current : Renderer::Gpu::none);
    renderer_->setStageSize(SCREEN_WIDTH, SCREEN_HEIGHT);
    // Keeps the first size; onResized only reports new ones and leaves this alone.
    originalViewport_ = viewport;
    renderer_->addEventListener(platform::Event::rootCreated, {this, &StageRenderMediator::onRootCreated});
}

void StageRenderMediator::onRootCreated() {
    // These must stand before ready_ is set: from then on Render sends its requests straight away,
    // and they need a command to receive them.
    control().reg<CreateDefinitionCommand>(RenderNotifications::CREATE_DEFINITION);
    control().reg<AddDefinitionListenerCommand>(RenderNotifications::ADD_DEFINITION_LISTENER);
    control().reg<CleanGroupCommand>(RenderNotifications::CLEAN_GROUP);
    control().reg<PrepareImageCommand>(RenderNotifications::PREPARE_IMAGE);
    ready_ = true;
    // Listeners told here may already ask for content, and their requests run ahead of the
    // deferred ones below.
    send(RenderNotifications::RENDERER_READY, Ref<StageRenderMediator>(this));
    rendererReadyListeners_.dispatch();
    rendererReadyListeners_.clear();

    nativeStage_->activated.add({this, &StageRenderMediator::onActivated});
    nativeStage_->deactivated.add({this, &StageRenderMediator::onDeactivated});
    nativeStage_->resized.add({this, &StageRenderMediator::onResized});
    renderer_->addEventListener(platform::Event::contextCreated,
                                {this, [this] { send(BaseNotifications::CONTEXT3D_CREATE); }});
    // Comes after ready_ and before the progress ends, so whoever waits for that progress finds
    // the early requests already issued.
    Render::callDeferred();
    if (const Ref<Progress> progress = std::exchange(progress_, {})) progress->finishProcess();
}

void StageRenderMediator::makeSureReady(const Ref<Progress>& progress) {
    if (progress_) {
        progress->concat(progress_);
    } else {
        progress->finishProcess();
    }
}

void StageRenderMediator::startRenderer() { renderer_->start(); }

void StageRenderMediator::setVisible(bool visible) {
    if (root_) root_->setVisible(visible);
}

std::string_view StageRenderMediator::aspectRatio() const {
    return root_ && root_->rotation() != 0 ? "portrait" : "landscape";
}

void StageRenderMediator::setDebug(bool debug) {
    renderer_->setErrorChecking(debug);
    if (log::console()) log::console()->allowCommandLine(debug);
    // The old display goes first, so switching debugging on twice leaves one. Clearing stats_ also
    // stops drawCount from subtracting the display's two draw calls.
    if (stats_) std::exchange(stats_, {})->dispose();
    if (!debug) return;
    stats_ = make<platform::StatsDisplay>(*renderer_, "Text_30");
    renderer_->stage()->addChild(stats_);
    log::addCallByTouch(stats_.get());
}

void StageRenderMediator::onActivated() {
    // The renderer runs again before the game hears of it; onDeactivated likewise stops it before
    // telling.
    renderer_->start();
    send(BaseNotifications::APP_ACTIVATED);
    log::warning("Event.APP_ACTIVATED");
}

void StageRenderMediator::onDeactivated() {
    renderer_->stop();
    send(BaseNotifications::APP_DEACTIVATED);
    log::warning("Event.APP_DEACTIVATED");
}

void StageRenderMediator::onResized() {
    const int width = nativeStage_->fullScreenWidth(), height = nativeStage_->fullScreenHeight();
    // A window without area is not reported, so receivers can divide by either side.
    if (width <= 0 || height <= 0) return;
    send(RenderNotifications::VIEW_PORT_RESIZED,
         platform::Value::object({{"x", 0}, {"y", 0}, {"width", width}, {"height", height}}));
}

void StageRenderMediator::restoreContent() {
    // The list has to be taken by the erasing call itself, as afterwards the textures that tell
    // what was loaded are gone.
    const auto sources = model().get<TexturesProxy>()->eraseAllContentGroups();
    const auto restore = Progress::get({this, [this] {
                                            root_->dispatch(RenderEvents::UPDATE_TEXT);
                                            renderer_->requireRedraw();
                                        }});
    // A request may be answered while the loop still runs. With this off, the first answer cannot
    // redraw the texts before the other requests are made.
    restore->setFinishWithChildren(false);
    // The group goes along, so a picture returns to the group it came from.
    for (const auto& source : sources)
        Render::getView(source.link, {}, restore->concat(), nullptr, source.group);
    if (sources.empty()) {
        // Without sources there is no child to end the progress, but the texts still need their
        // redraw.
        restore->finishProcess();
    } else {
        restore->setFinishWithChildren(true);
    }
}

template <class Room>
void StageRenderMediator::openClose() {
    // Being registered is what counts as open, so no separate flag has to be kept in step.
    if (view().has<Room>()) {
        view().del<Room>();
    } else {
        view().reg<Room>();
    }
}

void StageRenderMediator::openCloseAtlasTestRoom() { openClose<TestAtlasMediator>(); }
void StageRenderMediator::openCloseDCTestRoom() { openClose<TestDrawCallsMediator>(); }

void RequestRendererCommand::execute(const platform::Notification& notification) {
    // Held in a member because the answer may come long after execute has returned; complete is
    // called only with the answer.
    progress_ = &bodyOf<Progress>(notification,
                                  "Тело оповещения RequestRendererMediator должно быть объектом Progress.");
    auto& stage = *view().get<StageRenderMediator>();
    if (stage.ready()) {
        answer();
    } else {
        stage.addRendererReadyListener({this, &RequestRendererCommand::answer});
    }
}

void RequestRendererCommand::answer() {
    progress_->finishProcess(Ref<StageRenderMediator>(view().get<StageRenderMediator>()));
    complete();
}

void ContextRestoreCommand::execute(const platform::Notification&) {
    log::infoch("infoch", "--------------CONTEXT RESTORE-----------------");
    // The command completes once the pictures have been requested, without waiting for them to
    // arrive.
    view().get<StageRenderMediator>()->restoreContent();
    complete();
}

}  // namespace tarvex
