/*
 * Brings the game up in a fixed order: a cover picture over the window, the services, the log, and
 * then the framework's core with the game's own command and proxies. The cover is remembered
 * through a weak reference to its stage, which also answers whether the window is still covered.
 * The same cover returns for a moment when the preloader has to be brought back.
 */
#include "game/zovedu_reduzu.h"

#include "game/analytics/attribution.h"
#include "game/dataBase/options/local_options_proxy.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/proxies.h"
#include "game/services/advertising_manager.h"
#include "game/services/device_services_manager.h"
#include "game/services/fb_connect_manager.h"
#include "game/services/in_app_billing_manager.h"
#include "game/start/init_command.h"
#include "game/start/stand_ins.h"
#include "game/views/practice_sheet.h"
#include "game/views/preloader.h"
#include "platform/app/codec.h"
#include "platform/app/device.h"
#include "platform/app/files.h"
#include "platform/app/local_store.h"
#include "platform/core/clock.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/controller/startup_commands.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"

namespace game {

namespace {

// Set only while a cover is up. Being weak, it turns null by itself when the stage goes, and the
// window then no longer counts as covered.
platform::Weak<platform::NativeStage>& coveredStage() {
    static platform::Weak<platform::NativeStage> stage;
    return stage;
}

/// The game's name is written in two ways. The options are not loaded yet; a new player has none.
bool readsRussian() {
    // The name in config.json also names the local store, so it must be read first. Without that
    // file the answer is no, and the other picture is chosen.
    const auto config = platform::Files::read(platform::Files::contentFolder() / "config.json");
    if (!config) return false;
    const std::string name = platform::parseJson(platform::textOf(*config)).text("appName");
    const platform::Value kept = platform::LocalStore(name).data[LocalOptionsProxy::LANGUAGE];
    // A language the player has kept goes before that of the device.
    return (kept.isSet() ? kept.asText() : platform::Device::language()) == tarvex::Language::RUSSIAN;
}

void addMiniLoader(platform::NativeStage& stage) {
    const char* const picture = readsRussian() ? "bitmaps/start_ru.jpg" : "bitmaps/start.jpg";
    const auto file = platform::Files::read(platform::Files::contentFolder() / picture);
    // Without the file the stage is not marked as covered, so isCovered() does not report a
    // picture that is not there.
    if (!file) return;
    stage.setCover(platform::decodeImage(*file).bitmap);
    coveredStage() = &stage;
}

void startServices() {
    installStandIns(platform::PracticeSheets::Presenter::unowned(showPracticeSheet));
    ConnectionObserver::init();
    DeviceServicesManager::clearAllNotifications();
    FBConnectManager::init();
    if (tarvex::Debug::ADV) AdvertisingManager::init();
    InAppBillingManager::init();
    AttributionManager::init();
}

/// Also when the game ends by itself, and so has not gone to the background first.
void saveAtTheEnd() {
    // The proxy may not be registered yet if the game ends early; then nothing is saved.
    if (auto* state = platform::Facade::instance().model.get<OfflineProxy>()) state->saveNow();
}

/// The word that shows the console stands in the settings.
void setRevealCode() { tarvex::log::setPassword(proxy<tarvex::AppProxy>().getValue("consoleWord").asText()); }

}  // namespace

ZoveduReduzu::ZoveduReduzu(const platform::Ref<platform::NativeStage>& stage) {
    // Taken before anything else, so that the time spent on the cover and the services counts as
    // loading.
    startDate = platform::Clock::now();
    addMiniLoader(*stage);
    startServices();
    tarvex::log::startOnScene(*stage);
    tarvex::StartupBaseCommand::revision = platform::Device::launchParameter("revision");
    // Filled in before startCore() is called below, since the core's start is what they are meant
    // for.
    tarvex::StartupBaseCommand::gameProxies = {&platform::classOf<OfflineProxy>(),
                                               &platform::classOf<ProgressBuffer>()};
    stage->ended.add({this, [] { saveAtTheEnd(); }});
    // The console word comes from the settings, so it is read when this progress completes and not
    // at once.
    tarvex::Sample::startCore(stage, &platform::classOf<InitCommand>(),
                              tarvex::Progress::get({this, [] { setRevealCode(); }}));
}

bool ZoveduReduzu::isCovered() { return static_cast<bool>(coveredStage()); }

void ZoveduReduzu::removeBar() {
    // A second call finds no covered stage and changes nothing.
    if (coveredStage()) coveredStage()->setCover({});
    coveredStage().reset();
}

void ZoveduReduzu::addPreloader(const platform::Callback<>& callBack) {
    auto& view = platform::Facade::instance().view;
    if (!view.has<PreloaderRenderMediator>()) {
        // Nothing else is there until it comes.
        addMiniLoader(view.get<tarvex::RootStageMediator>()->stage());
        view.reg<PreloaderRenderMediator>();
    }
    // Called in both cases, before this function returns.
    callBack();
}

}  // namespace game
