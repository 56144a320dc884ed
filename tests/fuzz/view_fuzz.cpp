#include <cstddef>
#include <cstdint>

#include "support/view_trial.h"

// Finds compositions, font metrics and particle effects that can neither be shown nor refused. Build and run
// with clang:
//     cmake --preset fuzz && ninja -C build-fuzz fuzz_views
//     build-fuzz/tests/fuzz_views -max_total_time=600 FOUND tests/fuzz/views
// What it finds goes into tests/fuzz/views, which the ordinary tests read.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    tryView({reinterpret_cast<const char*>(data), size});
    return 0;
}
