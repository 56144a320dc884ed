/*
 * Collects log lines and draws them in a see-through panel, which is built anew whenever it is
 * shown. Lines are kept while the panel is hidden too, so opening it brings up the earlier ones.
 * New lines and scroll keys change the state and then call redraw, which writes the text from
 * firstLine_ on.
 */
#include "game/orlun/integration/log_overlay.h"

#include <algorithm>

#include "platform/app/native_stage.h"
#include "platform/scene/mesh.h"
#include "platform/scene/renderer.h"
#include "platform/scene/text.h"

namespace game {

using platform::make;

namespace {
// The enumerators count on from 37, so up is 38, right 39 and down 40.
enum Key { left = 37, up, right, down, f1 = 112 };
constexpr int scrollStep = 3;  // lines, or points sideways
constexpr int keptLines = 1000;
constexpr double textSize = 10;
}  // namespace

LogOverlay::LogOverlay(platform::NativeStage& stage) { stage.keyDown.add({this, &LogOverlay::onKeyDown}); }

LogOverlay::~LogOverlay() = default;

void LogOverlay::dispose() {
    setShown(false);
    Object::dispose();
}

void LogOverlay::append(std::string line) {
    if (std::ssize(lines_) == keptLines) lines_.pop_front();
    lines_.push_back(std::move(line));
    redraw();
}

void LogOverlay::setShown(bool shown) {
    // The member is emptied first, and removal goes through the old reference. Showing twice
    // therefore replaces the panel instead of stacking a second one.
    if (panel_) std::exchange(panel_, {})->removeFromParent();
    auto* renderer = platform::Renderer::current();
    if (!shown || !renderer) return;

    const double width = renderer->stageWidth(), height = renderer->stageHeight() / 2;
    platform::TextFormat format{.font = "Text_30", .size = textSize, .color = 0};
    format.horizontalAlign = platform::HorizontalAlign::left;
    format.verticalAlign = platform::VerticalAlign::top;
    text_ = make<platform::TextField>(std::string(), width, height, format);
    text_->setBorder(true);
    panel_ = make<platform::Container>();
    panel_->setName("socialLog");
    panel_->addChild(make<platform::Quad>(width, height, 0xffffffu));
    panel_->addChild(text_);
    panel_->setAlpha(0.7);
    panel_->setTouchable(false);
    renderer->stage()->addChild(panel_);
    redraw();
}

void LogOverlay::onKeyDown(const platform::KeyPress& key) {
    if (key.keyCode == f1) return setShown(!panel_);
    if (key.keyCode == down) firstLine_ += scrollStep;
    if (key.keyCode == up) firstLine_ -= scrollStep;
    if (key.keyCode == right) indent_ += scrollStep;
    if (key.keyCode == left) indent_ -= scrollStep;
    // With 10 lines, a step down from 8 gives 11 and is held at 9. With no lines the result is 0,
    // which keeps the iterator in redraw within the deque.
    firstLine_ = std::clamp(firstLine_, 0, std::max(static_cast<int>(lines_.size()) - 1, 0));
    indent_ = std::max(indent_, 0);
    redraw();
}

void LogOverlay::redraw() {
    if (!panel_) return;
    std::string shown;
    std::for_each(lines_.begin() + firstLine_, lines_.end(),
                  [&](const std::string& line) { shown += line + "\n"; });
    text_->setText(shown);
    text_->setX(-indent_);
}

}  // namespace game
