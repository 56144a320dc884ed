#include "support/kit_trial.h"

// Finds pre-rasterised files that do harm: see level_fuzz.cpp. The program is fuzz_kits, its files lie in
// tests/fuzz/kits.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    tryKit({data, data + size});
    return 0;
}
