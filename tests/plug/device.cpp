// One of a player's two devices: the whole game without a window, which stays open and does what it is told.
// See tests/game/side_by_side_test.cpp.
//     played_device '{"folder": …, "server": ADDRESS, "now": …, "seed": 1, "isFirst": true, "isReached": …}'
// Then an order a line, {"do": …, "now": …, "isReached": …}: a deed, "return" or "minimise". It tells what
// Plug tells, and {"done": true, "did": …} after each. "isReached" says whether the server answers.

#include <cstdio>
#include <iostream>

#include "game/game_notifications.h"
#include "platform/app/device.h"
#include "plug/deeds.h"
#include "tarvex/framework/common/progress.h"

using platform::Value;

namespace {

/// The first has come far, with so much of everything that the two together cannot spend more than there is.
/// The other one is new, and has to hear of that.
Saved firstState(bool isFirst) {
    Saved saved = Deeds::firstState();
    saved.dailyBonus = true;
    saved.errors = {"\nrequest: ", "Server error code", "received already"};
    if (isFirst) {
        saved.feathers = 2000;
        saved.also = [also = saved.also](game::LocalState& state) { also(state), state.fortunaSpins = 500; };
    } else {
        saved.level = 1;
        saved.feathers = 0;
        saved.also = [](game::LocalState& state) { state.items.clear(); };
    }
    return saved;
}

/// One of his devices in his hands.
class Device {
public:
    explicit Device(const Value& setting)
        : isNew_(!std::filesystem::exists(setting.text("folder"))),
          player_(made(setting)),
          plug_(setting.text("folder"), {}),
          deeds_(player_, plug_) {
        if (isNew_) noteUntoldLevels();
        arrive(setting.flag("isReached"));
    }

    bool obey(const Value& order) {
        const std::string deed = order.text("do");
        if (deed == "minimise") return player_.application.stage().deactivated.dispatch(), true;
        if (deed != "return") return deeds_.tryTo(deed);
        platform::Clock::setEpochMs(static_cast<std::int64_t>(order.number("now")));
        player_.application.stage().activated.dispatch();
        arrive(order.flag("isReached"));
        return true;
    }

private:
    static Saved made(const Value& setting) {
        Saved saved = firstState(setting.flag("isFirst"));
        saved.around = [setting](test::Outside& outside) {
            Plug::playIn(setting.text("folder"));
            platform::Clock::setEpochMs(static_cast<std::int64_t>(setting.number("now")));
            platform::Random::seed(static_cast<std::uint64_t>(setting.number("seed")));
            outside.agrees = true;
            outside.useNoServer();
            platform::Device::setLaunchParameter("server", setting.text("server"));
        };
        return saved;
    }

    /// The server has yet to hear of those that he has won before the test.
    void noteUntoldLevels() {
        for (const auto& won : player_.state().levelResults)
            player_.proxy<game::ProgressBuffer>().levelsProgress.push_back(
                {won.alias, won.score, player_.state().starsOf(won.alias)});
    }

    /// Until the server knows all that he has here, when it can be reached. Where another device has taken
    /// over, the game starts anew.
    void arrive(bool serverIsReached) {
        isTold_ = !serverIsReached;
        for (int tries = 0; !isTold_; ++tries) {
            if (tries == 100) throw std::runtime_error("the server does not get to know this device");
            player_.state().mergeData.clear();
            player_.facade.send(
                game::GameNotifications::SEND_OFFLINE_PROGRESS,
                tarvex::Progress::get(platform::Callback<>::unowned([this] { isTold_ = true; })));
            player_.wait(5);  // a lost push is tried once more
            if (player_.canTap("btnReload")) player_.tap("btnReload"), player_.play();
        }
        deeds_.arrive();
    }

    const bool isNew_;
    bool isTold_ = false;
    Player player_;
    Plug plug_;
    Deeds deeds_;
};

void tellDone(bool did) {
    std::puts(
        toJson(Value::object({{"done", true}, {"did", did}, {"now", platform::Clock::epochMs()}})).c_str());
    std::fflush(stdout);
}

}  // namespace

void play(const Value& setting) {
    Device device(setting);
    tellDone(true);
    for (std::string line; std::getline(std::cin, line);) tellDone(device.obey(platform::parseJson(line)));
}
