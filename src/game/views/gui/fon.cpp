/*
 * Loads the background kit of the current level, puts its picture on the stage and lets the
 * picture be dimmed and brightened. onRegister() holds the kit and asks for the view once the kit
 * is there; show() then reports to the level start and ends the handle given to the constructor.
 * Tinting runs on tint_ by tween, and showTint() carries the value over to the picture.
 */
#include "game/views/gui/fon.h"

#include <cmath>

#include "game/controller/level/start_level.h"
#include "game/dataBase/gameplay/current_level.h"
#include "game/screens.h"
#include "game/views/mediators.h"
#include "game/views/stage.h"
#include "game/views/widgets/picture.h"
#include "platform/tween/tween.h"
#include "tarvex/framework/render/render.h"
#include "tarvex/framework/render/views/definitions.h"
#include "tarvex/framework/render/views/image.h"

namespace game {

FonMediator::FonMediator(platform::Ref<tarvex::Progress> ready) : ready_(std::move(ready)) {}
FonMediator::~FonMediator() = default;

void FonMediator::onRegister() {
    const auto& level = *model().get<CurrentLevelProxy>();
    const std::string episode =
        level.isMoonLevel() ? "moon_episode_1" : level.levelData()->episode()->alias();
    const std::string kit = "kits/backgrounds/" + episode + ".kit";
    const auto request = [this, kit] {
        tarvex::Render::getView(kit + "/background", {this, &FonMediator::show});
    };
    kit_.hold({kit}, {this, request});
}

void FonMediator::show(const tarvex::Result& result) {
    constexpr double top = 50;
    picture_ = viewFrom<tarvex::Image2D>(result);
    if (picture_) {
        picture_->setName("levelGround");
        picture_->setY(top);
        showOnStage(picture_, NAME, tarvex::GameLayer::MAIN_1);
    }
    // Reported even if no picture came, so that the start of the level does not wait for it.
    StartLevelCommand::reportReady(StartLevelCommand::IN_GAME_RESOURCES[1]);
    std::exchange(ready_, nullptr)->finishProcess();
}

void FonMediator::tintTo(double tint) {
    constexpr double perSecond = 0.02 * 60;
    platform::Tween::killAllOf(this);
    // The time follows from the distance, so the speed is the same from any tint: from 1 to 0.5
    // takes 0.5 / 1.2, about 0.42 seconds.
    platform::Tween::to(this, std::abs(tint - tint_) / perSecond, {platform::Goal(tint_, tint)},
                        platform::ease::linear)
        ->onUpdate({this, &FonMediator::showTint});
}

void FonMediator::showTint() {
    constexpr platform::Rgb eachChannel = 0x010101;
    // The factor copies one byte into red, green and blue: a tint of 0.5 gives 127, or 0x7F, and
    // so 0x7F7F7F.
    if (picture_) picture_->innerImage().setColor(static_cast<platform::Rgb>(255 * tint_) * eachChannel);
}

void screens::brightenGround() {
    if (auto* ground = mediator<FonMediator>()) ground->blurOut();
}

void FonMediator::dispose() {
    // The picture goes off the stage before its kit is released.
    if (std::exchange(picture_, nullptr)) takeOffStage(NAME);
    kit_.release();
    Mediator::dispose();
}

}  // namespace game
