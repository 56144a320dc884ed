// The whole game without a window, with its server, until it is killed: see tests/game/plug_test.cpp.
//     plugged_game '{"folder": …, "now": …, "seed": 1, "moment": "write", "after": 2, "deed": "store"}'
// `after` so many deeds comes the one at whose moment it is killed.

#include "plug/deeds.h"

namespace fs = std::filesystem;
using platform::Value;

void play(const Value& order) {
    const fs::path folder = order.text("folder");
    std::optional<Plug> plug;
    Saved saved = Deeds::firstState();
    saved.dailyBonus = true;
    // The server's yes to a purchase has not reached the last run.
    saved.errors = {"received already", "request: mergeProgress"};
    saved.around = [&](test::Outside& outside) {
        Plug::playIn(folder);
        platform::Clock::setEpochMs(static_cast<std::int64_t>(order.number("now")));
        platform::Random::seed(static_cast<std::uint64_t>(order.number("seed")));
        outside.agrees = true;
        plug.emplace(folder, order.text("moment"));
        outside.useSocket();
        // Pushes are lost on their way, or their answers on the way back.
        if (const int lost = static_cast<int>(platform::Random::below(4)); lost > 0)
            outside.fault("mergeProgress", lost == 1 ? "dropBefore" : "dropAfter", 2 * lost);
    };
    Player player(saved);
    Deeds deeds(player, *plug);

    const int after = order.integer("after");
    if (after < 0) plug->arm();  // at what the day brings
    deeds.arrive();
    for (int i = 0; i < after; ++i) deeds.perform();
    if (order.text("moment").empty()) plug->pull();
    plug->arm();
    deeds.perform(order.text("deed"));
    for (int i = 0; i < 8; ++i) deeds.perform();
    plug->pull();
}
