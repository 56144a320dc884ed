#pragma once

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "tarvex/framework/audio/audio.h"

namespace test {

/// Short, as tables write it. Pops and falls are drawn by chance.
inline std::string nameOf(const std::string& link) {
    std::string name = link.substr(link.rfind('/') + 1);
    if (name.starts_with("sound_")) name.erase(0, 6);
    if (name.starts_with("ball_devour") || name.starts_with("ball_fall")) name.pop_back();
    return name;
}

/// Hears which sounds are asked for, whether or not they are loaded.
class Ears : public platform::Object {
public:
    Ears() {
        platform::Facade::instance().addListener(tarvex::AudioNotifications::INIT_SOUND,
                                                 {this, [this](const platform::Notification& asked) {
                                                      note(*asked.body<tarvex::InitSoundVO>());
                                                  }});
    }
    /// Their names since the last question, each where it was heard first. An effect that goes on and on is
    /// "bee_fly…".
    std::string heard() {
        std::string all;
        std::vector<std::string> told;
        for (const Heard& sound : std::exchange(sounds_, {})) {
            if (std::ranges::find(told, sound.name) != told.end()) continue;
            told.push_back(sound.name);
            all += (all.empty() ? "" : " ") + sound.name + (sound.isEndless() && !sound.isMusic() ? "…" : "");
        }
        return all;
    }
    /// What goes on and on now, of all that was asked for since the last question.
    std::string endless(bool musicToo = false) const {
        std::string all;
        for (const Heard& sound : sounds_) {
            if (sound.isEndless() && (musicToo || !sound.isMusic()))
                all += (all.empty() ? "" : " ") + sound.name;
        }
        return all;
    }

private:
    struct Heard {
        std::string name;
        platform::Ref<tarvex::SoundController> controller;

        bool isEndless() const { return controller && controller->loops() && !controller->destroyed(); }
        bool isMusic() const { return name.starts_with("music") || name.starts_with("moon"); }
    };
    void note(const tarvex::InitSoundVO& asked) {
        sounds_.push_back({nameOf(asked.soundURN), asked.controller});
    }

    std::vector<Heard> sounds_;
};

}  // namespace test
