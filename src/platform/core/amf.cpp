/*
 * Turns AMF3 bytes into a Value tree and back. Reader::read() takes a marker byte and hands on to
 * the method for that kind, which calls read() again for what is nested. Non-empty texts, values
 * and traits that come in full are numbered in tables as they come, and later references name
 * those numbers, so both sides must number alike. The tables serve one message: each call makes a
 * new Reader or Writer.
 */
#include <bit>
#include <cmath>
#include <cstring>
#include <stdexcept>
#include <unordered_map>

#include "platform/core/value.h"

namespace platform {

namespace {

enum Marker : std::uint8_t {
    undefinedMark = 0x00,
    nullMark = 0x01,
    falseMark = 0x02,
    trueMark = 0x03,
    integerMark = 0x04,
    doubleMark = 0x05,
    textMark = 0x06,
    dateMark = 0x08,
    listMark = 0x09,
    objectMark = 0x0A,
};

constexpr int deepest = 200;
/// A reference repeats all that it refers to: a few bytes could stand for more than any memory holds, or nest
/// deeper than any stack.
constexpr std::size_t mostValues = 10'000'000;
constexpr double integerLimit = 1 << 28;

/// Reads one value; every length is checked against the bytes that are there.
class Reader {
public:
    explicit Reader(std::span<const std::uint8_t> bytes) : bytes_(bytes) {}

    Value read() {
        if (++depth_ > deepest) throw std::runtime_error("nested too deep");
        ++count_;
        Value value = readMarked();
        --depth_;
        return value;
    }
    bool atEnd() const { return place_ == bytes_.size(); }

private:
    struct Traits {
        std::vector<std::string> members;
        bool dynamic = false;
    };
    struct Known {
        Value value = nullptr;
        std::size_t count = 0;  // of the values in it
    };

    Value readMarked() {
        switch (byte()) {
            case undefinedMark:
                return {};
            case nullMark:
                return nullptr;
            case falseMark:
                return false;
            case trueMark:
                return true;
            case integerMark: {
                const std::uint32_t bits = number29();
                // Moves bit 28, the sign, to the top and back down, which fills the upper bits
                // with it: 0x1FFFFFFF becomes -8 and then -1.
                return static_cast<int>(bits << 3) >> 3;
            }
            case doubleMark:
                return real();
            case textMark:
                return text();
            case dateMark:
                return date();
            case listMark:
                return list();
            case objectMark:
                return object();
            default:
                throw std::runtime_error("unknown kind of data");
        }
    }

    std::uint8_t byte() {
        if (place_ >= bytes_.size()) throw std::runtime_error("the data end too early");
        return bytes_[place_++];
    }

    // Seven bits a byte, high bits first; a set top bit says that more follow, so 0x81 0x00 gives
    // 128. A fourth byte gives all its eight bits, which makes 29.
    std::uint32_t number29() {
        std::uint32_t number = 0;
        for (int i = 0; i < 3; ++i) {
            const std::uint8_t next = byte();
            number = (number << 7) | (next & 0x7FU);
            if (next < 0x80) return number;
        }
        return (number << 8) | byte();
    }

    double real() {
        std::uint64_t bits = 0;
        for (int i = 0; i < 8; ++i) bits = (bits << 8) | byte();
        return std::bit_cast<double>(bits);
    }

    // The lowest bit of the head parts a length from a reference: 7 means that three bytes follow,
    // 4 means entry 2 of texts_. Empty texts get no entry; with one, later references would be
    // off.
    std::string text() {
        const std::uint32_t head = number29();
        if ((head & 1U) == 0) return known(texts_, head >> 1);
        const std::size_t length = head >> 1;
        if (length > bytes_.size() - place_) throw std::runtime_error("a text runs past the end");
        std::string read(reinterpret_cast<const char*>(bytes_.data()) + place_, length);
        place_ += length;
        if (!read.empty()) texts_.push_back(read);
        return read;
    }

