#include "platform/services/practice/stand_in.h"

#include <fstream>
#include <random>

#include "platform/app/codec.h"
#include "platform/app/timers.h"
#include "platform/core/clock.h"

namespace platform {

std::string randomId() {
    std::random_device source;
    std::string drawn;
    for (int i = 0; i < 5; ++i) drawn += std::to_string(source()) + ' ';
    return sha1(bytesOf(drawn));
}

StandIn::StandIn(std::string_view name)
    : file_(Files::privateFolder() / "stand-ins" / (std::string(name) + ".json")) {
    if (const auto bytes = Files::read(file_)) kept_ = parseJson(textOf(*bytes));
}

bool StandIn::keep(std::string_view key, Value value) {
    if (kept_[key] == value) return true;
    Value changed = kept_;
    changed.set(key, std::move(value));
    if (!Files::replace(file_, bytesOf(toJson(changed, 2)))) return false;
    kept_ = std::move(changed);
    return true;
}

std::string StandIn::keptId() {
    if (kept_.text("id").empty()) {
        const std::string id = randomId();
        // Where the file cannot be written, the id lives in memory, so that this run goes on with
        // the same one.
        if (!keep("id", id)) kept_.set("id", id);
    }
    return kept_.text("id");
}

void StandIn::record(std::string_view what, const Value& details) {
    constexpr std::uintmax_t half = 128 << 10;
    const Path lines = Path(file_).replace_extension(".log");
    std::error_code missing;
    // For a file that does not exist the size comes back as the largest number, which is above
    // half; the error code tells the two apart.
    if (std::filesystem::file_size(lines, missing) > half && !missing)
        std::filesystem::rename(lines, Path(file_).replace_extension(".older.log"), missing);
    std::filesystem::create_directories(lines.parent_path(), missing);
    std::ofstream(lines, std::ios::app)
        << Clock::epochMs() << ' ' << what << (details.isAbsent() ? "" : ' ' + toJson(details)) << '\n';
}

void StandIn::later(Callback<> f) { Timers::after(0, std::move(f)); }

}  // namespace platform
