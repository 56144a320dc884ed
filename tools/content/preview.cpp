/*
 * Draws a kit, a font sample or a layout with cairo and saves it as one PNG sheet. preview reads
 * the options, opens a Stage for the language and lets drawSheet choose what to draw; each drawing
 * goes through paint, which cuts it to its ink, and arrange then sets the cut pictures side by
 * side. Stage compiles layouts from the sources but takes sprites and font metrics from the built
 * output, so that must be there first. findCutTexts uses the same Stage without drawing, to find
 * texts that shrink too far in their boxes.
 */
#include "content/preview.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>

#include "content/data.h"
#include "content/texts.h"
#include "platform/app/codec.h"
#include "platform/core/utf8.h"
#include "tarvex/framework/render/datas/hbr_content.h"

namespace content {

namespace {

// One deleter for both kinds of cairo object, so that surfaces and contexts are released on every
// way out, exceptions included.
struct Free {
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* context) const { cairo_destroy(context); }
};
using Surface = std::unique_ptr<cairo_surface_t, Free>;
using Context = std::unique_ptr<cairo_t, Free>;

// x and y say how far the picture is shifted from the item's origin when it is drawn.
struct Sprite {
    Surface surface;
    int x = 0, y = 0, width = 0, height = 0;
};

struct Box {
    double x = 0, y = 0, width = 0, height = 0;
};

// Cairo orders its fields xx, yx, xy, yy, x0, y0, so b goes to yx and c to xy; swapping the two
// would turn rotations the other way.
cairo_matrix_t toCairo(const Matrix& m) { return {m.a, m.b, m.c, m.d, m.tx, m.ty}; }

// Draws items, texts and compositions for one language, loading what they need on first use and
// keeping it. `places` is held by reference and must outlive the stage.
class Stage {
public:
    Stage(const Places& places, const std::string& language)
        : places_(places), library_(openLibrary(places, language)) {}

    const Library& library() const { return library_; }

    const Composition& composition(const std::string& key) {
        const auto known = compositions_.find(key);
        if (known != compositions_.end()) return known->second;
        // "compositions/inGame/room" leads to "layouts/inGame/room.layout". One layout file can
        // yield several compositions, and all of them are kept under their own keys, so a clip
        // inside a layout is found only once that layout has been asked for.
        const fs::path file = places_.source / "layouts" / (key.substr(key.find('/') + 1) + ".layout");
        if (!fs::exists(file)) throw SourceError("there is no " + key);
        for (Composition& one : compileLayout(file, library_).compositions) {
            // Copied out first, because moving the composition takes its key along.
            const std::string name = one.key;
            compositions_.insert_or_assign(name, std::move(one));
        }
        return compositions_.at(key);
    }

    /// `time` counts frames of this composition from 0.
    void draw(cairo_t* context, const Composition& composition, double time, const Tint& tint = {}) {
        const auto& frames = composition.frames;
        // Time beyond the end starts over: with 24 frames, time 25.5 shows frame 1. The
        // composition must have at least one frame and the time must not be negative.
        const auto& states = frames[static_cast<std::size_t>(time) % frames.size()];
        const auto find = [&](const std::string& name) -> const Composition::State* {
            for (const auto& state : states)
                if (composition.exemplars[static_cast<std::size_t>(state.exemplar)].name == name)
                    return &state;
            return nullptr;
        };
        for (const auto& state : states) {
            const Exemplar& exemplar = composition.exemplars[static_cast<std::size_t>(state.exemplar)];
            const bool isMask =
                std::any_of(composition.exemplars.begin(), composition.exemplars.end(),
                            [&](const Exemplar& other) { return other.mask == exemplar.name; });
            const Matrix& m = state.pose.matrix;
            // A mask is not drawn for itself, only as the shape of what it masks. A matrix that
            // flattens everything to a line or point has no inverse; cairo would go into an error
            // state on it and ignore all further drawing on this context.
            if (isMask || state.pose.alpha <= 0 || std::abs(m.a * m.d - m.b * m.c) < 1e-9) continue;
            if (state.pose.alpha >= 1 && exemplar.mask.empty()) {
                drawExemplar(context, composition, exemplar, state.pose, time, tint);
                continue;
            }
            // What is half transparent or masked is first drawn whole into a group. Applied piece
            // by piece, the opacity would let overlapping parts show through one another.
            cairo_push_group(context);
            drawExemplar(context, composition, exemplar, state.pose, time, tint);
            cairo_pop_group_to_source(context);
            const Composition::State* mask = exemplar.mask.empty() ? nullptr : find(exemplar.mask);
            // Either no mask is wanted or it does not stand on this frame; in both cases the
            // content is painted without one.
            if (!mask) {
                cairo_paint_with_alpha(context, state.pose.alpha);
                continue;
            }
            // Holds a reference of its own while the mask is drawn; it is given back below,
            // together with the pattern that cairo_pop_group hands over.
            cairo_pattern_t* content = cairo_pattern_reference(cairo_get_source(context));
            cairo_push_group(context);
            drawExemplar(context, composition,
                         composition.exemplars[static_cast<std::size_t>(mask->exemplar)], mask->pose, time,
                         {});
            cairo_pattern_t* shape = cairo_pop_group(context);
            cairo_set_source(context, content);
            // Only the opacity of the mask's picture counts here, not its colours, which is why
            // the mask was drawn without the tint.
            cairo_mask(context, shape);
            cairo_pattern_destroy(shape);
            cairo_pattern_destroy(content);
        }
    }

