/*
 * Keeps the boy and the girl beside the slingshot in step with the level. Others write a wish into
 * condition, and the next update turns it into visible clips through follow. The girl also shows
 * the cannon's waiting balls: hold puts their views into her holders, reload starts the carrying
 * clip, its end sets wantsToLoad_, and updateComponent then asks the slingshot until it takes the
 * ball.
 */
#include "game/mechanics/heroes.h"

#include "game/mechanics/slingshot.h"

namespace game {

using tarvex::CannonComponent;
using tarvex::Composition2D;
using tarvex::Entity;

namespace {

// Counted in calls of updateComponent: the first idle look comes at the 200th, the next at the
// 400th.
constexpr int idleEvery = 200;  // frames

}  // namespace

// Starts with the feelings hidden, which agrees with shown_ beginning as inPlay. Unless masked is
// set, three air masks are hidden, such as boyAnims.happy.air_mask.
void HeroComponent::connect(Composition2D& room, std::string_view actor, std::string_view emotions,
                            std::string_view maskInActor, bool masked) {
    actor_ = &room.child<Composition2D>(actor);
    emotions_ = &room.child<Composition2D>(emotions);
    emotions_->setInnerFPS(40);
    emotions_->setVisible(false);
    if (masked) return;
    for (const std::string& mask :
         {std::string(actor) + "." + std::string(maskInActor), std::string(emotions) + ".happy.air_mask",
          std::string(emotions) + ".sorrow.air_mask"}) {
        room.child(mask).setVisible(false);
    }
}

// Compares the wish with what was shown last, so the clips are touched once for each change. A
// mood without a label in the emotions clip still hides the actor but starts nothing.
bool HeroComponent::follow() {
    if (condition == shown_) return false;
    shown_ = condition;
    const bool playing = condition == HeroCondition::CONDITION_IN_PLAY;
    actor_->setVisible(playing);
    emotions_->setVisible(!playing);
    if (!playing && emotions_->hasLabel(condition)) {
        emotions_->gotoLabel(condition);
        emotions_->child<Composition2D>(condition).play();
    }
    return true;
}

// ---- The boy ----

KessuBoyComponent* KessuBoyProcess::onEntityConnected(Entity* entity) {
    auto* boy = entity->add<KessuBoyComponent>();
    boy->connect(*game()->graphics(), "actor_boy", "boyAnims", "air_mask", game()->spacesuit);
    boy->actor_->stop();
    handle(boy, entity);
    return boy;
}

void KessuBoyProcess::updateComponent(Entity*, KessuBoyComponent* boy) {
    boy->follow();
    if (++boy->idleCounter_ % idleEvery != 0) return;
    boy->actor_->goTo(0);
    boy->actor_->setLoop(false);
    boy->actor_->setFps(20);
    boy->actor_->play();
}

// ---- The girl ----

void KessuGirlProcess::start() {
    game()->addListener(MechanicsEvents::FIRE_START, {this, &KessuGirlProcess::reload});
    game()->addListener(MechanicsEvents::BALL_REQUEST, {this, &KessuGirlProcess::reload});
}

KessuGirlComponent* KessuGirlProcess::onEntityConnected(Entity* entity) {
    auto* girl = entity->add<KessuGirlComponent>();
    Composition2D& room = *game()->graphics();
    girl->connect(room, "actor_girl", "girlAnims", "reload.air_mask", game()->spacesuit);
    girl->reload_ = &girl->actor_->child<Composition2D>("reload");
    girl->reload_->stop();
    girl->carry_ = &room.child<Composition2D>("cmpNextBubble");
    girl->nextBubble_ = &girl->carry_->child<Composition2D>("targetBubble");
    girl->thirdBubble_ = &room.child<Composition2D>("thirdBubble");
    girl->nextBubble_->removeChildren();
    girl->thirdBubble_->removeChildren();
    handle(girl, entity);
    return girl;
}

// Leaves next_ as it is: an empty holder is enough to make hold put the view in again, even for
// the same ball.
void KessuGirlProcess::chargeTargetIn(Entity* entity) {
    entity->get<KessuGirlComponent>()->nextBubble_->removeChildren();
}

// Once hold has run, next_ equals the cannon's target, which updateComponent reads as carrying, so
// the following ball does not replace this one on the way.
void KessuGirlProcess::put(Entity* entity) {
    chargeTargetIn(entity);
    auto* girl = entity->get<KessuGirlComponent>();
    hold(game()->cannon()->get<CannonComponent>()->target(), girl->next_, *girl->nextBubble_);
    reload();
}

void KessuGirlProcess::hold(Entity* ball, tarvex::Weak<Entity>& shown, Composition2D& holder) const {
    // The same ball is skipped only while its view is there; null after null needs no work.
    if (shown == ball && (!ball || holder.numChildren() > 0)) return;
    shown = ball;
    holder.removeChildren();
    if (ball && ball->has<tarvex::ViewComponent>()) game()->painter()->addChild(ball, &holder);
}

void KessuGirlProcess::updateComponent(Entity*, KessuGirlComponent* girl) {
    const auto* cannon = game()->cannon()->get<CannonComponent>();
    const bool three = cannon->swapBubblesBoosterActive;
    // While she carries a ball to the sling, the shot makes it the first of the queue.
    const bool carries =
        girl->next_ && girl->next_ == cannon->target() && girl->nextBubble_->numChildren() > 0;
    if (!carries) {
        hold(cannon->next(), girl->next_, *girl->nextBubble_);
        if (three) hold(cannon->nextNext(), girl->third_, *girl->thirdBubble_);
    }
    if (girl->follow()) {
        const bool playing = girl->condition == CONDITION_IN_PLAY;
        girl->nextBubble_->setVisible(playing);
        girl->thirdBubble_->setVisible(playing && three);
    }
    // The ball rests over the sling until that takes it.
    if (girl->wantsToLoad_ && game()->getProcess<SlingshotProcess>()->chargeTargetIn(game()->cannon())) {
        // Until the slingshot accepts, the flag stays set and each update asks again. The rewind
        // also brings back nextBubble_, a child of this clip, for the next ball.
        girl->wantsToLoad_ = false;
        girl->carry_->stop();
        girl->carry_->goTo(0);
    }
}

void KessuGirlProcess::reload() {
    forEach([this](Entity*, KessuGirlComponent* girl) {
        if (girl->actor_->hasLabel("reload")) girl->actor_->gotoLabel("reload");
        for (Composition2D* clip : {girl->carry_.get(), girl->reload_.get()}) {
            clip->goTo(0);
            clip->play();
        }
        girl->carry_->addEventListener(platform::Event::complete, {this, &KessuGirlProcess::onCarried});
    });
}

void KessuGirlProcess::onCarried() {
    forEach([](Entity*, KessuGirlComponent* girl) {
        // Leaves the lambda for this girl only. With her feelings on show, no ball is loaded.
        if (girl->condition != CONDITION_IN_PLAY) return;
        girl->wantsToLoad_ = true;
        girl->carry_->stop();
        girl->reload_->stop();
        girl->reload_->goTo(0);
    });
}

}  // namespace game
