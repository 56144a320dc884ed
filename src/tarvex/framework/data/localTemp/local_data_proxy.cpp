/*
 * Keeps two sets of saved data that reach the disk in different ways. Options change in the store,
 * which marks changed_, and flush writes them, at the latest when the app is deactivated or the
 * stage ends. The player's state changes in fileData_ and is written whole by writeData. Commands
 * registered in onRegister let notifications drive both. LoadLocalCommand has to run open first:
 * before that, options read as absent, changes to them are dropped and writeData fails.
 */
#include "tarvex/framework/data/localTemp/local_data_proxy.h"

#include "tarvex/framework/base_notifications.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/utils/log.h"

namespace tarvex {

using platform::Notification;
using platform::Value;

namespace {

// Fields are merged into the state: {a: 1, b: 2} replaces a and b and leaves other entries alone.
// One write follows for the whole batch.
class FlushLocalFileDataCommand final : public platform::Command {
public:
    void execute(const Notification& notification) override {
        auto& local = *model().get<LocalDataProxy>();
        for (const auto& [name, data] : notification.value().fields()) local.setFileData(data, name);
        local.writeData();
        complete();
    }
};

// setData sends LOCAL_DATA_MODIFIED for each field, so listeners are told before flush has put the
// batch on disk.
class FlushLocalDataCommand final : public platform::Command {
public:
    void execute(const Notification& notification) override {
        auto& local = *model().get<LocalDataProxy>();
        for (const auto& [name, data] : notification.value().fields()) local.setData(data, name);
        local.flush();
        complete();
    }
};

class ClearLocalDataCommand final : public platform::Command {
public:
    void execute(const Notification&) override {
        model().get<LocalDataProxy>()->clear();
        complete();
    }
};

}  // namespace

void LocalDataProxy::onRegister() {
    control().reg<FlushLocalFileDataCommand>(BaseNotifications::WRITE_LOCAL_FILE_DATA);
    control().reg<FlushLocalDataCommand>(BaseNotifications::FLUSH_LOCAL_DATA);
    control().reg<ClearLocalDataCommand>(BaseNotifications::CLEAR_LOCAL_DATA);
    // Who writes after a delay relies on a timer, and timers stand still in the background.
    facade()->addListener(BaseNotifications::APP_DEACTIVATED, {this, &LocalDataProxy::flushChanges});
    view().callWith<RootStageMediator>({this, [this](RootStageMediator& root) {
                                            root.stage().ended.add({this, &LocalDataProxy::flushChanges});
                                        }});
}

void LocalDataProxy::open(std::string_view name) {
    store_ = std::make_unique<platform::LocalStore>(name);
    file_ = std::make_unique<platform::SavedFile>(platform::Files::privateFolder() / name);
    fileData_ = Value::object();
    const bool exists = file_->exists();
    // Parsed into a local value first, so refused content leaves fileData_ an empty object.
    // Returning false tells the file that these bytes are of no use.
    const bool found = file_->read([this](platform::ByteView bytes) {
        Value data = platform::parseAmf(bytes);
        if (!data.isObject()) return false;
        fileData_ = std::move(data);
        return true;
    });
    // A first start has no file and is no loss. exists was asked before the read and before
    // writeData below, which creates the file.
    isLost_ = exists && !found;
    if (!found) writeData();
}

const Value& LocalDataProxy::getData(std::string_view name) const {
    static const Value absent;
    return store_ ? store_->data[name] : absent;
}

// changed_ is set before the message goes out, so a listener that flushes at once leaves it false.
void LocalDataProxy::setData(Value data, std::string_view name) {
    if (!store_) return;
    store_->data.set(name, std::move(data));
    changed_ = true;
    send(BaseNotifications::LOCAL_DATA_MODIFIED);
}

void LocalDataProxy::removeData(std::string_view name) {
    if (!store_) return;
    store_->data.erase(name);
    changed_ = true;
    send(BaseNotifications::LOCAL_DATA_MODIFIED);
}

// A refused write keeps changed_ set, so the next flushChanges tries again.
bool LocalDataProxy::flush() {
    if (!store_ || !store_->flush()) return false;
    changed_ = false;
    return true;
}

void LocalDataProxy::flushChanges() {
    if (changed_) flush();
}

std::string LocalDataProxy::getInfo() const { return store_ ? platform::toJson(store_->data) : "{}"; }

// Both flags are false until the first write and opposites from then on. Having no opened file
// counts as refused.
bool LocalDataProxy::writeData() {
    isWritten_ = file_ && file_->write(platform::toAmf(fileData_));
    isRefused_ = !isWritten_;
    if (isRefused_) log::errorWithoutStackTrace("The player's state could not be saved.");
    return isWritten_;
}

// Takes away the command behind the notification; writeData itself still works, and clear uses it.
void LocalDataProxy::stopWriting() {
    control().del<FlushLocalFileDataCommand>(BaseNotifications::WRITE_LOCAL_FILE_DATA);
}

// Testing store_ covers file_ too, since open makes both.
void LocalDataProxy::clear() {
    if (!store_) return;
    store_->clear();
    send(BaseNotifications::LOCAL_DATA_MODIFIED);
    file_->remove();
    fileData_ = Value::object();
    writeData();
}

// The data is open before the message goes out, so its handlers can read at once.
void LoadLocalCommand::execute(const Notification&) {
    model().get<LocalDataProxy>()->open(model().get<AppProxy>()->localAppName());
    send(BaseNotifications::LOAD_LOCAL_DATA);
    complete();
}

}  // namespace tarvex
