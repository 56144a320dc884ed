#include <cstdio>
#include <cstring>
#include <string>

#include "content/build.h"
#include "content/preview.h"

// studio build SOURCE OUTPUT
// studio preview WHAT [--frame N | --strip [COUNT]] [-o PICTURE]
int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    const auto usage = [] {
        std::fprintf(stderr,
                     "studio build [SOURCE OUTPUT]\n"
                     "studio preview LAYOUT|kits/KIT|fonts/FONT [--frame N | --strip [COUNT]] [--zoom N] "
                     "[-o preview.png]\n");
        return 2;
    };
    if (words.empty()) return usage();
    // The tool lies in build/tools, the sources beside the build folder.
    const content::fs::path self = content::fs::read_symlink("/proc/self/exe").parent_path();
    content::Places places{self / "../../content", self / "../content"};
    places.source = places.source.lexically_normal();
    places.output = places.output.lexically_normal();
    try {
        if (words[0] == "build") {
            if (words.size() == 3) places.source = words[1], places.output = words[2];
            return content::build(places) == 0 ? 0 : 1;
        }
        if (words[0] == "preview" && words.size() > 1) {
            places.quiet = true;
            content::build(places);
            return content::preview(places, {words.begin() + 1, words.end()});
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return usage();
}
