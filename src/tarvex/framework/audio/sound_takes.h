#pragma once

#include <map>
#include <string>
#include <vector>

#include "platform/sound/sound.h"

namespace tarvex {

class DataLibrary;

/// A sound that exists in several takes, so that what is heard often never sounds twice the same.
class SoundTakes final : public platform::Sound {
public:
    enum class Choice {
        any,    // by chance, never the last one again
        climb,  // one step higher each time, as long as they follow each other closely
        size    // by the number of balls in the match
    };
    static int matchSize;

    SoundTakes(std::vector<platform::Ref<platform::Sound>> takes, Choice choice)
        : takes_(std::move(takes)), choice_(choice) {}

    double seconds() const override { return takes_.front()->seconds(); }
    platform::Ref<platform::SoundChannel> play(double volume, bool endless,
                                               platform::Callback<> passed) override {
        return takes_[choose()]->play(volume, endless, std::move(passed));
    }

private:
    std::size_t choose();

    std::vector<platform::Ref<platform::Sound>> takes_;
    Choice choice_;
    std::size_t last_ = 0;
};

/// The sounds of a library by name: "NAME.ogg", and with it "NAME~2.ogg", "NAME~3.ogg" and so on.
std::map<std::string, platform::Ref<platform::Sound>> soundsOf(const DataLibrary& library);

}  // namespace tarvex
