#include "support/kit_trial.h"

// Finds pre-rasterised files that do harm.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    tryKit({data, data + size});
    return 0;
}
