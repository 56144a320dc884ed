/*
 * Sets up a level's marker and plays its two changes, the stars springing up and the bud bursting.
 * dressMarker() puts the parts in their state without movement. raiseStars() and uncoverMarker()
 * animate parts whose visibility it has set, so they belong after it.
 */
#include "game/views/world/level_marker.h"

#include "game/dataBase/progress/levels.h"
#include "game/sounds/sounds.h"
#include "game/views/widgets/clips.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using tarvex::Composition2D;

namespace {

// By the number of stars, 0 to 3; a level passed without a star still gets bronze.
constexpr const char* flowerByStars[] = {"bronze", "bronze", "silver", "gold"};

/// Plays it, and hides it at its end.
void playAway(Composition2D& clip, double fps, const platform::Callback<>& then) {
    // A clip without frames has no end to wait for: `then` is called at once, and the clip is left
    // as it is.
    if (clip.totalFrames() == 0) return then();
    const auto hide = [&clip, then] {
        clip.setVisible(false);
        then();
    };
    clip.setFps(fps);
    clip.playToEnd({&clip, hide});
}

void showCovered(Composition2D& marker, bool covered) {
    marker.child("button").setVisible(!covered);
    marker.child("levelNum").setVisible(!covered);
}

}  // namespace

// Without an underscore rfind() gives npos, and npos + 1 is 0, so the whole alias is returned.
std::string levelNumber(std::string_view alias) { return std::string(alias.substr(alias.rfind('_') + 1)); }

void dressMarker(Composition2D& marker, const LevelData& level, bool covered) {
    const int stars = level.isPassed() ? level.starsCount() : 0;
    showLabel(marker.child<Composition2D>("icon"), level.mode());
    showLabel(marker.child<Composition2D>("button"), level.isPassed() ? flowerByStars[stars] : "normal");
    marker.child<tarvex::Text2D>("levelNum").setText(levelNumber(level.alias()));
    marker.child("stars_back").setVisible(level.isPassed());
    for (int i = 1; i <= 3; ++i) {
        const std::string number = std::to_string(i);
        marker.child("star" + number).setVisible(stars >= i);
        marker.child("chick" + number).setVisible(level.reachedFeathers() >= i);
        auto& halo = marker.child("chickB" + number);
        halo.setVisible(level.reachedFeathers() >= i);
        halo.setTouchable(false);  // it reaches over the neighbours
    }
    marker.child("light").setVisible(false);
    marker.child("splash").setVisible(false);
    marker.child("mud").setVisible(covered);
    showCovered(marker, covered);
}

void raiseStars(Composition2D& marker) {
    for (int i = 1; i <= 3; ++i) {
        auto& star = marker.child("star" + std::to_string(i));
        star.setScale(0);
        // The delays are 0.4, 0.7 and 1 second, so the last star comes to rest after 1.7. Stars
        // not won grow too, unseen, because dressMarker() has hidden them.
        platform::Tween::to(&star, 0.7, {{"scale", 1}}, platform::ease::elasticOut)->delay(0.1 + 0.3 * i);
    }
}

void uncoverMarker(Composition2D& marker, double fps, const platform::Callback<>& then) {
    playSound(Sounds::SOUND_MAP_LEVEL_OPEN);
    showCovered(marker, false);
    auto& flower = marker.child("button");
    flower.setScale(0.6);
    platform::Tween::to(&flower, 0.5, {{"scale", 1}}, platform::ease::backOut)->delay(0.1);

    playAway(marker.child<Composition2D>("mud"), fps, {});
    marker.child("splash").setVisible(true);
    // `then` hangs on the splash alone; the mud and the growing flower run beside it and may end
    // earlier or later.
    playAway(marker.child<Composition2D>("splash"), fps, then);
}

}  // namespace game
