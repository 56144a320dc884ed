/*
 * Does the cell arithmetic of a staggered field: which cells exist and touch, what lies in a
 * region, and where a cell sits in the room. The parity of a line decides how its neighbours above
 * and below are shifted, and every neighbour query rests on that. The grid looks neighbours up in
 * its map and can so be asked about empty cells too, while an item reads the links stored in it.
 * Colour counts are zeroed here and filled by the item process within the frame.
 */
#include "tarvex/bbshot/grid.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "platform/core/clock.h"
#include "platform/core/errors.h"

namespace tarvex {

using platform::Random;

namespace {

// Bounds the draws of getNeighbor(-1), so that an item without links gives null instead of an
// endless loop.
constexpr int randomDraws = 1002;

// In C++ -1 % 2 is -1, so comparing with 0 instead of 1 makes the roof line -1 odd.
bool isOdd(int line) { return line % 2 != 0; }

[[noreturn]] void refuseIndex(int index) {
    throw platform::ThrowError(
        "Для получения элемента структуры передан неправильный индекс " + std::to_string(index) +
        ". Доступные индексы: 0, 1, 2, 3, 4, 5. Или воспользуйтесь справочником Neighbors.");
}

}  // namespace

bool GridComponent::isValidPosition(int line, int order) const {
    if (wheelPivot_) return true;
    return line >= 0 && order >= 0 && order < maxLineLength_ - (isOdd(line) ? 1 : 0);
}

GridCell neighborCell(GridCell cell, int neighborIndex) {
    const auto [line, order] = cell;
    // From the even cell {2, 3} TOP_LEFT is {1, 2}; from the odd cell {1, 2} BOTTOM_RIGHT leads
    // back to {2, 3}.
    const int left = isOdd(line) ? 0 : 1, right = 1 - left;
    switch (neighborIndex) {
        case Neighbors::TOP_LEFT:
            return {line - 1, order - left};
        case Neighbors::TOP_RIGHT:
            return {line - 1, order + right};
        case Neighbors::RIGHT:
            return {line, order + 1};
        case Neighbors::BOTTOM_RIGHT:
            return {line + 1, order + right};
        case Neighbors::BOTTOM_LEFT:
            return {line + 1, order - left};
        case Neighbors::LEFT:
            return {line, order - 1};
        default:
            refuseIndex(neighborIndex);
    }
}

GridCell GridComponent::neighborPositionOf(int line, int order, int neighborIndex) const {
    return neighborCell({line, order}, neighborIndex);
}

GridItemComponent* GridComponent::neighborOf(int line, int order, int neighborIndex) const {
    const GridCell cell = neighborPositionOf(line, order, neighborIndex);
    return getItem(cell.line, cell.order);
}

// Counts through the map, not through links, so it also works for a free cell. Roof items count.
int GridComponent::neighborsCountOf(int line, int order) const {
    int count = 0;
    for (int i = Neighbors::FIRST; i <= Neighbors::LAST; ++i) count += neighborOf(line, order, i) ? 1 : 0;
    return count;
}

std::vector<GridItemComponent*> GridComponent::neighborsWithComponentOf(int line, int order,
                                                                        const Class& componentType) const {
    std::vector<GridItemComponent*> found;
    for (int i = Neighbors::FIRST; i <= Neighbors::LAST; ++i) {
        GridItemComponent* item = neighborOf(line, order, i);
        if (item && item->owner() && item->owner()->has(componentType)) found.push_back(item);
    }
    return found;
}

GridItemComponent* GridComponent::getRandomItem(const std::optional<Rect>& region) const {
    const Rect area = region.value_or(
        Rect{0, 0, static_cast<double>(maxLineLength_), static_cast<double>(map_.linesCount())});
    // Clamping to 0 keeps roof items out of the draw.
    const int top = std::max(0, static_cast<int>(area.top())),
              bottom = std::max(0, static_cast<int>(area.bottom()));
    const int left = static_cast<int>(area.left()), right = static_cast<int>(area.right());
    // A region without height or width gives null, although both ends count further down.
    if (top >= bottom || left >= right) return nullptr;
    std::vector<GridItemComponent*> inside;
    for (const auto& cell : map_.cells()) {
        if (cell.line >= top && cell.line <= bottom && cell.column >= left && cell.column <= right) {
            inside.push_back(cell.data);
        }
    }
    return inside.empty() ? nullptr
                          : inside[static_cast<std::size_t>(Random::below(static_cast<int>(inside.size())))];
}

std::optional<GridCell> GridComponent::getRandomFreeCeil(const std::optional<Rect>& region, bool asNeighbor,
                                                         const std::optional<GridCell>& wanted) const {
    const Rect area = region.value_or(
        Rect{0, 0, static_cast<double>(maxLineLength_), static_cast<double>(map_.linesCount())});
    const auto qualifies = [this, asNeighbor](GridCell cell) {
        return isValidPosition(cell.line, cell.order) && !existItem(cell.line, cell.order) &&
               (!asNeighbor || isNeighborsExists(cell.line, cell.order));
    };
    // A wanted cell is looked at only when asNeighbor is false; if it does not qualify, the draw
    // goes on as usual.
    if (!asNeighbor && wanted && qualifies(*wanted)) return wanted;
    std::vector<GridCell> free;
    for (int order = static_cast<int>(area.left()); order < area.right(); ++order) {
        // A draw in an odd column ends one line higher.
        const int lift = isOdd(order) ? 1 : 0;
        for (int line = static_cast<int>(area.top()); line < area.bottom(); ++line) {
            if (qualifies({line - lift, order})) free.push_back({line - lift, order});
        }
    }
    if (free.empty()) return {};
    return free[static_cast<std::size_t>(Random::below(static_cast<int>(free.size())))];
}

// Uses find, so asking for an unknown colour gives 0 and adds no entry.
int GridComponent::countOf(const ColorsData& data, std::string_view name) {
    const auto entry = data.find(name);
    return entry == data.end() ? 0 : entry->second;
}

void GridComponent::refreshColorsCount() {
    for (auto& [name, count] : colorsData_) count = 0;
}

void GridComponent::refreshVisibleColorsCount() {
    for (auto& [name, count] : visibleColorsData_) count = 0;
}

void GridComponent::refreshOffset() {
    // With 9 visible lines, 12 lines give a top of 3 and a height of 9; 5 lines give a top of 0
    // and a height of 5.
    const int top = std::max(linesCount_ - visibleLines_, 0);
    visibleSpace_ = {0, static_cast<double>(top), static_cast<double>(maxLineLength_),
                     static_cast<double>(linesCount_ - top)};
}

Point GridComponent::cellCentre(int line, int order) const {
    // With radius 20 and gap 1 half a cell is 21, so the centre of {1, 2} has x = 21 + 21 + 84 =
    // 126.
    const double half = bubbleRadius_ + bubblesGap_;
    return {half + (isOdd(line) ? half : 0) + 2 * half * order, half + lineDistance_ * line};
}

GridCell GridComponent::cellUnder(double pointX, double pointY) const {
    const double width = 2 * (bubbleRadius_ + bubblesGap_);
    const int line = static_cast<int>((pointY - viewOffsetY_) / lineDistance_);
    return {line, static_cast<int>((isOdd(line) ? pointX - bubbleRadius_ : pointX) / width)};
}

void HostageBubble::setColor(int color) {
    for (const Weak<GridItemComponent>& item : items) {
        if (item) item->setColor(color);
    }
}

void GridItemComponent::setOwner(Entity* owner) {
    owner_ = owner;
    // Variables added to the bubble later are not noticed, so they must be there before the bubble
    // is placed.
    vars_ = owner ? owner->get<BubbleVarsComponent>() : nullptr;
}

int GridItemComponent::neighborsCount() const {
    return static_cast<int>(links_.size() -
                            static_cast<std::size_t>(std::count(links_.begin(), links_.end(), nullptr)));
}

GridItemComponent* GridItemComponent::getNeighbor(int index) const {
    if (index >= Neighbors::FIRST && index <= Neighbors::LAST) return links_[static_cast<std::size_t>(index)];
    if (index != -1) refuseIndex(index);
    for (int draw = 0; draw < randomDraws; ++draw) {
        // A draw that hits an empty side is simply repeated, which makes all linked neighbours
        // equally likely.
        if (GridItemComponent* neighbor = links_[static_cast<std::size_t>(Random::below(6))]) return neighbor;
    }
    return nullptr;
}

GridCell GridItemComponent::getNeighborCellPosition(int index) const {
    return grid_->neighborPositionOf(line_, order_, index == -1 ? Random::below(6) : index);
}

std::vector<GridItemComponent*> GridItemComponent::getNeighborsWithComponent(
    const Class& componentType) const {
    std::vector<GridItemComponent*> found;
    for (GridItemComponent* link : links_) {
        if (link && link->owner() && link->owner()->has(componentType)) found.push_back(link);
    }
    return found;
}

bool GridItemComponent::isNeighbor(int line, int order) const {
    if (std::abs(line - line_) > 1) return false;
    const int left = order_ - order;
    if (line == line_) return std::abs(left) <= 1;
    // For the even item {2, 3} orders 2 and 3 touch on the lines beside it (left is 1 or 0); for
    // the odd item {1, 2} it is orders 2 and 3 (left is 0 or -1).
    return left == 0 || left == (isOdd(line_) ? -1 : 1);
}

void GridItemComponent::blockMatch(std::string_view key) {
    // A key is held once however often it is set, so one unblockMatch with it is enough to lift
    // it.
    if (std::find(matchBlocks_.begin(), matchBlocks_.end(), key) == matchBlocks_.end())
        matchBlocks_.emplace_back(key);
}

void GridItemComponent::unblockMatch(std::string_view key) {
    std::erase_if(matchBlocks_, [key](const std::string& held) { return held == key; });
}

std::string GridItemComponent::info() const {
    std::ostringstream out;
    const auto line = [&out](std::string_view name, const auto& value) {
        out << "\n      " << name << " = " << value;
    };
    line("processId", processId_);
    line("links", neighborsCount());
    // The percent markers stay in the text as they are; only the numbers are filled in.
    line("type", "%TYPE_INDEX%" + std::to_string(type()) + "(%TYPE_NAME%)");
    line("color", "%COLOR_INDEX%" + std::to_string(color()) + "(%COLOR_NAME%)");
    line("matchable", matchable());
    line("coordinateX", coordinateX);
    line("coordinateY", coordinateY);
    line("owner", owner() ? owner()->id() : -1);
    line("springEnable", springEnable);
    line("springScalable", springScalable);
    line("iScaleX", iScaleX);
    line("iScaleY", iScaleY);
    line("spring", std::to_string(spring_.x) + ", " + std::to_string(spring_.y));
    line("springVel", std::to_string(springVel_.x) + ", " + std::to_string(springVel_.y));
    line("isAnchor", anchor_);
    line("line", line_);
    line("order", order_);
    line("hostage", hostage ? hostage->type : "null");
    line("disconnected", disconnected_);
    return out.str();
}

}  // namespace tarvex
