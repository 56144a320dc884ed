/*
 * Lists the player's friends on two tabs, lets him tick them and sends the ticked ones one kind of
 * request. `fillPages` collects friends into `pages_`, `showFriends` decides between the list and
 * the notices for having none, and `openPage` puts a page into the one shared `ListView`. Ticks
 * live in `pages_`, not in the boards, so `showTicks` has to redraw the boxes after a change.
 * `sendRequests` takes the open page alone. `fill` must run before `showFriends`, since `openPage`
 * uses the list that it creates.
 */
#include "game/views/windows/ask/ask_window.h"

#include <algorithm>

#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/requests/messages.h"
#include "game/lookup.h"
#include "game/screens.h"
#include "game/services/fb_connect_manager.h"
#include "game/social/reach_friends.h"
#include "game/sounds/sounds.h"
#include "game/views/widgets/avatar.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/connect_prompt.h"
#include "game/views/widgets/list_view.h"
#include "game/views/widgets/picture.h"
#include "game/views/windows/inviteFriends/invite_window.h"
#include "platform/core/utf8.h"
#include "platform/scene/filter.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using tarvex::Composition2D;

namespace {

// One row per kind of window, found by `askType`. AskTextUpdateCommand puts the prefixes before
// the two key ends, so the title "help" becomes "ask_window_title_help".
struct Purpose {
    int askType;
    const char *title, *description;  // the ends of their keys
    const char* sign;                 // a label of the head's "wish"
    std::string_view sendType;
};

constexpr Purpose purposes[]{
    {ConfigWindows::ASK_HELP, "help", "help", "gate", SendType::SEND_HELP_ASK},
    {ConfigWindows::SEND_HELP, "send_help", "send_life", "gate", {}},
    {ConfigWindows::ASK_LIFE, "life", "life", "life", SendType::SEND_LIFE_ASK},
    {ConfigWindows::SEND_LIFE, "send_life", "send_life", "life", SendType::SEND_LIFE},
    {ConfigWindows::ASK_HELP_MOON, "help_moon", "help_moon", "crow", SendType::SEND_HELP_ASK_MOON},
    {ConfigWindows::SEND_HELP_MOON, "send_help", "send_life", "crow", {}},
    {ConfigWindows::ASK_BALLOON, "balloons", "balloons", "balloon", SendType::SEND_BALLOON_ASK},
    {ConfigWindows::SEND_BALLOON, "send_balloons", "send_life", "balloon", SendType::SEND_BALLOON},
};
constexpr Purpose anyOther{ConfigWindows::INVITE_FRIEND, "invite", "invite", "letter", {}};

// Numbers that are not in the table get the wording of the invitation, so callers need no check.
const Purpose& purposeOf(int askType) {
    const Purpose* const found = findBy(purposes, &Purpose::askType, askType);
    return found ? *found : anyOther;
}

constexpr double boardPitch = 104;
constexpr int boardColumns = 2;
constexpr std::size_t allFriendsPage = 0, gameFriendsPage = 1;
// The order must match the page numbers above, which index both this array and `pages_`.
constexpr const char* tabs[]{"AllFriendsPage", "GameFriendsPage"};

/// The letters of a name in small, as far as the game's languages have them.
std::u32string smallLetters(const std::string& name) {
    std::u32string letters = platform::decodeUtf8(name);
    for (char32_t& c : letters) {
        // In these ranges a small letter lies 0x20 after its capital: U+0041 becomes U+0061, and
        // U+0410 becomes U+0430. Other characters stay as they are.
        if ((c >= U'A' && c <= U'Z') || (c >= U'À' && c <= U'Þ') || (c >= U'А' && c <= U'Я')) c += 0x20;
    }
    return letters;
}

class AskButtonsCommand final : public WindowButtons<AskMediator> {
    void pressed(const std::string& button) override {
        if (button == "btnSend") window().sendRequests();
        if (button == "btnClose") closeWindow();
        if (button == "btnInvite")
            window().closeThen({&window(), [] { openWindow<InviteFriendMediator>(); }});
    }
};

// Refreshes the friends' part too, because the line in "nobody" is also a localized text.
class AskTextUpdateCommand final : public WindowTexts<AskMediator> {
    void write(AskMediator& window) override {
        const Purpose& its = purposeOf(window.askType());
        window.setText("txtTitle", localized(std::string("ask_window_title_") + its.title));
        window.setText("txtDescription", localized(std::string("ask_window_description_") + its.description));
        window.showFriends();
    }
};

}  // namespace

