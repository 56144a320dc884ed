#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "tarvex/bbshot/grid.h"
#include "tarvex/bbshot/physics.h"

namespace tarvex {

class BubblesProcess;
class GridItemProcess;
class GroupsProcess;
class WheelGridProcess;

/// Builds the grid of a level, joins shots to it, links neighbours, takes bubbles out and lets the grid
/// follow its place on the screen.
class GridProcess final : public ShooterProcess<GridComponent> {
public:
    static constexpr std::string_view CLEAR_COLORS_COUNTER = "ClearColorsCounter";
    static constexpr std::string_view COMPLETE_COUNTING = "CompleteCounting";

    /// Throws for a level that cannot stand: in a mode that nobody knows, with more colours than there are,
    /// or with two balls in one cell.
    static void checkBuildable(const Level& level);
    /// Builds the level on the entity. When that fails the core is reset and the error passed on. Null when a
    /// listener has ended the level meanwhile.
    GridComponent* build(Entity* grid, const HexLevelDefinition& definition, bool bottomPosition = true);
    /// Joins a shot to the grid of the bubble that it touched.
    bool join(const Ref<CollisionComponent>& collision);
    /// The match of a shot has been looked for: tells a miss.
    void concludeShot(GridComponent* grid);
    Ref<GridItemComponent> addBubbleToGrid(Entity* bubble, GridComponent* grid, int line, int order,
                                           bool anchor = false);
    /// The bubble then falls, unless nobody is told.
    void removeBubbleFromGrid(GridComponent* grid, Entity* bubble, bool publicize = true);
    /// At the next update every bubble but the roof leaves the grid.
    void dropAllBubbles() { dropState_ = 2; }
    void callEveryGrid(std::string_view callType);

    /// The centre of a cell and the cell under a point, as they are drawn; both know of the wheel.
    Point getPosition(const GridComponent* grid, int line, int order) const;
    GridCell getCell(const GridComponent* grid, double x, double y) const;

    void setMaxLineLength(int value) { maxLineLength_ = value; }
    int maxLineLength() const { return maxLineLength_; }
    double getMinimumVisibleHeight(const GridComponent* grid) const;
    const std::string& mode() const { return mode_; }
    double bubbleRadius() const { return bubbleRadius_; }
    double bubbleGup() const { return bubbleGup_; }
    int visibleLines() const { return visibleLines_; }
    bool buildingComplete() const { return buildingComplete_; }
    const Value& groups() const { return groups_; }

    /// Every search over the grid marks what it has seen with a number of its own.
    int incrementProcessID() { return ++processID_; }
    int processID() const { return processID_; }

protected:
    void start() override;
    void reset() override;
    void updateBefore() override;
    void updateComponent(Entity* entity, GridComponent* grid) override;
    void updateAfter() override;
    void call(Entity* entity, GridComponent* grid) override;

private:
    void buildGrid(GridComponent* grid, const Level& level);
    void placeGraphItem(GridComponent* grid, const TeskItemConfig& item, bool pivot);
    void makePivot(GridComponent* grid, Entity* bubble);
    void buildRoof(GridComponent* grid);
    void link(GridComponent* grid, GridItemComponent* item);
    void unlink(GridComponent* grid, GridItemComponent* item);
    void followPlace(GridComponent* grid, bool fast) const;
    static std::optional<GridCell> cellForShot(const GridComponent* grid, const GridItemComponent* member,
                                               double angle);

    void onBulletCollision(Entity* bullet);
    void onHitTarget(Entity* match);
    void onRevokeMiss(Entity* grid);

    WheelGridProcess* wheel_ = nullptr;  // while a pivot is set up
    Value groups_;
    std::string mode_;
    double bubbleRadius_ = 0;
    double bubbleGup_ = 0;
    int visibleLines_ = 9;
    std::string_view callPurpose_;
    bool buildingComplete_ = false;
    int dropState_ = 0;  // 2 asked for, 1 due in this update
    int processID_ = -1;
    int maxLineLength_ = 0;
};

/// Moves every bubble of the grid to its place, with a wobble, and counts the colours.
class GridItemProcess final : public ShooterProcess<GridItemComponent> {
protected:
    void start() override;
    GridItemComponent* onEntityConnected(Entity* bubble) override;
    void onHandlingOver(Entity* bubble, GridItemComponent* item) override;
    void updateBefore() override;
    void updateComponent(Entity* bubble, GridItemComponent* item) override;
    void updateAfter() override;

private:
    void onBuildingComplete();
    void count(GridItemComponent* item) const;

    double leftLimit_ = 0;
    double rightLimit_ = 0;
};

}  // namespace tarvex
