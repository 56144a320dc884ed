#pragma once

#include <string>

#include "game/views/world/traveller.h"
#include "platform/app/timers.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

/// The toucan of a map. He dozes until his level is won, then calls the player, and flies off without his
/// parcel. On a map that has none, or whose gift is taken, he is hidden.
class MapToucan final : public platform::Object {
public:
    MapToucan(tarvex::Composition2D& toucan, std::string episodeAlias);
    /// The map lies where the player will see it. His words keep clear of the sights.
    void begin(Sights sights);
    /// After every change of the data: his gift may have been taken on another device.
    void refresh();

private:
    /// A hop, and awake also a word; then again after a rest.
    void stir();
    void onTap();
    /// Where they can be read, as near to his head as that is possible. Answers whether they hide nothing.
    bool say(std::string words, double forMs);
    void jumpUp();
    void flyOff();
    tarvex::Composition2D& clip(std::string_view path) const;

    platform::Ref<tarvex::Composition2D> toucan_;
    std::string episodeAlias_;
    Sights sights_;
    std::string levelAlias_;
    int levelOrder_ = 0;
    bool awake_ = false;
    bool leaving_ = false;  // with his gift taken here, he flies off before the player's eyes
    platform::Timers::Id nextStir_ = 0;
    platform::Timers::Id fallingSilent_ = 0;
};

}  // namespace game
