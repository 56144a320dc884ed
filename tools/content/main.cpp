/*
 * The command line of the studio tool: it works out the folders from the place of its own binary,
 * builds the content and then prints what the command asks for. Each command builds first, so its
 * answer rests on the current sources. The exit code is 2 for wrong usage and 1 for an exception;
 * otherwise it depends on the command.
 */
#include <cstdio>
#include <cstring>
#include <string>

#include "content/build.h"
#include "content/preview.h"

namespace {

void print(const std::vector<std::string>& lines) {
    for (const auto& line : lines) std::printf("%s\n", line.c_str());
}

// Mistakes go to stderr, which keeps stdout for the lists that the commands print.
int report(const content::Report& found) {
    for (const auto& mistake : found.mistakes) std::fprintf(stderr, "%s\n", mistake.c_str());
    return found.mistakes.empty() ? 0 : 1;
}

}  // namespace

// studio build
// studio missing, studio sheets, studio texts
// studio preview WHAT [--frame N | --strip [COUNT]] [-o PICTURE]
int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    const auto usage = [] {
        std::fprintf(
            stderr,
            "studio build                   all content; only what has changed\n"
            "studio missing                 what the code needs and nobody has made yet\n"
            "studio sheets                  how full the sheets of the graphics card are\n"
            "studio texts                   texts that do not fit their boxes, in any language\n"
            "studio preview LAYOUT|kits/KIT|fonts/FONT [--frame N | --strip [COUNT]] [--zoom N] [--lang de] "
            "[-o preview.png]\n");
        return 2;
    };
    if (words.empty()) return usage();
    // The tool lies in build/tools, the sources beside the build folder.
    const content::fs::path self = content::fs::read_symlink("/proc/self/exe").parent_path();
    // With the tool in /p/build/tools these become /p/content, /p/build/content and /p/src,
    // whatever the working directory is.
    content::Places places{(self / "../../content").lexically_normal(),
                           (self / "../content").lexically_normal(), (self / "../../src").lexically_normal()};
    try {
        if (words[0] == "build") return report(content::build(places));
        // Set after "build" has returned, so only the other commands build quietly.
        places.quiet = true;
        if (words[0] == "missing" || words[0] == "sheets") {
            const content::Report found = content::build(places);
            print(words[0] == "missing" ? found.missing : found.sheets);
            // The mistakes themselves are not printed here; they show only in the exit code.
            return found.mistakes.empty() ? 0 : 1;
        }
        if (words[0] == "texts") {
            places.code.clear();
            // Mistakes are printed but do not decide the exit code; only the cut texts do.
            report(content::build(places));
            const auto cut = content::findCutTexts(places);
            print(cut);
            return cut.empty() ? 0 : 1;
        }
        // "preview" without a layout falls through to the usage text.
        if (words[0] == "preview" && words.size() > 1) {
            places.code.clear();
            report(content::build(places));
            return content::preview(places, {words.begin() + 1, words.end()});
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return usage();
}
