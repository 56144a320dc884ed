/*
 * Turns picture files into pixels and back, and bytes into base64, raw deflate data and
 * hexadecimal digests. `decodeImage` picks a decoder by the first bytes; each decoder checks the
 * size before it makes the bitmap, and returns either a picture or the reason for the failure.
 * Bitmaps hold colours already multiplied by their alpha, so PNG is converted on the way in and on
 * the way out. Nothing is shared between calls.
 */
#include "platform/app/codec.h"

#include <gif_lib.h>
#include <openssl/evp.h>
#include <png.h>
#include <turbojpeg.h>
#include <zlib.h>

#include <algorithm>
#include <memory>
#include <numeric>

namespace platform {

namespace {

DecodedImage failed(std::string why) { return {{}, std::move(why)}; }

// Takes 64 bits, so that the unsigned sizes of a PNG do not turn negative on the way.
bool fits(std::int64_t width, std::int64_t height, int largestSide) {
    return width > 0 && height > 0 && width <= largestSide && height <= largestSide;
}

DecodedImage decodePng(ByteView bytes, int largestSide) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    const std::unique_ptr<png_image, decltype(&png_image_free)> freed(&image, &png_image_free);
    // Reads only the header, so the size can be refused before memory is taken for the pixels.
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return failed(image.message);
    if (!fits(image.width, image.height, largestSide)) return failed("the picture is too large");

