/*
 * Types a text into a cloud letter by letter while the frame grows to fit it. The constructor
 * holds the kit, then loads the look; `build` measures it and listens for frame events, which
 * drive `advanceTime`. Each step types the letters that have fallen due, eases the size towards
 * the text's box and lays everything out through `update`. Without a look, steps and layouts do
 * nothing, so a text set early is kept and starts with `build`.
 */
#include "game/views/dialogs/dialog_cloud.h"

#include <numbers>

#include "game/views/widgets/picture.h"
#include "tarvex/framework/render/render.h"

namespace game {

using platform::DisplayObject;
using platform::Point;
using tarvex::Composition2D;
using tarvex::Text2D;

namespace {

constexpr Point pointerTip{32.7, 28.7};
constexpr double margins = 35;  // on both sides of the text together
// At the default 20 symbols a second the first step makes 0.06 × 20 = 1.2 letters due, so one
// shows at once; each frame then adds a third of a letter.
constexpr double firstStep = 0.06, frameSeconds = 1.0 / 60;

bool continuesLetter(char byte) { return (static_cast<unsigned char>(byte) & 0xC0) == 0x80; }

}  // namespace

DialogCloud::DialogCloud(const char* color, Options wishes, platform::Callback<DialogCloud&> ready)
    : options(wishes) {
    setTouchable(false);
    const auto onLook = [this, ready](const tarvex::Result& loaded) {
        const auto look = viewFrom<Composition2D>(loaded);
        if (!look) return;
        build(look);
        ready(*this);
    };
    const auto request = [this, color, onLook] { tarvex::Render::getView(color, {this, onLook}); };
    kits_.hold({"kits/clouds.kit"}, {this, request});
}

void DialogCloud::build(const platform::Ref<Composition2D>& look) {
    look_ = look;
    addChild(look_);
    const DisplayObject& frame = look_->child("frame");
    baseSize_ = size_ = {frame.width(), frame.height()};
    // Has to be read before the first step below, since `update` moves the pointer and resizes the
    // frame.
    pointerInset_ = baseSize_.x / 2 - look_->child("pointer").x();

    Text2D& shown = look_->child<Text2D>("txt");
    ruler_ = platform::make<Text2D>();
    ruler_->setFormat(shown.format());
    for (Text2D* field : {&shown, ruler_.get()}) field->setAutoSize(platform::AutoSize::bothDirections);
    addEventListener(platform::Event::enterFrame, {this, [this] { advanceTime(frameSeconds); }});
    advanceTime(firstStep);
}

void DialogCloud::setText(std::string text) {
    text_ = std::move(text);
    lines_ = {""};
    typed_ = 0;
    due_ = 0;
    full_ = told_ = false;
    size_ = baseSize_;
    advanceTime(firstStep);
}

Point DialogCloud::measure(const std::string& words) const {
    ruler_->setText(words);
    return ruler_->boxSize();
}

std::string DialogCloud::shownText() const {
    std::string all;
    for (const std::string& line : lines_) all += (all.empty() ? "" : "\n") + line;
    return all;
}

void DialogCloud::advanceTime(double seconds) {
    if (!look_) return;
    const auto typing = [this] { return !full_ && typed_ < text_.size(); };
    const bool ended = !typing();
    for (due_ += ended ? 0 : options.symbolsPerSecond * seconds; due_ >= 1 && typing(); --due_) typeOne();

    Text2D& shown = look_->child<Text2D>("txt");
    shown.setText(shownText());
    const Point wanted = shown.boxSize() + Point{margins, margins};
    // At 20 symbols a second each step closes a third of the gap: 30 units short becomes 20.
    size_ += (wanted - size_) * std::min(1.0, options.symbolsPerSecond / 60.0);
    size_ = {std::max(size_.x, baseSize_.x), std::max(size_.y, baseSize_.y)};
    update();
    // `ended` was taken before typing, so the event comes one step after the last letter, and once
    // per text.
    if (ended && !std::exchange(told_, true)) dispatch(platform::Event::complete);
}

void DialogCloud::typeOne() {
    // A letter's bytes are copied together, so that a multi-byte UTF-8 character is not measured
    // or shown in halves.
    do lines_.back() += text_[typed_++];
    while (typed_ < text_.size() && continuesLetter(text_[typed_]));
    while (breakLine()) {
    }
    full_ = measure(shownText()).y + margins > options.maxHeight;
    // If the only line is dropped, `lines_` is empty, but `full_` keeps `typeOne` from running
    // until `setText` puts a line back.
    if (full_) lines_.pop_back();
}

/// The last word moves to a new line; of a single word the last letter does. A line keeps at least one.
bool DialogCloud::breakLine() {
    const std::string line = lines_.back();
    if (line.empty() || line.back() == ' ' || measure(line).x + margins <= options.maxWidth) return false;
    const std::size_t blank = line.rfind(' ');
    std::size_t next = blank == std::string::npos ? line.size() - 1 : blank + 1;
    while (next > 0 && continuesLetter(line[next])) --next;
    if (next == 0) return false;
    // "one two" breaks at 4 into "one" and "two", without the blank. If only blanks precede the
    // word, npos + 1 gives 0 and an empty line stays behind.
    lines_.back() = line.substr(0, line.find_last_not_of(' ', next - 1) + 1);
    lines_.push_back(line.substr(next));
    return true;
}

/// The pointer is drawn on the right side, bending down: it is turned and mirrored from there.
void DialogCloud::update() {
    if (!look_) return;
    const Side side = options.pointerSide;
    const bool across = side == Side::top || side == Side::bottom;
    const Side plainBend = side == Side::top ? Side::right : side == Side::bottom ? Side::left : Side::bottom;
    const double bend = options.pointerDirection == plainBend ? 1 : -1;
    const double inward = side == Side::top || side == Side::left ? 1 : -1;

    // Puts the tip on the origin. On the right, bending down, the root is (−32.7, −28.7); at the
    // bottom, bending left, the quarter turn takes the tip to (−28.7, 32.7) from the root, which
    // therefore is (28.7, −32.7).
    const Point root = across ? Point{-inward * bend * pointerTip.y, inward * pointerTip.x}
                              : Point{inward * pointerTip.x, -bend * pointerTip.y};
    DisplayObject& pointer = look_->child("pointer");
    pointer.setScaleX(side == Side::left ? -1 : 1);
    pointer.setScaleY(bend);
    pointer.setRotation(across ? -inward * std::numbers::pi / 2 : 0);
    pointer.setPosition(root);

    // Only the growth slides: with offset 1 and 40 more width the frame moves 20 left, and its
    // right edge stays put.
    const Point slid = (size_ - baseSize_) * (-options.pointerMidOffset / 2);
    const Point middle = root + (across ? Point{slid.x, inward * (size_.y / 2 - pointerInset_)}
                                        : Point{inward * (size_.x / 2 - pointerInset_), slid.y});
    DisplayObject& frame = look_->child("frame");
    frame.setWidth(size_.x);
    frame.setHeight(size_.y);
    frame.setPosition(middle);
    Text2D& shown = look_->child<Text2D>("txt");
    shown.setPosition(shown.position() + middle - Point{shown.bounds().x, shown.bounds().y} -
                      shown.boxSize() / 2);
}

void DialogCloud::dispose() {
    Sprite2D::dispose();
    look_.reset();
    kits_.release();
}

}  // namespace game
