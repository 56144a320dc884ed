#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "game/dataBase/data_proxy.h"

// The two logs on the device. Each is registered once a run, and begins by uploading the archives that wait.

namespace tarvex {
class Progress;
}

namespace game {

class LogFolder;
struct SupportObjectLog;

/// Keeps all that the game logs. A run that sees an error is marked, and goes to the log server at the next
/// start.
class FullLocalLogProxy final : public DataProxy {
public:
    static constexpr std::string_view LOG_DIR = "logDir";
    static constexpr std::string_view IMPORTANT_FILE_PREFIX = "_xxx";
    static constexpr std::int64_t DEL_TIME = 432'000'000;  // five days

    FullLocalLogProxy();
    ~FullLocalLogProxy() override;
    void onRegister() override;

    /// It is on the disk when the call returns; "SaveErrorInLog" leads here.
    void emergencyWriteError(std::string_view text);

private:
    void writeLog(const std::vector<std::string>* parts);
    void writeLogsToFile();
    void compressToFile();
    void packAndRest();

    platform::Ref<LogFolder> folder_;
    std::string buffer_;
    bool resting_ = false;
    bool errorWaits_ = false;
};

/// Keeps a record of every request that the device has answered ("SaveItemsInfoInLog"). They leave the device
/// only when the player writes to the support.
class FullSupportLogProxy final : public DataProxy {
public:
    static constexpr std::string_view LOG_DIR_ITEM = "logDirSupport";
    static constexpr std::string_view FILE_PREFIX = "support";
    static constexpr std::int64_t DEL_TIME = 864'000'000;  // ten days

    FullSupportLogProxy();
    ~FullSupportLogProxy() override;
    void onRegister() override;

    void writeInLog(const SupportObjectLog& data, tarvex::Progress* progress = nullptr);
    /// Packs the records of all runs, with the details of the device.
    void archiveGZ();
    void sendFilesToServer();
    void delFiles();

    /// The records of this run that have a type.
    int counterEvents = 0;

private:
    platform::Ref<LogFolder> folder_;
};

}  // namespace game
