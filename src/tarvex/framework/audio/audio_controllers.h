#pragma once

#include <limits>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/callback.h"
#include "platform/sound/sound.h"
#include "tarvex/utils/lists/linked_tree.h"

namespace tarvex {

class AudioGroupController;

/// What groups and sounds have in common.
class ISoundController {
public:
    virtual ~ISoundController() = default;
    virtual void destroy() = 0;
    virtual double volume() const = 0;
    virtual void setVolume(double volume) = 0;
    /// What reaches the ear: the own volume times that of every group around it.
    virtual double globalVolume() const = 0;
    virtual std::string name() const = 0;
    virtual AudioGroupController* parent() const = 0;
};

struct AudioEvent {
    static constexpr std::string_view COMPLETE = "complete";  // after every pass, with the controller
};

/// One sound that plays, or waits for its file. It ends with its last pass, or when its group throws it out.
class SoundController final : public platform::Object, public ISoundController {
public:
    using Listener = platform::Callback<SoundController&>;

    /// With `loop` it plays on without a gap until it is stopped.
    SoundController& play(bool loop = false);
    /// There is no middle: `resume` begins anew.
    void pause();
    void resume();
    /// It stays in its group until it is destroyed.
    void stop();
    /// How often it plays again after the present pass.
    void repeatCount(int count) { repeats_ = count; }
    bool loops() const { return repeats_ == forever || endless_; }

    void addListener(std::string_view event, const Listener& listener);
    void removeListener(std::string_view event, const Listener& listener);

    bool playing() const { return playing_; }
    void setPlaying(bool playing);
    bool canPlay() const;
    bool destroyed() const { return destroyed_; }

    void destroy() override;
    double volume() const override { return volume_; }
    void setVolume(double volume) override;
    double globalVolume() const override { return globalVolume_; }
    std::string name() const override { return name_; }
    AudioGroupController* parent() const override { return parent_.get(); }

    // For the audio service.
    void setName(std::string name) { name_ = std::move(name); }
    void init(const platform::Ref<platform::Sound>& sound);
    void setParent(AudioGroupController* group);
    /// Leaves it this share of its volume, so that a greater sound is heard.
    void stepBack(double share);

private:
    static constexpr int forever = std::numeric_limits<int>::max();

    void start();
    void dropChannel();
    void onPass();

    std::string name_;
    platform::Ref<platform::Sound> sound_;
    platform::Ref<platform::SoundChannel> channel_;
    platform::Weak<AudioGroupController> parent_;
    platform::ListenerList<SoundController&> complete_;
    double volume_ = 1;
    double share_ = 1;
    double globalVolume_ = 0;
    int repeats_ = 0;
    bool endless_ = false;
    bool waiting_ = false;
    bool playing_ = false;
    bool destroyed_ = false;
};

/// Sounds that share a volume, and rules about who may join.
class AudioGroupController final : public platform::Object, public ISoundController {
public:
    static constexpr std::string_view MODE_SUPERIMPOSE = "Superimpose all";
    static constexpr std::string_view MODE_IGNORE = "Ignore New";
    static constexpr std::string_view MODE_REPLACE_TO = "Replace To New";

    AudioGroupController() : tree_(this) {}
    void init();

    void addSubGroup(const platform::Ref<AudioGroupController>& group, std::string_view path);
    /// Groups on the way are made.
    AudioGroupController& getSubGroup(std::string_view path);
    platform::Ref<AudioGroupController> removeSubGroup(std::string_view path) { return tree_.remove(path); }

    /// False when the group does not take it.
    bool addController(const platform::Ref<SoundController>& controller);
    void removeController(const SoundController& controller);
    void stopSound(std::string_view name);
    /// Ends what would play for ever, here and below.
    void stopLoops();

    bool multiPlay() const { return multiPlay_; }
    /// Off keeps only the oldest sound of each name, now; later ones may join again.
    void setMultiPlay(bool on);
    const std::string& mode() const { return mode_; }
    /// Also of all groups below.
    void setMode(std::string_view mode);
    /// A group of one sound.
    bool single = false;
    /// The most sounds here and below together.
    int limit = std::numeric_limits<int>::max();
    int count() const { return count_; }

    void destroy() override;
    double volume() const override { return volume_; }
    void setVolume(double volume) override;
    double globalVolume() const override { return globalVolume_; }
    std::string name() const override { return tree_.name(); }
    AudioGroupController* parent() const override { return tree_.parent(); }

    LinkedTree<AudioGroupController>& treeController() { return tree_; }
    void disconnected() { destroy(); }

private:
    using Controllers = std::vector<platform::Ref<SoundController>>;

    bool hasRoom() const;
    /// Makes room by the group's rules; false when the sound may not join.
    bool admit(const std::string& name);
    void changeCount(int by);
    Controllers all() const;
    Controllers named(std::string_view name) const;

    LinkedTree<AudioGroupController> tree_;
    std::map<std::string, Controllers, std::less<>> sounds_;
    std::string mode_{MODE_SUPERIMPOSE};
    double volume_ = 1;
    double globalVolume_ = 1;
    int count_ = 0;
    bool multiPlay_ = true;
};

}  // namespace tarvex
