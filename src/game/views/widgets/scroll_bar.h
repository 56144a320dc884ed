#pragma once

#include "platform/core/geometry.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/utils/components/button_component.h"

namespace game {

/// How the boards of a list are laid out. Board i stands at column i mod `boardsOnLine`, line i /
/// `boardsOnLine`.
struct PanelListMetrics final : platform::Object {
    int askType = 0;  // which list of the asking window it is
    int boardsOnLine = 1;
    int boardsCount = 0;
    int linesCount = 0;
    platform::Ref<tarvex::ViewDefinition> panelDefinition;
    platform::Ref<tarvex::ViewDefinition> openTabDefinition;
    platform::Ref<tarvex::ViewDefinition> hiddenTabDefinition;
    platform::Point first;    // the first board
    platform::Point offsets;  // from board to board, and from line to line
    platform::Point tabPosition;
};

/// Scrolls a list of equal lines: by a knob, which glides to whole lines, by swiping the list, or by the
/// mouse wheel. Only the rows near the visible part are drawn. Windows have it by way of `ListView`.
class ScrollBar final : public platform::Object {
public:
    /// The panel holds the knob "button" and the track "scroll_line"; a list that is swiped needs none.
    ScrollBar(platform::Ref<tarvex::Composition2D> sliderPanel, platform::Ref<tarvex::Composition2D> list,
              platform::Ref<PanelListMetrics> metrics, int minLines = 3, bool useTouch = false);

    /// To the nearest line: 0 is the top, 1 the end.
    void resetList(double offset = 0);
    void goToLine(int line);
    /// To a height of the list, as far as that lies between its ends.
    void jumpTo(double y);
    /// Fingers and the wheel move the list from here, too.
    void swipeOn(platform::DisplayObject& area);
    /// Lets go of the knob.
    void completeWinTouch() { dragging_ = false; }
    double offsetTime() const { return offset_; }
    void dispose() override;

private:
    void aimAt(double y);
    void update();
    void onWheel(double notches);
    void onPanelTouch(const platform::Event& event);
    void onListTouch(const platform::Event& event);
    void refreshVisibility();
    void placeKnob();
    int hiddenLines() const { return metrics_->linesCount - minLines_; }

    platform::Ref<tarvex::Composition2D> panel_;
    platform::Ref<tarvex::Composition2D> list_;
    platform::Ref<PanelListMetrics> metrics_;
    platform::Ref<platform::DisplayObject> knob_;
    platform::Rect zone_;
    int minLines_;
    bool dragging_ = false;  // the knob
    platform::Weak<platform::DisplayObject> pointedAt_;
    platform::Weak<tarvex::ButtonComponent> spared_;  // the one on which the swipe began
    double swiped_ = 0;
    double speed_ = 0;
    double offset_ = 0;
    double target_ = 0;
};

/// A knob that is dragged along a track and moves a container in proportion.
class BaseScroll final : public platform::Object {
public:
    BaseScroll(platform::Ref<platform::Container> container,
               platform::Ref<platform::DisplayObject> scrollLine,
               platform::Ref<platform::DisplayObject> scroller, int heightContainer);
    void goTop();
    void destroy() { dispose(); }

private:
    void onTouch(const platform::Event& event);

    platform::Ref<platform::Container> container_;
    platform::Ref<platform::DisplayObject> track_;
    platform::Ref<platform::DisplayObject> knob_;
    double visibleHeight_;
};

}  // namespace game
