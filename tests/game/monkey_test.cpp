// Random touches on whatever is on the screen, while the server, the clock and the machine misbehave.

#include <doctest/doctest.h>

#include <array>

#include "game/game_notifications.h"
#include "support/levels.h"
#include "support/wanderer.h"
#include "tarvex/framework/data/texts/localization_proxy.h"

using namespace game;
using platform::Point;
using platform::Random;

namespace {

constexpr int actionsABurst = 50;
constexpr std::array languages{"en", "de", "es", "fr", "it", "pt", "ru", "tr"};
constexpr std::array faults{"silence", "dropBefore", "dropAfter", "errorPage", "garbage", "empty"};
constexpr std::array requests{"serverTest",      "auth",         "mergeProgress", "paymentMobile",
                              "smartOffersInfo", "sendMessage",  "acceptMessage", "questsGetInfoCache",
                              "cacheEventInfo",  "gainedRating", "leaderBoard"};

// Gives a copy of a random element. The list must not be empty, which act checks before it picks a
// button.
template <class List>
auto anyOf(const List& list) {
    return list[static_cast<std::size_t>(Random::below(static_cast<int>(list.size())))];
}

Point anywhere() { return {Random::between(0, 650), Random::between(0, 1156)}; }

class Monkey {
public:
    // The seed fixes the choices that follow, so a number reported by a failure can be tried
    // again. Troubles with the server are left out for players who have none.
    Monkey(const Saved& saved, int seed) : player_(saved), hasServer_(saved.online || saved.connected) {
        Random::seed(static_cast<std::uint64_t>(seed));
    }

    void burst() {
        for (int i = 0; i < actionsABurst; ++i) {
            act();
            // One wait in three is so short that the next touch falls into whatever the last one
            // started.
            player_.wait(Random::below(3) == 0 ? 0.05 : Random::between(0.2, 1.2));
            if (player_.application.ending()) player_.killAndRestart();
            checkTheState();
        }
        // A disturbance may have left the server down. It is brought back before a level is looked
        // for.
        if (hasServer_) player_.outside.setDown(false);
        wanderer_.findALevel();
        // Three bursts in four finish the level found. The fourth leaves it open, and the next
        // burst begins inside it.
        if (Random::below(4) > 0) endTheLevel();
    }

private:
    // One number from 0 to 99 decides both the aim and the action. Below 65 a button is the target
    // if there is one, below 10 it is tapped twice, and up to 82 there is a single tap. From 83 to
    // 92 comes a swipe, 93 and 94 throw a shot away if shooting is possible, and the rest
    // disturbs.
    void act() {
        const int lot = Random::below(100);
        const std::vector<Button> buttons = buttonsInReach();
        const Point place = lot < 65 && !buttons.empty() ? anyOf(buttons).place : anywhere();
        if (lot < 10) player_.tap(place);
        if (lot < 83) return player_.tap(place);
        if (lot < 93) return player_.swipe(anywhere(), anywhere(), Random::between(0.05, 0.4));
        if (lot < 95 && wanderer_.mayShoot()) return throwShotsAway(player_, 1);
        disturb();
    }

    void disturb() {
        // Cases 0 to 5 have one chance in nine each, and a faulty answer to a request has the
        // remaining three. Without a server four of the nine do nothing.
        switch (Random::below(9)) {
            case 0:
                return player_.background(Random::below(400));
            case 1:
                return player_.sleep(Random::below(2 * 86'400));
            case 2:
                return player_.killAndRestart(Random::below(86'400));
            case 3:
                return player_.facade.send(GameNotifications::RELOAD_GAME);
            case 4:
                return player_.proxy<tarvex::LocalizationProxy>().setLanguage(anyOf(languages));
            case 5:
                return hasServer_ ? player_.outside.setDown(Random::below(2) == 0) : void();
            default:
                return hasServer_ ? player_.outside.fault(anyOf(requests), anyOf(faults), 2) : void();
        }
    }

    /// Random shots hardly ever would.
    void endTheLevel() {
        // A level must be open here. One in three is lost, the others are won with a result from 1
        // to 3.
        if (Random::below(3) == 0) return loseLevel(player_);
        winLevel(player_, 1 + Random::below(3));
    }

    // Runs after each action. The last values are kept in the monkey and not in the player, so
    // progress lost in a restart shows up as a number that went down.
    void checkTheState() {
        const LocalState& state = player_.state();
        requireSaneCounts(state);

        const std::array<int, 4> progress{
            aliasNumber(state.curentOpenLevelAlias), aliasNumber(state.curentOpenMoonLevelAlias),
            static_cast<int>(state.metaQuests.size()), static_cast<int>(state.chests.size())};
        for (std::size_t i = 0; i < progress.size(); ++i) REQUIRE(progress[i] >= reached_[i]);
        reached_ = progress;
    }

    Player player_;
    // Declared after player_, since it is built from it.
    Wanderer wanderer_{player_};
    const bool hasServer_;
    std::array<int, 4> reached_{};
};

// The start depends on the seed alone. Seed 17 gives 17 % 5 = 2 and so level 24, 17 % 4 = 1 and so
// tutorials done, 17 % 3 = 2 and so a connected player. Seed 5 would be connected as well, but its
// level is 0.
void letLoose(int firstSeed, int monkeys, int bursts) {
    for (int seed = firstSeed; seed < firstSeed + monkeys; ++seed) {
        CAPTURE(seed);
        const int level = std::array{0, 14, 24, 40, 58}[static_cast<std::size_t>(seed % 5)];
        const auto play = [&] {
            Monkey monkey({.level = level,
                           .coins = 150,
                           .feathers = 30,
                           .tutorialsDone = seed % 4 != 0,
                           .online = seed % 3 == 1,
                           .connected = seed % 3 == 2 && level > 0,
                           .errors = {"\nrequest: ", "received already", "user not found"}},
                          seed);
            for (int i = 0; i < bursts; ++i) monkey.burst();
        };
        // A failed REQUIRE throws. It is caught here, so one monkey's failure does not keep the
        // next seeds from running.
        CHECK_NOTHROW(play());
    }
}

}  // namespace

TEST_CASE("whatever a monkey does, nothing is lost and a level can be reached") {
    // ./test long lets 400 loose, each with its own number: MONKEY=17.
    if (const char* one = std::getenv("MONKEY")) return letLoose(std::atoi(one), 1, 10);
    // Seeds 1 to 5 meet each of the five starting levels once, with 100 actions apiece.
    letLoose(1, 5, 2);
}
