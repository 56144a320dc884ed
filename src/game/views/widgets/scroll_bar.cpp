#include "game/views/widgets/scroll_bar.h"

#include <algorithm>
#include <optional>

#include "tarvex/framework/common/tickers_mediator.h"
#include "tarvex/framework/render/stage_render_mediator.h"
#include "tarvex/framework/render/views/definitions.h"

namespace game {

using platform::Event;
using platform::Ref;
using platform::TouchPhase;

namespace {
// A row is drawn while its place on the screen lies between these.
constexpr double firstVisible = -100;
constexpr double lastVisible = 500;
/// Of the way that is left, in each frame.
constexpr double glide = 1.0 / 6;

template <class T>
T* mediator() {
    return platform::Facade::instance().view.get<T>();
}

/// A container's own height leaves out the rows that are hidden.
double heightOfAllRows(const platform::Container& list) {
    std::optional<platform::Rect> all;
    for (const auto& row : list.children()) {
        const platform::Rect bounds = row->getBounds(&list);
        all = all ? all->united(bounds) : bounds;
    }
    return all ? all->height : 0;
}
}  // namespace

ScrollBar::ScrollBar(Ref<tarvex::Composition2D> sliderPanel, Ref<tarvex::Composition2D> list,
                     Ref<PanelListMetrics> metrics, int minLines, bool useTouch)
    : panel_(std::move(sliderPanel)),
      list_(std::move(list)),
      metrics_(std::move(metrics)),
      minLines_(minLines),
      useTouch_(useTouch) {
    if (useTouch_) {
        list_->addEventListener(Event::touched, {this, &ScrollBar::onListTouch});
    } else {
        knob_ = &panel_->child("button");
        zone_ = panel_->child("scroll_line").getBounds(panel_.get());
        const double margin = zone_.y - knob_->y();
        zone_.y -= margin;
        zone_.height += 2 * margin;
        panel_->addEventListener(Event::touched, {this, &ScrollBar::onPanelTouch});
        if (auto* tickers = mediator<tarvex::TickersMediator>())
            tickers->subscribe({this, &ScrollBar::update});
    }
    resetList();
}

int ScrollBar::lineAt(double y) const {
    const double pitch = metrics_->offsets.y;
    return pitch > 0 ? static_cast<int>((y + metrics_->first.y) / pitch) : 0;
}

void ScrollBar::placeKnob() {
    if (knob_) knob_->setY(offset_ * zone_.height + zone_.y);
}

void ScrollBar::resetList(double offset) {
    const bool scrolls = hiddenLines() > 0;
    if (panel_) panel_->setVisible(scrolls);
    offset_ = scrolls ? offset : 0;
    target_ = scrolls ? -lineAt(offset * hiddenLines() * metrics_->offsets.y) * metrics_->offsets.y : 0;
    list_->setY(target_);
    if (scrolls) placeKnob();
    refreshVisibility();
}

void ScrollBar::goToLine(int line) {
    if (panel_) panel_->setVisible(true);
    line = std::clamp(line, 0, std::max(hiddenLines(), 0));
    const double pitch = metrics_->offsets.y;
    target_ = -line * pitch;
    list_->setY(target_);
    const double length = metrics_->linesCount * pitch;
    offset_ = length > 0 ? (line * pitch - metrics_->first.y) / length : 0;
    placeKnob();
    refreshVisibility();
}

void ScrollBar::update() {
    const double pitch = metrics_->offsets.y;
    const int current = lineAt(-target_);
    const int range = std::max(1, hiddenLines());
    int dragged = 0;
    if (dragging_) {
        const auto* stage = mediator<tarvex::StageRenderMediator>();
        const double pointer =
            stage ? panel_->globalToLocal(stage->renderer()->pointerOnStage()).y : knob_->y();
        knob_->setY(std::clamp(pointer, zone_.y, zone_.y + zone_.height));
        offset_ = zone_.height > 0 ? (knob_->y() - zone_.y) / zone_.height : 0;
        dragged = lineAt(offset_ * range * pitch);
        if (dragged != current) target_ = -dragged * pitch;
    } else {
        offset_ = static_cast<double>(current) / range;
        knob_->setY(knob_->y() + (offset_ * zone_.height + zone_.y - knob_->y()) * glide);
    }
    const double way = target_ - list_->y();
    list_->setY(list_->y() + way * glide);
    if (std::abs(way) > pitch || dragged != current) refreshVisibility();
}

void ScrollBar::onPanelTouch(const Event& event) {
    if (event.touch(*panel_, TouchPhase::began)) dragging_ = true;
}

double ScrollBar::boardHeight() const {
    const Ref<platform::DisplayObject> board =
        metrics_->panelDefinition ? metrics_->panelDefinition->getNew() : Ref<platform::DisplayObject>();
    if (!board) return metrics_->offsets.y;
    const double height = board->height();
    board->dispose();
    return height;
}

void ScrollBar::onListTouch(const Event& event) {
    const platform::Touch* touch = event.touch(*list_, TouchPhase::moved);
    if (!touch || !touch->target || !touch->target->parent()) return;
    dragging_ = true;
    const double pitch = metrics_->offsets.y;
    const double lowest =
        std::min(0.0, minLines_ * pitch - (pitch - boardHeight()) - heightOfAllRows(*list_));
    list_->setY(std::clamp(list_->y() + touch->movement(*touch->target->parent()).y, lowest, 0.0));
    refreshVisibility();
}

void ScrollBar::refreshVisibility() {
    for (const auto& row : list_->children()) {
        const double y = row->y() + list_->y();
        row->setVisible(y > firstVisible && y < lastVisible);
    }
}

void ScrollBar::dispose() {
    Object::dispose();
    if (auto* tickers = mediator<tarvex::TickersMediator>()) tickers->unsubscribe({this, &ScrollBar::update});
}

BaseScroll::BaseScroll(Ref<platform::Container> container, Ref<platform::DisplayObject> scrollLine,
                       Ref<platform::DisplayObject> scroller, int heightContainer)
    : container_(std::move(container)),
      track_(std::move(scrollLine)),
      knob_(std::move(scroller)),
      visibleHeight_(heightContainer) {
    knob_->setY(0);
    knob_->setUseHandCursor(true);
    knob_->addEventListener(Event::touched, {this, &BaseScroll::onTouch});
}

void BaseScroll::onTouch(const Event& event) {
    const platform::Touch* touch = event.touch(*knob_, TouchPhase::moved);
    if (!touch) return;
    const double track = track_->height();
    knob_->setY(std::clamp(knob_->y() + touch->movement(*knob_).y, 0.0, track));
    const double height = container_->height();
    const double lowest = std::min(0.0, visibleHeight_ - height);
    container_->setY(std::max(-height / (track + knob_->height()) * knob_->y(), lowest));
}

void BaseScroll::goTop() {
    knob_->setY(0);
    container_->setY(0);
}

void BaseScroll::dispose() { Object::dispose(); }

}  // namespace game
