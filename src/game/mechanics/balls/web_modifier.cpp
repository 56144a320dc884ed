/*
 * Covers balls with webs that block their matches, lets the webs spread, and tears them when a
 * match happens beside them. A ball that joins the grid starts a clock; once it has run out, webs
 * put themselves forward during the updates, and updateAfter() lets one of them cover one plain
 * neighbour. A match that tears a web stops the clock. In the phases enter and out a web is placed
 * by hand, while in idle it follows its ball.
 */
#include "game/mechanics/balls/web_modifier.h"

#include <numbers>

#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/balls/snowball.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Random;
using platform::Value;
using platform::Weak;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridItemComponent;
using tarvex::TransformComponent;

namespace {

// Comes to 12, next after the ice of a frozen ball, which takes 11.
constexpr int webIndex = SimpleBubbleProcess::INSIDE_INDEX + 2;

/// While a web comes or goes, it moves by itself.
void place(platform::DisplayObject* view, const TransformComponent* transform, double scale, double turn) {
    if (!view) return;
    view->setVisible(transform->visible);
    view->setPosition(transform->getPoint());
    view->setScaleX(scale);
    view->setScaleY(scale);
    view->setRotation(turn);
}

// The list must not be empty. It shrinks by one with each call, which is what ends the loops in
// updateAfter().
template <class T>
T takeRandom(std::vector<T>& list) {
    const auto place = list.begin() + Random::below(static_cast<int>(list.size()));
    T taken = *place;
    list.erase(place);
    return taken;
}

}  // namespace

void WebModifierProcess::start() {
    // -1 means that no spread is due.
    joinTime_ = -1;
    spreading_ = false;
    game()->addListener(EngineEvents::BUBBLE_JOIN_TO_GRID, {this, [this] { joinTime_ = now(); }});
    game()->addListener(EngineEvents::HIT_TARGET, {this, &WebModifierProcess::onMatch});
    blockWhileWorn(WEB_MATCH_BLOCKER);
}

bool WebModifierProcess::checkBubble(Entity* bubble) {
    if (hasModifier(bubble, BubbleModifier::WEB)) return true;
    bubble->remove<WebModifierComponent>();
    return false;
}

WebModifierComponent* WebModifierProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<WebModifierComponent>()) return known;
    auto* web = bubble->add<WebModifierComponent>();
    // In enter and out this is the moment when the phase began, in idle the moment when the next
    // step is due.
    web->time_ = now();
    if (auto* item = bubble->get<GridItemComponent>()) item->blockMatch(WEB_MATCH_BLOCKER);
    const Value& enter = game()->config()["web"]["enterTween"];
    bubble->get<TransformComponent>()->setScale(enter.number("scaleTween_1", 1),
                                                enter.number("scaleTween_2", 1));
    if (game()->gridProcess()->buildingComplete()) playAlone(Sounds::SOUND_BOOSTER_WEB_INFECTION);
    wear(bubble, GraphicsLinks::WEB,
         {this,
          [](Entity* dressed, platform::DisplayObject* view) {
              auto* its = dressed->get<WebModifierComponent>();
              if (!its) return;
              its->view_ = dynamic_cast<tarvex::Sequence*>(view);
              // idle() turns the frames by hand, so the sequence must not run by itself. A view
              // that arrives when the web is already idle is left to follow the ball.
              if (its->view_) its->view_->pause();
              if (its->phase_ != WebModifierComponent::Phase::idle)
                  follow(dressed, GraphicsLinks::WEB, false);
          }},
         webIndex);
    handle(web, bubble);
    return web;
}

void WebModifierProcess::updateBefore() {
    // With a join at 1000 and a spawnTimeout of 500, the spread begins with the first update after
    // 1500.
    if (joinTime_ != -1 && now() > joinTime_ + game()->config()["web"].integer("spawnTimeout"))
        spreading_ = true;
}

int WebModifierProcess::pause() const {
    const Value& idle = game()->config()["web"]["idleTween"];
    return static_cast<int>(Random::between(idle.number("min"), idle.number("max")));
}

