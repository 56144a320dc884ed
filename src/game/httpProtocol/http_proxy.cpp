/*
 * Sends each request to the server or to the local handler, and lets one server request run at a
 * time. The router passes a request on as HTTP_REQUEST or OFFLINE_REQUEST. A server request
 * becomes a command that waits in the proxy's queue, posts, and falls back on its adapter's
 * alternative answer when the tries are used up. Whoever was started from the queue must call
 * `requestComplete` once when it is done, since that call starts the next one. A wait between two
 * tries keeps the road taken.
 */
#include "game/httpProtocol/http_proxy.h"

#include "game/callers.h"
#include "game/httpProtocol/connection.h"
#include "game/httpProtocol/request.h"
#include "game/httpProtocol/requests/auth.h"
#include "game/screens.h"
#include "game/services/outside.h"
#include "platform/app/timers.h"
#include "platform/app/url_loader.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Notification;
using platform::Ref;
using platform::Value;
using tarvex::log;

namespace {

constexpr std::string_view channel = tarvex::LogChannel::HTTP;
constexpr double secondsForATry = 10;
constexpr double retryAfterMs = 3000;
// Counted in bytes: an answer of 49 is parsed in search of an error code, one of 50 goes to the
// adapter unsearched.
constexpr std::size_t errorAnswersAreShorter = 50;

/// One request on the server's road: its turn, two tries, and then what it has to say for itself. The login
/// has one try: the player waits for it, and can log in without the server.
class HTTPRequestCommand final : public platform::Command {
public:
    void execute(const Notification& notification) override {
        request_ = &bodyOf<HTTPRequestVO>(
            notification, "Тело оповещения HTTPRequestCommand должно быть объектом HTTPRequestVO.");
        adapter_ = request_->makeAdapter();
        secondChance_ = !isLogin();
        // Remembered before the wait in the queue, so that `post` can tell a session lost
        // meanwhile from a request that never had one.
        hadKey_ = hasKey();
        log::logch(channel, "\nACTION: ", adapter_->name());
        model().get<HTTPProxy>()->tryRequest({this, &HTTPRequestCommand::post});
    }

    bool survivesReload() const override { return true; }

    void dispose() override {
        if (loader_) loader_->dispose();
        if (request_ && request_->progress) request_->progress->fail("The server has not answered.");
        Command::dispose();
    }

private:
    bool hasKey() const { return dynamic_cast<KeyedRequest*>(adapter_.get()) && hasSessionKey(); }
    bool isLogin() const { return adapter_->name() == RequestAuth::NAME; }
    /// A server that does not know the player when he logs in has no session of his: he plays on without it.
    bool mayLoseSession() const { return hasSessionKey() && !isLogin(); }

    void post() {
        if (hadKey_ && !hasKey()) {  // a reload has begun while it waited, and the login is yet to come
            log::warningch(channel, "The session of this request is over: ", adapter_->name());
            model().get<HTTPProxy>()->requestComplete();
            return complete();
        }
        platform::UrlRequest wire{.url = {}, .timeLimit = secondsForATry};
        // The address is set after the body, so if packing throws it is still empty, and the
        // request takes the same way as one without an address: the alternative answer at once,
        // with no second try.
        platform::guarded(adapter_->name(), [&] {
            wire.body = platform::toJson(adapter_->packing(request_->requestData));
            wire.url = adapter_->path();
        });
        if (wire.url.empty()) {
            log::warningch(channel, "There is no address for the request ", adapter_->name());
            receive(adapter_->alternativeRequest());
            return;
        }
        logTraffic("REQUEST [" + adapter_->name() + "]:\n" + wire.url + "\n" + wire.body);
        loader_ = platform::make<platform::UrlLoader>();
        loader_->complete.add({this, &HTTPRequestCommand::onLoaded});
        loader_->load(std::move(wire));
    }

