/*
 * Turns the bytes of a sound file into float samples, left and right in turn, as a player asks for
 * them. `streamSound` picks the decoder by the first bytes; `FileStream::read` then asks it for
 * pieces until the span is full, and the decoder fetches its bytes back through `take` and `seek`,
 * which share one place in the file. `UnpackedSound` runs such a stream once to its end, folds
 * both sides into one and keeps the result, from which its readers play, each at its own place.
 * Its `ready_` flag divides the thread that unpacks from those that listen.
 */
#include "platform/sound/sound_file.h"

#include <mpg123.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cstdio>
#include <utility>

namespace platform {

namespace {

/// A file that lies in memory; the libraries read it through functions of their own.
class FileStream : public SampleSource {
public:
    // Comes back with less than was asked for only when the sound is over or cannot be wound back.
    // An endless sound is wound back inside the call, so the seam may lie anywhere within the
    // span.
    std::size_t read(std::span<float> samples) final {
        std::size_t done = 0;
        bool fromStart = false;
        while (done < samples.size()) {
            const std::size_t count = unpack(samples.subspan(done));
            done += count;
            // A file without a single sample would go round for ever.
            if (count == 0 && (!endless_ || std::exchange(fromStart, true) || !goTo(0))) break;
            // Samples came since the last winding back, so the next end is a true one and may wind
            // back again.
            if (count > 0) fromStart = false;
        }
        return done;
    }

protected:
    FileStream(std::shared_ptr<const Bytes> file, bool endless)
        : bytes_(std::move(file)), endless_(endless) {}

    /// The next samples, fewer than there is room for; 0 at the end.
    virtual std::size_t unpack(std::span<float> samples) = 0;
    virtual bool goTo(double second) = 0;

    // Near the end it gives what is left, and then 0. `seek` never lets `place_` pass the size, so
    // the subtraction cannot wrap.
    std::size_t take(void* target, std::size_t size) {
        const std::size_t count = std::min(size, bytes_->size() - place_);
        std::copy_n(bytes_->data() + place_, count, static_cast<std::uint8_t*>(target));
        place_ += count;
        return count;
    }
    /// -1 when there is no such place.
    std::int64_t seek(std::int64_t offset, int from) {
        const auto size = static_cast<std::int64_t>(bytes_->size());
        const std::int64_t place = offset + (from == SEEK_CUR   ? static_cast<std::int64_t>(place_)
                                             : from == SEEK_END ? size
                                                                : 0);
        // The end itself is allowed: a library may go there to learn the size.
        if (place < 0 || place > size) return -1;
        place_ = static_cast<std::size_t>(place);
        return place;
    }
    std::size_t place() const { return place_; }

private:
    std::shared_ptr<const Bytes> bytes_;
    std::size_t place_ = 0;
    bool endless_;
};

class OggStream final : public FileStream {
public:
    // The library keeps `this` as its source, so the stream must stay where it was made; hence no
    // copies.
    OggStream(std::shared_ptr<const Bytes> file, bool endless, double from)
        : FileStream(std::move(file), endless) {
        // There is no function for closing, since the base class holds the bytes.
        constexpr ov_callbacks access{&OggStream::onRead, &OggStream::onSeek, nullptr, &OggStream::onTell};
        isOpen_ = ov_open_callbacks(this, &file_, nullptr, 0, access) == 0;
        if (from > 0) goTo(from);
    }
    ~OggStream() override {
        if (isOpen_) ov_clear(&file_);
    }
    OggStream(const OggStream&) = delete;
    OggStream& operator=(const OggStream&) = delete;

private:
    std::size_t unpack(std::span<float> samples) override {
        float** sides = nullptr;
        // Starts as a hole so that the loop is entered. A hole is a gap in the data, and reading
        // simply goes on behind it; any other error ends the sound like a 0.
        long count = isOpen_ ? OV_HOLE : 0;
        while (count == OV_HOLE)
            count = ov_read_float(&file_, &sides, static_cast<int>(samples.size() / Mixer::sides), nullptr);
        if (count <= 0) return 0;
        // Asked after each read, since the next section of a chained file may have other channels.
        // One channel goes to both sides; of more than two, the first two are heard.
        const bool stereo = ov_info(&file_, -1)->channels > 1;
        std::size_t done = 0;
        for (long i = 0; i < count; ++i) {
            samples[done++] = sides[0][i];
            samples[done++] = sides[stereo ? 1 : 0][i];
        }
        return done;
    }
    bool goTo(double second) override {
        // The library counts a left and right pair as one sample, so `Mixer::sides` has no part in
        // this.
        return isOpen_ && ov_pcm_seek(&file_, static_cast<ogg_int64_t>(second * Mixer::rate)) == 0;
    }

