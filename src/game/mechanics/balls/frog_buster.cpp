/*
 * Makes a frog that has landed act on its neighbours one after the other, then destroys it.
 * onConnected walks the six directions and gives each neighbour to strike, which picks one
 * reaction by modifier, component, type or colour; feathered balls wait until the walk is over.
 * Since a reaction can remove balls, the frog included, the frog and the waiting balls are held
 * weakly and tested before use.
 */
#include "game/mechanics/balls/frog_buster.h"

#include "game/mechanics/balls/bees.h"
#include "game/mechanics/balls/feathers_bubble.h"
#include "game/mechanics/balls/flask.h"
#include "game/mechanics/balls/poison.h"
#include "game/mechanics/graphics_links.h"
#include "game/sounds/sounds.h"

namespace game {

using platform::Weak;
using tarvex::BubbleVarsComponent;
using tarvex::BulletComponent;
using tarvex::Composition2D;
using tarvex::EngineEvents;
using tarvex::Entity;
using tarvex::GridItemComponent;
using tarvex::TransformComponent;

void FrogBusterProcess::setConfigs(const platform::Value& config) {
    angle_ = config["frog"]["transform"].number("angle");
}

void FrogBusterProcess::start() {
    game()->addListener(EngineEvents::GRID_ITEM_CONNECTED, {this, &FrogBusterProcess::onConnected});
}

bool FrogBusterProcess::checkBubble(Entity* bubble) {
    return checkType(bubble, BubbleType::FROG, {GraphicsLinks::FROG});
}

FrogBusterComponent* FrogBusterProcess::onEntityConnected(Entity* bubble) {
    if (auto* known = bubble->get<FrogBusterComponent>()) return known;
    auto* frog = bubble->add<FrogBusterComponent>();
    bubble->get<TransformComponent>()->setAngle(angle_);
    wear(bubble, GraphicsLinks::FROG, whenWorn<FrogBusterComponent>([](Entity*, auto*, Composition2D* view) {
             auto* spin = view->getExemplarByName<tarvex::IClip>("spiral_bubble_sequence");
             if (!spin) return;
             spin->setFps(14);
             spin->play();
         }));
    handle(frog, bubble);
    return frog;
}

void FrogBusterProcess::updateComponent(Entity* bubble, FrogBusterComponent*) {
    auto* transform = bubble->get<TransformComponent>();
    // angle_ is both the starting angle and the turn per update in flight: with 10, the frog
    // starts at 10 and stands at 40 after three updates.
    if (bubble->has<BulletComponent>()) transform->setAngle(transform->angle() + angle_);
}

void FrogBusterProcess::onConnected(Entity* frog) {
    if (!frog->has<FrogBusterComponent>()) return;
    const GridItemComponent* place = frog->get<GridItemComponent>();
    const Weak<Entity> jumper(frog);
    auto* rule = frog->retrieve<tarvex::SimilarColorsVO>();
    // One ball of a colour is enough for a match here, and the frog is kept out of what the match
    // destroys, as it may have more neighbours to strike.
    rule->minimumItems = 1;
    rule->addInvulnerable(frog);

    std::vector<Weak<Entity>> feathered;
    for (int direction = 0; direction < 6 && jumper && frog->has<GridItemComponent>(); ++direction) {
        const GridItemComponent* link = place->getNeighbor(direction);
        if (!link || !link->owner()) continue;
        // Opened now, it would become a plain coloured ball that a later colour search could pop.
        // One under a web goes to strike, which just tears the web.
        if (link->type() == BubbleType::FEATHERS && !hasModifier(link->owner(), BubbleModifier::WEB)) {
            feathered.emplace_back(link->owner());
        } else {
            strike(frog, link->owner());
        }
    }
    for (auto ball = feathered.rbegin(); ball != feathered.rend(); ++ball) {
        if (*ball) game()->getProcess<FeathersBubbleProcess>()->openFeathers(ball->get());
    }
    play(Sounds::SOUND_BALL_SHOT);
    if (jumper) frog->destroy();
}

void FrogBusterProcess::strike(Entity* frog, Entity* neighbor) {
    auto* vars = neighbor->get<BubbleVarsComponent>();
    // Tested first, so a webbed ball loses its web and this strike does nothing more to what is
    // under it.
    if (vars->isModifiersExists({BubbleModifier::WEB}) > 0) {
        vars->removeModifier(BubbleModifier::WEB);
        offer(neighbor);
    } else if (neighbor->has<PoisonBallComponent>()) {
        game()->getProcess<PoisonBallProcess>()->matchPoisons(neighbor, 1);
    } else if (neighbor->has<FlaskBallComponent>()) {
        game()->getProcess<FlaskBallProcess>()->matchFlask(neighbor);
    } else if (vars->type == BubbleType::BEE) {
        game()->getProcess<BeeQueenProcess>()->activateQueen(neighbor);
    } else if (vars->color >= 0) {
        // The search starts from the frog, so it borrows the colour of this neighbour; a negative
        // colour gets no search.
        frog->get<BubbleVarsComponent>()->color = vars->color;
        game()->dispatch(EngineEvents::FIND_SIMILAR_COLORS, frog);
    }
}

}  // namespace game
