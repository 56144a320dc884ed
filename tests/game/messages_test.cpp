/*
 * Follows the letters between friends from the window that asks, through the requests to the test
 * server and its answers, to the lives, balloons and gate helpers in the saved state. A Player
 * runs the game against an outside world that can drop, delay or replace answers, while a Crowd
 * supplies friends. The usual path is to open the ask window, send, restart later so that replies
 * have come, and accept the letters; many cases then kill and restart the game, because a gift
 * must be saved and must not come twice.
 */
#include "game/dataBase/messages/messages.h"

#include <doctest/doctest.h>

#include <random>

#include "game/dataBase/friends/friends.h"
#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/hearts/hearts.h"
#include "game/dataBase/quests/quest.h"
#include "game/dataBase/update_data_vo.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/gates/gate_window.h"
#include "game/views/windows/inviteFriends/invite_window.h"
#include "game/views/windows/messages/messages_window.h"
#include "support/crowd.h"

using namespace game;
using platform::Value;

namespace {

// Seconds to let pass at a restart so that the asked friends have answered.
constexpr int longestReply = 10 * 60;

int lettersOf(Player& player) { return player.proxy<MessagesProxy>().messagesCount(); }

void openAskWindow(Player& player, int askType) {
    openWindow<AskMediator>(askType);
    player.waitFor<AskMediator>();
}

// Needs the ask window open. The second tap on the send button must change nothing, and the last
// second gives the request time to go out.
void askEverybody(Player& player) {
    player.tap("selectAll");
    player.picture("friends-ask");
    player.tap("btnSend");
    player.tap("btnSend");
    player.waitUntilGone<AskMediator>();
    player.wait(1);
}

// Brings the letters in as a piece of server data, so no friend has to be asked first; the window
// opens from the letter button, which is hidden while there are none.
void openLetters(Player& player, const std::vector<std::pair<std::string_view, int>>& letters) {
    Value state;
    for (const auto& [type, sender] : letters)
        state.edit("messagesData").edit("list").push(Value::object({{"type", type}, {"friendID", sender}}));
    transferData(state);
    player.tap("letter");
    player.waitFor<MessagesMediator>();
}

}  // namespace

TEST_CASE("he asks for lives, and has each of them once after the next start") {
    Player player({.level = 9, .lives = 0, .connected = true, .errors = {"\nrequest: "}});
    player.tap("btnAddLife");
    player.tap("btnGetLives");
    player.waitFor<AskMediator>();
    // Nobody is ticked yet, so this sends nothing and the window stays open for the next step.
    player.tap("btnSend");
    player.wait(1);
    CHECK(player.outside.received("sendMessage").empty());
    askEverybody(player);
    CHECK(player.outside.received("sendMessage").size() == 1);

    player.restart(longestReply);
    player.waitFor<MessagesMediator>();
    player.picture("friends-letters");
    REQUIRE(lettersOf(player) == 4);
    // The first answer gets lost and the button is tapped twice, yet only one life may come: 4
    // letters become 3 and 0 lives become 1.
    player.outside.fault("acceptMessage", "dropAfter");
    player.tap("row_0.messageBtn");
    player.tap("row_0.messageBtn");
    player.waitUntil([&] { return lettersOf(player) == 3; });
    CHECK(player.state().lives == 1);
    player.wait(0.5);
    // One letter is thrown away here, which leaves two for the next button: 1 life + 2 makes the 3
    // checked below.
    player.tap("row_0.messageCancel");
    player.wait(0.5);
    player.tap("btnAccept");
    player.waitUntilGone<MessagesMediator>();
    CHECK(player.proxy<HeartsProxy>().count() == 3);
    CHECK(!player.visible("letter"));

    // The birds answer once a day.
    openAskWindow(player, ConfigWindows::ASK_LIFE);
    askEverybody(player);
    player.killAndRestart(longestReply);
    CHECK(player.state().lives == 3);
    CHECK(lettersOf(player) == 0);

    player.restart(24 * 60 * 60);
    CHECK(lettersOf(player) == 1);
}

