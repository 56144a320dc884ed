/*
 * Opens and closes the screen of a level and answers whether one is up. Opening drops the lobby's
 * unions, works out from the level's design which kits it is drawn from, and then registers the
 * backdrop before the panels, each with its own part of the loading progress. No flag is kept
 * here: the answers come from which mediators are registered at the time.
 */
#include <algorithm>

#include "game/dataBase/boosters/boosters.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/mechanics/balls/ball_ids.h"
#include "game/screens.h"
#include "game/views/gui/fon.h"
#include "game/views/gui/goal_popup.h"
#include "game/views/gui/in_game_gui.h"
#include "game/views/mediators.h"
#include "game/views/unions.h"
#include "tarvex/framework/render/render.h"

// The screen of a level: what it is drawn from, and what lies under and over it.

namespace game {

using tarvex::Progress;
using tarvex::Render;

namespace {

/// The kits that a level is drawn from.
std::vector<std::string> kitsOfLevel(const tarvex::HexLevelDefinition& design, bool withPenguin) {
    const tarvex::TeskLevelConfig& balls = design.getConfig();
    const std::string& mode = design.level().mode;
    // Each kit stands beside the condition under which it is loaded. A level in SAVE mode gets
    // both CHICKS and SHELLS, for SHELLS goes with every mode but CLASSIC.
    const std::pair<const char*, bool> choices[]{
        {Content::IN_GAME_INIT, true},
        {Content::IN_GAME, true},
        {Content::IN_GAME_KESSUS, true},
        {Content::SNOWBALL, true},
        {Content::FIREBALL, true},
        {Content::IN_GAME_PENGUIN, withPenguin},
        {Content::POISON, balls.checkTypeExistence({BubbleType::POISON})},
        {Content::MOUSE, balls.checkTypeExistence({BubbleType::MOUSE})},
        {Content::FLASK, balls.checkTypeExistence({BubbleType::FLASK})},
        {Content::BEE, balls.checkTypeExistence({BubbleType::BEE})},
        {Content::BOA, balls.checkModifierExistence({BubbleModifier::BOA_HEAD, BubbleModifier::BOA_BODY})},
        {Content::WEB, balls.checkModifierExistence({BubbleModifier::WEB})},
        {Content::CRYSTAL, balls.checkModifierExistence({BubbleModifier::CRYSTAL})},
        {Content::CHICKS, mode == tarvex::LevelMode::SAVE},
        {Content::HENCHMAN, mode == tarvex::LevelMode::HIT},
        {Content::SHELLS, mode != tarvex::LevelMode::CLASSIC},
    };
    std::vector<std::string> kits;
    for (const auto& [kit, needed] : choices) {
        if (needed) kits.emplace_back(kit);
    }
    return kits;
}

/// At another try of the same level its kits are still there, and stay.
void loadKits(const platform::Ref<Progress>& loading) {
    for (const char* name : {Unions::WINDOWS_IN_LOBBY, Unions::LOBBY_UI_UG, Unions::NEWS_UNION})
        Render::clearUnion(name);
    // The current level must be chosen by now, since its definition is read here.
    const std::vector<std::string> kits = kitsOfLevel(*proxy<CurrentLevelProxy>().definition(),
                                                      proxy<BoostersProxy>().isActive(BoosterAlias::PENGUIN));
    // One missing kit is enough to clear the whole union. If the last level needed more kits than
    // this one, none is missing, and the extra ones stay loaded.
    if (!std::ranges::all_of(kits, Render::isGroupActive)) Render::clearUnion(Unions::GAME_PLAY_UG);
    UnitedGroupsMediator::loadKits(Unions::GAME_PLAY_UG, kits, loading->concat({}, 3));
    for (const char* name : {Unions::IN_GAME_UI_UG, Unions::WINDOWS_IN_GAME})
        mediator<UnitedGroupsMediator>()->loadUnion(name, loading->concat());
}

platform::View& view() { return platform::Facade::instance().view; }

}  // namespace

void screens::openLevel(const platform::Ref<Progress>& loading) {
    loadKits(loading);
    view().reg<FonMediator>(loading->concat());
    view().reg<InGameGUI>(loading->concat());
}

void screens::closeLevel() {
    // The level may be left while its goal is still being shown, so that popup goes too.
    view().del<PopupStartLevelMediator>();
    view().del<FonMediator>();
    view().del<InGameGUI>();
}

void screens::announceGoal() {
    // A second call while the popup is up changes nothing.
    if (!isUp<PopupStartLevelMediator>()) view().reg<PopupStartLevelMediator>();
}

bool screens::levelIsOnScreen() { return isUp<InGameGUI>(); }

// Gives null when no level is on the screen, so the caller has to check.
platform::Ref<ViewGUIUnit> screens::addToPanels(const std::string& linkage) {
    auto* panels = mediator<InGameGUI>();
    return panels ? panels->addGraphics(linkage) : nullptr;
}

}  // namespace game
