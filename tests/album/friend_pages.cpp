// The birds of the practice network, and what he sees without them.

#include "album/steps.h"
#include "game/views/windows/ask/ask_window.h"
#include "game/views/windows/inviteFriends/invite_window.h"

namespace album {

using namespace game;

namespace {

// A plain function can stand in a way like a tap, because Step takes whatever can be called with a
// Player.
void awaitAnswers(Player& player) { player.restart(10 * 60); }
void comeBack(Player& player) { player.restart(); }

// Four kinds of letter, each from a friend of its own, 1001 to 1004, so that no two rows share a
// sender.
constexpr const char* lettersThatAsk = R"({"messagesData": {"list": [
    {"type": "accept_life_ask", "friendID": 1001}, {"type": "accept_balloon_ask", "friendID": 1002},
    {"type": "accept_helping", "friendID": 1003}, {"type": "accept_helping_moon", "friendID": 1004}]}})";
// The answers to three of the requests above, with the same friend numbers; lives have no
// counterpart here.
constexpr const char* lettersThatGive = R"({"messagesData": {"list": [
    {"type": "accept_balloon", "friendID": 1002}, {"type": "accept_help", "friendID": 1003},
    {"type": "accept_help_moon", "friendID": 1004}]}})";

}  // namespace

// Each entry gives the page's name, the class that must be up at the end, the saved game to start
// from and the way there. turnTo takes the steps in this order, so a restart such as awaitAnswers
// has to follow the sending that it builds on. The pages ending in "-alone" start from a saved
// game that is not made by connected.
Pages friendPages() {
    // One step for three pages. Each way holds its own copy, so the pages do not depend on one
    // another.
    const Step askForLives = open<AskMediator>(ConfigWindows::ASK_LIFE);
    return {
        {"friends-login", "PracticeSheetMediator", {.online = true}, {"btnSettings", "btnConnect"}},
        {"friends-thanks", "GoodJobMediator", {.level = 5, .connected = true, .thanks = true}},
        {"friends-map", "MapMediator", connected(9)},
        {"friends-level-start", "StartLevelMediator", connected(9), {startWindow("level_9")}},
        {"friends-level-won", "LevelCompleteMediator", connected(9), {play("level_9"), win()}},
        {"friends-share", "PracticeSheetMediator", connected(9), {play("level_9"), win(), "btnShare"}},
        {"friends-ask", "AskMediator", connected(9), {askForLives, "row_1"}},
        {"friends-ask-alone", "AskMediator", {.level = 9}, {askForLives}},
        {"friends-letters",
         "MessagesMediator",
         connected(9),
         {askForLives, "selectAll", "btnSend", after(2), awaitAnswers}},
        {"friends-letters-asking", "MessagesMediator", connected(9), {told(lettersThatAsk), "letter"}},
        {"friends-deeds", "ViralQuestMediator", connected(16), {"btnAddMoney", "btnViralQuest"}},
        {"friends-invite", "InviteFriendMediator", connected(16), {open<InviteFriendMediator>()}},
        {"friends-invitation",
         "PracticeSheetMediator",
         connected(16),
         {open<InviteFriendMediator>(), "btnSend"}},
        {"friends-joined",
         "MessagesMediator",
         connected(16),
         {open<InviteFriendMediator>(), "btnSend", "btnYes", after(2), comeBack}},
        {"friends-letters-giving",
         "MessagesMediator",
         connectedAtGate(),
         {"btnClose", told(lettersThatGive), "letter"}},
        {"friends-invite-alone", "InviteFriendMediator", {.level = 9}, {open<InviteFriendMediator>()}},
    };
}

}  // namespace album