    // `frame` may run past the last sprite and wraps around. For a nine-slice it has no meaning,
    // as there the sprites are the nine parts of one picture.
    void drawItem(cairo_t* context, const Item& item, std::size_t frame, const Matrix& matrix,
                  const Tint& tint) {
        const auto& sprites = spritesOf(item.kit, item.name);
        cairo_save(context);
        if (item.kind != KitEntry::Kind::nineSlice) {
            const cairo_matrix_t place = toCairo(matrix);
            cairo_transform(context, &place);
            drawSprite(context, sprites[frame % sprites.size()], tint);
            cairo_restore(context);
            return;
        }
        // Corners keep their size; the matrix gives the stretch and the place.
        const auto [left, top, right, bottom] = item.edges;
        // With an item 100 wide, edges of 20 and 30 and matrix.a = 2, the whole is 200 wide: the
        // left part keeps 20, the right part keeps 30, and the middle, from x1 to x2, takes the
        // other 150.
        const double width = item.width * matrix.a, height = item.height * matrix.d;
        const double x0 = matrix.tx + item.x * matrix.a, y0 = matrix.ty + item.y * matrix.d;
        const double x1 = x0 + left, x2 = x0 + width - right, y1 = y0 + top, y2 = y0 + height - bottom;
        // The order must be that of the sprites in the kit, as both are indexed by the same `i`:
        // the corners clockwise from the top left, then the top, right, bottom and left edges,
        // then the middle.
        const std::array<Box, 9> cells{{{x0, y0, x1 - x0, y1 - y0},
                                        {x2, y0, double(right), y1 - y0},
                                        {x2, y2, double(right), double(bottom)},
                                        {x0, y2, x1 - x0, double(bottom)},
                                        {x1, y0, x2 - x1, y1 - y0},
                                        {x2, y1, double(right), y2 - y1},
                                        {x1, y2, x2 - x1, double(bottom)},
                                        {x0, y1, x1 - x0, y2 - y1},
                                        {x1, y1, x2 - x1, y2 - y1}}};
        for (std::size_t i = 0; i < cells.size(); ++i) {
            cairo_save(context);
            cairo_translate(context, cells[i].x, cells[i].y);
            cairo_scale(context, cells[i].width / sprites[i].width, cells[i].height / sprites[i].height);
            drawSprite(context, sprites[i], tint);
            cairo_restore(context);
        }
        cairo_restore(context);
    }

    struct Wrapped {
        std::vector<std::pair<std::string, double>> lines;  // with their widths
        double lineHeight = 0;
    };

