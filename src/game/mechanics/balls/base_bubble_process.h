#pragma once

#include <concepts>
#include <initializer_list>
#include <optional>
#include <string_view>
#include <vector>

#include "game/mechanics/ball_type.h"
#include "game/mechanics/balls/ball_ids.h"
#include "game/mechanics/effects.h"
#include "tarvex/framework/render/views/sequence.h"

namespace game {

// Views of balls. Rules never wait for a picture: each of these takes a null view, for a level without a
// screen and for pictures that are still on their way.

/// Plays a clip from its first frame to its last; a rate of 0 keeps its own.
void playOnce(tarvex::IClip* clip, double fps = 0);
/// Jumps to a label that the composition may lack.
void showLabel(tarvex::Composition2D* view, std::string_view label);
/// How many frames of the game a clip takes from its start to a label, or to its end without one;
/// `otherwise` where there is no clip.
int framesOf(const tarvex::Composition2D* clip, int otherwise, std::string_view label = {});
/// A uniform draw from a list of two numbers.
double drawn(const platform::Value& range);

/// What every ball type may do to its balls.
class BaseBubbleProcess : public BallType {
protected:
    Game* game() const { return gameOf(*this); }
    tarvex::BasePainter* painter() const { return game()->painter(); }
    int now() const { return playTime(game()); }

    static int typeOf(const tarvex::Entity* bubble) {
        return bubble->get<tarvex::BubbleVarsComponent>()->type;
    }
    static bool hasModifier(const tarvex::Entity* bubble, std::string_view modifier) {
        return bubble->get<tarvex::BubbleVarsComponent>()->isModifiersExists({modifier}) > 0;
    }
    /// Whether shots and gravity reach the ball: not one that bursts, flies by itself or has just woken.
    static bool hasBody(const tarvex::Entity* bubble) {
        const auto* physics = bubble->get<tarvex::PhysicsComponent>();
        return physics && physics->body() && physics->body()->space();
    }
    /// The balls beside this one that carry a T, as they are now.
    template <class T>
    static std::vector<platform::Weak<tarvex::Entity>> beside(const tarvex::GridItemComponent* item) {
        return item ? besideCell<T>(*item->grid(), {item->line(), item->order()})
                    : std::vector<platform::Weak<tarvex::Entity>>();
    }
    template <class T>
    static std::vector<platform::Weak<tarvex::Entity>> besideCell(const tarvex::GridComponent& grid,
                                                                  tarvex::GridCell cell) {
        std::vector<platform::Weak<tarvex::Entity>> found;
        for (const auto* item :
             grid.neighborsWithComponentOf(cell.line, cell.order, platform::classOf<T>())) {
            found.emplace_back(item->owner());
        }
        return found;
    }
    /// By chance, a free cell beside a ball that the player sees, never in the top line.
    std::optional<tarvex::GridCell> freeCellInSight(const tarvex::GridComponent& grid) const;
    /// Whether a view that the ball wears keeps to the ball. Nothing happens without the view.
    static void follow(tarvex::Entity* bubble, std::string_view link, bool on);
    /// Dresses the ball and shows it.
    void wear(tarvex::Entity* bubble, std::string_view link, const tarvex::BasePainter::OnReady& onReady = {},
              int insideIndex = 0) const;
    /// For `wear`: calls `act(ball, component, view)` when the composition has come, unless the ball has
    /// lost its C meanwhile.
    template <class C, class F>
    tarvex::BasePainter::OnReady whenWorn(F act) {
        return {this, [act](tarvex::Entity* ball, platform::DisplayObject* view) {
                    auto* its = ball->get<C>();
                    auto* look = dynamic_cast<tarvex::Composition2D*>(view);
                    if (its && look) act(ball, its, look);
                }};
    }
    /// Offers a changed ball to all ball types.
    void offer(tarvex::Entity* bubble) const;
    /// Turns it into another one, without modifiers and attributes, and offers it.
    void turnInto(tarvex::Entity* bubble, int type, int color = -1) const;
    /// What hangs from nothing falls in the same frame by itself. Only who moves balls within the grid,
    /// without a word, has to ask for it.
    void checkAnchors(const tarvex::GridComponent* grid) const;

    /// Counts for the quests, unless the level is being cleared away.
    void count(std::string_view quest) const;
    void play(std::string_view sound) const;
    /// A sound that is still heard is not started again. Each has a group of its own, named after it unless
    /// `group` gives a name.
    void playAlone(std::string_view sound, std::string_view group = {}) const;
    /// An effect that plays once where the ball is.
    tarvex::Entity* burst(const tarvex::Entity* bubble, std::string_view link, int fps = 60) const;
};

/// A ball type whose balls carry the component C.
template <class C>
class BallProcess : public tarvex::ComponentProcess<C, BaseBubbleProcess> {
public:
    /// As long as a C has its ball in hand.
    bool atWork() override {
        if constexpr (std::derived_from<C, tarvex::BubbleHolder>) {
            return anyOf([](const C* component) { return component->holds(); });
        } else {
            return false;
        }
    }

protected:
    /// Balls with a C match nothing, wherever they are put into the grid. For `start`.
    void blockWhileWorn(std::string_view key) {
        this->game()->addListener(tarvex::EngineEvents::GRID_ITEM_CONNECTED,
                                  {this, [key](tarvex::Entity* bubble) {
                                       if (bubble->has<C>())
                                           bubble->get<tarvex::GridItemComponent>()->blockMatch(key);
                                   }});
    }
    template <class F>
    bool anyOf(F&& condition) {
        bool found = false;
        this->forEach([&](tarvex::Entity*, const C* component) { found = found || condition(component); });
        return found;
    }
    /// The usual `checkBubble`: whether the ball is of this type. One that no longer is loses its C and these
    /// views.
    bool checkType(tarvex::Entity* bubble, int type, std::initializer_list<std::string_view> views) const {
        if (this->typeOf(bubble) == type) return true;
        letGo(bubble, views);
        return false;
    }
    /// Takes back what the type had given a ball that is of another type now.
    void letGo(tarvex::Entity* bubble, std::initializer_list<std::string_view> views) const {
        if (!bubble->has<C>()) return;
        const platform::Weak<tarvex::Entity> ball(bubble);
        bubble->remove<C>();
        for (const std::string_view view : views) {
            if (ball) this->painter()->undress(bubble, view);
        }
    }
};

}  // namespace game
