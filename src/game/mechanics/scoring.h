#pragma once

#include <vector>

#include "game/mechanics/game.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

class SlingshotProcess;

/// Points that were just won, and the sum of the level with them.
class ScoreComponent final : public platform::Object {
public:
    ScoreComponent(int points, int sum, int numberDelay = 0, std::string_view numberFont = {})
        : score(points), total(sum), delay(numberDelay), font(numberFont) {}
    const int score;
    const int total;
    const int delay;  // frames until the number is seen
    const std::string_view font;
};

/// Turns what happens in a level into points. Matches in a row pay more and more; a riot of colours doubles
/// all.
class ScoresObserverProcess final : public tarvex::Process {
public:
    /// What plain balls will bring after the goal, at least: those that fall, and the fountain of the others.
    int stillToCome() const;

protected:
    void start() override;

private:
    struct Awards {
        int fountain, simpleBall, specialBall, chicks, key, boss;
    };

    void onMatch(tarvex::Entity* match);
    void onFire(tarvex::Entity* ball);
    void onFallen(tarvex::Entity* ball);
    /// The log calls the points by `name`.
    void award(std::string_view name, int points, const tarvex::Entity* place);
    void add(std::string_view name, int points, const tarvex::Entity* place, int delay = 0);

    std::vector<int> matchesScoresQueue_;
    std::size_t queueStep_ = 0;
    Awards awards_{};
    int fountainCounter_ = 0;
    int modeX_ = 1;
    int total_ = 0;
};

/// A number that rises from where the points were won. What is won beside it soon after adds itself to it.
class ScoreTextComponent final : public platform::Object {
public:
    int time = 0;  // below 0 before it is seen

private:
    friend class ViewScoreProcess;
    tarvex::Ref<tarvex::Text2D> figures_;
    platform::Point from_;
    double size_ = 0;
    double reach_ = 0;  // to either side of its middle, however it is tilted
    int score_ = 0;
    int awards_ = 0;
};

class ViewScoreProcess final : public GameProcess<ScoreTextComponent> {
protected:
    void start() override;
    void updateComponent(tarvex::Entity* entity, ScoreTextComponent* number) override;

private:
    void onScore(tarvex::Entity* record);
    ScoreTextComponent* numberAt(platform::Point place, int time);
    ScoreTextComponent* rise(platform::Point place, int time);
    void write(ScoreTextComponent* number, std::string_view font) const;
    /// Those that rise from the same place keep above this one.
    void liftFormer(const ScoreTextComponent& number, platform::Point place);

    double left_ = 0, right_ = 0;  // the walls
};

}  // namespace game
