#include "game/views/gui/fon.h"

#include <cmath>

#include "game/controller/level/start_level.h"
#include "game/dataBase/gameplay/current_level.h"
#include "platform/scene/mesh.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/layers/layers_mediator.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/view.h"

namespace game {

using platform::make;
using tarvex::LayersNotifications;

FonMediator::FonMediator(platform::Ref<tarvex::Progress> ready)
    : ready_(std::move(ready)), screen_(make<tarvex::Sprite2D>()) {}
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
    if (auto* blueprint = result.data().object<tarvex::ViewDefinition>()) picture_ = blueprint->getNew();
    if (picture_) {
        picture_->setY(top);
        screen_->addChildAt(picture_, 0);
        send(LayersNotifications::OPEN_LAYER,
             make<tarvex::OpenLayerVO>(screen_, std::string(NAME), tarvex::GameLayer::MAIN_1));
    }
    StartLevelCommand::reportReady(StartLevelCommand::IN_GAME_RESOURCES[1]);
    std::exchange(ready_, nullptr)->finishProcess();
}

void FonMediator::addScenery(const platform::Ref<platform::DisplayObject>& view) { screen_->addChild(view); }

void FonMediator::tintTo(double tint) {
    constexpr double perSecond = 0.02 * 60;
    platform::Tween::killAllOf(this);
    platform::Tween::to(this, std::abs(tint - tint_) / perSecond, {platform::Goal(tint_, tint)},
                        platform::ease::linear)
        ->onUpdate({this, [this] {
                        if (auto* image = dynamic_cast<platform::Mesh*>(picture_.get()))
                            image->setColor(static_cast<platform::Rgb>(255 * tint_) * 0x010101);
                    }});
}

void FonMediator::dispose() {
    if (std::exchange(picture_, nullptr))
        send(LayersNotifications::CLOSE_SCREEN, make<tarvex::CloseLayerWithNameVO>(std::string(NAME), true));
    kit_.release();
    Mediator::dispose();
}

}  // namespace game
