/*
 * Turns one line of a font list into a picture for each letter and the table of offsets and
 * advances that goes with them. drawFont() reads the line into a Design, sets up a Pen for it, and
 * asks the Pen for the picture and the advance of each letter in turn. Cairo draws the glyphs,
 * fontconfig finds the face, and cutToInk trims the result. Offsets pass through two systems: the
 * Pen measures from its pen position on the baseline, and drawFont() shifts that to the top of the
 * line.
 */
#include "content/font.h"

#include <cairo-ft.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <optional>

namespace content {

namespace {

// The game sets every font in lines of 44 points; capitals stand in their middle.
constexpr double lineMiddle = 22;

// For each face, the fontconfig pattern to look for and the thickness that its letters get unless
// the line sets another, as a share of the size.
const std::map<std::string, std::pair<const char*, double>, std::less<>> faces{
    {"text", {"Cantarell:style=Extra Bold", .035}}, {"display", {"Comfortaa:style=Bold", .055}}};

const std::u32string digits = U" 0123456789+-−.,:;/%×∞()#!?";
// Must match `smalls` letter by letter, since capitalOf() takes the capital from the same
// position. A letter added to one needs its partner at the same place in the other.
const std::u32string capitals =
    U"ABCDEFGHIJKLMNOPQRSTUVWXYZÄÖÜÁÉÍÑÓÚÀÂÆÇÈÊËÎÏÔŒÙÛŸÌÒÃÕĞİŞАБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ";
const std::u32string smalls =
    U"abcdefghijklmnopqrstuvwxyzäöüáéíñóúàâæçèêëîïôœùûÿìòãõğışабвгдеёжзийклмнопрстуфхцчшщъыьэюя";
const std::u32string signs = U"\"$&'*<=>@[\\]^_`{|}~¡¿«»„“”‘’–—…•№°ºª€¤©™ß\u00a0";

/// Wherever its package keeps it: in a file of its own, or as one cut of a variable font.
cairo_font_face_t* findFace(const char* name) {
    // FcFontList returns only fonts that really fit the pattern, where FcFontMatch would put
    // another in place of a missing one. The caller owns the face that comes back.
    FcPattern* const wanted = FcNameParse(reinterpret_cast<const FcChar8*>(name));
    FcObjectSet* const place = FcObjectSetBuild(FC_FILE, FC_INDEX, nullptr);
    FcFontSet* const found = FcFontList(nullptr, wanted, place);
    cairo_font_face_t* face = nullptr;
    if (found->nfont > 0) {
        // Without hinting the outlines keep their drawn shape instead of being pulled to the pixel
        // grid.
        FcPatternAddBool(found->fonts[0], FC_HINTING, FcFalse);
        face = cairo_ft_font_face_create_for_pattern(found->fonts[0]);
    }
    // Everything from fontconfig is freed before the throw below, so a missing font leaks nothing.
    FcFontSetDestroy(found);
    FcObjectSetDestroy(place);
    FcPatternDestroy(wanted);
    if (!face) throw SourceError(std::string("This font is not installed: ") + name);
    return face;
}

/// A line of "fonts.txt". Widths are shares of the size.
struct Design {
    std::string name, face;
    int size = 0;
    std::u32string letters = digits;
    bool onlyCapitals = false;
    std::array<double, 3> color{255, 255, 255};
    std::optional<std::array<double, 3>> outline;
    // Widths of a line centred on the letter's edge, so only half of it lies outside. At size 42,
    // .24 makes a line of about 10 points, 5 of them beyond the edge.
    double outlineWidth = .24, thickness = 0;
};

Design readDesign(const Line& line) {
    line.endsHere();
    Design design;
    design.name = line.word(0, "the font's name");
    // The size is what follows the last underscore: Title_42 gives 42. A name without one keeps
    // size 0 and is caught by the check below.
    const std::size_t underline = design.name.rfind('_');
    if (underline != std::string::npos) design.size = std::atoi(design.name.c_str() + underline + 1);
    if (design.size < 8) line.fail("a font's name ends with its size, as in Title_42");
    design.face = line.word(1, "the face (text or display)");
    if (!faces.contains(design.face)) line.fail("the face is \"text\" or \"display\"");
    // Set before the options are read, so that "thick" can replace it.
    design.thickness = faces.at(design.face).second;
    const std::string& range = line.word(2, "the letters (all, capitals or digits)");
    // Small letters stay in the set even then. They get entries of their own, drawn as capitals,
    // so texts need no change.
    design.onlyCapitals = range == "capitals";
    if (range == "all" || design.onlyCapitals)
        design.letters += capitals + smalls + signs;
    else if (range != "digits")
        line.fail("the letters are \"all\", \"capitals\" or \"digits\"");
    for (std::size_t i = 3; i < line.words.size(); ++i) {
        const std::string& option = line.words[i].text;
        if (option == "outline") {
            design.outline = readColor(line.word(++i, "the outline's colour"), line);
            // The width is optional and known by its leading dot. ".3" is taken as a width, while
            // "0.3" would be read as the next option.
            if (i + 1 < line.words.size() && line.words[i + 1].text[0] == '.')
                design.outlineWidth = evaluate(line.words[++i].text, line);
        } else if (option == "color") {
            design.color = readColor(line.word(++i, "a colour"), line);
        } else if (option == "thick") {
            design.thickness = evaluate(line.word(++i, "the thickness"), line);
        } else {
            line.fail("unknown option \"" + option + "\"");
        }
    }
    return design;
}

char32_t capitalOf(char32_t letter) {
    const std::size_t small = smalls.find(letter);
    // The dotless ı shares its position with the dotted İ, so it needs its own case to become a
    // plain I. Letters without a partner, such as ß, stay as they are.
    return small == std::u32string::npos ? letter : letter == U'ı' ? U'I' : capitals[small];
}

/// Thickened, the display face's own closes its gap and reads as an I. Ours is a drop above a dot.
void traceExclamationMark(cairo_t* context, const cairo_glyph_t& glyph, double height) {
    constexpr double pi = std::numbers::pi;
    cairo_text_extents_t extents;
    cairo_glyph_extents(context, &glyph, 1, &extents);
    const double x = glyph.x + extents.x_advance / 2;
    // With y pointing down, this arc is the upper half of a circle. Cairo joins it to the narrower
    // lower arc with a straight side, and closing the path adds the other. The top reaches .9 + .1
    // of the height, level with the capitals.
    cairo_arc(context, x, glyph.y - height * .9, height * .1, pi, 2 * pi);
    cairo_arc(context, x, glyph.y - height * .46, height * .045, 0, pi);
    cairo_close_path(context);
    // Without a new sub-path, a line would join the drop to the dot.
    cairo_new_sub_path(context);
    cairo_arc(context, x, glyph.y - height * .085, height * .095, 0, 2 * pi);
}

/// The sign of play money is a flower: the faces' own, a ring with four rays, looks like a missing letter.
void traceFlower(cairo_t* context, const cairo_glyph_t& glyph, double height) {
    constexpr double fullTurn = 2 * std::numbers::pi;
    constexpr int petals = 5;
    cairo_text_extents_t extents;
    cairo_glyph_extents(context, &glyph, 1, &extents);
    for (int i = 0; i < petals; ++i) {
        // The first petal points straight up and the others follow clockwise. Neighbours overlap,
        // but their circles stop short of the centre and leave an eye there until the stroke
        // narrows it.
        const double turn = fullTurn * i / petals;
        cairo_new_sub_path(context);
        cairo_arc(context, glyph.x + extents.x_advance / 2 + height * .33 * std::sin(turn),
                  glyph.y - height * (.48 + .33 * std::cos(turn)), height * .2, 0, fullTurn);
    }
}

/// Draws the letters of one design, each on a cleared canvas.
class Pen {
public:
    // The canvas is three sizes wide and high, with the pen one size from the left and two from
    // the top: at size 42, 126 pixels and the point 42,84. That leaves room for accents,
    // descenders and outlines. The design and the line are kept by reference and must outlive the
    // pen.
    Pen(const Design& design, const Line& line)
        : design_(design),
          line_(line),
          canvas_(design.size * 3),
          originX_(design.size),
          originY_(design.size * 2),
          font_(findFace(faces.at(design.face).first)),
          surface_(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, canvas_, canvas_)),
          context_(cairo_create(surface_)) {
        cairo_set_font_face(context_, font_);
        cairo_set_font_size(context_, design.size);
        // Round joins keep thick strokes from growing spikes at sharp corners.
        cairo_set_line_join(context_, CAIRO_LINE_JOIN_ROUND);
        cairo_text_extents_t capital;
        cairo_text_extents(context_, "H", &capital);
        capitalHeight_ = capital.height;
    }
    Pen(const Pen&) = delete;
    ~Pen() {
        cairo_destroy(context_);
        cairo_surface_destroy(surface_);
        cairo_font_face_destroy(font_);
    }