bool alphabetSort(const FriendData& a, const FriendData& b) {
    constexpr char32_t end = 0x7fffffff;  // also puts those without a name last
    // "anna" and "ann" agree in three letters; then "a" meets the end mark, which is larger than a
    // letter, so Anna goes first.
    return smallLetters(a.firstName()) + end < smallLetters(b.firstName()) + end;
}

AskMediator::AskMediator(int askType)
    : GameWindow(NAME, Priority::PRIORITY_HIGH, commands<AskButtonsCommand, AskTextUpdateCommand>()),
      askType_(askType) {
    backdrop = Backdrop::whenOpen;
}

void AskMediator::fill() {
    part("wish.sign").gotoLabel(purposeOf(askType_).sign);
    part("connect").addComponent<ConnectFB>(*this);
    list_ = &part("list").addComponent<ListView>(part("board"), boardPitch, boardColumns);
    for (const std::size_t page : {allFriendsPage, gameFriendsPage})
        onTap(part(tabs[page]).child("reach"), {this, [this, page] { openPage(page); }});
    onTap(part("selectAll"), {this, &AskMediator::switchEveryoneChooseState});
    fillPages();
    // With no players listed it redraws even when nobody was added: the news may be that there are
    // none, and the line about waiting has to change.
    const auto showLateFriends = [this] {
        if (fillPages() || pages_[gameFriendsPage].empty()) showFriends();
    };
    addNotificationListener(GameNotifications::DATA_TRANSFER, {this, showLateFriends});
}

void AskMediator::showFriends() {
    const bool connected = FBConnectManager::isFBConnected();
    const bool awaited = model().get<FriendsProxy>()->told == FriendsTold::nothing;
    // Friends who play decide this; without one the list stays hidden, whatever the other page
    // holds.
    const bool listed = connected && !pages_[gameFriendsPage].empty();
    // These two networks tell only of friends who play.
    const auto& app = *model().get<tarvex::AppProxy>();
    const bool tabbed = listed && !app.isMob() && !app.isFB();
    setVisible("vacancy", !listed);
    setVisible("nobody", connected && !listed);
    setText("nobody.txtLine", localized(awaited ? "ask_window_friends_awaited" : "ask_window_no_friends"));
    setVisible("txtDescription", !tabbed);
    for (const char* name : {"list", "selectAll", "btnSend"}) setVisible(name, listed);
    for (const char* name : tabs) setVisible(name, tabbed);
    if (listed) openPage(page_);
}

/// Adds whom the network has told of since; who is ticked stays so. True when there was anybody.
bool AskMediator::fillPages() {
    bool anybody = false;
    const auto add = [&](std::size_t page, const platform::Ref<FriendData>& one) {
        // Skipping known friends keeps their ticks and lets this run at each data transfer without
        // doubling them.
        if (findBy(pages_[page], &AskBoardData::data, one)) return;
        pages_[page].push_back({one});
        anybody = true;
    };
    for (const auto& one : model().get<FriendsProxy>()->generateFriendsList()) {
        add(allFriendsPage, one);
        // A friend who plays stands on both pages, with a separate tick on each.
        if (one->installed()) add(gameFriendsPage, one);
    }
    const auto byName = [](const auto& a, const auto& b) { return alphabetSort(*a.data, *b.data); };
    if (anybody) {
        for (AskPage& page : pages_) std::ranges::stable_sort(page, byName);
    }
    return anybody;
}

