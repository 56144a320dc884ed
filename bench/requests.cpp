// What a local request costs the frame in which it is sent: its rule, its support record, the translation and
// the transfer to every proxy.

#include <stdexcept>

#include "bench.h"
#include "game/dataBase/ask.h"
#include "game/httpProtocol/requests/lives.h"
#include "support/player.h"

namespace {

/// A player who has won every level, and buys lives all day.
struct Veteran : Player {
    Veteran() : Player({.level = 61, .moonLevel = 11, .coins = 1'000'000}) {}

    /// The mean of so many requests.
    double millisecondsOf(int requests) {
        const int coins = state().coins;
        const double start = bench::cpuSeconds();
        for (int i = 0; i < requests; ++i) {
            state().lives = 0;
            game::ask<game::RequestLifeRefill>();
        }
        const double spent = bench::cpuSeconds() - start;
        if (coins - state().coins < requests) throw std::runtime_error("the requests were not answered");
        run(1);
        return spent * 1000 / requests;
    }
};

const bench::Row one("a local request with its transfer", 0.2, "ms",
                     [] { return Veteran().millisecondsOf(100); });

const bench::Row many("a local request after 10,000 others", 1.25, "×", [] {
    Veteran player;
    const double first = player.millisecondsOf(100);
    for (int hundreds = 1; hundreds < 100; ++hundreds) player.millisecondsOf(100);
    return player.millisecondsOf(100) / first;
});

}  // namespace
