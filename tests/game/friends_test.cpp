/*
 * Plays the game against a practice network and server, and checks what friends change on the map,
 * in the windows and in the player's saved state. A test that needs the game builds a Player,
 * whose options fix the level, the connection and the faults before the start; taps and updates
 * then act on the running game. Friends come by two ways: Crowd::join puts a crowd of the test's
 * own on the network, and transferData hands over an update as the server would send it. Much of
 * this shows only after some frames, so waits stand between an action and its check.
 */
#include "game/dataBase/friends/friends.h"
#include "game/game_notifications.h"

#include <doctest/doctest.h>

#include "game/dataBase/friends/avatars.h"
#include "game/dataBase/gameplay/level_vo.h"
#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/quests/daily_quests.h"
#include "game/dataBase/update_data_vo.h"
#include "game/services/fb_connect_manager.h"
#include "game/views/map/map_screen.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/prizes.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/connection/connection_windows.h"
#include "game/views/windows/inviteFriends/invite_window.h"
#include "game/views/windows/level/friends_panel.h"
#include "game/views/windows/level/start_windows.h"
#include "game/views/windows/messages/messages_window.h"
#include "game/views/windows/viralQuest/viral_quest_window.h"
#include "platform/app/codec.h"
#include "platform/app/url_loader.h"
#include "platform/scene/filter.h"
#include "support/crowd.h"
#include "support/levels.h"
#include "support/moon.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/render/views/definitions.h"

using namespace game;
using platform::parseJson;
using platform::Value;

namespace {

FriendsProxy& friendsOf(Player& player) { return player.proxy<FriendsProxy>(); }

// Sends the notification itself instead of tapping on the map, so it does not matter whether the
// level is in sight.
void openStartWindow(Player& player, const std::string& level) {
    player.facade.send(GameNotifications::PREPARE_LEVEL, platform::make<PrepareLevelVO>(level));
    player.waitFor<StartLevelMediator>();
}

// Goes by taps, so no other window may cover the map's buttons when it is called.
void openViralQuest(Player& player) {
    player.tap("btnAddMoney");
    player.tap("btnViralQuest");
    player.waitFor<ViralQuestMediator>();
}

}  // namespace

TEST_CASE("friends on one level stand side by side, and each can be sent a life") {
    Player player(
        {.level = 2, .also = [](LocalState& state) { state.isFBRewardRecived = true; }, .connected = true});
    int onTheFirst = 0;
    for (const char* frame : {"frame_1", "frame_2", "frame_3", "frame_4"}) {
        // A frame within 60 of the first launcher counts as standing on that level. Exactly two of
        // the four must do so, and the others are passed over.
        if (std::abs(player.visible("launcher_1")->x() - player.shown(frame)->x()) > 60) continue;
        ++onTheFirst;
        CHECK(player.canTap(std::string(frame) + ".btnHeart"));
    }
    CHECK(onTheFirst == 2);

    // Of the third the server tells while the others are still popping up.
    for (const char* id : {"2001", "2002", "2003"}) {
        const Value result = Value::object({{"levelAlias", "level_2"}, {"levelScore", 10}});
        const Value one = Value::object({{"installed", true}, {"progress", Value::list({result})}});
        transferData(Value::object({{"friends", Value::object({{id, one}})}}));
        player.facade.send(GameNotifications::DATA_UPDATED);
        // A tenth of a second is too short for the frames to finish popping up, so each update
        // meets the last one's animation.
        player.wait(0.1);
    }
    player.wait(1);
    // Equal scales mean that neither frame got stuck halfway when the next friend came.
    CHECK(player.shown("frame_5")->scaleX() == player.shown("frame_7")->scaleX());
}

