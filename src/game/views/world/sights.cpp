/*
 * Measures what a shape placed on a map would hide. Some functions gather areas in the map's
 * coordinates, hiddenBy() adds up how much of them a rectangle covers, and leastHiding() and
 * RoomForWords turn that into costs to compare. The areas are copies of the moment, so they must
 * be gathered anew after the things or the map have moved.
 */
#include "game/views/world/sights.h"

#include <algorithm>
#include <cmath>

#include "game/lookup.h"
#include "game/views/lobby/lobby_gui.h"
#include "game/views/mediators.h"
#include "game/views/stage.h"

namespace game {

using platform::DisplayObject;
using platform::Point;
using platform::Rect;
using tarvex::Composition2D;

namespace {

/// By the beginning of the name, round the place where it stands; an open chest's rays do not belong to it.
constexpr std::pair<std::string_view, Rect> landmarks[]{
    {"chest", {-50, -66, 108, 96}},  {"bonusLevel", {-50, -146, 102, 178}},
    {"tucan", {-62, -92, 140, 118}}, {"number_", {-31, -68, 67, 75}},
    {"chick_", {-34, -80, 68, 84}},  {"treasure", {-58, -100, 116, 120}},
    {"crows_", {-75, -90, 150, 130}}};

const Rect* landmarkLike(const DisplayObject& thing) {
    const auto* const found = std::ranges::find_if(
        landmarks, [&](const auto& landmark) { return thing.name().starts_with(landmark.first); });
    return found == std::end(landmarks) ? nullptr : &found->second;
}

double sizeOf(const Rect& area) { return area.width * area.height; }

}  // namespace

// Reaches 38 up and to both sides, but 50 down: a marker at (100, 200) gives {62, 162, 76, 88}.
Rect markerArea(Point marker) {
    constexpr double radius = 38, withStars = 50;
    return {marker.x - radius, marker.y - radius, 2 * radius, radius + withStars};
}

Rect areaOf(const DisplayObject& thing) {
    const Rect* const area = landmarkLike(thing);
    // The table holds offsets from where the thing stands: a chest at (300, 200) gives {250, 134,
    // 108, 96}.
    return area ? Rect{thing.x() + area->x, thing.y() + area->y, area->width, area->height} : thing.bounds();
}

Sights landmarksOf(const Composition2D& land) {
    Sights all;
    for (const auto& thing : land.children()) {
        if (thing->visible() && landmarkLike(*thing)) all.push_back(areaOf(*thing));
    }
    return all;
}

Sights markersOf(const Composition2D& map) {
    Sights all;
    for (const auto& thing : map.children()) {
        if (thing->name().starts_with("launcher_")) all.push_back(markerArea(thing->position()));
    }
    return all;
}

Sights birdsOver(const Composition2D& map) {
    constexpr std::string_view names[]{"hero", "player", "raven"};
    Sights all;
    // The actors may be in the map or in a layer beside it, so each container under the parent is
    // looked through, and getBounds(&map) brings them into the map's coordinates.
    for (const auto& layer : map.parent()->children()) {
        const auto* const actors = dynamic_cast<const platform::Container*>(layer.get());
        if (!actors) continue;
        for (const auto& actor : actors->children()) {
            if (contains(names, actor->name())) all.push_back(actor->getBounds(&map));
        }
    }
    return all;
}

// Where two sights overlap, the shared part counts twice.
double hiddenBy(Rect shape, Point at, const Sights& sights) {
    shape.x += at.x;
    shape.y += at.y;
    double area = 0;
    for (const Rect& sight : sights) area += sizeOf(shape.intersection(sight));
    return area;
}

Point leastHiding(std::span<const Point> places, Point marker, Sights sights,
                  const std::function<double(Point, const Sights&)>& hidden) {
    // The marker in question should not count against its own places. It is found by equality, so
    // `marker` has to be the very position that markersOf() used.
    std::erase(sights, markerArea(marker));
    const auto cost = [&](Point place) {
        constexpr double aPointAside = 6;
        // A place 24 to the side costs 144 more, so it must hide over 144 less than the middle to
        // be chosen. At equal cost the earlier place wins; `places` must not be empty.
        return hidden(place, sights) + aPointAside * std::abs(place.x);
    };
    return *std::ranges::min_element(places, {}, cost);
}

RoomForWords::RoomForWords(const DisplayObject& map, Sights sights) : sights_(std::move(sights)) {
    stage_ = map.matrixTo(nullptr).inverse().bounds({0, 0, stageSize.x, stageSize.y});
    const auto lobby = std::make_shared<FillLobbyGUIElementsVO::Elements>();
    if (auto* gui = mediator<LobbyGUI>(); gui && gui->ready()) gui->getElementsVector(lobby, nullptr);
    for (const auto& piece : *lobby) {
        if (piece->stage() && piece->visible()) lobby_.push_back(piece->getBounds(&map));
    }
}

double RoomForWords::lossAt(const Rect& words) const {
    constexpr double unreadable = 20;
    // Words of 100 by 40 with 10 of their width off the stage have 400 unseen, a loss of 8000. The
    // rounding keeps tiny errors of the arithmetic from being multiplied.
    const double unseen = sizeOf(words) - sizeOf(words.intersection(stage_)) + hiddenBy(words, {}, lobby_);
    return unreadable * std::round(unseen) + hiddenBy(words, {}, sights_);
}

double RoomForWords::wayOntoStage(const Rect& words) const {
    // With a stage from 0 to 800, words from -30 to 170 give 30, to the right; words from 700 to
    // 850 give -50, to the left.
    return std::max(0.0, stage_.x - words.x) + std::min(0.0, stage_.right() - words.right());
}

}  // namespace game
