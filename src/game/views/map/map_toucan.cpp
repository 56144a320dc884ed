/*
 * Runs the toucan who waits on the map for his level to be passed and then offers a reward. The
 * constructor settles whether he is there and awake, begin() gives him the occupied areas and
 * starts stir(), which then repeats itself by timer, and refresh() shows or hides him as the
 * reward's state changes. A tap opens the reward window if he is awake; otherwise he says which
 * level he waits for. Once the reward is got, jumpUp() and flyOff() take him away.
 */
#include "game/views/map/map_toucan.h"

#include <cmath>

#include "game/dataBase/progress/progress_proxy.h"
#include "game/dataBase/tucan/tucan.h"
#include "game/game_notifications.h"
#include "game/screens.h"
#include "game/views/mediators.h"
#include "game/views/widgets/clips.h"
#include "game/views/windows/tucan/tucan_reward_window.h"
#include "game/views/world/gestures.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::Timers;
using platform::Tween;
using tarvex::Composition2D;

namespace {

constexpr double clipFps = 24;
constexpr double restMs = 10000, callMs = 4000, hintMs = 5000;
/// Where the middle of his speech bubble may be, seen from the middle of him and his parcel.
constexpr double behindHim = -84, overHisHead = -28, overTheParcel = 84;

TucanProxy& tucans() { return proxy<TucanProxy>(); }

}  // namespace

MapToucan::MapToucan(Composition2D& toucan, std::string episodeAlias)
    : toucan_(&toucan), episodeAlias_(std::move(episodeAlias)) {
    const TucanData* data = tucans().tucanOf(episodeAlias_);
    const LevelData* level = data ? proxy<ProgressProxy>().getLevelByAlias(data->levelNeed) : nullptr;
    toucan.setVisible(level && !tucans().isOpened(level->alias()));
    // levelAlias_ stays empty, by which refresh() knows that nobody is to be shown here.
    if (!level) return;

    levelAlias_ = level->alias();
    levelOrder_ = level->order();
    awake_ = level->isPassed();
    clip("textPanel").setVisible(false);
    clip("mcTucan").gotoLabel(awake_ ? "open" : "close");
    playAt(clip("mcTucan.tucan_box"), clipFps);
    toucan.addComponent<TapComponent>(platform::Callback<>{this, &MapToucan::onTap});
    listen(GameNotifications::TUCAN_REWARD_GOT, {this, &MapToucan::jumpUp});
}

// Apart from the constructor, because the occupied areas are complete only after the friends have
// been placed.
void MapToucan::begin(Sights sights) {
    sights_ = std::move(sights);
    if (toucan_->visible()) stir();
}

void MapToucan::refresh() {
    const bool here = !levelAlias_.empty() && !tucans().isOpened(levelAlias_);
    // His level already counts as opened when he leaves, so without leaving_ a refresh would hide
    // him in mid-flight.
    if (leaving_ || toucan_->visible() == here) return;
    toucan_->setVisible(here);
    Timers::cancel(nextStir_);
    if (here) stir();
}

Composition2D& MapToucan::clip(std::string_view path) const { return toucan_->child<Composition2D>(path); }

void MapToucan::stir() {
    constexpr double momentMs = 100;
    Timers::cancel(nextStir_);
    // Nobody would hear him, and what will lie over the map is not there yet.
    if (screens::isCovered()) {
        nextStir_ = Timers::after(momentMs, {this, &MapToucan::stir});
        return;
    }
    Composition2D& hop = clip(awake_ ? "mcTucan.tucan_open" : "mcTucan.tucan_close");
    playOnce(hop, clipFps);
    if (awake_) {
        // Words that he offers unasked are dropped if they would hide something; the answer to a
        // tap in onTap() stays in any case.
        const bool hidesNothing = say(localized("tucan_tooltip_open"), callMs);
        clip("textPanel").setVisible(hidesNothing);
    }
    // totalTime() is in seconds: a hop of 2 gives 2000 + 10000, so the next one starts 12 seconds
    // after this one did.
    nextStir_ = Timers::after(1000 * hop.totalTime() + restMs, {this, &MapToucan::stir});
}

void MapToucan::onTap() {
    if (awake_) return openWindow<TucanRewardMediator>(episodeAlias_);
    stir();
    say(localized("tucan_tooltip_close", {levelOrder_}), hintMs);
    toucan_->parent()->addChild(toucan_);  // in front of the markers, which would hide his words
}

bool MapToucan::say(std::string words, double forMs) {
    Composition2D& panel = clip("textPanel");
    panel.child<tarvex::Text2D>("txt").setText(std::move(words));
    panel.setVisible(true);
    // Otherwise the timer of earlier words would hide the new ones too soon.
    Timers::cancel(fallingSilent_);
    fallingSilent_ = Timers::after(forMs, {this, [this] { clip("textPanel").setVisible(false); }});

    constexpr double step = 8, aPointAside = 0.01;
    const platform::DisplayObject& map = *toucan_->parent();
    const RoomForWords room(map, sights_);
    const auto lossAt = [&](double x) {
        panel.setX(x);
        return room.lossAt(panel.getBounds(&map));
    };
    // Tries x from -84 to 84 in steps of 8, beginning with the place over his head at -28. Each
    // unit away from there costs 0.01, so -84 carries 0.56 extra, and of equally free places the
    // nearest wins.
    double best = overHisHead, least = lossAt(best);
    for (double x = behindHim; x <= overTheParcel; x += step) {
        const double loss = lossAt(x) + aPointAside * std::abs(x - overHisHead);
        if (loss < least) best = x, least = loss;
    }
    // lossAt() also moves the panel, so this call puts it back from the last place tried to the
    // best one, and gives the loss without the cost of distance.
    return lossAt(best) == 0;
}

void MapToucan::jumpUp() {
    if (leaving_ || !toucan_->visible() || !tucans().isOpened(levelAlias_)) return;
    leaving_ = true;
    Timers::cancel(nextStir_);
    toucan_->setTouchable(false);
    clip("textPanel").setVisible(false);
    clip("mcTucan").gotoLabel("fly");
    Composition2D& bird = clip("mcTucan.tucan_fly");
    bird.setFps(clipFps);
    bird.addFrameListener("fly", Composition2D::LabelListener{this, &MapToucan::flyOff});
    bird.play();
}

void MapToucan::flyOff() {
    Composition2D& bird = clip("mcTucan.tucan_fly");
    // Comes before playLabel(), which goes to the very label that is listened for and could call
    // this method again.
    bird.removeFrameListener("fly", Composition2D::LabelListener{this, &MapToucan::flyOff});
    bird.playLabel("fly");
    Tween::to(&bird, 15, {{"x", -1000}, {"y", -300}}, platform::ease::linear)
        ->onComplete({this, [this] { toucan_->setVisible(false); }});
    // Faded out after 8 seconds, well before the whole clip is hidden at 15.
    Tween::to(&clip("mcTucan.tucan_box"), 8, {{"alpha", 0}});
}

}  // namespace game
