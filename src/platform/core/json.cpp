/*
 * Turns JSON text into a tree of Values and such a tree back into text. In reading, rapidjson
 * calls Builder token by token: plain values go on a stack at once, and a list or object collects
 * its finished children from the top of that stack when it closes. A handler that answers false
 * stops the parse, which is how too deep nesting and half characters are refused. Writing walks
 * the tree recursively and appends to one string.
 */
#include <rapidjson/error/en.h>
#include <rapidjson/memorystream.h>
#include <rapidjson/reader.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <optional>

#include "platform/core/value.h"

namespace platform {

namespace {

/// Deeper data is hostile, not ours: it would exhaust the stack of whoever walks it.
constexpr std::size_t deepest = 200;

/// The reader lets the second half of a character pass alone, which no text may hold.
bool hasHalfCharacter(std::string_view text) {
    // Surrogates, U+D800 to U+DFFF, would be 0xED followed by 0xA0 or more in UTF-8. 0xED with a
    // lower second byte is an ordinary letter, so the search goes on.
    for (std::size_t at = text.find('\xed'); at != text.npos; at = text.find('\xed', at + 1)) {
        if (at + 1 < text.size() && static_cast<unsigned char>(text[at + 1]) >= 0xa0) return true;
    }
    return false;
}

/// The reader hands numbers on as they are written: its own way of reading them crashes on some odd ones.
/// Nothing for what is too large; what is too small to be told from 0 is 0.
std::optional<double> numberOf(std::string_view text) {
    const char* const end = text.data() + text.size();
    double number = 0;
    // from_chars reports too large and too small with the same code, so numbers in range leave
    // here and the rest need a second look.
    if (std::from_chars(text.data(), end, number).ec != std::errc::result_out_of_range) return number;
    long double wider = 0;
    std::from_chars(text.data(), end, wider);
    if (std::abs(wider) > 1) return {};
    return 0;
}

/// Finished values wait on one stack until their list or object ends, which then has its size from the start.
class Builder : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Builder> {
public:
    // Call it once, after a parse that succeeded: the stack then holds the root value alone. After
    // a failed parse it may be empty.
    Value takeResult() { return std::move(stack_.front().second); }

    bool Null() { return put(nullptr); }
    bool Bool(bool flag) { return put(flag); }
    // Numbers arrive here as raw text because parseJson sets kParseNumbersAsStringsFlag.
    bool RawNumber(const char* text, rapidjson::SizeType length, bool) {
        const std::optional<double> number = numberOf({text, length});
        return number && put(*number);
    }
    bool String(const char* text, rapidjson::SizeType length, bool) {
        const std::string_view whole(text, length);
        return !hasHalfCharacter(whole) && put(whole);
    }

    bool StartObject() { return open(); }
    // The key waits in key_ for its value: put takes it for a plain value, while open lays it
    // aside for a list or object.
    bool Key(const char* name, rapidjson::SizeType length, bool) {
        key_.assign(name, length);
        return !hasHalfCharacter(key_);
    }
    bool EndObject(rapidjson::SizeType size) {
        // set writes a repeated key into the place of the first one, so {"a":1,"b":2,"a":3}
        // becomes a = 3, b = 2.
        Value object = Value::object();
        for (auto& [key, field] : latest(size)) object.set(key, std::move(field));  // of equal keys the last
        return close(std::move(object), size);
    }
    bool StartArray() { return open(); }
    bool EndArray(rapidjson::SizeType size) {
        Value::List items;
        items.reserve(size);
        for (auto& [key, item] : latest(size)) items.push_back(std::move(item));
        return close(std::move(items), size);
    }

private:
    bool put(Value value) {
        stack_.emplace_back(std::move(key_), std::move(value));
        // A moved-from string has no certain content; without this an item of a list could get an
        // old key.
        key_.clear();
        return true;
    }
    // The children use key_ for themselves, so the key of the list or object is kept here until
    // close. The number of kept keys is also the depth: the 201st open level is refused.
    bool open() {
        openKeys_.push_back(std::move(key_));
        key_.clear();
        return openKeys_.size() <= deepest;
    }
    // A view into the stack, good until close shrinks it; the children must be moved out before
    // that.
    std::span<Value::Field> latest(std::size_t count) { return std::span(stack_).last(count); }
    bool close(Value value, std::size_t size) {
        // The children go first, then their parent takes their place under its own key. For [1,2]
        // the stack shrinks from two entries to none and grows to one, the list.
        stack_.resize(stack_.size() - size);
        key_ = std::move(openKeys_.back());
        openKeys_.pop_back();
        return put(std::move(value));
    }

