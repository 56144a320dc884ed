/*
 * Shows words in a bubble for a given time and keeps it from hiding the play. Scale serves its
 * coming and going, and alpha its giving way, so a fade and a growth can run side by side. While
 * it is visible, each frame compares its fixed area with the aim line and the balls, and faded_
 * holds the last answer.
 */
#include "game/views/gui/raven_speech.h"

#include "game/mechanics/aim_line.h"
#include "game/mechanics/game_room.h"
#include "game/views/mediators.h"
#include "game/views/stage.h"
#include "platform/tween/tween.h"
#include "tarvex/bbshot/scene_graph_painter.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::Point;
using platform::Rect;
using platform::Timers;
using platform::Tween;
namespace ease = platform::ease;

namespace {

constexpr double growing = 0.2, fading = 0.15;  // seconds

// The circle is taken as the square around it, so a near miss at a corner counts as a touch.
bool touches(const Rect& area, Point centre, double radius) {
    return area.intersects({centre.x - radius, centre.y - radius, 2 * radius, 2 * radius});
}

bool coversAimLine(Game& game, const Rect& area) {
    constexpr double leaf = 8;
    if (!game.getProcess<TravelersProcess>()->working()) return false;
    const std::vector<Point>& path = game.cannon()->get<tarvex::AimComponent>()->path();
    for (std::size_t i = 1; i < path.size(); ++i) {
        const double length = distance(path[i - 1], path[i]);
        // Walks each stretch in steps of 8: one 20 long is tested at 0, 8 and 16, and the last
        // square reaches past its end. A stretch of no length is skipped, so nothing is divided by
        // zero.
        for (double way = 0; way < length; way += leaf) {
            if (touches(area, path[i - 1] + (path[i] - path[i - 1]) * (way / length), leaf)) return true;
        }
    }
    return false;
}

bool coversBall(Game& game, const Rect& area) {
    const double radius = game.config()["bubble"].number("radius");
    const auto* grid = game.grid()->get<tarvex::GridComponent>();
    bool covers = false;
    grid->forEachItem([&](const tarvex::GridItemComponent* ball) {
        const Point cell = game.gridProcess()->getPosition(grid, ball->line(), ball->order());
        covers |= touches(area, {cell.x, cell.y + grid->viewOffsetY()}, radius);
    });
    return covers;
}

bool coversPlay(Rect area) {
    const GameRoomMediator& room = *mediator<GameRoomMediator>();
    if (!room.active()) return false;
    Game& game = *room.game();
    const Point corner = game.graphics()->localToGlobal({});
    // The area is on the stage but path and balls are in the field's own coordinates: with the
    // field's corner at x = 100, a bubble at 300 is tested at 200.
    area.x -= corner.x;
    area.y -= corner.y;
    return coversAimLine(game, area) || coversBall(game, area);
}

}  // namespace

// The area is measured before the scale goes to 0, after which there would be nothing left to
// measure.
TooltipEnemy::TooltipEnemy(tarvex::Composition2D& bubble)
    : bubble_(&bubble), area_(bubble.child("bubble").getBounds(bubble.parent())) {
    bubble.setVisible(false);
    bubble.setScale(0);
    everyFrame({this, &TooltipEnemy::giveWay});
}

void TooltipEnemy::show(const std::string& words, double milliseconds, const platform::Callback<>& then) {
    // An earlier hide may still be shrinking the bubble, and its end would make the new words
    // invisible.
    Tween::killAllOf(bubble_.get());
    bubble_->child<tarvex::Text2D>("txt").setText(words);
    bubble_->setVisible(true);
    // Set without a fade, so that words in the way do not flash up first.
    faded_ = coversPlay(area_);
    bubble_->setAlpha(faded_ ? 0 : 1);
    Tween::to(bubble_.get(), growing, {{"scale", 1}}, ease::backOut);
    // The old timer would hide the new words too early. With it goes the old `then`, which is not
    // called.
    Timers::cancel(timer_);
    const auto end = [this, then] {
        hide();
        then();
    };
    timer_ = Timers::after(milliseconds, {this, end});
}

void TooltipEnemy::hide() {
    const platform::Callback<> gone{this, [this] { bubble_->setVisible(false); }};
    Tween::to(bubble_.get(), growing, {{"scale", 0}}, ease::cubicIn)->onComplete(gone);
}

void TooltipEnemy::giveWay() {
    if (!bubble_->visible()) return;
    const bool covers = coversPlay(area_);
    // A fade starts only when the answer changes, not anew in every frame.
    if (std::exchange(faded_, covers) != covers)
        Tween::to(bubble_.get(), fading, {{"alpha", covers ? 0.0 : 1.0}});
}

}  // namespace game
