/*
 * Carries a question from its sender to whoever answers it, and brings the translated answer back.
 * sendRequest puts the question into a Listening object and posts an HTTPRequestVO with that
 * object's handle; makeAdapter then builds the request instance that packs the body and translates
 * the reply. An answer by a local rule runs through loadData instead, which also saves the state
 * and writes the records. Throughout, an absent Value means that there is no usable answer, so it
 * must not stand for an empty one.
 */
#include "game/httpProtocol/request.h"

#include <charconv>

#include "game/callers.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/http_proxy.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/support_record.h"
#include "game/proxies.h"
#include "platform/core/clock.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::make;
using platform::Ref;
using platform::Value;
using tarvex::log;
using tarvex::Progress;

namespace {

/// Tells a sender how his question has ended. The request's handle holds it.
class Listening final : public platform::Object {
public:
    explicit Listening(Question question) : question_(std::move(question)) {}

    // Two handles are needed: the inner one, which travels with the request, stores the answer
    // when it succeeds, and the outer one runs onEnd after success and failure alike.
    Ref<Progress> handle() {
        // A handle that fails tells nobody but its parent.
        const auto ended = Progress::get({this, &Listening::onEnd}, Ref(this));
        return ended->concat(Progress::get({this, &Listening::onAnswer}, {}, "request"));
    }

private:
    void onAnswer(const tarvex::Result& result) { answer_ = result.data().value(); }

    // An answer_ that is still absent here means that onAnswer never stored one, which counts as
    // failure. The sender's callback runs before his progress ends, so whoever waits for the
    // progress finds the callback's work done.
    void onEnd() {
        const Ref<Progress>& progress = question_.progress;
        if (answer_.isAbsent()) {
            platform::guarded("failure", question_.onFailure);
            if (progress) progress->fail("Its request got no answer.");
        } else {
            platform::guarded("answer", [&] { question_.onAnswer(answer_); });
            endHandle(progress, answer_);
        }
    }

    Question question_;
    Value answer_;
};

/// Works on the text, since what is logged need not be well-formed.
void maskField(std::string& line, std::string_view name) {
    constexpr const char* blanks = " \t\r\n";
    for (std::size_t at = line.find(name); at != std::string::npos; at = line.find(name, at + 1)) {
        const std::size_t colon = line.find_first_not_of(blanks, at + name.size());
        // Without a colon behind it the name is a value, not a field, and stays.
        if (colon == std::string::npos || line[colon] != ':') continue;
        const std::size_t start = line.find_first_not_of(blanks, colon + 1);
        if (start == std::string::npos) return;
        // An unquoted value ends at the next comma or brace. If there is neither, end is npos and
        // the replacement reaches to the end of the line.
        std::size_t end = line.find_first_of(",}", start);
        if (line[start] == '"') {
            // A backslash skips two characters, so an escaped quote does not end the value:
            // "key":"a\"b" becomes "key":"***". In a line cut off inside the value, end may pass
            // the size; replace then stops at the last character.
            for (end = start + 1; end < line.size() && line[end] != '"';) end += line[end] == '\\' ? 2 : 1;
            ++end;
        }
        line.replace(start, end - start, "\"***\"");
    }
}

}  // namespace

Value HTTPRequestBase::packing(const Value& data) const {
    return Value::object({{"request", data.isSet() ? data : Value(nullptr)}});
}

std::string HTTPRequestBase::path() const {
    const auto& http = proxy<HTTPProxy>();
    const std::string below = http.getPath(name_);
    // An unknown path stays empty; with the server put before it, it would look like a valid
    // address.
    return below.empty() ? below : http.server() + below;
}

Value HTTPRequestBase::directResponse(std::string_view text) {
    const Value answer = platform::parseJson(text);
    Value translated;
    // Anything but an object or a list never reaches response(), and translated stays absent.
    if (answer.isObject() || answer.isList())
        platform::guarded(name_, [&] { translated = response(answer); });
    return translated;
}

Value KeyedRequest::packing(const Value& data) const {
    Value body = Value::object({{KEY, sessionKey()}});
    for (const std::string_view field : fields_) {
        // A field that the sender did not give is left out of the body, not sent as null.
        if (data.has(field)) body.set(field, data[field]);
    }
    return body;
}

Value OfflineRequestBase::loadData(const Value& data, const Ref<Progress>& progress,
                                   const platform::Callback<const Value&>& onLoadComplete) {
    OfflineProxy& state = OfflineProxy::get();
    Value result = answer(data, state);
    if (result.isAbsent()) result = Value::object();
    // Saved before the handle and the callback run, so what they set off starts from a stored
    // state.
    if (trace_ != Trace::nothing) state.save();
    if (trace_ == Trace::request || trace_ == Trace::answer) {
        state.catchUp(platform::Clock::epochMs());  // the record tells what he has now
        state.send(
            GameNotifications::SAVE_ITEMS_INFO_IN_LOG,
            make<SupportObjectLog>(exactClass().name, trace_ == Trace::request ? data : result, &state));
    }
    logTraffic("OFFLINE RESPONSE =" + platform::toJson(result));
    endHandle(progress, result);
    onLoadComplete(result);
    return result;
}

Ref<HTTPRequestBase> HTTPRequestVO::makeAdapter() const {
    auto made = adapter.create ? platform::refCast<HTTPRequestBase>(adapter.create()) : nullptr;
    // Thrown for a class that cannot be created as well as for one that is no HTTPRequestBase.
    if (!made) throw platform::ThrowError(std::string(adapter.name) + " is not a request.");
    made->requestData_ = requestData;
    return made;
}

void HTTPRequestVO::finish(const Value& answer) const { endHandle(progress, answer); }

void sendRequest(const platform::Class& request, Question question) {
    const std::string_view road = question.server ? HTTPNotifications::WEB_CONNECT : std::string_view();
    // Taken out before the question moves into Listening, which has no use for the data.
    Value data = std::move(question.data);
    const auto handle = make<Listening>(std::move(question))->handle();
    send(HTTPNotifications::REQUEST, make<HTTPRequestVO>(request, std::move(data), handle), road);
}

void logTraffic(std::string line) {
    // The quotes belong to the search, so that "key" does not match inside a longer name.
    for (const std::string_view secret : SECRET_FIELDS) maskField(line, '"' + std::string(secret) + '"');
    const bool former = std::exchange(log::showTime, true);
    log::logch(tarvex::LogChannel::HTTP, line);
    log::showTime = former;
}

ServerErrorCode errorCodeOf(const Value& answer) {
    const Value& error = answer[HTTPRequestBase::ERROR];
    int code = error.asInt();
    const std::string& text = error.asText();
    // from_chars leaves code as it was when the text does not begin with a number. So the error
    // "12" gives 12, and one without digits keeps what asInt returned.
    std::from_chars(text.data(), text.data() + text.size(), code);
    return static_cast<ServerErrorCode>(code);
}

Value errorAnswer(ServerErrorCode code) { return Value::object({{"error", static_cast<int>(code)}}); }

}  // namespace game
