#include "content/font.h"

#include <cairo-ft.h>
#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

namespace content {

namespace {

// The game sets every font in lines of 44 points; capitals stand in their middle.
constexpr double lineMiddle = 22;

const std::map<std::string, std::pair<const char*, double>, std::less<>> faces{
    {"text", {"/usr/share/fonts/opentype/cantarell/Cantarell-ExtraBold.otf", .035}},
    {"display", {"/usr/share/fonts/truetype/comfortaa/Comfortaa-Bold.ttf", .055}}};

const std::u32string digits = U" 0123456789+-−.,:;/%×∞()#!?";
const std::u32string capitals =
    U"ABCDEFGHIJKLMNOPQRSTUVWXYZÄÖÜÁÉÍÑÓÚÀÂÆÇÈÊËÎÏÔŒÙÛŸÌÒÃÕĞİŞАБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ";
const std::u32string smalls =
    U"abcdefghijklmnopqrstuvwxyzäöüáéíñóúàâæçèêëîïôœùûÿìòãõğışабвгдеёжзийклмнопрстуфхцчшщъыьэюя";
const std::u32string signs = U"\"$&'*<=>@[\\]^_`{|}~¡¿«»„“”‘’–—…•№°ºª€©™ß\u00a0";

struct Face {
    FT_Library library = nullptr;
    FT_Face face = nullptr;

    explicit Face(const char* path) {
        FT_Init_FreeType(&library);
        if (FT_New_Face(library, path, 0, &face))
            throw SourceError(std::string(path) + ": the font is not installed");
    }
    ~Face() {
        if (face) FT_Done_Face(face);
        FT_Done_FreeType(library);
    }
};

void setColor(cairo_t* context, const std::string& color, const Line& line) {
    if (color.size() != 7 || color[0] != '#') line.fail("a colour is written as #rrggbb");
    const long rgb = std::strtol(color.c_str() + 1, nullptr, 16);
    cairo_set_source_rgb(context, static_cast<double>(rgb >> 16) / 255,
                         static_cast<double>(rgb >> 8 & 255) / 255, static_cast<double>(rgb & 255) / 255);
}

/// Thickened, the display face's own closes its gap and reads as an I. Ours is a drop above a dot.
void traceExclamationMark(cairo_t* context, const cairo_glyph_t& glyph, double height) {
    constexpr double pi = std::numbers::pi;
    cairo_text_extents_t extents;
    cairo_glyph_extents(context, &glyph, 1, &extents);
    const double x = glyph.x + extents.x_advance / 2;
    cairo_arc(context, x, glyph.y - height * .9, height * .1, pi, 2 * pi);
    cairo_arc(context, x, glyph.y - height * .46, height * .045, 0, pi);
    cairo_close_path(context);
    cairo_new_sub_path(context);
    cairo_arc(context, x, glyph.y - height * .085, height * .095, 0, 2 * pi);
}

}  // namespace

std::string Font::json() const {
    std::string text = "{";
    for (const Glyph& glyph : glyphs)
        text += (text.size() > 1 ? ",\n\"" : "\n\"") + std::to_string(glyph.code) +
                "\":{\"xfs\":" + std::to_string(glyph.x) + ",\"yfs\":" + std::to_string(glyph.y) +
                ",\"xdv\":" + std::to_string(glyph.advance) + "}";
    return text + "}\n";
}

bool hasLetter(char32_t code) {
    for (const auto* letters : {&digits, &capitals, &smalls, &signs})
        if (letters->find(code) != std::u32string::npos) return true;
    return code == U'\n';
}

void drawFont(const Line& line, FontKit& into) {
    const std::string& name = line.word(0, "the font's name");
    const size_t underline = name.rfind('_');
    const int size = underline == std::string::npos ? 0 : std::atoi(name.c_str() + underline + 1);
    if (size < 8) line.fail("a font's name ends with its size, as in Title_42");
    const auto kind = faces.find(line.word(1, "the face (text or display)"));
    if (kind == faces.end()) line.fail("the face is \"text\" or \"display\"");
    const std::string& range = line.word(2, "the letters (all, capitals or digits)");
    std::u32string letters = digits;
    if (range == "all" || range == "capitals")
        letters += capitals + smalls + signs;
    else if (range != "digits")
        line.fail("the letters are \"all\", \"capitals\" or \"digits\"");
    std::string color = "#ffffff", outline;
    double outlineWidth = .24, thickness = kind->second.second;
    for (size_t i = 3; i < line.words.size(); ++i) {
        const std::string& option = line.words[i].text;
        if (option == "outline") {
            outline = line.word(++i, "the outline's colour");
            if (i + 1 < line.words.size() && line.words[i + 1].text[0] == '.')
                outlineWidth = evaluate(line.words[++i].text, line);
        } else if (option == "color") {
            color = line.word(++i, "a colour");
        } else if (option == "thick") {
            thickness = evaluate(line.word(++i, "the thickness"), line);
        } else {
            line.fail("unknown option \"" + option + "\"");
        }
    }

    const Face face(kind->second.first);
    cairo_font_face_t* cairoFace = cairo_ft_font_face_create_for_ft_face(face.face, FT_LOAD_NO_HINTING);
    const int canvas = size * 3, originX = size, originY = size * 2;
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, canvas, canvas);
    cairo_t* context = cairo_create(surface);
    cairo_set_font_face(context, cairoFace);
    cairo_set_font_size(context, size);
    cairo_set_line_join(context, CAIRO_LINE_JOIN_ROUND);
    cairo_text_extents_t capital;
    cairo_text_extents(context, "H", &capital);
    const double baseline = lineMiddle + capital.height / 2;

