/*
 * Serves the game's texts by key, in one language at a time. requestPacks asks for the files that
 * the configuration lists for language_, onPack stores each under its language and link, and when
 * none is outstanding the language goes into use and the game is told. language_ is the one wanted
 * and languageInUse_ the one served, so getText goes on answering in the old language while a new
 * one loads.
 */
#include "tarvex/framework/data/texts/localization_proxy.h"

#include "platform/scene/text.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/sample.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Value;

void LocalizationProxy::onRegister() {
    const AppProxy& app = *model().get<AppProxy>();
    language_ = app.isMob() || app.isFB() ? Language::ENGLISH : Language::RUSSIAN;
    referrer_ = app.getTypeConfig("localization");
    // Comes last because it reads both language_ and referrer_.
    requestPacks();
}

// A code without listed files is ignored. A language already stored is switched to at once; for
// another, the message follows from onPack.
void LocalizationProxy::setLanguage(std::string_view code) {
    if (referrer_[code].items().empty()) return;
    language_ = code;
    if (languages_.contains(language_)) {
        useLanguage();
        send(TextCommands::LANGUAGE_CHANGED, platform::Ref<LocalizationProxy>(this));
    } else {
        requestPacks();
    }
}

void LocalizationProxy::requestPacks() {
    const Value links = referrer_[language_];
    // Counted before the first request: otherwise a file answered at once would bring the count to
    // zero too early. Adding keeps files from an earlier call in the count.
    stillLoading_ += links.size();
    for (const Value& link : links.items()) {
        // The language is captured by value, as language_ may have changed when the answer comes.
        const auto onReady = [this, language = language_, url = link.asText()](const Result& result) {
            onPack(language, url, loadedData(result.data()));
        };
        Sample::requestContent(link.asText(), {this, onReady});
    }
}

// Groups are flattened: {menu: {ok: "Yes"}} is found under "ok". A key repeated in another group
// of the file keeps its first text and is logged.
void LocalizationProxy::onPack(const std::string& language, const std::string& link, const Value& pack) {
    Texts texts;
    for (const auto& [group, entries] : pack.fields()) {
        for (const auto& [key, text] : entries.fields()) {
            if (texts.try_emplace(key, toText(text)).second) continue;
            log::errorWithoutStackTrace(
                StringUtility::format("Ключи текстов не могут повторятся в пределах одной соцсети и языка. "
                                      "Язык \"{0}\", ключ \"{1}\"",
                                      language, key));
        }
    }
    languages_[language][link] = std::move(texts);
    if (--stillLoading_ > 0) return;

    // Asked before useLanguage fills languageInUse_, so later switches send only LANGUAGE_CHANGED.
    const bool first = languageInUse_.empty();
    useLanguage();
    if (first) send(TextCommands::LOCALIZATION_READY, platform::Ref<LocalizationProxy>(this));
    send(TextCommands::LANGUAGE_CHANGED, platform::Ref<LocalizationProxy>(this));
    log::addSlashCommand("lang", {this, [this](const std::string& code) { setLanguage(code); }});
}

// Turkish capitalises i with its dot, so the font setting has to follow the language in both
// directions.
void LocalizationProxy::useLanguage() {
    languageInUse_ = language_;
    platform::BitmapFont::setCapitalDotted(language_ == Language::TURKISH);
}

const LocalizationProxy::Packs* LocalizationProxy::packsInUse() const {
    const auto found = languages_.find(languageInUse_);
    return found == languages_.end() ? nullptr : &found->second;
}

// The first pack that has the key wins; an unknown key gives an empty text.
const std::string& LocalizationProxy::getText(std::string_view key) const {
    static const std::string none;
    const Packs* packs = packsInUse();
    if (!packs) return none;
    const std::string name(key);
    for (const auto& [link, texts] : *packs) {
        const auto found = texts.find(name);
        if (found != texts.end()) return found->second;
    }
    return none;
}

// A key that stands in two packs is listed twice.
std::vector<std::string> LocalizationProxy::generateKeysList() const {
    std::vector<std::string> keys;
    if (const Packs* packs = packsInUse()) {
        for (const auto& [link, texts] : *packs) {
            for (const auto& [key, text] : texts) keys.push_back(key);
        }
    }
    return keys;
}

}  // namespace tarvex
