/*
 * Ties words typed in the console to actions on the running game. One table pairs each word with a
 * function that takes the typed argument, and registerConsoleCommands hands every row to the
 * console. The actions work by sending notifications or by fetching a proxy or mediator from the
 * facade. Several of them need a room or a running level and do nothing, or log a warning, without
 * one.
 */
#include "game/controller/console_commands.h"

#include <array>
#include <string>

#include "game/controller/level/tool_link.h"
#include "game/controller/open_screen_vo.h"
#include "game/controller/progress_cheats.h"
#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/filelog/file_logs.h"
#include "game/game_notifications.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/game_room.h"
#include "game/proxies.h"
#include "game/social/social_bodies.h"
#include "game/social/social_commands.h"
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
#include "tarvex/framework/windows/windows_manager.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Facade;
using tarvex::BaseNotifications;
using tarvex::log;

namespace {

/// The saved state goes, and nothing writes it again in this run.
void resetProgress() {
    // Writing stops first: a save made between the clearing and the exit would bring the old state
    // back.
    proxy<tarvex::LocalDataProxy>().stopWriting();
    send(BaseNotifications::CLEAR_LOCAL_DATA);
    platform::Application::exit();
}

void saveLog() {
    const platform::Path file = platform::Files::privateFolder() / "log.txt";
    if (platform::Files::replace(file, platform::bytesOf(log::console()->allText()))) {
        log::info("The log lies in ", file.string());
    } else {
        log::warning("Save to file is not supported in your device");
    }
}

FullSupportLogProxy& supportLog() { return proxy<FullSupportLogProxy>(); }

void drive(const std::string& argument) {
    platform::Value data = platform::parseJson(argument);
    // The argument can be JSON or plain text. If parsing gives no value, the text itself is sent,
    // and an empty argument becomes "dev/profile.json".
    if (data.isSet()) {
        log::infoch("drive", "JSON success: ", argument);
    } else {
        data = argument.empty() ? "dev/profile.json" : argument;
    }
    log::infoch("drive", data);
    send(GameNotifications::DRIVE_DATA, data);
}

void openMoon() { send(GameNotifications::OPEN_MOON, platform::make<OpenMoonVO>()); }

void lookUpTestFriend() {
    send(ApiCommands::GET_ONE_FRIEND_INFO, platform::make<AddFriendVO>(SocialIds{"1001"}));
}

void updateDebugCursor() {
    if (auto* room = Facade::instance().view.get<GameRoomMediator>()) room->updateDebugEnabling();
}

void toggleDebug() {
    // Flipped first, because the calls below pass on the new value. Switching debug off therefore
    // also withdraws the permission for the command line.
    tarvex::Debug::ENABLE = !tarvex::Debug::ENABLE;
    Facade::instance().view.get<tarvex::StageRenderMediator>()->setDebug(tarvex::Debug::ENABLE);
    log::console()->allowCommandLine(tarvex::Debug::ENABLE);
    updateDebugCursor();
}

void simulateError() {
    // Thrown from a timer's callback, so the error arises outside the console's own handling of
    // the command.
    platform::Timers::after(
        100, platform::Callback<>::unowned([] { throw platform::ThrowError("Error simulation"); }));
}

// ---- The running level ----

void testLevel(const std::string& alias) {
    if (auto* link = Facade::instance().view.get<LocalConnectionMediator>()) link->startLevel(alias);
}

/// Null outside a level.
GameRoomMediator* runningRoom() {
    auto* room = Facade::instance().view.get<GameRoomMediator>();
    // A room mediator can exist without being active, so finding one is not enough.
    return room && room->active() ? room : nullptr;
}

void throwBubbles(const std::string& lines) {
    // atoi gives 0 for text that does not start with a number, so "throw abc" asks for 0 bubbles.
    if (auto* room = runningRoom()) room->game()->throwBubbles(std::atoi(lines.c_str()));
}

void give(const std::string& alias) {
    if (!runningRoom()) {
        log::warning("Чит на бустеры невозможно использовать вне игровой комнаты.");
        return;
    }
    struct Gift {
        std::string_view alias, notification;
        int ball;
    };
    // A ball of 0 marks a booster that needs nothing but its notification. Frog and turtle share
    // one notification and are told apart by the ball in its body, so their bubble types must not
    // be 0. A new booster needs just a row here.
    constexpr std::array gifts{
        Gift{BoosterAlias::FROG, InGameNotifications::ADD_BUBBLE, BubbleType::FROG},
        Gift{BoosterAlias::TURTLE, InGameNotifications::ADD_BUBBLE, BubbleType::TURTLE},
        Gift{BoosterAlias::PANDA, InGameNotifications::USE_PANDA_BOOSTER, 0},
        Gift{BoosterAlias::FAIRY, InGameNotifications::USE_FAIRY_BOOSTER, 0},
        Gift{BoosterAlias::PENGUIN, InGameNotifications::USE_PENGUIN_BOOSTER, 0},
        Gift{BoosterAlias::HEDGEHOG, InGameNotifications::USE_HEDGEHOG_BOOSTER, 0},
    };
    std::string known;
    for (const Gift& gift : gifts) {
        if (gift.alias == alias) {
            return gift.ball ? send(gift.notification, platform::make<AddBubbleVO>(gift.ball, "undefined"))
                             : send(gift.notification);
        }
        // Names are gathered as the search passes them. When no row matches, the list is complete
        // and goes into the warning; a match returns before it is needed.
        known += "\n" + std::string(gift.alias);
    }
    log::warning("Не существует бустера с названием \"", alias, "\"\nВалидные названия бустеров:", known);
}

void endLevel(std::string_view type) {
    // Asks for the mediator itself and not for runningRoom, so a room that is not active will do
    // here.
    auto* room = Facade::instance().view.get<GameRoomMediator>();
    if (!room) return;
    const bool win = type == LevelCompleteType::WIN;
    send(GameNotifications::LEVEL_COMPLETE,
         platform::make<LevelCompleteVO>(type, win ? room->proxy().goldScoreGoal : 0));
    log::infoch(win ? "lvlComplete" : "lvlFail", "Notification sending from \"Z\" chit in Console.");
}

struct Command {
    std::string_view name;
    // A bare function pointer keeps the table constexpr, so a lambda used in a row must not
    // capture anything.
    void (*run)(const std::string& argument);
};

/// For what takes no argument.
template <void (*action)()>
void plain(const std::string&) {
    action();
}

template <const std::string_view& notification>
void sends(const std::string&) {
    // The text is a template argument taken by reference, so it has to be a named constant with
    // static storage. In return, each instance is an ordinary function that fits Command::run.
    send(notification);
}

/// docs/console.md tells what each does, and names the five that their own features bring.
constexpr std::array commands{
    Command{"failLevel", [](const std::string&) { endLevel(LevelCompleteType::FAIL); }},
    Command{"winLevel", [](const std::string&) { endLevel(LevelCompleteType::WIN); }},
    Command{"cursorKiller", plain<updateDebugCursor>},
    Command{"resetProgress", plain<resetProgress>},
    Command{"openLevel", cheats::openLevel},
    Command{"openMoonLevel", cheats::openMoonLevel},
    Command{"addFeathers", cheats::addFeathers},
    Command{"addCoins", cheats::addCoins},
    Command{"savelog", plain<saveLog>},
    Command{"gz", [](const std::string&) { supportLog().archiveGZ(); }},
    Command{"dgz", [](const std::string&) { supportLog().delFiles(); }},
    Command{"clearProgress", plain<cheats::clearProgress>},
    Command{"one", plain<lookUpTestFriend>},
    Command{"apiG", sends<SocialCommands::PLAYER_GROUPS_INFO>},
    Command{"apiB", sends<SocialCommands::PLAYER_ADDBUTTON_INFO>},
    Command{"apiL", sends<SocialCommands::GET_LIKE_LIST>},
    Command{"apiR", sends<SocialCommands::GET_REPOST_LIST>},
    Command{"drive", drive},
    Command{"debug", plain<toggleDebug>},
    Command{"test", testLevel},
    Command{"bug", plain<simulateError>},
    Command{"give", give},
    Command{"throw", throwBubbles},
    Command{"gp", plain<logLevelGrid>},
    Command{"load", [](const std::string& library) { tarvex::Render::loadContentToGPU(library); }},
    Command{"send", [](const std::string& name) { send(name); }},
    Command{"openMoon", plain<openMoon>},
    Command{"pw", sends<tarvex::WindowsCommands::PAUSE_WINDOWS>},
    Command{"rw", sends<tarvex::WindowsCommands::RESUME_WINDOWS>},
    Command{"addevent", cheats::addEventPoints},
    Command{"q_prog", cheats::completeTask},
    Command{"q_r", cheats::rerollTask},
};

}  // namespace

void logLevelGrid() {
    // Outside an active level runningRoom gives null, and nothing is logged.
    if (auto* room = runningRoom()) log::infoch("gp", room->game()->getGridMapInfo());
}

void registerConsoleCommands() {
    for (const Command& command : commands) {
        // The handlers are plain functions without state, so they need no owner and stay valid for
        // the whole run.
        log::addSlashCommand(command.name, log::SlashCommand::unowned(command.run));
    }
}

}  // namespace game
