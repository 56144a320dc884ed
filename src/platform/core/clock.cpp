/*
 * Keeps the game's times, its date and its random state in variables of the whole process.
 * Clock::advance moves both times on, one by the full step and one by that step divided by
 * Pace::steps; a scripted date follows the second. Nothing here locks, so callers must keep to one
 * thread.
 */
#include "platform/core/clock.h"

#include <chrono>

#include "platform/core/pace.h"

namespace platform {

namespace {

double gameMs = 0;
double livedMs = 0;
std::int64_t scriptedEpoch = -1;
double scriptedAt = 0;

std::uint64_t mixed(std::uint64_t& seed) {
    std::uint64_t z = (seed += 0x9e3779b97f4a7c15ULL);
    z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9ULL;
    z = (z ^ (z >> 27)) * 0x94d049bb133111ebULL;
    return z ^ (z >> 31);
}

// mixed() gives different words for different seeds, so the two words here differ and cannot both
// be 0, a state that unit() would never leave.
Random::State seeded(std::uint64_t seed) {
    const std::uint64_t first = mixed(seed);
    return {{first, mixed(seed)}};
}

Random::State chance = seeded(1);

}  // namespace

// The small addition keeps a sum such as 49.9999999999 from being cut to 49.
std::int64_t Clock::now() { return static_cast<std::int64_t>(gameMs + 1e-6); }
std::int64_t Pace::now() { return static_cast<std::int64_t>(livedMs + 1e-6); }
void Clock::advance(double ms) {
    gameMs += ms;
    livedMs += ms / Pace::steps;
}

double Clock::realMs() {
    using namespace std::chrono;
    static const auto start = steady_clock::now();
    return duration<double, std::milli>(steady_clock::now() - start).count();
}

std::int64_t Clock::epochMs() {
    using namespace std::chrono;
    // A date set to 5000 at a lived time of 200 reads 5060 at 260.
    if (scriptedEpoch >= 0) return scriptedEpoch + static_cast<std::int64_t>(livedMs - scriptedAt);
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

void Clock::setEpochMs(std::int64_t ms) {
    scriptedEpoch = ms;
    scriptedAt = livedMs;
}

void Random::seed(std::uint64_t seed) { chance = seeded(seed); }
Random::State Random::state() { return chance; }
void Random::restore(const State& state) { chance = state; }

double Random::unit() {
    // xoroshiro128+; its upper 53 bits make the fraction.
    auto& [a, b] = chance.words;
    const auto turned = [](std::uint64_t x, int k) { return (x << k) | (x >> (64 - k)); };
    const std::uint64_t result = a + b;
    b ^= a;
    a = turned(a, 24) ^ b ^ (b << 16);
    b = turned(b, 37);
    return static_cast<double>(result >> 11) * 0x1.0p-53;
}

// unit() stays below 1, so the result stays below count. Without a positive count nothing is drawn
// and the sequence stays put.
int Random::below(int count) { return count > 0 ? static_cast<int>(unit() * count) : 0; }

}  // namespace platform
