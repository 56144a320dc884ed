#pragma once

#include <string_view>

#include "platform/core/value.h"
#include "platform/facade/facade.h"

namespace game {

/// What the player chooses on this device: language, music and sounds.
class LocalOptionsProxy final : public platform::Proxy {
public:
    // Their names in the local store.
    static constexpr std::string_view LANGUAGE = "changelanguage";
    static constexpr std::string_view MUSIC_VOLUME = "musicVolume";
    static constexpr std::string_view SOUND_VOLUME = "soundVolume";

    void onRegister() override;
    void dispose() override;

    // They are heard, and kept, at once.
    double musicVolume() { return volume(MUSIC_VOLUME); }
    void setMusicVolume(double volume) { setVolume(MUSIC_VOLUME, volume); }
    double soundVolume() { return volume(SOUND_VOLUME); }
    void setSoundVolume(double volume) { setVolume(SOUND_VOLUME, volume); }

    /// The language that was kept when the game started; absent when none ever was.
    const platform::Value& savedLanguage() const { return savedLanguage_; }

private:
    double volume(std::string_view option);
    void setVolume(std::string_view option, double volume);
    void applyVolumes();
    void chooseLanguage();

    platform::Value savedLanguage_;
};

}  // namespace game
