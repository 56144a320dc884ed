#pragma once

#include "platform/services/practice/sheets.h"

namespace game {

/// Shows the sheet of a stand-in. It is no window of the game: it lies above them all, takes touches while
/// the game's input is locked, outlasts a reload, and its end starts no tutorial and no offer.
void showPracticeSheet(const platform::PracticeSheet& sheet, platform::PracticeSheets::Outcome outcome);

}  // namespace game
