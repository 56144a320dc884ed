#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

struct XmlElement {
    std::string name;
    std::vector<std::pair<std::string, std::string>> attributes;
    std::vector<XmlElement> children;
    std::string text;

    /// Null where there is none.
    const XmlElement* child(std::string_view childName) const;
    std::string_view attribute(std::string_view attributeName, std::string_view otherwise = {}) const;
    double number(std::string_view attributeName, double otherwise = 0) const;
};

/// The root element, or nothing when the text is not well formed.
std::optional<XmlElement> parseXml(std::string_view text);

}  // namespace platform
