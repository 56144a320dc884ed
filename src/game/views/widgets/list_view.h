#pragma once

#include "tarvex/framework/render/compositions/composition.h"

namespace game {

class ScrollBar;
struct PanelListMetrics;

/// Makes a scrolling list of a `list` of the layouts. Its rows are copies of a clip of the same window, drawn
/// round its own 0,0; that pattern is hidden, and lends the copies its words. It ends with its view.
///
///     auto& list = part("list").addComponent<ListView>(part("row"), 96);
///     list.show(letters.size(), {this, &Window::fillRow});
class ListView final : public tarvex::ComponentBase {
public:
    /// `pitch` is the way from line to line. Columns share the list's width.
    ListView(tarvex::Composition2D& pattern, double pitch, int columns = 1);
    ~ListView() override;

    /// Makes all rows anew; the list stays where it was scrolled to. Give a row's buttons their `onTap`.
    using RowFiller = platform::Callback<tarvex::Composition2D&, int>;
    void show(std::size_t count, const RowFiller& fill);
    /// Null when there is none.
    tarvex::Composition2D* row(int index) const;
    /// As near to the top as it can get.
    void goToRow(int index);
    /// How far it is scrolled, from 0 to 1; and back there.
    double offsetTime() const;
    void resetList(double offset);

    void dispose() override;

private:
    void init() override;

    platform::Ref<tarvex::Composition2D> pattern_;
    platform::Ref<tarvex::Composition2D> rows_;
    platform::Ref<PanelListMetrics> metrics_;
    platform::Ref<ScrollBar> bar_;
};

}  // namespace game
