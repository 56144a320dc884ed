#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "platform/app/files.h"
#include "platform/app/local_store.h"
#include "platform/facade/facade.h"

namespace tarvex {

/// What the game keeps on the device: a store of small options, and one file with the player's whole state.
/// Both are named after the game.
class LocalDataProxy final : public platform::Proxy {
public:
    void onRegister() override;

    /// Opens both; a file that does not read is set aside, and its previous version takes its place.
    void open(std::string_view name);

    // The store. It reaches the disk with `flush`, and at the latest when the game leaves the screen or ends.
    const platform::Value& getData(std::string_view name) const;
    bool hasData(std::string_view name) const { return !getData(name).isAbsent(); }
    void setData(platform::Value data, std::string_view name);
    void removeData(std::string_view name);
    bool flush();
    std::string getInfo() const;

    // The file. It reaches the disk, whole, with `writeData`.
    const platform::Value& fileData() const { return fileData_; }
    const platform::Value& getFileData(std::string_view name) const { return fileData_[name]; }
    bool hasFileData(std::string_view name) const { return fileData_.has(name); }
    void setFileData(platform::Value data, std::string_view name) { fileData_.set(name, std::move(data)); }
    void removeFileData(std::string_view name) { fileData_.erase(name); }
    bool writeData();
    /// Whether the last write has reached the disk.
    bool isWritten() const { return isWritten_; }
    /// The disk has refused the last write.
    bool isRefused() const { return isRefused_; }
    /// The file was there, but neither it nor its previous version could be read: the player begins anew.
    /// True for the first who asks.
    bool takeLoss() { return std::exchange(isLost_, false); }
    /// The player's state stays as it is on the disk until the program ends.
    void stopWriting();

    /// Empties both, on disk too.
    void clear();

private:
    void flushChanges();

    std::unique_ptr<platform::LocalStore> store_;
    std::unique_ptr<platform::SavedFile> file_;
    platform::Value fileData_ = platform::Value::object();
    bool isWritten_ = false;
    bool isRefused_ = false;
    bool isLost_ = false;
    bool changed_ = false;  // the store, since it was written
};

/// Opens the saved data and tells the game that it is there.
class LoadLocalCommand final : public platform::Command {
public:
    void execute(const platform::Notification& notification) override;
};

}  // namespace tarvex
