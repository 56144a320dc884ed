/*
 * Turns Ogg Vorbis bytes in memory into stereo floats for the mixer, in two ways. OggStream
 * decodes while it is read, which spares memory for long pieces; UnpackedOgg decodes everything
 * once into a single channel, which its Readers then share. secondsOfOgg finds the length without
 * decoding and so sizes the buffer for unpack. Whoever reads gets fewer samples than asked for
 * when the sound is over.
 */
#include "platform/sound/ogg_file.h"

#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <utility>

namespace platform {

namespace {

/// A file that lies in memory, read through the library's own functions.
class OggStream final : public SampleSource {
public:
    OggStream(std::shared_ptr<const Bytes> file, bool endless, double from)
        : bytes_(std::move(file)), endless_(endless) {
        constexpr ov_callbacks access{&OggStream::take, &OggStream::seek, nullptr, &OggStream::tell};
        // The library keeps this pointer as its file handle, so the object must not be copied or
        // moved. If opening fails, read yields nothing and the destructor leaves the library
        // alone.
        isOpen_ = ov_open_callbacks(this, &file_, nullptr, 0, access) == 0;
        if (isOpen_ && from > 0) ov_pcm_seek(&file_, static_cast<ogg_int64_t>(from * Mixer::rate));
    }
    ~OggStream() override {
        if (isOpen_) ov_clear(&file_);
    }
    OggStream(const OggStream&) = delete;
    OggStream& operator=(const OggStream&) = delete;

    std::size_t read(std::span<float> samples) override {
        std::size_t done = 0;
        bool fromStart = false;
        while (isOpen_ && done < samples.size()) {
            float** sides = nullptr;
            const auto wanted = static_cast<int>((samples.size() - done) / Mixer::sides);
            const long count = ov_read_float(&file_, &sides, wanted, nullptr);
            // A gap in the data is a negative code too, but decoding can go on behind it, so it is
            // sorted out before the test for the end.
            if (count == OV_HOLE) continue;
            if (count <= 0) {
                // A file without a single sample would go round for ever.
                if (!endless_ || std::exchange(fromStart, true) || ov_pcm_seek(&file_, 0) != 0) break;
                continue;
            }
            fromStart = false;
            const bool stereo = ov_info(&file_, -1)->channels > 1;
            for (long i = 0; i < count; ++i) {
                samples[done++] = sides[0][i];
                samples[done++] = sides[stereo ? 1 : 0][i];
            }
        }
        return done;
    }

private:
    static std::size_t take(void* target, std::size_t size, std::size_t count, void* stream) {
        auto& self = *static_cast<OggStream*>(stream);
        const std::size_t bytes = std::min(size * count, self.bytes_->size() - self.place_);
        std::memcpy(target, self.bytes_->data() + self.place_, bytes);
        self.place_ += bytes;
        return size == 0 ? 0 : bytes / size;
    }
    static int seek(void* stream, ogg_int64_t offset, int from) {
        auto& self = *static_cast<OggStream*>(stream);
        const auto size = static_cast<ogg_int64_t>(self.bytes_->size());
        const ogg_int64_t place = offset + (from == SEEK_CUR   ? static_cast<ogg_int64_t>(self.place_)
                                            : from == SEEK_END ? size
                                                               : 0);
        // Keeps place_ within the file; the subtraction in take would wrap otherwise.
        if (place < 0 || place > size) return -1;
        self.place_ = static_cast<std::size_t>(place);
        return 0;
    }
    static long tell(void* stream) { return static_cast<long>(static_cast<OggStream*>(stream)->place_); }

    std::shared_ptr<const Bytes> bytes_;
    std::size_t place_ = 0;
    OggVorbis_File file_{};
    bool endless_;
    bool isOpen_ = false;
};

}  // namespace

/// It stands in the last page of the file.
double secondsOfOgg(const Bytes& file) {
    constexpr std::size_t head = 27;
    if (file.size() < head || std::memcmp(file.data(), "OggS", 4) != 0) return 0;
    const std::string_view text = textOf(file);
    const std::size_t last = text.rfind("OggS");
    // The search finds at least the first page. The position lies in bytes 6 to 13 of the 27-byte
    // page header, which has to be complete.
    if (last > file.size() - head) return 0;
    std::uint64_t samples = 0;
    // The lowest byte comes first in the file, so they are taken from the highest down: 44 AC and
    // six zeros, in hexadecimal, make 44100 samples, one second.
    for (std::size_t i = 8; i-- > 0;) samples = (samples << 8) | file[last + 6 + i];
    return samples < (std::uint64_t{1} << 32) ? static_cast<double>(samples) / Mixer::rate : 0;
}

std::unique_ptr<SampleSource> streamOgg(std::shared_ptr<const Bytes> file, bool endless, double from) {
    return std::make_unique<OggStream>(std::move(file), endless, from);
}

class UnpackedOgg::Reader final : public SampleSource {
public:
    Reader(std::shared_ptr<const UnpackedOgg> sound, bool endless)
        : sound_(std::move(sound)), endless_(endless) {}

    std::size_t read(std::span<float> samples) override {
        // Silence at full length: a shorter answer would make the mixer drop the voice. place_
        // stands still meanwhile, so nothing of the sound is lost.
        if (!sound_->ready_) {
            std::ranges::fill(samples, 0.0F);
            return samples.size();
        }
        const std::vector<float>& all = sound_->samples_;
        std::size_t done = 0;
        while (done < samples.size() && !all.empty()) {
            if (place_ == all.size() && !endless_) break;
            if (place_ == all.size()) place_ = 0;
            for (std::size_t side = 0; side < Mixer::sides; ++side) samples[done++] = all[place_];
            ++place_;
        }
        return done;
    }

private:
    std::shared_ptr<const UnpackedOgg> sound_;
    bool endless_;
    std::size_t place_ = 0;
};

void UnpackedOgg::unpack() {
    // The first caller unpacks; a later one returns at once, perhaps before the samples are there,
    // and its Reader bridges that with silence.
    if (begun_.exchange(true)) return;
    std::vector<float> both(static_cast<std::size_t>(secondsOfOgg(*file_) * Mixer::rate + 0.5) *
                            Mixer::sides);
    samples_.resize(OggStream(file_, false, 0).read(both) / Mixer::sides);
    for (std::size_t i = 0; i < samples_.size(); ++i) samples_[i] = (both[2 * i] + both[2 * i + 1]) / 2;
    // Set last, because a Reader turns to samples_ as soon as it sees this.
    ready_ = true;
}

std::unique_ptr<SampleSource> UnpackedOgg::play(std::shared_ptr<const UnpackedOgg> sound, bool endless) {
    return std::make_unique<Reader>(std::move(sound), endless);
}

}  // namespace platform