    // Follows `fread`: the answer counts items, not bytes, and a size of 0 must not be divided by.
    static std::size_t onRead(void* target, std::size_t size, std::size_t count, void* stream) {
        return size == 0 ? 0 : static_cast<OggStream*>(stream)->take(target, size * count) / size;
    }
    // Follows `fseek`, which answers 0 and not the new place.
    static int onSeek(void* stream, ogg_int64_t offset, int from) {
        return static_cast<OggStream*>(stream)->seek(offset, from) < 0 ? -1 : 0;
    }
    static long onTell(void* stream) { return static_cast<long>(static_cast<OggStream*>(stream)->place()); }

    OggVorbis_File file_{};
    bool isOpen_ = false;
};

class Mp3Stream final : public FileStream {
public:
    Mp3Stream(std::shared_ptr<const Bytes> file, bool endless, double from)
        : FileStream(std::move(file), endless), file_(mpg123_new(nullptr, nullptr), &mpg123_delete) {
        if (!file_) return;
        // Keeps the library from writing its messages to the error output.
        mpg123_param(file_.get(), MPG123_ADD_FLAGS, MPG123_QUIET, 0);
        // Clears the list of permitted formats, so that the next line leaves just one: whatever
        // the file holds, `unpack` may count on float pairs at the mixer's rate.
        mpg123_format_none(file_.get());
        mpg123_format(file_.get(), Mixer::rate, MPG123_STEREO, MPG123_ENC_FLOAT_32);
        // Has to come before the opening, which already reads through these functions.
        mpg123_replace_reader_handle(file_.get(), &Mp3Stream::onRead, &Mp3Stream::onSeek, nullptr);
        isOpen_ = mpg123_open_handle(file_.get(), this) == MPG123_OK;
        if (from > 0) goTo(from);
    }

    // Scans the whole file, because the length is otherwise an estimate. This takes time and is
    // meant for once per sound. An error from the library is negative and becomes 0.
    double seconds() const {
        const bool isWhole = isOpen_ && mpg123_scan(file_.get()) == MPG123_OK;
        return isWhole ? static_cast<double>(std::max<off_t>(mpg123_length(file_.get()), 0)) / Mixer::rate
                       : 0;
    }

private:
    std::size_t unpack(std::span<float> samples) override {
        std::size_t bytes = 0;
        // The news of a format comes without samples, and taken for an empty read it would end the
        // sound at once. So it is read again until there are bytes or another answer.
        int result = isOpen_ ? MPG123_NEW_FORMAT : MPG123_DONE;  // told before the first sample
        while (result == MPG123_NEW_FORMAT && bytes == 0)
            result = mpg123_read(file_.get(), samples.data(), samples.size_bytes(), &bytes);
        return bytes / sizeof(float);
    }
    bool goTo(double second) override {
        return isOpen_ && mpg123_seek(file_.get(), static_cast<off_t>(second * Mixer::rate), SEEK_SET) >= 0;
    }

    static mpg123_ssize_t onRead(void* stream, void* target, std::size_t size) {
        return static_cast<mpg123_ssize_t>(static_cast<Mp3Stream*>(stream)->take(target, size));
    }
    // Follows `lseek`: the new place, or -1.
    static off_t onSeek(void* stream, off_t offset, int from) {
        return static_cast<Mp3Stream*>(stream)->seek(offset, from);
    }

