/*
 * Works through a queue whose front is the sheet in progress; it stays there until its answer
 * comes, and that answer sets off the next one.
 */
#include "platform/services/practice/sheets.h"

#include "platform/app/timers.h"

namespace platform {

void PracticeSheets::show(PracticeSheet sheet, Outcome outcome) {
    waiting_.push_back({std::move(sheet), std::move(outcome)});
    if (waiting_.size() == 1) showFirstLater();
}

void PracticeSheets::showFirstLater() { Timers::after(comesAfterMs, {this, &PracticeSheets::showFirst}); }

void PracticeSheets::showFirst() {
    const PracticeSheet sheet = waiting_.front().sheet;
    if (const std::optional<bool> agreed = preset ? preset(sheet) : std::nullopt) return onOutcome(*agreed);
    presenter_(sheet, {this, &PracticeSheets::onOutcome});
}

void PracticeSheets::onOutcome(bool agreed) {
    // Copied before the pop destroys the entry, and called last, since the outcome may ask for
    // another sheet.
    const Outcome outcome = waiting_.front().outcome;
    waiting_.pop_front();
    if (!waiting_.empty()) showFirstLater();
    outcome(agreed);
}

}  // namespace platform
