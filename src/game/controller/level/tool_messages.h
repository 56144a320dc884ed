#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace game {

/// One level from the designer's tool.
struct ToolMessage {
    std::string alias;
    std::string design;
    /// Why it was dropped; then the rest is empty.
    std::string fault;

    bool operator==(const ToolMessage&) const = default;
};

/// Finds the messages in what the tool sends, wherever the bytes are cut:
///
///     length of the alias (4 bytes, the high one first) | alias | the level as JSON | "%end%"
///
/// After a message that cannot be one it reads on behind the next "%end%".
class ToolMessageReader {
public:
    static constexpr std::size_t LONGEST_ALIAS = 256;

    explicit ToolMessageReader(std::size_t longestDesign = 4 << 20) : longestDesign_(longestDesign) {}

    /// The messages that these bytes complete.
    std::vector<ToolMessage> read(std::string_view bytes);

private:
    bool takeMessage(std::vector<ToolMessage>& found);
    bool skipMessage();
    bool drop(std::string fault, std::vector<ToolMessage>& found);
    std::size_t findEnd(std::size_t from);
    void consume(std::size_t count);

    std::size_t longestDesign_;
    std::string waiting_;
    std::size_t searched_ = 0;  // no end begins before this place
    bool skipping_ = false;
};

}  // namespace game
