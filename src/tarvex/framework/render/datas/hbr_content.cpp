/*
 * Reads and writes the inflated form of a graphics file: tagged items with the sizes of their
 * images, an end tag, then one length-prefixed encoded picture per image. ContentReader fills the
 * items and images first and the picture ranges afterwards, on top of Reader, whose failure flag
 * lets several fields be read before one check. Images refer to the bytes by offset, so the
 * content can be moved freely. write() puts out the fields in the order in which ContentReader
 * takes them; a change to one needs the same change in the other.
 */
#include "tarvex/framework/render/datas/hbr_content.h"

#include <initializer_list>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace tarvex {
namespace {

// A sheet holds no more than this, and packing it must not take for ever.
constexpr std::size_t maxImages = 16384;
constexpr int maxEdge = 1 << 14;

// The tags of the items, and of their end.
constexpr std::string_view TYPE_SPRITE = "sp";
constexpr std::string_view TYPE_SEQUENCE = "sq";
constexpr std::string_view TYPE_NINE_SLICE = "9s";
constexpr std::string_view END = "end";

// Big-endian numbers and short texts. After the first read beyond the end everything is 0 and `failed` stays
// set.
class Reader {
public:
    explicit Reader(std::span<const uint8_t> bytes) : bytes_(bytes) {}

    bool failed() const { return failed_; }
    std::size_t position() const { return position_; }

    // The bytes 00 00 01 2C give 300. Numbers with the top bit set come out negative, so callers
    // that want a size or a count check the sign before they cast.
    int integer() {
        const auto raw = take(4);
        uint32_t value = 0;
        for (uint8_t byte : raw) value = value << 8 | byte;
        return static_cast<int>(value);
    }

    // The result is a view into the bytes being read; what has to outlive them must be copied.
    std::string_view text() {
        const auto length = take(2);
        // After a failed take() the span is empty, and length[0] would reach outside it.
        if (failed_) return {};
        const auto raw = take(static_cast<std::size_t>(length[0]) << 8 | length[1]);
        return {reinterpret_cast<const char*>(raw.data()), raw.size()};
    }

    std::span<const uint8_t> take(std::size_t count) {
        // Compares with what is left instead of adding to position_, a sum that could overflow.
        // position_ never passes the size, so the subtraction cannot wrap.
        if (failed_ || count > bytes_.size() - position_) {
            failed_ = true;
            return {};
        }
        position_ += count;
        return bytes_.subspan(position_ - count, count);
    }

private:
    std::span<const uint8_t> bytes_;
    std::size_t position_ = 0;
    bool failed_ = false;
};

class ContentReader {
public:
    // The reader looks into content.bytes, so these must be complete before and must not be
    // resized while reading.
    explicit ContentReader(HbrContent& content) : content_(content), in_(content.bytes) {}

    bool read() {
        for (;;) {
            const std::string_view tag = in_.text();
            // This also ends the loop for a file that is cut off: a failed read gives an empty
            // tag, which would otherwise run into `continue` for ever.
            if (in_.failed()) return false;
            if (tag == END) break;
            HbrContent::Item item;
            item.firstImage = content_.images.size();
            if (tag == TYPE_SPRITE) {
                readImage(true);
            } else if (tag == TYPE_SEQUENCE) {
                item.kind = HbrContent::Kind::sequence;
                const int frames = in_.integer();
                if (frames < 0 || static_cast<std::size_t>(frames) > maxImages) return false;
                for (int i = 0; i < frames && !broken_; ++i) readImage(true);
            } else if (tag == TYPE_NINE_SLICE) {
                readNineSlice(item);
            } else {
                continue;  // a tag without fields
            }
            item.name = in_.text();
            // The difference works for every kind. A nine-slice that comes after five images has
            // firstImage 5 and, with its nine parts, imageCount 9; the next item starts at 14.
            item.imageCount = content_.images.size() - item.firstImage;
            if (broken_ || in_.failed()) return false;
            content_.items.push_back(std::move(item));
        }
        return readBlocks();
    }

private:
    void readImage(bool placed) {
        HbrContent::Image image;
        image.width = in_.integer();
        image.height = in_.integer();
        if (placed) {
            image.x = in_.integer();
            image.y = in_.integer();
        }
        // An edge of 16384 still passes, 16385 does not. `broken_` is kept apart from the reader's
        // flag because here the bytes may be present and only the numbers impossible.
        if (in_.failed() || image.width < 0 || image.height < 0 || image.width > maxEdge ||
            image.height > maxEdge || content_.images.size() >= maxImages) {
            broken_ = true;
            return;
        }
        content_.images.push_back(image);
    }

