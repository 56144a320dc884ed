/*
 * Spreads poison from a ball in the grid to the shot that lands beside it, and bursts groups of
 * poison. onJoin() notes the shot and the time on the poison ball, and updateComponent() infects
 * the shot once that time has run out, unless onMatch() or the loss of the shot has called it off.
 * The infected shot then goes to matchPoisons(), which marks a large enough group as bursting. A
 * marked ball is led by swell() to vanish(), an unmarked one is kept moving by live().
 */
#include "game/mechanics/balls/poison.h"

#include <algorithm>
#include <numbers>
#include <set>

#include "game/mechanics/balls/boa.h"
#include "game/mechanics/balls/snowball.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Point;
using platform::Random;
using platform::Ref;
using platform::Value;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridItemComponent;
using tarvex::TransformComponent;

namespace {

constexpr int poisonIndex = 20;
constexpr int infectionFrames = 60;
constexpr int blinkPause = 2000;

}  // namespace

void PoisonBallProcess::start() {
    game()->addListener(EngineEvents::BUBBLE_JOIN_TO_GRID, {this, &PoisonBallProcess::onJoin});
    game()->addListener(EngineEvents::HIT_TARGET, {this, &PoisonBallProcess::onMatch});
}

bool PoisonBallProcess::checkBubble(Entity* bubble) {
    return checkType(bubble, BubbleType::POISON, {GraphicsLinks::POISON});
}

PoisonBallComponent* PoisonBallProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<PoisonBallComponent>()) {
        // A poison ball that comes through here again keeps its component, but an infection that
        // was due is called off.
        known->joinTime_ = -1;
        return known;
    }
    auto* poison = bubble->add<PoisonBallComponent>();
    wear(bubble, GraphicsLinks::POISON,
         whenWorn<PoisonBallComponent>([](Entity* dressed, auto* its, Composition2D* look) {
             its->view_ = look;
             // infect() puts a DressList on the shot before it offers it, so the list tells a
             // newly infected ball from one that was poison from the start. Its countdown is then
             // fitted to the infection clip.
             auto* infected = dressed->get<DressList>();
             if (!infected) return;
             showLabel(look, "infection");
             auto* ooze = look->getExemplarByName<Composition2D>("infection");
             infected->timeout = framesOf(ooze, infectionFrames);
             playOnce(ooze);
         }),
         poisonIndex);
    handle(poison, bubble);
    return poison;
}

// ---- Infection ----

void PoisonBallProcess::onJoin(Entity* shot) {
    if (shot->has<SnowballComponent>()) return;
    const auto poisons = beside<PoisonBallComponent>(shot->get<GridItemComponent>());
    // The first poison ball found decides alone: if it has a BoaComponent, nothing is infected,
    // whatever the others are.
    if (poisons.empty() || poisons.front()->has<BoaComponent>()) return;
    shot->retrieve<PoisonLinkComponent>()->entityLink = poisons.front();
    auto* poison = poisons.front()->get<PoisonBallComponent>();
    // A poison ball waits for one shot at a time. A second shot beside it takes over attacker_ and
    // starts the time afresh.
    poison->attacker_ = shot;
    poison->joinTime_ = now();
}

void PoisonBallProcess::onMatch(Entity* match) const {
    for (const Entity* ball :
         match->get<tarvex::SimilarDestrComponent>()->getBallsWithComponent<PoisonLinkComponent>()) {
        const auto& link = ball->get<PoisonLinkComponent>()->entityLink;
        auto* poison = link ? link->get<PoisonBallComponent>() : nullptr;
        // If shot A and then shot B landed beside the same poison, a match that takes A must not
        // call off the infection of B.
        if (!poison || poison->attacker_ != ball) continue;
        poison->attacker_ = nullptr;
        poison->joinTime_ = -1;
    }
}

void PoisonBallProcess::updateComponent(Entity* bubble, PoisonBallComponent* poison) {
    if (poison->burst_) return swell(bubble, poison);
    const Value& config = game()->config()["poison"];
    // attacker_ is weak, so a shot that is gone by now ends the wait here, before victim is used
    // below.
    if (poison->joinTime_ != -1 && !poison->attacker_) poison->joinTime_ = -1;
    if (poison->joinTime_ != -1 && now() > poison->joinTime_ + config.integer("spawnTimeout")) {
        poison->joinTime_ = -1;
        // The strong reference keeps the shot in memory through infect(), so that living() can
        // still be asked afterwards.
        const Ref<Entity> victim = poison->attacker_.lock();
        infect(victim.get());
        if (victim->living()) matchPoisons(victim.get(), std::max(1, config.integer("spawnMinCount")));
        return;
    }
    live(bubble, poison);
}

void PoisonBallProcess::infect(Entity* shot) {
    playAlone(Sounds::SOUND_BOOSTER_POISON_INFECTION);
    auto* infected = shot->retrieve<DressList>();
    infected->timeout = infectionFrames;
    if (const auto* views = shot->get<tarvex::ViewComponent>()) {
        for (const auto& view : views->views()) {
            if (!view.key.view()) infected->views.push_back({view.key.link(), view.inside});
        }
    }
    // A copy, because offer() below may change what the ball wears or carries while the old looks
    // are still needed.
    const std::vector<DressList::Worn> worn = infected->views;
    auto* vars = shot->get<tarvex::BubbleVarsComponent>();
    vars->color = -1;
    vars->type = BubbleType::POISON;
    // The ball is offered as poison first and gets its old looks back afterwards, so that they
    // show until live() takes them off.
    offer(shot);
    for (const DressList::Worn& view : worn) {
        if (shot->living()) wear(shot, view.link, {}, view.inside);
    }
}

