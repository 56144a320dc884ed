#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "platform/core/value.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

/// What "config.json" says: the name of the game, its values, and the settings files of the features.
class AppProxy final : public platform::Proxy {
public:
    static constexpr std::string_view MOB = "MOB";
    static constexpr std::string_view FB = "FB";
    static constexpr std::string_view VK = "VK";
    static constexpr std::string_view OK = "OK";

    const std::string& localAppName() const { return localAppName_; }
    /// The folder of the content, with "/" at its end.
    const std::string& storageURL() const { return storageURL_; }
    /// Whether the game runs from a developer's folder instead of its installed package.
    bool isLocal() const { return isLocal_; }
    void setDirectoryLocation(std::string_view url);

    /// Takes the loaded file (absent data when there is none), loads every settings file that it names, and
    /// calls `onReady` once when all have answered.
    void setConfig(const platform::Value& config, platform::Callback<> onReady);

    const platform::Value& getValue(std::string_view key) const { return values_[key]; }
    /// The text of a value; "null" for one that the file lacks.
    std::string getText(std::string_view key) const;
    /// The data of a settings file; absent when it did not load.
    const platform::Value& getTypeConfig(std::string_view key) const;

    /// A variable in the address of the page that hosts the game; absent where there is no page.
    const platform::Value& getURLVariable(std::string_view name) const { return urlVariables_[name]; }
    bool isURLVarsAvailable() const { return urlVariables_.isSet(); }
    void setURLVariables(platform::Value variables) { urlVariables_ = std::move(variables); }

    bool isMob() const { return platformIs(MOB); }
    bool isFB() const { return platformIs(FB); }
    bool isVK() const { return platformIs(VK); }
    bool isOK() const { return platformIs(OK); }

    // These may be set once.
    const std::string& platform() const { return platform_.value; }
    void setPlatform(std::string_view value);
    /// Added to the links of the content; nothing while it is not set.
    const std::optional<std::string>& revision() const { return revision_; }
    void setRevision(std::string_view value);
    const std::string& applicationURL() const { return applicationURL_.value; }
    void setApplicationURL(std::string_view value);
    const std::string& groupFB() const { return groupFB_.value; }
    void setGroupFB(std::string_view value);
    const std::string& logUrl() const { return logUrl_.value; }
    void setLogUrl(std::string_view value);

    std::string supportMail;

private:
    struct SetOnce {
        std::string value;
        bool isSet = false;
        void set(std::string_view text, const char* error);
    };
    bool platformIs(std::string_view id) const;
    void onTypeConfig(const Result& result);

    std::string localAppName_ = "UndefinedApp";
    std::string storageURL_;
    bool isLocal_ = false;
    platform::Value values_;
    std::map<std::string, platform::Value, std::less<>> typeConfigs_;
    platform::Value urlVariables_;
    std::size_t stillLoading_ = 0;
    platform::Callback<> onReady_;

    SetOnce platform_;
    std::optional<std::string> revision_;
    SetOnce applicationURL_;
    SetOnce groupFB_;
    SetOnce logUrl_;
};

}  // namespace tarvex
