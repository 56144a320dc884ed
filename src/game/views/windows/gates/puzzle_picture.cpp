/*
 * Cuts an episode's picture into 24 jigsaw pieces, shows which are missing, and lets new ones
 * land. PuzzleProxy loads the layout of a piece and the picture and hands both over as PuzzleArt;
 * PuzzleImage builds one PuzzlePart per index from it, and PuzzleGrid says where each is cut and
 * which edges are flat. Indexes count from 0 down each column, while the positions in the puzzle
 * data count from 1.
 */
#include "game/views/windows/gates/puzzle_picture.h"

#include <algorithm>

#include "game/proxies.h"
#include "game/sounds/sounds.h"
#include "game/views/content_names.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/picture.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/common/app_proxy.h"
#include "tarvex/framework/render/compositions/composition.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/textures_proxy.h"
#include "tarvex/framework/render/views/sequence.h"

namespace game {

using platform::Callback;
using platform::make;
using platform::Point;
using platform::Rect;
using platform::Tween;
using tarvex::Composition2D;
using tarvex::Render;
using tarvex::ViewDefinition;

namespace {

constexpr const char* pieceLink = "compositions/puzzle/piece.json";
// The distance between the corners of neighbouring pieces. The cut itself has the size from the
// settings, so neighbours overlap wherever that is larger.
constexpr double stepX = 83, stepY = 71;

}  // namespace

Point PuzzleGrid::pieceSize() {
    const platform::Value& bounds = proxy<tarvex::AppProxy>().getValue("puzzleBounds");
    return {bounds.number("width"), bounds.number("height")};
}

Rect PuzzleGrid::cutOf(int index) {
    const int column = index / LINES, line = index % LINES;
    const Point size = pieceSize();
    return {stepX * column, stepY * line, size.x, size.y};
}

int PuzzleGrid::typeOf(int index) {
    const auto side = [](int place, int count) { return place == 0 ? 0 : place == count - 1 ? 2 : 1; };
    return 1 + 3 * side(index % LINES, LINES) + side(index / LINES, COLUMNS);
}

// ---- A piece ----

PuzzlePart::PuzzlePart(const PuzzleArt& art, int index, Look look)
    : layout_(art.piece->getNew<Composition2D>()) {
    const Rect cut = PuzzleGrid::cutOf(index);
    // Without a texture the cut stays empty, but the piece still gets its shape and look.
    if (const auto picture = art.picture->getNew<tarvex::Image2D>(); picture && picture->texture())
        layout_->child<Composition2D>("cut").addChild(
            make<platform::Image>(platform::Texture::region(picture->texture(), cut)));
    for (const char* name : {"shape", "seam", "veil", "rim"}) {
        auto& shapes = layout_->child<tarvex::Sequence>(name);
        // Each of the four holds one frame per type, counted from 0, and must stand still on it:
        // type 5 is frame 4.
        shapes.stop();
        shapes.setCurrentFrame(PuzzleGrid::typeOf(index) - 1);
    }
    bringToLife(*layout_);
    addChild(layout_);
    setTouchable(false);
    // The pivot moves to the middle and the position by the same half size, so the piece still
    // covers its cut while scale and rotation work round its centre.
    setPivot({cut.width / 2, cut.height / 2});
    setPosition({cut.x + cut.width / 2, cut.y + cut.height / 2});
    show(look);
}

void PuzzlePart::show(Look look) {
    layout_->child("seam").setVisible(look == Look::placed);
    layout_->child("rim").setVisible(look == Look::won);
    for (const char* name : {"veil", "blot"}) layout_->child(name).setVisible(look == Look::missing);
    // No other look takes the grey away again, which is why PuzzleImage replaces a gap with a new
    // piece instead of changing its look.
    if (look == Look::missing) makeGrey(layout_->child("cut"));
}

void PuzzlePart::land(double delay, Callback<> onLanded) {
    // Read before the piece is moved away, so it must stand at its final place when this is
    // called.
    const Point rest = position();
    const auto click = [this, onLanded] {
        show(Look::placed);
        layout_->child<Composition2D>("sparks").playToEnd();
        setScale(0.92);
        Tween::to(this, 0.5, {{"scale", 1}}, platform::ease::elasticOut);
        playSound(Sounds::SOUND_MAP_PUZZLE_ADD);
        onLanded();
    };
    setPosition({rest.x - 24, rest.y - 44});
    setScale(1.6);
    setRotation(-0.3);
    // Keeps the piece invisible through its delay. It then fades in within 0.2 seconds, while the
    // way down takes 0.8.
    setAlpha(0);
    Tween::to(this, 0.2, {{"alpha", 1}})->delay(delay);
    Tween::to(this, 0.8, {{"x", rest.x}, {"y", rest.y}, {"scale", 1}, {"rotation", 0}},
              platform::ease::backIn)
        ->delay(delay)
        ->onComplete({this, click});
}

// ---- The picture ----

PuzzleImage::PuzzleImage(PuzzleArt art, const PuzzleItems& pieces, std::vector<int> fresh)
    : art_(std::move(art)), fresh_(std::move(fresh)) {
    // A set, so that an index which is both fresh and unopened gets one gap only. Fresh pieces
    // count as missing here even though the data has them as opened.
    std::set<int> missing(fresh_.begin(), fresh_.end());
    for (const PuzzleItem& piece : pieces) {
        if (!piece.opened) missing.insert(piece.position - 1);
    }
    for (int index = 0; index < PuzzleDataProxy::PIECES; ++index) {
        if (!missing.contains(index)) addChild(make<PuzzlePart>(art_, index, PuzzlePart::Look::placed));
    }
    // On top, for their dark outlines.
    for (const int index : missing) {
        const auto gap = make<PuzzlePart>(art_, index, PuzzlePart::Look::missing);
        // The name by which openParts finds the gap again once its piece has landed.
        gap->setName("blot_" + std::to_string(index));
        addChild(gap);
    }
}

void PuzzleImage::openParts(Callback<> onComplete) {
    constexpr double longestShower = 1.5, admiring = 1;  // seconds
    // Emptied at once, so a second call lands nothing. With no fresh pieces onComplete is not
    // called, and callers must check for them first.
    const std::vector<int> fresh = std::exchange(fresh_, {});
    // Up to four pieces start 0.3 seconds apart; more share the shower. Five start every 1.5 / 6 =
    // 0.25 seconds, the last of them after one second.
    const double between = std::min(0.3, longestShower / static_cast<double>(fresh.size() + 1));
    double delay = 0;
    for (const int index : fresh) {
        const auto piece = make<PuzzlePart>(art_, index, PuzzlePart::Look::won);
        addChild(piece);
        const auto landed = [this, index, onComplete, last = index == fresh.back()] {
            // The gap stays under the falling piece until this moment, so the picture shows no
            // hole.
            removeChild(getChildByName("blot_" + std::to_string(index)), true);
            if (last) Tween::wait(this, admiring)->onComplete(onComplete);
        };
        piece->land(delay, {this, landed});
        delay += between;
    }
}

// ---- Its keeper ----

PuzzleProxy& PuzzleProxy::get() { return proxy<PuzzleProxy>(); }

void PuzzleProxy::initPuzzle(const std::string& episodeAlias, const Callback<const PuzzleArt&>& onReady) {
    // The layout of a piece is the same for all episodes. Only the first call goes through the kit
    // and the layout, in that order; later ones go straight to the picture.
    if (piece_) return loadPicture(episodeAlias, onReady);
    const auto onPiece = [this, episodeAlias, onReady](const tarvex::Result& result) {
        piece_ = result.data().object<ViewDefinition>();
        loadPicture(episodeAlias, onReady);
    };
    kits_.hold({Content::PUZZLE}, {this, [this, onPiece] { Render::getView(pieceLink, {this, onPiece}); }});
}

void PuzzleProxy::loadPicture(const std::string& episodeAlias, const Callback<const PuzzleArt&>& onReady) {
    const std::string group = "bitmaps/puzzles/puzzle_" + episodeAlias;
    const auto answer = [this, group, onReady] {
        const auto& picture = pictures_[group];
        // Both or neither: a caller needs to test only one of the two.
        onReady(picture && piece_ ? PuzzleArt{picture, piece_} : PuzzleArt{});
    };
    // A picture that failed to load leaves a null entry, so the next request tries again.
    if (pictures_[group]) return answer();
    const auto onPicture = [this, group, answer](const tarvex::Result& result) {
        pictures_[group] = result.data().object<ViewDefinition>();
        answer();
    };
    Render::getView(group + ".jpg", {this, onPicture}, {}, nullptr, group);
}

void PuzzleProxy::clearAll() {
    vecOpenedPuz.clear();
    // The group is the key under which loadPicture requested the picture, so each one is cleared
    // by its own name. The next initPuzzle then starts again from the kit.
    for (const auto& [group, picture] : std::exchange(pictures_, {})) Render::clearContent(group);
    piece_ = nullptr;
    kits_.release();
}

void PuzzleProxy::dispose() {
    // At the end of the run the graphics may have gone first.
    if (platform::Facade::instance().model.has<tarvex::TexturesProxy>()) clearAll();
    Proxy::dispose();
}

}  // namespace game