// It blinks, its spores boil one after the other, and what it was before fades from it.
void PoisonBallProcess::live(Entity* bubble, PoisonBallComponent* poison) const {
    if (auto* infected = bubble->get<DressList>(); infected && --infected->timeout <= 0) {
        // Holds the list past its removal from the ball, since its views are still read below.
        const Ref<DressList> former(infected);
        bubble->remove<DressList>();
        bubble->remove<PoisonLinkComponent>();
        for (const DressList::Worn& view : former->views) painter()->undress(bubble, view.link);
        showLabel(poison->view_.get(), "idle");
    }
    auto* look = poison->view_ ? poison->view_->getExemplarByName<Composition2D>("idle") : nullptr;
    if (!look) return;
    // One spore starts per update. With spore_0 to spore_2 in the look, the fourth update finds no
    // spore_3 and sets -1, which ends the search for good.
    if (poison->spores_ >= 0) {
        auto* spore = look->getExemplarByName<Composition2D>("spore_" + std::to_string(poison->spores_));
        if (spore) spore->play();
        poison->spores_ = spore ? poison->spores_ + 1 : -1;
    }
    // nextBlink_ starts at 0, so the first pass sets a time without blinking. With a pause of 2000
    // the next blink is due 2000 to 3999 later.
    if (now() < poison->nextBlink_) return;
    if (poison->nextBlink_ > 0) playOnce(look->getExemplarByName<Composition2D>("eye_close"), 10);
    const int pause = std::max(1, game()->config()["poison"].integer("openEyes", blinkPause));
    poison->nextBlink_ = now() + pause + Random::below(pause);
}

// ---- Bursting ----

void PoisonBallProcess::matchPoisons(Entity* entity, int minCount) {
    std::vector<GridItemComponent*> group, open{entity->get<GridItemComponent>()};
    std::set<const GridItemComponent*> seen;
    // Walks from link to link over touching poison balls. The set of seen items keeps the walk
    // from going round in circles.
    while (!open.empty()) {
        GridItemComponent* item = open.back();
        open.pop_back();
        if (!item || item->type() != BubbleType::POISON || !seen.insert(item).second) continue;
        group.push_back(item);
        open.insert(open.end(), item->links().rbegin(), item->links().rend());
    }
    // An infected shot with one poison neighbour makes a group of 2. If minCount is 3, both stay
    // as they are.
    if (static_cast<int>(group.size()) < minCount) return;
    for (GridItemComponent* item : group) {
        auto* poison = item->owner()->get<PoisonBallComponent>();
        // A ball that is bursting already counts towards the group, but its burstTime_ must not
        // start again.
        if (!poison || poison->burst_) continue;
        poison->burst_ = true;
        poison->burstTime_ = now();
        item->springScalable = false;
    }
}

bool PoisonBallProcess::someInBurst() {
    return anyOf([](const PoisonBallComponent* poison) { return poison->burst_; });
}

// A ball is at work while it bursts, and while it waits to poison the shot beside it.
bool PoisonBallProcess::atWork() {
    return anyOf([](const PoisonBallComponent* poison) {
        return poison->burst_ || (poison->joinTime_ != -1 && poison->attacker_);
    });
}

// Squeezed, swollen, swollen more, and then it shrinks to nothing.
void PoisonBallProcess::swell(Entity* bubble, PoisonBallComponent* poison) {
    const Value& config = game()->config()["poison"];
    const auto scale = [&config](int i) {
        const std::string number = std::to_string(i);
        return Point{config.number("scaleX_" + number, 1), config.number("scaleY_" + number, 1)};
    };
    const auto time = [&config](int i) {
        // At least 1, because the phases divide by this time.
        return std::max(1.0, config.number("time_scale_" + std::to_string(i)));
    };
    auto* transform = bubble->get<TransformComponent>();
    double passed = now() - poison->burstTime_;
    Point from{1, 1};
    // Each finished phase takes its time off `passed`. With 100 for each phase and 150 passed,
    // phase 1 leaves 50, so the size is halfway between scales 1 and 2.
    for (int phase = 1; phase <= 3; ++phase) {
        const Point to = scale(phase);
        if (passed < time(phase)) {
            const Point size = from + (to - from) * (passed / time(phase));
            return transform->setScale(size.x, size.y);
        }
        passed -= time(phase);
        from = to;
    }
    const double shrunk = passed / time(4);
    if (passed < time(1) && from.x > shrunk)
        return transform->setScale(from.x - shrunk, std::max(0.0, from.y - shrunk));
    vanish(bubble);
}

void PoisonBallProcess::vanish(Entity* bubble) {
    playAlone(Sounds::SOUND_BOOSTER_POISON_DELETE);
    for (int cloud = 0; cloud < game()->config()["poison"].integer("count_clouds"); ++cloud) {
        // The clouds need the ball, so they come before destroy(). Each is turned 36 degrees
        // further than the last; ten make a full circle.
        burst(bubble, GraphicsLinks::POISON_SMOKE, 24)
            ->get<TransformComponent>()
            ->setAngle(cloud * std::numbers::pi / 5);
    }
    bubble->destroy();
    // Sent once for each ball that vanishes, not once for the group.
    game()->dispatch(MechanicsEvents::POISON_BURST_COMPLETE);
}

}  // namespace game
