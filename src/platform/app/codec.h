#pragma once

#include <optional>
#include <string>

#include "platform/app/bytes.h"
#include "platform/scene/bitmap.h"

// Packing, pictures and digests. All of it may run on any thread, and takes bytes from anywhere: sizes are
// checked before memory is asked for.

namespace platform {

struct DecodedImage {
    Bitmap bitmap;
    std::string error;  // why there is no bitmap

    explicit operator bool() const { return error.empty(); }
};

/// PNG, JPEG or GIF (its first picture), told by its first bytes.
DecodedImage decodeImage(ByteView bytes, int largestSide = 8192);
Bytes encodePng(const Bitmap& bitmap);
/// What is transparent turns black.
Bytes encodeJpeg(const Bitmap& bitmap, int quality = 80);

/// DEFLATE without a header. Nothing when the bytes are damaged or would grow beyond the limit.
std::optional<Bytes> inflateRaw(ByteView bytes, std::size_t limit = std::size_t{256} << 20);
/// Level 1 is quick, 9 is small.
Bytes deflateRaw(ByteView bytes, int level = 6);

std::string base64(ByteView bytes);

/// In lower-case hexadecimal digits.
std::string sha1(ByteView bytes);
std::string md5(ByteView bytes);

}  // namespace platform
