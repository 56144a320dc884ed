/*
 * Turns static calls into work for the picture pipeline, and holds back what is asked for before
 * the stage is ready. An operation is packed with its progress, to which the receiver is already
 * attached, and either runs at once or joins a list. StageRenderMediator empties that list through
 * callDeferred once its root exists. The plain queries and the clearing calls skip the list and go
 * straight to the TexturesProxy.
 */
#include "tarvex/framework/render/render.h"

#include <functional>

#include "tarvex/framework/render/controller/definition_requests.h"
#include "tarvex/framework/render/hbr_vars.h"
#include "tarvex/framework/render/render_notifications.h"
#include "tarvex/framework/render/stage_render_mediator.h"
#include "tarvex/framework/render/textures_proxy.h"

namespace tarvex {

using platform::Facade;
using platform::Ref;

namespace {

std::vector<std::function<void()>>& deferred() {
    // Made on first use, so a request from another static's initialisation still finds a list.
    static std::vector<std::function<void()>> calls;
    return calls;
}

bool stageReady() {
    const auto* stage = Facade::instance().view.get<StageRenderMediator>();
    return stage && stage->ready();
}

// The proxy must be registered already, which StageRenderMediator::onRegister does.
TexturesProxy& textures() { return *Facade::instance().model.get<TexturesProxy>(); }

Ref<Progress> withReceiver(Ref<Progress> progress, const Render::Receiver& receiver) {
    if (!progress) progress = Progress::get();
    if (receiver.isSet()) progress->addReadyListener(receiver);
    return progress;
}

// The receiver is attached at the call, so that the caller's handle is complete when this returns.
template <class Operation>
void now(Operation operation) {
    if (stageReady()) {
        operation();
    } else {
        deferred().push_back(std::move(operation));
    }
}

}  // namespace

void Render::getView(const std::string& link, const Receiver& receiver, Ref<Progress> progress,
                     const platform::Class* factory, const std::string& contentGroup) {
    now([link, progress = withReceiver(std::move(progress), receiver), factory, contentGroup] {
        Facade& facade = Facade::instance();
        // Looked up when the operation runs, so a deferred request is decided by the flags and the
        // record as they are then.
        HBRVars* choice = facade.model.get<HBRVars>();
        if (!choice) choice = facade.model.reg<HBRVars>().get();
        facade.send(
            RenderNotifications::CREATE_DEFINITION,
            platform::make<CreateDefinitionVO>(choice->factoryControl(link, HBRVars::DIRECT_HBR_LOADING),
                                               progress, contentGroup, factory));
    });
}

void Render::loadContentToGPU(const std::string& libraryLink, const Receiver& receiver,
                              Ref<Progress> progress, const platform::Class* factory) {
    getView(libraryLink, receiver, std::move(progress), factory);
}

void Render::waitFor(const std::string& groupName, const Receiver& receiver, Ref<Progress> progress) {
    now([groupName, progress = withReceiver(std::move(progress), receiver)] {
        // A group not known yet is created by this, so one can wait before anybody loads it.
        textures().waitForGroupActive(groupName, progress);
    });
}

void Render::registerUnion(const std::string& unionName, const std::vector<std::string>& groups,
                           const Receiver& receiver, Ref<Progress> progress) {
    now([unionName, groups, progress = withReceiver(std::move(progress), receiver)] {
        ContentUnion& made = textures().registerUnion(unionName, groups);
        // Set before the wait begins, because a union that is already active may answer at once,
        // and the answer has to be the name.
        progress->forceResultData(unionName);
        made.waitForActive(progress);
    });
}

int Render::usersCountOf(const std::string& groupName) {
    const ContentGroup* group = textures().getGroup(groupName);
    return group ? group->usersCount() : 0;
}

void Render::clearContent(const std::string& groupName) { textures().eraseGroup(groupName); }
void Render::clearUnion(const std::string& unionName) { textures().destroyUnion(unionName); }
bool Render::isUnionExists(const std::string& unionName) { return textures().isUnionExists(unionName); }

bool Render::isGroupActive(const std::string& groupName) {
    const ContentGroup* group = textures().getGroup(groupName);
    return group && group->active();
}

void Render::callDeferred() {
    // The list is swapped out first: a call that asks for more cannot disturb the loop by adding
    // to the vector being walked. The mediator is ready by now, so such requests run at once.
    for (const auto& call : std::exchange(deferred(), {})) platform::guarded("Deferred request", call);
}

}  // namespace tarvex
