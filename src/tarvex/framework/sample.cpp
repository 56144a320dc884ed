/*
 * Starts the framework and passes requests for content on as notifications. startCore registers
 * its commands before it sends STARTUP, so that none of them misses what the start sends. The flag
 * and the progress of the start are shared by the whole process.
 */
#include "tarvex/framework/sample.h"

#include <utility>

#include "platform/core/errors.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/controller/startup_commands.h"
#include "tarvex/framework/data/loading/content_proxy.h"

namespace tarvex {

using platform::Facade;
using platform::Ref;

namespace {

bool startEnable = true;
Ref<Progress> startProgress;

/// Runs at the first "StartupComplete" only: later ones are reloads of the game.
class StartupComplete final : public platform::Command {
public:
    void execute(const platform::Notification&) override {
        control().del<StartupComplete>(BaseNotifications::STARTUP_COMPLETE);
        // Never null here: the command is registered only together with a progress. The variable
        // is emptied before the progress tells its listeners.
        std::exchange(startProgress, nullptr)->finishProcess();
        complete();
    }
};

}  // namespace

void Sample::startCore(const Ref<platform::NativeStage>& stage, const platform::Class* onCompleteCommand,
                       Ref<Progress> progress) {
    // The flag falls before anything else, so a second call throws even if the first one failed
    // halfway.
    if (!std::exchange(startEnable, false)) {
        throw platform::ThrowError("It is not possible to use startCore method more than one time.");
    }
    auto& control = Facade::instance().control;
    if (progress) {
        startProgress = std::move(progress);
        control.reg<StartupComplete>(BaseNotifications::STARTUP_COMPLETE);
    }
    // Stays registered, unlike StartupComplete, and so runs again at reloads.
    if (onCompleteCommand) control.reg(BaseNotifications::STARTUP_COMPLETE, *onCompleteCommand);
    control.reg<StartupBaseCommand>(BaseNotifications::STARTUP);
    Facade::instance().send(BaseNotifications::STARTUP, stage);
}

void Sample::requestContent(std::string_view url, const Progress::ReadyListener& onReady,
                            Ref<Progress> progress, const platform::Class* dataType, bool useRevision,
                            platform::Body addition) {
    if (onReady) {
        if (!progress) progress = Progress::get();
        // Must be added before the request is sent, because a loaded file is answered inside
        // send().
        progress->addReadyListener(onReady);
    }
    const auto request = platform::make<ContentRequestVO>(std::string(url), std::move(progress));
    request->dataType = dataType;
    request->useRevision = useRevision;
    request->addition = std::move(addition);
    Facade::instance().send(BaseNotifications::CONTENT_REQUEST, request);
}

void Sample::clearContent(std::string_view url) {
    Facade::instance().model.get<ContentProxy>()->removeContent(url);
}

// Lifts the lock alone; commands that an earlier start registered stay.
void Sample::forgetStart() { startEnable = true; }

}  // namespace tarvex