    // Has to be set between the two calls: it tells the second one which layout to write. The row
    // length of 0 there means rows without gaps.
    image.format = PNG_FORMAT_RGBA;
    DecodedImage made{Bitmap(static_cast<int>(image.width), static_cast<int>(image.height)), {}};
    if (!png_image_finish_read(&image, nullptr, made.bitmap.pixels.data(), 0, nullptr))
        return failed(image.message);
    made.bitmap.multiplyAlpha();
    return made;
}

DecodedImage decodeJpeg(ByteView bytes, int largestSide) {
    const std::unique_ptr<void, decltype(&tjDestroy)> decoder(tjInitDecompress(), &tjDestroy);
    int width = 0, height = 0, sampling = 0, colours = 0;
    const auto size = static_cast<unsigned long>(bytes.size());
    if (!decoder ||
        tjDecompressHeader3(decoder.get(), bytes.data(), size, &width, &height, &sampling, &colours) != 0) {
        return failed(tjGetErrorStr2(decoder.get()));
    }
    if (!fits(width, height, largestSide)) return failed("the picture is too large");

    DecodedImage made{Bitmap(width, height), {}};
    auto* pixels = reinterpret_cast<unsigned char*>(made.bitmap.pixels.data());
    // The decoder fills in a full alpha, so nothing needs to be multiplied as with PNG.
    if (tjDecompress2(decoder.get(), bytes.data(), size, pixels, width, 0, height, TJPF_RGBA, 0) != 0) {
        return failed(tjGetErrorStr2(decoder.get()));
    }
    return made;
}

// Hands the GIF library its input piece by piece. `UserData` points to the view in `decodeGif`,
// which shrinks with each call; at the end of the data the count falls short of `wanted`, and the
// library takes that as an error.
int readGifBytes(GifFileType* gif, GifByteType* to, int wanted) {
    ByteView& rest = *static_cast<ByteView*>(gif->UserData);
    const std::size_t count = std::min(rest.size(), static_cast<std::size_t>(wanted));
    std::copy_n(rest.begin(), count, to);
    rest = rest.subspan(count);
    return static_cast<int>(count);
}

/// Reads on to the first picture of the file; `clear` becomes its transparent colour.
bool findGifPicture(GifFileType& gif, int& clear) {
    for (GifRecordType record;
         DGifGetRecordType(&gif, &record) == GIF_OK && record != TERMINATE_RECORD_TYPE;) {
        if (record == IMAGE_DESC_RECORD_TYPE) return DGifGetImageDesc(&gif) == GIF_OK;
        int kind = 0;
        GifByteType* block = nullptr;
        if (DGifGetExtension(&gif, &kind, &block) != GIF_OK) return false;
        GraphicsControlBlock control;
        // The first byte of a block is its length, the data start after it. If several control
        // blocks come before the picture, the last one counts.
        if (kind == GRAPHICS_EXT_FUNC_CODE && block &&
            DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK)
            clear = control.TransparentColor;
        // The remaining blocks of an extension have to be read, or the next record would be looked
        // for in the middle of them.
        while (block) {
            if (DGifGetExtensionNext(&gif, &block) != GIF_OK) return false;
        }
    }
    return false;
}

/// In the order in which the file holds them. An interlaced one has every eighth first, then those between.
std::vector<int> gifRows(const GifImageDesc& picture) {
    std::vector<int> rows(static_cast<std::size_t>(picture.Height));
    std::iota(rows.begin(), rows.end(), 0);
    // Gives the pass in which a row comes. Ten interlaced rows arrive as 0, 8, then 4, then 2, 6,
    // then 1, 3, 5, 7, 9; the stable sort keeps the order within a pass.
    const auto pass = [](int row) { return row % 8 == 0 ? 0 : row % 4 == 0 ? 1 : row % 2 == 0 ? 2 : 3; };
    if (picture.Interlace) std::ranges::stable_sort(rows, {}, pass);
    return rows;
}

DecodedImage decodeGif(ByteView bytes, int largestSide) {
    const auto close = [](GifFileType* gif) { DGifCloseFile(gif, nullptr); };
    const std::unique_ptr<GifFileType, decltype(close)> gif(DGifOpen(&bytes, readGifBytes, nullptr), close);
    int clear = NO_TRANSPARENT_COLOR;
    if (!gif || !findGifPicture(*gif, clear)) return failed("the GIF holds no picture");
    const GifImageDesc& picture = gif->Image;
    // The picture may reach beyond the screen that the file declares: 100 wide, with a picture of
    // 20 at 90, makes 110. So each row written below has room.
    const int width = std::max(gif->SWidth, picture.Left + picture.Width);
    const int height = std::max(gif->SHeight, picture.Top + picture.Height);
    if (!fits(width, height, largestSide)) return failed("the picture is too large");
    // A palette of the picture's own goes before the one for the whole file.
    const ColorMapObject* palette = picture.ColorMap ? picture.ColorMap : gif->SColorMap;
    if (!palette || picture.Width <= 0) return failed("the GIF is damaged");

    DecodedImage made{Bitmap(width, height), {}};
    std::vector<GifPixelType> line(static_cast<std::size_t>(picture.Width));
    for (const int row : gifRows(picture)) {
        if (DGifGetLine(gif.get(), line.data(), picture.Width) != GIF_OK) return failed("the GIF is damaged");
        std::ranges::transform(line, made.bitmap.row(picture.Top + row) + picture.Left, [&](int index) {
            // An index beyond the palette becomes transparent like the clear colour, instead of
            // reading past the table.
            if (index == clear || index >= palette->ColorCount) return std::uint32_t{0};
            const GifColorType& color = palette->Colors[index];
            return Bitmap::pixel(color.Red, color.Green, color.Blue);
        });
    }
    return made;
}

// Writes two digits for each byte, the higher half first, so 0xaf becomes "af". SHA-1 gives 40
// characters and MD5 gives 32.
std::string digest(const EVP_MD* kind, ByteView bytes) {
    unsigned char value[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    EVP_Digest(bytes.data(), bytes.size(), value, &length, kind, nullptr);
    std::string text;
    for (unsigned int i = 0; i < length; ++i) {
        text += "0123456789abcdef"[value[i] >> 4];
        text += "0123456789abcdef"[value[i] & 15];
    }
    return text;
}

}  // namespace

DecodedImage decodeImage(ByteView bytes, int largestSide) {
    const auto startsWith = [&](std::string_view mark) { return textOf(bytes).starts_with(mark); };
    if (startsWith("\x89PNG")) return decodePng(bytes, largestSide);
    if (startsWith("\xff\xd8\xff")) return decodeJpeg(bytes, largestSide);
    if (startsWith("GIF8")) return decodeGif(bytes, largestSide);
    return failed("no PNG, JPEG or GIF");
}

Bytes encodePng(const Bitmap& bitmap) {
    // PNG keeps the colours beside the alpha.
    std::vector<std::uint32_t> pixels = bitmap.pixels;
    for (std::uint32_t& pixel : pixels) {
        const std::uint32_t alpha = pixel >> 24;
        // With an alpha of 0 there is nothing to divide by, and 255 changes nothing.
        if (alpha == 0 || alpha == 255) continue;
        // Divides by the alpha and rounds: 64 at an alpha of 128 gives (64 * 255 + 64) / 128 =
        // 128. The limit of 255 catches a colour that is larger than its alpha and would spill
        // into the next channel.
        const auto part = [&](int shift) {
            return std::min(255U, ((pixel >> shift & 255) * 255 + alpha / 2) / alpha);
        };
        pixel = part(0) | part(8) << 8 | part(16) << 16 | alpha << 24;
    }
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(bitmap.width);
    image.height = static_cast<png_uint_32>(bitmap.height);
    image.format = PNG_FORMAT_RGBA;
    // An upper bound for the memory; writing replaces it with the real size, to which the bytes
    // are then cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    Bytes bytes(size);
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, pixels.data(), 0, nullptr)) return {};
    bytes.resize(size);
    return bytes;
}

