/*
 * Parses an SVG into a libxml2 tree, edits that tree in place by writing attributes, and draws it
 * with librsvg and cairo into premultiplied pixels cut to their ink. The edits are not undone:
 * hiding, recolouring and dropped transforms stay in the document, so each different view needs a
 * Drawing copied beforehand. Groups are looked up by id, and an unknown id throws a SourceError.
 * Taking a figure apart rests on one shared walk: rig() names the pieces and showPiece() finds
 * them again by counting the same runs in the same order.
 */
#include "content/drawing.h"

#include <cairo.h>
#include <librsvg/rsvg.h>
#include <libxml/parser.h>
#include <libxml/tree.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <numbers>
#include <set>

namespace content {

// Matrix::translation(10, 0) * Matrix::scaling(2, 2) takes x = 3 to 16: it is doubled first, then
// shifted. Swapped, the result would be 26.
Matrix Matrix::operator*(const Matrix& i) const {
    return {a * i.a + c * i.b, b * i.a + d * i.b,        a * i.c + c * i.d,
            b * i.c + d * i.d, a * i.tx + c * i.ty + tx, b * i.tx + d * i.ty + ty};
}

// A positive angle turns the x axis towards the y axis, which is clockwise on screen because y
// points down in SVG. For 90 degrees the point (1, 0) lands on (0, 1).
Matrix Matrix::rotation(double degrees) {
    const double angle = degrees * std::numbers::pi / 180, cosine = std::cos(angle), sine = std::sin(angle);
    return {cosine, sine, -sine, cosine, 0, 0};
}

namespace {

// A missing attribute and an empty one both come back as empty text. xmlGetProp hands over a copy,
// which has to be freed here.
std::string attribute(const xmlNode* node, const char* name) {
    xmlChar* value = xmlGetProp(node, BAD_CAST name);
    std::string text = value ? reinterpret_cast<const char*>(value) : "";
    xmlFree(value);
    return text;
}

void setAttribute(xmlNode* node, const char* name, const std::string& value) {
    xmlSetProp(node, BAD_CAST name, BAD_CAST value.c_str());
}

bool isElement(const xmlNode* node) { return node->type == XML_ELEMENT_NODE; }
bool isNamed(const xmlNode* node, const char* name) {
    return isElement(node) && std::strcmp(reinterpret_cast<const char*>(node->name), name) == 0;
}
// Elements that put no ink on the page by themselves. The walks that hide or split things pass
// over them, so gradients and styles stay available to what is still shown.
bool isDrawn(const xmlNode* node) {
    static const std::set<std::string> silent{"defs",           "title",          "desc",   "metadata",
                                              "linearGradient", "radialGradient", "symbol", "style"};
    return isElement(node) && !silent.contains(reinterpret_cast<const char*>(node->name));
}

// Whatever strtod cannot read is skipped one character at a time, so commas, spaces and units all
// act as separators: "10,-5px 3" gives 10, -5 and 3.
std::vector<double> numbers(const std::string& text) {
    std::vector<double> values;
    for (const char* at = text.c_str(); *at;) {
        char* end = nullptr;
        const double value = std::strtod(at, &end);
        if (end == at) {
            ++at;
        } else {
            values.push_back(value);
            at = end;
        }
    }
    return values;
}

// Functions are multiplied from left to right, so the rightmost acts on a point first, as SVG
// wants. "translate(10) scale(2)" gives a = d = 2 and tx = 10. An unknown function changes
// nothing, and reading ends at the first one without both brackets.
Matrix parseTransform(const std::string& text) {
    Matrix result;
    for (std::size_t at = 0;;) {
        const std::size_t open = text.find('(', at), close = text.find(')', at);
        if (open == std::string::npos || close == std::string::npos) return result;
        std::string kind = text.substr(at, open - at);
        // The text before the bracket may also hold the spaces or commas that part it from the
        // previous function.
        std::erase_if(kind, [](char c) { return !std::isalpha(static_cast<unsigned char>(c)); });
        auto v = numbers(text.substr(open + 1, close - open - 1));
        const std::size_t count = v.size();
        // Missing numbers become 0, which gives translate(10) no vertical shift and lets
        // rotate(30) turn about the origin. The count is taken before this, because a scale with
        // one number uses it for both axes instead of 0.
        v.resize(6);
        if (kind == "translate") result = result * Matrix::translation(v[0], v[1]);
        if (kind == "scale") result = result * Matrix::scaling(v[0], count > 1 ? v[1] : v[0]);
        // The rightmost step brings the pivot to the origin, and the leftmost puts it back after
        // the turn.
        if (kind == "rotate")
            result = result * Matrix::translation(v[1], v[2]) * Matrix::rotation(v[0]) *
                     Matrix::translation(-v[1], -v[2]);
        if (kind == "matrix") result = result * Matrix{v[0], v[1], v[2], v[3], v[4], v[5]};
        if (kind == "skewX") result = result * Matrix{1, 0, std::tan(v[0] * std::numbers::pi / 180), 1, 0, 0};
        if (kind == "skewY") result = result * Matrix{1, std::tan(v[0] * std::numbers::pi / 180), 0, 1, 0, 0};
        at = close + 1;
    }
}

// The leading space lets the text be appended straight to a transform that is already there.
std::string transformText(const Matrix& m) {
    char text[200];
    std::snprintf(text, sizeof text, " matrix(%.6f %.6f %.6f %.6f %.6f %.6f)", m.a, m.b, m.c, m.d, m.tx,
                  m.ty);
    return text;
}

/// Hides everything below `node` that is neither wanted nor leads to something wanted.
bool keepOnly(xmlNode* node, const std::set<const xmlNode*>& wanted) {
    // The walk stops at a wanted node, so everything inside it stays as it was.
    if (wanted.contains(node)) return true;
    // The |= below still visits the remaining siblings after a hit. Stopping early would leave
    // those visible.
    bool any = false;
    for (xmlNode* child = node->children; child; child = child->next)
        if (isDrawn(child)) any |= keepOnly(child, wanted);
    if (!any) setAttribute(node, "display", "none");
    return any;
}

// One deleter for all three kinds of handle. A unique_ptr does not call it for null, so a handle
// that could not be made needs no special care.
struct Free {
    void operator()(RsvgHandle* handle) const { g_object_unref(handle); }
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* context) const { cairo_destroy(context); }
};
template <class T>
using Owned = std::unique_ptr<T, Free>;

}  // namespace

