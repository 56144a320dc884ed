/*
 * Changes what the player has to shoot, by way of three separate processes. The penguin's process
 * is driven by frames: its start blocks the sling, throws follow the arrival, the balls drop one
 * by one into the cannon's queue, and its end gives the sling back. Balls in the air live in
 * flights_, with places relative to the penguin, and leave that list when they land. The
 * hedgehog's process counts shots down to the next snowball, and the swap process keeps a flag on
 * the cannon for as long as it runs.
 */
#include "game/mechanics/boosters.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "game/dataBase/common/ceremony.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/slingshot.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Point;
using platform::Random;
using tarvex::CannonComponent;
using tarvex::Composition2D;
using tarvex::Entity;
using tarvex::TransformComponent;

namespace {

constexpr int longestWait = 120;                 // for a penguin that may never come into sight
constexpr int hoverTime = 42, betweenBalls = 6;  // frames
constexpr int queuePlace = 2;                    // behind the loaded ball and the next one
constexpr int toTheRight = 5;                    // of the balls that he throws, the last ones
// Above the basket of the sling, seen from the penguin.
constexpr Point overSling{75, 430};
constexpr double landed = 420;

// Without a cannon, or with one that carries no sling, nothing happens, so end() may call this
// even when the cannon has gone.
void block(Game* game, bool on) {
    auto* sling = game->cannon() ? game->cannon()->get<SlingshotComponent>() : nullptr;
    if (!sling) return;
    on ? sling->deactivate(AimBreaker::PENGUIN) : sling->activate(AimBreaker::PENGUIN);
}

}  // namespace

// ---- The penguin ----

void PenguinBoosterProcess::start() {
    Game* game = gameOf(*this);
    const platform::Value& config = game->config()["penguin"];
    block(game, true);
    ceremony_ = ceremonies().hold();
    Entity* penguin = game->spawn();
    penguin_ = penguin;
    game->transformer()->mutate(penguin)->setPoint({config.number("x"), config.number("y")});
    // The view comes through a callback, so the phase first gets the longest wait. The callback
    // enters the phase again with the clip's own length; if it never comes, the balls are still
    // thrown after 120 frames.
    enter(Phase::arrival, longestWait);
    GraphicsLayer::ensure(*game->painter(), GraphicsLayer::ONE_TIME_ANIMATIONS);
    game->painter()->dress(penguin, GraphicsLinks::PENGUIN,
                           {this, [this](Entity*, platform::DisplayObject* view) {
                                auto* look = dynamic_cast<Composition2D*>(view);
                                if (!look) return;
                                // This child only marks where the hands are. It stays hidden, and
                                // its position becomes the start of each throw.
                                auto& held = look->child("targetBubble");
                                held.setVisible(false);
                                hands_ = held.position();
                                clip_ = &look->child<Composition2D>("penguin");
                                clip_->setInnerFPS(gameOf(*this)->config()["penguin"].number("fps"));
                                playPenguin(false);
                                enter(Phase::arrival, framesOf(clip_.get(), longestWait));
                                playSound(Sounds::SOUND_BOOSTER_PENGUIN);
                            }});
    game->painter()->addChild(penguin, nullptr, GraphicsLayer::ONE_TIME_ANIMATIONS.name);
}

void PenguinBoosterProcess::end() {
    // The list is emptied before its balls are destroyed, so nothing set off by that can meet a
    // half-cleared list. Delivered balls have already left it in drop() and stay in the queue.
    for (const Flight& flight : std::exchange(flights_, {})) {
        if (flight.ball) flight.ball->destroy();
    }
    clip_ = nullptr;
    if (penguin_) penguin_->destroy();
    block(gameOf(*this), false);
    ceremony_.release();
}

void PenguinBoosterProcess::enter(Phase phase, int frames) {
    phase_ = phase;
    framesLeft_ = frames;
}

void PenguinBoosterProcess::playPenguin(bool backwards) {
    if (!clip_) return;
    if (backwards) clip_->reverseFrames();
    playOnce(clip_.get());
}

void PenguinBoosterProcess::updateBefore() {
    for (Flight& flight : flights_) {
        if (!flight.dropping) fly(flight);
    }
    // Landed balls leave before the phase is looked at, so the last landing starts the departure
    // in the same frame.
    std::erase_if(flights_, [this](Flight& flight) { return flight.dropping && drop(flight); });

    --framesLeft_;
    if (phase_ == Phase::delivery && flights_.empty()) {
        playPenguin(true);
        return enter(Phase::departure, framesOf(clip_.get(), 1));
    }
    if (framesLeft_ > 0) return;
    switch (phase_) {
        case Phase::arrival:
            // The argument is the number of balls still to follow. With 8 balls it runs from 7 to
            // 0: the first three (7, 6, 5) go to the left, the last five to the right.
            for (int balls = gameOf(*this)->config()["penguin"].integer("bubbles"); balls > 0;)
                throwBall(--balls);
            return enter(Phase::hovering, hoverTime);
        // The end of hovering drops the first ball, and another follows every 6 frames. Once all
        // are dropping, deliver() finds none and the phase merely renews itself until flights_ is
        // empty.
        case Phase::hovering:
        case Phase::delivery:
            deliver();
            return enter(Phase::delivery, betweenBalls);
        case Phase::departure:
            destroy();
    }
}

