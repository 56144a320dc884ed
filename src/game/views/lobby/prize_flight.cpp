/*
 * Flies taken prizes from their places to the lobby's counters and shows a copy of those counters
 * meanwhile. Prizes::TAKEN leads to start(), which splits the set into FlyingPrize sprites on
 * `sky_`; each goes through rise, swing and land, one tween's completion calling the next, and
 * reports its share to the common Prizes object. The counters load asynchronously, and until they
 * are there start() does nothing; welcome() then asks Prizes to let the waiting ones fly.
 */
#include "game/views/lobby/prize_flight.h"

#include <algorithm>

#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/common/ceremony.h"
#include "game/sounds/sounds.h"
#include "game/views/mediators.h"
#include "game/views/prizes.h"
#include "game/views/splash_screen.h"
#include "game/views/stage.h"
#include "game/views/widgets/living.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/product_icon.h"
#include "platform/core/clock.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::DisplayObject;
using platform::Goal;
using platform::make;
using platform::Point;
using platform::Random;
using platform::Ref;
using platform::Timers;
using platform::Tween;
using tarvex::Composition2D;
namespace ease = platform::ease;

namespace {

constexpr const char* screenName = "PrizeFlight";
/// They cross the windows that they come from.
constexpr int flightLayer = tarvex::GameLayer::DIALOGS + 1;

/// More of them are not told apart.
constexpr int mostCoins = 8;
constexpr double secondsBetween = 0.07, leapSeconds = 0.3, swingSeconds = 0.6, settleSeconds = 0.12;
constexpr double satchelFps = 30, countersStay = 0.9, fadeSeconds = 0.25;

/// The way swings out to the side on which it began.
Point bendBetween(Point from, Point home) {
    // From x 200 to home x 600 the middle is 400, and 190 outwards gives 210. From 100 to 200 it
    // would be -40, so the clamp makes it 40 and the curve keeps off the stage's edge.
    const double out = from.x < home.x ? -190 : 190;
    return {std::clamp((from.x + home.x) / 2 + out, 40.0, stageSize.x - 40), (from.y + home.y) / 2};
}

/// A little too far, for who comes from there.
Point beyond(Point home, Point from) {
    // A way of (300, 400) is 500 long, so the end lies (9.6, 12.8) behind home. The lower bound of
    // 1 prevents a division by zero when both points are the same.
    constexpr double overshoot = 16;
    const Point way = home - from;
    return home + way * (overshoot / std::max(way.length(), 1.0));
}

// What Prizes still awaits is taken off the stock, so the satchel doesn't show helpers before they
// are counted in.
int helpersInStock() {
    int sum = 0;
    for (const auto& helper : proxy<BoostersProxy>().generateItemsList()) sum += helper->count();
    return sum - Prizes::awaited<ItemProduct>();
}

}  // namespace

/// One good, or a part of many coins, in a sprite of its own.
class FlyingPrize final : public tarvex::ComponentBase {
public:
    FlyingPrize(Ref<Prizes> prizes, std::size_t good, int count, Composition2D& home, std::string_view sound)
        : prizes_(std::move(prizes)), good_(good), count_(count), home_(&home), sound_(sound) {}

    // All flyers of a set are made at once; each stays hidden until its own delay is over, so they
    // leave one after another.
    void setOut(Point from, Point leap, double delay) {
        view()->setPosition(from);
        view()->setVisible(false);
        Tween::wait(view(), delay)->onComplete({this, [this, leap] { rise(leap); }});
    }

private:
    void rise(Point leap) {
        // The leap is relative to the place of departure, and a negative y goes up.
        const Point top = view()->position() + leap;
        view()->setVisible(true);
        view()->setScale(0.5);
        Tween::to(view(), leapSeconds, {{"x", top.x}, {"y", top.y}, {"scale", 1.2}}, ease::backOut)
            ->onComplete({this, &FlyingPrize::swing});
    }

    void swing() {
        // Home is located when the swing begins and once more on landing, not when the flight is
        // planned, so a counter that has moved in between is still met.
        const Point from = view()->position(), home = home_->localToGlobal({}),
                    bend = bendBetween(from, home);
        const Point end = beyond(home, bend);
        Tween::to(
            view(), swingSeconds,
            {Goal::bent("x", from.x, bend.x, end.x), Goal::bent("y", from.y, bend.y, end.y), {"scale", 0.8}},
            ease::quadInOut)
            ->onComplete({this, &FlyingPrize::land});
    }

