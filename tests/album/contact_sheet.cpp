/*
 * Lays PNG pictures out on one cairo surface, filling a column from top to bottom before the next
 * begins, and saves it as a PNG. writeContactSheet derives the size of the sheet from the number
 * of pictures and sets the font that paste relies on. A picture that cannot be read or a sheet
 * that cannot be written ends in an exception.
 */
#include "album/contact_sheet.h"

#include <cairo.h>

#include <memory>
#include <stdexcept>

namespace album {

namespace {

constexpr double zoom = 0.5;
// A cell counts the gap beside its picture and the caption above it. Nothing is clipped, so a
// picture of more than 650 by 1156 pixels reaches beyond its cell at this zoom.
constexpr int gap = 8, caption = 24, cellWidth = 325 + gap, cellHeight = 578 + caption, rows = 2;

using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;

void paste(cairo_t* pen, const std::filesystem::path& file, double x, double y) {
    const Surface picture(cairo_image_surface_create_from_png(file.c_str()), cairo_surface_destroy);
    if (cairo_surface_status(picture.get())) throw std::runtime_error("cannot read " + file.string());
    cairo_save(pen);
    // The origin moves below the caption, so the name at -6 lands in the strip above the picture.
    // Scaling follows the text, which keeps its full size.
    cairo_translate(pen, x, y + caption);
    cairo_set_source_rgb(pen, .42, .23, .12);
    cairo_move_to(pen, 0, -6);
    cairo_show_text(pen, file.stem().c_str());
    cairo_scale(pen, zoom, zoom);
    cairo_set_source_surface(pen, picture.get(), 0, 0);
    cairo_paint(pen);
    cairo_restore(pen);
}

}  // namespace

void writeContactSheet(std::span<const std::filesystem::path> pictures, const std::filesystem::path& file) {
    // Rounds up: five pictures give (5 + 1) / 2 = 3 columns, the last one half filled.
    const int columns = (static_cast<int>(pictures.size()) + rows - 1) / rows;
    const int width = gap + cellWidth * columns;
    const Surface sheet(cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, rows * cellHeight + gap),
                        cairo_surface_destroy);
    const std::unique_ptr<cairo_t, decltype(&cairo_destroy)> pen(cairo_create(sheet.get()), cairo_destroy);
    cairo_set_source_rgb(pen.get(), 1, .96, .85);
    cairo_paint(pen.get());
    cairo_select_font_face(pen.get(), "Cantarell", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_BOLD);
    cairo_set_font_size(pen.get(), 16);

    int place = 0;
    for (const auto& picture : pictures) {
        // The fourth picture has place 3, so column 1 and row 1: x is 8 + 333 = 341 and y is 602.
        paste(pen.get(), picture, gap + cellWidth * (place / rows), cellHeight * (place % rows));
        ++place;
    }
    if (cairo_surface_write_to_png(sheet.get(), file.c_str()))
        throw std::runtime_error("cannot write " + file.string());
}

}  // namespace album
