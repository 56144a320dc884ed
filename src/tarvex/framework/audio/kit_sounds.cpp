/*
 * Turns the .ogg files of a library into named sounds and picks one of their takes whenever a
 * sound is played. soundsOf reads the manners, groups the files by the part of their name before
 * '~', and gives each KitSound its takes and its manner. play then chooses by chance, by the
 * climbing step that all sounds share, or by inARow. Endless music is the exception: it keeps to
 * its first take and starts where nextBar finds the next bar in the channel played last.
 */
#include "tarvex/framework/audio/kit_sounds.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <sstream>

#include "platform/core/clock.h"
#include "platform/core/pace.h"
#include "tarvex/framework/data/loading/types/data_types.h"

namespace tarvex {

using platform::Ref;
using platform::Sound;

namespace {

constexpr std::int64_t climbPauseMs = 600;
/// Bubbles that burst this close together are one moment to the ear, and sound on one step.
constexpr std::int64_t momentMs = 30;

/// All climbing sounds climb together.
std::size_t nextStep() {
    static std::int64_t lastMs = -climbPauseMs, stepMs = 0;
    static std::size_t step = 0;
    const std::int64_t now = platform::Pace::now();
    // The pause is measured from the last call, but the moment from the start of the present step,
    // so a dense stream of calls still climbs. After a pause, calls at 0, 20, 40 and 700 ms give
    // the steps 0, 0, 1 and 0.
    if (now - lastMs >= climbPauseMs) {
        step = 0;
        stepMs = now;
    } else if (now - stepMs >= momentMs) {
        ++step;
        stepMs = now;
    }
    lastMs = now;
    return step;
}

/// One of so many, but not the last one again. It leaves the game's own chances alone: how a level plays does
/// not depend on what is heard.
std::size_t another(std::size_t last, std::size_t count) {
    static std::minstd_rand chance(static_cast<std::uint32_t>(platform::Random::state().words[0]));
    if (count < 2) return 0;
    // Draws from one fewer than there are and jumps over the last: with count 3 and last 1, a draw
    // of 0 stays 0 and a draw of 1 becomes 2.
    const std::size_t other = chance() % (count - 1);
    return other < last ? other : other + 1;
}

SoundManner readManner(std::istringstream words) {
    SoundManner manner;
    // Unknown words are passed over. "fanfare" and "bar" take the next word as their number; if it
    // is not one, the value is 0 and the reading of this line ends.
    for (std::string word; words >> word;) {
        if (word == "climb") manner.takes = SoundManner::Choice::climb;
        if (word == "row") manner.takes = SoundManner::Choice::row;
        if (word == "jingle") manner.jingle = true;
        if (word == "fanfare") words >> manner.fanfare;
        if (word == "bar") words >> manner.bar;
    }
    return manner;
}

/// A line for each sound: its name and its manners.
std::map<std::string, SoundManner> readManners(std::string_view text) {
    std::map<std::string, SoundManner> manners;
    std::istringstream lines{std::string(text)};
    for (std::string name, words; lines >> name && std::getline(lines, words);)
        manners[name] = readManner(std::istringstream(words));
    return manners;
}

}  // namespace

int KitSound::inARow = 1;

std::size_t KitSound::chooseTake() {
    // Needs at least one take, or the subtraction would wrap around. soundsOf keeps to this, as it
    // makes a name only for a sound that could be read.
    const std::size_t highest = takes_.size() - 1;
    switch (manner.takes) {
        case SoundManner::Choice::climb:
            return std::min(nextStep(), highest);
        case SoundManner::Choice::row:
            // The count starts at 1: 1 gives the first take, 3 the third, and a longer row stays
            // on the highest.
            return std::min(static_cast<std::size_t>(std::max(inARow - 1, 0)), highest);
        case SoundManner::Choice::any:
            break;
    }
    return lastTake_ = another(lastTake_, takes_.size());
}

Ref<platform::SoundChannel> KitSound::play(double volume, bool endless, platform::Callback<> passed,
                                           double from) {
    const bool isMusic = endless && manner.bar > 0;
    if (!isMusic) return takes_[chooseTake()]->play(volume, endless, std::move(passed), from);
    // nextBar still reads the old channel here, since music_ is replaced only after the new one
    // has begun. The caller's own starting point is not used for music.
    return music_ = takes_.front()->play(volume, endless, std::move(passed), nextBar());
}

/// The first time after the game's start, that of its main theme.
double KitSound::nextBar() const {
    if (!music_) return 0;
    const double next = std::ceil(music_->place() / manner.bar) * manner.bar;
    // With bars of 2 seconds in a piece of 60, music left at 13.1 goes on at 14. Left at 59.5 it
    // would get 60, which is not below 59, so it begins anew.
    return next < seconds() - manner.bar / 2 ? next : 0;
}

std::map<std::string, Ref<KitSound>> soundsOf(const DataLibrary& library) {
    constexpr std::string_view extension = ".ogg";
    std::map<std::string, std::vector<Ref<Sound>>> takes;
    std::map<std::string, SoundManner> manners;
    if (const auto* list = library.getDefinition("manners.txt"))
        manners = readManners(platform::textOf(*list));
    for (const std::string& file : library.getAllDefinitions()) {
        if (!file.ends_with(extension)) continue;
        const std::string take = file.substr(0, file.size() - extension.size());
        if (const auto sound =
                Sound::read(std::make_shared<const platform::Bytes>(*library.getDefinition(file)), take))
            takes[take.substr(0, take.find('~'))].push_back(sound);
    }
    std::map<std::string, Ref<KitSound>> sounds;
    // A name without a line in the manners gets the default ones from the map's operator.
    for (auto& [name, list] : takes) sounds[name] = platform::make<KitSound>(std::move(list), manners[name]);
    return sounds;
}

}  // namespace tarvex
