/*
 * Packs rectangles into a bin by keeping a list of the largest free areas, which may overlap one
 * another. Each size goes into the corner of a free area; every free area it cuts or touches is
 * then replaced by what is left around it. optimalPack repeats this with growing bins until
 * everything fits. The inserted sizes outlive each try, while the placed and free lists start
 * anew.
 */
#include "tarvex/framework/render/atlas/rectangle_packer.h"

#include <algorithm>
#include <cstdint>
#include <utility>

namespace tarvex {
namespace {

bool isInside(const IntegerRectangle& inner, const IntegerRectangle& outer) {
    return inner.x >= outer.x && inner.y >= outer.y && inner.right() <= outer.right() &&
           inner.bottom() <= outer.bottom();
}

// Walks from the back and erases at once, so of two equal parts the later one goes and the other
// stays. Without this the free list would fill up with areas that offer nothing new.
void dropCovered(std::vector<IntegerRectangle>& parts) {
    for (std::size_t i = parts.size(); i-- > 0;) {
        for (std::size_t j = 0; j < parts.size(); ++j) {
            if (i != j && isInside(parts[i], parts[j])) {
                parts.erase(parts.begin() + static_cast<std::ptrdiff_t>(i));
                break;
            }
        }
    }
}

}  // namespace

// The two limits keep the size given here for the packer's whole life; reset does not move them.
// They end the growth in optimalPack.
RectanglePacker::RectanglePacker(int width, int height, int padding)
    : outsideX_(width + 1), outsideY_(height + 1) {
    reset(width, height, padding);
}

Places RectanglePacker::places() const {
    Places places;
    // If a key was inserted twice, the rectangle placed later wins.
    for (const IntegerRectangle& placed : placed_) places[placed.key] = placed;
    return places;
}

void RectanglePacker::reset(int width, int height, int padding) {
    pending_.clear();
    padding_ = padding;
    clearBin(width, height);
}

// Leaves pending_ alone, so that optimalPack can try the same sizes in the next bin.
void RectanglePacker::clearBin(int width, int height) {
    width_ = width;
    height_ = height;
    packedWidth_ = packedHeight_ = 0;
    placed_.clear();
    free_.clear();
    free_.push_back({0, 0, width, height, {}});
}

void RectanglePacker::insertRectangle(int width, int height, std::string key) {
    pending_.push_back({width, height, std::move(key)});
}

int RectanglePacker::packRectangles(bool sort) {
    if (sort) {
        std::stable_sort(pending_.begin(), pending_.end(),
                         [](const SortableSize& a, const SortableSize& b) { return a.width < b.width; });
    }
    // The sort is ascending and the walk goes backwards, hence widest first; among equal widths
    // the one inserted last comes first. A size that fits nowhere is skipped, and smaller ones
    // still get their chance.
    for (std::size_t i = pending_.size(); i-- > 0;) {
        const SortableSize& size = pending_[i];
        const int area = findFreeArea(size.width, size.height);
        if (area < 0) continue;
        const IntegerRectangle& corner = free_[static_cast<std::size_t>(area)];
        placed_.push_back({corner.x, corner.y, size.width, size.height, size.key});
        // This changes free_, so the reference corner must not be used after it.
        splitFreeAreas(placed_.back());
        packedWidth_ = std::max(packedWidth_, placed_.back().right());
        packedHeight_ = std::max(packedHeight_, placed_.back().bottom());
    }
    return rectangleCount();
}

void RectanglePacker::optimalPack(int startWidth, int startHeight) {
    int64_t neededArea = 0;
    for (const SortableSize& size : pending_) neededArea += int64_t{size.width} * size.height;
    int width = startWidth, height = startHeight;
    for (bool widen = true;; widen = !widen) {
        // With limits of 2048 the edges grow 64 × 64, 128 × 64 and so on to 2048 × 1024, and 2048
        // × 2048 is the last try.
        const bool last = width + 1 >= outsideX_ && height + 1 >= outsideY_;
        clearBin(width, height);
        // A bin with less area than the sizes need together cannot hold them all, so the packing
        // is spared. The last bin is packed anyway, to place as many as possible.
        if (last || int64_t{width} * height >= neededArea) packRectangles();
        if (last || allPlaced()) return;
        (widen ? width : height) *= 2;
    }
}

// The leftmost area that fits. An area that the size fills exactly in one direction ends the search early.
int RectanglePacker::findFreeArea(int width, int height) const {
    int bestX = outsideX_;
    int best = -1;
    for (std::size_t i = free_.size(); i-- > 0;) {
        const IntegerRectangle& area = free_[i];
        // In an empty bin both packed edges are 0, so the first rectangle needs no room for
        // padding and may fill the bin completely.
        const bool besidePacked = area.x < packedWidth_ || area.y < packedHeight_;
        const int neededWidth = besidePacked ? width + padding_ : width;
        const int neededHeight = besidePacked ? height + padding_ : height;
        if (area.x >= bestX || neededWidth > area.width || neededHeight > area.height) continue;
        best = static_cast<int>(i);
        if ((neededWidth == area.width && area.width <= area.height && area.right() < width_) ||
            (neededHeight == area.height && area.height <= area.width)) {
            break;
        }
        bestX = area.x;
    }
    return best;
}

// The parts keep the full height or width of the area they come from. For an area of 128 × 64 at
// (0, 0) and a placed 34 × 34 in its corner, without padding, the right part is 94 × 64 at (34, 0)
// and the lower one 128 × 30 at (0, 34); the other two are empty and dropped.
void RectanglePacker::splitFreeAreas(const IntegerRectangle& placed) {
    const IntegerRectangle divider{placed.x, placed.y, placed.width + padding_, placed.height + padding_, {}};
    parts_.clear();
    const auto addPart = [this](int x, int y, int width, int height) {
        if (width > 0 && height > 0) parts_.push_back({x, y, width, height, {}});
    };
    for (std::size_t i = free_.size(); i-- > 0;) {
        const IntegerRectangle area = free_[i];
        // One pixel more on the right and below: areas that only touch these edges are cut too.
        if (area.right() <= placed.x || area.x >= divider.right() + 1 || area.bottom() <= placed.y ||
            area.y >= divider.bottom() + 1) {
            continue;
        }
        // The last area fills the gap. It was examined already or is this very one, so the
        // backward walk misses none.
        free_[i] = std::move(free_.back());
        free_.pop_back();
        // An area that only touches the right edge comes back whole here, so that dropCovered can
        // compare it with the new parts.
        addPart(divider.right(), area.y, area.right() - divider.right(), area.height);
        addPart(area.x, area.y, divider.x - area.x, area.height);
        addPart(area.x, divider.bottom(), area.width, area.bottom() - divider.bottom());
        addPart(area.x, area.y, area.width, divider.y - area.y);
    }
    dropCovered(parts_);
    // Reversed, because findFreeArea searches from the back: the part made first is looked at
    // first.
    free_.insert(free_.end(), parts_.rbegin(), parts_.rend());
}

}  // namespace tarvex
