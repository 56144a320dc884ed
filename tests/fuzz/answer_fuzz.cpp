#include <cstddef>
#include <cstdint>

#include "fuzz/fair_share.h"

// Finds answers of the server that end the game or leave the player stuck.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    return tryInTurn(tryServerAnswers, {data, size});
}
