#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "game/views/world/traveller.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

class FriendData;
struct MapSettings;
class WorldScreen;

/// The friends' frames over the markers of a map or of the moon. Up to four on one marker stand side by side,
/// where they hide least of the land. They rise out of the way of the hero and the raven. Friends of whom the
/// server tells only while the screen stands pop up then.
class MapFriends final : public platform::Object {
public:
    /// Where a friend stands; nothing for one who is on another map.
    using PlaceOf = std::function<std::optional<platform::Point>(const FriendData&)>;

    /// The frames lie below whatever is added to the map later. The screen has requested their view.
    /// `land`: what they should not cover.
    MapFriends(const WorldScreen& screen, tarvex::Composition2D& map, const MapSettings& settings,
               Sights land, PlaceOf placeOf);

    /// All the room in which their faces rise and sink.
    Sights faces() const;

private:
    struct Floating {
        platform::Ref<tarvex::Composition2D> frame;
        platform::Point marker, aside;
        double scale = 1;
    };
    void placeAll(bool popUp);
    void standTogether();
    platform::Ref<tarvex::Composition2D> makeFrame(FriendData& one);
    void floatAboveBirds();

    platform::Weak<const WorldScreen> screen_;
    platform::Weak<tarvex::Composition2D> map_;
    const platform::Ref<tarvex::Composition2D> layer_ = platform::make<tarvex::Composition2D>();
    const std::string frame_;
    const platform::Point face_;
    const Sights land_;
    const PlaceOf placeOf_;
    std::map<std::string, Floating> frames_;  // by the friend's id
};

}  // namespace game
