/*
 * Builds a level's small leaderboard and shows it on the three boards of a window.
 * `leaderboardOf()` ranks friends and player and fills up with friends to invite; `showRows()`
 * compares that with the rows on show and has `fillBoard()` draw them. DATA_UPDATED repeats this
 * while the panel lives. The buttons are wired once and look up their friend in `rows_` when
 * pressed.
 */
#include "game/views/windows/level/friends_panel.h"

#include <algorithm>

#include "game/dataBase/player/player_proxy.h"
#include "game/dataBase/progress/levels.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/connection.h"
#include "game/social/random_draw.h"
#include "game/social/reach_friends.h"
#include "game/views/mediators.h"
#include "game/views/widgets/avatar.h"
#include "game/views/widgets/life_heart.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/texts.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using tarvex::Composition2D;
using tarvex::Text2D;

namespace {

constexpr const char* boards[]{"board_1", "board_2", "board_3"};
constexpr const char* frame[]{"woodPanel", "winRopeLeft", "winRopeRight"};

void showInvited(Composition2D& board, bool invited) {
    board.child("btnAdd").setVisible(!invited);
    board.child<Text2D>("txtPercents")
        .setText(localized(invited ? "start_level_window_added" : "start_level_window_add"));
}

}  // namespace

// Example for three rows: friends have 900, 700, 600 and 300, the player 500. Three are better,
// the list is cut to 900 and 700, and the player goes in at min(3, 2) = 2 with number 1 + 3 = 4.
// With 800 he would stand between the two as number 2, and the friend with 700 would get number 3.
std::vector<UserDataShell> leaderboardOf(const LevelData& level, const FriendsProxy& friends,
                                         std::size_t rows) {
    constexpr std::size_t mostFriends = 2;
    std::vector<UserDataShell> list;
    for (const auto& one : friends.generateFriendsListInApp()) {
        if (const LevelProgressData* result = one->getLevel(level.alias()))
            list.push_back({one, result->score});
    }
    std::ranges::stable_sort(list, std::greater(), &UserDataShell::score);
    // Counted before the list is cut, or the player's number would miss friends without a row. An
    // equal score does not count as better, so the player stands above a friend who ties with him.
    const auto better =
        std::ranges::count_if(list, [&](const auto& row) { return row.score > level.reachedScore(); });
    list.resize(std::min(list.size(), mostFriends));

    if (level.isPassed())
        list.insert(list.begin() + std::min(better, std::ssize(list)), {nullptr, level.reachedScore()});
    // The check also keeps the unsigned subtraction below from wrapping.
    if (list.size() < rows) {
        for (const auto& one : drawAtRandom(friends.generateFriendsListOutApp(), rows - list.size()))
            list.push_back({one});
    }
    // Matters when fewer than three rows are asked for: two friends and the player already make
    // three.
    list.resize(std::min(list.size(), rows));
    // The player's number counts the better friends who have no row, too.
    for (std::size_t i = 0; i < list.size(); ++i)
        list[i].number = 1 + (list[i].data ? static_cast<int>(i) : static_cast<int>(better));
    return list;
}

FriendsPanelController::FriendsPanelController(const LevelData& level) : level_(&level) {}
FriendsPanelController::~FriendsPanelController() = default;

// Static, so a window can clear its layout without having the component.
void FriendsPanelController::hide(Composition2D& window) {
    for (const char* name : boards) window.child(name).setVisible(false);
    for (const char* name : frame) window.child(name).setVisible(false);
    window.child("btnSendToAll").setVisible(false);
}

void FriendsPanelController::init() {
    // The handlers keep the index, not the friend, because `showRows()` may replace `rows_`. They
    // read `data` unchecked: `fillBoard()` shows these buttons on friends' rows alone, since the
    // player's `data` is null.
    for (std::size_t i = 0; i < std::size(boards); ++i) {
        auto& board = view<Composition2D>()->child<Composition2D>(boards[i]);
        makeButton(board.child("playerHeart"),
                   {this, [this, i, &board] { giveLife(*rows_[i].data, board, "playerHeart"); }});
        makeButton(board.child("btnAdd"), {this, [this, i, &board] { invite(*rows_[i].data, board); }});
    }
    showRows();
    listen(GameNotifications::DATA_UPDATED, {this, &FriendsPanelController::showRows});
}

/// Results may come while the window is open. Who is offered an invitation stays until then.
void FriendsPanelController::showRows() {
    if (!level_) return;
    auto rows = leaderboardOf(*level_, proxy<FriendsProxy>(), std::size(boards));
    const auto isOffered = [](const UserDataShell& row) { return row.data && !row.data->installed(); };
    // Two friends on offer count as alike whoever they are, since each call draws them afresh. If
    // X is on show and the new draw gives Y, X stays as long as the other rows match. Once X has
    // installed the game he is no longer on offer, and the new rows are taken.
    const auto areAlike = [&](const UserDataShell& a, const UserDataShell& b) {
        return isOffered(a) ? isOffered(b) : a.data == b.data && a.score == b.score;
    };
    if (!std::ranges::equal(rows, rows_, areAlike)) rows_ = std::move(rows);

    // Drawn even when the rows are kept, because a friend's permissions or his invitation may have
    // changed.
    for (std::size_t i = 0; i < std::size(boards); ++i) {
        auto& board = view<Composition2D>()->child<Composition2D>(boards[i]);
        board.setVisible(i < rows_.size());
        if (i < rows_.size()) fillBoard(board, rows_[i]);
    }
}

void FriendsPanelController::fillBoard(Composition2D& board, const UserDataShell& row) {
    const auto& player = proxy<PlayerProxy>();
    const FriendData* const one = row.data.get();
    const bool plays = one && one->installed();
    showAvatar(board.child<Composition2D>("blockAvatar"), one ? one->avatarDef() : player.avatarDef());
    board.child<Composition2D>("ground").gotoLabel(one ? "off" : "on");
    // Numbers 1 to 3 use frames 0 to 2; 4 and above share frame 3.
    board.child<Composition2D>("medal").goTo(std::min(row.number, 4) - 1);
    board.child<Text2D>("txtNumber").setText(std::to_string(row.number));
    board.child<Text2D>("txtPlayerName").setText(one ? shortName(*one) : shortName(player));
    board.child<Text2D>("txtPercents").setText(groupedNumber(row.score));
    board.child("leaf").setVisible(!one);
    board.child("playerHeart").setVisible(plays && one->permissions().sendLife && canReachFriends());
    // Hidden first for the player and for friends who play. For the others `showInvited()` then
    // decides, and its text replaces the score written above.
    board.child("btnAdd").setVisible(false);
    if (one && !plays) showInvited(board, one->invited);
}

// An empty list of ids means that nobody was invited, so the button stays for another try.
void FriendsPanelController::invite(FriendData& one, Composition2D& board) {
    const auto mark = [&board](const std::vector<std::string>& ids) { showInvited(board, !ids.empty()); };
    inviteFriend(one, {&board, mark});
}

}  // namespace game
