#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/facade/facade.h"
#include "tarvex/framework/audio/audio_controllers.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

struct AudioNotifications {
    static constexpr std::string_view INIT_SOUND = "InitSound";                 // InitSoundVO
    static constexpr std::string_view PLAY_SOUND = "PlaySound";                 // the link, or PlaySoundVO
    static constexpr std::string_view STOP_SOUND = "StopSound";                 // the link
    static constexpr std::string_view INIT_AUDIO_GROUP = "InitAudioGroup";      // the group's path
    static constexpr std::string_view REMOVE_AUDIO_GROUP = "RemoveAudioGroup";  // the group's path
};

/// The groups that the game sets up. Others are made when they are asked for.
struct AudioGroup {
    static constexpr std::string_view MUSIC = "music_group";
    static constexpr std::string_view SOUND = "sounds_group";
    static constexpr std::string_view WINDOW_OPEN_GROUP = "sounds_group.windowOpenSound";
    static constexpr std::string_view BALLS_DEVOUR = "sounds_group.ballsDevours";
    static constexpr std::string_view BALLS_FALL = "sounds_group.ballsFall";
};

/// A sound link is that of a sound library and an item ("audio/sounds.kit/sound_ball_shot"), or a sound file
/// (OGG or MP3). It is also the sound's name in its group.
class Audio {
public:
    /// Answers at once, also while the sound still loads. A controller that its group refuses does nothing.
    static platform::Ref<SoundController> play(std::string_view urn, bool loop = false,
                                               std::string_view group = {},
                                               platform::Ref<SoundController> controller = {},
                                               bool reallyPlay = true);
    static void stop(std::string_view urn);
    static AudioGroupController& group(std::string_view path);

    /// What comes next is the second, the third … in a row: sounds with a take for each follow it.
    static void setInARow(int count);
};

class InitSoundVO final : public platform::Object {
public:
    InitSoundVO(std::string urn, platform::Ref<Progress> handle, std::string path = {},
                platform::Ref<SoundController> sound = {})
        : soundURN(std::move(urn)),
          progress(std::move(handle)),
          audioGroup(std::move(path)),
          controller(std::move(sound)) {}
    std::string soundURN;
    platform::Ref<Progress> progress;           // ends with the controller, or without data
    std::string audioGroup;                     // the link itself when empty
    platform::Ref<SoundController> controller;  // a new one when null
};

class PlaySoundVO final : public platform::Object {
public:
    explicit PlaySoundVO(std::string urn, bool endless = false, double own = 1)
        : soundURN(std::move(urn)), loop(endless), volume(own) {}
    std::string soundURN;
    bool loop;
    double volume;
};

/// The sounds that have been loaded, by library and name.
class AudioProxy final : public platform::Proxy {
public:
    static constexpr std::string_view COMMON_GROUP = "common_group";  // of single files

    void onRegister() override;
    void registerSound(const platform::Ref<platform::Sound>& sound, std::string_view key,
                       std::string_view group = COMMON_GROUP);
    platform::Ref<platform::Sound> getSound(std::string_view key,
                                            std::string_view group = COMMON_GROUP) const;
    bool hasSound(std::string_view key, std::string_view group = COMMON_GROUP) const {
        return !!getSound(key, group);
    }
    bool hasGroup(std::string_view group) const { return sounds_.contains(group); }

private:
    using Sounds = std::map<std::string, platform::Ref<platform::Sound>, std::less<>>;
    std::map<std::string, Sounds, std::less<>> sounds_;
};

/// Holds the tree of groups.
class AudioMediator final : public platform::Mediator, public ISoundController {
public:
    void onRegister() override;

    AudioGroupController& getAudioGroupController(std::string_view path) { return root_->getSubGroup(path); }
    /// The controller's sound is being loaded: `stopSound` reaches it all the same.
    void expect(const platform::Ref<SoundController>& controller, std::string_view name);
    /// Null when its group refuses the sound, or it was stopped while it loaded.
    platform::Ref<SoundController> registerController(const platform::Ref<platform::Sound>& sound,
                                                      std::string_view name, std::string_view group = {},
                                                      platform::Ref<SoundController> controller = {});
    /// A new group in the place of the one that is there.
    platform::Ref<AudioGroupController> registerGroup(std::string_view path);
    void stopSound(std::string_view name, std::string_view group = {});

    void destroy() override { root_->destroy(); }
    void dispose() override;
    double volume() const override { return root_->volume(); }
    void setVolume(double volume) override { root_->setVolume(volume); }
    double globalVolume() const override { return volume(); }
    std::string name() const override { return "AudioMediator"; }
    AudioGroupController* parent() const override { return nullptr; }

private:
    platform::Ref<AudioGroupController> root_;
    std::vector<platform::Weak<SoundController>> loading_;
};

}  // namespace tarvex
