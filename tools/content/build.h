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
    std::vector<std::string> missing, sheets;
};

Report build(const Places& places);

/// The kits' items, styles and English texts, as the last build left them.
Library openLibrary(const Places& places);

}  // namespace content
