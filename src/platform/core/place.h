#pragma once

#include <string>

namespace platform {

/// Where in the source a call stands: `void wait(double seconds, Place where = Place::here());`
struct Place {
    const char* file;
    int line;
    const char* function;

    static constexpr Place here(const char* file = __builtin_FILE(), int line = __builtin_LINE(),
                                const char* function = __builtin_FUNCTION()) {
        return {file, line, function};
    }
    std::string text() const { return std::string(file) + ":" + std::to_string(line); }
};

}  // namespace platform
