#include "game/views/map/map_camera.h"

#include <algorithm>

#include "game/views/stage.h"

namespace game {

using platform::Point;

namespace {

constexpr double lobbyBarHeight = 65;
constexpr double widestNarrowAspect = 1.6;

}  // namespace

Point MapCamera::firstPlace() const { return {0, (stageSize.y - size_.y - lobbyBarHeight) / 2}; }

Point MapCamera::moved(Point place, Point by) const {
    // A wide screen shows some of the map to both sides of the stage.
    const double beside =
        aspect_ <= widestNarrowAspect ? (stageSize.y / stageSize.x - aspect_) * stageSize.x / 2 : 0;
    const double x = std::min(std::max(place.x + by.x, stageSize.x - size_.x + beside), -beside);
    const double y = place.y + by.y, slack = stageSize.y - size_.y;
    return {x, slack <= y && y <= slack / 2 ? y : place.y};
}

Point MapCamera::centredOn(Point place, Point onMap) const {
    return moved(place, stageMiddle - (place + onMap));
}

}  // namespace game
