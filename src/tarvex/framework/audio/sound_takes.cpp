/*
 * Builds the sounds of a library from its .ogg files and chooses among the takes of those that
 * have several. soundsOf reads the choices from takes.txt if there is one, collects the files
 * under their names, and wraps a name in SoundTakes only when it has two or more takes. Each play
 * then asks choose for an index.
 */
#include "tarvex/framework/audio/sound_takes.h"

#include <algorithm>
#include <sstream>

#include "platform/core/clock.h"
#include "tarvex/framework/data/loading/types/data_types.h"

namespace tarvex {

using platform::Ref;
using platform::Sound;

namespace {

constexpr std::int64_t climbPauseMs = 600;
constexpr int smallestMatch = 3;

/// All climbing sounds climb together.
std::size_t nextStep() {
    static std::int64_t lastMs = -climbPauseMs;
    static std::size_t step = 0;
    const std::int64_t now = platform::Clock::now();
    // Every call climbs, even two at the same time. Calls at 0, 500 and 1000 ms after a pause give
    // 0, 1 and 2, and one at 1600 ms starts at 0 again.
    step = now - lastMs < climbPauseMs ? step + 1 : 0;
    lastMs = now;
    return step;
}

std::map<std::string, SoundTakes::Choice> readChoices(std::string_view text) {
    std::map<std::string, SoundTakes::Choice> choices;
    std::istringstream lines{std::string(text)};
    for (std::string name, choice; lines >> name >> choice;) {
        choices[name] = choice == "climb"  ? SoundTakes::Choice::climb
                        : choice == "size" ? SoundTakes::Choice::size
                                           : SoundTakes::Choice::any;
    }
    return choices;
}

}  // namespace

int SoundTakes::matchSize = smallestMatch;

std::size_t SoundTakes::choose() {
    const std::size_t highest = takes_.size() - 1;
    switch (choice_) {
        case Choice::climb:
            return std::min(nextStep(), highest);
        case Choice::size:
            // A match of 3 gives the first take and one of 5 the third. The inner max holds
            // smaller sizes at 0, as a negative number would become a huge index in the cast.
            return std::min(static_cast<std::size_t>(std::max(matchSize - smallestMatch, 0)), highest);
        case Choice::any:
            break;
    }
    // One of the others: the last one is left out.
    const auto other = static_cast<std::size_t>(platform::Random::below(static_cast<int>(highest)));
    // With three takes and last_ at 1, a draw of 0 stays 0 and a draw of 1 becomes 2. This needs
    // two takes or more, which soundsOf sees to.
    last_ = other < last_ ? other : other + 1;
    return last_;
}

std::map<std::string, Ref<Sound>> soundsOf(const DataLibrary& library) {
    constexpr std::string_view extension = ".ogg";
    std::map<std::string, std::vector<Ref<Sound>>> takes;
    std::map<std::string, SoundTakes::Choice> choices;
    if (const auto* list = library.getDefinition("takes.txt")) choices = readChoices(platform::textOf(*list));
    for (const std::string& file : library.getAllDefinitions()) {
        if (!file.ends_with(extension)) continue;
        // Without a '~' find gives the greatest possible number, so min falls back to the length
        // without the extension: "pop.ogg" and "pop~2.ogg" both give "pop".
        const std::string name = file.substr(0, std::min(file.find('~'), file.size() - extension.size()));
        if (const auto sound =
                Sound::read(std::make_shared<const platform::Bytes>(*library.getDefinition(file))))
            takes[name].push_back(sound);
    }
    std::map<std::string, Ref<Sound>> sounds;
    for (auto& [name, list] : takes) {
        const auto choice = choices.find(name);
        sounds[name] =
            list.size() == 1
                ? list.front()
                : Ref<Sound>(platform::make<SoundTakes>(
                      std::move(list), choice == choices.end() ? SoundTakes::Choice::any : choice->second));
    }
    return sounds;
}

}  // namespace tarvex
