#pragma once

#include <string_view>

#include "platform/core/value.h"

namespace game {

/// The keys of an entry of a reward list.
struct SrvItem {
    static constexpr std::string_view TYPE = "type";  // `LocalState::RWRD_COINS` and its fellows
    static constexpr std::string_view ALIAS = "alias";
    static constexpr std::string_view COUNT = "count";
};

/// All answers report rewards alike: the player's new totals in a block "rewards" (`LocalState::credit` makes
/// it), and sometimes his coins beside it.
struct SrvReward {
    static constexpr std::string_view REWARDS = "rewards";
    // The totals. Time is given in seconds.
    static constexpr std::string_view COINS = "coins";
    static constexpr std::string_view FEATHERS = "feather";
    static constexpr std::string_view MOON_CHICK = "moon_chick";
    static constexpr std::string_view ITEMS = "items";
    static constexpr std::string_view LIFE = "life";
    static constexpr std::string_view UNLIMIT_LIFE = "unlimit_life";
    static constexpr std::string_view FORTUNA_SPINS = "fortuna_spins";
    static constexpr std::string_view DISCOUNT_BANK = "discount_bank";
    static constexpr std::string_view BANK = "bank";  // the packs that come with a discount, or after it
    static constexpr std::string_view MOON = "moon";  // with the next two
    static constexpr std::string_view BALLOONS_LIVES = "lives";
    static constexpr std::string_view BALLOONS_UNLIMIT_TIME = "unlimit_life";

    /// Writes those totals, and the bank that comes with a discount, into the blocks of the client state that
    /// the proxies read.
    static void readRewards(const platform::Value& answer, platform::Value& clientData);
    /// A client state with nothing else in it.
    static platform::Value readRewards(const platform::Value& answer);
};

/// Whether `LocalState::credit` would pay this entry: a known type, and a whole count within reason.
bool isPayable(const platform::Value& reward);

}  // namespace game
