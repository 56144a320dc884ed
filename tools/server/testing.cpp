/*
 * Lets a test spoil the server's answers and see what was sent to it. Commands queue faults under
 * a request's name, cut the server off or set its clock. While the server is not down, pass notes
 * a message, takes the next fault waiting for its name and gives that fault's spoiler the real
 * answer as a function still to be called. Held-up answers are kept until a message named "auth"
 * has been answered.
 */
#include "server/testing.h"

#include <algorithm>

namespace practice {

using platform::Value;

namespace {

using Answer = const std::function<Response()>&;
using Delivery = Response::Delivery;

Response delayed(const Value& seconds, Answer answer) {
    Response response = answer();
    response.delaySeconds = std::clamp(seconds.asNumber(), 0.0, 60.0);
    return response;
}

struct Spoiler {
    std::string_view kind;
    // Gets the answer uncalled, so the spoiler decides whether the request takes effect:
    // dropBefore leaves it alone, dropAfter calls it and drops the result.
    Response (*respond)(const Value& with, Answer answer);
};

// clang-format off
constexpr Spoiler spoilers[] = {
    {"delay", delayed},
    {"silence", [](const Value&, Answer) { return Response{.delivery = Delivery::never}; }},
    {"dropBefore", [](const Value&, Answer) { return Response{.delivery = Delivery::dropped}; }},
    {"dropAfter", [](const Value&, Answer answer) { return answer(), Response{.delivery = Delivery::dropped}; }},
    {"holdUp", [](const Value&, Answer) { return Response{.delivery = Delivery::dropped}; }},
    {"errorPage", [](const Value&, Answer) { return Response{500, "<h1>Internal Server Error</h1>", "text/html"}; }},
    {"garbage", [](const Value&, Answer) { return Response{200, "\x01\xff{\"sta\xc3"}; }},
    {"empty", [](const Value&, Answer) { return Response{}; }},
    {"error", [](const Value& code, Answer) { return Response{200, toJson(Value::object({{"error", code}}))}; }},
    {"answer", [](const Value& given, Answer) { return Response{200, toJson(given)}; }},
};
// clang-format on

const Spoiler* spoilerOf(std::string_view kind) {
    const auto* found = std::ranges::find(spoilers, kind, &Spoiler::kind);
    return found == std::end(spoilers) ? nullptr : found;
}

/// Of a file only its name.
Value bodyOf(const Message& message) {
    Value body = platform::parseJson(message.body);
    for (const auto& field : message.form)
        body.set(field.name, field.fileName.empty() ? field.value : field.fileName);
    return body.isAbsent() ? Value(message.body) : body;
}

}  // namespace

Response Testing::control(std::string_view command, const Value& body) {
    if (command == "received") return {200, toJson(received_)};
    // An unknown kind falls through to the 400 below; pass relies on this when it uses spoilerOf
    // without a check for null.
    if (command == "fault" && spoilerOf(body.text("fault"))) {
        faults_[body.text("request")].push_back({body.text("fault"), body["with"], body.integer("times", 1)});
    } else if (command == "down") {
        down_ = body.flag("down");
    } else if (command == "clock") {
        now_ = static_cast<std::int64_t>(std::clamp(body.number("now"), 0.0, 1e11));
    } else {
        return {400, "{}"};
    }
    return {200, "{}"};
}

Response Testing::pass(const std::string& name, const Message& message, Answer answer) {
    if (down_) return {.delivery = Delivery::dropped};
    received_.push(Value::object({{"name", name}, {"target", message.target}, {"body", bodyOf(message)}}));
    const std::optional<Fault> fault = takeFault(name);
    Response response = fault ? spoilerOf(fault->kind)->respond(fault->with, answer) : answer();
    if (name == "auth") {
        // The list is emptied before it is run, and what the late answers return goes nowhere.
        for (const auto& late : std::exchange(heldUp_, {})) late();
    }
    // Stands after the loop above, so that a held-up login waits for the next one instead of being
    // run by itself.
    if (fault && fault->kind == "holdUp") heldUp_.push_back(answer);
    return response;
}

std::optional<Testing::Fault> Testing::takeFault(const std::string& name) {
    const auto waiting = faults_.find(name);
    if (waiting == faults_.end() || waiting->second.empty()) return std::nullopt;
    const Fault fault = waiting->second.front();
    // Counts down in the queue, not in the copy: with times 2 the first call leaves 1 and the
    // second removes the fault.
    if (--waiting->second.front().times <= 0) waiting->second.pop_front();
    return fault;
}

}  // namespace practice
