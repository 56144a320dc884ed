/*
 * Declares the request that reports a chosen language, and the rule that keeps it on the device.
 */
#pragma once

#include "game/httpProtocol/request.h"

namespace game {

/// The player has chosen a language. Its data: {"key", "lang"}.
struct RequestSendLanguage final : HTTPRequestBase {
    static constexpr std::string_view NAME = "setlang";
    // `LANG` is also what the offline rule reads by, so both sides change together.
    static constexpr std::string_view AUTH_KEY = "key", LANG = "lang";
    RequestSendLanguage() : HTTPRequestBase(NAME) {}

    platform::Value packing(const platform::Value& data) const override;
    // Returns an empty object for any answer.
    platform::Value response(const platform::Value& answer) override;
};

class RequestSendLanguageOffline final : public OfflineRequestBase {
public:
    RequestSendLanguageOffline() : OfflineRequestBase(Trace::saveOnly) {}

private:
    platform::Value answer(const platform::Value& data, OfflineProxy& state) override;
};

}  // namespace game
