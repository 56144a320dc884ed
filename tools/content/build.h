#pragma once
#include "content/layout.h"

// Turns `content/` into what the game reads, building only what has changed.
namespace content {

struct Places {
    fs::path source, output;
    unsigned threads = 0;  // 0: as many as there are cores
    bool quiet = false;
};

/// Returns how many mistakes were found; they have been printed.
int build(const Places& places);

/// The kits' items, styles and English texts, as the last build left them.
Library openLibrary(const Places& places);

}  // namespace content
