#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>

#include "platform/app/bytes.h"
#include "platform/core/callback.h"

namespace platform {

class Voice;

/// A sound that is heard now.
class SoundChannel : public Object {
public:
    /// Also while it sounds. 1 is the sound as it was made.
    virtual void setVolume(double volume) = 0;
    /// An effect falls silent at once, music within a moment. No end is told.
    virtual void stop() = 0;
    /// How far into the sound it is, in seconds, or was when it was stopped.
    virtual double place() const = 0;
};

/// A sound as it lies in its file (OGG or MP3). Effects are unpacked in the background, music while it plays.
class Sound : public Object {
public:
    /// Null when the bytes are no such sound. The name is for those who listen in.
    static Ref<Sound> read(std::shared_ptr<const Bytes> file, std::string name = {});

    virtual double seconds() const = 0;

    /// Plays once, or without a gap until it is stopped. `passed` is called after each pass, in a later step.
    /// Null when no channel is free. Without a sound card nothing is heard, and the rest is the same. Music
    /// may begin at any second `from` its start.
    virtual Ref<SoundChannel> play(double volume, bool endless, Callback<> passed, double from = 0) = 0;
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

    /// A sound that begins, for those who listen in.
    struct Start {
        const std::string& name;
        double from;
        std::shared_ptr<const Voice> voice;
    };
    /// Instead of `open`: all is mixed as for a sound card, but only when `next` asks for it.
    static void listenIn(std::function<void(const Start&)> started);
    /// The next samples before the limiter, left and right side by side.
    static void next(std::span<float> mix);
};

}  // namespace platform
