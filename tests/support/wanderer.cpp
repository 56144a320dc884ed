#include "support/wanderer.h"

#include <sstream>
#include <stdexcept>

#include "game/controller/preloader.h"
#include "game/dataBase/common/user_control.h"
#include "game/views/gui/in_game_gui.h"
#include "game/views/map/map_screen.h"
#include "game/views/planet/planet_screen.h"
#include "game/views/windows/level/start_windows.h"
#include "support/game_room.h"
#include "tarvex/utils/components/button_component.h"

using namespace game;
using platform::DisplayObject;
using platform::Point;
using platform::Random;

namespace {

constexpr RoomInsides room;
constexpr int mostSteps = 200;
constexpr int hour = 3600;

void collectButtons(DisplayObject& view, std::vector<Point>& places) {
    if (!view.visible() || !view.touchable()) return;
    if (auto* button = dynamic_cast<tarvex::Composition2D*>(&view);
        button && button->hasComponent<tarvex::ButtonComponent>()) {
        if (const auto place = Player::placeToTap(view)) places.push_back(*place);
    }
    if (const auto* container = dynamic_cast<platform::Container*>(&view)) {
        for (const auto& child : container->children()) collectButtons(*child, places);
    }
}

}  // namespace

std::vector<Point> Wanderer::buttons() const {
    std::vector<Point> places;
    if (auto* renderer = platform::Renderer::current()) collectButtons(*renderer->stage(), places);
    return places;
}

bool Wanderer::mayShoot() const {
    const auto* level = player_.facade.model.get<CurrentLevelProxy>();
    return level && level->completeEnable && player_.sees<InGameGUI>() && player_.windows().empty() &&
           room.room() && room.room()->active() && room.ready() && !room.room()->paused();
}

void Wanderer::findALevel() {
    for (steps_ = 0; !mayShoot(); ++steps_) {
        if (steps_ == mostSteps) player_.waitUntil([this] { return mayShoot(); }, 1);
        std::istringstream names(player_.windows());
        for (std::string name; names >> name;) met.insert(name);
        takeAStep();
        player_.wait(0.7);
    }
}

void Wanderer::takeAStep() {
    if (player_.application.ending()) return player_.killAndRestart();

    if (tapFirstOf({"practiceSheet.btnNo", "practiceSheet.btnOnly"})) return;

    if (player_.sees<PreloaderRenderMediator>() && tapFirstOf({"btnPlay"})) return;

    const bool outsideALevel = !player_.sees<InGameGUI>();
    const bool mustWait = player_.state().lives == 0 || player_.state().balloons == 0 ||
                          !player_.state().lockedEpisodeAlias.empty();
    if (mustWait && outsideALevel && steps_ % 10 == 9) return player_.restart(5 * hour);

    if (player_.sees<StartLevelMediator>() && tapFirstOf({"btnPlay"})) return;
    if (!player_.windows().empty()) {
        if (!tapFirstOf({"btnContinue", "btnGet", "btnClose", "btnOk"})) tapAnything();
    } else if (!CommonProxy::userControlEnable() || !outsideALevel) {
        player_.tap(Point{325, 400});  // a story, or the level's goal
    } else if (player_.sees<MapMediator>()) {
        crossTheMap();
    } else if (player_.sees<PlanetMediator>()) {
        const LocalState& state = player_.state();
        tapFirstOf({state.getWorldEpisodeData(state.curentOpenLevelAlias).text("alias"), "btnNext"});
    } else {
        tapFirstOf({"btnWorld"});
    }
}

void Wanderer::crossTheMap() {
    const std::string marker =
        "launcher_" + std::to_string(aliasNumber(player_.state().curentOpenLevelAlias));
    if (tapFirstOf({marker})) return;
    if (const DisplayObject* aside = player_.shown(marker)) {
        const platform::Rect place = aside->getBounds(nullptr);
        player_.swipe({325, 300}, {place.x < 325 ? 525.0 : 125.0, 300});
    } else {
        tapFirstOf({"btnWorld"});
    }
}

bool Wanderer::tapFirstOf(std::initializer_list<std::string> names) {
    for (const std::string& name : names) {
        if (const auto place = Player::placeToTap(name)) return player_.tap(*place), true;
    }
    return false;
}

void Wanderer::tapAnything() {
    const std::vector<Point> places = buttons();
    if (places.empty()) return player_.tap(Point{Random::between(50, 600), Random::between(100, 1050)});
    player_.tap(places[static_cast<std::size_t>(Random::below(static_cast<int>(places.size())))]);
}
