#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/httpProtocol/server_errors.h"
#include "platform/core/value.h"
#include "tarvex/framework/common/progress.h"

// A request is a class that packs the question and translates the answer. The game's server answers it, or
// its local rule; the translation cannot tell which. docs/requests.md shows how to add one.

namespace game {

class OfflineProxy;

struct HTTPNotifications {
    static constexpr std::string_view REQUEST = "Request";                 // HTTPRequestVO
    static constexpr std::string_view HTTP_REQUEST = "httpRequest";        // HTTPRequestVO
    static constexpr std::string_view OFFLINE_REQUEST = "offlineRequest";  // OfflineRequestVO
    static constexpr std::string_view RESPONSE = "httpResponse";  // the translation; the type is the name
    /// The type of a "Request" that may go to the server.
    static constexpr std::string_view WEB_CONNECT = "ignoreFbConnect";
};

/// One instance serves one request. Its class has a `NAME`, which picks the server's path and the local rule.
class HTTPRequestBase : public platform::Object {
public:
    static constexpr std::string_view ERROR = "error";
    /// Of the session, in the body.
    static constexpr const char* KEY = "key";

    const std::string& name() const { return name_; }
    /// What the sender gave.
    const platform::Value& requestData() const { return requestData_; }

    /// The body on the wire; {"request": data} unless the request has fields of its own.
    virtual platform::Value packing(const platform::Value& data) const;
    /// Where it is posted; empty when the settings know no path for it.
    virtual std::string path() const;
    /// Translates an answer (an object or a list, perhaps an error) into the client state, or a refusal into
    /// a text, such as those of `ServerErrorType`. An absent value says that the answer cannot be used: the
    /// server is then asked once more, as if the line had failed. Unchanged by default.
    virtual platform::Value response(const platform::Value& answer) { return answer; }
    /// What the sender gets when the server stays silent; absent: the request is lost.
    virtual platform::Value alternativeRequest() { return {}; }

    /// Translates the text of an answer; absent when it is none.
    platform::Value directResponse(std::string_view text);

protected:
    explicit HTTPRequestBase(std::string_view name) : name_(name) {}

private:
    friend struct HTTPRequestVO;
    std::string name_;
    platform::Value requestData_;
};

/// "empty" while the server has given none: from a start or a reload until the login. Both bodies lie with
/// the player, who keeps the key (dataBase/player).
std::string sessionKey();
bool hasSessionKey();

/// The usual request: its body is the session's "key", and these fields of what the sender gave.
class KeyedRequest : public HTTPRequestBase {
public:
    platform::Value packing(const platform::Value& data) const override;

protected:
    explicit KeyedRequest(std::string_view name, std::initializer_list<std::string_view> fields = {})
        : HTTPRequestBase(name), fields_(fields) {}

private:
    std::vector<std::string_view> fields_;
};

/// A local rule: changes the player's state as the server would, and answers as the server would. The support
/// record, the saving and the log are done here.
class OfflineRequestBase : public platform::Object {
public:
    /// Runs the rule. Handle and callback get the untranslated answer, which is also returned.
    platform::Value loadData(const platform::Value& data,
                             const platform::Ref<tarvex::Progress>& progress = {},
                             const platform::Callback<const platform::Value&>& onLoadComplete = {});

protected:
    /// What a rule leaves behind besides its changes.
    enum class Trace {
        request,   // the state is saved, and the support log gets the request
        answer,    // the same with the answer
        saveOnly,  // no support record
        nothing    // it only reads
    };
    explicit OfflineRequestBase(Trace trace = Trace::request) : trace_(trace) {}

    virtual platform::Value answer(const platform::Value& data, OfflineProxy& state) = 0;

private:
    Trace trace_;
};

/// The body of "Request". The handle ends with the translated answer, or fails when there will be none.
struct HTTPRequestVO : platform::Object {
    explicit HTTPRequestVO(const platform::Class& request, platform::Value data = nullptr,
                           platform::Ref<tarvex::Progress> handle = {})
        : adapter(request), requestData(std::move(data)), progress(std::move(handle)) {}

    const platform::Class& adapter;
    const platform::Value requestData;
    const platform::Ref<tarvex::Progress> progress;

    platform::Ref<HTTPRequestBase> makeAdapter() const;
    void finish(const platform::Value& answer) const;
};

struct OfflineRequestVO final : HTTPRequestVO {
    using HTTPRequestVO::HTTPRequestVO;
};

/// All that a sender can say; he names what he needs: `{.data = alias, .onAnswer = {this, &Shop::onBought}}`.
/// A local answer comes before the sending returns.
struct Question {
    platform::Value data = nullptr;
    /// May go to the game's server. Offline, and without this, the local rule answers.
    bool server = false;
    /// Ends with the translated answer, after `onAnswer`; fails when none comes.
    platform::Ref<tarvex::Progress> progress{};
    platform::Callback<const platform::Value&> onAnswer{};
    /// No answer will come: the request was lost, or only a server knows it.
    platform::Callback<> onFailure{};
};

/// Sends a request whose answer is only for the sender. One whose answer is for the proxies is `ask`ed
/// (game/dataBase/ask.h).
void sendRequest(const platform::Class& request, Question question);
template <class Request>
void sendRequest(Question question = {}) {
    sendRequest(platform::classOf<Request>(), std::move(question));
}

/// The values of these fields stand in no log.
constexpr std::string_view SECRET_FIELDS[]{"key", "token"};

/// Writes a line on the channel "http", with the time, and with the secret fields masked.
void logTraffic(std::string line);

}  // namespace game
