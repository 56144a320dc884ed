#include "game/views/map/map_friends.h"

#include <algorithm>
#include <cmath>

#include "game/dataBase/friends/friends.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/game_notifications.h"
#include "game/views/mediators.h"
#include "game/views/stage.h"
#include "game/views/world/friend_frame.h"
#include "game/views/world/world_screen.h"
#include "platform/tween/tween.h"

namespace game {

namespace {

/// Of a frame over its marker: far from all birds, and beside one.
constexpr double lowest = 70, highest = 140;

}  // namespace

using platform::Point;
using platform::Ref;
using tarvex::Composition2D;

MapFriends::MapFriends(const WorldScreen& screen, Composition2D& map, const MapSettings& settings,
                       PlaceOf placeOf)
    : screen_(&screen),
      map_(&map),
      frame_(settings.friendFrame),
      face_{settings.faceWidth, settings.faceHeight},
      placeOf_(std::move(placeOf)) {
    map.addChild(layer_);
    placeAll(false);
    listen(GameNotifications::DATA_UPDATED, {this, [this] { placeAll(true); }});
}

void MapFriends::placeAll(bool popUp) {
    constexpr double popSeconds = 0.5;
    for (const auto& one : proxy<FriendsProxy>().generateFriendsListInApp()) {
        const std::optional<Point> place = placeOf_(*one);
        if (!place && !frames_.contains(one->id())) continue;
        auto& [frame, marker] = frames_[one->id()];
        if (!frame) {
            frame = makeFrame(*one);
            if (popUp) {
                frame->setScale(0);
                platform::Tween::to(frame.get(), popSeconds, {{"scaleX", 1}, {"scaleY", 1}},
                                    platform::ease::backOut);
            }
        }
        frame->setVisible(place.has_value());
        marker = place.value_or(marker);
        frame->setX(marker.x);
    }
    floatAboveBirds();
}

Ref<Composition2D> MapFriends::makeFrame(FriendData& one) {
    if (frames_.size() == 1) everyFrame({this, &MapFriends::floatAboveBirds});
    const Ref<Composition2D> frame = screen_->makeView(frame_);
    frame->addComponent<AvatarCmp>(one, face_);
    frame->setName("frame_" + std::to_string(frames_.size()));
    layer_->addChild(frame);
    return frame;
}

Sights MapFriends::faces() const {
    constexpr double radius = 30;
    Sights all;
    for (const auto& [id, its] : frames_) {
        if (its.frame->visible()) {
            all.push_back({its.marker.x - radius, its.marker.y - highest - radius, 2 * radius,
                           highest - lowest + 2 * radius});
        }
    }
    return all;
}

void MapFriends::floatAboveBirds() {
    constexpr double farAway = 150;
    if (!map_) return;
    const platform::DisplayObject* birds[]{map_->getExemplarByName("hero"), map_->getExemplarByName("raven")};
    for (const auto& [id, its] : frames_) {
        double nearest = farAway;
        for (const auto* bird : birds) {
            if (bird)
                nearest = std::min(nearest, std::hypot(bird->x() - its.marker.x, bird->y() - its.marker.y));
        }
        const double y = its.marker.y - std::lerp(highest, lowest, nearest / farAway);
        if (y != its.frame->y()) its.frame->setY(y);
    }
}

}  // namespace game