    /// As the game's text field sets it: whole words, lines of one height.
    Wrapped wrap(const TextStyle& style, const std::string& text) {
        // The second part is the size that the glyphs were made for. Text of size 24 in a font
        // made for 48 is drawn at scale 0.5.
        const auto& [glyphs, nominal] = font(style.face);
        if (glyphs.empty()) throw SourceError("there is no font " + style.face);
        const double scale = style.size / nominal;
        const auto widthOf = [&](const std::string& words) {
            double width = 0;
            // A character without a glyph adds no width, and drawText skips it too, so measured
            // and drawn lines agree.
            for (const char32_t code : platform::decodeUtf8(words))
                if (const auto glyph = glyphs.find(static_cast<int>(code)); glyph != glyphs.end())
                    width += glyph->second.advance * scale;
            return width;
        };
        Wrapped wrapped;
        // The step from line to line, spacing included: at scale 0.5 with a spacing of 2 it is 44
        // * 0.5 + 2 = 24.
        wrapped.lineHeight = 44 * scale + style.lineSpacing;
        for (const auto& paragraph : split(text, '\n')) {
            std::string line;
            for (const auto& word : split(paragraph, ' ')) {
                const std::string longer = line.empty() ? word : line + " " + word;
                // The first word of a line is taken whatever its width, so a single word can be
                // wider than the box; `fitted` therefore checks the widths and not just the
                // height.
                if (!line.empty() && widthOf(longer) > style.width) {
                    wrapped.lines.emplace_back(line, widthOf(line));
                    line = word;
                } else {
                    line = longer;
                }
            }
            // Added even when empty, so that a blank paragraph still takes up the height of a
            // line.
            wrapped.lines.emplace_back(line, widthOf(line));
        }
        return wrapped;
    }

    /// As many lines, but as narrow as they can be, as in the game's windows.
    Wrapped evened(TextStyle style, const std::string& text) {
        // The box is narrowed by 4 at a time, and the last wrapping with no more lines than at
        // first is kept. A text of one line stays as it is. `style` is a copy, so the caller still
        // places the lines within the full width.
        Wrapped best = wrap(style, text);
        while (best.lines.size() > 1 && (style.width -= 4) > 0) {
            Wrapped tried = wrap(style, text);
            if (tried.lines.size() > best.lines.size()) break;
            best = std::move(tried);
        }
        return best;
    }

    /// Shrunk until the text fits its box, as in the game's windows.
    TextStyle fitted(TextStyle style, const std::string& text) {
        // Each round takes 4 % off the size and the spacing: 100, 96, 92.16 and so on. Below a
        // fifth of the given size it gives up, so the result may still not fit.
        for (const double least = style.size * .2; style.size > least;
             style.size *= .96, style.lineSpacing *= .96) {
            const auto [lines, step] = wrap(style, replaceAll(text, "{0}", ""));
            const bool narrow = std::all_of(lines.begin(), lines.end(),
                                            [&](const auto& line) { return line.second <= style.width; });
            // The spacing after the last line does not count: three lines with a step of 24, of
            // which 2 are spacing, need 72 - 2 = 70.
            if (narrow && step * static_cast<double>(lines.size()) - style.lineSpacing <= style.height) break;
        }
        return style;
    }

    void drawText(cairo_t* context, const TextStyle& given, const std::string& text, const Tint& tint) {
        const TextStyle style = fitted(given, text);
        // The game fills these in.
        const auto [lines, step] = evened(style, replaceAll(text, "{0}", ""));
        const auto& [glyphs, nominal] = font(style.face);
        const double scale = style.size / nominal;
        // Centres the block in the height. For a height of 100, a spacing of 2 and three lines
        // with a step of 24 this is (102 - 72) / 2 = 15, which leaves 15 above and 15 below the 70
        // of text.
        double y = (style.height + style.lineSpacing - step * static_cast<double>(lines.size())) / 2;
        // The colour is written as "#rrggbb", and the first character is skipped. "#ff8000" gives
        // the channels 255, 128 and 0, which are then scaled by the tint from outside.
        const long rgb = std::strtol(style.color.c_str() + 1, nullptr, 16);
        const Tint color{double(rgb >> 16) * tint.red / 255, double(rgb >> 8 & 255) * tint.green / 255,
                         double(rgb & 255) * tint.blue / 255, 0};
        for (const auto& [line, width] : lines) {
            // anchor() is the share of the free width that goes to the left of the line; 0.5 would
            // centre it.
            double x = (style.width - width) * style.anchor();
            for (const char32_t code : platform::decodeUtf8(line)) {
                const auto glyph = glyphs.find(static_cast<int>(code));
                if (glyph == glyphs.end()) continue;
                cairo_save(context);
                cairo_translate(context, x + glyph->second.x * scale, y + glyph->second.y * scale);
                cairo_scale(context, scale, scale);
                // Letters are sprites of one common kit, named by face and character code: "A" of
                // a face is its "id_65". Metrics without a matching sprite end in an error from
                // spritesOf.
                drawSprite(context,
                           spritesOf("kits/font", "fonts/" + style.face + "/id_" +
                                                      std::to_string(static_cast<int>(code)))[0],
                           color);
                cairo_restore(context);
                x += glyph->second.advance * scale;
            }
            y += step;
        }
    }

private:
    // Offsets and advance are in the font's own size and must be multiplied by the scale of the
    // text.
    struct Letter {
        double x, y, advance;
    };

