/*
 * Gives screens and windows short calls for the stage: opening and closing layers by notification,
 * asking for windows, and joining or leaving the frame ticker.
 */
#include "game/views/stage.h"

#include "game/views/mediators.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/common/tickers_mediator.h"
#include "tarvex/framework/render/stage_render_mediator.h"
#include "tarvex/framework/windows/windows_manager.h"

namespace game {

using platform::make;
using tarvex::LayersNotifications;
using tarvex::StageRenderMediator;

// The header writes the size out as plain numbers; this stops the build if the renderer's size
// ever differs from them.
static_assert(stageSize.x == StageRenderMediator::SCREEN_WIDTH &&
              stageSize.y == StageRenderMediator::SCREEN_HEIGHT);

double screenAspect() {
    // The root stage mediator must be registered by now. A screen of 1080 by 1920 gives about
    // 1.78.
    const platform::NativeStage& screen = mediator<tarvex::RootStageMediator>()->stage();
    return static_cast<double>(screen.fullScreenHeight()) / screen.fullScreenWidth();
}

void showOnStage(const platform::Ref<platform::DisplayObject>& screen, std::string_view name, int layer) {
    send(LayersNotifications::OPEN_LAYER, make<tarvex::OpenLayerVO>(screen, std::string(name), layer));
}

void takeOffStage(std::string_view name) {
    send(LayersNotifications::CLOSE_SCREEN, make<tarvex::CloseLayerWithNameVO>(std::string(name), true));
}

bool anyWindow() { return mediator<tarvex::WindowsManager>()->isWindowExists(); }

void everyFrame(const platform::Callback<>& step) {
    // Without a ticker mediator the step is not subscribed, and the caller is not told.
    if (auto* tickers = mediator<tarvex::TickersMediator>()) tickers->subscribe(step);
}

void stopEveryFrame(const platform::Callback<>& step) {
    if (auto* tickers = mediator<tarvex::TickersMediator>()) tickers->unsubscribe(step);
}

}  // namespace game
