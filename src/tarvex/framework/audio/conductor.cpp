/*
 * Decides which sounds may begin together and how loud they stay beside each other. admits goes by
 * name and time alone, while begin sorts an admitted sound by its manner: fanfares are ranked at
 * once, jingles and music are noted for later. While a jingle is noted, a timer runs step, which
 * lowers the music share and raises it to 1 again when no jingle plays. Sounds are held weakly
 * throughout.
 */
#include "tarvex/framework/audio/conductor.h"

#include <algorithm>

#include "platform/core/clock.h"
#include "platform/core/pace.h"
#include "tarvex/framework/audio/kit_sounds.h"

namespace tarvex {

using platform::Clock;
using platform::Pace;
using platform::Weak;

namespace {

constexpr std::int64_t momentMs = 25;
constexpr std::int64_t fanfareMs = 300;
constexpr double softer = 0.4;  // 8 dB
constexpr double downMs = 150;
constexpr double upMs = 500;

}  // namespace

Conductor& Conductor::instance() {
    static const platform::Ref<Conductor> only = platform::make<Conductor>();
    return *only;
}

bool Conductor::admits(const SoundController& sound) {
    const std::int64_t now = Pace::now();
    const auto [begun, isNew] = begunMs_.try_emplace(sound.name(), now);
    // A refused sound leaves the time as it was: after one at 0 ms, those at 10 and 20 ms are
    // refused and one at 25 ms begins.
    if (!isNew && now - begun->second < momentMs) return false;
    begun->second = now;
    return true;
}

void Conductor::begin(SoundController& sound, const SoundManner& manner) {
    if (manner.fanfare > 0) makeRoom(sound, manner.fanfare);
    if (manner.jingle) jingles_.emplace_back(&sound);
    if (manner.bar > 0) {
        music_ = Weak<SoundController>(&sound);
        sound.stepBack(musicShare_);
    }
    if (!jingles_.empty() && !timer_)
        timer_ = platform::Timers::every(Clock::stepMs, {this, &Conductor::step});
}

/// Of two fanfares that begin together the lesser one is softer; of two equals, the later.
void Conductor::makeRoom(SoundController& sound, int rank) {
    const std::int64_t now = Pace::now();
    // Ended sounds go first, so that the loop below can follow each pointer without a test.
    std::erase_if(fanfares_, [&](const Fanfare& other) {
        return !other.sound || other.sound->destroyed() || now - other.begunMs > fanfareMs;
    });
    const bool isGreatest =
        std::ranges::all_of(fanfares_, [&](const Fanfare& other) { return other.rank < rank; });
    if (!isGreatest) sound.stepBack(softer);
    for (const Fanfare& other : fanfares_) {
        if (isGreatest) other.sound->stepBack(softer);
    }
    fanfares_.push_back({Weak<SoundController>(&sound), rank, now});
}

/// Music goes down for a jingle and comes up after it.
void Conductor::step() {
    std::erase_if(jingles_, [](const auto& jingle) { return !jingle || !jingle->playing(); });
    // The whole way is 1 - 0.4 = 0.6; divided by 150 or by 500, it makes the descent over three
    // times as fast as the ascent.
    const double way = (1 - softer) * Clock::stepMs / Pace::steps;
    musicShare_ = jingles_.empty() ? std::min(1.0, musicShare_ + way / upMs)
                                   : std::max(softer, musicShare_ - way / downMs);
    if (music_) music_->stepBack(musicShare_);
    if (!jingles_.empty() || musicShare_ < 1) return;
    platform::Timers::cancel(timer_);
    timer_ = 0;
}

}  // namespace tarvex