// The last error is reset before parsing, so that a message found afterwards belongs to this text
// and not to an earlier drawing. The parser is given name_, which therefore has to be declared
// before document_.
Drawing::Drawing(const std::string& svg, std::string name)
    : name_(std::move(name)),
      document_((xmlResetLastError(),
                 xmlReadMemory(svg.data(), static_cast<int>(svg.size()), name_.c_str(), nullptr,
                               XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING))) {
    if (!document_ || !xmlDocGetRootElement(document_)) {
        const auto* error = xmlGetLastError();
        const std::string reason = error && error->message ? error->message : "no drawing";
        const std::string place = error ? ":" + std::to_string(error->line) : "";
        // A constructor that throws gets no destructor call, so the document has to be freed by
        // hand. Only the first line of the parser's message is passed on.
        xmlFreeDoc(document_);
        throw SourceError(name_ + place + ": " + reason.substr(0, reason.find('\n')));
    }
}

// The whole tree is duplicated, so edits to one drawing leave the other alone. Node pointers taken
// from one are of no use in the other.
Drawing::Drawing(const Drawing& other) : name_(other.name_), document_(xmlCopyDoc(other.document_, 1)) {}

Drawing::~Drawing() { xmlFreeDoc(document_); }

// Searches depth first in document order, so of two equal ids the first wins. It looks into "defs"
// too, unlike the walks that follow only drawn elements. The node still belongs to the document.
_xmlNode* Drawing::find(const std::string& id) const {
    const std::function<xmlNode*(xmlNode*)> search = [&](xmlNode* node) -> xmlNode* {
        if (!isElement(node)) return nullptr;
        if (attribute(node, "id") == id) return node;
        for (xmlNode* child = node->children; child; child = child->next)
            if (xmlNode* found = search(child)) return found;
        return nullptr;
    };
    xmlNode* found = search(xmlDocGetRootElement(document_));
    if (!found) throw SourceError(name_ + ": has no group \"" + id + "\"");
    return found;
}