    std::unique_ptr<mpg123_handle, void (*)(mpg123_handle*)> file_;
    bool isOpen_ = false;
};

bool isOgg(const Bytes& file) { return textOf(file).starts_with("OggS"); }

/// It stands in the last page of the file.
double secondsOfOgg(const Bytes& file) {
    // The fixed part of an Ogg page header. A last page cut off before that is not read.
    constexpr std::size_t head = 27;
    const std::size_t last = textOf(file).rfind("OggS");
    // The size is compared first, or the subtraction would wrap. When nothing was found, `last` is
    // the greatest number there is and fails here too.
    if (file.size() < head || last > file.size() - head) return 0;
    std::uint64_t samples = 0;
    // Eight bytes, the lowest first, so they are gathered from the back: 00 77 01 and five zeros
    // give 0x17700, which is 96000 samples.
    for (std::size_t i = 8; i-- > 0;) samples = (samples << 8) | file[last + 6 + i];
    // A page on which no packet ends has all bits set here; that, like any absurd length, becomes
    // 0.
    return samples < (std::uint64_t{1} << 32) ? static_cast<double>(samples) / Mixer::rate : 0;
}

}  // namespace

double secondsOfSound(const std::shared_ptr<const Bytes>& file) {
    return isOgg(*file) ? secondsOfOgg(*file) : Mp3Stream(file, false, 0).seconds();
}

// Never null: bytes that cannot be decoded give a stream that ends at once.
std::unique_ptr<SampleSource> streamSound(std::shared_ptr<const Bytes> file, bool endless, double from) {
    if (isOgg(*file)) return std::make_unique<OggStream>(std::move(file), endless, from);
    return std::make_unique<Mp3Stream>(std::move(file), endless, from);
}

class UnpackedSound::Reader final : public SampleSource {
public:
    Reader(std::shared_ptr<const UnpackedSound> sound, bool endless)
        : sound_(std::move(sound)), endless_(endless) {}

    std::size_t read(std::span<float> samples) override {
        // Has to be asked before `samples_` is touched, which another thread may be filling. The
        // full count is returned so that the silence does not look like the end, and `place_`
        // stays, so the sound is then heard from its start.
        if (!sound_->ready_) {
            std::ranges::fill(samples, 0.0F);
            return samples.size();
        }
        const std::vector<float>& all = sound_->samples_;
        std::size_t done = 0;
        // An empty sound must leave here, or an endless one would read behind the vector.
        while (done < samples.size() && !all.empty()) {
            if (place_ == all.size() && !endless_) break;
            if (place_ == all.size()) place_ = 0;
            for (std::size_t side = 0; side < Mixer::sides; ++side) samples[done++] = all[place_];
            ++place_;
        }
        return done;
    }

private:
    std::shared_ptr<const UnpackedSound> sound_;
    bool endless_;
    std::size_t place_ = 0;
};

void UnpackedSound::unpack() {
    // Whoever comes second returns at once, even if the first is still at work; `ready_` alone
    // tells that the samples are there.
    if (begun_.exchange(true)) return;
    // The half rounds to the nearest sample, as the product may come out a hair below the whole
    // number. Whatever the file holds beyond `seconds_` is cut.
    std::vector<float> both(static_cast<std::size_t>(seconds_ * Mixer::rate + 0.5) * Mixer::sides);
    samples_.resize(streamSound(file_, false, 0)->read(both) / Mixer::sides);
    // The mean of both sides: 0.8 and 0.2 become 0.5.
    for (std::size_t i = 0; i < samples_.size(); ++i) samples_[i] = (both[2 * i] + both[2 * i + 1]) / 2;
    // Must stay last. It hands the samples to the other threads, and from here on they may not
    // change.
    ready_ = true;
}

std::unique_ptr<SampleSource> UnpackedSound::play(std::shared_ptr<const UnpackedSound> sound, bool endless) {
    return std::make_unique<Reader>(std::move(sound), endless);
}

}  // namespace platform
