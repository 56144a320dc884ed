#pragma once

#include <exception>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "platform/core/log.h"

namespace platform {

/// An error of use: it ends the operation in hand, never the game.
class ThrowError : public std::runtime_error {
public:
    explicit ThrowError(const std::string& message);

    /// Told of every such error when it is raised; the framework writes it to the log files.
    static std::function<void(const std::string& message)> witness;
};

/// The border of an operation: an error inside is logged, and the caller goes on with the next one.
/// Answers whether the operation ran to its end.
template <class F>
bool guarded(std::string_view what, F&& operation) {
    try {
        operation();
        return true;
    } catch (const std::exception& error) {
        Log::error(std::string(what) + ": " + error.what());
    } catch (...) {
        Log::error(std::string(what) + ": unknown error");
    }
    return false;
}

}  // namespace platform
