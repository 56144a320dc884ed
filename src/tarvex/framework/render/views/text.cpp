/*
 * Turns the settings of a text into a blueprint and makes text views from it. setConfig reads and
 * converts the values once; getNew then puts the same stored values on each new view, so setConfig
 * has to come first.
 */
#include "tarvex/framework/render/views/text.h"

#include <charconv>

#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/utils/pool.h"

namespace tarvex {

using platform::Value;

namespace {

bool isSpace(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r' || c == '\f' || c == '\v'; }

/// Runs of two or more spaces, tabs or line breaks become one blank.
std::string withoutRuns(std::string_view text) {
    std::string short_;
    for (std::size_t i = 0; i < text.size();) {
        std::size_t end = i;
        while (end < text.size() && isSpace(text[end])) ++end;
        // A single space or line break is kept as it is: "a\nb" stays, while "a \n b" becomes "a
        // b".
        if (end - i >= 2) {
            short_ += ' ';
            i = end;
        } else {
            short_ += text[i++];
        }
    }
    return short_;
}

/// "#ffcb3d": one sign, then the colour. Black when it is none.
platform::Rgb colorOf(std::string_view text) {
    platform::Rgb color = 0;
    // Without a hex digit after the sign, from_chars leaves the 0 in place. The mask keeps the
    // lowest six digits: "#1ffcb3d" gives ffcb3d.
    if (text.size() > 1) std::from_chars(text.data() + 1, text.data() + text.size(), color, 16);
    return color & 0xFFFFFF;
}

}  // namespace

Text2D::Text2D(std::string text, double width, double height)
    : ExtendableViewOf("в текст", std::move(text), width, height) {
    setAutoSize(platform::AutoSize::bothDirections);
    setTouchable(false);
}

void TextFieldDefinition::setConfig(const Value& exemplar) {
    text_ = exemplar.text("text");
    textURN_ = withoutRuns(exemplar.text("description"));
    width_ = exemplar.number("width");
    height_ = exemplar.number("height");
    border_ = exemplar.flag("border");

    std::string face = exemplar.text("face");
    // Only the first star goes; a face without one stays whole.
    if (const std::size_t star = face.find('*'); star != face.npos) face.erase(star, 1);
    format_.font = std::move(face);
    format_.size = exemplar.number("size", 12);
    format_.color = colorOf(exemplar.text("fillColor"));
    format_.bold = exemplar.flag("bold");
    format_.italic = exemplar.flag("italic");
    format_.leading = exemplar.number("lineSpacing");
    format_.horizontalAlign = platform::horizontalAlignOf(exemplar.text("alignment", "left"));
    format_.verticalAlign = platform::VerticalAlign::center;
}

platform::Ref<platform::DisplayObject> TextFieldDefinition::getNew() {
    const auto text = madeAhead<Text2D>();
    text->setDefinition(this);
    text->setText(text_);
    text->setWidth(width_);
    text->setHeight(height_);
    // Replaces the constructor's bothDirections, so that the box keeps the size from the settings
    // instead of following the text.
    text->setAutoSize(platform::AutoSize::none);
    text->setFormat(format_);
    text->setBorder(border_);
    text->setTextURN(textURN_);
    return text;
}

}  // namespace tarvex
