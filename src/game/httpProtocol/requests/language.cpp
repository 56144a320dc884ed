#include "game/httpProtocol/requests/language.h"

#include "game/httpProtocol/offline_proxy.h"

namespace game {

using platform::Value;

Value RequestSendLanguage::packing(const Value& data) const {
    return Value::object({{std::string(AUTH_KEY), data[AUTH_KEY]}, {std::string(LANG), data[LANG]}});
}

Value RequestSendLanguage::response(const Value&) { return Value::object(); }

Value RequestSendLanguageOffline::answer(const Value& data, OfflineProxy& state) {
    state.lang = data.text(RequestSendLanguage::LANG, state.lang);
    return Value::object();
}

}  // namespace game
