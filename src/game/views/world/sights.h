#pragma once

#include <functional>
#include <limits>
#include <span>
#include <vector>

#include "tarvex/framework/render/compositions/composition.h"

// What is to be seen on a map or the moon. Whoever looks for a place there (the hero and his portrait, the
// friends, small talk, a hint, the toucan's call) takes the one from which he hides least of it.

namespace game {

/// Areas that nobody should cover, in the coordinates of the map. All beyond the map's edges belongs to them,
/// for nobody would see what stands there.
using Sights = std::vector<platform::Rect>;
platform::Rect markerArea(platform::Point marker);
/// Of a thing that has a face or a count, these; of any other its bounds.
platform::Rect areaOf(const platform::DisplayObject& thing);
/// What has a face or a count on a map or an episode of the moon.
Sights landmarksOf(const tarvex::Composition2D& land);
Sights markersOf(const tarvex::Composition2D& map);
/// The hero, his portrait and the raven, where they are now. On the moon they have a layer of their own.
Sights birdsOver(const tarvex::Composition2D& map);

/// How much of them a shape round this place covers.
double hiddenBy(platform::Rect shape, platform::Point at, const Sights& sights);
/// Of these places beside a marker, that from which least of all others is `hidden`. For little nobody leaves
/// its middle.
platform::Point leastHiding(std::span<const platform::Point> places, platform::Point marker, Sights sights,
                            const std::function<double(platform::Point, const Sights&)>& hidden);

/// Judges the places for words on a map as it lies on the stage now.
class RoomForWords {
public:
    RoomForWords(const platform::DisplayObject& map, Sights sights);
    /// How much they would cover. What of the words themselves is beyond the stage, or under the lobby that
    /// lies over the map, counts many times.
    double lossAt(const platform::Rect& words) const;
    /// How far to the right, or to the left, they would have to go for the stage not to cut them.
    double wayOntoStage(const platform::Rect& words) const;

private:
    Sights sights_, lobby_;
    platform::Rect stage_;
};

/// Tries the places in turn, each for a little more than the one before, and stays at the cheapest. `hang`
/// takes one and answers its cost.
template <class Place, class Hang>
void hangBest(const std::vector<Place>& places, double aPlaceFurther, Hang hang) {
    const Place* best = nullptr;
    double least = std::numeric_limits<double>::max(), further = 0;
    for (const Place& place : places) {
        if (further >= least) break;  // none of the rest can be better
        const double cost = hang(place) + further;
        if (cost < least) best = &place, least = cost;
        further += aPlaceFurther;
    }
    if (best) hang(*best);
}

}  // namespace game
