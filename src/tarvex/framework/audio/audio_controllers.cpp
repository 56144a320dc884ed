/*
 * Plays sounds through a limited number of output channels and keeps their controllers in a tree
 * of groups. A controller starts when it has its sound, a parent group and a free channel;
 * otherwise it waits or destroys itself. Groups decide who may enter, pass volume down and count
 * the sounds in themselves and their subgroups. destroy is the common way out: it gives the
 * channel back and removes the controller from its group, which lowers the counts up to the root.
 */
#include "tarvex/framework/audio/audio_controllers.h"

#include <algorithm>

#include "tarvex/framework/audio/conductor.h"
#include "tarvex/framework/audio/kit_sounds.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Ref;

namespace {
// Shared by all controllers. start raises it when it gets a channel and dropChannel lowers it, so
// a channel must not be given up in another way.
int channelsInUse = 0;
}

SoundController& SoundController::play(bool loop) {
    if (destroyed_) return *this;
    if (loop) repeats_ = forever;
    playing_ = true;
    if (canPlay()) {
        start();
    } else {
        // The sound may still be loading; init picks the controller up from here.
        waiting_ = true;
    }
    // With its sound at hand and no channel free, a single pass would be heard too late or never, and keep
    // its place in the group all the while.
    if (waiting_ && sound_ && !channel_ && repeats_ == 0) destroy();
    return *this;
}

bool SoundController::canPlay() const {
    return sound_ && parent_ && !channel_ && channelsInUse < platform::SoundOutput::channels;
}

void SoundController::start() {
    // Fixed for the life of the channel, since the channel itself does the looping. onPass goes by
    // this value even if repeats_ changes meanwhile.
    endless_ = repeats_ == forever;
    Conductor& conductor = Conductor::instance();
    // Loops are not put to the conductor; a single pass that it turns down is over for good.
    if (!endless_ && !conductor.admits(*this)) return destroy();
    if (const auto* known = dynamic_cast<const KitSound*>(sound_.get()))
        conductor.begin(*this, known->manner);
    channel_ = sound_->play(globalVolume_, endless_, {this, &SoundController::onPass});
    if (channel_) {
        ++channelsInUse;
        waiting_ = false;
        return;
    }
    log::warning("Channel wasn't created.\nHasAudio: ", platform::SoundOutput::hasAudio(),
                 "\nHasAudioEncoder: ", platform::SoundOutput::hasAudio(),
                 "\nCurrent channels: ", channelsInUse);
    waiting_ = true;
}

void SoundController::dropChannel() {
    if (!channel_) return;
    // channel_ is null before stop runs, so a call back into the controller finds no channel to
    // drop a second time.
    std::exchange(channel_, nullptr)->stop();
    --channelsInUse;
}

void SoundController::onPass() {
    // A listener or destroy may release the last reference, so the controller holds itself until
    // the end.
    const Ref<SoundController> held(this);
    const Ref<platform::SoundChannel> passed = channel_;
    complete_.dispatch(*this);
    if (channel_ != passed) return;  // a listener stopped it, or began anew
    // An endless channel goes on by itself, so passes are just counted. If repeats_ is set to 2
    // during such a run, two passes bring it to 0 and the third ends the sound.
    if (endless_ && repeats_ > 0) {
        if (repeats_ != forever) --repeats_;
        return;
    }
    dropChannel();
    if (repeats_ > 0) {
        // repeats_ is lowered after play, which destroys a controller that finds no channel with
        // repeats_ at 0. With 1 left, the last repeat can therefore still wait.
        play();
        --repeats_;
    } else {
        destroy();
    }
}

void SoundController::stop() {
    // Unlike destroy, this leaves sound and group in place, so play can start it again; unlike
    // pause, it forgets the repeats.
    repeats_ = 0;
    dropChannel();
    playing_ = false;
    waiting_ = false;
}

void SoundController::pause() {
    dropChannel();
    playing_ = false;
}

void SoundController::resume() {
    // The channel was given up by pause, so another must be free. If none is, nothing changes and
    // the controller does not begin to wait, as it would in play.
    if (!canPlay()) return;
    playing_ = true;
    start();
}

void SoundController::setPlaying(bool playing) {
    if (playing == playing_) return;
    if (playing) {
        play();
    } else {
        pause();
    }
}

void SoundController::addListener(std::string_view event, const Listener& listener) {
    if (event == AudioEvent::COMPLETE && !destroyed_) complete_.add(listener);
}

void SoundController::removeListener(std::string_view event, const Listener& listener) {
    if (event == AudioEvent::COMPLETE) complete_.remove(listener);
}

void SoundController::setVolume(double volume) {
    volume_ = std::max(volume, 0.0);
    // Own volume 0.5, share 0.5 and a group at 0.8 give 0.2. Without a group the result is 0, and
    // setParent works it out anew.
    globalVolume_ = parent_ ? volume_ * share_ * parent_->globalVolume() : 0;
    if (channel_) channel_->setVolume(globalVolume_);
}

void SoundController::stepBack(double share) {
    share_ = share;
    setVolume(volume_);
}

void SoundController::setParent(AudioGroupController* group) {
    parent_ = group;
    setVolume(volume_);
}