    // Draws one part by its kind and calls `draw` again for a nested composition. Opacity and
    // masks are left to `draw`. `tint` is taken by value, as it is changed for this part and all
    // that lies in it.
    void drawExemplar(cairo_t* context, const Composition& parent, const Exemplar& exemplar, const Pose& pose,
                      double time, Tint tint) {
        if (exemplar.name == "air_mask") return;  // as on the earth
        if (pose.tint)
            for (auto [channel, own] : {std::pair{&tint.red, pose.tint->red},
                                        {&tint.green, pose.tint->green},
                                        {&tint.blue, pose.tint->blue}})
                *channel *= 1 - (1 - own / 255) * pose.tint->amount / 100;
        if (exemplar.kind == Exemplar::Kind::item) {
            // Turns the parent's frames into the item's: at 12 frames a second within a parent of
            // 24, the parent's frame 10 shows frame 5. Without a rate of its own the item moves on
            // with each frame of the parent; one that does not play stays on frame 0.
            const double rate = exemplar.fps > 0 ? exemplar.fps / parent.fps : 1;
            drawItem(context, *exemplar.item, exemplar.plays ? static_cast<std::size_t>(time * rate) : 0,
                     pose.matrix, tint);
            return;
        }
        cairo_save(context);
        const cairo_matrix_t place = toCairo(pose.matrix);
        cairo_transform(context, &place);
        if (exemplar.kind == Exemplar::Kind::text) {
            drawText(context, exemplar.style, exemplar.text, tint);
        } else {
            const Composition& child = composition(exemplar.composition);
            // A nested composition runs at its own rate unless the exemplar sets another, so 12
            // frames a second within 24 advance by half a frame at a time.
            const double rate = (exemplar.fps > 0 ? exemplar.fps : child.fps) / parent.fps;
            draw(context, child, exemplar.plays ? time * rate : 0, tint);
        }
        cairo_restore(context);
    }

    static void drawSprite(cairo_t* context, const Sprite& sprite, const Tint& tint) {
        cairo_save(context);
        cairo_translate(context, sprite.x, sprite.y);
        if (tint.red >= 255 && tint.green >= 255 && tint.blue >= 255) {
            cairo_set_source_surface(context, sprite.surface.get(), 0, 0);
            // When a picture is scaled, cairo would otherwise blend its border with transparency,
            // and the parts of a nine-slice would show seams. As padding has no end, the rectangle
            // below limits it to the sprite.
            cairo_pattern_set_extend(cairo_get_source(context), CAIRO_EXTEND_PAD);
            cairo_rectangle(context, 0, 0, sprite.width, sprite.height);
            cairo_fill(context);
        } else {
            // The sprite is kept and used again, so the colour goes onto a copy.
            const Surface copy(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, sprite.width, sprite.height));
            const Context colored(cairo_create(copy.get()));
            cairo_set_source_surface(colored.get(), sprite.surface.get(), 0, 0);
            cairo_paint(colored.get());
            cairo_set_source_rgb(colored.get(), tint.red / 255, tint.green / 255, tint.blue / 255);
            cairo_set_operator(colored.get(), CAIRO_OPERATOR_MULTIPLY);
            // Masking with the sprite's own opacity keeps its empty parts empty; multiplying over
            // them unmasked would fill them with the colour.
            cairo_mask_surface(colored.get(), sprite.surface.get(), 0, 0);
            cairo_set_source_surface(context, copy.get(), 0, 0);
            cairo_paint(context);
        }
        cairo_restore(context);
    }

