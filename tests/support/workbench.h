#pragma once

#include <string>

#include "content/build.h"
#include "content/data.h"
#include "support/folder.h"

/// A small content of its own, written by a test and compiled as the game's is.
struct Workbench {
    test::Folder folder;
    content::Places places{folder / "content", folder / "built", "", 2, true};

    void write(const std::string& file, const std::string& text) {
        content::writeFile(places.source / file, text);
    }
    /// Compiles it, and tells what is wrong with it.
    std::string mistakes() {
        std::string all;
        for (const auto& mistake : build(places).mistakes) all += mistake + "\n";
        return all;
    }
};