TEST_CASE("he connects below a level's window, meets the birds, and logs out with all that he had") {
    Player player({.level = 9, .online = true});
    // A copy from before the connection, against which the results are compared once he has logged
    // out.
    const auto results = player.state().levelResults;
    openStartWindow(player, "level_9");
    CHECK(player.text("connect.reward") == "+30");
    player.picture("friends-connect-strip");
    player.tap("btn_fb_connect");
    player.tap("practiceSheet.btnYes");
    player.play();
    CHECK(player.state().coins >= 130);
    CHECK(player.outside.received("auth").back()["friends"].size() == 4);
    CHECK(friendsOf(player).getFriendByID("1002")->currentWorldLevel()->alias() == "level_11");
    player.picture("friends-map");

    player.tap("frame_2.btnHeart");
    // The request takes a while to arrive, so the test waits for it before it looks at its
    // contents.
    player.waitUntil([&] { return player.outside.received("sendMessage").size() == 1; });
    CHECK(player.outside.received("sendMessage")[0]["alias"] == "send_life");
    CHECK(player.visible("frame_2.mark"));

    player.tap("btnSettings");
    player.tap("btnDisconnect");
    // The connection ends some time after the tap, and only then is it worth asking whether the
    // friends are gone.
    player.waitUntil([] { return !FBConnectManager::isFBConnected(); });
    player.play();
    CHECK(friendsOf(player).generateFriendsList().empty());
    CHECK(player.state().levelResults == results);
    CHECK(player.state().curentOpenLevelAlias == "level_9");
}

TEST_CASE("Connect on the start screen needs the network, may be refused, and then starts the game") {
    // doctest runs the whole case anew for each subcase, so each has a Player of its own.
    SUBCASE("offline") {
        Player player({.plays = false});
        player.wait(4);
        player.tap("btnConnect");
        player.waitFor<NoInternetMediator>();
    }
    SUBCASE("online") {
        Player player({.level = 5, .online = true, .plays = false});
        player.wait(4);
        player.picture("friends-start-screen");
        player.tap("btnConnect");
        player.tap("practiceSheet.btnNo");
        // The refusal must leave the button alive, so the same tap is made again. In the end the
        // server has seen one auth, for the refused try sent none.
        player.tap("btnConnect");
        player.tap("practiceSheet.btnYes");
        player.waitFor<MapMediator>();
        CHECK(player.outside.received("auth").size() == 1);
        CHECK(friendsOf(player).generateFriendsListInApp().size() == 4);
    }
}

TEST_CASE("who has started without the network is known as soon as it is back") {
    // The network goes down before the game starts, not after, so the first attempt to find out
    // who plays already fails.
    Player player(
        {.level = 5, .connected = true, .around = [](test::Outside& outside) { outside.setDown(true); }});
    CHECK(player.proxy<PlayerProxy>().id().empty());
    player.outside.setDown(false);
    player.waitUntil([&] { return player.proxy<PlayerProxy>().authKey() != PlayerProxy::NO_KEY; }, 40);
    CHECK(friendsOf(player).generateFriendsListInApp().size() == 4);
}

