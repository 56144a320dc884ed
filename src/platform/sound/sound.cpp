#include "platform/sound/sound.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstring>
#include <vector>

#include "platform/app/timers.h"
#include "platform/core/clock.h"
#include "platform/sound/limiter.h"

namespace platform {

namespace {

constexpr int rate = 44100;
constexpr int stereo = 2;
constexpr int buffer = 1024;
/// What lasts longer is music: it is unpacked while it plays, and one piece plays at a time.
constexpr double longestEffect = 20;

bool isOpen = false;
/// Set on the mixer's thread when a channel has played to its end.
std::array<std::atomic<bool>, SoundOutput::channels> finished;
/// A channel stays with its voice until the end has been told, which is later than it falls silent.
std::array<bool, SoundOutput::channels> taken;

int mixerVolume(double volume) {
    return static_cast<int>(std::lround(std::clamp(volume, 0.0, 1.0) * MIX_MAX_VOLUME));
}

void limitMix(void*, Uint8* mix, int bytes) {
    static Limiter& limiter = *new Limiter;  // the mixer's thread may outlive the statics
    limiter.process({reinterpret_cast<float*>(mix), static_cast<std::size_t>(bytes) / sizeof(float)}, stereo);
}

class Channel;
std::vector<Ref<Channel>>& playing() {
    static std::vector<Ref<Channel>> channels;
    return channels;
}

/// Where the sound comes out.
class Voice {
public:
    virtual ~Voice() = default;
    virtual void setVolume(double volume) = 0;
    virtual void stop() = 0;
    /// Whether a single pass has been heard to its end.
    virtual bool ended() const = 0;
};

class EffectVoice final : public Voice {
public:
    explicit EffectVoice(int place) : place_(place) { taken[static_cast<std::size_t>(place)] = true; }
    ~EffectVoice() override { taken[static_cast<std::size_t>(place_)] = false; }
    void setVolume(double volume) override { Mix_Volume(place_, mixerVolume(volume)); }
    void stop() override { Mix_HaltChannel(place_); }
    bool ended() const override { return finished[static_cast<std::size_t>(place_)]; }

private:
    int place_;
};

class MusicVoice final : public Voice {
public:
    void setVolume(double volume) override { Mix_VolumeMusic(mixerVolume(volume)); }
    void stop() override { Mix_HaltMusic(); }
    bool ended() const override { return Mix_PlayingMusic() == 0; }
};

class Channel final : public SoundChannel {
public:
    Channel(std::unique_ptr<Voice> voice, double seconds, bool endless, Callback<> passed)
        : voice_(std::move(voice)),
          passMs_(std::max(seconds * 1000, Clock::stepMs)),
          nextPass_(static_cast<double>(Clock::now()) + passMs_),
          endless_(endless),
          passed_(std::move(passed)) {}

    void setVolume(double volume) override {
        if (voice_) voice_->setVolume(volume);
    }
    void stop() override {
        const Ref<Channel> held(this);
        std::erase(playing(), held);
        if (voice_) voice_->stop();
        voice_.reset();
        passed_ = {};
    }
    bool isMusic() const { return dynamic_cast<MusicVoice*>(voice_.get()) != nullptr; }

    void step() {
        const bool over =
            !endless_ && voice_ ? voice_->ended() : static_cast<double>(Clock::now()) >= nextPass_;
        if (!over) return;
        nextPass_ += passMs_;
        const Callback<> passed = passed_;
        if (!endless_) {
            voice_.reset();
            std::erase(playing(), Ref<Channel>(this));
        }
        passed();
    }

private:
    std::unique_ptr<Voice> voice_;  // none without a sound card
    double passMs_;
    double nextPass_;
    bool endless_;
    Callback<> passed_;
};

class Stepper final : public Object {
public:
    /// The passes that have ended are told once a step, on the main thread.
    static void start() {
        static const Ref<Stepper> stepper = make<Stepper>();
        if (!stepper->timer_) stepper->timer_ = Timers::every(Clock::stepMs, {stepper.get(), &Stepper::step});
    }

private:
    void step() {
        const std::vector<Ref<Channel>> snapshot = playing();
        for (const auto& channel : snapshot) channel->step();
        if (!playing().empty()) return;
        Timers::cancel(timer_);
        timer_ = 0;
    }
    Timers::Id timer_ = 0;
};

/// The length stands in the last page of the file.
double lengthOf(const Bytes& file) {
    constexpr std::size_t head = 27;
    if (file.size() < head || std::memcmp(file.data(), "OggS", 4) != 0) return 0;
    const std::string_view text = textOf(file);
    const std::size_t last = text.rfind("OggS");
    if (last > file.size() - head) return 0;
    std::uint64_t samples = 0;
    for (std::size_t i = 8; i-- > 0;) samples = (samples << 8) | file[last + 6 + i];
    return samples < (std::uint64_t{1} << 32) ? static_cast<double>(samples) / rate : 0;
}

class OggSound final : public Sound {
public:
    OggSound(std::shared_ptr<const Bytes> file, double seconds) : file_(std::move(file)), seconds_(seconds) {}
    ~OggSound() override {
        if (effect_) Mix_FreeChunk(effect_);
        if (music_) Mix_FreeMusic(music_);
    }

