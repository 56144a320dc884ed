/*
 * Keeps one frame for each friend who has had a place on this map, and lays the frames out so that
 * they cover little of the land. placeAll() matches frames with the friends' list, at the start
 * and after each DATA_UPDATED. It then calls standTogether(), which sets the offset, x and scale,
 * and floatAboveBirds(), which needs that offset for y. From the first frame on, floatAboveBirds()
 * also runs every frame to follow the hero and the raven.
 */
#include "game/views/map/map_friends.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "game/dataBase/friends/friends.h"
#include "game/dataBase/map/map_proxy.h"
#include "game/game_notifications.h"
#include "game/views/mediators.h"
#include "game/views/stage.h"
#include "game/views/world/friend_frame.h"
#include "game/views/world/world_screen.h"
#include "platform/tween/tween.h"

namespace game {

using platform::Point;
using platform::Rect;
using platform::Ref;
using tarvex::Composition2D;

namespace {

/// Of a frame over its marker: far from all birds, and beside one.
constexpr double lowest = 70, highest = 140;
/// From a frame's middle to its tip, and to the next frame.
constexpr double tip = 45, apart = 60;
constexpr std::size_t mostSeenTogether = 4;

/// Three and more on one marker are smaller.
double scaleAmong(std::size_t count) { return count > 2 ? 0.75 : 1; }

/// Where one of several stands: two abreast, the next two above them. The fifth and all others hide behind
/// the fourth.
Point placeAmong(std::size_t count, std::size_t number) {
    // Three friends stand at (-22.5, 0), (22.5, 0) and, alone in the upper row, (0, -45), all
    // scaled by 0.75. A single one stands at (0, 0).
    count = std::min(count, mostSeenTogether);
    number = std::min(number, mostSeenTogether - 1);
    const bool alone = number % 2 == 0 && number + 1 == count;
    const double row = static_cast<double>(number / 2), side = number % 2 == 0 ? -0.5 : 0.5;
    return Point{alone ? 0 : side * apart, -row * apart} * scaleAmong(count);
}

/// What a face and its heart cover while they rise that much from here.
Rect coveredFrom(Point middle, double scale, double rise) {
    // Reaches further right than left, for the heart. The rise moves the top up and leaves the
    // bottom: from y -70 at full scale, a rise of 25 covers -125 to -40.
    constexpr Rect withHeart{-30, -30, 74, 60};
    return {middle.x + withHeart.x * scale, middle.y + withHeart.y * scale - rise, withHeart.width * scale,
            withHeart.height * scale + rise};
}

/// How far beside the marker they hide least of the others.
Point stepAside(Point marker, std::size_t count, const Sights& land) {
    // From the marker outwards, right before left.
    constexpr Point steps[]{{0, 0},  {15, 0},  {-15, 0}, {30, 0}, {-30, 0},
                            {45, 0}, {-45, 0}, {60, 0},  {-60, 0}};
    const auto hidden = [&](Point step, const Sights& others) {
        constexpr double riseForNeighbours = 25;
        double area = 0;
        // The fifth and later faces share the fourth's place and would only count the same area
        // again.
        for (std::size_t i = 0; i < std::min(count, mostSeenTogether); ++i) {
            const Point face = placeAmong(count, i) + step - Point{0, lowest};
            area += hiddenBy(coveredFrom(face, scaleAmong(count), riseForNeighbours), marker, others);
        }
        return area;
    };
    return leastHiding(steps, marker, land, hidden);
}

}  // namespace

MapFriends::MapFriends(const WorldScreen& screen, Composition2D& map, const MapSettings& settings,
                       Sights land, PlaceOf placeOf)
    : screen_(&screen),
      map_(&map),
      frame_(settings.friendFrame),
      face_{settings.faceWidth, settings.faceHeight},
      land_(std::move(land)),
      placeOf_(std::move(placeOf)) {
    map.addChild(layer_);
    // The first frames are placed without popping up; only those that a later update brings do so.
    placeAll(false);
    listen(GameNotifications::DATA_UPDATED, {this, [this] { placeAll(true); }});
}

void MapFriends::placeAll(bool popUp) {
    constexpr double popSeconds = 0.5;
    std::vector<Floating*> newcomers;
    for (const auto& one : proxy<FriendsProxy>().generateFriendsListInApp()) {
        const std::optional<Point> place = placeOf_(*one);
        // Tested before the lookup below, which would create an entry. A friend who already has a
        // frame goes on, so that the frame can be hidden once he has left the map.
        if (!place && !frames_.contains(one->id())) continue;
        Floating& its = frames_[one->id()];
        if (!its.frame) {
            its.frame = makeFrame(*one);
            // The pointer stays good while more friends are added, as a std::map does not move its
            // entries.
            newcomers.push_back(&its);
        }
        its.frame->setVisible(place.has_value());
        its.marker = place.value_or(its.marker);
    }
    standTogether();
    floatAboveBirds();
    if (!popUp) return;
    for (const Floating* its : newcomers) {
        // Must follow standTogether(), which settles the scale to grow to and may end tweens.
        its->frame->setScale(0);
        platform::Tween::to(its->frame.get(), popSeconds, {{"scaleX", its->scale}, {"scaleY", its->scale}},
                            platform::ease::backOut);
    }
}

void MapFriends::standTogether() {
    // Only markers at exactly the same point form a group. As each frame is then sent to the back,
    // those of lower markers end up in front.
    std::map<std::pair<double, double>, std::vector<Floating*>> groups;  // from the lowest marker up
    for (auto& [id, its] : frames_) {
        if (its.frame->visible()) groups[{-its.marker.y, its.marker.x}].push_back(&its);
    }
    for (const auto& [place, group] : groups) {
        const double scale = scaleAmong(group.size());
        // A smaller frame has a nearer tip, so it is lowered to keep the tip in place: at 0.75 by
        // 11.25.
        const Point step =
            stepAside(group.front()->marker, group.size(), land_) + Point{0, tip * (1 - scale)};
        for (std::size_t i = 0; i < group.size(); ++i) {
            Floating& its = *group[i];
            its.aside = placeAmong(group.size(), i) + step;
            its.frame->setX(its.marker.x + its.aside.x);
            // Compares the scale aimed at, not the momentary one, so a frame whose goal is
            // unchanged goes on popping up.
            if (std::exchange(its.scale, scale) != scale) {
                platform::Tween::killAllOf(its.frame.get());  // he may still be popping up
                its.frame->setScale(scale);
            }
            layer_->setChildIndex(its.frame, 0);  // behind all before him
        }
    }
}

Ref<Composition2D> MapFriends::makeFrame(FriendData& one) {
    // placeAll() has already made this friend's entry, so the size is 1 for the first frame.
    // Entries are never erased, which keeps this to a single registration.
    if (frames_.size() == 1) everyFrame({this, &MapFriends::floatAboveBirds});
    const Ref<Composition2D> frame = screen_->makeView(frame_);
    frame->addComponent<AvatarCmp>(one, face_);
    frame->setName("frame_" + std::to_string(frames_.size()));
    layer_->addChild(frame);
    return frame;
}

Sights MapFriends::faces() const {
    Sights all;
    for (const auto& [id, its] : frames_) {
        // Starts from the lowest position and adds the full rise of 70, so the room holds wherever
        // the birds are.
        const Point middle = its.marker + its.aside - Point{0, lowest};
        if (its.frame->visible()) all.push_back(coveredFrom(middle, its.scale, highest - lowest));
    }
    return all;
}

void MapFriends::floatAboveBirds() {
    constexpr double farAway = 150;
    // The map is held weakly and may be gone when a frame's call comes.
    if (!map_) return;
    const platform::DisplayObject* birds[]{map_->getExemplarByName("hero"), map_->getExemplarByName("raven")};
    for (const auto& [id, its] : frames_) {
        double nearest = farAway;
        for (const auto* bird : birds) {
            if (bird)
                nearest = std::min(nearest, std::hypot(bird->x() - its.marker.x, bird->y() - its.marker.y));
        }
        // A bird right at the marker lifts the frame to 140, one 75 away to 105, and from 150 on
        // it rests at 70.
        const double y = its.marker.y + its.aside.y - std::lerp(highest, lowest, nearest / farAway);
        if (y != its.frame->y()) its.frame->setY(y);
    }
}

}  // namespace game
