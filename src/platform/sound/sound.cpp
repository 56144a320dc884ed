/*
 * Plays sounds through one SDL card and keeps account of what plays. FileSound makes a Voice for
 * the mixer, which SDL's thread empties through fillBuffer, and a Channel in playing(), which
 * follows the same sound by the clock alone. So passes end and places move on even where nobody
 * hears anything and there is no Voice. Stepper steps the channels while there are some, and looks
 * after the card. Short effects are unpacked ahead by the Unpacker in the background; music is
 * decoded as it plays.
 */
#include "platform/sound/sound.h"

#include <SDL.h>

#include <algorithm>
#include <deque>
#include <mutex>
#include <optional>
#include <vector>

#include "platform/app/background.h"
#include "platform/app/timers.h"
#include "platform/core/clock.h"
#include "platform/core/pace.h"
#include "platform/sound/limiter.h"
#include "platform/sound/sound_file.h"

namespace platform {

namespace {

constexpr Uint16 buffer = 1024;
/// What lasts longer is music: it is unpacked while it plays, and one piece plays at a time.
constexpr double longestEffect = 20;
constexpr double effectFade = 0.005;  // seconds: without it, a sound that is cut off clicks
constexpr double musicFade = 0.3;

SDL_AudioDeviceID card = 0;
std::function<void(const SoundOutput::Start&)> listener;

bool isHeard() { return card != 0 || listener; }

/// The sound card's thread may outlive the statics.
Mixer& mixer() {
    static Mixer& shared = *new Mixer;
    return shared;
}

void fillBuffer(void*, Uint8* bytes, int size) {
    static Limiter& limiter = *new Limiter;
    const std::span mix(reinterpret_cast<float*>(bytes), static_cast<std::size_t>(size) / sizeof(float));
    mixer().next(mix);
    limiter.process(mix, Mixer::sides);
}

SDL_AudioDeviceID openCard() {
    SDL_AudioSpec wanted{};
    wanted.freq = Mixer::rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = Mixer::sides;
    wanted.samples = buffer;
    wanted.callback = fillBuffer;
    // The last 0 allows no deviation: SDL converts for a card that works otherwise, so that
    // fillBuffer can count on float stereo at the mixer's rate.
    return SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
}

/// Headphones are pulled out, or the sound server starts anew: what plays goes on from another card. Until
/// there is one, SDL lets the old one play on in silence.
void keepCard() {
    constexpr double pauseMs = 1000;
    static double triedMs = -pauseMs;
    if (card == 0 || SDL_GetAudioDeviceStatus(card) != SDL_AUDIO_STOPPED) return;
    if (Clock::realMs() - triedMs < pauseMs) return;
    triedMs = Clock::realMs();
    // The old card is closed only when the new one is open; a failed try leaves things as they are
    // until the next, a second later.
    const SDL_AudioDeviceID other = openCard();
    if (other == 0) return;
    SDL_CloseAudioDevice(std::exchange(card, other));
    SDL_PauseAudioDevice(card, 0);
}

class Channel;
std::vector<Ref<Channel>>& playing() {
    static std::vector<Ref<Channel>> channels;
    return channels;
}

class Channel final : public SoundChannel {
public:
    // A pass lasts at least one step, because step ends one pass at a time and would fall ever
    // further behind a shorter one. Entered 1 s into a sound of 4 s, the first pass ends in 3 s.
    Channel(std::shared_ptr<Voice> voice, double seconds, double from, bool endless, Callback<> passed)
        : voice_(std::move(voice)),
          passMs_(std::max(seconds * 1000, Clock::stepMs)),
          nextPass_(static_cast<double>(Pace::now()) + passMs_ - from * 1000),
          isMusic_(seconds > longestEffect),
          endless_(endless),
          passed_(std::move(passed)) {}

    void setVolume(double volume) override {
        if (voice_) voice_->setVolume(volume);
    }
    void stop() override {
        // The list may hold the last reference, and erasing it would destroy the channel in the
        // middle of this method.
        const Ref<Channel> held(this);
        // Only a channel that still plays has its place noted, so a second stop does not move it.
        if (std::erase(playing(), held) > 0) stoppedAt_ = place();
        // The mixer has its own hold on the voice and plays the fade after the channel has let go.
        if (voice_) voice_->fade(isMusic_ ? musicFade : effectFade);
        voice_.reset();
        passed_ = {};
    }
    double place() const override {
        const double ofPass = passMs_ - nextPass_ + static_cast<double>(Pace::now());
        return stoppedAt_.value_or(std::clamp(ofPass, 0.0, passMs_) / 1000);
    }
    bool isMusic() const { return isMusic_; }