    std::vector<Sprite>& spritesOf(const std::string& kit, const std::string& name) {
        // An empty entry means that the kit has not been read yet. If reading fails, the entry
        // stays empty and the next call tries again.
        auto& items = kits_[kit];
        if (items.empty()) {
            const auto inflated =
                platform::inflateRaw(platform::bytesOf(readFile(places_.output / "hbr" / (kit + ".hbr"))));
            const auto content = inflated ? tarvex::HbrContent::read(*inflated) : std::nullopt;
            if (!content) throw SourceError(kit + ": the built file does not read");
            for (const auto& item : content->items) {
                // Stored with slashes, since the library's items and drawText ask for names in
                // that form.
                auto& sprites = items[replaceAll(item.name, "$", "/")];
                for (std::size_t i = 0; i < item.imageCount; ++i) {
                    const auto& image = content->images[item.firstImage + i];
                    const platform::Bitmap bitmap = platform::decodeImage(content->encoded(image)).bitmap;
                    Sprite sprite{
                        Surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, image.width, image.height)),
                        image.x, image.y, image.width, image.height};
                    auto* pixels =
                        reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(sprite.surface.get()));
                    for (int y = 0; y < image.height; ++y)
                        for (int x = 0; x < image.width; ++x) {
                            const uint32_t p = bitmap.at(x, y);
                            // Swaps the lowest byte with the third one, as cairo keeps blue lowest
                            // and the bitmap red: 0xff102030 becomes 0xff302010. Rows can be
                            // indexed by width alone because cairo's 32-bit rows have no padding.
                            pixels[y * image.width + x] =
                                (p & 0xff00ff00) | (p & 255) << 16 | (p >> 16 & 255);
                        }
                    // Tells cairo that the pixels were written past it, so that it does not go on
                    // with an older state of the surface.
                    cairo_surface_mark_dirty(sprite.surface.get());
                    sprites.push_back(std::move(sprite));
                }
            }
        }
        const auto found = items.find(name);
        if (found == items.end()) throw SourceError(kit + ": has no " + name);
        return found->second;
    }

    const std::pair<std::map<int, Letter>, double>& font(const std::string& name) {
        auto& font = fonts_[name];
        const fs::path file = places_.output / "fonts" / (name + ".json");
        // A missing file leaves the entry empty instead of failing here; `wrap` tests for that
        // before it divides by the size.
        if (font.first.empty() && fs::exists(file)) {
            const platform::Value metrics = readJson(file, places_.output);
            for (const auto& [code, glyph] : metrics.fields())
                font.first[std::atoi(code.c_str())] = {glyph.number("xfs"), glyph.number("yfs"),
                                                       glyph.number("xdv")};
            // The size is the number after the last underscore of the name: "title_48" gives 48.
            font.second = std::atof(name.substr(name.rfind('_') + 1).c_str());
        }
        return font;
    }

    const Places& places_;
    Library library_;
    // References into this map are held while nested compositions are being added. A std::map
    // keeps them valid as it grows; a container that moves its elements would not.
    std::map<std::string, Composition> compositions_;
    std::map<std::string, std::map<std::string, std::vector<Sprite>>> kits_;
    std::map<std::string, std::pair<std::map<int, Letter>, double>> fonts_;
};

/// Paints on a large canvas and cuts to what is inked. The picture's corner then stands at `box`.
Surface paint(const std::function<void(cairo_t*)>& work, Box& box) {
    // The origin lands at (975, 722), which puts the middle of a 650 by 1156 window at the middle
    // of the canvas. What is drawn further out than 1300 from that middle is lost.
    constexpr int reach = 1300, size = 2 * reach;
    const Surface canvas(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, size, size));
    const Context context(cairo_create(canvas.get()));
    cairo_translate(context.get(), reach - 325, reach - 578);
    work(context.get());
    // Cairo must finish its pending drawing before the pixels are read directly.
    cairo_surface_flush(canvas.get());
    const auto* pixels = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(canvas.get()));
    // The start values are turned inside out so that the first inked pixel sets all four bounds.
    // x1 and y1 lie one past the last inked pixel.
    int x0 = size, y0 = size, x1 = 0, y1 = 0;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
            if (pixels[y * size + x])
                x0 = std::min(x0, x), x1 = std::max(x1, x + 1), y0 = std::min(y0, y), y1 = y + 1;
    // Nothing was inked. `box` stays untouched, and its width of 0 tells `arrange` that there is
    // nothing to be seen.
    if (x1 <= x0) return Surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 1, 1));
    Surface cut(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, x1 - x0, y1 - y0));
    const Context copy(cairo_create(cut.get()));
    cairo_set_source_surface(copy.get(), canvas.get(), -x0, -y0);
    cairo_paint(copy.get());
    // Undoes the shift of the origin: ink that starts at pixel 975 stands at x = 0 in the
    // coordinates of `work`.
    box = {double(x0 - reach + 325), double(y0 - reach + 578), double(x1 - x0), double(y1 - y0)};
    return cut;
}

