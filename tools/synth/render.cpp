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
    {"bed", {-32, -16, 1000}},  // loops that lie under everything
    {"tick", {-27, -12, 10}},   // hover, the ticks of a wheel
    {"crowd", {-24, -12, 10}},  // what comes in crowds: falling balls, splinters, blobs of paint
    {"small", {-22, -9, 10}},   // what is heard with every shot
    {"pop", {-18, -7, 80}},     // bubbles; the game plays them at 0.6
    {"medium", {-19, -6, 30}},  // windows, buttons that matter, boosters
    {"big", {-15, -4, 30}},     // bursts, stars, the raven
    {"jingle", {-16, -4, 30}},  // win, fail, titles
    {"music", {-27, -8, 1000}},
};

// Power as the ear weighs it (ITU-R BS.1770, at 44100 Hz): highs count a little more, lows less.
Signal heardPower(const Signal& signal) {
    const auto filter = [](Signal s, double b0, double b1, double b2, double a1, double a2) {
        double z1 = 0, z2 = 0;
        for (double& value : s) {
            const double in = value;
            value = b0 * in + z1;
            z1 = b1 * in - a1 * value + z2;
            z2 = b2 * in - a2 * value;
        }
        return s;
    };
    Signal heard = filter(signal, 1.5308412300, -2.6509799952, 1.1690790799, -1.6636551133, 0.7125954281);
    heard = filter(heard, 1, -2, 1, -1.9891696736, 0.9891990357);
    for (double& value : heard) value *= value;
    return heard;
}

// Effects are mono: half the size, and the same from every loudspeaker.
void makeMono(Channels& sound) {
    for (size_t i = 0; i < sound[0].size(); ++i) sound[0][i] = (sound[0][i] + sound[1][i]) / std::sqrt(2.0);
    sound.resize(1);
}

// Cuts the silence off the end: a sound that has faded must not keep its place among those that play.
void trim(Channels& sound) {
    const double threshold = peakOf(sound) * Silence * 2;
    size_t end = 0;
    for (const Signal& signal : sound)
        for (size_t i = end; i < signal.size(); ++i)
            if (std::abs(signal[i]) > threshold) end = i + 1;
    const size_t fade = std::min(end, samples(0.005));
    for (Signal& signal : sound) {
        signal.resize(end);
        for (size_t i = 0; i < fade; ++i)
            signal[end - 1 - i] *= static_cast<double>(i) / static_cast<double>(fade);
    }
}

Mix play(const Recipe& recipe, size_t take, const Voices& voices, const std::string& only) {
    Random random(takeName(recipe, take));
    const Score score(recipe, random);
    Mix mix(recipe.isMusic ? score.seconds() : recipe.loop);
    Player player(voices, mix, random);
    if (only.empty()) {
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
        const Signal heard = heardPower(signal);
        for (size_t i = 0; i < power.size(); ++i)
            power[i] += heard[i] * 2 / static_cast<double>(sound.size());
    }
    const size_t length = std::max<size_t>(1, samples(window));
    double sum = 0, loudest = 0;
    for (size_t i = 0; i < power.size(); ++i) {
        sum += power[i] - (i < length ? 0 : power[i - length]);
        loudest = std::max(loudest, sum);
    }
    return -0.691 + 10 * std::log10(std::max(loudest / static_cast<double>(length), 1e-12));
}

double peakOf(const Channels& sound) {
    double peak = 0;
    for (const Signal& signal : sound)
        for (const double value : signal) peak = std::max(peak, std::abs(value));
    return peak;
}

std::string takeName(const Recipe& recipe, size_t take) {
    return recipe.name + (take == 0 ? "" : "~" + std::to_string(take + 1));
}

void balance(Voices& voices) {
    for (auto& [name, voice] : voices) {
        Mix mix(0);
        Random random(name);
        for (const Layer& layer : voice.layers) Player(voices, mix, random).play(layer, {0, 0.4, voice.home});
        voice.gain = fromDecibel(-20 - loudness(mix.dry, 0.1));
    }
}

Rendered render(const Recipe& recipe, size_t take, const Voices& voices) {
    const Level* level = findLevel(recipe.level);
    if (!level) throw std::runtime_error("unknown level \"" + recipe.level + "\"");
    Mix mix = play(recipe, take, voices, {});
    Rendered done{withRoom(mix, recipe.space)};
    if (!recipe.isMusic) makeMono(done.sound);
    if (!mix.loop) trim(done.sound);
    const double window = recipe.isMusic ? static_cast<double>(done.sound[0].size()) / Rate : 0.1;
    const double wanted = level->loudness - loudness(done.sound, window);
    const double allowed = level->peak - toDecibel(peakOf(done.sound));
    done.tooPeaky = wanted > allowed + 0.5;
    const double gain = fromDecibel(std::min(wanted, allowed));
    for (Signal& signal : done.sound) {
        for (double& value : signal) value *= gain;
    }
    return done;
}

Channels solo(const Recipe& recipe, const Voices& voices, const std::string& player) {
    return play(recipe, 0, voices, player).dry;
}

std::string wavFile(const Channels& sound) {
    const size_t channels = sound.size(), bytes = sound[0].size() * 2 * channels;
    std::string data;
    const auto put = [&data](size_t value, int size) {
        for (int i = 0; i < size; ++i) data += static_cast<char>(value >> (8 * i));
    };
    constexpr size_t formatBytes = 16, pcm = 1, bits = 16;
    const size_t rate = samples(1), frameBytes = 2 * channels;
    data += "RIFF";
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
    for (size_t i = 0; i < sound[0].size(); ++i)
        for (const Signal& signal : sound)
            put(static_cast<size_t>(std::lround(std::clamp(signal[i], -1.0, 1.0) * 32767)), 2);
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
    ogg_stream_init(&stream, 1);

    std::string file;
    ogg_page page;
    const auto addPage = [&] {
        file.append(reinterpret_cast<const char*>(page.header), static_cast<size_t>(page.header_len));
        file.append(reinterpret_cast<const char*>(page.body), static_cast<size_t>(page.body_len));
    };
    ogg_packet heads[3];
    vorbis_analysis_headerout(&state, &comment, &heads[0], &heads[1], &heads[2]);
    for (ogg_packet& head : heads) ogg_stream_packetin(&stream, &head);
    while (ogg_stream_flush(&stream, &page)) addPage();

    constexpr size_t step = 4096;
    const size_t length = sound[0].size();
    for (size_t start = 0; start <= length; start += step) {
        const size_t count = std::min(step, length - start);
        float** buffer = vorbis_analysis_buffer(&state, static_cast<int>(step));
        for (size_t side = 0; side < sound.size(); ++side) {
            for (size_t i = 0; i < count; ++i) buffer[side][i] = static_cast<float>(sound[side][start + i]);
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

    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&state);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return file;
}

}  // namespace synth