    void onLoaded(const platform::UrlAnswer& loaded) {
        if (!loaded) return onError(loaded.error);
        const std::string text(loaded.bytes.begin(), loaded.bytes.end());
        logTraffic("HTTP Статус " + std::to_string(loaded.status));
        logTraffic("RESPONSE [" + adapter_->name() + "]:" + text);

        const Value refusal = text.size() < errorAnswersAreShorter ? platform::parseJson(text) : Value();
        if (refusal.has(HTTPRequestBase::ERROR)) {
            if (errorCodeOf(refusal) == ServerErrorCode::USER_NOT_FOUND && mayLoseSession())
                screens::openSessionLost();
            model().get<HTTPProxy>()->logErrorCode(tarvex::toText(refusal[HTTPRequestBase::ERROR]));
        } else if (loaded.status >= 400) {
            // Whatever an error page holds, it is no "yes".
            return onError("The server answered " + std::to_string(loaded.status));
        }
        // A refusal with an error code comes here too, even with a status of 400 or more: the
        // server did answer, so no retry is due, and the adapter decides what the refusal means.
        const Value answer = adapter_->directResponse(text);
        if (answer.isAbsent()) return onError("The answer cannot be used");
        receive(answer);
    }

    void onError(const std::string& reason) {
        log::errorch(channel, reason, "\nrequest: ", adapter_->name());
        // The exchange uses up the second chance as it reads it, so the next failure ends in the
        // alternative answer. With 10 seconds for a try and 3 between them, a request that gets no
        // answer holds the road for about 23 seconds, a login for about 10.
        if (std::exchange(secondChance_, false)) {
            log::logch(channel, "Повторная попытка запроса...");
            platform::Timers::after(retryAfterMs, {this, &HTTPRequestCommand::post});
        } else {
            log::logch(channel, "Запуск автономного запроса...");
            receive(adapter_->alternativeRequest());
        }
    }

    void receive(const Value& answer) {
        // The road is freed first: the next waiting request starts inside this call, before this
        // answer is handed out. A request sent in reply to the answer therefore queues behind it.
        model().get<HTTPProxy>()->requestComplete();
        if (answer.isAbsent()) {
            send(tarvex::BaseNotifications::CHECK_CONNECTION_RESULT, tarvex::ConnectionResult::LOST);
            ConnectionObserver::networkChanged();
        } else {
            request_->finish(answer);
            send(HTTPNotifications::RESPONSE, answer, adapter_->name());
        }
        complete();
    }

    Ref<HTTPRequestVO> request_;
    Ref<HTTPRequestBase> adapter_;
    Ref<platform::UrlLoader> loader_;
    bool secondChance_ = true;
    bool hadKey_ = false;
};

}  // namespace

void RequestRouterCommand::execute(const Notification& notification) {
    const bool allowed = notification.type() == HTTPNotifications::WEB_CONNECT;
    // Being online is not enough: any type other than WEB_CONNECT takes the local road, and so
    // does WEB_CONNECT while offline.
    if (allowed && ConnectionObserver::isOnline()) {
        send(HTTPNotifications::HTTP_REQUEST, notification.body());
    } else if (const auto* request = notification.body<HTTPRequestVO>()) {
        send(HTTPNotifications::OFFLINE_REQUEST,
             platform::make<OfflineRequestVO>(request->adapter, request->requestData, request->progress));
    }
    complete();
}

void HTTPProxy::onRegister() {
    server_ = Outside::url(Outside::HOST);
    control().reg<HTTPRequestCommand>(HTTPNotifications::HTTP_REQUEST);
}

void HTTPProxy::dispose() {
    control().del<HTTPRequestCommand>();
    Proxy::dispose();
}

std::string HTTPProxy::getPath(std::string_view name) const {
    return model().get<tarvex::AppProxy>()->getTypeConfig("requests").text(name);
}

void HTTPProxy::tryRequest(platform::Callback<> start) {
    waiting_.push_back(std::move(start));
    // On a free road `start` runs inside this call, so the caller must have set up all that it
    // needs beforehand.
    if (!inFlight_) requestComplete();
}

void HTTPProxy::requestComplete() {
    // Callbacks that have become empty while they waited are dropped; calling one would start
    // nothing, and nobody would free the road again.
    std::erase_if(waiting_, [](const auto& start) { return !start; });
    // Set before the call below, because `start` may finish at once and come back here. For the
    // same reason the callback leaves the queue before it runs.
    inFlight_ = !waiting_.empty();
    if (!inFlight_) return;
    const platform::Callback<> start = std::move(waiting_.front());
    waiting_.pop_front();
    start();
}

void HTTPProxy::logErrorCode(const std::string& code) const {
    const Value& texts = model().get<tarvex::AppProxy>()->getTypeConfig("serverErrors");
    log::errorch(channel, "Server error code \"", code, "\": ", texts.text(code));
}

}  // namespace game
