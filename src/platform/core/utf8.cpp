/*
 * Converts between UTF-8 bytes and code points, six bits at a time, without checking validity.
 */
#include "platform/core/utf8.h"

namespace platform {

std::u32string decodeUtf8(std::string_view text) {
    std::u32string codes;
    for (std::size_t i = 0; i < text.size();) {
        const auto first = static_cast<unsigned char>(text[i++]);
        const int more = first < 0xC0 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
        // The mask keeps the lead byte's own bits: 0x1F, 0x0F or 0x07 for one, two or three more
        // bytes.
        char32_t code = more == 0 ? first : first & (0x3FU >> more);
        // Stops at a byte that continues nothing, so a cut-off letter does not swallow the next.
        for (int k = 0; k < more && i < text.size() && (static_cast<unsigned char>(text[i]) & 0xC0U) == 0x80;
             ++k) {
            code = code << 6 | (static_cast<unsigned char>(text[i++]) & 0x3FU);
        }
        codes.push_back(code);
    }
    return codes;
}

std::string encodeUtf8(std::u32string_view letters) {
    constexpr char32_t leads[]{0, 0xC0, 0xE0, 0xF0};
    std::string text;
    for (const char32_t code : letters) {
        int more = code < 0x80 ? 0 : code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
        // U+20AC has two more bytes: 0xE2, then 0x82 and 0xAC.
        text += static_cast<char>(leads[more] | code >> 6 * more);
        while (more-- > 0) text += static_cast<char>(0x80 | (code >> 6 * more & 0x3F));
    }
    return text;
}

}  // namespace platform
