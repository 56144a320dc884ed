#pragma once

#include "game/dataBase/shop/shop_items.h"
#include "game/views/windows/level/booster_boxes.h"

namespace game {

class BoosterPackOfferModule;

/// The shots are gone before the goal is reached. The player gets more ("InGameSessionContinue") or gives up
/// ("InGameSessionComplete"); a late effect of the last shot that wins closes the window without either.
class OutOfBubblesMediator final : public LevelWindow {
public:
    static constexpr std::string_view NAME = "OutOfBubblesMediator";
    OutOfBubblesMediator();
    ~OutOfBubblesMediator() override;

    void buyWithCoins();
    void watchVideo();
    void giveUp();
    /// The shots that come with the pack below the panel.
    int packShots() const;

private:
    void fill() override;
    bool isFirstBuy() const;
    void showWare();
    void showPack();
    void showVideo() const;
    void showCoins() const;
    void showLives() const;
    void showGoal() const { showGoalProgress(part("taskCmp")); }
    void playOn(int moreShots = 0);
    /// While the store asks for money, the window must stay for what is bought.
    bool isPaying() const;

    platform::Ref<FailEndShopItem> shopItem_;
    platform::Ref<BoosterPackOfferModule> pack_;
};

/// A level is lost, and its life is paid. The player tries again, or goes back to the map or the moon.
class LevelFailedMediator final : public BoosterWindow {
public:
    static constexpr std::string_view NAME = "LevelFailedMediator";
    /// `notEnoughScore`: the goal was reached, but not the first star.
    explicit LevelFailedMediator(bool notEnoughScore, bool bonusLevel = false);

    bool bonusLevel() const { return bonusLevel_; }
    bool wasClose() const;
    void retry();
    void leave();

private:
    void fill() override;
    void backdropTouched() override { leave(); }

    bool notEnoughScore_;
    bool bonusLevel_;
};

}  // namespace game