    double seconds() const override { return seconds_; }

    Ref<SoundChannel> play(double volume, bool endless, Callback<> passed) override {
        std::unique_ptr<Voice> voice;
        if (isOpen) {
            voice = seconds_ > longestEffect ? startMusic(volume, endless) : startEffect(volume, endless);
            if (!voice) return {};
        } else if (playing().size() >= SoundOutput::channels) {
            return {};
        }
        const auto channel = make<Channel>(std::move(voice), seconds_, endless, std::move(passed));
        playing().push_back(channel);
        Stepper::start();
        return channel;
    }

private:
    SDL_RWops* open() const { return SDL_RWFromConstMem(file_->data(), static_cast<int>(file_->size())); }

    std::unique_ptr<Voice> startEffect(double volume, bool endless) {
        if (!effect_) effect_ = Mix_LoadWAV_RW(open(), 1);
        if (!effect_) return {};
        const auto place = static_cast<int>(std::ranges::find(taken, false) - taken.begin());
        if (place == SoundOutput::channels) return {};
        // The volume must stand before the first sample is mixed.
        Mix_Volume(place, mixerVolume(volume));
        finished[static_cast<std::size_t>(place)] = false;
        if (Mix_PlayChannel(place, effect_, endless ? -1 : 0) < 0) return {};
        return std::make_unique<EffectVoice>(place);
    }

    std::unique_ptr<Voice> startMusic(double volume, bool endless) {
        const std::vector<Ref<Channel>> snapshot = playing();
        for (const auto& channel : snapshot) {
            if (channel->isMusic()) channel->stop();
        }
        if (!music_) music_ = Mix_LoadMUS_RW(open(), 1);
        if (!music_) return {};
        Mix_VolumeMusic(mixerVolume(volume));
        if (Mix_PlayMusic(music_, endless ? -1 : 0) < 0) return {};
        return std::make_unique<MusicVoice>();
    }

    std::shared_ptr<const Bytes> file_;
    double seconds_;
    Mix_Chunk* effect_ = nullptr;
    Mix_Music* music_ = nullptr;
};

}  // namespace

Ref<Sound> Sound::read(std::shared_ptr<const Bytes> file) {
    const double seconds = file ? lengthOf(*file) : 0;
    if (seconds <= 0) return {};
    return make<OggSound>(std::move(file), seconds);
}

bool SoundOutput::open() {
    if (isOpen) return true;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
    // Whole numbers would clip while the channels are added up, before the limiter sees them.
    if (Mix_OpenAudioDevice(rate, AUDIO_F32SYS, stereo, buffer, nullptr, 0) != 0) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    Mix_AllocateChannels(channels);
    Mix_SetPostMix(limitMix, nullptr);
    Mix_ChannelFinished([](int place) { finished[static_cast<std::size_t>(place)] = true; });
    isOpen = true;
    return true;
}

void SoundOutput::close() {
    if (!isOpen) return;
    const std::vector<Ref<Channel>> snapshot = playing();
    for (const auto& channel : snapshot) channel->stop();
    isOpen = false;
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool SoundOutput::hasAudio() { return isOpen; }

void SoundOutput::setPaused(bool paused) {
    if (!isOpen) return;
    if (paused) {
        Mix_Pause(-1);
        Mix_PauseMusic();
    } else {
        Mix_Resume(-1);
        Mix_ResumeMusic();
    }
}

}  // namespace platform
