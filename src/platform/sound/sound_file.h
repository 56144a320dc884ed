#pragma once

#include <atomic>
#include <memory>

#include "platform/app/bytes.h"
#include "platform/sound/mixer.h"

namespace platform {

/// The length of an OGG or MP3 sound; 0 when the bytes are neither.
double secondsOfSound(const std::shared_ptr<const Bytes>& file);

/// Unpacks the file while it is heard, from this second on.
std::unique_ptr<SampleSource> streamSound(std::shared_ptr<const Bytes> file, bool endless, double from);

/// A sound that is unpacked once and then heard often, the same from both sides. Until it is ready, its
/// listeners hear silence.
class UnpackedSound {
public:
    UnpackedSound(std::shared_ptr<const Bytes> file, double seconds)
        : file_(std::move(file)), seconds_(seconds) {}
    /// On any thread; only the first who asks has to do it.
    void unpack();

    static std::unique_ptr<SampleSource> play(std::shared_ptr<const UnpackedSound> sound, bool endless);

private:
    class Reader;

    std::shared_ptr<const Bytes> file_;
    double seconds_;
    std::vector<float> samples_;
    std::atomic<bool> begun_ = false;
    std::atomic<bool> ready_ = false;
};

}  // namespace platform
