#include "game/views/gui/fon.h"

#include <cmath>

#include "game/controller/level/start_level.h"
#include "game/dataBase/gameplay/current_level.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/image.h"

namespace game {

using platform::make;
using tarvex::LayersNotifications;

FonMediator::FonMediator(platform::Ref<tarvex::Progress> ready) : ready_(std::move(ready)) {}
FonMediator::~FonMediator() = default;

void FonMediator::onRegister() {
    const auto& level = *model().get<CurrentLevelProxy>();
    const std::string kit = "kits/backgrounds/" +
                            (level.isMoonLevel() ? "moon_episode_1" : level.levelData()->episode()->alias()) +
                            ".kit";
    kit_.hold({kit}, {this, [this, kit] {
                          tarvex::Render::getView(kit + "/background", {this, &FonMediator::show});
                      }});
}

void FonMediator::show(const tarvex::Result& result) {
    constexpr double top = 50;
    if (auto* blueprint = result.data().object<tarvex::ViewDefinition>())
        picture_ = blueprint->getNew<tarvex::Image2D>();
    if (picture_) {
        picture_->setName("levelGround");
        picture_->setY(top);
        send(LayersNotifications::OPEN_LAYER,
             make<tarvex::OpenLayerVO>(picture_, std::string(NAME), tarvex::GameLayer::MAIN_1));
    }
    StartLevelCommand::reportReady(StartLevelCommand::IN_GAME_RESOURCES[1]);
    std::exchange(ready_, nullptr)->finishProcess();
}

void FonMediator::tintTo(double tint) {
    constexpr double perSecond = 0.02 * 60;
    platform::Tween::killAllOf(this);
    platform::Tween::to(this, std::abs(tint - tint_) / perSecond, {platform::Goal(tint_, tint)},
                        platform::ease::linear)
        ->onUpdate({this, [this] {
                        if (picture_)
                            picture_->innerImage().setColor(static_cast<platform::Rgb>(255 * tint_) *
                                                            0x010101);
                    }});
}

void FonMediator::dispose() {
    if (std::exchange(picture_, nullptr))
        send(LayersNotifications::CLOSE_SCREEN, make<tarvex::CloseLayerWithNameVO>(std::string(NAME), true));
    kit_.release();
    Mediator::dispose();
}

}  // namespace game