void SoundController::init(const Ref<platform::Sound>& sound) {
    sound_ = sound;
    // If play was not called yet, volume and repeats start from their defaults. A waiting
    // controller keeps what its holder has set, and starts now; if it can't, a single pass is
    // destroyed and a loop waits on.
    if (!waiting_) {
        setVolume(1);
        repeats_ = 0;
    } else if (canPlay()) {
        start();
    } else if (repeats_ == 0) {
        destroy();
    }
}

void SoundController::destroy() {
    // Makes a second or nested call harmless. The group may hold the last reference, hence held
    // below.
    if (std::exchange(destroyed_, true)) return;
    const Ref<SoundController> held(this);
    stop();
    if (parent_) parent_->removeController(*this);
    parent_.reset();
    sound_.reset();
    complete_.clear();
}

void AudioGroupController::init() {
    sounds_.clear();
    // The groups above keep their counts, so init is for a group that holds no sounds yet.
    count_ = 0;
    setVolume(1);
    multiPlay_ = true;
    mode_ = MODE_SUPERIMPOSE;
    single = false;
}

void AudioGroupController::addSubGroup(const Ref<AudioGroupController>& group, std::string_view path) {
    tree_.add(group, path);
}

AudioGroupController& AudioGroupController::getSubGroup(std::string_view path) {
    return *tree_.get(path, true);
}

void AudioGroupController::setVolume(double volume) {
    volume_ = volume;
    // Must be set before the calls below, as subgroups and controllers multiply by it: 0.5 here
    // and 0.8 in a subgroup give 0.4 there.
    globalVolume_ = parent() ? volume * parent()->globalVolume() : volume;
    tree_.forEach([](const auto& group) { group->setVolume(group->volume()); });
    for (const auto& controller : all()) controller->setVolume(controller->volume());
}

void AudioGroupController::setMode(std::string_view mode) {
    mode_ = mode;
    tree_.forEach([&](const auto& group) { group->setMode(mode); });
}

void AudioGroupController::setMultiPlay(bool on) {
    multiPlay_ = on;
    if (on) return;
    // A copy, because destroy takes controllers out of sounds_. Of three with one name, the
    // entries at 2 and 1 go and the oldest stays.
    const auto groups = sounds_;
    for (const auto& [name, controllers] : groups) {
        for (std::size_t newest = controllers.size(); newest > 1; --newest)
            controllers[newest - 1]->destroy();
    }
}

// count_ includes the subgroups, so a full group further up also refuses.
bool AudioGroupController::hasRoom() const { return count_ < limit && (!parent() || parent()->hasRoom()); }

bool AudioGroupController::admit(const std::string& name) {
    // A single group counts every sound of its own as a rival, other groups just those of the same
    // name. In superimpose mode rivals thus keep a newcomer out of a single group, but not out of
    // others.
    const Controllers rivals = single ? all() : named(name);
    if (rivals.empty()) return true;
    if (mode_ == MODE_IGNORE || (single && mode_ == MODE_SUPERIMPOSE)) return false;
    if (mode_ == MODE_REPLACE_TO) {
        for (const auto& rival : rivals) rival->destroy();
    }
    return true;
}

bool AudioGroupController::addController(const Ref<SoundController>& controller) {
    const std::string name = controller->name();
    // Room is checked first, so a full group refuses even in replace mode, and no rival is
    // destroyed for a sound that can't enter.
    if (!hasRoom() || !admit(name)) return false;
    sounds_[name].push_back(controller);
    changeCount(1);
    controller->setParent(this);
    return true;
}

void AudioGroupController::removeController(const SoundController& controller) {
    // Looks under the current name, so a controller must keep its name while it is in the group.
    // One that isn't found leaves the counts alone.
    const auto entry = sounds_.find(controller.name());
    if (entry == sounds_.end()) return;
    if (std::erase_if(entry->second, [&](const auto& held) { return held == &controller; }) == 0) return;
    if (entry->second.empty()) sounds_.erase(entry);
    changeCount(-1);
}

void AudioGroupController::changeCount(int by) {
    for (AudioGroupController* group = this; group; group = group->parent()) group->count_ += by;
}

AudioGroupController::Controllers AudioGroupController::all() const {
    // Own controllers without those of subgroups, as a copy, so that callers can destroy them
    // while they walk the list.
    Controllers list;
    for (const auto& [name, controllers] : sounds_)
        list.insert(list.end(), controllers.begin(), controllers.end());
    return list;
}

AudioGroupController::Controllers AudioGroupController::named(std::string_view name) const {
    const auto entry = sounds_.find(name);
    return entry == sounds_.end() ? Controllers() : entry->second;
}

void AudioGroupController::stopSound(std::string_view name) {
    for (const auto& controller : named(name)) controller->destroy();
}

void AudioGroupController::stopLoops() {
    const auto stopHere = [](AudioGroupController& group) {
        for (const auto& controller : group.all()) {
            if (controller->loops()) controller->destroy();
        }
    };
    stopHere(*this);
    tree_.forEach([&](const auto& group) { stopHere(*group); }, true);
}

void AudioGroupController::destroy() {
    const Ref<AudioGroupController> held(this);
    tree_.destroy(true);
    for (const auto& controller : all()) controller->destroy();
}

}  // namespace tarvex