Bytes encodeJpeg(const Bitmap& bitmap, int quality) {
    const std::unique_ptr<void, int (*)(tjhandle)> encoder(tjInitCompress(), tjDestroy);
    if (!encoder || bitmap.empty()) return {};
    // The largest size this picture can take. The flag below forbids the library to allocate
    // another buffer, so `target` keeps pointing into `bytes`.
    unsigned long size = tjBufSize(bitmap.width, bitmap.height, TJSAMP_420);
    Bytes bytes(size);
    unsigned char* target = bytes.data();
    if (tjCompress2(encoder.get(), reinterpret_cast<const unsigned char*>(bitmap.pixels.data()), bitmap.width,
                    0, bitmap.height, TJPF_RGBA, &target, &size, TJSAMP_420, quality, TJFLAG_NOREALLOC) != 0)
        return {};
    bytes.resize(size);
    return bytes;
}

std::string base64(ByteView bytes) {
    // Four characters for every three bytes begun, and one for the zero that OpenSSL adds. Four
    // bytes need 8 + 1 = 9, and the zero is cut off again below.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    const int length = EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes.data(),
                                       static_cast<int>(bytes.size()));
    text.resize(static_cast<std::size_t>(length));
    return text;
}

// Unpacks deflate data without a zlib header, which the negative window size asks for. Damaged
// data, data cut short and a result that would outgrow `limit` give no value.
std::optional<Bytes> inflateRaw(ByteView bytes, std::size_t limit) {
    z_stream stream{};
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) return std::nullopt;
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> ended(&stream, &inflateEnd);

    // A first guess, doubled when it is full: 1000 bytes start with 1000 + 250 + 4096 = 5346, if
    // the limit allows it.
    Bytes out(std::min(limit, bytes.size() + bytes.size() / 4 + 4096));
    std::size_t taken = 0;
    std::size_t made = 0;
    int state = Z_OK;
    while (state != Z_STREAM_END) {
        if (made == out.size()) {
            // The limit is reached and the stream has not reported its end.
            if (made >= limit) return std::nullopt;
            out.resize(std::min(limit, made * 2));
        }
        // zlib counts in 32 bits, so larger data go through in pieces of at most 1 GiB.
        const std::size_t offered = std::min<std::size_t>(bytes.size() - taken, std::size_t{1} << 30);
        const std::size_t room = std::min<std::size_t>(out.size() - made, std::size_t{1} << 30);
        stream.next_in = const_cast<Bytef*>(bytes.data() + taken);
        stream.avail_in = static_cast<uInt>(offered);
        stream.next_out = out.data() + made;
        stream.avail_out = static_cast<uInt>(room);
        state = inflate(&stream, Z_NO_FLUSH);
        taken += offered - stream.avail_in;
        made += room - stream.avail_out;
        // When the input runs out before the end, zlib can make no progress and reports that as an
        // error, so the loop does not run forever.
        if (state != Z_OK && state != Z_STREAM_END) return std::nullopt;
    }
    out.resize(made);
    return out;
}

Bytes deflateRaw(ByteView bytes, int level) {
    z_stream stream{};
    if (deflateInit2(&stream, level, Z_DEFLATED, -MAX_WBITS, 9, Z_DEFAULT_STRATEGY) != Z_OK) return {};
    const std::unique_ptr<z_stream, decltype(&deflateEnd)> ended(&stream, &deflateEnd);
    // The bound is large enough for the whole result, so one call with `Z_FINISH` does it all and
    // no loop is needed.
    Bytes out(deflateBound(&stream, static_cast<uLong>(bytes.size())));
    stream.next_in = const_cast<Bytef*>(bytes.data());
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = out.data();
    stream.avail_out = static_cast<uInt>(out.size());
    deflate(&stream, Z_FINISH);
    out.resize(stream.total_out);
    return out;
}

std::string sha1(ByteView bytes) { return digest(EVP_sha1(), bytes); }
std::string md5(ByteView bytes) { return digest(EVP_md5(), bytes); }

}  // namespace platform
