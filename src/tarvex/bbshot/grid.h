#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/geometry.h"
#include "tarvex/bbshot/bubble.h"
#include "tarvex/bbshot/level_definition.h"
#include "tarvex/ecengine/entity.h"
#include "tarvex/utils/lists/map.h"

namespace tarvex {

using platform::Point;
using platform::Rect;

class GridItemComponent;

/// The six neighbours of a cell, clockwise. The opposite of i is (i + 3) % 6.
struct Neighbors {
    enum { TOP_LEFT, TOP_RIGHT, RIGHT, BOTTOM_RIGHT, BOTTOM_LEFT, LEFT, FIRST = TOP_LEFT, LAST = LEFT };
    static constexpr int opposite(int index) { return (index + 3) % 6; }
};
/// The cell beside this one, wherever that is.
GridCell neighborCell(GridCell cell, int neighborIndex);

/// A field of bubbles that hangs from a roof, or turns about a pivot. Even lines have `maxLineLength` cells,
/// odd ones (the roof line -1 too) one less, shifted by half a cell. The grid process alone writes cells and
/// links.
class GridComponent final : public Object {
public:
    explicit GridComponent(Entity* owner) : owner_(owner) {}

    double y = 0;           // added to where the grid wants to hang; the level preview scrolls with it
    double softPower = 20;  // the smaller, the faster it gets there

    Entity* owner() const { return owner_.get(); }
    Entity* wheelPivot() const { return wheelPivot_.get(); }
    const std::string& mode() const { return mode_; }
    double bubbleRadius() const { return bubbleRadius_; }
    double bubblesGap() const { return bubblesGap_; }
    double lineDistance() const { return lineDistance_; }
    double roofOffset() const { return roofYOffset_; }
    int maxLineLength() const { return maxLineLength_; }
    double viewOffsetY() const { return viewOffsetY_; }
    double angle() const { return angle_; }
    /// The highest occupied line + 1; the roof line does not count.
    int linesCount() const { return linesCount_; }
    double height() const { return bubbleRadius_ / 2 + linesCount_ * lineDistance_; }
    /// 0 in between, 1 once the present shot has made no match, 2 when that does not count.
    int missed() const { return missed_; }

    GridItemComponent* getItem(int line, int order) const { return map_.get(line, order); }
    bool existItem(int line, int order) const { return getItem(line, order) != nullptr; }
    bool isValidPosition(int line, int order) const;
    GridCell neighborPositionOf(int line, int order, int neighborIndex) const;
    GridItemComponent* neighborOf(int line, int order, int neighborIndex) const;
    int neighborsCountOf(int line, int order) const;
    bool isNeighborsExists(int line, int order) const { return neighborsCountOf(line, order) > 0; }
    std::vector<GridItemComponent*> neighborsWithComponentOf(int line, int order,
                                                             const Class& componentType) const;

    /// Roof items included.
    int itemsCount() const { return map_.length(); }
    int itemsOnLine(int line) const { return map_.getItemsCount(line); }
    /// Line by line over the items that there are now; those that leave the grid meanwhile are passed over.
    template <class F>
    void forEachItem(F&& receiver) const {
        visit(map_.cells(), receiver);
    }
    template <class F>
    void forEachLine(int line, F&& receiver) const {
        visit(map_.cells(line), receiver);
    }

    /// A random item in the region (x and width: orders, y and height: lines, both ends included), or null.
    GridItemComponent* getRandomItem(const std::optional<Rect>& region = {}) const;
    /// A random valid and free cell in the region, next to an item unless told otherwise. Without neighbours
    /// a wanted cell that will do is taken.
    std::optional<GridCell> getRandomFreeCeil(const std::optional<Rect>& region = {}, bool asNeighbor = true,
                                              const std::optional<GridCell>& wanted = {}) const;

    GridCell getLastAdded() const { return lastAdded_; }
    GridCell getLastRemoved() const { return lastRemoved_; }
    GridCell getLastChanged() const { return lastChanged_; }

    /// Items by the name of their colour, counted every frame; names stay with a count of 0.
    using ColorsData = std::map<std::string, int, std::less<>>;
    int getColorCount(std::string_view name) const { return countOf(colorsData_, name); }
    /// Only those on visible lines that a shot could reach and match.
    int getVisibleColorCount(std::string_view name) const { return countOf(visibleColorsData_, name); }
    const ColorsData& visibleColorsData() const { return visibleColorsData_; }
    /// The visible cells: orders 0 to `maxLineLength`, the lowest nine lines.
    Rect getVisibleSpace() const { return visibleSpace_; }

    /// The plain centre of a cell, without the view offset.
    Point cellCentre(int line, int order) const;
    /// The plain cell under a point of the room.
    GridCell cellUnder(double pointX, double pointY) const;

private:
    friend class GridProcess;
    friend class GridItemProcess;
    friend class SimilarColorsProcess;
    friend class WheelGridProcess;

