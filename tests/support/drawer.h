#pragma once

#include <doctest/doctest.h>

#include <vector>

#include "game/game_notifications.h"
#include "game/httpProtocol/saved_state.h"
#include "support/player.h"

/// The other device lies in the drawer. Its saved state is all that tells it from this one.
class Drawer {
public:
    explicit Drawer(Player& player) : player_(player) {
        game::LocalState fresh;
        fresh.cms = player.state().cms;
        fresh.begin(platform::Clock::epochMs());
        fresh.deviceId = "the other device";
        fresh.tutorials = player.state().tutorials;
        fresh.privacyConsentShowed = true;
        file_ = toAmf(game::SavedState::write(fresh, platform::Clock::epochMs()));
    }

    void changeDevice(std::int64_t secondsLater) {
        player_.application.stage().deactivated.dispatch();
        const auto played = platform::Files::read(Player::stateFile());
        REQUIRE(played);
        platform::Files::replace(Player::stateFile(), file_);
        file_ = *played;
        player_.killAndRestart(secondsLater);
        player_.wait(1);
    }

private:
    Player& player_;
    std::vector<std::uint8_t> file_;
};

/// All that the server should know.
inline void push(Player& player) {
    player.facade.send(game::GameNotifications::SEND_OFFLINE_PROGRESS);
    player.wait(1);
}
