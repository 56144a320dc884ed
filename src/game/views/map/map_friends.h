#pragma once

#include <vector>

#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// The friends' frames over the markers of a map. They rise out of the way of the hero and the raven.
class MapFriends final : public platform::Object {
public:
    explicit MapFriends(tarvex::Composition2D& map);

    void add(const platform::Ref<tarvex::Composition2D>& frame, platform::Point marker);

private:
    struct Floating {
        platform::Ref<tarvex::Composition2D> frame;
        platform::Point marker;
    };
    void floatAboveBirds();

    platform::Weak<tarvex::Composition2D> map_;
    std::vector<Floating> frames_;
};

}  // namespace game
