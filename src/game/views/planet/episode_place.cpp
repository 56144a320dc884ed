/*
 * Shows the place of one episode on a continent and wakes it when the player first gets there.
 * updateContent() reads the state from the proxies and sets cover, land, hero, plate and gate to
 * match. It may also start one of two chains of callbacks: startAppearance() to finishAppearance()
 * for waking, openGate() and burstGate() for a gate. A running chain holds `appearing_`, which
 * keeps updateContent() to the plate's text, so each way out of a chain has to release it.
 */
#include "game/views/planet/episode_place.h"

#include <string>
#include <utility>

#include <numbers>

#include "game/controller/open_screen_vo.h"
#include "game/dataBase/gates/episodes.h"
#include "game/dataBase/planet/planet_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/dataBase/tutorial/tutorial.h"
#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "game/views/mediators.h"
#include "game/views/stage.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/texts.h"
#include "game/views/windows/gates/gate_window.h"
#include "game/views/world/gestures.h"
#include "tarvex/framework/render/views/text.h"

namespace game {

using platform::Callback;
using platform::DisplayObject;
using platform::Ref;
using tarvex::Composition2D;
using tarvex::IClip;

namespace {

// The parts of a continent that belong to a place; its number follows.
constexpr const char* PUZZLE = "puzzle_";
constexpr const char* HERO = "activLoc";
constexpr const char* TOTEM = "b";
constexpr const char* LEVEL_NUMBERS = "numbersLvls_";

// And what is in them: on the plate, with the hero, and in the land.
constexpr const char* NUMBERS = "numbers";
constexpr const char* BUBBLE_AIR = "activKessu.bubble_air";
constexpr const char* ACTIV_KESSU = "activKessu";
constexpr const char* ACTIV_LIGHT = "activLight";
constexpr const char* TAILS = "activLight.tails";
constexpr const char* STARS = "activLight.stars";
constexpr const char* ANIM_EFFECT = "anim_effect";
constexpr const char* ANIMATION = "animation";
constexpr const char* ANIM = "anim_0";  // a number follows, from 0 on
constexpr const char* APPEARANCE_EFFECT = "appearance_effect";

constexpr double appearanceDelayMs = 2000;
constexpr double coverFps = 30, placeFps = 24, detailFps = 20;

PlanetProxy& planet() { return proxy<PlanetProxy>(); }

/// No window hides the planet, and none is about to.
bool playerIsLooking() { return planet().windowsReadyFlag && !anyWindow(); }

/// False when there is no such clip.
bool playPart(Composition2D& within, std::string_view path, double fps) {
    auto* const clip = within.getExemplarByName<IClip>(path);
    if (clip) playAt(*clip, fps);
    // playLand() relies on the false to end its count.
    return clip;
}

void standAtEnd(Composition2D& clip) {
    // Frames count from 0, so a clip of 40 stands at 39. An empty one would be sent to -1 and is
    // left alone.
    if (clip.totalFrames() > 0) clip.goTo(clip.totalFrames() - 1);
}

/// The planet's lesson, if the player has not had it.
void pointOut(const platform::Rect& place) {
    if (!TutorialProxy::isDue(TutorialStep::GO_TO_EPISODE)) return;
    const auto lesson = platform::make<TutorialOptions>(TutorialStep::GO_TO_EPISODE);
    lesson->addTargetRegion(place);
    // The arrow sits at the middle of the upper edge: a place at x 100 with a width of 60 gives
    // 130.
    lesson->addArrowOptions(place.x + place.width / 2, place.y, std::numbers::pi / 2);
    send(GameNotifications::TRY_SHOW_TUTORIAL, lesson);
}

}  // namespace

// Without an episode the land is found by the alias that belongs to the number. A continent may
// lack the gate, so `gate_` is tested before use.
EpisodePlace::EpisodePlace(Composition2D& continent, EpisodeData* episode, int number)
    : episode_(episode),
      land_(&continent.child<Composition2D>(episode ? episode->alias() : EpisodeAlias::of(number))),
      cover_(&continent.child<Composition2D>(TOTEM + std::to_string(number))),
      hero_(&continent.child<Composition2D>(HERO + std::to_string(number))),
      plate_(&continent.child<Composition2D>(LEVEL_NUMBERS + std::to_string(number))),
      gate_(continent.getExemplarByName<Composition2D>(PUZZLE + std::to_string(number))) {
    hero_->child(BUBBLE_AIR).setVisible(false);
    hero_->setVisible(false);
    // The land is one with the globe, so it is the plate that gives way under the finger.
    land_->addComponent<TapComponent>(Callback<>{this, &EpisodePlace::onTap}, plate_.get());
    // Touches wait until updateContent() finds the place awake. One without an episode stays
    // closed to them, which is why onTap() can use the episode without a test.
    land_->setTouchable(false);
    if (gate_) showGateFeast(false);
}

EpisodePlace::~EpisodePlace() = default;

void EpisodePlace::removeInteractiveFromList(std::vector<Ref<DisplayObject>>& clips) const {
    // The gate may be null and then matches no clip.
    for (const Ref<Composition2D>& own : {land_, cover_, hero_, plate_, gate_})
        std::erase_if(clips, [&](const Ref<DisplayObject>& clip) { return clip.get() == own.get(); });
}

bool EpisodePlace::hasHero() const { return episode_.get() == planet().heroEpisode(); }

/// A gate that has opened still stands here until the player has seen it open.
bool EpisodePlace::isGated() const {
    const EpisodesProxy& gate = proxy<EpisodesProxy>();
    // The lock names the episode before the gate: when that is 3, the place that follows it is
    // gated. The first episode has none before it, so it is not gated. The episode itself must not
    // be null here.
    const EpisodeData* const before = episode_->prev();
    return gate.isLock() && before && before->alias() == gate.lockedEpisodeAlias();
}

void EpisodePlace::updateContent() {
    plate_->child<tarvex::Text2D>(NUMBERS).setText(
        localized(episode_ ? "map_lvl_episode_" + std::to_string(episode_->order()) : "lobby_soon"));
    // The plate is written before this, so its text follows the language even during an animation.
    // The rest would disturb the running clips.
    if (!episode_ || appearing_.taken()) return;

    // A gated episode is still locked but counts as reached, so its land can wake and show the
    // gate. Reached but not yet shown is the case that leads to startAppearance().
    const bool reached = !episode_->locked() || isGated();
    const bool awake = reached && planet().isShown(episode_->alias());
    cover_->setVisible(!awake);
    land_->setTouchable(awake);
    showHero(hasHero());
    showLabel(*plate_, !awake ? "asleep" : hasHero() ? "current" : "won");
    playLand();
    if (awake) {
        // The land's own clip is its waking, as wakeLand() plays it, so a land that is awake
        // stands on the last frame.
        standAtEnd(*land_);
        if (gate_) updateGate();
    } else if (reached && playerIsLooking()) {
        startAppearance();
    }
}

void EpisodePlace::playLand() {
    playPart(*land_, ANIM_EFFECT, placeFps);
    if (auto* scene = land_->getExemplarByName<Composition2D>(ANIMATION)) scene->syncInnerClips();
    playPart(*land_, ANIMATION, detailFps);
    // The series ends at the first number that is missing: without "anim_2", an "anim_3" would not
    // play.
    for (int i = 0; playPart(*land_, ANIM + std::to_string(i), detailFps);) ++i;
}

void EpisodePlace::showHero(bool here) {
    hero_->setVisible(here);
    if (!here) return;
    for (const char* part : {ACTIV_KESSU, ACTIV_LIGHT, TAILS, STARS}) playPart(*hero_, part, placeFps);
}

void EpisodePlace::updateGate() {
    // While a window is in the way the alias stays noted and the gate stands shut, so a later
    // refresh can open it.
    const bool opens = planet().openingGate == episode_->alias();
    if (opens && playerIsLooking()) return openGate();
    if (opens || isGated()) {
        standAtEnd(*gate_);
    } else {
        removeGate();
    }
}

/// The first frame of its clip shows no gate. One that is still dropping into its place stops playing.
void EpisodePlace::removeGate() {
    gate_->stop();
    gate_->goTo(0);
}

void EpisodePlace::openGate() {
    constexpr double standsMs = 500;
    // Cleared at once, or the refresh at the end of burstGate() would open the gate again.
    planet().openingGate.clear();
    appearing_.take(*this);
    standAtEnd(*gate_);
    // The shut gate stands for half a second before it bursts.
    platform::Timers::after(standsMs, {this, &EpisodePlace::burstGate});
}

void EpisodePlace::burstGate() {
    const auto finish = [this] {
        showGateFeast(false);
        appearing_.release();
        updateContent();
    };
    // The gate's own clip goes back to its empty frame, while its children "opening" and "feast"
    // are shown and played.
    removeGate();
    showGateFeast(true);
    playSound(Sounds::SOUND_MAP_LOCATION_OPEN);
    playOnce(gate_->child<Composition2D>("opening"), placeFps);
    // The feast alone carries the callback, so its length decides when the place is free again.
    playOnce(gate_->child<Composition2D>("feast"), placeFps, {this, finish});
}

void EpisodePlace::showGateFeast(bool shown) const {
    for (const char* clip : {"opening", "feast"}) gate_->child(clip).setVisible(shown);
}

void EpisodePlace::onTap() {
    // A gated place is awake and takes taps, but leads to the gate's window instead of the map.
    if (isGated()) return openWindow<Puzzle2Mediator>();
    playSound(Sounds::SOUND_MAP_LOCATION);
    // The message is made without arguments; the episode travels in `targetEpisode`, which must be
    // set before sending.
    world().targetEpisode = episode_->alias();
    send(GameNotifications::OPEN_MAP, platform::make<OpenMapVO>());
}

// ---- Waking up ----

void EpisodePlace::startAppearance() {
    // An opening that still waits is dropped, whichever episode it names.
    planet().openingGate.clear();
    appearing_.take(*this);
    platform::Timers::after(appearanceDelayMs, {this, &EpisodePlace::burstCover});
}

void EpisodePlace::burstCover() {
    // A window that has come meanwhile goes first; its closing brings the next refresh.
    if (!playerIsLooking()) return appearing_.release();
    playOnce(*cover_, coverFps, {this, &EpisodePlace::wakeLand});
}

void EpisodePlace::wakeLand() {
    cover_->setVisible(false);
    playSound(Sounds::SOUND_MAP_LOCATION_OPEN);
    playOnce(*land_, placeFps, {this, &EpisodePlace::finishAppearance});
}

void EpisodePlace::finishAppearance() {
    if (auto* petals = land_->getExemplarByName<Composition2D>(APPEARANCE_EFFECT))
        playOnce(*petals, placeFps);
    // Noted only now, so a waking that was broken off starts afresh next time. It must come before
    // updateContent(), which would otherwise begin the waking again.
    planet().episodes[episode_->alias()] = true;
    if (episode_.get() == world().lastUnlockedEpisode()) pointOut(land_->getBounds(nullptr));
    // The gate drops into place after the waking. The chain stays held meanwhile, and onGateShut()
    // releases it.
    if (gate_ && isGated()) return playOnce(*gate_, placeFps, {this, &EpisodePlace::onGateShut});
    appearing_.release();
    updateContent();
}

void EpisodePlace::onGateShut() {
    appearing_.release();
    // The lock may have gone while the gate was dropping, so it is asked again before the window
    // opens.
    if (isGated()) openWindow<Puzzle2Mediator>();
    updateContent();
}

}  // namespace game