// `y` is the baseline of the text, not its top.
void caption(cairo_t* context, const std::string& text, double x, double y) {
    cairo_set_source_rgb(context, .2, .25, .3);
    cairo_select_font_face(context, "Cantarell", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(context, 12);
    cairo_move_to(context, x, y);
    cairo_show_text(context, text.c_str());
}

struct Cell {
    Surface picture;
    // A `shown` left at width 0 is replaced by `box` in `arrange`.
    Box box, shown;  // where the picture stands; what is to be seen
    std::string name;
};

/// Sets the pictures in rows, all with their origins where they belong.
Surface arrange(std::vector<Cell>& cells, double zoom, bool sameSize) {
    constexpr double gap = 14, label = 18, rowWidth = 1500;
    for (Cell& cell : cells)
        if (cell.shown.width == 0) cell.shown = cell.box;
    Box all;
    for (const Cell& cell : cells) {
        if (cell.shown.width == 0) continue;  // nothing to be seen on this frame
        if (all.width == 0) all = cell.shown;
        // Right and bottom are worked out before the corner moves, as the old width counts from
        // the old corner. Joining 0..100 with -20..30 keeps the right at 100, moves x to -20 and
        // makes the width 120.
        const double right = std::max(all.x + all.width, cell.shown.x + cell.shown.width),
                     bottom = std::max(all.y + all.height, cell.shown.y + cell.shown.height);
        all.x = std::min(all.x, cell.shown.x), all.y = std::min(all.y, cell.shown.y);
        all.width = right - all.x, all.height = bottom - all.y;
    }
    std::vector<std::pair<double, double>> places;
    double x = gap, y = gap, lineHeight = 0, width = 0;
    for (const Cell& cell : cells) {
        // With `sameSize` each cell has the extent of all together, so a part that moves from
        // frame to frame can be compared by its place in the cell.
        const Box& box = sameSize ? all : cell.shown;
        // With several cells a caption reserves about 7 pixels a character, lest it run into the
        // next one; a single picture is not widened for its name.
        const double cellWidth =
            std::max(box.width * zoom, cells.size() > 1 ? 7.0 * static_cast<double>(cell.name.size()) : 0);
        // The first cell of a row is set even if it is wider than the row; otherwise it would
        // leave an empty row above it.
        if (x > gap && x + cellWidth > rowWidth) x = gap, y += lineHeight + label + gap, lineHeight = 0;
        places.emplace_back(x, y);
        x += cellWidth + gap;
        width = std::max(width, x);
        lineHeight = std::max(lineHeight, box.height * zoom);
    }
    Surface sheet(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, static_cast<int>(std::ceil(width)),
                                             static_cast<int>(std::ceil(y + lineHeight + label + gap))));
    const Context context(cairo_create(sheet.get()));
    cairo_set_source_rgb(context.get(), .82, .9, .93);
    cairo_paint(context.get());
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const Box& box = sameSize ? all : cells[i].shown;
        caption(context.get(), cells[i].name, places[i].first, places[i].second + 11);
        cairo_save(context.get());
        cairo_translate(context.get(), places[i].first, places[i].second + label);
        cairo_scale(context.get(), zoom, zoom);
        // Cuts off what reaches beyond the shown part, such as pieces of a window that stand
        // outside the screen.
        cairo_rectangle(context.get(), 0, 0, box.width, box.height);
        cairo_clip(context.get());
        // Puts the picture where it belongs within the box: if the box starts at -20 and the
        // picture at 5, it is drawn 25 to the right.
        cairo_set_source_surface(context.get(), cells[i].picture.get(), cells[i].box.x - box.x,
                                 cells[i].box.y - box.y);
        cairo_paint(context.get());
        cairo_restore(context.get());
    }
    return sheet;
}

