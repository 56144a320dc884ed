// The program behind `./test album`, which lets one of it draw on each core.
//
//     album names [WORD]   the pages whose name contains WORD
//     album draw NAME      build/album/NAME.en.png, and the same in the language that fits worst; a rare
//                          page in all languages. Tells the faults that it finds in any of them
//     album numbers        tells which texts of any language would say "1 pieces"
//     album sheets         build/album/sheet-001.png …, of the pages that have been drawn

#include <algorithm>
#include <cstdlib>
#include <iostream>
#include <span>

#include "album/contact_sheet.h"
#include "album/page.h"
#include "album/proofreading.h"
#include "game/lookup.h"
#include "platform/app/codec.h"

using namespace album;
namespace fs = std::filesystem;

namespace {

fs::path folder() { return platform::Files::contentFolder().parent_path() / "album"; }

fs::path fileOf(const Page& page, std::string_view language) {
    return folder() / (page.name + "." + std::string(language) + ".png");
}

/// Only a player who sees can be photographed; one who only reads is quicker.
void see(bool pictures) { pictures ? setenv("PICTURES", "1", 1) : unsetenv("PICTURES"); }

void photograph(Player& player, const fs::path& file) {
    player.application.draw();
    if (!platform::Files::replace(file, platform::encodePng(player.application.picture())))
        throw std::runtime_error("cannot write " + file.string());
}

/// False when the page has a fault.
bool draw(const Page& page) {
    const bool rare = game::findBy(rarePages(), &Page::name, page.name);
    see(rare);
    std::string report;
    std::pair<Tightness, std::string_view> worst;
    for (const std::string_view language : languages) {
        fs::remove(fileOf(page, language));
        const auto player = turnTo(page, language);
        if (rare) photograph(*player, fileOf(page, language));
        std::vector<std::string> faults = faultsOfTexts(*player);
        if (language == "en") {
            std::ranges::copy(faultsOfButtons(*player), std::back_inserter(faults));
        } else {
            worst = std::max(worst, {tightness(), language});
        }
        for (const std::string& fault : faults)
            report += "    " + std::string(language) + ": " + fault + "\n";
    }
    see(true);
    for (const std::string_view language : {languages.front(), worst.second}) {
        if (!rare) photograph(*turnTo(page, language), fileOf(page, language));
    }
    std::cout << page.name + ": " + (rare ? "all languages" : "en, " + std::string(worst.second)) + "\n" +
                     report
              << std::flush;
    return report.empty();
}

/// Eight pictures each: four pages in two languages, or a rare one in all.
void writeSheets() {
    constexpr std::size_t picturesASheet = 8;
    int number = 0;
    for (const Pages* part : {&pages(), &rarePages()}) {
        std::vector<fs::path> pictures;
        for (const Page& page : *part) {
            for (const std::string_view language : languages) {
                if (fs::exists(fileOf(page, language))) pictures.push_back(fileOf(page, language));
            }
        }
        for (std::span left(pictures); !left.empty();) {
            const auto sheet = left.first(std::min(picturesASheet, left.size()));
            const std::string digits = std::to_string(1000 + ++number).substr(1);
            writeContactSheet(sheet, folder() / ("sheet-" + digits + ".png"));
            left = left.subspan(sheet.size());
        }
    }
    std::cout << "The pictures and " << number << " contact sheets are in " << folder().string() << "\n";
}

}  // namespace

int main(int count, char** words) {
    const std::string command = count > 1 ? words[1] : "", name = count > 2 ? words[2] : "";
    const Page* page = game::findBy(pages(), &Page::name, name);
    if (!page) page = game::findBy(rarePages(), &Page::name, name);
    try {
        if (command == "draw" && page) return draw(*page) ? 0 : 1;
        if (command == "numbers") {
            Player player;
            const std::vector<std::string> faults = faultsOfNumbers(player);
            for (const std::string& fault : faults) std::cout << fault << "\n";
            return faults.empty() ? 0 : 1;
        }
        if (command == "sheets") {
            writeSheets();
        } else if (command == "names") {
            for (const Pages* part : {&pages(), &rarePages()}) {
                for (const Page& one : *part) {
                    if (one.name.find(name) != std::string::npos) std::cout << one.name << "\n";
                }
            }
        } else {
            throw std::runtime_error("album names [WORD] | draw NAME | numbers | sheets");
        }
    } catch (const std::exception& error) {
        std::cerr << name + ": " + error.what() + "\n";
        return 1;
    }
}
