#pragma once

#include <memory>

#include "platform/app/bytes.h"
#include "platform/core/callback.h"

namespace platform {

/// A sound that is heard now.
class SoundChannel : public Object {
public:
    /// At once, also while it sounds. 1 is the sound as it was made.
    virtual void setVolume(double volume) = 0;
    /// At once; no end is told.
    virtual void stop() = 0;
};

/// A sound as it lies in its file (OGG). It is unpacked when it is first played; long ones while they play.
class Sound : public Object {
public:
    /// Null when the bytes are no OGG sound.
    static Ref<Sound> read(std::shared_ptr<const Bytes> file);

    virtual double seconds() const = 0;

    /// Plays from the beginning: once, or without a gap until it is stopped. `passed` is called after each
    /// pass, in a later step. Null when no channel is free. Without a sound card nothing is heard, and the
    /// rest is the same.
    virtual Ref<SoundChannel> play(double volume, bool endless, Callback<> passed) = 0;
};

/// The machine's loudspeaker.
class SoundOutput {
public:
    static constexpr int channels = 32;

    /// Answers whether there is a sound card. Without this call, as in tests, all is silent.
    static bool open();
    static void close();
    static bool hasAudio();
    static void setPaused(bool paused);
};

}  // namespace platform