    // Half the capital height below the middle of the line: capitals 30 high stand on 22 + 15 =
    // 37.
    int baseline() const { return static_cast<int>(std::lround(lineMiddle + capitalHeight_ / 2)); }

    Picture draw(char32_t letter) const {
        const cairo_glyph_t glyph = glyphOf(letter);
        // The canvas is shared by all letters, so the last one is erased first. Without going back
        // to OVER, the strokes would erase too.
        cairo_set_operator(context_, CAIRO_OPERATOR_CLEAR);
        cairo_paint(context_);
        cairo_set_operator(context_, CAIRO_OPERATOR_OVER);
        cairo_new_path(context_);
        if (letter == U'!' && design_.face == "display")
            traceExclamationMark(context_, glyph, capitalHeight_);
        else if (letter == U'¤')
            traceFlower(context_, glyph, capitalHeight_);
        else
            cairo_glyph_path(context_, &glyph, 1);
        // The outline goes first, and the letter's own stroke and fill then cover its inner half.
        // The fill takes the colour that the second stroke has set, and it uses up the path.
        if (design_.outline) stroke(*design_.outline, design_.outlineWidth);
        stroke(design_.color, design_.thickness);
        cairo_fill(context_);
        cairo_surface_flush(surface_);
        // The negative origin makes the picture's corner count from the pen position, so it is
        // negative above the baseline.
        return cutToInk(reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface_)), canvas_,
                        canvas_, cairo_image_surface_get_stride(surface_) / 4, -originX_, -originY_);
    }

    int advance(char32_t letter) const {
        const cairo_glyph_t glyph = glyphOf(letter);
        cairo_text_extents_t extents;
        cairo_glyph_extents(context_, &glyph, 1, &extents);
        // Thick letters stand close: words need a wider gap than the face's own.
        if (letter == U' ' || letter == U'\u00a0')
            extents.x_advance = design_.size * (design_.outline ? .42 : .3);
        // Outlines may touch each other but not the next letter's face.
        const double room =
            design_.size * (design_.thickness + (design_.outline ? design_.outlineWidth * .3 : 0));
        // At size 40, with thickness .055 and an outline of .24, the room is 40 * (.055 + .072) =
        // 5.08, so an advance of 20 becomes 25.
        return static_cast<int>(std::lround(extents.x_advance + room));
    }

