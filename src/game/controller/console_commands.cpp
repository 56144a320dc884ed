#include "game/controller/console_commands.h"

#include <array>
#include <string>

#include "game/game_notifications.h"
#include "platform/app/application.h"
#include "platform/app/files.h"
#include "platform/app/timers.h"
#include "platform/console/console.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/stage_render_mediator.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Facade;
using tarvex::BaseNotifications;
using tarvex::log;

namespace {

void send(std::string_view name, platform::Body body = {}, std::string_view type = {}) {
    Facade::instance().send(name, std::move(body), type);
}

/// The saved state goes, and nothing writes it again in this run.
void resetProgress() {
    Facade::instance().model.get<tarvex::LocalDataProxy>()->stopWriting();
    send(BaseNotifications::CLEAR_LOCAL_DATA);
    platform::Application::exit();
}

/// The options and the saved file go; the state in memory is written again when the game leaves the screen.
void clearProgress() {
    send(BaseNotifications::CLEAR_LOCAL_DATA);
    send(GameNotifications::RELOAD_GAME);
}

void saveLog() {
    const platform::Path file = platform::Files::privateFolder() / "log.txt";
    if (platform::Files::replace(file, platform::bytesOf(log::console()->allText()))) {
        log::info("The log lies in ", file.string());
    } else {
        log::warning("Save to file is not supported in your device");
    }
}

void drive(const std::string& argument) {
    platform::Value data = platform::parseJson(argument);
    if (data.isSet()) {
        log::infoch("drive", "JSON success: ", argument);
    } else {
        data = argument.empty() ? "dev/profile.json" : argument;
    }
    log::infoch("drive", data);
    send(GameNotifications::DRIVE_DATA, data);
}

void toggleDebug() {
    tarvex::Debug::ENABLE = !tarvex::Debug::ENABLE;
    Facade::instance().view.get<tarvex::StageRenderMediator>()->setDebug(tarvex::Debug::ENABLE);
    log::console()->allowCommandLine(tarvex::Debug::ENABLE);
}

void simulateError() {
    platform::Timers::after(
        100, platform::Callback<>::unowned([] { throw platform::ThrowError("Error simulation"); }));
}

struct Command {
    std::string_view name;
    void (*run)(const std::string& argument);
};

constexpr std::array commands{
    Command{"resetProgress", [](const std::string&) { resetProgress(); }},
    Command{"savelog", [](const std::string&) { saveLog(); }},
    Command{"clearProgress", [](const std::string&) { clearProgress(); }},
    Command{"drive", drive},
    Command{"reload", [](const std::string&) { send(GameNotifications::RELOAD_GAME); }},
    Command{"debug", [](const std::string&) { toggleDebug(); }},
    Command{"bug", [](const std::string&) { simulateError(); }},
    Command{"load", [](const std::string& library) { tarvex::Render::loadContentToGPU(library); }},
    Command{"send", [](const std::string& name) { send(name); }},
};

}  // namespace

void registerConsoleCommands() {
    for (const Command& command : commands) {
        log::addSlashCommand(command.name, log::SlashCommand::unowned(command.run));
    }
}

}  // namespace game
