#include "game/views/map/map_friends.h"

#include <algorithm>
#include <cmath>

#include "game/views/stage.h"

namespace game {

MapFriends::MapFriends(tarvex::Composition2D& map) : map_(&map) {}

void MapFriends::add(const platform::Ref<tarvex::Composition2D>& frame, platform::Point marker) {
    if (frames_.empty()) everyFrame({this, &MapFriends::floatAboveBirds});
    frames_.push_back({frame, marker});
    frame->setName("frame_" + std::to_string(frames_.size()));
    frame->setPosition(marker);
    map_->addChild(frame);
    floatAboveBirds();
}

void MapFriends::floatAboveBirds() {
    constexpr double lowest = 70, highest = 140, farAway = 150;
    if (!map_) return;
    const platform::DisplayObject* birds[]{map_->getExemplarByName("hero"), map_->getExemplarByName("raven")};
    for (const auto& [frame, marker] : frames_) {
        double nearest = farAway;
        for (const auto* bird : birds) {
            if (bird) nearest = std::min(nearest, std::hypot(bird->x() - marker.x, bird->y() - marker.y));
        }
        const double y = marker.y - std::lerp(highest, lowest, nearest / farAway);
        if (y != frame->y()) frame->setY(y);
    }
}

}  // namespace game
