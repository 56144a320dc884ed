#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/core/value.h"
#include "platform/facade/facade.h"
#include "tarvex/framework/common/progress.h"

namespace tarvex {

struct Language {
    static constexpr std::string_view RUSSIAN = "ru";
    static constexpr std::string_view ENGLISH = "en";
    static constexpr std::string_view GERMAN = "de";
    static constexpr std::string_view SPANISH = "es";
    static constexpr std::string_view FRENCH = "fr";
    static constexpr std::string_view PORTUGUESE = "pt";
    static constexpr std::string_view ITALIAN = "it";
    static constexpr std::string_view TURKISH = "tr";
};

/// The places in a text that values go to.
struct Txt {
    static constexpr std::string_view P0 = "{0}";
    static constexpr std::string_view P1 = "{1}";
    static constexpr std::string_view P2 = "{2}";
    static constexpr std::string_view P3 = "{3}";
    static constexpr std::string_view P4 = "{4}";
    static constexpr std::string_view P5 = "{5}";
};

struct TextCommands {
    static constexpr std::string_view LOCALIZATION_READY = "localozationReady";  // the LocalizationProxy
    static constexpr std::string_view LANGUAGE_CHANGED = "languageChanged";      // the LocalizationProxy
};

/// Every text that the player reads, by key, in the language that he chose. The texts of a language are
/// loaded when it is first wanted; "languageChanged" tells that they are in force.
class LocalizationProxy final : public platform::Proxy {
public:
    void onRegister() override;

    /// Empty when there is no such text.
    const std::string& getText(std::string_view key) const;
    /// The keys of all texts in use.
    std::vector<std::string> generateKeysList() const;

    /// The chosen language; its texts may still be on their way.
    const std::string& language() const { return language_; }
    /// A language that the game does not have changes nothing.
    void setLanguage(std::string_view code);

private:
    using Texts = std::unordered_map<std::string, std::string>;
    using Packs = std::map<std::string, Texts>;  // by their links

    void requestPacks();
    void useLanguage();
    void onPack(const std::string& language, const std::string& link, const platform::Value& pack);
    const Packs* packsInUse() const;

    std::string language_;
    std::string languageInUse_;
    std::map<std::string, Packs> languages_;
    platform::Value referrer_;
    std::size_t stillLoading_ = 0;
};

}  // namespace tarvex