TEST_CASE("a gift comes once, on top of a full set, though its answer gets lost") {
    for (const bool quits : {false, true}) {
        CAPTURE(quits);
        Player player({.level = 9, .lives = 5, .connected = true, .errors = {"\nrequest: "}});
        openAskWindow(player, ConfigWindows::ASK_LIFE);
        askEverybodyAndComeBack(player);
        // Both the first attempt and the repeat lose their answer. The server has the acceptance,
        // but the game may not add a life or drop the letter before it hears so.
        player.outside.fault("acceptMessage", "dropAfter", 2);
        player.tap("row_0.messageBtn");
        player.wait(5);
        REQUIRE(player.outside.received("acceptMessage").size() == 2);
        // One round goes on in the same run, the other starts anew with the acceptance still open.
        if (quits) {
            player.killAndRestart();
            player.waitFor<MessagesMediator>();
        }
        CHECK(player.state().lives == 5);
        CHECK(lettersOf(player) == 4);
        player.tap("row_1.messageBtn");
        // Fewer than four, not exactly three, because the letter tapped before may be settled at
        // the same time.
        player.waitUntil([&] { return lettersOf(player) < 4; });
        player.outside.fault("mergeProgress", "dropBefore", 2);
        player.tap("btnAccept");
        player.waitUntilGone<MessagesMediator>();
        player.killAndRestart();
        // 5 lives and 4 gifts make 9: each gift has come, and the limit of a full set has cut none
        // off.
        CHECK(player.state().lives == 9);
        CHECK(lettersOf(player) == 0);
    }
}

// He has more than a full set, so that none grows by itself.
TEST_CASE("gifts come once, and lives are spent once, whatever gets lost between the two") {
    for (const unsigned seed : {1u, 2u, 3u, 4u}) {
        CAPTURE(seed);
        // A seeded generator makes a failing round repeatable; CAPTURE names its seed.
        std::mt19937 chance(seed);
        Player player({.level = 9, .lives = 9, .connected = true, .errors = {"\nrequest: "}});
        openAskWindow(player, ConfigWindows::ASK_LIFE);
        askEverybodyAndComeBack(player);
        const int gifts = lettersOf(player);
        REQUIRE(gifts == 4);
        int spent = 0;
        const auto takeLetter = [&] {
            const MessageList letters = player.proxy<MessagesProxy>().generateItemsList();
            if (!letters.empty())
                player.facade.send(GameNotifications::ACCEPT_MESSAGE, letters[chance() % letters.size()]);
        };
        const auto spendLife = [&] {
            // Spends only above the full set. Below it lives would grow back with time and upset
            // the sum at the end.
            if (player.state().lives <= LocalState::LIVE_MAX_COUNT) return;
            player.state().earth().charge(platform::Clock::epochMs());
            player.state().save();
            ++spent;
        };
        for (int deed = 0; deed < 20; ++deed) {
            // About half of the deeds are preceded by a fault, twice as often in saving progress
            // as in accepting a letter, lost either on the way there or on the way back.
            if (chance() % 2 == 0)
                player.outside.fault(chance() % 3 ? "mergeProgress" : "acceptMessage",
                                     chance() % 2 ? "dropBefore" : "dropAfter", 2);
            switch (chance() % 5) {
                case 0:
                    player.killAndRestart();
                    break;
                case 1:
                    player.facade.send(GameNotifications::SEND_OFFLINE_PROGRESS);
                    break;
                case 2:
                    takeLetter();
                    break;
                default:
                    spendLife();
                    break;
            }
            player.wait(1);
        }
        // Faults set earlier may still be waiting, so the letters are taken with patience and a
        // limit instead of once each.
        for (int tries = 0; lettersOf(player) > 0 && tries < 20; ++tries) takeLetter(), player.wait(5);
        player.killAndRestart();
        CHECK(lettersOf(player) == 0);
        // Every gift counts once and every spent life once: with 4 gifts and 3 lives spent, 10
        // must be left.
        CHECK(player.state().lives == 9 + gifts - spent);
    }
}

TEST_CASE("a request to friends waits for a login that comes late") {
    Player player({.level = 9,
                   .lives = 0,
                   .connected = true,
                   .around = [](test::Outside& outside) { outside.fault("auth", "dropBefore", 2); },
                   .errors = {"request: auth"}});
    openAskWindow(player, ConfigWindows::ASK_LIFE);
    askEverybody(player);
    // Two logins are lost, so the request has to wait; it goes out when a later login succeeds.
    CHECK(player.outside.received("sendMessage").empty());
    player.waitUntil([&] { return player.outside.received("sendMessage").size() == 1; }, 60);
    player.wait(1);
    CHECK(player.windows() != doctest::Contains("SessionUndefined"));
}

