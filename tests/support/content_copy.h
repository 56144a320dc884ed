#pragma once

#include <doctest/doctest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

#include "platform/app/files.h"
#include "support/folder.h"

namespace test {

/// A copy of the whole content, with its compiler: a test may change the sources, build them as a designer
/// does, and play the result: `Player player({.content = copy.built()});`
///
/// What is not changed is a link to the real file, so only the changes are drawn.
class ContentCopy {
public:
    ContentCopy() {
        namespace fs = std::filesystem;
        platform::Files::setContentFolder({});
        const fs::path build = fs::canonical(platform::Files::contentFolder().parent_path()),
                       top = fs::canonical(".");
        fs::create_directories(tree_ / "build/tools");
        linkFiles(top / "content", tree_ / "content");
        linkFiles(build / "content", built());
        fs::create_directory_symlink(top / "src", tree_ / "src");
        fs::create_directories(build / "pictures");
        fs::create_directory_symlink(build / "pictures", tree_ / "build/pictures");
        // The compiler finds its places from where it lies itself.
        fs::copy(build / "tools/studio", tree_ / "build/tools/studio");
        fs::create_symlink(build / "tools/studio.changed", tree_ / "build/tools/studio.changed");
    }

    std::filesystem::path built() const { return tree_ / "build/content"; }

    std::string read(const std::string& file) const {
        std::ifstream in(source(file), std::ios::binary);
        REQUIRE_MESSAGE(in, file);
        return (std::ostringstream() << in.rdbuf()).str();
    }
    void write(const std::string& file, const std::string& text) const {
        std::filesystem::remove(source(file));
        std::ofstream(source(file), std::ios::binary) << text;
    }
    /// Replaces these words, which stand in the file once.
    void change(const std::string& file, const std::string& from, const std::string& to) const {
        std::string text = read(file);
        const std::size_t at = text.find(from);
        REQUIRE_MESSAGE(at != std::string::npos, file, " lacks ", from);
        REQUIRE_MESSAGE(text.find(from, at + 1) == std::string::npos, file, " has twice ", from);
        write(file, text.replace(at, from.size(), to));
    }
    /// The compiler's complaints, line by line; empty when all is well.
    std::string build() const {
        const std::string command = (tree_ / "build/tools/studio").string() + " build 2>&1 >/dev/null";
        std::string said;
        FILE* const compiler = popen(command.c_str(), "r");
        REQUIRE(compiler);
        for (char part[4096]; std::fgets(part, sizeof part, compiler);) {
            if (std::string_view(part).starts_with("content/") || std::string_view(part).starts_with("src/"))
                said += part;
        }
        const bool sound = pclose(compiler) == 0;
        CHECK(sound == said.empty());
        return said;
    }

private:
    static void linkFiles(const std::filesystem::path& from, const std::filesystem::path& to) {
        std::filesystem::create_directories(to);
        for (const auto& entry : std::filesystem::recursive_directory_iterator(from)) {
            const std::filesystem::path place = to / entry.path().lexically_relative(from);
            if (entry.is_directory()) {
                std::filesystem::create_directory(place);
            } else {
                std::filesystem::create_symlink(entry.path(), place);
            }
        }
    }

    std::filesystem::path source(const std::string& file) const { return tree_ / ("content/" + file); }

    Folder tree_;
};

}  // namespace test