struct Options {
    std::string output = "preview.png", language = "en", sample = "Free the chicks! Größe 0123 Привет, ёж";
    int frame = 0;  // 0: the last
    int strip = 0;  // how many drawings show the motion
    double zoom = 1;
};

Options readOptions(const std::vector<std::string>& words) {
    Options options;
    // words[0] names what to draw, so options begin at 1.
    for (std::size_t i = 1; i < words.size(); ++i) {
        // A word counts as a value unless it begins with a dash. An option that lacks its value
        // falls through to the error at the end, except "--strip", which then takes 24.
        const bool value = i + 1 < words.size() && words[i + 1][0] != '-';
        if (words[i] == "--frame" && value)
            options.frame = std::atoi(words[++i].c_str());
        else if (words[i] == "--strip")
            options.strip = value ? std::atoi(words[++i].c_str()) : 24;
        else if (words[i] == "--zoom" && value)
            options.zoom = std::atof(words[++i].c_str());
        else if (words[i] == "--lang" && value)
            options.language = words[++i];
        else if (words[i] == "--text" && value)
            options.sample = words[++i];
        else if (words[i] == "-o" && value)
            options.output = words[++i];
        else if (words[i].ends_with(".png"))
            options.output = words[i];
        else
            throw SourceError("unknown option " + words[i]);
    }
    if (std::ranges::count(languages(), options.language) == 0)
        throw SourceError("there is no language " + options.language);
    return options;
}

std::vector<Cell> drawKit(Stage& stage, const std::string& link) {
    std::vector<Cell> cells;
    const auto kit = stage.library().kits.find(link);
    if (kit == stage.library().kits.end()) throw SourceError("there is no " + link);
    std::vector<const Item*> all;
    for (const Item& item : kit->second) {
        // Rigs are not drawn, but they still count in the printed number of items and in the share
        // of the sheet.
        all.push_back(&item);
        if (item.kind == KitEntry::Kind::rig) continue;
        const std::size_t shown =
            item.kind == KitEntry::Kind::sequence ? static_cast<std::size_t>(item.frames) : 1;
        for (std::size_t i = 0; i < shown; ++i) {
            Cell cell;
            // The first frame of a sequence carries the item's name, the following ones their
            // numbers from 2 on.
            cell.name = i ? std::to_string(i + 1) : item.name;
            cell.picture =
                paint([&](cairo_t* context) { stage.drawItem(context, item, i, {}, {}); }, cell.box);
            cells.push_back(std::move(cell));
        }
    }
    std::printf("%s: %zu items, %.0f %% of a sheet\n", link.c_str(), kit->second.size(),
                100 * sheetFill(all));
    return cells;
}

Cell drawSample(Stage& stage, const std::string& face, const std::string& sample) {
    TextStyle style;
    style.face = face;
    // The font's own size, so the sample is drawn at scale 1 unless it has to shrink to fit 600 by
    // 100.
    style.size = std::atof(style.face.substr(style.face.rfind('_') + 1).c_str());
    style.width = 600, style.height = 100, style.color = "#ffffff";
    Cell cell;
    cell.picture = paint([&](cairo_t* context) { stage.drawText(context, style, sample, {}); }, cell.box);
    return cell;
}

/// A clip inside a layout is named by the way to it: "inGame/room/boyAnims".
const Composition& findComposition(Stage& stage, const std::string& name) {
    std::string key = replaceAll(replaceAll(name, "content/", ""), "layouts/", "");
    if (key.ends_with(".layout")) key.resize(key.rfind('.'));
    std::string file = key;
    // Cuts the last part off until a layout file is found: "inGame/room/boyAnims" has none, so
    // "inGame/room" is tried next.
    while (!fs::exists(stage.library().root / "layouts" / (file + ".layout"))) {
        if (file.find('/') == std::string::npos) throw SourceError("there is no layout " + key);
        file.resize(file.rfind('/'));
    }
    // Compiling the file first brings its clips into the stage. Without this the next call would
    // look for a layout file named after the clip.
    stage.composition("compositions/" + file);
    return stage.composition("compositions/" + key);
}

