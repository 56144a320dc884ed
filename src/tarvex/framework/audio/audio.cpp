/*
 * Takes a sound from its link to a controller in a group. Audio and the PlaySound command both
 * send INIT_SOUND; that command looks the sound up in AudioProxy, or loads it and stores it there,
 * and then has AudioMediator put a controller into the group tree. A caller of Audio::play holds
 * its controller before the sound is there, so the mediator also remembers controllers whose
 * sounds are loading, and stopping by name reaches them too. The mediator owns the root of the
 * tree, and groups missing from a path are made on demand.
 */
#include "tarvex/framework/audio/audio.h"

#include <algorithm>

#include "tarvex/framework/audio/kit_sounds.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/active_processing_proxy.h"
#include "tarvex/framework/common/callers.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/render/content_links.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/pool.h"

namespace tarvex {

using platform::Notification;
using platform::Ref;
using platform::Sound;
using platform::ThrowError;

namespace {

/// Finds or loads a sound, and gives it to its controller.
class InitSoundCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification& notification) override {
        request_ = &bodyOf<InitSoundVO>(notification,
                                        "Тело оповещения \"InitSound\" должно быть объектом InitSoundVO!");
        splitLink();
        if (const auto sound = model().get<AudioProxy>()->getSound(item_, library_)) return finish(sound);
        // Until the sound arrives the controller is in no group, so stopSound could not find it
        // without this entry.
        if (request_->controller)
            view().get<AudioMediator>()->expect(request_->controller, request_->soundURN);
        load();
    }

private:
    // Sets library_ and item_. The separator stays part of the library:
    // "audio/sounds.kit/sound_ball_shot" gives "audio/sounds.kit" and "sound_ball_shot". A link
    // without a separator is a single file, kept whole as the item of COMMON_GROUP. Two
    // separators, or no folder separator right after the one, throw before anything is loaded.
    void splitLink() {
        const std::string& link = request_->soundURN;
        item_ = link;
        library_ = AudioProxy::COMMON_GROUP;
        const std::size_t mark = link.find(LinksObject::LIBRARY_SEPARATOR);
        if (mark == std::string::npos) return;
        const std::size_t end = mark + LinksObject::LIBRARY_SEPARATOR.size();
        if (link.find(LinksObject::LIBRARY_SEPARATOR, end) != std::string::npos) {
            throw ThrowError("В ссылке на звук \"" + link + "\" библиотека указана больше одного раза.");
        }
        if (end >= link.size() || link[end] != LinksObject::FOLDER_SEPARATOR) {
            throw ThrowError("В ссылке \"" + link + "\" не указан звук библиотеки.");
        }
        library_ = link.substr(0, end);
        item_ = link.substr(end + 1);
    }

    void load() {
        const bool isFile = library_ == AudioProxy::COMMON_GROUP;
        const std::string& file = isFile ? item_ : library_;
        const auto loading = Progress::get({this, &InitSoundCommand::onLoaded}, {}, file);
        // The content request is sent only when mergeProcessing returns false, so a file that is
        // already being processed is not requested once more.
        if (!model().get<ActiveProcessingProxy>()->mergeProcessing(loading, file)) {
            send(BaseNotifications::CONTENT_REQUEST, platform::make<ContentRequestVO>(file, loading));
        }
    }

    void onLoaded(const Result& result) {
        AudioProxy& sounds = *model().get<AudioProxy>();
        if (const auto* library = result.data().object<DataLibrary>()) {
            // Several commands may wait for one library. The first registers its sounds; the
            // others find the group and leave those sounds in place.
            if (!sounds.hasGroup(library_)) {
                for (const auto& [name, sound] : soundsOf(*library))
                    sounds.registerSound(sound, name, library_);
            }
        } else if (const auto* file = result.data().object<DataSound>()) {
            // The default group is COMMON_GROUP, which is also library_ for a single file, so the
            // lookup below finds it. Bytes that give no sound register nothing, and finish then
            // gets null.
            if (const auto sound = Sound::read(file->sound)) sounds.registerSound(sound, item_);
        } else {
            endHandle(request_->progress, ResponseType::FILE_NOT_FOUND);
            return complete();
        }
        model().get<ContentProxy>()->removeContent(library_);  // the sounds hold their own bytes
        finish(sounds.getSound(item_, library_));
    }

