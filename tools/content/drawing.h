#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "content/source.h"

struct _xmlDoc;
struct _xmlNode;

// SVG drawings, taken apart by their named groups and turned into pixels.
namespace content {

/// a c tx / b d ty, as in SVG.
struct Matrix {
    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    /// First `inner`, then this.
    Matrix operator*(const Matrix& inner) const;
    bool operator==(const Matrix&) const = default;

    static Matrix translation(double x, double y) { return {1, 0, 0, 1, x, y}; }
    static Matrix scaling(double x, double y) { return {x, 0, 0, y, 0, 0}; }
    static Matrix rotation(double degrees);
};

/// The inked part of a drawing. `x`, `y`: its top left corner as seen from the origin. Colours are
/// premultiplied, 0xAARRGGBB.
struct Picture {
    int width = 0, height = 0, x = 0, y = 0;
    std::vector<uint32_t> pixels;
};

/// The inked part of an image whose corner stands at (x, y).
Picture cutToInk(const uint32_t* pixels, int width, int height, int stride, int x, int y);

struct Rect {
    double x = 0, y = 0, width = 0, height = 0;
};

class Drawing {
public:
    /// A piece of a figure: drawn round the origin of the part that it belongs to.
    struct Piece {
        std::string name, part;
    };
    /// A turning part: where it hangs on its parent part (or on the drawing, with an empty `parent`).
    struct Part {
        std::string name, parent;
        Matrix pose;
    };
    struct Rig {
        std::vector<Piece> pieces;  // back to front
        std::vector<Part> parts;    // parents before children
    };

    Drawing(const std::string& svg, std::string name);
    Drawing(const Drawing& other);
    ~Drawing();

    Rect viewBox() const;
    /// The cell that stretches, when the drawing names one.
    std::optional<Rect> grid() const;
    void recolor(const std::string& from, const std::string& to);
    /// Takes most of the colour out, for a land that sleeps.
    void drain();
    /// Wider strokes than 3 points are bodies (twigs, gloss) and stay.
    void scaleContours(double share);
    /// Leaves the named groups out.
    void hide(const std::vector<std::string>& ids);
    /// Shows nothing but the named groups, where they stand.
    void showOnly(const std::vector<std::string>& ids);
    /// Shows one group, drawn round its own 0,0.
    void showAlone(const std::string& id);
    /// Moves a group, after the transform that it has.
    void pose(const std::string& id, const Matrix& motion, double opacity);
    /// Moves all of it.
    void move(const Matrix& motion);

    /// Takes the figure apart: `ids`, or all named groups directly below the outermost one.
    Rig rig(std::vector<std::string> ids) const;
    void showPiece(const Rig& rig, const std::string& piece);

    /// `clip`: cut at the viewBox.
    Picture render(double scale, bool clip) const;

private:
    _xmlNode* find(const std::string& id) const;
    struct Atom {
        _xmlNode* node;
        std::string part;
    };
    std::vector<Atom> atoms(const std::vector<std::string>& ids) const;

    std::string name_;
    _xmlDoc* document_;
};

}  // namespace content