void AskMediator::openPage(std::size_t index) {
    // The old page's place must be saved before `page_` changes. Opening the same page again saves
    // and restores its own place, as a share of the list from 0 to 1.
    offsets_[page_] = list_->offsetTime();
    page_ = index;
    for (std::size_t i = 0; i < pages_.size(); ++i)
        part(tabs[i]).child<Composition2D>("tab").gotoLabel(i == index ? "open" : "shut");
    // The rows have to be there before `showTicks`, which looks up one for each friend on the
    // page.
    list_->show(pages_[page_].size(), {this, &AskMediator::fillBoard});
    list_->resetList(offsets_[page_]);
    showTicks();
}

void AskMediator::fillBoard(Composition2D& board, int index) {
    AskBoardData& its = pages_[page_][static_cast<std::size_t>(index)];
    showAvatar(board.child<Composition2D>("ico"), its.data->avatarDef());
    board.child<tarvex::Text2D>("txtPlayerName").setText(shortName(*its.data));
    // The tap keeps a reference into the page. Adding and sorting in `fillPages` move the entries,
    // so the page must be opened again afterwards to bind the boards anew.
    const auto tick = [this, &its] {
        its.chosen = !its.chosen;
        showTicks();
    };
    onTap(board, {this, tick});
}

bool AskMediator::everyoneIsChosen() const {
    return std::ranges::all_of(pages_[page_], &AskBoardData::chosen);
}

void AskMediator::switchEveryoneChooseState() {
    // With 3 of 5 ticked, all 5 get a tick; the next press clears them.
    const bool chosen = !everyoneIsChosen();
    for (AskBoardData& one : pages_[page_]) one.chosen = chosen;
    showTicks();
}

void AskMediator::showTicks() {
    int index = 0;
    for (const AskBoardData& one : pages_[page_]) {
        Composition2D& board = *list_->row(index++);
        for (const char* name : {"checkbox", "ground"})
            board.child<Composition2D>(name).gotoLabel(one.chosen ? "on" : "off");
    }
    part("selectAll.chboxSelectAll").gotoLabel(everyoneIsChosen() ? "on" : "off");
    // It still takes touches, to show the boxes to whoever has missed them.
    const bool anyone = std::ranges::any_of(pages_[page_], &AskBoardData::chosen);
    anyone ? part("btnSend").setFilter(nullptr) : fallAsleep(part("btnSend"));
}

void AskMediator::sendRequests() {
    if (sending_) return;
    FriendList players;
    std::vector<std::string> others;
    // Of two chosen players and one other, the two go to `sendToFriends` and the id of the third
    // to the invite dialog.
    for (const auto& [one, chosen] : pages_[page_]) {
        if (chosen && one->installed()) players.push_back(one);
        if (chosen && !one->installed()) others.push_back(one->id());
    }
    if (players.empty() && others.empty()) {
        // He has missed the boxes: they call for him.
        return replay(part("selectAll.nudge"));
    }
    if (!canReachFriends()) return screens::openNoInternet();
    if (!others.empty()) inviteByDialog(std::move(others));
    // With no players among the chosen, the window stays open and can send again.
    if (players.empty()) return;
    // Keeps a second tap from sending the same request while the answer is awaited; `onSent` then
    // closes the window.
    sending_ = true;
    sendToFriends(localized("ask_window_text_message_" + std::to_string(askType_)),
                  purposeOf(askType_).sendType, std::move(players), {this, &AskMediator::onSent});
}

void AskMediator::onSent(const std::vector<std::string>& reached) {
    constexpr double fps = 45;
    // When nobody was reached, the window closes without the sound and the farewell.
    if (reached.empty()) return close();
    playSound(Sounds::SOUND_INGAME_BOOSTERTAKE);
    playOnce(part("farewell"), fps, {this, [this] { close(); }});
}

}  // namespace game
