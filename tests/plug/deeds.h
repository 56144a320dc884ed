#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "plug/plug.h"
#include "support/player.h"

/// Plays, buys and claims. What each deed is worth he reads from the rules data and the screen, never from
/// his wallet.
class Deeds {
public:
    /// A connected player in the third episode, with much left to claim.
    static Saved firstState();

    Deeds(Player& player, Plug& plug) : player_(player), plug_(plug) {}

    /// After the start: lets what he has paid for arrive, and takes what the day brings.
    void arrive();
    /// Does this deed, from the map and back to it; any that is to be had, when none is named.
    void perform(std::string_view name = {});
    /// False when there is none of that kind to be had.
    bool tryTo(std::string_view name);

private:
    using Goods = test::Goods;

    // False when it is not to be had now.
    bool win();
    bool lose();
    bool refillLives();
    bool buyBooster();
    bool buyInStore();
    bool spinTheWheel();
    bool openChest();
    bool meetToucan();
    bool repair();
    bool claimTask();
    bool acceptGift();

    void takeDailyBonus();
    void takeEventPrize();
    /// Answers the life that is at stake, as a loss.
    Goods playAWhile(const std::string& level);
    /// Taps the button, and waits for the first change of his goods.
    void take(const std::string& deed, std::string_view button, const Goods& worth,
              const std::string& once = {});
    void returnToTheMap();
    Goods held() const { return Goods::heldIn(player_.state()); }
    /// What the store has sold him and the game has yet to deliver.
    Goods paidFor() const;
    const platform::Value& rules() const { return player_.state().cms; }

    using Kind = std::pair<std::string_view, bool (Deeds::*)()>;
    static const std::vector<Kind> kinds;

    Player& player_;
    Plug& plug_;
};
