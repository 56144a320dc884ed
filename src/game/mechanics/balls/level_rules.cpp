/*
 * Mends a level's balls in place where they break the rules, with a remark for each repair, and
 * rejects a level without shots or colours. Mending indexes the balls by cell and goes over them
 * one by one. Then it gathers touching boa parts and touching cage parts into clusters and judges
 * each cluster as a whole. The single balls must come first, because one that is made plain no
 * longer belongs to a cluster.
 */
#include "game/mechanics/balls/level_rules.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "game/mechanics/balls/ball_ids.h"
#include "tarvex/bbshot/groups.h"

namespace game {

using tarvex::GridCell;
using tarvex::LevelMode;
using tarvex::Neighbors;
using tarvex::TeskItemConfig;

namespace {

// A type that is not listed here is replaced by a plain random ball, so a new kind of ball needs
// its entry.
constexpr int knownTypes[]{BubbleType::HOSTAGE_SINGLE,
                           BubbleType::SIMPLE,
                           BubbleType::HOSTAGE_7_CENTER,
                           BubbleType::HOSTAGE,
                           BubbleType::GHOST,
                           BubbleType::WOODEN,
                           BubbleType::SIMPLE_RANDOM,
                           BubbleType::FEATHERS,
                           BubbleType::BLACK_HOLE,
                           BubbleType::SHAMAN,
                           BubbleType::LINE_BLAST,
                           BubbleType::FISH_HEDGEHOG,
                           BubbleType::MILL,
                           BubbleType::POISON,
                           BubbleType::MOUSE,
                           BubbleType::BEE,
                           BubbleType::FLASK,
                           BubbleType::EMPTY_BOA,
                           BubbleType::KEY};

// Works for one level and one run: the remarks are moved out at the end.
class Mending {
public:
    Mending(tarvex::Level& level, int length) : level_(level), length_(length) {
        for (TeskItemConfig& ball : level_.graph) {
            // Keyed by line, then order, so clusters are found from the lowest line and order on.
            // Balls with a negative line are neither indexed nor mended. Where two share a cell,
            // the later one takes it.
            if (ball.y >= 0) cells_[{ball.y, ball.x}] = &ball;
        }
    }

    std::vector<LevelRemark> run() {
        for (TeskItemConfig& ball : level_.graph) {
            if (ball.y >= 0) mendBall(ball);
        }
        // A ball of an unknown type that wore a boa part has lost it by now, so the boa is judged
        // without it.
        forEachCluster(isSnake, [this](const Cluster& snake) { mendSnake(snake); });
        forEachCluster(isGroup, [this](const Cluster& group) { mendGroup(group); });
        return std::move(remarks_);
    }

private:
    using Cluster = std::vector<TeskItemConfig*>;

    static bool wears(const TeskItemConfig& ball, std::string_view modifier) {
        return std::ranges::find(ball.modifiers, modifier) != ball.modifiers.end();
    }
    static bool isSnake(const TeskItemConfig& ball) {
        return wears(ball, BubbleModifier::BOA_HEAD) || wears(ball, BubbleModifier::BOA_BODY);
    }
    static bool isGroup(const TeskItemConfig& ball) { return tarvex::GroupsProcess::checkType(ball.type); }
    // Clearing the modifiers matters as much as the type: isSnake looks at nothing else.
    static void makePlain(TeskItemConfig& ball) {
        ball.type = BubbleType::SIMPLE_RANDOM;
        ball.modifiers.clear();
    }

    void remark(const TeskItemConfig& ball, std::string text) {
        remarks_.push_back({{ball.y, ball.x}, std::move(text)});
    }

    // Null for an empty cell and for one outside the field alike, so callers need no bounds check.
    TeskItemConfig* neighbor(const TeskItemConfig& ball, int side) const {
        const GridCell cell = tarvex::neighborCell({ball.y, ball.x}, side);
        const auto found = cells_.find({cell.line, cell.order});
        return found == cells_.end() ? nullptr : found->second;
    }

    // The checks build on each other. An unknown type is made plain first and then passes the
    // rest, so it gets one remark. An empty coil that wears too much keeps its boa part and so is
    // not also taken for a stray.
    void mendBall(TeskItemConfig& ball) {
        if (std::ranges::find(knownTypes, ball.type) == std::end(knownTypes)) {
            remark(ball, "there is no ball of type " + std::to_string(ball.type));
            makePlain(ball);
        }
        const bool coil = ball.type == BubbleType::EMPTY_BOA;
        if (isSnake(ball) && ball.modifiers.size() > 1) {
            remark(ball, "what a boa holds wears nothing else");
            // If it wears both parts, the head wins, since a boa without one would have to be
            // mended again.
            ball.modifiers = {std::string(wears(ball, BubbleModifier::BOA_HEAD) ? BubbleModifier::BOA_HEAD
                                                                                : BubbleModifier::BOA_BODY)};
        }
        if (coil && !isSnake(ball)) {
            remark(ball, "an empty coil belongs to a boa");
            makePlain(ball);
        }
        const bool edge = ball.x == 0 || ball.x == length_ - 1 - ball.y % 2;
        if (ball.type == BubbleType::MOUSE && edge && level_.mode != LevelMode::WHEEL) {
            remark(ball, "a mouse at the edge has no room to turn its neighbours");
            makePlain(ball);
        }
    }

