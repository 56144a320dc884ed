/*
 * Builds ThrowErrors that pass their message to a settable witness as they are raised, and logs
 * caught errors before telling a second, separate witness.
 */
#include "platform/core/errors.h"

namespace platform {

std::function<void(const std::string&)> ThrowError::witness;

ThrowError::ThrowError(const std::string& message) : std::runtime_error(message) {
    if (witness) witness(message);
}

std::function<void(const std::string&)> caughtErrorWitness;

void reportCaught(std::string_view what, const std::string& message) {
    Log::error(std::string(what) + ": " + message);
    if (caughtErrorWitness) caughtErrorWitness(message);
}

}  // namespace platform
