/*
 * Cuts a stream of bytes into messages, each an alias with its design. read adds the bytes to
 * waiting_ and runs takeMessage, or skipMessage after a fault, until one of them needs more. Both
 * search through findEnd, which keeps its place in searched_; consume sets that back to 0, because
 * it shifts the buffer.
 */
#include "game/controller/level/tool_messages.h"

#include <algorithm>
#include <cstdint>

namespace game {

namespace {

constexpr std::size_t headerSize = 4;
constexpr std::string_view terminator = "%end%";

std::uint32_t bigEndian(std::string_view bytes) {
    std::uint32_t number = 0;
    for (const char byte : bytes) number = number << 8 | static_cast<std::uint8_t>(byte);
    return number;
}

}  // namespace

std::vector<ToolMessage> ToolMessageReader::read(std::string_view bytes) {
    waiting_ += bytes;
    std::vector<ToolMessage> found;
    while (skipping_ ? skipMessage() : takeMessage(found)) {
    }
    return found;
}

/// False when it needs more bytes.
bool ToolMessageReader::takeMessage(std::vector<ToolMessage>& found) {
    if (waiting_.size() < headerSize) return false;
    const std::uint32_t length = bigEndian(std::string_view(waiting_).substr(0, headerSize));
    if (length == 0 || length > LONGEST_ALIAS)
        return drop("its alias would have " + std::to_string(static_cast<std::int32_t>(length)) + " bytes",
                    found);

    const std::size_t start = headerSize + length;
    const std::size_t end = findEnd(start);
    // findEnd never leaves searched_ before start, so the difference cannot wrap. Without an end
    // it counts the bytes searched so far, so a design that is too long is dropped before its end
    // arrives.
    if (searched_ - start > longestDesign_) return drop("it is too long", found);
    if (end == std::string::npos) return false;
    found.push_back({waiting_.substr(headerSize, length), waiting_.substr(start, end - start), {}});
    consume(end + terminator.size());
    return true;
}

bool ToolMessageReader::drop(std::string fault, std::vector<ToolMessage>& found) {
    found.push_back({{}, {}, std::move(fault)});
    skipping_ = true;
    return true;
}

bool ToolMessageReader::skipMessage() {
    const std::size_t end = findEnd(0);
    skipping_ = end == std::string::npos;
    // While no end is found the searched bytes are let go, so a skipped message does not pile up
    // in waiting_.
    consume(skipping_ ? searched_ : end + terminator.size());
    return !skipping_;
}

/// Goes on where it stopped, so that a long message is searched only once.
std::size_t ToolMessageReader::findEnd(std::size_t from) {
    searched_ = std::max(searched_, from);
    const std::size_t end = waiting_.find(terminator, searched_);
    // The last 4 bytes may be the beginning of a terminator that was cut. With 10 bytes and no
    // end, the next search starts at 6.
    const std::size_t undecided = std::min(waiting_.size(), terminator.size() - 1);
    searched_ = end != std::string::npos ? end : std::max(searched_, waiting_.size() - undecided);
    return end;
}

void ToolMessageReader::consume(std::size_t count) {
    waiting_.erase(0, count);
    searched_ = 0;
}

}  // namespace game
