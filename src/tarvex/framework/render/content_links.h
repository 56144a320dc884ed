#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace tarvex {

// A content link names a resource by its path. Graphics libraries end in ".kit" ("kits/inGame.kit"); the same
// library with its pictures already drawn is "hbr/kits/inGame.hbr". Either may be followed by "/" and the
// name of one item.
struct LinksObject {
    static constexpr std::string_view LIBRARY_SEPARATOR = ".kit";
    static constexpr std::string_view HYBRID_SEPARATOR = ".hbr";
    static constexpr std::string_view HYBRID_FOLDER = "hbr/";
    static constexpr char FOLDER_SEPARATOR = '/';
    static constexpr char INTERNAL_SEPARATOR = '$';
    static constexpr char DOT = '.';

    std::string libraryLink;  // also the name of the library's content group
    std::string HBRLink;      // empty unless the link was the pre-rasterised one
    std::string itemLink;     // empty when the link names the whole library
};

struct LinkageFormat {
    // Nothing for every link that names no graphics library.
    static std::optional<LinksObject> format(std::string_view link);
    static bool isLibrary(std::string_view link) {
        return link.find(LinksObject::LIBRARY_SEPARATOR) != link.npos;
    }
    // The pre-rasterised twin of a library link or of a library item's link.
    static std::string toHybrid(std::string_view libraryLink);
};

}  // namespace tarvex
