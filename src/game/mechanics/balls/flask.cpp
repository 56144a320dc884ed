/*
 * Counts a flask's timer down with the shots that join the grid and, when it reaches zero, blows
 * up the flask's line. onJoin counts and calls boil; boil moves boiling_ from -1 to 0 and picks
 * two frame marks; updateComponent counts up to them, playing the effect at the first and calling
 * explode at the second. While a flask boils, atWork reports true. matchFlask destroys a flask
 * directly, without going through boil.
 */
#include "game/mechanics/balls/flask.h"

#include "game/mechanics/balls/bees.h"
#include "game/mechanics/balls/mouse.h"
#include "game/mechanics/balls/pieces.h"
#include "game/mechanics/balls/snowball.h"
#include "game/mechanics/brush.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::Weak;
using tarvex::Composition2D;
using tarvex::Entity;
using tarvex::GridItemComponent;

namespace {

constexpr int effectFrames = 3, burstFrames = 33;
constexpr int glassLooks = 5;
constexpr platform::Rgb calm = 0xFFF4DA, lastShot = 0xFF7A66;  // of the number

}  // namespace

void FlaskBallProcess::start() {
    game()->addListener(tarvex::EngineEvents::BUBBLE_JOIN_TO_GRID, {this, &FlaskBallProcess::onJoin});
}

bool FlaskBallProcess::checkBubble(Entity* bubble) {
    return checkType(bubble, BubbleType::FLASK, {GraphicsLinks::FLASK});
}

FlaskBallComponent* FlaskBallProcess::onEntityConnected(Entity* bubble) {
    const int timer =
        bubble->get<tarvex::BubbleVarsComponent>()->attributes.integer(BubbleAttribute::BOMB_TIMER);
    if (auto* known = bubble->get<FlaskBallComponent>()) {
        // A boiling flask keeps its timer at 0; a fresh value would let onJoin count it down again
        // and restart the boil.
        if (known->boiling_ < 0) known->timer_ = timer;
        showTimer(known);
        return known;
    }
    auto* flask = bubble->add<FlaskBallComponent>();
    flask->timer_ = timer;
    wear(bubble, GraphicsLinks::FLASK,
         whenWorn<FlaskBallComponent>([this](Entity*, auto* its, Composition2D* look) {
             its->view_ = look;
             look->child<tarvex::Sequence>("idle.liquid").setFps(16);
             look->child<tarvex::Sequence>("idle.liquid_in").setFps(24);
             showTimer(its);
         }));
    handle(flask, bubble);
    return flask;
}

void FlaskBallProcess::showTimer(const FlaskBallComponent* flask) const {
    if (!flask->view_) return;
    auto& text = flask->view_->child<tarvex::Text2D>("timerTxt");
    auto format = text.format();
    // A timer of 3 is shown in calm at 3 and 2, and in lastShot at 1.
    format.color = flask->timer_ == 1 ? lastShot : calm;
    text.setFormat(format);
    text.setText(std::to_string(flask->timer_));
}

void FlaskBallProcess::onJoin(const Entity* shot) {
    if (shot->has<SnowballComponent>()) return;
    const int limit = game()->config()["flask"].integer("visibleLimit");
    forEach([&](const Entity* bubble, FlaskBallComponent* flask) {
        // Skips a flask that began at 0, and one already boiling, which would otherwise count on
        // below 0. One whose y is under the limit keeps its number for this shot.
        if (flask->timer_ <= 0 || bubble->get<tarvex::TransformComponent>()->y() < limit) return;
        --flask->timer_;
        showTimer(flask);
        if (flask->timer_ == 0) boil(flask);
    });
}

void FlaskBallProcess::boil(FlaskBallComponent* flask) const {
    flask->boiling_ = 0;
    showLabel(flask->view_.get(), "destraction");
    auto* animation = flask->view_ ? flask->view_->getExemplarByName<Composition2D>("destraction") : nullptr;
    flask->effectFrame_ = framesOf(animation, effectFrames, "effect");
    flask->burstFrame_ = framesOf(animation, burstFrames, "effect_burst");
    playOnce(animation, 24);
}

bool FlaskBallProcess::atWork() {
    return anyOf([](const FlaskBallComponent* flask) { return flask->boiling_ >= 0; });
}

void FlaskBallProcess::updateComponent(Entity* bubble, FlaskBallComponent* flask) {
    if (flask->boiling_ < 0) return;
    ++flask->boiling_;
    // With marks of 3 and 33, the effect plays on the third update after boil and the line goes on
    // the 33rd. A flask that is not in the grid by then does not explode.
    if (flask->boiling_ == flask->effectFrame_ && flask->view_) {
        playOnce(dynamic_cast<tarvex::IClip*>(flask->view_->getExemplarByName("destraction.effect")), 24);
    }
    if (flask->boiling_ >= flask->burstFrame_ && bubble->has<GridItemComponent>()) explode(bubble);
}

// Every ball of the line goes dark, but for keys, chicks and what is going off already.
void FlaskBallProcess::explode(Entity* entity) {
    // Weak, because changing the line may already have destroyed the flask before the last step.
    const Weak<Entity> flask(entity);
    const auto* item = flask->get<GridItemComponent>();
    const double height = flask->get<tarvex::TransformComponent>()->y();
    game()->getProcess<OneTimeAnimationProcess>()->add(GraphicsLinks::FLASK_LINE, 0, height);
    playAlone(Sounds::SOUND_BOOSTER_FLASK_EXPLOSION);
    // Collected first, since turning balls can change the grid that forEachLine walks; a ball that
    // vanishes meanwhile leaves an empty reference and is skipped.
    std::vector<Weak<Entity>> line;
    item->grid()->forEachLine(item->line(),
                              [&line](const GridItemComponent* other) { line.emplace_back(other->owner()); });
    for (const Weak<Entity>& cell : line) {
        Entity* ball = cell.get();
        if (!ball) continue;
        // A fake neighbour is swapped for its original, so that the checks below and the change
        // apply to that ball.
        if (const auto* fake = ball->get<FakeNeighborComponent>(); fake && fake->original())
            ball = fake->original();
        const int type = typeOf(ball);
        if (type == BubbleType::KEY || tarvex::GroupsProcess::checkType(type) || !hasBody(ball)) continue;
        if (auto* queen = ball->get<BeeQueenComponent>()) queen->destructible = true;
        turnInto(ball, BubbleType::BLACK_HOLE);
    }
    playAlone(Sounds::SOUND_BOOSTER_FLASK_GLASS);
    if (flask) flask->destroy();
}

void FlaskBallProcess::onHandlingOver(Entity* bubble, FlaskBallComponent*) {
    // No glass flies while the level resets, or from a flask that carries the panda component.
    if (game()->isResetProcessing() || bubble->has<PandaBoosterComponent>()) return;
    game()->getProcess<PiecesProcess>()->scatter(game()->config()["flask"]["pieces"],
                                                 bubble->get<tarvex::TransformComponent>()->getPoint(),
                                                 GraphicsLinks::FLASK_GLASS, glassLooks);
    burst(bubble, GraphicsLinks::BOOSTERS_EXPLOSION);
}

void FlaskBallProcess::matchFlask(Entity* bubble) {
    if (bubble->has<FlaskBallComponent>()) bubble->destroy();
}

}  // namespace game
