#include <cmath>
#include <cstdio>
#include <nlohmann/json.hpp>

#include "platform/core/value.h"

namespace platform {

namespace {

/// Deeper data is hostile, not ours: it would exhaust the stack of whoever walks it.
constexpr std::size_t deepest = 200;

class Builder {
public:
    Value result;
    std::string failure;

    bool null() { return put(nullptr); }
    bool boolean(bool flag) { return put(flag); }
    bool number_integer(std::int64_t number) { return put(number); }
    bool number_unsigned(std::uint64_t number) { return put(number); }
    bool number_float(double number, const std::string&) { return put(number); }
    bool string(std::string& text) { return put(std::move(text)); }
    bool binary(nlohmann::json::binary_t&) { return false; }

    bool start_object(std::size_t) { return open(Value::object()); }
    bool key(std::string& name) {
        open_.back().key = std::move(name);
        return true;
    }
    bool end_object() { return close(); }
    bool start_array(std::size_t) { return open(Value::list()); }
    bool end_array() { return close(); }

    bool parse_error(std::size_t place, const std::string&, const nlohmann::json::exception& error) {
        failure = "at byte " + std::to_string(place) + ": " + error.what();
        return false;
    }

private:
    struct Open {
        Value value;
        std::string key;
    };

    bool put(Value value) {
        if (open_.empty()) {
            result = std::move(value);
        } else if (open_.back().value.isList()) {
            open_.back().value.push(std::move(value));
        } else {
            open_.back().value.set(open_.back().key,
                                   std::move(value));  // of a repeated key the last is in force
        }
        return true;
    }
    bool open(Value value) {
        if (open_.size() >= deepest) {
            failure = "nested too deep";
            return false;
        }
        open_.push_back({std::move(value), {}});
        return true;
    }
    bool close() {
        Value done = std::move(open_.back().value);
        open_.pop_back();
        return put(std::move(done));
    }

    std::vector<Open> open_;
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
            out += std::isfinite(value.asNumber()) ? numberText(value.asNumber()) : "null";
            break;
        case Value::Kind::text:
            writeText(out, value.asText());
            break;
        case Value::Kind::list: {
            out += '[';
            bool first = true;
            for (const Value& item : value.items()) {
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

}  // namespace

Value parseJson(std::string_view text, std::string* error) {
    Builder builder;
    if (nlohmann::json::sax_parse(text.begin(), text.end(), &builder)) return builder.result;
    if (error) *error = builder.failure;
    return {};
}

std::string toJson(const Value& value, int indent) {
    std::string out;
    write(out, value, indent, 0);
    return out;
}

}  // namespace platform
