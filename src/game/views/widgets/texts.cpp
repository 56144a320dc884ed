#include "game/views/widgets/texts.h"

#include "tarvex/framework/render/views/text.h"

namespace game {

void fillIn(tarvex::Text2D& field, Fillings values) { field.setText(filled(field.text(), values)); }

std::string fractionText(int part, int whole) { return std::to_string(part) + '/' + std::to_string(whole); }

}  // namespace game
