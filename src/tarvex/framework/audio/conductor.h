#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "platform/app/timers.h"
#include "tarvex/framework/audio/audio_controllers.h"

namespace tarvex {

struct SoundManner;

/// Sees to it that the sounds make room for each other, whoever asks for them: what begins together and is
/// alike sounds once, fanfares sound one at a time, and music steps back for a jingle.
class Conductor final : public platform::Object {
public:
    static Conductor& instance();

    /// Whether the sound may begin; one that equals it may have done so in the same moment.
    bool admits(const SoundController& sound);
    /// Lets it step back behind greater ones, or those behind it.
    void begin(SoundController& sound, const SoundManner& manner);

private:
    struct Fanfare {
        platform::Weak<SoundController> sound;
        int rank;
        std::int64_t begunMs;
    };

    void makeRoom(SoundController& sound, int rank);
    void step();

    std::map<std::string, std::int64_t, std::less<>> begunMs_;
    std::vector<Fanfare> fanfares_;
    std::vector<platform::Weak<SoundController>> jingles_;
    platform::Weak<SoundController> music_;
    double musicShare_ = 1;
    platform::Timers::Id timer_ = 0;
};

}  // namespace tarvex
