/*
 * Runs the short-lived effects of a level: clips, flying views, particles, the shake after a
 * landing and the trail of a shot booster. Apart from the shake, each effect is an entity of its
 * own: it is spawned, given a component with its settings and dressed by the painter, and
 * updateComponent() destroys it once it has run out. The view is handed over through a callback,
 * so the updates have to cope with a view that is not there yet. Flights and particles measure
 * time by playTime(), clips by their frames. The shake spawns nothing; it travels as a component
 * from ball to ball through the links of the grid.
 */
#include "game/mechanics/effects.h"

#include <algorithm>

#include "game/mechanics/balls/base_bubble_process.h"
#include "game/mechanics/balls/key_bubble.h"
#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "platform/tween/ease.h"

namespace game {

using platform::Point;
using platform::Random;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridItemComponent;

namespace {

constexpr double flightTime = 2000;
constexpr double fading = 1.5;     // of a wave, from ring to ring
constexpr double stillness = 0.2;  // the least push that goes on
constexpr int longestWait = 120;   // for a picture that may never come

}  // namespace

// ---- Clips ----

void OneTimeAnimationProcess::start() {
    GraphicsLayer::ensure(*game()->painter(), GraphicsLayer::ONE_TIME_ANIMATIONS);
}

Entity* OneTimeAnimationProcess::add(const tarvex::ViewKey& graphicsKey, double x, double y, int fps,
                                     const platform::Callback<>& complete, std::uint32_t tint) {
    Entity* entity = game()->spawn();
    game()->transformer()->mutate(entity)->setPoint({x, y});
    auto* animation = entity->add<OneTimeAnimationComponent>();
    animation->fps = fps;
    animation->complete = complete;
    animation->tint = tint;
    handle(animation, entity);
    game()->painter()->dress(entity, graphicsKey, {this, &OneTimeAnimationProcess::onReady});
    return entity;
}

void OneTimeAnimationProcess::onReady(Entity* entity, platform::DisplayObject* view) {
    auto* animation = entity->get<OneTimeAnimationComponent>();
    // The view may turn up when the room is already being reset or the component is gone; then
    // there is nothing left to play it for.
    if (game()->isResetProcessing() || !animation) return;
    animation->view = view;
    if (auto* clip = dynamic_cast<tarvex::IClip*>(view)) {
        clip->setFps(animation->fps);
        clip->setLoop(false);
        clip->play();
    }
    if (auto* image = dynamic_cast<tarvex::Image2D*>(view); image && animation->tint != NO_TINT) {
        image->innerImage().setColor(animation->tint);
    }
    game()->painter()->addChild(entity, nullptr, GraphicsLayer::ONE_TIME_ANIMATIONS.name);
    game()->painter()->immediatelyUpdate(entity);
}

void OneTimeAnimationProcess::updateComponent(Entity* entity, OneTimeAnimationComponent* animation) {
    const auto* clip = dynamic_cast<const tarvex::IClip*>(animation->view.get());
    // A clip is over at its last frame. Without a view, or with one that is no clip, updates are
    // counted instead: the first 119 return here and the 120th ends the entity, so `complete` is
    // called in that case too.
    if (clip ? clip->currentFrame() < clip->totalFrames() - 1 : ++animation->waiting < longestWait) return;
    // The callback may destroy the entity itself, and the component with it. Hence the weak
    // reference, tested afterwards, and the copy of the callback, which must outlive its own call.
    const platform::Weak<Entity> played(entity);
    const platform::Callback<> complete = animation->complete;
    complete();
    if (played) played->destroy();
}

// ---- Flights ----

void RelocationProcess::useEffect(const tarvex::ViewKey& graphics, Point from, Point to, double rotate,
                                  const platform::Callback<>& relocationFinish) {
    Entity* entity = game()->spawn();
    game()->transformer()->mutate(entity)->setPoint(from);
    // The control point lies up to a quarter of the distance from the middle on each axis, so
    // repeated flights take different curves. From (0, 0) to (400, 0) the sway is 100, and the
    // point falls within x 100 to 300 and y -100 to 100.
    const double sway = distance(from, to) / 4;
    auto* flight = entity->add<RelocationComponent>();
    flight->from = from;
    flight->control = (from + to) / 2 + Point{Random::between(-sway, sway), Random::between(-sway, sway)};
    flight->to = to;
    flight->rotate = rotate;
    flight->startTime = playTime(game());
    flight->onComplete = relocationFinish;
    handle(flight, entity);
    game()->painter()->dress(entity, graphics);
    game()->painter()->addChild(entity, nullptr, GraphicsLayer::ONE_TIME_ANIMATIONS.name);
}

void RelocationProcess::updateComponent(Entity* entity, RelocationComponent* flight) {
    // The share of the flight that has passed, held at 1: after 500 ms it is 0.25. The easing
    // bends only the movement; the end of the flight is judged by this share.
    const double part = std::min(1.0, (playTime(game()) - flight->startTime) / flightTime);
    const double t = platform::ease::standard(part), u = 1 - t;
    auto* transform = entity->get<tarvex::TransformComponent>();
    // A quadratic Bézier curve. At t = 0.5 the start and the target weigh a quarter each and the
    // control point a half.
    transform->setPoint(flight->from * (u * u) + flight->control * (2 * u * t) + flight->to * (t * t));
    transform->setAngle(flight->rotate * t);
    if (part < 1) return;
    // As with the clips, the listener may destroy the entity, so the callback is copied and the
    // entity is checked again before it is destroyed.
    const platform::Weak<Entity> flown(entity);
    const platform::Callback<> arrived = flight->onComplete;
    arrived();
    if (flown) flown->destroy();
}

// ---- Particles ----

Entity* ParticlesProcess::startParticle(std::string_view particle, double x, double y, int time) {
    Entity* entity = game()->spawn();
    game()->transformer()->mutate(entity)->setPoint({x, y});
    auto* component = entity->add<ParticleComponent>();
    component->time = time;
    component->startTime = playTime(game());
    handle(component, entity);
    game()->painter()->dress(entity, particle, {this, [](Entity* shown, platform::DisplayObject* view) {
                                                    auto* effect = dynamic_cast<tarvex::Particle2D*>(view);
                                                    auto* its = shown->get<ParticleComponent>();
                                                    if (!effect || !its) return;
                                                    its->view = effect;
                                                    effect->start();
                                                }});
    GraphicsLayer::ensure(*game()->painter(), GraphicsLayer::SCORES);
    game()->painter()->addChild(entity, nullptr, GraphicsLayer::SCORES.name);
    return entity;
}

void ParticlesProcess::updateComponent(Entity* entity, ParticleComponent* particle) {
    // With a limit, the effect goes on through the update at exactly startTime + time and begins
    // to end on the next one after it.
    if (particle->time == -1 || particle->startTime + particle->time >= playTime(game())) return;
    if (particle->view && particle->view->isEmitting()) particle->view->stop();
    // Stopping the emitter leaves the particles already in the air, so the entity waits for the
    // last of them. If no view has come by the end of the time, there is nothing to wait for.
    if (!particle->view || particle->view->numParticles() == 0) entity->destroy();
}

// ---- The wave ----

void WaveProcess::start() {
    game()->addListener(EngineEvents::GRID_ITEM_CONNECTED, {this, &WaveProcess::onLanded});
    game()->addListener(EngineEvents::GRID_ITEM_DISCONNECTED,
                        {this, [](Entity* ball) { ball->remove<WaveComponent>(); }});
}

void WaveProcess::onLanded(Entity* ball) {
    // Only shots that join a finished grid make a wave; balls placed while the level is built do
    // not.
    if (!game()->gridProcess()->buildingComplete() || !ball->has<tarvex::BulletComponent>()) return;
    auto* item = ball->get<GridItemComponent>();
    const auto* body = ball->get<tarvex::PhysicsComponent>();
    const tarvex::GridComponent* grid = item->grid();
    const Point cell =
        game()->gridProcess()->getPosition(grid, item->line(), item->order()) + Point{0, grid->viewOffsetY()};
    // `away` leads from the centre of the cell to the point where the body stopped. The view
    // offset was added to the cell to bring both into the same coordinates.
    const Point speed = body->velocity() / 50, away = body->position() - cell;
    item->impulse(speed.x, speed.y);
    item->pulling(away.x, away.y);  // it slides into its cell from where it hit
    // The timeout of -1 lets the wave pass the countdown at once, so the first ring is pushed
    // within this call. Later rings get 2: the first update lowers it to 1 and waits, the second
    // reaches 0 and goes on.
    updateComponent(ball, push(ball, speed / fading, -1));
}

WaveComponent* WaveProcess::push(Entity* ball, Point impulse, int timeout) {
    auto* wave = ball->retrieve<WaveComponent>();
    wave->impulse = impulse;
    wave->timeout = timeout;
    handle(wave, ball);
    return wave;
}

void WaveProcess::updateComponent(Entity* ball, WaveComponent* wave) {
    const GridItemComponent* item = ball->get<GridItemComponent>();
    if (--wave->timeout > 0 || !item || item->line() < 0) return;
    // Copied because the component leaves the ball on the next line, before the neighbours are
    // pushed.
    const Point impulse = wave->impulse;
    ball->remove<WaveComponent>();
    // The wave stops when both axes are weak. A wave of impulse 1 on one axis pushes the first
    // ring with 1 and leaves it 0.67 to hand on, then 0.44, 0.30 and 0.198, so the fourth ring
    // passes nothing further. Nothing here leaves out the ball that sent the push, so this loss is
    // what brings the wave to an end.
    if (std::abs(impulse.x) < stillness && std::abs(impulse.y) < stillness) return;
    for (GridItemComponent* neighbor : item->links()) {
        Entity* next = neighbor ? neighbor->owner() : nullptr;
        // A key ball is not shaken and does not hand the push on.
        if (!next || next->has<KeyBubbleComponent>()) continue;
        neighbor->impulse(impulse.x, impulse.y);
        push(next, impulse / fading, 2);
    }
}

// ---- The trace of boosters ----

void BoosterTraceProcess::start() {
    game()->addListener(MechanicsEvents::REPLACED_FROM_SLINGSHOT, {this, &BoosterTraceProcess::onShot});
}

void BoosterTraceProcess::onShot(Entity* ball) {
    const int type = ball->get<tarvex::BubbleVarsComponent>()->type;
    if (type != BubbleType::TURTLE && type != BubbleType::FROG && type != BubbleType::SNOWBALL) return;
    Entity* trace = game()->spawn();
    // The trace gets a transform but no point of its own: the updates move the emitter inside the
    // view, not the entity.
    game()->transformer()->mutate(trace);
    trace->add<BoosterTraceComponent>()->owner = ball;
    game()->painter()->dress(trace, GraphicsLinks::BOOSTER_TRACE,
                             {this, [this](Entity* shown, platform::DisplayObject* view) {
                                  auto* its = shown->get<BoosterTraceComponent>();
                                  its->particle = dynamic_cast<tarvex::Particle2D*>(view);
                                  if (!its->particle) return;
                                  shown->get<tarvex::ViewComponent>()->automatic =
                                      false;  // the emitter moves, not its particles
                                  its->particle->setVisible(true);
                                  its->particle->start();
                                  // The updates begin only now, with the particle in place.
                                  // Registered earlier, the trace would be destroyed by the first
                                  // check of updateComponent() before its view had come.
                                  handle(its, shown);
                              }});
    game()->painter()->addChild(trace);
}

void BoosterTraceProcess::updateComponent(Entity* trace, BoosterTraceComponent* its) {
    if (!its->particle) return trace->destroy();
    // While the ball exists the emitter follows it. Once it is gone, the emission stops and the
    // trace stays until its last particle has faded.
    if (its->owner) {
        const platform::Point place = its->owner->get<tarvex::TransformComponent>()->getPoint();
        its->particle->setEmitterX(place.x);
        its->particle->setEmitterY(place.y);
        return;
    }
    if (its->particle->isEmitting()) its->particle->stop();
    if (its->particle->numParticles() == 0) trace->destroy();
}

}  // namespace game
