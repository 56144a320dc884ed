/*
 * Two helpers that put things back when they go out of scope: one removes its temporary folder
 * with all that is in it, the other hands the log back to whoever had it.
 */
#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

#include "platform/core/log.h"

namespace test {

/// An empty folder that goes with the test.
class Folder {
public:
    Folder() {
        // `mkdtemp` writes the chosen name over the X's, so it needs a string of our own to write
        // in.
        std::string name = (std::filesystem::temp_directory_path() / "garden-XXXXXX").string();
        path_ = mkdtemp(name.data());
    }
    // A copy would remove the folder under the other.
    Folder(const Folder&) = delete;
    Folder& operator=(const Folder&) = delete;
    ~Folder() { std::filesystem::remove_all(path_); }
    std::filesystem::path operator/(const std::string& name) const { return path_ / name; }

private:
    std::filesystem::path path_;
};

/// Collects what a test provokes, instead of showing it, and counts the errors.
class QuietLog {
public:
    QuietLog()
        : former_(platform::Log::redirect(
              [this](platform::Log::Level level, std::string_view, std::string_view text) {
                  if (level == platform::Log::Level::error) ++errors, last = text;
                  all_.append(text).append("\n");
              })) {}
    QuietLog(const QuietLog&) = delete;
    QuietLog& operator=(const QuietLog&) = delete;
    ~QuietLog() { platform::Log::redirect(std::move(former_)); }

    bool has(std::string_view text) const { return all_.find(text) != std::string::npos; }
    const std::string& all() const { return all_; }
    int errors = 0;
    std::string last;

private:
    std::string all_;
    // Stays last: its first value comes from installing the sink, which writes to the members
    // above.
    platform::Log::Sink former_;
};

}  // namespace test
