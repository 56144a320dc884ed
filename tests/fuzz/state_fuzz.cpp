#include <cstddef>
#include <cstdint>

#include "support/data_trials.h"

// Finds saved states that end the game or leave the player stuck.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    trySavedState({data, size});
    return 0;
}