    void land() {
        // Called once for each flyer with its share; the shares of a good add up to its whole
        // count. It comes before the settling tween, so the number changes on the touch and not
        // after the fade.
        prizes_->land(good_, count_);
        leapForJoy(*home_);
        if (!sound_.empty()) playSound(sound_);
        const Point home = home_->localToGlobal({});
        // The swing ended a little behind home; this short way back makes up for the overshoot
        // while the sprite shrinks and fades.
        Tween::to(view(), settleSeconds, {{"x", home.x}, {"y", home.y}, {"scale", 0.4}, {"alpha", 0}})
            ->onComplete({this, [this] { view()->removeFromParent(true); }});
    }

    Ref<Prizes> prizes_;
    std::size_t good_;
    int count_;
    Ref<Composition2D> home_;
    std::string_view sound_;
    // Held from the making of the flyer, through its delay and flight, until the component is
    // gone. With several in the air, each has its own hold.
    platform::Switch::Guard ceremony_ = ceremonies().hold();
};

PrizeFlight::PrizeFlight(LobbyGUI& gui) : LobbyPiece(gui) {
    // The sky lies over the dialogs; if it took touches, it could keep them from the windows
    // beneath.
    sky_->setTouchable(false);
    showOnStage(sky_, screenName, flightLayer);
    const auto keep = [this](const tarvex::Result& loaded) {
        counters_ = viewFrom<Composition2D>(loaded);
        // Without counters `counters_` stays null, and both start() and welcome() return early on
        // that.
        if (!counters_) return;
        bringToLife(*counters_);
        counters_->setVisible(false);
        counter("satchel").setLoop(false);
        counter("satchel").setFps(satchelFps);
        // At index 0 the counters lie behind the flyers, which are added on top later.
        sky_->addChildAt(counters_, 0);
        welcome();
    };
    tarvex::Render::getView("compositions/lobby/counters.json", {this, keep});
    listen(Prizes::TAKEN, {this, &PrizeFlight::start});
    // The splash screen may be the view that has gone, so each deletion is a reason to look again.
    listen(platform::View::DELETED, {this, &PrizeFlight::welcome});
}

/// What he has won elsewhere sets out when he sees the lobby.
void PrizeFlight::welcome() {
    if (counters_ && !isUp<SplashScreenMediator>()) Prizes::letTravellersFly();
}

Composition2D& PrizeFlight::counter(std::string_view path) const {
    return counters_->child<Composition2D>(path);
}

void PrizeFlight::start(const platform::Notification& taken) {
    const Ref<Prizes> prizes(taken.body<Prizes>());
    if (!counters_) return;
    double delay = 0.01;
    bool toSatchel = false;
    for (std::size_t i = 0; i < prizes->goods().size(); ++i) {
        const Ref<IProduct>& good = prizes->goods()[i];
        const bool coins = good->is<CoinsProduct>();
        // Three coins make three flyers, 500 make eight, and a count of 0 still makes one, whose
        // share is 0. Any other good flies as a single sprite.
        const int flyers = coins ? std::clamp(good->count(), 1, mostCoins) : 1;
        const double spread = coins ? 70 : 0;
        Composition2D& home = homeOf(*good);
        // Compared by address: one good bound for the satchel is enough to bring it down.
        toSatchel |= &home == &counter("satchel");
        for (int k = 0; k < flyers; ++k, delay += secondsBetween) {
            const auto view = make<tarvex::Sprite2D>();
            ProductIcon::getIcon(coins ? Ref<IProduct>(make<CoinsProduct>(1)) : good, view);
            sky_->addChild(view);
            // Differences of rounded running totals, so nothing is lost in the division. With 20
            // coins and 8 flyers the totals are 2, 5, 7, 10 and so on up to 20, and the shares 2,
            // 3, 2, 3. A single flyer carries the whole count.
            const int count = good->count() * (k + 1) / flyers - good->count() * k / flyers;
            // Two coins clink at a time.
            const std::string_view sound = !coins       ? Sounds::SOUND_INGAME_BOOSTERTAKE
                                           : k % 2 == 0 ? Sounds::SOUND_INGAME_BOOSTERBUY
                                                        : std::string_view();
            // Coins scatter up to 70 to either side and leap 60 to 95 upwards; with a spread of 0
            // other goods go straight up by 60.
            view->addComponent<FlyingPrize>(prizes, i, count, home, sound)
                .setOut(prizes->placeOf(i),
                        {(2 * Random::unit() - 1) * spread, -60 - Random::unit() * spread / 2}, delay);
        }
    }
    // By now `delay` is one interval past the last start. Eight coins give 0.01 + 8 * 0.07 = 0.57,
    // and with leap, swing and stay 2.37 seconds, so the counters outlast the last landing at 1.4.
    showCounters(delay + leapSeconds + swingSeconds + countersStay, toSatchel);
}

