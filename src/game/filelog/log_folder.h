#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/app/files.h"
#include "platform/core/callback.h"

namespace platform {
class PackedTextFile;
}

namespace game {

/// The present moment as it stands in the names of logs: "2026_03_10_12_00_00".
std::string logTimeStamp();

/// A folder with one file of text for each run, and the archives that take them to the log server. Packing
/// and uploading go on beside the game; whatever fails there waits for the next try.
class LogFolder final : public platform::Object {
public:
    struct Kind {
        std::string_view folder;
        /// How long the file of a run is kept. Archives stay until they are uploaded.
        std::int64_t keptMs;
        /// Only runs with this in their name are packed.
        std::string_view mark;
        std::string_view endpoint;
    };
    explicit LogFolder(const Kind& kind);
    ~LogFolder() override;

    /// It is in this run's file when the call returns.
    void write(std::string_view text);
    /// Stands in a file beside it, in the place of the last such text, until the next `write`.
    void writeForNow(std::string_view text);
    void markThisRun();
    /// Whether a run that is to be packed has written more since the last archive was made.
    bool hasUnpackedText() const;

    /// Makes an archive of the runs, unless they are all empty. `lastWords` follow them.
    void pack(std::string archiveName, std::string lastWords = {});
    /// On Wi-Fi, and after the packing. An archive that has arrived is deleted, with the former runs in it.
    void upload();
    void clear();

    /// Whether this run keeps only its newest archive, which holds all that the others did.
    bool keepsOneArchive = false;

private:
    struct Order {
        platform::Path archive;
        std::string lastWords;
    };
    struct Parcel;

    std::vector<platform::Path> files() const;
    std::vector<platform::Path> archives() const;
    std::vector<platform::Path> runsToPack() const;
    void startNextJob();
    void onPacked(const platform::Path& archive);
    void send(const Parcel& parcel);

    Kind kind_;
    platform::Path folder_;
    std::unique_ptr<platform::PackedTextFile> run_;
    platform::Path forNow_;
    std::optional<Order> toPack_;
    bool packing_ = false;
    bool toUpload_ = false;
    platform::Path lastArchive_;
    std::vector<platform::Path> onTheirWay_;
};

}  // namespace game