void WebModifierProcess::updateComponent(Entity* bubble, WebModifierComponent* web) {
    const Value& config = game()->config()["web"];
    const auto* transform = bubble->get<TransformComponent>();
    const double passed = now() - web->time_;
    switch (web->phase_) {
        case WebModifierComponent::Phase::enter: {
            const Value& enter = config["enterTween"];
            const double grow = std::max(1.0, enter.number("enterTimeTween_1")),
                         settle = std::max(1.0, enter.number("enterTimeTween_2")),
                         peak = enter.number("scaleTween_2", 1);
            // Grows from 0 to the peak, then settles at 1. With grow 200, settle 100 and peak 1.2,
            // the size is 0.6 at 100, 1.2 at 200 and 1.2 - 0.5 * 0.2 = 1.1 at 250.
            if (passed < grow) {
                place(web->view_.get(), transform, passed / grow * peak, 0);
            } else if (passed < grow + settle) {
                place(web->view_.get(), transform, peak - (passed - grow) / settle * (peak - 1), 0);
            } else {
                follow(bubble, GraphicsLinks::WEB, true);
                web->phase_ = WebModifierComponent::Phase::idle;
                web->time_ = now() + pause();
            }
            break;
        }
        case WebModifierComponent::Phase::idle:
            idle(web);
            break;
        case WebModifierComponent::Phase::out: {
            const double part = passed / std::max(1.0, config["outTween"].number("time"));
            if (part > 1) {
                bubble->remove<WebModifierComponent>();
                // The component has just been removed, so neither it nor the ball as a candidate
                // may be used further down.
                return;
            }
            // Shrinks while it turns: with 2 turns, a quarter of the time gives size 0.75 and an
            // angle of pi.
            place(web->view_.get(), transform, 1 - part,
                  part * config["outTween"].number("turns") * 2 * std::numbers::pi);
            break;
        }
    }
    // Webs with a negative y do not spread. While no web qualifies, spreading_ stays set and the
    // next frame tries again.
    if (spreading_ && transform->y() >= 0) candidates_.emplace_back(bubble);
}

void WebModifierProcess::idle(WebModifierComponent* web) const {
    if (now() < web->time_) return;
    const Value& config = game()->config()["web"]["idleTween"];
    if (web->view_) web->view_->setCurrentFrame((web->view_->currentFrame() + 1) % web->view_->totalFrames());
    web->time_ = now() + config.integer("framesTimeout");
    // With a framesCount of 12, the first eleven steps are each followed by framesTimeout, the
    // twelfth by the long pause.
    if (++web->frames_ < config.integer("framesCount")) return;
    web->frames_ = 0;
    web->time_ = now() + pause();
}

void WebModifierProcess::onMatch(Entity* match) {
    for (const Entity* ball : match->get<tarvex::SimilarDestrComponent>()->getBalls()) {
        for (const Weak<Entity>& webbed : beside<WebModifierComponent>(ball->get<GridItemComponent>())) {
            auto* web = webbed->get<WebModifierComponent>();
            web->phase_ = WebModifierComponent::Phase::out;
            web->time_ = now();
            follow(webbed.get(), GraphicsLinks::WEB, false);
            // Tearing even one web calls off the spread; a match with no web beside it leaves the
            // clock running.
            joinTime_ = -1;
            spreading_ = false;
        }
    }
}

void WebModifierProcess::updateAfter() {
    std::vector<Weak<Entity>> webs = std::exchange(candidates_, {});
    if (webs.empty()) return;
    // The spread is spent even if no web finds a fitting neighbour below.
    joinTime_ = -1;
    spreading_ = false;
    while (!webs.empty()) {
        const Weak<Entity> web = takeRandom(webs);
        std::vector<Weak<Entity>> plain =
            web ? beside<SimpleBubbleComponent>(web->get<GridItemComponent>()) : std::vector<Weak<Entity>>();
        while (!plain.empty()) {
            const Weak<Entity> ball = takeRandom(plain);
            auto* vars = ball->get<tarvex::BubbleVarsComponent>();
            // Freezing clears the modifiers, so a frozen ball would pass the first test and needs
            // one of its own.
            if (!vars->modifiers.empty() || SnowballProcess::isFrozen(ball.get())) continue;
            vars->addModifier(BubbleModifier::WEB);
            // One ball for each spread, however many webs there are.
            return offer(ball.get());
        }
    }
}

void WebModifierProcess::onHandlingOver(Entity* bubble, WebModifierComponent*) {
    if (auto* item = bubble->get<GridItemComponent>()) {
        if (!game()->isResetProcessing()) playAlone(Sounds::SOUND_BOOSTER_WEB_DELETE);
        item->unblockMatch(WEB_MATCH_BLOCKER);
        // Otherwise checkBubble() would find the modifier and take the ball for a webbed one
        // again.
        bubble->get<tarvex::BubbleVarsComponent>()->removeModifier(BubbleModifier::WEB);
    }
    painter()->undress(bubble, GraphicsLinks::WEB);
}

}  // namespace game