// Runs twice. Account 1000 is the one that the network will name, so the saved state remains his;
// for 7 the state belongs to somebody else, and the game has to change over to level_1.
TEST_CASE("a network that tells who plays only after a while does not hold up the start") {
    for (const std::string formerPlayer : {"1000", "7"}) {
        CAPTURE(formerPlayer);
        const std::string levelThen = formerPlayer == "7" ? "level_1" : "level_5";
        Player player({.level = 5, .connected = true});
        player.state().fbId = formerPlayer;
        player.outside.fault("auth", "answer", 2, Value::object());  // it keeps the state of one player only
        // Counts what was sent before the change, so that the loop at the end looks only at later
        // pushes.
        const std::size_t pushes = player.outside.received("mergeProgress").size();
        // The profile comes after 40 seconds. The map must be there long before that, and the wait
        // of 60 below reaches beyond it.
        Crowd::join(player, [](Crowd& its) { its.profileAfterMs = 40'000; });
        CHECK(player.sees<MapMediator>());
        CHECK(player.proxy<PlayerProxy>().id().empty());
        player.wait(60);
        CHECK(player.proxy<PlayerProxy>().id() == "1000");
        CHECK(player.proxy<PlayerProxy>().avatarDef()->urn == "bitmaps/friends/chick.png");
        // Another account has a state of its own, and the screen shows it.
        CHECK(player.state().curentOpenLevelAlias == levelThen);
        const auto sent = player.outside.received("mergeProgress");
        // No push may carry the level of the other account, or one player's progress would be
        // merged into another's.
        for (std::size_t i = pushes; i < sent.size(); ++i) CHECK(sent[i]["curentLvl"] == levelThen);
    }
}

TEST_CASE("friends are gathered page by page, up to a limit and up to an empty page") {
    Player player({.connected = true});
    struct Row {
        int count, pageSize;
        bool endless;
        std::size_t kept;
        int pagesAsked;
    };
    // The first page is not among those counted. With 25 on a page, three more make 100, the
    // limit. With 30 on a page, the third one asked for would make 120, so it is left out whole
    // and 90 stay. Where pages never end, 25 and 5 friends are followed by an empty page, which
    // ends the search after two.
    for (const Row row : {Row{0, 25, false, 0, 0},
                          {300, 25, false, 100, 3},
                          {300, 30, false, 90, 3},
                          {30, 25, true, 30, 2}}) {
        CAPTURE(row.kept);
        const auto crowd = Crowd::join(player, [&](Crowd& its) {
            its.count = row.count, its.pageSize = row.pageSize, its.pagesNeverEnd = row.endless;
        });
        CHECK(friendsOf(player).generateFriendsListInApp().size() == row.kept);
        CHECK(crowd->pagesAsked == row.pagesAsked);
    }
    CHECK(player.outside.received("auth").back()["birthday"] == "1990-03-15");
}

TEST_CASE(
    "a friend stands on the furthest level that is known, and a leaderboard has the two best and the "
    "player") {
    Player player({.level = 6});
    const LevelData& level = *player.proxy<ProgressProxy>().getLevelByAlias("level_3");
    const int own = level.reachedScore();
    // Writes a board as one string, each row as its place and the friend's id, or "me" for the row
    // without a friend: "1c 2b 4me " is c, b and the player in fourth place.
    const auto board = [&](const LevelData& of) {
        std::string rows;
        for (const auto& row : leaderboardOf(of, friendsOf(player), 3))
            rows += std::to_string(row.number) + (row.data ? row.data->id() : "me") + ' ';
        return rows;
    };
    const auto tell = [](const std::string& id, const std::string& alias, int score) {
        const Value result = Value::object({{"levelAlias", alias}, {"levelScore", score}});
        const Value entry = Value::object({{"installed", true}, {"progress", Value::list({result})}});
        transferData(Value::object({{"friends", Value::object({{id, entry}})}}));
    };
    // Nothing is known of this friend's results, and yet a row is given to x, below those who have
    // a score.
    transferData(parseJson(R"({"friends": {"x": {"availableSendLife": false}}})"));
    CHECK(board(level) == "1me 2x ");
    tell("a", "level_3", own);
    // With equal scores the player stands before the friend.
    CHECK(board(level) == "1me 2a 3x ");
    tell("b", "level_3", own + 20);
    tell("c", "level_3", own + 30);
    tell("d", "level_3", own + 10);
    // The scores are own + 30 for c, own + 20 for b and own + 10 for d. There is room for three
    // rows, so d gives way to the player, who keeps his true place, the fourth.
    CHECK(board(level) == "1c 2b 4me ");
    // The player has not won level_6 yet and so has no row there, nor have the friends who are
    // known to be on level_3.
    CHECK(board(*player.proxy<ProgressProxy>().getLevelByAlias("level_6")) == "1x ");

    // The order is deliberate: level_7 comes after level_30 and must not pull the friend back. A
    // level that the game does not have is dropped, and the moon is counted apart from the world.
    for (const char* alias : {"level_30", "level_7", "level_9999", "moon_2"}) tell("a", alias, 1);
    const FriendData& a = *friendsOf(player).getFriendByID("a");
    CHECK(a.currentWorldLevel()->alias() == "level_30");
    CHECK(a.currentMoonLevel()->alias() == "moon_2");
    CHECK(!a.getLevel("level_9999"));
}

TEST_CASE("an avatar is a disc, whatever the picture") {
    using platform::Bitmap;
    // From a single pixel to a strip that is far wider than high: each has to be scaled and
    // cropped to the same square.
    for (const auto& [width, height] : {std::pair{1, 1}, {3000, 7}, {640, 480}}) {
        Bitmap picture(width, height);
        std::ranges::fill(picture.pixels, Bitmap::pixel(10, 20, 30));
        const Bitmap avatar = cutAvatar(picture);
        // The lowest point in the middle still belongs to the disc, while the corner lies outside
        // it and is fully clear.
        CHECK(avatar.at(AVATAR_SIZE / 2, AVATAR_SIZE - 3) == Bitmap::pixel(10, 20, 30));
        CHECK(avatar.at(5, 5) == 0);
    }
    // An unpainted picture comes out in this pale colour, not as a hole in the disc.
    CHECK(cutAvatar(Bitmap(8, 8)).at(50, 50) == Bitmap::pixel(255, 250, 240));
}

TEST_CASE("an avatar from the web replaces the stranger; one that is huge, broken or never comes does not") {
    using platform::Bitmap;
    const std::string host = "https://pictures.invalid/face?of=";
    const platform::Bytes png = encodePng(Bitmap(160, 160));
    const std::string page = "<html>Log in</html>";
    // The number beside an answer is its delay in seconds, and the id is also the end of the
    // avatar's link.
    struct Row {
        std::string id;
        platform::UrlLoader::LateAnswer served;
        bool isShown = false;
    };
    // Only the first two are good pictures. The page comes with status 200, so the status alone
    // does not prove a picture, and the cut one begins like a proper PNG and ends in the middle.
    const std::vector<Row> rows{
        {"png", {{png, 200, {}}, 3}, true},
        {"jpeg", {{encodeJpeg(Bitmap(900, 600)), 200, {}}, 3}, true},
        {"huge", {{encodePng(Bitmap(20'000, 2)), 200, {}}, 3}},
        {"cut", {{{png.begin(), png.begin() + std::ssize(png) / 2}, 200, {}}, 3}},
        {"page", {{{page.begin(), page.end()}, 200, {}}, 3}},
        {"gone", {{{}, 404, "Not found"}, 3}},
        {"silent", {{{}, 0, "Timeout was reached"}, 3600}},
    };
    Player player({.level = 9, .connected = true, .errors = {host}});
    std::size_t downloads = 0;
    auto& network = platform::UrlLoader::otherNetwork;
    // Takes over only the links of this test and passes the rest on to the former function, which
    // the capture has copied. The count shows later whether a link was loaded twice.
    network = [&, server = network](const platform::UrlRequest& request) {
        if (!request.url.starts_with(host)) return server(request);
        ++downloads;
        return std::ranges::find(rows, request.url.substr(host.size()), &Row::id)->served;
    };
    // Demands a complete definition even for a stranger, so a face is never left without a
    // texture. The double parentheses are needed because doctest cannot take a bare && apart.
    const auto textureOf = [&](const std::string& id) {
        auto* avatar =
            dynamic_cast<tarvex::ImageDefinition*>(friendsOf(player).getFriendByID(id)->avatarDef());
        REQUIRE((avatar && avatar->isComplete()));
        return avatar->config()->texture();
    };

    Value state;
    for (const Row& row : rows)
        state.edit("friends").set(row.id, Value::object({{"installed", true}, {"avatar", host + row.id}}));
    transferData(state);
    // One second is less than the three that the quickest answer takes, so here everybody still
    // wears the stranger's face.
    player.wait(1);
    std::map<std::string, platform::Ref<platform::Texture>> strangers;
    for (const Row& row : rows) strangers[row.id] = textureOf(row.id);
    // Now four seconds have passed, and each answer but the silent one has arrived.
    player.wait(3);
    for (const Row& row : rows) {
        CAPTURE(row.id);
        // The texture has to change where a good picture came and must be the same one elsewhere.
        CHECK((textureOf(row.id) != strangers[row.id]) == row.isShown);
        CHECK(textureOf(row.id)->width() == AVATAR_SIZE);
    }

    // A GPU that has lost everything gets each face back as it was.
    player.facade.send(tarvex::BaseNotifications::CONTEXT3D_CREATE);
    player.wait(1);
    for (const Row& row : rows) CHECK(textureOf(row.id)->width() == AVATAR_SIZE);

    // Nothing is asked for again, and neither a window nor a reload waits for the silent one.
    transferData(state);
    openWindow<AskMediator>(ConfigWindows::ASK_LIFE);
    player.waitFor<AskMediator>();
    // One download for each row, although the same state has been transferred twice.
    CHECK(downloads == rows.size());
    // The silent answer is due only after an hour, so it is still outstanding while the game loads
    // anew.
    player.facade.send(GameNotifications::RELOAD_GAME);
    player.play();
}

TEST_CASE("an avatar's link opens no file but a bird's portrait") {
    Player player;
    const std::string file = (player.folder / "private.png").string();
    // A real PNG, so if a link to it fails, that is because of the link and not of the picture.
    platform::Files::replace(file, encodePng(platform::Bitmap(8, 8)));
    // Each link gets a friend of its own, named after it, so no avatar is left over from the link
    // before.
    const auto avatarOf = [&](const std::string& link) {
        const Value entry = Value::object({{"avatar", link}});
        transferData(Value::object({{"friends", Value::object({{"of " + link, entry}})}}));
        player.wait(0.2);
        return friendsOf(player).getFriendByID("of " + link)->avatarDef();
    };
    const auto* stranger = avatarOf("");
    REQUIRE(stranger);
    CHECK(avatarOf("bitmaps/friends/raven.png") != stranger);
    for (const std::string& link : {"file://" + file, file + "?http://", std::string("bitmaps/start.jpg"),
                                    std::string("bitmaps/friends/../start.jpg")}) {
        CAPTURE(link);
        CHECK(avatarOf(link) == stranger);
    }
}

TEST_CASE(
    "the windows of a level show the friends' results; a heart sends one life, and a win can be shared") {
    Player player({.level = 9, .connected = true});
    // From here on the practice sheets are agreed to without a tap on their buttons.
    player.outside.agrees = true;
    openStartWindow(player, "level_9");
    player.picture("friends-start-level");
    CHECK(!player.visible("board_3"));
    player.tap("board_1.playerHeart");
    player.wait(1);
    // The heart goes once the life is sent, so a second one cannot be sent from the same row.
    CHECK(!player.visible("board_1.playerHeart"));
    CHECK(player.outside.received("sendMessage").size() == 1);

    startLevel(player, "level_9");
    winLevel(player);
    player.wait(1);
    CHECK(player.text("board_1.txtPlayerName") == "You");
    // After the win the player leads and his friend has moved to the second row, still without a
    // heart.
    CHECK(!player.visible("board_2.playerHeart"));
    player.picture("friends-level-complete");
    player.tap("btnShare");
    player.waitFor<MapMediator>();
    CHECK(player.outside.sheets.back().kind == platform::PracticeSheet::Kind::share);
}

TEST_CASE("a result that comes while a level's window is open takes its place there") {
    Player player({.level = 9, .connected = true});
    openStartWindow(player, "level_9");
    const std::string first = player.text("board_1.txtPlayerName");
    // Transferred without a notification or a wait after it: the open window has to take up the
    // new result at once.
    transferData(parseJson(R"({"friends": {"7": {"installed": true, "firstName": "Alba",
        "progress": [{"levelAlias": "level_9", "levelScore": 9999999}]}}})"));
    CHECK(player.text("board_1.txtPlayerName") == "Alba");
    // The former leader is not lost but moves down by one.
    CHECK(player.text("board_2.txtPlayerName") == first);
}

TEST_CASE("a friend gets one life a day, from the map or from a level's window") {
    Player player({.level = 12, .connected = true});
    // Counts the marks on the four frames of the map, which tell who has had his life today.
    const auto friendsWhoHadOne = [&] {
        int count = 0;
        for (int i = 1; i <= 4; ++i) count += player.visible("frame_" + std::to_string(i) + ".mark") ? 1 : 0;
        return count;
    };
    player.outside.agrees = true;
    CHECK(friendsWhoHadOne() == 0);
    openStartWindow(player, "level_12");
    player.tap("board_1.playerHeart");
    player.wait(1);
    // The life was sent in the window, and the map is looked at only after that has closed.
    player.tap("btnClose");
    player.waitUntilGone<StartLevelMediator>();
    CHECK(friendsWhoHadOne() == 1);
    // The mark survives a restart, so it is kept in the saved state; a day later it has run out.
    player.restart();
    CHECK(friendsWhoHadOne() == 1);
    player.restart(24 * 60 * 60);
    CHECK(friendsWhoHadOne() == 0);
}

TEST_CASE("the map waits two seconds for the friends, and each takes his place when he comes") {
    // Only the first answer is held back, by nine seconds, which is longer than the map is willing
    // to wait.
    Player player({.level = 9, .connected = true, .around = [](test::Outside& outside) {
                       outside.fault("leaderBoard", "delay", 1, 9);
                   }});
    CHECK(player.sees<MapMediator>());
    player.picture("friends-map-awaited");
    CHECK(!player.visible("frame_1"));
    // Some of the nine seconds went by during the start, so this wait is enough.
    player.wait(9);
    player.picture("friends-map-come");
    CHECK(player.visible("frame_1"));
}

TEST_CASE("friends whose results get lost stand on the map when they are asked for again") {
    // Two requests are lost before the server gets them, so the map opens without friends and must
    // ask again by itself.
    Player player({.level = 9,
                   .also = [](LocalState& state) { state.isFBRewardRecived = true; },
                   .connected = true,
                   .around = [](test::Outside& outside) { outside.fault("leaderBoard", "dropBefore", 2); },
                   .errors = {"request: leaderBoard"}});
    CHECK(!player.visible("frame_1"));
    player.waitUntil([&] { return player.visible("frame_1") != nullptr; }, 60);
}

TEST_CASE("friends of whom the network tells after half a minute stand on the map then") {
    Player player({.level = 9, .connected = true});
    Crowd::join(player, [](Crowd& its) {
        its.count = 4;
        its.profileAfterMs = 30'000;
        // Gives the crowd the birds' ids, 1001 to 1004, in place of its own, which begin at 2000.
        its.edit = [](int i, Value& one) { one.set("id", std::to_string(1001 + i)); };
    });
    // Opened while the profile is still on its way: the window must say so, and later fill its
    // rows without being opened again.
    openWindow<AskMediator>(ConfigWindows::ASK_LIFE);
    player.waitFor<AskMediator>();
    player.picture("friends-ask-awaited");
    CHECK(player.reads("on their way"));
    player.waitUntil([&] { return player.visible("row_3") != nullptr; }, 40);
    player.tap("btnClose");
    player.waitUntilGone<AskMediator>();
    player.waitUntil([&] { return player.visible("frame_1") != nullptr; });
    // The server has been told of the friends as well, by an auth that was sent after they were
    // known.
    CHECK(player.outside.received("auth").back()["friends"].size() == 4);
    player.wait(1);
    player.picture("friends-map-late");
}

TEST_CASE("one lost request does not leave the moon without friends") {
    Player player({.level = 41, .connected = true, .errors = {"request: moonLeaderBoard"}});
    player.outside.fault("moonLeaderBoard", "dropBefore", 2);
    flyToMoon(player);
    CHECK(!player.visible("frame_4"));
    // The first visit has to do without friends. Each of the two later ones must have them, so the
    // failure is not remembered as an empty list.
    for (int visit = 0; visit < 2; ++visit) {
        player.tap("btnWorld");
        arriveOn<PlanetMediator>(player);
        flyToMoon(player);
        CHECK(player.visible("frame_4"));
    }
    CHECK(player.outside.received("moonLeaderBoard").size() == 3);
}

TEST_CASE("a life is sent when the network says so, and counts when the server does") {
    // The heart flies as soon as the network agrees, but the life counts only when the server has
    // it. So a letter lost on the way flies without counting, while a cancelled one does neither.
    struct Row {
        const char* name;
        const char* cancelsFor;
        int lostLetters;
        bool flies, counts;
    };
    for (const Row& row : {Row{"sent", "", 0, true, true},
                           {"cancelled", "2000", 0, false, false},
                           {"lost on its way to the server", "", 2, true, false}}) {
        CAPTURE(row.name);
        Player player({.level = 9, .connected = true, .errors = {"request: sendMessage"}});
        Crowd::join(player, [&](Crowd& its) { its.count = 1, its.cancelsFor = row.cancelsFor; });
        transferData(parseJson(
            R"({"friends": {"2000": {"progress": [{"levelAlias": "level_9", "levelScore": 100}]}}})"));
        // With a count of 0 no letter is lost.
        player.outside.fault("sendMessage", "dropBefore", row.lostLetters);
        player.outside.answerWith("sendMessage", Value::list({"2000"}));
        openStartWindow(player, "level_9");
        player.tap("board_1.playerHeart");
        // Short enough to catch the heart in its flight.
        player.wait(0.2);
        CHECK((player.visible("board_1.farewell.flying") != nullptr) == row.flies);
        // Long enough for a lost letter to be given up, after which the heart is back in its
        // place.
        player.wait(10);
        CHECK((player.visible("board_1.playerHeart") == nullptr) == row.counts);
        player.tap("btnClose");
        player.waitUntilGone<StartLevelMediator>();
        // The map must agree with the window on whether the life was sent.
        CHECK((player.visible("frame_1.mark") != nullptr) == row.counts);
    }
}

TEST_CASE("the viral quest counts the levels that are won, not the open one") {
    Player player({.level = 15, .connected = true});
    openViralQuest(player);
    // At level 15 the player has won levels 1 to 14, so the count is one below the open level.
    CHECK(player.text("task_0.txtCount") == "14/15");
}

TEST_CASE("a double tap opens one dialog, and a refused post ticks nothing") {
    Player player({.level = 16, .connected = true});
    const auto tapTwice = [&](const char* name) {
        // The place is looked up once, before the first tap. The second tap then falls on the same
        // spot, even if a dialog lies over the button by then.
        const platform::Point place = Player::placeToTap(name).value();
        for (int i = 0; i < 2; ++i) player.tap(place);
        player.wait(1);
    };
    openViralQuest(player);
    tapTwice("btn_3");
    CHECK(player.outside.sheets.size() == 1);
    player.tap("practiceSheet.btnNo");
    player.wait(1);
    CHECK(!player.state().viralQuestPosted);
    tapTwice("btn_1");
    player.waitFor<InviteFriendMediator>();
    tapTwice("btnSend");
    player.tap("practiceSheet.btnYes");
    player.wait(2);
    // One sheet for the refused post and one for the invitation, though each button was tapped
    // twice.
    CHECK(player.outside.sheets.size() == 2);
    CHECK(player.outside.received("invite").size() == 1);
    CHECK(player.windows().empty());
}

TEST_CASE("the raven is invited and comes; with a post the viral quest is done, and pays once") {
    // A daily quest that asks for two friends, so that one who comes moves it to 1 and does not
    // finish it.
    const auto inviteTwo = [](LocalState& state) {
        state.dailyQuestsArray = parseJson(R"([{"id": 1, "cha": "father", "cond": "invite_friends",
            "cond_op": 2, "reward": [{"type": "coins", "count": 1}]}])");
    };
    Player player({.level = 16, .also = inviteTwo, .connected = true});
    player.outside.agrees = true;
    openViralQuest(player);
    player.picture("friends-viral-quest");
    CHECK(!player.canTap("btnTakePrize"));
    player.tap("btn_3");
    // The post counts only when the network has confirmed it, so the test waits for the state and
    // not for the tap.
    player.waitUntil([&] { return player.state().viralQuestPosted; });
    player.tap("btn_1");
    player.waitFor<InviteFriendMediator>();
    player.picture("friends-invite");
    player.tap("btnSend");
    player.waitUntil([&] { return player.outside.received("invite").size() == 1; });
    openViralQuest(player);
    player.picture("friends-viral-quest-invited");
    CHECK(player.text("task_1.text").starts_with("Sent!"));

    int coins = player.state().coins;
    player.restart();
    // The five coins for the raven are there right after the restart, before his message has been
    // touched.
    CHECK(player.state().coins == coins + 5);
    player.waitFor<MessagesMediator>();
    CHECK(player.text("row_0.messageText").starts_with("Raven"));
    CHECK(player.proxy<DailyQuestsProxy>().getActualTask(1)->progress() == 1);
    player.tap("row_0.messageBtn");
    player.waitUntilGone<MessagesMediator>();
    // The message only tells of what has been paid already, so closing it asks nothing of the
    // server.
    CHECK(player.outside.received("acceptMessage").empty());

    openViralQuest(player);
    player.tap("btnTakePrize");
    // The 50 coins are still on their way to the counter when the button has just been tapped.
    CHECK(Prizes::awaited<CoinsProduct>() == 50);
    player.wait(1);
    player.picture("friends-viral-quest-done");
    // The sum is reckoned from the coins before the raven came, so it takes both his 5 and the
    // prize of 50.
    coins += 5 + 50;
    CHECK(player.proxy<PlayerProxy>().coins() == coins);
    CHECK(player.state().unlimitLivesCount > 3500);
    // Killed, not closed: the prize must have been saved by itself, and the next start must not
    // pay it again.
    player.killAndRestart();
    CHECK(player.state().coins == coins);
    CHECK(!ViralQuestMediator::isOffered());
}

TEST_CASE(
    "a network that tells of friends who do not play has them on a tab, in the nests and on the boards") {
    Player player({.level = 9, .connected = true});
    const auto crowd = Crowd::join(player, [](Crowd& its) { its.count = 20; });
    // Read before the proxy is deleted, since its successor has to find the same content.
    const std::string content = player.proxy<tarvex::AppProxy>().storageURL();
    player.facade.model.del<tarvex::AppProxy>();
    const auto app = player.facade.model.reg<tarvex::AppProxy>();
    app->setDirectoryLocation(content);
    app->setConfig(parseJson(R"({"values": {"buildVersion_android": "30"},
                                 "configs": {"windows": "settings/windows/referrer.json",
                                             "requests": "settings/requests.json"}})"),
                   {});
    // The new proxy poses as VK, whose network also tells of friends who do not play.
    app->setPlatform(tarvex::AppProxy::VK);
    // Without "installed" this friend counts as one who does not play, and he is the only one of
    // that kind here.
    transferData(
        parseJson(R"({"friends": {"7": {"firstName": "Alba", "avatar": "bitmaps/friends/raven.png"}}})"));

    openWindow<AskMediator>(ConfigWindows::ASK_LIFE);
    player.waitFor<AskMediator>();
    CHECK(player.visible("btnSend")->filter());  // it looks as dead as it is
    player.tap("row_0");
    // One chosen row is enough to bring the button to life.
    CHECK_FALSE(player.visible("btnSend")->filter());
    player.swipe({325, 800}, {325, 560});
    player.wait(1);
    const double scrolled = player.visible("list.rows")->y();
    CHECK(scrolled < 0);
    player.tap("AllFriendsPage");
    // The other tab has a scroll position of its own and begins at the top.
    CHECK(player.visible("list.rows")->y() == 0);
    player.tap("row_0");
    player.picture("friends-ask-tabs");
    player.tap("btnSend");
    player.tap("GameFriendsPage");
    // The tolerance is relative: it lets about half the scrolled distance pass, but a list that
    // has jumped back to 0 fails.
    CHECK(player.visible("list.rows")->y() == doctest::Approx(scrolled).epsilon(0.5));
    player.tap("btnSend");
    player.waitUntilGone<AskMediator>();
    // Each tab sends to its own choice, and the row chosen before the change of tabs was still
    // chosen afterwards.
    CHECK(crowd->dialogs == "7 2000 ");

    openStartWindow(player, "level_9");
    player.tap("board_1.btnAdd");
    player.waitForText("Invited");
    player.tap("btnSendToAll");
    player.waitFor<InviteFriendMediator>();
    player.picture("friends-invite-named");
    // Only one friend does not play, so there is no second one to invite.
    CHECK(!player.visible("oneFriend1.btnInvite"));
    player.tap("oneFriend0.btnInvite");
    player.waitUntil([&] { return player.outside.received("invite").size() == 3; });
    CHECK(player.outside.received("invite").back()["users"] == Value::list({"7"}));
    player.tap("btnClose");
    // The start window lies below and can be used again once the other has closed.
    player.waitUntil([&] { return player.canTap("btnPlay"); });
}

TEST_CASE("who is not connected is offered that in the place of any list") {
    Player player({.level = 9, .language = "de"});
    // The window's type appears in no argument and cannot be deduced, so the calls below name it
    // through operator().
    const auto check = [&]<class Window>(const char* picture, auto... args) {
        openWindow<Window>(args...);
        player.waitFor<Window>();
        player.picture(picture);
        CHECK(player.canTap("btn_fb_connect"));
        // Without a connection there is nobody to send to, so the button to connect replaces the
        // one to send.
        CHECK(!player.visible("btnSend"));
        player.tap("btnClose");
        player.waitUntilGone<Window>();
    };
    check.operator()<AskMediator>("friends-ask-unconnected", ConfigWindows::ASK_BALLOON);
    check.operator()<InviteFriendMediator>("friends-invite-unconnected");
    check.operator()<ViralQuestMediator>("friends-viral-unconnected");
}
