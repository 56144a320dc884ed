#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "platform/core/value.h"

namespace game {
struct LocalState;
}

namespace test {

/// What a player would miss, counted by name ("coins", "stars of level_3", "chest of episode_1"), or a change
/// of that. What is 0 is left out.
class Goods {
public:
    Goods(std::initializer_list<std::pair<std::string, int>> counts = {});
    static Goods heldIn(const game::LocalState& state);
    /// A list of rewards as the rules data write it.
    static Goods promisedBy(const platform::Value& rewards);

    static Goods from(const platform::Value& value);
    platform::Value toValue() const;

    int operator[](const std::string& name) const;
    Goods operator+(const Goods& other) const;
    Goods operator-(const Goods& other) const;
    bool operator==(const Goods&) const = default;

private:
    void add(const std::string& name, int count);

    std::map<std::string, int> counts_;
};

/// An account of a player's goods that is kept outside his game, from prices and promises alone. It throws
/// when the game disagrees.
class Ledger {
public:
    /// From now on the game may have booked one of these outcomes, whole, or none. `once` names what he can
    /// get only one time, where his goods do not show that he has.
    void begin(std::vector<Goods> outcomes, const std::string& once);
    /// The player has seen it: it is his.
    void book(const Goods& outcome);
    /// The first time, before any deed, this opens the account.
    void compare(const Goods& held);
    /// Lives grow and endless ones run out until the next comparison. His days must be too short for either:
    /// under a quarter of an hour.
    void letANightPass() { livesAreKnown_ = false; }

private:
    bool isOpen_ = false;
    bool livesAreKnown_ = true;
    Goods his_;
    std::vector<Goods> underWay_;
    std::string once_;
    std::set<std::string> taken_;
};

}  // namespace test
