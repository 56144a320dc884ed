#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/sound/sound.h"

namespace tarvex {

class DataLibrary;

/// How a sound wants to be played, as its recipe says.
struct SoundManner {
    enum class Choice {
        any,    // by chance, never the last one again
        climb,  // one step higher each time, as long as they follow each other closely
        row     // one step higher for each match in a row
    };
    Choice takes = Choice::any;
    /// Fanfares make room for a greater one; 0 is none.
    int fanfare = 0;
    /// Music steps back while it lasts.
    bool jingle = false;
    /// Where the parts of a piece begin, in seconds.
    std::vector<double> parts{};
};

/// A sound of a library. It may exist in several takes, so that what is heard often never sounds twice the
/// same; and music begins with any of its parts, so that short levels do not always have the same tune.
class KitSound final : public platform::Sound {
public:
    static int matchesInARow;

    KitSound(std::vector<platform::Ref<platform::Sound>> takes, SoundManner wishes)
        : manner(std::move(wishes)), takes_(std::move(takes)) {}

    double seconds() const override { return takes_.front()->seconds(); }
    platform::Ref<platform::SoundChannel> play(double volume, bool endless, platform::Callback<> passed,
                                               double from) override;

    const SoundManner manner;

private:
    std::size_t chooseTake();

    std::vector<platform::Ref<platform::Sound>> takes_;
    std::size_t lastTake_ = 0;
    std::size_t lastPart_ = 0;
};

/// The sounds of a library by name: "NAME.ogg", and with it "NAME~2.ogg", "NAME~3.ogg" and so on.
std::map<std::string, platform::Ref<KitSound>> soundsOf(const DataLibrary& library);

}  // namespace tarvex
