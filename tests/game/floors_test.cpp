// The floors of src/game (docs/architecture.md). They are one library, so the compiler does not mind an
// include that runs upwards.

#include <doctest/doctest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

namespace {

namespace fs = std::filesystem;

/// From the roof down. Rooms on one floor know each other. The headers that lie in src/game itself are the
/// ground: everybody may include them, and they include no room.
const std::vector<std::vector<std::string>> floors{
    {"start"},
    {"views"},
    {"controller"},
    {"paymentValidation", "remarketing", "notifications", "filelog", "analytics"},
    {"social", "orlun"},
    {"mechanics"},
    {"dataBase"},
    {"httpProtocol"},
    {"services", "sounds", "shutdown"},
    {"the ground"}};

/// The floor of "game/ROOM/…"; the sources beside the ground's headers belong to the start.
int floorOf(const std::string& path) {
    const std::string rest = path.substr(std::string("game/").size());
    const std::size_t slash = rest.find('/');
    const std::string room = slash != rest.npos       ? rest.substr(0, slash)
                             : rest.ends_with(".cpp") ? "start"
                                                      : "the ground";
    const auto found = std::ranges::find_if(
        floors, [&](const auto& rooms) { return std::ranges::find(rooms, room) != rooms.end(); });
    return found == floors.end() ? -1 : static_cast<int>(found - floors.begin());
}

/// The game's headers that a file includes.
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

}  // namespace

TEST_CASE("no include of the game runs up") {
    int arrows = 0;
    for (const fs::path& file : fs::recursive_directory_iterator("src/game")) {
        if (file.extension() != ".h" && file.extension() != ".cpp") continue;
        const std::string name = fs::relative(file, "src").string();
        if (floorOf(name) < 0) FAIL_CHECK(name, " lies in a room that has no floor yet");
        for (const std::string& header : includesOf(file)) {
            ++arrows;
            if (floorOf(header) < floorOf(name)) FAIL_CHECK(name, " includes ", header, " above it");
        }
    }
    CHECK(arrows > 1000);
}
