/*
 * Reads and writes zip archives in memory. `readZip` finds the end record, follows the directory
 * it points to, and unpacks each item from the place its directory entry names. One bad entry
 * makes the whole read fail, so callers get no partial list. `writeZip` lays down the items first
 * and gathers the directory beside them, because the directory needs each item's offset and the
 * end record needs the directory's.
 */
#include "platform/app/zip.h"

#include <zlib.h>

#include <initializer_list>

#include "platform/app/codec.h"

namespace platform {

namespace {

constexpr std::uint32_t itemMark = 0x04034b50;
constexpr std::uint32_t directoryMark = 0x02014b50;
constexpr std::uint32_t endMark = 0x06054b50;
constexpr std::size_t itemHead = 30;
constexpr std::size_t directoryHead = 46;
constexpr std::size_t endSize = 22;
constexpr std::size_t longestComment = 0xFFFF;
constexpr std::uint32_t packed = 8;

std::uint32_t checksum(ByteView bytes) {
    return static_cast<std::uint32_t>(crc32_z(0, bytes.data(), bytes.size()));
}

/// Little-endian numbers; a place outside the file reads as a number that fits nowhere.
class Numbers {
public:
    explicit Numbers(ByteView file) : file_(file) {}
    std::uint32_t operator()(std::size_t place, std::size_t size) const {
        // Written as a subtraction so that a huge `place` cannot overflow the sum. The result for
        // a bad place matches none of the marks, and as a size or offset it fails the later range
        // checks.
        if (place > file_.size() || size > file_.size() - place) return 0xFFFFFFFF;
        std::uint32_t number = 0;
        // Goes from the last byte to the first: 50 4b 03 04 in the file gives 0x04034b50.
        for (std::size_t i = size; i-- > 0;) number = (number << 8) | file_[place + i];
        return number;
    }

private:
    ByteView file_;
};

std::optional<std::size_t> findEnd(ByteView file, const Numbers& number) {
    if (file.size() < endSize) return {};
    const std::size_t last = file.size() - endSize;
    // A comment of up to 65535 bytes may follow the end record, so the search starts where there
    // is none and steps back byte by byte.
    for (std::size_t back = 0; back <= std::min(last, longestComment); ++back) {
        if (number(last - back, 4) == endMark) return last - back;
    }
    return {};
}

std::optional<Bytes> unpack(ByteView content, std::uint32_t method, std::size_t size) {
    // Only deflated and stored (0) items are known; any other method fails the read.
    if (method == packed) return inflateRaw(content, size);
    if (method != 0) return {};
    return Bytes(content.begin(), content.end());
}

}  // namespace

std::optional<std::vector<ZipItem>> readZip(ByteView file, std::size_t limit) {
    const Numbers number(file);
    const auto end = findEnd(file, number);
    if (!end) return {};
    std::vector<ZipItem> items;
    std::size_t place = number(*end + 16, 4);
    for (std::uint32_t left = number(*end + 10, 2); left > 0; --left) {
        if (number(place, 4) != directoryMark) return {};
        const std::uint32_t method = number(place + 10, 2), sum = number(place + 16, 4);
        const std::size_t packedSize = number(place + 20, 4), size = number(place + 24, 4);
        const std::size_t nameSize = number(place + 28, 2);
        const std::size_t item = number(place + 42, 4);
        // The `min` keeps the subtraction from wrapping when the entry's head already reaches past
        // the end of the file.
        if (nameSize > file.size() - std::min(file.size(), place + directoryHead)) return {};
        const auto* name = reinterpret_cast<const char*>(file.data()) + place + directoryHead;

        // The declared size is checked before anything is unpacked, against what earlier items
        // have left: with a limit of 100 and items of 60 and 50, the second finds 40 and the read
        // fails.
        if (number(item, 4) != itemMark || size > limit) return {};
        // The lengths of name and extra field come from the item's own head, since its extra field
        // may differ from the one in the directory.
        const std::size_t start = item + itemHead + number(item + 26, 2) + number(item + 28, 2);
        if (start > file.size() || packedSize > file.size() - start) return {};
        auto bytes = unpack(file.subspan(start, packedSize), method, size);
        if (!bytes || bytes->size() != size || checksum(*bytes) != sum) return {};
        limit -= size;
        items.push_back({std::string(name, nameSize), std::move(*bytes)});
        // On to the next entry, past this one's name, extra field and comment.
        place += directoryHead + nameSize + number(place + 30, 2) + number(place + 32, 2);
    }
    return items;
}

Bytes writeZip(const std::vector<ZipItem>& items) {
    Bytes file;
    Bytes directory;
    const auto put = [](Bytes& to, std::size_t size, std::initializer_list<std::size_t> numbers) {
        for (const std::size_t number : numbers) {
            // Lowest byte first, as `Numbers` reads it: 0x0800 in two bytes is written 00 08.
            for (std::size_t i = 0; i < size; ++i) to.push_back(static_cast<std::uint8_t>(number >> (8 * i)));
        }
    };
    constexpr std::size_t version = 20, utf8Names = 0x800, noTime = 0, firstDay = 0x21;
    for (const ZipItem& item : items) {
        const Bytes smaller = deflateRaw(item.bytes);
        // When packing gains nothing the item is stored as it is; an empty one always is.
        const bool isPacked = smaller.size() < item.bytes.size();
        const Bytes& content = isPacked ? smaller : item.bytes;
        const std::size_t start = file.size();
        // The fields that an item's head and its directory entry have in common, in the same
        // order, so that the two cannot disagree.
        const auto describe = [&](Bytes& to) {
            put(to, 2, {version, utf8Names, isPacked ? packed : 0U, noTime, firstDay});
            put(to, 4, {checksum(item.bytes), content.size(), item.bytes.size()});
            put(to, 2, {item.name.size(), 0});
        };
        put(file, 4, {itemMark});
        describe(file);
        file.insert(file.end(), item.name.begin(), item.name.end());
        file.insert(file.end(), content.begin(), content.end());

        put(directory, 4, {directoryMark});
        put(directory, 2, {version});
        describe(directory);
        put(directory, 2, {0, 0, 0});
        // The last number is where the item's head begins, which `readZip` reads back at 42.
        put(directory, 4, {0, start});
        directory.insert(directory.end(), item.name.begin(), item.name.end());
    }
    const std::size_t start = file.size();
    file.insert(file.end(), directory.begin(), directory.end());
    put(file, 4, {endMark});
    put(file, 2, {0, 0, items.size(), items.size()});
    put(file, 4, {directory.size(), start});
    put(file, 2, {0});
    return file;
}

}  // namespace platform