// Without four numbers in "viewBox", the box starts at 0,0 and takes its size from "width" and
// "height". "64px" reads as 64, and a missing attribute as 0.
Rect Drawing::viewBox() const {
    const xmlNode* root = xmlDocGetRootElement(document_);
    const auto box = numbers(attribute(root, "viewBox"));
    if (box.size() == 4) return {box[0], box[1], box[2], box[3]};
    return {0, 0, std::atof(attribute(root, "width").c_str()), std::atof(attribute(root, "height").c_str())};
}

std::optional<Rect> Drawing::grid() const {
    const auto cell = numbers(attribute(xmlDocGetRootElement(document_), "data-grid"));
    // Anything but exactly four numbers counts as no cell at all.
    if (cell.size() != 4) return std::nullopt;
    return Rect{cell[0], cell[1], cell[2], cell[3]};
}

void Drawing::scaleContours(double share) {
    const std::function<void(xmlNode*)> walk = [&](xmlNode* node) {
        if (!isElement(node)) return;
        // A missing width reads as 0 and is left alone: an inherited width changes once, on the
        // element that sets it. With a share of 0.5, a width of 2 becomes 1, while 4 stays.
        const double width = std::atof(attribute(node, "stroke-width").c_str());
        if (width > 0 && width <= 3) setAttribute(node, "stroke-width", std::to_string(width * share));
        for (xmlNode* child = node->children; child; child = child->next) walk(child);
    };
    walk(xmlDocGetRootElement(document_));
}

namespace {

// Reaches only colours written as attributes of their own, not those inside "style". It goes
// through "defs" as well, so gradient stops change with the shapes. A missing attribute arrives as
// empty text, and none is added as long as `change` hands that back.
void changeColors(xmlNode* node, const std::function<std::string(const std::string&)>& change) {
    if (!isElement(node)) return;
    for (const char* name : {"fill", "stroke", "stop-color"}) {
        const std::string color = attribute(node, name);
        if (const std::string changed = change(color); changed != color) setAttribute(node, name, changed);
    }
    for (xmlNode* child = node->children; child; child = child->next) changeColors(child, change);
}

/// At equal brightness, greens and teals turn to sage and all else to mauve; a fifth of the colour stays.
std::string drained(const std::string& color) {
    // Only the form #rrggbb is changed. "none", "url(#...)", colour names and the short #rgb pass
    // through as they are.
    if (color.size() != 7 || color[0] != '#') return color;
    using Rgb = std::array<double, 3>;
    constexpr Rgb sage[] = {{44, 70, 64}, {134, 160, 142}, {230, 239, 224}};
    constexpr Rgb mauve[] = {{58, 44, 72}, {152, 136, 164}, {240, 232, 238}};
    const unsigned long bits = std::strtoul(color.c_str() + 1, nullptr, 16);
    const Rgb own{double(bits >> 16), double(bits >> 8 & 255), double(bits & 255)};
    // Green has to exceed red and nine tenths of blue, so a teal with slightly more blue than
    // green still counts as green.
    const Rgb* const tones = own[1] > own[0] && own[1] > own[2] * 0.9 ? sage : mauve;
    const double brightness = 0.3 * own[0] + 0.59 * own[1] + 0.11 * own[2];
    // The three tones stand at brightness 56, 146 and 236. The upper limit stays below 2 so that
    // `darker + 1` never leaves the table. Grey #808080 has brightness 128 and step 0.8, so its
    // red lies between 58 and 152 at 133.2; a fifth of the way back to 128 gives 132, or "84".
    const double step = std::clamp((brightness - 56) / 90, 0.0, 1.999);
    const auto darker = static_cast<std::size_t>(step);
    std::string text = "#";
    for (std::size_t i = 0; i < own.size(); ++i) {
        const double tone = std::lerp(tones[darker][i], tones[darker + 1][i], step - std::floor(step));
        const long value = std::lround(std::lerp(tone, own[i], 0.2));
        text += {"0123456789abcdef"[value / 16], "0123456789abcdef"[value % 16]};
    }
    return text;
}

}  // namespace

// Compares the exact text, so "#FFF", "#fff" and "#ffffff" are three different colours here.
void Drawing::recolor(const std::string& from, const std::string& to) {
    changeColors(xmlDocGetRootElement(document_),
                 [&](const std::string& color) { return color == from ? to : color; });
}