    Font font{name, {}};
    for (const char32_t code : letters) {
        const size_t small = smalls.find(code);
        char32_t drawn = code;
        if (range == "capitals" && small != std::u32string::npos)
            drawn = code == U'ı' ? U'I' : capitals[small];
        cairo_glyph_t glyph{FT_Get_Char_Index(face.face, drawn), double(originX), double(originY)};
        if (glyph.index == 0)
            line.fail("the face has no letter U+" + std::to_string(static_cast<int>(drawn)));
        cairo_save(context);
        cairo_set_operator(context, CAIRO_OPERATOR_CLEAR);
        cairo_paint(context);
        cairo_restore(context);
        cairo_new_path(context);
        if (code == U'!' && kind->first == "display") {
            traceExclamationMark(context, glyph, capital.height);
        } else {
            cairo_glyph_path(context, &glyph, 1);
        }
        if (!outline.empty()) {
            setColor(context, outline, line);
            cairo_set_line_width(context, size * outlineWidth);
            cairo_stroke_preserve(context);
        }
        setColor(context, color, line);
        cairo_set_line_width(context, size * thickness);
        cairo_stroke_preserve(context);
        cairo_fill(context);
        cairo_text_extents_t extents;
        cairo_glyph_extents(context, &glyph, 1, &extents);
        cairo_surface_flush(surface);
        const Picture picture =
            cutToInk(reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface)), canvas, canvas,
                     cairo_image_surface_get_stride(surface) / 4, -originX, -originY);

        Raster raster;
        raster.item.name = "fonts/" + name + "/id_" + std::to_string(static_cast<int>(code));
        raster.images.push_back(
            {picture.width, picture.height, 0, 0,
             encodePng(picture.pixels.data(), picture.width, picture.height, picture.width)});
        into.rasters.push_back(std::move(raster));
        // Outlines may touch each other but not the next letter's face.
        const double room = size * (thickness + (outline.empty() ? 0 : outlineWidth * .3));
        // Thick letters stand close: words need a wider gap than the face's own.
        if (code == U' ' || code == 0xa0) extents.x_advance = size * (outline.empty() ? .3 : .42);
        font.glyphs.push_back({static_cast<int>(code), picture.x,
                               static_cast<int>(std::lround(baseline)) + picture.y,
                               static_cast<int>(std::lround(extents.x_advance + room))});
    }
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    cairo_font_face_destroy(cairoFace);
    into.fonts.push_back(std::move(font));
}

}  // namespace content
