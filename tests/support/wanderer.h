#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "support/player.h"

/// Something to press, and where a finger would meet it.
struct Button {
    std::string path;
    platform::Point place;
};
/// All that are on the screen, and not covered.
std::vector<Button> buttonsInReach();

/// Finds his way through the game without knowing its windows: he closes what is in the way, touches what a
/// tutorial leaves him, and waits for lives and for the gate. All by touches alone, from wherever he is.
class Wanderer {
public:
    /// Stands for both of its episodes.
    static constexpr std::string_view MOON = "moon";

    explicit Wanderer(Player& player) : player_(player) {}

    /// Until he may shoot: in the open level of the earth, unless a level runs already or is offered on the
    /// way.
    void findALevel();
    /// Until he may shoot in the level of this marker: `enter("episode_2", "bonusLevel")`.
    void enter(std::string_view episode, const std::string& marker);
    /// Goes to that episode, scrolls until he can reach the thing, and taps it.
    void visit(std::string_view episode, const std::string& thing);
    /// Goes there and closes everything.
    void goTo(std::string_view episode);
    /// Closes everything, wherever he is.
    void comeToRest();
    /// Notes what is on the screen, as he does at each of his steps. True when a window is new.
    bool look();

    bool mayShoot() const;

    /// How often each screen and window has come, by its class, and each step of the tutorial, by its alias.
    std::map<std::string, int> met;

private:
    /// Whether he takes a level whose window stands in his way.
    enum class Offers { take, decline };

    /// `onward` is one step on a screen that nothing covers.
    void walk(Offers offers, const std::function<bool()>& arrived, const std::function<void()>& onward);
    bool clearTheWay(Offers offers, int step);
    bool isAt(std::string_view episode) const;
    void headFor(std::string_view episode);
    bool reachFor(const std::string& thing);
    void tapAnything();

    Player& player_;
    std::vector<platform::Weak<platform::Mediator>> inSight_;
};

/// The first of these that a finger can reach; false when there is none.
bool tapFirstOf(Player& player, std::initializer_list<std::string_view> names);
/// Throws when he has less than nothing of anything.
void requireSaneCounts(const game::LocalState& state);
