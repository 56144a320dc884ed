#include "game/mechanics/effects.h"

#include <algorithm>

#include "game/mechanics/painter.h"
#include "platform/tween/ease.h"

namespace game {

using platform::Point;
using platform::Random;
using tarvex::Entity;

namespace {

constexpr double flightTime = 2000;
constexpr int longestWait = 120;  // for a picture that may never come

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
    if (clip ? clip->currentFrame() < clip->totalFrames() - 1 : ++animation->waiting < longestWait) return;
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
    const double part = std::min(1.0, (playTime(game()) - flight->startTime) / flightTime);
    const double t = platform::ease::standard(part), u = 1 - t;
    auto* transform = entity->get<tarvex::TransformComponent>();
    transform->setPoint(flight->from * (u * u) + flight->control * (2 * u * t) + flight->to * (t * t));
    transform->setAngle(flight->rotate * t);
    if (part < 1) return;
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
    if (particle->time == -1 || particle->startTime + particle->time >= playTime(game())) return;
    if (particle->view && particle->view->isEmitting()) particle->view->stop();
    if (!particle->view || particle->view->numParticles() == 0) entity->destroy();
}

}  // namespace game
