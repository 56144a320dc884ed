// Every command of the console, typed into the running game.

#include "platform/console/console.h"
#include "game/game_notifications.h"

#include <doctest/doctest.h>

#include <set>
#include <sstream>

#include "game/dataBase/drive_data.h"
#include "game/dataBase/events/events_data.h"
#include "game/dataBase/friends/friends.h"
#include "game/dataBase/options/local_options_proxy.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/filelog/file_logs.h"
#include "game/mechanics/aim_line.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/boosters.h"
#include "game/mechanics/debug_cursor.h"
#include "game/mechanics/fairy.h"
#include "game/mechanics/game_room.h"
#include "game/social/social_commands.h"
#include "game/views/gui/in_game_gui.h"
#include "game/views/moon/moon_screen.h"
#include "game/views/preloader.h"
#include "game/views/windows/level/lost_windows.h"
#include "game/views/windows/level/won_windows.h"
#include "game/views/windows/settings/settings_window.h"
#include "support/levels.h"
#include "support/played_page.h"
#include "tarvex/bbshot/cannon.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/utils/log.h"

using namespace game;
using platform::Files;
using platform::make;
using platform::Value;

namespace {

/// What is typed, and what is not so before it and so after it.
struct Row {
    // May hold several commands, parted by semicolons. Only the first name counts as tried in
    // untriedCommands().
    std::string line;
    std::function<bool(Player&)> effect;
    // Prepares the game for this row, and runs before the check that the effect is not there yet.
    // Empty where the previous rows leave the right state.
    std::function<void(Player&)> before{};
};
using Rows = std::vector<Row>;

void type(const std::string& line) { tarvex::log::console()->run(line); }

// The rows share one player and build on each other: 100 coins and "/addCoins; addCoins 10 20"
// must give 110, so the bare command and the second number add nothing. REQUIRE ends the test at
// the first failure, as later rows would start from a wrong state.
void tryAll(Player& player, const Rows& rows) {
    for (const Row& row : rows) {
        CAPTURE(row.line);
        if (row.before) row.before(player);
        player.wait(0.5);
        // An effect that is there beforehand would prove nothing. It also makes the order count:
        // the second "/debug" can only be tried once the first has switched the mode on.
        REQUIRE_FALSE(row.effect(player));
        type(row.line);
        REQUIRE(player.stepUntil([&] { return row.effect(player); }));
    }
}

// The words are copied into the returned function, which outlives this call inside the tables.
// They must not have been logged before the row is typed, or tryAll() stops.
auto logs(std::string words) {
    return [words](Player& player) { return player.logged(words); };
}

template <class Screen>
bool shows(Player& player) {
    return player.sees<Screen>();
}

void playOn(Player& player) { player.play(); }
int coins(Player& player) { return player.proxy<PlayerProxy>().coins(); }
bool hasMusic(Player& player) { return player.proxy<LocalOptionsProxy>().musicVolume() > 0; }
void muteMusic(Player& player) { player.proxy<LocalOptionsProxy>().setMusicVolume(0); }

// Serves "/gz" and, negated, "/dgz", which therefore needs the archive that the row before it has
// made. The folder has to exist already, since the directory iterator throws if it does not.
bool hasSupportArchive(Player&) {
    namespace fs = std::filesystem;
    return std::ranges::any_of(
        fs::directory_iterator(Files::privateFolder() / FullSupportLogProxy::LOG_DIR_ITEM),
        [](const fs::path& file) { return file.filename().string().starts_with("support_"); });
}

// From level 3, with 100 coins, offline.
const Rows onTheMap{
    {"/addCoins; addCoins 10 20", [](Player& p) { return coins(p) == 110; }},
    {"/addFeathers 7.9", [](Player& p) { return p.proxy<PlayerProxy>().feathers() == 7; }},
    {R"(/drive {"playerData": {"coins": 55}})", [](Player& p) { return coins(p) == 55; }},
    {"/drive", [](Player& p) { return p.proxy<FriendsProxy>().getFriendByID("101") != nullptr; }},
    {"/winLevel; throw 1; gp; give Frog_Bubble", logs("вне игровой комнаты")},
    {"/q_r x", logs("Валидные названия персов")},
    {"/lang de", [](Player& p) { return p.proxy<tarvex::LocalizationProxy>().language() == "de"; }},
    {"/savelog", [](Player&) { return std::filesystem::exists(Files::privateFolder() / "log.txt"); }},
    {"/gz", hasSupportArchive},
    {"/dgz", std::not_fn(hasSupportArchive)},
    {"/bug", logs("Error simulation"), [](Player& p) { p.expectError("Error simulation"); }},
    {"/debug", [](Player&) { return tarvex::Debug::ENABLE; }},
    {"/debug", [](Player&) { return !tarvex::Debug::ENABLE; }},
    {"/load kits/fortune.kit", [](Player&) { return tarvex::Render::isGroupActive("kits/fortune.kit"); }},
    {"/rw", [](Player& p) { return p.canTap("btnClose"); },
     [](Player& p) {
         // Typed as a preparation and not as a row of its own, which is why untriedCommands()
         // takes "/pw" as tried from the start.
         type("/pw");
         openWindow<SettingsWindowMediator>();
         // After this time the close button must still be out of reach, for "/rw" is what has to
         // bring it back.
         p.wait(2);
     }},
    {"/ss 1", logs("Connection refused")},
    {"/clearLocal", hasMusic, muteMusic},
    {"/clearProgress", [](Player& p) { return hasMusic(p) && p.logged("offlineProxy.coins\t\t\t=  110"); },
     muteMusic},
    {"/openLevel level_45; openLevel next",
     [](Player& p) { return p.state().curentOpenLevelAlias == "level_45"; }, playOn},
    {"/openMoonLevel 3", [](Player& p) { return p.state().curentOpenMoonLevelAlias == "moon_4"; }, playOn},
    {"/openMoon", shows<MoonMediator>, playOn},
    {"/resetProgress", [](Player& p) { return p.application.ending(); }},
};

// Usable only while the game room is registered and has a game, because nothing is checked for
// null on the way. Ask for it anew each time, as the rows leave the room and start other levels.
Game& level(Player& player) { return *player.facade.view.get<GameRoomMediator>()->game(); }
int lines(Player& player) { return level(player).grid()->get<tarvex::GridComponent>()->linesCount(); }

// True while the level has a process of this type. The boosters are recognised by the process they
// start, and "/cursorKiller", negated, by the one that it removes.
template <class Process>
bool runs(Player& player) {
    return level(player).getProcess<Process>() != nullptr;
}

template <int Type>
bool slingHolds(Player& player) {
    const tarvex::Entity* ball = level(player).cannon()->get<tarvex::CannonComponent>()->target();
    // The sling can be empty, and then it holds no ball of any type.
    return ball && ball->get<tarvex::BubbleVarsComponent>()->type == Type;
}

// From the first shot of level 2.
const Rows inALevel{
    {"/gp", logs("Grid map:")},
    {"/aim 2000", [](Player& p) { return level(p).getProcess<TravelersProcess>()->maxLength() == 2000; }},
    {"/cursorKiller", std::not_fn(runs<CursorKillerProcess>),
     [](Player& p) { level(p).addProcess(make<CursorKillerProcess>()); }},
    {"/give Frog_bubble", logs("Валидные названия бустеров")},
    {"/give Frog_Bubble", slingHolds<BubbleType::FROG>},
    {"/give Turtle_Bubble", slingHolds<BubbleType::TURTLE>},
    {"/give Panda_bubble", runs<SwapBubblesBoosterProcess>},
    {"/give Penguin_bubble", runs<PenguinBoosterProcess>},
    {"/give Hedgehog_Bubble", runs<HedgehogBoosterProcess>},
    {"/give Spirit_Bubble", runs<SurpriseProcess>},
    {"/throw 2", [](Player& p) { return lines(p) <= 3; }},
    {"/winLevel",
     [](Player& p) { return p.sees<LevelCompleteMediator>() && p.state().starsOf("level_2") == 3; }},
    {"/send ReloadGame", [](Player& p) { return p.sees<PreloaderRenderMediator>() && p.windows().empty(); }},
    {"/failLevel", shows<LevelFailedMediator>,
     [](Player& p) {
         p.play();
         // Neither command may do anything here. Level 2 was won by an earlier row, so level_3 is
         // open, and the check below would find a later level if the win had counted again.
         type("/winLevel; cursorKiller");  // the room is still there, but no level
         p.wait(1);
         CHECK(p.state().curentOpenLevelAlias == "level_3");
         // "/failLevel" needs a level that is being played, which the room alone does not offer.
         startLevel(p, "level_3");
     }},
    {"/send ReloadGame", shows<PreloaderRenderMediator>},
    {"/test level_5", shows<InGameGUI>, playOn},
    {"/send ReloadGame", [](Player& p) { return !p.facade.view.has<InGameGUI>(); }},
};

// The task is taken for granted: the player's level has to be high enough for this character to
// have one.
const DQTaskVO& toucansTask(Player& player) {
    return *player.proxy<DailyQuestsProxy>().getActualTaskByCharacter("tucan");
}

bool wantsAnotherTask(Player& player, std::string_view character) {
    // Only the latest request is looked at. It has to be a roll that names the character among its
    // types, so an earlier request of another kind does not count.
    const Value asked = player.outside.received("questsGetInfoCache").back();
    return asked["event"] == "roll" && asked["types"].has(character);
}

/// For what leaves no other trace: whether this notification has come since `listenFor`.
bool heard = false;
bool hasHeard(Player&) { return heard; }
// The name is kept as a view from the building of the table until the row is run, so it has to
// refer to text that lives as long, such as a constant.
auto listenFor(std::string_view name) {
    return [name](Player& player) {
        heard = false;
        player.facade.addListener(
            name, platform::Callback<const platform::Notification&>::unowned([] { heard = true; }));
    };
}

// From level 18, online and not connected.
const Rows withTheServer{
    {"/q_r f", [](Player& p) { return wantsAnotherTask(p, "father"); }},
    {"/q_prog t", [](Player& p) { return toucansTask(p).isCompleted(); }},
    {"/addevent 12.5", [](Player& p) { return p.proxy<EventsDataProxy>().userData().botScore == 12; }},
    {"/reload", [](Player& p) { return !p.outside.received("auth").empty(); },
     [](Player& p) { p.outside.agrees = true; }},
    {"/apiG", hasHeard,
     [](Player& p) {
         p.play();
         // Listening starts after play(), so that a notification sent during that call does not
         // pass for the answer to the command.
         listenFor(SocialCommands::PLAYER_GROUPS_INFO_COMPLETE)(p);
     }},
    {"/one", hasHeard, listenFor(ApiCommands::GET_ONE_FRIEND_INFO_COMPLETE)},
};

bool pageIsAskedForButton(Player&) {
    // The cast is unchecked and holds only while a hosting page is in place, so this belongs to
    // the rows of onAPage.
    const auto& page = static_cast<PlayedPage&>(*platform::Services::instance().page);
    return !page.callsOf(ConnectorConstants::VK_ADD_BUTTON).empty();
}

const Rows onAPage{
    {"/apiB", pageIsAskedForButton},
    {"/apiL", hasHeard, listenFor(SocialCommands::GET_LIKE_LIST_COMPLETE)},
    {"/apiR", hasHeard, listenFor(SocialCommands::GET_REPOST_LIST_COMPLETE)},
};

// "/give Frog_Bubble" gives "/give", and "/addCoins; addCoins 10 20" gives "/addCoins". A line
// with neither space nor semicolon is returned whole.
std::string nameIn(const std::string& line) { return line.substr(0, line.find_first_of(" ;")); }

/// What "/help" lists and no row types.
std::string untriedCommands() {
    // These two have no row: "/help" is typed below, and "/pw" in the preparation of "/rw".
    std::set<std::string> tried{"/help", "/pw"};
    for (const Rows* rows : {&onTheMap, &inALevel, &withTheServer, &onAPage}) {
        for (const Row& row : *rows) tried.insert(nameIn(row.line));
    }
    type("/help");
    std::istringstream text(tarvex::log::console()->allText());
    std::string untried;
    for (std::string line; std::getline(text, line);) {
        // A name is struck off when it is found, so what stays in the set is typed by a row but
        // not listed. A name that is listed twice counts as untried the second time.
        if (line.starts_with('/') && !tried.erase(nameIn(line))) untried += line;
    }
    // Covers the other direction: a row whose command the help does not list fails here, while the
    // returned text names the commands without a row.
    CHECK(tried.empty());
    return untried;
}

}  // namespace