// Rewrites the colour texts, so a recolor() that names an original colour has to come before it.
void Drawing::drain() { changeColors(xmlDocGetRootElement(document_), drained); }

void Drawing::hide(const std::vector<std::string>& ids) {
    for (const auto& id : ids) setAttribute(find(id), "display", "none");
}

void Drawing::showOnly(const std::vector<std::string>& ids) {
    std::set<const xmlNode*> wanted;
    // All names are looked up before anything is hidden, so an unknown one throws with the drawing
    // unchanged. Groups hidden earlier are not brought back.
    for (const auto& id : ids) wanted.insert(find(id));
    keepOnly(xmlDocGetRootElement(document_), wanted);
}

void Drawing::showAlone(const std::string& id) {
    showOnly({id});
    // Dropping the transforms of the group and of all its ancestors makes its own coordinates
    // those of the drawing. The climb ends at the document node, which is a parent but no element.
    for (xmlNode* node = find(id); node && isElement(node); node = node->parent)
        xmlUnsetProp(node, BAD_CAST "transform");
}

void Drawing::pose(const std::string& id, const Matrix& motion, double opacity) {
    xmlNode* node = find(id);
    // Appended, the motion acts before the group's old transform, in the group's own coordinates:
    // a group at translate(10, 0) posed with a turn rotates about the point 10,0. Repeated poses
    // add up.
    setAttribute(node, "transform", attribute(node, "transform") + transformText(motion));
    // Multiplied with the group's own opacity: 0.5 on a group of 0.8 gives 0.4.
    if (opacity < 1) {
        const std::string own = attribute(node, "opacity");
        setAttribute(node, "opacity", std::to_string(opacity * (own.empty() ? 1 : std::atof(own.c_str()))));
    }
}

// Written in front, the motion acts after each child's own transform, in the coordinates of the
// drawing. This is the opposite order to pose().
void Drawing::move(const Matrix& motion) {
    for (xmlNode* node = xmlDocGetRootElement(document_)->children; node; node = node->next)
        if (node->type == XML_ELEMENT_NODE)
            setAttribute(node, "transform", transformText(motion) + attribute(node, "transform"));
}

// Splits the drawing into the largest subtrees with no cut group below their top, in painting
// order. Each carries the name of the nearest cut group at or above it, or an empty one. A "body"
// holding a path, the group "arm" and another path gives body, arm, body when both are cut.
std::vector<Drawing::Atom> Drawing::atoms(const std::vector<std::string>& ids) const {
    std::map<const xmlNode*, std::string> cut;
    for (const auto& id : ids) cut[find(id)] = id;
    std::vector<Atom> found;
    // Looks only below the node, not at the node itself, so a cut group without others inside it
    // stays whole as one atom.
    const std::function<bool(xmlNode*)> holdsCut = [&](xmlNode* node) {
        for (xmlNode* child = node->children; child; child = child->next)
            if (isDrawn(child) && (cut.contains(child) || holdsCut(child))) return true;
        return false;
    };
    // `part` is passed by value: a name holds for the branch below its group and does not leak to
    // the siblings.
    const std::function<void(xmlNode*, std::string)> walk = [&](xmlNode* node, std::string part) {
        if (const auto own = cut.find(node); own != cut.end()) part = own->second;
        if (!holdsCut(node)) {
            found.push_back({node, part});
            return;
        }
        for (xmlNode* child = node->children; child; child = child->next)
            if (isDrawn(child)) walk(child, part);
    };
    walk(xmlDocGetRootElement(document_), "");
    return found;
}