    void step() {
        if (static_cast<double>(Pace::now()) < nextPass_) return;
        // Counted from the due time and not from now, so that late steps do not add up.
        nextPass_ += passMs_;
        // A copy, for the callback may stop this channel, which empties passed_.
        const Callback<> passed = passed_;
        if (!endless_) {
            voice_.reset();  // the mixer plays it to its end
            std::erase(playing(), Ref<Channel>(this));
        }
        passed();
    }

private:
    std::shared_ptr<Voice> voice_;  // none when nobody hears it
    double passMs_;
    double nextPass_;
    std::optional<double> stoppedAt_;
    bool isMusic_;
    bool endless_;
    Callback<> passed_;
};

class Stepper final : public Object {
public:
    /// The passes that have ended are told once a step.
    static void start() {
        static const Ref<Stepper> stepper = make<Stepper>();
        if (!stepper->timer_) stepper->timer_ = Timers::every(Clock::stepMs, {stepper.get(), &Stepper::step});
    }

private:
    void step() {
        keepCard();
        // A copy, since a callback may start or stop sounds and so change the list.
        const std::vector<Ref<Channel>> snapshot = playing();
        for (const auto& channel : snapshot) channel->step();
        if (!playing().empty()) return;
        Timers::cancel(timer_);
        timer_ = 0;
    }
    Timers::Id timer_ = 0;
};

/// Prepares effects in the background, one after the other: the pictures of the next screen want threads too.
class Unpacker {
public:
    static void add(std::shared_ptr<UnpackedSound> sound) {
        Unpacker& self = instance();
        const std::lock_guard lock(self.mutex_);
        self.waiting_.push_back(std::move(sound));
        // working_ changes under the same lock as the queue. Either the running job still finds
        // this sound, or it has given up and a new job starts.
        if (!std::exchange(self.working_, true)) Background::run([&self] { return self.work(); }, {});
    }

private:
    static Unpacker& instance() {
        static Unpacker& shared = *new Unpacker;  // its thread may outlive the statics
        return shared;
    }
    bool work() {
        while (const auto sound = next()) sound->unpack();
        return true;
    }
    std::shared_ptr<UnpackedSound> next() {
        const std::lock_guard lock(mutex_);
        working_ = !waiting_.empty();
        if (!working_) return {};
        const auto sound = std::move(waiting_.front());
        waiting_.pop_front();
        return sound;
    }

    std::mutex mutex_;
    std::deque<std::shared_ptr<UnpackedSound>> waiting_;
    bool working_ = false;
};

class FileSound final : public Sound {
public:
    FileSound(std::shared_ptr<const Bytes> file, double seconds, std::string name)
        : file_(std::move(file)), seconds_(seconds), name_(std::move(name)) {
        if (isMusic()) return;
        unpacked_ = std::make_shared<UnpackedSound>(file_, seconds_);
        // Where nobody hears it, the work is left until source asks for it.
        if (isHeard()) Unpacker::add(unpacked_);
    }

    double seconds() const override { return seconds_; }

    Ref<SoundChannel> play(double volume, bool endless, Callback<> passed, double from) override {
        // Comes before the count, so that the piece that ends makes room for the new one.
        if (isMusic()) endMusic();
        if (playing().size() >= SoundOutput::channels) return {};
        std::shared_ptr<Voice> voice;
        if (isHeard()) {
            voice = std::make_shared<Voice>(source(endless, from), volume);
            if (isMusic()) voice->beginSoftly();
            mixer().add(voice);
            if (listener) listener({name_, from, voice});
        }
        const auto channel = make<Channel>(std::move(voice), seconds_, from, endless, std::move(passed));
        playing().push_back(channel);
        Stepper::start();
        return channel;
    }

private:
    bool isMusic() const { return seconds_ > longestEffect; }

    static void endMusic() {
        const std::vector<Ref<Channel>> snapshot = playing();
        for (const auto& channel : snapshot) {
            if (channel->isMusic()) channel->stop();
        }
    }

    std::unique_ptr<SampleSource> source(bool endless, double from) {
        if (isMusic()) return streamSound(file_, endless, from);
        unpacked_->unpack();  // unless its turn has come
        return UnpackedSound::play(unpacked_, endless);
    }

    std::shared_ptr<const Bytes> file_;
    double seconds_;
    std::string name_;
    std::shared_ptr<UnpackedSound> unpacked_;
};

}  // namespace

Ref<Sound> Sound::read(std::shared_ptr<const Bytes> file, std::string name) {
    const double seconds = file ? secondsOfSound(file) : 0;
    if (seconds <= 0) return {};
    return make<FileSound>(std::move(file), seconds, std::move(name));
}

bool SoundOutput::open() {
    if (card != 0) return true;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
    card = openCard();
    if (card == 0) {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return false;
    }
    // SDL hands out a new card paused; nothing would be mixed until it is let go.
    SDL_PauseAudioDevice(card, 0);
    return true;
}

void SoundOutput::close() {
    listener = nullptr;
    const std::vector<Ref<Channel>> snapshot = playing();
    for (const auto& channel : snapshot) channel->stop();
    if (card != 0) {
        SDL_CloseAudioDevice(std::exchange(card, 0));
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    // stop only began the fades, and with the card closed it no longer mixes them to their end, so
    // the voices are dropped here.
    mixer().clear();
}

bool SoundOutput::hasAudio() { return card != 0; }

void SoundOutput::setPaused(bool paused) {
    if (card != 0) SDL_PauseAudioDevice(card, paused ? 1 : 0);
}

void SoundOutput::listenIn(std::function<void(const Start&)> started) { listener = std::move(started); }

// Draws on the same voices as fillBuffer but goes past the limiter, so values may exceed 1.
void SoundOutput::next(std::span<float> mix) { mixer().next(mix); }

}  // namespace platform