    std::vector<Value::Field> stack_;
    std::string key_;  // of the next value
    std::vector<std::string> openKeys_;
};

void writeText(std::string& out, std::string_view text) {
    out += '"';
    for (const char letter : text) {
        switch (letter) {
            case '"':
                out += "\\\"";
                break;
            case '\\':
                out += "\\\\";
                break;
            case '\n':
                out += "\\n";
                break;
            case '\r':
                out += "\\r";
                break;
            case '\t':
                out += "\\t";
                break;
            default:
                // The cast matters where char is signed: bytes of letters beyond ASCII would be
                // negative there and be taken for control characters.
                if (static_cast<unsigned char>(letter) < 0x20) {
                    char code[8];
                    std::snprintf(code, sizeof code, "\\u%04x", static_cast<unsigned>(letter));
                    out += code;
                } else {
                    out += letter;
                }
        }
    }
    out += '"';
}

// `level` is the depth of the value being written. A negative indent puts everything on one line;
// 0 still breaks lines but adds no spaces.
void write(std::string& out, const Value& value, int indent, int level) {
    const auto newLine = [&](int depth) {
        if (indent < 0) return;
        out += '\n';
        out.append(static_cast<std::size_t>(indent * depth), ' ');
    };
    switch (value.kind()) {
        case Value::Kind::absent:
        case Value::Kind::null:
            out += "null";
            break;
        case Value::Kind::flag:
            out += value.asFlag() ? "true" : "false";
            break;
        case Value::Kind::number:
            // JSON has no way to write NaN or infinity.
            out += std::isfinite(value.asNumber()) ? numberText(value.asNumber()) : "null";
            break;
        case Value::Kind::text:
            writeText(out, value.asText());
            break;
        case Value::Kind::list: {
            out += '[';
            bool first = true;
            for (const Value& item : value.items()) {
                // The flag puts a comma before each item but the first. It stays true for an empty
                // list, which is then written as [] without a line break.
                if (!std::exchange(first, false)) out += ',';
                newLine(level + 1);
                write(out, item, indent, level + 1);
            }
            if (!first) newLine(level);
            out += ']';
            break;
        }
        case Value::Kind::object: {
            out += '{';
            bool first = true;
            for (const auto& [key, field] : value.fields()) {
                // Skipped before the comma is decided, so no stray comma is left. In a list an
                // absent item becomes null instead, which keeps the positions of the items after
                // it.
                if (field.isAbsent()) continue;
                if (!std::exchange(first, false)) out += ',';
                newLine(level + 1);
                writeText(out, key);
                out += indent < 0 ? ":" : ": ";
                write(out, field, indent, level + 1);
            }
            if (!first) newLine(level);
            out += '}';
            break;
        }
    }
}

/// "at line 2, column 7: ", for what begins after this text.
std::string placeIn(std::string_view before) {
    const auto line = std::count(before.begin(), before.end(), '\n') + 1;
    // Without a line break rfind gives npos, and npos + 1 wraps round to 0: after "ab" the column
    // is 2 - 0 + 1 = 3. Columns count bytes, not letters.
    const std::size_t column = before.size() - (before.rfind('\n') + 1) + 1;
    return "at line " + std::to_string(line) + ", column " + std::to_string(column) + ": ";
}

}  // namespace

Value parseJson(std::string_view text, std::string* error) {
    constexpr std::string_view byteOrderMark = "\xef\xbb\xbf";
    // The reader would take the mark for a broken value. Its offsets count from behind the mark,
    // so start is added again for the error's place.
    const std::size_t start = text.starts_with(byteOrderMark) ? byteOrderMark.size() : 0;
    rapidjson::MemoryStream stream(text.data() + start, text.size() - start);
    rapidjson::Reader reader;
    Builder builder;
    constexpr unsigned flags = rapidjson::kParseNumbersAsStringsFlag | rapidjson::kParseValidateEncodingFlag;
    const rapidjson::ParseResult result = reader.Parse<flags>(stream, builder);
    if (result) return builder.takeResult();
    if (error)
        *error =
            placeIn(text.substr(0, start + result.Offset())) + rapidjson::GetParseError_En(result.Code());
    // Failure gives an absent value, which differs from the null that the text "null" gives.
    // `error` is written on failure only.
    return {};
}

std::string toJson(const Value& value, int indent) {
    std::string out;
    write(out, value, indent, 0);
    return out;
}

}  // namespace platform
