/*
 * Runs the sling from its entrance to the last ball: every frame it reads the pointer, turns the
 * rope and hands place, direction and power to the cannon, which makes the shot. A release of the
 * pointer only begins the draw; when the time of that animation is over a flag is set, and the
 * next frame fires. Reasons kept in the component block aiming and drawing while there are any.
 * After `DROP_ALL_BUBBLES` a frame counter takes the place of the player and the angle swings by
 * itself. The views are bound when the cannon connects, and the code of each frame relies on that.
 */
#include "game/mechanics/slingshot.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "game/dataBase/common/ceremony.h"
#include "game/mechanics/aim_line.h"
#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/painter.h"
#include "game/sounds/sounds.h"
#include "platform/core/clock.h"
#include "tarvex/framework/common/debug.h"
#include "tarvex/utils/log.h"

namespace game {

using platform::Point;
using tarvex::CannonComponent;
using tarvex::Composition2D;
using tarvex::Entity;
using tarvex::Weak;

namespace {

constexpr int space = 32;
// The y axis of the screen runs down, so straight up is minus a quarter turn.
constexpr double up = -std::numbers::pi / 2;
constexpr double playerPower = 1000;
constexpr double fountainStep = 0.03;  // a frame
constexpr double fountainLeft = -2 * std::numbers::pi / 3;
constexpr double fountainRight = -std::numbers::pi / 3;
constexpr double alarmStep = 0.05;
constexpr int ballAppears = 25;  // frame of the appearance
// Half of the maximum, so that adding `emptyTimeout` to it cannot overflow.
constexpr std::int64_t never = std::numeric_limits<std::int64_t>::max() / 2;

bool swapsThree(const CannonComponent& cannon) { return cannon.swapBubblesBoosterActive && cannon.ammo > 2; }

}  // namespace

// ---- The component ----

void SlingshotComponent::activate(std::string_view breaker) {
    // Takes out one reason only; the sling stays blocked while others are left. A reason that was
    // not there changes nothing.
    std::erase(breakers_, breaker);
    logBreakers();
}

void SlingshotComponent::deactivate(std::string_view breaker) {
    if (std::ranges::find(breakers_, breaker) == breakers_.end()) breakers_.emplace_back(breaker);
    // Before the cannon is connected there is no tween, and only the reason is noted. `drawStart_`
    // is left alone, which is why a draw under way still ends in a shot.
    if (bubbleTween_) {
        bubbleTween_->stop();
        bubbleTween_->goTo(0);
    }
    logBreakers();
}

/// While debugging: what blocks the sling.
void SlingshotComponent::logBreakers() const {
    if (!tarvex::Debug::ENABLE) return;
    std::string list;
    for (const std::string& breaker : breakers_) list += (list.empty() ? "" : ", ") + breaker;
    tarvex::log::infoch("aim", list.empty() ? "free" : list);
}

// ---- A level begins and ends ----

void SlingshotProcess::start() {
    GraphicsLayer::ensure(*game()->painter(), GraphicsLayer::BULLETS);
    const platform::Value& config = game()->config()["cannon"];
    settings_ = {config.number("leftLimit", -std::numeric_limits<double>::infinity()),
                 config.number("rightLimit", std::numeric_limits<double>::infinity()),
                 config.integer("fountainDelay"),
                 config.number("fountainPower"),
                 config.integer("timeLimit"),
                 config.integer("emptyTimeout")};
    // `end()` leaves these as they are, so each start has to clear them.
    fountain_ = alarm_ = false;
    pointer_ = Pointer::fire;
    game()->painter()->addTouchListener({this, &SlingshotProcess::onPress}, tarvex::BasePainter::MOUSE_DOWN);
    game()->painter()->addTouchListener({this, &SlingshotProcess::onRelease}, tarvex::BasePainter::MOUSE_UP);
    game()->painter()->addKeyboardListener({this, &SlingshotProcess::onSpace}, space);
    game()->addListener(MechanicsEvents::DROP_ALL_BUBBLES, {this, [this] { fountain_ = true; }});
    game()->addListener(MechanicsEvents::ALARM_AMMO_START, {this, [this] { alarm_ = true; }});
    game()->addListener(MechanicsEvents::ALARM_AMMO_FINISH, {this, [this] { alarm_ = false; }});
    game()->addListener(tarvex::EngineEvents::FIRE, {this, &SlingshotProcess::onFire});
}

void SlingshotProcess::end() {
    game()->painter()->removeTouchListener({this, &SlingshotProcess::onPress});
    game()->painter()->removeTouchListener({this, &SlingshotProcess::onRelease});
    game()->painter()->removeKeyboardListener({this, &SlingshotProcess::onSpace});
    game()->painter()->clear();
    basketUncovered_ = false;
    switchArrow_ = nullptr;
}

// Finds the views by their names in the room and puts them at rest. It has to come before the
// first `updateComponent`, which uses them without a check.
SlingshotComponent* SlingshotProcess::onEntityConnected(Entity* cannon) {
    auto* sling = cannon->retrieve<SlingshotComponent>();
    Composition2D& room = *game()->graphics();
    Composition2D& slingshot = room.child<Composition2D>("slingshot");
    sling->appearance_ = &slingshot.child<Composition2D>("appearance");
    sling->sling_ = &slingshot.child("sling");
    sling->rope_ = &slingshot.child<Composition2D>("rope");
    sling->leftRope_ = &sling->rope_->child<tarvex::Sequence>("leftRope");
    sling->rightRope_ = &sling->rope_->child<tarvex::Sequence>("rightRope");
    sling->bubbleTween_ = &sling->rope_->child<Composition2D>("bubbleAnim");
    sling->targetBubble_ = &sling->bubbleTween_->child<Composition2D>("targetBubble");
    sling->ammoText_ = &slingshot.child<tarvex::Text2D>("txtBubblesLeft");
    switchArrow_ = &room.child("switchArrow");

    // The swing begins to the left: from up, the middle of its range, the angle falls towards -120
    // degrees.
    sling->fountainMove_ = -fountainStep;
    sling->rotation_ = up;
    // Kept because the alarm recolours the text and has to find its way back.
    sling->ammoColor_ = sling->ammoText_->format().color;
    refreshSource(sling);

    sling->targetBubble_->setInnerFPS(60);
    sling->rope_->setInnerFPS(31);
    sling->bubbleTween_->setFps(60);
    for (tarvex::Sequence* rope : {sling->leftRope_.get(), sling->rightRope_.get()}) {
        rope->setLoop(false);
        rope->stop();
    }
    sling->bubbleTween_->setLoop(false);
    // An empty holder means an unloaded sling, both for `draw` and for the request of a new ball.
    sling->targetBubble_->removeChildren();
    sling->emptySince_ = platform::Clock::now();

    switchArrow_->setAlpha(0);
    // Hidden, yet still in use: `updateBefore` tests the pointer against their bounds.
    for (const char* zone : {"swapTouchZone", "notFireZoneTop", "notFireZoneBot"})
        room.child(zone).setVisible(false);
    if (auto& basket = room.child<Composition2D>("basket"); basket.hasLabel("idle")) basket.gotoLabel("idle");

    handle(sling, cannon);
    game()->addCannon(cannon);
    return sling;
}

// ---- Every frame ----

void SlingshotProcess::updateBefore() {
    // One reading serves the whole frame. Taps that come between frames are measured with it, too.
    now_ = platform::Clock::now();
    Composition2D* room = game()->graphics();
    if (!room) return;
    const Point pointer{game()->painter()->mouseX(), game()->painter()->mouseY()};
    const auto over = [&](const char* zone) {
        const platform::DisplayObject* area = room->getExemplarByName(zone);
        return area && area->bounds().contains(pointer);
    };
    // The swap zone goes before the two others where they overlap. The arrow takes about ten
    // frames to fade in.
    if (over("swapTouchZone")) {
        pointer_ = Pointer::swap;
        if (switchArrow_->alpha() < 1) switchArrow_->setAlpha(switchArrow_->alpha() + 0.1);
        switchArrow_->setRotation(switchArrow_->rotation() + 0.1);
    } else {
        pointer_ = over("notFireZoneTop") || over("notFireZoneBot") ? Pointer::rest : Pointer::fire;
    }
}

void SlingshotProcess::updateComponent(Entity* entity, SlingshotComponent* sling) {
    auto* cannon = entity->get<CannonComponent>();
    // A shot can bring the end of the entity; after it, `sling` may be touched only if this still
    // holds.
    const Weak<Entity> self(entity);
    // The flag is set only once the booster is active, so the basket is uncovered one time until
    // `end()`.
    if (cannon->swapBubblesBoosterActive && !std::exchange(basketUncovered_, true)) uncoverBasket();
    showAimLine(sling);
    // Asks once for each empty spell: `never` silences it until a shot or a new ball sets the time
    // again. With a timeout of 500, a sling empty since 10000 asks in the first frame after 10500.
    if (sling->activated_ && sling->targetBubble_->numChildren() == 0 && !fountain_ &&
        sling->emptySince_ + settings_.emptyTimeout < now_) {
        game()->dispatch(MechanicsEvents::BALL_REQUEST, entity);
        sling->emptySince_ = never;
    }
    if (!sling->activated_) appear(sling);  // while the goal is read
    if (fountain_ && cannon->ammo > 0) sweepFountain(sling);

    // The turn comes before `refreshSource`, as the holder hangs in the rope and moves with it; a
    // shot in this frame then leaves from where the ball is seen.
    sling->rope_->setRotation(sling->rotation_);
    sling->sling_->setRotation(sling->rotation_);
    // Undoes the turn of the rope, so the ball's picture stays upright. At -2 the holder gets
    // 0.43, and both together make -1.57, which is `up`.
    sling->targetBubble_->setRotation(-sling->rotation_ + up);
    refreshSource(sling);
    cannon->start = sling->source_;

    if (sling->activated_ || fountain_) {
        // Counts frames. `shoot` sets it to `fountainDelay`, and below 0 the next ball goes: a
        // delay of 0 gives a shot in every frame, 3 in every fourth.
        --sling->fountainTimeout_;
        if (sling->fire_ || (fountain_ && sling->fountainTimeout_ < 0)) shoot(entity, sling);
        if (!self) return;
    }
    showAmmo(sling, cannon->ammo);
    // -1 means that nothing is drawn. Until the time is over the aim still follows the pointer;
    // the early return then keeps the angle for the shot in the next frame.
    if (sling->drawStart_ >= 0 && sling->drawStart_ + sling->drawTime_ < now_) {
        sling->drawStart_ = -1;
        sling->lastFire_ = now_;
        sling->fire_ = true;
        return;
    }
    // Who reaches for the next ball or a panel is not aiming.
    const bool aiming = pointer_ == Pointer::fire && sling->active() && sling->activated_;
    if (aiming && !fountain_ && !sling->fire_) aim(entity, sling);
}

void SlingshotProcess::showAimLine(const SlingshotComponent* sling) {
    if (pointer_ != Pointer::swap) switchArrow_->setAlpha(0);
    auto* line = game()->getProcess<TravelersProcess>();
    const bool shown = pointer_ == Pointer::fire && sling->active() && !fountain_ && game()->ammo() > 0;
    // Touches the line only when its state has to change, not in every frame.
    if (!line || line->working() == shown) return;
    shown ? line->resume() : line->pause();
}

// The limits set the direction instead of reversing it, so an angle the player left far outside,
// such as -2.8, walks back in without trembling at the edge. From `up` it turns after 18 steps, at
// -2.11.
void SlingshotProcess::sweepFountain(SlingshotComponent* sling) const {
    sling->rotation_ += sling->fountainMove_;
    if (sling->rotation_ < fountainLeft) sling->fountainMove_ = fountainStep;
    if (sling->rotation_ > fountainRight) sling->fountainMove_ = -fountainStep;
}

void SlingshotProcess::aim(Entity* entity, SlingshotComponent* sling) const {
    const Point pivot = inRoom(*sling->rope_);
    const Point pointer{game()->painter()->mouseX(), game()->painter()->mouseY()};
    // A pointer below the pivot aims straight up; above it the angle lies between -pi and 0.
    double angle = pointer.y > pivot.y ? up : std::atan2(pointer.y - pivot.y, pointer.x - pivot.x);
    // Beyond the limits the last angle stays, it is not moved to the limit.
    if (angle < settings_.leftLimit || angle > settings_.rightLimit) angle = sling->rotation_;
    // Cut to three decimals, -1.23456 becoming -1.234. The guide gets the same cut value that
    // `shoot` uses, so line and ball agree.
    sling->rotation_ = std::trunc(angle * 1000) / 1000;
    if (auto* guide = entity->get<tarvex::AimComponent>()) guide->angle = sling->rotation_;
}

Point SlingshotProcess::inRoom(const platform::DisplayObject& view) const {
    // The origin of the view, in the coordinates of the room.
    return view.matrixTo(game()->graphics())({});
}

void SlingshotProcess::refreshSource(SlingshotComponent* sling) const {
    sling->source_ = inRoom(*sling->targetBubble_);
}

void SlingshotProcess::showAmmo(SlingshotComponent* sling, int ammo) const {
    if (ammo != std::exchange(sling->viewedAmmo_, ammo)) sling->ammoText_->setText(std::to_string(ammo));
    auto format = sling->ammoText_->format();
    std::uint32_t color = sling->ammoColor_;
    if (alarm_) {
        // Runs from -1 to 1 in about 40 frames. Its absolute value falls and rises again without a
        // jump, as both ends give 1. Red stays while green and blue follow: white at 0.5 becomes
        // 0xFF7F7F.
        sling->alarmTime_ += alarmStep;
        if (sling->alarmTime_ >= 1) sling->alarmTime_ = -1;
        const auto light = static_cast<std::uint32_t>(std::abs(sling->alarmTime_) * 255);
        color = (color & 0xFF0000) | light << 8 | light;
    }
    if (format.color == color) return;
    format.color = color;
    sling->ammoText_->setFormat(format);
}

// ---- Appearing ----

void SlingshotProcess::appear(SlingshotComponent* sling) {
    // Set at once, not at the end, so that `updateComponent` calls this a single time. The reason
    // given below keeps the player waiting until `onAppeared`.
    sling->activated_ = true;
    sling->emptySince_ = now_;
    sling->deactivate(AimBreaker::APPEARANCE);
    sling->appearance_->setLoop(false);
    // The cannon is looked up again when the frame comes, for it may have gone or hold another
    // ball by then.
    sling->appearance_->addFrameListener(
        ballAppears, Composition2D::FrameListener{
                         this, [this] {
                             Entity* cannon = game()->cannon();
                             auto* slingshot = cannon ? cannon->get<SlingshotComponent>() : nullptr;
                             if (slingshot) showBall(cannon->get<CannonComponent>()->target(), slingshot);
                         }});
    sling->appearance_->addEventListener(platform::Event::complete, {this, &SlingshotProcess::onAppeared});
    sling->appearance_->play();
}

void SlingshotProcess::onAppeared() {
    Entity* cannon = game()->cannon();
    auto* sling = cannon ? cannon->get<SlingshotComponent>() : nullptr;
    if (!sling) return;
    // Sent while the sling is still blocked: a listener can add its own reason before this one is
    // taken back, and no shot slips between.
    game()->dispatch(MechanicsEvents::APPEARANCE_COMPLETE);
    sling->activate(AimBreaker::APPEARANCE);
}

void SlingshotProcess::uncoverBasket() {
    auto& basket = game()->graphics()->child<Composition2D>("basket");
    if (basket.hasLabel("change")) basket.gotoLabel("change");
    for (const char* name : {"stars", "basket_shine"}) {
        auto& clip = basket.child<Composition2D>(name);
        clip.setFps(24);
        clip.setLoop(clip.name() == "stars");
        clip.play();
    }
}

// ---- Shooting ----

/// The tap that hurries a ceremony may end after it, and is no shot.
void SlingshotProcess::onPress() { hurrying_ = ceremonies().on(); }

void SlingshotProcess::onRelease() {
    const tarvex::Ref<Entity> cannon(game()->cannon());
    // The mark is used up by this release, so the next tap shoots again.
    if (!cannon || std::exchange(hurrying_, false)) return;
    if (pointer_ == Pointer::fire) draw(cannon.get(), cannon->get<SlingshotComponent>());
    if (pointer_ == Pointer::swap) swapByTap();
}

void SlingshotProcess::swapByTap() {
    Entity* const cannon = game()->cannon();
    if (!cannon) return;
    // Of three balls a second quick tap fetches the last; two it would put back. `Renderer::press` would also
    // refuse the quick shot after a swap.
    if (!swapsThree(*cannon->get<CannonComponent>())) {
        constexpr int oneSwapMs = 450;
        // After a swap at 1000 a tap at 1449 is ignored, one at 1450 counts. The space key goes
        // straight to `swap` and knows no such wait.
        if (now_ - swappedAt_ < oneSwapMs) return;
        swappedAt_ = now_;
    }
    swap(cannon);
}

void SlingshotProcess::onSpace() {
    if (Entity* cannon = game()->cannon()) swap(cannon);
}

void SlingshotProcess::draw(Entity* entity, SlingshotComponent* sling) {
    const auto* cannon = entity->get<CannonComponent>();
    // With a `timeLimit` of 300 and the last shot at 1000, a release at 1299 does nothing and one
    // at 1300 draws.
    if (!sling->active() || cannon->ammo <= 0 || sling->lastFire_ + settings_.timeLimit > now_ ||
        sling->targetBubble_->numChildren() == 0) {
        return;
    }
    if (const Entity* ball = cannon->target()) {
        playSound(ball->has<SimpleBubbleComponent>() ? Sounds::SOUND_BALL_SHOT : Sounds::SOUND_BOOSTER_SHOT);
    }
    sling->drawStart_ = now_;
    // Seconds to milliseconds. The length of the animation decides when the ball leaves, so a
    // longer one delays the shot.
    sling->drawTime_ = static_cast<std::int64_t>(sling->bubbleTween_->totalTime() * 1000);
    for (tarvex::IClip* clip : std::initializer_list<tarvex::IClip*>{
             sling->bubbleTween_.get(), sling->leftRope_.get(), sling->rightRope_.get()}) {
        clip->setCurrentFrame(0);
        clip->play();
    }
    game()->dispatch(MechanicsEvents::FIRE_START, entity);
}

void SlingshotProcess::shoot(Entity* entity, SlingshotComponent* sling) {
    // Keeps the component alive through the call that fires.
    const tarvex::Ref<SlingshotComponent> held(sling);
    auto* cannon = entity->get<CannonComponent>();
    // Taken before firing, while it is still the head ball, and weak because it may not outlive
    // the shot.
    const Weak<Entity> ball(cannon->target());
    sling->fountainTimeout_ = settings_.fountainDelay;
    sling->lastFire_ = sling->emptySince_ = now_;
    sling->fire_ = false;
    cannon->fire = cannon->ammo > 0;  // the ball may have been taken back while it was drawn
    cannon->direction = {std::cos(sling->rotation_), std::sin(sling->rotation_)};
    cannon->power = fountain_ ? settings_.fountainPower : playerPower;
    sling->bubbleTween_->stop();
    sling->bubbleTween_->goTo(0);
    game()->getProcess<tarvex::CannonsProcess>()->callFireImmediately();
    // A ball of the fountain is handed to the falling ones as soon as it has left.
    if (fountain_ && ball) game()->getProcess<tarvex::FallBubblesProcess>()->mutate(ball.get());
}

void SlingshotProcess::onFire(Entity* ball) {
    if (ball->has<tarvex::ViewComponent>()) {
        game()->painter()->addChild(ball, nullptr, GraphicsLayer::BULLETS.name);
    }
    game()->dispatch(MechanicsEvents::REPLACED_FROM_SLINGSHOT, ball);
}

void SlingshotProcess::swap(Entity* entity) {
    auto* cannon = entity->get<CannonComponent>();
    const Entity* head = cannon->target();
    // Only a simple ball gives up its place at the head; with any other the swap does nothing.
    if (!head || head->get<tarvex::BubbleVarsComponent>()->type != BubbleType::SIMPLE) return;
    swapsThree(*cannon) ? cannon->switchThirdBubbles() : cannon->switchBubbles();
    chargeTargetIn(entity);
}

bool SlingshotProcess::chargeTargetIn(Entity* slingshot) {
    auto* sling = slingshot->get<SlingshotComponent>();
    Entity* ball = slingshot->get<CannonComponent>()->target();
    if (!ball) return false;
    // True although nothing is shown yet: the frame listener set in `appear` puts the ball in.
    if (!sling->activated_) return true;  // the ball comes with the sling
    playSound(Sounds::SOUND_BALL_RELOADING);
    sling->bubbleTween_->goTo(0);
    // The old view goes first, or two balls would share the holder.
    sling->targetBubble_->removeChildren();
    sling->emptySince_ = now_;
    showBall(ball, sling);
    return true;
}

void SlingshotProcess::showBall(Entity* ball, SlingshotComponent* sling) const {
    // Without a ball or a view the holder stays empty, and `draw` refuses to shoot.
    if (ball && ball->has<tarvex::ViewComponent>())
        game()->painter()->addChild(ball, sling->targetBubble_.get());
}

}  // namespace game
