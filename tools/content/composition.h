#pragma once
#include "content/kit.h"
#include "content/styles.h"

// What a layout is compiled to: its children, and how each of them stands on every frame.
namespace content {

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

    /// As the game reads it.
    std::string json() const;
};

/// With at most so many digits behind the point.
std::string numberText(double value, int digits);

}  // namespace content
