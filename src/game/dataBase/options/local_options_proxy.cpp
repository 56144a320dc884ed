/*
 * Applies the language and volumes kept on this device and stores each new choice. At registration
 * it sets up the audio groups, picks a language and then applies the volumes. Later language
 * changes arrive as a notification that OnLanguageChanged handles, while volume changes come
 * through the setters, which store, flush and apply in one step.
 */
#include "game/dataBase/options/local_options_proxy.h"

#include "game/dataBase/player/player_proxy.h"
#include "game/httpProtocol/requests/language.h"
#include "tarvex/framework/audio/audio.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/framework/data/texts/localization_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using tarvex::Audio;
using tarvex::AudioGroup;
using tarvex::LocalDataProxy;
using tarvex::LocalizationProxy;

namespace {

/// Keeps every language that comes into force.
class OnLanguageChanged final : public platform::SimpleCommand {
public:
    void execute(const platform::Notification&) override {
        const std::string& language = model().get<LocalizationProxy>()->language();
        model().get<LocalDataProxy>()->setData(language, LocalOptionsProxy::LANGUAGE);
        send(tarvex::BaseNotifications::FLUSH_LOCAL_DATA);
        // On this platform the server is told as well, under the player's session key; elsewhere
        // the choice stays in the local store.
        if (model().get<tarvex::AppProxy>()->isFB()) {
            const std::string& key = model().get<PlayerProxy>()->authKey();
            sendRequest<RequestSendLanguage>(
                {.data = platform::Value::object({{"key", key}, {"lang", language}})});
        }
        complete();
    }
};

}  // namespace

void LocalOptionsProxy::onRegister() {
    for (const std::string_view group :
         {AudioGroup::MUSIC, AudioGroup::SOUND, AudioGroup::WINDOW_OPEN_GROUP}) {
        send(tarvex::AudioNotifications::INIT_AUDIO_GROUP, group);
    }
    Audio::group(AudioGroup::WINDOW_OPEN_GROUP).setMultiPlay(false);

    savedLanguage_ = model().get<LocalDataProxy>()->getData(LANGUAGE);
    chooseLanguage();
    // Registered after chooseLanguage, so a change announced during that call is not stored as if
    // the player had made it. savedLanguage_ thus still tells a kept language from a default.
    control().reg<OnLanguageChanged>(tarvex::TextCommands::LANGUAGE_CHANGED);
    applyVolumes();
    tarvex::log::addSlashCommand("clearLocal",
                                 {this,
                                  [this] {
                                      send(tarvex::BaseNotifications::CLEAR_LOCAL_DATA);
                                      // The store is empty by now, so both volumes fall back to 1
                                      // and are written anew. The language in force and
                                      // savedLanguage_ stay as they are.
                                      applyVolumes();
                                  }},
                                 "forgets everything that is kept on this device");
}

void LocalOptionsProxy::chooseLanguage() {
    auto& texts = *model().get<LocalizationProxy>();
    const auto& app = *model().get<tarvex::AppProxy>();
    // A kept language goes before the platform's default.
    if (!savedLanguage_.asText().empty()) {
        texts.setLanguage(savedLanguage_.asText());
        tarvex::log::warning("save lang from local options");
    } else if (app.isFB() || app.isMob()) {
        tarvex::log::warning("eng lang from local options");
        texts.setLanguage(tarvex::Language::ENGLISH);
    } else {
        texts.setLanguage(tarvex::Language::RUSSIAN);
    }
}

double LocalOptionsProxy::volume(std::string_view option) {
    const platform::Value& kept = model().get<LocalDataProxy>()->getData(option);
    if (kept.isNumber()) return kept.asNumber();
    // A missing or non-numeric entry is replaced by full volume, stored at once, so the next read
    // finds a number.
    setVolume(option, 1);
    return 1;
}

void LocalOptionsProxy::setVolume(std::string_view option, double volume) {
    model().get<LocalDataProxy>()->setData(volume, option);
    send(tarvex::BaseNotifications::FLUSH_LOCAL_DATA);
    // Every option but MUSIC_VOLUME lands in the sound group, so a third volume would need its own
    // case here.
    Audio::group(option == MUSIC_VOLUME ? AudioGroup::MUSIC : AudioGroup::SOUND).setVolume(volume);
}

void LocalOptionsProxy::applyVolumes() {
    Audio::group(AudioGroup::MUSIC).setVolume(musicVolume());
    Audio::group(AudioGroup::SOUND).setVolume(soundVolume());
}

void LocalOptionsProxy::dispose() {
    control().del<OnLanguageChanged>(tarvex::TextCommands::LANGUAGE_CHANGED);
    Proxy::dispose();
}

}  // namespace game
