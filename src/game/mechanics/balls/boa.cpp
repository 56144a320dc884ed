/*
 * Keeps balls locked in chains of linked pieces and frees them when a chain has lost its heads.
 * Once the level is built, linkAll() joins neighbouring pieces into a graph through links_, and
 * partOf() later walks it to find what still hangs together. Matches, removed pieces and shots
 * into empty coils change that graph: onMatch() turns a matched head into body, onHandlingOver()
 * cuts a piece out, swallow() puts a shot in a coil's place. The first two then ask hasHead() of
 * what remains and call die() on a part without one.
 */
#include "game/mechanics/balls/boa.h"

#include <algorithm>

#include "game/mechanics/balls/frog_buster.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Random;
using platform::Ref;
using platform::Weak;
using tarvex::BubbleVarsComponent;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridItemComponent;

namespace {

constexpr int snakeIndex = 30;
constexpr std::string_view puff = "particles/bubbles/boa/particle.pex";
constexpr int puffTime = 200;

}  // namespace

void BoaProcess::start() {
    game()->addListener(EngineEvents::BUILDING_COMPLETE, {this, &BoaProcess::linkAll});
    game()->addListener(EngineEvents::HIT_TARGET, {this, &BoaProcess::onMatch});
    // A piece can get its component before it has a place in the grid, as a swallowed shot does;
    // onEntityConnected() finds no grid item to block then, so the blocking is made up for here.
    game()->addListener(EngineEvents::GRID_ITEM_CONNECTED,
                        {this, [](Entity* bubble) {
                             const auto* piece = bubble->get<BoaComponent>();
                             if (piece && !piece->head_)
                                 bubble->get<GridItemComponent>()->blockMatch(BOA_MATCH_BLOCKER);
                         }});
    game()->addListener(EngineEvents::GRID_ITEM_DISCONNECTED,
                        {this, [](Entity* bubble) {
                             // An empty coil falls like a ball.
                             auto* physics = bubble->get<tarvex::PhysicsComponent>();
                             if (physics && bubble->has<BoaComponent>()) physics->sensorState(false);
                         }});
    auto* world = game()->physicWorld();
    world->space()->addBeginListener(emptyType_.get(), world->bulletCbType.get(),
                                     {this, &BoaProcess::onContact});
}

bool BoaProcess::checkBubble(Entity* bubble) {
    if (hasModifier(bubble, BubbleModifier::BOA_HEAD) || hasModifier(bubble, BubbleModifier::BOA_BODY))
        return true;
    bubble->remove<BoaComponent>();
    return false;
}

BoaComponent* BoaProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<BoaComponent>()) return known;
    auto* piece = bubble->add<BoaComponent>();
    piece->head_ = hasModifier(bubble, BubbleModifier::BOA_HEAD);
    auto* item = bubble->get<GridItemComponent>();
    if (item && !piece->head_) item->blockMatch(BOA_MATCH_BLOCKER);
    if (typeOf(bubble) == BubbleType::EMPTY_BOA) {
        auto* physics = bubble->get<tarvex::PhysicsComponent>();
        physics->sensorState(true);
        physics->body()->addCallbackType(emptyType_);
    }
    dress(bubble, piece);
    handle(piece, bubble);
    return piece;
}

void BoaProcess::dress(Entity* bubble, BoaComponent* piece) {
    if (!piece->head_) return wear(bubble, GraphicsLinks::BOA_BODY, {}, snakeIndex);
    wear(bubble, GraphicsLinks::BOA_HEAD,
         whenWorn<BoaComponent>([this](Entity* dressed, auto* its, Composition2D* look) {
             its->headView_ = look;
             look->setInnerFPS(std::max(1, game()->config()["boa"].integer("fps", 30)));
             look->setLoop(false);
             look->syncInnerClips();
             look->stop();
             // A mouth that holds a ball has no jaw to show.
             look->child("jaw").setVisible(!dressed->has<SimpleBubbleComponent>());
         }),
         snakeIndex);
}

void BoaProcess::undress(Entity* bubble) const {
    painter()->undress(bubble, GraphicsLinks::BOA_HEAD);
    painter()->undress(bubble, GraphicsLinks::BOA_BODY);
}

// ---- What hangs together ----

void BoaProcess::linkAll() {
    // The first pass reaches what hangs on a head; a piece that is still not calculated_ after it
    // belongs to a headless group. link() must come before partOf(), which sees nothing but
    // links_, and it marks the whole group, so one call of die() serves it.
    forEach([](Entity* bubble, const BoaComponent* piece) {
        if (piece->head_) link(bubble);
    });
    // A snake without a head would keep its balls for ever.
    forEach([this](Entity* bubble, const BoaComponent* piece) {
        if (piece->calculated_) return;
        link(bubble);
        die(partOf(bubble));
    });
}