private:
    cairo_glyph_t glyphOf(char32_t letter) const {
        const char32_t drawn = design_.onlyCapitals ? capitalOf(letter) : letter;
        cairo_scaled_font_t* const font = cairo_get_scaled_font(context_);
        // The face is locked only for this lookup and released before a failure is reported.
        // FreeType answers 0 for a letter that the face lacks.
        const FT_UInt index = FT_Get_Char_Index(cairo_ft_scaled_font_lock_face(font), drawn);
        cairo_ft_scaled_font_unlock_face(font);
        if (index == 0) line_.fail("the face has no letter " + describeLetter(drawn));
        return {index, static_cast<double>(originX_), static_cast<double>(originY_)};
    }

    // Leaves the path and the colour in place for the next stroke or the fill.
    void stroke(const std::array<double, 3>& color, double width) const {
        cairo_set_source_rgb(context_, color[0] / 255, color[1] / 255, color[2] / 255);
        cairo_set_line_width(context_, design_.size * width);
        cairo_stroke_preserve(context_);
    }

    const Design& design_;
    const Line& line_;
    const int canvas_, originX_, originY_;
    cairo_font_face_t* const font_;
    cairo_surface_t* const surface_;
    cairo_t* const context_;
    double capitalHeight_ = 0;
};

}  // namespace

// The keys are decimal character codes. A text longer than its opening brace means that an entry
// is already there and a comma is due. A font without glyphs gives "{}".
std::string Font::json() const {
    std::string text = "{";
    for (const Glyph& glyph : glyphs)
        text += (text.size() > 1 ? ",\n\"" : "\n\"") + std::to_string(glyph.code) +
                "\":{\"xfs\":" + std::to_string(glyph.x) + ",\"yfs\":" + std::to_string(glyph.y) +
                ",\"xdv\":" + std::to_string(glyph.advance) + "}";
    return text + "}\n";
}

// Tells whether the full set knows the letter, not whether a certain font holds it: one made with
// "digits" has far fewer. A line break counts as known although it has no picture.
bool hasLetter(char32_t code) {
    for (const auto* letters : {&digits, &capitals, &smalls, &signs})
        if (letters->find(code) != std::u32string::npos) return true;
    return code == U'\n';
}

// Opens each face and lets it go again, which makes a missing one throw without any letter being
// drawn.
void requireFaces() {
    for (const auto& [name, face] : faces) cairo_font_face_destroy(findFace(face.first));
}

void drawFont(const Line& line, FontKit& into) {
    const Design design = readDesign(line);
    const Pen pen(design, line);
    Font font{design.name, {}};
    for (const char32_t letter : design.letters) {
        const int code = static_cast<int>(letter);
        // A space leaves no ink and comes back as one transparent pixel at 0,0. It still gets its
        // entry, because its advance is needed.
        const Picture picture = pen.draw(letter);
        Raster& raster = into.rasters.emplace_back();
        raster.item.name = "fonts/" + design.name + "/id_" + std::to_string(code);
        raster.images.push_back(
            {picture.width, picture.height, 0, 0,
             encodePng(picture.pixels.data(), picture.width, picture.height, picture.width)});
        // The picture's y counts from the baseline and the glyph's from the top of the line: with
        // the baseline at 37, a corner at -31 gives 6.
        font.glyphs.push_back({code, picture.x, pen.baseline() + picture.y, pen.advance(letter)});
    }
    into.fonts.push_back(std::move(font));
}

}  // namespace content