TEST_CASE("a life that he gives by letter counts for his tasks") {
    Player player({.level = 9, .connected = true});
    player.outside.agrees = true;
    openLetters(player, {{SrvAcceptMessageType::ACCEPT_LIFE_ASK, 1002}});
    int given = 0;
    // Replaces the quests' link with one that counts reports of this task; it has to be in place
    // before the letter is answered.
    Quest::iDQProxy = {&player.state(), [&](std::string_view task, double) { given += task == "send_life"; }};
    player.tap("row_0.messageBtn");
    player.wait(10);
    CHECK(given == 1);
}

TEST_CASE("a letter names its sender, and the window for friends says what it asks of them") {
    using Type = SrvAcceptMessageType;
    struct Letter {
        std::string_view type, text;
    };
    for (const auto& [type, text] : {Letter{Type::ACCEPT_LIFE, "Mother sends you a life."},
                                     {Type::ACCEPT_LIFE_ASK, "Mother has none left."},
                                     {Type::ACCEPT_BALLOON, "Mother sends you a balloon."},
                                     {Type::ACCEPT_HELPING, "Mother needs your help."},
                                     {Type::ACCEPT_HELPING_MOON, "Mother cannot get past."}}) {
        Player player({.level = 9, .connected = true});
        openLetters(player, {{type, 1002}});
        CHECK(player.text("row_0.messageText") == text);
    }
    // A server may have words of its own.
    for (const char* words : {R"([{"type": "accept_life", "text": "window_messages_title"}])",
                              R"({"gift": {"type": "accept_life", "text": "window_messages_title"}})"}) {
        // Both shapes, a list and an object with named entries, have to be read. The text is a
        // key, so the row shows its translation and not the key.
        CAPTURE(words);
        Player player({.level = 9, .connected = true});
        transferData(
            Value::object({{"messages", Value::object({{"messages", platform::parseJson(words)}})}}));
        openLetters(player, {{Type::ACCEPT_LIFE, 1002}});
        CHECK(player.text("row_0.messageText") == "LETTERS");
    }

    struct Purpose {
        int askType;
        std::string_view title, description;
    };
    Player player({.level = 9, .connected = true});
    for (const Purpose& its :
         {Purpose{ConfigWindows::ASK_HELP, "ASK FOR HELP",
                  "Three friends open the gate.\nThey’ll write back a bit later."},
          {ConfigWindows::ASK_HELP_MOON, "ASK FOR HELP", "A friend can chase the crow away."},
          {ConfigWindows::ASK_LIFE, "ASK FOR LIVES", "Who has a life to spare?"},
          {ConfigWindows::SEND_LIFE, "SEND LIVES", "It costs you nothing."},
          {ConfigWindows::ASK_BALLOON, "ASK FOR BALLOONS", "Who has a balloon to spare?"},
          {ConfigWindows::SEND_BALLOON, "SEND BALLOONS", "It costs you nothing."},
          {ConfigWindows::SEND_HELP_MOON, "SEND HELP", "It costs you nothing."}}) {
        openAskWindow(player, its.askType);
        CHECK(player.text("txtTitle") == its.title);
        CHECK(player.text("txtDescription") == its.description);
        player.tap("btnClose");
        player.waitUntilGone<AskMediator>();
    }
}

