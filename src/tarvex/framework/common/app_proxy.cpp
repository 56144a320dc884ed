/*
 * Keeps the game's settings and the values that may be set once. setConfig sends a content request
 * for each file named under "configs"; onTypeConfig stores each answer under its key and counts
 * down to the single onReady call. Setting a set-once value again throws.
 */
#include "tarvex/framework/common/app_proxy.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Value;

void AppProxy::setDirectoryLocation(std::string_view url) {
    storageURL_ = url;
    isLocal_ = url.find("file://") != std::string_view::npos;
}

void AppProxy::setConfig(const Value& config, platform::Callback<> onReady) {
    localAppName_ = config.text("appName", localAppName_);
    values_ = config["values"];
    const Value configs = config["configs"];
    // The full count stands before the first request goes out, so an early answer cannot bring it
    // to zero while others are still to be sent.
    stillLoading_ = configs.fields().size();
    if (stillLoading_ == 0) {
        onReady();
        return;
    }
    onReady_ = std::move(onReady);
    for (const auto& [key, link] : configs.fields()) {
        // The key travels as user data, which is how onTypeConfig knows whose answer it has.
        const auto request = platform::make<ContentRequestVO>(
            toText(link), Progress::get({this, &AppProxy::onTypeConfig}, key, "typed config " + key));
        send(BaseNotifications::CONTENT_REQUEST, platform::Ref<ContentRequestVO>(request));
    }
}

void AppProxy::onTypeConfig(const Result& result) {
    const std::string& key = result.userData().value().asText();
    const Value& data = loadedData(result.data());
    // A file that did not load is logged but still stored and counted, so it does not hold back
    // onReady.
    if (data.isAbsent())
        log::errorWithoutStackTrace("There are no settings \"", key, "\": ", result.data().value());
    typeConfigs_[key] = data;
    // The member is emptied before the call, so the callback may set a new one through setConfig.
    if (--stillLoading_ == 0) std::exchange(onReady_, nullptr)();
}

std::string AppProxy::getText(std::string_view key) const { return toText(getValue(key)); }

const Value& AppProxy::getTypeConfig(std::string_view key) const {
    static const Value absent;
    const auto found = typeConfigs_.find(key);
    return found == typeConfigs_.end() ? absent : found->second;
}

bool AppProxy::platformIs(std::string_view id) const {
    // Only the stored platform is raised to upper case, so "mob" matches MOB, but the id passed in
    // must be in capitals already.
    return std::ranges::equal(platform_.value, id, {}, [](char c) {
        return static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
    });
}

void AppProxy::SetOnce::set(std::string_view text, const char* error) {
    // The flag decides, not the text, so even an empty text counts as set.
    if (isSet) throw platform::ThrowError(error);
    value = text;
    isSet = true;
}

void AppProxy::setRevision(std::string_view value) {
    if (revision_) throw platform::ThrowError("Попытка изменить ранее установленную ревизию проекта.");
    revision_ = value;
}
void AppProxy::setApplicationURL(std::string_view value) {
    applicationURL_.set(value, "Попытка изменить ранее установленный url на приложение.");
}
void AppProxy::setPlatform(std::string_view value) {
    platform_.set(value, "Попытка изменить ранее установленный идентификатор платформы.");
}
void AppProxy::setGroupFB(std::string_view value) { groupFB_.set(value, "Попытка изменить group FB url"); }
void AppProxy::setLogUrl(std::string_view value) {
    logUrl_.set(value, "Попытка отправить файл логов на сервер");
}

}  // namespace tarvex