    // Ends the command for a cached sound and for a loaded one. The progress ends with a null
    // controller in two cases: the sound was not found, which is logged, or registerController
    // refused it, which is not.
    void finish(const Ref<Sound>& sound) {
        Ref<SoundController> controller;
        if (sound) {
            controller = view().get<AudioMediator>()->registerController(
                sound, request_->soundURN, request_->audioGroup, request_->controller);
        } else {
            log::warning("Звук \"", request_->soundURN, "\" не найден.");
        }
        endHandle(request_->progress, controller);
        complete();
    }

    Ref<InitSoundVO> request_;
    std::string library_;
    std::string item_;
};

class PlaySoundCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification& notification) override {
        request_ = notification.body<PlaySoundVO>();
        // A plain link plays once at volume 1, the defaults of PlaySoundVO.
        if (!request_ && notification.value().isText()) {
            request_ = platform::make<PlaySoundVO>(notification.value().asText());
        }
        if (!request_)
            throw ThrowError("Тело оповещения \"PlaySound\" должно быть объектом String или PlaySoundVO!");
        const auto ready = Progress::get({this, &PlaySoundCommand::onReady});
        send(AudioNotifications::INIT_SOUND, platform::make<InitSoundVO>(request_->soundURN, ready));
    }

private:
    void onReady(const Result& result) {
        if (auto* controller = result.data().object<SoundController>()) {
            // The volume is set after registration because init puts the volume of a controller
            // that isn't waiting back to 1. No controller means that there is nothing to play.
            controller->setVolume(request_->volume);
            controller->play(request_->loop);
        }
        complete();
    }
    Ref<PlaySoundVO> request_;
};

const std::string& textBody(const Notification& notification) {
    if (!notification.value().isText()) {
        throw ThrowError("Тело оповещения \"" + notification.name() + "\" должно быть объектом String!");
    }
    return notification.value().asText();
}

class StopSoundCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification& notification) override {
        view().get<AudioMediator>()->stopSound(textBody(notification));
        complete();
    }
};

class InitAudioGroupCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification& notification) override {
        view().get<AudioMediator>()->registerGroup(textBody(notification));
        complete();
    }
};

class RemoveAudioGroupCommand final : public platform::SimpleCommand {
public:
    void execute(const Notification& notification) override {
        textBody(notification);
        complete();
    }
};

}  // namespace

// The request goes out before play is called. If the sound is cached, the controller already has
// sound and group when play runs, and can start at once. If it is still loading, play marks the
// controller as waiting and init starts it later. If the group refused it, it is destroyed and
// play does nothing. With reallyPlay false the caller gets the controller without starting it.
Ref<SoundController> Audio::play(std::string_view urn, bool loop, std::string_view group,
                                 Ref<SoundController> controller, bool reallyPlay) {
    if (!controller) controller = madeAhead<SoundController>();
    platform::Facade::instance().send(
        AudioNotifications::INIT_SOUND,
        platform::make<InitSoundVO>(std::string(urn), Ref<Progress>(), std::string(group), controller));
    if (reallyPlay) controller->play(loop);
    return controller;
}

void Audio::stop(std::string_view urn) {
    platform::Facade::instance().send(AudioNotifications::STOP_SOUND, urn);
}

AudioGroupController& Audio::group(std::string_view path) {
    return platform::Facade::instance().view.get<AudioMediator>()->getAudioGroupController(path);
}

void Audio::setInARow(int count) { KitSound::inARow = count; }

