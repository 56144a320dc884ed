/*
 * Renders a recipe to samples and packs samples as WAV or OGG. render plays the layers and the
 * events of the score into one mix, adds the room, brings the result to the loudness of its level
 * and then limits the peaks; each step works on what the one before has left, so their order
 * counts. A loop is measured as a whole, while any other sound is trimmed and judged by its
 * loudest tenth of a second. balance sets the gains of the voices and so belongs before render.
 * solo shares the playing but leaves out room and level.
 */
#include "synth/render.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <stdexcept>

#include "synth/score.h"

namespace synth {

namespace {

const std::map<std::string, Level> Levels = {
    {"bed", {-29, -12, 1000}},  // loops that lie over the music; like it, measured as a whole
    {"tick", {-27, -12, 10}},   // hover, the ticks of a wheel
    {"crowd", {-24, -12, 10}},  // what comes in crowds: falling balls, splinters, blobs of paint
    {"small", {-23, -10, 10}},  // what is heard with every shot
    {"pop", {-19.5, -9, 10}},   // bubbles; the game plays them at 0.6
    {"medium", {-20, -9, 30}},  // windows, buttons that matter, boosters
    {"big", {-18, -8, 30}},     // bursts, stars, the raven
    {"jingle", {-18, -7, 30}},  // win, fail, titles
    {"music", {-24, -8, 1000}},
};

constexpr double mostLimited = 3;  // dB by which the loudest peak may be turned down

// Effects are mono: half the size, and the same from every loudspeaker.
void makeMono(Channels& sound) {
    // Dividing by the root of 2 keeps the power of two sides that have nothing in common; equal
    // sides come out 3 dB stronger than one of them.
    for (std::size_t i = 0; i < sound[0].size(); ++i)
        sound[0][i] = (sound[0][i] + sound[1][i]) / std::sqrt(2.0);
    sound.resize(1);
}

// Cuts the silence off the end: a sound that has faded must not keep its place among those that play.
void trim(Channels& sound) {
    // Measured against the peak of the sound itself, because its final gain is not known yet.
    const double threshold = peakOf(sound) * Silence * 2;
    std::size_t end = 0;
    for (const Signal& signal : sound)
        for (std::size_t i = end; i < signal.size(); ++i)
            if (std::abs(signal[i]) > threshold) end = i + 1;
    // The last 5 ms fade to exactly 0, so that the cut does not click. What is shorter fades over
    // its whole length.
    const std::size_t fade = std::min(end, samples(0.005));
    for (Signal& signal : sound) {
        signal.resize(end);
        for (std::size_t i = 0; i < fade; ++i)
            signal[end - 1 - i] *= static_cast<double>(i) / static_cast<double>(fade);
    }
}

// Turns peaks down for their moment, as a hand on the fader would, so that a knock may be a knock. A loop
// runs through it twice: its start goes on from its end.
void limit(Channels& sound, double ceiling, bool isLoop) {
    // The most that the gain may change from one sample to the next: from 1 to 0 within 2 ms, and
    // back within 60 ms.
    const double down = 1 / (0.002 * Rate), up = 1 / (0.06 * Rate);
    const std::size_t size = sound[0].size();
    Signal gain(size, 1);
    // A sample of 0 gives infinity here, and the gain stays 1. Both sides share one gain, so the
    // sound keeps its place between them.
    for (std::size_t i = 0; i < size; ++i)
        for (const Signal& signal : sound) gain[i] = std::min(gain[i], ceiling / std::abs(signal[i]));
    for (int round = isLoop ? 0 : 1; round < 2; ++round) {
        // First the way back up after a peak, then, from the end, the way down before it. For a
        // gain of 0.5 the fall begins 1 ms early and the return takes 30 ms. Both passes only
        // lower the gain, so no sample ends above the ceiling.
        for (std::size_t i = isLoop ? 0 : 1; i < size; ++i)
            gain[i] = std::min(gain[i], gain[(i + size - 1) % size] + up);
        for (std::size_t i = size - (isLoop ? 0 : 1); i-- > 0;)
            gain[i] = std::min(gain[i], gain[(i + 1) % size] + down);
    }
    for (Signal& signal : sound)
        for (std::size_t i = 0; i < size; ++i) signal[i] *= gain[i];
}

Mix play(const Recipe& recipe, std::size_t take, const Voices& voices, const std::string& only) {
    // The name of the take is the seed, so a take comes out the same each time and differs from
    // the other takes. Score and player draw from the same source, so the order of the two
    // matters.
    Random random(takeName(recipe, take));
    const Score score(recipe, random);
    // Music loops over the length of its score. A sound without a loop passes 0, and its mix grows
    // as needed.
    Mix mix(recipe.isMusic ? score.seconds() : recipe.loop);
    Player player(voices, mix, random);
    if (only.empty()) {
        // The note is as long as the loop, so a sustained layer fills it. take must be an index
        // into the notes.
        for (const Layer& layer : recipe.layers) player.play(layer, {0, recipe.loop, recipe.notes[take]});
    }
    for (const Event& event : score.events()) {
        if (only.empty() || only == event.track->player) player.play(event.track->layer, event.note);
    }
    return mix;
}

}  // namespace

const Level* findLevel(const std::string& name) { return Levels.contains(name) ? &Levels.at(name) : nullptr; }

double loudness(const Channels& sound, double window) {
    Signal power(sound[0].size());
    for (const Signal& signal : sound) {
        Ear ear;
        // The factor is 2 for mono and 1 for stereo: a single channel counts as if it came from
        // both sides.
        for (std::size_t i = 0; i < power.size(); ++i)
            power[i] += ear.power(signal[i]) * 2 / static_cast<double>(sound.size());
    }
    const std::size_t length = std::max<std::size_t>(1, samples(window));
    double sum = 0, loudest = 0;
    for (std::size_t i = 0; i < power.size(); ++i) {
        // A running sum: the new sample comes in and the one that left the window goes out. A
        // sound shorter than the window is still divided by the full window, so one of half its
        // length reads 3 dB lower.
        sum += power[i] - (i < length ? 0 : power[i - length]);
        loudest = std::max(loudest, sum);
    }
    return Ear::loudness(loudest / static_cast<double>(length));
}

double peakOf(const Channels& sound) {
    double peak = 0;
    for (const Signal& signal : sound)
        for (const double value : signal) peak = std::max(peak, std::abs(value));
    return peak;
}

std::string takeName(const Recipe& recipe, std::size_t take) {
    // The first take has the bare name, the second "~2". The name also seeds the randomness, so
    // renaming a recipe changes how it sounds.
    return recipe.name + (take == 0 ? "" : "~" + std::to_string(take + 1));
}

void balance(Voices& voices) {
    for (auto& [name, voice] : voices) {
        Mix mix(0);
        Random random(name);
        // All layers of a voice go into the same mix, since their sum is what has to reach -20.
        for (const Layer& layer : voice.layers) Player(voices, mix, random).play(layer, {0, 0.4, voice.home});
        voice.gain = fromDecibel(-20 - loudness(mix.dry, 0.1));
    }
}

Rendered render(const Recipe& recipe, std::size_t take, const Voices& voices) {
    const Level* level = findLevel(recipe.level);
    if (!level) throw std::runtime_error("unknown level \"" + recipe.level + "\"");
    Mix mix = play(recipe, take, voices, {});
    Rendered done{withRoom(mix, recipe.space)};
    if (!recipe.isMusic) makeMono(done.sound);
    // Cutting a loop would break its seam.
    if (!mix.loop) trim(done.sound);
    const double window = mix.loop ? static_cast<double>(done.sound[0].size()) / Rate : 0.1;
    const double wanted = level->loudness - loudness(done.sound, window);
    // Say -23 is asked for and -30 measured, with a peak of -12 where -10 is the limit. Then
    // wanted is 7 and allowed is -10 + 12 + 3 = 5. The gain becomes 5, the peak rises to -7, and
    // limit takes the 3 dB off again. As 7 is more than 5.5, the sound is marked as too peaky.
    const double allowed = level->peak - toDecibel(peakOf(done.sound)) + mostLimited;
    done.tooPeaky = wanted > allowed + 0.5;
    const double gain = fromDecibel(std::min(wanted, allowed));
    for (Signal& signal : done.sound) {
        for (double& value : signal) value *= gain;
    }
    limit(done.sound, fromDecibel(level->peak), mix.loop > 0);
    return done;
}

Channels solo(const Recipe& recipe, const Voices& voices, const std::string& player) {
    return play(recipe, 0, voices, player).dry;
}

std::string wavFile(const Channels& sound) {
    const std::size_t channels = sound.size(), bytes = sound[0].size() * 2 * channels;
    std::string data;
    const auto put = [&data](std::size_t value, int size) {
        // Lowest byte first, as WAV wants its numbers.
        for (int i = 0; i < size; ++i) data += static_cast<char>(value >> (8 * i));
    };
    constexpr std::size_t formatBytes = 16, pcm = 1, bits = 16;
    const std::size_t rate = samples(1), frameBytes = 2 * channels;
    data += "RIFF";
    // 36 is what remains of the header after this field: 4 bytes for "WAVE", 24 for the format and
    // 8 for the head of the data.
    put(36 + bytes, 4);
    data += "WAVEfmt ";
    put(formatBytes, 4);
    put(pcm, 2);
    put(channels, 2);
    put(rate, 4);
    put(rate * frameBytes, 4);
    put(frameBytes, 2);
    put(bits, 2);
    data += "data";
    put(bytes, 4);
    for (std::size_t i = 0; i < sound[0].size(); ++i)
        for (const Signal& signal : sound)
            put(static_cast<std::size_t>(std::lround(std::clamp(signal[i], -1.0, 1.0) * 32767)), 2);
    return data;
}

std::string oggFile(const Channels& sound) {
    constexpr float quality = 0.2F;
    vorbis_info info;
    vorbis_info_init(&info);
    if (vorbis_encode_init_vbr(&info, static_cast<long>(sound.size()), static_cast<long>(Rate), quality) !=
        0) {
        throw std::runtime_error("the OGG encoder refuses the sound");
    }
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    vorbis_dsp_state state;
    vorbis_analysis_init(&state, &info);
    vorbis_block block;
    vorbis_block_init(&state, &block);
    ogg_stream_state stream;
    // The file holds a single stream, so a fixed serial number is enough.
    ogg_stream_init(&stream, 1);

    std::string file;
    ogg_page page;
    // A page points into memory of the stream, so its bytes are copied before the next one is
    // asked for.
    const auto addPage = [&] {
        file.append(reinterpret_cast<const char*>(page.header), static_cast<std::size_t>(page.header_len));
        file.append(reinterpret_cast<const char*>(page.body), static_cast<std::size_t>(page.body_len));
    };
    ogg_packet heads[3];
    vorbis_analysis_headerout(&state, &comment, &heads[0], &heads[1], &heads[2]);
    // The flush after the three headers ends their page, because sound has to begin on a new one.
    for (ogg_packet& head : heads) ogg_stream_packetin(&stream, &head);
    while (ogg_stream_flush(&stream, &page)) addPage();

    constexpr std::size_t step = 4096;
    const std::size_t length = sound[0].size();
    // The encoder learns of the end by a write of 0 samples. With 8192 samples the third pass has
    // a count of 0 and is that write, which is why start may equal length. With 10000 the third
    // pass writes 1808 and then 0.
    for (std::size_t start = 0; start <= length; start += step) {
        const std::size_t count = std::min(step, length - start);
        float** buffer = vorbis_analysis_buffer(&state, static_cast<int>(step));
        for (std::size_t side = 0; side < sound.size(); ++side) {
            for (std::size_t i = 0; i < count; ++i)
                buffer[side][i] = static_cast<float>(sound[side][start + i]);
        }
        vorbis_analysis_wrote(&state, static_cast<int>(count));
        if (count > 0 && count < step) vorbis_analysis_wrote(&state, 0);
        while (vorbis_analysis_blockout(&state, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            for (ogg_packet packet; vorbis_bitrate_flushpacket(&state, &packet);) {
                ogg_stream_packetin(&stream, &packet);
                while (ogg_stream_pageout(&stream, &page)) addPage();
            }
        }
        if (count < step) break;
    }
    while (ogg_stream_flush(&stream, &page)) addPage();

    // The info goes last, since the state was set up with a pointer to it and the block with one
    // to the state.
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&state);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return file;
}

}  // namespace synth
