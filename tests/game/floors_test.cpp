// The floors of src/game: views/ → controller/ → dataBase/ → httpProtocol/. They are one library, so the
// compiler does not mind an include that runs upwards.

#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <string>
#include <vector>

namespace {

namespace fs = std::filesystem;

/// The game's headers that a file includes itself.
std::vector<std::string> includesOf(const fs::path& file) {
    const std::string directive = "#include \"";
    std::vector<std::string> headers;
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with(directive + "game/"))
            headers.push_back(line.substr(directive.size(), line.rfind('"') - directive.size()));
    }
    return headers;
}

/// Those that it sees, by whatever way.
void gatherIncludes(const fs::path& file, std::set<std::string>& seen) {
    for (const std::string& header : includesOf(file)) {
        if (seen.insert(header).second) gatherIncludes("src/" + header, seen);
    }
}

}  // namespace

TEST_CASE("the data and the protocol know nothing of views, mechanics and controller") {
    for (const char* floor : {"src/game/dataBase", "src/game/httpProtocol"}) {
        for (const fs::path& file : fs::recursive_directory_iterator(floor)) {
            std::set<std::string> seen;
            if (fs::is_regular_file(file)) gatherIncludes(file, seen);
            for (const std::string& header : seen) {
                for (const char* above : {"game/views/", "game/mechanics/", "game/controller/"}) {
                    if (header.starts_with(above)) FAIL_CHECK(file.string(), " sees ", header);
                }
            }
        }
    }
}

// By way of game/screens.h it sees the products.
TEST_CASE("the protocol includes nothing of the data") {
    for (const fs::path& file : fs::recursive_directory_iterator("src/game/httpProtocol")) {
        if (!fs::is_regular_file(file)) continue;
        for (const std::string& header : includesOf(file)) {
            if (header.starts_with("game/dataBase/")) FAIL_CHECK(file.string(), " includes ", header);
        }
    }
}
