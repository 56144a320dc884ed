/*
 * Takes a message from its path to a saved answer. The path picks a feature and one of its
 * requests or addresses; the handler then works on the state through a Call, and the response goes
 * out only once the state is saved. Login and push are special: after their own handler has run,
 * the other features get their turn through onLogin and onPush.
 */
#include "server/server.h"

#include <algorithm>

#include "platform/core/clock.h"
#include "platform/core/errors.h"

namespace practice {

namespace {

/// The game tries again three seconds after its time limit of ten, at the latest.
constexpr std::int64_t retrySeconds = 15;

std::string_view pathOf(std::string_view target) {
    if (target.starts_with('/')) target.remove_prefix(1);
    return target.substr(0, target.find('?'));
}

Response refused(Error code, int status = 200) { return {status, toJson(refusal(code))}; }

// Only the kind of a needed field is checked, so an empty text passes and is left to the handler.
bool fits(const Value& body, const Request& request) {
    return body.isObject() && std::ranges::all_of(request.needs, [&](const Request::Field& field) {
               return body[field.key].kind() == field.kind;
           });
}

}  // namespace

Server::Server(platform::Path folder, bool testing) : state_(std::move(folder), testing) {
    if (testing) testing_.emplace();
}

Response Server::respond(const Message& message) {
    constexpr std::string_view control = "testing/";
    const std::string_view path = pathOf(message.target);
    // Control messages are answered before routing, so they neither pass the size check nor cause
    // a save.
    if (testing_ && path.starts_with(control))
        return testing_->control(path.substr(control.size()), platform::parseJson(message.body));

    const Route route = routeOf(path);
    if (!testing_) return answerAndSave(route, message);
    return testing_->pass(route.name, message,
                          [this, route, message] { return answerAndSave(route, message); });
}

Server::Route Server::routeOf(std::string_view path) {
    const Value& paths = state_.content("settings/requests.json");
    // The route keeps pointers into this list, so it must outlive the request.
    for (const Feature& feature : features()) {
        for (const Request& request : feature.requests) {
            // The settings file may rename a path; the request's own is the fallback. An empty
            // path is ruled out first, or it would match a request whose path is empty.
            if (!path.empty() && path == paths.text(request.name, request.path))
                return {std::string(request.name), &feature, &request};
        }
        for (const Address& address : feature.addresses) {
            // An address ending in a slash covers whatever lies below it; others must match whole.
            if (address.path.ends_with('/') ? path.starts_with(address.path) : path == address.path)
                return {std::string(path), &feature, nullptr, &address};
        }
    }
    return {std::string(path)};
}

Response Server::answerAndSave(const Route& route, const Message& message) {
    if (!route.feature) return {404, "There is nothing here.", "text/plain"};
    if (message.body.size() > largestBody) return refused(Error::postDataRequired, 413);

    Response response;
    const bool answered = platform::guarded(route.feature->name, [&] {
        if (route.request) {
            response = answerRequest(route, message);
        } else {
            const Value body = platform::parseJson(message.body);
            Call call(state_, route.feature->name, body, now(), false);
            response = route.address->answer(call, message);
        }
    });
    // If the handler or the save fails, the response is dropped along with the changes, so the
    // game is not told of something the memory does not hold.
    if (answered && state_.save()) return response;
    state_.forgetChanges();
    return {500, "The practice server could not take this.", "text/plain"};
}

Response Server::answerRequest(const Route& route, const Message& message) {
    const Value body = platform::parseJson(message.body);
    if (!fits(body, *route.request)) return refused(Error::postDataRequired, 400);
    // A body without a key passes, as a login may not have one yet.
    if (body["key"].isSet() && body.text("key") != state_.memory.key) return refused(Error::userNotFound);

    // Must be worked out before last_ is overwritten. The same body sent at 100 and 112 is a
    // retry, at 100 and 116 it is not.
    const bool isRetry = last_.name == route.name && last_.body == message.body && now() >= last_.time &&
                         now() - last_.time <= retrySeconds;
    last_ = {route.name, message.body, now()};

    Call call(state_, route.feature->name, body, now(), isRetry);
    Value answer = route.request->answer(call);
    // These names must match the requests of the session feature, or the other features miss the
    // login or push.
    if (route.name == "auth") addToLogin(body, answer);
    if (route.name == "mergeProgress" && answer.flag("status")) takePush(body);
    return {200, toJson(answer)};
}

void Server::addToLogin(const Value& body, Value& answer) {
    for (const Feature& feature : features()) {
        Call call(state_, feature.name, body, now(), false);
        if (feature.onLogin) feature.onLogin(call, answer);
    }
    Memory& memory = state_.memory;
    // Set after the features' own values, so what is owed wins over the state from the last push.
    // It stays owed until a push is accepted.
    for (const auto& [key, value] : memory.owed.fields()) answer.set(key, value);
    memory.told = memory.owed;
    memory.hasLoggedIn = true;
}

void Server::takePush(const Value& body) {
    Memory& memory = state_.memory;
    for (const auto& [key, value] : memory.told.fields()) memory.owed.erase(key);
    memory.told = Value::object();
    for (const Feature& feature : features()) {
        Call call(state_, feature.name, body, now(), false);
        if (feature.onPush) feature.onPush(call);
    }
    // Replaced last: while the hooks run, the memory still holds the previous push.
    memory.snapshot = body;
}

std::int64_t Server::now() const {
    return testing_ && testing_->now() ? *testing_->now() : platform::Clock::epochMs() / 1000;
}

}  // namespace practice
