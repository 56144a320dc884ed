#pragma once

#include <string>
#include <string_view>

#include "platform/app/files.h"
#include "platform/core/value.h"

namespace platform {

/// Small options by name (language, volumes), in memory and on disk.
class LocalStore {
public:
    /// Reads what was kept under this name; empty when there is nothing.
    explicit LocalStore(std::string_view name);

    /// An object.
    Value data;
    /// Writes the data to disk; false, with a line in the log, when that fails.
    bool flush();
    /// Empties the store, on disk too.
    void clear();

private:
    SavedFile file_;
};

}  // namespace platform
