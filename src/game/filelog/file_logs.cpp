/*
 * Keeps two logs on the device, each in a LogFolder of its own that does the writing, packing and
 * uploading. The game's log gathers lines from a listener in buffer_ and writes them out when
 * enough have come together or an error arrives; an error also marks the run and has it packed.
 * The support's log hands over each record at once, and packs only when archiveGZ is called.
 * Errors and support records arrive as notifications.
 */
#include "game/filelog/file_logs.h"

#include "game/callers.h"
#include "game/filelog/log_folder.h"
#include "game/game_notifications.h"
#include "game/httpProtocol/offline_proxy.h"
#include "game/httpProtocol/support_record.h"
#include "game/services/device_services_manager.h"
#include "tarvex/framework/base_notifications.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::make;
using platform::Notification;
using platform::toJson;

namespace {

constexpr std::size_t flushAtBytes = 1000;
/// Between two packings: an error in every frame must not keep the machine busy.
constexpr double restMs = 10'000;

std::string deviceDetailsText() {
    const auto details = DeviceServicesManager::getDeviceDetails();
    return details ? toJson(details->toValue()) : "";
}

class SaveErrorInLogCommand final : public platform::Command {
    void execute(const Notification& error) override {
        if (error.value().isText()) {
            model().get<FullLocalLogProxy>()->emergencyWriteError(error.value().asText());
        } else {
            tarvex::log::warning("SaveErrorInLog: the body is no text.");
        }
        complete();
    }
};

class SaveInfoSupportInLogCommand final : public platform::Command {
    void execute(const Notification& notification) override {
        const auto& record = bodyOf<SupportObjectLog>(
            notification,
            "Тело оповещения SaveInfoSupportInLogCommand должно быть объектом SupportObjectLog.");
        auto& log = *model().get<FullSupportLogProxy>();
        // Counted before it is written, so the first record with a type is event 1. One that is
        // assumed or has no type bears the number reached so far.
        if (!record.type.empty() && !record.requestData.flag("assumed")) ++log.counterEvents;
        // writeInLog finishes this child once the text has gone to the folder.
        log.writeInLog(record, record.progress ? record.progress->concat().get() : nullptr);
        complete();
    }
};

}  // namespace

// ---- The game's log ----

FullLocalLogProxy::FullLocalLogProxy() = default;
FullLocalLogProxy::~FullLocalLogProxy() = default;

void FullLocalLogProxy::onRegister() {
    folder_ = make<LogFolder>(LogFolder::Kind{LOG_DIR, DEL_TIME, IMPORTANT_FILE_PREFIX, "upload.php"});
    // The last run may have been killed between an error and its packing.
    if (folder_->hasUnpackedText()) compressToFile();
    // If a packing has just been ordered, the folder holds the upload back until that is through,
    // so the new archive goes along.
    folder_->upload();
    // Each archive takes in all marked runs that are still there, so a newer one makes the one
    // before it needless.
    folder_->keepsOneArchive = true;

    tarvex::log::addLogListener({this, &FullLocalLogProxy::writeLog});
    // The device details open the buffer, and so stand ahead of the log lines in the run's file.
    buffer_ = deviceDetailsText();
    on<SaveErrorInLogCommand>(tarvex::BaseNotifications::SAVE_ERROR_IN_LOG);
}

// Parts are joined by commas, "a" and "b" becoming "a,b", but nothing is put between two calls. A
// buffer of 990 bytes that grows by 15 reaches 1005 and is written out.
void FullLocalLogProxy::writeLog(const std::vector<std::string>* parts) {
    if (!parts) return;
    std::string_view between;
    for (const std::string& part : *parts) buffer_.append(std::exchange(between, ",")).append(part);
    if (buffer_.size() >= flushAtBytes) writeLogsToFile();
}

void FullLocalLogProxy::writeLogsToFile() {
    folder_->write(buffer_);
    buffer_.clear();
}

void FullLocalLogProxy::emergencyWriteError(std::string_view text) {
    buffer_ += text;
    writeLogsToFile();
    // The mark must be there before the packing, because only marked runs are picked for an
    // archive.
    folder_->markThisRun();
    errorWaits_ = true;
    if (!resting_) packAndRest();
}

// An error at 0 s is packed at once. Errors at 3 s and 7 s are written but only set errorWaits_,
// and the timer packs them together at 10 s. At 20 s none waits, so the rest ends and the next
// error is again packed at once.
void FullLocalLogProxy::packAndRest() {
    resting_ = std::exchange(errorWaits_, false);
    if (!resting_) return;
    compressToFile();
    platform::Timers::after(restMs, {this, &FullLocalLogProxy::packAndRest});
}

void FullLocalLogProxy::compressToFile() {
    folder_->pack(logTimeStamp().append(IMPORTANT_FILE_PREFIX).append(".gz"));
}

// ---- The support's log ----

FullSupportLogProxy::FullSupportLogProxy() = default;
FullSupportLogProxy::~FullSupportLogProxy() = default;

void FullSupportLogProxy::onRegister() {
    folder_ = make<LogFolder>(LogFolder::Kind{LOG_DIR_ITEM, DEL_TIME, "", "upload_sup.php"});
    sendFilesToServer();
    on<SaveInfoSupportInLogCommand>(GameNotifications::SAVE_ITEMS_INFO_IN_LOG);
}

void FullSupportLogProxy::writeInLog(const SupportObjectLog& data, tarvex::Progress* progress) {
    const std::string text =
        "\nevent:" + std::to_string(counterEvents) + "   " + (data.type.empty() ? "null" : data.type) +
        "\nrequest= " + toJson(data.requestData) + "\nofflinedata= " + toJson(data.offlineData) + '\n';
    // What is only assumed is told again with each save, and then once as it has come about.
    if (data.requestData.flag("assumed")) {
        folder_->writeForNow(text);
    } else {
        folder_->write(text);
    }
    if (progress) progress->finishProcess();
}

void FullSupportLogProxy::archiveGZ() {
    // The id comes from a file, and must not lead out of the folder.
    std::string device = OfflineProxy::get().deviceId;
    std::erase(device, '/');
    // The device details go in as last words, which do not make an archive by themselves: with no
    // records to pack, none is written.
    folder_->pack(std::string(FILE_PREFIX) + '_' + device + '_' + logTimeStamp() + ".gz",
                  deviceDetailsText());
}

void FullSupportLogProxy::sendFilesToServer() { folder_->upload(); }

// The archives go too, whether or not they have been uploaded.
void FullSupportLogProxy::delFiles() { folder_->clear(); }

}  // namespace game
