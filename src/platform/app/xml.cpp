#include "platform/app/xml.h"

#include <cstdlib>

namespace platform {

namespace {

constexpr int deepest = 64;
constexpr std::string_view blanks = " \t\r\n";

void appendUtf8(std::string& text, unsigned long code) {
    const auto part = [&](unsigned long bits) { text += static_cast<char>(bits); };
    if (code < 0x80) {
        part(code);
    } else if (code < 0x800) {
        part(0xc0 | code >> 6), part(0x80 | (code & 63));
    } else if (code < 0x10000) {
        part(0xe0 | code >> 12), part(0x80 | (code >> 6 & 63)), part(0x80 | (code & 63));
    } else if (code < 0x110000) {
        part(0xf0 | code >> 18), part(0x80 | (code >> 12 & 63)), part(0x80 | (code >> 6 & 63)),
            part(0x80 | (code & 63));
    }
}

std::string unescaped(std::string_view raw) {
    constexpr std::pair<std::string_view, char> named[] = {
        {"lt", '<'}, {"gt", '>'}, {"amp", '&'}, {"quot", '"'}, {"apos", '\''}};
    std::string text;
    while (!raw.empty()) {
        const std::size_t end = raw.front() == '&' ? raw.find(';') : std::string_view::npos;
        if (end == std::string_view::npos) {
            const std::size_t plain = std::min(raw.find('&', 1), raw.size());
            text += raw.substr(0, plain);
            raw.remove_prefix(plain);
            continue;
        }
        const std::string entity(raw.substr(1, end - 1));
        raw.remove_prefix(end + 1);
        if (entity.starts_with("#x")) {
            appendUtf8(text, std::strtoul(entity.c_str() + 2, nullptr, 16));
        } else if (entity.starts_with("#")) {
            appendUtf8(text, std::strtoul(entity.c_str() + 1, nullptr, 10));
        }
        for (const auto& [name, character] : named) {
            if (entity == name) text += character;
        }
    }
    return text;
}

class Reader {
public:
    explicit Reader(std::string_view text) : rest_(text) {}

    bool document(XmlElement& root) {
        return skipToElement() && element(root, 0) && !skipToElement() && rest_.empty();
    }

private:
    bool take(std::string_view mark) {
        if (!rest_.starts_with(mark)) return false;
        rest_.remove_prefix(mark.size());
        return true;
    }
    std::string_view takeUntil(std::string_view marks) {
        const std::string_view found = rest_.substr(0, rest_.find_first_of(marks));
        rest_.remove_prefix(found.size());
        return found;
    }
    void skipBlanks() { rest_.remove_prefix(std::min(rest_.find_first_not_of(blanks), rest_.size())); }
    bool skipPast(std::string_view mark) {
        const std::size_t place = rest_.find(mark);
        if (place == std::string_view::npos) return false;
        rest_.remove_prefix(place + mark.size());
        return true;
    }

    bool skipToElement() {
        take("\xef\xbb\xbf");
        for (;;) {
            skipBlanks();
            if (take("<?")) {
                if (!skipPast("?>")) return false;
            } else if (take("<!--")) {
                if (!skipPast("-->")) return false;
            } else if (take("<!")) {
                if (!skipPast(">")) return false;
            } else {
                return rest_.starts_with('<');
            }
        }
    }

    // At its "<".
    bool element(XmlElement& made, int depth) {
        if (depth > deepest || !take("<")) return false;
        made.name = takeUntil(" \t\r\n/>");
        if (made.name.empty()) return false;
        for (;;) {
            skipBlanks();
            if (take("/>")) return true;
            if (take(">")) break;
            std::string name(takeUntil("= \t\r\n/>"));
            skipBlanks();
            if (name.empty() || !take("=")) return false;
            skipBlanks();
            const std::string_view quote = rest_.substr(0, 1);
            if (quote != "\"" && quote != "'") return false;
            rest_.remove_prefix(1);
            made.attributes.emplace_back(std::move(name), unescaped(takeUntil(quote)));
            if (!take(quote)) return false;
        }
        return contents(made, depth);
    }

    bool contents(XmlElement& made, int depth) {
        while (!rest_.empty()) {
            made.text += unescaped(takeUntil("<"));
            if (take("</")) {
                const bool closes = takeUntil("> \t\r\n") == made.name;
                skipBlanks();
                return closes && take(">");
            }
            if (take("<!--")) {
                if (!skipPast("-->")) return false;
            } else if (take("<![CDATA[")) {
                const std::size_t end = rest_.find("]]>");
                if (end == std::string_view::npos) return false;
                made.text += rest_.substr(0, end);
                rest_.remove_prefix(end + 3);
            } else if (!element(made.children.emplace_back(), depth + 1)) {
                return false;
            }
        }
        return false;
    }

    std::string_view rest_;
};

}  // namespace

const XmlElement* XmlElement::child(std::string_view childName) const {
    for (const XmlElement& element : children) {
        if (element.name == childName) return &element;
    }
    return nullptr;
}

std::string_view XmlElement::attribute(std::string_view attributeName, std::string_view otherwise) const {
    for (const auto& [name_, value] : attributes) {
        if (name_ == attributeName) return value;
    }
    return otherwise;
}

double XmlElement::number(std::string_view attributeName, double otherwise) const {
    const std::string value(attribute(attributeName));
    char* end = nullptr;
    const double number = std::strtod(value.c_str(), &end);
    return end == value.c_str() ? otherwise : number;
}

std::optional<XmlElement> parseXml(std::string_view text) {
    XmlElement root;
    if (!Reader(text).document(root)) return std::nullopt;
    return root;
}

}  // namespace platform
