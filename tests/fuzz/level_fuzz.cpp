#include <cstddef>
#include <cstdint>
#include <string_view>

#include "support/level_trial.h"

// Finds level objects that the engine can neither read nor refuse.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    tryLevel({reinterpret_cast<const char*>(data), size});
    return 0;
}
