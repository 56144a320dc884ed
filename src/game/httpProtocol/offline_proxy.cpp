/*
 * Keeps the player's state on the device and answers requests from it in place of a server. A
 * notification starts a command that has the request's rule run by OfflineProxy::request() and
 * passes the answer back through the request's adapter. Two more commands load the state from the
 * local file and write it when the app is deactivated. Changes in between are gathered by save()
 * and written by saveNow(), which puts the state and the unconfirmed results of ProgressBuffer
 * into one file.
 */
#include "game/httpProtocol/offline_proxy.h"

#include <algorithm>

#include "game/callers.h"
#include "game/httpProtocol/request.h"
#include "game/httpProtocol/requests/auth.h"
#include "game/httpProtocol/requests_classes.h"
#include "game/httpProtocol/saved_state.h"
#include "game/proxies.h"
#include "game/services/device_services_manager.h"
#include "platform/app/step_end.h"
#include "platform/core/clock.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/data/loading/content_proxy.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/data/localTemp/local_data_proxy.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Clock;
using platform::Notification;
using platform::Ref;
using platform::Timers;
using platform::Value;
using tarvex::BaseNotifications;
using tarvex::Progress;

namespace {

/// The local road. The rule's answer reaches the request's translation as text, like a server's.
class OfflineRequestCommand final : public platform::Command {
public:
    void execute(const Notification& notification) override {
        request_ = &bodyOf<OfflineRequestVO>(
            notification, "Тело оповещения OfflineRequestCommand должно быть объектом OfflineRequestVO.");
        adapter_ = request_->makeAdapter();
        logTraffic("OFFLINE REQUEST = " + adapter_->name() + "  " + platform::toJson(request_->requestData));

        // Two handles: one completes this command, the other receives the answer. The rule is
        // given the joined one, so it need not know of either.
        const auto ended = Progress::get({this, &OfflineRequestCommand::complete});
        const auto rule =
            ended->concat(Progress::get({this, &OfflineRequestCommand::onAnswer}, {}, adapter_->name()));
        OfflineProxy::get().request(adapter_->name(), request_->requestData, rule);
    }

    void dispose() override {
        // For a request that goes without an answer, so that its caller does not wait for ever.
        // There is no request yet if execute() was not reached or found a wrong body.
        if (request_ && request_->progress) request_->progress->fail("The local server has no answer.");
        Command::dispose();
    }

private:
    void onAnswer(const tarvex::Result& result) {
        const Value answer = adapter_->directResponse(platform::toJson(result.data().value()));
        // An absent translation finishes nothing; the request is then left to dispose().
        if (!answer.isAbsent()) request_->finish(answer);
    }

    Ref<OfflineRequestVO> request_;
    Ref<HTTPRequestBase> adapter_;
};

class LoadOfflineDataCommand final : public platform::Command {
public:
    void execute(const Notification&) override {
        auto& state = OfflineProxy::get();
        const auto rules =
            model().get<tarvex::ContentProxy>()->getContent<tarvex::DataJSON>(RequestConfigsOffline::RULES);
        // Set before the file is read, so that the state has its rules by then. Without them `cms`
        // stays as it was, and write() refuses as long as it is no object.
        if (rules) state.cms = rules->data;

        const Value& file = model().get<tarvex::LocalDataProxy>()->fileData();
        SavedState::read(file, state, Clock::epochMs());
        // Made only where the file has none, so that a saved id outlives the start.
        if (state.deviceId.empty()) state.deviceId = DeviceServicesManager::getUniqueID();
        // Unconfirmed results belong to a player, so they are read only once somebody has logged
        // in. ProgressBuffer must be registered by then.
        if (state.firstAuthTimeStamp > 0) SavedState::read(file, *model().get<ProgressBuffer>());
        complete();
    }
};

class SaveOfflineDataCommand final : public platform::Command {
public:
    void execute(const Notification&) override {
        // At once, not through save(): the program may end in the background before the delayed
        // write comes.
        OfflineProxy::get().saveNow();
        complete();
    }
};

}  // namespace

OfflineProxy& OfflineProxy::get() {
    auto* const state = platform::Facade::instance().model.get<OfflineProxy>();
    if (!state) throw platform::ThrowError("The local server has not started.");
    return *state;
}

