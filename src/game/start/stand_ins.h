#pragma once

#include "platform/services/practice/sheets.h"

namespace game {

/// Where the settings choose them, puts a stand-in in the place of every outside service, and hands it what
/// it needs of the game: prices, birds and the sheet. This is the one place that knows that they are not
/// real.
void installStandIns(const platform::PracticeSheets::Presenter& presenter);

}  // namespace game
