#pragma once
#include "content/layout.h"

// Turns `content/` into what the game reads, building only what has changed.
namespace content {

struct Places {
    fs::path source, output;
    fs::path code;         // where the tables of needs lie; none: nothing is checked
    unsigned threads = 0;  // 0: as many as there are cores
    bool quiet = false;
};

struct Report {
    std::vector<std::string> mistakes;  // what has none is built all the same
    std::vector<std::string> missing;   // those of them that the code's tables of needs have found lacking
    std::vector<std::string> sheets;
};

Report build(const Places& places);

/// The kits' items and styles as the last build left them, with the texts of one language.
Library openLibrary(const Places& places, const std::string& language);

}  // namespace content
