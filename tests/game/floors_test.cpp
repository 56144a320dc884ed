#include <doctest/doctest.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <string>

namespace {

namespace fs = std::filesystem;

/// The game's headers that a file sees, by whatever way.
void gatherIncludes(const fs::path& file, std::set<std::string>& seen) {
    const std::string directive = "#include \"";
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);) {
        if (!line.starts_with(directive + "game/")) continue;
        const std::string header = line.substr(directive.size(), line.rfind('"') - directive.size());
        if (seen.insert(header).second) gatherIncludes("src/" + header, seen);
    }
}

}  // namespace

// They are one library with the screens, so the compiler does not mind.
TEST_CASE("the data and the protocol know nothing of views and mechanics") {
    for (const char* floor : {"src/game/dataBase", "src/game/httpProtocol"}) {
        for (const fs::path& file : fs::recursive_directory_iterator(floor)) {
            std::set<std::string> seen;
            if (fs::is_regular_file(file)) gatherIncludes(file, seen);
            for (const std::string& header : seen) {
                if (header.starts_with("game/views/") || header.starts_with("game/mechanics/"))
                    FAIL_CHECK(file.string(), " sees ", header);
            }
        }
    }
}
