/*
 * Darkens the room from time to time and turns a few plain balls into special ones under bursts of
 * light. A surprise runs through the states TINT_ENTER, INSTALLATION and TINT_OUT back to CALM:
 * updateBefore() drives the darkness, while updateComponent() drives each light, changes its ball
 * and starts the next light. The slingshot is blocked from surprise() until finish() or end(). A
 * loss of enough lines of the grid begins another surprise, even if the last one is still going
 * on.
 */
#include "game/mechanics/fairy.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "game/mechanics/balls/snowball.h"
#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/slingshot.h"
#include "game/screens.h"
#include "game/sounds/sounds.h"
#include "platform/scene/mesh.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/definitions.h"

namespace game {

using platform::Point;
using platform::Random;
using platform::Ref;
using tarvex::Entity;
using tarvex::GridComponent;
using tarvex::GridItemComponent;
using tarvex::TransformComponent;
using tarvex::ViewComponent;

namespace {

constexpr Point stage{650, 1156};
constexpr platform::Rgb night = 0x151230;
constexpr double flash = 0.2;     // the part of a light in which it grows, and in which it fades
constexpr double fadeTime = 0.4;  // seconds in which an unfinished darkness goes

}  // namespace

void SurpriseProcess::start() {
    const platform::Value& config = game()->config()["surprise"];
    auto* grid = game()->grid()->get<GridComponent>();
    const platform::Value& mode = config["mode"][grid->mode()];
    // The values fill Settings in the order of its fields, so a field added or moved there must be
    // added or moved here as well. The line step and the number of swaps depend on the mode of the
    // grid; the rest is common to both.
    settings_ = {mode.integer("lineStep"),
                 mode.integer("swapsCount"),
                 config.integer("swapStartTimeout"),
                 config.integer("tintEnterTime"),
                 config.integer("tintOutTime"),
                 config.integer("raysCount"),
                 config.integer("raysTime"),
                 config.number("alphaMax"),
                 config["rayScale"].at(0).asNumber(),
                 config["rayScale"].at(1).asNumber()};
    grid_ = game()->grid();
    lineMark_ = grid->linesCount();
    // Builds a callback that stores the loaded blueprint in the given member. Until it has been
    // called that member is empty, and build() leaves out the rays or the core.
    const auto keep = [](Ref<tarvex::ViewDefinition>& blueprint) {
        return [&blueprint](const tarvex::Result& result) {
            blueprint = result.data().object<tarvex::ViewDefinition>();
        };
    };
    tarvex::Render::getView(std::string(GraphicsLinks::SURPRISE_RAY), {this, keep(ray_)});
    tarvex::Render::getView(std::string(GraphicsLinks::PANDA_LIGHT), {this, keep(core_)});

    GraphicsLayer::ensure(*game()->painter(), GraphicsLayer::ONE_TIME_ANIMATIONS);
    Entity* tint = game()->spawn();
    tint_ = tint;
    const auto* screen = dynamic_cast<const tarvex::SceneGraphPainter*>(game()->painter());
    // The negative offset of the painter's root cancels the shift of the room, so the darkness
    // starts at the corner of the screen.
    game()->transformer()->mutate(tint)->setPoint(screen ? Point{-screen->rootX(), -screen->rootY()}
                                                         : Point());
    const auto darkness = platform::make<platform::Quad>(stage.x, stage.y, night);
    // The quad covers the whole stage, so it must let touches through.
    darkness->setTouchable(false);
    game()->painter()->dress(tint, Ref<platform::DisplayObject>(darkness));
    setTint(0);

    game()->addListener(tarvex::EngineEvents::GRID_ITEM_DISCONNECTED,
                        {this, &SurpriseProcess::onDisconnected});
    // Comes last, since it reads the alpha of the tint and therefore needs the entity dressed and
    // its view component present.
    surprise();
}

/// After a win the room belongs to the feast: the lights go out at once, and the darkness fades.
void SurpriseProcess::end() {
    // The lights are gathered first and destroyed afterwards, because destroying them inside
    // forEach would change the set being walked.
    std::vector<platform::Weak<Entity>> lights;
    forEach([&lights](Entity* light, SurpriseSwapComponent*) { lights.emplace_back(light); });
    for (const auto& light : lights) light->destroy();
    if (auto* views = tint_ ? tint_->get<ViewComponent>() : nullptr)
        platform::Tween::to(views, fadeTime, {platform::Goal(views->alpha, 0)});
    blockSling(false);
}

void SurpriseProcess::setTint(double alpha) const {
    if (tint_) tint_->get<ViewComponent>()->alpha = alpha;
}

void SurpriseProcess::blockSling(bool on) const {
    auto* sling = game()->cannon() ? game()->cannon()->get<SlingshotComponent>() : nullptr;
    if (!sling) return;
    on ? sling->deactivate(AimBreaker::SURPRISE) : sling->activate(AimBreaker::SURPRISE);
}

// ---- A surprise ----

void SurpriseProcess::onDisconnected() {
    // Without a grid the count equals the mark, so the difference is 0 and the check below finds
    // no lost lines.
    const int lines = grid_ ? grid_->get<GridComponent>()->linesCount() : lineMark_;
    // More than lineStep lines must have gone: with a step of 3 and a mark of 20, 17 lines are not
    // enough, but 16 are. The mark then moves to the present count, so the next surprise is
    // measured from there.
    if (lineMark_ - lines <= settings_.lineStep) return;
    lineMark_ = lines;
    surprise();
}

void SurpriseProcess::surprise() {
    playSound(Sounds::SOUND_BOOSTER_SPIRIT);
    game()->painter()->addChild(tint_.get(), nullptr, GraphicsLayer::ONE_TIME_ANIMATIONS.name);
    state_ = State::TINT_ENTER;
    // If the darkness of the last surprise has not gone yet, the new one begins with it.
    time_ = tint_->get<ViewComponent>()->alpha / settings_.alphaMax;
    swapsLeft_ = settings_.swapsCount;
    blockSling(true);
}

void SurpriseProcess::updateBefore() {
    if (state_ == State::TINT_ENTER) {
        // The tint times are counted in updates: with a tintEnterTime of 50 each update adds 0.02.
        time_ = std::min(1.0, time_ + 1.0 / settings_.tintEnterTime);
        setTint(time_ * settings_.alphaMax);
        if (time_ < 1) return;
        time_ = 0;
        // If there is no ball to change, the light comes back straight away; otherwise the lights
        // take over and the last of them calls finish().
        if (initSwap()) {
            state_ = State::INSTALLATION;
        } else {
            finish();
        }
    } else if (state_ == State::TINT_OUT) {
        time_ = std::min(1.0, time_ + 1.0 / settings_.tintOutTime);
        setTint((1 - time_) * settings_.alphaMax);
        // The exact comparison works because std::min has clamped the value to 1.
        if (time_ == 1) state_ = State::CALM;
    }
}

void SurpriseProcess::finish() {
    screens::brightenGround();
    state_ = State::TINT_OUT;
    time_ = 0;
    // The player may shoot again as soon as the darkness begins to lift, not when it has gone.
    blockSling(false);
}

// ---- A ball turns ----

/// A plain ball among the lowest lines, or else the lowest one above them.
Entity* SurpriseProcess::findBall() const {
    const auto* grid = grid_ ? grid_->get<GridComponent>() : nullptr;
    if (!grid) return nullptr;
    std::vector<Entity*> plain;
    const int top = grid->linesCount() - game()->gridProcess()->visibleLines();
    for (int line = grid->linesCount() - 1; line >= 0 && (line >= top || plain.empty()); --line) {
        grid->forEachLine(line, [&](const GridItemComponent* item) {
            const bool right =
                item->type() == BubbleType::SIMPLE || item->type() == BubbleType::SIMPLE_RANDOM;
            // A ball that already has a light is left out, so two lights of one surprise do not
            // pick the same one.
            if (right && !isTarget(item->owner())) plain.push_back(item->owner());
        });
    }
    return plain.empty() ? nullptr
                         : plain[static_cast<std::size_t>(Random::below(static_cast<int>(plain.size())))];
}

bool SurpriseProcess::isTarget(const Entity* ball) const {
    bool found = false;
    const_cast<SurpriseProcess*>(this)->forEach(
        [&](Entity*, const SurpriseSwapComponent* swap) { found = found || swap->iTarget == ball; });
    return found;
}

bool SurpriseProcess::initSwap() {
    Entity* ball = findBall();
    if (!ball) return false;
    Entity* light = game()->spawn();
    game()->transformer()->mutate(light)->setPoint(ball->get<TransformComponent>()->getPoint());
    auto* swap = light->add<SurpriseSwapComponent>();
    swap->iTarget = ball;
    swap->iSprite_ = platform::make<tarvex::Sprite2D>();
    game()->painter()->dress(light, Ref<platform::DisplayObject>(swap->iSprite_));
    game()->painter()->addChild(light, nullptr, GraphicsLayer::ONE_TIME_ANIMATIONS.name);
    build(swap);
    handle(swap, light);
    --swapsLeft_;
    return true;
}

void SurpriseProcess::build(SurpriseSwapComponent* swap) const {
    for (int i = 0; ray_ && i < settings_.raysCount; ++i) {
        const Ref<platform::DisplayObject> ray = swap->iSprite_->addChild(ray_->getNew());
        ray->setRotation(Random::between(0, 2 * std::numbers::pi));
        ray->setScale(0);
        swap->iRays_.push_back({ray, Random::between(settings_.leastRay, settings_.greatestRay)});
    }
    if (!core_) return;
    swap->iCore_ = swap->iSprite_->addChild(core_->getNew());
    swap->iCore_->setScale(0.01);
}

void SurpriseProcess::updateComponent(Entity* light, SurpriseSwapComponent* swap) {
    // Keeps the component alive to the end of this call, even if its entity is destroyed on the
    // way.
    const Ref<SurpriseSwapComponent> held(swap);
    Entity* ball = swap->iTarget.get();
    // A ball that is gone, has left the grid or froze before its change cannot be used. The light
    // goes out and the surprise begins anew with its full number of swaps. After the change,
    // freezing no longer matters.
    if (!ball || !ball->has<GridItemComponent>() || (!swap->iSwapped_ && SnowballProcess::isFrozen(ball))) {
        light->destroy();
        return surprise();
    }
    light->get<TransformComponent>()->setPoint(ball->get<TransformComponent>()->getPoint());
    swap->iTime_ = std::min(1.0, swap->iTime_ + 1.0 / settings_.raysTime);

    // The size rises over the first fifth of the time, stays at 1 and falls over the last fifth:
    // it is 0.5 at 0.1, 1 at 0.5 and 0.5 again at 0.9.
    const double size = std::min({1.0, swap->iTime_ / flash, (1 - swap->iTime_) / flash});
    for (const auto& [ray, scale] : swap->iRays_) {
        ray->setScale(scale * size);
        // Longer rays turn more slowly: a scale of 1 gives 0.02 radians per update, a scale of 2
        // only 0.01.
        ray->setRotation(ray->rotation() + (3 - scale) / 100);
    }
    if (swap->iCore_) swap->iCore_->setScale(size);
    // The ball changes when the light has reached its full size. The exchange is evaluated only
    // from then on and lets the change happen once.
    if (swap->iTime_ >= flash && !std::exchange(swap->iSwapped_, true)) swapBubble(ball);

    // iTime_ times raysTime is the number of updates so far. Past swapStartTimeout this light
    // starts the next one, once only, so the lights may overlap.
    if (swapsLeft_ > 0 && swap->iCallNext_ &&
        swap->iTime_ * settings_.raysTime > settings_.swapStartTimeout) {
        swap->iCallNext_ = false;
        initSwap();
    }
    if (swap->iTime_ < 1) return;
    // The light has to go before the components are counted below; otherwise the last one would
    // still count itself and the slingshot would stay blocked.
    light->destroy();
    // In another state the next surprise has begun already.
    if (numComponents() == 0 && state_ == State::INSTALLATION) finish();
}

void SurpriseProcess::swapBubble(Entity* ball) const {
    constexpr std::array types{BubbleType::FISH_HEDGEHOG, BubbleType::MILL, BubbleType::LINE_BLAST};
    // In the wheel mode the draw covers only the first two entries, so LINE_BLAST has to stay last
    // in the array.
    const bool wheel = game()->gridProcess()->mode() == tarvex::LevelMode::WHEEL;
    auto* vars = ball->get<tarvex::BubbleVarsComponent>();
    vars->color = -1;
    vars->type = types[static_cast<std::size_t>(Random::below(wheel ? 2 : 3))];
    vars->modifiers.clear();
    // The old look is taken off, and the event then leads through Game::bubbleSettings() to the
    // ball type that equips the ball for its new kind.
    game()->painter()->undress(ball);
    game()->dispatch(tarvex::EngineEvents::ON_BUBBLE_GENERATION, ball);
}

}  // namespace game
