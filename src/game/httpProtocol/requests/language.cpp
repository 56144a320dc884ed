/*
 * Sends the key and the chosen language and takes nothing from the answer; the offline rule keeps
 * the language in the local state, where data without one leaves the old.
 */
#include "game/httpProtocol/requests/language.h"

#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/translation.h"

namespace game {

using platform::Value;

Value RequestSendLanguage::packing(const Value& data) const { return pick(data, {AUTH_KEY, LANG}); }

Value RequestSendLanguage::response(const Value&) { return Value::object(); }

Value RequestSendLanguageOffline::answer(const Value& data, OfflineProxy& state) {
    state.lang = data.text(RequestSendLanguage::LANG, state.lang);
    return Value::object();
}

}  // namespace game
