/*
 * Turns a rendered sound into figures and holds them against the rules read from the guide's
 * table. The measuring goes from the samples through a mono mix to times, levels and a spectrum;
 * the figures then become one row of text and the names of the broken rules. Two further checks
 * stand apart from this: one piles up many sounds to find their common peak, the other looks for
 * clashing notes in a score without rendering it.
 */
#include "synth/measure.h"

#include <complex>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <sstream>

#include "synth/render.h"
#include "synth/score.h"

namespace synth {

namespace {

// Fourier transform in place. The length must be a power of two, as both the reordering and the
// doubling below depend on it.
void transform(std::vector<std::complex<double>>& x) {
    const std::size_t n = x.size();
    // Puts each value where its index read backwards in binary points: of 8 values, 1 (001) and 4
    // (100) change places. The test i < j keeps a pair from being swapped back.
    for (std::size_t i = 1, j = 0; i < n; ++i) {
        std::size_t bit = n >> 1;
        for (; j & bit; bit >>= 1) j ^= bit;
        j ^= bit;
        if (i < j) std::swap(x[i], x[j]);
    }
    // Joins neighbouring transforms of half the length into one, from pairs up to the whole.
    for (std::size_t length = 2; length <= n; length *= 2) {
        const std::complex<double> turn = std::polar(1.0, -Tau / static_cast<double>(length));
        for (std::size_t start = 0; start < n; start += length) {
            std::complex<double> w = 1;
            for (std::size_t i = 0; i < length / 2; ++i, w *= turn) {
                const auto a = x[start + i], b = x[start + i + length / 2] * w;
                x[start + i] = a + b, x[start + i + length / 2] = a - b;
            }
        }
    }
}

// Where the energy lies: its centre in Hz, and the shares (in %) that small loudspeakers lose, that make a
// sound sharp, and that lie in a single tone: a beep has nothing else.
struct Colour {
    double centre = 0, below300 = 0, above6000 = 0, bare = 0;
};

Colour colourOf(const Signal& signal, double rate) {
    constexpr std::size_t Size = 2048;
    double power = 0;
    Colour colour;
    // Windows of 2048 samples, each half over the last. The first begins 1024 samples before the
    // sound, so that its opening lies under the middle of a window and not under its faded edge;
    // what lies outside counts as zero.
    for (std::size_t end = Size / 2; end < signal.size() + Size / 2; end += Size / 2) {
        std::vector<std::complex<double>> x(Size);
        for (std::size_t i = 0; i < Size; ++i)
            if (end + i >= Size && end + i - Size < signal.size())
                x[i] = signal[end + i - Size] * (0.5 - 0.5 * std::cos(Tau * static_cast<double>(i) / Size));
        transform(x);
        constexpr std::size_t Wide = 3;  // a tone and its skirts
        double tone = 0, strongest = 0;
        for (std::size_t i = 1; i < Size / 2; ++i) {
            const double frequency = static_cast<double>(i) * rate / Size, p = std::norm(x[i]);
            power += p;
            tone += p - (i > 2 * Wide ? std::norm(x[i - 2 * Wide - 1]) : 0);
            strongest = std::max(strongest, tone);
            colour.centre += p * frequency;
            if (frequency < 300) colour.below300 += 100 * p;
            if (frequency > 6000) colour.above6000 += 100 * p;
        }
        // Each window adds its own strongest tone, so a beep that glides is still found to be
        // bare.
        colour.bare += 100 * strongest;
    }
    // Divides by the energy of all windows, so loud moments weigh more than quiet ones. The lower
    // limit turns silence into zeros instead of a division by zero.
    for (double* value : {&colour.centre, &colour.below300, &colour.above6000, &colour.bare})
        *value /= std::max(power, 1e-12);
    return colour;
}

// Peak and loud are in dB, start and tail in milliseconds, mean in units of the samples; seam is a
// ratio.
struct Figures {
    double seconds, peak, loud, start, tail, mean, seam;
    Colour colour;
};

// Needs at least one sample. The sides are averaged into one signal; with a single channel, front
// and back are the same and nothing changes.
Figures figuresOf(const Channels& sound, bool isLoop) {
    Signal signal = sound[0];
    for (std::size_t i = 0; i < signal.size(); ++i) signal[i] = (sound.front()[i] + sound.back()[i]) / 2;
    const double seconds = static_cast<double>(signal.size()) / Rate, milliseconds = 1000 / Rate;
    // Taken from the channels and not from the mix, where opposite sides can cancel. The start is
    // the first sample of the mix that reaches a quarter of it, the tail whatever follows the last
    // sample of a thousandth.
    const double highest = peakOf(sound);
    std::size_t start = 0, end = signal.size();
    while (start < end && std::abs(signal[start]) < highest / 4) ++start;
    while (end > start && std::abs(signal[end - 1]) < highest / 1000) --end;
    // The largest step between neighbours is the measure for the seam: if it is 0.01 and the last
    // sample lies 0.02 from the first, the seam is 2 and a loop breaks its rule. The tiny first
    // value avoids a division by zero.
    double sum = 0, step = 1e-9;
    for (std::size_t i = 0; i < signal.size(); ++i) {
        sum += signal[i];
        if (i > 0) step = std::max(step, std::abs(signal[i] - signal[i - 1]));
    }
    return {seconds,
            toDecibel(highest),
            loudness(sound, isLoop ? seconds : 0.1),
            static_cast<double>(start) * milliseconds,
            static_cast<double>(signal.size() - end) * milliseconds,
            sum / static_cast<double>(signal.size()),
            std::abs(signal.front() - signal.back()) / step,
            colourOf(signal, Rate)};
}

// The names of the rules that a sound breaks.
std::string broken(const Figures& f, const Rule& rule, bool isTake) {
    // Bounds in Hz for the centre of the energy. They overlap: 800 Hz is right for both low and
    // mid.
    static const std::map<std::string, std::pair<double, double>> Places = {
        {"low", {400, 950}}, {"mid", {700, 1900}}, {"high", {1700, 3500}}};
    // Without a known class and place there are no limits to compare with, so the lookups below
    // must not be reached.
    if (!findLevel(rule.level) || !Places.count(rule.place)) return " (class or place unknown)";
    const Level& level = *findLevel(rule.level);
    const auto [lowest, highest] = Places.at(rule.place);
    std::string names;
    // Too short is no mistake. With 0.3 s in the table, 0.304 s passes and 0.306 s does not; a
    // loop may run half a second over.
    if (f.seconds > rule.seconds + (rule.isLoop() ? 0.5 : 0.005)) names += " length";
    if (std::abs(f.loud - level.loudness) > 1) names += " loudness";
    if (f.peak > level.peak + 0.1) names += " peak";
    if (!rule.isLoop() && f.start > level.start) names += " start";
    if (f.tail > 20) names += " tail";
    if (std::abs(f.mean) > 0.002) names += " mean";
    if (rule.isLoop() && f.seam > 1.5) names += " seam";
    // A name with "~" is excused from its place; the other rules hold for it too.
    if (!isTake && (f.colour.centre < lowest || f.colour.centre > highest)) names += " place";
    const bool isHeardOften = rule.level == "crowd" || rule.level == "small" || rule.level == "pop";
    if (isHeardOften && f.colour.bare > 85) names += " bare";
    if (f.colour.below300 > 40) names += " dull";
    if (f.colour.above6000 > 15) names += " sharp";
    return names;
}

}  // namespace

// The rows of the guide's last table: | file | what it sounds like | s | pitch | class | place | takes |
std::map<std::string, Rule> readRules(const std::string& file) {
    std::map<std::string, Rule> rules;
    std::ifstream stream(file);
    // A row begins with a bar, so cell 0 is empty and the file's name is in cell 1. Headings and
    // ruled lines drop out because their third cell gives no number above 0. A file that cannot be
    // opened leaves the table empty.
    for (std::string text; std::getline(stream, text);) {
        std::vector<std::string> cells;
        std::istringstream row(text);
        for (std::string cell; std::getline(row, cell, '|');) {
            const std::size_t first = cell.find_first_not_of(' '), last = cell.find_last_not_of(' ');
            cells.push_back(first == std::string::npos ? "" : cell.substr(first, last - first + 1));
        }
        if (cells.size() > 6 && std::atof(cells[3].c_str()) > 0)
            rules[cells[1]] = {std::atof(cells[3].c_str()), cells[5], cells[6]};
    }
    return rules;
}

// The columns must keep the order and widths of the format in measure.
const char* const tableHead =
    "file                                     s   peak   loud start place  <300   >6k bare tail  seam";

Measured measure(const std::string& name, const Channels& sound, const std::map<std::string, Rule>& rules) {
    // The rule is found by the part before "~": "pop~2" is held against the row "pop".
    const std::string bare = name.substr(0, name.find('~'));
    const auto rule = rules.find(bare);
    const Figures f = figuresOf(sound, rule != rules.end() && rule->second.isLoop());
    char row[200];
    std::snprintf(row, sizeof row, "%-34s %7.2f %6.1f %6.1f %5.0f %5.0f %5.0f %5.1f %4.0f %4.0f %5.2f",
                  name.c_str(), f.seconds, f.peak, f.loud, f.start, f.colour.centre, f.colour.below300,
                  f.colour.above6000, f.colour.bare, f.tail, f.seam);
    return {row, rule == rules.end() ? " (not in the table)" : broken(f, rule->second, bare != name)};
}

// Plays 200 random crowds and keeps the highest peak of them all. The list must not be empty.
double pileUp(int plays, double volume, const std::vector<Signal>& sounds) {
    double worst = 0;
    Random random("pile");
    for (int round = 0; round < 200; ++round) {
        Signal sum;
        std::vector<std::size_t> ends;
        std::vector<double> starts;
        for (int i = 0; i < plays; ++i) starts.push_back(random.between(0, 1));
        // In order of time, so that the ends noted so far tell how many sounds are still going.
        std::sort(starts.begin(), starts.end());
        for (const double when : starts) {
            // The factor stays below 1, so the index stays inside the list: with 3 sounds at most
            // 2.9997, which is 2.
            const Signal& sound = sounds[static_cast<std::size_t>(random.between(0, 0.9999) *
                                                                  static_cast<double>(sounds.size()))];
            const std::size_t start = samples(when), end = start + sound.size();
            // A fourth sound is left out, not delayed. If three end at 0.5, 0.6 and 0.7 s, a start
            // at 0.4 is dropped and one at 0.55 is played.
            if (std::count_if(ends.begin(), ends.end(), [&](std::size_t e) { return e > start; }) >= 3)
                continue;
            ends.push_back(end);
            sum.resize(std::max(sum.size(), end));
            for (std::size_t i = 0; i < sound.size(); ++i) sum[start + i] += volume * sound[i];
        }
        worst = std::max(worst, peakOf({sum}));
    }
    return toDecibel(worst);
}

std::string clashes(const Recipe& piece) {
    Random random(piece.name);
    const Score score(piece, random);
    std::vector<Event> notes = score.events();
    // Sorted by start, so the inner loop can stop at the first note that begins after this one has
    // ended.
    std::sort(notes.begin(), notes.end(),
              [](const Event& a, const Event& b) { return a.note.time < b.note.time; });
    std::string found;
    const auto isHis = [](const Event& event) { return event.number % 12 == 3; };  // D#
    for (std::size_t i = 0; i < notes.size(); ++i) {
        const double end = notes[i].note.time + notes[i].note.length;
        for (std::size_t j = i + 1; j < notes.size() && notes[j].note.time < end; ++j) {
            // In semitones: 1 is a direct neighbour, 13 the same an octave further apart.
            const int distance = std::abs(notes[i].number - notes[j].number);
            const double together =
                std::min(end, notes[j].note.time + notes[j].note.length) - notes[j].note.time;
            // A short overlap does not count: a note that ends at 1 s and one that starts at 0.95
            // share just 0.05 s.
            if ((distance != 1 && distance != 13) || together < 0.1 || isHis(notes[i]) || isHis(notes[j]))
                continue;
            found += piece.name + ": " + notes[i].track->player + " and " + notes[j].track->player +
                     " rub at " + std::to_string(notes[j].note.time) + " s\n";
        }
    }
    return found;
}

}  // namespace synth
