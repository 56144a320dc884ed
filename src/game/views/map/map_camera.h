#pragma once

#include "platform/core/geometry.h"

namespace game {

/// Where a map may lie behind the stage. A place is that of the map's top left corner.
class MapCamera {
public:
    MapCamera() = default;
    /// `aspect`: the height of the device's screen by its width.
    MapCamera(platform::Point mapSize, double aspect) : size_(mapSize), aspect_(aspect) {}

    platform::Point landSize() const { return size_; }
    /// A little above the middle, to leave room for the lobby's bar.
    platform::Point firstPlace() const;
    /// Sideways it stops at the map's edges. Up and down it has a narrow band, and a step that would leave
    /// the band is not taken.
    platform::Point moved(platform::Point place, platform::Point by) const;
    /// With this point of the map as near the middle of the stage as that allows.
    platform::Point centredOn(platform::Point place, platform::Point onMap) const;

private:
    platform::Point size_;
    double aspect_ = 0;
};

}  // namespace game
