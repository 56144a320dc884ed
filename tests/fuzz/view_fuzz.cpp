#include <cstddef>
#include <cstdint>

#include "support/view_trial.h"

// Finds compositions, font metrics and particle effects that can neither be shown nor refused.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    tryView({reinterpret_cast<const char*>(data), size});
    return 0;
}
