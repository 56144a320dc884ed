/*
 * Appends text to a raw DEFLATE file without packing the old text again, and packs or unpacks
 * single gzip members. The compressor stays open between appends, and end_ marks where the closing
 * block lies. An append checks the file's size against end_, packs the text, writes it over the
 * closing block and moves end_ on. If the size differs, the readable text is packed afresh
 * together with the new. Reading goes through salvage, which keeps what came out before any
 * damage.
 */
#include "platform/app/packed_text.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <array>

#include "platform/app/codec.h"

namespace platform {

namespace {

/// An empty last block. Each append writes over it, and puts it behind the new text.
constexpr std::array<std::uint8_t, 2> closingBlock{0x03, 0x00};
constexpr std::int64_t closingSize = closingBlock.size();
// Adding 16 tells zlib to expect a gzip header and trailer; a negative window, as in read, means
// neither.
constexpr int gzipWindow = MAX_WBITS + 16;
constexpr std::size_t longestText = std::size_t{256} << 20;

/// Stops at the first byte that makes no sense.
std::string salvage(ByteView bytes, int window) {
    z_stream stream{};
    if (inflateInit2(&stream, window) != Z_OK) return {};
    stream.next_in = const_cast<Bytef*>(bytes.data());
    stream.avail_in = static_cast<uInt>(bytes.size());
    std::string text;
    std::array<char, 1 << 16> piece;
    for (int result = Z_OK; result == Z_OK && text.size() < longestText;) {
        stream.next_out = reinterpret_cast<Bytef*>(piece.data());
        stream.avail_out = piece.size();
        result = inflate(&stream, Z_NO_FLUSH);
        // Appended before the result is looked at, so what was unpacked ahead of an error or a
        // cut-off end is kept. The limit is checked between pieces, so the text may pass it by
        // less than one piece.
        text.append(piece.data(), piece.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    return text;
}

bool writeAt(int file, std::int64_t place, ByteView bytes) {
    const auto size = static_cast<std::int64_t>(bytes.size());
    // Cutting the file behind the new bytes removes leftovers of a longer one.
    return pwrite(file, bytes.data(), bytes.size(), place) == size && ftruncate(file, place + size) == 0;
}

// The low 32 bits, lowest byte first, as gzip wants them: 0x01020304 gives 04 03 02 01.
void addNumber(Bytes& bytes, std::uint64_t number) {
    for (int shift = 0; shift < 32; shift += 8) bytes.push_back(static_cast<std::uint8_t>(number >> shift));
}

}  // namespace

PackedTextFile::PackedTextFile(Path path) : path_(std::move(path)), stream_(std::make_unique<z_stream>()) {
    deflateInit2(stream_.get(), Z_BEST_SPEED, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY);
}

PackedTextFile::~PackedTextFile() { deflateEnd(stream_.get()); }

bool PackedTextFile::append(std::string_view text) {
    const int file = open(path_.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0) return false;

    // It is not as it was left: new, deleted meanwhile, or of a run that began in the same second.
    std::string whole;
    // With end_ at 100 the file must have 102 bytes. A new file has 0, not 2, so the first append
    // comes through here too.
    if (struct stat found{}; fstat(file, &found) != 0 || found.st_size != end_ + closingSize) {
        // The old text is read before anything is written over it, and whole lives on to the end
        // of the append because text now points into it.
        text = whole = read(path_).append(text);
        end_ = 0;
        deflateReset(stream_.get());
    }

    const Bytes packed = pack(text);
    const bool written = writeAt(file, end_, packed);
    if (written) {
        // The closing block is not counted: 50 packed bytes move end_ from 100 to 148, and the
        // file has 150.
        end_ += std::ssize(packed) - closingSize;
    } else {
        // Puts the closing block back at the old end and cuts off what was half written.
        writeAt(file, end_, closingBlock);
        deflateReset(stream_.get());  // later text must not refer to what was lost
    }
    close(file);
    return written;
}

Bytes PackedTextFile::pack(std::string_view text) {
    constexpr std::size_t roomToFlush = 64;
    Bytes packed(deflateBound(stream_.get(), text.size()) + roomToFlush);
    stream_->next_in = const_cast<Bytef*>(bytesOf(text).data());
    stream_->avail_in = static_cast<uInt>(text.size());
    stream_->next_out = packed.data();
    // Room for the closing block is held back, so the copy below fits.
    stream_->avail_out = static_cast<uInt>(packed.size() - closingBlock.size());
    // A sync flush puts out all the text and ends on a whole byte, where the closing block can
    // follow. It keeps the window, so later text may refer back to this.
    deflate(stream_.get(), Z_SYNC_FLUSH);
    return Bytes(packed.data(), std::ranges::copy(closingBlock, stream_->next_out).out);
}

void PackedTextFile::moveTo(Path path) {
    std::error_code ignored;
    std::filesystem::rename(path_, path, ignored);
    // The stream and end_ are kept, so a moved file simply goes on. If the move failed, the size
    // check in append notices a file that does not fit and starts afresh.
    path_ = std::move(path);
}

std::string PackedTextFile::read(const Path& path) {
    const auto bytes = Files::read(path);
    return bytes ? salvage(*bytes, -MAX_WBITS) : "";
}

Bytes gzip(std::string_view text, std::int64_t epochSeconds) {
    constexpr std::uint8_t noFlags = 0, fastest = 4, anySystem = 0;
    Bytes member{0x1f, 0x8b, Z_DEFLATED, noFlags};
    addNumber(member, static_cast<std::uint64_t>(epochSeconds));
    member.push_back(fastest);
    member.push_back(anySystem);
    const Bytes packed = deflateRaw(bytesOf(text), Z_BEST_SPEED);
    member.insert(member.end(), packed.begin(), packed.end());
    // The trailer: the checksum of the unpacked text, then its length modulo 2^32.
    addNumber(member, crc32_z(0, bytesOf(text).data(), text.size()));
    addNumber(member, text.size());
    return member;
}

std::string gunzip(ByteView member) { return salvage(member, gzipWindow); }

}  // namespace platform
