/*
 * Reports purchases, levels and the install to outside services, and asks for the data kept of the
 * player. AttributionManager wraps the device's attribution service, and its event reports do
 * nothing where that is absent. The privacy request and the install report go over HTTP through
 * post(), and each sets and saves a flag in OfflineProxy once it has succeeded, which stops
 * further tries. AttributionValidationCommand stays bound after a failed try, so the next
 * notification repeats it.
 */
#include "game/analytics/attribution.h"

#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/services/device_services_manager.h"
#include "game/services/outside.h"
#include "platform/app/codec.h"
#include "platform/app/device.h"
#include "platform/app/url_loader.h"
#include "platform/core/clock.h"
#include "platform/core/date.h"
#include "platform/services/attribution.h"
#include "platform/services/services.h"
#include "tarvex/utils/log.h"
#include "tarvex/utils/string_utility.h"

namespace game {

using platform::Clock;
using platform::toJson;
using platform::UrlAnswer;
using platform::Value;
using tarvex::log;

namespace {

// May be null, so each caller tests it before use.
platform::Attribution* service() { return platform::Services::instance().attribution.get(); }

/// An answer that refuses counts as a failure.
void post(platform::UrlRequest request, const platform::Callback<UrlAnswer&>& onEnd) {
    request.timeLimit = 10;
    const auto loader = platform::make<platform::UrlLoader>();
    // Without this, an answer with an error status could pass for a success, and onPrivacyAnswer
    // would mark the request as sent. The listener is added before load, so that it cannot miss
    // the answer.
    loader->failOnStatus = true;
    loader->complete.add(onEnd);
    loader->load(std::move(request));
}

Value privacyRequest(const std::string& id, const std::string& device) {
    const Value identity = Value::object({{"identity_type", "android_advertising_id"},
                                          {"identity_value", device},
                                          {"identity_format", "raw"}});
    return Value::object({{"subject_request_id", id},
                          {"subject_request_type", "access"},
                          {"submitted_time", platform::utcTimeText(Clock::epochMs(), "%Y-%m-%dT%H:%M:%SZ")},
                          {"property_id", Outside::setting("storeAppId")},
                          {"subject_identities", Value::list({identity})}});
}

void onPrivacyAnswer(const UrlAnswer& answer) {
    // The flag stays unset after a failure, so a later sendPrivacyRequest tries again, under a new
    // id.
    if (!answer) return log::warning("The privacy request was not taken; status ", answer.status);
    log::warning("The privacy request was taken: ", platform::textOf(answer.bytes));
    OfflineProxy::get().privacyRequestSent = true;
    OfflineProxy::get().save();
}

Value installReport(const platform::DeviceDetails& device, std::int64_t firstLogin) {
    // An unknown id is reported as null and not as an empty text. The opening time is that of the
    // first login, however late the report goes out.
    const std::string id = AttributionManager::attributionUID();
    return Value::object(
        {{"lang", platform::Device::language()},
         {"timeOpenGame", platform::localTimeText(firstLogin, "%a %b %-d %H:%M:%S GMT%z %Y")},
         {"idfa", id.empty() ? Value(nullptr) : Value(id)},
         {"appVersion", Outside::setting("buildVersion_android")},
         {"os", device.deviceOS},
         {"device", device.deviceManufacturer},
         {"deviceCategory", device.deviceModel}});
}

}  // namespace

void AttributionManager::init() {
    if (!service()) return;
    service()->setDebug(true);
    service()->start(Outside::setting("attributionKey"));
}

std::string AttributionManager::attributionUID() {
    const std::string id = service() ? service()->deviceUid() : "";
    // Both a missing service and the answer "-1" end up as an empty text, so callers have a single
    // case to test.
    return id == "-1" ? "" : id;
}

void AttributionManager::trackEvent(std::string_view name, std::string_view value) {
    // Purchases and levels are reported through here too, so this one test covers them as well.
    if (service()) service()->event(name, value);
}

void AttributionManager::trackInAppPurchase(const Value& data) {
    trackEvent("af_purchase", toJson(Value::object({{"af_content_id", data["itemId"]},
                                                    {"af_revenue", data["price"]},
                                                    {"af_currency", "USD"},
                                                    {"af_content_type", "InAppPurchase"},
                                                    {"af_order_id", data["orderId"]}})));
}

void AttributionManager::levelAchieved(int value) {
    trackEvent("af_level_achieved", toJson(Value::object({{"af_level", value}, {"af_score", 10000}})));
}

void AttributionManager::sendPrivacyRequest() {
    OfflineProxy& state = OfflineProxy::get();
    if (!state.privacyConsentShowed || state.privacyRequestSent || !ConnectionObserver::isOnline()) return;
    const std::string device = attributionUID();
    const std::string url =
        Outside::url(Outside::PRIVACY_REQUESTS, "?api_token=" + Outside::setting("attributionToken"));
    if (device.empty() || url.empty()) return;

    // Each try gets a new id, saved before the request leaves, so that the id stays known even if
    // the game is closed before the answer comes.
    state.privacyRequestId = tarvex::GloballyUniqueIdentifier::create();
    state.save();
    platform::UrlRequest request{.url = url,
                                 .body = toJson(privacyRequest(state.privacyRequestId, device)),
                                 .contentType = "application/json",
                                 .headers = {"Accept: application/json"}};
    if (const std::string host = Outside::setting("gameWebHost"); !host.empty())
        request.headers.push_back("Host: " + host);
    post(std::move(request), {&state, [](UrlAnswer& answer) { onPrivacyAnswer(answer); }});
}

// ---- The install ----

void AttributionValidationCommand::execute(const platform::Notification&) {
    const OfflineProxy& state = OfflineProxy::get();
    const auto device = DeviceServicesManager::getDeviceDetails();
    // A confirmed install needs no further report, and without the device's details none can be
    // made. In both cases the command stops listening.
    if (state.attributionValidated || !device) return retire();

    // The digest is taken from the current time in milliseconds, so the address changes from one
    // try to the next.
    const std::string digest = platform::md5(platform::bytesOf(std::to_string(Clock::epochMs())));
    const std::string url = Outside::url(Outside::INSTALL_VALIDATION, "?p=zq&s=" + digest);
    // These conditions can change while the game runs, so the command only completes and stays
    // bound for the next notification.
    if (state.firstAuthTimeStamp == 0 || !ConnectionObserver::isOnline() || url.empty()) return complete();

    const std::string body = toJson(installReport(*device, state.firstAuthTimeStamp));
    log::infoch(tarvex::LogChannel::HTTP, url, " ", body);
    post({.url = url, .body = body, .contentType = "application/x-www-form-urlencoded"},
         {this,
          [this](UrlAnswer& answer) { answer ? onAnswer(platform::textOf(answer.bytes)) : complete(); }});
}

void AttributionValidationCommand::onAnswer(std::string_view text) {
    log::infoch(tarvex::LogChannel::HTTP, text);
    // Only the status 1 confirms the install; with another one the flag stays unset and the report
    // is sent again next time.
    if (platform::parseJson(text).integer("status") != 1) return complete();
    OfflineProxy::get().attributionValidated = true;
    OfflineProxy::get().save();
    retire();
}

void AttributionValidationCommand::retire() {
    // Unbinds the command so that later notifications no longer run it, while complete() still has
    // to end the present run.
    control().del<AttributionValidationCommand>();
    complete();
}

}  // namespace game