TEST_CASE("the console on the map") {
    Player player({.level = 3, .coins = 100});
    tryAll(player, onTheMap);
    // The last row has ended the game, so it takes a new start to see that the progress is really
    // gone.
    player.restart();
    CHECK(player.state().curentOpenLevelAlias == "level_1");
}

TEST_CASE("the console in a level") {
    Player player({.level = 2});
    startLevel(player, "level_2");
    // Comes before the rows are typed, because the whole text of the console is read and a line in
    // it that begins with a slash is taken for a listed command.
    CHECK(untriedCommands() == "");
    tryAll(player, inALevel);
}

TEST_CASE("the console with the server and the friends") {
    Player player({.level = 18, .online = true});
    player.wait(1);
    tryAll(player, withTheServer);
}

TEST_CASE("the console on a hosting page, whose address may ask for the debug mode") {
    // Declared before the player, so that the page is still there while the player is being
    // destroyed.
    const Hosting hosting;
    // Has to be added before the player is created, since the debug mode is expected to be on as
    // soon as he exists.
    hosting.page().location += "&dbg=1";
    Player player({.level = 3, .online = true});
    // Checks the mode and switches it off in one step. The flag is static and would otherwise stay
    // on for the tests that follow.
    CHECK(std::exchange(tarvex::Debug::ENABLE, false));
    tryAll(player, onAPage);
}

