/*
 * Runs the buttons that lead between map, planet and moon, and those that scroll the moon. enter()
 * chooses what the current screen shows, and taps send notifications instead of switching screens
 * directly. The moon's button starts locked with a hint and opens once for good; the scroll
 * buttons follow the words that arrive under NAVIGATION.
 */
#include "game/views/lobby/travel_buttons.h"

#include <utility>

#include "game/controller/open_screen_vo.h"
#include "game/dataBase/planet/planet_proxy.h"
#include "game/dataBase/progress/world.h"
#include "game/game_notifications.h"
#include "game/sounds/sounds.h"
#include "game/views/mediators.h"
#include "game/views/stage.h"
#include "game/views/widgets/clips.h"
#include "game/views/widgets/picture.h"
#include "game/views/widgets/texts.h"
#include "game/views/world/gestures.h"
#include "platform/scene/filter.h"

namespace game {

using platform::DisplayObject;
using platform::GlowFilter;
using platform::make;
using platform::Tween;
using tarvex::Composition2D;

namespace {

// Blur and alpha run in one tween of a second through the filter's getters and setters, so `then`
// is called once for both.
void glowTo(GlowFilter* glow, double blur, double alpha, platform::Callback<> then) {
    Tween::to(glow, 1,
              {{glow, &GlowFilter::blur, &GlowFilter::setBlur, blur},
               {glow, &GlowFilter::alpha, &GlowFilter::setAlpha, alpha}})
        ->onComplete(std::move(then));
}

/// For as long as the filter lives.
void pulse(GlowFilter& glow) {
    // One second up to blur 13 and full alpha, one second down to 0 and 0.3, then pulse() starts
    // the next round from the completion. The callbacks are bound to the filter itself.
    const auto fade = [&glow] { glowTo(&glow, 0, 0.3, {&glow, [&glow] { pulse(glow); }}); };
    glowTo(&glow, 13, 1, {&glow, fade});
}

// Adds the component only if it is absent, so refresh() can set the text again and again without
// piling up hints.
HintComponent& hintOf(Composition2D& button) {
    if (!button.hasComponent<HintComponent>()) button.addComponent<HintComponent>();
    return *button.getComponent<HintComponent>();
}

void removeHint(Composition2D& button) {
    if (button.hasComponent<HintComponent>()) button.removeComponent<HintComponent>();
}

}  // namespace

// ---- The planet ----

WorldButton::WorldButton(LobbyGUI& gui) : LobbyPiece(gui) { onTap("btnWorld", {this, &WorldButton::leave}); }

void WorldButton::enter() {
    // On the moon it is there in any case, on the map only once the planet is known, and on the
    // planet itself not at all.
    show("btnWorld", isOver(LobbyMode::moon) || (isOver(LobbyMode::map) && PlanetProxy::isKnown()));
}

void WorldButton::leave() {
    if (!anyWindow()) send(GameNotifications::OPEN_PLANET);
}

// ---- The moon ----

MoonButton::MoonButton(LobbyGUI& gui) : LobbyPiece(gui) {
    show("btnMoon.go", false);
    listen(GameNotifications::ON_MOON_LIGHT, {this, &MoonButton::startGlow});
    listen(GameNotifications::OFF_MOON_LIGHT, {this, &MoonButton::stopGlow});
}

void MoonButton::enter() { show("btnMoon", isOver(LobbyMode::planet)); }

void MoonButton::refresh() {
    // refresh() comes often, but open() adds a tap listener; without this latch each refresh would
    // add one more.
    if (open_) return;
    const RelationData* const way = moon().getRelation("moon_1");
    // With no relation to wait for, the moon is open at once.
    if (!way) return open();
    const LevelData& key = *way->worldLevel;
    // If the key level has order 20, reaching 21 opens the moon; at 20 it must have been passed.
    // Until then the hint names that level.
    if (key.isPassed() || reachedLevelOrder() > key.order()) return open();
    hintOf(part("btnMoon")).setText(localized("moon_tooltip", {key.order()}));
}

void MoonButton::open() {
    open_ = true;
    removeHint(part("btnMoon"));
    // The tap is connected only here, so the locked button offers its hint and leads nowhere.
    onTap("btnMoon", {this, &MoonButton::leave});
    show("btnMoon.lock", false);
    show("btnMoon.go", true);
    playAt(part("btnMoon.stars"), 16);
}

void MoonButton::leave() {
    // The glow has done its work once the player follows it.
    stopGlow();
    send(GameNotifications::OPEN_MOON, make<OpenMoonVO>());
}

void MoonButton::startGlow() {
    const auto glow = make<GlowFilter>(0xFFFFFFu, 0.3, 0);
    part<DisplayObject>("btnMoon.moon").setFilter(glow);
    pulse(*glow);
}

void MoonButton::stopGlow() { part<DisplayObject>("btnMoon.moon").setFilter(nullptr); }

// ---- On the moon ----

MoonScrollButtons::MoonScrollButtons(LobbyGUI& gui) : LobbyPiece(gui) {
    const auto up = [this] {
        // A grey button still receives taps, so the permission is checked at the tap.
        if (upAllowed_) scroll(LobbyNavigation::SCROLL_MOON_UP);
    };
    onTap("btnMoonUp", {this, up});
    onTap("btnMoonDown", {this, [this] { scroll(LobbyNavigation::SCROLL_MOON_DOWN); }});
    listen(GameNotifications::NAVIGATION, {this, &MoonScrollButtons::obey});
}

void MoonScrollButtons::enter() {
    show("btnMoonUp", false);
    show("btnMoonDown", false);
}

void MoonScrollButtons::obey(const platform::Notification& navigation) {
    // scroll() sends under the same NAVIGATION, so this piece hears its own words too; only these
    // four are acted on.
    const std::string word = navigation.value().asText();
    if (word == LobbyNavigation::ENABLE_MOON_UP) allowUp(true);
    if (word == LobbyNavigation::DISABLE_MOON_UP) allowUp(false);
    if (word == LobbyNavigation::ENABLE_MOON_DOWN) show("btnMoonDown", true);
    if (word == LobbyNavigation::DISABLE_MOON_DOWN) show("btnMoonDown", false);
}

void MoonScrollButtons::allowUp(bool allowed) {
    upAllowed_ = allowed;
    Composition2D& button = part("btnMoonUp");
    if (allowed) {
        // Undoes both marks of the disabled state, the grey filter and the hint; a repeated
        // permission does no harm, since removeHint() looks first.
        button.setFilter(nullptr);
        removeHint(button);
    } else {
        makeGrey(button);
        hintOf(button).setText(localized("moon_btn_up_tooltip"));
    }
    button.setUseHandCursor(allowed);
}

void MoonScrollButtons::scroll(std::string_view word) {
    playSound(Sounds::SOUND_MAP_PLANET_CHANGE);
    send(GameNotifications::NAVIGATION, word);
}

}  // namespace game
