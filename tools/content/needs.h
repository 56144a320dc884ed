#pragma once
#include "content/layout.h"

// What the screens' code asks for stands beside it in tables ("*.needs"); here content is held against them.
namespace content {

struct Needs {
    std::vector<std::string> mistakes;  // something is there, but not as the code wants it
    std::vector<std::string> missing;   // nothing is there
    std::vector<std::string> sheets;    // how full each sheet is, in words
};

/// `sources`: where the tables lie. `built`: the compiled content.
Needs checkNeeds(const fs::path& sources, const fs::path& built, const Library& library);

}  // namespace content
