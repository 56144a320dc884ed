#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/scene/display_object.h"
#include "platform/scene/line_breaks.h"
#include "platform/scene/texture.h"

namespace platform {

/// A font of glyph pictures. Each glyph has a texture of its own, which may be replaced while texts show it.
class BitmapFont : public Object {
public:
    struct Char {
        Ref<Texture> texture;
        double xOffset = 0;
        double yOffset = 0;
        double xAdvance = 0;
    };

    /// Texts are drawn at the scale format size / `size`. Line height and base are in pixels of that size.
    BitmapFont(std::string name, double size, double lineHeight = 44, double baseline = 57);

    const std::string& name() const { return name_; }
    double size() const { return size_; }
    double lineHeight() const { return lineHeight_; }
    double baseline() const { return baseline_; }
    /// Of all glyphs.
    double offsetX() const { return offset_.x; }
    double offsetY() const { return offset_.y; }
    void setOffsetX(double x);
    void setOffsetY(double y);

    /// Replaces an earlier character of that code.
    void addChar(char32_t code, Char character);
    const Char* getChar(char32_t code) const;

    /// Texts find their font by its name; a text whose font is not there yet shows when it comes.
    static void registerFont(const Ref<BitmapFont>& font) { registerFont(font->name(), font); }
    static void registerFont(std::string_view name, const Ref<BitmapFont>& font);
    static void unregisterFont(std::string_view name);
    /// Null when there is none.
    static Ref<BitmapFont> findFont(std::string_view name);
    /// Whether a font without an i shows it as İ, as Turkish does, and not as I.
    static void setCapitalDotted(bool dotted);

private:
    std::string name_;
    double size_;
    double lineHeight_;
    double baseline_;
    Point offset_;
    std::unordered_map<char32_t, Char> chars_;
};

enum class HorizontalAlign : std::uint8_t { left, center, right };
enum class VerticalAlign : std::uint8_t { top, center, bottom };
/// From "left", "center", "right"; any other word means the middle.
HorizontalAlign horizontalAlignOf(std::string_view word);

struct TextFormat {
    std::string font;
    double size = 12;
    Rgb color = 0;
    bool bold = false;  // a face of its own: bitmap fonts are not thickened
    bool italic = false;
    HorizontalAlign horizontalAlign = HorizontalAlign::center;
    VerticalAlign verticalAlign = VerticalAlign::center;
    double leading = 0;        // added to the line height
    bool evenFigures = false;  // all as wide as the widest, for numbers that change in place

    bool operator==(const TextFormat&) const = default;
};

/// Whether the box of a text follows its words.
enum class AutoSize : std::uint8_t { none, horizontal, vertical, bothDirections };

/// Text in a box: broken into lines at spaces where the box has a width of its own.
class TextField : public DisplayObject {
public:
    TextField(std::string text = {}, double width = 1, double height = 1, TextFormat format = {});

    const std::string& text() const { return text_; }
    virtual void setText(std::string text);
    const TextFormat& format() const { return format_; }
    virtual void setFormat(TextFormat format);
    /// Of all letters; costs nothing to change.
    Rgb color() const { return format_.color; }
    void setColor(Rgb color);

    AutoSize autoSize() const { return autoSize_; }
    void setAutoSize(AutoSize mode);
    /// The text shrinks until it fits its box.
    bool autoScale() const { return autoScale_; }
    void setAutoScale(bool scale);
    /// A thin frame around the box, in the colour of the text.
    bool border() const { return border_; }
    void setBorder(bool border);

    /// The size of the box in its own coordinates. `setWidth` and `setHeight` change it, not the scale.
    Point boxSize() const;
    void setWidth(double width) override;
    void setHeight(double height) override;

    /// What the letters cover, in the field's own coordinates.
    Rect textBounds() const;
    int numLines() const;
    /// The scale at which `autoScale` ended, 1 where the text fits.
    double textScale() const;

    /// Lays the text out anew. Fonts and textures that change are noticed without it.
    void relayout();

protected:
    Rect contentBounds(const Matrix& toSpace, Extent extent) const override;
    void paint(Painter& painter) override;

private:
    struct Glyph {
        const BitmapFont::Char* character;
        Rect place;
    };
    struct Layout {
        std::vector<Glyph> glyphs;
        Ref<BitmapFont> font;
        Rect bounds;
        Point box;
        int lines = 0;
        double scale = 1;
        std::uint64_t version = 0;  // of the fonts; 0: to be done
    };
    const Layout& layout() const;
    /// Sets the text at one scale; answers whether it fits its box without a broken word.
    bool compose(const std::u32string& codes, double shrink, LineCount count) const;

    std::string text_;
    TextFormat format_;
    Point box_;
    AutoSize autoSize_ = AutoSize::none;
    bool autoScale_ = false;
    bool border_ = false;
    mutable Layout layout_;
};

}  // namespace platform
