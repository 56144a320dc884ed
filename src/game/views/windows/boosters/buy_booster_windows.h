#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/views/windows/game_window.h"

namespace game {

struct BoosterShopItem;

/// Shows what a booster does, and sells it for coins. It closes when the purchase has ended, in whatever way;
/// where the shop has nothing of that booster, it does not open.
class BuyBoosterWindow : public GameWindow {
public:
    ~BuyBoosterWindow() override;
    const std::string& boosterAlias() const { return boosterAlias_; }

protected:
    using Pack = platform::Ref<BoosterShopItem>;
    BuyBoosterWindow(std::string_view name, Commands its, std::string_view alias, std::string_view placement);

    /// Puts its packs on sale.
    virtual void stock() = 0;
    virtual void buying() {}
    /// `button` and `amount` are clips of the layout's "panel".
    void sell(const Pack& pack, const std::string& button, const std::string& amount);

private:
    void fill() final;
    void buy(const Pack& pack);

    std::string boosterAlias_;
    std::string_view placement_;
    std::vector<Pack> packs_;
};

/// In a level, which goes on behind it: the three cheapest packs.
class BuyBoosterInGameMediator final : public BuyBoosterWindow {
public:
    static constexpr std::string_view NAME = "BuyBooster01Mediator";
    explicit BuyBoosterInGameMediator(std::string_view alias);

private:
    void stock() override;
    void buying() override;
};

/// Before a level: the one pack of a booster to take along.
class BuyBoosterStartLevelMediator final : public BuyBoosterWindow {
public:
    static constexpr std::string_view NAME = "BuyBooster02Mediator";
    explicit BuyBoosterStartLevelMediator(std::string_view alias);

private:
    void stock() override;
};

}  // namespace game