TEST_CASE("a friend who was asked for one thing may still be asked for all others") {
    struct Errand {
        int askType;
        // The permission that this errand uses up, as a pointer to member, so that one loop can
        // check all of them.
        bool Permissions::* spent;
    };
    constexpr Errand errands[]{{ConfigWindows::ASK_HELP, &Permissions::sendEpisodeHelp},
                               {ConfigWindows::ASK_LIFE, &Permissions::sendAskLife},
                               {ConfigWindows::SEND_LIFE, &Permissions::sendLife},
                               {ConfigWindows::ASK_HELP_MOON, &Permissions::sendHelpMoon},
                               {ConfigWindows::ASK_BALLOON, &Permissions::sendAskBalloon},
                               {ConfigWindows::SEND_BALLOON, &Permissions::sendBalloon}};
    Player player({.level = 9, .connected = true});
    player.outside.agrees = true;
    for (const Errand& errand : errands) {
        CAPTURE(errand.askType);
        // Gives every permission back, since the round before has used one up.
        transferData(platform::parseJson(
            R"({"friends": {"1002": {"availableHelpEpisode": true, "availableAskLife": true,
                "availableSendLife": true, "availableHelpMoon": true, "availableAskBalloon": true,
                "availableSendBalloon": true}}})"));
        openAskWindow(player, errand.askType);
        askEverybody(player);
        const Permissions& left = player.proxy<FriendsProxy>().getFriendByID("1002")->permissions();
        // Only the flag of the errand just done may be false; the other five must still be true.
        for (const Errand& any : errands) CHECK(left.*any.spent == (any.askType != errand.askType));
    }
}

TEST_CASE("a gift that the server has not accepted can be taken again, and never lowers the stock") {
    Player player({.level = 9, .lives = 3, .connected = true});
    openLetters(player, {{"accept_life", 1002}});
    // The server answers, but with no sender among the accepted, so the letter has to stay for
    // another try.
    player.outside.answerWith("acceptMessage", Value::object({{"accepted", Value::list()}}));
    player.tap("row_0.messageBtn");
    player.wait(1);
    CHECK(lettersOf(player) == 1);

    // The answer names fewer lives than he has. The result is 3 + 1 = 4, his own stock plus the
    // gift, and not the server's 1.
    player.outside.answerWith("acceptMessage", platform::parseJson(R"({"accepted": ["1002"], "lives": 1})"));
    player.tap("row_0.messageBtn");
    player.waitUntilGone<MessagesMediator>();
    CHECK(player.state().lives == 4);
}

TEST_CASE("a letter whose answer is slow is sent once, however often he taps") {
    Player player({.level = 9, .connected = true});
    openLetters(player, {{"accept_life", 1002}});
    // The four taps below take two seconds and so all fall into the five seconds of waiting for
    // the answer.
    player.outside.fault("acceptMessage", "delay", 1, 5);
    for (const char* button : {"row_0.messageBtn", "row_0.messageBtn", "btnAccept", "row_0.messageCancel"}) {
        player.tap(button);
        player.wait(0.5);
    }
    player.wait(5);
    CHECK(player.outside.received("acceptMessage").size() == 1);
    CHECK(player.outside.received("removeMessage").empty());
}

