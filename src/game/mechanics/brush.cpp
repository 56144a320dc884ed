/*
 * Repaints every marked ball that is like the one under the pointer, or strips such balls of their
 * modifiers. start() marks the balls that may be painted and listens for newcomers; updateBefore()
 * then moves the brush and chooses target_, and light() shows what a press would change. onPress()
 * fixes the choice and paints, and each painted ball adds a splash to splashes_. The last splash
 * to finish removes the process, and end() takes back the marks, the lights and the holds on the
 * sling, the cannons and the pointer.
 */
#include "game/mechanics/brush.h"

#include <algorithm>
#include <array>

#include "game/mechanics/balls/chicks.h"
#include "game/mechanics/balls/simple_bubble.h"
#include "game/mechanics/graphics_links.h"
#include "game/mechanics/painter.h"
#include "game/mechanics/room_sounds.h"
#include "game/mechanics/slingshot.h"
#include "game/sounds/sounds.h"
#include "tarvex/framework/common/root_stage_mediator.h"

namespace game {

using tarvex::BubbleVarsComponent;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::TransformComponent;

namespace {

constexpr double fps = 31;
constexpr double lightTurn = 0.05;  // in a frame
constexpr int tintIndex = 110;      // over all that a ball wears; the light lies under it
constexpr std::array exceptions{BubbleType::LINE_BLAST, BubbleType::FISH_HEDGEHOG, BubbleType::MILL,
                                BubbleType::KEY, BubbleType::BEE};

}  // namespace

void PandaBoosterProcess::start() {
    pressed_ = false;
    splashes_ = 0;
    // Balls already on the grid send no new connection event, so they are admitted by hand; the
    // listener below brings in those that connect later.
    game()->grid()->get<tarvex::GridComponent>()->forEachItem(
        [this](const tarvex::GridItemComponent* item) { admit(item->owner()); });
    game()->addListener(EngineEvents::GRID_ITEM_CONNECTED, {this, &PandaBoosterProcess::admit});
    game()->painter()->addTouchListener({this, &PandaBoosterProcess::onPress},
                                        tarvex::BasePainter::MOUSE_DOWN);
    game()->cannon()->get<SlingshotComponent>()->deactivate(AimBreaker::PANDA);
    game()->getProcess<tarvex::CannonsProcess>()->pause();
    if (const auto* window = platform::Facade::instance().view.get<tarvex::RootStageMediator>())
        pointerHidden_ = window->stage().pointerHidden.hold();

    Entity* brush = game()->spawn();
    brush_ = brush;
    const auto* request = brush->add<AddToGUIComponent>(std::string(GraphicsLinks::PANDA_BRUSH));
    game()->dispatch(MechanicsEvents::ADD_VIEW_TO_GUI, brush);
    // The view is read straight after the event, so it must be there by then or the brush stays
    // without one. It rests on a still frame until the press plays it.
    if (const auto& view = request->viewGUIUnit) {
        view->setFps(fps);
        view->setLoop(false);
        view->stop();
    }
}

void PandaBoosterProcess::end() {
    pointerHidden_.release();
    if (auto* cannons = game()->getProcess<tarvex::CannonsProcess>()) cannons->resume();
    // During a reset only the pointer and the cannons are given back; balls, listener, sling and
    // brush are not touched.
    if (game()->isResetProcessing()) return;
    for (const auto& ball : balls()) {
        putOut(ball.get());
        ball->remove<PandaBoosterComponent>();
    }
    game()->painter()->removeTouchListener({this, &PandaBoosterProcess::onPress});
    game()->cannon()->get<SlingshotComponent>()->activate(AimBreaker::PANDA);
    if (!brush_) return;
    if (const auto view = brush_->get<AddToGUIComponent>()->viewGUIUnit) view->remove();
    brush_->destroy();
}

// A ball turned away here is out of reach for the whole brush: it cannot become the target, be lit
// or be painted, since those steps walk marked balls only.
void PandaBoosterProcess::admit(Entity* ball) {
    const auto* vars = ball->get<BubbleVarsComponent>();
    const auto* item = ball->get<tarvex::GridItemComponent>();
    if (!vars || !item || item->line() < 0 || ball->has<ChickComponent>() ||
        ball->has<tarvex::GroupItemComponent>() || ball->get<TransformComponent>()->y() < -50 ||
        std::ranges::find(exceptions, vars->type) != exceptions.end()) {
        return;
    }
    handle(ball->retrieve<PandaBoosterComponent>(), ball);
}

// A list of weak references lets callers remove markers or set off events while they walk it. A
// ball may vanish on the way, so where events run in between, the reference must be tested first.
std::vector<platform::Weak<Entity>> PandaBoosterProcess::balls() {
    std::vector<platform::Weak<Entity>> all;
    forEach([&all](Entity* ball, PandaBoosterComponent*) { all.emplace_back(ball); });
    return all;
}

Entity* PandaBoosterProcess::underBrush() {
    const platform::Point tip{game()->painter()->mouseX(), game()->painter()->mouseY()};
    const double radius = game()->getProcess<tarvex::BubblesProcess>()->radius;
    Entity* found = nullptr;
    // The search does not stop at the first hit, so where two balls overlap the pointer, the one
    // visited last wins.
    forEach([&](Entity* ball, PandaBoosterComponent*) {
        if (distance(ball->get<TransformComponent>()->getPoint(), tip) < radius) found = ball;
    });
    return found;
}

void PandaBoosterProcess::updateBefore() {
    const auto view = brush_ ? brush_->get<AddToGUIComponent>()->viewGUIUnit : nullptr;
    if (const auto* screen = dynamic_cast<const tarvex::SceneGraphPainter*>(game()->painter());
        view && screen) {
        // The pointer is measured on the board but the brush lies in the GUI, so the offset of the
        // board's root is added.
        view->setPosition({screen->mouseX() + screen->rootX(), screen->mouseY() + screen->rootY()});
    }
    // After the press the brush still follows the pointer, but the target is settled and nothing
    // lights up again.
    if (pressed_) return;
    Entity* ball = underBrush();
    // Lights are rebuilt only when the target changes, not in each frame. The sound needs a step
    // from no ball to a ball, so sliding from one ball to its neighbour is silent.
    if (target_ == ball) return;
    if (ball && !target_ && game()->audio())
        game()->audio()->play(Sounds::SOUND_BOOSTER_HOVERPANDA, "sounds_group.PandaOver");
    target_ = ball;
    light();
}

// A target without modifiers is compared by type, and by colour as well if it is simple. What the
// other ball carries is not asked: a plain red target also takes in a red ball with a modifier,
// which paint() then only strips.
bool PandaBoosterProcess::alike(const BubbleVarsComponent& target, const BubbleVarsComponent& ball) {
    if (target.modifiers.empty())
        return target.type == ball.type && (target.type != BubbleType::SIMPLE || target.color == ball.color);
    const auto boa = [](const BubbleVarsComponent& vars) {
        return vars.isModifiersExists({BubbleModifier::BOA_HEAD, BubbleModifier::BOA_BODY}) > 0;
    };
    // One shared modifier is enough, whatever the colours. Head and body of a boa count as the
    // same, so pointing at the head lights the body too.
    return (boa(target) && boa(ball)) ||
           std::ranges::any_of(target.modifiers, [&ball](const std::string& modifier) {
               return ball.isModifiersExists({modifier}) > 0;
           });
}

void PandaBoosterProcess::light() {
    const auto* target = target_ ? target_->get<BubbleVarsComponent>() : nullptr;
    for (const auto& ball : balls()) {
        // Old lights go first, so no ball wears two; without a target this is all that happens.
        putOut(ball.get());
        if (!target || !alike(*target, *ball->get<BubbleVarsComponent>())) continue;
        game()->painter()->dress(ball.get(), GraphicsLinks::PANDA_LIGHT);
        game()->painter()->dress(ball.get(), GraphicsLinks::PANDA_TINT, {}, tintIndex);
        game()->painter()->addChild(ball.get());
    }
}

void PandaBoosterProcess::putOut(Entity* ball) const {
    for (const std::string_view link : {GraphicsLinks::PANDA_LIGHT, GraphicsLinks::PANDA_TINT})
        game()->painter()->undress(ball, link);
}

/// The light turns, and the ball in front of it does not.
void PandaBoosterProcess::updateComponent(Entity* ball, PandaBoosterComponent*) {
    auto* views = ball->get<tarvex::ViewComponent>();
    auto* light = views ? views->find(GraphicsLinks::PANDA_LIGHT) : nullptr;
    if (!light || !light->view) return;
    light->insideAuto = false;
    light->view->setVisible(true);
    light->view->setPosition(ball->get<TransformComponent>()->getPoint());
    // The angle comes from the room's frame count, not from a sum kept for each ball, so all
    // lights turn in step whenever they were lit.
    light->view->setRotation(lightTurn * game()->frames());
}

void PandaBoosterProcess::onPress() {
    if (!target_ || pressed_) return;
    pressed_ = true;
    const auto* colors = game()->colors();
    // As it was: the ball itself is painted, too.
    const auto* vars = target_->get<BubbleVarsComponent>();
    // Had the target itself been used, turning it from red to blue would make the remaining red
    // balls no longer match.
    const auto like = platform::make<BubbleVarsComponent>(vars->color, vars->type, vars->modifiers);
    int color = like->color;
    // Draws until there is a real colour that differs from the target's. If only one colour is
    // left, a repeat is accepted, as the loop could not end otherwise; a target of colour -1
    // always needs a draw.
    while (color == -1 || (color == like->color && colors->count() > 1))
        color = colors->getColorIndex(colors->getRandomColor());
    game()->dispatch(USE);
    if (const auto view = brush_ ? brush_->get<AddToGUIComponent>()->viewGUIUnit : nullptr) {
        view->destroyOnCompelte();
        view->play();
    }
    target_ = nullptr;
    light();
    for (const auto& ball : balls()) {
        // Painting sends events, so a ball later in the list may be gone by its turn.
        if (ball && alike(*like, *ball->get<BubbleVarsComponent>())) paint(ball.get(), color);
    }
}

void PandaBoosterProcess::paint(Entity* ball, int color) {
    auto* vars = ball->get<BubbleVarsComponent>();
    // Only a bare ball takes the new colour and becomes simple. One with modifiers keeps its type
    // and colour and merely loses them, and its splash is tinted in that old colour.
    if (vars->modifiers.empty()) {
        vars->type = BubbleType::SIMPLE;
        vars->color = color;
    }
    vars->modifiers.clear();
    if (game()->audio()) game()->audio()->play(Sounds::SOUND_BOOSTER_ACTIVEPANDA, "sounds_group.PandaActiv");
    ++splashes_;
    const platform::Point place = ball->get<TransformComponent>()->getPoint();
    game()->getProcess<OneTimeAnimationProcess>()->add(
        GraphicsLinks::PANDA_PAINT_COMMON, place.x, place.y, static_cast<int>(fps),
        {this, &PandaBoosterProcess::onPainted},
        SimpleBubbleProcess::lookOf(game()->colors()->getColorName(vars->color)).tint);
    game()->dispatch(EngineEvents::ON_BUBBLE_GENERATION, ball);
}

void PandaBoosterProcess::onPainted() {
    // With three balls painted the count goes 3, 2, 1, 0, and only the last splash ends the
    // process.
    if (--splashes_ == 0) game()->removeProcess<PandaBoosterProcess>();
}

}  // namespace game