TEST_CASE("fed data is announced once, and the handle ends with the file that held it") {
    // The data is either the name of a file or the value itself. A file that exists and an empty
    // object are both transferred once; a missing file and a null value are not. All four still
    // end with one update.
    struct Feed {
        Value data;
        int transfers;
        bool endsWithFile;
    };
    Player player({.level = 3});
    player.wait(1);
    for (const Feed& feed : {Feed{"dev/profile.json", 1, true}, Feed{"dev/nobody.json", 0, false},
                             Feed{Value::object(), 1, false}, Feed{Value(), 0, false}}) {
        CAPTURE(toJson(feed.data));
        int transfers = 0, updates = 0;
        // Stays empty until the handle ends, which tells "not ended yet" from "ended without a
        // file".
        std::optional<bool> withFile;
        // Declared after the counters that the callbacks capture by reference, so in each round it
        // is destroyed before them.
        const auto owner = make<platform::Object>();
        player.facade.addListener(GameNotifications::DATA_TRANSFER, {owner.get(), [&] { ++transfers; }});
        player.facade.addListener(GameNotifications::DATA_UPDATED, {owner.get(), [&] { ++updates; }});
        const auto onEnd = [&](const tarvex::Result& result) {
            withFile = result.data().object<platform::Object>() != nullptr;
        };
        player.expectError("nobody.json");
        player.facade.send(GameNotifications::DRIVE_DATA,
                           make<DriveDataVO>(feed.data, tarvex::Progress::get({owner.get(), onEnd})));
        // The counts are read only after the end has been reported, so the transfer and the update
        // must have been sent by then.
        player.waitUntil([&] { return withFile.has_value(); });
        CHECK(transfers == feed.transfers);
        CHECK(updates == 1);
        CHECK(withFile == feed.endsWithFile);
    }
}
