#pragma once

#include <array>
#include <vector>

#include "game/dataBase/friends/friends.h"
#include "game/views/windows/game_window.h"

namespace game {

class ListView;

/// What the ask window is for. The quests' settings name them by these numbers.
struct ConfigWindows {
    static constexpr int ASK_HELP = 1, SEND_HELP = 2;
    static constexpr int ASK_LIFE = 3, SEND_LIFE = 4;
    static constexpr int INVITE_FRIEND = 5;
    static constexpr int ASK_HELP_MOON = 6, SEND_HELP_MOON = 7;
    static constexpr int ASK_BALLOON = 8, SEND_BALLOON = 9;
};

/// The order of its list: by first name, whatever its case; "Anna" comes before "Ann".
bool alphabetSort(const FriendData& a, const FriendData& b);

/// The player picks friends, and sends them all one kind of request:
/// `openWindow<AskMediator>(ConfigWindows::ASK_LIFE)`.
class AskMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "AskMediator";
    explicit AskMediator(int askType);

    int askType() const { return askType_; }
    void showFriends();
    /// To those who are chosen on the open tab. Friends who do not play are invited instead.
    void sendRequests();

private:
    struct AskBoardData {
        platform::Ref<FriendData> data;
        bool chosen = false;
    };
    /// One tab; each keeps its own ticks.
    using AskPage = std::vector<AskBoardData>;

    void fill() override;
    bool fillPages();
    void openPage(std::size_t index);
    void fillBoard(tarvex::Composition2D& board, int index);
    void switchEveryoneChooseState();
    void showTicks();
    bool everyoneIsChosen() const;
    void onSent(const std::vector<std::string>& reached);

    const int askType_;
    std::array<AskPage, 2> pages_;
    std::array<double, 2> offsets_{};  // where each was scrolled to
    std::size_t page_ = 1;             // those who play
    platform::Weak<ListView> list_;
    bool sending_ = false;
};

}  // namespace game
