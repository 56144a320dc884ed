#include "server/feature.h"

namespace practice {

namespace {

Response agree(const Call& call, std::string answer) {
    if (!call.body.isObject()) return {400, toJson(refusal(Error::postDataRequired))};
    return {200, std::move(answer)};
}

Response privacyRequest(Call& call, const Message&) { return agree(call, "{}"); }
Response validateInstall(Call& call, const Message&) { return agree(call, R"({"status":1})"); }

}  // namespace

/// Says yes to what the attribution service would be asked, and keeps nothing of it.
Feature tracking() {
    return {.name = "tracking",
            .addresses = {{"gdpr/opengdpr_requests", privacyRequest}, {"logs/install", validateInstall}}};
}

}  // namespace practice
