/*
 * Waits for the `LESSON` window or the `GOAL` screen to close, then sends the launch of each
 * active booster in the table and, after them, `SHOW_NEW_BOOSTERS`. `arm()` registers it for both
 * kinds of closing.
 */
#include "game/mechanics/taken_boosters.h"

#include "game/dataBase/boosters/boosters.h"
#include "game/mechanics/names.h"
#include "game/screens.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/windows/window_base_mediator.h"
#include "tarvex/framework/windows/windows_manager.h"

namespace game {

void AfterTutorialOrPopUpCommand::arm() {
    for (const auto name :
         {tarvex::WindowsCommands::WINDOW_CLOSED, tarvex::LayersNotifications::CLOSE_SCREEN})
        platform::Facade::instance().control.reg<AfterTutorialOrPopUpCommand>(name);
}

void AfterTutorialOrPopUpCommand::execute(const platform::Notification& notification) {
    constexpr std::pair<std::string_view, std::string_view> launches[]{
        {BoosterAlias::PENGUIN, InGameNotifications::USE_PENGUIN_BOOSTER},
        {BoosterAlias::FAIRY, InGameNotifications::USE_FAIRY_BOOSTER},
        {BoosterAlias::HEDGEHOG, InGameNotifications::USE_HEDGEHOG_BOOSTER},
    };
    const auto* window = notification.body<tarvex::WindowBaseMediator>();
    const auto* screen = notification.body<tarvex::CloseLayerWithNameVO>();
    // The two notifications carry different bodies, so either pointer may be null. Any other
    // window or screen leaves the command registered and waiting.
    if ((window && window->name() == screens::ScreenName::LESSON) ||
        (screen && screen->screenName == screens::ScreenName::GOAL)) {
        // Unregistered before anything is sent, so that a window closed by a launch cannot start
        // it all again.
        control().del<AfterTutorialOrPopUpCommand>();
        for (const auto& [alias, launch] : launches) {
            if (model().get<BoostersProxy>()->isActive(alias)) send(launch);
        }
        send(InGameNotifications::SHOW_NEW_BOOSTERS);
    }
    complete();
}

}  // namespace game
