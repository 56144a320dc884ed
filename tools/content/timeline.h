#pragma once
#include "content/composition.h"

// From things with their motions to the frames of a composition.
namespace content {

/// What the game's window code does with the children of a composition, by their dotted paths.
using WindowContent = std::vector<std::pair<std::string, std::string>>;

/// First and last frames.
using Ranges = std::vector<std::pair<int, int>>;

/// Something that has a place: a picture, a text, or only a joint that others hang on.
struct Element {
    Element(std::string itsName, const Line& itsLine, int itsParent)
        : name(std::move(itsName)), line(&itsLine), parent(itsParent) {}

    std::string name;
    const Line* line;
    int parent;          // -1: the composition itself
    Matrix base, inner;  // the drawn pose; what the content needs below the motion
    Motion motion;
    Ranges shown;  // empty: always
    std::optional<Exemplar> exemplar;
    std::string behind, inside;
    WindowContent content;  // paths below this element; its own entry has an empty path
};

/// Gives each element that moves "in" another one its parent.
void linkElements(std::vector<Element>& elements);
/// The last frame on which anything happens or has a label; at least 1.
double lastFrameOf(const std::vector<Element>& elements, const Composition& composition);
/// Fills the composition with the elements that show something, and with their poses on every frame.
void writeFrames(const std::vector<Element>& elements, int frames, Composition& composition);

}  // namespace content
