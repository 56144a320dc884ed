/*
 * Finds out whether one address answers, reading it again after a countdown until the attempts run
 * out. The probe, its answer and the countdown hand over to one another through the loader and a
 * one-second timer. A good answer or the last failure leads to finish, which tells the Progress
 * and sends the result to all listeners.
 */
#include "tarvex/framework/data/loading/connection_check.h"

#include "platform/core/errors.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/active_processing_proxy.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/utils/log.h"

namespace tarvex {

namespace {
constexpr std::string_view channel = "ping";

// Zero and negative settings count as missing, so a pause is never shorter than one second.
int orDefault(int number, int otherwise) { return number > 0 ? number : otherwise; }
}  // namespace

void CheckConnectionCommand::execute(const platform::Notification& notification) {
    progress_ = notification.body<Progress>();
    if (!progress_) throw platform::ThrowError("A connection check needs a Progress.");
    // When merged, this command ends without a probe of its own.
    if (model().get<ActiveProcessingProxy>()->mergeProcessing(progress_, "CheckingConnection")) {
        complete();
        return;
    }
    const platform::Value& ping = model().get<AppProxy>()->getValue("ping");
    attempts_ = orDefault(ping.integer("attempts"), 5);
    pause_ = orDefault(ping.integer("timeout"), 1);
    service_ = ping.text("service");
    if (service_.empty()) service_ = defaultService;
    probe();
}

void CheckConnectionCommand::probe() {
    loader_ = platform::make<platform::UrlLoader>();
    loader_->complete.add({this, &CheckConnectionCommand::onAnswer});
    platform::UrlRequest request;
    request.url = service_;
    loader_->load(std::move(request));
}

void CheckConnectionCommand::onAnswer(platform::UrlAnswer& answer) {
    if (answer) {
        log::warningch(channel, "CONNECTION EXISTS");
        finish(ConnectionResult::EXISTS);
    } else if (attempts_ > 0) {
        // The first read is not counted: with 5 attempts there are at most 6 reads, the first and
        // five repeats.
        log::warningch(channel, StringUtility::format("CONNECTION LOST. Left {0} attempts", attempts_--));
        secondsLeft_ = pause_;
        countDown();
    } else {
        log::warningch(channel, "CONNECTION LOST FINALLY.");
        finish(ConnectionResult::LOST);
    }
}

void CheckConnectionCommand::countDown() {
    // With a pause of 1, the first call logs 1 and sets the timer, and the second probes. A new
    // probe thus comes from the timer, not from inside the old loader's callback.
    if (secondsLeft_ == 0) {
        probe();
        return;
    }
    log::warningch(channel,
                   StringUtility::format("attempt to load \"{0}\" in {1}", service_, secondsLeft_--));
    timer_ = platform::Timers::after(1000, {this, &CheckConnectionCommand::countDown});
}

void CheckConnectionCommand::finish(std::string_view result) {
    if (!progress_->inPool()) progress_->finishProcess(result);
    send(BaseNotifications::CHECK_CONNECTION_RESULT, result);
    complete();
}

void CheckConnectionCommand::dispose() {
    // The timer and the loader both hold callbacks into this command, so they are stopped before
    // it goes.
    platform::Timers::cancel(timer_);
    if (loader_) loader_->close();
    Command::dispose();
}

}  // namespace tarvex
