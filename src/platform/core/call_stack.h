#pragma once

#include <string>

// Calls as text: a line "at FUNCTION" for each, the innermost first.

namespace platform {

/// Those that lead to the caller, less the innermost `skipped`.
std::string callStack(int skipped = 0);
/// Those in which this thread's latest exception was thrown, whoever threw it.
std::string stackOfLatestError();

}  // namespace platform
