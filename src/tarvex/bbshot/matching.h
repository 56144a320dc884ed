#pragma once

#include <limits>
#include <vector>

#include "tarvex/bbshot/grid.h"

namespace tarvex {

/// A list of bubbles that an event reports. It lives as long as the dispatch.
class BubblesList {
public:
    int count() const { return static_cast<int>(balls_.size()); }
    /// Those that still live.
    std::vector<Entity*> getBalls() const;
    template <class T>
    std::vector<Entity*> getBallsWithComponent() const {
        std::vector<Entity*> found = getBalls();
        std::erase_if(found, [](const Entity* ball) { return !ball->has<T>(); });
        return found;
    }

protected:
    std::vector<Weak<Entity>> balls_;
};

/// Carried by "hitTarget": the bubbles that a match is about to destroy, the shot last.
class SimilarDestrComponent final : public Object, public BubblesList {
public:
    /// Spares a bubble.
    void breakDestructionRequestFor(const Entity* entity);
    /// What made the shot special, as the game tells it; mostly null.
    Object* getSpecialBall() const { return specialBall_.get(); }

private:
    friend class SimilarColorsProcess;
    Ref<Object> specialBall_;
};

/// A bubble's own rule for matches that start at it.
class SimilarColorsVO final : public Object {
public:
    int minimumItems = std::numeric_limits<int>::max();
    void addInvulnerable(const Entity* entity) { invulnerable_.push_back(entity->id()); }
    bool isInvulnerable(const Entity* entity) const;

private:
    std::vector<std::int32_t> invulnerable_;
};

/// Finds the group of one colour around a shot. A large enough one is announced and destroyed, a small one is
/// a miss.
class SimilarColorsProcess final : public Process {
public:
    void setMinimumSimilarBubbles(int value) { minimum_ = value; }

protected:
    void start() override;

private:
    void onFindSimilarColors(Entity* bubble);

    int minimum_ = 0;
};

}  // namespace tarvex
