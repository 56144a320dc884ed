// The program behind `./test album`, which lets one of it draw on each core.
//
//     album names [WORD]   the pages whose name contains WORD
//     album draw NAME      build/album/NAME.en.png, and the same in the language that fits worst; tells the
//                          faults that it finds in any language
//     album numbers        tells which texts of any language would say "1 pieces"
//     album sheets         build/album/sheet-01.png …, of the pages that have been drawn

#include <algorithm>
#include <cstdlib>
#include <iostream>

#include "album/contact_sheet.h"
#include "album/page.h"
#include "album/proofreading.h"
#include "platform/app/codec.h"

using namespace album;
namespace fs = std::filesystem;

namespace {

constexpr std::size_t pagesASheet = 4;

fs::path folder() { return platform::Files::contentFolder().parent_path() / "album"; }

fs::path fileOf(const Page& page, std::string_view language) {
    return folder() / (page.name + "." + std::string(language) + ".png");
}

void photograph(const Page& page, std::string_view language) {
    setenv("PICTURES", "1", 1);
    const auto player = turnTo(page, language);
    player->application.draw();
    if (!platform::Files::replace(fileOf(page, language), platform::encodePng(player->application.picture())))
        throw std::runtime_error("cannot write into " + folder().string());
}

/// False when the page has a fault.
bool draw(const Page& page) {
    unsetenv("PICTURES");  // measuring needs none, and is quicker
    std::string report;
    std::pair<Tightness, std::string_view> worst;
    for (const std::string_view language : languages) {
        fs::remove(fileOf(page, language));
        const auto player = turnTo(page, language);
        std::vector<std::string> faults = faultsOfTexts(*player);
        if (language == "en") {
            std::ranges::copy(faultsOfButtons(*player), std::back_inserter(faults));
        } else {
            worst = std::max(worst, {tightness(), language});
        }
        for (const std::string& fault : faults)
            report += "    " + std::string(language) + ": " + fault + "\n";
    }
    photograph(page, "en");
    photograph(page, worst.second);
    std::cout << page.name + ": en, " + std::string(worst.second) + "\n" + report << std::flush;
    return report.empty();
}

void writeSheets() {
    std::vector<std::vector<Column>> sheets;
    for (const Page& page : pages()) {
        Column column;
        for (const std::string_view language : languages) {
            if (fs::exists(fileOf(page, language))) column.push_back(fileOf(page, language));
        }
        if (column.empty()) continue;
        if (sheets.empty() || sheets.back().size() == pagesASheet) sheets.emplace_back();
        sheets.back().push_back(column);
    }
    int number = 0;
    for (const auto& sheet : sheets) {
        ++number;
        writeContactSheet(
            sheet, folder() / ((number < 10 ? "sheet-0" : "sheet-") + std::to_string(number) + ".png"));
    }
    std::cout << "The pictures and " << number << " contact sheets are in " << folder().string() << "\n";
}

}  // namespace

int main(int count, char** words) {
    const std::string command = count > 1 ? words[1] : "", name = count > 2 ? words[2] : "";
    const auto page = std::ranges::find(pages(), name, &Page::name);
    try {
        if (command == "draw" && page != pages().end()) return draw(*page) ? 0 : 1;
        if (command == "numbers") {
            Player player;
            const std::vector<std::string> faults = faultsOfNumbers(player);
            for (const std::string& fault : faults) std::cout << fault << "\n";
            return faults.empty() ? 0 : 1;
        }
        if (command == "sheets") {
            writeSheets();
        } else if (command == "names") {
            for (const Page& one : pages()) {
                if (one.name.find(name) != std::string::npos) std::cout << one.name << "\n";
            }
        } else {
            throw std::runtime_error("album names [WORD] | draw NAME | numbers | sheets");
        }
    } catch (const std::exception& error) {
        std::cerr << name + ": " + error.what() + "\n";
        return 1;
    }
}