    // Collects all balls that belong and touch, directly or through others, and hands over each
    // cluster once it is complete. The receiver may change its balls: they are all marked as seen
    // and are not visited again.
    template <class Condition, class Receiver>
    void forEachCluster(Condition&& belongs, Receiver&& receive) {
        std::map<const TeskItemConfig*, bool> seen;
        for (const auto& entry : cells_) {
            if (!belongs(*entry.second) || seen[entry.second]) continue;
            Cluster cluster{entry.second};
            seen[entry.second] = true;
            // The cluster is its own queue and grows during the loop, so it is walked by index;
            // iterators would not survive the push_back.
            for (std::size_t i = 0; i < cluster.size(); ++i) {
                for (int side = Neighbors::FIRST; side <= Neighbors::LAST; ++side) {
                    TeskItemConfig* next = neighbor(*cluster[i], side);
                    if (!next || !belongs(*next) || seen[next]) continue;
                    seen[next] = true;
                    cluster.push_back(next);
                }
            }
            receive(cluster);
        }
    }

    void mendSnake(const Cluster& snake) {
        if (std::ranges::any_of(snake,
                                [](const auto* ball) { return wears(*ball, BubbleModifier::BOA_HEAD); }))
            return;
        remark(*snake.front(), "a boa needs a head");
        // The front is the ball with the lowest line and, within it, the lowest order: of (2,3),
        // (2,4) and (3,3) it is (2,3). Its body part is replaced, not kept beside the head.
        snake.front()->modifiers = {std::string(BubbleModifier::BOA_HEAD)};
    }

    /// One alone, three, or a flower of seven; the owl's are flowers.
    bool fitsCage(const Cluster& group) const {
        // Asks only whether the neighbour is a cage part. Any such neighbour is in the same
        // cluster already, as clusters are made of touching balls.
        const auto has = [&](const TeskItemConfig& ball, int side) {
            const TeskItemConfig* next = neighbor(ball, side);
            return next && isGroup(*next);
        };
        const auto isFlower = [&](const TeskItemConfig* ball) {
            for (int side = Neighbors::FIRST; side <= Neighbors::LAST; ++side) {
                if (!has(*ball, side)) return false;
            }
            return true;
        };
        // Seven cells are not enough: one of them must have the others on all its sides, so a row
        // of seven fails.
        if (group.size() == 7) return std::ranges::any_of(group, isFlower);
        // In this mode the flower is the only shape allowed.
        if (level_.mode == LevelMode::HIT) return false;
        return group.size() == 1 || group.size() == 3;
    }

    void mendGroup(const Cluster& group) {
        if (fitsCage(group)) return;
        const bool hit = level_.mode == LevelMode::HIT;
        remark(*group.front(), "a group of " + std::to_string(group.size()) +
                                   (hit ? " cells: the owl's have seven, a centre and all around it"
                                        : " cells: cages have one, three or seven (a centre and "
                                          "all around it), and never touch"));
        // Outside the owl's mode the first cell stays and is a cage of one: of a group of five,
        // four become plain. Two cages of three that touch count as six and shrink to one in the
        // same way. In the owl's mode nothing is kept.
        for (std::size_t i = hit ? 0 : 1; i < group.size(); ++i) makePlain(*group[i]);
    }

    tarvex::Level& level_;
    const int length_;
    // Points into level_.graph, so the graph must not grow or shrink while this object is in use.
    // The mending changes balls but adds and removes none.
    std::map<std::pair<int, int>, TeskItemConfig*> cells_;
    std::vector<LevelRemark> remarks_;
};

}  // namespace

// The level itself is changed. An empty result means that nothing had to be mended.
std::vector<LevelRemark> mendBalls(tarvex::Level& level, int maxLineLength) {
    return Mending(level, maxLineLength).run();
}

// Nothing is mended here; the first shortage found throws. If both are lacking, only the queue is
// reported.
void requireAmmunition(const tarvex::Level& level) {
    if (level.shots() < 1) throw std::runtime_error("a level needs a \"queue\" of 1 or more");
    if (level.randomColors < 1) throw std::runtime_error("a level needs \"randomColors\" of 1 or more");
}

}  // namespace game
