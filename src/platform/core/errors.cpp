#include "platform/core/errors.h"

namespace platform {

std::function<void(const std::string&)> ThrowError::witness;

ThrowError::ThrowError(const std::string& message) : std::runtime_error(message) {
    if (witness) witness(message);
}

}  // namespace platform
