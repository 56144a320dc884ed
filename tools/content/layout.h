#pragma once
#include <map>
#include <optional>
#include <set>

#include "content/kit.h"

// Layouts: windows, screens and animations, written as lines and compiled to frames.
namespace content {

struct TextStyle {
    std::string face, color = "#000000", align = "center";
    double size = 0, width = 200, height = 40, lineSpacing = 0;
};

struct Exemplar {
    enum class Kind { item, composition, text };
    std::string name, mask, description;
    Kind kind = Kind::item;
    const Item* item = nullptr;
    std::string composition;  // key of the child
    TextStyle style;
    std::string text;
    bool plays = true;  // for the preview: buttons and stopped clips stand still
    double fps = 0;
};

struct Composition {
    struct State {
        int exemplar;
        Pose pose;
    };
    std::string key;  // "compositions/windows/start_level"
    double fps = 60;
    std::vector<Exemplar> exemplars;  // back to front
    std::vector<std::vector<State>> frames;
    std::vector<std::pair<std::string, int>> labels;
    std::vector<std::string> kits;

    std::string json() const;
};

/// What the game's window code does with the children of a composition, by their dotted paths.
using WindowContent = std::vector<std::pair<std::string, std::string>>;

struct Layout {
    std::vector<Composition> compositions;  // the file's own one is the last
    std::vector<std::string> windows;
    WindowContent content;
    std::set<std::string> kits;  // those that it names, and the shared ones that it takes from
};

struct Define {
    struct Parameter {
        std::string name;
        std::optional<std::string> value;
    };
    bool group = false;
    std::vector<Parameter> parameters;
    Line line;
};

struct Styles {
    std::map<std::string, TextStyle> texts;
    NamedMotions motions;
    std::map<std::string, Define> defines;
    std::vector<std::string> kits;  // that no layout needs to name
};

Styles readStyles(const fs::path& root);

/// Everything that a layout may refer to.
struct Library {
    Styles styles;
    std::map<std::string, std::vector<Item>> kits;    // by link
    std::map<std::string, std::set<char32_t>> fonts;  // with their letters
    std::map<std::string, std::string> texts;         // the English ones
    fs::path root;
};

Layout compileLayout(const fs::path& file, const Library& library);
/// The part of `layouts/` that names a composition: "windows/start_level" for
/// "compositions/windows/start_level".
std::string layoutKey(const fs::path& file, const fs::path& root);

}  // namespace content
