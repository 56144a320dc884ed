/*
 * Writes changing values into text fields and joins two grouped numbers with a slash.
 */
#include "game/views/widgets/texts.h"

#include "tarvex/framework/render/views/text.h"

namespace game {

// The field's own words are the pattern and get overwritten, so a new filling needs the pattern
// set again.
void fillIn(tarvex::Text2D& field, Fillings values) { field.setText(filled(field.text(), values)); }

void showTime(tarvex::Text2D& field, std::string words) {
    platform::TextFormat format = field.format();
    format.evenFigures = true;
    field.setFormat(std::move(format));
    field.setText(std::move(words));
}

std::string fractionText(int part, int whole) { return groupedNumber(part) + '/' + groupedNumber(whole); }

}  // namespace game
