#pragma once

#include <string>
#include <string_view>

#include "game/views/prizes.h"
#include "game/views/windows/game_window.h"

// These windows only show: whoever opens them has paid the rewards already.

namespace game {

/// A row of rewards, and a button that takes them.
class RewardListWindow : public GameWindow {
protected:
    RewardListWindow(std::string_view name, Products rewards);

private:
    void fill() override;

    Products rewards_;
};

/// The rewards of a quest. Opened by `screens::openRewardList`.
class GameRewardMediator final : public RewardListWindow {
public:
    static constexpr std::string_view NAME = "GameRewardMediator";
    explicit GameRewardMediator(Products rewards);
};

/// Gifts of the support service. Opened by `screens::openSupportGift`, before the lobby counts them.
class FiveRewardsMediator final : public RewardListWindow {
public:
    static constexpr std::string_view NAME = "FiveRewardMediator";
    explicit FiveRewardsMediator(Products rewards);

private:
    void leaving() override;

    platform::Ref<Prizes> prizes_;
};

/// One prize, as great as the window's head.
class GoodJobMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "GoodJobMediator";
    /// `iconLink` is that of `ProductIcon::getIconLink`, or of any picture whose kit is loaded. Without a
    /// title it says "Hooray!". `prizes` fly to the lobby when it closes.
    GoodJobMediator(std::string iconLink, std::string description, std::string title = {},
                    platform::Ref<Prizes> prizes = {});
    ~GoodJobMediator() override;

private:
    void fill() override;
    void leaving() override;
    void onIcon(const tarvex::Result& result);

    std::string iconLink_;
    std::string description_;
    std::string title_;
    platform::Ref<Prizes> prizes_;
};

/// Greets the player at the start of the game.
class HappyBirthdayMediator final : public GameWindow {
public:
    static constexpr std::string_view NAME = "HappyBirthdayMediator";
    HappyBirthdayMediator();
};

}  // namespace game