TEST_CASE("three of four friends open the gate, and the help of the fourth is thrown away") {
    Player player({.level = 40,
                   .also =
                       [](LocalState& state) {
                           state.setLevelScore("level_40", 100'000);
                           state.lockedEpisodeAlias = "episode_3";
                           // These four hours are far longer than the ten minutes that pass at the
                           // first restart, so the helpers and not the clock have to open the
                           // gate.
                           state.unlockEpisodeTimeCont = 4 * 3600;
                           state.unlockEpisodeTimeStamp = Player::firstDate;
                       },
                   .connected = true});
    openWindow<Puzzle2Mediator>();
    player.tap("btnAsk");
    player.waitFor<AskMediator>();
    askEverybody(player);

    player.restart(longestReply);
    player.waitFor<MessagesMediator>();
    player.picture("friends-letters-gate");
    player.tap("row_0.messageBtn");
    player.waitUntil([&] { return player.state().helpers.size() == 1; });
    // Kept to show at the end that the gate was opened by friends and not paid for with coins.
    const int coins = player.state().coins;
    // The first helper must outlast a restart, or three would never add up.
    player.restart();
    CHECK(player.proxy<EpisodesProxy>().helpers().size() == 1);
    player.waitFor<MessagesMediator>();
    player.tap("row_0.messageBtn");
    player.wait(1);
    // Two helpers are in and two letters are left: the first of them opens the gate, the other is
    // surplus and must vanish without effect.
    player.tap("btnAccept");
    player.waitFor<Puzzle3Mediator>();
    player.tap("btnClose");
    player.waitUntilGone<Puzzle3Mediator>();
    CHECK(lettersOf(player) == 0);
    player.killAndRestart();
    CHECK(!player.proxy<EpisodesProxy>().isLock());
    CHECK(player.state().curentOpenLevelAlias == "level_41");
    CHECK(player.state().coins == coins);
}

TEST_CASE("a balloon, and one friend's help on the moon, reach the saved state") {
    Player player({.level = 9, .moonLevel = 5, .balloons = 1, .connected = true});
    player.state().lockedMoonEpisode = "moon_episode_2";
    for (const int askType : {ConfigWindows::ASK_BALLOON, ConfigWindows::ASK_HELP_MOON}) {
        openAskWindow(player, askType);
        player.tap("row_0");
        if (askType == ConfigWindows::ASK_HELP_MOON) player.tap("row_1");
        player.tap("btnSend");
        player.waitUntilGone<AskMediator>();
    }
    player.restart(longestReply);
    player.waitFor<MessagesMediator>();
    player.tap("btnAccept");
    player.waitUntilGone<MessagesMediator>();
    // Checks the saved state and not just the memory: one balloon and one gift make 2, and help on
    // the moon leads from level 5 to 6.
    player.killAndRestart();
    CHECK(player.state().balloons == 2);
    CHECK(player.state().curentOpenMoonLevelAlias == "moon_6");
    CHECK(player.state().curentMoonEpisode == "moon_episode_2");
}

TEST_CASE("the ask window lists whoever there is, and a cancelled dialog ends the round") {
    Player player({.level = 9, .language = "ru", .connected = true, .errors = {"missing.png"}});
    Crowd::join(player, [](Crowd&) {});
    openAskWindow(player, ConfigWindows::ASK_HELP);
    player.picture("friends-ask-nobody");
    player.tap("nobody.btnInvite");
    player.waitFor<InviteFriendMediator>();
    player.picture("friends-invite-ru");

    // Replaces the empty network with a hundred friends, numbered from 2000 on; the dialog for
    // 2000 is cancelled.
    const auto crowd = Crowd::join(player, [](Crowd& its) {
        its.count = 100;
        its.cancelsFor = "2000";
        its.edit = [](int i, Value& one) {
            const std::string names[]{"Ann", "anna", "A" + std::string(300, 'w'), "Aя小鳥\n\xff", ""};
            const char* pictures[]{"bitmaps/friends/missing.png", "config.json", "bitmaps/friends/chick.png"};
            // The arrays cover only the first friends, so the limits keep the other ones from
            // reading past their ends.
            if (i < 5) one.set("first_name", names[i]);
            if (i < 3) one.edit("picture").edit("data").set("url", pictures[i]);
        };
    });
    openAskWindow(player, ConfigWindows::SEND_LIFE);
    CHECK(player.text("row_0.txtPlayerName") == "anna");
    CHECK(player.text("row_2.txtPlayerName").size() < 20);
    for (const char* row : {"row_0", "row_1", "row_4"}) player.tap(row);
    player.picture("friends-ask-hundred");
    player.tap("btnSend");
    player.waitUntilGone<AskMediator>();
    // Three rows are ticked but only two dialogs open: the cancel ends the round, and the message
    // names just the friend who was asked before it.
    CHECK(crowd->dialogs == "2005 2000 ");
    CHECK(player.outside.received("sendMessage").back()["friends"] == Value::list({"2005"}));
}

TEST_CASE("letters of strangers are thrown away, each once, but no friend's because he is told late") {
    constexpr int secondsOfSilence = 30;
    struct Network {
        const char* name;
        std::function<void(Crowd&)> prepare;
        int lettersAtFirst;
        const char* firstFriend;
        // Whether names that are late reach the open window without its being closed and opened
        // again.
        bool comesRound;
    };
    const Network networks[]{
        {"quick", [](Crowd&) {}, 2, "Bird 100", true},
        {"loses a page", [](Crowd& its) { its.pagesFail = true; }, 4, "Bird 100", false},
        {"slow",
         [](Crowd& its) {
             its.pageSize = its.count;
             its.profileAfterMs = its.lookUpAfterMs = secondsOfSilence * 1000;
         },
         4, "A friend", true},
    };
    for (const Network& network : networks) {
        CAPTURE(network.name);
        Player player({.level = 9, .connected = true, .errors = {"user friends request failed"}});
        const auto crowd = Crowd::join(player, [&](Crowd& its) {
            its.count = 30;
            // Runs after the count is set, because the slow network takes its page size from it.
            network.prepare(its);
        });
        openLetters(
            player,
            {{"accept_life", 2000}, {"accept_life", 2029}, {"accept_life", 3001}, {"accept_life", 3002}});
        // He logs in once more when friends are known late, and the server still has the letters.
        const Value kept = platform::parseJson(R"({"accept_life": ["2000", "2029", "3001", "3002"]})");
        player.outside.answerWith("auth", Value::object({{"messages", kept}}));
        player.wait(1);
        // Letters 3001 and 3002 are from strangers. They are gone at once only if the friends are
        // fully known; until then all four stay, as a missing name proves nothing.
        CHECK(lettersOf(player) == network.lettersAtFirst);
        CHECK(player.text("row_0.messageText") == std::string(network.firstFriend) + " sends you a life.");
        CHECK(player.visible("row_1"));
        player.picture(std::string("friends-letters-") + network.name);

        // What is told late takes its place in the open window; what was lost is asked for by the next.
        crowd->pagesFail = false;
        player.wait(secondsOfSilence);
        if (!network.comesRound) {
            player.tap("btnClose");
            player.waitUntilGone<MessagesMediator>();
            CHECK(player.text("letter.txtNumLetter") == "4");
            player.tap("letter");
            player.waitFor<MessagesMediator>();
            player.wait(1);
        }
        CHECK(player.text("row_0.messageText") == "Bird 100 sends you a life.");
        CHECK(player.text("row_1.messageText") == "Bird 129 sends you a life.");
        CHECK(lettersOf(player) == 2);
        // One request for each stranger, however often the lists and letters arrived.
        CHECK(player.outside.received("removeMessage").size() == 2);
    }
}

TEST_CASE("a letter from beyond the hundred friends that the game lists is read") {
    Player player({.level = 9, .connected = true});
    // With 150 friends the numbers run from 2000 to 2149: 2140 is a friend beyond the first
    // hundred, 3000 a stranger whose letter goes.
    const Value letters = platform::parseJson(R"({"accept_life": ["2140", "3000"]})");
    player.outside.answerWith("auth", Value::object({{"messages", letters}}));
    Crowd::join(player, [](Crowd& its) { its.count = 150; });
    player.waitFor<MessagesMediator>();
    CHECK(player.text("row_0.messageText") == "Bird 240 sends you a life.");
    player.wait(1);
    CHECK(lettersOf(player) == 1);
}

TEST_CASE("two hundred letters of all kinds are shown and taken") {
    using Type = SrvAcceptMessageType;
    Player player({.level = 9, .language = "de", .connected = true});
    const auto crowd = Crowd::join(player, [](Crowd& its) { its.count = 100; });
    std::vector<std::pair<std::string_view, int>> letters{{Type::ACCEPT_REWARD, 2000},
                                                          {Type::ACCEPT_HELPING_MOON, 2001},
                                                          {Type::ACCEPT_BALLOON_ASK, 2002},
                                                          {Type::ACCEPT_HELPING, 2003}};
    // 196 letters join the 4 above. i / 2 gives each friend one letter of either kind, up to 2097,
    // so each sender is within the hundred.
    for (int i = 0; i < 196; ++i)
        letters.emplace_back(i % 2 ? Type::ACCEPT_LIFE : Type::ACCEPT_LIFE_ASK, 2000 + i / 2);
    openLetters(player, letters);
    player.picture("friends-letters-many");
    Value everybody = Value::list();
    for (int id = 2000; id < 2100; ++id) everybody.push(std::to_string(id));
    player.outside.fault("acceptMessage", "answer", 199, Value::object({{"accepted", everybody}}));
    player.tap("btnAccept");
    player.waitUntil([&] { return player.outside.received("acceptMessage").size() == 199; });
    player.waitUntilGone<MessagesMediator>();
    player.wait(1);
    CHECK(lettersOf(player) == 0);
    // Each dialog adds a number and a space, so the spaces count the dialogs: 98 letters asking
    // for a life and 2 asking for help make 100.
    CHECK(std::ranges::count(crowd->dialogs, ' ') == 100);  // a reply to each request but that for a balloon
}
