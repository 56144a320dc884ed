// One of a player's devices, event by event: the whole game without a window, whose requests to the server go
// to the test. That says when they arrive, and what comes back. See steered_games.h.
//     steered_game '{"folder": …, "now": …, "isFirst": …}'
// Then an order a line: {"do": "push"}, or {"do": "book", "feathers": 1}. While a request is under way,
// {"answer": …} or {"lost": true} ends it. It tells {"asks": …} of a request, and {"done": true} when it is
// quiet.

#include <cstdio>
#include <iostream>

#include "game/game_notifications.h"
#include "platform/app/codec.h"
#include "platform/app/device.h"
#include "platform/app/url_loader.h"
#include "plug/plug.h"
#include "support/player.h"

using platform::UrlLoader;
using platform::Value;

namespace {

constexpr const char* nowhere = "http://practice.invalid";
/// Longer than the game waits before it tries a lost request again.
constexpr int quietSteps = 4 * 60;

int quiet = 0;  // steps since the last request

void tell(Value report) {
    if (const auto* state = platform::Facade::instance().model.get<game::OfflineProxy>())
        report.set("feathers", state->feather);
    std::puts(toJson(report).c_str());
    std::fflush(stdout);
}

Value nextOrder() {
    std::string line;
    if (!std::getline(std::cin, line)) std::exit(0);
    return platform::parseJson(line);
}

void obey(const Value& order) {
    game::OfflineProxy& state = game::OfflineProxy::get();
    if (order.text("do") == "push") {
        state.mergeData.clear();  // also what the server has already
        platform::Facade::instance().send(game::GameNotifications::SEND_OFFLINE_PROGRESS);
    } else {
        state.feather += order.integer("feathers");
        state.saveNow();
    }
}

/// The game stands still until its request has ended, and hears orders all the same.
UrlLoader::LateAnswer ask(const platform::UrlRequest& request) {
    quiet = 0;
    tell(Value::object(
        {{"asks", request.url.substr(std::string_view(nowhere).size())}, {"body", request.body}}));
    for (;;) {
        const Value order = nextOrder();
        if (order.has("lost")) return {{{}, 0, "The connection was closed"}};
        if (order.has("answer")) {
            const std::string answer = order.text("answer");
            return {{{answer.begin(), answer.end()}, 200, {}}};
        }
        obey(order);
        tell(Value::object({{"done", true}}));
    }
}

/// The first has some feathers. The others are new, and have yet to hear of the account.
Saved savedFor(const Value& setting) {
    const bool isFirst = setting.flag("isFirst");
    return {.level = isFirst ? 9 : 1,
            .feathers = isFirst ? 10 : 0,
            .also = [isFirst](game::LocalState& state) { state.isFBRewardRecived = isFirst; },
            .connected = true,
            .around =
                [setting](test::Outside& outside) {
                    Plug::playIn(setting.text("folder"));
                    platform::Clock::setEpochMs(static_cast<std::int64_t>(setting.number("now")));
                    outside.useNoServer();
                    platform::Device::setLaunchParameter("server", nowhere);
                    UrlLoader::otherNetwork = ask;
                },
            .errors = {"\nrequest: "}};
}

}  // namespace

void play(const Value& setting) {
    Player player(savedFor(setting));
    for (;;) {
        for (; quiet < quietSteps; ++quiet) player.run(1);
        tell(Value::object({{"done", true}}));
        const Value order = nextOrder();
        // Where another device has taken over, he goes on here.
        if (order.text("do") == "push" && player.canTap("btnReload")) {
            player.tap("btnReload");
            player.play();
        } else {
            obey(order);
        }
    }
}
