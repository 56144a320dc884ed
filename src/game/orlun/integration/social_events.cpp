/*
 * Builds the records that the game exchanges with the hosting page and writes diagnostics into
 * that page. The two Facebook types check their input while they are constructed and throw when it
 * does not fit. An answer is flattened into a plain record whose fields depend on its type, and
 * the loggers hand small JavaScript functions to the page service.
 */
#include "game/orlun/integration/social_events.h"

#include "platform/services/hosting_page.h"
#include "platform/services/services.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::ThrowError;
using platform::Value;

FBStoriesData::FBStoriesData(std::string action, std::string object, Value basicProperties,
                             const Value& customProperties)
    : actionType(std::move(action)), objectType(std::move(object)), properties(std::move(basicProperties)) {
    if (actionType.empty()) throw ThrowError("Action Type undefined");
    if (objectType.empty()) throw ThrowError("Object Type undefined");
    // Set after the basic properties are taken over, so the object type wins over a "type" they
    // brought along.
    properties.set("type", objectType);
    if (customProperties.isSet()) properties.set("data", customProperties);
}

FBPermissions::FBPermissions(Value permissionsMask) : mask_(std::move(permissionsMask)) {
    if (mask_.items().size() < COUNT) throw ThrowError("permissions mask corrupted");
}

Value SocialEvent::data() const {
    Value record = Value::object({{"type", type}, {"requestId", requestId}, {"additional", additional}});
    if (type == SocialReplies::INVITATION || type == SocialReplies::NOTIFICATION) {
        record.set("result", result);
        record.set("reason", reason);
        record.set("recipients", idList(ids));
    } else if (type == SocialReplies::GROUPS) {
        record.set("groupsList", idList(ids));
    } else if (type == SocialReplies::LIKE_LIST) {
        record.set("likeList", idList(ids));
    } else if (type.ends_with(SocialReplies::FRIENDS)) {
        // The suffix test covers three types: the plain friends list,
        // "INVITED_FRIENDS_REQUEST_RESPONSE" and "INVITABLE_FRIENDS_REQUEST_RESPONSE".
        record.set("friendsIds", idList(ids));
    }
    return record;
}

void ExternalLogger::logToConsole(const Value& data) {
    if (const auto page = platform::Services::instance().page) {
        page->call("function(data) { console.log(data); }", {data});
    } else {
        tarvex::log::info(platform::toJson(data));
    }
}

void ExternalLogger::logToDiv(std::string_view id, std::string_view data, bool wipe) {
    const auto page = platform::Services::instance().page;
    // An empty text returns here even with `wipe` set, so it does not clear the div.
    if (!page || data.empty()) return;
    page->call(
        "function(id, text, wipe) { var div = document.getElementById(id);"
        " if (div) div.textContent = (wipe ? '' : div.textContent) + text; }",
        {id, data, wipe});
}

}  // namespace game
