#include <cstddef>
#include <cstdint>

#include "fuzz/fair_share.h"

// Finds saved states that end the game or leave the player stuck.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    return tryInTurn(trySavedState, {data, size});
}