// Walks from one piece to its neighbours with a stack and enters the link at both ends. A piece
// met before is not expanded again, yet it still gains the link back: a swallowed shot beside two
// old pieces gives them their links to it without another walk through the snake.
void BoaProcess::link(Entity* from) {
    const auto add = [](BoaComponent* piece, Entity* other) {
        if (std::find(piece->links_.begin(), piece->links_.end(), other) == piece->links_.end())
            piece->links_.emplace_back(other);
    };
    std::vector<Entity*> open{from};
    while (!open.empty()) {
        Entity* bubble = open.back();
        open.pop_back();
        auto* piece = bubble->get<BoaComponent>();
        if (std::exchange(piece->calculated_, true)) continue;
        for (const Weak<Entity>& other : beside<BoaComponent>(bubble->get<GridItemComponent>())) {
            add(piece, other.get());
            add(other->get<BoaComponent>(), bubble);
            open.push_back(other.get());
        }
    }
}

BoaProcess::Pieces BoaProcess::partOf(Entity* piece) {
    Pieces part{piece};
    // The list grows while it is walked, so it is read by index: push_back may move its storage.
    // Links to pieces that are gone or have lost their component are passed over, which lets stale
    // links stay in links_ for a time.
    for (std::size_t i = 0; i < part.size(); ++i) {
        for (const Weak<Entity>& link : part[i]->get<BoaComponent>()->links_) {
            if (link && link->living() && link->has<BoaComponent>() &&
                std::find(part.begin(), part.end(), link.get()) == part.end()) {
                part.push_back(link);
            }
        }
    }
    return part;
}

bool BoaProcess::hasHead(const Pieces& part) {
    return std::ranges::any_of(part,
                               [](const auto& piece) { return piece->template get<BoaComponent>()->head_; });
}

void BoaProcess::die(const Pieces& part) {
    playAlone(Sounds::SOUND_BOOSTER_BOA_EXPLOSION);
    // Emptied for the whole part before the first piece goes, since onHandlingOver() follows
    // links_ and would otherwise look for headless remains, and call die() again, in the midst of
    // this loop.
    for (const Weak<Entity>& piece : part) piece->get<BoaComponent>()->links_.clear();
    for (const Weak<Entity>& piece : part) {
        if (!piece || !piece->has<BoaComponent>()) continue;
        if (typeOf(piece.get()) == BubbleType::EMPTY_BOA) {
            piece->destroy();
            continue;
        }
        piece->remove<BoaComponent>();
        auto* vars = piece->get<BubbleVarsComponent>();
        // Both modifiers must be off before the ball is offered again, or checkBubble() would take
        // it for a piece once more.
        vars->removeModifier(BubbleModifier::BOA_HEAD);
        vars->removeModifier(BubbleModifier::BOA_BODY);
        offer(piece.get());
    }
}

void BoaProcess::onHandlingOver(Entity* bubble, BoaComponent* piece) {
    if (game()->isResetProcessing()) return;
    if (auto* item = bubble->get<GridItemComponent>()) item->unblockMatch(BOA_MATCH_BLOCKER);
    undress(bubble);
    if (auto* physics = bubble->get<tarvex::PhysicsComponent>(); physics && physics->body()) {
        physics->sensorState(false);
        physics->body()->removeCallbackType(emptyType_.get());
    }
    if (piece->destructionParticleEnable_) {
        const platform::Point place = bubble->get<tarvex::TransformComponent>()->getPoint();
        game()->getProcess<ParticlesProcess>()->startParticle(puff, place.x, place.y, puffTime);
    }
    // The piece is cut out of its neighbours' links before the remains are judged, or partOf()
    // could still count it in, and a head that is leaving would seem to hold the snake. With head,
    // A, B, C in a row and B lost, the head keeps A, while C finds no head and dies.
    const Pieces links = std::exchange(piece->links_, {});
    for (const Weak<Entity>& link : links) {
        if (auto* other = link && link->living() ? link->get<BoaComponent>() : nullptr) {
            std::erase_if(other->links_, [bubble](const auto& its) { return !its || its == bubble; });
        }
    }
    for (const Weak<Entity>& link : links) {
        // Two neighbours may hang together, and the first one's die() has then already taken the
        // second.
        if (!link || !link->living() || !link->has<BoaComponent>()) continue;
        if (const Pieces part = partOf(link.get()); !hasHead(part)) die(part);
    }
}

// ---- Shots ----