void PenguinBoosterProcess::throwBall(int following) {
    Game* game = gameOf(*this);
    Entity* ball = game->spawn();
    game->getProcess<tarvex::BubblesProcess>()->mutate(ball);
    game->physicWorld()->stopHandling(ball->get<tarvex::PhysicsComponent>());
    ball->add<tarvex::InChargerComponent>();
    // Colour and type are set before the event goes out, so its listeners meet a complete ball.
    // The view is looked for only afterwards, as the event may have brought it.
    ball->add<tarvex::BubbleVarsComponent>(0, BubbleType::SIMPLE_RANDOM);
    game->dispatch(tarvex::EngineEvents::ON_BUBBLE_GENERATION, ball);
    if (ball->has<tarvex::ViewComponent>())
        game->painter()->addChild(ball, nullptr, GraphicsLayer::ONE_TIME_ANIMATIONS.name);
    const Point finish{following >= toTheRight ? -150 * Random::unit() : 300 * Random::unit(),
                       -80 + 60 * Random::unit()};
    flights_.push_back({tarvex::Weak<Entity>(ball), hands_, finish, {}, hands_});
    // Moving it at once shows the ball at the hands in this very frame, not at the point where it
    // was spawned.
    fly(flights_.back());
}

/// The ball rises in an arc, and then floats.
void PenguinBoosterProcess::fly(Flight& flight) const {
    constexpr double arc = 0.75;
    // Sideways the ball moves evenly with t, but its height follows a sine that overshoots: at t =
    // 2/3 the factor is 1 / 0.75 = 1.33, and at t = 1 it has sunk back to about 0.94.
    if (flight.time < 1) {
        const double t = flight.time, way = std::sin(arc * std::numbers::pi * t) / arc;
        flight.place = {flight.start.x + (flight.finish.x - flight.start.x) * t,
                        flight.start.y + (flight.finish.y - flight.start.y) * way};
        // The step shrinks from 0.05 towards 0.03, so the arc takes 26 calls and is over well
        // within the 42 frames of hovering. The drift is drawn once, on the step that ends the
        // arc, and stays the same from then on.
        flight.time += 0.05 - 0.02 * t;
        if (flight.time >= 1) flight.drift = {Random::between(-1, 1), Random::between(-1, 1)};
    } else {
        flight.place += flight.drift;
    }
    show(flight);
}

void PenguinBoosterProcess::show(const Flight& flight) const {
    if (!penguin_ || !flight.ball) return;
    flight.ball->get<TransformComponent>()->setPoint(penguin_->get<TransformComponent>()->getPoint() +
                                                     flight.place);
}

/// Lets the next ball drop to the sling: the last one thrown goes first.
void PenguinBoosterProcess::deliver() {
    const auto next =
        std::find_if(flights_.rbegin(), flights_.rend(), [](const Flight& f) { return !f.dropping; });
    if (next == flights_.rend()) return;
    next->dropping = true;
    playSound(Sounds::SOUND_BOOSTER_CLICKACTIVE);
}

bool PenguinBoosterProcess::drop(Flight& flight) const {
    // Each frame covers a tenth of the remaining way, which never quite reaches 430, so 420 counts
    // as landed. From a height of -50 that takes 37 frames.
    flight.place += (overSling - flight.place) / 10;
    show(flight);
    if (flight.place.y <= landed) return false;
    Game* game = gameOf(*this);
    // A flight whose ball has vanished still reports its landing; otherwise the list would never
    // empty and the penguin would never leave.
    if (flight.ball && game->cannon()) {
        Entity* ball = flight.ball.get();
        game->renewColor(ball);
        game->painter()->removeChild(ball);
        ball->get<TransformComponent>()->setPoint({});  // it will lie in somebody's hands
        game->cannon()->get<CannonComponent>()->addBullet(ball, queuePlace);
    }
    return true;
}

// ---- The hedgehog ----

void HedgehogBoosterProcess::start() {
    Game* game = gameOf(*this);
    recharge_ = stepsLeft_ = game->config()["hedgehog"].integer("recharge");
    game->addBubble(BubbleType::SNOWBALL);
    game->addListener(tarvex::EngineEvents::FIRE, {this, &HedgehogBoosterProcess::onFire});
}

void HedgehogBoosterProcess::onFire() {
    // With a recharge of 3, snowballs come at the start and then after the third shot, the sixth
    // and so on.
    if (--stepsLeft_ != 0) return;
    stepsLeft_ = recharge_;
    gameOf(*this)->addBubble(BubbleType::SNOWBALL);
}

// ---- Three balls to swap ----

void SwapBubblesBoosterProcess::start() { allowThree(true); }
void SwapBubblesBoosterProcess::end() { allowThree(false); }

void SwapBubblesBoosterProcess::allowThree(bool on) const {
    // The colours monitor reads this flag too, to tell which ball in the queue the player cannot
    // see yet.
    if (Entity* cannon = gameOf(*this)->cannon())
        cannon->get<CannonComponent>()->swapBubblesBoosterActive = on;
}

}  // namespace game
