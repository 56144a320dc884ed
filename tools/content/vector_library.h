#pragma once
#include "tarvex/framework/data/loading/types/data_types.h"

namespace content {

/// Lets the game's own drawing of libraries work on SVG: `DataLibrary::reader = readVectorLibrary`. Each item
/// is a drawing "NAME.svg", or its frames "NAME/1.svg", "NAME/2.svg" …; `data-grid="x y width height"` on the
/// outermost element names the cell that stretches.
tarvex::DataLibrary::Exemplars readVectorLibrary(const std::vector<platform::ZipItem>& items);

}  // namespace content
