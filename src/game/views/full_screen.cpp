/*
 * Asks for one of the numbered landscapes on registration, hands it to the stage as its backdrop
 * when it has loaded, and clears the backdrop on disposal.
 */
#include "game/views/full_screen.h"

#include "platform/core/clock.h"
#include "tarvex/framework/common/root_stage_mediator.h"
#include "tarvex/framework/data/loading/types/data_types.h"
#include "tarvex/framework/sample.h"

namespace game {

void FullScreenMediator::onRegister() {
    stage_ = &view().get<tarvex::RootStageMediator>()->stage();
    const std::string number = std::to_string(1 + platform::Random::below(2));
    tarvex::Sample::requestContent("bitmaps/fullscreen/fullscreen_0" + number + ".jpg",
                                   {this, &FullScreenMediator::onPicture});
}

void FullScreenMediator::onPicture(const tarvex::Result& result) {
    const auto* picture = result.data().object<tarvex::DataIMAGE>();
    // The picture comes later and stage_ is a weak handle, so both are checked; if either is
    // lacking, the backdrop stays as it was.
    if (stage_ && picture && picture->image) stage_->setBackdrop(*picture->image);
}

void FullScreenMediator::dispose() {
    if (stage_) stage_->setBackdrop({});
    Mediator::dispose();
}

}  // namespace game