Drawing::Rig Drawing::rig(std::vector<std::string> ids) const {
    if (ids.empty()) {
        // The figure is the outermost group that holds more than one thing.
        const xmlNode* figure = xmlDocGetRootElement(document_);
        // Goes down through wrappers as long as the only drawn child is a group. A single path
        // ends the descent, since it has nothing inside to take apart.
        while (true) {
            const xmlNode* only = nullptr;
            int count = 0;
            for (const xmlNode* child = figure->children; child; child = child->next)
                if (isDrawn(child)) ++count, only = child;
            if (count != 1 || !isNamed(only, "g")) break;
            figure = only;
        }
        for (const xmlNode* child = figure->children; child; child = child->next)
            if (isDrawn(child) && !attribute(child, "id").empty()) ids.push_back(attribute(child, "id"));
        if (ids.empty()) throw SourceError(name_ + ": has no named groups to move");
    }
    Rig rig;
    std::map<std::string, int> runs;
    // Differs from the empty part, so that ink outside every group also starts a run when it comes
    // first.
    std::string last = "-";
    for (const Atom& atom : atoms(ids)) {
        // Neighbouring atoms of one part become one piece. When another part is painted in
        // between, a new piece is needed to keep the depth order: body, arm, body gives "body",
        // "arm" and "body-2".
        if (atom.part == last) continue;
        last = atom.part;
        const std::string base = last.empty() ? "base" : last;
        const int run = ++runs[last];
        rig.pieces.push_back({run == 1 ? base : base + "-" + std::to_string(run), last});
    }
    const std::set<std::string> known(ids.begin(), ids.end());
    const std::function<void(const xmlNode*, std::string, Matrix)> walk =
        [&](const xmlNode* node, std::string parent, Matrix pose) {
            // Gathers the transforms since the last known part, that part's own included. An "arm"
            // at translate(0, 5) inside an unnamed group at translate(10, 0) gets the pose 10,5.
            // After a part the sum starts afresh, so its children hang relative to it.
            pose = pose * parseTransform(attribute(node, "transform"));
            if (const std::string id = attribute(node, "id"); known.contains(id)) {
                rig.parts.push_back({id, parent, pose});
                parent = id;
                pose = {};
            }
            for (const xmlNode* child = node->children; child; child = child->next)
                if (isDrawn(child)) walk(child, parent, pose);
        };
    walk(xmlDocGetRootElement(document_), "", {});
    return rig;
}

// The rig must come from a drawing of the same structure, such as the one this was copied from,
// because pieces are matched by position and not stored as nodes.
void Drawing::showPiece(const Rig& rig, const std::string& piece) {
    std::vector<std::string> ids;
    for (const auto& part : rig.parts) ids.push_back(part.name);
    std::set<const xmlNode*> wanted;
    std::string part, last = "-";
    std::size_t index = 0;
    for (const Atom& atom : atoms(ids)) {
        // Counts runs exactly as rig() does. The first atom always differs from "-", so the index
        // is at least 1 when it is used. A change to the grouping there has to be made here too.
        if (atom.part != last) ++index;
        last = atom.part;
        if (rig.pieces[index - 1].name != piece) continue;
        wanted.insert(atom.node);
        part = atom.part;
    }
    // Ink outside every part has no origin of its own and keeps its place in the drawing. All
    // other pieces lose the transforms down to their part, which the rig stores as poses.
    if (!part.empty())
        for (xmlNode* node = find(part); node && isElement(node); node = node->parent)
            xmlUnsetProp(node, BAD_CAST "transform");
    keepOnly(xmlDocGetRootElement(document_), wanted);
}

