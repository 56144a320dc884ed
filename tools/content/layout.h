#pragma once
#include <map>
#include <set>

#include "content/timeline.h"

// Layouts: windows, screens and animations, written as lines and compiled to frames.
namespace content {

struct Layout {
    std::vector<Composition> compositions;  // the file's own one is the last
    std::vector<std::string> windows;
    WindowContent content;
    std::set<std::string> kits;  // those that it names, and the shared ones that it takes from
};

/// Everything that a layout may refer to.
struct Library {
    Styles styles;
    std::map<std::string, std::vector<Item>> kits;    // by link
    std::map<std::string, std::set<char32_t>> fonts;  // with their letters
    std::map<std::string, std::string> texts;         // the English ones
    fs::path root;
};

Layout compileLayout(const fs::path& file, const Library& library);
/// "compositions/windows/start_level" for "layouts/windows/start_level.layout".
std::string layoutKey(const fs::path& file, const fs::path& root);

}  // namespace content
