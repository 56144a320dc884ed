/*
 * Plays levels that come over a loopback socket or from a level file, once the game is free for
 * them. Bytes go through onData and the message reader to startDesign, which parses the JSON,
 * while startLevel gets its JSON from a file; both end in play. That keeps the design in next_ and
 * has a timer call startWhenFree until nothing stands in the way. While waiting_ is not 0, next_
 * holds a design, and startWhenFree relies on that.
 */
#include "game/controller/level/tool_link.h"

#include <charconv>

#include "game/controller/level/direct_start.h"
#include "game/controller/level/start_level.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/proxies.h"
#include "game/screens.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Timers;
using tarvex::log;

namespace {

constexpr std::string_view channel = "lc";

void drop(std::string_view cause) { log::warning("A level for testing is dropped: ", cause); }

/// A level of the tester's own game, which would cost him a life, or be won for nothing.
bool playsForReal() { return screens::levelIsOnScreen() && !proxy<CurrentLevelProxy>().testMode; }

}  // namespace

// ---- The connection ----

void LocalConnectionMediator::onRegister() {
    socket_ = platform::make<platform::LoopbackSocket>();
    socket_->onConnected = {this, [] { log::infoch(channel, "Socket connected"); }};
    socket_->onClosed = {this, [] { log::infoch(channel, "Socket closed"); }};
    socket_->onError = {this,
                        [](const std::string& cause) { log::infoch(channel, "Socket error: ", cause); }};
    socket_->onData = {this, &LocalConnectionMediator::onData};

    log::addSlashCommand("ss", {this, &LocalConnectionMediator::connect});
    if (model().get<tarvex::AppProxy>()->isLocal()) connect({});
}

void LocalConnectionMediator::dispose() {
    socket_->dispose();
    Mediator::dispose();
}

/// Whatever is not the number of a port means the usual one.
void LocalConnectionMediator::connect(const std::string& port) {
    std::uint16_t number = 0;
    const char* end = port.data() + port.size();
    // The whole text must be a number that fits 16 bits: "6000" is taken, while "60x", "0" and the
    // empty text give PORT. "70000" overflows, which leaves number at 0, so the test for 0 catches
    // it too.
    const bool named = std::from_chars(port.data(), end, number).ptr == end && number != 0;
    // The beginning of a message from the former connection must not be joined to the first bytes
    // of the new one.
    reader_ = ToolMessageReader();
    socket_->connect(named ? number : PORT);
}

void LocalConnectionMediator::onData(std::string_view bytes) {
    log::infoch(channel, "Socket data: ", bytes.size());
    // One chunk can complete several messages. A later design replaces an earlier one in next_,
    // since startWhenFree runs only from the timer.
    for (const ToolMessage& message : reader_.read(bytes)) {
        if (message.fault.empty()) {
            startDesign(message.alias, message.design);
        } else {
            drop(message.fault);
        }
    }
}

// ---- The levels ----

void LocalConnectionMediator::startDesign(const std::string& levelAlias, std::string_view levelData) {
    log::infoch(channel, "data: ", levelData);
    std::string cause;
    const platform::Value level = platform::parseJson(levelData, &cause);
    if (!level.isSet()) return drop(cause);
    play({levelAlias, level});
}

void LocalConnectionMediator::startLevel(const std::string& levelAlias) {
    const std::string file = "levels/" + levelAlias + ".json";
    const auto onFile = [this, levelAlias, file](const tarvex::Result& result) {
        const auto* json = result.data().object<tarvex::DataJSON>();
        if (!json) return drop(file + " cannot be read");
        play({levelAlias, json->data});
    };
    tarvex::Sample::clearContent(file);
    tarvex::Sample::requestContent(file, {this, onFile}, {}, nullptr, false);
}

void LocalConnectionMediator::play(Design design) {
    constexpr double lookAgain = 50;
    next_ = std::move(design);
    if (playsForReal()) log::infoch(channel, "The design waits until the player has left his own level.");
    // A timer that already runs finds the newer design by itself. A second one would overwrite the
    // id of the first, which could then not be cancelled.
    if (waiting_ == 0) waiting_ = Timers::every(lookAgain, {this, &LocalConnectionMediator::startWhenFree});
}

/// Not before the login, nor in the midst of a switch between screens or of a real level.
void LocalConnectionMediator::startWhenFree() {
    const auto* progress = model().get<ProgressProxy>();
    // A test level on the screen does not hold the next one back, as playsForReal is false for it.
    if (!progress || screens::isCovered() || StartLevelCommand::isRunning() || playsForReal()) return;
    // Timer and next_ are cleared before the start, so that a design that comes later sets up a
    // timer of its own.
    Timers::cancel(std::exchange(waiting_, 0));
    const Design design = *std::exchange(next_, {});
    screens::closeLevelStart();
    const bool known = progress->getLevelByAlias(design.alias) != nullptr;
    if (!startTestLevel(known ? std::string_view(design.alias) : ProgressProxy::TEST_LEVEL, design.level))
        drop("it is not a level");
}

}  // namespace game
