/*
 * Starts the framework in three sub-commands: configuration and data proxies, saved data, then the
 * services of the stage. The first is a chain of callbacks: the bundle if one is needed, then
 * config.json, then the settings, and only after these the game's proxies. It calls complete() at
 * the end of that chain, so the callbacks must all lead on to one another or the start stands
 * still.
 */
#include "tarvex/framework/controller/startup_commands.h"

#include "platform/app/native_stage.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/active_processing_proxy.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/pool_proxy.h"
#include "tarvex/framework/common/raster/bitmaps_proxy.h"
#include "tarvex/framework/common/raster/rasterization_proxy.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/common/tickers_mediator.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Notification;

namespace {

constexpr const char* contentFolder = "app:/";
constexpr const char* bundle = "configs.amf";

/// Reads the configuration, and registers what is built from it.
class CustomizeCommand final : public platform::Command {
public:
    void execute(const Notification& notification) override {
        // Checked before anything is registered, because StartOnStageCommand needs the stage later
        // on.
        if (!notification.body<platform::NativeStage>()) {
            throw platform::ThrowError("Startup notification body must be Stage object.");
        }
        auto& app = *model().reg<AppProxy>();
        if (!StartupBaseCommand::revision.empty()) app.setRevision(StartupBaseCommand::revision);
        // Has to be there before the first request: its onRegister binds the command that serves
        // requests and adds the data types.
        model().reg<ContentProxy>();
        model().reg<AudioProxy>();
        model().reg<ActiveProcessingProxy>();
        app.setDirectoryLocation(contentFolder);
        // A local start skips the bundle and goes straight to config.json.
        if (app.isLocal()) {
            loadConfig();
        } else {
            Sample::requestContent(bundle, {this, &CustomizeCommand::onBundle});
        }
    }

private:
    void onBundle(const Result& result) {
        // A bundle that could not be read does not stop the start; config.json is then asked for
        // without it.
        if (const auto* files = result.data().object<DataAMF>()) {
            auto& content = *model().get<ContentProxy>();
            content.setContentsFromAMF(*files);
            content.removeContent(bundle);
        }
        loadConfig();
    }

    void loadConfig() { Sample::requestContent("config.json", {this, &CustomizeCommand::onConfig}); }

    void onConfig(const Result& result) {
        const platform::Value& config = loadedData(result.data());
        if (!config.isObject())
            log::errorWithoutStackTrace("config.json cannot be read: the game starts without it.");
        model().get<AppProxy>()->setConfig(config, {this, &CustomizeCommand::onSettings});
    }

    // The game's proxies are made between the settings and complete(), so they can use the
    // configuration and are in place when LoadLocalCommand runs.
    void onSettings() {
        model().reg<LocalDataProxy>();
        for (const platform::Class* proxy : StartupBaseCommand::gameProxies) {
            // One that fails on damaged settings leaves the others their start.
            platform::guarded(proxy->name,
                              [&] { model().reg(platform::refCast<platform::Proxy>(proxy->create())); });
        }
        model().reg<PoolProxy>();
        complete();
    }
};

class StartOnStageCommand final : public platform::Command {
public:
    void execute(const Notification& notification) override {
        // The stage mediator comes first, because TickersMediator looks it up in its onRegister.
        // Either one is kept if it is registered already.
        if (!view().has<RootStageMediator>()) {
            view().reg<RootStageMediator>(notification.body<platform::NativeStage>());
        }
        if (!view().has<TickersMediator>()) view().reg<TickersMediator>();
        model().reg<RasterizationProxy>();
        model().reg<BitmapsProxy>();
        // Sent after the registrations above, so that whoever listens finds these mediators and
        // proxies.
        send(BaseNotifications::STARTUP_COMPLETE);
        complete();
    }
};

}  // namespace

void StartupBaseCommand::initialize() {
    addSubCommand<CustomizeCommand>();
    addSubCommand<LoadLocalCommand>();
    addSubCommand<StartOnStageCommand>();
}

// Unbinds the command from the startup notification, so that sending it again does not start the
// framework a second time.
void StartupBaseCommand::dispose() {
    control().del<StartupBaseCommand>(BaseNotifications::STARTUP);
    MacroCommand::dispose();
}

}  // namespace tarvex
