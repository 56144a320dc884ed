/*
 * Starts a level without the window that usually comes before it. Each way in ends in
 * tryToStart(), which first has the level prepared and, only if that worked, asks for the start
 * with no boosters. The first level and the author's level fall back to the map when preparing
 * fails, while a test level just reports false. The author's level is looked for among the known
 * levels, then among the drawn designs, then as a file.
 */
#include "game/controller/level/direct_start.h"

#include "game/controller/open_screen_vo.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/game_notifications.h"
#include "game/proxies.h"
#include "game/zovedu_reduzu.h"
#include "platform/app/device.h"
#include "platform/app/files.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Facade;
using platform::make;
using platform::Ref;
using platform::Value;
using tarvex::Progress;

namespace {

/// False when the level cannot be prepared; then nothing has changed.
bool tryToStart(std::string_view alias, const Value& design, bool testMode, const Ref<Progress>& shown) {
    Facade& facade = Facade::instance();
    // The flag is read as soon as send() returns, so this relies on PREPARE_LEVEL being handled
    // within the call. The callback refers to this local variable and must not outlive the
    // function.
    bool prepared = false;
    const auto preparing = Progress::get(platform::Callback<>::unowned([&prepared] { prepared = true; }));
    facade.send(GameNotifications::PREPARE_LEVEL,
                make<PrepareLevelVO>(alias, PrepareLevelVO::Window::none, preparing, design));
    if (!prepared) return false;

    const auto wish = make<StartLevelVO>(BoosterItems{}, shown);
    // In test mode StartLevelCommand skips both the check of lives and the server's permission.
    wish->testMode = testMode;
    facade.send(GameNotifications::START_LEVEL, wish);
    return true;
}

// The handle goes to the map when the level does not start, so whoever waits for a screen still
// gets one.
void start(std::string_view alias, const Value& design, bool testMode, const Ref<Progress>& shown) {
    if (!tryToStart(alias, design, testMode, shown))
        send(GameNotifications::OPEN_MAP, make<OpenMapVO>(shown));
}

/// Absent, with a line in the log, when it is no JSON.
Value readDesign(const std::string& file) {
    // This text stands for a file without bytes; when there are bytes, the parser gets the chance
    // to put its own cause here.
    std::string cause = "there is no such level or file";
    const auto bytes = platform::Files::read(file);
    const Value design = bytes ? platform::parseJson(platform::textOf(*bytes), &cause) : Value();
    if (!design.isSet()) tarvex::log::warning("The level \"", file, "\" cannot be read: ", cause);
    return design;
}

}  // namespace

void startFirstLevel(const Ref<Progress>& shown) { start("level_1", {}, false, shown); }

bool startTestLevel(std::string_view alias, const Value& design) {
    return tryToStart(alias, design, true, {});
}

std::string authorsLevel() { return platform::Device::launchParameter("level"); }

void startAuthorsLevel(const Ref<Progress>& shown) {
    const std::string name = authorsLevel();
    // The name has been copied already. Clearing the parameter makes authorsLevel() empty from
    // here on, so a later look does not start the level again, even if it turns out to be
    // unreadable.
    platform::Device::setLaunchParameter("level", "");
    // Unlike the other ways in, this one needs a real handle, since it is used without a check.
    shown->addReadyListener(platform::Callback<>::unowned([] { ZoveduReduzu::removeBar(); }));
    const auto& progress = proxy<ProgressProxy>();
    // For "--level 7" the order is: the level "7", the level "level_7", the design "level_7" and
    // last the file "7". The first hit wins.
    for (const std::string& alias : {name, "level_" + name}) {
        if (progress.getLevelByAlias(alias)) return start(alias, {}, true, shown);
    }
    // A level that is drawn, but has no place on a map yet.
    const Value& drawn = proxy<tarvex::AppProxy>().getTypeConfig("levelDesign")["level_" + name];
    start(ProgressProxy::TEST_LEVEL, drawn.isSet() ? drawn : readDesign(name), true, shown);
}

}  // namespace game
