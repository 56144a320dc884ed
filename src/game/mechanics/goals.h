#pragma once

#include <map>
#include <utility>
#include <vector>

#include "game/mechanics/game.h"
#include "platform/core/guard.h"

namespace game {

/// Tells when nothing is left to shoot and nothing moves any more ("BubbleOverGoal"): one second after the
/// last thing that happened.
class BubbleOverGoal final : public tarvex::Process {
protected:
    void start() override;
    void updateAfter() override;

private:
    void arm();

    int deadline_ = -1;              // in play time
    platform::Switch::Guard quiet_;  // the second in which nothing happens any more
};

/// A flower in an empty cell of the top line.
class FlowerComponent final : public platform::Object {
public:
    tarvex::Weak<tarvex::Entity> grid;
    double coordinateX = 0;
    double coordinateY = 0;
};

/// A flower on its way to the panel of the goal.
class TopCellComponent final : public platform::Object {
public:
    tarvex::Weak<tarvex::Entity> grid;
    int landsAt = 0;  // in play time
};

/// The goal of classic levels: enough empty cells in the top line. Flowers bloom in them.
class TopLineFiller final : public GameProcess<FlowerComponent> {
public:
    void setGoal(int count) { goal_ = count; }

protected:
    void start() override;
    void end() override;
    void updateComponent(tarvex::Entity* flower, FlowerComponent* place) override;
    void updateAfter() override;

private:
    void onBuilt(tarvex::Entity* grid);
    void onModified(tarvex::Entity* grid);
    void onDisconnected(tarvex::Entity* ball);
    void onMiceAtRest();
    bool isReached(const tarvex::GridComponent& cells) const;
    void announceGoal();
    void plant(tarvex::Entity* grid, int order);
    void sendToPanel(tarvex::Entity* grid, int order);
    void fly(tarvex::Entity* flying, double seconds);
    platform::Callback<> landing(tarvex::Entity* flying);
    void land(tarvex::Entity* flying);

    std::map<int, tarvex::Weak<tarvex::Entity>> flowers_;  // by the order of their cells
    std::vector<tarvex::Weak<tarvex::Entity>> flying_;
    std::vector<tarvex::Weak<tarvex::Entity>> arrived_;  // balls that have joined the grid in this frame
    int goal_ = 0;
    bool built_ = false;
    bool dropping_ = false;
};

/// Tells when the hub of a wheel has lost all its neighbours. No level asks for it: the key tells of its own
/// freedom.
class AnchorAlone final : public tarvex::Process {
public:
    static constexpr std::string_view NAME = "AnchorAlone";

protected:
    void start() override;

private:
    void onDisconnected(tarvex::Entity* ball);
};

}  // namespace game
