/*
 * Manages one folder of log files: it writes this run's text, packs runs into gzip archives and
 * uploads these. A name with ".gz" in it means an archive, any other a run. pack and upload only
 * leave an order; startNextJob carries it out, packing first, and onPacked calls it again for what
 * was ordered meanwhile. Packing and reading are background jobs that work on captured copies, and
 * their callbacks change the members. After a successful upload the archive is deleted, and with
 * it the runs it contains, except the one still being written.
 */
#include "game/filelog/log_folder.h"

#include <algorithm>

#include "game/services/device_services_manager.h"
#include "game/services/outside.h"
#include "platform/app/background.h"
#include "platform/app/codec.h"
#include "platform/app/packed_text.h"
#include "platform/app/url_loader.h"
#include "platform/core/clock.h"
#include "platform/core/date.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Background;
using platform::Clock;
using platform::Files;
using platform::PackedTextFile;
using platform::Path;

namespace {

constexpr double uploadSeconds = 120;

std::string stampOf(std::int64_t epochMs) { return platform::localTimeText(epochMs, "%Y_%m_%d_%H_%M_%S"); }

bool nameHas(const Path& file, std::string_view part) {
    return file.filename().string().find(part) != std::string::npos;
}

std::string heading(const Path& run) {
    return "\nFile = " + run.filename().string() + "  " + std::string(24, '>') + '\n';
}

// An empty list gives the earliest time there is, and a file whose time cannot be read counts as
// that too, so neither looks recent.
std::filesystem::file_time_type lastWritten(const std::vector<Path>& files) {
    auto last = std::filesystem::file_time_type::min();
    std::error_code gone;
    for (const Path& file : files) last = std::max(last, std::filesystem::last_write_time(file, gone));
    return last;
}

}  // namespace

std::string logTimeStamp() { return stampOf(Clock::epochMs()); }

// The path of run_ is built from folder_, so the class must declare folder_ before run_.
LogFolder::LogFolder(const Kind& kind)
    : kind_(kind),
      folder_(Files::privateFolder() / kind.folder),
      run_(std::make_unique<PackedTextFile>(folder_ / logTimeStamp())) {
    std::error_code refused;
    std::filesystem::create_directories(folder_, refused);

    // A run's name tells when it began, and sorts as the time does.
    const std::string tooOld = stampOf(Clock::epochMs() - kind.keptMs);
    // Only as many characters as a time stamp has are compared, so a mark behind it does not
    // matter. Archives are spared whatever their age, as they may still wait for an upload.
    for (const Path& file : files()) {
        if (!nameHas(file, ".gz") && file.filename().string().substr(0, tooOld.size()) <= tooOld)
            Files::remove(file);
    }
}

LogFolder::~LogFolder() = default;

// A folder that cannot be read gives an empty list, and an error midway ends the walk with what
// was found. Directories have no fixed order; sorting puts the runs oldest first.
std::vector<Path> LogFolder::files() const {
    std::vector<Path> found;
    std::error_code unreadable;
    for (std::filesystem::directory_iterator entry(folder_, unreadable), end; entry != end;
         entry.increment(unreadable)) {
        found.push_back(entry->path());
    }
    std::ranges::sort(found);
    return found;
}

std::vector<Path> LogFolder::archives() const {
    auto found = files();
    std::erase_if(found, [](const Path& file) { return file.extension() != ".gz"; });
    return found;
}

std::vector<Path> LogFolder::runsToPack() const {
    auto found = files();
    std::erase_if(found,
                  [&](const Path& file) { return nameHas(file, ".gz") || !nameHas(file, kind_.mark); });
    return found;
}

void LogFolder::clear() {
    for (const Path& file : files()) Files::remove(file);
}

// ---- This run ----

void LogFolder::write(std::string_view text) {
    // Firm text puts the provisional file out of date, so that file is removed first.
    if (!forNow_.empty()) Files::remove(std::exchange(forNow_, {}));
    run_->append(text);
}

void LogFolder::writeForNow(std::string_view text) {
    // The file lies beside the run's own and is begun anew each time, so it holds only the latest
    // provisional text.
    forNow_ = run_->path().string() + "_now";
    Files::remove(forNow_);
    PackedTextFile(forNow_).append(text);
}

void LogFolder::markThisRun() {
    // The check keeps a second error in the same run from adding the mark again.
    if (!nameHas(run_->path(), kind_.mark)) run_->moveTo(run_->path().string().append(kind_.mark));
}

// ---- Archives ----