/// What has no place of its own on this screen goes into the satchel.
Composition2D& PrizeFlight::homeOf(const IProduct& good) const {
    const auto orSatchel = [this](std::string_view button) -> Composition2D& {
        return part(button).visible() ? part(button) : counter("satchel");
    };
    const bool life = good.is<InfinityLifeProduct>() || good.is<FullLifeProduct>();
    const bool balloon = good.is<InfinityBalloonsProduct>() || good.is<FullBalloonsProduct>();
    if (good.is<CoinsProduct>()) return counter("moneyCmp.purse");
    // The one counter shows balloons on the moon and lives elsewhere. The kind that it doesn't
    // show at the moment falls through to the satchel.
    if (isOver(LobbyMode::moon) ? balloon : life) return counter("lifeCmp.lifes");
    if (good.is<FeathersProduct>()) return orSatchel("metaGameIcon");
    if (good.is<FortuneProduct>()) return orSatchel("btnFortune");
    return counter("satchel");
}

void PrizeFlight::showCounters(double seconds, bool withSatchel) {
    const bool moon = isOver(LobbyMode::moon);
    counters_->child("lifeCmp.lifes.heart").setVisible(!moon);
    counters_->child("lifeCmp.lifes.balloon").setVisible(moon);
    counter("satchel").setVisible(withSatchel);
    if (withSatchel) counter("satchel").playLabel("come");
    // A new set may come while the counters are fading out. That tween has to die first, or its
    // completion would end the counting under the new flyers.
    Tween::killAllOf(counters_.get());
    // Only hidden counters begin at 0; those still in view go on from the alpha they have, without
    // a flicker.
    if (!counters_->visible()) counters_->setAlpha(0);
    counters_->setVisible(true);
    Tween::to(counters_.get(), fadeSeconds, {{"alpha", 1}});
    // Taken off before it is added, so that a second set doesn't leave count() registered twice.
    stopEveryFrame({this, &PrizeFlight::count});
    everyFrame({this, &PrizeFlight::count});
    count();
    Timers::cancel(countersStay_);
    // The timer takes milliseconds: 2.37 seconds become 2370.
    countersStay_ = Timers::after(1000 * seconds, {this, &PrizeFlight::hideCounters});
}

void PrizeFlight::hideCounters() {
    counter("satchel").playLabel("go");
    // The delay gives the satchel a quarter of a second to start leaving before the fade, and
    // counting goes on until the fade is over.
    Tween::to(counters_.get(), fadeSeconds, {{"alpha", 0}})
        ->delay(fadeSeconds)
        ->onComplete({this, &PrizeFlight::endCounting});
}

void PrizeFlight::endCounting() {
    stopEveryFrame({this, &PrizeFlight::count});
    counters_->setVisible(false);
}

/// What the lobby's own counters say.
void PrizeFlight::count() {
    // These paths must exist in both the lobby's layout and the counters, since the text is copied
    // from one to the other on every frame.
    for (const char* text : {"txtMoney", "txtTime", "lifeCmp.lifes.txtLife"})
        counters_->child<tarvex::Text2D>(text).setText(part<tarvex::Text2D>(text).text());
    counters_->child<tarvex::Text2D>("satchel.txtCount").setText(std::to_string(helpersInStock()));
}

void PrizeFlight::dispose() {
    // The sky was put on the stage by name and isn't part of the layout, so it has to be taken off
    // here.
    takeOffStage(screenName);
    LobbyPiece::dispose();
}

}  // namespace game
