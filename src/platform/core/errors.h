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

/// Logs an error that ended at a border, and tells the witness of such errors.
void reportCaught(std::string_view what, const std::string& message);
extern std::function<void(const std::string& message)> caughtErrorWitness;

/// The border of an operation: an error inside is logged, and the caller goes on with the next one.
/// Answers whether the operation ran to its end.
template <class F>
bool guarded(std::string_view what, F&& operation) {
    try {
        operation();
        return true;
    } catch (const std::exception& error) {
        reportCaught(what, error.what());
    } catch (...) {
        reportCaught(what, "unknown error");
    }
    return false;
}

}  // namespace platform