Picture Drawing::render(double scale, bool clip) const {
    // The origin stands in the middle of a canvas that is larger than anything we draw.
    constexpr double reach = 2048;
    const Rect box = viewBox();
    // The view is widened on a copy, so the drawing keeps its own viewBox for later calls. Ink
    // outside that box is then measured and drawn as well.
    xmlDoc* copy = xmlCopyDoc(document_, 1);
    xmlNode* root = xmlDocGetRootElement(copy);
    setAttribute(root, "viewBox", "-2048 -2048 4096 4096");
    setAttribute(root, "width", "4096");
    setAttribute(root, "height", "4096");
    xmlChar* text = nullptr;
    int size = 0;
    xmlDocDumpMemory(copy, &text, &size);
    xmlFreeDoc(copy);
    GError* error = nullptr;
    const Owned<RsvgHandle> handle(rsvg_handle_new_from_data(text, static_cast<gsize>(size), &error));
    xmlFree(text);
    // Throws with the library's message when there is one, and frees the error first. The owned
    // handles are released on the way out.
    const auto check = [&](bool good) {
        if (good) return;
        const std::string reason = error ? error->message : "cannot be drawn";
        g_clear_error(&error);
        throw SourceError(name_ + ": " + reason);
    };
    check(handle != nullptr);
    const RsvgRectangle viewport{0, 0, 2 * reach, 2 * reach};
    RsvgRectangle ink{};
    check(rsvg_handle_get_geometry_for_layer(handle.get(), nullptr, &viewport, &ink, nullptr, &error));
    // The ink is measured from the corner of the large canvas; subtracting `reach` counts it from
    // the drawing's origin. One unit of margin goes on each side: ink at 2058 with a width of 20
    // gives 9 to 31.
    double left = ink.x - reach - 1, top = ink.y - reach - 1, right = left + ink.width + 2,
           bottom = top + ink.height + 2;
    if (clip) {
        left = std::max(left, box.x), top = std::max(top, box.y);
        right = std::min(right, box.x + box.width), bottom = std::min(bottom, box.y + box.height);
    }
    // Rounded outwards, so pixels covered only in part are kept. At a scale of 1.5, the span 9 to
    // 31 becomes pixels 13 to 47.
    const int x = static_cast<int>(std::floor(left * scale)), y = static_cast<int>(std::floor(top * scale));
    const int width = static_cast<int>(std::ceil(right * scale)) - x,
              height = static_cast<int>(std::ceil(bottom * scale)) - y;
    // Nothing to draw, or nothing left inside the box, gives a single transparent pixel instead of
    // an empty surface.
    if (width <= 0 || height <= 0 || ink.width <= 0) return {1, 1, 0, 0, {0}};
    const Owned<cairo_surface_t> surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height));
    const Owned<cairo_t> context(cairo_create(surface.get()));
    // In cairo the transform added last acts first: a point is shifted by `reach`, then scaled,
    // then moved to the surface's corner.
    cairo_translate(context.get(), -x, -y);
    cairo_scale(context.get(), scale, scale);
    // The box is in the drawing's coordinates, so it has to be set before the shift by `reach`
    // below.
    if (clip) {
        cairo_rectangle(context.get(), box.x, box.y, box.width, box.height);
        cairo_clip(context.get());
    }
    cairo_translate(context.get(), -reach, -reach);
    check(rsvg_handle_render_layer(handle.get(), context.get(), nullptr, &viewport, &error));
    // Drawing has to be finished before the pixels are read directly. Cairo counts the stride in
    // bytes, while cutToInk counts it in pixels.
    cairo_surface_flush(surface.get());

    return cutToInk(reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface.get())), width,
                    height, cairo_image_surface_get_stride(surface.get()) / 4, x, y);
}

Picture cutToInk(const uint32_t* pixels, int width, int height, int stride, int x, int y) {
    const auto alpha = [&](int column, int row) { return pixels[row * stride + column] >> 24; };
    // The bounds are half open, x0 to x1 and y0 to y1. They start inside out, so an image without
    // ink is known by x1 <= x0.
    int x0 = width, y0 = height, x1 = 0, y1 = 0;
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < width; ++column)
            if (alpha(column, row)) {
                x0 = std::min(x0, column), x1 = std::max(x1, column + 1);
                y0 = std::min(y0, row), y1 = row + 1;
            }
    if (x1 <= x0) return {1, 1, 0, 0, {0}};

    // The game smooths an edge between two pixels: where the ink does not fill a side, the next pixel, an
    // empty one, belongs to the picture. Sides that are filled are meant to meet others.
    const auto column = [&](int at) {
        for (int row = y0; row < y1; ++row)
            if (alpha(at, row) < 255) return 1;
        return 0;
    };
    const auto row = [&](int at) {
        for (int from = x0; from < x1; ++from)
            if (alpha(from, at) < 255) return 1;
        return 0;
    };
    const int left = column(x0), right = column(x1 - 1), top = row(y0), bottom = row(y1 - 1);
    // Each side is 0 or 1. Ink 10 pixels wide with a soft left edge and a filled right one gives a
    // width of 11, and its corner moves one pixel to the left.
    Picture picture{x1 - x0 + left + right, y1 - y0 + top + bottom, x + x0 - left, y + y0 - top, {}};
    const auto rowLength = static_cast<std::size_t>(picture.width);
    // New pixels are zero, so the added borders are transparent and only the ink is copied.
    picture.pixels.resize(rowLength * static_cast<std::size_t>(picture.height));
    for (int from = y0; from < y1; ++from)
        std::copy(pixels + from * stride + x0, pixels + from * stride + x1,
                  picture.pixels.begin() + static_cast<long>(rowLength) * (from - y0 + top) + left);
    return picture;
}

}  // namespace content