bool LogFolder::hasUnpackedText() const {
    // With a run last written at 12:05 and the newest archive at 12:04, there is text left to
    // pack. A tie counts as unpacked, and so does any run when there are no archives.
    const auto runs = runsToPack();
    return !runs.empty() && lastWritten(runs) >= lastWritten(archives());
}

void LogFolder::pack(std::string archiveName, std::string lastWords) {
    // There is room for one order: a second that comes before the first has begun replaces it. The
    // runs are chosen when the job starts, not here.
    toPack_ = {folder_ / archiveName, std::move(lastWords)};
    startNextJob();
}

void LogFolder::upload() {
    // An upload that is not possible now is dropped, not kept for later.
    if (Outside::url(Outside::LOGS).empty() || !DeviceServicesManager::mayUpload()) return;
    toUpload_ = true;
    startNextJob();
}

/// An archive, and which of the runs are in it.
struct LogFolder::Parcel {
    Path archive;
    platform::Bytes bytes;
    std::vector<Path> runs;

    // Only runs whose heading is found in the unpacked text stay on the list, for only those may
    // be deleted with the archive. An archive that cannot be read leaves the bytes empty, which
    // send checks.
    static Parcel read(const Path& archive, std::vector<Path> runs) {
        platform::Bytes bytes = Files::read(archive).value_or(platform::Bytes());
        const std::string text = platform::gunzip(bytes);
        std::erase_if(runs, [&](const Path& run) { return text.find(heading(run)) == std::string::npos; });
        return {archive, std::move(bytes), std::move(runs)};
    }
};

void LogFolder::startNextJob() {
    if (packing_) return;
    if (toPack_) {
        packing_ = true;
        // The order is taken out of toPack_ so that it is carried out once, and the list of runs
        // is fixed before the job is handed over.
        const auto job = [order = *std::exchange(toPack_, {}), runs = runsToPack(), now = Clock::epochMs()] {
            std::string text;
            for (const Path& run : runs) text.append(heading(run)).append(PackedTextFile::read(run));
            // The check comes before the last words are added, so they never make an archive
            // alone. An empty path tells onPacked that none was written.
            const bool made =
                !text.empty() &&
                Files::replace(order.archive, platform::gzip(text + order.lastWords, now / 1000));
            return made ? order.archive : Path();
        };
        Background::run(job, platform::Callback<Path&>{this, &LogFolder::onPacked});
    } else if (std::exchange(toUpload_, false)) {
        for (const Path& archive : archives()) {
            // An archive stays listed from here until its answer comes or its reading fails.
            // Without the list, a second upload could send it twice.
            if (std::ranges::count(onTheirWay_, archive) > 0) continue;
            onTheirWay_.push_back(archive);
            Background::run([archive, runs = runsToPack()] { return Parcel::read(archive, runs); },
                            platform::Callback<Parcel&>{this, &LogFolder::send});
        }
    }
}

void LogFolder::onPacked(const Path& archive) {
    packing_ = false;
    if (!archive.empty()) {
        // Stamps go down to the second, so two quick packings can share a name. The new archive
        // has then replaced the old one on the disk, and the comparison keeps it from being
        // removed.
        if (keepsOneArchive && !lastArchive_.empty() && lastArchive_ != archive) Files::remove(lastArchive_);
        lastArchive_ = archive;
    }
    startNextJob();
}

void LogFolder::send(const Parcel& parcel) {
    if (parcel.bytes.empty()) {  // it could not be read: the next upload tries again
        std::erase(onTheirWay_, parcel.archive);
        return;
    }
    const auto onAnswer = [this, archive = parcel.archive, runs = parcel.runs](platform::UrlAnswer& answer) {
        std::erase(onTheirWay_, archive);
        // After a failure everything stays on the disk, and as the archive is off the list, the
        // next upload sends it again.
        if (!answer) return;
        tarvex::log::warning("delete file");
        Files::remove(archive);
        for (const Path& run : runs) {
            // This run's file is still in use, so it stays even when the text it had so far has
            // arrived.
            if (run != run_->path()) Files::remove(run);
        }
    };
    const std::string name = parcel.archive.filename();
    const auto loader = platform::make<platform::UrlLoader>();
    loader->failOnStatus = true;
    loader->complete.add({this, onAnswer});
    loader->load({.url = Outside::url(Outside::LOGS, kind_.endpoint),
                  .timeLimit = uploadSeconds,
                  .form = {{"file", std::string(platform::textOf(parcel.bytes)), name},
                           {"key", platform::md5(platform::bytesOf(name))},
                           {"submit", "submit"}}});
}

}  // namespace game
