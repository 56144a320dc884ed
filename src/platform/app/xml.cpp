/*
 * Turns XML text into a tree of `XmlElement` values. `parseXml` lets libxml2 build its document,
 * and `elementOf` copies it from the root down, so the result does not depend on the document,
 * which is freed on return. Lookups go through the copies in file order, and the first match wins.
 */
#include "platform/app/xml.h"

#include <libxml/parser.h>

#include <cstdlib>
#include <limits>
#include <memory>

namespace platform {

namespace {

std::string textOf(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : ""; }

/// Entities that the file declares for itself are left out: they could grow without end.
std::string textIn(const xmlNode* first) {
    // Only text directly at this level is joined: for <a>x<b>y</b>z</a> the text of "a" is "xz",
    // while "y" belongs to "b". Attribute values are stored as such node lists too.
    std::string text;
    for (const xmlNode* node = first; node; node = node->next) {
        if (node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE)
            text += textOf(node->content);
    }
    return text;
}

XmlElement elementOf(const xmlNode& node) {
    XmlElement element{textOf(node.name), {}, {}, textIn(node.children)};
    for (const xmlAttr* attribute = node.properties; attribute; attribute = attribute->next)
        element.attributes.emplace_back(textOf(attribute->name), textIn(attribute->children));
    for (const xmlNode* child = node.children; child; child = child->next) {
        if (child->type == XML_ELEMENT_NODE) element.children.push_back(elementOf(*child));
    }
    return element;
}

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
    // Takes the number at the start, so "12px" gives 12. A missing or empty attribute, or one such
    // as "wide", gives `otherwise`.
    return end == value.c_str() ? otherwise : number;
}

std::optional<XmlElement> parseXml(std::string_view text) {
    // libxml2 takes the length as an int, so a longer text must be refused before the cast.
    if (text.empty() || text.size() > std::numeric_limits<int>::max()) return std::nullopt;
    constexpr int quietAndLocal = XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_NONET;
    const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> document(
        xmlReadMemory(text.data(), static_cast<int>(text.size()), nullptr, nullptr, quietAndLocal),
        xmlFreeDoc);
    const xmlNode* root = document ? xmlDocGetRootElement(document.get()) : nullptr;
    if (!root) return std::nullopt;
    return elementOf(*root);
}

}  // namespace platform
