/*
 * Builds a scrollable grid of rows from the definition of one pattern clip. The constructor takes
 * the pitch and the columns, `init` measures the opening and makes the scroll bar, and `show`
 * replaces the rows. `init` must come before `show` and the scrolling methods, which use the rows
 * and the bar without a check. The list and its bar share one metrics object, so the counts that
 * `show` writes reach the bar as well.
 */
#include "game/views/widgets/list_view.h"

#include <algorithm>

#include "game/views/widgets/living.h"
#include "game/views/widgets/scroll_bar.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::DisplayObject;
using tarvex::Composition2D;
using tarvex::Text2D;

namespace {

/// The window keeps only the pattern in the player's language.
void copyWords(const Composition2D& pattern, Composition2D& row) {
    // Children are matched by name, level by level; one without a namesake of the same type in the
    // row is skipped.
    pattern.forEachExemplar([&](DisplayObject& child) {
        if (const auto* text = dynamic_cast<Text2D*>(&child)) {
            if (auto* copy = row.getExemplarByName<Text2D>(child.name())) copy->setText(text->text());
        } else if (const auto* clip = dynamic_cast<Composition2D*>(&child)) {
            if (auto* copy = row.getExemplarByName<Composition2D>(child.name())) copyWords(*clip, *copy);
        }
    });
}

}  // namespace

ListView::ListView(Composition2D& pattern, double pitch, int columns)
    : pattern_(&pattern), metrics_(platform::make<PanelListMetrics>()) {
    metrics_->panelDefinition = pattern.definition();
    // At least one column, because the width and the row indices are divided by this number.
    metrics_->boardsOnLine = std::max(columns, 1);
    metrics_->offsets.y = pitch;
}

ListView::~ListView() = default;

void ListView::init() {
    auto& list = *view<Composition2D>();
    pattern_->setVisible(false);
    rows_ = &list.child<Composition2D>("rows");

    DisplayObject& reach = list.child("reach");
    const platform::Rect opening = reach.bounds();
    metrics_->offsets.x = opening.width / metrics_->boardsOnLine;
    // Positions are the centres of cells: an opening 300 wide with 2 columns has cells of 150, and
    // the first centre lies 75 from its left edge.
    metrics_->first = {opening.x + metrics_->offsets.x / 2, opening.y + metrics_->offsets.y / 2};
    // The small addition keeps a quotient such as 3.999 from being cut down to 3 lines when 4 fit.
    const int wholeLines = static_cast<int>(opening.height / metrics_->offsets.y + 0.01);
    bar_ = platform::make<ScrollBar>(&list.child<Composition2D>("scroll"), rows_, metrics_, wholeLines, true);
    bar_->swipeOn(reach);
}

void ListView::show(std::size_t count, const RowFiller& fill) {
    for (const auto& former : rows_->generateExemplarList()) rows_->removeChild(former, true);
    if (!metrics_->panelDefinition) return;

    const int columns = metrics_->boardsOnLine;
    metrics_->boardsCount = static_cast<int>(count);
    // Rounds up, so that a last line that is not full counts too: 7 rows in 3 columns make (7 + 2)
    // / 3 = 3 lines.
    metrics_->linesCount = (metrics_->boardsCount + columns - 1) / columns;
    for (int index = 0; index < metrics_->boardsCount; ++index) {
        const auto made = metrics_->panelDefinition->getNew<Composition2D>();
        const int line = index / columns;
        made->setName("row_" + std::to_string(index));
        made->setPosition(metrics_->first +
                          platform::Point{index % columns * metrics_->offsets.x, line * metrics_->offsets.y});
        // The pattern's words come before `fill`, so that whatever the filler writes replaces
        // them.
        copyWords(*pattern_, *made);
        bringToLife(*made);
        rows_->addChild(made);
        fill(*made, index);
    }
    // Goes to the present position again with the new counts, so refilling does not by itself send
    // the list back to its top.
    bar_->jumpTo(rows_->y());
}

Composition2D* ListView::row(int index) const {
    return rows_->getExemplarByName<Composition2D>("row_" + std::to_string(index));
}

void ListView::goToRow(int index) { bar_->goToLine(index / metrics_->boardsOnLine); }

double ListView::offsetTime() const { return bar_->offsetTime(); }

void ListView::resetList(double offset) { bar_->resetList(offset); }

void ListView::dispose() {
    // The bar was given the rows, so it is disposed of before they are let go; there is none if
    // `init` never ran.
    if (bar_) bar_->dispose();
    bar_.reset();
    rows_.reset();
    pattern_.reset();
    ComponentBase::dispose();
}

}  // namespace game
