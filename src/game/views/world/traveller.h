#pragma once

#include <optional>

#include "game/views/world/sights.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/render/compositions/composition.h"

namespace game {

class WorldScreen;
struct MapSettings;

/// The hero or the raven, who go from marker to marker. The layout has the labels "idle" and "move", each
/// with a clip of that name.
class Traveller {
public:
    /// The way that the bird looks in its drawing.
    enum class Drawn { right, left };

    Traveller() = default;
    Traveller(platform::Ref<tarvex::Composition2D> view, Drawn drawn, double fps, bool withHelmet);

    /// Null for a traveller who has no picture yet.
    const platform::Ref<tarvex::Composition2D>& view() const { return view_; }
    /// Turns round, if a flight has mirrored him.
    void lookAsDrawn();
    /// Hops for joy until he flies on, if his layout has the label "cheer".
    void cheer();
    /// Flies there in a bow, looking ahead, and stands again before `then` is called.
    platform::Ref<platform::Tween> flyTo(platform::Point target, double seconds,
                                         const platform::Callback<>& then);

private:
    platform::Ref<tarvex::Composition2D> view_;
    Drawn drawn_ = Drawn::right;
};

/// Who travels over a map or the moon: the hero, the player's portrait above him, and the raven a level
/// ahead.
class Party {
public:
    Party() = default;
    /// Puts them onto `layer` as "raven", "player" and "hero". The screen has requested their views. The hero
    /// sits on his marker, on that side of it where he hides least.
    Party(const WorldScreen& screen, tarvex::Composition2D& layer, const MapSettings& settings,
          platform::Point heroAt, std::optional<platform::Point> ravenAt, const Sights& sights);

    /// The hero comes to a new land, and waits in the air above its first marker, where the raven sits.
    void hoverAbove(platform::Point marker, double seconds, const platform::Callback<>& then);
    /// The portrait comes along.
    platform::Ref<platform::Tween> flyHeroTo(platform::Point marker, double seconds,
                                             const platform::Callback<>& then, const Sights& sights);

    Traveller hero;
    /// Without a view where no level lies ahead.
    Traveller raven;

private:
    void holdPortrait(platform::Point heroAt, const Sights& sights);

    platform::Ref<tarvex::Composition2D> portrait_;
    platform::Point overHero_;
    bool withHelmet_ = false;
    platform::Point face_;  // its width and height
};

}  // namespace game