void BoaProcess::onMatch(Entity* match) {
    const Ref<tarvex::SimilarDestrComponent> group(match->get<tarvex::SimilarDestrComponent>());
    const std::vector<Entity*> heads = group->getBallsWithComponent<BoaComponent>();
    // The matched heads are turned into body before a part is judged: if two heads of one snake
    // were matched together, the first would otherwise still find the second and the snake would
    // live.
    for (Entity* head : heads) {
        auto* piece = head->get<BoaComponent>();
        piece->head_ = false;
        piece->headView_ = nullptr;
        auto* vars = head->get<BubbleVarsComponent>();
        vars->removeModifier(BubbleModifier::BOA_HEAD);
        vars->addModifier(BubbleModifier::BOA_BODY);
        undress(head);
        dress(head, piece);
        if (auto* item = head->get<GridItemComponent>()) item->blockMatch(BOA_MATCH_BLOCKER);
    }
    for (Entity* head : heads) {
        if (!head->living() || !head->has<BoaComponent>()) continue;
        const Pieces part = partOf(head);
        if (hasHead(part)) {
            // Another head lives, so the snake keeps this ball although it was matched. In the
            // other branch the request stands and die() frees the rest.
            group->breakDestructionRequestFor(head);
        } else {
            die(part);
        }
    }
}

void BoaProcess::onContact(const tarvex::PhysicsContact& contact) {
    const Ref<Entity> coil(tarvex::PhysicsProcess::entityOf(*contact.first));
    const Ref<Entity> shot(tarvex::PhysicsProcess::entityOf(*contact.second));
    // An earlier contact of this step may have taken either.
    if (!coil || !shot || !coil->living() || !shot->living()) return;
    if (!coil->has<BoaComponent>() || !coil->has<GridItemComponent>() ||
        typeOf(coil.get()) != BubbleType::EMPTY_BOA)
        return;
    if (!shot->has<tarvex::BulletComponent>() || shot->has<GridItemComponent>() ||
        shot->has<FrogBusterComponent>() || typeOf(shot.get()) == BubbleType::TURTLE) {
        return;
    }
    swallow(coil.get(), shot.get());
}

// The shot takes the place of the empty coil.
void BoaProcess::swallow(Entity* coil, Entity* shot) {
    const auto* item = coil->get<GridItemComponent>();
    const Ref<tarvex::GridComponent> grid(item->grid());
    const int line = item->line(), order = item->order();
    const Weak<Entity> ball(shot);
    auto* piece = coil->get<BoaComponent>();
    const bool head = piece->head_;
    // With its links emptied the coil leaves no neighbours for onHandlingOver() to judge;
    // otherwise an empty coil in the middle would cost the snake its tail before the shot could
    // close the gap.
    piece->links_.clear();
    piece->destructionParticleEnable_ = false;
    const platform::Point push =
        shot->get<tarvex::PhysicsComponent>()->velocity() / game()->motion.wheelPushDivisor;
    game()->gridProcess()->removeBubbleFromGrid(grid.get(), coil, false);
    coil->destroy();

    if (head) play(Sounds::SOUND_BOOSTER_BOA_HIT);
    // Must come before offer(), as the modifier is what checkBubble() and onEntityConnected() read
    // to make the shot a piece, head or body.
    shot->get<BubbleVarsComponent>()->addModifier(head ? BubbleModifier::BOA_HEAD : BubbleModifier::BOA_BODY);
    offer(shot);
    if (!ball || grid->existItem(line, order)) return;
    game()->gridProcess()->addBubbleToGrid(shot, grid.get(), line, order);
    if (!ball || !shot->has<BoaComponent>()) return;
    link(shot);
    shot->remove<tarvex::BulletComponent>();
    game()->dispatch(EngineEvents::FIND_SIMILAR_COLORS, shot);
    game()->gridProcess()->concludeShot(grid.get());
    if (auto* wheel = game()->getProcess<tarvex::WheelGridProcess>(); wheel && ball) {
        const platform::Point place = shot->get<tarvex::TransformComponent>()->getPoint();
        wheel->applyImpulse(grid.get(), place.x, place.y, push.x, push.y);
    }
}

void BoaProcess::updateComponent(Entity*, BoaComponent* piece) {
    if (!piece->headView_ || now() < piece->idleTimeTarget_) return;
    constexpr std::string_view moves[]{"idle_1", "idle_2", "clap"};
    // A hidden jaw means a ball in the mouth, and then all three moves may be drawn; an empty
    // mouth leaves out the clap.
    const bool full = !piece->headView_->child("jaw").visible();
    const std::string_view move = moves[Random::below(full ? 3 : 2)];
    if (piece->headView_->hasLabel(move)) piece->headView_->playLabel(move);
    piece->idleTimeTarget_ = now() + static_cast<int>(drawn(game()->config()["boa"]["idleTimeout"]));
}

}  // namespace game