    // A date becomes a plain number, but takes a place in values_ as lists and objects do, since
    // references count all three together.
    Value date() {
        const std::uint32_t head = number29();
        if ((head & 1U) == 0) return repeated(head >> 1);
        values_.push_back({real(), 1});
        return values_.back().value;
    }

    Value list() {
        const std::uint32_t head = number29();
        if ((head & 1U) == 0) return repeated(head >> 1);
        const std::size_t length = head >> 1;
        // An item takes at least one byte, so a greater length cannot be true and is refused
        // before the loop.
        if (length > bytes_.size() - place_) throw std::runtime_error("a list runs past the end");
        const std::size_t own = values_.size(), before = count_;
        // The place is taken before the items are read, since a list is numbered ahead of what it
        // holds. It is kept as an index, because nested values can make the vector move.
        values_.emplace_back();
        Value named = Value::object();
        for (std::string key = text(); !key.empty(); key = text()) named.set(key, read());
        Value result = Value::list();
        for (std::size_t i = 0; i < length; ++i) result.push(read());
        if (named.size() > 0) {
            for (std::size_t i = 0; i < length; ++i) named.set(std::to_string(i), result.at(i));
            result = std::move(named);
        }
        // The list itself is not in this count: one of three numbers gets 3, and a reference to it
        // adds 4 in all, 1 in read() and 3 in repeated().
        values_[own] = {result, count_ - before};
        return result;
    }

    Value object() {
        const std::uint32_t head = number29();
        if ((head & 1U) == 0) return repeated(head >> 1);
        // A copy, because nested objects may add to traits_ and move its entries while the members
        // are being read.
        const Traits traits = readTraits(head);
        const std::size_t own = values_.size(), before = count_;
        values_.emplace_back();  // an object that holds itself reads as null there
        Value result = Value::object();
        for (const auto& member : traits.members) result.set(member, read());
        if (traits.dynamic) {
            for (std::string key = text(); !key.empty(); key = text()) result.set(key, read());
        }
        values_[own] = {result, count_ - before};
        return result;
    }

    // In the head, bit 1 means traits in full, bit 2 an own form, bit 3 further named fields; the
    // rest is the number of fixed names. 0x23 thus means two fixed names and nothing after them.
    Traits readTraits(std::uint32_t head) {
        if ((head & 2U) == 0) return known(traits_, head >> 2);
        if ((head & 4U) != 0) throw std::runtime_error("data of a class that has its own form");
        Traits traits;
        traits.dynamic = (head & 8U) != 0;
        text();  // the class name: all objects are plain here
        const std::size_t count = head >> 4;
        if (count > bytes_.size() - place_) throw std::runtime_error("a list of names runs past the end");
        for (std::size_t i = 0; i < count; ++i) traits.members.push_back(text());
        traits_.push_back(traits);
        return traits;
    }

    // Charges a reference for all it stands for. Were each list to hold two references to the one
    // before, the count would double at every level, and fewer than thirty lists would pass the
    // limit.
    Value repeated(std::size_t index) {
        const Known& its = known(values_, index);
        count_ += its.count;
        if (count_ > mostValues) throw std::runtime_error("references without end");
        return its.value;
    }

    template <class T>
    static const T& known(const std::vector<T>& table, std::size_t index) {
        if (index >= table.size()) throw std::runtime_error("a reference to nothing");
        return table[index];
    }

    std::span<const std::uint8_t> bytes_;
    std::size_t place_ = 0;
    int depth_ = 0;
    std::size_t count_ = 0;  // of all values so far, the repeated ones included
    std::vector<std::string> texts_;
    std::vector<Known> values_;
    std::vector<Traits> traits_;
};

class Writer {
public:
    std::vector<std::uint8_t> out;

