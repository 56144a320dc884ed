#include <cstddef>
#include <cstdint>
#include <string_view>

#include "platform/core/errors.h"
#include "support/level_trial.h"

// Finds level objects that the engine can neither read nor refuse. Build and run with clang:
//     cmake --preset fuzz && ninja -C build-fuzz fuzz_levels
//     build-fuzz/tests/fuzz_levels -max_total_time=600 FOUND tests/fuzz/levels
// What it finds goes into tests/fuzz/levels, which the ordinary tests read.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    tryLevel({reinterpret_cast<const char*>(data), size});
    return 0;
}
