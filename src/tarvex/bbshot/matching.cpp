/*
 * Answers the search event with a flood fill over the same-coloured neighbours of the shot bubble.
 * A group that is too small marks a miss on the grid. Otherwise the group travels in a component
 * on a short-lived entity, and listeners of the dispatch can strike bubbles from that list.
 */
#include "tarvex/bbshot/matching.h"

#include <algorithm>

#include "tarvex/bbshot/aim_and_shoot.h"

namespace tarvex {

// Entries are weak, so a bubble may have gone since; count() still counts it.
std::vector<Entity*> BubblesList::getBalls() const {
    std::vector<Entity*> living;
    for (const Weak<Entity>& ball : balls_) {
        if (ball && ball->living()) living.push_back(ball.get());
    }
    return living;
}

void SimilarDestrComponent::breakDestructionRequestFor(const Entity* entity) {
    std::erase_if(balls_, [entity](const Weak<Entity>& ball) { return ball == entity; });
}

bool SimilarColorsVO::isInvulnerable(const Entity* entity) const {
    return std::find(invulnerable_.begin(), invulnerable_.end(), entity->id()) != invulnerable_.end();
}

void SimilarColorsProcess::start() {
    shooterOf(*this)->addListener(EngineEvents::FIND_SIMILAR_COLORS,
                                  {this, &SimilarColorsProcess::onFindSimilarColors});
}

void SimilarColorsProcess::onFindSimilarColors(Entity* bubble) {
    AimAndShoot* engine = shooterOf(*this);
    const auto* rule = bubble->get<SimilarColorsVO>();
    const int stamp = engine->gridProcess()->incrementProcessID();
    GridItemComponent* start = bubble->get<GridItemComponent>();
    if (!start || start->color() < 0 || !start->matchable()) return;

    // Depth first, the neighbours in their order; the path is kept on a list, for a field may be one large
    // colour.
    const int color = start->color();
    std::vector<GridItemComponent*> group;
    std::vector<GridItemComponent*> open{start};
    while (!open.empty()) {
        GridItemComponent* item = open.back();
        open.pop_back();
        // Two neighbours can both push an item before it is visited; the stamp drops the second
        // copy.
        if (!item || item->processId_ == stamp || item->color() != color || !item->matchable()) continue;
        item->processId_ = stamp;
        group.push_back(item);
        open.insert(open.end(), item->links_.rbegin(), item->links_.rend());
    }
    // The bubble's rule replaces minimum_; left at its default, it finds no group large enough.
    if (static_cast<int>(group.size()) < (rule ? rule->minimumItems : minimum_)) {
        int& missed = start->grid()->missed_;
        if (missed == 0) missed = 1;
        return;
    }
    const auto match = make<SimilarDestrComponent>();
    match->specialBall_ = engine->specialBallOf(bubble);
    // The start was found first, so walking backwards puts it last. Invulnerable bubbles counted
    // towards the minimum but are left out here.
    for (auto item = group.rbegin(); item != group.rend(); ++item) {
        Entity* owner = (*item)->owner();
        if (owner && !(rule && rule->isInvulnerable(owner))) match->balls_.emplace_back(owner);
    }
    // Held weakly, as a listener may destroy the report during the dispatch.
    const Weak<Entity> report(engine->spawn());
    report->add(match);
    engine->dispatch(EngineEvents::HIT_TARGET, report.get());
    if (report) report->destroy();
}

}  // namespace tarvex
