#pragma once
#include <map>
#include <optional>

#include "content/motion.h"

// What all layouts share ("styles/*.style"): text styles, motions, and pieces with parameters.
namespace content {

struct TextStyle {
    std::string face, color = "#000000", align = "center";
    double size = 0, width = 200, height = 40, lineSpacing = 0;

    /// Reads the property at `words[index]` and moves on; false when the word is none of a text.
    bool read(const Line& line, std::size_t& index);
    /// Where in its box the text holds on: 0 at the left end, 1 at the right.
    double anchor() const { return align == "left" ? 0 : align == "right" ? 1 : .5; }
};

/// A piece: lines in which "$name" stands for a parameter.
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

    /// The piece with the values that `use` gives it from `index` on; `index` moves on to its properties.
    Line expand(const Define& define, const Line& use, std::size_t& index) const;
};

Styles readStyles(const fs::path& root);

}  // namespace content
