/*
 * Matches the map's cages with the episode's chicks and keeps those not yet opened. A chick that
 * is free breaks out after a delay: breakOut() plays the cage's burst, and its end starts
 * flyHome(). The others get a hint that names their level.
 */
#include "game/views/map/map_chicks.h"

#include "game/dataBase/chicks/chicks.h"
#include "game/proxies.h"
#include "game/sounds/sounds.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/texts.h"
#include "game/views/world/gestures.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::Point;
using platform::Tween;
using tarvex::Composition2D;

namespace {

constexpr double chickFps = 24;
/// On the map; it lies in the sky.
constexpr Point home{610, 65};
constexpr double flightSeconds = 5;

ChicksProxy& chicks() { return proxy<ChicksProxy>(); }

}  // namespace

MapChicks::MapChicks(Composition2D& map, std::string_view episodeAlias) {
    const ChicksData* const episode = chicks().getByAlias(episodeAlias);
    // Cages are numbered from 0 without gaps, as the first missing name ends the search.
    for (std::size_t i = 0; auto* cage = map.getExemplarByName<Composition2D>("chick_" + std::to_string(i));
         ++i) {
        // With five cages and three chicks listed, the last two cages are hidden; without data for
        // the episode, all are.
        const ChickDataLevel* chick =
            episode && i < episode->levelsList.size() ? &episode->levelsList[i] : nullptr;
        cage->setVisible(chick && !chick->opened);
        if (!cage->visible()) continue;
        cages_.push_back({cage, chick->orderLevel});
        if (chicks().isFree(*chick)) {
            platform::Timers::after(chicks().delayTime(), {this, [this, cage] { breakOut(*cage); }});
        } else {
            cage->addComponent<HintComponent>();
        }
    }
    // Comes after the loop, since it fills only the hints that exist by then.
    writeTexts();
}

void MapChicks::writeTexts() {
    for (const Cage& cage : cages_) {
        cage.view->child<tarvex::Text2D>("chick_cage_idle.cloud.text").setText(localized("map_chick_idle"));
        if (cage.view->hasComponent<HintComponent>())
            cage.view->getComponent<HintComponent>()->setText(localized("map_chick_tooltip", {cage.level}));
    }
}

Sights MapChicks::calls() const {
    // Relative to the cage: one at (300, 400) calls from x 250 to 350 and y 266 to 316.
    constexpr platform::Rect bubble{-50, -134, 100, 50};
    Sights all;
    for (const Cage& cage : cages_)
        all.push_back({cage.view->x() + bubble.x, cage.view->y() + bubble.y, bubble.width, bubble.height});
    return all;
}

void MapChicks::breakOut(Composition2D& cage) {
    // The label comes first, then the child that belongs to this part of the clip.
    cage.gotoLabel("action");
    Composition2D& burst = cage.child<Composition2D>("chick_cage_action");
    burst.setFps(chickFps);
    burst.playToEnd({this, [this, &cage] { flyHome(cage); }});
    playSound(Sounds::SOUND_INGAME_HOSTAGERELEASE);
}

void MapChicks::flyHome(Composition2D& cage) {
    cage.gotoLabel("move");
    Composition2D& chick = cage.child<Composition2D>("chick_cage_move");
    playAt(chick, chickFps);
    // The chick moves inside its cage, so the goal is taken relative to it: from (200, 500) the
    // way is (410, -435), and as that leads right, the chick is mirrored.
    const Point way = home - cage.position();
    if (way.x > 0) chick.setScaleX(-1);
    Tween::to(&chick, flightSeconds, {{"x", way.x}, {"y", way.y}}, platform::ease::quadInOut);
    const platform::Callback<> gone{&cage, [&cage] { cage.setVisible(false); }};
    // Fades only once the flight is over; then the whole cage is hidden.
    Tween::to(&chick, 0.2, {{"alpha", 0}})->delay(flightSeconds)->onComplete(gone);
    // Told as the flight starts, not at its end.
    chicks().checkOpenedChick();
}

}  // namespace game