    void write(const Value& value) {
        switch (value.kind()) {
            case Value::Kind::absent:
                out.push_back(undefinedMark);
                break;
            case Value::Kind::null:
                out.push_back(nullMark);
                break;
            case Value::Kind::flag:
                out.push_back(value.asFlag() ? trueMark : falseMark);
                break;
            case Value::Kind::number:
                number(value.asNumber());
                break;
            case Value::Kind::text:
                out.push_back(textMark);
                text(value.asText());
                break;
            case Value::Kind::list:
                out.push_back(listMark);
                number29(static_cast<std::uint32_t>(value.size() << 1) | 1U);
                text({});
                for (const Value& item : value.items()) write(item);
                break;
            case Value::Kind::object:
                object(value);
                break;
        }
    }

private:
    void object(const Value& value) {
        out.push_back(objectMark);
        // The flag is set before the fields are written, as an object within this one must already
        // refer to the traits.
        if (std::exchange(traitsWritten_, true)) {
            number29(0x01);  // the one set of traits that all objects share
        } else {
            // Binary 1011: object and traits in full, fields by name until an empty one, no fixed
            // names. The empty text is the class name.
            number29(0x0B);
            text({});
        }
        for (const auto& [key, field] : value.fields()) {
            // An empty key would end the object early. An absent field is left out, whereas
            // write() keeps one in a list, where it holds a place.
            if (key.empty() || field.isAbsent()) continue;
            text(key);
            write(field);
        }
        text({});
    }

    // Whole numbers in range go as integers. Negative zero would lose its sign there, and NaN and
    // the infinities fail the tests, so these go as doubles.
    void number(double number) {
        if (number == std::floor(number) && number >= -integerLimit && number < integerLimit &&
            !(number == 0 && std::signbit(number))) {
            out.push_back(integerMark);
            number29(static_cast<std::uint32_t>(static_cast<int>(number)) & 0x1FFFFFFFU);
            return;
        }
        out.push_back(doubleMark);
        const auto bits = std::bit_cast<std::uint64_t>(number);
        for (int shift = 56; shift >= 0; shift -= 8) out.push_back(static_cast<std::uint8_t>(bits >> shift));
    }

    // The reverse of Reader::number29, for numbers below 2 to the 29th: 300 gives 0x82 0x2C. With
    // four bytes the shifts are 22, 15 and 8, since the last byte holds eight bits.
    void number29(std::uint32_t number) {
        if (number >= 0x200000U) {
            out.push_back(static_cast<std::uint8_t>(0x80U | (number >> 22)));
            out.push_back(static_cast<std::uint8_t>(0x80U | (number >> 15)));
            out.push_back(static_cast<std::uint8_t>(0x80U | (number >> 8)));
            out.push_back(static_cast<std::uint8_t>(number));
            return;
        }
        if (number >= 0x4000U) out.push_back(static_cast<std::uint8_t>(0x80U | (number >> 14)));
        if (number >= 0x80U) out.push_back(static_cast<std::uint8_t>(0x80U | (number >> 7)));
        out.push_back(static_cast<std::uint8_t>(number & 0x7FU));
    }

    void text(const std::string& text) {
        if (!text.empty()) {
            // A text's number is the size before it goes in, so a repeat of the third text is
            // written as 4.
            const auto [known, added] = texts_.emplace(text, texts_.size());
            if (!added) return number29(static_cast<std::uint32_t>(known->second << 1));
        }
        number29(static_cast<std::uint32_t>(text.size() << 1) | 1U);
        out.insert(out.end(), text.begin(), text.end());
    }

    std::unordered_map<std::string, std::size_t> texts_;
    bool traitsWritten_ = false;
};

}  // namespace

// An absent value is also what undefinedMark reads as, so only `error` tells a failure apart; it
// is left alone on success. Bytes after the first value count as a failure.
Value parseAmf(std::span<const std::uint8_t> bytes, std::string* error) {
    try {
        Reader reader(bytes);
        Value value = reader.read();
        if (reader.atEnd()) return value;
        throw std::runtime_error("more data follow the end");
    } catch (const std::runtime_error& failure) {
        if (error) *error = failure.what();
        return {};
    }
}

std::vector<std::uint8_t> toAmf(const Value& value) {
    Writer writer;
    writer.write(value);
    return std::move(writer.out);
}

}  // namespace platform
