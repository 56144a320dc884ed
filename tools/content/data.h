#pragma once
#include "content/source.h"
#include "platform/core/value.h"

// Texts, settings and levels: data that the game reads as it is written, only packed.
namespace content {

/// Writes everything, and adds what it wrote to `outputs`. Mistakes are collected, not thrown.
void buildData(const fs::path& source, const fs::path& output, const std::vector<std::string>& windows,
               std::vector<std::string>& outputs, std::vector<std::string>& mistakes);

/// JSON that may hold `//` comments.
platform::Value readJson(const fs::path& file, const fs::path& source);

/// The base of whatever holds files of settings against each other.
class SettingsCheck {
protected:
    SettingsCheck(const fs::path& source, std::vector<std::string>& mistakes)
        : source_(source), mistakes_(mistakes) {}

    /// Absent when there is no such file.
    platform::Value settings(const std::string& file) const;
    /// Blames the line on which the name first stands in that file, behind the first `after`.
    void complain(const std::string& file, const std::string& name, const std::string& what,
                  const std::string& after = {});

    const fs::path source_;

private:
    std::vector<std::string>& mistakes_;
};

}  // namespace content
