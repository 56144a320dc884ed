#pragma once

#include <string>
#include <vector>

#include "game/dataBase/friends/friends.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// One row of a level's leaderboard.
struct UserDataShell {
    platform::Ref<FriendData> data;  // null: the player
    int score = 0;
    int number = 0;
};

/// At most so many rows: the two best friends, the player among them once he has passed the level, and then
/// friends who could be invited.
std::vector<UserDataShell> leaderboardOf(const LevelData& level, const FriendsProxy& friends,
                                         std::size_t rows);

/// Runs the `friendBoards` of a level's window; it is a component of the window's layout. A heart sends a
/// friend a life, a plus invites him.
class FriendsPanelController final : public tarvex::ComponentBase {
public:
    explicit FriendsPanelController(const LevelData& level);
    ~FriendsPanelController() override;

    /// Takes all of it off a window, the button included.
    static void hide(tarvex::Composition2D& window);

private:
    void init() override;
    void showRows();
    void fillBoard(tarvex::Composition2D& board, const UserDataShell& row);
    static void invite(FriendData& one, tarvex::Composition2D& board);

    platform::Weak<const LevelData> level_;
    std::vector<UserDataShell> rows_;
};

}  // namespace game
