#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <string_view>

#include "game/controller/level/tool_messages.h"

// Finds bytes that upset the link to the level tool, or that it reads differently when they come in pieces.
// What is inside a message is the matter of fuzz_levels.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    constexpr std::size_t longestDesign = 64;  // within the fuzzer's reach
    if (size == 0) return 0;
    const std::size_t piece = data[0] % 16u + 1;
    const std::string_view stream(reinterpret_cast<const char*>(data) + 1, size - 1);

    game::ToolMessageReader reader(longestDesign);
    std::vector<game::ToolMessage> inPieces;
    for (std::size_t at = 0; at < stream.size(); at += piece) {
        for (game::ToolMessage& message : reader.read(stream.substr(at, piece)))
            inPieces.push_back(std::move(message));
    }
    if (inPieces != game::ToolMessageReader(longestDesign).read(stream)) std::abort();
    return 0;
}