// Each command registered here needs its counterpart in dispose().
void OfflineProxy::onRegister() {
    control().reg<OfflineRequestCommand>(HTTPNotifications::OFFLINE_REQUEST);
    control().reg<LoadOfflineDataCommand>(BaseNotifications::LOAD_LOCAL_DATA);
    control().reg<SaveOfflineDataCommand>(BaseNotifications::APP_DEACTIVATED);
}

void OfflineProxy::dispose() {
    // Drops a write that is pending instead of doing it; whoever needs those changes on disk calls
    // saveNow() first. The zero also stops the call at the end of the step.
    Timers::cancel(std::exchange(saving_, 0));
    control().del<OfflineRequestCommand>();
    control().del<LoadOfflineDataCommand>();
    control().del<SaveOfflineDataCommand>();
    Proxy::dispose();
}

void OfflineProxy::request(std::string_view name, const Value& data, const Ref<Progress>& progress) {
    const platform::Class* const rule = RequestsClasses::ruleOf(name);
    const auto run = [&] { platform::refCast<OfflineRequestBase>(rule->create())->loadData(data, progress); };
    // The rule is tested first, as its name is read next. A missing rule and a run that guarded()
    // reports as failed end alike, and without a handle nobody is told.
    if (!(rule && platform::guarded(rule->name, run)) && progress)
        progress->fail("Only a server can answer.");
}

void OfflineProxy::save() {
    // A write is already on its way and will take this change along.
    if (saving_ != 0) return;
    // Lives grow in the background too, where there are no steps and ordinary timers stand still.
    saving_ = Timers::always(1, {this, &OfflineProxy::saveNow});
    // Whichever comes first, the timer or the end of the step, writes and sets `saving_` to 0, so
    // the other finds nothing to do.
    platform::StepEnd::call({this, [this] {
                                 if (saving_ != 0) saveNow();
                             }});
}

bool OfflineProxy::saveNow() {
    Timers::cancel(std::exchange(saving_, 0));
    if (!assumed_) return write();
    LocalState& state = *this;
    // Only the LocalState part is copied and put back, so `assumed_` and `saving_` keep their
    // values. With 10 coins and a deed that pays 50, the file says 60 and the running game still
    // has 10. The deed may change nothing beyond this state and the buffer's two lists, for
    // nothing else is restored.
    const LocalState former = state;
    ProgressBuffer& buffer = proxy<ProgressBuffer>();
    const ProgressBuffer::Results earth = buffer.levelsProgress, moon = buffer.moonLevelsProgress;
    platform::guarded("what is assumed", assumed_);
    const bool written = write();
    state = former;
    buffer.levelsProgress = earth;
    buffer.moonLevelsProgress = moon;
    Timers::cancel(std::exchange(saving_, 0));  // the deed has asked for another write
    return written;
}

bool OfflineProxy::write() {
    // Without the rules a gate seems to be open and the moon to have no levels: what is saved stays as it is.
    if (!cms.isObject()) return false;
    Value file = SavedState::write(*this, Clock::epochMs());
    // Added to the same value, so that the state and the results on disk are of one moment.
    if (const auto* buffer = model().get<ProgressBuffer>()) SavedState::write(*buffer, file);
    send(BaseNotifications::WRITE_LOCAL_FILE_DATA, file);
    const auto* storage = model().get<tarvex::LocalDataProxy>();
    // Asked right after sending, so the file must have been written by the time send() returns.
    return storage && storage->isWritten();
}

void ProgressBuffer::add(Results& results, const Result& result) {
    const auto former = std::ranges::find(results, result.alias, &Result::alias);
    if (former == results.end()) {
        results.push_back(result);
    } else {
        // Score and stars rise separately: 1200 with 2 stars and then 1000 with 3 leave 1200 with
        // 3, though no single game had both.
        former->score = std::max(former->score, result.score);
        former->star = std::max(former->star, result.star);
    }
}

// Does not ask for a save: the file keeps the old results until the next write.
void ProgressBuffer::clearBuffer() {
    levelsProgress.clear();
    moonLevelsProgress.clear();
}

// The list template in local_state.h finds this overload through the record's namespace, so a
// whole Results can be turned into a value as well.
Value toValue(const ProgressBuffer::Result& result) {
    return Value::object({{"alias", result.alias}, {"score", result.score}, {"star", result.star}});
}

}  // namespace game