void AudioProxy::onRegister() {
    // The commands look the mediator up when they run, so it has to be there as well; one that is
    // registered already is kept.
    if (!view().has<AudioMediator>()) view().reg<AudioMediator>();
    control().reg<InitSoundCommand>(AudioNotifications::INIT_SOUND);
    control().reg<PlaySoundCommand>(AudioNotifications::PLAY_SOUND);
    control().reg<StopSoundCommand>(AudioNotifications::STOP_SOUND);
    control().reg<InitAudioGroupCommand>(AudioNotifications::INIT_AUDIO_GROUP);
    control().reg<RemoveAudioGroupCommand>(AudioNotifications::REMOVE_AUDIO_GROUP);
}

void AudioProxy::registerSound(const Ref<Sound>& sound, std::string_view key, std::string_view group) {
    // Makes the group if needed, after which hasGroup is true for it. A second sound under the
    // same key replaces the first.
    sounds_[std::string(group)].insert_or_assign(std::string(key), sound);
}

Ref<Sound> AudioProxy::getSound(std::string_view key, std::string_view group) const {
    const auto sounds = sounds_.find(group);
    if (sounds == sounds_.end()) return {};
    const auto found = sounds->second.find(key);
    return found == sounds->second.end() ? Ref<Sound>() : found->second;
}

void AudioMediator::onRegister() {
    root_ = platform::make<AudioGroupController>();
    root_->init();
    // Groups that the tree makes for a missing path get the same starting state as registered
    // ones.
    root_->treeController().addBranchAutoCreationListener(
        {this, [](const Ref<AudioGroupController>& group) { group->init(); }});
    // This pauses the output as a whole, so controllers keep their channels and their playing
    // state for the return.
    addNotificationListener(BaseNotifications::APP_DEACTIVATED,
                            {this, [] { platform::SoundOutput::setPaused(true); }});
    addNotificationListener(BaseNotifications::APP_ACTIVATED,
                            {this, [] { platform::SoundOutput::setPaused(false); }});
}

/// What still sounds would keep its channel for ever.
void AudioMediator::dispose() {
    destroy();
    Mediator::dispose();
}

void AudioMediator::expect(const Ref<SoundController>& controller, std::string_view name) {
    // Entries are dropped here, on the next call, once their controller is gone, destroyed or has
    // entered a group. The references are weak, so the list keeps no controller alive.
    std::erase_if(loading_, [](const auto& each) { return !each || each->destroyed() || each->parent(); });
    controller->setName(std::string(name));
    loading_.emplace_back(controller);
}

Ref<SoundController> AudioMediator::registerController(const Ref<Sound>& sound, std::string_view name,
                                                       std::string_view group,
                                                       Ref<SoundController> controller) {
    if (!controller) controller = madeAhead<SoundController>();
    // stopSound destroyed it while it loaded; it must not enter a group now.
    if (controller->destroyed()) return {};
    controller->setName(std::string(name));
    // The group files the controller under its name, so the name is set first. init comes last
    // because it may start a waiting sound, which needs the parent. Destroying a refused
    // controller turns a later play by its holder into a no-op. An empty group means that the
    // sound's own name is the path.
    if (!getAudioGroupController(group.empty() ? name : group).addController(controller)) {
        controller->destroy();
        return {};
    }
    controller->init(sound);
    return controller;
}

Ref<AudioGroupController> AudioMediator::registerGroup(std::string_view path) {
    // Loops would not end by themselves once their group is replaced, while single passes may run
    // out.
    if (const auto former = root_->treeController().get(path)) former->stopLoops();
    const auto group = platform::make<AudioGroupController>();
    // The group joins the tree before init, which works out its global volume from the parent.
    root_->addSubGroup(group, path);
    group->init();
    return group;
}

void AudioMediator::stopSound(std::string_view name, std::string_view group) {
    if (!group.empty()) return getAudioGroupController(group).stopSound(name);
    // With no group given, loading sounds are stopped too: their controllers are destroyed here,
    // and registerController returns null when the sound arrives.
    for (const auto& each : loading_) {
        if (each && each->name() == name) each->destroy();
    }
    root_->treeController().forEach([&](const auto& each) { each->stopSound(name); }, true);
}

}  // namespace tarvex
