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
        row     // one step higher for each in a row: matches, stars
    };
    Choice takes = Choice::any;
    /// Fanfares make room for a greater one; 0 is none.
    int fanfare = 0;
    /// Music steps back while it lasts.
    bool jingle = false;
    /// How many seconds a bar of a piece of music lasts; 0 for whatever else.
    double bar = 0;
};

/// A sound of a library. It may exist in several takes, so that what is heard often never sounds twice the
/// same. A piece of music goes on with the bar after the one in which it was left: a level is over in half a
/// minute, and a look at the map sooner, so nobody would get beyond its first tune.
class KitSound final : public platform::Sound {
public:
    static int inARow;

    KitSound(std::vector<platform::Ref<platform::Sound>> takes, SoundManner wishes)
        : manner(std::move(wishes)), takes_(std::move(takes)) {}

    double seconds() const override { return takes_.front()->seconds(); }
    platform::Ref<platform::SoundChannel> play(double volume, bool endless, platform::Callback<> passed,
                                               double from) override;

    const SoundManner manner;

private:
    std::size_t chooseTake();
    double nextBar() const;

    std::vector<platform::Ref<platform::Sound>> takes_;
    std::size_t lastTake_ = 0;
    platform::Ref<platform::SoundChannel> music_;
};

/// The sounds of a library by name: "NAME.ogg", and with it "NAME~2.ogg", "NAME~3.ogg" and so on.
std::map<std::string, platform::Ref<KitSound>> soundsOf(const DataLibrary& library);

}  // namespace tarvex
