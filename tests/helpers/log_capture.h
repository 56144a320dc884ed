#pragma once

#include <string>

#include "platform/core/log.h"

/// Collects what the game logs while it exists, instead of showing it.
class LogCapture {
public:
    LogCapture()
        : former_(platform::Log::redirect(
              [this](auto, std::string_view, std::string_view text) { all_.append(text).append("\n"); })) {}
    ~LogCapture() { platform::Log::redirect(std::move(former_)); }
    LogCapture(const LogCapture&) = delete;
    LogCapture& operator=(const LogCapture&) = delete;

    bool has(std::string_view text) const { return all_.find(text) != std::string::npos; }
    const std::string& all() const { return all_; }

private:
    std::string all_;
    platform::Log::Sink former_;
};