bool isWindow(const Composition& composition) { return composition.key.starts_with("compositions/windows/"); }

std::vector<Cell> drawFrames(Stage& stage, const Composition& composition, const Options& options) {
    const int total = static_cast<int>(composition.frames.size());
    const int count = options.strip ? std::min(options.strip, total) : 1;
    std::vector<Cell> cells;
    for (int i = 0; i < count; ++i) {
        const int still = options.frame ? options.frame : total;
        // Spreads the drawings evenly from the first frame to the last: 5 of 100 frames are 1, 25,
        // 50, 75 and 100. The std::max avoids a division by zero when there is a single drawing.
        const int frame = options.strip ? 1 + i * (total - 1) / std::max(count - 1, 1) : still;
        Cell& cell = cells.emplace_back();
        cell.name = std::to_string(frame);
        // Frames are numbered from 1 for the user but from 0 in `draw`.
        cell.picture =
            paint([&](cairo_t* context) { stage.draw(context, composition, frame - 1); }, cell.box);
        // A window is shown with the whole screen around it, even where nothing is drawn, and is
        // cut at the screen's edge.
        if (isWindow(composition)) cell.shown = {0, 0, 650, 1156};
    }
    return cells;
}

Surface drawSheet(Stage& stage, const std::string& what, const Options& options) {
    std::vector<Cell> cells;
    if (what.starts_with("kits/")) {
        cells = drawKit(stage, what);
        return arrange(cells, options.zoom, false);
    }
    if (what.starts_with("fonts/")) {
        cells.push_back(drawSample(stage, what.substr(what.find('/') + 1), options.sample));
        return arrange(cells, options.zoom, false);
    }
    const Composition& composition = findComposition(stage, what);
    cells = drawFrames(stage, composition, options);
    // At 0.3 a window is 195 pixels wide, and seven fit into a row of 1500. A zoom other than 1 is
    // taken as given.
    const bool manyWindows = options.strip && options.zoom == 1 && isWindow(composition);
    return arrange(cells, manyWindows ? .3 : options.zoom, true);
}

}  // namespace

std::vector<std::string> findCutTexts(const Places& places) {
    constexpr double leastLegibleSize = 20;
    std::vector<std::string> found;
    for (const std::string& language : languages()) {
        // The texts depend on the language, so each language needs a library and a stage of its
        // own.
        Stage stage(places, language);
        for (const fs::path& file : filesBelow(places.source / "layouts", ".layout")) {
            for (const Composition& composition : compileLayout(file, stage.library()).compositions) {
                for (const Exemplar& exemplar : composition.exemplars) {
                    if (exemplar.kind != Exemplar::Kind::text || exemplar.text.empty()) continue;
                    const double size = stage.fitted(exemplar.style, exemplar.text).size;
                    // Reported when smaller than 20 points or than nine tenths of the intended
                    // size, whichever is less. A text of 30 may shrink to 20; one of 16 may shrink
                    // to 14.4, which allows two steps of `fitted` but not the third, 14.16.
                    if (size >= std::min(leastLegibleSize, exemplar.style.size * .9)) continue;
                    found.push_back(language + " " + composition.key.substr(composition.key.find('/') + 1) +
                                    "." + exemplar.name + ": \"" + exemplar.text + "\" shrinks from " +
                                    std::to_string(std::lround(exemplar.style.size)) + " to " +
                                    std::to_string(std::lround(size)) + " points");
                }
            }
        }
    }
    return found;
}

int preview(const Places& places, const std::vector<std::string>& words) {
    // Read before the stage is opened, so a mistyped option fails before any content is loaded.
    // `words` must not be empty, since its first word is used below.
    const Options options = readOptions(words);
    Stage stage(places, options.language);
    const Surface sheet = drawSheet(stage, words[0], options);
    // Cairo returns a status here, and 0 is success.
    if (cairo_surface_write_to_png(sheet.get(), options.output.c_str()))
        throw SourceError(options.output + ": cannot be written");
    std::printf("%s\n", options.output.c_str());
    return 0;
}

}  // namespace content
