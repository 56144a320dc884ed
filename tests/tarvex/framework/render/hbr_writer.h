/*
 * Appends lengths, texts, numbers and blocks to one buffer, so the order of the calls is the order
 * in the file.
 */
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>
#include <vector>

// Writes the content of pre-rasterised files for tests: `HbrWriter().text("sp").numbers({10, 4, -5,
// -2}).text("btn")`.
class HbrWriter {
public:
    HbrWriter& text(std::string_view text) {
        // The length takes two bytes, high byte first, so a text must stay below 65536 bytes.
        out_.push_back(static_cast<uint8_t>(text.size() >> 8));
        out_.push_back(static_cast<uint8_t>(text.size()));
        out_.insert(out_.end(), text.begin(), text.end());
        return *this;
    }
    HbrWriter& numbers(std::initializer_list<int> numbers) {
        for (int number : numbers) {
            // Highest byte first: 258 becomes 0, 0, 1, 2, and negative numbers keep their two's
            // complement.
            for (int shift = 24; shift >= 0; shift -= 8)
                out_.push_back(static_cast<uint8_t>(number >> shift));
        }
        return *this;
    }
    HbrWriter& block(const std::vector<uint8_t>& bytes) {
        numbers({static_cast<int>(bytes.size())});
        out_.insert(out_.end(), bytes.begin(), bytes.end());
        return *this;
    }
    const std::vector<uint8_t>& bytes() const { return out_; }

private:
    std::vector<uint8_t> out_;
};