    void readNineSlice(HbrContent::Item& item) {
        item.kind = HbrContent::Kind::nineSlice;
        for (int* edge : {&item.leftWidth, &item.topHeight, &item.rightWidth, &item.bottomHeight})
            *edge = in_.integer();
        for (int part = 0; part < 9 && !broken_; ++part) readImage(false);
        for (int* value : {&item.scaleXOffset, &item.scaleYOffset, &item.gridX, &item.gridY, &item.gridWidth,
                           &item.gridHeight}) {
            *value = in_.integer();
        }
    }

    bool readBlocks() {
        std::unordered_map<std::string_view, std::size_t> known;
        for (std::size_t i = 0; i < content_.images.size(); ++i) {
            HbrContent::Image& image = content_.images[i];
            const int length = in_.integer();
            if (length < 0) return false;
            image.offset = in_.position();
            const auto picture = in_.take(static_cast<std::size_t>(length));
            if (in_.failed()) return false;
            image.length = picture.size();
            const std::string_view bytes(reinterpret_cast<const char*>(picture.data()), picture.size());
            // `known` maps each run of picture bytes to the first image that has it. If images 0
            // and 3 have equal bytes, both lookups give 0; image 3 then gets twin 0 when the sizes
            // agree too, and otherwise itself.
            const HbrContent::Image& twin = content_.images[known.try_emplace(bytes, i).first->second];
            const bool same = twin.width == image.width && twin.height == image.height;
            image.twin = same ? static_cast<std::size_t>(&twin - content_.images.data()) : i;
        }
        return true;
    }

    HbrContent& content_;
    Reader in_;
    bool broken_ = false;
};

class Writer {
public:
    void number(int number) {
        for (int shift = 24; shift >= 0; shift -= 8) out.push_back(static_cast<uint8_t>(number >> shift));
    }
    void numbers(std::initializer_list<int> list) {
        for (int value : list) number(value);
    }
    // The length goes out in two bytes, high byte first, so a text may have up to 65535 bytes.
    void text(std::string_view text) {
        out.push_back(static_cast<uint8_t>(text.size() >> 8));
        out.push_back(static_cast<uint8_t>(text.size()));
        out.insert(out.end(), text.begin(), text.end());
    }

    std::vector<uint8_t> out;
};

}  // namespace

// Any image range the caller has set is replaced: the item starts empty at the end of `images`,
// and addImage() makes it grow.
void HbrContent::addItem(Item item) {
    item.firstImage = images.size();
    item.imageCount = 0;
    items.push_back(std::move(item));
}

// Belongs to the item added last, so addItem() must come first. `encoded` must not be a view into
// `bytes`, since the insertion may move that buffer. `twin` is not worked out here but in read().
void HbrContent::addImage(Image image, std::span<const uint8_t> encoded) {
    image.offset = bytes.size();
    image.length = encoded.size();
    bytes.insert(bytes.end(), encoded.begin(), encoded.end());
    images.push_back(image);
    ++items.back().imageCount;
}

std::vector<uint8_t> HbrContent::write() const {
    Writer to;
    for (const Item& item : items) {
        const auto parts = std::span(images).subspan(item.firstImage, item.imageCount);
        to.text(item.kind == Kind::sprite     ? TYPE_SPRITE
                : item.kind == Kind::sequence ? TYPE_SEQUENCE
                                              : TYPE_NINE_SLICE);
        // Only a sequence states its count. The reader expects exactly one image for a sprite and
        // nine for a nine-slice, so such items must have been given just that many.
        if (item.kind == Kind::sequence) to.number(static_cast<int>(parts.size()));
        if (item.kind == Kind::nineSlice) {
            to.numbers({item.leftWidth, item.topHeight, item.rightWidth, item.bottomHeight});
            for (const Image& part : parts) to.numbers({part.width, part.height});
            to.numbers({item.scaleXOffset, item.scaleYOffset, item.gridX, item.gridY, item.gridWidth,
                        item.gridHeight});
        } else {
            for (const Image& part : parts) to.numbers({part.width, part.height, part.x, part.y});
        }
        to.text(item.name);
    }
    to.text(END);
    // Offsets are not written; the reader finds them again from the lengths, as the pictures
    // follow in the order of `images`.
    for (const Image& image : images) {
        to.number(static_cast<int>(image.length));
        const auto picture = encoded(image);
        to.out.insert(to.out.end(), picture.begin(), picture.end());
    }
    // A member of a local object is not moved implicitly on return; without std::move the whole
    // buffer would be copied.
    return std::move(to.out);
}

std::optional<HbrContent> HbrContent::read(std::vector<uint8_t> inflated) {
    HbrContent content;
    content.bytes = std::move(inflated);
    if (!ContentReader(content).read()) return std::nullopt;
    return content;
}

}  // namespace tarvex