    template <class F>
    void visit(const std::vector<Map<GridItemComponent*>::Cell>& cells, F&& receiver) const {
        for (const auto& cell : cells) {
            // The item may have left meanwhile, and its memory with it.
            if (map_.get(cell.line, cell.column) == cell.data) receiver(cell.data);
        }
    }
    static int countOf(const ColorsData& data, std::string_view name);
    void setLastAdded(GridCell cell) { lastAdded_ = lastChanged_ = cell; }
    void setLastRemoved(GridCell cell) { lastRemoved_ = lastChanged_ = cell; }
    void refreshColorsCount();
    void refreshVisibleColorsCount();
    void refreshOffset();

    Weak<Entity> owner_;
    Weak<Entity> wheelPivot_;
    std::string mode_;
    double bubbleRadius_ = 0;
    double bubblesGap_ = 0;
    double lineDistance_ = 0;
    double roofYOffset_ = 0;
    int maxLineLength_ = 0;
    int visibleLines_ = 0;
    double viewOffsetY_ = 0;
    double angle_ = 0;
    int linesCount_ = 0;
    int missed_ = 0;
    Map<GridItemComponent*> map_;
    ColorsData colorsData_;
    ColorsData visibleColorsData_;
    Rect visibleSpace_;
    GridCell lastAdded_;
    GridCell lastRemoved_;
    GridCell lastChanged_;
};

/// The grid in which a bubble was placed last. It stays on the bubble when that leaves the grid.
class GridLinkageComponent final : public Object {
public:
    explicit GridLinkageComponent(const Ref<GridComponent>& grid) : grid_(grid) {}
    GridComponent* grid() const { return grid_.get(); }

private:
    Ref<GridComponent> grid_;
};

/// Several cells that share one view and one colour.
class HostageBubble final : public Object {
public:
    std::string type;
    Weak<GridItemComponent> viewKey;  // carries the view
    std::vector<Weak<GridItemComponent>> items;

    void setColor(int color);
};

/// One bubble's place in the grid. Taking it off the bubble takes the bubble out of the grid.
class GridItemComponent final : public Object, public BubbleHolder {
public:
    int line() const { return line_; }
    int order() const { return order_; }
    GridComponent* grid() const { return grid_.get(); }
    Entity* owner() const { return owner_.get(); }
    /// Binds the item to the variables that the new owner has at this moment.
    void setOwner(Entity* owner);

    /// Of the bubble's variables; -1 and empty without them.
    int type() const { return vars_ ? vars_->type : -1; }
    int color() const { return vars_ ? vars_->color : -1; }
    void setType(int type) {
        if (vars_) vars_->type = type;
    }
    void setColor(int color) {
        if (vars_) vars_->color = color;
    }
    /// The bubble's own list; null without variables.
    std::vector<std::string>* modifiers() const { return vars_ ? &vars_->modifiers : nullptr; }
    Value* attributes() const { return vars_ ? &vars_->attributes : nullptr; }

    /// An anchor holds itself and everything that hangs from it.
    bool isAnchor() const { return anchor_; }
    void setAnchorFlag(bool flag) { anchor_ = flag; }

    const std::array<GridItemComponent*, 6>& links() const { return links_; }
    int neighborsCount() const;
    /// The linked neighbour; a random one for -1, null when there is none.
    GridItemComponent* getNeighbor(int index = -1) const;
    /// The neighbour's cell, occupied or not; of a random neighbour for -1.
    GridCell getNeighborCellPosition(int index = -1) const;
    std::vector<GridItemComponent*> getNeighborsWithComponent(const Class& componentType) const;
    template <class T>
    std::vector<GridItemComponent*> getNeighborsWithComponent() const {
        return getNeighborsWithComponent(classOf<T>());
    }
    /// Whether the cell touches this one, or is this one.
    bool isNeighbor(int line, int order) const;

    /// A bubble matches only while nobody blocks it; each blocker has a key of its own.
    void blockMatch(std::string_view key);
    void unblockMatch(std::string_view key);
    bool matchable() const { return matchBlocks_.empty(); }

    /// The centre of the cell, without the grid's view offset.
    double coordinateX = 0;
    double coordinateY = 0;

    bool springEnable = false;    // it wobbles
    bool springScalable = false;  // the wobble squashes it
    double iScaleX = 1;           // its scale at rest
    double iScaleY = 1;
    /// Kicks the bubble, or displaces it; it swings back into its cell.
    void impulse(double x, double y) { springVel_ = {x, y}; }
    void pulling(double x, double y) { spring_ = {x, y}; }
    double springX() const { return spring_.x; }
    double springY() const { return spring_.y; }
    double springVelX() const { return springVel_.x; }
    double springVelY() const { return springVel_.y; }

    Ref<HostageBubble> hostage;

    std::string info() const;

private:
    friend class GridProcess;
    friend class GridItemProcess;
    friend class SimilarColorsProcess;
    friend class CheckAnchorConnection;

    int processId_ = -1;  // the last search that came by
    std::array<GridItemComponent*, 6> links_{};
    bool removingNow_ = false;
    bool disconnected_ = false;  // found without a way to an anchor
    Point spring_;
    Point springVel_;
    bool anchor_ = false;
    int line_ = 0;
    int order_ = 0;
    std::vector<std::string> matchBlocks_;
    Weak<Entity> owner_;
    Ref<BubbleVarsComponent> vars_;
    Ref<GridComponent> grid_;
};

/// Marks the invisible bubbles from which the field hangs.
class RoofBobbleComponent final : public Object {};

}  // namespace tarvex
